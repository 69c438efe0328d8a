import { ChevronLeft, ChevronRight } from 'lucide';
import { hoje } from '../../../shared/datas.js';
import { btn, btnIcone, el } from '../../base/elementos.js';
import { fmtDate, plural } from '../../base/formatos.js';

const SEMANA = ['Dom', 'Seg', 'Ter', 'Qua', 'Qui', 'Sex', 'Sáb'];
const PASSOS: Readonly<Record<string, number>> = { ArrowLeft: -1, ArrowRight: 1, ArrowUp: -7, ArrowDown: 7 };

interface Grade {
  nome: string;
  /** Whole weeks. */
  dias: readonly string[];
  escolhido: string;
  /** The month, as YYYY-MM, outside of which days are only shown to fill the weeks. */
  mes?: string;
  aoEscolher(dia: string): void;
  /** How many records a day has. */
  contar(dia: string): number;
  /** Adds to the cell of a day, or to its button, what tells of them. */
  pintar(celula: HTMLElement, dia: string, botao: HTMLElement): void;
}

/** A calendar of days to choose from. The Tab key stops at one of them, and the arrows lead to the others. */
export function criarGrade({ nome, dias, escolhido, mes, aoEscolher, contar, pintar }: Grade): HTMLElement {
  const grade = el('div', undefined, 'grade-de-dias');
  grade.setAttribute('role', 'group');
  grade.setAttribute('aria-label', nome);
  for (const dia of SEMANA) grade.append(el('span', dia, 'dica'));

  const foraDoMes = (dia: string): boolean => mes !== undefined && !dia.startsWith(mes);
  const parada = dias.includes(escolhido) ? escolhido : dias.find((dia) => !foraDoMes(dia));
  const agora = hoje();
  const botoes = dias.map((dia) => {
    const celula = el('div', undefined, foraDoMes(dia) ? 'dia fora' : 'dia');
    const numero = el('span', Number(dia.slice(8)));
    numero.setAttribute('aria-hidden', 'true');
    const botao = btn('', () => aoEscolher(dia), '');
    botao.append(
      numero,
      el('span', `${fmtDate(dia)}: ${plural(contar(dia), 'registro', 'registros')}. Exibir programação.`, 'so-leitor'),
    );
    botao.className = 'numero-do-dia';
    botao.dataset.foco = dia;
    botao.tabIndex = dia === parada ? 0 : -1;
    botao.setAttribute('aria-pressed', String(dia === escolhido));
    if (dia === agora) botao.setAttribute('aria-current', 'date');
    celula.append(botao);
    pintar(celula, dia, botao);
    grade.append(celula);
    return botao;
  });
  grade.addEventListener('keydown', (evento) => {
    const passo = PASSOS[evento.key];
    const indice = botoes.indexOf(evento.target as HTMLButtonElement);
    if (!passo || indice < 0) return;
    evento.preventDefault();
    botoes[indice + passo]?.focus();
  });
  return grade;
}

/** The buttons that lead through a calendar; 0 is the way back to today. */
export function criarPassos(anterior: string, proximo: string, ir: (passo: -1 | 0 | 1) => void): HTMLElement {
  const caixa = el('div', undefined, 'passos');
  const botoes = {
    anterior: btnIcone(ChevronLeft, anterior, () => ir(-1)),
    hoje: btn('Hoje', () => ir(0), ''),
    proximo: btnIcone(ChevronRight, proximo, () => ir(1)),
  };
  for (const [foco, botao] of Object.entries(botoes)) {
    botao.dataset.foco = foco;
    caixa.append(botao);
  }
  return caixa;
}

/**
 * Draws a part of the page again, as often as somebody chooses something in it: what had the focus is found again by its
 * `data-foco`.
 */
export function redesenhar(area: HTMLElement, ...partes: readonly HTMLElement[]): void {
  const foco = area.contains(document.activeElement) && (document.activeElement as HTMLElement).dataset.foco;
  area.replaceChildren(...partes);
  if (foco) area.querySelector<HTMLElement>(`[data-foco="${foco}"]`)?.focus({ preventScroll: true });
}
