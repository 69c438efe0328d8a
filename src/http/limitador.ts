import { isIPv6 } from 'node:net';
import { emailComparavel } from '../shared/texto.js';
import { erro } from './recusa.js';

const JANELA_MS = 15 * 60_000;
/** For one account from one address. */
const FALHAS = 6;
/**
 * For all accounts from one address: more than an office behind it ever mistypes. Each costs a tenth of a second, in which
 * others wait to sign in.
 */
const FALHAS_DO_ENDERECO = 300;
/** Whoever has many addresses must not fill the memory; the oldest tries are forgotten first. */
const MAIS_JANELAS = 100_000;
const MAIOR_EMAIL = 254;

/** Passwords of one address that are checked at once; the others wait, so that everybody else's needn't. */
const AO_MESMO_TEMPO = 2;

/** Any program of this computer has all addresses that lead back to it. */
export const desteComputador = (endereco: string): boolean => /^(::ffff:)?127\.|^::1$/i.test(endereco);

/** Whoever has one IPv6 address has a whole /64 of them. */
function rede(completo: string): string {
  if (desteComputador(completo)) return 'este computador';
  const endereco = completo.replace(/^::ffff:(?=[\d.]+$)/i, '');
  if (!isIPv6(endereco) || endereco.includes('.')) return endereco;
  const [inicio = [], fim = []] = endereco.split('::').map((parte) => parte.split(':').filter(Boolean));
  const zeros = Array(8 - inicio.length - fim.length).fill('0');
  return [...inicio, ...zeros, ...fim].slice(0, 4).join(':');
}

interface Tentativa {
  /** Checks the password once it is this address's turn. */
  naVez<T>(conferir: () => Promise<T>): Promise<T>;
  acertou(): void;
}

/**
 * Slows down whoever guesses passwords: after six failures within a quarter of an hour, an address waits before it may
 * try that account again. The account counts once, however its e-mail is written.
 */
export function criarLimitador(agora: () => number = Date.now) {
  const janelas = new Map<string, { inicio: number; falhas: number }>();
  /** By address, who is having a password checked and who waits for his turn. */
  const filas = new Map<string, { ocupadas: number; espera: (() => void)[] }>();

  async function naVez<T>(origem: string, conferir: () => Promise<T>): Promise<T> {
    const fila = filas.get(origem) ?? { ocupadas: 0, espera: [] };
    filas.set(origem, fila);
    if (fila.ocupadas < AO_MESMO_TEMPO) fila.ocupadas++;
    else await new Promise<void>((chamar) => fila.espera.push(chamar));
    try {
      return await conferir();
    } finally {
      const proximo = fila.espera.shift();
      if (proximo) proximo();
      else if (--fila.ocupadas === 0) filas.delete(origem);
    }
  }

  function abrir(chave: string, limite: number, momento: number) {
    const janela = janelas.get(chave) ?? { inicio: momento, falhas: 0 };
    if (janela.falhas >= limite) erro('Muitas tentativas. Espere 15 minutos', 429);
    janelas.set(chave, janela);
    return janela;
  }

  /** Counts an attempt as failed before it is judged: many at once must not all slip through while one is checked. */
  return function tentar(endereco: string, email: unknown): Tentativa {
    const momento = agora();
    for (const [outra, { inicio }] of janelas) {
      // The oldest come first; what is past counts no more, also after the clock was set back.
      if (Math.abs(momento - inicio) <= JANELA_MS && janelas.size < MAIS_JANELAS) break;
      janelas.delete(outra);
    }
    const origem = rede(endereco);
    const doEndereco = abrir(origem, FALHAS_DO_ENDERECO, momento);
    const daConta = abrir(`${origem} ${emailComparavel(email).slice(0, MAIOR_EMAIL)}`, FALHAS, momento);
    doEndereco.falhas++;
    daConta.falhas++;
    return {
      naVez: (conferir) => naVez(origem, conferir),
      acertou() {
        doEndereco.falhas--;
        daConta.falhas = 0;
      },
    };
  };
}

export type Limitador = ReturnType<typeof criarLimitador>;
