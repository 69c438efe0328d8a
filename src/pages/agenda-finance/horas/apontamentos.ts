/*
 * Sums up and lists the time entries of a lawsuit. Both the one-line summary and the dialog
 * measure an entry through segundosDe, so entries timed in seconds and those typed in minutes add
 * up alike. Nothing is stored or changed here: the caller hands over the entries.
 */
import { diaDoCarimbo } from '../../../shared/datas.js';
import type { ApontamentoHoras } from '../../../shared/store/escritorio.js';
import { abrirDialogo } from '../../base/dialogo.js';
import { el } from '../../base/elementos.js';
import { fmtDate, money, plural } from '../../base/formatos.js';
import { vestorinTimerCore } from './cronometro.js';

const { formato } = vestorinTimerCore;

const MOSTRADOS = 80;

/** How long an entry is; one made by hand knows minutes alone. */
export const segundosDe = ({ segundos, minutos }: ApontamentoHoras): number => segundos || minutos * 60;

/** The hours of a lawsuit in one line; they are only an estimate of the office's own. */
export function resumirHoras(apontamentos: readonly ApontamentoHoras[]): string {
  const total = apontamentos.reduce((soma, apontamento) => soma + segundosDe(apontamento), 0);
  // Only an explicit false leaves an entry out of the value; one without the mark is billable. The
  // total above counts both kinds. 5400 seconds at 200 an hour give 5400 × 200 / 3600 = 300.
  const valor = apontamentos
    .filter(({ faturavel }) => faturavel !== false)
    .reduce((soma, apontamento) => soma + (segundosDe(apontamento) * apontamento.valorHora) / 3600, 0);
  // A value of zero is dropped, so the line then shows the time alone.
  return [formato(total), valor && money(valor)].filter(Boolean).join(' · ');
}

function linhaDe(apontamento: ApontamentoHoras): HTMLElement {
  const { criadoEm, categoria, descricao, faturavel } = apontamento;
  const linha = el('li');
  const detalhes = [
    fmtDate(diaDoCarimbo(criadoEm)),
    formato(segundosDe(apontamento)),
    categoria || 'Atividade',
    ...(faturavel === false ? ['não faturável'] : []),
  ];
  linha.append(el('b', descricao), el('p', detalhes.join(' · '), 'dica'));
  return linha;
}

/** The latest entries of a lawsuit. */
export function abrirApontamentos(apontamentos: readonly ApontamentoHoras[]): void {
  const lista = el('ul', undefined, 'linhas');
  // Expects the oldest entry first: the last 80 are taken and turned round, newest on top. The
  // slice is a copy, so reversing it leaves the caller's list in order.
  lista.append(...apontamentos.slice(-MOSTRADOS).reverse().map(linhaDe));
  const conteudo = el('div', undefined, 'area');
  if (apontamentos.length > MOSTRADOS) {
    const quantos = plural(apontamentos.length, 'registro', 'registros');
    conteudo.append(el('p', `Os últimos ${MOSTRADOS} de ${quantos}.`, 'dica'));
  }
  conteudo.append(lista);
  abrirDialogo('Horas registradas', conteudo);
}
