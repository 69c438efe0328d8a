/*
 * Builds the fees card of a lawsuit in two independent halves. The amounts are drawn by mostrar
 * from the shared estado, and nothing here calls it: the caller does, once the data is there and
 * after it changes. The contract is read by lerContrato straight away, and again after a file is
 * attached or the file dialog closes.
 */
import { hoje } from '../../shared/datas.js';
import type { ResumoRepositorio } from '../../shared/store/arquivos.js';
import { ePrevisao, totaisFinanceiros, vencido } from '../../shared/store/lancamentos.js';
import { abrirDialogo } from '../base/dialogo.js';
import { btn, card, comDetalhe, el, link } from '../base/elementos.js';
import { money } from '../base/formatos.js';
import { emPalavras, ocupar, tentar } from '../base/mensagens.js';
import { VestorinRepositorio } from '../base/repositorio-ui.js';
import { avisosDeFalta, falta } from '../panel/dados.js';
import { estado } from '../panel/estado.js';
import { fatos, valor } from './partes-da-pagina.js';

/** What a lawsuit has brought and still owes, and the contract that says so. */
export function criarCartaoDeHonorarios(id: string) {
  const abrir = link('Abrir', `painel.html?modulo=financeiro&processoId=${encodeURIComponent(id)}`);
  const quadro = card('Honorários', abrir);
  const valores = el('div');
  const contrato = el('div', undefined, 'area');
  quadro.append(valores, contrato);

  function mostrar(): void {
    // Without the financial records the sums would come out as zero, so the notices take the place
    // of the amounts.
    if (falta('financeiro')) {
      valores.replaceChildren(...avisosDeFalta(['financeiro']));
      return;
    }
    const lancamentos = estado.dados.financeiro.filter(({ processoId }) => processoId === id);
    const { recebido, pago, recPendente, pagPendente } = totaisFinanceiros(lancamentos);
    const receitas = lancamentos.filter(({ tipo }) => tipo === 'Receita');
    // An amount that isn't a number counts as 0; otherwise a single one would turn the whole sum
    // into NaN.
    const soma = (itens: typeof receitas) => itens.reduce((total, { valor }) => total + (Number(valor) || 0), 0);
    const atrasado = soma(receitas.filter((lancamento) => vencido(lancamento, hoje())));
    // A success fee that may never come isn't owed by anybody.
    const estimado = soma(receitas.filter(ePrevisao));
    const aReceber = comDetalhe(valor(recPendente), estimado ? `${money(estimado)} estimados` : '');
    if (atrasado) aReceber.append(el('small', `${money(atrasado)} vencido`, 'mau'));
    valores.replaceChildren(
      lancamentos.length
        ? fatos([
            ['Recebido', valor(recebido)],
            ['A receber', aReceber],
            ['Despesas pagas', pago && valor(pago)],
            ['A pagar', pagPendente && valor(pagPendente)],
          ])
        : el('p', 'Nenhum lançamento.', 'dica'),
    );
  }

  function gerenciar(): void {
    const arquivos = el('div', undefined, 'area');
    VestorinRepositorio.montar(arquivos, { escopo: 'honorarios', entidadeId: id, titulo: '' });
    abrirDialogo('Contrato de honorários', arquivos);
    // The dialog can be found only after abrirDialogo has put the element into it. Files may have
    // changed there, so closing it reads the contract again.
    arquivos.closest('dialog')!.addEventListener('close', lerContrato);
  }

  const arquivo = ({ id: arquivoId, nome }: ResumoRepositorio) =>
    btn(nome, () => tentar(() => vestorin.repositorioAbrir('honorarios', id, arquivoId)));

  async function lerContrato(): Promise<void> {
    // A failure becomes its message, so a string here means that the reading failed and an array
    // that it worked.
    const arquivos = await vestorin.repositorioListar('honorarios', id).catch(emPalavras);
    if (typeof arquivos === 'string') return contrato.replaceChildren(el('p', arquivos, 'faixa'));
    // The active file with the greatest criadoEm is taken as the current contract; inactive ones
    // never are.
    const [atual] = arquivos.filter(({ ativo }) => ativo).toSorted((a, b) => (a.criadoEm < b.criadoEm ? 1 : -1));
    const anexar = btn('Anexar', () =>
      ocupar(anexar, async () => {
        const meta = { categoria: 'Contrato de honorários' };
        // A cancelled choice changes nothing, so the list isn't read again.
        if (!('cancelado' in (await vestorin.repositorioAnexar('honorarios', id, meta)))) await lerContrato();
      }),
    );
    const linha = el('span', undefined, 'botoes');
    // Attaching is offered only while no file is active. If all are inactive, the button for the
    // whole list still leads to them.
    linha.append(...(atual ? [arquivo(atual)] : ['Nenhum arquivo.', anexar]));
    if (arquivos.length) linha.append(btn(`Ver todos (${arquivos.length})`, gerenciar));
    contrato.replaceChildren(fatos([['Contrato', linha, 'largo']]));
  }
  // The promise covers the first reading of the contract only, not the amounts.
  return { quadro, mostrar, pronto: lerContrato() };
}
