import { formatarCNJ } from '../../shared/cnj.js';
import { semAcentos, somenteDigitos } from '../../shared/texto.js';
import { juntar, noMeio } from './texto.js';

/** How a petition stands to the lawsuit whose court and number it names. */
export type Via =
  /** It goes to another court than the one that has the lawsuit. */
  | 'origem'
  /** It begins a lawsuit of its own beside it. */
  | 'dependencia'
  /** It goes to no court at all. */
  | 'administrativa';

export const ORDINAL =
  /^(?:(?:\d+\.?\s*[ªºao°]?\.?|[ivxl]+|(?:primeir|segund|terceir|quart|quint|sext|setim|oitav|non|decim)[ao])\s+)+/;
const PRIMEIRO_GRAU = /^(?:vara|unidade|juizado|foro|nucleo)\b/;

/** By the kind of court, the words before its name. */
const TRATAMENTOS: readonly (readonly [orgao: RegExp, tratamento: string])[] = [
  [/^(?:vara|unidade)\b/, 'AO JUÍZO DA '],
  [/^(?:juizado|foro|nucleo)\b/, 'AO JUÍZO DO '],
  [/^(?:juizo|tribunal|colegio|conselho|(?:supremo|superior|egregio) tribunal)\b/, 'AO '],
  [/^(?:turma|camara|secao|(?:vice-)?presidencia|relatoria)\b/, 'À '],
  // Whoever typed the address whole needs none of ours.
  [/^(?:aos?|as?|excelentissim[oa])\b/, ''],
];

interface Peticao {
  /** Whom it speaks to where no court is named, or none that could receive it. */
  destinatario: string;
  via?: Via;
  juizo: string;
  numero: string;
}

const NUMEROS: Readonly<Record<Via | 'propria', string>> = {
  propria: 'Processo nº',
  origem: 'Processo de origem nº',
  dependencia: 'Distribuição por dependência ao processo nº',
  administrativa: 'Processo judicial relacionado nº',
};

/** The head of a petition: whom it speaks to, and the lawsuit that it is about. */
export function enderecar({ destinatario, via, juizo: escrito, numero }: Peticao): string {
  const juizo = noMeio(escrito).replace(
    /^(\d+)\s?([ao])(?=\s)/i,
    (_, ordem, fim) => ordem + (/a/i.test(fim) ? 'ª' : 'º'),
  );
  const orgao = semAcentos(juizo).replace(ORDINAL, '');
  const tratamento = TRATAMENTOS.find(([padrao]) => padrao.test(orgao))?.[1];
  const primeiroGrau = PRIMEIRO_GRAU.test(orgao);
  const relacionado = via === 'administrativa' && primeiroGrau && numero;
  const rotulado = primeiroGrau && via === 'origem' ? `Juízo de origem: ${juizo}` : juizo;

  let endereco = juntar('\n', destinatario, relacionado ? '' : rotulado);
  if (tratamento !== undefined && via !== 'administrativa' && !(primeiroGrau && via === 'origem')) {
    endereco = (tratamento + juizo).toLocaleUpperCase('pt-BR');
  }
  const digitos = somenteDigitos(numero);
  const formatado = digitos.length === 20 ? formatarCNJ(digitos) : noMeio(numero);
  const referencia = formatado && `${NUMEROS[via ?? 'propria']} ${formatado}`;
  return juntar('\n\n', endereco, juntar(', ', referencia, relacionado ? juizo : ''));
}
