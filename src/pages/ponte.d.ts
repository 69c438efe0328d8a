import type { Ponte } from '../core/canais.js';

declare global {
  /** The one way from a page to the core. */
  const vestorin: Ponte;
}
