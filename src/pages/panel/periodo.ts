import { nomeDoPeriodo } from '../../shared/escrita.js';
import { limitarData } from '../base/campos.js';
import { btn, el } from '../base/elementos.js';
import { toast } from '../base/mensagens.js';
import { criarMenu } from '../base/menu.js';
import { estado, periodoDaPagina } from './estado.js';

const TODO = nomeDoPeriodo({});

/** The button in the header that narrows a page down to a period; `aoMudar` draws the page anew. */
export function criarPeriodo(aoMudar: () => void): { caixa: HTMLElement; mostrar(visivel: boolean): void } {
  const conteudo = el('div', undefined, 'periodo');
  const menu = criarMenu(TODO, conteudo);
  menu.caixa.id = 'periodFilter';
  const inicio = campoDeData('Data inicial');
  const fim = campoDeData('Data final');
  const escolhido = () => ({ filtrosDatas: estado.filtrosDatas, todoOPeriodo: estado.todoOPeriodo });
  /** What was chosen when its user came to a field: what he leaves half typed there goes back to it. */
  let antes = escolhido();
  /** Whether what was typed last isn't a period yet. */
  let emMeio = false;

  function escolher(novo: typeof antes): void {
    emMeio = false;
    Object.assign(estado, novo);
    atualizar();
    aoMudar();
  }
  const aplicar = (filtrosDatas: typeof estado.filtrosDatas) => escolher({ filtrosDatas, todoOPeriodo: false });
  function atualizar(): void {
    const periodo = periodoDaPagina();
    const nome = nomeDoPeriodo(periodo);
    menu.nomear(nome);
    menu.caixa.classList.toggle('ligado', nome !== TODO);
    inicio.value = periodo.inicio;
    fim.value = periodo.fim;
  }
  function recusar(): void {
    if (emMeio) escolher(antes);
    else atualizar();
    toast('A data inicial é depois da final.', true);
  }

  // Both ends are judged as they stand: who types October over September passes through January, and through a month
  // that begins after its end.
  const inteiro = () => inicio.validity.valid && fim.validity.valid;
  const invertido = () => inicio.value !== '' && fim.value !== '' && inicio.value > fim.value;
  let digitando = false;
  conteudo.addEventListener('keydown', () => {
    digitando = true;
  });
  conteudo.addEventListener('keyup', () => {
    digitando = false;
  });
  /** Takes what the fields say, unless they are still being typed; on leaving they have to say something. */
  function ler(saindo: boolean): void {
    const atual = periodoDaPagina();
    if (inteiro() && inicio.value === atual.inicio && fim.value === atual.fim) return;
    if (inteiro() && !invertido()) aplicar({ inicio: inicio.value, fim: fim.value });
    else if (saindo && !inteiro()) escolher(antes);
    else if (saindo || (inteiro() && !digitando)) recusar();
    else emMeio = true;
  }
  const deFora = ({ relatedTarget }: FocusEvent) => !conteudo.contains(relatedTarget as Node | null);
  conteudo.addEventListener('change', () => ler(false));
  conteudo.addEventListener('focusin', () => {
    if (!emMeio) antes = escolhido();
  });
  // A field that was emptied part by part only tells now.
  conteudo.addEventListener('focusout', (evento) => deFora(evento) && ler(true));
  conteudo.append(
    inicio.parentElement!,
    fim.parentElement!,
    btn(TODO, () => aplicar({ inicio: '', fim: '' })),
  );
  return {
    caixa: menu.caixa,
    mostrar(visivel) {
      menu.caixa.hidden = !visivel;
      atualizar();
    },
  };
}

/** A field in its label. */
function campoDeData(nome: string): HTMLInputElement {
  const data = el('input');
  data.type = 'date';
  limitarData(data);
  el('label', nome).append(data);
  return data;
}
