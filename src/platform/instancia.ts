import { createHash } from 'node:crypto';
import { closeSync, constants, existsSync, mkdirSync, openSync, realpathSync, rmSync } from 'node:fs';
import { connect, createServer, type Server } from 'node:net';
import { basename, dirname, join } from 'node:path';
import { setTimeout as esperar } from 'node:timers/promises';
import { PASTA_DE_EXECUCAO } from './pastas.js';

interface Instancia {
  /** Lets the next start take the data folder over; a process that ends does so by itself. */
  liberar(): void;
}

interface Pedido {
  /** The data folder; it need not exist yet. */
  pasta: string;
  /** Another start asks this one to come forward; false: it is quitting, and the other one shall take over. */
  aoChamar: () => unknown;
}

/** Where the live core of a data folder answers. The system frees the first two when the process ends. */
function enderecoDe(pasta: string, sistema: NodeJS.Platform): string {
  const vizinhas = dirname(pasta);
  mkdirSync(vizinhas, { recursive: true });
  // Two homes may share a data folder through links.
  const real = existsSync(pasta) ? realpathSync.native(pasta) : join(realpathSync.native(vizinhas), basename(pasta));
  const digesto = createHash('sha256').update(real).digest('hex');
  if (sistema === 'linux') return `\0vestorin-${digesto}`;
  if (sistema === 'win32') return `\\\\.\\pipe\\vestorin-${digesto}`;
  const execucao = join(vizinhas, PASTA_DE_EXECUCAO);
  mkdirSync(execucao, { recursive: true, mode: 0o700 });
  return join(execucao, `${basename(pasta)}.sock`);
}

/** Opens a file that only one process at a time may have open (macOS); undefined while another one has. */
function trancar(arquivo: string): number | undefined {
  const O_EXLOCK = 0x20;
  const O_NONBLOCK = 0x4;
  try {
    return openSync(arquivo, constants.O_RDWR | constants.O_CREAT | O_EXLOCK | O_NONBLOCK, 0o600);
  } catch (erro) {
    if ((erro as NodeJS.ErrnoException).code === 'EAGAIN') return undefined;
    throw erro;
  }
}

/** Undefined when the address is taken. */
function atender(endereco: string, aoChamar: Pedido['aoChamar']): Promise<Server | undefined> {
  return new Promise((resolver, rejeitar) => {
    const servidor = createServer((conexao) => {
      // The other start may have given up waiting while a long operation ran here.
      conexao.on('error', () => {});
      conexao.end(aoChamar() === false ? '' : 'ok');
    });
    servidor.once('error', (erro: NodeJS.ErrnoException) => {
      if (erro.code === 'EADDRINUSE') resolver(undefined);
      else rejeitar(erro);
    });
    servidor.listen(endereco, () => resolver(servidor.unref()));
  });
}

async function tomar(
  endereco: string,
  aoChamar: Pedido['aoChamar'],
  sistema: NodeJS.Platform,
): Promise<Instancia | undefined> {
  if (sistema === 'linux' || sistema === 'win32') {
    const servidor = await atender(endereco, aoChamar);
    return servidor && { liberar: () => void servidor.close() };
  }
  const tranca = trancar(`${endereco}.lock`);
  if (tranca === undefined) return undefined;
  // A crash leaves the socket's file; whoever holds the lock may replace it.
  rmSync(endereco, { force: true });
  const servidor = await atender(endereco, aoChamar);
  return {
    liberar() {
      servidor?.close();
      closeSync(tranca);
    },
  };
}

const ESPERA_DA_RESPOSTA = 5000;

/** Asks the live core to come forward. False when nobody answers there any more, or not yet. */
function chamar(endereco: string): Promise<boolean> {
  return new Promise((resolver) => {
    const conexao = connect(endereco);
    // A core in the middle of a long operation reads the request when that is done.
    conexao.setTimeout(ESPERA_DA_RESPOSTA, () => {
      resolver(true);
      conexao.destroy();
    });
    conexao.on('error', () => {});
    conexao.once('data', () => resolver(true));
    conexao.once('close', () => resolver(false));
  });
}

/** How long a core may take from its last window to its end. */
const ESPERA_DO_FIM = 30_000;

/**
 * Makes this process the one live core of a data folder. Undefined when another process is that already: it was
 * asked to come forward, and this start ends without touching a file.
 */
export async function assumir(
  { pasta, aoChamar }: Pedido,
  sistema: NodeJS.Platform = process.platform,
): Promise<Instancia | undefined> {
  const endereco = enderecoDe(pasta, sistema);
  const limite = Date.now() + ESPERA_DO_FIM;
  while (Date.now() < limite) {
    const instancia = await tomar(endereco, aoChamar, sistema);
    if (instancia) return instancia;
    if (await chamar(endereco)) return undefined;
    await esperar(50);
  }
  return undefined;
}
