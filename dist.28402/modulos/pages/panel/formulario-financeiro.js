/*
 * Holds the rules of the financial form: which situations suit each type, the live preview of
 * instalments and the final values to save. The preview and the save both read the amount with
 * parseReais and take a blank instalment count as one.
 */
import { dataReal, hoje } from '../../shared/datas.js';
import { dividirEmParcelas } from '../../shared/parcelas.js';
import { el, selectOptions } from '../base/elementos.js';
import { fmtDate, money, parseReais } from '../base/formatos.js';

function ligarSituacao(tipo, situacao) {
  function atualizar() {
    // The choice is read before the options are removed, since emptying the select loses it. With
    // "Recebido" chosen, a change to "Despesa" falls back to "Pendente".
    const anterior = situacao.value;
    const cabiveis = ['Pendente', tipo.value === 'Despesa' ? 'Pago' : 'Recebido', 'Cancelado'];
    situacao.replaceChildren();
    selectOptions(
      situacao,
      cabiveis.map((nome) => [nome, nome]),
      cabiveis.includes(anterior) ? anterior : 'Pendente',
    );
  }
  tipo.addEventListener('change', atualizar);
  atualizar();
}
function criarPrevia(valor, parcelas, vencimento) {
  const previa = el('section', void 0, 'previa largo');
  function atualizar() {
    // Amounts are split in whole cents to avoid fractions: 100.10 becomes 10010.
    const total = Math.round(parseReais(valor.value) * 100);
    const quantidade = Number(parcelas.value) || 1;
    // Without a real due date there are no lines, and just the count and total are shown.
    const datadas = dataReal(vencimento.value) ? dividirEmParcelas(total, quantidade, vencimento.value) : [];
    const linhas = datadas.map((parcela, indice) =>
      el('li', `${indice + 1}/${quantidade} — ${money(parcela.centavos / 100)} — ${fmtDate(parcela.vencimento)}`),
    );
    const lista = el('ul');
    lista.append(...linhas);
    previa.replaceChildren(
      el('b', `Prévia · ${quantidade} lançamento(s) · Total ${money(total / 100)}`),
      ...(linhas.length ? [lista] : []),
    );
  }
  for (const campo of [valor, parcelas, vencimento]) campo.addEventListener('input', atualizar);
  atualizar();
  return previa;
}
function prepararLancamento(formulario, antigo) {
  const valor = parseReais(formulario.valor);
  if (valor < 0.01) throw new Error('Informe valor positivo.');
  const parcelas = Number(formulario.parcelas) || 1;
  // Several instalments always start as pending, whatever the form says.
  const situacao = parcelas > 1 ? 'Pendente' : formulario.situacao;
  // An unchanged situation keeps its settlement date, a changed one takes today's, and a pending
  // entry has none.
  const liquidado = situacao === antigo?.situacao ? antigo?.dataLiquidacao : hoje();
  const lancamento = { ...formulario, valor, situacao, dataLiquidacao: situacao === 'Pendente' ? '' : liquidado };
  return antigo ? lancamento : { ...lancamento, parcelas };
}

export { criarPrevia, ligarSituacao, prepararLancamento };
