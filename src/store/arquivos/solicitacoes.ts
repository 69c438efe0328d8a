/*
 * Keeps the documents that a lawsuit still needs or has received, as one stored list for all
 * lawsuits. Reading goes through a grouping by lawsuit; a change goes through `localizar`, which
 * finds the request, and then writes a new list with that one element replaced or left out. Stored
 * objects are copied rather than altered. Each exported operation first makes sure that the
 * lawsuit exists.
 */
import { randomUUID } from 'node:crypto';
import { porLista } from '../../disk/json.js';
import { agoraIso } from '../../shared/datas.js';
import type { Sucesso } from '../../shared/pedidos.js';
import type { AnexoArquivo, SolicitacaoDocumento } from '../../shared/store/arquivos.js';
import { comoRegistro, minusculas } from '../../shared/texto.js';
import { COLECOES } from '../colecoes.js';
import { processoExiste } from '../processos/processos.js';

/** Grouped once: the panel asks for the requests of thousands of lawsuits one by one. */
const porProcesso = porLista((solicitacoes: readonly SolicitacaoDocumento[]) => {
  const grupos = new Map<string, SolicitacaoDocumento[]>();
  for (const solicitacao of solicitacoes) {
    const grupo = grupos.get(solicitacao.processoId);
    if (grupo) grupo.push(solicitacao);
    else grupos.set(solicitacao.processoId, [solicitacao]);
  }
  // Frozen like the list itself: an unchanged answer is then known as such.
  for (const grupo of grupos.values()) Object.freeze(grupo);
  return grupos;
});

/**
 * One shared frozen list, so lawsuits without requests get the same object each time.
 */
const NENHUMA: readonly SolicitacaoDocumento[] = Object.freeze([]);

/**
 * Blank ids and those over 128 characters are refused before the lookup. The id is returned as it
 * came, not trimmed, so surrounding spaces make it a different id.
 */
function exigirProcesso(pasta: string, id: unknown): string {
  if (typeof id !== 'string' || !id.trim() || id.length > 128) throw new Error('Identificador do processo inválido');
  if (!processoExiste(pasta, id)) throw new Error('Processo não encontrado');
  return id;
}

/** The requests of one lawsuit, in stored order. */
export function listarDocumentos(pasta: string, processoId: unknown): readonly SolicitacaoDocumento[] {
  const id = exigirProcesso(pasta, processoId);
  return porProcesso(COLECOES.solicitacoes.ler(pasta)).get(id) ?? NENHUMA;
}

/**
 * Anything but a string becomes empty: ' RG ' gives 'RG', and 7 gives ''.
 */
const aparado = (valor: unknown): string => (typeof valor === 'string' ? valor.trim() : '');

/** Asks the client for a document. */
export function solicitarDocumento(pasta: string, entrada: unknown): SolicitacaoDocumento {
  const dados = comoRegistro(entrada);
  if (!dados) throw new Error('Confira os dados do pedido');
  const processoId = exigirProcesso(pasta, dados.processoId);
  const nome = aparado(dados.nome);
  const observacao = aparado(dados.observacao);
  // Lengths count after trimming, so ' R ' is one character and too short. A note may be empty but
  // not longer than 500.
  if (nome.length < 2 || nome.length > 150 || observacao.length > 500) {
    throw new Error('Dê o nome do documento, de até 150 caracteres');
  }
  // Looks only at this lawsuit and ignores case. The status plays no part: a document already
  // received can't be requested again while its entry exists.
  if (listarDocumentos(pasta, processoId).some((outra) => minusculas(outra.nome) === minusculas(nome))) {
    throw new Error('Este documento já foi pedido neste processo');
  }
  const nova: SolicitacaoDocumento = {
    id: randomUUID(),
    processoId,
    nome,
    observacao,
    status: 'Pendente',
    criadoEm: agoraIso(),
    atualizadoEm: null,
    recebidoEm: null,
  };
  // Appended to a new array, as the list that was read is frozen. The end position keeps the
  // stored order.
  COLECOES.solicitacoes.gravar(pasta, [...COLECOES.solicitacoes.ler(pasta), nova]);
  return nova;
}

/** A stored request, with the list that changes with it. */
interface Localizada {
  lista: readonly SolicitacaoDocumento[];
  /**
   * An element of `lista` itself and not a copy: `alterar` and `excluirDocumento` find it there by
   * identity.
   */
  antiga: SolicitacaoDocumento;
}

function localizar(pasta: string, entrada: unknown): Localizada {
  const dados = comoRegistro(entrada);
  if (!dados) throw new Error('Escolha o documento');
  const processoId = exigirProcesso(pasta, dados.processoId);
  const lista = COLECOES.solicitacoes.ler(pasta);
  // The id alone isn't enough, since requests in different lawsuits may share one.
  const antiga = lista.find((outra) => outra.id === dados.documentoId && outra.processoId === processoId);
  if (!antiga) throw new Error('Este pedido de documento não existe mais');
  return { lista, antiga };
}

/**
 * Merges the change into a copy and puts it in the old one's place. Matching by identity leaves
 * another request with the same id as it was. The given list is written back whole, so it must be
 * the one that `localizar` has just read.
 */
function alterar(
  pasta: string,
  { lista, antiga }: Localizada,
  mudanca: Partial<SolicitacaoDocumento>,
): SolicitacaoDocumento {
  const nova = { ...antiga, ...mudanca };
  COLECOES.solicitacoes.gravar(
    pasta,
    lista.map((outra) => (outra === antiga ? nova : outra)),
  );
  return nova;
}

/** Marks a request by hand; its file stays either way. */
export function atualizarStatusDocumento(pasta: string, dados: unknown): SolicitacaoDocumento {
  const localizada = localizar(pasta, dados);
  const status = comoRegistro(dados)?.status;
  if (status !== 'Pendente' && status !== 'Recebido') throw new Error('Escolha pendente ou recebido');
  // Read once, so both dates of a change are equal.
  const agora = agoraIso();
  return alterar(pasta, localizada, {
    status,
    atualizadoEm: agora,
    recebidoEm: status === 'Recebido' ? agora : null,
  });
}

/** Records the stored file of a request, which thereby counts as received. */
export function salvarAnexoDocumento(
  pasta: string,
  dados: { processoId: unknown; documentoId: unknown; anexo: AnexoArquivo },
): SolicitacaoDocumento {
  const localizada = localizar(pasta, dados);
  const { anexo } = dados;
  // The optional chaining also turns a missing attachment into this error. Only the check trims;
  // the attachment is stored as given.
  if (!aparado(anexo?.arquivo) || !aparado(anexo?.nome)) throw new Error('Anexo inválido');
  const agora = agoraIso();
  // A request holds one attachment: a new one replaces the earlier entry and renews the date of
  // receipt.
  return alterar(pasta, localizada, { anexo, status: 'Recebido', recebidoEm: agora, atualizadoEm: agora });
}

/** Forgets the stored file of a request; a received request stays received. */
export const excluirAnexoDocumento = (pasta: string, dados: unknown): SolicitacaoDocumento =>
  alterar(pasta, localizar(pasta, dados), { anexo: null, atualizadoEm: agoraIso() });

/**
 * Removes only the entry from the list; an attached file isn't touched here.
 */
export function excluirDocumento(pasta: string, dados: unknown): Sucesso {
  const { lista, antiga } = localizar(pasta, dados);
  COLECOES.solicitacoes.gravar(
    pasta,
    lista.filter((outra) => outra !== antiga),
  );
  return { sucesso: true };
}
