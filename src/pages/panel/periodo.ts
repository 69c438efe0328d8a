import { nomeDoPeriodo } from '../../shared/escrita.js';
import { limitarData } from '../base/campos.js';
import { btn, el } from '../base/elementos.js';
import { toast } from '../base/mensagens.js';
import { criarMenu } from '../base/menu.js';
import { estado } from './estado.js';

const TODO = nomeDoPeriodo({});

/** The button in the header that narrows a page down to a period; `aoMudar` draws the page anew. */
export function criarPeriodo(aoMudar: () => void): { caixa: HTMLElement; mostrar(visivel: boolean): void } {
  const conteudo = el('div', undefined, 'periodo');
  const menu = criarMenu(TODO, conteudo);
  menu.caixa.id = 'periodFilter';

  function aplicar(filtros: typeof estado.filtrosDatas): void {
    estado.filtrosDatas = filtros;
    atualizar();
    aoMudar();
  }
  const campos = [campo('Data inicial', 'inicio', aplicar), campo('Data final', 'fim', aplicar)];
  conteudo.append(
    ...campos.map(({ caixa }) => caixa),
    btn(TODO, () => aplicar({ inicio: '', fim: '' })),
  );

  function atualizar(): void {
    const nome = nomeDoPeriodo(estado.filtrosDatas);
    menu.nomear(nome);
    menu.caixa.classList.toggle('ligado', nome !== TODO);
    for (const { mostrar } of campos) mostrar();
  }
  return {
    caixa: menu.caixa,
    mostrar(visivel) {
      menu.caixa.hidden = !visivel;
      atualizar();
    },
  };
}

/** One end of the period; a date that can't be is taken back. */
function campo(
  nome: string,
  limite: keyof typeof estado.filtrosDatas,
  aplicar: (filtros: typeof estado.filtrosDatas) => void,
) {
  const data = el('input');
  data.type = 'date';
  limitarData(data);
  const mostrar = () => {
    data.value = estado.filtrosDatas[limite];
  };
  function tentar(): void {
    // Each typed digit of a year makes a date, the first ones two thousand years ago.
    if (!data.validity.valid || data.value === estado.filtrosDatas[limite]) return;
    const novo = { ...estado.filtrosDatas, [limite]: data.value };
    if (!novo.inicio || !novo.fim || novo.inicio <= novo.fim) {
      aplicar(novo);
      return;
    }
    mostrar();
    toast('A data inicial é depois da final.', true);
  }
  data.addEventListener('change', tentar);
  // A field that was emptied part by part only tells now, and an unfinished date filters nothing.
  data.addEventListener('blur', () => {
    tentar();
    mostrar();
  });
  const caixa = el('label', nome);
  caixa.append(data);
  return { caixa, mostrar };
}
