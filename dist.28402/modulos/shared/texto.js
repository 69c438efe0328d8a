/**
 * Turns loose values into text that can be shown, searched or compared. Most helpers start from
 * `comoTexto`, so null and undefined never turn into the words 'null' and 'undefined'.
 */
const comoTexto = (valor) => (valor === void 0 || valor === null ? '' : String(valor));
const minusculas = (valor) => comoTexto(valor).toLocaleLowerCase('pt-BR');
/**
 * NFD splits a letter from its accent, which the replacement then drops: 'Réplica' becomes
 * 'replica'.
 */
const semAcentos = (valor) =>
  comoTexto(valor)
    .normalize('NFD')
    .replace(/[\u0300-\u036f]/g, '')
    .toLowerCase();
/**
 * Makes '  José   Lima ' equal to 'jose lima'.
 */
const nomeComparavel = (valor) => semAcentos(valor).trim().replace(/\s+/g, ' ');
const somenteDigitos = (valor) => comoTexto(valor).replace(/\D/g, '');
const emailValido = (valor) => /^[^\s@]+@[^\s@]+\.[^\s@]+$/.test(valor);
const emailComparavel = (valor) => comoTexto(valor).trim().toLowerCase();
const comoRegistro = (valor) => (typeof valor === 'object' && valor !== null && !Array.isArray(valor) ? valor : void 0);
const mensagemDe = (erro) => (erro instanceof Error ? erro.message : comoTexto(erro));
/**
 * Gives 1, -1 or 0 by plain string comparison, without regard to locale.
 */
const ordemDeTexto = (a, b) => Number(a > b) - Number(a < b);
/**
 * Strips stacked prefixes too: 'Error: TypeError: falhou' becomes 'falhou'.
 */
const limparErro = (mensagem) => comoTexto(mensagem).replace(/^(?:[A-Za-z]*Error:\s*)+/, '');

export {
  comoRegistro,
  comoTexto,
  emailComparavel,
  emailValido,
  limparErro,
  mensagemDe,
  minusculas,
  nomeComparavel,
  ordemDeTexto,
  semAcentos,
  somenteDigitos,
};
