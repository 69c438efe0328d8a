/*
 * Shows a lawsuit's current phase and its history, with a form to change it for those who may. The
 * first reading and each saved change pass through the same mostrar, so what is on screen is what
 * the server answered.
 */
import type { HistoricoDeFases } from '../../../shared/server/andamento-do-processo.js';
import { card, el } from '../../base/elementos.js';
import { momento } from '../../base/formatos.js';
import { criarFormulario } from '../../base/formulario.js';
import { comoAlterar, podeAlterar } from '../sessao.js';
import type { FichaDoRegistro } from './acoes-do-processo.js';

/**
 * An empty observation is filtered out, so no stray separator is left after the phase.
 */
const descrever = ({ fase, observacao, autor, em }: HistoricoDeFases['historico'][number]): string =>
  `${momento(em)} — ${[fase, observacao].filter(Boolean).join(' · ')} (${autor})`;

/** Where a lawsuit stands, where it stood before, and the way to its next phase. */
export const renderFases: FichaDoRegistro = async (registro, area) => {
  const { id } = registro;
  const lido = await vestorin.fasesHistorico(id);
  const quadro = card('Fase do processo');
  const atual = el('p');
  const historico = el('div', undefined, 'area');
  quadro.append(atual);

  // A typed phase wins over the chosen suggestion, which counts only while the text field is
  // empty.
  const { formulario, controles, guardado } = criarFormulario(
    [
      { chave: 'sugestao', rotulo: 'Nova fase', opcoes: () => lido.sugestoes.map((fase) => [fase, fase]), colunas: 3 },
      { chave: 'outra', rotulo: 'ou digite outra fase', limite: 60, colunas: 3 },
      { chave: 'observacao', rotulo: 'Observação (opcional)', limite: 400, colunas: 6 },
    ],
    'Mudar de fase',
    async ({ sugestao, outra, observacao }, chave) =>
      mostrar(await vestorin.fasesDefinir(id, { fase: outra || sugestao, observacao }, chave)),
  );
  const escolha = controles.sugestao as HTMLSelectElement;

  function mostrar({ atual: fase, historico: mudancas }: HistoricoDeFases): void {
    atual.replaceChildren('Fase atual: ', el('strong', fase ?? 'nenhuma'));
    // What usually comes next is proposed.
    const proxima = [...escolha.options][lido.sugestoes.indexOf(fase ?? '') + 1] ?? escolha.options[0];
    // Must come before the reset, which returns the list to its default option and clears the
    // typed fields. With suggestions A, B, C and current phase B, C is proposed; after C, or with
    // a phase not in the list, A is.
    for (const opcao of escolha.options) opcao.defaultSelected = opcao === proxima;
    formulario.reset();
    const linhas = el('ul', undefined, 'linhas');
    linhas.append(...mudancas.map((mudanca) => el('li', descrever(mudanca))));
    historico.replaceChildren(...(mudancas.length ? [el('h3', 'Histórico de fases'), linhas] : []));
  }
  mostrar(lido);
  guardado();
  // The form is built even for those who only read, because mostrar works on its options; here it
  // is simply left off the page.
  quadro.append(podeAlterar('processos', registro) ? formulario : el('p', comoAlterar('processos'), 'dica'));
  quadro.append(historico);
  area.append(quadro);
};
