import { readFileSync, statSync } from 'node:fs';
import { basename, extname, resolve } from 'node:path';
import { zipEntries } from '../../formats/zip.js';
import type { DocumentoImportado } from '../../shared/documents/ia.js';
import type { LerSaida } from '../../shared/sistema.js';
import { comoRegistro } from '../../shared/texto.js';

const MAIOR_ARQUIVO = 8 * 1024 * 1024;
const MAIOR_TEXTO = 30_000;

const ENTIDADES: Readonly<Record<string, string>> = { amp: '&', lt: '<', gt: '>', quot: '"', apos: "'" };
const decodificar = (texto: string): string =>
  texto.replace(/&(amp|lt|gt|quot|apos);/g, (_, nome: string) => ENTIDADES[nome]!);

/**
 * A text of the document, or what stands between texts. No text holds a tag, so a damaged document is read as fast. A tab
 * with attributes is one of the ruler's.
 */
const TEXTO_OU_MARCA =
  /<w:t(?:\s[^<>]*)?>([^<]*)<\/w:t>|<(\/w:p|w:tab|w:noBreakHyphen|w:(?:br|cr)(?:\s[^<>]*)?|\/?mc:Fallback)\s*\/?>/g;

export function extrairDocx(bytes: Uint8Array): string {
  const principal = zipEntries(bytes, 'O arquivo do Word é grande demais. Copie o texto e cole aqui.').get(
    'word/document.xml',
  );
  if (!principal) throw new Error('O arquivo do Word está danificado.');
  let texto = '';
  let linha = '';
  /** A drawing is written twice, the second time for programs that don't know the first way. */
  let repetido = false;
  for (const [, trecho, marca = ''] of principal.toString('utf8').matchAll(TEXTO_OU_MARCA)) {
    if (marca.endsWith('mc:Fallback')) repetido = !marca.startsWith('/');
    if (repetido) continue;
    if (trecho !== undefined) linha += decodificar(trecho);
    else if (marca === 'w:tab') linha += /\s$/.test(linha) ? '' : ' ';
    else if (marca === 'w:noBreakHyphen') linha += '-';
    else if (/^w:[bc]r/.test(marca)) linha += '\n';
    else if (marca === '/w:p') {
      if (linha.trim()) texto += `${linha}\n`;
      linha = '';
      if (texto.length > MAIOR_TEXTO) break;
    }
  }
  if (!texto) throw new Error('Não há texto neste arquivo do Word.');
  return texto.slice(0, MAIOR_TEXTO);
}

async function extrairPdf(caminho: string, lerSaida: LerSaida): Promise<string> {
  const argumentos = ['-layout', '-enc', 'UTF-8', resolve(caminho), '-'];
  const limites = { tempoMs: 12_000, limiteBytes: 1024 * 1024, inicioBasta: true } as const;
  const texto = await lerSaida('pdftotext', argumentos, limites).catch((erro) => {
    throw new Error(
      comoRegistro(erro)?.code === 'ENOENT'
        ? 'Para abrir PDFs, instale o pdftotext (Poppler), ou copie o texto e cole aqui.'
        : 'Não foi possível ler este PDF. Copie o texto e cole aqui.',
    );
  });
  if (!texto.trim()) throw new Error('Este PDF é só uma imagem. Escreva ou cole o texto aqui.');
  return texto.slice(0, MAIOR_TEXTO);
}

/** The plain text of a file that the user chose for review; the file stays as it is. */
export async function lerArquivo(caminho: unknown, lerSaida: LerSaida): Promise<DocumentoImportado> {
  if (typeof caminho !== 'string' || !caminho) throw new Error('Escolha o documento.');
  const formato = extname(caminho).toLowerCase();
  if (formato !== '.docx' && formato !== '.pdf') throw new Error('Escolha um arquivo do Word (.docx) ou PDF.');
  const estado = statSync(caminho);
  if (!estado.isFile() || estado.size > MAIOR_ARQUIVO) throw new Error('O arquivo passa de 8 MB.');
  const texto = formato === '.docx' ? extrairDocx(readFileSync(caminho)) : await extrairPdf(caminho, lerSaida);
  return { nome: basename(caminho), formato, texto };
}
