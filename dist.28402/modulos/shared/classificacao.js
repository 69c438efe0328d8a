/*
 * Works out what kind of identifier a search text is and returns its type, normalized value and
 * display text. `identificar` tries OAB, CNJ, CPF and CNPJ before a person's name; `classificar`
 * trusts the given type, except that 'nome' goes through detection.
 */
import { normalizar } from './identificadores.js';
import { comoTexto, somenteDigitos } from './texto.js';

const LIMITE = 140;
const classificado = (tipo, valor, exibicao = valor) => ({
  tipo,
  valor,
  exibicao,
});
function identificar(entrada) {
  const texto = comoTexto(entrada).normalize('NFC').trim().replace(/\s+/g, ' ');
  if (!texto || texto.length > LIMITE || /[\u0000-\u001f\u007f<>]/.test(texto)) {
    throw new Error('Informe um identificador válido (até 140 caracteres).');
  }
  if (/^OAB/i.test(texto) || /^\d{1,9} ?[/ -] ?[a-z]{2}$/i.test(texto)) {
    // Removes the prefix first: 'OAB: 123456/rj' becomes '123456/RJ'.
    return classificado('oab', normalizar('oab', texto.replace(/^OAB ?[:#-]? ?/i, '')));
  }
  const digitos = somenteDigitos(texto).length;
  // Only digits, dots, spaces and hyphens count here, so a slash leaves the text to the CNPJ test.
  const soPontuado = /^[\d. -]+$/.test(texto);
  if (soPontuado && digitos === 20) return classificado('cnj', normalizar('cnj', texto));
  if (soPontuado && digitos === 11) return classificado('cpf', normalizar('cpf', texto), 'CPF validado');
  return comoCnpj(texto, digitos) ?? comoNome(texto);
}
function comoCnpj(texto, digitos) {
  const numerico = digitos === 14 && /^[\d./ -]+$/.test(texto);
  const comLetras = /^[A-Z\d./ -]{14,19}$/.test(texto) && /[A-Z]/.test(texto) && digitos > 0;
  if (!numerico && !comLetras) return void 0;
  try {
    return classificado('cnpj', normalizar('cnpj', texto), 'CNPJ validado');
  } catch (erro) {
    // With 14 digits the text is taken as a CNPJ and its error is shown; with fewer, the letters
    // may mean something else, so the name rules decide.
    if (digitos === 14) throw erro;
    return void 0;
  }
}
function comoNome(texto) {
  if (/^\d[\d./ -]*$/.test(texto)) throw new Error('Número não reconhecido. Informe CNJ, CPF, CNPJ ou OAB/UF.');
  const palavras = texto.split(' ').length;
  // 'Ana Lima' passes; a single word or any digit is refused.
  if (texto.length < 5 || palavras < 2 || !/^\p{L}[\p{L}\p{M} '’.&-]*$/u.test(texto)) {
    throw new Error('Informe nome completo (ao menos nome e sobrenome), CPF/CNPJ, OAB/UF ou número CNJ.');
  }
  return classificado('nome', texto, 'Nome completo');
}
function classificar(tipo, entrada) {
  const escolhido = tipo.toLowerCase();
  if (escolhido === 'nome') return identificar(entrada);
  const valor = normalizar(escolhido, entrada);
  if (escolhido === 'legislacao') return classificado('legislacao', valor, 'Tema legislativo');
  const resposta = classificado(escolhido, valor);
  // The last two characters are the state: '123456/RJ' gives 'RJ'.
  return escolhido === 'oab' ? { ...resposta, uf: valor.slice(-2) } : resposta;
}

export { classificar, identificar };
