/*
 * Turns a title, a plain text, an optional signature image and a letterhead into a page of HTML
 * and a separate footer fragment. formaDoTexto sorts the text into lines with a role, semSobras
 * drops the surplus blank ones, and noFecho parts the rest into the body and a closing section
 * that the style keeps on one page. Title, lines and letterhead words pass through escaparXml
 * before they enter the markup.
 */
import { escaparXml } from '../../formats/escapar-xml.js';
import type { Impressao } from '../../shared/sistema.js';
import { formaDoTexto, type Linha, noFecho } from './forma-do-texto.js';
import { LEGENDA_DA_ASSINATURA, type Timbre } from './timbre.js';

/**
 * The class selectors are values of papel, so a role renamed in forma-do-texto loses its layout
 * here. The side margins of 18mm and 28mm are repeated in the footer of paraImprimir and have to
 * change together.
 */
const estilo = (cor: string): string => `
  @page { size: A4; margin: 14mm 18mm 22mm 28mm }
  body { margin: 0; font: 12pt/1.5 'Times New Roman', Tinos, 'Liberation Serif', serif; text-align: justify; overflow-wrap: anywhere }
  header { margin-bottom: 9mm; border-bottom: 0.5mm solid ${cor}; font-family: Arial, 'Liberation Sans', sans-serif }
  header::before { content: ''; display: block; height: 5mm; border-radius: 0 0 2mm 2mm; background: ${cor} }
  header:empty { border: 0 }
  header > div { display: flex; align-items: center; gap: 6mm; min-height: 15mm; padding: 3mm 0 }
  header img { max-width: 40mm; max-height: 15mm }
  header p { flex: 1; margin: 0; text-align: right; font-size: 9pt; line-height: 1.35; color: #506176 }
  header b { display: block; font-size: 13pt; color: ${cor} }
  h1 { margin: 2mm 0 9mm; font: bold 13pt Arial, 'Liberation Sans', sans-serif; text-align: center; color: ${cor} }
  h2 { margin: 4mm 0 1mm; font-size: 12pt; text-align: left; break-after: avoid }
  main p { margin: 0 0 1.4mm; text-indent: 1.1cm; orphans: 2; widows: 2 }
  main p:empty { height: 2mm; margin: 0 }
  main .inicio { margin: 0; font-weight: bold; text-align: left; text-indent: 0; break-after: avoid }
  main .inicio:empty { height: 6mm }
  main .ultimo { margin-bottom: 5mm; break-after: avoid }
  section { break-inside: avoid }
  section p { text-align: center; text-indent: 0 }
  section .afastada { margin-top: 4mm }
  section .regra.afastada { margin-top: 10mm }
  section .regra { break-after: avoid }
  figure { margin: 8mm 0 0; text-align: center }
  figure img { max-width: 240px; max-height: 90px }
  figcaption { font: 8pt Arial, 'Liberation Sans', sans-serif; color: #5b6b7e }`;

/** Blank lines part two paragraphs; more of them, and those at both ends, are only left over from writing. */
const semSobras = (linhas: readonly Linha[]): Linha[] =>
  linhas.filter(
    ({ texto }, indice) => texto.trim() || (linhas[indice - 1]?.texto.trim() && linhas[indice + 1]?.texto.trim()),
  );

const TAGS: Readonly<Partial<Record<Linha['papel'], string>>> = { titulo: 'h1', secao: 'h2' };

function linhaHtml({ papel, texto, afastada }: Linha): string {
  // A blank line becomes a p whatever its role, so no empty heading is printed; its height comes
  // from the :empty rules, which need the trimmed text below.
  const tag = (texto.trim() && TAGS[papel]) || 'p';
  return `<${tag} class="${papel}${afastada ? ' afastada' : ''}">${escaparXml(texto.trim())}</${tag}>`;
}

/**
 * Null and an empty address both give no image at all, instead of a broken one.
 */
const figura = (endereco: string | null): string => (endereco ? `<img alt="" src="${escaparXml(endereco)}">` : '');

/** The page that is printed as the PDF of a document. */
export function paraImprimir(titulo: string, texto: string, assinatura: string | null, timbre: Timbre): Impressao {
  const { nomeEscritorio, contato, corPrimaria, logo, rodape } = timbre;
  const linhas = semSobras(formaDoTexto(titulo, texto));
  // The first pass gathers the body, the second the closing. Each keeps the order of its lines.
  const [corpo, fecho] = [false, true].map((final) =>
    linhas
      .filter((linha) => noFecho(linha) === final)
      .map(linhaHtml)
      .join('\n'),
  );
  const dizeres = `<div>${figura(logo)}<p><b>${escaparXml(nomeEscritorio)}</b>${escaparXml(contato)}</p></div>`;
  // Without logo, name and contact the header holds not even a space, so header:empty matches and
  // drops the border; the coloured bar above it stays.
  const cabecalho = logo || nomeEscritorio || contato ? dizeres : '';
  const legenda = `<figure>${figura(assinatura)}<figcaption>${LEGENDA_DA_ASSINATURA}</figcaption></figure>`;
  // Chromium fills pageNumber and totalPages while it prints. Its footer does not share the page's
  // style sheet, hence the inline styles.
  return {
    html: `<!doctype html><html lang="pt-BR"><meta charset="utf-8"><title>${escaparXml(titulo)}</title><style>${estilo(corPrimaria)}</style>
<header>${cabecalho}</header>
<main>${corpo}<section>${fecho}${assinatura ? legenda : ''}</section></main></html>`,
    rodape: `<div style="display: flex; justify-content: space-between; gap: 6mm; width: 100%; margin: 0 18mm 0 28mm; padding-top: 2mm; border-top: 1px solid #c8d4e5; font: 8px Arial, 'Liberation Sans', sans-serif; color: #5b6b7e">
<span>${escaparXml(rodape || nomeEscritorio)}</span><span style="white-space: nowrap">Página <span class="pageNumber"></span> de <span class="totalPages"></span></span></div>`,
  };
}
