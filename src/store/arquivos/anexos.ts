/*
 * Attaches, opens, copies out and removes the single stored file that a record can carry, in the
 * same way for document requests and tasks. A description of the record kind says how to find a
 * record, which file it names and how to write that name back; the shared part adds the dialog,
 * the checks and the order of the disk steps. Records are read afresh for each step, as they may
 * change while a dialog is open.
 */
import { join } from 'node:path';
import {
  abrirNoSistema,
  apagarSemDono,
  type Contexto,
  caminhoGuardado,
  exigirFechado,
  formatoAceito,
  salvarCopia,
  substituir,
  TAMANHO_MAXIMO_ANEXO,
  tamanhoAceito,
} from '../../disk/arquivos-guardados.js';
import type { Cancelado, Sucesso } from '../../shared/pedidos.js';
import type { AnexoArquivo, SolicitacaoDocumento } from '../../shared/store/arquivos.js';
import type { Tarefa } from '../../shared/store/cadastros.js';
import { definirComprovantePrazo } from '../cadastros/cadastros.js';
import { COLECOES } from '../colecoes.js';
import { excluirAnexoDocumento, listarDocumentos, salvarAnexoDocumento } from './solicitacoes.js';

export const PASTA_ANEXOS = 'anexos-laboratorio';
export const PASTA_COMPROVANTES = 'comprovantes-tarefas';

/** Records of a kind that carry one file each. */
interface Donos<R, Alvo> {
  guarda: string;
  titulo: string;
  /**
   * Undefined means that the record is gone, which ends the operation with the text in recusa.
   */
  localizar(alvo: Alvo): R | undefined;
  recusa: string;
  /**
   * Needed when a file is deleted: one that another record still names has to stay.
   */
  todos(): readonly R[];
  anexoDe(registro: R): AnexoArquivo | null | undefined;
  /** Has the record name this file, or none. */
  registrar(alvo: Alvo, anexo: AnexoArquivo | null): R;
}

/**
 * This only narrows what the dialog shows; the chosen path is checked again afterwards.
 */
const FILTRO = { nome: 'Documentos', extensoes: ['pdf', 'png', 'jpg', 'jpeg', 'txt', 'docx'] };
/**
 * A recorded name such as ../processos-demo.json counts as invalido; a well-formed name without a
 * regular file behind it counts as ausente.
 */
const RECUSAS = { invalido: 'Nenhum arquivo anexado', ausente: 'O arquivo não está mais neste computador' };

function criar<R, Alvo>({ pasta, dialogos, abrirCaminho }: Contexto, donos: Donos<R, Alvo>) {
  const guarda = join(pasta, donos.guarda);

  function anexoDe(alvo: Alvo): AnexoArquivo | null | undefined {
    const registro = donos.localizar(alvo);
    if (!registro) throw new Error(donos.recusa);
    return donos.anexoDe(registro);
  }
  // Call this after the record has changed, or the record itself would still count as an owner of
  // the file.
  const apagar = (anexo: AnexoArquivo | null | undefined) =>
    apagarSemDono(guarda, anexo, donos.todos().map(donos.anexoDe));

  return {
    async anexar(alvo: Alvo, janela: unknown): Promise<R | Cancelado> {
      // Looking here already refuses a vanished record before the user has to choose a file.
      let anterior = anexoDe(alvo);
      const escolhido = await dialogos.abrir({ janela, titulo: donos.titulo, filtro: FILTRO });
      if (!escolhido) return { cancelado: true };
      if (!formatoAceito(escolhido) || !tamanhoAceito(escolhido, TAMANHO_MAXIMO_ANEXO)) {
        throw new Error('Escolha PDF, Word, imagem ou texto de até 15 MB');
      }
      const registrar = (anexo: AnexoArquivo) => {
        // While the dialog was open, another window may have attached one.
        anterior = anexoDe(alvo);
        return donos.registrar(alvo, anexo);
      };
      // The cleanup reads anterior only when it runs, so it gets the value that registrar has
      // renewed.
      return substituir(guarda, escolhido, registrar, () => apagar(anterior));
    },

    abrir: async (alvo: Alvo): Promise<Sucesso> =>
      abrirNoSistema(abrirCaminho, caminhoGuardado(guarda, anexoDe(alvo)?.arquivo, RECUSAS)),

    async baixar(alvo: Alvo, janela: unknown): Promise<Sucesso | Cancelado> {
      const anexo = anexoDe(alvo);
      const caminho = caminhoGuardado(guarda, anexo?.arquivo, RECUSAS);
      return salvarCopia(dialogos, caminho, { janela, titulo: 'Salvar cópia', nomes: [anexo?.nome, 'anexo'] });
    },

    /** Removes the file of a record, if it has one; the record stays. */
    remover(alvo: Alvo): Sucesso {
      const anexo = anexoDe(alvo);
      if (anexo) {
        // This comes before the record changes: if it throws, the record still names its file.
        exigirFechado(guarda, anexo);
        donos.registrar(alvo, null);
        apagar(anexo);
      }
      return { sucesso: true };
    },
  };
}

/** The files of document requests. */
export const anexosDeSolicitacoes = (contexto: Contexto) =>
  criar<SolicitacaoDocumento, { processoId: unknown; documentoId: unknown }>(contexto, {
    guarda: PASTA_ANEXOS,
    titulo: 'Anexar arquivo',
    recusa: 'Este pedido de documento não existe mais',
    localizar: ({ processoId, documentoId }) =>
      listarDocumentos(contexto.pasta, processoId).find(({ id }) => id === documentoId),
    // Unlike localizar, this spans all lawsuits, since any request may name the file.
    todos: () => COLECOES.solicitacoes.ler(contexto.pasta),
    anexoDe: ({ anexo }) => anexo,
    registrar: (alvo, anexo) =>
      anexo ? salvarAnexoDocumento(contexto.pasta, { ...alvo, anexo }) : excluirAnexoDocumento(contexto.pasta, alvo),
  });

/** The proofs that tasks were done. */
export const comprovantesDeTarefas = (contexto: Contexto) =>
  criar<Tarefa, unknown>(contexto, {
    guarda: PASTA_COMPROVANTES,
    titulo: 'Anexar comprovante',
    recusa: 'Esta tarefa não existe mais',
    localizar: (id) => COLECOES.prazos.ler(contexto.pasta).find((tarefa) => tarefa.id === id),
    todos: () => COLECOES.prazos.ler(contexto.pasta),
    anexoDe: ({ comprovante }) => comprovante,
    registrar: (id, comprovante) => definirComprovantePrazo(contexto.pasta, id, comprovante),
  });
