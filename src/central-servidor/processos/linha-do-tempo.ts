/*
 * Builds the timeline of a lawsuit from monitored events, phases, documents, agreements and ledger
 * entries. Each reader brings its rows into one common shape, and linhaDoTempo joins, dates, sorts
 * and formats them. The readers check no permission, so they may run only after the access check
 * and the filter by module made there.
 */
import { dataDaFonte } from '../../contracts/acompanhamento.js';
import { dataReal, diaDoCarimbo, formatoDeData } from '../../shared/datas.js';
import type { TipoDeLancamentoDoAcordo } from '../../shared/server/acordos.js';
import type { LinhaDoTempo } from '../../shared/server/andamento-do-processo.js';
import { type Natureza, NOMES_DAS_NATUREZAS } from '../../shared/server/livro-caixa.js';
import type { ModuloComPermissao } from '../../shared/server/permissoes.js';
import { ordemDeTexto } from '../../shared/texto.js';
import { moduloPermitido } from '../contas/sessoes.js';
import { DO_PROCESSO } from '../monitor/leitura.js';
import { checarAcessoRegistro } from '../registros/visibilidade.js';
import type { Banco } from '../transacao.js';

interface Acontecimento {
  /** A stamp, or only a day. */
  em: string;
  titulo: string;
  detalhe?: string;
}

/**
 * Amounts are whole centavos: 25000 becomes R$ 250,00, with a non-breaking space after the sign.
 */
const emReais = (centavos: number): string =>
  (centavos / 100).toLocaleString('pt-BR', { style: 'currency', currency: 'BRL' });

const MOVIMENTOS_DO_ACORDO: Readonly<Record<TipoDeLancamentoDoAcordo, string>> = {
  recebimento: 'Recebimento de acordo',
  repasse_cliente: 'Repasse ao cliente',
  retirada_escritorio: 'Retirada do escritório',
};

/** The day that a source gives. */
function diaDaFonte(texto: string | null): string {
  // Both 11/01/2027 and a stamp such as 2027-01-12T00:00:00 end up as a plain ISO day. Anything
  // that isn't a real date gives an empty string, which callers can replace with ||.
  const data = dataDaFonte(texto).slice(0, 10);
  return dataReal(data) ? data : '';
}

/**
 * An event whose source gives no usable day is placed at the moment it was detected. The query
 * text after the columns comes from DO_PROCESSO, which has to supply the alias e and both named
 * parameters.
 */
const andamentos = (db: Banco, processoId: string, escritorio: string): Acontecimento[] =>
  db
    .prepare<object, { titulo: string; detalhe: string; data: string | null; detectado: string }>(
      `SELECT e.titulo, e.detalhes AS detalhe, e.data_evento AS data, e.detectado_em AS detectado ${DO_PROCESSO}`,
    )
    .all({ escritorio, processoId })
    .map(({ data, detectado, ...resto }) => ({ em: diaDaFonte(data) || detectado, ...resto }));

const fases = (db: Banco, id: string): Acontecimento[] =>
  db
    .prepare<[string], Acontecimento>(
      'SELECT em, fase AS titulo, observacao AS detalhe FROM proc_fases WHERE registro_id = ?',
    )
    .all(id);

const documentos = (db: Banco, id: string, escritorioId: string): Acontecimento[] =>
  db
    .prepare<[string, string], Acontecimento>(
      `SELECT criado_em AS em, nome AS titulo FROM anexos_centr_004
       WHERE escritorio_id = ? AND tipo = 'processos' AND registro_id = ?`,
    )
    .all(escritorioId, id);

/**
 * An agreement appears once for itself and once for each of its entries, which reach the lawsuit
 * only through the join.
 */
