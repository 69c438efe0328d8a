import { createCipheriv, createDecipheriv, randomBytes } from 'node:crypto';
import { createRequire } from 'node:module';
import type { ProtecaoDeSegredos } from '../shared/sistema.js';

const CIFRA = 'aes-256-gcm';
const TAMANHO_DA_CHAVE = 32;
const TAMANHO_DO_VETOR = 12;
const TAMANHO_DO_SELO = 16;

/** The one key that the system's key store keeps for this user; undefined where there is no such store. */
function chaveDoSistema(): Buffer | undefined {
  try {
    // The native module is loaded only here: many starts never need it.
    const { Entry } = createRequire(import.meta.url)('@napi-rs/keyring') as typeof import('@napi-rs/keyring');
    // On Linux the library would fall back to the kernel's keyring, which a restart of the computer empties.
    const guarda = new Entry('Vestorin', 'chave-dos-segredos', { linux: { store: 'secret-service' } });
    // A store that is locked fails here: only a key that really is absent may be replaced.
    const guardada = guarda.getSecret();
    if (guardada?.length === TAMANHO_DA_CHAVE) return Buffer.from(guardada);
    const nova = randomBytes(TAMANHO_DA_CHAVE);
    guarda.setSecret(nova);
    return nova;
  } catch {
    return undefined;
  }
}

/** Protects texts with a key that only this user of this computer has. */
export function criarProtecao(sistema: NodeJS.Platform = process.platform): ProtecaoDeSegredos {
  let consultada = false;
  let guardada: Buffer | undefined;

  /** Asked once: a locked store may show the user a prompt each time. */
  function chave(): Buffer | undefined {
    if (!consultada) guardada = chaveDoSistema();
    consultada = true;
    return guardada;
  }

  function exigirChave(): Buffer {
    const atual = chave();
    if (!atual) throw new Error('O sistema operacional não oferece um cofre de senhas.');
    return atual;
  }

  return {
    disponivel: () => chave() !== undefined,
    armazenamento: () => (sistema === 'linux' && chave() ? 'secret-service' : undefined),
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
