/*
 * Fills a table with one row for each lawsuit in the panel's state, joining what the bank of court
 * records and the monitoring centre hold on it. Both are read at the start into two maps, one
 * keyed by CNJ number and the other by lawsuit id, and each drawing works from these maps alone.
 * Looking up one lawsuit reads the bank again, and a decision taken in its history reads the
 * events again. Typing, choosing a filter, a finished lookup and the way back from a history all
 * end in the same drawing, which replaces the whole table.
 */
import type { ProcessoDoBanco } from '../../shared/banco-processos.js';
import type { EventoMonitoramento } from '../../shared/central.js';
import type { Processo } from '../../shared/processos.js';
import { mensagemDe, somenteDigitos } from '../../shared/texto.js';
import { criarBusca } from '../base/busca.js';
import { card, el, selectOptions, toolbarInput, vazio } from '../base/elementos.js';
import { haQuanto, plural, rotulo } from '../base/formatos.js';
import { tentar, toast } from '../base/mensagens.js';
import { acts, addTD, clicavel, irAoRegistro, tab } from '../base/tabela.js';
import { estado } from '../panel/estado.js';
import { historicoDoProcesso } from './publicacoes-historico.js';
import { comDetalhe, dia, juntar, momento } from './resultado-textos.js';

const COLUNAS = [
  'Processo / cliente',
  'Tribunal / vara',
  'Última publicação / movimentação',
  'Situação',
  'Conferido',
  'Ações',
];

type Filtro = (eventos: readonly EventoMonitoramento[]) => boolean;
/**
 * The keys are both the labels and the values of the select, so a renamed key needs no other
 * change. The second and third filters can both match one lawsuit, and one whose events are all
 * discarded matches only the first.
 */
const FILTROS: Readonly<Record<string, Filtro>> = {
  'Todos os processos': () => true,
  'Com publicação não tratada': (eventos) => eventos.some(({ estado: atual }) => atual === 'pendente'),
  'Com publicações tratadas': (eventos) =>
    eventos.some(({ estado: atual }) => atual === 'revisado' || atual === 'tarefa-criada'),
  'Sem publicações registradas': (eventos) => !eventos.length,
};

/**
 * An empty answer means that there is no full CNJ number of twenty digits; callers test it as
 * false before asking the bank about it.
 */
const numeroDe = ({ numero }: Processo): string => {
  const digitos = somenteDigitos(numero);
  return digitos.length === 20 ? digitos : '';
};

/** The newest of what the central and the court tell; the court's word goes first within one day. */
function ultimaDe(processo: Processo, eventos: readonly EventoMonitoramento[], noBanco: ProcessoDoBanco | undefined) {
  // Takes the first event for the newest, so it depends on the order in which `lerEventos` keeps
  // them.
  const [evento] = eventos;
  const movimento = noBanco?.ultimoMovimento;
  // Cut to the day, so that a moment and a plain date can be compared as text. Without an event it
  // is empty, and then any movement wins.
  const dataDoEvento = (evento?.data || evento?.criadoEm || '').slice(0, 10);
  // A movement at 2027-01-12T09:00 is the longer text beside an event of 2027-01-12, so it counts
  // as not older and the court is named.
  if (movimento && movimento.data >= dataDoEvento)
    return comDetalhe(movimento.nome, `${dia(movimento.data)} · tribunal`);
  if (evento) return comDetalhe(evento.titulo, dia(dataDoEvento));
  return numeroDe(processo) ? 'Aguardando a primeira atualização' : 'Nenhuma encontrada';
}

function situacaoDe(eventos: readonly EventoMonitoramento[], noBanco: ProcessoDoBanco | undefined): string {
  // Pending events outrank the court's own situation, because they are what somebody still has to
  // act on. The later answers are reached only with none pending.
  const pendentes = eventos.filter(({ estado: atual }) => atual === 'pendente').length;
  if (pendentes) return `⚠ ${plural(pendentes, 'não tratada', 'não tratadas')}`;
  if (noBanco?.situacao) return noBanco.situacao.rotulo;
  if (eventos.length) return 'Acompanhada';
  return noBanco?.ultimaConsulta ? 'Atualizado no tribunal' : 'Sem registro';
}

