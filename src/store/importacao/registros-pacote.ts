/*
 * Turns the examined contents of a package into records ready for the store: document requests,
 * tasks, finance entries, history and attachment files. Each record finds its lawsuit by the
 * digits of the number, so the lawsuits have to be planned first and passed in. Attachments are
 * collected while the document requests are built, and a request and its file share one generated
 * name.
 */
import { randomUUID } from 'node:crypto';
import { posix } from 'node:path';
import { extensaoDe } from '../../disk/arquivos-guardados.js';
import { agoraIso } from '../../shared/datas.js';
import type { AnexoArquivo, SolicitacaoDocumento } from '../../shared/store/arquivos.js';
import type { Colaborador, LancamentoFinanceiro, Tarefa } from '../../shared/store/cadastros.js';
import type { Processo } from '../../shared/store/processos.js';
import { comoTexto, somenteDigitos } from '../../shared/texto.js';
import type { PacoteMigracao } from './leitores-importacao.js';
import type { DadosPacote, Entrada } from './migracao-pacote.js';
import { acharResponsavel } from './plano-migracao.js';

export interface ArquivoNovo {
  /** The stored name. */
  arquivo: string;
  /**
   * Still in memory; the caller has to write them under the stored name, which the request's
   * attachment already cites.
   */
  bytes: Buffer;
}

export interface HistoricoMigrado {
  processoId: string;
  descricao: string;
  data: string;
  origemImportacao: true;
}

/** What an import adds to the store beside lawsuits and clients. */
interface ExtrasPacote {
  anexos: readonly ArquivoNovo[];
  /** New records by their collection. */
  registros: {
    solicitacoes: readonly SolicitacaoDocumento[];
    prazos: readonly Partial<Tarefa>[];
    /**
     * The amount becomes a number even if the manifest has it as text. A missing due date becomes
     * empty and a missing status "Pendente".
     */
    financeiro: readonly Partial<LancamentoFinanceiro>[];
  };
  historicos: readonly HistoricoMigrado[];
}

/** An optional text of a manifest, cut to its length. It may be written as a number; a list or an object is no text. */
const cortado = (valor: unknown, limite: number): string =>
  typeof valor === 'object' ? '' : comoTexto(valor).slice(0, limite);

/** Turns an examined package into records of the lawsuits that the import has just planned. Writes nothing. */
export function materializar(
  dados: DadosPacote | null,
  processos: readonly Pick<Processo, 'id' | 'numero'>[],
  equipe: readonly Pick<Colaborador, 'id' | 'nome'>[],
  pacote: PacoteMigracao | null,
): ExtrasPacote {
  // Without package data every list is empty, and so is the whole result.
  const { tarefas = [], financeiros = [], documentos = [], historicos = [], anexos = [] } = dados ?? {};
  const agora = agoraIso();
  const pessoa = acharResponsavel(equipe);
  // Keyed by digits alone, so a manifest may write a number with or without its punctuation.
  const ids = new Map(processos.map(({ id, numero }) => [somenteDigitos(numero), id]));
  // Precondition: each record names one of the given lawsuits. The assertion checks nothing, and
  // an unknown number would leave the record without a lawsuit id.
  const processoDe = ({ processo }: Entrada<never>): string => ids.get(somenteDigitos(processo))!;

  // Filled by guardar while the requests below are mapped. The result holds this same array, so it
  // is complete on return although it is listed first.
  const novos: ArquivoNovo[] = [];
  const guardar = ({ arquivo: caminho, sha256 }: DadosPacote['anexos'][number]): AnexoArquivo => {
    // A random name keeps two attachments called "inicial.pdf" in different folders from
    // colliding. The original name stays in the record.
    const arquivo = randomUUID() + extensaoDe(caminho);
    // Needs the package and this path in it; otherwise reading the length below throws.
    const bytes = pacote!.arquivos.get(caminho)!;
    novos.push({ arquivo, bytes });
    return {
      arquivo,
      nome: posix.basename(caminho),
      tamanho: bytes.length,
      anexadoEm: agora,
      sha256: sha256.toLowerCase(),
    };
  };
  // If two attachments share a reference, the later one counts.
  const anexoDe = new Map(anexos.map((anexo) => [anexo.ref, anexo]));

  return {
    anexos: novos,
    registros: {
      solicitacoes: documentos.map((documento) => {
        // A document without a matching attachment is still recorded, as "Pendente" and with no
        // date of receipt.
        const anexo = anexoDe.get(documento.ref);
        return {
          id: randomUUID(),
          processoId: processoDe(documento),
          nome: documento.nome.trim(),
          observacao: cortado(documento.observacao, 500),
          status: anexo ? 'Recebido' : 'Pendente',
          criadoEm: agora,
          atualizadoEm: null,
          recebidoEm: anexo ? agora : null,
          origemImportacao: true,
          ...(anexo && { anexo: guardar(anexo) }),
        };
      }),
      prazos: tarefas.map((tarefa) => {
        // Cut before the lookup, so that the name searched for is the one kept when nobody of the
        // office fits.
        const escrito = cortado(tarefa.responsavel, 200);
        const responsavel = pessoa(escrito);
        // Every task starts as "Pendente" with "Normal" priority, whatever else the manifest says
        // of it.
        return {
          id: randomUUID(),
          titulo: tarefa.titulo.trim(),
          descricao: cortado(tarefa.descricao, 2000),
          data: tarefa.data,
          responsavelId: responsavel?.id ?? '',
          responsavel: responsavel?.nome ?? escrito,
          processoId: processoDe(tarefa),
          status: 'Pendente',
          prioridade: 'Normal',
          origemImportacao: true,
        };
      }),
      financeiro: financeiros.map((lancamento) => ({
        id: randomUUID(),
        descricao: lancamento.descricao.trim(),
        tipo: lancamento.tipo,
        valor: Number(lancamento.valor),
        vencimento: lancamento.vencimento || '',
        situacao: lancamento.situacao || 'Pendente',
        processoId: processoDe(lancamento),
        observacoes: cortado(lancamento.observacoes, 2000),
        origemImportacao: true,
      })),
    },
    historicos: historicos.map((historico) => ({
      processoId: processoDe(historico),
      descricao: historico.descricao.trim(),
      data: historico.data,
      origemImportacao: true,
    })),
  };
}
