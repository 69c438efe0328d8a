import { hoje } from '../../../shared/datas.js';
import { emVista } from '../../../shared/store/tarefas.js';
import { desenharColunas } from '../../base/colunas.js';
import { btn, card, el, vazio } from '../../base/elementos.js';
import { plural } from '../../base/formatos.js';
import { tentar } from '../../base/mensagens.js';
import { type Afazer, agrupar } from './afazeres.js';
import { desenharAfazer } from './linha-do-afazer.js';

const LINHAS = 7;

interface Opcoes {
  /** Said where nothing is to be done. */
  nenhum: string;
  ferramentas: readonly HTMLElement[];
  /** The ways on from here. */
  caminhos?: readonly HTMLElement[];
  /** Only what comes first is drawn: the rest is too much for the page, and stands where `caminhos` lead. */
  soPrimeiros?: boolean;
  /** Brings in what came of an action. */
  depois(): unknown;
  /** Brings what was finished long ago, once somebody looks back. */
  lerAntigos?(): Promise<void>;
}

/** A card with what is to be done about one thing, late or next; the rest of it, and what is over, is one press away. */
export function criarOQueVem({ nenhum, ferramentas, caminhos = [], soPrimeiros = false, depois, lerAntigos }: Opcoes) {
  const atraso = el('small', undefined, 'mau');
  const quadro = card('O que vem', ...ferramentas);
  quadro.querySelector('h2')!.append(' ', atraso);
  // What stands below the list moves with it.
  quadro.dataset.lista = '';
  const lista = el('div', undefined, 'por-data estreita');
  const nada = vazio(nenhum);
  const todos = btn('', () => mostrarTodos(!lista.classList.contains('inteira')));
  const anteriores = el('details');
  const titulo = el('summary');
  const passados = el('div');
  anteriores.className = 'por-data estreita inteira';
  anteriores.append(titulo, passados);
  const adiante = el('div', undefined, 'caminhos');
  adiante.append(todos, ...caminhos);
  quadro.append(nada, lista, adiante, anteriores);

  let total = 0;
  let omitidos = 0;
  let encerrados: readonly Afazer[] = [];
  const desenhar = (afazer: Afazer) => desenharAfazer(afazer, { depois }, { estreita: true });

  function mostrarTodos(inteira: boolean): void {
    lista.classList.toggle('inteira', inteira);
    todos.textContent = inteira ? 'Mostrar só os próximos' : `Ver todos (${total.toLocaleString('pt-BR')})`;
  }
  function desenharAnteriores(): void {
    if (anteriores.open)
      desenharColunas(passados, [{ nome: 'Anteriores', itens: encerrados }], desenhar, { rolam: false });
  }
  anteriores.addEventListener('toggle', () => {
    desenharAnteriores();
    if (anteriores.open && omitidos && lerAntigos) return tentar(lerAntigos);
  });

  /** `deFora` is how many finished things were left out, of which some may belong here. */
  function mostrar(afazeres: readonly Afazer[], deFora = 0): void {
    omitidos = deFora;
    const { atrasados, feitos, copiados, semData, ...adiante } = agrupar(afazeres, hoje());
    const proximos = [...adiante.hoje, ...adiante.proximos, ...adiante.depois, ...semData];
    const abertos = [...atrasados, ...proximos];
    const primeiros = new Set(emVista(atrasados, proximos, LINHAS));
    const itens = soPrimeiros ? [...primeiros] : abertos;
    desenharColunas(
      lista,
      itens.length ? [{ nome: 'O que vem', itens }] : [],
      (afazer) => {
        const linha = desenhar(afazer);
        linha.classList.toggle('alem', !primeiros.has(afazer));
        return linha;
      },
      // On paper all of them stand.
      { rolam: false, porVez: Number.POSITIVE_INFINITY },
    );
    total = abertos.length;
    nada.hidden = total > 0;
    // Where only the first are drawn, each of them says it; how many more are late would be seen nowhere.
    const aVista = soPrimeiros && atrasados.every((afazer) => primeiros.has(afazer));
    atraso.textContent = atrasados.length && !aVista ? plural(atrasados.length, 'atrasado', 'atrasados') : '';
    todos.hidden = soPrimeiros || total === primeiros.size;
    mostrarTodos(lista.classList.contains('inteira'));
    encerrados = [...feitos, ...copiados];
    anteriores.hidden = soPrimeiros || !(encerrados.length || omitidos || anteriores.open);
    titulo.textContent = omitidos
      ? 'Concluídos e anteriores'
      : `Concluídos e anteriores (${encerrados.length.toLocaleString('pt-BR')})`;
    desenharAnteriores();
  }
  return { quadro, mostrar };
}
