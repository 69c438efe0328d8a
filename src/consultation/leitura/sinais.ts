import { acimaDe, type Elemento, temClasse, visivel } from './arvore.js';
import type { Captura } from './captura.js';

/** What a screen asks for, or is, besides its text. */
export interface Sinais {
  /** A person must prove to be one. */
  captcha: boolean;
  /** The password of one secret lawsuit. */
  senha: boolean;
  login: boolean;
  formulario: boolean;
  /** How many lawsuits a list offers. */
  lista: number;
}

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

export function sinaisDe({ elementos }: Captura): Sinais {
  const algum = (serve: (elemento: Elemento) => boolean) =>
    elementos.some((elemento) => serve(elemento) && visivel(elemento));
  return {
    captcha: algum((elemento) => ehVerificacao(elemento) && !soSelo(elemento)),
    senha: algum(({ atributos: { id, name = '' } }) => id === 'senhaProcesso' || name === 'senhaProcesso'),
    login: algum(({ atributos }) => atributos.type === 'password'),
    formulario: algum(
      ({ nome, atributos: { id = '', name = '', type } }) =>
        nome === 'input' &&
        type !== 'hidden' &&
        /num.*proc|numeroDigitoAnoUnificado/i.test(`${id} ${name}`.slice(0, 300)),
    ),
    lista: elementos.filter(
      (elemento) => temClasse(elemento, 'linkProcesso') || elemento.atributos.name === 'processoSelecionado',
    ).length,
  };
}
