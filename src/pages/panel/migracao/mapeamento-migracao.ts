import type { AnaliseMigracao, CampoMigracao, PorCampo } from '../../../shared/store/migracao.js';
import { btn, el, selectOptions } from '../../base/elementos.js';
import { estado } from '../estado.js';

const CAMPOS: readonly (readonly [campo: CampoMigracao, rotulo: string])[] = [
  ['cliente', 'Cliente'],
  ['numero', 'Número CNJ'],
  ['area', 'Área jurídica'],
  ['responsavel', 'Advogado responsável'],
  ['cpfCnpj', 'CPF ou CNPJ do cliente'],
  ['status', 'Situação'],
  ['abertura', 'Data de abertura'],
  ['observacoes', 'Observações'],
];

/** A few names are read, forty are not. */
const NOMES = 12;

function deFora(oQue: string, todos: readonly string[]): string {
  if (!todos.length) return '';
  const outros = todos.length - NOMES;
  const nomes = todos.slice(0, NOMES).join(', ');
  return `Ficam de fora da importação as ${oQue}: ${nomes}${outros > 0 ? ` e mais ${outros}` : ''}.`;
}

/** Names the columns that the import leaves out; nothing when it takes all of them. */
export const colunasDeFora = ({ colunasSemCampo }: AnaliseMigracao): string => deFora('colunas', colunasSemCampo);

/** The same for the sheets of a workbook. */
export const abasDeFora = (analise: AnaliseMigracao): string => deFora('abas', analise.abasDeFora);

/** Nobody types hundreds of lines for want of a column: the cure is in the spreadsheet, or in the choice below. */
function oQueFalta({ ausentes }: AnaliseMigracao): string[] {
  const nomes = CAMPOS.filter(([campo]) => campo !== 'cpfCnpj' && ausentes.includes(campo)).map(([, rotulo]) => rotulo);
  return [
    nomes.length &&
      `Falta no arquivo: ${nomes.join(', ')}. Se a coluna está lá com outro nome, escolha-a abaixo; se não está, acrescente-a na planilha e escolha o arquivo de novo.`,
    ausentes.includes('responsavel') &&
      !estado.dados.config.nomePerfil &&
      'Se você é o único advogado do escritório, a coluna Advogado responsável não é necessária: escreva o seu nome em Configurações e backup e volte aqui.',
    ausentes.includes('cpfCnpj') &&
      'O arquivo tem CPF ou CNPJ em mais de uma coluna. Escolha abaixo qual delas é a do cliente.',
  ].filter((texto) => typeof texto === 'string');
}

/** Says which column of the file fills which field, for names that the analysis doesn't know. */
export function mapearColunas(analise: AnaliseMigracao, aplicar: (mapeamento: PorCampo) => unknown): HTMLElement[] {
  const { colunasOrigem, mapeamento } = analise;
  if (!colunasOrigem.length) return [];
  const grade = el('div', undefined, 'campos');
  const escolhas = CAMPOS.map(([campo, rotulo]) => {
    const escolha = el('select');
    escolha.setAttribute('aria-label', `Coluna para ${rotulo}`);
    const colunas = colunasOrigem.map((coluna) => [coluna, coluna] as const);
    selectOptions(escolha, [['', 'Encontrar sozinho'], ...colunas], mapeamento[campo]);
    const grupo = el('label', rotulo);
    grupo.append(escolha);
    grade.append(grupo);
    return [campo, escolha] as const;
  });
  const escolhidas = (): PorCampo =>
    Object.fromEntries(escolhas.map(([campo, { value }]) => [campo, value]).filter(([, coluna]) => coluna));

  const secao = el('details');
  secao.append(
    el('summary', 'Escolher as colunas do arquivo'),
    el('p', 'Diga em que coluna está cada campo. O que já foi corrigido nas linhas se perde.'),
    grade,
    btn('Analisar com estas colunas', () => aplicar(escolhidas()), ''),
  );
  const avisos = [...oQueFalta(analise), colunasDeFora(analise)].filter(Boolean);
  return [...avisos.map((texto) => el('p', texto, 'faixa')), secao];
}
