import { dataReal, hoje } from '../../../shared/datas.js';
import { centavos, emReais } from '../../../shared/dinheiro.js';
import { recusaDe } from '../../../shared/recusa-de-campo.js';
import type { LancamentoFinanceiro } from '../../../shared/store/cadastros.js';
import {
  diaDaLiquidacao,
  ePrevisao,
  liquidado,
  ORIGEM_DA_PREVISAO,
  pendente,
} from '../../../shared/store/lancamentos.js';
import { dividirEmParcelas } from '../../../shared/store/parcelas.js';
import { palavras } from '../../base/campos.js';
import { el, selectOptions } from '../../base/elementos.js';
import { fmtDate, money, parseReais, plural } from '../../base/formatos.js';
import { dizerSalvo } from '../../base/salvo.js';
import type { TipoDeRegistro, Valores } from '../dialogo-registro.js';
import { processos } from '../opcoes-do-escritorio.js';
import { ficamGuardados } from './vai-junto.js';

/** The description of an entry, and which instalment it is. */
export const comParcela = ({ descricao, numeroParcela, totalParcelas }: LancamentoFinanceiro): string =>
  Number(totalParcelas) > 1 ? `${descricao} (${numeroParcela}/${totalParcelas})` : descricao;

const LIQUIDADAS = ['Recebido', 'Pago'];

const parcelas = (): readonly (readonly [number, string])[] => [
  [1, 'À vista'],
  ...Array.from({ length: 23 }, (_, indice) => [indice + 2, `Em ${indice + 2} vezes`] as const),
];

/** Which way money goes, somebody has to say: an expense that nobody called one would be asked of a client. */
const naturezas = (guardada?: unknown) => {
  const todas = palavras('Receita', 'Despesa')();
  return guardada ? todas : [['', 'Escolha'] as const, ...todas];
};

export const LANCAMENTO: TipoDeRegistro<LancamentoFinanceiro> = {
  titulos: { novo: 'Novo lançamento', edicao: 'Editar lançamento' },
  campos: [
    { chave: 'descricao', rotulo: 'Descrição', obrigatorio: true, colunas: 12, limite: 2000 },
    { chave: 'tipo', rotulo: 'Tipo', opcoes: naturezas, obrigatorio: true },
    { chave: 'valor', rotulo: 'Valor total (R$)', tipo: 'moeda', obrigatorio: true, so: 'novo' },
    { chave: 'valor', rotulo: 'Valor (R$)', tipo: 'moeda', obrigatorio: true, so: 'edicao' },
    { chave: 'parcelas', rotulo: 'Parcelas', opcoes: parcelas, so: 'novo' },
    { chave: 'vencimento', rotulo: 'Primeiro vencimento', tipo: 'date', obrigatorio: true, so: 'novo' },
    { chave: 'vencimento', rotulo: 'Vencimento', tipo: 'date', obrigatorio: true, so: 'edicao' },
    { chave: 'situacao', rotulo: 'Situação', opcoes: palavras('Pendente', 'Recebido', 'Pago', 'Cancelado') },
    { chave: 'dataLiquidacao', rotulo: 'Recebido em', tipo: 'date' },
    { chave: 'processoId', rotulo: 'Processo', opcoes: () => processos() },
    { chave: 'observacoes', rotulo: 'Observações', tipo: 'paragrafo', limite: 2000 },
  ],
  completar({ tipo, situacao, valor, parcelas, vencimento, dataLiquidacao, observacoes }, registro) {
    ligarSituacao(tipo as HTMLSelectElement, situacao as HTMLSelectElement, parcelas as HTMLSelectElement | undefined);
    // What was settled without a day counts for the one on which it was due.
    if (registro && liquidado(registro)) dataLiquidacao!.value ||= diaDaLiquidacao(registro);
    // Nobody knows when a success fee comes, and one that has come was never due.
    vencimento!.required = registro?.origem !== ORIGEM_DA_PREVISAO;
    ligarLiquidacao(situacao as HTMLSelectElement, dataLiquidacao as HTMLInputElement);
    if (registro) return;
    const previa = criarPrevia(
      valor as HTMLInputElement,
      parcelas as HTMLSelectElement,
      vencimento as HTMLInputElement,
    );
    observacoes!.parentElement!.after(previa);
  },
  preparar: prepararLancamento,
  /** Of several instalments the first one stands for all. */
  gravar: async (dados) =>
    dados.id ? vestorin.salvarRegistro('financeiro', dados) : (await vestorin.salvarParcelamento(dados))[0],
  frases: { salvo: 'Lançamento salvo.', excluido: 'Lançamento excluído.' },
  contar(salvo, antigo) {
    const devido = antigo && antigo.tipo === 'Receita' && pendente(antigo) && !ePrevisao(antigo) ? antigo.valor : 0;
    const falta = liquidado(salvo) ? centavos(devido) - centavos(salvo.valor) : 0;
    if (falta <= 0) {
      const { id, vencimento } = salvo;
      const dia = pendente(salvo) && !ePrevisao(salvo) && vencimento !== antigo?.vencimento ? vencimento : undefined;
      return dizerSalvo('Lançamento salvo', { id, dia, passado: 'já vencido' });
    }
    return `Lançamento salvo. Faltam ${money(emReais(falta))}: lance-os à parte para continuar cobrando.`;
  },
  chamar(lancamento) {
    const nome = `o lançamento “${comParcela(lancamento)}”`;
    return lancamento.vencimento ? `${nome}, com vencimento em ${fmtDate(lancamento.vencimento)}` : nome;
  },
  avisar: (id) => ficamGuardados('financeiro', id),
  apagar: (id) => vestorin.excluirRegistro('financeiro', id),
};

