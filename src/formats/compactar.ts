import { crc32, deflateRawSync } from 'node:zlib';

/** The fields that a file's own header and its entry in the directory have in common. */
function descrever(nome: Buffer, conteudo: Uint8Array, comprimido: Buffer): Buffer {
  const campos = Buffer.alloc(26);
  campos.writeUInt16LE(20, 0); // the version of the format that reads it
  campos.writeUInt16LE(8, 4); // deflated
  campos.writeUInt32LE(crc32(conteudo), 10);
  campos.writeUInt32LE(comprimido.length, 14);
  campos.writeUInt32LE(conteudo.length, 18);
  campos.writeUInt16LE(nome.length, 22);
  return campos;
}

const LOCAL = Buffer.from('PK\x03\x04');
const DIRETORIO = Buffer.from('PK\x01\x02\x14\0');
const FIM = Buffer.from('PK\x05\x06\0\0\0\0');

/** A ZIP archive of these files, in their order; a text is kept as UTF-8. */
export function compactar(entradas: Iterable<readonly [nome: string, conteudo: string | Uint8Array]>): Buffer {
  const arquivos: Buffer[] = [];
  const diretorio: Buffer[] = [];
  let posicao = 0;
  let quantas = 0;
  for (const [caminho, conteudo] of entradas) {
    const nome = Buffer.from(caminho);
    const dados = typeof conteudo === 'string' ? Buffer.from(conteudo) : conteudo;
    const comprimido = deflateRawSync(dados);
    const campos = descrever(nome, dados, comprimido);
    const onde = Buffer.alloc(14);
    onde.writeUInt32LE(posicao, 10);
    arquivos.push(LOCAL, campos, nome, comprimido);
    diretorio.push(DIRETORIO, campos, onde, nome);
    posicao += LOCAL.length + campos.length + nome.length + comprimido.length;
    quantas++;
  }
  const final = Buffer.alloc(14);
  final.writeUInt16LE(quantas, 0);
  final.writeUInt16LE(quantas, 2);
  final.writeUInt32LE(
    diretorio.reduce((total, { length }) => total + length, 0),
    4,
  );
  final.writeUInt32LE(posicao, 8);
  return Buffer.concat([...arquivos, ...diretorio, FIM, final]);
}
