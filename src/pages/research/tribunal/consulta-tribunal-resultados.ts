/*
 * Searches a court by person or lawyer, lists the lawsuits found and follows the ones that are
 * ticked. buscarNoTribunal notes each search in sessionStorage while its answer is awaited. If the
 * page is replaced meanwhile, retomarBuscas asks for that answer by its id on the next page and
 * keeps the drawn results under the court's code. Both paths end in mostrarResultados, whose
 * button sends the ticked lawsuits in batches and then starts reading the first few.
 */
import {
  type BuscaEmTribunal,
  MAXIMO_DE_ACOMPANHADOS,
  type ProcessoEncontrado,
  type ResultadoBuscaTribunal,
} from '../../../shared/consultation/consulta-tribunal.js';
import type { BuscaNoTribunal } from '../../../shared/research/tribunais.js';
import type { Cliente } from '../../../shared/store/clientes.js';
import { btn, caixaDeMarcar, el, selo, vazio } from '../../base/elementos.js';
import { plural } from '../../base/formatos.js';
import { ocupar, toast } from '../../base/mensagens.js';
import { avisarAcompanhamento } from '../monitorados/acompanhamento-mudou.js';
import { listasParciais } from '../resultado/alcance.js';
import { dia, juntar } from '../textos.js';
import { guardarResposta, largarResposta, limpar, perguntarAoTribunal } from './no-tribunal.js';

/**
 * Types without an entry here fall back to their own key in the title.
 */
const NOMES: Partial<Record<BuscaNoTribunal, string>> = { documento: 'CPF ou CNPJ', nome: 'nome', oab: 'OAB' };

/** Newly followed lawsuits that are read at once; the updater comes to the others. */
const LIDOS_JA = 10;

/**
 * Returns the checkbox and the badge function along with the row, so that mostrarResultados can
 * read the tick and change the badge later without searching the DOM.
 */
function linhaDe({ numeroFormatado, resumo, data, completo, jaAcompanhado }: ProcessoEncontrado, certo: boolean) {
  const selos = el('span', undefined, 'selos');
  // This replaces whatever badges are there, so it has to run before "Lido por inteiro" is
  // appended, or that badge would be wiped out.
  const marcarMonitorado = () => selos.replaceChildren(selo('Já monitorado'));
  if (jaAcompanhado) marcarMonitorado();
  if (completo) selos.append(selo('Lido por inteiro'));
  const dados = el('span');
  dados.append(
    el('strong', numeroFormatado, 'numero com-traco'),
    ' ',
    selos,
    el('small', juntar([resumo, resumo.includes(dia(data)) ? '' : `(${dia(data)})`], ' ')),
  );
  // Ticked from the start only when the results surely belong to the person searched and the
  // lawsuit isn't followed yet.
  const { caixa, rotulo } = caixaDeMarcar(dados, certo && !jaAcompanhado);
  const linha = el('li');
  linha.append(rotulo);
  return { linha, caixa, marcarMonitorado };
}

/** A search whose answer hasn't come. Its name outlives the window's pages; whom it was about is written nowhere. */
interface EmCurso {
  id: string;
  sigla: string;
  cliente?: string;
}
/**
 * sessionStorage survives a page load in the same window and isn't shared with other windows, so a
 * window resumes only its own searches.
 */
const CHAVE_EM_CURSO = 'vestorin.buscasNoTribunal';
const emCurso = (): EmCurso[] => JSON.parse(sessionStorage.getItem(CHAVE_EM_CURSO) ?? '[]');
const lembrar = (buscas: readonly EmCurso[]) => sessionStorage.setItem(CHAVE_EM_CURSO, JSON.stringify(buscas));
/**
 * Reads the stored list afresh before filtering, so searches that began in the meantime are kept.
 */
const esquecer = (acabada: string) => lembrar(emCurso().filter(({ id }) => id !== acabada));

/** Searches one court by a person or a lawyer. */
export function buscarNoTribunal(
  saida: HTMLElement,
  busca: BuscaEmTribunal,
  cliente: Cliente | undefined,
): Promise<void> {
  const perguntar = (manual: boolean) => {
    // Each attempt, manual or not, gets an id of its own, under which its answer can be asked for
    // later.
    const id = crypto.randomUUID();
    // Noted before the request leaves. If the page goes away while waiting, the cleanup below
    // doesn't run, and the entry is still there for retomarBuscas.
    lembrar([...emCurso(), { id, sigla: busca.sigla, cliente: cliente?.id }]);
    return vestorin.consultaTribunalBuscar({ ...busca, manual, id }).finally(() => esquecer(id));
  };
  return perguntarAoTribunal(saida, busca.sigla, perguntar, (lugar, achados) =>
    mostrarResultados(lugar, achados, cliente),
  );
}

/** Shows what comes of the searches that an earlier page of this window began. */
export function retomarBuscas(clientes: () => readonly Cliente[]): void {
  // The list is parsed once, so removing finished entries during the loop doesn't disturb it.
  for (const { id, sigla, cliente } of emCurso()) {
    const mostrar = (resposta: Awaited<ReturnType<typeof vestorin.consultaTribunalResposta>>) => {
      // Without an answer, or after a cancellation, nothing is drawn; the entry is still forgotten
      // below.
      if (!resposta || 'cancelado' in resposta) return;
      const lugar = el('div');
      // The results are drawn off the page, into a detached element. The clients are asked for
      // only now, when the answer has come; an unknown id leaves the results without a client.
      mostrarResultados(
        lugar,
        resposta,
        clientes().find((outro) => outro.id === cliente),
      );
      guardarResposta(sigla, lugar);
    };
    vestorin
      .consultaTribunalResposta(id)
      .then(mostrar, (erro) => toast(erro, true))
      .finally(() => esquecer(id));
  }
}

