import { Lock } from 'lucide';
import type { Atividades, TipoDeItem } from '../../shared/server/itens-modulares.js';
import { TIPOS_DE_REGISTRO, type TipoDeRegistro } from '../../shared/server/registros.js';
import { btn, card, cifra, el, vazio } from '../base/elementos.js';
import { momento } from '../base/formatos.js';
import { icone } from '../base/icones.js';
import { nomeDaAcao, nomeDoModulo } from './acontecimentos.js';
import { lerAtividades, ouvirAtividades } from './atividades.js';
import { renderOQueVem } from './itens/o-que-vem.js';
import { pagina, podeAbrir } from './moldura.js';
import { renderMonitor } from './monitor.js';
import { navegar } from './navegacao.js';
import type { ChaveDoServidor } from './paginas.js';
import { lerRegistros } from './registros/ler-registros.js';
import { gestor, sessao } from './sessao.js';

type Tipo = TipoDeRegistro | TipoDeItem;

/** What is counted, and the page that shows it. */
const INDICADORES: readonly (readonly [tipo: Tipo, destino: ChaveDoServidor])[] = [
  ['processos', 'processos'],
  ['clientes', 'clientes'],
  ['documentos', 'documentos'],
  ['prazos', 'prazos'],
  ['tarefas', 'prazos'],
  ['agenda', 'agenda'],
  ['financeiro', 'financeiro'],
  ['minutas', 'minutas'],
  ['publicacoes', 'publicacoes'],
];

const MOSTRADAS = 30;

const eRegistro = (tipo: Tipo): tipo is TipoDeRegistro => (TIPOS_DE_REGISTRO as readonly string[]).includes(tipo);

async function contar(tipo: Tipo): Promise<string> {
  const contarModulo = async (modulo: TipoDeItem) => {
    const { registros, omitidos } = await vestorin.operacionalListarModulo(modulo);
    return registros.length + omitidos;
  };
  const quantos = eRegistro(tipo) ? lerRegistros(tipo).then(({ length }) => length) : contarModulo(tipo);
  return quantos.then(
    (total) => total.toLocaleString('pt-BR'),
    () => 'Indisponível',
  );
}

function trancado(): HTMLElement {
  const cadeado = el('strong', undefined, 'trancado');
  cadeado.append(icone(Lock), el('span', 'Sem permissão', 'so-leitor'));
  return cadeado;
}

/** A figure that leads to its records. */
function criarIndicador([tipo, destino]: (typeof INDICADORES)[number]) {
  const nome = tipo === 'tarefas' ? 'Tarefas' : pagina(destino).titulo;
  const cartao = btn('', () => navegar(destino), '');
  cartao.className = 'metric-card actionable';
  cartao.dataset.moduloIndicador = tipo;
  let valor = cifra('…');
  cartao.append(el('span', nome), ' ', valor);
  const mostrar = (novo: HTMLElement) => {
    valor.replaceWith(novo);
    valor = novo;
  };
  const atualizar = async () => mostrar(podeAbrir(destino) ? cifra(await contar(tipo)) : trancado());
  return { tipo, cartao, atualizar };
}

function listaDeAtividades({ eventos }: Atividades): HTMLElement {
  if (!eventos.length) return vazio('Nenhuma atualização registrada ainda.');
  const lista = el('ul', undefined, 'linhas');
  for (const { modulo, acao, titulo, autorEmail, em } of eventos.slice(0, MOSTRADAS)) {
    const item = el('li');
    const nome = el('span', `${nomeDoModulo(modulo)} · ${nomeDaAcao(acao)} · `);
    nome.append(el('b', titulo));
    item.append(nome, el('p', `${autorEmail} · ${momento(em)}`, 'dica'));
    lista.append(item);
  }
  return lista;
}

const NADA_LIBERADO =
  'Ainda não há nenhuma função liberada para você. O gerente do escritório faz isso em Colaboradores; o chat interno já está aberto.';

/** What a manager does first in an office that is still empty. */
function primeirosPassos(): HTMLElement {
  const passos = el('div', undefined, 'botoes');
  passos.append(
    btn('Incluir colegas', () => navegar('colaboradores'), 'primary'),
    btn('Cadastrar um processo', () => navegar('processos'), ''),
    btn('Trazer os dados deste computador', () => navegar('migracao'), ''),
  );
  return card('O escritório está pronto para começar', passos);
}

/** The office at a glance: how much there is of everything, and what colleagues did last. */
export async function renderDashboard(area: HTMLElement, saida: AbortSignal): Promise<void> {
  const indicadores = INDICADORES.map(criarIndicador);
  const cartoes = el('div', undefined, 'card indicadores');
  cartoes.append(...indicadores.map(({ cartao }) => cartao));
  const atividades = card('Atividades de todos os colaboradores do escritório');
  const nota = gestor()
    ? 'Atualização automática a cada 8 segundos. Inclusões e edições aparecem aqui com nome de usuário e data.'
    : 'Últimas atividades acessíveis à sua conta.';
  let lista = vazio('');
  atividades.append(el('p', nota, 'dica'), lista);
  if (!gestor() && !sessao.atual.permissoes?.length) area.append(el('p', NADA_LIBERADO, 'faixa'));
  const novidades = el('div', undefined, 'novidades');
  const oQueVem = el('div', undefined, 'area');
  area.append(oQueVem, cartoes, novidades);
  // Whatever keeps it from being read keeps nobody from the rest.
  const afazeres = renderOQueVem(oQueVem, saida).catch(() => undefined);
  const monitor = renderMonitor(novidades, saida);
  novidades.append(atividades);

  const passos = primeirosPassos();
  const mostrar = (feed: Atividades) => {
    if (feed.eventos.length) passos.remove();
    else if (gestor()) cartoes.after(passos);
    const nova = listaDeAtividades(feed);
    lista.replaceWith(nova);
    lista = nova;
  };
  ouvirAtividades(saida, (feed, novos) => {
    mostrar(feed);
    const mudaram = new Set(novos.map(({ modulo }) => modulo));
    for (const { tipo, atualizar } of indicadores) if (!novos.length || mudaram.has(tipo)) atualizar();
  });
  await Promise.all([
    afazeres,
    monitor,
    lerAtividades().then(mostrar),
    ...indicadores.map(({ atualizar }) => atualizar()),
  ]);
}
