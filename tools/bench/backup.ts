/*
 * Times a full backup export against the bare work it can't avoid. A temporary office is filled
 * and given random attachments, and the text a backup would hold is built once, outside the
 * timing. The real export and trabalhoNu then run under comparar with the same password, each
 * writing inside the same temporary root, which is removed even when a measurement throws.
 */
import { createCipheriv, randomBytes, randomUUID, scryptSync } from 'node:crypto';
import { mkdirSync, mkdtempSync, rmSync, writeFileSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { gravarArquivo } from '../../src/disk/arquivo.js';
import { gravarJson } from '../../src/disk/json.js';
import { PASTA_ANEXOS } from '../../src/store/arquivos/anexos.js';
import { criar } from '../../src/store/backup/backup.js';
import { dadosParaBackup, textoDoBackup } from '../../src/store/backup/conteudo-a-gravar.js';
import { COLECOES } from '../../src/store/colecoes.js';
import { criarEscritorioGrande } from '../../testing/escritorio.js';
import { comparar, type Medida } from './medida.js';

const SENHA = 'senha do escritório';

/** Gives 100 document requests of an office a file of 200 KiB each. */
function anexarDocumentos(pasta: string): Buffer[] {
  const arquivo = join(pasta, 'documentos-demo.json');
  const documentos = Array.from({ length: 100 }, () => ({
    nome: `${randomUUID()}.pdf`,
    bytes: randomBytes(200 * 1024),
  }));
  // The name stored in each request must match a file in the attachments folder, so both come from
  // the same documentos entry. The buffers are returned for the reference to encode again.
  const solicitacoes = COLECOES.solicitacoes.ler(pasta);
  gravarJson(
    arquivo,
    solicitacoes.map((solicitacao, indice) => ({ ...solicitacao, anexo: { arquivo: documentos[indice]?.nome } })),
  );
  mkdirSync(join(pasta, PASTA_ANEXOS));
  for (const { nome, bytes } of documentos) writeFileSync(join(pasta, PASTA_ANEXOS, nome), bytes);
  return documentos.map(({ bytes }) => bytes);
}

/** Key, Base64, encryption and Base64 again, and as many bytes on the disk. */
function trabalhoNu(documentos: readonly Buffer[], texto: Buffer, arquivo: string): void {
  // 128 × 32768 × 8 is 32 MiB, which already fills Node's default scrypt limit; without the larger
  // maxmem the call would throw.
  const chave = scryptSync(SENHA, randomBytes(16), 32, { N: 32768, r: 8, p: 1, maxmem: 128 * 1024 * 1024 });
  for (const documento of documentos) documento.toString('base64');
  // GCM works as a stream, so update gives back as many bytes as it gets; Base64 then makes four
  // characters of every three.
  gravarArquivo(arquivo, createCipheriv('aes-256-gcm', chave, randomBytes(12)).update(texto).toString('base64'));
}

export async function medidas(): Promise<Medida[]> {
  const raiz = mkdtempSync(join(tmpdir(), 'vestorin-bench-'));
  const pasta = join(raiz, 'dados');
  try {
    mkdirSync(pasta);
    criarEscritorioGrande(pasta);
    const documentos = anexarDocumentos(pasta);
    const texto = Buffer.from([...textoDoBackup({ ...dadosParaBackup(pasta), banco: Buffer.alloc(0) })].join(''));
    const arquivo = join(raiz, 'copia.vestorinbackup');
    // The save dialog is replaced by a fixed path, so nobody has to answer it and each run writes
    // to the same file.
    const backup = criar({ pasta, dialogos: { abrir: async () => undefined, salvar: async () => arquivo } });
    const tempos = await comparar(
      () => backup.exportar(undefined, SENHA),
      () => trabalhoNu(documentos, texto, join(raiz, 'nu')),
    );
    const nome = 'Exportar um backup com 20 MiB de documentos (chave, AES, Base64 e gravação sozinhos)';
    return [{ nome, ...tempos, limite: 1.3 }];
  } finally {
    rmSync(raiz, { recursive: true, force: true });
  }
}
