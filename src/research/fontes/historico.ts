/*
 * Keeps a log of gazette queries in one JSON file inside the given folder; logBusca appends to
 * what listarHistorico reads back.
 */
import { join } from 'node:path';
import { gravarJson, lerJson } from '../../disk/json.js';
import { agoraIso } from '../../shared/datas.js';
import type { HistoricoConsultaDjen, ResultadoDjenPontual } from '../../shared/research/fontes.js';
import { comoLista } from '../../shared/texto.js';
import { lerConsulta } from './pontuais.js';

const MAXIMO = 150;

const arquivoDe = (pasta: string): string => join(pasta, 'consultas-publicas-historico.json');

/** The gazette queries that the user made, oldest first. */
export const listarHistorico = (pasta: string): readonly HistoricoConsultaDjen[] =>
  comoLista(lerJson(arquivoDe(pasta))) as readonly HistoricoConsultaDjen[];

export function logBusca(pasta: string, pedido: unknown, { total }: ResultadoDjenPontual): HistoricoConsultaDjen {
  const consulta: HistoricoConsultaDjen = {
    em: agoraIso(),
    fonte: 'DJEN/CNJ',
    ...lerConsulta(pedido),
    resultados: total,
  };
  // The whole list is rewritten each time, and cutting from the end drops the oldest: with 150
  // stored, a new query pushes out the first.
  gravarJson(arquivoDe(pasta), [...listarHistorico(pasta), consulta].slice(-MAXIMO));
  return consulta;
}
