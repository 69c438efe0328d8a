import { createHash } from 'node:crypto';

/** What tells one piece of news from another, whatever its length. */
export const sha256 = (texto: string): string => createHash('sha256').update(texto).digest('hex');
