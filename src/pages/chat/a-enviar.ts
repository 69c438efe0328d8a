import { toast } from '../base/mensagens.js';
import { eu, mudou } from './estado.js';

/** What somebody has typed and the server doesn't have yet. It outlives the page, the window and a power cut. */

const chaveDoRascunho = (conversaId: string): string => `vestorin.chat003.rascunho.${eu()}.${conversaId}`;

export const lerRascunho = (conversaId: string): string => localStorage.getItem(chaveDoRascunho(conversaId)) ?? '';

export function guardarRascunho(conversaId: string, texto: string): void {
  if (texto) localStorage.setItem(chaveDoRascunho(conversaId), texto);
  else localStorage.removeItem(chaveDoRascunho(conversaId));
}

export interface AEnviar {
  conversaId: string;
  texto: string;
  /** By this the server knows a message that it may already have: each is sent with the same one until it is answered. */
  chaveCliente: string;
  enviando?: boolean;
}

const chaveDaFila = (): string => `vestorin.chat003.a-enviar.${eu()}`;
let lida: AEnviar[] | undefined;
const fila = (): AEnviar[] => {
  lida ??= JSON.parse(localStorage.getItem(chaveDaFila()) ?? '[]') as AEnviar[];
  return lida;
};

function guardarFila(): void {
  const guardadas = fila().map(({ enviando: _agora, ...mensagem }) => mensagem);
  localStorage.setItem(chaveDaFila(), JSON.stringify(guardadas));
  mudou();
}

export const aEnviar = (conversaId: string): readonly AEnviar[] =>
  fila().filter((mensagem) => mensagem.conversaId === conversaId);

/** One after the other, so that they arrive in the order in which they were written. */
let vez = Promise.resolve();

export function tentarEnviar(mensagem: AEnviar, aoFalhar: (erro: unknown) => void = () => undefined): void {
  if (mensagem.enviando) return;
  mensagem.enviando = true;
  mudou();
  vez = vez.then(async () => {
    const { conversaId, texto, chaveCliente } = mensagem;
    try {
      const enviada = await vestorin.operacionalChatEnviar(conversaId, { texto, chaveCliente });
      retirar(mensagem);
      mudou({ conversaId, ...enviada });
    } catch (erro) {
      mensagem.enviando = false;
      mudou();
      aoFalhar(erro);
    }
  });
}

export function enviar(conversaId: string, texto: string): void {
  const mensagem: AEnviar = { conversaId, texto, chaveCliente: crypto.randomUUID() };
  fila().push(mensagem);
  guardarFila();
  tentarEnviar(mensagem, (erro) => toast(erro, true));
}

export function retirar(mensagem: AEnviar): void {
  fila().splice(fila().indexOf(mensagem), 1);
  guardarFila();
}

/** Sends again what didn't get through, once the server can be reached. */
export function reenviar(): void {
  for (const mensagem of fila()) tentarEnviar(mensagem);
}
