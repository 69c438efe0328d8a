/*
 * Builds the card that sends a text to a language model through `vestorin` and shows the answer,
 * the official sources that came with it and, for OpenAI, how much has been used. A click runs
 * `pedir`, which reads the request, opens a fresh place for the answer and fills it once the call
 * ends. The page that owns the card steers it from outside: `limpar` puts the opening message in
 * place, and `permitir` has to be told again whenever the provider or the mode changes.
 */
import type { PedidoRevisao, ProvedorIA, ResultadoRevisao } from '../../shared/documents/ia.js';
import { btn, card, el } from '../base/elementos.js';
import { copiarTexto, emPalavras, ocupar, tentar, toast } from '../base/mensagens.js';

const SEM_RESPOSTA = 'A resposta aparece aqui.';

/** What the result proves, and the way to its sources. */
function conferencia({ tipo, aviso, fontesOficiais }: ResultadoRevisao): HTMLElement[] {
  const partes: HTMLElement[] = [el('p', aviso, 'faixa')];
  if (fontesOficiais.length) {
    const botoes = el('div', undefined, 'botoes');
    for (const fonte of fontesOficiais) {
      const abrir = btn(`Consultar ${new URL(fonte).hostname}`, () =>
        tentar(() => vestorin.abrirFonteAdvocacia(fonte)),
      );
      abrir.title = fonte;
      botoes.append(abrir);
    }
    partes.push(el('p', 'Fontes oficiais para conferir:'), botoes);
  } else if (tipo !== 'revisao') {
    // A review quotes no decision that must be found, so this warning is kept for the two kinds of
    // search.
    partes.push(el('p', 'Nenhuma fonte oficial: não cite este resultado sem achar a decisão.', 'faixa mau'));
  }
  return partes;
}

async function descreverConsumo(): Promise<string> {
  const { consultasHoje, limiteDiario, consultasMes, limiteMensal } = await vestorin.consumoAssistente();
  return `Consultas à OpenAI: ${consultasHoje} de ${limiteDiario} hoje e ${consultasMes} de ${limiteMensal} neste mês.`;
}

/**
 * The card that sends what `lerPedido` answers and shows what came of it. `limpar` begins afresh, `permitir` says whether
 * anything can be asked, and of whom.
 */
export function criarAnalise(lerPedido: () => PedidoRevisao, aoFalhar: () => Promise<void>) {
  const quadro = card('Sugestões');
  const saida = el('div', undefined, 'analise-ia');
  saida.setAttribute('aria-live', 'polite');

  /** Each answer has a place of its own: one that comes after the user has moved on is drawn where nobody looks. */
  function novaResposta(texto: string) {
    const resposta = el('div', texto, 'resposta-ia texto-livre');
    resposta.tabIndex = 0;
    resposta.setAttribute('role', 'region');
    resposta.setAttribute('aria-label', 'Resultado da análise');
    const rodape = el('div', undefined, 'area');
    saida.replaceChildren(resposta, rodape);
    copiar.disabled = true;
    return { resposta, rodape };
  }

  async function pedir(): Promise<void> {
    // Read before the answer area is replaced: when `lerPedido` throws, the earlier answer stays
    // on the screen and `aoFalhar` isn't called.
    const pedido = lerPedido();
    const { resposta, rodape } = novaResposta('A IA está lendo…');
    try {
      const resultado = await vestorin.revisorExecutar(pedido);
      resposta.textContent = resultado.texto || 'Não houve resposta.';
      rodape.replaceChildren(...conferencia(resultado));
      // While the call ran, `novaResposta` may have put another place in `saida`, which detaches
      // this one. The copy button reads whatever `saida` holds now, so a late answer must not
      // enable it.
      copiar.disabled = !resultado.texto || !resposta.isConnected;
    } catch (erro) {
      resposta.textContent = emPalavras(erro);
      await aoFalhar();
    }
    // Runs after a failure too. By then `aoFalhar` may have changed the provider, so visibility is
    // looked at only here.
    if (!consumo.hidden) await mostrarConsumo();
  }
  const copiar = btn(
    'Copiar sugestões',
    () => copiarTexto(saida.firstElementChild!.textContent!, () => toast('Sugestões copiadas.')),
    '',
  );

  const analisar = btn('Analisar com IA', () => ocupar(analisar, pedir), 'primary');
  const botoes = el('div', undefined, 'botoes');
  botoes.append(analisar, copiar);
  const consumo = el('p', undefined, 'dica');
  async function mostrarConsumo(): Promise<void> {
    // `permitir` doesn't wait for this, so a failure is turned into words shown in place of the
    // count.
    consumo.textContent = await descreverConsumo().catch(emPalavras);
  }
  quadro.append(botoes, consumo, saida);
  return {
    quadro,
    limpar: () => void novaResposta(SEM_RESPOSTA),
    permitir(possivel: boolean, provedor: ProvedorIA): void {
      analisar.disabled = !possivel;
      // Only the cloud counts what it is asked.
      consumo.hidden = provedor !== 'openai';
      if (!consumo.hidden) mostrarConsumo();
    },
  };
}
