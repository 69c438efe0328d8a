/*
 * Checks the stored data of an office and gathers warnings for a report. verificar first reads
 * every row of LINHAS, checking each list by itself and keeping its usable records; only then do
 * the checks that compare lists or look for files on disk run, since they need all the records
 * loaded. The checks are generators whose results are spread into one array, so their order there
 * is the order of the report.
 */
import { join } from 'node:path';
import { estaLegivel, nomeGuardadoValido } from '../../disk/arquivos-guardados.js';
import { lerJson } from '../../disk/json.js';
import { agoraIso } from '../../shared/datas.js';
import { documentoLimpo } from '../../shared/identificadores.js';
import type { AvisoIntegridade, ListaConferida, RelatorioIntegridade } from '../../shared/store/backup.js';
import { comoRegistro, comoTexto } from '../../shared/texto.js';
import { PASTA_ANEXOS } from '../arquivos/anexos.js';
import { nomearPapeis } from '../arquivos/donos.js';
import { PASTA_REPOSITORIO } from '../arquivos/repositorio.js';
import { arquivosSumidos } from '../arquivos-sumidos.js';
import { COLECOES, DO_COMPUTADOR, type DoEscritorio, danificada, partesDe, type Vinculo } from '../colecoes.js';

type Registro = Record<string, unknown>;
/**
 * Keyed by the names of the report, so the requests stand under "documentos", not "solicitacoes".
 */
type Registros = ReadonlyMap<string, readonly Registro[]>;
type Avisos = Generator<AvisoIntegridade>;

/** Those that the report counts, in its order. */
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

/**
 * Rows are compared by identity, not by name: COLECOES.solicitacoes is already listed as
 * "documentos" and would otherwise be checked twice.
 */
const contadas = new Set<unknown>(Object.values(LISTAS));
/** Everything that the data folder holds, by the names of the report. */
const LINHAS: ReadonlyMap<string, DoEscritorio<unknown>> = new Map([
  ...Object.entries(LISTAS),
  ...Object.entries({ ...COLECOES, ...DO_COMPUTADOR }).filter(([, linha]) => !contadas.has(linha)),
]);

/**
 * Reports what looks broken in the stored data. It only reads: bad data become warnings, never a failure. `lerBanco`
 * reads the process bank, which is too large to be read here.
 */
export function verificar(pasta: string, lerBanco: () => unknown = () => undefined): RelatorioIntegridade {
  const avisos: AvisoIntegridade[] = [];
  const registros = new Map<string, readonly Registro[]>();
  const contagens: Record<string, number> = {};
  for (const [tipo, linha] of LINHAS) {
    const itens = lerItens(pasta, linha);
    // An unusable file gives one warning and then goes on as an empty list, so the other checks
    // still run.
    if (!itens) avisos.push({ tipo, descricao: ILEGIVEL });
    // Gets the entries as stored, because those that are no records are dropped in the next step
    // and could not be reported after it.
    avisos.push(...conferirItens(tipo, itens ?? []));
    registros.set(
      tipo,
      (itens ?? []).map(comoRegistro).filter((registro) => registro !== undefined),
    );
    // Damaged and repeated entries count too: a list of six with one null gives 6. Rows outside
    // LISTAS are checked but not counted.
    if (Object.hasOwn(LISTAS, tipo)) contagens[tipo] = itens?.length ?? 0;
  }
  const daLista = (tipo: ListaConferida): readonly Registro[] => registros.get(tipo) ?? [];
  // Builds the function that names a missing paper in a warning, as in “RG” (Ana); it needs the
  // clients, lawsuits and finances already read.
  const nomear = nomearPapeis(daLista('clientes'), daLista('processos'), daLista('financeiro'));
  avisos.push(
    ...conferirBanco(lerBanco),
    ...arquivosSumidos(pasta).map((arquivo) => ({
      tipo: 'arquivos',
      descricao: `Sumiu da pasta de dados: ${arquivo}`,
    })),
    ...conferirVinculos(registros),
    ...conferirRepetidos('clientes', daLista('clientes'), 'documento'),
    ...conferirRepetidos('processos', daLista('processos'), 'numero'),
    ...conferirAnexos(join(pasta, PASTA_ANEXOS), daLista('documentos'), nomear),
    ...conferirRepositorio(join(pasta, PASTA_REPOSITORIO), nomear),
  );
  return {
    verificadoEm: agoraIso(),
    contagens: contagens as Record<ListaConferida, number>,
    avisos,
    total: avisos.length,
    modificouDados: false,
  };
}

const ILEGIVEL = 'Arquivo danificado';

/** The records of a file, none when there is no file; undefined when it can't be used. */
function lerItens(pasta: string, linha: DoEscritorio<unknown>): readonly unknown[] | undefined {
  // Anything but a plain false means that the file can't be used, and this is asked before any
  // part is read.
  if (danificada(pasta, linha) !== false) return undefined;
  // A collection may lie in several files, whose records are joined in order; a part that doesn't
  // exist adds nothing.
  return partesDe(pasta, linha).flatMap((parte) => {
    const valor = lerJson(join(pasta, parte));
    return valor === undefined ? [] : linha.registros(valor);
  });
}

