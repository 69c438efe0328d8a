/*
 * Supplies the lists and records that the cards of the desk are built from. The options are read
 * from `estado.dados` at each call, so a card shows the lawsuits and people known when it was
 * drawn and must be built again to show later ones.
 */
import { el, selectOptions } from '../../base/elementos.js';
import { rotulo } from '../../base/formatos.js';
import { estado } from '../../panel/estado.js';
import { juntar } from '../textos.js';

/**
 * Taken from the parameter of `selectOptions`, so that both keep the same shape.
 */
type Opcoes = Parameters<typeof selectOptions>[1];

/** A list whose first entry says what it is for. */
export function lista(nome: string, primeira: string, opcoes: Opcoes, escolhida = ''): HTMLSelectElement {
  const campo = selectOptions(el('select'), [['', primeira], ...opcoes], escolhida);
  campo.setAttribute('aria-label', nome);
  return campo;
}

export const opcoesDeProcessos = (): Opcoes =>
  estado.dados.processos.map((processo) => [
    processo.id,
    juntar([rotulo(processo), processo.numero || 'Sem número CNJ', processo.cliente]),
  ]);

/**
 * Leaves out inactive people, who shouldn't receive new work.
 */
export const opcoesDePessoas = (): Opcoes =>
  estado.dados.colaboradores.filter(({ status }) => status !== 'Inativo').map(({ id, nome }) => [id, nome]);

/**
 * Looks among everybody, inactive people included, so a reminder given to someone who has since
 * left still shows the name. An empty or unknown id gives "Não definido".
 */
export const nomeDaPessoa = (id: string): string =>
  estado.dados.colaboradores.find((pessoa) => pessoa.id === id)?.nome || 'Não definido';

/** A record of the page: what it is about, what is said of it, and what can be done. */
export function registro(titulo: string | HTMLElement, linhas: readonly string[], acoes: readonly HTMLElement[]) {
  const item = el('li');
  const texto = el('span');
  const botoes = el('span', undefined, 'botoes');
  // A plain title is set in bold, while an element, such as a button, goes in as it is. Empty
  // lines are dropped, so callers can pass optional text without checking it.
  texto.append(
    titulo instanceof HTMLElement ? titulo : el('b', titulo),
    ...linhas.filter(Boolean).map((linha) => el('small', linha)),
  );
  botoes.append(...acoes);
  item.append(texto, botoes);
  return item;
}

export function registros(itens: readonly HTMLElement[]): HTMLElement {
  const caixa = el('ul', undefined, 'alertas');
  caixa.append(...itens);
  return caixa;
}
