import { btn, el } from '../base/elementos.js';
import { mostrarErrosNosCampos } from '../base/erros-de-campo.js';
import { type AEnviar, aEnviar, enviar, guardarRascunho, lerRascunho, retirar, tentarEnviar } from './a-enviar.js';
import { aoMudar, chat } from './estado.js';

interface Escrita {
  /** What the server doesn't have yet, for the end of the messages. */
  pendentes: HTMLElement;
  formulario: HTMLFormElement;
  focar(): void;
}

/** The field for the next message of a conversation, and those that are on their way. */
export function criarEscrita(id: string, titulo: string, aoEnviar: () => void, saida: AbortSignal): Escrita {
  const campo = el('textarea');
  campo.rows = 3;
  campo.placeholder = 'Escreva uma mensagem…';
  campo.ariaLabel = `Mensagem para ${titulo}`;
  campo.dataset.limite = '4000';
  campo.value = lerRascunho(id);
  const caixa = el('div', undefined, 'campo');
  caixa.append(campo);
  const formulario = el('form');
  formulario.append(caixa, el('button', 'Enviar mensagem', 'btn primary'));
  mostrarErrosNosCampos(formulario);
  campo.addEventListener('input', () => guardarRascunho(id, campo.value));
  campo.addEventListener('keydown', (evento) => {
    if (evento.key !== 'Enter' || evento.shiftKey || evento.isComposing) return;
    evento.preventDefault();
    formulario.requestSubmit();
  });
  formulario.addEventListener('submit', (evento) => {
    evento.preventDefault();
    // Pasted out of a file, a text may hold signs that nobody sees, and that no server takes.
    const texto = campo.value
      .replace(/[\v\f]/g, '\n')
      .replace(/[^\P{Cc}\t\n\r]/gu, '')
      .trim();
    if (!texto) return;
    escrever('');
    enviar(id, texto);
    aoEnviar();
  });
  function escrever(texto: string): void {
    campo.value = texto;
    campo.dispatchEvent(new Event('input', { bubbles: true }));
    campo.focus();
  }

  /** Back in the field, in front of what has been typed since. */
  function editar(mensagem: AEnviar): void {
    retirar(mensagem);
    escrever([mensagem.texto, campo.value].filter(Boolean).join('\n'));
  }
  function criarPendente(mensagem: AEnviar): HTMLElement {
    const item = el('li', undefined, 'minha');
    const motivo = chat.conexao === 'conectado' ? mensagem.falha : 'segue quando a conexão voltar';
    const pe = el('small', mensagem.enviando ? 'Enviando…' : `Não enviada: ${motivo}`);
    item.append(el('p', mensagem.texto, 'texto-livre'), pe);
    if (mensagem.enviando) return item;
    pe.className = 'mau';
    pe.append(
      btn('Enviar de novo', () => tentarEnviar(mensagem)),
      btn('Editar', () => editar(mensagem)),
    );
    return item;
  }
  const pendentes = el('ol');
  const mostrarPendentes = () => pendentes.replaceChildren(...aEnviar(id).map(criarPendente));
  aoMudar(mostrarPendentes, saida);
  mostrarPendentes();
  return { pendentes, formulario, focar: () => campo.focus() };
}
