import { type ItemModular, MODULOS } from '../../../shared/server/itens-modulares.js';
import { btn, card, comDetalhe, el, listaDeDados, selo } from '../../base/elementos.js';
import { momento } from '../../base/formatos.js';
import { tentar } from '../../base/mensagens.js';
import type { Desenho } from '../../base/moldura.js';
import { type Acao, acts, addTD, clicavel } from '../../base/tabela.js';
import { acompanhar } from '../atividades.js';
import { renderAuditoria } from '../auditoria.js';
import { lerAutoria } from '../autoria.js';
import { criarLista } from '../lista.js';
import { abrirFicha, emHomologacao } from '../navegacao.js';
import { autorizacao, gestor } from '../sessao.js';
import { camposDe, type ModuloNaTela, moduloNaTela, tituloDe } from './campos-dos-itens.js';
import { formModulo } from './formulario-do-item.js';

/** Lists of the items that an office shares: one module draws them all, each from its row. */

const SO_CADASTRO =
  'Nesta etapa estão disponíveis o cadastro e o histórico compartilhados. A operação especializada do módulo legado ainda está pendente de migração.';

function podeEditar(tipo: ModuloNaTela): boolean {
  if (moduloNaTela(tipo).soCopias) return false;
  const classe = MODULOS[tipo];
  return classe === 'gestor' ? gestor() : autorizacao(`${classe}.editar`);
}

/** Draws the list of a kind at the end of the page's area, and keeps up with what colleagues change in it. */
export async function registrosAdicionais(area: HTMLElement, saida: AbortSignal, tipo: ModuloNaTela): Promise<void> {
  const { lista: titulo, titulos, soCadastro } = moduloNaTela(tipo);
  const editar = podeEditar(tipo);
  const ler = async (): Promise<void> => lista.mostrar((await vestorin.operacionalListarModulo(tipo)).registros);
  const lista = criarLista<ItemModular>({
    titulo,
    pesquisar: 'Pesquisar...',
    textosDe: ({ titulo, descricao, situacao, dados }) => [titulo, descricao, situacao, ...Object.values(dados)],
    colunas: ['Título', 'Situação', 'Responsável / atualização', 'Ações'],
    pintar: (linha, item) => pintar(tipo, linha, item, editar, ler),
    nenhum: 'Ainda não há registros deste módulo neste escritório.',
    ferramentas: editar ? [btn(`+ ${titulos.novo}`, () => tentar(() => formModulo(tipo, ler)), 'primary')] : [],
  });
  if (soCadastro && (await emHomologacao)) lista.quadro.querySelector('header')!.after(el('p', SO_CADASTRO, 'dica'));
  await ler();
  area.append(lista.quadro);
  acompanhar(saida, [tipo], ler);
}

function pintar(
  tipo: ModuloNaTela,
  linha: HTMLTableRowElement,
  item: ItemModular,
  editar: boolean,
  ler: () => Promise<void>,
): void {
  addTD(linha, comDetalhe(el('b', tituloDe(item)), resumo(tipo, item)));
  addTD(linha, selo(item.situacao || 'ativo'));
  const quando = momento(item.atualizadoEm);
  addTD(linha, item.dados.responsavel ? comDetalhe(item.dados.responsavel, quando) : quando);
  const detalhes = () => abrirDetalhes(tipo, item);
  const acoes: Acao[] = [['Detalhes', detalhes]];
  if (editar && !item.origem) acoes.push(['Editar', () => tentar(() => formModulo(tipo, ler, item.id))]);
  acts(linha, acoes);
  clicavel(linha, detalhes);
}

/** The short fields under the title: a deadline without its date would say little. */
function resumo(tipo: ModuloNaTela, item: ItemModular): string {
  const curtos = camposDe(tipo, item).filter(([rotulo, valor]) => rotulo !== 'Responsável' && valor.length <= 60);
  const partes = curtos.slice(0, 3).map(([rotulo, valor]) => `${rotulo}: ${valor}`);
  return [...(item.origem ? ['Cópia para conferência'] : []), ...partes].join(' · ');
}

const abrirDetalhes = (tipo: ModuloNaTela, item: ItemModular): Promise<void> =>
  abrirFicha({ nome: tituloDe(item), subtitulo: moduloNaTela(tipo).lista, voltar: 'Voltar' }, async (area) => {
    const lido = vestorin.operacionalDetalharModulo(tipo, item.id);
    const [{ registro }, autoria] = await Promise.all([lido, lerAutoria()]);
    const { descricao, situacao, criadoEm, criadoPor, atualizadoEm, atualizadoPor } = registro;
    const campos = [['Descrição', descricao] as const, ...camposDe(tipo, registro)].filter(([, valor]) => valor);
    const longo = ([, valor]: readonly [string, string]) => valor.length > 60 || valor.includes('\n');
    const quadro = card('Detalhes');
    quadro.append(
      listaDeDados([
        ['Situação', selo(situacao || 'ativo')],
        ...campos.filter((campo) => !longo(campo)),
        ['Cadastro', autoria(criadoEm, criadoPor)],
        ['Última alteração', autoria(atualizadoEm, atualizadoPor)],
      ]),
    );
    for (const [rotulo, texto] of campos.filter(longo)) quadro.append(el('h3', rotulo), el('p', texto, 'texto-livre'));
    area.append(quadro);
  });

/** The page of a kind of items; managers find the office's audit below its settings. */
export const renderItens =
  (tipo: ModuloNaTela): Desenho =>
  async (area, saida) => {
    await registrosAdicionais(area, saida, tipo);
    if (tipo === 'configuracoes') await renderAuditoria(area);
  };
