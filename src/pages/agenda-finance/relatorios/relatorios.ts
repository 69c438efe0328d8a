/*
 * Draws the reports page: a bar of filters above a result that is rebuilt whenever one of them
 * changes. The choices live in the shared estado, so they outlast the page; each handler writes
 * its choice there and calls mostrar, which has dadosRelatorio compute the table anew. Preview and
 * export buttons share that one table, so a file holds the rows that were on display, beyond the
 * preview's limit too.
 */
import { escreverCelula, MAXIMO_DE_LINHAS, type TabelaRelatorio } from '../../../shared/agenda-finance/relatorios.js';
import { nomeDoPeriodo } from '../../../shared/escrita.js';
import { card, el, escolha } from '../../base/elementos.js';
import { toast } from '../../base/mensagens.js';
import { addTD, tab } from '../../base/tabela.js';
import { procNome } from '../../panel/consultas.js';
import { estado, periodoDaPagina } from '../../panel/estado.js';
import { metrics } from '../../panel/indicadores.js';
import { semRegistros } from '../../panel/lista.js';
import { botaoExportar } from './exportacao.js';
import { dadosRelatorio, RELATORIOS, type TipoDeRelatorio } from './tabelas-relatorio.js';

/** How many rows the page shows; the files have all of them. */
const PREVIA = 100;

function criarPrevia(cabecalhos: TabelaRelatorio['cabecalhos'], linhas: TabelaRelatorio['linhas']): HTMLElement {
  const tabela = tab(cabecalhos, linhas, (linha, celulas) => {
    for (const celula of celulas) {
      // The pattern looks at the written text, in whatever column it stands:
      // 0001234-56.2020.8.26.0001 matches, an internal number such as 000001 doesn't.
      const texto = escreverCelula(celula);
      // A lawsuit's number is one word.
      addTD(linha, /^\d{7}-[\d.]+$/.test(texto) ? el('span', texto, 'numero com-traco') : texto);
    }
  });
  tabela.classList.add('previa-relatorio');
  // Eight columns don't fit everywhere: the keyboard has to be able to move them.
  tabela.tabIndex = 0;
  // An element that takes the focus needs a role and a name for screen readers to announce.
  tabela.role = 'region';
  tabela.ariaLabel = 'Prévia do relatório';
  return tabela;
}

/** Tables over the whole office, to be looked at and taken along. */
export async function renderRelatorios(area: HTMLElement): Promise<void> {
  const quadro = card('Relatório');
  const resultado = el('div', undefined, 'area');
  area.append(quadro, resultado);
  // The hours are fetched once per rendering; changing a filter works on the same ones without
  // asking again.
  const fonte = { dados: estado.dados, tempos: await vestorin.listarTempos(), nomeDoProcesso: procNome };

  function mostrar(): void {
    const periodo = periodoDaPagina();
    const { filtroDepartamentoRelatorio: departamento } = estado;
    const tabela = dadosRelatorio(estado.tipoRelatorio as TipoDeRelatorio, fonte, {
      periodo,
      departamento,
      colaborador: estado.filtroColaboradorRelatorio,
    });
    const { titulo, cabecalhos, linhas } = tabela;
    const aoSalvar = () => toast('Relatório salvo.');
    const previa = card(
      titulo,
      botaoExportar('Salvar em Excel', 'xlsx', () => tabela, aoSalvar),
      botaoExportar('Salvar em PDF', 'pdf', () => tabela, aoSalvar),
    );
    // With 250 rows the page shows 100 and says that the file will have 250. Above
    // MAXIMO_DE_LINHAS it asks for a shorter period instead.
    if (linhas.length > PREVIA) {
      const [total, maximo] = [linhas.length, MAXIMO_DE_LINHAS].map((quantas) => quantas.toLocaleString('pt-BR'));
      const arquivo =
        linhas.length > MAXIMO_DE_LINHAS
          ? `São ${total} linhas, e um arquivo leva até ${maximo}: escolha um período menor.`
          : `O arquivo terá ${total}.`;
      previa.append(el('p', `As primeiras ${PREVIA} linhas. ${arquivo}`, 'dica'));
    }
    // Either bound makes it a period, so an empty report blames the dates only when some were
    // chosen.
    const nada = periodo.inicio || periodo.fim ? 'Nada neste período.' : 'Nenhum registro.';
    previa.append(linhas.length ? criarPrevia(cabecalhos, linhas.slice(0, PREVIA)) : semRegistros(nada));
    resultado.replaceChildren(
      metrics([
        ['Linhas', linhas.length],
        ['Período', nomeDoPeriodo(periodo)],
      ]),
      previa,
    );
  }

  // Builds one choice and also corrects the state behind it, which is why both calls have to come
  // before the first mostrar.
  function filtro(
    nome: string,
    lista: 'departamentos' | 'colaboradores',
    campo: 'filtroDepartamentoRelatorio' | 'filtroColaboradorRelatorio',
  ): HTMLElement {
    const opcoes = estado.dados[lista].map(({ id, nome }) => [id, nome] as const);
    // Whoever was chosen last may be gone, and nothing would be left in any report.
    if (!opcoes.some(([id]) => id === estado[campo])) estado[campo] = '';
    return escolha(nome, [['', `Todos os ${lista}`], ...opcoes], estado[campo], (id) => {
      estado[campo] = id;
      mostrar();
    });
  }
  const barra = el('div', undefined, 'toolbar');
  barra.append(
    escolha(
      'Tipo de relatório',
      Object.entries(RELATORIOS).map(([chave, relatorio]) => [chave, relatorio.escolha]),
      estado.tipoRelatorio,
      (escolhido) => {
        estado.tipoRelatorio = escolhido;
        mostrar();
      },
    ),
    filtro('Departamento', 'departamentos', 'filtroDepartamentoRelatorio'),
    filtro('Colaborador', 'colaboradores', 'filtroColaboradorRelatorio'),
  );
  quadro.append(barra);
  // Last, once the filters have cleared choices that no longer exist.
  mostrar();
}
