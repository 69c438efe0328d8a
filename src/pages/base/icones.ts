import { createElement, type IconNode } from 'lucide';

/** A drawing beside words, or in their place where a name stands with it; only eyes need it. */
export function icone(desenho: IconNode): SVGElement {
  return createElement(desenho, { class: 'icone', 'aria-hidden': 'true' });
}
