/*
 * Builds a ZIP in memory: every file's header, name and content one after another, then a central
 * directory repeating the names with checksums, sizes and offsets, then the end record that points
 * to the directory.
 */
import { crc32 } from 'node:zlib';

/** A ZIP archive of uncompressed files, for tests. */
export function montarZip(arquivos: Readonly<Record<string, string | Buffer>>): Buffer {
  const partes: Buffer[] = [];
  const diretorio: Buffer[] = [];
  let posicao = 0;
  for (const [caminho, conteudo] of Object.entries(arquivos)) {
    const nome = Buffer.from(caminho);
    const dados = Buffer.from(conteudo);
    const local = Buffer.alloc(30);
    local.writeUInt32LE(0x04034b50, 0);
    local.writeUInt16LE(nome.length, 26);
    const entrada = Buffer.alloc(46);
    entrada.writeUInt32LE(0x02014b50, 0);
    entrada.writeUInt32LE(crc32(dados), 16);
    entrada.writeUInt32LE(dados.length, 20);
    entrada.writeUInt32LE(dados.length, 24);
    entrada.writeUInt16LE(nome.length, 28);
    entrada.writeUInt32LE(posicao, 42);
    partes.push(local, nome, dados);
    diretorio.push(entrada, nome);
    // Offset of the next local header: a 5-byte name with 10 bytes of content moves it on by 30 +
    // 5 + 10 = 45.
    posicao += local.length + nome.length + dados.length;
  }
  const fim = Buffer.alloc(22);
  fim.writeUInt32LE(0x06054b50, 0);
  // Two buffers were pushed per file, so four of them mean two entries.
  fim.writeUInt16LE(diretorio.length / 2, 10);
  fim.writeUInt32LE(posicao, 16);
  return Buffer.concat([...partes, ...diretorio, fim]);
}