/** Income is received, expenses are paid: offers only the states that fit the entry. Several instalments are all open. */
function ligarSituacao(tipo: HTMLSelectElement, situacao: HTMLSelectElement, parcelas?: HTMLSelectElement): void {
  function atualizar(): void {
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
  parcelas?.addEventListener('change', () => {
    situacao.disabled = Number(parcelas.value) > 1;
    if (situacao.disabled) situacao.value = 'Pendente';
  });
  atualizar();
}

/** A payment entered on Monday may have come on Friday, in the month before: asks for its day, and proposes today. */
function ligarLiquidacao(situacao: HTMLSelectElement, data: HTMLInputElement): void {
  const caixa = data.parentElement!;
  const nome = caixa.querySelector('label')!;
  function atualizar(): void {
    data.required = LIQUIDADAS.includes(situacao.value);
    // Out of sight, a day that can't be would hold the form back without a word.
    data.disabled = !data.required;
    caixa.hidden = !data.required;
    nome.textContent = `${situacao.value} em`;
    if (data.required) data.value ||= hoje();
  }
  // The kind of the entry may have changed the choice. A day that is being retyped is empty for a moment.
  caixa.closest('.campos')!.addEventListener('change', ({ target }) => target !== data && atualizar());
  atualizar();
}

/** What will be entered, as the core is going to split it; it follows the three fields while they change. */
function criarPrevia(valor: HTMLInputElement, parcelas: HTMLSelectElement, vencimento: HTMLInputElement) {
  const previa = el('section', undefined, 'previa largo');
  function atualizar(): void {
    const total = Math.round(parseReais(valor.value) * 100);
    const quantidade = Number(parcelas.value) || 1;
    const datadas = dataReal(vencimento.value) ? dividirEmParcelas(total, quantidade, vencimento.value) : [];
    const linhas = datadas.map((parcela, indice) =>
      el('li', `${indice + 1}/${quantidade} — ${money(parcela.centavos / 100)} — ${fmtDate(parcela.vencimento)}`),
    );
    const lista = el('ul');
    lista.append(...linhas);
    previa.replaceChildren(
      el('b', `Prévia · ${plural(quantidade, 'lançamento', 'lançamentos')} · Total ${money(total / 100)}`),
      ...(linhas.length ? [lista] : []),
    );
  }
  for (const campo of [valor, parcelas, vencimento]) campo.addEventListener('input', atualizar);
  atualizar();
  return previa;
}

/** The entry that the form describes; only a settled one carries the day on which the money moved. */
function prepararLancamento(formulario: Valores, antigo: LancamentoFinanceiro | undefined): Valores {
  const valor = parseReais(formulario.valor);
  if (valor < 0.01) throw recusaDe('valor', 'Informe um valor maior que zero.');
  const parcelas = Number(formulario.parcelas) || 1;
  const situacao = parcelas > 1 ? 'Pendente' : formulario.situacao;
  const dataLiquidacao = LIQUIDADAS.includes(String(situacao)) ? formulario.dataLiquidacao : '';
  // A day that was stored before it was checked holds nobody up.
  const guardada = antigo && liquidado(antigo) && diaDaLiquidacao(antigo) === dataLiquidacao;
  if (!guardada && String(dataLiquidacao ?? '') > hoje())
    throw recusaDe('dataLiquidacao', 'Esta data ainda não chegou.');
  const lancamento = { ...formulario, valor, situacao, dataLiquidacao };
  return antigo ? lancamento : { ...lancamento, parcelas };
}
