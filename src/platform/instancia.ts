import { spawnSync } from 'node:child_process';
import { randomUUID } from 'node:crypto';
import { closeSync, constants, fchmodSync, ftruncateSync, openSync, readFileSync, rmSync, writeSync } from 'node:fs';
import { connect, createServer } from 'node:net';
import { hostname } from 'node:os';
import { dirname, join } from 'node:path';
import { setTimeout as esperar } from 'node:timers/promises';
import { mensagemDe } from '../shared/texto.js';
import { novaPastaPassageira } from './pastas.js';

/**
 * How a live core answers another start: it stands in front, is quitting, still writes a backup before it does, or has a
 * browser that doesn't react.
 */
export type RespostaDaInstancia = 'aberta' | 'saindo' | 'gravando' | 'presa';

interface Pedido {
  /** The data folder. */
  pasta: string;
  /** Another start asks this one to come forward. */
  aoChamar(): RespostaDaInstancia | Promise<RespostaDaInstancia>;
}

interface Instancia {
  /** Lets the next start take the data folder over; a process that ends does so by itself. */
  liberar(): void;
}

/** The live core of a data folder, as it tells other starts of the same user: the file is for the owner alone. */
interface Dono {
  computador: string;
  endereco: string;
  /** Both sides prove by these words that they can read this file; anybody may try to connect or to pose as the core. */
  pergunta: string;
  resposta: string;
}

const TRAVA = '.em-uso';
const DONO = '.em-uso-por';

/** Systems that lock a file while they open it, and how they are asked to. */
const ABRIR_TRANCADO: Partial<Record<NodeJS.Platform, number>> = { win32: 0x10000000, darwin: 0x24 };

/**
 * Opens a file that one process at a time may have, also among computers that share the folder. Undefined while another
 * one has it. The system frees it when the process ends, however it ends.
 */
function trancar(arquivo: string): number | undefined {
  const aoAbrir = ABRIR_TRANCADO[process.platform] ?? 0;
  let descritor: number;
  try {
    descritor = openSync(arquivo, constants.O_RDWR | constants.O_CREAT | aoAbrir, 0o600);
  } catch (erro) {
    if (['EAGAIN', 'EBUSY'].includes((erro as NodeJS.ErrnoException).code ?? '')) return undefined;
    throw erro;
  }
  if (aoAbrir) return descritor;
  // Linux ties the lock to the open file, not to the program that asked for it: it stays when that program has ended.
  const { status } = spawnSync('flock', ['-n', '3'], { stdio: ['ignore', 'ignore', 'ignore', descritor] });
  if (status === 0) return descritor;
  closeSync(descritor);
  if (status === 1) return undefined;
  throw new Error('O sistema não consegue reservar a pasta de dados, e outro Vestorin poderia gravar nela.');
}

/** Where the live core can be called. Only macOS needs a file for it, which may be left behind. */
function novoEndereco(): string {
  const nome = `vestorin-${randomUUID()}`;
  if (process.platform === 'win32') return `\\\\.\\pipe\\${nome}`;
  return process.platform === 'linux' ? `\0${nome}` : join(novaPastaPassageira('instancia'), 'chamada');
}

const PRAZO_DA_CHAMADA = 15_000;

function atender(dono: Dono, aoChamar: Pedido['aoChamar']) {
  const servidor = createServer((conexao) => {
    conexao.setTimeout(PRAZO_DA_CHAMADA, () => conexao.destroy());
    conexao.on('error', () => undefined);
    conexao.once('data', async (palavra) => {
      if (palavra.toString() === dono.pergunta) conexao.write(`${dono.resposta} ${await aoChamar()}`);
      conexao.destroySoon();
    });
  });
  servidor.maxConnections = 20;
  servidor.on('error', (erro) => console.warn('Chamadas de outra abertura indisponíveis:', erro.message));
  return servidor.listen(dono.endereco).unref();
}

function lerDono(pasta: string): Dono | undefined {
  try {
    return JSON.parse(readFileSync(join(pasta, DONO), 'utf8'));
  } catch {
    return undefined;
  }
}

