import type { EventoChat } from '../../shared/server/conversas.js';
import { confirmarDescarte } from '../base/dialogo.js';
import { guardarNaSaida } from '../base/saida.js';
import { aoVoltar, conferirSessao } from '../server-mode/conexao.js';
import { haAEnviar, retomarEnvio } from './a-enviar.js';
import { tocarAviso } from './aviso-sonoro.js';
import { atualizarConversas, chat, eu, mudou } from './estado.js';

function receber(evento: EventoChat): void {
  if (evento.tipo === 'reconectado' || evento.tipo === 'desconectado') {
    chat.conexao = evento.tipo === 'reconectado' ? 'conectado' : 'reconectando';
    if (evento.tipo === 'reconectado') retomarEnvio();
    // The stream is the first to notice that the server went away or is back.
    conferirSessao();
    mudou();
    if (evento.tipo === 'desconectado') return;
  }
  if (evento.tipo === 'mensagem' && evento.autorId !== eu()) tocarAviso();
  // What others have read changes nothing in one's own list, and in a large group they all read at once.
  if (evento.tipo === 'leitura' && evento.usuarioId !== eu()) return;
  atualizarConversas().catch(() => undefined);
}

const escutar = () => vestorin.operacionalChatEscutar().catch(() => undefined);

/** Follows the chat from the panel's start on: the counter in the menu and the tone don't wait for its page. */
export function iniciarChat(): void {
  vestorin.operacionalChatAoEvento(receber);
  escutar();
  atualizarConversas().catch(() => undefined);
  // A session that ended has taken the stream with it.
  aoVoltar(escutar);
  addEventListener('pagehide', () => vestorin.operacionalChatParar());
  guardarNaSaida({
    comecado: haAEnviar,
    perguntar: () => confirmarDescarte('Descartar as mensagens do chat que ainda não foram enviadas?'),
    largar: () => undefined,
    daJanela: true,
  });
}
