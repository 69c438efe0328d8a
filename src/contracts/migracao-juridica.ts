import { erro } from '../http/recusa.js';
import { comoRegistro, comoTexto } from '../shared/texto.js';

/** What a package with clients and lawsuits of a desktop may hold, as the desktop and both office servers check it. */

export const MAX_LOTE = 150;
/** Of the whole package as compact JSON. */
export const MAX_BYTES = 900_000;

const MAIOR_REGISTRO = 50_000;
const MAIOR_LISTA = 300;
const NIVEIS = 8;
/** Names by which an object could change what others inherit. */
const NOMES_PROIBIDOS = ['__proto__', 'prototype', 'constructor'];

type Lista = 'clientes' | 'processos';

export interface ItemDoLote {
  idOrigem: string;
  titulo: string;
  /** The local id of a lawsuit's client. */
  referencia: string | null;
  conteudo: Record<string, unknown>;
}
type LoteMigracaoJuridica = Record<Lista, ItemDoLote[]>;

/** A text nested deeper than the JSON writer can follow is no failure of ours. */
export function bytesDe(valor: unknown): number {
  try {
    return Buffer.byteLength(JSON.stringify(valor));
  } catch {
    return erro('Estrutura de registro muito profunda');
  }
}

function conferirForma(valor: unknown, nivel = 0): void {
  if (nivel > NIVEIS) erro('Estrutura de registro muito profunda');
  if (valor === null || typeof valor === 'string' || typeof valor === 'boolean' || Number.isFinite(valor)) return;
  if (Array.isArray(valor)) {
    if (valor.length > MAIOR_LISTA) erro('Lista do registro muito extensa');
    for (const item of valor) conferirForma(item, nivel + 1);
    return;
  }
  for (const [nome, membro] of Object.entries(comoRegistro(valor) ?? erro('Tipo de dado inválido no registro'))) {
    if (NOMES_PROIBIDOS.includes(nome) || nome.length > 100) erro('Campo de registro inválido');
    conferirForma(membro, nivel + 1);
  }
}

function idLocal(valor: unknown): string {
  const id = comoTexto(valor || '');
  return /^[\w-]{1,128}$/.test(id) ? id : erro('Identificador local inválido');
}

const tituloDe = ({ nome, razaoSocial, cliente, numero, numeroInterno, area }: Record<string, unknown>, lista: Lista) =>
  comoTexto(lista === 'clientes' ? nome || razaoSocial : cliente || numero || numeroInterno || area).trim();

function prepararLista(registros: unknown[], lista: Lista): ItemDoLote[] {
  const vistos = new Set<string>();
  return registros.map((entrada) => {
    const registro = comoRegistro(entrada) ?? erro(`Registro inválido: ${lista}`);
    conferirForma(registro);
    const idOrigem = idLocal(registro.id);
    if (vistos.has(idOrigem)) erro(`Identificador duplicado no pacote: ${lista}`);
    vistos.add(idOrigem);
    if (bytesDe(registro) > MAIOR_REGISTRO) erro('Registro individual excede 50 KB');
    const titulo = tituloDe(registro, lista);
    if (!titulo || titulo.length > 200) erro(`Nome ou identificação não informada em ${lista}`);
    const temCliente = lista === 'processos' && comoTexto(registro.clienteId) !== '';
    return {
      idOrigem,
      titulo: titulo.slice(0, 180),
      referencia: temCliente ? idLocal(registro.clienteId) : null,
      conteudo: structuredClone(registro),
    };
  });
}

/**
 * The history of a former program comes with its lawsuit's own page only: a list of them would weigh more than a desktop
 * accepts.
 */
export function semHistorico<R extends { conteudo?: Readonly<Record<string, unknown>> | null }>(registro: R): R {
  if (!registro.conteudo?.historicoMigrado) return registro;
  const { historicoMigrado: _historico, ...conteudo } = registro.conteudo;
  return { ...registro, conteudo };
}

export function preparar(pacote: unknown): LoteMigracaoJuridica {
  const { clientes, processos, ...outras } = comoRegistro(pacote) ?? erro('Pacote de migração inválido');
  if (Object.keys(outras).length) erro('Pacote contém categorias não autorizadas nesta etapa');
  if (!Array.isArray(clientes) || !Array.isArray(processos)) return erro('Informe as listas de clientes e processos');
  const maior = Math.max(clientes.length, processos.length);
  if (!maior || maior > MAX_LOTE) erro(`Lote vazio ou superior ao limite de ${MAX_LOTE} registros por tipo`);
  if (bytesDe(pacote) > MAX_BYTES) erro('Lote excede 900 KB; reduza a quantidade de registros');
  return { clientes: prepararLista(clientes, 'clientes'), processos: prepararLista(processos, 'processos') };
}
