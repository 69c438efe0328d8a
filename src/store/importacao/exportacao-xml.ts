import type { Linha } from './csv.js';
import { MAX_LINHAS } from './migracao-core.js';
import { elementos, xmlSafe, xmlText } from './xml.js';

const NOME = '\\p{L}[\\p{L}\\d_.-]*';

/** The outer elements of a record, by name. An element that is never closed is passed over, not what it holds. */
function campos(registro: string): Map<string, string> {
  // Where each name is closed, the first place last: every place is looked at once.
  const fechamentos = new Map<string, { inicio: number; fim: number }[]>();
  for (const fecha of [...registro.matchAll(new RegExp(`</(${NOME})\\s*>`, 'gu'))].reverse()) {
    const lugares = fechamentos.get(fecha[1]!) ?? [];
    lugares.push({ inicio: fecha.index, fim: fecha.index + fecha[0].length });
    fechamentos.set(fecha[1]!, lugares);
  }

  const encontrados = new Map<string, string>();
  const abertura = new RegExp(`<(${NOME})(?=[\\s/>])([^<>]*)>`, 'gu');
  for (let abre = abertura.exec(registro); abre; abre = abertura.exec(registro)) {
    const nome = abre[1]!;
    const inicio = abertura.lastIndex;
    const vazio = abre[2]!.endsWith('/');
    const lugares = fechamentos.get(nome) ?? [];
    while (lugares.length && lugares.at(-1)!.inicio < inicio) lugares.pop();
    const fecha = vazio ? { inicio, fim: inicio } : lugares.at(-1);
    if (!fecha) continue;
    if (encontrados.has(nome)) throw new Error(`Elemento duplicado: ${nome}`);
    encontrados.set(nome, xmlText(registro.slice(inicio, fecha.inicio)));
    abertura.lastIndex = fecha.fim;
  }
  return encontrados;
}

/** Reads an export whose records are `processo`, `registro`, `row` or `item` elements. */
export function parseXml(texto: string): Linha[] {
  const linhas: Linha[] = [];
  for (const { conteudo } of elementos(xmlSafe(texto), 'processo|registro|row|item')) {
    const registro = campos(conteudo);
    if (registro.size) linhas.push(Object.fromEntries(registro));
    if (linhas.length > MAX_LINHAS) throw new Error('Quantidade de registros excessiva');
  }
  if (!linhas.length) throw new Error('XML sem registros reconhecidos (<processo> ou <registro>).');
  return linhas;
}
