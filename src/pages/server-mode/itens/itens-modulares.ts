import type { ItemModular } from '../../../shared/server/itens-modulares.js';
import { ordemDeTexto } from '../../../shared/texto.js';
import { btn, comDetalhe, el, selo } from '../../base/elementos.js';
import { fmtDate, momento, plural } from '../../base/formatos.js';
import { tentar } from '../../base/mensagens.js';
import type { Desenho } from '../../base/moldura.js';
import { type Acao, acts, addTD, clicavel } from '../../base/tabela.js';
import { umaPorVez } from '../../base/uma-por-vez.js';
import { acompanhar } from '../atividades.js';
import { renderAuditoria } from '../auditoria.js';
import { criarLista } from '../lista.js';
import { camposDe, type ModuloNaTela, moduloNaTela, situacaoDe, tituloDe } from './campos-dos-itens.js';
import { lerMomento } from './datas-dos-itens.js';
import { abrirDetalhes, podeEditar } from './detalhes-do-item.js';
import { formModulo } from './formulario-do-item.js';
import { lerModulo } from './ler-modulo.js';

/** Lists of the items that an office shares: one module draws them all, each from its row. */

/** What the form of a kind calls whoever answers for an item; some kinds don't ask. */
const rotuloDoResponsavel = (tipo: ModuloNaTela): string | undefined =>
  moduloNaTela(tipo).campos.find(({ chave }) => chave === 'responsavel')?.rotulo;

/** Draws the list of a kind at the end of the page's area, and keeps up with what colleagues change in it. */
export async function registrosAdicionais(area: HTMLElement, saida: AbortSignal, tipo: ModuloNaTela): Promise<void> {
  const { lista: titulo, titulos, data } = moduloNaTela(tipo);
  const editar = podeEditar(tipo);
  const ler = lerModulo(tipo);
  const maisAntigos = el('p', undefined, 'dica');
  let inteiro = false;
  const atualizar = umaPorVez(async () => {
    const { registros, omitidos } = await ler(inteiro);
    const quando = ({ dados }: ItemModular) => (data ? lerMomento(dados[data]) : '');
    lista.mostrar(data ? registros.toSorted((a, b) => ordemDeTexto(quando(b), quando(a))) : registros);
    maisAntigos.hidden = !omitidos;
    maisAntigos.textContent = `Há mais ${plural(omitidos, 'concluído', 'concluídos')}: pesquise para vê-los.`;
  });
  function lerAntigos(): unknown {
    if (maisAntigos.hidden) return;
    inteiro = true;
    return tentar(atualizar);
  }
  const aoCriar = (id: string): Promise<void> => atualizar().then(() => lista.revelar(id));
  const lista = criarLista<ItemModular>({
    titulo,
    pesquisar: 'Pesquisar…',
    textosDe: (item) => [
      tituloDe(item),
      item.descricao,
      situacaoDe(tipo, item),
      ...camposDe(tipo, item).map(([, valor]) => valor),
    ],
    colunas: ['Título', 'Situação', data ? 'Data' : (rotuloDoResponsavel(tipo) ?? 'Última alteração'), 'Ações'],
    pintar: (linha, item) => pintar(tipo, linha, item, editar, atualizar),
    nenhum: 'Nada aqui ainda.',
    ferramentas: editar
      ? [btn(`+ ${titulos.novo}`, () => tentar(() => formModulo(tipo, { aoSalvar: aoCriar })), 'primary')]
      : [],
    aoPesquisar: lerAntigos,
  });
  // Whatever happens while they are read is read after that.
  acompanhar(saida, [tipo], atualizar);
  await atualizar();
  lista.quadro.append(maisAntigos);
  area.append(lista.quadro);
}

function pintar(
  tipo: ModuloNaTela,
  linha: HTMLTableRowElement,
  item: ItemModular,
  editar: boolean,
  ler: () => Promise<void>,
): void {
  addTD(linha, comDetalhe(el('b', tituloDe(item)), resumo(tipo, item)));
  addTD(linha, selo(situacaoDe(tipo, item)));
  const { data } = moduloNaTela(tipo);
  const { responsavel = '' } = item.dados;
  const alterado = momento(item.atualizadoEm);
  if (data) addTD(linha, comDetalhe(fmtDate(lerMomento(item.dados[data]) || item.dados[data]), responsavel));
  else addTD(linha, rotuloDoResponsavel(tipo) ? comDetalhe(responsavel, alterado) : comDetalhe(alterado, responsavel));
  const detalhes = () => abrirDetalhes(tipo, item).then(() => ler());
  const acoes: Acao[] = [['Detalhes', detalhes]];
  if (editar && !item.origem) {
    acoes.push(['Editar', () => tentar(() => formModulo(tipo, { id: item.id, aoSalvar: ler }))]);
  }
  acts(linha, acoes);
  clicavel(linha, detalhes);
}

/** The short fields under the title: an item without them would say little. */
function resumo(tipo: ModuloNaTela, item: ItemModular): string {
  const { data, campos } = moduloNaTela(tipo);
  const jaDitos = [rotuloDoResponsavel(tipo), campos.find(({ chave }) => chave === data)?.rotulo];
  const curtos = camposDe(tipo, item).filter(([rotulo, valor]) => !jaDitos.includes(rotulo) && valor.length <= 60);
  const partes = curtos.slice(0, 3).map(([rotulo, valor]) => `${rotulo}: ${valor}`);
  return [...(item.origem ? ['Copiado de um computador'] : []), ...partes].join(' · ');
}

/** The page of a kind of items; managers find the office's audit below its settings. */
export const renderItens =
  (tipo: ModuloNaTela): Desenho =>
  async (area, saida) => {
    await registrosAdicionais(area, saida, tipo);
    if (tipo === 'configuracoes') await renderAuditoria(area);
  };
