/*
 * Shows what a migration package would bring in besides the processes, and the errors that hold it
 * back. Both exported functions take the analysis and return an array with one card, or an empty
 * one when there is nothing to show. The counts come from contagemPacote, while the expandable
 * list comes from the optional detalhesPacote.
 */
import { card, el } from '../base/elementos.js';
import { money } from '../base/formatos.js';
import { metrics } from './indicadores.js';

const NOMES = [
  ['tarefas', 'Tarefas'],
  ['financeiros', 'Lançamentos'],
  ['documentos', 'Documentos'],
  ['anexos', 'Anexos'],
  ['historicos', 'Históricos'],
];
/**
 * Compares with undefined rather than testing truthiness, so a value of zero is still printed as
 * money.
 */
function descrever({ processo, descricao, valor }) {
  const texto = `${processo} — ${descricao}`;
  return valor === void 0 ? texto : `${texto} · ${money(valor)}`;
}
function conferirRelacoes(detalhes) {
  const secao = el('details');
  secao.append(el('summary', 'Conferir relações e valores associados antes de aprovar'));
  for (const [lista, itens] of Object.entries(detalhes)) {
    const linhas = el('ul', void 0, 'linhas');
    linhas.append(...itens.map((item) => el('li', descrever(item))));
    secao.append(el('h3', `${lista}: ${itens.length} exibidos`), linhas);
  }
  return secao;
}
function itensDoPacote({ contagemPacote, detalhesPacote }) {
  // A package whose counts are all zero gets no card, even if details are present.
  if (!Object.values(contagemPacote).some(Boolean)) return [];
  const quadro = card('Itens associados no pacote de migração (prévia, ainda não importados)');
  quadro.append(
    el(
      'p',
      'Vínculos por número CNJ confirmado e referências explícitas; o documento e o anexo só serão incluídos se todos os registros passarem pela conferência.',
    ),
    metrics(NOMES.map(([lista, nome]) => [nome, contagemPacote[lista] ?? 0])),
  );
  if (detalhesPacote) quadro.append(conferirRelacoes(detalhesPacote));
  return [quadro];
}
function pendenciasDoPacote({ errosPacote }) {
  if (!errosPacote.length) return [];
  const quadro = card('Pendências do pacote — corrija o arquivo de origem e reanalise');
  const lista = el('ul', void 0, 'linhas aviso');
  // Only the first 100 errors are listed, which bounds the size of the page; with 250 errors, 150
  // are not displayed.
  lista.append(...errosPacote.slice(0, 100).map((erro) => el('li', `• ${erro}`)));
  quadro.append(
    el(
      'p',
      'Nenhum registro do pacote será importado enquanto houver vínculo ausente, formato inválido ou hash divergente. Essas correções devem ser feitas no manifesto de origem.',
      'faixa',
    ),
    lista,
  );
  return [quadro];
}

export { itensDoPacote, pendenciasDoPacote };
