/*
 * Loads eight lists from one folder, keeps the usable records of each in memory, then compares
 * them: repeated ids, links to absent records, repeated public numbers and attachments without a
 * file. Every list has to be loaded before the link checks start, since they look up ids across
 * lists. Each finding goes through one callback into one array, whose length becomes the total.
 */
import { existsSync } from 'node:fs';
import { join } from 'node:path';
import type { AvisoIntegridade, ListaConferida, RelatorioIntegridade } from '../shared/backup.js';
import { agoraIso } from '../shared/datas.js';
import { comoRegistro, comoTexto, somenteDigitos } from '../shared/texto.js';
import { PASTA_ANEXOS } from './anexos.js';
import { nomeGuardadoValido } from './arquivos-guardados.js';
import { lerJson, lerLista } from './colecao.js';
import { PASTA_REPOSITORIO } from './repositorio-arquivos.js';

type Registro = Record<string, unknown>;

const LISTAS: Record<ListaConferida, string> = {
  processos: 'processos-demo.json',
  clientes: 'cadastro-clientes.json',
  financeiro: 'cadastro-financeiro.json',
  prazos: 'cadastro-prazos.json',
  colaboradores: 'cadastro-colaboradores.json',
  departamentos: 'cadastro-departamentos.json',
  documentos: 'documentos-demo.json',
  horas: 'apontamentos-horas.json',
};
/**
 * Lists checked for a lawsuit or a department link. Lawsuits are checked apart, for their client
 * link.
 */
const COM_VINCULOS = ['financeiro', 'prazos', 'colaboradores', 'documentos', 'horas'] as const;

/** Reports what looks broken in the stored data. It only reads: bad data become warnings, never a failure. */
export function verificar(pasta: string): RelatorioIntegridade {
  const avisos: AvisoIntegridade[] = [];
  const avisar = (tipo: AvisoIntegridade['tipo'], descricao: string): void => {
    avisos.push({ tipo, descricao });
  };

  const contagens = {} as Record<ListaConferida, number>;
  const registros = {} as Record<ListaConferida, Registro[]>;
  for (const [tipo, arquivo] of Object.entries(LISTAS) as [ListaConferida, string][]) {
    // An unreadable list goes on as an empty one. Records elsewhere that link to it are then
    // reported too, because its set of ids is empty.
    const itens = ler(join(pasta, arquivo), () => avisar(tipo, 'Arquivo corrompido ou ilegível'));
    // Counts what the list holds, invalid entries included: three items with one invalid count as
    // 3, though only two reach the later checks.
    contagens[tipo] = itens.length;
    registros[tipo] = [];
    const ids = new Set<unknown>();
    for (const item of itens) {
      const registro = comoRegistro(item);
      if (!registro) {
        avisar(tipo, 'Registro inválido');
        continue;
      }
      registros[tipo].push(registro);
      // Records without an id aren't reported as duplicates. Three records with one id give two
      // warnings.
      if (registro.id && ids.has(registro.id)) avisar(tipo, 'Identificador interno duplicado');
      ids.add(registro.id);
    }
  }

  const idsDe = (tipo: ListaConferida): Set<unknown> => new Set(registros[tipo].map(({ id }) => id));
  const clientes = idsDe('clientes');
  const processos = idsDe('processos');
  const departamentos = idsDe('departamentos');
  for (const { clienteId } of registros.processos) {
    if (clienteId && !clientes.has(clienteId)) avisar('processos', 'Vínculo de cliente não encontrado');
  }
  for (const tipo of COM_VINCULOS) {
    for (const { processoId, departamentoId } of registros[tipo]) {
      if (processoId && !processos.has(processoId)) avisar(tipo, 'Vínculo de processo não encontrado');
      if (departamentoId && !departamentos.has(departamentoId)) avisar(tipo, 'Departamento não encontrado');
    }
  }

  conferirRepetidos('clientes', 'documento');
  conferirRepetidos('processos', 'numero');
  function conferirRepetidos(tipo: ListaConferida, campo: string): void {
    const vistos = new Set<string>();
    for (const registro of registros[tipo]) {
      const digitos = somenteDigitos(registro[campo]);
      if (vistos.has(digitos)) avisar(tipo, 'Identificador público repetido no cadastro');
      // An empty result is never remembered, so records without a number don't count as repeats of
      // each other.
      if (digitos) vistos.add(digitos);
    }
  }

  for (const { anexo } of registros.documentos) {
    // A document without a usable attachment name is skipped without a warning. Lower case serves
    // the name check only; the file is looked up under the name as stored.
    const nome = comoTexto(comoRegistro(anexo)?.arquivo);
    // Names in capitals come from imports; they were never refused here.
    if (nomeGuardadoValido(nome.toLowerCase()) && !existsSync(join(pasta, PASTA_ANEXOS, nome))) {
      avisar('documentos', 'Arquivo físico do anexo não encontrado');
    }
  }
  conferirRepositorio(join(pasta, PASTA_REPOSITORIO), (descricao) => avisar('repositorio', descricao));

  return { verificadoEm: agoraIso(), contagens, avisos, total: avisos.length, modificouDados: false };
}

function ler(arquivo: string, aoFalhar: () => void): readonly unknown[] {
  try {
    return lerLista(arquivo, 'não é uma lista');
  } catch {
    aoFalhar();
    return [];
  }
}