/** Undefined when nobody who knows the words answers there any more, or not yet. */
function chamar({ endereco, pergunta, resposta }: Dono): Promise<RespostaDaInstancia | undefined> {
  return new Promise((resolver) => {
    const conexao = connect(endereco, () => conexao.write(pergunta));
    // A core in the middle of a long operation reads the question when that is done.
    conexao.setTimeout(PRAZO_DA_CHAMADA, () => {
      resolver('presa');
      conexao.destroy();
    });
    conexao.on('error', () => undefined);
    conexao.once('data', (texto) => {
      const [palavra, estado] = texto.toString().split(' ');
      if (palavra === resposta) resolver(estado as RespostaDaInstancia);
    });
    conexao.once('close', () => resolver(undefined));
  });
}

/** How long a core may take from its last window to its end, or from its start until it can be called. */
const ESPERA = 30_000;
/** How long a start waits for a backup without a word. */
const ESPERA_PELO_BACKUP = 10_000;

/**
 * Makes this process the one live core of a data folder. Undefined when another process is that already: it came
 * forward, and this start ends without touching a record. Fails with the reason when neither is possible.
 */
export async function assumir({ pasta, aoChamar }: Pedido): Promise<Instancia | undefined> {
  const inicio = Date.now();
  for (let vez = 0; ; vez++) {
    const trava = trancar(join(pasta, TRAVA));
    if (trava !== undefined) return ocupar(pasta, trava, aoChamar);

    const dono = lerDono(pasta);
    const resposta = dono && (await chamar(dono));
    if (resposta === 'aberta') return undefined;
    // Who answers is on this computer, whose name may change with the network. What a crash left behind names the wrong
    // one until the new owner has written its own name.
    if (dono && !resposta && dono.computador !== hostname() && vez >= 20) {
      throw new Error(`Ele está aberto no computador “${dono.computador}”. Feche-o lá antes de abrir aqui.`);
    }
    const esperado = Date.now() - inicio;
    if (resposta === 'gravando' && esperado > ESPERA_PELO_BACKUP) {
      throw new Error('Um backup ainda está sendo gravado. Abra o Vestorin de novo em um minuto.');
    }
    if (resposta === 'presa' || esperado > ESPERA) {
      throw new Error(
        'Ele já está aberto, mas não responde. Espere um minuto; se continuar assim, encerre-o no gerenciador de tarefas.',
      );
    }
    await esperar(50);
  }
}

function ocupar(pasta: string, trava: number, aoChamar: Pedido['aoChamar']): Instancia {
  let calar = () => {};
  // The browser takes longest to be ready, so its start doesn't wait for this.
  const anuncio = setImmediate(() => {
    calar = anunciar(pasta, aoChamar);
  });
  const liberar = () => {
    process.off('exit', liberar);
    clearImmediate(anuncio);
    calar();
    closeSync(trava);
  };
  process.once('exit', liberar);
  return { liberar };
}

/**
 * Tells other starts where this core can be called; answers what takes that back. Without it nothing is lost but the way
 * to bring this core forward, so a failure stops no start.
 */
function anunciar(pasta: string, aoChamar: Pedido['aoChamar']): () => void {
  try {
    const [pergunta, resposta] = [randomUUID(), randomUUID()];
    const dono: Dono = { computador: hostname(), endereco: novoEndereco(), pergunta, resposta };
    const servidor = atender(dono, aoChamar);
    gravarDono(join(pasta, DONO), JSON.stringify(dono));
    return () => {
      servidor.close();
      if (process.platform === 'darwin') rmSync(dirname(dono.endereco), { recursive: true, force: true });
    };
  } catch (erro) {
    console.warn('Outra abertura não poderá chamar esta:', mensagemDe(erro));
    return () => {};
  }
}

/** Writes over what the last core has left there: a full disk has no room for a new file. */
function gravarDono(arquivo: string, texto: string): void {
  const descritor = openSync(arquivo, constants.O_RDWR | constants.O_CREAT, 0o600);
  try {
    // It may have been copied with other permissions.
    fchmodSync(descritor, 0o600);
    writeSync(descritor, texto, 0);
    ftruncateSync(descritor, Buffer.byteLength(texto));
  } finally {
    closeSync(descritor);
  }
}
