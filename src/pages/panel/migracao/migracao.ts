/*
 * Leads an import through choosing a file, previewing it, correcting it and confirming it. Each
 * request that yields an analysis ends in desenhar, which builds the whole preview anew, with
 * handlers bound to that analysis and its token. What the user types lives apart from the drawing,
 * in digitados and in sessionStorage, next to the hash of its file. It is dropped when a different
 * file is analysed, when columns are mapped anew and when an import succeeds, each time only after
 * the request has come back.
 */
import type { AnaliseMigracao, PorCampo } from '../../../shared/store/migracao.js';
import { confirmar, confirmarDescarte } from '../../base/dialogo.js';
import { btn, card, el } from '../../base/elementos.js';
import { plural } from '../../base/formatos.js';
import { ocupar, toast } from '../../base/mensagens.js';
import { guardarNaSaida } from '../../base/saida.js';
import { mudar } from '../navegacao.js';
import { abasDeFora, colunasDeFora, mapearColunas } from './mapeamento-migracao.js';
import { itensDoPacote, pendenciasDoPacote } from './pacote-migracao.js';
import {
  clienteComOutraParte,
  clientesReunidos,
  linhasRepetidas,
  processosAptos,
  resumirArquivo,
} from './previa-migracao.js';
import { type Digitados, irParaLinha, revisarLinhas } from './revisao-migracao.js';

const CHAVE = 'vestorin-migracao';
/** What was typed into the lines of a file, known by its hash. It waits while its user looks something up elsewhere. */
const [anterior, linhas] = JSON.parse(sessionStorage.getItem(CHAVE) ?? '["",[]]') as [string, [number, PorCampo][]];
let hash = anterior;
const digitados: Digitados = new Map(linhas);
/**
 * Empties the Map instead of replacing it, since revisarLinhas was handed this very object. The
 * stored copy goes too, or a reload would bring the entries back.
 */
function esquecerDigitados(): void {
  digitados.clear();
  sessionStorage.removeItem(CHAVE);
}
const guardarDigitados = () => sessionStorage.setItem(CHAVE, JSON.stringify([hash, [...digitados]]));
guardarNaSaida({
  comecado: () => digitados.size > 0,
  perguntar: () => confirmarDescarte('Descartar o que foi corrigido para a migração?'),
  largar: () => undefined,
  daJanela: true,
});

