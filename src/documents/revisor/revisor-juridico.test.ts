/*
 * Checks how text is taken out of Word and PDF files, and which files are refused with which
 * message. Small builders make the documents in memory, so each case shows the markup it depends
 * on. The Word cases call the extractor directly; the last test goes through real files in a
 * temporary folder and needs `pdftotext` installed, until it hides the program on purpose.
 */
import { mkdirSync, writeFileSync } from 'node:fs';
import { join } from 'node:path';
import { expect, test, vi } from 'vitest';
import { novaPasta } from '../../../testing/pasta-de-testes.js';
import { compactar } from '../../formats/compactar.js';
import { lerSaida } from '../../platform/ferramentas.js';
import { extrairDocx, lerArquivo } from './revisor-juridico.js';

/**
 * The extractor asks for this one entry only, so the archive needs none of the other parts of a
 * Word file.
 */
const docx = (corpo: string) => compactar([['word/document.xml', `<w:document>${corpo}</w:document>`]]);

test('the text of a Word document, paragraph by paragraph', () => {
  // References are read once, so `&amp;amp;` becomes `&amp;`, and numeric ones stay as written.
  // The tab adds nothing after a space, blank paragraphs leave no line, and the end of the box's
  // paragraph also ends the line around it.
  const corpo = [
    '<w:p w:rsidR="1"><w:pPr/><w:r><w:t xml:space="preserve">Souza &amp;amp; </w:t><w:tab/><w:t>Lima &#8212;</w:t></w:r></w:p>',
    '<w:p/><w:p><w:r><w:t xml:space="preserve"/></w:r></w:p>',
    '<w:p><w:r><w:t>Antes</w:t></w:r><w:txbxContent><w:p><w:t> da caixa</w:t></w:p></w:txbxContent><w:t>Depois</w:t></w:p>',
  ].join('');
  expect(extrairDocx(docx(corpo))).toBe('Souza &amp; Lima &#8212;\nAntes da caixa\nDepois\n');
  // The tab with an attribute only sets the ruler and must give no space; the bare one gives the
  // space after "Nome:".
  const ficha =
    '<w:p><w:pPr><w:tabs><w:tab w:val="left"/></w:tabs></w:pPr><w:t>Nome:</w:t><w:tab/><w:t>Maria</w:t><w:br/><w:t>Cidade: Ji</w:t><w:noBreakHyphen/><w:t>Paraná</w:t></w:p>';
  const caixa = '<w:txbxContent><w:p><w:t>Aviso</w:t></w:p></w:txbxContent>';
  // The same box stands in both branches, yet its text may come out once.
  const desenho = `<mc:AlternateContent><mc:Choice>${caixa}</mc:Choice><mc:Fallback>${caixa}</mc:Fallback></mc:AlternateContent>`;
  expect(extrairDocx(docx(ficha + desenho))).toBe('Nome: Maria\nCidade: Ji-Paraná\nAviso\n');
  expect(() => extrairDocx(docx('<w:p><w:t> </w:t></w:p>'))).toThrow('Não há texto neste arquivo do Word.');
  // Each paragraph gives four characters, so 9000 of them make 36,000, above the cap of 30,000.
  expect(extrairDocx(docx('<w:p><w:t>abc</w:t></w:p>'.repeat(9000)))).toHaveLength(30_000);
});

test('a damaged document is read as fast as a whole one', () => {
  // Processor time in microseconds, so a busy machine that makes the test wait doesn't fail it.
  // Both damaged documents share the two seconds.
  const inicio = process.cpuUsage();
  expect(() => extrairDocx(docx('<w:p><w:t>'.repeat(400_000)))).toThrow('Não há texto neste arquivo do Word.');
  expect(() => extrairDocx(docx('<w:t '.repeat(800_000)))).toThrow('Não há texto neste arquivo do Word.');
  expect(process.cpuUsage(inicio).user).toBeLessThan(2000_000);
});

/** One page that shows this. */
const pdf = (texto: string) => {
  // Keep the text plain ASCII: the stream's length below is counted in characters but has to match
  // bytes.
  const desenho = `BT /F1 12 Tf 20 200 Td (${texto}) Tj ET`;
  const fonte = '<</F1<</Type/Font/Subtype/Type1/BaseFont/Helvetica>>>>';
  return Buffer.from(`%PDF-1.4
1 0 obj<</Type/Catalog/Pages 2 0 R>>endobj
2 0 obj<</Type/Pages/Kids[3 0 R]/Count 1>>endobj
3 0 obj<</Type/Page/Parent 2 0 R/MediaBox[0 0 300 300]/Contents 4 0 R/Resources<</Font${fonte}>>>>endobj
4 0 obj<</Length ${desenho.length}>>stream
${desenho}
endstream endobj
trailer<</Root 1 0 R>>`);
};

test('only a Word document or a PDF of up to 8 MiB is read', async () => {
  const pasta = novaPasta();
  const ler = (nome: string, conteudo?: Uint8Array) => {
    if (conteudo) writeFileSync(join(pasta, nome), conteudo);
    return lerArquivo(join(pasta, nome), lerSaida);
  };
  // The extension is accepted, so only the check for a regular file can refuse this folder.
  mkdirSync(join(pasta, 'pasta.pdf'));
  expect(await ler('Peça.DOCX', docx('<w:p><w:t>Oi</w:t></w:p>'))).toEqual({
    nome: 'Peça.DOCX',
    formato: '.docx',
    texto: 'Oi\n',
  });
  await expect(ler('peça.doc', Buffer.alloc(1))).rejects.toThrow('Escolha um arquivo do Word (.docx) ou PDF.');
  await expect(ler('pasta.pdf')).rejects.toThrow('O arquivo passa de 8 MB.');
  await expect(ler('grande.docx', Buffer.alloc(8 * 1024 * 1024 + 1))).rejects.toThrow('O arquivo passa de 8 MB.');
  // Exactly 8 MiB passes the size check, so the failure comes from reading zeros as an archive.
  await expect(ler('cheio.docx', Buffer.alloc(8 * 1024 * 1024))).rejects.toThrow('O arquivo está danificado');
  expect((await ler('-peça.pdf', pdf('Excelentissimo Juiz'))).texto.trim()).toBe('Excelentissimo Juiz');
  await expect(ler('escaneado.pdf', pdf(''))).rejects.toThrow(
    'Este PDF é só uma imagem. Escreva ou cole o texto aqui.',
  );
  await expect(ler('quebrado.pdf', Buffer.from('%PDF-1.4'))).rejects.toThrow('Não foi possível ler este PDF.');
  // With only this folder on the path, the program can't be found. The PDF is the one written
  // above.
  vi.stubEnv('PATH', pasta);
  await expect(ler('-peça.pdf')).rejects.toThrow('Para abrir PDFs, instale o pdftotext (Poppler)');
  vi.unstubAllEnvs();
});
