/*
 * Stores, lists and returns the files attached to records. The exported functions first pass
 * checarAcessoRegistro and then use the office and id of the record it returned, so the id of a
 * file alone opens nothing. Storing also validates name and content, and writes the row and its
 * audit entry in one transaction.
 */
import { createHash, randomUUID } from 'node:crypto';
import { extname } from 'node:path';
import { erro } from '../../http/recusa.js';
import { agoraIso } from '../../shared/datas.js';
import { type ArquivoRegistro, MAIOR_ARQUIVO_DO_REGISTRO, type TipoDeRegistro } from '../../shared/server/registros.js';
import { comoTexto } from '../../shared/texto.js';
import { auditar } from '../atividade/atividade.js';
import { semInvisiveis } from '../marcas-invisiveis.js';
import { type Banco, transacao } from '../transacao.js';
import { checarAcessoRegistro } from './visibilidade.js';

/** Files of the office's records. They lie in the database, so that a copy of it holds them too. */

const MIMES: Readonly<Record<string, string>> = {
  '.pdf': 'application/pdf',
  '.docx': 'application/vnd.openxmlformats-officedocument.wordprocessingml.document',
  '.txt': 'text/plain',
};
/**
 * Used for endings that the table above lacks; the type follows from the name alone, not from the
 * content.
 */
const MIME_DESCONHECIDO = 'application/octet-stream';

/**
 * Its three placeholders are filled in this order: office, type, record. lerArquivo appends a
 * fourth for the file.
 */
const DO_REGISTRO = 'FROM anexos_centr_004 WHERE escritorio_id = ? AND tipo = ? AND registro_id = ?';

/** In the order in which they came. Their dates stand behind their contents, which would be read through for them. */
export function listarArquivos(db: Banco, token: string, tipo: TipoDeRegistro, id: string): ArquivoRegistro[] {
  const { registro } = checarAcessoRegistro(db, token, tipo, id);
  return db
    .prepare<string[], ArquivoRegistro>(`SELECT id, nome, bytes ${DO_REGISTRO} ORDER BY rowid`)
    .all(registro.escritorio_id, tipo, registro.id);
}

/** The name alone, as it may stand in any folder. */
function lerNomeDoArquivo(valor: unknown): string {
  // Splits at both separators whatever system the server runs on, so a Windows path is cut on
  // Linux too. Invisible characters go before the trim, which then also catches blanks that stood
  // behind them.
  const nome = semInvisiveis(comoTexto(valor).split(/[/\\]/).at(-1)!).trim();
  // A path that ends in a separator leaves no name and is refused, as are names made of dots
  // alone, such as "..".
  return nome && nome.length <= 255 && !/^\.+$/.test(nome) ? nome : erro('Nome de arquivo inválido');
}

function lerConteudo(base64: unknown): Buffer {
  // A value that is no string can't equal the encoded text below and is refused there. So is
  // base64 without its padding: "YQ" decodes to one byte, which encodes to "YQ==".
  const conteudo = Buffer.from(typeof base64 === 'string' ? base64 : '', 'base64');
  // What isn't base64 would be left out without a word.
  if (conteudo.toString('base64') !== base64) erro('Conteúdo do arquivo inválido');
  return conteudo.length > 0 && conteudo.length <= MAIOR_ARQUIVO_DO_REGISTRO
    ? conteudo
    : erro('O arquivo está vazio ou passa de 5 MB');
}

export function guardarArquivo(
  db: Banco,
  token: string,
  tipo: TipoDeRegistro,
  registroId: string,
  corpo: Readonly<Record<string, unknown>>,
): ArquivoRegistro {
  return transacao(db, () => {
    // Storing needs the right to edit the record; listing and reading ask for no such right.
    const { usuario, registro } = checarAcessoRegistro(db, token, tipo, registroId, 'editar');
    const nome = lerNomeDoArquivo(corpo.nome);
    const conteudo = lerConteudo(corpo.base64);
    const id = randomUUID();
    db.prepare(
      `INSERT INTO anexos_centr_004
       (id, escritorio_id, tipo, registro_id, nome, mime, bytes, sha256, conteudo, autor_id, criado_em)
       VALUES (?, ?, ?, ?, ?, ?, ?, ?, ?, ?, ?)`,
    ).run(
      id,
      registro.escritorio_id,
      tipo,
      registro.id,
      nome,
      MIMES[extname(nome).toLowerCase()] ?? MIME_DESCONHECIDO,
      conteudo.length,
      createHash('sha256').update(conteudo).digest('hex'),
      conteudo,
      usuario.id,
      agoraIso(),
    );
    // Written in the transaction of the insert, so that a file doesn't stand without its entry,
    // nor an entry without its file.
    auditar(db, `${tipo}-arquivo-incluido`, usuario.id, registro.escritorio_id, {
      registroId: registro.id,
      arquivoId: id,
    });
    return { id, nome, bytes: conteudo.length };
  });
}

export function lerArquivo(
  db: Banco,
  token: string,
  { tipo, id, arquivoId }: { tipo: TipoDeRegistro; id: string; arquivoId: string },
): { nome: string; base64: string; sha256: string } {
  const { registro } = checarAcessoRegistro(db, token, tipo, id);
  const arquivo = db
    .prepare<string[], { nome: string; sha256: string; conteudo: Buffer }>(
      `SELECT nome, sha256, conteudo ${DO_REGISTRO} AND id = ?`,
    )
    .get(registro.escritorio_id, tipo, registro.id, arquivoId);
  // A file of another record ends here just like one that doesn't exist.
  if (!arquivo) erro('Este arquivo não existe mais', 404);
  // The hash is the one taken when the file was stored, so a receiver can compare the bytes with
  // it.
  return { nome: arquivo.nome, base64: arquivo.conteudo.toString('base64'), sha256: arquivo.sha256 };
}
