/*
 * Draws one settlement agreement in place of the page and books what is done with its money.
 * `abrirAcordo` reads the agreement, `partes` turns the reading into cards, and the buttons from
 * `acoes` open the forms. The forms share one `aoMudar`, which runs `desenhar` again, so the
 * screen follows what the server answers and not what was typed. Amounts come and go in cents, and
 * `emMoeda` turns them into text. Rights decide what appears: without `financeiro.editar` there
 * are no buttons, and payouts to lawyers, revisions and their history are for managers.
 */
import type { Acordo, DetalheAcordo, TipoDeLancamentoDoAcordo } from '../../../shared/server/acordos.js';
import type { RepasseAcordo } from '../../../shared/server/livro-caixa.js';
import { confirmar } from '../../base/dialogo.js';
import { btn, card, el, listaDeDados, vazio } from '../../base/elementos.js';
import { momento, parseReais } from '../../base/formatos.js';
import { abrirFormulario } from '../../base/formulario.js';
import { kpis } from '../../base/kpis.js';
import { tentar } from '../../base/mensagens.js';
import { aindaAqui } from '../../base/saida.js';
import { addTD, tab } from '../../base/tabela.js';
import { acompanhar } from '../atividades.js';
import { acompanharColegas } from '../edicao-simultanea.js';
import { abrirFicha, tirarDaTela } from '../navegacao.js';
import { autorizacao, gestor } from '../sessao.js';
import type { AoMudar } from './livro-caixa.js';
import { emMoeda, emPercentual, lerPercentual, lerValor } from './valores.js';

/** One agreement: its balances, every movement of its money, and what its user may add. */

const OPERACOES: Readonly<Record<TipoDeLancamentoDoAcordo, string>> = {
  recebimento: 'Recebimento',
  repasse_cliente: 'Repasse ao cliente',
  retirada_escritorio: 'Retirada do escritório',
};
const BENEFICIARIOS: Readonly<Record<RepasseAcordo['beneficiario'], string>> = {
  advogado: 'Advogado',
  parceiro: 'Parceiro',
};

const valor = (centavos: number) => el('span', emMoeda(centavos), 'numero');

/** Shows it in place of the page, and answers when its user has come back there. */
export const abrirAcordo = ({ id, titulo, processoTitulo }: Acordo): Promise<void> =>
  abrirFicha({ nome: titulo, subtitulo: processoTitulo, voltar: 'Voltar ao financeiro' }, async (area, saida) => {
    // What is on screen, as JSON. The empty start equals no JSON text, so the first drawing takes
    // place.
    let mostrado = '';
    async function desenhar(): Promise<void> {
      const detalhe = await vestorin.operacionalDetalheAcordo(id);
      // Only a central server keeps what lawyers and partners got.
      const comRepasses = detalhe.acordo.totais.repasseEscritorio !== undefined;
      // `undefined` and an empty list mean different things from here on: the first leaves the
      // card of payouts out, the second shows it with “Nenhum ainda.”
      const { repasses } = comRepasses ? await vestorin.finRepasses(id) : { repasses: undefined };
      // What hasn't changed stays, and the focus with it.
      const lido = JSON.stringify([detalhe, repasses]);
      if (lido === mostrado) return;
      mostrado = lido;
      area.replaceChildren(...partes(detalhe, repasses, () => tentar(desenhar)));
    }
    await desenhar();
    acompanhar(saida, ['financeiro'], async () => {
      // Its lawsuit may have been restricted meanwhile.
      const { acordos } = await vestorin.operacionalAcordos();
      // The agreement is looked up in the list first: when it is gone from there, its details
      // aren't asked for and the record is closed.
      if (acordos.some((um) => um.id === id)) return desenhar();
      // Its user may have left during the reading; then there is nothing left to close.
      if (!saida.aborted) await tirarDaTela();
    });
  });

/**
 * The order here is the order on the page. An empty array adds nothing, so parts that don't apply
 * leave no gap.
 */
function partes(detalhe: DetalheAcordo, repasses: readonly RepasseAcordo[] | undefined, aoMudar: AoMudar) {
  const { acordo, revisoes } = detalhe;
  const { totais } = acordo;
  const saldos = kpis([
    { rotulo: 'Recebido', valor: emMoeda(totais.recebimento), dica: `A receber ${emMoeda(totais.pendenteReceber)}` },
    { rotulo: 'A repassar ao cliente', valor: emMoeda(totais.saldoCliente) },
    { rotulo: 'Honorários a retirar', valor: emMoeda(totais.saldoEscritorio) },
  ]);
  saldos.classList.add('tres');
  return [
    ...acoes(acordo, aoMudar),
    saldos,
    demonstrativo(acordo),
    movimentacoes(detalhe),
    ...(repasses ? [quadroDeRepasses(repasses)] : []),
    ...(gestor() && revisoes.length ? [historico(detalhe)] : []),
  ];
}

