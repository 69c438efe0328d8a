/*
 * Lists the settlement agreements with their balances, sums them up above the list and takes in
 * new ones. `criarAcordos` only builds the frame: no agreement is read until its caller runs
 * `atualizar`, which fills both the figures and the list from one answer. Coming back from an
 * agreement or adding one reports to `aoMudar`, and refreshing is left to whoever passed it.
 */
import type { Acordo } from '../../../shared/server/acordos.js';
import { btn, comDetalhe, el } from '../../base/elementos.js';
import { abrirFormulario } from '../../base/formulario.js';
import { kpis } from '../../base/kpis.js';
import { redesenhar } from '../../base/listas-em-uso.js';
import { ocupar, toast } from '../../base/mensagens.js';
import { aindaAqui } from '../../base/saida.js';
import { addTD, clicavel } from '../../base/tabela.js';
import { criarLista } from '../lista.js';
import { opcoesDeProcesso } from '../processos/opcoes-de-processo.js';
import { autorizacao } from '../sessao.js';
import { abrirAcordo } from './acordo.js';
import type { AoMudar } from './livro-caixa.js';
import { emMoeda, emPercentual, lerMoeda, lerPercentual, lerValor } from './valores.js';

/** The settlement agreements of the office's lawsuits: how much of each has come in, and whose it is. */

const EXPLICACAO = 'Registra os repasses; não transfere dinheiro.';

function indicadores(acordos: readonly Acordo[]): HTMLElement {
  // Adds up cents and formats once at the end, so no rounding creeps into the total.
  const soma = (saldo: 'recebimento' | 'pendenteReceber' | 'saldoCliente' | 'saldoEscritorio') =>
    emMoeda(acordos.reduce((total, { totais }) => total + totais[saldo], 0));
  return kpis([
    { rotulo: 'Acordos registrados', valor: acordos.length.toLocaleString('pt-BR') },
    { rotulo: 'Total recebido', valor: soma('recebimento') },
    { rotulo: 'A receber', valor: soma('pendenteReceber') },
    { rotulo: 'A repassar a clientes', valor: soma('saldoCliente') },
    { rotulo: 'Honorários a retirar', valor: soma('saldoEscritorio') },
  ]);
}

/**
 * Same order as the last four columns of the list: a change here without one there puts amounts
 * under the wrong heading.
 */
const SALDOS = ['recebimento', 'pendenteReceber', 'saldoCliente', 'saldoEscritorio'] as const;

/** The list and what brings it up to date. `aoMudar` hears of what is done here. */
export function criarAcordos(aoMudar: AoMudar) {
  // Names itself and `aoCriar` before either is set, which works because both are looked up at the
  // click.
  const novo = btn('+ Novo acordo', () => ocupar(novo, () => novoAcordo(aoCriar)), 'primary');
  // `aoMudar` is awaited first: `revelar` gets an id that the list can't have held before.
  const aoCriar = async (id: string) => {
    await aoMudar();
    revelar(id);
  };
  const numeros = el('div', undefined, 'area');
  const { quadro, mostrar, revelar } = criarLista<Acordo>({
    titulo: 'Acordos',
    pesquisar: 'Pesquisar acordo ou processo…',
    textosDe: ({ titulo, processoTitulo, valorAcordoCentavos }) => [
      titulo,
      processoTitulo,
      emMoeda(valorAcordoCentavos),
    ],
    colunas: ['Acordo', 'Valor', 'Recebido', 'A receber', 'Do cliente', 'Do escritório'],
    pintar(linha, acordo) {
      const { titulo, processoTitulo, valorAcordoCentavos, percentualBp, totais } = acordo;
      addTD(linha, comDetalhe(el('b', titulo), processoTitulo));
      addTD(linha, comDetalhe(emMoeda(valorAcordoCentavos), `${emPercentual(percentualBp)}% de honorários`));
      for (const saldo of SALDOS) addTD(linha, el('span', emMoeda(totais[saldo]), 'numero'));
      // `abrirAcordo` settles when its user comes back, so balances changed in the record are
      // reported then.
      clicavel(linha, () => abrirAcordo(acordo).then(() => aoMudar()));
    },
    nenhum: 'Nenhum acordo.',
    ferramentas: autorizacao('financeiro.editar') ? [novo] : [],
  });
  quadro.classList.add('valores');
  quadro.querySelector('header')!.after(el('p', EXPLICACAO, 'dica'), numeros);

  async function atualizar(): Promise<void> {
    const { acordos } = await vestorin.operacionalAcordos();
    // With no agreements the figures are left out, not shown as zeros.
    redesenhar(numeros, () => numeros.replaceChildren(...(acordos.length ? [indicadores(acordos)] : [])), acordos);
    mostrar(acordos);
  }
  return { quadro, atualizar };
}

async function novoAcordo(aoCriar: (id: string) => Promise<void>): Promise<void> {
  const espera = aindaAqui();
  const processos = await opcoesDeProcesso();
  if (!espera()) return;
  // Without a lawsuit the required first field would have nothing to choose, so the form isn't
  // opened.
  if (!processos.length) throw new Error('Cadastre primeiro o processo do acordo.');
  const opcoes = [['', 'Escolha o processo'], ...processos] as const;
  const campos = [
    { chave: 'processoId', rotulo: 'Processo', opcoes: () => opcoes, obrigatorio: true, colunas: 12 },
    { chave: 'titulo', rotulo: 'Título do acordo', limite: 160, colunas: 12 },
    { chave: 'causa', rotulo: 'Valor da causa (R$)', tipo: 'moeda', colunas: 4 },
    { chave: 'valor', rotulo: 'Valor do acordo (R$)', tipo: 'moeda', obrigatorio: true, colunas: 4 },
    { chave: 'percentual', rotulo: 'Honorários do escritório (%)', obrigatorio: true, colunas: 4 },
  ] as const;
  abrirFormulario('Novo acordo', campos, 'Salvar', async (dados, _mudados, chave) => {
    const { acordo } = await vestorin.operacionalCriarAcordo(
      {
        processoId: dados.processoId,
        titulo: dados.titulo,
        valorCausaOriginalCentavos: lerMoeda(dados.causa),
        valorAcordoCentavos: lerValor(dados.valor),
        percentualBp: lerPercentual(dados.percentual),
      },
      chave,
    );
    return () => {
      // Starts the refresh, shows the message without waiting for it and returns the promise, so
      // the caller can still wait for the new row or hear of a failure.
      const lidos = aoCriar(acordo.id);
      toast('Acordo salvo.');
      return lidos;
    };
  });
}
