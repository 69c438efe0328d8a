import { X } from 'lucide';
import { btn, btnIcone, el } from './elementos.js';
import { semEsperar } from './listas-em-uso.js';
import { camadaDeCima, moverAviso, tentar, toast } from './mensagens.js';
import { guardarNaSaida } from './saida.js';

interface Envio {
  rotulo: string;
  /** Closes the dialog once what it holds has been taken. */
  acao(): Promise<void>;
  /** Asked before it is closed, also when nothing was typed: what it shows comes only once. */
  perda?: string;
}

/**
 * Shows a dialog over everything that is open, and takes it off the page once it is closed. It belongs to its page: Back
 * and Forward close it. Answers what ends with it.
 */
function mostrar(dialogo: HTMLDialogElement): AbortSignal {
  const fim = new AbortController();
  document.body.append(dialogo);
  dialogo.showModal();
  moverAviso();
  dialogo.addEventListener('close', () => {
    fim.abort();
    moverAviso();
    dialogo.remove();
  });
  window.addEventListener('popstate', () => dialogo.close(), { signal: fim.signal });
  return fim.signal;
}

/**
 * What a form holds, also while it rests, to be compared with what it held before. Its buttons may come and go, and
 * what was looked for in its lists is nobody's loss.
 */
export const retrato = (formulario: HTMLElement): string =>
  JSON.stringify(
    [...formulario.querySelectorAll('input:not([type=search]), select, textarea')].map((controle) => {
      if (controle instanceof HTMLSelectElement) return [...controle.selectedOptions].map(({ value }) => value);
      const { type, checked, value } = controle as HTMLInputElement;
      return type === 'checkbox' ? checked : value;
    }),
  );

export const confirmarDescarte = (pergunta = 'Descartar o que foi preenchido?'): Promise<boolean> =>
  confirmar(pergunta, 'Descartar', 'danger');

const DESATUALIZADA = 'Está feito, mas a página ainda mostra o que havia antes. Abra-a de novo.';

/**
 * Opens a dialog with a form; without `enviar` it has nothing to submit. Answers the function that closes it. What was
 * filled in goes nowhere without a question.
 */
export function abrirDialogo(titulo: string, conteudo: HTMLElement, enviar?: Envio): () => void {
  const dialogo = el('dialog');
  const formulario = el('form');
  const nome = el('h2', titulo);
  const corpo = el('div', undefined, 'corpo');
  const cabecalho = el('header');
  let aceito = false;
  function fechar(): void {
    aceito = true;
    dialogo.close();
  }

  const enviando = () => formulario.querySelector('[type=submit]:disabled') !== null;
  function temDigitado(): boolean {
    // What is already on its way to the core isn't thrown away. While a question stands over it, it isn't yet.
    if (!enviar || !dialogo.open || (enviando() && camadaDeCima() === dialogo)) return false;
    return Boolean(enviar.perda) || retrato(formulario) !== inicial;
  }
  const perguntar = () => confirmarDescarte(enviar?.perda);
  let abandonando = false;
  async function abandonar(): Promise<void> {
    // It may be refused, or the server may not answer: then it is still here to be sent again.
    if (abandonando || (enviar && enviando())) return;
    // A second Enter comes before the first answer has closed it, and would leave a question about nothing.
    abandonando = true;
    if (!temDigitado() || (await perguntar())) dialogo.close();
    abandonando = false;
  }
  /** Whoever read only the failure of what comes after it would do the same once more. */
  async function executar(acao: Envio['acao']): Promise<void> {
    try {
      await acao();
    } catch (erro) {
      if (!aceito) throw erro;
      console.error(erro);
      throw new Error(DESATUALIZADA);
    }
  }

  dialogo.setAttribute('aria-label', titulo);
  cabecalho.append(nome, btnIcone(X, 'Fechar', abandonar));
  corpo.append(conteudo);
  formulario.append(cabecalho, corpo);
  dialogo.append(formulario);
  dialogo.addEventListener('cancel', (evento) => {
    if (evento.target !== dialogo) return;
    evento.preventDefault();
    abandonar();
  });
  if (enviar) formulario.append(rodape(formulario, { ...enviar, acao: () => executar(enviar.acao) }, abandonar));
  const fim = mostrar(dialogo);
  // Of a second Esc in a row the browser asks nobody.
  const descansar = (evento: KeyboardEvent) => {
    if (evento.key === 'Escape' && enviando() && camadaDeCima() === dialogo) evento.preventDefault();
  };
  window.addEventListener('keydown', descansar, { signal: fim });
  const inicial = retrato(formulario);
  guardarNaSaida({ comecado: temDigitado, perguntar, largar: () => dialogo.close() }, fim);
  return fechar;
}

