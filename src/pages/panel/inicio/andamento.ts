import type { EventoMonitoramento } from '../../../shared/consultation/central-de-monitoramento.js';
import { diaDoCarimbo } from '../../../shared/datas.js';
import { btn, card, el, vazio } from '../../base/elementos.js';
import { fmtDate, plural, rotulo, situacaoCNJ } from '../../base/formatos.js';
import { emPalavras, tentar } from '../../base/mensagens.js';
import {
  lerConferencia,
  quadroDaConferencia,
  SEM_LEITURA,
  semNovidades,
} from '../../research/monitorados/conferencia.js';
import { faixa, juntar } from '../../research/textos.js';
import { processoDoNumero } from '../consultas.js';
import { estado } from '../estado.js';
import { contarPublicacoes } from '../moldura.js';
import { navegar } from '../navegacao.js';
import { listaDeItens } from './lista-de-itens.js';

const MOSTRADOS = 7;
const PARA_CONFERIR = 5;
const ENTRE_LEITURAS_MS = 60_000;

/** A reading that fails says so in its place; the others go on. */
const ou = <T>(leitura: Promise<T>): Promise<T | Error> => leitura.catch((erro) => new Error(emPalavras(erro)));

/** What was found about the office's lawsuits, as the core has stored it: no court is asked for this. */
async function lerAndamento() {
  const [banco, recentes, alertas, conferencia, central, oficial] = await Promise.all([
    ou(vestorin.bancoEstatisticas(true)),
    ou(vestorin.bancoListar({ daCasa: true, limite: MOSTRADOS })),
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

/** How many news there are, with what can be done about them; else up to when there are none. */
function resumoDe({ banco, naoLidos, conferencia }: Andamento, aoVer: () => unknown): HTMLElement[] {
  const falhas: string[] = [];
  const partes: unknown[] = [];
  const botoes: HTMLElement[] = [];
  if (banco instanceof Error) falhas.push(`Os processos monitorados não puderam ser lidos: ${banco.message}`);
  else {
    const { novidades, precisamDoAdvogado } = banco;
    partes.push(
      novidades && plural(novidades, 'movimentação nova', 'movimentações novas'),
      precisamDoAdvogado &&
        `${plural(precisamDoAdvogado, 'processo precisa', 'processos precisam')} de você no tribunal`,
    );
    const marcar = () => tentar(() => vestorin.bancoMarcarTodosVistos().then(aoVer));
    if (novidades) botoes.push(btn('Marcar como vistas', marcar));
  }
  if (naoLidos instanceof Error) falhas.push(`As novidades não puderam ser lidas: ${naoLidos.message}`);
  else if (naoLidos) {
    partes.push(plural(naoLidos, 'novidade não lida', 'novidades não lidas'));
    botoes.unshift(btn('Ver novidades', () => navegar('pesquisas')));
  }
  const texto = juntar(partes) || (falhas.length ? '' : semNovidades(conferencia));
  const linha = el('p', undefined, 'resumo');
  linha.append(el('span', texto), ...botoes);
  return [...falhas.map((falha) => faixa(falha)), ...(texto ? [linha] : [])];
}

function seguidos({ banco, recentes }: Andamento): HTMLElement[] {
  if (recentes instanceof Error) return [];
  if (!recentes.length) {
    if (!estado.dados.processos.length) return [];
    const algum = estado.dados.processos.some(({ numero }) => situacaoCNJ(numero) === 'ok');
    return [vazio(algum ? `${SEM_LEITURA}.` : 'Nenhum processo com número CNJ para monitorar.')];
  }
  const algumLido = recentes.some(({ ultimoMovimento }) => ultimoMovimento);
  const itens = recentes.map(({ numero, numeroFormatado, tribunal, clientes, ultimoMovimento, novidades }) => {
    const daCasa = processoDoNumero(numero);
    const nome = daCasa?.cliente ?? clientes[0]?.nome;
    const interno = daCasa && rotulo(daCasa);
    const detalhes = ultimoMovimento
      ? [interno, nome, numeroFormatado, tribunal]
      : [interno, nome && numeroFormatado, SEM_LEITURA];
    return {
      data: algumLido ? fmtDate(ultimoMovimento?.data) : undefined,
      titulo: ultimoMovimento?.nome || nome || numeroFormatado,
      detalhe: detalhes.filter(Boolean).join(' · '),
      selo: novidades ? plural(novidades, 'nova', 'novas') : '',
      abrir: () =>
        import('../../research/monitorados/processos-monitorados.js').then((modulo) =>
          modulo.irParaProcessoMonitorado(numero),
        ),
    };
  });
  const total = banco instanceof Error ? 0 : banco.total;
  const caminhos = el('div', undefined, 'caminhos');
  caminhos.append(
    btn(`Ver todos (${total.toLocaleString('pt-BR')})`, () => navegar('pesquisas')),
    btn('Publicações judiciais', () => navegar('publicacoes')),
  );
  return [listaDeItens(itens), caminhos];
}

function paraConferir({ pendentes }: Andamento): HTMLElement[] {
  if (!pendentes.length) return [];
  const nomes = new Map(estado.dados.processos.map((processo) => [processo.id, processo]));
  const abrir = (evento: EventoMonitoramento) => () =>
    import('../../research/publicacoes/novidade.js').then(({ abrirDetalhesNovidade }) => abrirDetalhesNovidade(evento));
  const itens = pendentes.slice(0, PARA_CONFERIR).map((evento) => {
    const processo = nomes.get(evento.processoId)!;
    return {
      data: fmtDate(evento.data || diaDoCarimbo(evento.criadoEm)),
      titulo: evento.titulo,
      detalhe: `${rotulo(processo)} · ${processo.cliente}`,
      abrir: abrir(evento),
    };
  });
  const todas = btn(`Ver todas (${pendentes.length})`, () => navegar('publicacoes'));
  return [el('h3', 'Para conferir'), listaDeItens(itens), ...(pendentes.length > itens.length ? [todas] : [])];
}

/** The pilot monitor of official sources is quiet unless it fails. */
function falhasOficiais({ oficial }: Andamento): HTMLElement[] {
  if (oficial instanceof Error || !oficial.alvos.some(({ ativo, ultimaFalha }) => ativo && ultimaFalha)) return [];
  return [faixa('Há tribunais que não responderam: pode haver movimentações que não estão aqui.')];
}

const separar = ({ children }: HTMLElement): [avisos: Element[], notas: Element[]] => {
  const linhas = [...children];
  return [linhas.filter((linha) => linha.matches('.faixa')), linhas.filter((linha) => !linha.matches('.faixa'))];
};

/**
 * What moved in the lawsuits of the office. It is read again every minute, but never changes under somebody's pointer or
 * keyboard. `aoLer` gets every reading.
 */
export function cartaoDeAndamento(saida: AbortSignal, aoLer: (lido: Andamento) => void): HTMLElement {
  const cartao = card('Andamento dos processos');
  const corpo = el('div', undefined, 'area');
  corpo.append(vazio('Carregando…'));
  cartao.append(corpo);
  let desenhado = false;
  async function atualizar(sempre = false): Promise<void> {
    const lido = await lerAndamento();
    if (saida.aborted) return;
    aoLer(lido);
    if (desenhado && !sempre && cartao.matches(':hover, :focus-within')) return;
    desenhado = true;
    // Who is silent comes before what was found, how far the round has come after it.
    const [avisos, notas] = separar(quadroDaConferencia(lido.conferencia));
    const partes = [
      ...resumoDe(lido, () => atualizar(true)),
      ...avisos,
      ...seguidos(lido),
      ...paraConferir(lido),
      ...falhasOficiais(lido),
      ...notas,
    ];
    corpo.replaceChildren(...partes);
    cartao.hidden = !partes.length;
  }
  const relogio = setInterval(atualizar, ENTRE_LEITURAS_MS);
  saida.addEventListener('abort', () => clearInterval(relogio));
  atualizar();
  return cartao;
}
