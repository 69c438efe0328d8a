/**
 * Produces and checks dates as text, with `momentoLocal` supplying the local 'YYYY-MM-DDTHH:MM'
 * form that day values are cut from.
 */
const doisDigitos = (numero) => String(numero).padStart(2, '0');
const momentoLocal = (momento) => {
  const dia = [momento.getMonth() + 1, momento.getDate()].map(doisDigitos).join('-');
  return `${String(momento.getFullYear()).padStart(4, '0')}-${dia}T${momento.toTimeString().slice(0, 5)}`;
};
const hoje = () => momentoLocal(/* @__PURE__ */ new Date()).slice(0, 10);
const agoraIso = () => /* @__PURE__ */ new Date().toISOString();
/**
 * An unreadable timestamp gives empty text.
 */
function diaDoCarimbo(carimbo) {
  const momento = new Date(carimbo);
  return Number.isNaN(momento.getTime()) ? '' : momentoLocal(momento).slice(0, 10);
}
const formatoDeData = (texto) => /^\d{4}-\d{2}-\d{2}$/.test(texto);
/**
 * '2024-02-31' fails: it rolls into March or is invalid, so the day is not 31.
 */
const dataReal = (valor) =>
  typeof valor === 'string' &&
  formatoDeData(valor) &&
  /* @__PURE__ */ new Date(`${valor}T12:00:00Z`).getUTCDate() === Number(valor.slice(8));

export { agoraIso, dataReal, diaDoCarimbo, formatoDeData, hoje, momentoLocal };
