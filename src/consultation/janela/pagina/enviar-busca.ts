/*
 * Submits a search from a field already chosen: it settles on the area around that field, picks
 * the likeliest visible button there, and falls back to the form's own submission, then to an
 * Enter key. Each of the three routes goes through a short timer, so the function returns before
 * the page reacts and its caller can still answer.
 */
import type { Campo, Documento } from './dom.js';
import type { Ferramentas } from './ferramentas.js';

declare const document: Documento;
declare const KeyboardEvent: new (tipo: string, opcoes: object) => object;

/** Sends the search that a field belongs to, as its user would. Runs in the page, as text. */
export function enviarBusca(pagina: Ferramentas, campo: Campo): void {
  const { dentro, textoDe, visivel } = pagina;
  const area =
    campo.form ??
    campo.closest('fieldset, [class*="consulta" i], [class*="pesquisa" i], [class*="busca" i], [class*="search" i]') ??
    campo.parentElement?.parentElement ??
    document.body;
  const nomeDo = (botao: Campo) =>
    textoDe(botao) || botao.value || botao.getAttribute('aria-label') || botao.title || '';
  const botoes = dentro(area, 'button, input[type="submit"], input[type="button"], [role="button"]').filter(
    (botao) => !botao.disabled && visivel(botao),
  );
  // Applies only to the two weaker choices below. "Nova consulta" is dropped here although it
  // contains "consult", while a label that begins with "Consultar" is taken from the full list
  // first.
  const outros = botoes.filter((botao) => !/limpar|cancel|voltar|fechar|nova|novo|imprimir|ajuda/i.test(nomeDo(botao)));
  const botao =
    botoes.find((opcao) => /^(?:pesquisar?|consultar?|buscar|procurar|ok|ir|enviar)\b/i.test(nomeDo(opcao))) ??
    outros.find(({ type }) => type === 'submit') ??
    outros.find((opcao) =>
      /pesquis|consult|busca|search|lupa/i.test(
        `${opcao.className} ${opcao.getAttribute('aria-label')} ${opcao.title} ${textoDe(opcao)}`,
      ),
    );
  const { form } = campo;
  if (botao) pagina.clicar(botao);
  else if (form) pagina.depois(() => form.requestSubmit());
  else {
    // The events bubble so that a listener on an ancestor hears them too.
    const tecla = { key: 'Enter', code: 'Enter', keyCode: 13, bubbles: true };
    pagina.depois(() => {
      for (const evento of ['keydown', 'keypress', 'keyup']) campo.dispatchEvent(new KeyboardEvent(evento, tecla));
    });
  }
}
