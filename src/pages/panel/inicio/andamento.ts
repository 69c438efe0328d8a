import type { EventoMonitoramento } from '../../../shared/consultation/central-de-monitoramento.js';
import { mensagemDe } from '../../../shared/texto.js';
import { btn, card, el, vazio } from '../../base/elementos.js';
import { fmtDate, plural, rotulo } from '../../base/formatos.js';
import { lerConferencia, quadroDaConferencia, semNovidades } from '../../research/monitorados/conferencia.js';
import { processoDoNumero } from '../consultas.js';
import { estado } from '../estado.js';
import { contarPublicacoes } from '../moldura.js';
import { navegar } from '../navegacao.js';

const MOSTRADOS = 8;
const PARA_CONFERIR = 5;
const ENTRE_LEITURAS_MS = 60_000;

/** A reading that fails says so in its place; the others go on. */
const ou = <T>(leitura: Promise<T>): Promise<T | Error> =>
  leitura.catch((erro) => (erro instanceof Error ? erro : new Error(mensagemDe(erro))));

/** What monitoring has found, as the core has stored it: no court is asked for this. */
async function lerAndamento() {
  const [banco, recentes, alertas, conferencia, central, oficial] = await Promise.all([
    ou(vestorin.bancoEstatisticas()),
    ou(vestorin.bancoListar({ limite: MOSTRADOS })),
    ou(vestorin.alertasListar({ apenasNaoLidos: true })),
    lerConferencia(),
    ou(vestorin.painelCentral()),
    ou(vestorin.listarMonitoramentoOficial()),
  ]);
  const eventos = central instanceof Error ? [] : central.eventos;
  const esperam = eventos.filter((evento) => evento.estado === 'pendente');
  const daCasa = new Set(esperam.length ? estado.dados.processos.map(({ id }) => id) : []);
  const pendentes = esperam.filter(({ processoId }) => daCasa.has(processoId));
  if (!(alertas instanceof Error)) contarPublicacoes(alertas);
  const naoLidos = alertas instanceof Error ? alertas : alertas.length;
  return { banco, recentes, naoLidos, conferencia, central, oficial, pendentes };
}
type Andamento = Awaited<ReturnType<typeof lerAndamento>>;

/** News of courts that nobody has looked at, or a dash where it couldn't be read. */
export const novasMovimentacoes = ({ banco, central, pendentes }: Andamento): string | number =>
  banco instanceof Error || central instanceof Error ? '—' : banco.novidades + pendentes.length;

function resumoDe({ banco, naoLidos, conferencia }: Andamento): HTMLElement[] {
  const partes =
    banco instanceof Error
      ? [`⚠ Os processos monitorados não puderam ser lidos: ${banco.message}`]
      : [
          banco.novidades && plural(banco.novidades, 'movimentação nova', 'movimentações novas'),
          banco.precisamDoAdvogado &&
            `🔐 ${plural(banco.precisamDoAdvogado, 'precisa', 'precisam')} de você no tribunal`,
        ];
  const alertas =
    naoLidos instanceof Error
      ? `⚠ Os alertas não puderam ser lidos: ${naoLidos.message}`
      : naoLidos && plural(naoLidos, 'alerta não lido', 'alertas não lidos');
  const quadro = quadroDaConferencia(conferencia);
  const texto = [...partes, alertas].filter(Boolean).join(' · ') || semNovidades(conferencia);
  const linha = el('p', undefined, texto.includes('⚠') ? 'faixa' : 'botoes');
  linha.append(el('span', texto));
  if (naoLidos) linha.append(btn('Ver alertas', () => navegar('pesquisas')));
  return [...(texto ? [linha] : []), ...(quadro.childElementCount ? [quadro] : [])];
}

function item(data: string, titulo: string, detalhe: string, acao: () => unknown, selo = ''): HTMLElement {
  const botao = el('button', undefined, 'item');
  botao.type = 'button';
  const texto = el('span');
  const nome = el('b', titulo);
  if (selo) nome.append(' ', el('span', selo, 'selo bom'));
  texto.append(nome, el('small', detalhe));
  botao.append(el('span', fmtDate(data), 'prazo numero'), texto);
  botao.addEventListener('click', acao);
  return botao;
}

