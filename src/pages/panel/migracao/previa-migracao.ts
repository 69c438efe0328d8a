import type { AnaliseMigracao } from '../../../shared/store/migracao.js';
import { $, card, el } from '../../base/elementos.js';
import { fmtDocumento, plural } from '../../base/formatos.js';
import { addTD, tab } from '../../base/tabela.js';
import { metrics } from '../indicadores.js';

/** Where a column is missing, its choice is what has to be corrected. */
const irAsColunas = () => $('conteudo')?.querySelector('summary')?.focus();

/** Which file was read, and what became of its lines. */
export function resumirArquivo(analise: AnaliseMigracao): HTMLElement[] {
  const { arquivo, fonte, anexosPendentes, ignoradosManual, total, contagem, ausentes } = analise;
  const leitura = [
    fonte,
    anexosPendentes.length && `${plural(anexosPendentes.length, 'outro arquivo', 'outros arquivos')} no ZIP`,
    ignoradosManual && plural(ignoradosManual, 'linha descartada', 'linhas descartadas'),
  ];
  const indicadores = [
    ['Linhas lidas', total],
    ['Processos novos', contagem.importar],
    ['Repetidos', contagem.duplicados],
    ['A corrigir', contagem.pendencias],
  ] as const;
  const cabecalho = el('header');
  cabecalho.append(el('h2', `Arquivo: ${arquivo}`), el('p', leitura.filter(Boolean).join(' · '), 'dica'));
  return [cabecalho, metrics(indicadores, ausentes.length ? { 'A corrigir': irAsColunas } : {})];
}

/** The lines of lawsuits that are there already. One of them may name a second client, whom nothing else would tell. */
export function linhasRepetidas({ ignorar, contagem }: AnaliseMigracao): HTMLElement[] {
  if (!ignorar.length) return [];
  const quadro = card('Ficam de fora, por repetirem um processo');
  const lista = el('ul', undefined, 'linhas');
  lista.append(...ignorar.map(({ linha, motivo }) => el('li', `Linha ${linha} — ${motivo}.`)));
  const outras = contagem.duplicados - ignorar.length;
  if (outras > 0) lista.append(el('li', `E mais ${plural(outras, 'linha', 'linhas')}.`));
  quadro.append(
    el(
      'p',
      'Cada processo tem um só cliente. Se uma destas linhas traz outro, cadastre-o em Clientes depois da importação e anote o nome dele nas observações do processo.',
      'dica',
    ),
    lista,
  );
  return [quadro];
}

const COM_OUTRA_PARTE = /\s(?:x|×|vs\.?|versus)\s/i;

/** A list may have one column for both parties. Taken for the client, it would stand so in every paper. */
export function clienteComOutraParte({ novos, pendenciasParaRevisao }: AnaliseMigracao): string {
  // Whoever has to go back to his spreadsheet for a column goes once.
  const linhas = [...novos, ...pendenciasParaRevisao.map(({ valores }) => valores)];
  const clientes = linhas.flatMap(({ cliente }) => cliente || []);
  const juntos = clientes.filter((cliente) => COM_OUTRA_PARTE.test(cliente));
  if (juntos.length * 2 <= clientes.length) return '';
  return `O cliente vem com a parte contrária, como em “${juntos[0]}”: separe os dois em duas colunas na planilha e escolha o arquivo de novo.`;
}

const REUNIDOS_EM_VISTA = 100;

/** Namesakes without a document may be two people, which only the office knows. */
export function clientesReunidos({ reunidos }: AnaliseMigracao): HTMLElement[] {
  if (!reunidos.length) return [];
  const quadro = card('Reunidos só pelo nome');
  const lista = el('ul', undefined, 'linhas');
  for (const { nome, processos, cadastrado } of reunidos.slice(0, REUNIDOS_EM_VISTA)) {
    const cliente = cadastrado ? 'um cliente já cadastrado' : 'um cliente';
    lista.append(el('li', `${nome}: ${plural(processos, 'processo', 'processos')}, ${cliente}: é a mesma pessoa?`));
  }
  const outros = reunidos.length - REUNIDOS_EM_VISTA;
  if (outros > 0) lista.append(el('li', `E mais ${plural(outros, 'cliente', 'clientes')}.`));
  quadro.append(
    el('p', 'Onde não for a mesma pessoa, ponha o CPF ou o CNPJ de cada uma no arquivo e analise-o de novo.', 'dica'),
    lista,
  );
  return [quadro];
}

/** The first of the lawsuits that the import would add. Whose document it is that a client gets, only the office can see. */
export function processosAptos({ novos }: AnaliseMigracao): HTMLElement[] {
  if (!novos.length) return [];
  const comDocumento = novos.some(({ cpfCnpj }) => cpfCnpj);
  const colunas = ['Cliente', ...(comDocumento ? ['CPF ou CNPJ'] : []), 'Número CNJ', 'Área', 'Responsável'];
  const tabela = tab(colunas, novos, (linha, processo) => {
    addTD(linha, el('b', processo.cliente));
    if (comDocumento) addTD(linha, fmtDocumento(processo.cpfCnpj)).className = 'numero';
    addTD(linha, processo.numero).className = 'numero';
    addTD(linha, processo.area);
    addTD(linha, processo.responsavel);
  });
  tabela.tabIndex = -1;
  const quadro = card('Processos prontos para importar');
  quadro.append(tabela);
  return [quadro];
}
