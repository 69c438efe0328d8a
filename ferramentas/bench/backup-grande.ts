/*
 * Measures how long a backup of 500 files of 1 MiB takes to export and to restore, and how much
 * memory it needs at its peak. `medidas` makes the files and starts this same module twice as a
 * child process, with the operation in its arguments; the last line recognises those arguments and
 * runs `medir`, whose one line of JSON is the answer.
 */
import { spawnSync } from 'node:child_process';
import { createCipheriv, randomBytes, randomUUID, scryptSync } from 'node:crypto';
import { mkdirSync, mkdtempSync, rmSync, writeFileSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { fileURLToPath } from 'node:url';
import { gravarJson } from '../../src/disco/json.js';
import { PASTA_ANEXOS } from '../../src/store/arquivos/anexos.js';
import { criar } from '../../src/store/backup/backup.js';
import { COLECOES } from '../../src/store/colecoes.js';
import type { Medida } from './medida.js';

const SENHA = 'senha do escritório';
const MIB = 1024 * 1024;
const ARQUIVOS = 500;

function criarAcervo(pasta: string): void {
  mkdirSync(join(pasta, PASTA_ANEXOS), { recursive: true });
  // Each file gets a request that names it, so that the records and the folder of attachments
  // agree.
  const solicitacoes = Array.from({ length: ARQUIVOS }, () => {
    const arquivo = `${randomUUID()}.pdf`;
    writeFileSync(join(pasta, PASTA_ANEXOS, arquivo), randomBytes(MIB));
    return { id: randomUUID(), anexo: { arquivo } };
  });
  gravarJson(join(pasta, COLECOES.solicitacoes.arquivo), solicitacoes);
}

/** Key, Base64, encryption and Base64 again, all from memory to memory. */
function trabalhoNu(): void {
  // The key needs 128 × 32768 × 8 bytes, which is 32 MiB and already Node's whole default
  // allowance; hence the larger `maxmem`.
  const chave = scryptSync(SENHA, randomBytes(16), 32, { N: 32768, r: 8, p: 1, maxmem: 128 * MIB });
  const cifra = createCipheriv('aes-256-gcm', chave, randomBytes(12));
  const bytes = randomBytes(MIB);
  for (let numero = 0; numero < ARQUIVOS; numero++) cifra.update(bytes.toString('base64'), 'latin1').toString('base64');
}

/** Runs in a process of its own, whose memory nothing else fills. */
async function medir(operacao: 'exportar' | 'importar', pasta: string, arquivo: string): Promise<void> {
  const backup = criar({ pasta, dialogos: { abrir: async () => arquivo, salvar: async () => arquivo } });
  const inicio = performance.now();
  await backup[operacao](undefined, SENHA);
  const nosso = performance.now() - inicio;
  // Read before the reference runs, whose own memory would otherwise count in the peak. The system
  // gives KiB, and the division makes MiB of them.
  const pico = process.resourceUsage().maxRSS / 1024;
  const referencias = [1, 2, 3].map(() => {
    const comeco = performance.now();
    trabalhoNu();
    return performance.now() - comeco;
  });
  // The middle one of the three references. This has to be the only thing printed, because the
  // parent parses the whole output.
  console.log(JSON.stringify({ nosso, referencia: referencias.sort((a, b) => a - b)[1], pico }));
}

export async function medidas(): Promise<Medida[]> {
  const raiz = mkdtempSync(join(tmpdir(), 'vestorin-bench-'));
  try {
    const pasta = join(raiz, 'dados');
    criarAcervo(pasta);
    const arquivo = join(raiz, 'copia.vestorinbackup');
    const rodar = (operacao: string, em: string): { nosso: number; referencia: number; pico: number } => {
      // `tsx` lets the child run this TypeScript file directly.
      const argumentos = ['--import', 'tsx', fileURLToPath(import.meta.url), operacao, em, arquivo];
      const { stdout, stderr } = spawnSync(process.execPath, argumentos, { encoding: 'utf8' });
      // A child that failed before its result has printed nothing, and what it wrote to the error
      // output says why.
      if (!stdout) throw new Error(stderr);
      return JSON.parse(stdout);
    };
    const exportar = rodar('exportar', pasta);
    // Goes into a folder other than the source, and needs the copy that the export has just
    // written.
    const restaurar = rodar('importar', join(raiz, 'outro'));
    const linha = (nome: string, { nosso, referencia, pico }: typeof exportar): Medida => ({
      nome: `${nome} 500 MiB de arquivos, com pico de ${pico.toFixed(0)} MB de memória (chave, AES e Base64 sozinhos)`,
      nosso,
      referencia,
      limite: 1.3,
    });
    return [linha('Exportar', exportar), linha('Restaurar', restaurar)];
  } finally {
    rmSync(raiz, { recursive: true, force: true });
  }
}

const [, , operacao, pasta, arquivo] = process.argv;
// An ordinary import has no such arguments and measures nothing.
if ((operacao === 'exportar' || operacao === 'importar') && pasta && arquivo) await medir(operacao, pasta, arquivo);