function listaDe(itens: readonly HTMLElement[]): HTMLElement {
  const lista = el('div', undefined, 'lista-itens');
  lista.append(...itens);
  return lista;
}

function monitorados({ banco, recentes }: Andamento): HTMLElement[] {
  if (recentes instanceof Error) return [];
  if (!recentes.length) {
    return [vazio('Nenhum processo monitorado. Em Pesquisas públicas, use “Monitorar” nos que você quer acompanhar.')];
  }
  const itens = recentes.map(({ numero, numeroFormatado, tribunal, clientes, ultimoMovimento, novidades }) => {
    const cliente = clientes[0]?.nome || processoDoNumero(numero)?.cliente;
    return item(
      ultimoMovimento?.data ?? '',
      ultimoMovimento?.nome || 'Aguardando a 1ª consulta',
      [cliente, numeroFormatado, tribunal].filter(Boolean).join(' · '),
      () =>
        import('../../research/monitorados/processos-monitorados.js').then((modulo) =>
          modulo.irParaProcessoMonitorado(numero),
        ),
      novidades ? plural(novidades, 'nova', 'novas') : '',
    );
  });
  const total = banco instanceof Error ? 0 : banco.total;
  const todos = btn(`Ver os ${total} processos monitorados`, () => navegar('pesquisas'));
  return [listaDe(itens), ...(total > recentes.length ? [todos] : [])];
}

function paraConferir({ pendentes }: Andamento): HTMLElement[] {
  if (!pendentes.length) return [];
  const nomes = new Map(estado.dados.processos.map((processo) => [processo.id, processo]));
  const abrir = (evento: EventoMonitoramento) => () =>
    import('../../research/publicacoes/novidade.js').then(({ abrirDetalhesNovidade }) => abrirDetalhesNovidade(evento));
  const itens = pendentes.slice(0, PARA_CONFERIR).map((evento) => {
    const processo = nomes.get(evento.processoId)!;
    const deQuem = `${rotulo(processo)} · ${processo.cliente}`;
    return item(evento.data || evento.criadoEm, evento.titulo, deQuem, abrir(evento));
  });
  const todas = btn(`Ver todas as ${pendentes.length} novidades`, () => navegar('publicacoes'));
  return [el('h3', 'Novidades para conferência'), listaDe(itens), ...(pendentes.length > itens.length ? [todas] : [])];
}

/** The pilot monitor of official sources is quiet unless it fails. */
function falhasOficiais({ oficial }: Andamento): HTMLElement[] {
  if (oficial instanceof Error || !oficial.alvos.some(({ ativo, ultimaFalha }) => ativo && ultimaFalha)) return [];
  const aviso =
    'Atenção: há consultas com falha. Nenhuma novidade registrada não significa que os tribunais foram consultados com sucesso.';
  return [el('p', aviso, 'faixa')];
}

/**
 * What moved in the lawsuits that the office follows. It is read again every minute, but never changes under somebody's
 * pointer or keyboard. `aoLer` gets every reading.
 */
export function cartaoDeAndamento(saida: AbortSignal, aoLer: (lido: Andamento) => void): HTMLElement {
  const cartao = card(
    'Andamento dos processos',
    btn('Ver publicações', () => navegar('publicacoes')),
  );
  const corpo = el('div', undefined, 'area');
  corpo.append(vazio('Carregando movimentações registradas...'));
  cartao.append(corpo);
  let desenhado = false;
  async function atualizar(): Promise<void> {
    const lido = await lerAndamento();
    if (saida.aborted) return;
    aoLer(lido);
    if (desenhado && cartao.matches(':hover, :focus-within')) return;
    desenhado = true;
    corpo.replaceChildren(...resumoDe(lido), ...monitorados(lido), ...paraConferir(lido), ...falhasOficiais(lido));
  }
  const relogio = setInterval(atualizar, ENTRE_LEITURAS_MS);
  saida.addEventListener('abort', () => clearInterval(relogio));
  atualizar();
  return cartao;
}