/**
 * Sets the office's share beside the client's, each followed by what has already been paid out of
 * it. A payout total of 0 is shown as a row; only `undefined` leaves the row out.
 */
function demonstrativo({ totais, ...acordo }: Acordo): HTMLElement {
  const quadro = card('De quem é o dinheiro');
  quadro.classList.add('demonstrativo');
  quadro.append(
    listaDeDados([
      ['Valor da causa', emMoeda(acordo.valorCausaOriginalCentavos)],
      ['Valor do acordo', emMoeda(acordo.valorAcordoCentavos)],
      ['Honorários', `${emPercentual(acordo.percentualBp)}%`],
      ['Honorários previstos', emMoeda(totais.previstoEscritorio)],
      ['Honorários sobre o recebido', emMoeda(totais.parteEscritorio)],
      ['Já retirado pelo escritório', emMoeda(totais.retirada_escritorio)],
      ['Parte do cliente', emMoeda(totais.parteCliente)],
      ['Já repassado ao cliente', emMoeda(totais.repasse_cliente)],
      ...(totais.repasseEscritorio === undefined
        ? []
        : [['Já repassado a advogados e parceiros', emMoeda(totais.repasseEscritorio)] as const]),
    ]),
  );
  return quadro;
}

function movimentacoes({ lancamentos }: DetalheAcordo): HTMLElement {
  const quadro = card('Recebimentos e repasses');
  // A function, so that the table is built only when there is something to put in it.
  const tabela = () =>
    tab(['Data', 'Operação', 'Valor', 'Descrição'], lancamentos, (linha, lancamento) => {
      addTD(linha, el('span', momento(lancamento.em), 'numero'));
      addTD(linha, OPERACOES[lancamento.tipo]);
      addTD(linha, valor(lancamento.valorCentavos));
      addTD(linha, lancamento.descricao);
    });
  quadro.append(lancamentos.length ? tabela() : vazio('Nada recebido nem repassado ainda.'));
  return quadro;
}

function quadroDeRepasses(repasses: readonly RepasseAcordo[]): HTMLElement {
  const quadro = card('Repasses a advogados e parceiros');
  const tabela = () =>
    tab(['Data', 'Beneficiário', 'Valor', 'Descrição'], repasses, (linha, repasse) => {
      addTD(linha, el('span', momento(repasse.em), 'numero'));
      addTD(linha, `${BENEFICIARIOS[repasse.beneficiario]}: ${repasse.nome}`);
      addTD(linha, valor(repasse.valorCentavos));
      addTD(linha, repasse.descricao);
    });
  quadro.append(repasses.length ? tabela() : vazio('Nenhum ainda.'));
  return quadro;
}

function historico({ revisoes }: DetalheAcordo): HTMLElement {
  const quadro = card('Histórico de revisões');
  quadro.append(
    tab(['Data', 'Valor', 'Honorários', 'Justificativa'], revisoes, (linha, revisao) => {
      // Both sides of a revision are written out even when only one changed: with the percentage
      // untouched, the same figure stands at both ends of its arrow.
      const { valorAnterior, valorNovo, percentualAnteriorBp, percentualNovoBp } = revisao;
      addTD(linha, el('span', momento(revisao.em), 'numero'));
      addTD(linha, `${emMoeda(valorAnterior)} → ${emMoeda(valorNovo)}`);
      addTD(linha, `${emPercentual(percentualAnteriorBp)}% → ${emPercentual(percentualNovoBp)}%`);
      addTD(linha, revisao.justificativa);
    }),
  );
  return quadro;
}

/** What a collaborator may add, and what only a manager may. */
function acoes(acordo: Acordo, aoMudar: AoMudar): HTMLElement[] {
  if (!autorizacao('financeiro.editar')) return [];
  const barra = el('div', undefined, 'toolbar');
  barra.append(btn('+ Novo lançamento', () => registrar(acordo, aoMudar), 'primary'));
  if (gestor()) {
    // Zero paid out so far still gives the button; only a missing total takes it away.
    if (acordo.totais.repasseEscritorio !== undefined) {
      barra.append(btn('Registrar repasse', () => repassar(acordo, aoMudar), ''));
    }
    // `revisar` reads from the server before its form appears, so a failure there needs `tentar`;
    // the other two open at once from the agreement in hand.
    barra.append(btn('Revisar acordo', () => tentar(() => revisar(acordo.id, aoMudar)), ''));
  }
  return [barra];
}

/** One zero too many would stay for good, and the next real payment would be refused. */
const confirmarLancamento = (operacao: string, valorCentavos: number): Promise<boolean> =>
  confirmar(`${operacao}: ${emMoeda(valorCentavos)}. Depois de lançado, não há como desfazer.`, 'Lançar');

