/*
 * Builds the board of overdue charges, a table in which each row offers a reminder by WhatsApp and
 * a form to record the payment. The caller chooses and orders the entries; here they are only cut
 * to the first few until the user asks for the rest. Client and phone aren't in the entry: they
 * are reached through its lawsuit in estado, at the moment they are needed.
 */
import { hoje } from '../../../shared/datas.js';
import { diasEntre } from '../../../shared/dias.js';
import type { LancamentoFinanceiro } from '../../../shared/store/cadastros.js';
import { acharCliente } from '../../../shared/store/clientes.js';
import { btn, card, el } from '../../base/elementos.js';
import { fmtDate, money } from '../../base/formatos.js';
import { tentar } from '../../base/mensagens.js';
import { acts, addTD, tab } from '../../base/tabela.js';
import { comParcela, LANCAMENTO } from '../../panel/cadastros/tipo-lancamento.js';
import { abrirModal } from '../../panel/dialogo-registro.js';
import { estado } from '../../panel/estado.js';
import { ola } from './mensagem-ao-cliente.js';

/**
 * Gives undefined for an entry without a lawsuit or whose lawsuit is gone; the row then says so,
 * and a reminder can't be prepared.
 */
const processoDe = ({ processoId }: LancamentoFinanceiro) => estado.dados.processos.find(({ id }) => id === processoId);

/** Opens a conversation with the client whose lawsuit the entry belongs to; the user reads the message and sends it. */
async function prepararContato(lancamento: LancamentoFinanceiro): Promise<void> {
  const processo = processoDe(lancamento);
  const cliente = processo && acharCliente(estado.dados.clientes, processo);
  // An entry without a lawsuit, a lawsuit without a client and a client without a phone all end
  // here, before WhatsApp is opened.
  if (!cliente?.telefone) throw new Error('Cadastre o telefone do cliente antes de abrir o WhatsApp.');
  const { valor, vencimento } = lancamento;
  await vestorin.abrirWhatsApp(
    cliente.telefone,
    `${ola(cliente)} A parcela de ${money(valor)}, com vencimento em ${fmtDate(vencimento)}, ainda consta em aberto. Se já pagou, desconsidere.`,
  );
}

const COLUNAS = ['Cliente', 'Descrição', 'Vencimento', 'Dias em atraso', 'Valor', 'Ações'];

function tabela(vencidas: readonly LancamentoFinanceiro[]): HTMLElement {
  return tab(COLUNAS, vencidas, (linha, lancamento) => {
    addTD(linha, el('b', processoDe(lancamento)?.cliente || 'Sem processo'));
    addTD(linha, comParcela(lancamento));
    addTD(linha, el('span', fmtDate(lancamento.vencimento), 'numero'));
    addTD(linha, diasEntre(lancamento.vencimento, hoje()));
    addTD(linha, el('span', money(lancamento.valor), 'numero'));
    acts(linha, [
      ['Cobrar pelo WhatsApp', () => tentar(() => prepararContato(lancamento))],
      [
        'Registrar recebimento',
        () => abrirModal(LANCAMENTO, lancamento, { situacao: 'Recebido', dataLiquidacao: hoje() }),
      ],
    ]);
  });
}

/** The rest of the page stays in sight, however many are late. */
const MOSTRADAS = 8;

/** What clients should have paid by now. */
export function quadroDeCobrancas(vencidas: readonly LancamentoFinanceiro[]): HTMLElement {
  // The title counts the whole list, not the rows shown: with 11 overdue entries it says 11 above
  // 8 rows.
  const quantas = vencidas.length.toLocaleString('pt-BR');
  const quadro = card(`Cobranças vencidas (${quantas})`);
  quadro.append(tabela(vencidas.slice(0, MOSTRADAS)));
  if (vencidas.length > MOSTRADAS) {
    const verTodas = btn(`Ver todas as ${quantas} cobranças`, () => {
      const todas = tabela(vencidas);
      // The footer with this button was put inside the short table, so replacing that table
      // removes both. This relies on the table being the last child of the board.
      quadro.lastElementChild!.replaceWith(todas);
      // The clicked button has just left the page, so the focus moves to the first button of the
      // full table.
      todas.querySelector('button')!.focus();
    });
    const rodape = el('div', undefined, 'table-pagination');
    rodape.append(verTodas);
    quadro.lastElementChild!.append(rodape);
  }
  return quadro;
}
