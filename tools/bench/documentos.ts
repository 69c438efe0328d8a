/*
 * Times writing a Word document from plain text and filling a large Word model, each against the
 * bare compression of comparable content. The inputs are built before the timing starts. For
 * writing, the reference deflates the document XML that the writer itself produced; for filling,
 * it inflates and deflates every part of the model.
 */
import { randomBytes } from 'node:crypto';
import { deflateRawSync, inflateRawSync } from 'node:zlib';
import { gerar as escreverDocx } from '../../src/documents/minutas/docx-minimo.js';
import { gerar as preencherModelo } from '../../src/documents/preenchimento/modelos-docx.js';
import type { Valores } from '../../src/documents/preenchimento/valores.js';
import { compactar } from '../../src/formats/compactar.js';
import { zipEntries } from '../../src/formats/zip.js';
import { comparar, type Medida } from './medida.js';

const PARAGRAFO =
  'A ré obrigou-se a entregar a obra em noventa dias, o que não fez apesar das notificações e dos pagamentos no vencimento.';
const TIMBRE = { nomeEscritorio: 'Prado & Lemos', corPrimaria: '', logo: null, rodape: '', contato: '' };

/** A model as offices have them: some hundred pages and large pictures. */
function criarModelo(): Map<string, Buffer> {
  // The placeholder is split over two runs, as "{{cli" and "ente}}", so searching a single run for
  // {{cliente}} finds nothing and the filler has to join them.
  const linha = (indice: number) =>
    `<w:p w:rsidR="${indice}"><w:r><w:rPr><w:b/></w:rPr><w:t>${PARAGRAFO} {{cli</w:t></w:r><w:r><w:t>ente}}</w:t></w:r></w:p>`;
  // Random bytes hardly shrink, so the picture keeps the packed model near 19 MB, while the 4,000
  // alike paragraphs compress well.
  return new Map([
    ['[Content_Types].xml', Buffer.alloc(0)],
    ['word/document.xml', Buffer.from(Array.from({ length: 4000 }, (_, indice) => linha(indice)).join(''))],
    ['word/media/foto.png', randomBytes(19_000_000)],
  ]);
}

/** Documents as Word files. */
export async function medidas(): Promise<Medida[]> {
  // 1,600 lines of about 126 characters each, number and line break included, make some 202,000.
  const texto = Array.from({ length: 1600 }, (_, indice) => `${indice}. ${PARAGRAFO}`).join('\n');
  const documento = zipEntries(escreverDocx('Petição', texto, null, TIMBRE)).get('word/document.xml')!;
  const escrita = await comparar(
    () => escreverDocx('Petição', texto, null, TIMBRE),
    () => deflateRawSync(documento),
  );

  const partes = criarModelo();
  const modelo = compactar(partes);
  // Deflated beforehand, so that the reference starts from packed parts, as the filler does.
  const comprimidas = [...partes.values()].map((parte) => deflateRawSync(parte));
  const preenchimento = await comparar(
    () => preencherModelo(modelo, { cliente: 'Marta Oliveira' } as Valores),
    () => comprimidas.map((parte) => deflateRawSync(inflateRawSync(parte))),
    7,
  );
  return [
    { nome: 'Documento Word de 200.000 caracteres (só comprimir o mesmo texto)', ...escrita, limite: 15 },
    { nome: 'Preencher um modelo de 20 MB (abrir e comprimir as mesmas partes)', ...preenchimento, limite: 1.5 },
  ];
}
