import { type AlertaDjen, doDiario } from '../../../shared/consultation/monitoramento.js';
import { agrupar } from '../../../shared/listas.js';
import type { ProcessoDoBanco } from '../../../shared/research/banco-processos.js';
import { ordemDeTexto, somenteDigitos } from '../../../shared/texto.js';
import { plural, rotulo, situacaoCNJ } from '../../base/formatos.js';
import { emPalavras } from '../../base/mensagens.js';
import { lerConferencia } from '../../research/monitorados/conferencia.js';
import { atoEmDestaque, atosDe, lerAlertasDe } from '../../research/publicacoes/atos.js';
import { juntar } from '../../research/textos.js';
import { processoDoNumero } from '../consultas.js';
import { estado } from '../estado.js';
import { contarPublicacoes } from '../moldura.js';

const MOSTRADOS = 7;

/** A reading that fails says so in its place; the others go on. */
const ou = <T>(leitura: Promise<T>): Promise<T | Error> => leitura.catch((erro) => new Error(emPalavras(erro)));

/**
 * The lawsuits of which something is new, then those that moved last: each with what happened in it last, whoever told it.
 * Of all that are new the latest few are chosen, by the day of the act.
 */
async function lerRecentes(naoLidos: readonly AlertaDjen[], comNovas: readonly ProcessoDoBanco[]) {
  const publicadas = agrupar(naoLidos.filter(doDiario), ({ processo }) => somenteDigitos(processo));
  const [publicados, movidos] = await Promise.all([
    publicadas.size ? vestorin.bancoListar({ daCasa: true, numeros: [...publicadas.keys()] }) : [],
    vestorin.bancoListar({ daCasa: true, limite: MOSTRADOS }),
  ]);
  const todos = new Map([...comNovas, ...publicados, ...movidos].map((processo) => [processo.numero, processo]));
  const recentes = Array.from(todos.values(), (processo) => ({
    ...processo,
    novas: processo.novidades + (publicadas.get(processo.numero)?.length ?? 0),
    dia: atosDe(processo, { alertas: publicadas.get(processo.numero) })[0]?.data ?? '',
  }))
    .sort((a, b) => Number(b.novas > 0) - Number(a.novas > 0) || ordemDeTexto(b.dia, a.dia))
    .slice(0, MOSTRADOS);
  // That they can't be read is said above the list.
  const alertas = await lerAlertasDe(recentes.map(({ numero }) => numero)).catch(() => publicadas);
  return recentes.map((processo) => ({ ...processo, ultimo: atoEmDestaque(processo, alertas.get(processo.numero)) }));
}

/** The office's new lawsuits in which the gazette had named it before, the latest publication first. */
async function lerPublicadosAntes() {
  const publicados = await vestorin.bancoListar({ daCasa: true, publicadosAntes: true });
  // A lawyer's registration may have told of it, and whatever else came on that day is told by itself.
  const alertas = await lerAlertasDe(publicados.map(({ numero }) => numero));
  const contado = ({ numero, publicadoSemAviso }: ProcessoDoBanco) =>
    alertas.get(numero)?.some((alerta) => doDiario(alerta) && alerta.data.slice(0, 10) === publicadoSemAviso);
  return publicados
    .filter((processo) => !contado(processo))
    .flatMap(({ numero, publicadoSemAviso: data }) => {
      const daCasa = processoDoNumero(numero);
      return daCasa ? [{ numero, data, processo: juntar([rotulo(daCasa), daCasa.cliente]) }] : [];
    })
    .sort((a, b) => ordemDeTexto(b.data, a.data));
}

/** What was found about the office's lawsuits, as the core has stored it: no court is asked for this. */
export async function lerAndamento() {
  const alertas = await ou(vestorin.alertasListar({ apenasNaoLidos: true }));
  const comNovas = await ou(vestorin.bancoListar({ daCasa: true, apenasNovidades: true }));
  const [banco, recentes, publicadosAntes, conferencia, central, oficial, alvos] = await Promise.all([
    ou(vestorin.bancoEstatisticas(true)),
    ou(lerRecentes(alertas instanceof Error ? [] : alertas, comNovas instanceof Error ? [] : comNovas)),
    // That the bank can't be read is said above.
    lerPublicadosAntes().catch(() => []),
    lerConferencia(),
    ou(vestorin.painelCentral()),
    ou(vestorin.listarMonitoramentoOficial()),
    ou(vestorin.listarAcompanhamentos()),
  ]);
  const eventos = central instanceof Error ? [] : central.eventos;
  const esperam = eventos.filter((evento) => evento.estado === 'pendente');
  const daCasa = new Set(esperam.length ? estado.dados.processos.map(({ id }) => id) : []);
  const pendentes = esperam.filter(({ processoId }) => daCasa.has(processoId));
  if (!(alertas instanceof Error)) contarPublicacoes(alertas);
  const naoLidos = alertas instanceof Error ? alertas : alertas.length;
  const publicacoes = alertas instanceof Error ? 0 : alertas.filter(doDiario).length;
  return {
    ...{ banco, comNovas, recentes, publicadosAntes, naoLidos, publicacoes },
    ...{ conferencia, central, oficial, alvos, pendentes },
  };
}
export type Andamento = Awaited<ReturnType<typeof lerAndamento>>;

/** That there are none is only known once somebody has answered in this turn. */
const alguemRespondeu = ({ conferencia }: Andamento): boolean => {
  if (conferencia instanceof Error) return false;
  const { total, calados } = conferencia.processos;
  // Lawsuits that were just entered aren't followed yet.
  return total > calados || !estado.dados.processos.some(({ numero }) => situacaoCNJ(numero) === 'ok');
};

/** News of courts that nobody has looked at, or a dash where it isn't known. */
export function novasMovimentacoes(lido: Andamento): string | number {
  const { banco, central, pendentes } = lido;
  if (banco instanceof Error || central instanceof Error) return '—';
  return banco.novidades + pendentes.length || (alguemRespondeu(lido) ? 0 : '—');
}

/** What came between two readings, in words. After one that failed nobody knows. */
export function chegou(antes: Andamento, depois: Andamento): string {
  const movimentacoes = (lido: Andamento) => Number(novasMovimentacoes(lido)) || 0;
  const semAntes = antes.banco instanceof Error || antes.central instanceof Error;
  const novas = semAntes ? 0 : movimentacoes(depois) - movimentacoes(antes);
  const alertas = antes.naoLidos instanceof Error ? 0 : depois.publicacoes - antes.publicacoes;
  return juntar([
    novas > 0 && plural(novas, 'nova movimentação registrada', 'novas movimentações registradas'),
    alertas > 0 && `${plural(alertas, 'novo alerta', 'novos alertas')} em processos monitorados`,
  ]);
}
