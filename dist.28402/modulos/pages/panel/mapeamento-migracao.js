/*
 * Builds a collapsible form in which the user ties columns of the source file to process fields by
 * hand. It returns an array of nodes, empty when no columns were found, so the caller can spread
 * the result without a check. Choices stay in the selects until the button passes them to
 * `aplicar`.
 */
import { btn, el, selectOptions } from '../base/elementos.js';

const CAMPOS = [
  ['cliente', 'Cliente'],
  ['numero', 'Número CNJ'],
  ['area', 'Área jurídica'],
  ['responsavel', 'Advogado responsável'],
  ['cpfCnpj', 'CPF/CNPJ do cliente'],
  ['status', 'Situação'],
  ['abertura', 'Data de abertura'],
  ['observacoes', 'Observações'],
];
function mapearColunas({ colunasOrigem, mapeamento }, aplicar) {
  if (!colunasOrigem.length) return [];
  const grade = el('div', void 0, 'campos');
  const escolhas = CAMPOS.map(([campo, rotulo]) => {
    const escolha = el('select');
    escolha.setAttribute('aria-label', `Coluna para ${rotulo}`);
    const colunas = colunasOrigem.map((coluna) => [coluna, coluna]);
    selectOptions(escolha, [['', 'Detectar automaticamente'], ...colunas], mapeamento[campo]);
    const grupo = el('label', rotulo);
    grupo.append(escolha);
    grade.append(grupo);
    return [campo, escolha];
  });
  // Read at click time, so the latest choices count. Fields left on automatic detection have an
  // empty value and are dropped: choosing only "Nome" for cliente gives { cliente: 'Nome' }.
  const escolhidas = () =>
    Object.fromEntries(escolhas.map(([campo, { value }]) => [campo, value]).filter(([, coluna]) => coluna));
  const secao = el('details');
  secao.append(
    el('summary', 'Mapear colunas do arquivo para campos do Vestorin'),
    el(
      'p',
      'Se o sistema exportador utiliza nomes diferentes, associe manualmente as colunas. Os ajustes individuais de linhas serão descartados quando o mapeamento mudar.',
    ),
    grade,
    btn('Aplicar mapeamento e reanalisar', () => aplicar(escolhidas()), ''),
  );
  return [secao];
}

export { mapearColunas };
