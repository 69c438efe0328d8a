import { acimaDe, type Elemento, temClasse, visivel } from './arvore.js';
import type { Captura } from './captura.js';
import { MENSAGEM_DO_TRIBUNAL } from './frases.js';
import { linhaDe } from './texto.js';

/** What a screen asks for or offers, besides its text. */

const mostra = ({ elementos }: Captura, serve: (elemento: Elemento) => boolean): boolean =>
  elementos.some((elemento) => serve(elemento) && visivel(elemento));

/** What the court itself answered, where its page has a place for that; empty without an answer. */
export const mensagemDoTribunal = ({ elementos }: Captura): string =>
  elementos
    .filter(
      (elemento) =>
        elemento.atributos.id === MENSAGEM_DO_TRIBUNAL.id || temClasse(elemento, MENSAGEM_DO_TRIBUNAL.classe),
    )
    .filter(visivel)
    .map((elemento) => linhaDe(elemento, 200))
    .filter(Boolean)
    .join(' ');

const VERIFICACOES = ['g-recaptcha', 'h-captcha', 'cf-turnstile'];

function ehVerificacao(elemento: Elemento): boolean {
  const { src = '', id = '', name = '', type } = elemento.atributos;
  if (elemento.nome === 'iframe') return /recaptcha.*(?:anchor|bframe)|hcaptcha|turnstile/.test(src.slice(0, 500));
  if (elemento.nome === 'img') return /captcha/i.test(`${src.slice(0, 500)} ${id}`);
  if (elemento.nome === 'input') return type !== 'hidden' && /captcha/i.test(`${name} ${id}`);
  return elemento.atributos['data-size'] !== 'invisible' && VERIFICACOES.some((classe) => temClasse(elemento, classe));
}

/** The badge of a verification that works by itself asks for nothing. */
const soSelo = (elemento: Elemento) => acimaDe(elemento, (acima) => temClasse(acima, 'grecaptcha-badge')) !== undefined;

export const pedeVerificacao = (captura: Captura): boolean =>
  mostra(captura, (elemento) => ehVerificacao(elemento) && !soSelo(elemento));

/** The password of one secret lawsuit, which isn't the lawyer's own. */
export const pedeSenhaDoProcesso = (captura: Captura): boolean =>
  mostra(captura, ({ atributos }) => atributos.id === 'senhaProcesso' || atributos.name === 'senhaProcesso');

export const pedeLogin = (captura: Captura): boolean =>
  mostra(captura, ({ atributos }) => atributos.type === 'password');

/** Whether there is anything to type or to choose. */
export const temCampos = (captura: Captura): boolean =>
  mostra(captura, ({ nome, atributos }) => /^(?:input|select|iframe)$/.test(nome) && atributos.type !== 'hidden');

export const temBuscaPorNumero = (captura: Captura): boolean =>
  mostra(captura, ({ nome, atributos: { id = '', name = '', type } }) => {
    return nome === 'input' && type !== 'hidden' && /num.*proc|numeroDigitoAnoUnificado/i.test(`${id} ${name}`);
  });

/** Whether e-SAJ offers lawsuits to choose from, even if it is only one. */
export const ofereceProcessos = ({ elementos }: Captura): boolean =>
  elementos.some(
    (elemento) => temClasse(elemento, 'linkProcesso') || elemento.atributos.name === 'processoSelecionado',
  );
