/**
 * Text of a file or page from Brazil, which is UTF-8 or Windows-1252 whatever it says of itself. Bytes of the latter
 * are hardly ever valid UTF-8. What a spreadsheet calls Unicode text is UTF-16, as its first two bytes say.
 */
export function decodificar(bytes: Uint8Array): string {
  if (bytes[0] === 0xff && bytes[1] === 0xfe) return new TextDecoder('utf-16le').decode(bytes);
  if (bytes[0] === 0xfe && bytes[1] === 0xff) return new TextDecoder('utf-16be').decode(bytes);
  try {
    return new TextDecoder('utf-8', { fatal: true }).decode(bytes);
  } catch {
    // As a stream, because Node 20 otherwise turns the euro sign, dashes and curly quotes into control characters.
    return new TextDecoder('windows-1252').decode(bytes, { stream: true });
  }
}
