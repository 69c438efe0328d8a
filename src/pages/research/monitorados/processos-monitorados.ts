import type { DetalheDoBanco } from '../../../shared/research/banco-processos.js';
import { somenteDigitos } from '../../../shared/texto.js';
import { criarBusca } from '../../base/busca.js';
import { confirmar } from '../../base/dialogo.js';
import { btn, caixaDeMarcar, card, el, toolbarInput, vazio } from '../../base/elementos.js';
import { plural } from '../../base/formatos.js';
import { ocupar, tentar, toast } from '../../base/mensagens.js';
import { irAoRegistro } from '../../base/tabela.js';
import { navegar } from '../../panel/navegacao.js';
import { faixa, juntar } from '../textos.js';
import { type CopiaDaTela, lerNoTribunal } from '../tribunal/leitura-no-tribunal.js';
import { caixaDeAlertas, numeroDoProcesso } from './alertas.js';
import { quadroDaConferencia } from './conferencia.js';
import { cartaoDoProcesso } from './monitorado-detalhe.js';
import { lerMonitorados, monitoradosDe, textosDe } from './monitorados-leitura.js';
import { type Monitorado, tabelaDeMonitorados } from './monitorados-lista.js';
import { fichasDeOab, formularioDeMonitorar, monitorarProcesso } from './monitorar-novo.js';
import { verificarMonitorados } from './verificar-monitorados.js';

const ENTRE_OLHADAS_MS = 60_000;

const COMO_FUNCIONA =
  'Aqui ficam os processos que você escolheu monitorar. O Vestorin reconsulta cada um sozinho a cada 6 horas, no tribunal, no DataJud e no DJEN (com centenas de processos, a volta completa leva mais: a coluna “Conferido” diz quando foi), e cria um alerta quando há movimentação ou publicação nova. Se o tribunal pedir verificação (CAPTCHA) ou login, aparece “🔐 Precisa de você” com o botão para abrir e resolver. Pesquisar um processo não o coloca aqui: use “Monitorar”. Cadastre também a sua OAB para receber as suas intimações do DJEN. Funciona com o app aberto; confira sempre na fonte oficial (não é cálculo de prazo).';

/** The lawsuit that the area opens when it is next drawn. */
let aAbrir = '';

/** Shows one followed lawsuit, from wherever in the panel. */
export function irParaProcessoMonitorado(numero: string): Promise<void> {
  aAbrir = somenteDigitos(numero);
  return navegar('pesquisas');
}

/** What tells one reading of a lawsuit from another for who looks at it. */
const retrato = ({ quantidadeMovimentos, situacao, verificacao }: DetalheDoBanco): string =>
  JSON.stringify([quantidadeMovimentos, situacao?.rotulo, verificacao?.motivo]);

