import { randomUUID } from 'node:crypto';
import { existsSync, rmSync } from 'node:fs';
import { join } from 'node:path';
import { lerLista, serializar } from '../../disk/json.js';
import { descartar, desfazer, ehGuarda, encerrar, lerMarcador, preparar, trocar } from '../../disk/lote.js';
import { agoraIso } from '../../shared/datas.js';
import type { Cliente } from '../../shared/store/clientes.js';
import type { Processo } from '../../shared/store/processos.js';
import { comoTexto } from '../../shared/texto.js';
import { COLECOES } from '../colecoes.js';

const PROCESSOS = COLECOES.processos.arquivo;
const CLIENTES = COLECOES.clientes.arquivo;
const ARQUIVOS = [CLIENTES, PROCESSOS];
const FALHA = 'Os clientes de uma versão anterior não puderam ser ligados aos processos';

interface ResultadoConversao {
  associados: number;
  /** The folder with the files as they were, when anything was converted. */
  backup?: string;
  /** Lawsuits had clients whose whole file is gone. */
  sumiram?: true;
}

export const MARCADOR = '.conversao-clientes-pendente.json';

/** Undoes an unfinished conversion. `trabalho` is the folder that keeps what was done after it had failed. */
export function reverter(pasta: string): { restaurado: boolean; trabalho?: string } {
  if (!existsSync(join(pasta, MARCADOR))) return { restaurado: false };
  const { pasta: guarda, resumos } = lerMarcador(pasta, MARCADOR);
  if (typeof guarda !== 'string' || !/^resguardo-clientes-[0-9a-f-]{36}$/.test(guarda)) {
    throw new Error('O registro do que havia antes está danificado');
  }
  if (!ehGuarda(pasta, guarda)) throw new Error('A cópia do que havia antes sumiu');
  const comTrabalho = desfazer(pasta, { guarda, colecoes: ARQUIVOS, resumos });
  return { restaurado: true, trabalho: encerrar(pasta, MARCADOR, guarda, comTrabalho) };
}

/** A restore has replaced what an unfinished conversion had left: nothing of it is to come back. */
export const esquecer = (pasta: string): void => rmSync(join(pasta, MARCADOR), { force: true });

const provisorio = (id: string, nome: string, agora: string) => ({
  id,
  nome,
  documento: '',
  observacoes: 'Cadastro criado a partir do processo: confira os dados.',
  criadoEm: agora,
  atualizadoEm: agora,
  revisaoIdentidade: true,
});

/**
 * Early versions named a lawsuit's client only by text. Each such lawsuit gets a provisional client of its own:
 * equal names don't prove that it is the same person. Where a lawsuit has a link, its client takes that id: the file that
 * had him may be away for a day, and every link is right again when it is back.
 */
function vincular(processos: readonly Processo[], clientes: readonly Cliente[]) {
  const agora = agoraIso();
  const ids = new Set(clientes.flatMap(({ id }) => id || []));
  const novos: ReturnType<typeof provisorio>[] = [];
  const vinculados = processos.map((processo) => {
    const nome = comoTexto(processo.cliente).trim();
    if (!nome || ids.has(processo.clienteId)) return processo;
    const cliente = provisorio(comoTexto(processo.clienteId) || randomUUID(), nome, agora);
    novos.push(cliente);
    ids.add(cliente.id);
    return { ...processo, clienteId: cliente.id };
  });
  // A lawsuit that names no client may still point to one that is gone.
  const completos = vinculados.every((processo) => !processo.clienteId || ids.has(processo.clienteId));
  return { novos, vinculados, completos };
}

/** Converts the lawsuits that need it, after undoing a conversion that was interrupted. */
export function executar(pasta: string): ResultadoConversao {
  reverter(pasta);
  if (!existsSync(join(pasta, PROCESSOS))) return { associados: 0 };
  const processos = lerLista<Processo>(join(pasta, PROCESSOS));
  const clientes = lerLista<Cliente>(join(pasta, CLIENTES));
  const sumiram = !existsSync(join(pasta, CLIENTES)) && processos.some(({ clienteId }) => clienteId);
  const { novos, vinculados, completos } = vincular(processos, clientes);
  if (!novos.length) return { associados: 0 };
  if (!completos) throw new Error(FALHA);

  const guarda = `resguardo-clientes-${randomUUID()}`;
  try {
    for (const [arquivo, lista] of Object.entries({ [CLIENTES]: [...clientes, ...novos], [PROCESSOS]: vinculados })) {
      preparar(pasta, guarda, arquivo, Buffer.from(serializar(lista)));
    }
    trocar(pasta, { guarda, marcador: MARCADOR, colecoes: ARQUIVOS });
  } catch (erro) {
    if (!reverter(pasta).trabalho) descartar(join(pasta, guarda));
    throw erro;
  }
  return { associados: novos.length, backup: guarda, ...(sumiram && { sumiram }) };
}
