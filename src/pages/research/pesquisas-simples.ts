/*
 * Draws the search page and follows one search at a time, from the typed text to its last progress
 * report. Starting a search yields an id, which is kept with its deadline outside the page, so
 * that coming back resumes the same search instead of starting another. Every search draws into
 * its own output, and a counter shared by them all tells an overtaken one to stop.
 */
import { mensagemDe } from '../../shared/texto.js';
import { btn, card, el } from '../base/elementos.js';
import { tentar, toast } from '../base/mensagens.js';
import { avisarAcompanhamento } from './acompanhamento-mudou.js';
import { cartaoDeCadastro } from './adicionar-processos.js';
import { atenderPedidoDeConsulta } from './consulta-tribunal-ui.js';
import { type OpcoesResultado, renderizar } from './pesquisa-resultado-ui.js';
import { renderAcompanhamento } from './processos-monitorados.js';
import { seguirBusca } from './seguir-busca.js';

const LIMITE = 6 * 60_000;

interface Busca {
  texto: string;
  id: string;
  /**
   * A fixed moment in milliseconds, not a duration: whoever comes back after four of the six
   * minutes has two left.
   */
  ate: number;
}

/** The last search of this window, for whoever comes back to the page. */
let ultima: Busca | undefined;

/** The page of the unified search: one field for whatever names a lawsuit, a lawyer, a person or a company. */
export function renderPesquisasSimples(area: HTMLElement, saida: AbortSignal): void {
  const campo = el('input');
  campo.type = 'search';
  campo.maxLength = 140;
  campo.placeholder = 'CNJ, CPF, CNPJ, 12345/RJ ou nome completo';
  campo.setAttribute('aria-label', 'Identificador da pesquisa');
  const formulario = el('form', undefined, 'pesquisa');
  formulario.append(campo, el('button', 'Pesquisar', 'btn primary'));
  const cartao = card('Pesquisa jurídica unificada');
  cartao.append(
    el('p', 'Informe CNJ, CPF, CNPJ, OAB/UF ou nome completo.', 'dica'),
    formulario,
    el(
      'p',
      'Ausência de resultado não comprova que não existam processos. Se algum tribunal não responder, ele aparece no resultado com um atalho para o site.',
      'dica',
    ),
  );
  const resultado = el('div', undefined, 'resultado');
  const noTribunal = el('div', undefined, 'area');
  area.append(noTribunal, cartao, resultado);

  /** Of several searches only the last one draws. */
  let pesquisaAtual = 0;

  // Clears the result and takes the next number. Once a second search makes the counter 2, the
  // first still holds 1 and its `atual` turns false, as it also does when the page is left.
  function abrirSaida() {
    const numero = ++pesquisaAtual;
    const linha = el('p', 'Pesquisando…', 'dica');
    const quadro = el('div', undefined, 'area');
    linha.setAttribute('role', 'status');
    resultado.replaceChildren(linha, quadro);
    return { linha, quadro, atual: () => numero === pesquisaAtual && !saida.aborted };
  }

  async function pesquisar(texto: string): Promise<void> {
    const lugar = abrirSaida();
    try {
      const pedido = { tipo: 'auto', valor: texto, dias: 365, forcar: true, tribunais: [] } as const;
      const { id } = await vestorin.iniciarConsultaJudicial(pedido);
      // Overtaken while it was starting: it must not replace the newer search in `ultima`.
      if (!lugar.atual()) return;
      ultima = { texto, id, ate: Date.now() + LIMITE };
    } catch (erro) {
      // The line belongs to this search; if another has begun, it is off the page and the error
      // shows nowhere.
      lugar.linha.textContent = mensagemDe(erro);
      return;
    }
    await seguir(ultima, lugar);
  }

  async function seguir({ texto, id, ate }: Busca, { linha, quadro, atual }: ReturnType<typeof abrirSaida>) {
    const opcoes = opcoesDoResultado(resultado);
    for await (const andamento of seguirBusca(id, ate, atual)) {
      // Setting the text also removes the button of an earlier report, so they never pile up.
      linha.textContent = andamento.texto;
      if (andamento.deNovo)
        linha.append(
          ' ',
          btn('Pesquisar de novo', () => pesquisar(texto)),
        );
      if (andamento.resumo) renderizar(quadro, andamento.resumo, opcoes);
    }
  }

  formulario.addEventListener('submit', (evento) => {
    // The browser would otherwise submit the form and load the page anew, losing `ultima`.
    evento.preventDefault();
    pesquisar(campo.value);
  });
  if (ultima) {
    campo.value = ultima.texto;
    // Follows the id already given, so no new query is sent; the results are drawn again from its
    // reports.
    seguir(ultima, abrirSaida());
  }
  campo.focus({ preventScroll: true });
  atenderPedidoDeConsulta(noTribunal);
  renderAcompanhamento(area, saida, (numero) => {
    campo.value = numero;
    cartao.scrollIntoView();
    return pesquisar(numero);
  });
}

const opcoesDoResultado = (resultado: HTMLElement): OpcoesResultado => ({
  // The card goes above the status line and lasts until the next search empties the result.
  aoAdicionar: (processos) => resultado.prepend(cartaoDeCadastro(processos, avisarAcompanhamento)),
  abrirLink: (endereco) => tentar(() => vestorin.abrirResultadoPesquisa(endereco)),
  aoAcompanhar: (numero) =>
    tentar(async () => {
      // Awaited first: if it fails, neither the message nor the notice to the list goes out.
      await vestorin.bancoMonitorar(numero, true);
      toast('Processo monitorado. Ele aparece em “Processos monitorados” e será atualizado sozinho.');
      avisarAcompanhamento();
    }),
});