/** For every lawsuit of the office, what is newest about it; behind each, its history with the publications to treat. */
export async function renderPublicacoes(area: HTMLElement, saida: AbortSignal): Promise<void> {
  const { processos } = estado.dados;
  // Lawsuits without a full number stay in the table but are left out of the question to the bank.
  const numeros = processos.map(numeroDe).filter(Boolean);
  let noBanco = new Map<string, ProcessoDoBanco>();
  let eventos = new Map<string, EventoMonitoramento[]>();
  /** Numbers that are being looked up at this moment. */
  const emBusca = new Set<string>();

  const busca = toolbarInput('Número, cliente, vara ou tribunal');
  const filtro = selectOptions(
    el('select'),
    Object.keys(FILTROS).map((nome) => [nome, nome]),
  );
  filtro.setAttribute('aria-label', 'Publicações');
  const quadro = card('Acompanhamento por processo', busca, filtro);
  let conteudo = vazio('Carregando...');
  quadro.append(conteudo);
  area.append(quadro);

  const encontrar = criarBusca(processos, (processo) => [
    rotulo(processo),
    processo.numero,
    processo.cliente,
    processo.juizo,
    processo.area,
    noBanco.get(numeroDe(processo))?.tribunal,
  ]);
  const eventosDe = ({ id }: Processo) => eventos.get(id) ?? [];

  async function lerBanco(): Promise<void> {
    // The map is replaced only once the answer is there, so a failed reading leaves the former
    // rows in use.
    const lidos = await vestorin.bancoListar({ monitorados: false, numeros });
    noBanco = new Map(lidos.map((um) => [um.numero, um]));
  }

  async function lerEventos(): Promise<void> {
    const { eventos: todos } = await vestorin.painelCentral();
    eventos = new Map();
    // Newest first already.
    for (const evento of todos) eventos.set(evento.processoId, [...(eventos.get(evento.processoId) ?? []), evento]);
  }

  async function buscarAtualizacoes(processo: Processo): Promise<void> {
    const numero = numeroDe(processo);
    if (!numero) throw new Error('Cadastre o número CNJ do processo (em Processos) para buscar atualizações.');
    // A second press while the first lookup runs ends here without a message.
    if (emBusca.has(numero)) return;
    emBusca.add(numero);
    // Drawn at once, so that the row says it is being looked up before the answer comes.
    desenhar();
    try {
      const resposta = await vestorin.bancoAtualizarUm(numero);
      // Read before the answer is judged, so the drawing in `finally` shows what the bank holds
      // now even where the lookup failed.
      await lerBanco();
      if (!resposta.atualizado) throw new Error(`Não foi possível buscar agora: ${resposta.erro}`);
      const { novidades } = resposta;
      toast(
        novidades
          ? `${plural(novidades, 'movimentação nova encontrada', 'movimentações novas encontradas')}.`
          : 'Busca concluída. Nenhuma movimentação nova.',
      );
    } finally {
      // Without this a failed lookup would leave the row marked as busy and refuse every later
      // press. Once the page has been left, nothing is drawn.
      emBusca.delete(numero);
      if (!saida.aborted) desenhar();
    }
  }

  function verHistorico(processo: Processo): void {
    // Hidden and not removed, so the search text and the chosen filter are still there on the way
    // back.
    quadro.hidden = true;
    const historico = historicoDoProcesso(processo, {
      // A function and not a list: `lerEventos` puts a new map in place, and the history has to
      // see that one after a decision.
      eventos: () => eventosDe(processo),
      aoDecidir: lerEventos,
      voltar() {
        historico.remove();
        quadro.hidden = false;
        // Drawn before the row is sought, since this puts new rows in place of the old ones and
        // shows what was decided meanwhile.
        desenhar();
        irAoRegistro(processo.id);
      },
    });
    area.append(historico);
    historico.querySelector('button')?.focus();
  }

  function pintar(linha: HTMLTableRowElement, processo: Processo): void {
    const numero = numeroDe(processo);
    const registro = noBanco.get(numero);
    const { ultimaConsulta = '', tribunal = '' } = registro ?? {};
    addTD(linha, comDetalhe(juntar([rotulo(processo), processo.cliente]), processo.numero || 'CNJ não cadastrado'));
    addTD(linha, juntar([tribunal, processo.juizo]) || 'Não informado');
    addTD(linha, ultimaDe(processo, eventosDe(processo), registro));
    addTD(linha, situacaoDe(eventosDe(processo), registro));
    const quando = el('span', ultimaConsulta ? haQuanto(ultimaConsulta) : numero ? 'Ainda não buscado' : '—');
    quando.title = momento(ultimaConsulta);
    addTD(linha, emBusca.has(numero) ? 'Buscando…' : quando);
    acts(linha, [['Buscar atualizações', () => tentar(() => buscarAtualizacoes(processo))]]);
    clicavel(linha, () => verHistorico(processo));
  }

  function desenhar(): void {
    // The select offers only keys of `FILTROS`, which is why the lookup can be asserted.
    const achados = encontrar(busca.value).filter((processo) => FILTROS[filtro.value]!(eventosDe(processo)));
    const novo = achados.length ? tab(COLUNAS, achados, pintar) : vazio('Nenhum processo corresponde ao filtro.');
    conteudo.replaceWith(novo);
    conteudo = novo;
  }
  busca.addEventListener('input', desenhar);
  filtro.addEventListener('change', desenhar);

  // Each reading may fail by itself: the table is still drawn from the one that succeeded, and
  // each failure gets its own message.
  const lidos = await Promise.allSettled([lerBanco(), lerEventos()]);
  if (saida.aborted) return;
  for (const lido of lidos) {
    if (lido.status === 'rejected') toast(`Não foi possível ler as publicações: ${mensagemDe(lido.reason)}`, true);
  }
  desenhar();
}
