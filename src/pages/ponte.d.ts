import type { Ponte } from '../shared/ponte.js';

declare global {
  /** The one way from a page to the core. */
  const vestorin: Ponte;
}
