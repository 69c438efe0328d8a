import { bytesDe, MAX_BYTES, MAX_LOTE } from '../contracts/migracao-juridica.js';
import { MAX_TOTAL } from '../contracts/migracao-modulos.js';
import { comoTexto } from '../shared/texto.js';

/** How records of this computer travel to an office server: in packages of what it takes at once. */

export type Registro = Readonly<Record<string, unknown>>;
export type Pacote = Record<string, Registro[]>;

/** The first of several fields that says something. */
export const primeiroDe = (registro: Registro, campos: readonly string[], padrao: string): string =>
  comoTexto(campos.map((campo) => registro[campo]).find(Boolean) ?? padrao);

/** An item of a module holds texts only; lists and attachments stay behind. */
export function comoItem(registro: Registro, posicao: number): Registro {
  const simples = Object.entries(registro).filter(([, valor]) => valor === null || typeof valor !== 'object');
  return {
    idOrigem: comoTexto(registro.id),
    titulo: primeiroDe(registro, ['titulo', 'descricao', 'nome'], `Registro ${posicao}`).trim().slice(0, 180),
    descricao: primeiroDe(registro, ['descricao', 'observacoes'], 'Importação para conferência').slice(0, 8_000),
    situacao: primeiroDe(registro, ['situacao', 'status'], 'ativo').slice(0, 60),
    dados: Object.fromEntries(simples.map(([campo, valor]) => [campo, comoTexto(valor)])),
  };
}

/** Fills packages up to what a server takes at once. Records stay in their order, so that clients arrive first. */
export function empacotar(itens: readonly (readonly [tipo: string, item: Registro])[], vazio: Pacote): Pacote[] {
  const pacotes: Pacote[] = [];
  let total = 0;
  let bytes = Number.POSITIVE_INFINITY;
  for (const [tipo, item] of itens) {
    const tamanho = bytesDe(item) + 1;
    const cheio = pacotes.at(-1)?.[tipo]?.length === MAX_LOTE || total === MAX_TOTAL;
    if (cheio || bytes + tamanho > MAX_BYTES) {
      pacotes.push(structuredClone(vazio));
      total = 0;
      bytes = 200;
    }
    const pacote = pacotes.at(-1)!;
    pacote[tipo] ??= [];
    pacote[tipo].push(item);
    total++;
    bytes += tamanho;
  }
  return pacotes;
}
