import type { AcompanhamentoDjen } from '../../shared/consultation/monitoramento.js';
import { diaDoCarimbo } from '../../shared/datas.js';
import { esperar } from '../../shared/passadas.js';
import type { ComunicacaoPontual, PedidoDjenPontual, ResultadoDjenPontual } from '../../shared/research/fontes.js';
import { ordemDeTexto } from '../../shared/texto.js';
import { sha256 } from './resumo.js';

// Reads the national gazette far enough back that nothing published since the last check stays unseen.

export const ITENS_POR_PAGINA = 40;
const DIAS_CONFERIDOS = 14;
/** The gazette answers for no longer period than this. */
const DIAS_POR_CONSULTA = 32;
/** It refuses the same page of the same question within 10 seconds, whatever the days. */
const PAUSA_MS = 11_000;

/** One page of the gazette's communications, newest day first. */
export type ConsultarDjen = (
  pedido: PedidoDjenPontual,
  pagina: number,
) => Promise<Pick<ResultadoDjenPontual, 'total' | 'items'>>;

export interface LeituraDjen {
  inicio: string;
  fim: string;
  /** What the gazette says there is, which may be more than was read. */
  total: number;
  /** By their signatures, newest day first. */
  comunicacoes: ReadonlyMap<string, ComunicacaoPontual>;
}

function assinatura({ hash, id, processo, tipo, orgao, data, destinatario }: ComunicacaoPontual): string {
  const campos = [processo, tipo, orgao, data, destinatario].map((campo) => campo.slice(0, 160));
  return sha256((hash || id).slice(0, 160) || campos.join('|'));
}

const diaDe = (momento: Date, diferenca = 0): string =>
  new Date(momento.getTime() + diferenca * 86_400_000).toISOString().slice(0, 10);

export async function lerDjen(
  { tipo, valor, uf, ultimaConsultaEm }: AcompanhamentoDjen,
  consultar: ConsultarDjen,
  agora: Date,
): Promise<LeituraDjen> {
  const alvo = tipo === 'cnj' ? { numeroProcesso: valor } : { numeroOab: valor, ufOab: uf };
  const hoje = diaDe(agora);
  // That day went on after the last check; the days before it were over.
  const ultimoDia = diaDoCarimbo(ultimaConsultaEm ?? '') || hoje;
  const inicio = [diaDe(agora, 1 - DIAS_CONFERIDOS), ultimoDia].sort(ordemDeTexto)[0]!;
  const comunicacoes = new Map<string, ComunicacaoPontual>();
  let total = 0;
  let fim = hoje;
  let pagina = 1;
  for (;;) {
    const primeiro = [inicio, diaDe(new Date(fim), 1 - DIAS_POR_CONSULTA)].sort(ordemDeTexto)[1]!;
    const resposta = await consultar({ inicio: primeiro, fim, ...alvo }, pagina);
    const itens = resposta.items;
    const conhecidas = comunicacoes.size;
    for (const item of itens) comunicacoes.set(assinatura(item), item);
    if (pagina === 1) total += resposta.total;

    const chegouAoLido = itens.some(({ data }) => data && data < ultimoDia);
    if (itens.length === ITENS_POR_PAGINA && !chegouAoLido && comunicacoes.size > conhecidas) {
      pagina++;
    } else if (primeiro > inicio) {
      fim = diaDe(new Date(primeiro), -1);
      pagina = 1;
      await esperar(PAUSA_MS);
    } else {
      return { inicio, fim: hoje, total, comunicacoes };
    }
  }
}
