/*
 * Looks up the lawsuit form once, on import, for other modules.
 */
import { $ } from '../base/elementos.js';

const formulario = $('formProcesso');
const campo = (nome) => formulario.elements.namedItem(nome);

export { campo, formulario };
