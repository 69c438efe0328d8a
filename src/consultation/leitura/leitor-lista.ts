import type { ListaParcial } from '../../shared/research/pesquisa.js';
import { somenteDigitos } from '../../shared/texto.js';
import type { Captura } from './captura.js';
import { primeiraData } from './datas.js';
import * as esaj from './leitor-esaj.js';
import * as generico from './leitor-generico.js';
import { DE_LISTA } from './mensagens.js';
import { blocosDe, codigoDe, semNumeros } from './numeros.js';
import { semDocumentos } from './privacidade-consulta.js';
import { erroDaTela, semProcessos } from './recusas.js';
import type { Leitura, OpcoesDeLeitura } from './resposta-da-leitura.js';

interface ResultadoDaLista {
  numero: string;
  /** What the court tells of it, on one line. */
  resumo: string;
  /** YYYY-MM-DD, or empty. */
  data: string;
  /** The court's own code, which tells two appeals of one number apart; empty where there is none. */
  codigo: string;
  /** The court opened this lawsuit, or it is the only one and its screen could be read. */
  unico?: true;
  leitura?: Leitura | null;
}

export interface Lista {
  /** The court says that it found nothing. */
  vazio: boolean;
  /** The court has more than this page of its list. */
  parcial?: ListaParcial;
  resultados: readonly ResultadoDaLista[];
  /** The court opened a lawsuit, and its movements aren't there yet. */
  semMovimentos?: true;
}

const MAXIMO_DE_RESULTADOS = 200;
/** Where PJe and eproc end a list without a word, and e-SAJ its counting. */
const FIM_DA_LISTA = 30;
const FIM_DA_CONTAGEM = 1000;

const CONTAGEM = /(\d[\d.]*)\s+(?:processos|resultados)\s+encontrados/i;

function parcialDe({ texto }: Captura, achados: number): ListaParcial | undefined {
  const lidos = Math.min(achados, MAXIMO_DE_RESULTADOS);
  const total = Math.max(achados, Number(somenteDigitos(CONTAGEM.exec(texto)?.[1])));
  if (total > lidos) return { de: 'processos', lidos, total, ouMais: total === FIM_DA_CONTAGEM };
  return lidos === FIM_DA_LISTA ? { de: 'processos', lidos } : undefined;
}

const LIMITE_DO_RESUMO = 240;

/** Never ends inside a word or a date in brackets. */
const encurtar = (texto: string): string =>
  texto.length > LIMITE_DO_RESUMO
    ? `${texto.slice(0, LIMITE_DO_RESUMO - 1).replace(/\s*(?:\([^)]*|\S+)$/, '')}…`
    : texto;

const tentar = (ler: () => Leitura): Leitura | null => {
  try {
    return ler();
  } catch {
    return null;
  }
};

const resumoDa = (leitura: Leitura | null): string =>
  [leitura?.itens[0]?.classe, leitura?.itens[0]?.orgao].filter(Boolean).join(' · ');

/** Reads what a court shows after a search by name, document or registration. */
export function lerLista(captura: Captura, opcoes: OpcoesDeLeitura & { sistema?: string }): Lista {
  const noEsaj = esaj.numeroDoEsaj(captura);
  const aberto = noEsaj || generico.numeroDaTela(captura);
  if (aberto) {
    const leitura = tentar(() => (noEsaj ? esaj : generico).interpretar(aberto, captura, opcoes));
    const data = leitura?.itens[0]?.movimentos?.at(-1)?.data ?? '';
    return {
      vazio: false,
      semMovimentos: leitura?.semMovimentos,
      resultados: [{ numero: aberto, resumo: resumoDa(leitura), data, codigo: '', unico: true, leitura }],
    };
  }

  const blocos = blocosDe(captura);
  const visiveis = blocos.filter(({ visivel }) => visivel);
  const achados = new Map<string, ResultadoDaLista>();
  for (const { numero, texto, href } of visiveis.length ? visiveis : blocos) {
    const codigo = codigoDe(href);
    if (achados.has(numero + codigo)) continue;
    const trechos = semNumeros(texto)
      .split(/[\t\n]/)
      .map(semDocumentos)
      .filter((trecho) => /\w/.test(trecho));
    const resumo = trechos
      .join(' · ')
      .replaceAll(': · ', ': ')
      .replace(/^[\s–|-]+/, '');
    achados.set(numero + codigo, { numero, resumo: encurtar(resumo), data: primeiraData(texto), codigo });
  }
  const resultados = [...achados.values()].slice(0, MAXIMO_DE_RESULTADOS);

  if (!resultados.length) {
    if (semProcessos(captura)) return { vazio: true, resultados: [] };
    throw erroDaTela(DE_LISTA, captura, { sigla: opcoes.sigla?.toUpperCase() || 'Tribunal' });
  }
  const [unico] = resultados;
  if (resultados.length > 1 || !unico) {
    return { vazio: false, parcial: parcialDe(captura, achados.size), resultados };
  }
  const leitura = tentar(() => generico.interpretar(unico.numero, captura, opcoes));
  if (!leitura) return { vazio: false, resultados };
  return { vazio: false, resultados: [{ ...unico, resumo: unico.resumo || resumoDa(leitura), unico: true, leitura }] };
}
