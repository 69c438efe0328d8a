import { normalizar } from '../identificadores.js';
import { comoTexto, somenteDigitos } from '../texto.js';
import type { IdentificadorClassificado, TipoDeConsulta } from './pesquisa.js';

/** What a typed text is: a lawsuit, a lawyer, a person, a company or a name. */

const LIMITE = 140;

/** What word processors put in the place of a hyphen, and what people write in front of a number. */
const TRACOS = /[\u2010-\u2015\u2212\uFE58\uFE63\uFF0D]/g;
const ANTES_DO_NUMERO = /^(?:(?:processo|autos|cpf|cnpj|n(?:\.?[º°o]|\.))[ :.]*)+(?=\d)/i;
/** A registration and its state, whichever comes first. */
const OAB =
  /^(?:OAB(?![a-z]{3})|\d[\d.]{0,11}(?:-?[a-z])? ?[/ -] ?[a-z]{2}$|[a-z]{2} ?[/ -] ?\d[\d.]{0,11}(?:-?[a-z])?$)/i;

const classificado = (tipo: TipoDeConsulta, valor: string, exibicao = valor): IdentificadorClassificado => ({
  tipo,
  valor,
  exibicao,
});

/** Classifies free input. Personal numbers and names are not echoed. */
export function identificar(entrada: unknown): IdentificadorClassificado {
  const escrito = comoTexto(entrada).normalize('NFC').replace(TRACOS, '-').trim().replace(/\s+/g, ' ');
  if (!escrito || escrito.length > LIMITE || /[\u0000-\u001f\u007f<>]/.test(escrito)) {
    throw new Error('Informe o que pesquisar, em até 140 caracteres.');
  }
  if (OAB.test(escrito)) return classificado('oab', normalizar('oab', escrito));
  const texto = escrito
    .replace(ANTES_DO_NUMERO, '')
    // Older papers write the number of a lawsuit without its first zeros.
    .replace(/^\d{1,6}(?=-\d\d\.\d{4}\.\d\.\d\d\.\d{4}$)/, (ordem) => ordem.padStart(7, '0'));
  const digitos = somenteDigitos(texto).length;
  const soPontuado = /^[\d. -]+$/.test(texto);
  if (soPontuado && digitos === 20) return classificado('cnj', normalizar('cnj', texto));
  if (soPontuado && digitos === 11) return classificado('cpf', normalizar('cpf', texto), 'CPF validado');
  return comoCnpj(texto, digitos) ?? comoNome(texto);
}

const COM_PONTOS = /^[a-z\d]{2}\.[a-z\d]{3}\.[a-z\d]{3}\/[a-z\d]{4}-\d\d$/i;

function comoCnpj(texto: string, digitos: number): IdentificadorClassificado | undefined {
  const numerico = digitos === 14 && /^[\d./ -]+$/.test(texto);
  const comLetras = /^[a-z\d./ -]{14,19}$/i.test(texto) && /[a-z]/i.test(texto) && digitos > 0;
  if (!numerico && !comLetras) return undefined;
  try {
    return classificado('cnpj', normalizar('cnpj', texto), 'CNPJ validado');
  } catch (erro) {
    // With letters in it, it may as well be something else, unless it is written as nothing else is.
    if (digitos === 14 || COM_PONTOS.test(texto)) throw erro;
    return undefined;
  }
}

/** "Banco C6 S.A.", "3M do Brasil Ltda" and "Construtora 21 de Abril (em recuperação)" are names too. */
function comoNome(texto: string): IdentificadorClassificado {
  if (/^\d[\d./ -]*$/.test(texto))
    throw new Error('Este número não é um número CNJ, um CPF, um CNPJ nem uma OAB com a UF.');
  const soLetras = /^\p{L}[\p{L}\p{M} '’.&-]*$/u.test(texto) && texto.includes(' ');
  const palavras = texto.match(/(?<![\p{L}\d])\p{L}[\p{L}\d][\p{L}\p{M}'’-]*/gu) ?? [];
  const comOutros = /^[\p{L}\d(][\p{L}\p{M}\d '’.,&/()ºª-]*$/u.test(texto) && palavras.length > 1;
  if (texto.length < 5 || !(soLetras || comOutros)) {
    throw new Error('Informe o nome completo, com o sobrenome.');
  }
  return classificado('nome', texto, 'Nome completo');
}

/** Classifies an input whose kind the user chose. A name field that receives a number yields that number's search. */
export function classificar(tipo: string, entrada: unknown): IdentificadorClassificado {
  const escolhido = tipo.toLowerCase();
  if (escolhido === 'nome') return identificar(entrada);
  const valor = normalizar(escolhido, entrada);
  if (escolhido === 'legislacao') return classificado('legislacao', valor, 'Tema legislativo');
  const resposta = classificado(escolhido as TipoDeConsulta, valor);
  return escolhido === 'oab' ? { ...resposta, uf: valor.slice(-2) } : resposta;
}
