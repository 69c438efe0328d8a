import { PRIMEIRO_DIA, ULTIMO_DIA } from '../../shared/datas.js';
import { comoTexto, somenteDigitos } from '../../shared/texto.js';
import { caixaDeMarcar, el, selectOptions } from './elementos.js';
import type { Controle } from './erros-de-campo.js';
import { criarFiltroDe } from './filtro-da-lista.js';
import { fmtDocumento, money } from './formatos.js';
import { mascaraMoeda } from './mascara-moeda.js';
import { criarAreaInput } from './sugestoes.js';

type Opcoes = readonly (readonly [valor: string | number, rotulo: string])[];

export interface Campo {
  chave: string;
  rotulo: string;
  /** One line of text where nothing else is said. */
  tipo?:
    | 'email'
    | 'tel'
    | 'date'
    | 'time'
    | 'datetime-local'
    | 'password'
    | 'paragrafo'
    | 'moeda'
    | 'documento'
    | 'codigo';
  /** What is offered beside the value that is stored. */
  opcoes?: (guardado?: unknown) => Opcoes;
  /** Any number of the options may be chosen. */
  varias?: true;
  /** Names to choose from, where any other text is as good. */
  sugestoes?: readonly string[];
  obrigatorio?: true;
  /** How many of the form's twelve columns it takes: half of them, or all where it holds a paragraph. */
  colunas?: number;
  /** The most characters that are kept; each kind of field has a usual one. */
  limite?: number;
  /** The fewest characters that will do. */
  minimo?: number;
  /** What the browser's own store of passwords may write into it. */
  guardado?: AutoFill;
  /** How many lines of a paragraph are in sight. */
  linhas?: number;
  /** Said under it. */
  ajuda?: string;
  /** Begins a group of fields under this title. */
  grupo?: string;
  /** Only where a record is created, or only where one is edited. */
  so?: 'novo' | 'edicao';
}

export const palavras =
  (...todas: string[]) =>
  (): Opcoes =>
    todas.map((palavra) => [palavra, palavra]);

/** The control of a field, and the labelled element that holds it. */
export function criarCampo(campo: Campo, valor: unknown): { controle: Controle; caixa: HTMLElement } {
  const { chave, tipo, sugestoes, obrigatorio } = campo;
  const controle = campo.opcoes ? criarEscolha(campo, campo.opcoes(valor), valor) : criarEntrada(campo, valor);
  controle.required = Boolean(obrigatorio);
  const caixa = rotular(campo.rotulo, chave, controle, campo.colunas ?? (tipo === 'paragrafo' ? 12 : 6));
  const filtro = controle instanceof HTMLSelectElement && criarFiltroDe(controle);
  if (filtro) controle.before(filtro);
  if (campo.ajuda) {
    const ajuda = el('small', campo.ajuda, 'dica');
    ajuda.id = `ajuda-${chave}`;
    controle.setAttribute('aria-describedby', ajuda.id);
    caixa.append(ajuda);
  }
  if (sugestoes) caixa.append(criarAreaInput(controle as HTMLInputElement, sugestoes));
  return { controle, caixa };
}

const criarEscolha = ({ varias }: Campo, opcoes: Opcoes, valor: unknown): HTMLSelectElement =>
  varias ? listaDeVarias(opcoes, valor as readonly string[] | undefined) : selectOptions(el('select'), opcoes, valor);

/** A list to choose any number from. */
export function listaDeVarias(opcoes: Opcoes, escolhidas: readonly string[] = [], linhas = 5): HTMLSelectElement {
  const lista = selectOptions(el('select'), opcoes);
  lista.multiple = true;
  lista.size = Math.min(linhas, Math.max(3, opcoes.length));
  for (const opcao of lista.options) opcao.selected = escolhidas.includes(opcao.value);
  // A plain click would give up all the others, unless a key is held that hardly anybody knows.
  lista.addEventListener('mousedown', (evento) => {
    if (evento.button || !(evento.target instanceof HTMLOptionElement)) return;
    evento.preventDefault();
    const { scrollTop } = lista;
    evento.target.selected = !evento.target.selected;
    lista.focus();
    lista.scrollTop = scrollTop;
    lista.dispatchEvent(new Event('input', { bubbles: true }));
  });
  andarSemEscolher(lista);
  lista.title = 'Clique ou barra de espaço: escolher ou tirar';
  return lista;
}

/**
 * An arrow key would give up all the others too: here it moves, and the space bar chooses. The browser alone knows where
 * its keys lead, so they do what they always do, and what was chosen comes back.
 */
