import { normalizar } from '../identificadores.js';
import { comoTexto, somenteDigitos } from '../texto.js';
import type { IdentificadorClassificado, TipoDeConsulta } from './pesquisa.js';

/** What a typed text is: a lawsuit, a lawyer, a person, a company or a name. */

const LIMITE = 140;

const classificado = (tipo: TipoDeConsulta, valor: string, exibicao = valor): IdentificadorClassificado => ({
  tipo,
  valor,
  exibicao,
});

/** Classifies free input. Personal numbers and names are not echoed. */
export function identificar(entrada: unknown): IdentificadorClassificado {
  const texto = comoTexto(entrada).normalize('NFC').trim().replace(/\s+/g, ' ');
  if (!texto || texto.length > LIMITE || /[\u0000-\u001f\u007f<>]/.test(texto)) {
    throw new Error('Informe um identificador válido (até 140 caracteres).');
  }
  if (/^OAB/i.test(texto) || /^\d{1,9} ?[/ -] ?[a-z]{2}$/i.test(texto)) {
    return classificado('oab', normalizar('oab', texto.replace(/^OAB ?[:#-]? ?/i, '')));
  }
  const digitos = somenteDigitos(texto).length;
  const soPontuado = /^[\d. -]+$/.test(texto);
  if (soPontuado && digitos === 20) return classificado('cnj', normalizar('cnj', texto));
  if (soPontuado && digitos === 11) return classificado('cpf', normalizar('cpf', texto), 'CPF validado');
  return comoCnpj(texto, digitos) ?? comoNome(texto);
}

function comoCnpj(texto: string, digitos: number): IdentificadorClassificado | undefined {
  const numerico = digitos === 14 && /^[\d./ -]+$/.test(texto);
  const comLetras = /^[A-Z\d./ -]{14,19}$/.test(texto) && /[A-Z]/.test(texto) && digitos > 0;
  if (!numerico && !comLetras) return undefined;
  try {
    return classificado('cnpj', normalizar('cnpj', texto), 'CNPJ validado');
  } catch (erro) {
    // With letters in it, it may as well be something else.
    if (digitos === 14) throw erro;
    return undefined;
  }
}

function comoNome(texto: string): IdentificadorClassificado {
  if (/^\d[\d./ -]*$/.test(texto)) throw new Error('Número não reconhecido. Informe CNJ, CPF, CNPJ ou OAB/UF.');
  const palavras = texto.split(' ').length;
  if (texto.length < 5 || palavras < 2 || !/^\p{L}[\p{L}\p{M} '’.&-]*$/u.test(texto)) {
    throw new Error('Informe nome completo (ao menos nome e sobrenome), CPF/CNPJ, OAB/UF ou número CNJ.');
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
