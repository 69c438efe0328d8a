import { type Linha, MAX_LINHAS } from '../../formatos/tabela.js';
import { elementos, xmlSafe, xmlText } from '../../formatos/xml.js';

const NOME = '\\p{L}[\\p{L}\\d_.-]*';

/** The outer elements of a record, by name. An element that is never closed is passed over, not what it holds. */
function campos(registro: string): Map<string, string> {
  const abertura = new RegExp(`<(${NOME})(?=[\\s/>])([^<>]*)>`, 'gu');
  const fechamento = new RegExp(`</(${NOME})\\s*>`, 'gu');
  // Where each name is closed for the last time: no search for a closing tag then runs in vain.
  const ultimos = new Map<string, number>();
  for (const fecha of registro.matchAll(fechamento)) ultimos.set(fecha[1]!, fecha.index);

  function fimDe(nome: string, inicio: number): number | undefined {
    if ((ultimos.get(nome) ?? 0) < inicio) return undefined;
    fechamento.lastIndex = inicio;
    let fecha = fechamento.exec(registro);
    while (fecha && fecha[1] !== nome) fecha = fechamento.exec(registro);
    return fecha?.index;
  }

  const encontrados = new Map<string, string>();
  for (let abre = abertura.exec(registro); abre; abre = abertura.exec(registro)) {
    const nome = abre[1]!;
    const inicio = abertura.lastIndex;
    const fim = abre[2]!.endsWith('/') ? inicio : fimDe(nome, inicio);
    if (fim === undefined) continue;
    if (encontrados.has(nome)) throw new Error(`Elemento duplicado: ${nome}`);
    encontrados.set(nome, xmlText(registro.slice(inicio, fim)));
    abertura.lastIndex = fim;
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
