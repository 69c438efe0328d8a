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

/** Whoever has one IPv6 address has a whole /64 of them. */
function rede(endereco: string): string {
  if (!isIPv6(endereco) || endereco.includes('.')) return endereco;
  const [inicio = [], fim = []] = endereco.split('::').map((parte) => parte.split(':').filter(Boolean));
  const zeros = Array(8 - inicio.length - fim.length).fill('0');
  return [...inicio, ...zeros, ...fim].slice(0, 4).join(':');
}

/**
 * Slows down whoever guesses passwords: after six failures within a quarter of an hour, an address waits before it may
 * try that account again. The account counts once, however its e-mail is written.
 */
export function criarLimitador(agora: () => number = Date.now) {
  const janelas = new Map<string, { inicio: number; falhas: number }>();

  function abrir(chave: string, limite: number, momento: number) {
    const janela = janelas.get(chave) ?? { inicio: momento, falhas: 0 };
    if (janela.falhas >= limite) erro('Aguarde antes de tentar novamente', 429);
    janelas.set(chave, janela);
    return janela;
  }

  /** Counts an attempt as failed before it is judged: many at once must not all slip through while one is checked. */
  return function tentar(endereco: string, email: unknown): { acertou(): void } {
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
      acertou() {
        doEndereco.falhas--;
        daConta.falhas = 0;
      },
    };
  };
}

export type Limitador = ReturnType<typeof criarLimitador>;
