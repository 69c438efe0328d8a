import { hoje } from '../../../shared/datas.js';
import { emVista, TARDIOS } from '../../../shared/store/tarefas.js';
import { desenharColunas } from '../../base/colunas.js';
import { btn, card, el, vazio } from '../../base/elementos.js';
import { plural } from '../../base/formatos.js';
import { tentar } from '../../base/mensagens.js';
import { type Afazer, agrupar, contarCopias } from './afazeres.js';
import { desenharAfazer } from './linha-do-afazer.js';

const LINHAS = 7;
/** Whoever plans his day by this list sees all of it; beyond that it says how many more there are. */
const DE_HOJE = 15;

interface Opcoes {
  /** Said where nothing is to be done. */
  nenhum: string;
  ferramentas: readonly HTMLElement[];
  /** The ways on from here. */
  caminhos?: readonly HTMLElement[];
  /** Only what comes first is drawn: the rest is too much for the page, and stands where `caminhos` lead. */
  soPrimeiros?: boolean;
  /** Leads to all that is for today, and to the copies that nobody has looked at. */
  verHoje?(): unknown;
  /** Brings in what came of an action. */
  depois(): unknown;
  /** Brings what was finished long ago, once somebody looks back. */
  lerAntigos?(): Promise<void>;
}

/** A card with what is to be done about one thing, late or next; the rest of it, and what is over, is one press away. */
export function criarOQueVem({
  nenhum,
  ferramentas,
  caminhos = [],
  soPrimeiros = false,
  verHoje,
  depois,
  lerAntigos,
}: Opcoes) {
  const contagem = el('small', undefined, 'contagem');
  const quadro = card('O que vem', ...ferramentas);
  quadro.querySelector('h2')!.append(' ', contagem);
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
  const maisHoje = btn('', () => verHoje?.());
  const aConferir = btn('', () => verHoje?.());
  adiante.append(maisHoje, aConferir, todos, ...caminhos);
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
    // What nobody has dated may be due as well: a few of it stand for all, so that the next days stay in sight.
    const [primeirosSemData, outrosSemData] = [semData.slice(0, TARDIOS), semData.slice(TARDIOS)];
    const proximos = [...adiante.hoje, ...primeirosSemData, ...adiante.proximos, ...outrosSemData, ...adiante.depois];
    const abertos = [...atrasados, ...proximos];
    const deHoje = Math.min(adiante.hoje.length, DE_HOJE) + Math.min(atrasados.length, TARDIOS);
    const primeiros = new Set(emVista(atrasados, proximos, Math.max(LINHAS, deHoje)));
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
    const copias = soPrimeiros ? contarCopias(copiados, hoje()) : '';
    aConferir.hidden = !copias;
    aConferir.textContent = copias;
    nada.hidden = total > 0 || copias !== '';
    contagem.replaceChildren(
      ...[
        atrasados.length && el('span', plural(atrasados.length, 'atrasado', 'atrasados'), 'mau'),
        adiante.hoje.length && el('span', `${adiante.hoje.length.toLocaleString('pt-BR')} hoje`),
        semData.length && el('span', `${semData.length.toLocaleString('pt-BR')} sem data`),
        adiante.proximos.length && el('span', `${adiante.proximos.length.toLocaleString('pt-BR')} em 7 dias`),
      ]
        .filter((parte) => parte !== 0)
        .flatMap((parte, vez) => (vez ? [' · ', parte] : [parte])),
    );
    const foraDaVista = adiante.hoje.filter((afazer) => !primeiros.has(afazer)).length;
    maisHoje.hidden = !soPrimeiros || !foraDaVista;
    maisHoje.textContent = `Mais ${foraDaVista.toLocaleString('pt-BR')} hoje`;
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
