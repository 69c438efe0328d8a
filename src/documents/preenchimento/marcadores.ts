import { escaparXml } from '../../formats/escapar-xml.js';
import { MARCADOR } from '../../shared/documents/modelos-proprios.js';

/** One text of a document part, with the tag that opens it. */
interface No {
  tag: string;
  /** Where the tag begins and where the text ends, in the part. */
  de: number;
  ate: number;
  texto: string;
}

const ENTIDADES: Readonly<Record<string, string>> = { amp: '&', lt: '<', gt: '>', quot: '"', apos: "'" };

function decodificar(referencia: string, nome: string): string {
  if (!nome.startsWith('#')) return ENTIDADES[nome.toLowerCase()] ?? referencia;
  const codigo = /^#x/i.test(nome) ? Number.parseInt(nome.slice(2), 16) : Number(nome.slice(1));
  return codigo >= 1 && codigo <= 0x10ffff ? String.fromCodePoint(codigo) : referencia;
}

const semEntidades = (xml: string): string =>
  xml.includes('&') ? xml.replace(/&(#\d+|#x[\da-f]+|[a-z]+);/gi, decodificar) : xml;

/**
 * The texts of each paragraph. A text box stands in the middle of a paragraph and has paragraphs of its own, so every
 * text belongs to the innermost one that is open.
 */
function* paragrafos(xml: string): Generator<readonly No[], void> {
  const abertos: No[][] = [];
  let texto: { tag: string; de: number; inicio: number } | undefined;
  for (const { 0: tag, 1: fecha, 2: nome, index } of xml.matchAll(/<(\/?)w:([pt])(?:\s[^<>]*|\/)?>/g)) {
    if (tag.endsWith('/>')) continue;
    if (nome === 't') {
      if (fecha && texto) {
        const { inicio, ...no } = texto;
        abertos.at(-1)?.push({ ...no, ate: index, texto: semEntidades(xml.slice(inicio, index)) });
      }
      texto = fecha ? undefined : { tag, de: index, inicio: index + tag.length };
    } else if (!fecha) {
      abertos.push([]);
    } else {
      const nos = abertos.pop();
      if (nos?.length) yield nos;
    }
  }
}

interface Troca {
  inicio: number;
  fim: number;
  valor: string;
}

/** The texts of a paragraph once each value stands in the text in which its placeholder begins. */
function trocar(nos: readonly No[], trocas: readonly Troca[]): string[] {
  let fim = 0;
  let proxima = 0;
  return nos.map(({ texto }) => {
    const inicio = fim;
    fim += texto.length;
    let novo = '';
    let copiado = inicio;
    for (let troca = trocas[proxima]; troca && troca.inicio < fim; troca = trocas[++proxima]) {
      if (troca.inicio >= inicio) novo += texto.slice(copiado - inicio, troca.inicio - inicio) + troca.valor;
      copiado = Math.min(troca.fim, fim);
      if (troca.fim > fim) break;
    }
    return novo + texto.slice(copiado - inicio);
  });
}

/** Without being told, a word processor drops white space from both ends of a text. */
function escrever({ tag, texto }: No, novo: string): string {
  const abre = novo !== texto && /^\s|\s$/.test(novo) && !tag.includes('xml:space');
  return (abre ? `${tag.slice(0, -1)} xml:space="preserve">` : tag) + escaparXml(novo);
}

/**
 * Finds the placeholders of a document part, which the word processor may have cut into several texts, and reports each
 * name to `valorDe`. Answers the part with their values, or the same text when there was nothing to put in.
 */
export function preencher(xml: string, valorDe: (nome: string) => string | undefined): string {
  const trocados: { de: number; ate: number; novo: string }[] = [];
  for (const nos of paragrafos(xml)) {
    const trocas: Troca[] = [];
    const inteiro = nos.length === 1 ? nos[0]!.texto : nos.map(({ texto }) => texto).join('');
    for (const { 0: marcador, 1: nome = '', index } of inteiro.matchAll(MARCADOR)) {
      const valor = valorDe(nome.trim());
      if (valor !== undefined) trocas.push({ inicio: index, fim: index + marcador.length, valor });
    }
    if (!trocas.length) continue;
    const novos = trocar(nos, trocas);
    trocados.push(...nos.map((no, indice) => ({ de: no.de, ate: no.ate, novo: escrever(no, novos[indice]!) })));
  }
  if (!trocados.length) return xml;

  const partes: string[] = [];
  let copiado = 0;
  // A text box ends before the paragraph around it.
  for (const { de, ate, novo } of trocados.sort((a, b) => a.de - b.de)) {
    partes.push(xml.slice(copiado, de), novo);
    copiado = ate;
  }
  return partes.join('') + xml.slice(copiado);
}
