import { type Atividades, COPIA, type EventoOperacional } from '../../shared/server/itens-modulares.js';
import { btn } from '../base/elementos.js';
import { contarNoMenu } from '../base/moldura.js';
import { recado } from '../base/recados.js';
import { aoVirarODia } from '../base/virada-do-dia.js';
import { conferirSessao } from './conexao.js';
import { aberta, conferirAcesso, navegar } from './navegacao.js';
import { repetir } from './relogio.js';
import { sessao } from './sessao.js';

/** What happens in the office reaches every open panel from here. */

/** Without `novos`, anything may have changed. */
type Ouvinte = (feed: Atividades, novos: readonly EventoOperacional[]) => unknown;
const ouvintes = new Set<Ouvinte>();
/** Those that couldn't bring the news in: the next look calls them again. */
const devem = new Set<Ouvinte>();

/** The last event of the office that the feed has told of, and the last one that was looked at. */
let cursor: number | undefined;
let visto: number | undefined;
let emCurso: Promise<Atividades> | undefined;
/** Whether what is open was drawn yesterday: a computer that has just woken up has no network yet. */
let deOntem = false;

/** Calls `ouvinte` each time that something has happened in the office, until the page is left. */
export function ouvirAtividades(saida: AbortSignal, ouvinte: Ouvinte): void {
  // A page may have been left while it was still being read.
  if (saida.aborted) return;
  ouvintes.add(ouvinte);
  saida.addEventListener('abort', () => {
    ouvintes.delete(ouvinte);
    devem.delete(ouvinte);
  });
}

/**
 * Runs `atualizar` when these modules may have changed, until the page is left. It brings the news in beside whatever
 * somebody is doing there: the panel itself never draws an open page again.
 */
export const acompanhar = (saida: AbortSignal, modulos: readonly string[], atualizar: () => unknown): void =>
  ouvirAtividades(saida, (_feed, novos) => {
    if (!novos.length || novos.some(({ modulo }) => modulos.includes(modulo))) return atualizar();
  });

/** Reads the feed and spreads its news. Whoever asks while it is being read gets the same answer. */
export function lerAtividades(pedidas?: Promise<Atividades>): Promise<Atividades> {
  emCurso ??= ler(pedidas).finally(() => {
    emCurso = undefined;
  });
  return emCurso;
}

async function ler(pedidas = vestorin.operacionalAtividades()): Promise<Atividades> {
  const feed = await pedidas;
  const anterior = cursor ?? feed.cursor;
  cursor = feed.cursor;
  const jaVisto = aberta.chave === 'dashboard' ? cursor : (visto ?? cursor);
  visto = jaVisto;
  const deColegas = feed.eventos.filter(({ autorEmail }) => autorEmail !== sessao.atual.usuario?.email);
  contarNoMenu('contadorAvisos', deColegas.filter(({ id }) => id > jaVisto).length);
  if (cursor === anterior && !deOntem) {
    chamar(devem, feed, []);
    return feed;
  }
  const depois = ({ id }: EventoOperacional) => id > anterior;
  const contados = feed.eventos.filter(depois);
  // Only managers are told of everything, and nobody of more than the latest: who was told a part has to look himself.
  const todos = feed.gerente && contados.length < feed.eventos.length && !deOntem;
  const novos = todos && !contados.some(({ modulo }) => modulo === COPIA.modulo) ? contados : [];
  deOntem = false;
  chamar(ouvintes, feed, novos);
  if (!ouvintes.size && deColegas.some(depois)) anunciar();
  return feed;
}

/** Whoever has missed something before is told that anything may have changed. */
function chamar(quais: Iterable<Ouvinte>, feed: Atividades, novos: readonly EventoOperacional[]): void {
  for (const ouvinte of [...quais]) {
    const perdeu = devem.delete(ouvinte);
    (async () => ouvinte(feed, perdeu ? [] : novos))().catch(() => ouvintes.has(ouvinte) && devem.add(ouvinte));
  }
}

const anunciar = (): void =>
  recado(
    'novidade',
    'Novas atividades do escritório identificadas.',
    btn('Abra o Painel Geral para conferir.', () => navegar('dashboard')),
  );

/**
 * Begins to look every few seconds what is new, and whether the server is there at all. What is new counts from
 * `primeiras` on.
 */
export function iniciarAtividades(primeiras: Promise<Atividades>): void {
  lerAtividades(primeiras).catch(() => undefined);
  // What is due today was due tomorrow when it was drawn.
  aoVirarODia(() => {
    deOntem = true;
    lerAtividades().catch(() => undefined);
  });
  repetir(new AbortController().signal, async () => {
    await lerAtividades().catch(() => undefined);
    const { usuario, semResposta } = await conferirSessao();
    // A session that has ended leaves its page as it is, for whoever signs in again.
    if (usuario && !semResposta) conferirAcesso();
  });
}
