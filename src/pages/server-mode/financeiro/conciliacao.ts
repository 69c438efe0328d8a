/*
 * Lets a user paste a bank statement and settle the pending entries it shows as paid, in two
 * presses of one button. The first press parses the text with lerExtrato, asks finConciliar for
 * matches and shows them through achados. The second asks for confirmation and calls finConciliar
 * again with confirmar set. The variable vistos carries the lines and entry ids from one press to
 * the next and decides which press it is; any edit of the text clears it, so the search must then
 * be run again.
 */
import type { Conciliacao, LinhaDoExtrato } from '../../../shared/server/livro-caixa.js';
import { rotular } from '../../base/campos.js';
import { abrirDialogo, confirmar } from '../../base/dialogo.js';
import { el } from '../../base/elementos.js';
import { fmtDate, plural } from '../../base/formatos.js';
import { toast } from '../../base/mensagens.js';
import { addTD, tab } from '../../base/tabela.js';
import { lerExtrato } from './extrato.js';
import type { AoMudar } from './livro-caixa.js';
import { emMoeda } from './valores.js';

const EXPLICACAO = 'Cole uma linha por pagamento: data, valor e receita ou despesa.';

/**
 * Builds what is shown after a search: a summary sentence, then a table of matches and one of
 * lines already settled, each left out when it has nothing to show. naoConciliadas includes the
 * settled lines, so they are subtracted: 5 unmatched lines of which 2 were settled leave 3 without
 * a pair.
 */
function achados(conciliacao: Conciliacao): HTMLElement[] {
  const { conciliados, naoConciliadas, jaBaixadas = 0, baixadas = [], sugestoes } = conciliacao;
  const partes = [
    plural(conciliados, 'lançamento encontrado', 'lançamentos encontrados'),
    ...(jaBaixadas ? [plural(jaBaixadas, 'linha já baixada', 'linhas já baixadas')] : []),
    `${plural(naoConciliadas - jaBaixadas, 'linha', 'linhas')} sem par`,
  ];
  const resumo = el('p', `${partes.join(', ')}.`);
  const tabela = tab(['Extrato', 'Lançamento', 'Vencimento', 'Valor'], sugestoes, (linha, sugestao) => {
    addTD(linha, fmtDate(sugestao.dataExtrato));
    addTD(linha, sugestao.descricao);
    addTD(linha, fmtDate(sugestao.vencimento));
    addTD(linha, el('span', emMoeda(sugestao.valorCentavos), 'numero'));
  });
  // What was paid in cash takes the line of somebody else's payment: whoever reads the name sees it.
  const conhecidas = tab(['Extrato', 'Já baixado', 'Valor'], baixadas, (linha, baixada) => {
    addTD(linha, fmtDate(baixada.dataExtrato));
    addTD(linha, baixada.descricao);
    addTD(linha, el('span', emMoeda(baixada.valorCentavos), 'numero'));
  });
  return [resumo, ...(conciliados ? [tabela] : []), ...(baixadas.length ? [conhecidas] : [])];
}

/** What its user has before his eyes: the lines, and the entries that were found for them. */
interface Vistos {
  linhas: readonly LinhaDoExtrato[];
  lancamentos: readonly string[];
}

const PROCURAR = 'Procurar lançamentos';
const BAIXAR = 'Dar baixa';

/** Settles the pending entries that a pasted bank statement shows as paid: only those that its user has seen. */
export function conciliarExtrato(aoMudar: AoMudar): void {
  const extrato = el('textarea');
  extrato.rows = 6;
  extrato.placeholder = '05/11/2026; 1.234,56; receita';
  extrato.autofocus = true;
  const resultado = el('div', undefined, 'area');
  resultado.setAttribute('role', 'status');
  const conteudo = el('div', undefined, 'area');
  conteudo.append(el('p', EXPLICACAO, 'dica'), rotular('Extrato', 'extrato', extrato), resultado);
  let vistos: Vistos | undefined;

  // A text that lerExtrato refuses throws before anything is sent, and the previous state stays.
  async function procurar(): Promise<void> {
    const texto = extrato.value;
    const linhas = lerExtrato(texto);
    const achado = await vestorin.finConciliar({ linhas });
    // The text may be edited while the answer is on its way. Such an answer belongs to the old
    // text and is dropped, otherwise the button would offer to settle lines that are no longer
    // there.
    if (extrato.value !== texto) return;
    resultado.replaceChildren(...achados(achado));
    const lancamentos = achado.sugestoes.map(({ lancamentoId }) => lancamentoId);
    // Without a match vistos stays undefined, so the next press searches again instead of settling
    // nothing.
    if (achado.conciliados) vistos = { linhas, lancamentos };
    botao.textContent = vistos ? BAIXAR : PROCURAR;
  }
  async function baixar(vistos: Vistos): Promise<void> {
    if (!(await confirmar('Dar baixa nos lançamentos encontrados?', BAIXAR))) return;
    const { conciliados, sugestoes } = await vestorin.finConciliar({ ...vistos, confirmar: true });
    fechar();
    // The reading starts here but is awaited only after the toast, so the user hears the result
    // without waiting for the list.
    const lidos = aoMudar();
    const aCobrar = sugestoes.some(({ reembolsavel }) => reembolsavel);
    const lembrete = aCobrar ? ' Há despesa a reembolsar: lance a cobrança do cliente.' : '';
    // Of 3 entries shown, 2 settled now means 1 changed in between, and the toast tells the user
    // to look at it.
    const mudados = vistos.lancamentos.length - conciliados;
    const outros = mudados
      ? ` ${plural(mudados, 'lançamento mudou', 'lançamentos mudaram')} nesse meio-tempo: confira na lista.`
      : '';
    toast(`${plural(conciliados, 'lançamento baixado', 'lançamentos baixados')}.${outros}${lembrete}`);
    // What a dialog waits for is drawn at once.
    await lidos;
  }
  const fechar = abrirDialogo('Conciliar extrato', conteudo, {
    rotulo: PROCURAR,
    acao: () => (vistos ? baixar(vistos) : procurar()),
  });
  // The form and its button exist around conteudo only once the dialog is open, so this can't be
  // looked up earlier.
  const botao = conteudo.closest('form')!.querySelector('[type=submit]')!;
  extrato.addEventListener('input', () => {
    vistos = undefined;
    resultado.replaceChildren();
    botao.textContent = PROCURAR;
  });
}