function registrar({ id }: Acordo, aoMudar: AoMudar): void {
  // Anybody but a manager is left with `recebimento` alone, offered without an empty choice. A
  // manager gets four entries: “Escolha” and the three operations.
  const operacoes = (Object.entries(OPERACOES) as [TipoDeLancamentoDoAcordo, string][]).filter(
    ([tipo]) => tipo === 'recebimento' || gestor(),
  );
  // What is booked here can't be taken back: a manager says himself which way the money went.
  const opcoes = () => (operacoes.length > 1 ? [['', 'Escolha'] as const, ...operacoes] : operacoes);
  const campos = [
    { chave: 'tipo', rotulo: 'Operação', opcoes, obrigatorio: true },
    { chave: 'valor', rotulo: 'Valor (R$)', tipo: 'moeda', obrigatorio: true },
    {
      chave: 'descricao',
      rotulo: 'Descrição',
      obrigatorio: true,
      limite: 320,
      colunas: 12,
    },
  ] as const;
  abrirFormulario('Novo lançamento do acordo', campos, 'Salvar', async (dados, _mudados, chave) => {
    const tipo = dados.tipo as TipoDeLancamentoDoAcordo;
    const valorCentavos = lerValor(dados.valor);
    // The question comes after `lerValor`, so it shows the amount as it was understood and not as
    // it was typed. A no returns `false`, and nothing is sent.
    if (!(await confirmarLancamento(OPERACOES[tipo], valorCentavos))) return false;
    await vestorin.operacionalLancarAcordo(
      id,
      {
        tipo,
        valorCentavos,
        descricao: dados.descricao,
      },
      chave,
    );
    // Handed over, not called: when to redraw is up to the form.
    return aoMudar;
  });
}

/**
 * The limit in the label is the office's balance as last drawn, which may be older than the one
 * the server holds.
 */
function repassar({ id, totais }: Acordo, aoMudar: AoMudar): void {
  const beneficiarios = () => [['', 'Escolha'] as const, ...Object.entries(BENEFICIARIOS)];
  const campos = [
    { chave: 'beneficiario', rotulo: 'Beneficiário', opcoes: beneficiarios, obrigatorio: true },
    { chave: 'valor', rotulo: `Valor (até ${emMoeda(totais.saldoEscritorio)})`, tipo: 'moeda', obrigatorio: true },
    { chave: 'nome', rotulo: 'Nome', obrigatorio: true, limite: 160, colunas: 12 },
    { chave: 'descricao', rotulo: 'Descrição', limite: 240, colunas: 12 },
  ] as const;
  abrirFormulario('Repasse a advogado ou parceiro', campos, 'Salvar', async (dados, _mudados, chave) => {
    const valorCentavos = lerValor(dados.valor);
    if (!(await confirmarLancamento(`Repasse a ${dados.nome}`, valorCentavos))) return false;
    await vestorin.finRepasse(
      id,
      {
        beneficiario: dados.beneficiario as RepasseAcordo['beneficiario'],
        nome: dados.nome,
        valorCentavos,
        descricao: dados.descricao,
      },
      chave,
    );
    return aoMudar;
  });
}

/** A colleague may have revised it since it was shown, and may do so while the form is open. */
async function revisar(id: string, aoMudar: AoMudar): Promise<void> {
  const campos = [
    { chave: 'valor', rotulo: 'Novo valor do acordo (R$)', tipo: 'moeda', obrigatorio: true },
    { chave: 'percentual', rotulo: 'Percentual do escritório (%)', obrigatorio: true },
    { chave: 'justificativa', rotulo: 'Justificativa', tipo: 'paragrafo', obrigatorio: true, limite: 600 },
  ] as const;
  // The keys match those of the form, and the values are text as displayed, since
  // `acompanharColegas` compares field by field as strings. `justificativa` isn't read, so it
  // can't be disputed.
  const guardado = acompanharColegas(campos, async () => {
    const { valorAcordoCentavos, percentualBp } = (await vestorin.operacionalDetalheAcordo(id)).acordo;
    return { valor: emMoeda(valorAcordoCentavos), percentual: emPercentual(percentualBp) };
  });
  // Asked again after the reading: a form must not open over a page its user has moved on to.
  const espera = aindaAqui();
  const atual = await guardado.abrir();
  if (!espera()) return;
  abrirFormulario(
    'Revisar acordo',
    campos,
    'Salvar',
    async (escritos, mudados) => {
      // Say it was opened at 30% and a colleague has saved 25% since. If only the amount was
      // edited here, 25 is kept. If 20 was typed, the first save is refused with the colleague's
      // figure shown, and saving again sends 20.
      const { valor = '', percentual = '', justificativa = '' } = await guardado.juntar(escritos, mudados);
      // `valor` is either typed text or, when it wasn't changed here, the output of `emMoeda`;
      // `lerValor` has to read both.
      await vestorin.operacionalRevisarAcordo(id, {
        valorAcordoCentavos: lerValor(valor),
        percentualBp: lerPercentual(percentual),
        justificativa,
      });
      aoMudar();
    },
    { ...atual, valor: parseReais(atual?.valor) },
  );
}
