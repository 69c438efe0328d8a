import { createHash } from 'node:crypto';
import { readFileSync, rmSync, writeFileSync } from 'node:fs';
import { basename, extname, win32 } from 'node:path';
import { tamanhoAceito } from '../disk/arquivos-guardados.js';
import type { DocumentoImportado } from '../shared/documents/ia.js';
import type { Atendentes } from '../shared/pedidos.js';
import type { pedidosDeDocumentoDoMembro } from '../shared/server/pesquisa-e-revisao.js';
import { MAIOR_ARQUIVO_DO_REGISTRO, type pedidosDeArquivosDoRegistro } from '../shared/server/registros.js';
import type { Dialogos } from '../shared/sistema.js';
import { comoRegistro, comoTexto } from '../shared/texto.js';
import { caminhoDe } from './atendentes.js';
import type { ClienteOperacional } from './cliente-operacional.js';

interface Opcoes {
  operacional: ClienteOperacional;
  dialogos: Dialogos;
  /** Reads a Word file or a PDF for the reviewer. */
  lerDocumento(caminho: string): Promise<DocumentoImportado>;
}

const TEMPO_MS = 65_000;

const TIPOS = ['pdf', 'docx', 'txt'];

/**
 * The name without any folder before it: a colleague gave it, and it must not choose where the copy goes. Nor does a
 * contract become a program: whatever can't be attached is proposed as a text.
 */
function nomeProposto(nome: unknown): string {
  const simples = win32
    .basename(comoTexto(nome))
    .replace(/\p{C}/gu, '')
    // Windows leaves them out at the end, and another ending would come to light.
    .replace(/[\s.]+$/, '')
    .trim();
  const proposto = simples || 'arquivo';
  return TIPOS.includes(extname(proposto).slice(1).toLowerCase()) ? proposto : `${proposto}.txt`;
}

/** The file as it left its sender, or a refusal. */
function conferir(resposta: unknown): { nome: string; bytes: Buffer } {
  const { nome, base64, sha256 } = comoRegistro(comoRegistro(resposta)?.arquivo) ?? {};
  const bytes = Buffer.from(comoTexto(base64), 'base64');
  if (bytes.length > MAIOR_ARQUIVO_DO_REGISTRO || createHash('sha256').update(bytes).digest('hex') !== sha256) {
    throw new Error('O arquivo chegou danificado. Tente de novo');
  }
  return { nome: nomeProposto(nome), bytes };
}

/** Writes a file that wasn't there; what can't be written whole doesn't stay. */
function gravarNovo(caminho: string, bytes: Buffer): void {
  try {
    writeFileSync(caminho, bytes, { flag: 'wx', mode: 0o600, flush: true });
  } catch (erro) {
    if ((erro as NodeJS.ErrnoException).code === 'EEXIST') {
      throw new Error(`Já existe um arquivo com o nome ${basename(caminho)}. Escolha outro nome.`);
    }
    rmSync(caminho, { force: true });
    throw erro;
  }
}

/** Files between this computer and the office server. The pages only name the record: they never hold a file. */
export function atendentesDeArquivosDoServidor({
  operacional,
  dialogos,
  lerDocumento,
}: Opcoes): Atendentes<typeof pedidosDeArquivosDoRegistro & typeof pedidosDeDocumentoDoMembro> {
  return {
    async operacionalArquivoEnviar({ janela }, tipo, id) {
      const caminho = await dialogos.abrir({
        janela,
        titulo: 'Anexar arquivo',
        filtro: { nome: 'PDF, Word ou texto', extensoes: TIPOS },
      });
      if (!caminho) return { cancelado: true };
      if (!tamanhoAceito(caminho, MAIOR_ARQUIVO_DO_REGISTRO, 1))
        throw new Error('O arquivo está vazio ou passa de 5 MB');
      const dados = { nome: basename(caminho), base64: readFileSync(caminho).toString('base64') };
      const rota = caminhoDe('{}/{}/arquivos', [tipo, id]);
      // Files are never taken out: the same one once more, after an answer got lost, is the one that is there.
      const chave = createHash('sha256').update(`${dados.nome} ${dados.base64}`).digest('hex');
      return (await operacional.chamar(rota, { method: 'POST', dados, tempo: TEMPO_MS, chave })) as object;
    },

    async operacionalArquivoBaixar({ janela }, tipo, id, arquivoId) {
      const rota = caminhoDe('{}/{}/arquivos/{}', [tipo, id, arquivoId]);
      const { nome, bytes } = conferir(await operacional.chamar(rota, { tempo: TEMPO_MS }));
      const destino = await dialogos.salvar({
        janela,
        titulo: 'Salvar cópia',
        nome,
        filtro: { nome: 'Arquivo', extensoes: [extname(nome).slice(1)] },
        semTrocar: true,
      });
      if (!destino) return { cancelado: true };
      gravarNovo(destino, bytes);
      return { salvo: true, nome: basename(destino) };
    },

    async operacionalImportarDocumentoIA({ janela }) {
      const { ativado } = await operacional.status();
      if (!ativado) throw new Error('Peça ao gerente do escritório que inclua você na equipe.');
      const caminho = await dialogos.abrir({
        janela,
        titulo: 'Escolher o documento',
        filtro: { nome: 'Word e PDF', extensoes: ['docx', 'pdf'] },
      });
      return caminho ? lerDocumento(caminho) : { cancelado: true };
    },
  };
}
