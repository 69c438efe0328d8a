import { formatar as formatarCnj } from '../../shared/cnj.js';
import { cnpjValido, cpfValido, documentoLimpo, normalizar } from '../../shared/identificadores.js';
import { alemDoNome, limpar, semDocumento } from '../../shared/research/classificacao.js';
import type { BuscaNoTribunal } from '../../shared/research/tribunais.js';
import { somenteDigitos } from '../../shared/texto.js';

/** The registration with its state, however it was typed; nothing where it can't be read as one. */
function inscricaoEUf(valor: string): string {
  try {
    return normalizar('oab', valor);
  } catch {
    return '';
  }
}

const FORMATOS: Readonly<Record<BuscaNoTribunal, (valor: string) => string>> = {
  numero: (valor) => (somenteDigitos(valor).length === 20 ? formatarCnj(valor) : valor),
  documento: (valor) =>
    somenteDigitos(valor)
      .replace(/^(\d{3})(\d{3})(\d{3})(\d{2})$/, '$1.$2.$3-$4')
      .replace(/^(\d{2})(\d{3})(\d{3})(\d{4})(\d{2})$/, '$1.$2.$3/$4-$5'),
  nome: semDocumento,
  oab: (valor) => inscricaoEUf(valor) || valor.toUpperCase(),
};

/** The value as the court's search field and the lawyer expect it. */
export const formatarValor = (tipo: BuscaNoTribunal, valor: string): string => FORMATOS[tipo](limpar(valor));

function faltaNoDocumento(valor: string): string {
  const digitos = somenteDigitos(valor);
  // The digits of a CNPJ with letters may well be the CPF of somebody else.
  const comLetras = /\p{L}/u.test(documentoLimpo(valor));
  if (!comLetras && digitos.length === 11) return cpfValido(digitos) ? '' : 'CPF inválido (confira os dígitos).';
  if (!comLetras && digitos.length === 14) return cnpjValido(digitos) ? '' : 'CNPJ inválido (confira os dígitos).';
  return 'Informe um CPF (11 dígitos) ou CNPJ (14 dígitos).';
}

const FALTAS: Readonly<Record<BuscaNoTribunal, (valor: string) => string>> = {
  numero: (valor) => (somenteDigitos(valor).length === 20 ? '' : 'Informe o número CNJ completo (20 dígitos).'),
  documento: faltaNoDocumento,
  nome: (valor) =>
    semDocumento(valor)
      .split(' ')
      .filter((palavra) => palavra.length > 1).length > 1
      ? alemDoNome(valor)
      : 'Informe o nome completo (nome e sobrenome).',
  oab: (valor) => (inscricaoEUf(valor) ? '' : 'Informe a OAB no formato 123456/UF.'),
};

/** What is wrong with a typed value, or empty text when it can be searched. */
export const validarBusca = (tipo: string, valor: string): string =>
  Object.hasOwn(FALTAS, tipo) ? FALTAS[tipo as BuscaNoTribunal](limpar(valor)) : 'Tipo de busca inválido.';