function acordos(db: Banco, id: string): Acontecimento[] {
  const fechados = db
    .prepare<[string], { em: string; titulo: string; valor: number }>(
      'SELECT criado_em AS em, titulo, valor_acordo AS valor FROM fin002_acordos WHERE processo_id = ?',
    )
    .all(id)
    .map(({ em, titulo, valor }) => ({ em, titulo: `Acordo: ${titulo}`, detalhe: emReais(valor) }));
  const movimentos = db
    .prepare<[string], { em: string; tipo: TipoDeLancamentoDoAcordo; valor: number; descricao: string }>(
      `SELECT l.em, l.tipo, l.valor, l.descricao FROM fin002_lancamentos l
       JOIN fin002_acordos a ON a.id = l.acordo_id WHERE a.processo_id = ?`,
    )
    .all(id)
    .map(({ em, tipo, valor, descricao }) => ({
      em,
      titulo: `${MOVIMENTOS_DO_ACORDO[tipo]}: ${emReais(valor)}`,
      detalhe: descricao,
    }));
  return [...fechados, ...movimentos];
}

/**
 * A settled entry stands at its settlement date, others at their creation: one created on 13
 * January and settled as of the 10th shows on the 10th. Cancelled ones are left out.
 */
const lancamentos = (db: Banco, id: string): Acontecimento[] =>
  db
    .prepare<[string], { em: string; natureza: Natureza; valor: number; descricao: string; situacao: string }>(
      `SELECT CASE situacao WHEN 'liquidado' THEN data_liquidacao ELSE criado_em END AS em, natureza, valor, descricao,
         situacao FROM finp_lancamentos WHERE processo_id = ? AND situacao <> 'cancelado'`,
    )
    .all(id)
    .map(({ em, natureza, valor, descricao, situacao }) => ({
      em,
      titulo: `${NOMES_DAS_NATUREZAS[natureza]}: ${emReais(valor)}`,
      detalhe: situacao === 'pendente' ? `${descricao} (pendente)` : descricao,
    }));

interface Fonte {
  categoria: string;
  rotulo: string;
  /** Some are found by their office first: without it, all that every lawsuit has would be gone through. */
  ler(db: Banco, processoId: string, escritorioId: string): Acontecimento[];
  /** Whose permission it needs besides that of the lawsuit. */
  modulo?: ModuloComPermissao;
}

/**
 * Happenings with the same day and stamp keep this order, since the sort is stable.
 */
const FONTES: readonly Fonte[] = [
  { categoria: 'andamento', rotulo: 'Movimentação', ler: andamentos },
  { categoria: 'fase', rotulo: 'Fase', ler: fases },
  { categoria: 'documento', rotulo: 'Documento', ler: documentos },
  { categoria: 'financeiro', rotulo: 'Financeiro', ler: acordos, modulo: 'financeiro' },
  { categoria: 'financeiro', rotulo: 'Financeiro', ler: lancamentos, modulo: 'financeiro' },
];

/**
 * Sources that share a categoria fall into one key, where the last rotulo wins, so theirs must be
 * equal.
 */
const CATEGORIAS = Object.fromEntries(FONTES.map(({ categoria, rotulo }) => [categoria, rotulo]));

/** What the office knows to have happened in a lawsuit, as far as the caller may see it, the latest first. */
export function linhaDoTempo(db: Banco, token: string, id: string): LinhaDoTempo {
  const { registro, vinculo } = checarAcessoRegistro(db, token, 'processos', id);
  // A bare day is kept, while a stamp is turned into the office's day: 2027-01-14T01:00:00Z shows
  // as 13/01/2027. Within a day the later stamp comes first, and a bare day comes after the stamps
  // that begin with it, being the shorter text. The result carries em only where it says more than
  // the day.
  const linha = FONTES.filter(({ modulo }) => !modulo || moduloPermitido(vinculo, modulo, 'visualizar'))
    .flatMap(({ categoria, ler }) =>
      ler(db, registro.id, registro.escritorio_id).map((acontecimento) => ({ ...acontecimento, categoria })),
    )
    .map((evento) => ({ ...evento, dia: formatoDeData(evento.em) ? evento.em : diaDoCarimbo(evento.em) }))
    .sort((a, b) => ordemDeTexto(b.dia, a.dia) || ordemDeTexto(b.em, a.em))
    .map(({ categoria, dia, em, titulo, detalhe }) => ({
      categoria,
      dataExibicao: dia.split('-').reverse().join('/'),
      ...(em !== dia && { em }),
      titulo,
      ...(detalhe && { detalhe }),
    }));
  return { total: linha.length, linha, categorias: CATEGORIAS };
}