function* conferirBanco(ler: () => unknown): Avisos {
  try {
    // Only whether it throws matters; what it returns is dropped. The default reader returns
    // undefined and so gives no warning.
    ler();
  } catch {
    yield { tipo: 'processos monitorados', descricao: ILEGIVEL };
  }
}

function* conferirItens(tipo: string, itens: readonly unknown[]): Avisos {
  const vistos = new Set<unknown>();
  for (const item of itens) {
    const registro = comoRegistro(item);
    if (!registro) yield { tipo, descricao: 'Registro danificado' };
    // Without an id there is nothing to compare, so such records are never called repeated.
    if (!registro?.id) continue;
    // The first one with an id passes and each later one warns: three records with the same id
    // give two warnings.
    if (vistos.has(registro.id)) yield { tipo, descricao: 'Registro repetido' };
    vistos.add(registro.id);
  }
}

function* conferirVinculos(registros: Registros): Avisos {
  const idsDe = (tipo: ListaConferida): Set<unknown> => new Set(registros.get(tipo)?.map(({ id }) => id));
  // Typed by Vinculo, so a new kind of link won't compile until it has its target list and its
  // text here.
  const alvos: Record<Vinculo, { ids: Set<unknown>; descricao: string }> = {
    clienteId: { ids: idsDe('clientes'), descricao: 'O cliente não existe mais' },
    processoId: { ids: idsDe('processos'), descricao: 'O processo não existe mais' },
    departamentoId: { ids: idsDe('departamentos'), descricao: 'O departamento não existe mais' },
  };
  for (const [tipo, { vinculos = [] }] of LINHAS) {
    for (const registro of registros.get(tipo) ?? []) {
      for (const vinculo of vinculos) {
        const { ids, descricao } = alvos[vinculo];
        // An empty or absent link means that none was chosen and is no error; only a filled one
        // must be found among the ids.
        if (registro[vinculo] && !ids.has(registro[vinculo])) yield { tipo, descricao };
      }
    }
  }
}

/** CPF, CNPJ and CNJ numbers are compared without their separators. */
function* conferirRepetidos(tipo: ListaConferida, lista: readonly Registro[], campo: string): Avisos {
  const vistos = new Set<string>();
  for (const registro of lista) {
    // 529.982.247-25 and 52998224725 both become the latter and count as one; a record without a
    // number is skipped below.
    const numero = documentoLimpo(registro[campo]);
    if (!numero) continue;
    if (vistos.has(numero)) yield { tipo, descricao: 'Mesmo CPF, CNPJ ou número CNJ em dois cadastros' };
    vistos.add(numero);
  }
}

type Nomear = ReturnType<typeof nomearPapeis>;

/** One that another program holds is there. */
function legivel(caminho: string): boolean {
  try {
    return estaLegivel(caminho);
  } catch {
    return true;
  }
}

function* conferirAnexos(pasta: string, solicitacoes: readonly Registro[], nomear: Nomear): Avisos {
  for (const { anexo, processoId } of solicitacoes) {
    const nome = comoTexto(comoRegistro(anexo)?.arquivo);
    // The lower-case form serves only to check the name; the path keeps the stored spelling. Names
    // that aren't those of stored files are passed over, so no path is built from them.
    if (nomeGuardadoValido(nome.toLowerCase()) && !legivel(join(pasta, nome))) {
      yield { tipo: 'documentos', descricao: `Falta o arquivo de ${nomear(comoRegistro(anexo)?.nome, processoId)}` };
    }
  }
}

/**
 * Undefined means that the index can't be used, while a missing one is an empty list; the caller
 * warns only about the former.
 */
function lerIndice(arquivo: string): readonly unknown[] | undefined {
  try {
    const valor = lerJson(arquivo) ?? [];
    return Array.isArray(valor) ? valor : undefined;
  } catch {
    return undefined;
  }
}

function* conferirRepositorio(pasta: string, nomear: Nomear): Avisos {
  // An unusable index becomes a list with one undefined, which the check below turns into a single
  // warning.
  for (const item of lerIndice(join(pasta, 'indice.json')) ?? [undefined]) {
    const registro = comoRegistro(item);
    // Ends the whole check at the first entry that is no record: warnings already given stay, and
    // later entries are not looked at.
    if (!registro) return yield { tipo: 'repositorio', descricao: 'Arquivo danificado' };
    const { id, tipo, nome, entidadeId } = registro;
    // The file of an entry is named by its id followed directly by its tipo, which carries the
    // dot, as in ".pdf".
    if (id && tipo && !legivel(join(pasta, `${id}${tipo}`))) {
      yield { tipo: 'repositorio', descricao: `Falta o arquivo de ${nomear(nome, entidadeId)}` };
    }
  }
}
