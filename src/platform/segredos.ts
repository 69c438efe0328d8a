import { createCipheriv, createDecipheriv, randomBytes } from 'node:crypto';
import { createRequire } from 'node:module';
import type { Entry } from '@napi-rs/keyring';
import type { ProtecaoDeSegredos } from '../shared/sistema.js';

const CIFRA = 'aes-256-gcm';
const TAMANHO_DA_CHAVE = 32;
const TAMANHO_DO_VETOR = 12;
const TAMANHO_DO_SELO = 16;

const carregar = () => createRequire(import.meta.url)('@napi-rs/keyring') as typeof import('@napi-rs/keyring');

/** Where the system's key store keeps the one key of this user; undefined where there is no such store. */
function abrirCofre(sistema: NodeJS.Platform): Entry | undefined {
  try {
    const { Entry } = carregar();
    // On Linux the library would fall back to the kernel's keyring, which a restart of the computer empties.
    const cofre = new Entry('Vestorin', 'chave-dos-segredos', { linux: { store: 'secret-service' } });
    // Only there the store may be missing.
    if (sistema === 'linux') cofre.getSecret();
    return cofre;
  } catch {
    return undefined;
  }
}

function lerOuCriarChave(cofre: Entry): Buffer {
  // A store that is locked fails here: only a key that really is absent may be replaced.
  const guardada = cofre.getSecret();
  if (guardada?.length === TAMANHO_DA_CHAVE) return Buffer.from(guardada);
  const nova = randomBytes(TAMANHO_DA_CHAVE);
  cofre.setSecret(nova);
  return nova;
}

/** Protects texts with a key that only this user of this computer has. */
export function criarProtecao(sistema: NodeJS.Platform = process.platform): ProtecaoDeSegredos {
  let consultado = false;
  let guardado: Entry | undefined;
  let chave: Buffer | undefined;

  // The first page wants to know whether there is a store: the library is ready by then, and has asked for nothing.
  setImmediate(() => {
    try {
      carregar();
    } catch {
      // Then there is none.
    }
  });

  /** Opened once: a locked store may show the user a prompt each time. */
  function cofre(): Entry | undefined {
    if (!consultado) guardado = abrirCofre(sistema);
    consultado = true;
    return guardado;
  }

  function exigirChave(): Buffer {
    if (chave) return chave;
    const aberto = cofre();
    if (!aberto) throw new Error('O sistema operacional não oferece um cofre de senhas.');
    chave = lerOuCriarChave(aberto);
    return chave;
  }

  return {
    disponivel: () => cofre() !== undefined,
    armazenamento: () => (sistema === 'linux' && cofre() ? 'secret-service' : undefined),
    cifrar(texto) {
      const vetor = randomBytes(TAMANHO_DO_VETOR);
      const cifra = createCipheriv(CIFRA, exigirChave(), vetor);
      const cifrado = Buffer.concat([cifra.update(texto, 'utf8'), cifra.final()]);
      return Buffer.concat([vetor, cifra.getAuthTag(), cifrado]);
    },
    decifrar(bytes) {
      const inicio = TAMANHO_DO_VETOR + TAMANHO_DO_SELO;
      const cifra = createDecipheriv(CIFRA, exigirChave(), bytes.subarray(0, TAMANHO_DO_VETOR), {
        authTagLength: TAMANHO_DO_SELO,
      });
      cifra.setAuthTag(bytes.subarray(TAMANHO_DO_VETOR, inicio));
      return Buffer.concat([cifra.update(bytes.subarray(inicio)), cifra.final()]).toString('utf8');
    },
  };
}
