import { comPonto } from '../../shared/escrita.js';
import { campoRecusado } from '../../shared/recusa-de-campo.js';
import { mensagemDe } from '../../shared/texto.js';
import { el } from './elementos.js';

export type Controle = HTMLInputElement | HTMLSelectElement | HTMLTextAreaElement;

const eControle = (alvo: EventTarget | null): alvo is Controle =>
  alvo instanceof HTMLInputElement || alvo instanceof HTMLSelectElement || alvo instanceof HTMLTextAreaElement;

const avisos = new WeakMap<Controle, HTMLElement>();
let contador = 0;

/** The line under a field that says what is wrong with it, or how much of its room is taken. */
function linhaDe(controle: Controle): HTMLElement {
  const existente = avisos.get(controle);
  if (existente) return existente;
  const linha = el('span', undefined, 'sob-campo');
  linha.id = `sob-campo-${++contador}`;
  linha.setAttribute('role', 'alert');
  const descricoes = [controle.getAttribute('aria-describedby'), linha.id].filter(Boolean);
  controle.setAttribute('aria-describedby', descricoes.join(' '));
  controle.after(linha);
  avisos.set(controle, linha);
  return linha;
}

/** Says under a field what is wrong with it, until it is changed. */
export function recusar(controle: Controle, frase: string): void {
  controle.setAttribute('aria-invalid', 'true');
  const linha = linhaDe(controle);
  linha.textContent = frase;
  linha.classList.add('erro');
}

/** Says under its field what was refused about it; answers false for a failure that is about none of them. */
export function recusarNoCampo(erro: unknown, controleDe: (campo: string) => Controle | null | undefined): boolean {
  const { campo = '', noCampo = mensagemDe(erro) } = campoRecusado(erro) ?? {};
  const controle = controleDe(campo);
  if (!controle) return false;
  recusar(controle, comPonto(noCampo));
  controle.focus();
  return true;
}

/** Takes back what was said of a field: something else stands there now. */
export function limpar(controle: Controle): void {
  controle.removeAttribute('aria-invalid');
  controle.setCustomValidity('');
  const linha = avisos.get(controle);
  linha?.replaceChildren();
  linha?.classList.remove('erro');
}

/** A text that is too long stays whole: cut without a word, its end would be lost unseen. */
function conferirTamanho(controle: Controle): void {
  const limite = Number(controle.dataset.limite);
  const tamanho = controle.value.length;
  if (!limite || tamanho < limite * 0.9) return;
  const numeros = `${tamanho.toLocaleString('pt-BR')} de ${limite.toLocaleString('pt-BR')} caracteres`;
  if (tamanho <= limite) linhaDe(controle).textContent = numeros;
  else {
    controle.setCustomValidity(`Texto longo demais: ${numeros}.`);
    recusar(controle, controle.validationMessage);
  }
}

/**
 * Shows what is wrong with the fields of a form under each of them, where the browser would show one bubble: on leaving
 * a field that was filled in, and on sending the form. `regras` are checks that the browser doesn't know, by field name.
 */
export function mostrarErrosNosCampos(
  formulario: HTMLFormElement,
  regras: Readonly<Record<string, (valor: string) => string>> = {},
): void {
  let saindo = false;
  formulario.addEventListener(
    'invalid',
    (evento) => {
      if (!eControle(evento.target)) return;
      evento.preventDefault();
      const { title, validity, validationMessage } = evento.target;
      // The browser only says that some format is missed; the title says which.
      recusar(evento.target, (validity.patternMismatch && title) || validationMessage);
      if (!saindo && evento.target === formulario.querySelector(':is(input, select, textarea):invalid')) {
        evento.target.focus();
      }
    },
    { capture: true },
  );
  formulario.addEventListener('input', ({ target }) => {
    if (!eControle(target)) return;
    limpar(target);
    conferirTamanho(target);
    // Said on leaving the field; the Enter key sends a form without leaving any.
    if (target.validity.valid) target.setCustomValidity(regras[target.name]?.(target.value) ?? '');
  });
  formulario.addEventListener('reset', () => {
    for (const controle of formulario.elements) if (eControle(controle)) limpar(controle);
  });
  formulario.addEventListener('focusout', ({ target }) => {
    if (!eControle(target) || !target.value) return;
    const frase = regras[target.name]?.(target.value);
    if (frase) target.setCustomValidity(frase);
    saindo = true;
    target.checkValidity();
    saindo = false;
  });
}
