import { hoje } from '../../../shared/datas.js';
import { btn, el, selo } from '../../base/elementos.js';
import { tentar } from '../../base/mensagens.js';
import { criarPrazo } from '../../base/prazo.js';
import { desenharColunas } from '../colunas.js';
import { type Afazer, agrupar, type Grupo } from './afazeres.js';

/** What is to be done, by date: late, today, soon, later. */

const NOMES: Readonly<Record<Exclude<Grupo, 'feitos'>, string>> = {
  atrasados: 'Atrasados',
  hoje: 'Hoje',
  proximos: 'Próximos 7 dias',
  depois: 'Depois',
  semData: 'Sem data',
  copiados: 'Copiados de um computador: só gerentes os veem',
};

interface Acoes {
  /** Makes an item of the office out of a copy. */
  cadastrar?(afazer: Afazer): unknown;
  /** Brings in what came of an action. */
  depois(): unknown;
}

export function desenharAfazer(afazer: Afazer, { cadastrar, depois }: Acoes): HTMLLIElement {
  const { id, especie, titulo, sobre, quando, responsavel, etapa, copia, mudar } = afazer;
  const linha = el('li');
  linha.dataset.id = id;
  const [dia = '', hora] = quando.split('T');
  const aberto = etapa !== 'feito' && (especie !== 'Compromisso' || dia >= hoje());
  const data = dia ? criarPrazo(dia, aberto, hora) : el('span', 'sem data', 'dica');

  const abrir = btn('', () => undefined);
  abrir.className = 'principal';
  abrir.setAttribute('role', 'link');
  abrir.append(el('b', titulo));
  const texto = el('div');
  const assunto = el('small');
  for (const [vez, parte] of sobre.entries()) {
    // A lawsuit's number is one word.
    assunto.append(vez ? ' · ' : '', el('span', parte, /^\d{7}-/.test(parte) ? 'numero' : ''));
  }
  texto.append(abrir, assunto);

  const acoes = el('div', undefined, 'botoes');
  acoes.addEventListener('click', (evento) => evento.stopPropagation());
  const passar = (para: Afazer['etapa']) =>
    tentar(async () => {
      await mudar?.(para);
      await depois();
    });
  if (copia && cadastrar && etapa !== 'feito') acoes.append(btn('Cadastrar', () => cadastrar(afazer)));
  else if (mudar)
    acoes.append(etapa === 'feito' ? btn('Reabrir', () => passar('a_fazer')) : btn('Concluir', () => passar('feito')));
  linha.append(data, texto, el('span', responsavel || '—'), selo(especie), acoes);
  // The link's own click arrives here too.
  linha.addEventListener('click', () => tentar(() => afazer.abrir().then(depois)));
  return linha;
}

/** `nomeDosFeitos` is what stands over those that nobody has to do any more. */
export function criarListaPorData(nomeDosFeitos: string, acoes: Acoes) {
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
    feitos.open && desenharColunas(passados, [{ nome: nomeDosFeitos, itens: encerrados }], desenhar, false);
  feitos.addEventListener('toggle', desenharFeitos);

  return {
    caixa,
    mostrar(afazeres: readonly Afazer[], omitidos: number): void {
      const { feitos: prontos, ...abertos } = agrupar(afazeres, hoje());
      const cheios = (Object.keys(NOMES) as (keyof typeof NOMES)[]).filter((grupo) => abertos[grupo].length);
      desenharColunas(
        grupos,
        cheios.map((grupo) => {
          const nome = el('span', NOMES[grupo], grupo === 'atrasados' ? 'mau' : '');
          return { nome: NOMES[grupo], titulo: nome, itens: abertos[grupo] };
        }),
        desenhar,
        false,
      );
      encerrados = prontos;
      feitos.hidden = !prontos.length;
      antigos.hidden = !omitidos;
      titulo.textContent = `${nomeDosFeitos} (${(prontos.length + omitidos).toLocaleString('pt-BR')})`;
      desenharFeitos();
    },
  };
}
