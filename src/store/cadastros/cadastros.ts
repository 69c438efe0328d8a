import { randomUUID } from 'node:crypto';
import { agoraIso } from '../../shared/datas.js';
import type { Sucesso } from '../../shared/pedidos.js';
import type { AnexoArquivo } from '../../shared/store/arquivos.js';
import type { Cadastros, Categoria, Tarefa } from '../../shared/store/cadastros.js';
import { comoRegistro } from '../../shared/texto.js';
import { COLECOES } from '../colecoes.js';
import { CADASTROS, comMudanca, type Mudanca } from './especie.js';
import { especieDe, validar } from './validacao.js';

/** The records of one kind, in the order of their file. */
export function listar<C extends Categoria>(pasta: string, categoria: C): readonly Cadastros[C][] {
  especieDe(categoria);
  return CADASTROS[categoria].ler(pasta);
}

/**
 * Creates a record, or updates the one that `entrada.id` names. Every field of the kind is laid over the stored
 * record, so an update carries the whole record; what is no field of the kind stays as it is.
 */
export function salvar<C extends Categoria>(pasta: string, categoria: C, entrada: unknown): Cadastros[C] {
  const lista = listar(pasta, categoria);
  const id = comoRegistro(entrada)?.id ?? '';
  if (typeof id !== 'string') throw new Error('Identificador inválido');
  const antigo = id ? encontrar(lista, id) : undefined;
  const campos = validar(pasta, categoria, entrada, antigo);
  const agora = agoraIso();
  const registro = antigo
    ? { ...antigo, ...campos, atualizadoEm: agora }
    : { id: randomUUID(), ...campos, criadoEm: agora, atualizadoEm: agora };
  // The compiler can't put a kind's fields and stamps together again to the kind's record.
  const mudanca: Mudanca<C> = { lista, antigo, registro: registro as unknown as Cadastros[C] };
  const { gravar } = especieDe(categoria);
  if (gravar) return gravar(pasta, mudanca);
  CADASTROS[categoria].gravar(pasta, comMudanca(mudanca));
  return mudanca.registro;
}

function encontrar<T extends { id: string }>(lista: readonly T[], id: string): T {
  const registro = lista.find((item) => item.id === id);
  if (!registro) throw new Error('Registro não encontrado');
  return registro;
}

/** Deletes a record, unless it is still in use. */
export function excluir<C extends Categoria>(pasta: string, categoria: C, id: unknown): Sucesso {
  if (typeof id !== 'string') throw new Error('Identificador inválido');
  const lista = listar(pasta, categoria);
  const registro = encontrar(lista, id);
  especieDe(categoria).liberar?.(pasta, id);
  CADASTROS[categoria].gravar(
    pasta,
    lista.filter((item) => item !== registro),
  );
  return { sucesso: true };
}

/** Sets what no request can: the proof file of a task, or null for none. */
export function definirComprovantePrazo(pasta: string, id: unknown, anexo?: AnexoArquivo | null): Tarefa {
  const lista = COLECOES.prazos.ler(pasta);
  const antigo = lista.find((tarefa) => tarefa.id === id);
  if (!antigo) throw new Error('Esta tarefa não existe mais');
  const registro = { ...antigo, comprovante: anexo ?? null, atualizadoEm: agoraIso() };
  COLECOES.prazos.gravar(pasta, comMudanca<'prazos'>({ lista, antigo, registro }));
  return registro;
}