/** The lawsuits that a court lists for a search, from which the lawyer chooses those to follow. */
function mostrarResultados(
  lugar: HTMLElement,
  { sigla, tipo, valor, vazio: nada, resultados, parcial, semUf, falha }: ResultadoBuscaTribunal,
  cliente: Cliente | undefined,
): void {
  const titulo = el('h3', `Resultados no ${sigla} — ${NOMES[tipo] ?? tipo}: ${valor} (${resultados.length})`);
  // The field vazio is renamed to nada because vazio is also the imported function that draws the
  // empty message.
  if (nada || !resultados.length) {
    lugar.replaceChildren(
      titulo,
      vazio('O tribunal não encontrou processos. Os sigilosos não aparecem na consulta pública.'),
    );
    return;
  }
  // A name may be a stranger's too, and so may a registration without its state.
  const certos = tipo !== 'nome' && !semUf;
  // Keeps each lawsuit beside its own checkbox, so a tick leads straight back to the number to
  // send.
  const linhas = resultados.map((processo) => ({ processo, ...linhaDe(processo, certos) }));
  const lista = el('ul', undefined, 'processos-do-tribunal');
  lista.append(...linhas.map(({ linha }) => linha));

  const paraQuem = cliente ? ` para ${cliente.nome}` : '';
  async function monitorar(): Promise<void> {
    const marcadas = linhas.filter(({ caixa }) => caixa.checked);
    if (!marcadas.length) return toast('Marque ao menos um processo.', true);
    const itens = marcadas.map(({ processo: { numero, resumo } }) => ({ numero, resumo }));
    const quem = cliente && { id: cliente.id, nome: cliente.nome };
    try {
      let acompanhados = 0;
      // Two of a court's pages may list more together than one request takes.
      for (let feitos = 0; feitos < itens.length; feitos += MAXIMO_DE_ACOMPANHADOS) {
        // Batches go one after another, and the last may be shorter: with a limit of 2, five
        // lawsuits go as 2, 2 and 1. The counts returned are added up for the message.
        const pedido = { itens: itens.slice(feitos, feitos + MAXIMO_DE_ACOMPANHADOS), sigla, cliente: quem };
        acompanhados += (await vestorin.consultaTribunalAcompanhar(pedido)).acompanhados;
      }
      toast(`${plural(acompanhados, 'processo monitorado', 'processos monitorados')}${paraQuem}.`);
    } catch (erro) {
      // Returning here leaves the ticks as they are, so the lawyer can try again without choosing
      // anew.
      return toast(erro, true);
    }
    // Only after every batch has succeeded are the rows unticked and marked, so pressing the
    // button again doesn't send them twice.
    for (const { caixa, marcarMonitorado } of marcadas) {
      caixa.checked = false;
      marcarMonitorado();
    }
    largarResposta(lugar);
    avisarAcompanhamento();
    // The Set drops a number that was listed twice, and the order of the list decides which are
    // read now. With 12 ticked rows of which two share a number, 11 remain and the first 10 are
    // read.
    const numeros = new Set(itens.map(({ numero }) => numero));
    for (const numero of [...numeros].slice(0, LIDOS_JA)) {
      // Not awaited, so the button doesn't wait for these readings. Each success announces the
      // change; a failure is ignored because the lawsuit is already followed.
      vestorin.bancoAtualizarUm(numero).then(avisarAcompanhamento, () => undefined);
    }
  }

  const botao = btn(`Monitorar selecionados${paraQuem}`, () => ocupar(botao, monitorar), 'primary');
  const acoes = el('div', undefined, 'toolbar');
  const marcarTodos = () => {
    // Keeps the ticks already set and adds those of lawsuits that weren't followed when the list
    // arrived.
    for (const { caixa, processo } of linhas) caixa.checked ||= !processo.jaAcompanhado;
  };
  // Offered only where nothing was ticked beforehand, which is when the results may include
  // strangers.
  acoes.append(botao, ...(certos ? [] : [btn('Marcar todos', marcarTodos, '')]), limpar(lugar));
  // Entries that don't apply are falsy and are filtered out below, so each remaining gap gets its
  // own banner.
  const lacunas = [
    listasParciais([{ parcial }]),
    semUf &&
      'O tribunal só respondeu pelo número da inscrição, sem a UF: pode haver processos de advogados de outros estados.',
    falha && `Parte da consulta do ${sigla} ficou sem resposta: ${falha.mensagem}`,
  ];
  lugar.replaceChildren(
    titulo,
    ...lacunas.filter((lacuna) => lacuna).map((lacuna) => el('p', lacuna, 'faixa')),
    ...(tipo === 'nome' ? [el('p', 'Pode haver homônimos: marque só os processos da pessoa certa.', 'faixa')] : []),
    el('p', 'Marque os processos que você quer monitorar.', 'dica'),
    lista,
    acoes,
  );
}
