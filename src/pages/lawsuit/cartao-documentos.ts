/*
 * Builds the documents card of a lawsuit from two readings, the requests made to the client and
 * the drafts, and adds the client's own files when there are any. The inner atualizar reads both
 * lists anew and redraws everything that depends on them; it runs once at the start and is handed
 * to the request dialog and to each request's row, to be run after changes. The client's files are
 * read apart from this and only once.
 */
import { type MinutaListada, SITUACOES } from '../../shared/documents/minutas.js';
import type { SolicitacaoDocumento } from '../../shared/store/arquivos.js';
import type { Processo } from '../../shared/store/processos.js';
import { desenharColunas } from '../base/colunas.js';
import { btn, card, el, link, vazio } from '../base/elementos.js';
import { plural } from '../base/formatos.js';
import { emPalavras } from '../base/mensagens.js';
import { VestorinRepositorio } from '../base/repositorio-ui.js';
import { enderecoDaMinuta } from '../documents/enderecos.js';
import { linhaDeDocumento } from './partes-da-pagina.js';
import { linhaDoPedido, pedirDocumento } from './pedidos-de-documentos.js';

function linhaDaMinuta({ id, titulo, versao, status }: MinutaListada): HTMLLIElement {
  const abrir = btn('Abrir', () => location.assign(enderecoDaMinuta(id)));
  // A draft whose version is 0 or missing is shown as version 1.
  return linhaDeDocumento(id, titulo, `Minuta, versão ${versao || 1}`, el('span', SITUACOES[status], 'selo'), abrir);
}

/** What is still missing comes first. */
const naOrdem = (pedidos: readonly SolicitacaoDocumento[]) =>
  pedidos.toSorted((a, b) => Number(a.status === 'Recebido') - Number(b.status === 'Recebido'));

/** The papers of the client himself, which serve in each of his lawsuits. */
async function documentosDoCliente(clienteId: string): Promise<HTMLElement | undefined> {
  const arquivos = await vestorin.repositorioListar('cliente', clienteId);
  // One active file is enough for the box to appear, but the count in its heading takes in
  // inactive ones too: two active and one inactive give 3.
  if (!arquivos.some(({ ativo }) => ativo)) return undefined;
  const caixa = el('details');
  caixa.append(el('summary', `Documentos do cliente (${arquivos.length})`));
  // The file list is mounted at the first opening only; with once, closing and opening again
  // doesn't mount it a second time.
  caixa.addEventListener(
    'toggle',
    () =>
      VestorinRepositorio.montar(caixa, { escopo: 'cliente', entidadeId: clienteId, titulo: '', somenteLeitura: true }),
    { once: true },
  );
  return caixa;
}

/**
 * What a lawsuit needs on paper: what its client was asked for, what the office drafted, and what it has of him anyway.
 * With `limite` only the first so many are in sight, and a link leads to all of them.
 */
export function criarCartaoDeDocumentos({ id, area, clienteId }: Processo, limite = Number.POSITIVE_INFINITY) {
  const preparar = link('Preparar minuta', `painel.html?modulo=minutas&processoId=${encodeURIComponent(id)}`, '');
  // The arrow reads pedidos when pressed, not when the card is built, so the dialog gets the list
  // of the latest reading.
  const quadro = card(
    'Documentos',
    btn('+ Pedir documento', () => pedirDocumento(id, area, pedidos, atualizar), ''),
    preparar,
  );
  const recebidos = el('small', undefined, 'dica');
  quadro.querySelector('h2')!.append(' ', recebidos);
  const lista = el('div', undefined, 'documentos');
  const nenhum = vazio('Nenhum documento pedido nem preparado.');
  const todos = link('', `documentos-processo.html?id=${encodeURIComponent(id)}`);
  const falha = el('p', undefined, 'faixa');
  quadro.append(falha, nenhum, lista, todos);

  let pedidos: readonly SolicitacaoDocumento[] = [];
  async function atualizar(): Promise<void> {
    let motivo = '';
    // Each reading catches its own failure and goes on with an empty list, so the rows of the
    // other still show. If both fail, motivo keeps the reason of whichever failed last.
    const ler = <T>(leitura: Promise<readonly T[]>) =>
      leitura.catch((erro): readonly T[] => {
        motivo = emPalavras(erro);
        return [];
      });
    const [lidos, minutas] = await Promise.all([
      ler(vestorin.listarDocumentos(id)),
      ler(vestorin.listarMinutas()).then((todas) => todas.filter(({ processoId }) => processoId === id)),
    ]);
    pedidos = lidos;
    // Rows are kept as functions, so those beyond limite are counted without being built.
    const linhas = [
      ...naOrdem(pedidos).map((pedido) => () => linhaDoPedido(pedido, atualizar)),
      ...minutas.map((minuta) => () => linhaDaMinuta(minuta)),
    ];
    const itens = linhas.slice(0, limite);
    desenharColunas(lista, itens.length ? [{ nome: 'Documentos', itens }] : [], (desenhar) => desenhar(), {
      rolam: false,
      porVez: Number.POSITIVE_INFINITY,
    });
    // Counted over all requests, also those that limite keeps out of sight.
    const prontos = pedidos.filter(({ status }) => status === 'Recebido').length;
    recebidos.textContent = pedidos.length ? `${prontos} de ${plural(pedidos.length, 'recebido', 'recebidos')}` : '';
    falha.textContent = motivo && `Nem todos os documentos puderam ser lidos: ${motivo}`;
    falha.hidden = !motivo;
    // After a failed reading an empty list proves nothing, so the text that there are no documents
    // stays hidden.
    nenhum.hidden = linhas.length > 0 || Boolean(motivo);
    // The link shows only if something was cut: with a limite of 5 and 8 rows, 5 are drawn and the
    // link says 8.
    todos.hidden = linhas.length === itens.length;
    todos.textContent = `Todos os documentos (${linhas.length.toLocaleString('pt-BR')})`;
  }
  const pronto = atualizar();
  if (clienteId) {
    documentosDoCliente(clienteId).then(
      (caixa) => caixa && quadro.append(caixa),
      (erro) => quadro.append(el('p', `Os documentos do cliente não puderam ser lidos: ${emPalavras(erro)}`, 'faixa')),
    );
  }
  return { quadro, pronto };
}