function andarSemEscolher(lista: HTMLSelectElement): void {
  let atual: HTMLOptionElement | undefined;
  const marcar = (opcao: HTMLOptionElement | undefined) => {
    atual?.classList.remove('atual');
    atual = opcao;
    atual?.classList.add('atual');
  };
  /** Once the browser has followed the key; at the latest before the next one. */
  let devolver = () => {};
  lista.addEventListener('keydown', (evento) => {
    devolver();
    if (evento.ctrlKey || evento.metaKey || evento.shiftKey || evento.key === 'Tab') return;
    if (evento.key === ' ') {
      evento.preventDefault();
      if (!atual) return;
      atual.selected = !atual.selected;
      lista.dispatchEvent(new Event('input', { bubbles: true }));
      return;
    }
    const escolhidas = new Set(lista.selectedOptions);
    if (!atual && !escolhidas.size && evento.key === 'ArrowDown') {
      evento.preventDefault();
      return marcar(lista.options[0]);
    }
    devolver = () => {
      devolver = () => {};
      const [unica, outra] = lista.selectedOptions;
      if (unica && !outra) marcar(unica);
      for (const opcao of lista.options) opcao.selected = escolhidas.has(opcao);
    };
    setTimeout(() => devolver());
  });
  lista.addEventListener('blur', () => marcar(undefined));
}

/** A box to tick for each of these names. Answers those that are ticked, in their order. */
export function marcacoes<C extends string>(
  nomes: Readonly<Partial<Record<C, string>>>,
  marcadas: readonly C[] = [],
): { grade: HTMLElement; escolhidas(): C[] } {
  const grade = el('fieldset', undefined, 'campos');
  const caixas = Object.entries<string | undefined>(nomes).map(([codigo, nome]) => {
    const { caixa, rotulo: marcar } = caixaDeMarcar(nome ?? codigo, marcadas.includes(codigo as C));
    caixa.value = codigo;
    grade.append(marcar);
    return caixa;
  });
  return { grade, escolhidas: () => caixas.filter(({ checked }) => checked).map(({ value }) => value as C) };
}

/** A control under its label. */
export function rotular(rotulo: string, chave: string, controle: Controle, colunas = 12): HTMLElement {
  controle.id = `c-${chave}`;
  controle.name = chave;
  const nome = el('label', rotulo);
  nome.htmlFor = controle.id;
  const caixa = el('div', undefined, 'campo');
  caixa.style.setProperty('--colunas', String(colunas));
  caixa.append(nome, controle);
  return caixa;
}

/** Without bounds the browser takes a year of two digits for one of the first century, and years of six. */
export function limitarData(campo: HTMLInputElement): void {
  const comHora = campo.type === 'datetime-local';
  campo.min = comHora ? `${PRIMEIRO_DIA}T00:00` : PRIMEIRO_DIA;
  campo.max = comHora ? `${ULTIMO_DIA}T23:59` : ULTIMO_DIA;
}

/** The six digits that an authenticator shows, which many of them write with a space in the middle. */
function entradaDeCodigo(): HTMLInputElement {
  const entrada = el('input', undefined, 'codigo');
  entrada.inputMode = 'numeric';
  entrada.autocomplete = 'one-time-code';
  entrada.pattern = '\\d{6}';
  entrada.title = 'São 6 dígitos.';
  entrada.addEventListener('input', () => {
    const digitos = somenteDigitos(entrada.value).slice(0, 6);
    if (digitos !== entrada.value) entrada.value = digitos;
  });
  return entrada;
}

function criarEntrada(campo: Campo, valor: unknown): HTMLInputElement | HTMLTextAreaElement {
  const { tipo, limite, linhas = 3 } = campo;
  if (tipo === 'paragrafo') {
    const paragrafo = el('textarea');
    paragrafo.rows = linhas;
    paragrafo.value = comoTexto(valor);
    if (limite) paragrafo.dataset.limite = String(limite);
    return paragrafo;
  }
  if (tipo === 'codigo') return entradaDeCodigo();
  const entrada = el('input');
  if (tipo === 'moeda') {
    mascaraMoeda(entrada);
    entrada.value = valor ? money(valor) : '';
    return entrada;
  }
  if (tipo === 'documento') {
    entrada.value = fmtDocumento(comoTexto(valor));
    return entrada;
  }
  if (tipo) entrada.type = tipo;
  if (tipo?.startsWith('date')) limitarData(entrada);
  if (limite) entrada.dataset.limite = String(limite);
  if (campo.minimo) entrada.minLength = campo.minimo;
  if (campo.guardado) entrada.autocomplete = campo.guardado;
  entrada.value = comoTexto(valor);
  return entrada;
}