/** Brings in what another system exported: analysed, mapped, corrected line by line, and imported only then. */
export async function renderMigracao(area: HTMLElement): Promise<void> {
  const previa = el('div');
  // Input events bubble up to previa, which outlives each redraw of its content, so one listener
  // is enough for all fields.
  previa.addEventListener('input', guardarDigitados);

  async function analisar(): Promise<void> {
    const analise = await vestorin.previsualizarMigracao();
    // Whoever closes the file dialog keeps the preview and the corrections already there.
    if ('cancelado' in analise) return;
    // A preview lasts half an hour. The same file, chosen again, finds the corrections where they were typed.
    if (analise.hash !== hash) esquecerDigitados();
    // Has to come after the comparison, which would otherwise always find the same file. From here
    // on guardarDigitados stores under the new hash.
    hash = analise.hash;
    desenhar(analise);
  }

  /** Draws everything that the core found, with what can be done about it. */
  function desenhar(analise: AnaliseMigracao): void {
    const { token, apto, contagem } = analise;
    const deFora = abasDeFora(analise);
    const juntos = clienteComOutraParte(analise);
    const processos = plural(contagem.importar, 'processo', 'processos');
    const controles = el('fieldset', undefined, 'analise');
    // The order matters: the request comes first, so a failed one leaves the old drawing in place,
    // and seguir comes last, because it moves to elements that exist only after desenhar.
    const reanalisar = (pedido: () => Promise<AnaliseMigracao>, mensagem: string, seguir: () => void) =>
      ocupar(controles, async () => {
        desenhar(await pedido());
        toast(mensagem);
        seguir();
      });

    async function mapear(mapeamento: PorCampo): Promise<void> {
      const pergunta = 'Analisar de novo com estas colunas? O que foi corrigido nas linhas se perde.';
      if (!(await confirmar(pergunta, 'Analisar de novo'))) return;
      const pedido = async () => {
        const nova = await vestorin.mapearMigracao(token, mapeamento);
        // Forgets only once the new analysis is there, so a failure costs no corrections, and
        // before desenhar, which would otherwise put them into the new lines.
        esquecerDigitados();
        return nova;
      };
      await reanalisar(pedido, 'Arquivo analisado com estas colunas.', () => previa.querySelector('summary')?.focus());
    }

    function corrigir(linha: number, campos: PorCampo): Promise<void> {
      const pedido = () => vestorin.revisarMigracao(token, linha, campos);
      // Read before the redraw takes the focused field out of the page; irParaLinha gets the name
      // to find its successor in the new drawing.
      const campo = document.activeElement?.getAttribute('name');
      return reanalisar(pedido, 'Linha conferida de novo.', () => irParaLinha(previa, linha, campo));
    }

    async function descartar(linha: number): Promise<void> {
      if (!(await confirmar(`Deixar a linha ${linha} de fora da importação?`, 'Descartar'))) return;
      // Sends null in place of fields, with true as the mark for discarding.
      const pedido = () => vestorin.revisarMigracao(token, linha, null, true);
      await reanalisar(pedido, 'Linha descartada.', () => irParaLinha(previa, linha));
    }

    async function importar(): Promise<void> {
      const pergunta =
        `Importar ${processos}? Antes, o Vestorin guarda uma cópia do que há hoje. ${juntos} ${deFora} ${colunasDeFora(analise)}`.trim();
      if (!(await confirmar(pergunta, 'Importar'))) return;
      await ocupar(controles, async () => {
        const { importados } = await vestorin.confirmarMigracao(token);
        // Runs only after a successful import, so a failed one keeps what was typed. It also comes
        // before the page changes, when comecado has to be false already.
        esquecerDigitados();
        // A long import may end when its user is on another page already.
        if (area.isConnected) await mudar('migracao');
        toast(`${plural(importados, 'processo importado', 'processos importados')}.`);
      });
    }

    controles.append(
      ...resumirArquivo(analise),
      ...(juntos ? [el('p', juntos, 'faixa')] : []),
      ...(deFora ? [el('p', `${deFora} Para importar uma delas, salve-a em um arquivo próprio.`, 'faixa')] : []),
      ...mapearColunas(analise, mapear),
      ...itensDoPacote(analise),
      ...pendenciasDoPacote(analise),
      ...revisarLinhas(analise, digitados, { corrigir, descartar }),
      ...linhasRepetidas(analise),
      ...clientesReunidos(analise),
      ...processosAptos(analise),
    );
    // Three outcomes: a blocked file gets the notice, one with something to import gets the
    // button, and one that is fit but has nothing to import gets neither.
    if (!apto) controles.append(el('p', BLOQUEADA, 'faixa'));
    else if (contagem.importar) controles.append(btn(`Importar ${processos}`, importar, 'primary'));
    previa.replaceChildren(controles);
  }

  const selecao = el('fieldset', undefined, 'toolbar');
  selecao.append(btn('Escolher arquivo', () => ocupar(selecao, analisar), 'primary'));
  const assistente = card();
  assistente.append(el('p', ACEITOS), selecao, el('p', SO_COM_PACOTE, 'dica'), previa);
  area.classList.add('migracao');
  area.append(assistente);
  // Without it, the file can still be chosen again.
  const aberta = await vestorin.retomarMigracao().catch(() => undefined);
  // A failed or cancelled resumption leaves the page with just the file chooser.
  if (aberta && !('cancelado' in aberta)) desenhar(aberta);
}

/**
 * This text and the two below may stand after renderMigracao because they are read only when it is
 * called, once the module has been evaluated.
 */
const ACEITOS =
  'Escolha uma planilha com um processo em cada linha e as colunas Cliente, Número do processo, Área e Advogado responsável. Quem trabalha sozinho não precisa da última. Nada é gravado antes de você confirmar.';
const SO_COM_PACOTE =
  'Aceita XLSX, CSV, XML, JSON, texto e ZIP. Tarefas, finanças e anexos vêm só com o pacote ZIP do Vestorin.';
const BLOQUEADA = 'Para importar, resolva antes o que está pendente acima.';
