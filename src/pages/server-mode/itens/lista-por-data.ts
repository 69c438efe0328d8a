import { hoje } from '../../../shared/datas.js';
import { type Afazer, agrupar, type Grupo } from '../../agenda-finance/afazeres/afazeres.js';
import { type AcoesDoAfazer, desenharAfazer } from '../../agenda-finance/afazeres/linha-do-afazer.js';
import { desenharColunas } from '../../base/colunas.js';
import { el } from '../../base/elementos.js';

/** What is to be done, by date: late, today, soon, later. */

const NOMES: Readonly<Record<Exclude<Grupo, 'feitos'>, string>> = {
  atrasados: 'Atrasados',
  hoje: 'Hoje',
  // What nobody has dated may be due as well.
  semData: 'Sem data',
  proximos: 'Próximos 7 dias',
  depois: 'Depois',
  copiados: 'Copiados de um computador: só gerentes os veem',
};

/** However much is late, what is due today is in sight. */
const ATRASADOS_A_VISTA = 10;

/** `nomeDosFeitos` is what stands over those that nobody has to do any more. */
export function criarListaPorData(nomeDosFeitos: string, acoes: AcoesDoAfazer) {
  const caixa = el('div', undefined, 'por-data');
  const grupos = el('div');
  const feitos = el('details');
  const titulo = el('summary');
  const passados = el('div');
  const antigos = el('p', 'Os mais antigos aparecem na pesquisa.', 'dica');
  feitos.append(titulo, passados, antigos);
  caixa.append(grupos, feitos);
  let encerrados: readonly Afazer[] = [];

  const desenhar = (afazer: Afazer) => desenharAfazer(afazer, acoes);
  const desenharFeitos = () =>
    feitos.open && desenharColunas(passados, [{ nome: nomeDosFeitos, itens: encerrados }], desenhar, { rolam: false });
  feitos.addEventListener('toggle', desenharFeitos);

  return {
    caixa,
    mostrar(afazeres: readonly Afazer[], omitidos: number): void {
      const { feitos: prontos, ...abertos } = agrupar(afazeres, hoje());
      const cheios = (Object.keys(NOMES) as (keyof typeof NOMES)[]).filter((grupo) => abertos[grupo].length);
      desenharColunas(
        grupos,
        cheios.map((grupo) => {
          const nome = NOMES[grupo];
          if (grupo !== 'atrasados') return { nome, titulo: el('span', nome), itens: abertos[grupo] };
          // What was due yesterday can more often be saved than what was due last year.
          const itens = abertos.atrasados.toReversed();
          return { nome, titulo: el('span', nome, 'mau'), itens, primeiros: ATRASADOS_A_VISTA };
        }),
        desenhar,
        { rolam: false },
      );
      encerrados = prontos;
      feitos.hidden = !prontos.length;
      antigos.hidden = !omitidos;
      titulo.textContent = `${nomeDosFeitos} (${(prontos.length + omitidos).toLocaleString('pt-BR')})`;
      desenharFeitos();
    },
  };
}
