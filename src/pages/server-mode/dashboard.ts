import { hoje } from '../../shared/datas.js';
import type { Atividades, EventoOperacional } from '../../shared/server/itens-modulares.js';
import { faltaCopia } from '../../shared/server/membros.js';
import type { TipoDeRegistro } from '../../shared/server/registros.js';
import { btn, card, cifra, el, vazio } from '../base/elementos.js';
import { momento } from '../base/formatos.js';
import { nomeDaAcao, nomeDoModulo } from './acontecimentos.js';
import { lerAtividades, ouvirAtividades } from './atividades.js';
import { nomesPorEmail } from './autoria.js';
import { oQueVemDaEquipe } from './itens/o-que-vem.js';
import { pagina, podeAbrir } from './moldura.js';
import { renderMonitor } from './monitor.js';
import { navegar } from './navegacao.js';
import { lerRegistros } from './registros/ler-registros.js';
import { gestor, sessao } from './sessao.js';

/** What is counted; each leads to its page. What courts published is told as news, in a card of its own. */
const FIGURAS = ['processos', 'clientes'] as const;

/** At first, and once somebody wants to see more. */
const MOSTRADAS = { deInicio: 12, todas: 30 };

const contar = (tipo: TipoDeRegistro): Promise<string> =>
  lerRegistros(tipo).then(
    ({ length }) => length.toLocaleString('pt-BR'),
    () => 'Indisponível',
  );

/** A figure that leads to its records. */
function criarFigura(tipo: (typeof FIGURAS)[number]) {
  const cartao = btn('', () => navegar(tipo), '');
  cartao.className = 'metric-card actionable';
  let valor = cifra('…');
  cartao.append(el('span', pagina(tipo).rotulo), ' ', valor);
  async function atualizar(): Promise<void> {
    const novo = cifra(await contar(tipo));
    valor.replaceWith(novo);
    valor = novo;
  }
  return { tipo, cartao, atualizar };
}

/** Copies that are opened to five colleagues are ten events, one for each list that they change, and one thing to read. */
const semRepetir = (evento: EventoOperacional, i: number, todos: readonly EventoOperacional[]): boolean => {
  const anterior = todos[i - 1];
  return (
    evento.registroId !== null ||
    anterior?.registroId !== null ||
    (['acao', 'titulo', 'autorEmail'] as const).some((campo) => evento[campo] !== anterior[campo])
  );
};

/** What people did; what the courts did stands in its own card. */
function listaDeAtividades(
  { eventos, cursor }: Atividades,
  nomes: ReadonlyMap<string, string>,
  verMais?: () => unknown,
): HTMLElement {
  const dePessoas = eventos.filter(({ autorEmail }) => autorEmail.includes('@')).filter(semRepetir);
  // After a night full of court news, the feed holds nothing else.
  if (!dePessoas.length) {
    if (eventos.length) return vazio('Nada recente.');
    return vazio(cursor ? 'Nada que você possa ver.' : 'Nada ainda.');
  }
  const lista = el('ul', undefined, 'linhas');
  for (const { modulo, acao, titulo, autorEmail, em } of dePessoas.slice(
    0,
    MOSTRADAS[verMais ? 'deInicio' : 'todas'],
  )) {
    const item = el('li');
    item.append(
      el('b', titulo),
      el('p', `${nomeDoModulo(modulo)} · ${nomeDaAcao(acao)}`, 'dica'),
      el('p', `${nomes.get(autorEmail) ?? autorEmail} · ${momento(em)}`, 'dica'),
    );
    lista.append(item);
  }
  if (!verMais || dePessoas.length <= MOSTRADAS.deInicio) return lista;
  const caixa = el('div');
  caixa.append(lista, btn('Ver mais', verMais));
  return caixa;
}

const NADA_LIBERADO =
  'Ainda não há nenhuma função liberada para você. O gerente do escritório faz isso em Colaboradores; o chat interno já está aberto.';

/** What a manager does first in an office that is still empty. */
function primeirosPassos(): HTMLElement {
  const passos = el('div', undefined, 'botoes');
  passos.append(
    btn('Incluir colegas', () => navegar('colaboradores'), 'primary'),
    btn('Cadastrar um processo', () => navegar('processos'), ''),
    btn('Trazer os dados deste computador', () => navegar('migracao')),
  );
  const quadro = card('O escritório está pronto para começar');
  quadro.append(passos);
  return quadro;
}

/** Who looks after the server may not look at it for weeks: a daily copy that stops is told to whoever manages the office. */
async function faltaDeCopia(): Promise<HTMLElement[]> {
  const { copiaEm = '' } = gestor() ? await vestorin.operacionalEquipe().catch(() => ({ copiaEm: '' })) : {};
  if (!faltaCopia(copiaEm, hoje())) return [];
  return [el('p', `O servidor está sem cópia de segurança desde ${momento(copiaEm)}. Avise quem cuida dele.`, 'faixa')];
}

/** The office at a glance: what is to be done and what moved on the left, what colleagues did last beside it. */
export async function renderDashboard(area: HTMLElement, saida: AbortSignal): Promise<void> {
  if (!gestor() && !sessao.atual.permissoes?.length) area.append(el('p', NADA_LIBERADO, 'faixa'));
  const trabalho = el('div', undefined, 'area');
  const aoLado = el('div', undefined, 'area');
  const colunas = el('div', undefined, 'trabalho-e-lado');
  colunas.append(...(podeAbrir('prazos') || podeAbrir('processos') ? [trabalho] : []), aoLado);
  area.append(colunas);
  faltaDeCopia().then((aviso) => aoLado.prepend(...aviso));

  const figuras = FIGURAS.filter(podeAbrir).map(criarFigura);
  const quadroDeFiguras = el('div', undefined, 'card indicadores');
  quadroDeFiguras.append(...figuras.map(({ cartao }) => cartao));
  const atividades = card('Atividades da equipe');
  let lista = vazio('Carregando…');
  atividades.append(lista);
  aoLado.append(...(figuras.length ? [quadroDeFiguras] : []), atividades);

  const nomes = nomesPorEmail();
  let todas = false;
  const passos = primeirosPassos();
  const mostrar = async (feed: Atividades) => {
    if (feed.eventos.length) passos.remove();
    else if (gestor()) trabalho.prepend(passos);
    const verMais = () => {
      todas = true;
      return mostrar(feed);
    };
    const nova = listaDeAtividades(feed, await nomes, todas ? undefined : verMais);
    lista.replaceWith(nova);
    lista = nova;
  };
  ouvirAtividades(saida, (feed, novos) => {
    mostrar(feed);
    const mudaram = new Set(novos.map(({ modulo }) => modulo));
    for (const { tipo, atualizar } of figuras) if (!novos.length || mudaram.has(tipo)) atualizar();
  });
  const oQueVem = oQueVemDaEquipe(saida);
  const [lido] = await Promise.all([
    // Whatever keeps it from being read keeps nobody from the rest.
    oQueVem.catch(() => []),
    lerAtividades().then(mostrar),
    ...figuras.map(({ atualizar }) => atualizar()),
  ]);
  trabalho.append(...lido);
  await renderMonitor(trabalho, saida);
  // Nobody is to take what couldn't be read for a week without deadlines.
  await oQueVem;
}
