/*
 * Holds what the user obtains at the courts after a failed search and lays it over a search's
 * summary. Two maps carry the state: single lawsuits by the number asked for, and repeated
 * searches by the court's `sigla`; `sobre` passes both to `comLidos`. `resolver` and
 * `refazerBusca` ask `vestorin`, store the answer and then call the drawing given to
 * `desenharCom`. That drawing has to be set before answers arrive, since until then they are
 * stored without being shown. The ids of repeated searches also lie in `sessionStorage`, from
 * where `reencontrar` asks for their answers again.
 */
import type {
  ResultadoBuscaTribunal,
  ResultadoConsultaTribunal,
} from '../../../shared/consultation/consulta-tribunal.js';
import { agoraIso } from '../../../shared/datas.js';
import {
  type EstadoFonte,
  type ItemPesquisa,
  type ProcessoConsolidado,
  processoSemDados,
  type ResumoConsulta,
} from '../../../shared/research/pesquisa.js';
import { plural } from '../../base/formatos.js';
import { tentar, toast } from '../../base/mensagens.js';
import { avisarAcompanhamento } from '../monitorados/acompanhamento-mudou.js';
import { type BuscaRefeita, comLidos, type Leituras, type LidoNoTribunal } from './juntar-leituras.js';

const vazio = (numero: string, tribunal: string): ProcessoConsolidado => ({
  ...processoSemDados(numero),
  tribunal,
});

/**
 * `||` lets the item fill in for an empty court or class as well as for a missing one: a `classe`
 * of '' with an item's 'X' gives 'X'. The last movement uses `??`, so only null or undefined falls
 * back. Without an item the lists stay empty and the texts blank.
 */
function comoProcesso(leitura: ResultadoConsultaTribunal, item: ItemPesquisa | undefined): ProcessoConsolidado {
  return {
    ...vazio(leitura.numero, leitura.tribunal || (item?.tribunal ?? '')),
    classe: leitura.classe || (item?.classe ?? ''),
    orgao: item?.orgao ?? '',
    conferidoNoTribunalEm: agoraIso(),
    graus: item?.grau ? [item.grau] : [],
    partes: item?.partes ?? [],
    ultimaMovimentacao: leitura.ultimoMovimento ?? item?.ultimoMovimento ?? null,
    fontes: item ? [item.fonte] : [],
  };
}

/** Reads the lawsuit, leaving the court's page to the lawyer when it couldn't be read by itself. */
async function consultar(numero: string) {
  const resposta = await vestorin.consultaAssistida(numero);
  // Only this pending state leads to a second, manual request. A cancelled answer, or one pending
  // for another reason, goes to `resolver` as it is.
  const falhou = 'pendente' in resposta && resposta.pendente === 'falhou';
  return falhou ? vestorin.consultaAssistida(numero, { manual: true }) : resposta;
}

/** The repeated searches of this window's last search: a page loaded anew has their answers by these names. */
const CHAVE_REFEITAS = 'vestorin.buscasRefeitas';
const idsDasRefeitas = (): string[] => JSON.parse(sessionStorage.getItem(CHAVE_REFEITAS) ?? '[]');
/**
 * Drops only the ids; what a `criarLeituras` has already put in its maps stays there.
 */
export const esquecerRefeitas = (): void => sessionStorage.removeItem(CHAVE_REFEITAS);

/** What the user obtains at the courts after a search had failed there. It belongs to the search, whoever shows it. */
export function criarLeituras() {
  const lidos = new Map<string, LidoNoTribunal>();
  const refeitas = new Map<string, BuscaRefeita>();
  const leituras: Leituras = { lidos, refeitas };
  let aoLer = () => {};

  function receber({ sigla, resultados, parcial, falha }: ResultadoBuscaTribunal) {
    const achados = resultados.map(({ numero, resumo }) => ({ ...vazio(numero, sigla), classe: resumo.slice(0, 160) }));
    // A new answer replaces the whole earlier one of the same court. `inteira` turns false as soon
    // as there is a `falha`, even when some lawsuits were found.
    refeitas.set(sigla, { processos: achados, inteira: !falha, parcial });
    aoLer();
    return achados;
  }

  async function refazerBusca(busca: NonNullable<EstadoFonte['busca']>): Promise<void> {
    const { sigla } = busca;
    toast(`Pesquisando no ${sigla}… A janela aparece se o site pedir verificação.`);
    const id = crypto.randomUUID();
    // The id is stored before the request goes out: a page reloaded during the wait could not ask
    // for the answer otherwise.
    sessionStorage.setItem(CHAVE_REFEITAS, JSON.stringify([...idsDasRefeitas(), id]));
    const resposta = await vestorin.consultaTribunalBuscar({ ...busca, id });
    // The maps stay as they were. The id remains in the list, which does no harm because
    // `reencontrar` passes over cancelled answers.
    if ('cancelado' in resposta) return toast('Busca cancelada.');
    const { falha } = resposta;
    const achados = receber(resposta);
    const lacuna = falha ? ` Parte da consulta ficou sem resposta: ${falha.mensagem}` : '';
    toast(
      achados.length
        ? `${plural(achados.length, 'processo encontrado', 'processos encontrados')} no ${sigla}.${lacuna}`
        : `O ${sigla} não encontrou processos para essa busca.`,
      Boolean(falha),
    );
  }

  async function resolver(numero: string): Promise<void> {
    toast('Lendo o processo no tribunal… A janela aparece se o site pedir verificação.');
    const resposta = await consultar(numero);
    if ('cancelado' in resposta) return toast('Consulta cancelada.');
    // Still pending after `consultar` means that nothing was read, so nothing is stored and any
    // earlier reading of this number stays.
    if ('pendente' in resposta) return toast(resposta.mensagem || 'O tribunal ainda espera por você.', true);
    const consultadoEm = agoraIso();
    const itens = resposta.resultado.itens.map((item) => ({ ...item, oficial: true, consultadoEm }));
    const { falta } = resposta.resultado;
    // The key is the number that was asked for. The last item completes the lawsuit; with no items
    // `at(-1)` is undefined, which `comoProcesso` accepts.
    lidos.set(numero, { itens, processo: comoProcesso(resposta, itens.at(-1)), falta });
    aoLer();
    const feito = 'Processo lido no tribunal. Para saber do que for novo, clique em “Monitorar”.';
    toast([feito, ...resposta.avisos].join(' '));
    avisarAcompanhamento();
  }

  return {
    /** From now on this draws the result when something has come. */
    desenharCom(desenhar: () => void): void {
      aoLer = desenhar;
    },
    /** Brings back what an earlier page of this window has obtained, or still waits for. */
    reencontrar(): void {
      // Nothing waits here: each answer is stored and drawn when it comes. An empty, cancelled or
      // failed one changes nothing, and doesn't hold up the others.
      for (const id of idsDasRefeitas()) {
        vestorin.consultaTribunalResposta(id).then(
          (resposta) => resposta && !('cancelado' in resposta) && receber(resposta),
          () => undefined,
        );
      }
    },
    sobre: (resumo: ResumoConsulta): ResumoConsulta => comLidos(resumo, leituras),
    refazerBusca: (busca: NonNullable<EstadoFonte['busca']>) => tentar(() => refazerBusca(busca)),
    resolver: (numero: string) => tentar(() => resolver(numero)),
  };
}
