import { mensagemDe } from '../../shared/texto.js';
import { eu, mudou } from './estado.js';

/**
 * What somebody has typed and the server doesn't have yet. It outlives the page, and goes when its
 * user signs out: what colleagues write to one another stays on no shared computer.
 */

const chaveDoRascunho = (conversaId: string): string => `vestorin.chat003.rascunho.${eu()}.${conversaId}`;

export const lerRascunho = (conversaId: string): string => sessionStorage.getItem(chaveDoRascunho(conversaId)) ?? '';

export function guardarRascunho(conversaId: string, texto: string): void {
  if (texto) sessionStorage.setItem(chaveDoRascunho(conversaId), texto);
  else sessionStorage.removeItem(chaveDoRascunho(conversaId));
}

export interface AEnviar {
  conversaId: string;
  texto: string;
  /** By this the server knows a message that it may already have: each is sent with the same one until it is answered. */
  chaveCliente: string;
  enviando?: boolean;
  /** The connection came back while it was on its way: that try may have begun too early to get through. */
  insistir?: boolean;
  /** Why it didn't get through the last time. */
  falha?: string;
}

const chaveDaFila = (): string => `vestorin.chat003.a-enviar.${eu()}`;
let lida: AEnviar[] | undefined;
const fila = (): AEnviar[] => {
  lida ??= JSON.parse(sessionStorage.getItem(chaveDaFila()) ?? '[]') as AEnviar[];
  return lida;
};

function guardarFila(): void {
  const guardadas = fila().map(({ conversaId, texto, chaveCliente }) => ({ conversaId, texto, chaveCliente }));
  sessionStorage.setItem(chaveDaFila(), JSON.stringify(guardadas));
  mudou();
}

export const haAEnviar = (): boolean => fila().length > 0;

export const aEnviar = (conversaId: string): readonly AEnviar[] =>
  fila().filter((mensagem) => mensagem.conversaId === conversaId);

/** One after the other, so that they arrive in the order in which they were written. */
let vez = Promise.resolve();

export function tentarEnviar(mensagem: AEnviar): void {
  if (mensagem.enviando) return;
  mensagem.enviando = true;
  mensagem.insistir = false;
  mudou();
  vez = vez.then(async () => {
    const { conversaId, texto, chaveCliente } = mensagem;
    const levar = () => vestorin.operacionalChatEnviar(conversaId, { texto, chaveCliente });
    try {
      const enviada = await levar().catch((erro) => {
        if (!mensagem.insistir) throw erro;
        return levar();
      });
      retirar(mensagem);
      mudou({ conversaId, ...enviada });
    } catch (erro) {
      mensagem.enviando = false;
      mensagem.falha = mensagemDe(erro);
      mudou();
    }
  });
}

/** Sends all that waits, the oldest first. */
function enviarTudo(): void {
  for (const mensagem of fila()) tentarEnviar(mensagem);
}

/** The connection is back: what waited for it goes now. */
export function retomarEnvio(): void {
  for (const mensagem of fila()) mensagem.insistir = mensagem.enviando;
  enviarTudo();
}

export function enviar(conversaId: string, texto: string): void {
  fila().push({ conversaId, texto, chaveCliente: crypto.randomUUID() });
  guardarFila();
  enviarTudo();
}

export function retirar(mensagem: AEnviar): void {
  fila().splice(fila().indexOf(mensagem), 1);
  guardarFila();
}