/** What the office chose to follow, with its news; below the search that finds lawsuits. */
export async function renderAcompanhamento(
  area: HTMLElement,
  saida: AbortSignal,
  pesquisar: (numero: string) => unknown,
): Promise<void> {
  const caixa = el('div', undefined, 'area');
  caixa.id = 'processosMonitorados';
  // The news above the list, or the one lawsuit in place of both.
  const acima = el('div', undefined, 'area');
  const busca = toolbarInput('Buscar por número, parte, tribunal ou classe...');
  const { caixa: soNovas, rotulo: marcar } = caixaDeMarcar('Só com novidades');
  const verificar = btn('Verificar agora', () => ocupar(verificar, verificarAgora), '');
  const resumo = el('p', undefined, 'resumo');
  resumo.setAttribute('role', 'status');
  const oabs = el('div');
  let conferencia: HTMLElement = el('div');
  const corpo = el('div', undefined, 'lista');
  const explicacao = el('details', undefined, 'recolhivel');
  explicacao.append(el('summary', 'Como funciona'), el('p', COMO_FUNCIONA, 'dica'));
  const lista = card('Processos monitorados', busca, marcar, verificar);
  // The news stand above the list: drawn before them, it would jump.
  lista.hidden = true;
  acima.append(vazio('Carregando processos monitorados...'));
  caixa.append(acima, lista);
  area.append(caixa);

  let lidos = await lerMonitorados();
  if (saida.aborted) return;
  let monitorados = monitoradosDe(lidos);
  let encontrar = criarBusca(monitorados, textosDe);
  /** The lawsuit whose detail stands in place of the list. */
  let vendo = '';
  let copia: CopiaDaTela | undefined;

  const alvoDe = (numero: string) => lidos.alvos.find(({ tipo, valor }) => tipo === 'cnj' && valor === numero);
  lista.append(explicacao, formularioDeMonitorar(recarregar), oabs, conferencia, resumo, corpo);

  /** Reads everything again; the list is drawn unless a lawsuit stands in its place. */
  async function recarregar(): Promise<void> {
    const novos = await lerMonitorados();
    if (saida.aborted) return;
    lidos = novos;
    monitorados = monitoradosDe(lidos);
    encontrar = criarBusca(monitorados, textosDe);
    if (!vendo) desenharLista();
  }

  function desenharLista(): void {
    vendo = '';
    lista.hidden = false;
    oabs.replaceChildren(fichasDeOab(lidos.alvos, recarregar));
    const { naoLidos, lidos: vistos } = lidos.alertas;
    const falhas = lidos.falhas.map((falha) => faixa(`⚠ ${falha}`));
    const alertas = naoLidos.length || vistos.length ? [caixaDeAlertas(lidos.alertas, acoesDosAlertas)] : [];
    acima.replaceChildren(...falhas, ...alertas);
    acima.hidden = !acima.childElementCount;
    const novo = quadroDaConferencia(lidos.conferencia);
    conferencia.replaceWith(novo);
    conferencia = novo;
    resumo.textContent = resumir();
    desenharTabela();
  }

  function resumir(): string {
    const precisam = lidos.processos.filter(({ verificacao }) => verificacao?.tipo === 'verificacao').length;
    const comNovidade = lidos.processos.filter((processo) => processo.novidades > 0).length;
    if (!monitorados.length) return '';
    return `${juntar([
      plural(monitorados.length, 'processo monitorado', 'processos monitorados'),
      comNovidade && `${comNovidade} com movimentação nova`,
      precisam && `🔐 ${plural(precisam, 'precisa', 'precisam')} de você no tribunal`,
    ])}.`;
  }

  function desenharTabela(): void {
    const achados = encontrar(busca.value).filter(
      ({ processo, publicacoes }) => !soNovas.checked || publicacoes || processo?.novidades,
    );
    const nenhum = monitorados.length
      ? 'Nenhum processo corresponde ao filtro.'
      : 'Nenhum processo monitorado ainda. Digite um número CNJ acima e clique em “Monitorar”, ou use “Monitorar” nos resultados de uma pesquisa.';
    corpo.replaceChildren(achados.length ? tabelaDeMonitorados(achados, acoesDaLista) : vazio(nenhum));
  }

  async function verificarAgora(): Promise<void> {
    verificar.textContent = 'Verificando...';
    await verificarMonitorados();
    verificar.textContent = 'Verificar agora';
    await recarregar();
  }

  async function lerDoTribunal(numero: string, sistema?: string): Promise<void> {
    const leitura = await lerNoTribunal(numero, sistema);
    if (!leitura) return;
    copia = leitura.copia;
    await recarregar();
    if (vendo === numero) await mostrar(numero);
  }

  async function parar({ numero, alvo, processo }: Pick<Monitorado, 'numero' | 'alvo' | 'processo'>): Promise<void> {
    const pergunta = processo
      ? 'Parar de monitorar este processo? Ele sai da lista, deixa de ser atualizado sozinho e não gera mais alertas.'
      : 'Parar de monitorar este processo?';
    if (!(await confirmar(pergunta, 'Parar de monitorar'))) return;
    if (processo) await vestorin.bancoMonitorar(numero, false);
    if (alvo) await vestorin.removerAcompanhamento(alvo.id);
    toast('Processo deixou de ser monitorado.');
    vendo = '';
    await recarregar();
  }

  /** Seeing a lawsuit counts as seeing its news. */
  async function marcarVisto(numero: string): Promise<void> {
    const daqui = lidos.alertas.naoLidos.filter(({ processo }) => somenteDigitos(processo) === numero);
    await Promise.all([
      vestorin.bancoMarcarVisto(numero).catch(() => undefined),
      vestorin.alertasMarcarTodos(daqui.map(({ id }) => id)).catch(() => undefined),
    ]);
    await recarregar();
  }

  async function abrir(numero: string): Promise<void> {
    vendo = numero;
    await marcarVisto(numero);
    const mostrado = await mostrar(numero);
    if (!mostrado) return;
    caixa.scrollIntoView({ block: 'start' });
    // The row that was chosen is gone: the keyboard goes on in what it opened.
    acima.querySelector('button')?.focus({ preventScroll: true });
    const atualizado = await vestorin.bancoAtualizarUm(numero).catch(() => null);
    const publicado = atualizado?.atualizado && atualizado.publicacoes > 0;
    const depois = await vestorin.bancoObter(numero).catch(() => null);
    // Who reads isn't disturbed for nothing, and whoever has left has seen nothing.
    if (vendo !== numero || !depois || (!publicado && retrato(depois) === retrato(mostrado))) return;
    await recarregar();
    await marcarVisto(numero);
    await mostrar(numero);
  }

  async function mostrar(numero: string): Promise<DetalheDoBanco | undefined> {
    const processo = await vestorin.bancoObter(numero);
    if (saida.aborted || vendo !== numero) return undefined;
    if (!processo) {
      toast('Processo não encontrado na lista.', true);
      desenharLista();
      return undefined;
    }
    const { naoLidos, lidos: vistos } = lidos.alertas;
    const redesenhar = async () => {
      await recarregar();
      await mostrar(numero);
    };
    lista.hidden = true;
    acima.hidden = false;
    acima.replaceChildren(
      cartaoDoProcesso(processo, {
        alertas: [...naoLidos, ...vistos].filter((alerta) => somenteDigitos(alerta.processo) === numero),
        copia,
        voltar() {
          desenharLista();
          if (!irAoRegistro(numero)) busca.focus();
        },
        lerNoTribunal: lerDoTribunal,
        pesquisar: () => pesquisar(processo.numeroFormatado),
        parar: () => tentar(() => parar({ numero, alvo: alvoDe(numero), processo })),
        monitorar: () =>
          tentar(async () => {
            await vestorin.bancoMonitorar(numero, true);
            toast('Processo monitorado: será atualizado sozinho e gerará alertas.');
            await redesenhar();
          }),
      }),
    );
    return processo;
  }

  const acoesDosAlertas = {
    aoMudar: recarregar,
    /** Whatever the bank holds opens here; the search finds the rest. */
    async verProcesso(processo: string) {
      const numero = somenteDigitos(processo);
      const guardado = await vestorin.bancoObter(numero).catch(() => null);
      return guardado ? tentar(() => abrir(numero)) : pesquisar(numeroDoProcesso(processo));
    },
  };
  const acoesDaLista = {
    abrir: (numero: string) => tentar(() => abrir(numero)),
    lerNoTribunal: (numero: string) => tentar(() => lerDoTribunal(numero)),
    consultarAgora: (numero: string) => tentar(() => monitorarProcesso(numero, recarregar)),
    parar: (monitorado: Monitorado) => tentar(() => parar(monitorado)),
  };

  /** News that comes while somebody reads moves nothing under his pointer: a line says so, and he draws it. */
  async function olhar(): Promise<void> {
    const naoLidos = await vestorin.alertasContar().catch(() => 0);
    const novas = naoLidos - lidos.alertas.naoLidos.length;
    if (vendo || novas <= 0 || saida.aborted) return;
    resumo.replaceChildren(
      `${plural(novas, 'novidade chegou', 'novidades chegaram')} agora. `,
      btn('Mostrar', recarregar),
    );
  }
  const relogio = setInterval(olhar, ENTRE_OLHADAS_MS);
  saida.addEventListener('abort', () => clearInterval(relogio));
  window.addEventListener('vestorin:acompanhamento-atualizar', recarregar, { signal: saida });
  busca.addEventListener('input', desenharTabela);
  soNovas.addEventListener('change', desenharTabela);

  const pedido = aAbrir;
  aAbrir = '';
  desenharLista();
  if (pedido) await acoesDosAlertas.verProcesso(pedido);
}
