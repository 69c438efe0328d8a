import { type ElementoXml, elementosXml, textoXml } from '../../formats/arvore-xml.js';
import { type Linha, MAX_LINHAS } from '../../formats/tabela.js';
import { LIMIT } from '../../formats/zip.js';

const REGISTROS = ['processo', 'registro', 'row', 'item'];

/**
 * What older systems write without minding the rules: a bare "&", references in capitals, control characters.
 * CDATA sections already say what they mean.
 */
const DESCUIDOS =
  /<!\[CDATA\[[\s\S]*?(?:\]\]>|$)|[\u0000-\u0008\u000b\u000c\u000e-\u001f]|&(?:(amp|lt|gt|quot|apos|#\d+|#x[\da-f]+);)?/gi;

const corrigir = (texto: string): string =>
  texto.replace(DESCUIDOS, (trecho, referencia: string | undefined) => {
    if (referencia) return `&${referencia.toLowerCase()};`;
    if (trecho === '&') return '&amp;';
    return trecho.startsWith('<') ? trecho : '';
  });

const ehRegistro = (nome: string): boolean => REGISTROS.includes(nome.toLowerCase());

function lerRegistro({ filhos }: ElementoXml): Linha {
  const campos = new Map<string, string>();
  for (const filho of filhos) {
    if (typeof filho === 'string') continue;
    if (campos.has(filho.nome)) throw new Error(`O arquivo tem dois campos “${filho.nome}” no mesmo registro`);
    campos.set(filho.nome, textoXml(filho).trim());
  }
  return Object.fromEntries(campos);
}

/**
 * Reads an export whose records are `processo`, `registro`, `row` or `item` elements, the outermost ones: what is named
 * like one inside a record belongs to it.
 */
export function parseXml(texto: string): Linha[] {
  if (texto.length > LIMIT) throw new Error('O arquivo passa de 24 MB');
  const linhas: Linha[] = [];
  for (const elemento of elementosXml(corrigir(texto), ehRegistro)) {
    const linha = lerRegistro(elemento);
    if (Object.keys(linha).length) linhas.push(linha);
    if (linhas.length > MAX_LINHAS) throw new Error('O arquivo tem registros demais');
  }
  if (!linhas.length) throw new Error('Não há processos neste arquivo.');
  return linhas;
}
