/*
 * Holds the forms for a new entry and for worked hours, and the follow-up that charges a client
 * for a paid expense. Both forms load the lawsuits first, convert the typed amounts to centavos,
 * send them and hand the saved entry to aoMudar. novoLancamento and cobrarReembolso call each
 * other: a settled reimbursable expense opens a second, prefilled form. The chain ends there,
 * because that form proposes income, for which cobrarReembolso does nothing.
 */
import { hoje } from '../../../shared/datas.js';
import { emReais } from '../../../shared/dinheiro.js';
import {
  type LancamentoProfissional,
  type Natureza,
  NOMES_DAS_NATUREZAS,
  type TipoProfissional,
} from '../../../shared/server/livro-caixa.js';
import { abrirFormulario } from '../../base/formulario.js';
import { aindaAqui } from '../../base/saida.js';
import { opcoesDeProcesso } from '../processos/opcoes-de-processo.js';
import type { AoMudar } from './livro-caixa.js';
import { lerValor } from './valores.js';

/** The forms that add to the office's books. */

const { outro: _outro, ...COM_TIPO } = NOMES_DAS_NATUREZAS;
/** Only what is neither a known fee nor a known cost has to say which way the money goes. */
const NATUREZAS = [
  ['', 'Escolha'],
  ...Object.entries(COM_TIPO),
  ['outro receita', 'Outra receita'],
  ['outro despesa', 'Outra despesa'],
] as const;

/**
 * The first option is the one a new form starts with, which is why the settlement date starts
 * hidden.
 */
const SITUACOES = [
  ['pendente', 'Em aberto'],
  ['liquidado', 'Já recebido ou pago'],
] as const;

/**
 * The options are fetched before the form is built, so the field's own opcoes can answer at once.
 */
const processo = async () => {
  const opcoes = [['', 'Nenhum (do escritório)'], ...(await opcoesDeProcesso())] as const;
  return { chave: 'processoId', rotulo: 'Processo', opcoes: () => opcoes, colunas: 12 } as const;
};

/**
 * What the office has paid for a client is owed from that day on: offers the entry to be collected, and nothing for any
 * other entry.
 */
export async function cobrarReembolso(pago: LancamentoProfissional, aoMudar: AoMudar): Promise<void> {
  const { tipo, situacao, reembolsavel, descricao, valorCentavos, processoId } = pago;
  if (tipo !== 'despesa' || situacao !== 'liquidado' || !reembolsavel) return;
  // The prefix takes 11 characters, so a description of the full 240 would reach 251 and exceed
  // the field's limit; its last 11 are cut.
  await novoLancamento(aoMudar, 'Cobrar do cliente o que o escritório pagou', {
    natureza: 'outro receita',
    valor: emReais(valorCentavos),
    descricao: `Reembolso: ${descricao}`.slice(0, 240),
    processoId,
  });
}

export async function novoLancamento(
  aoMudar: AoMudar,
  titulo = 'Novo lançamento',
  iniciais: Readonly<Record<string, unknown>> = {},
): Promise<void> {
  // Taken before the lawsuits are awaited and asked afterwards: if it says no by then, no form is
  // opened.
  const espera = aindaAqui();
  const campos = [
    { chave: 'natureza', rotulo: 'Natureza', opcoes: () => NATUREZAS, obrigatorio: true },
    { chave: 'valor', rotulo: 'Valor', tipo: 'moeda', obrigatorio: true },
    { chave: 'descricao', rotulo: 'Descrição', obrigatorio: true, limite: 240, colunas: 12 },
    await processo(),
    { chave: 'vencimento', rotulo: 'Vencimento', tipo: 'date', colunas: 4 },
    {
      chave: 'situacao',
      rotulo: 'Situação',
      colunas: 4,
      opcoes: () => SITUACOES,
    },
    { chave: 'dataLiquidacao', rotulo: 'Recebido ou pago em', tipo: 'date', colunas: 4 },
  ] as const;
  if (!espera()) return;
  const { situacao, dataLiquidacao } = abrirFormulario(
    titulo,
    campos,
    'Salvar',
    async (dados, _mudados, chave) => {
      // "outro despesa" splits into natureza "outro" and tipo "despesa". The other options have no
      // second word, so tipo stays undefined for them.
      const [natureza, tipo] = dados.natureza.split(' ') as [Natureza, TipoProfissional?];
      const { descricao, processoId, vencimento } = dados;
      const liquidado = dados.situacao === 'liquidado';
      const { lancamento } = await vestorin.finCriarLancamento(
        {
          natureza,
          tipo,
          descricao,
          processoId,
          vencimento,
          valorCentavos: lerValor(dados.valor),
          situacao: liquidado ? 'liquidado' : 'pendente',
          dataLiquidacao: liquidado ? dados.dataLiquidacao : undefined,
        },
        chave,
      );
      // Not awaited, so the form can finish while the list is refreshed. The returned function
      // then offers the reimbursement, if one is due.
      aoMudar(lancamento);
      return () => cobrarReembolso(lancamento, aoMudar);
    },
    iniciais,
  );
  const caixa = dataLiquidacao.closest<HTMLElement>('.campo')!;
  // What is still open has no such day.
  caixa.hidden = true;
  // Choosing settled shows the date with today filled in; going back to open empties it, so no
  // hidden date lingers in the form.
  situacao.addEventListener('change', () => {
    caixa.hidden = situacao.value === 'pendente';
    dataLiquidacao.value = caixa.hidden ? '' : hoje();
  });
}

export async function novasHoras(aoMudar: AoMudar): Promise<void> {
  const espera = aindaAqui();
  const campos = [
    { chave: 'minutos', rotulo: 'Minutos trabalhados', obrigatorio: true },
    { chave: 'valorHora', rotulo: 'Valor por hora', tipo: 'moeda', obrigatorio: true },
    { chave: 'descricao', rotulo: 'Descrição', limite: 240, colunas: 12 },
    await processo(),
  ] as const;
  if (!espera()) return;
  abrirFormulario(
    'Lançar horas',
    campos,
    'Salvar',
    async ({ minutos, valorHora, descricao, processoId }, _mudados, chave) => {
      const horas = { minutos: Number(minutos), valorHoraCentavos: lerValor(valorHora), descricao, processoId };
      // The hours travel as minutes and a rate in centavos; the entry shown afterwards is the one
      // the server answers with.
      aoMudar((await vestorin.finHoras(horas, chave)).lancamento);
    },
  );
}
