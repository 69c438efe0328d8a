/*
 * Builds the cards of a migration package: what it brings besides the lawsuits, and the errors
 * that keep it out. Both exported builders take the same analysis and return one card or an empty
 * list, so their results can be spread without a test. The counts alone decide whether the first
 * card appears; the details merely add a foldable list beneath them.
 */
import type { AnaliseMigracao, DetalhePacote, ListaPacote } from '../../../shared/store/migracao.js';
import { card, el } from '../../base/elementos.js';
import { money, plural } from '../../base/formatos.js';
import { metrics } from '../indicadores.js';

/**
 * Its order is that of the indicators and of the sections. A list left out here would still make
 * the card appear, but be shown nowhere in it.
 */
const NOMES: readonly (readonly [lista: ListaPacote, nome: string])[] = [
  ['tarefas', 'Tarefas'],
  ['financeiros', 'Lançamentos'],
  ['documentos', 'Documentos'],
  ['anexos', 'Anexos'],
  ['historicos', 'Históricos'],
];

function descrever({ processo, descricao, valor }: DetalhePacote): string {
  const texto = `${processo} — ${descricao}`;
  // Compared with undefined, so that an amount of zero is still written.
  return valor === undefined ? texto : `${texto} · ${money(valor)}`;
}

function conferirRelacoes(detalhes: NonNullable<AnaliseMigracao['detalhesPacote']>): HTMLElement {
  const secao = el('details');
  secao.append(el('summary', 'Conferir um por um'));
  for (const [lista, nome] of NOMES) {
    const itens = detalhes[lista];
    const linhas = el('ul', undefined, 'linhas');
    linhas.append(...itens.map((item) => el('li', descrever(item))));
    // Counts the rows at hand; the package's totals stand in the indicators.
    secao.append(el('h3', `${nome}: ${plural(itens.length, 'exibido', 'exibidos')}`), linhas);
  }
  return secao;
}

/** What a migration package brings along with the lawsuits. */
export function itensDoPacote({ contagemPacote, detalhesPacote }: AnaliseMigracao): HTMLElement[] {
  if (!Object.values(contagemPacote).some(Boolean)) return [];
  const quadro = card('Também vêm com o pacote');
  quadro.append(metrics(NOMES.map(([lista, nome]) => [nome, contagemPacote[lista] ?? 0])));
  if (detalhesPacote) quadro.append(conferirRelacoes(detalhesPacote));
  return [quadro];
}

/** What is wrong within a package can only be mended where it was made. */
export function pendenciasDoPacote({ errosPacote }: AnaliseMigracao): HTMLElement[] {
  if (!errosPacote.length) return [];
  const quadro = card('Este pacote não pode ser importado');
  const lista = el('ul', undefined, 'linhas aviso');
  // Of 250 errors the first 100 are drawn.
  lista.append(...errosPacote.slice(0, 100).map((erro) => el('li', `• ${erro}`)));
  quadro.append(el('p', 'Corrija o que segue onde o pacote foi feito e escolha o arquivo de novo.', 'faixa'), lista);
  return [quadro];
}