function rodape(formulario: HTMLFormElement, { rotulo, acao }: Envio, cancelar: () => unknown): HTMLElement {
  const botao = el('button', rotulo, 'btn primary');
  botao.type = 'submit';
  formulario.addEventListener('submit', async (evento) => {
    evento.preventDefault();
    // What would close the form rests too: it stays until it has been taken.
    const botoes = formulario.querySelectorAll<HTMLButtonElement>(':scope > :is(header, footer) button');
    for (const um of botoes) um.disabled = true;
    await tentar(() => semEsperar(acao));
    for (const um of botoes) um.disabled = false;
    // A button that rests loses the focus.
    if (document.activeElement === document.body) botao.focus();
  });
  const rodape = el('footer');
  rodape.append(btn('Cancelar', cancelar, ''), botao);
  return rodape;
}

type Resposta = readonly [valor: string, rotulo: string, tom?: 'danger'];

/** A short question over everything else; answers the value that was chosen, empty for any other way out. */
function perguntar(pergunta: string, respostas: readonly Resposta[], campo?: HTMLInputElement): Promise<string> {
  const dialogo = el('dialog', undefined, 'pergunta');
  const formulario = el('form');
  const corpo = el('div', undefined, 'corpo');
  const texto = el(campo ? 'label' : 'p', pergunta);
  const rodape = el('footer');
  // Where something is to be cancelled, the way out needs another word.
  const saida = respostas.some(([, rotulo]) => rotulo.startsWith('Cancelar')) ? 'Voltar' : 'Cancelar';
  const cancelar = btn(saida, () => dialogo.close(), '');
  const aceitar = respostas.map(([valor, rotulo, tom], indice) => {
    const botao = el('button', rotulo, `btn ${tom ?? (indice === respostas.length - 1 ? 'primary' : '')}`);
    botao.value = valor;
    return botao;
  });
  formulario.method = 'dialog';
  if (campo) texto.append(campo);
  corpo.append(texto);
  rodape.append(cancelar, ...aceitar);
  formulario.append(corpo, rodape);
  dialogo.append(formulario);
  dialogo.setAttribute('role', campo ? 'dialog' : 'alertdialog');
  dialogo.setAttribute('aria-label', pergunta);
  mostrar(dialogo);
  // What can't be taken back isn't what a quick Enter does.
  (campo ?? (respostas.some(([, , tom]) => tom) ? cancelar : aceitar.at(-1)!)).focus();
  return new Promise((cumprir) => dialogo.addEventListener('close', () => cumprir(dialogo.returnValue)));
}

/** Asks yes or no in a dialog of the page's own look; closing it means no. */
export const confirmar = async (pergunta: string, sim = 'Confirmar', tom?: 'danger'): Promise<boolean> =>
  (await perguntar(pergunta, [['sim', sim, tom]])) === 'sim';

/** Asks which way to go; closing the dialog answers nothing. */
export const escolher = async <V extends string>(
  pergunta: string,
  ...caminhos: readonly (readonly [valor: V, rotulo: string])[]
): Promise<V | undefined> => ((await perguntar(pergunta, caminhos)) as V) || undefined;

/** Has a new password typed once more; a slip of the hand would be noticed only when it is needed. */
export async function repetirSenha(pergunta: string, senha: string): Promise<boolean> {
  const campo = el('input');
  campo.type = 'password';
  campo.autocomplete = 'off';
  if ((await perguntar(pergunta, [['sim', 'Continuar']], campo)) !== 'sim') return false;
  if (campo.value === senha) return true;
  toast('As senhas digitadas não são iguais. Nada foi feito.', true);
  return false;
}

/** Asks for one line of text. Nothing is answered when the dialog is closed, which differs from an empty text. */
export async function pedirTexto(
  pergunta: string,
  { valor = '', sim = 'Confirmar', limite = 300 } = {},
): Promise<string | undefined> {
  const campo = el('input');
  campo.value = valor;
  campo.maxLength = limite;
  return (await perguntar(pergunta, [['sim', sim]], campo)) === 'sim' ? campo.value.trim() : undefined;
}
