import type { Elemento } from './dom.js';
import type { Ferramentas } from './ferramentas.js';

/** Opens a lawsuit that the page lists, and answers whether it does. Runs in the page, as text. */
export function abrirProcesso(pagina: Ferramentas, numero: string): boolean {
  const { todos, dentro, textoDe, visivel, digitos } = pagina;
  const procurado = digitos(numero);
  const mostra = (elemento: Elemento, limite: number) => {
    // Most elements drop out here, before the browser must work out how they look.
    if (!digitos(elemento.textContent).includes(procurado)) return false;
    const texto = textoDe(elemento);
    return texto.length <= limite && digitos(texto).includes(procurado) && visivel(elemento);
  };

  const link = () => [...todos('a'), ...todos('button, [role="link"], [onclick]')].find((alvo) => mostra(alvo, 80));

  /** The number may be plain text, with a picture beside it that opens the lawsuit. */
  const OUTRO_FIM = /imprimir|download|pdf|copiar|autos|peticion|login|entrar|certid|senha/i;
  const botaoDaLinha = () =>
    todos('tr, li, [role="row"]')
      .filter((linha) => mostra(linha, 600))
      .sort((a, b) => textoDe(a).length - textoDe(b).length)
      .flatMap((linha) => dentro(linha, 'a[href], button, [onclick]'))
      .find((botao) => visivel(botao) && !OUTRO_FIM.test(`${textoDe(botao)} ${botao.title}`));

  /** e-SAJ asks which of several lawsuits with one number is meant. The first is the lawsuit itself. */
  const escolha = () => {
    const botao = todos('button, input[type="button"], input[type="submit"]').find(
      (opcao) => /^selecionar$/i.test(textoDe(opcao) || opcao.value) && visivel(opcao),
    );
    const radio =
      botao && todos('input[type="radio"]').find(({ parentElement }) => parentElement && mostra(parentElement, 600));
    radio?.click();
    return radio && botao;
  };

  const abertura = link() ?? botaoDaLinha() ?? escolha();
  if (abertura) pagina.clicar(abertura);
  return abertura !== undefined;
}
