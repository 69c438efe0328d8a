import { join } from 'node:path';
import { estaGuardado, nomeGuardadoValido } from '../../disk/arquivos-guardados.js';
import { lerJson } from '../../disk/json.js';
import { agoraIso } from '../../shared/datas.js';
import type { AvisoIntegridade, ListaConferida, RelatorioIntegridade } from '../../shared/store/backup.js';
import { comoRegistro, comoTexto, somenteDigitos } from '../../shared/texto.js';
import { PASTA_ANEXOS } from '../arquivos/anexos.js';
import { PASTA_REPOSITORIO } from '../arquivos/repositorio.js';
import { COLECOES, type Vinculo } from '../colecoes.js';

type Registro = Record<string, unknown>;
type Registros = Record<ListaConferida, Registro[]>;
type Avisos = Generator<AvisoIntegridade>;

/** In the order of the report. */
const LISTAS = {
  processos: COLECOES.processos,
  clientes: COLECOES.clientes,
  financeiro: COLECOES.financeiro,
  prazos: COLECOES.prazos,
  colaboradores: COLECOES.colaboradores,
  departamentos: COLECOES.departamentos,
  documentos: COLECOES.solicitacoes,
  horas: COLECOES.horas,
} as const satisfies Record<ListaConferida, unknown>;
const TIPOS = Object.keys(LISTAS) as ListaConferida[];

/** Reports what looks broken in the stored data. It only reads: bad data become warnings, never a failure. */
export function verificar(pasta: string): RelatorioIntegridade {
  const contagens = {} as Record<ListaConferida, number>;
  const registros = {} as Registros;
  const avisos: AvisoIntegridade[] = [];
  for (const tipo of TIPOS) {
    const itens = lerItens(join(pasta, LISTAS[tipo].arquivo));
    if (!itens) avisos.push({ tipo, descricao: 'Arquivo corrompido ou ilegível' });
    contagens[tipo] = itens?.length ?? 0;
    registros[tipo] = (itens ?? []).map(comoRegistro).filter((registro) => registro !== undefined);
    avisos.push(...conferirItens(tipo, itens ?? []));
  }
  avisos.push(
    ...conferirVinculos(registros),
    ...conferirRepetidos('clientes', registros.clientes, 'documento'),
    ...conferirRepetidos('processos', registros.processos, 'numero'),
    ...conferirAnexos(join(pasta, PASTA_ANEXOS), registros.documentos),
    ...conferirRepositorio(join(pasta, PASTA_REPOSITORIO)),
  );
  return { verificadoEm: agoraIso(), contagens, avisos, total: avisos.length, modificouDados: false };
}

/** The elements of a list file, none when there is no file; undefined when it can't be read as a list. */
function lerItens(arquivo: string): readonly unknown[] | undefined {
  try {
    const valor = lerJson(arquivo);
    if (valor === undefined) return [];
    return Array.isArray(valor) ? valor : undefined;
  } catch {
    return undefined;
  }
}

function* conferirItens(tipo: ListaConferida, itens: readonly unknown[]): Avisos {
  const vistos = new Set<unknown>();
  for (const item of itens) {
    const registro = comoRegistro(item);
    if (!registro) yield { tipo, descricao: 'Registro inválido' };
    if (!registro?.id) continue;
    if (vistos.has(registro.id)) yield { tipo, descricao: 'Identificador interno duplicado' };
    vistos.add(registro.id);
  }
}

function* conferirVinculos(registros: Registros): Avisos {
  const idsDe = (tipo: ListaConferida): Set<unknown> => new Set(registros[tipo].map(({ id }) => id));
  const alvos: Record<Vinculo, { ids: Set<unknown>; descricao: string }> = {
    clienteId: { ids: idsDe('clientes'), descricao: 'Vínculo de cliente não encontrado' },
    processoId: { ids: idsDe('processos'), descricao: 'Vínculo de processo não encontrado' },
    departamentoId: { ids: idsDe('departamentos'), descricao: 'Departamento não encontrado' },
  };
  for (const tipo of TIPOS) {
    const vinculos = LISTAS[tipo].vinculos ?? [];
    for (const registro of registros[tipo]) {
      for (const vinculo of vinculos) {
        const { ids, descricao } = alvos[vinculo];
        if (registro[vinculo] && !ids.has(registro[vinculo])) yield { tipo, descricao };
      }
    }
  }
}

/** CPF, CNPJ and CNJ numbers are compared by their digits. */
function* conferirRepetidos(tipo: ListaConferida, lista: readonly Registro[], campo: string): Avisos {
  const vistos = new Set<string>();
  for (const registro of lista) {
    const digitos = somenteDigitos(registro[campo]);
    if (!digitos) continue;
    if (vistos.has(digitos)) yield { tipo, descricao: 'Identificador público repetido no cadastro' };
    vistos.add(digitos);
  }
}

function* conferirAnexos(pasta: string, solicitacoes: readonly Registro[]): Avisos {
  for (const { anexo } of solicitacoes) {
    const nome = comoTexto(comoRegistro(anexo)?.arquivo);
    if (nomeGuardadoValido(nome.toLowerCase()) && !estaGuardado(join(pasta, nome))) {
      yield { tipo: 'documentos', descricao: 'Arquivo físico do anexo não encontrado' };
    }
  }
}

function* conferirRepositorio(pasta: string): Avisos {
  const itens = lerItens(join(pasta, 'indice.json'));
  for (const item of itens ?? [undefined]) {
    const registro = comoRegistro(item);
    if (!registro) return yield { tipo: 'repositorio', descricao: 'Índice de anexos inválido' };
    const { id, tipo } = registro;
    if (id && tipo && !estaGuardado(join(pasta, `${id}${tipo}`))) {
      yield { tipo: 'repositorio', descricao: 'Anexo vinculado não encontrado' };
    }
  }
}
