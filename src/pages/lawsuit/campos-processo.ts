import { $ } from '../base/elementos.js';

/** The lawsuit form and its fields by their names, as they are sent. */
export const formulario = $<HTMLFormElement>('formProcesso')!;

export const campo = <E extends HTMLElement = HTMLInputElement>(nome: string): E =>
  formulario.elements.namedItem(nome) as unknown as E;
