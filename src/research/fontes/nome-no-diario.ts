import { semDocumento, semTrecho } from '../../shared/research/classificacao.js';
import { nomeComparavel } from '../../shared/texto.js';

/** Whether the gazette speaks of the person or company that was asked for: its search brings others too. */

/** What the registers add to a name and no court writes: how a company fares. */
const ANDAMENTO =
  /[\s,(-]*\bem (?:recupera[cç][aã]o (?:extra)?judicial|liquida[cç][aã]o (?:extra)?judicial|(?:recupera[cç][aã]o|liquida[cç][aã]o)(?=[\s)]*$))\)?/gi;

/** The gazette takes no shorter names. */
const MINIMO = 5;

const soONome = (nome: string): string => semTrecho(semDocumento(nome), ANDAMENTO);

/** A name as the gazette is asked for it. */
export function nomeSemRegistro(nome: string): string {
  const semNumero = semDocumento(nome);
  const curto = semTrecho(semNumero, ANDAMENTO);
  return curto.length < MINIMO ? semNumero : curto;
}

/** Small words and titles, and the forms of companies: the gazette writes them now and then. */
const PEQUENA = 'de|d[ao]s?|e|[ao]s?|em|n[ao]s?|dra?|sra?';
const FORMA = 's ?a|s ?s|m ?e|mei|epp|ltda|limitada|eireli|cia|companhia';
const SOBRA = `(?: (?:${PEQUENA}|${FORMA}))*`;
const ePequena = new RegExp(`^(?:${PEQUENA})$`);
const eForma = new RegExp(`^(?:${FORMA})$`);
const soSobra = new RegExp(`^${SOBRA} *$`);

const emPalavras = (texto: string): string =>
  ` ${nomeComparavel(texto)
    .replace(/[^a-z0-9]+/g, ' ')
    .trim()} `;

/** The words that have to be there. "Oi S.A." and "Eva Sá" are left with one without their "SA", which then counts. */
function palavrasDe(nome: string): string[] {
  const escrito = nomeComparavel(soONome(nome))
    .replace(/\b(s|m)[ ./]+(a|s|e)\b/g, '$1 $2')
    // "D'Arc" is written "Darc" and "D Arc" as well.
    .replace(/(?<=[a-z]) ?' ?(?=[a-z])|(?<=\b(?:d|sant)) (?=[a-z])/g, '');
  const todas = escrito.match(/\b(?:s [as]|m e)\b|[a-z0-9]+/g) ?? [];
  const maiores = todas.filter((palavra) => !ePequena.test(palavra));
  // Without its dots "SA" may be a surname.
  const proprias = maiores.filter((palavra) => palavra === 'sa' || !eForma.test(palavra));
  return [proprias, maiores].find(({ length }) => length > 1) ?? todas;
}

function padraoDe(palavra: string): string {
  if (/^[a-z]$/.test(palavra)) return `\\b${palavra}[a-z]*\\b`;
  if (/^(?:jr|junior)$/.test(palavra)) return '\\b(?:jr|junior)\\b';
  return `\\b${palavra.replace(' ', '').replace(/^(sant|.)(?=.)/, '$1 ?')}\\b`;
}

/** Tells of a recipient and of a text whether they name whom somebody looks for. */
export function procurarNome(procurado: string) {
  const palavras = palavrasDe(procurado);
  const seguidas = new RegExp(palavras.map(padraoDe).join(`${SOBRA} `));
  // An initial must not take the place of a whole word.
  const maioresPrimeiro = palavras.toSorted((a, b) => b.length - a.length);

  return {
    /** All words are there, in whatever order; a form may be missing where nothing else is told. */
    eDe(nome: string): boolean {
      let resto = emPalavras(soONome(nome));
      const faltam = maioresPrimeiro.filter((palavra) => {
        const antes = resto;
        resto = antes.replace(new RegExp(padraoDe(palavra)), '').replace(/ +/g, ' ');
        return resto === antes;
      });
      return !faltam.length || (faltam.every((palavra) => eForma.test(palavra)) && soSobra.test(resto));
    },
    /** The words stand together. */
    estaEm: (texto: string): boolean => seguidas.test(emPalavras(texto)),
  };
}
