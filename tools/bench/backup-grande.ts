/*
 * Measures exporting and restoring a backup with 500 MiB of attachments, in time against the bare
 * cryptography and disk work, and in peak memory. The module plays two parts: imported, `medidas`
 * prepares the data and `medirAparte` starts this same file as a child process for each operation;
 * started with an operation and two paths, it runs `medir` and prints the result as JSON, which
 * the parent reads back. Export has to come before restore, which reads the backup file that the
 * export left.
 */
import { spawnSync } from 'node:child_process';
import { createCipheriv, randomBytes, randomUUID, scryptSync } from 'node:crypto';
import { mkdirSync, mkdtempSync, rmSync, writeFileSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { fileURLToPath } from 'node:url';
import { descarregarTodos } from '../../src/disk/arquivo.js';
import { gravarJson } from '../../src/disk/json.js';
import { PASTA_ANEXOS } from '../../src/store/arquivos/anexos.js';
import { criar } from '../../src/store/backup/backup.js';
import { COLECOES } from '../../src/store/colecoes.js';
import { comparar, type Medida } from './medida.js';

const SENHA = 'senha do escritório';
const MIB = 1024 * 1024;
const ARQUIVOS = 500;
/** Megabytes that neither may go beyond. */
const MEMORIA = 300;

function criarAcervo(pasta: string): void {
  mkdirSync(join(pasta, PASTA_ANEXOS), { recursive: true });
  const solicitacoes = Array.from({ length: ARQUIVOS }, () => {
    const arquivo = `${randomUUID()}.pdf`;
    // Random content cannot be compressed, so each file keeps its full mebibyte whatever is done
    // to it.
    writeFileSync(join(pasta, PASTA_ANEXOS, arquivo), randomBytes(MIB));
    return { id: randomUUID(), anexo: { arquivo } };
  });
  gravarJson(join(pasta, COLECOES.solicitacoes.arquivo), solicitacoes);
}

/**
 * With N = 32768 and r = 8, scrypt needs about 128 × 32768 × 8 bytes = 32 MiB, which is already
 * Node's default ceiling, hence the higher `maxmem`.
 */
const derivar = (): Buffer => scryptSync(SENHA, randomBytes(16), 32, { N: 32768, r: 8, p: 1, maxmem: 128 * MIB });

/** Key, Base64, encryption and Base64 again, all from memory to memory. */
function trabalhoNu(): void {
  const chave = derivar();
  const cifra = createCipheriv('aes-256-gcm', chave, randomBytes(12));
  const bytes = randomBytes(MIB);
  // The same mebibyte goes through 500 times, so the full 500 MiB never stand in memory. Its
  // Base64 has 1,398,104 characters, and `latin1` turns each into one byte.
  for (let numero = 0; numero < ARQUIVOS; numero++) cifra.update(bytes.toString('base64'), 'latin1').toString('base64');
}

/** As many new files, which outlast a power cut. */
async function gravarNus(pasta: string): Promise<void> {
  // Not recursive, so it throws if the folder exists; the caller gives each repetition a new name.
  mkdirSync(pasta);
  const bytes = randomBytes(MIB);
  const arquivos = Array.from({ length: ARQUIVOS }, (_, numero) => join(pasta, String(numero)));
  for (const arquivo of arquivos) writeFileSync(arquivo, bytes);
  await descarregarTodos(arquivos);
}

interface Lugares {
  pasta: string;
  arquivo: string;
}

/** Each with its name, our work and the bare one. A restore writes a safety copy, whose key is another one. */
const OPERACOES: Readonly<
  Record<string, [nome: string, nosso: (lugares: Lugares) => unknown, nu: (lugares: Lugares) => unknown]>
> = {
  exportar: [
    'Exportar 500 MiB de arquivos (chave, AES e Base64 sozinhos)',
    ({ pasta, arquivo }) => backupDe(pasta, arquivo).exportar(undefined, SENHA),
    trabalhoNu,
  ],
  restaurar: [
    'Restaurar 500 MiB de arquivos (o mesmo, e gravar os arquivos)',
    ({ pasta, arquivo }) => backupDe(`${pasta}-${randomUUID()}`, arquivo).importar(undefined, SENHA),
    async ({ pasta }) => {
      derivar();
      trabalhoNu();
      await gravarNus(`${pasta}-${randomUUID()}`);
    },
  ],
};

/**
 * Both dialogs answer at once with the given path, so export and import run without anyone
 * choosing a file.
 */
const backupDe = (pasta: string, arquivo: string) =>
  criar({ pasta, dialogos: { abrir: async () => arquivo, salvar: async () => arquivo } });

const VEZES = 3;

/** Runs in a process of its own, whose memory nothing else fills. */
async function medir(operacao: string, lugares: Lugares): Promise<void> {
  const [, nosso, nu] = OPERACOES[operacao]!;
  // A first run outside the timing, for the memory figure. `maxRSS` is a peak in kilobytes that
  // never falls, so it must be read before `nu` runs.
  await nosso(lugares);
  // The bare work fills the memory as well.
  const pico = process.resourceUsage().maxRSS / 1024;
  const tempos = await comparar(
    () => nosso(lugares),
    () => nu(lugares),
    VEZES,
  );
  // The parent parses all of standard output as JSON, so nothing else may be printed there in this
  // process.
  console.log(JSON.stringify({ ...tempos, pico }));
}

function medirAparte(operacao: string, { pasta, arquivo }: Lugares): Medida {
  const programa = ['--import', 'tsx', fileURLToPath(import.meta.url), operacao, pasta, arquivo];
  const { stdout, stderr } = spawnSync(process.execPath, programa, { encoding: 'utf8' });
  // No output means that the child failed before its result, and its error text becomes the
  // message here.
  if (!stdout) throw new Error(stderr);
  const { pico, ...tempos } = JSON.parse(stdout);
  const nome = `${OPERACOES[operacao]![0]}, com até ${pico.toFixed(0)} MB de memória`;
  // Too much memory stops the benchmark with an error, whereas a slow time is only reported
  // against its limit.
  if (pico > MEMORIA) throw new Error(`Memória demais: ${nome}`);
  return { nome, ...tempos, limite: 1.3 };
}

export async function medidas(): Promise<Medida[]> {
  const raiz = mkdtempSync(join(tmpdir(), 'vestorin-bench-'));
  try {
    const lugares = { pasta: join(raiz, 'dados'), arquivo: join(raiz, 'copia.vestorinbackup') };
    criarAcervo(lugares.pasta);
    // Keys keep the order in which they are written, so `exportar` runs before `restaurar`.
    return Object.keys(OPERACOES).map((operacao) => medirAparte(operacao, lugares));
  } finally {
    rmSync(raiz, { recursive: true, force: true });
  }
}

const [, , operacao = '', pasta, arquivo] = process.argv;
// Must stay at the end, since `medir` uses constants declared above that exist only once their
// lines have run. When imported by the benchmark runner, the arguments are group names and match
// no operation, so nothing starts here.
if (Object.hasOwn(OPERACOES, operacao) && pasta && arquivo) await medir(operacao, { pasta, arquivo });
