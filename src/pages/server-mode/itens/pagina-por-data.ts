import { hoje } from '../../../shared/datas.js';
import { abrevia, nomeSemTitulo, pessoasEm, podeSer } from '../../../shared/store/equipe.js';
import { type Afazer, agrupar, contarCopias } from '../../agenda-finance/afazeres/afazeres.js';
import { criarBusca } from '../../base/busca.js';
import { btn, card, el, escolha, selectOptions, toolbarInput, vazio } from '../../base/elementos.js';
import { plural } from '../../base/formatos.js';
import { redesenhar, redesenharJa } from '../../base/listas-em-uso.js';
import { tentar } from '../../base/mensagens.js';
import { umaPorVez } from '../../base/uma-por-vez.js';
import { aoVirarODia } from '../../base/virada-do-dia.js';
import { acompanhar } from '../atividades.js';
import { sessao } from '../sessao.js';
import { type ModuloNaTela, moduloNaTela } from './campos-dos-itens.js';
import { podeEditar } from './detalhes-do-item.js';
import { formModulo } from './formulario-do-item.js';
import { type lerAfazeresDe, semProvidencias } from './ler-afazeres.js';
import { criarListaPorData } from './lista-por-data.js';

interface OutraVisao {
  nome: string;
  caixa: HTMLElement;
  /** `filtro` is whose they are, or what was searched for; `semFiltro` shows everybody's again. */
  mostrar(afazeres: readonly Afazer[], omitidos: number, filtro: string, semFiltro: () => void): void;
}

interface Pagina {
  /** The kinds that it can add. */
  tipos: readonly Extract<ModuloNaTela, 'prazos' | 'tarefas' | 'agenda'>[];
  ler: ReturnType<typeof lerAfazeresDe>;
  nomeDosFeitos: string;
  /** Said where nothing is late or for today. */
  nadaHoje: string;
  nenhum: string;
  /** `lerAntigos` brings what was finished long ago, for whoever looks back. */
  criarOutraVisao(depois: () => Promise<void>, lerAntigos: () => unknown): OutraVisao;
  /** Whose news change it. */
  ouve: readonly string[];
}

/** Thousands of things have the same few names. */
function eDe(nome: string): (afazer: Afazer) => boolean {
  const vistos = new Map<string, boolean>();
  return ({ responsavel }) => {
    const seu = vistos.get(responsavel) ?? podeSer(nome, responsavel);
    vistos.set(responsavel, seu);
    return seu;
  };
}

/** How much of it is late and for today. */
function resumir(afazeres: readonly Afazer[], nada: string): string {
  const { atrasados, hoje: paraHoje, copiados } = agrupar(afazeres, hoje());
  const partes = [
    atrasados.length && plural(atrasados.length, 'atrasado', 'atrasados'),
    paraHoje.length && `${paraHoje.length.toLocaleString('pt-BR')} para hoje`,
    contarCopias(copiados, hoje()),
  ];
  return partes.filter(Boolean).join(', ') || nada;
}

/** Whichever view somebody chose last, of each page. */
const escolhidas = new Map<string, string>();

/** A page of what is to be done, as a list by date or in another view of the same. */
export async function renderPorData(area: HTMLElement, saida: AbortSignal, pagina: Pagina): Promise<void> {
  const { tipos, nomeDosFeitos, nenhum, criarOutraVisao, ouve } = pagina;
  let afazeres: readonly Afazer[] = [];
  let omitidos = 0;
  let inteiro = false;
  let encontrar = criarBusca<Afazer>([], textosDe);
  let quem = '';

  const ler = umaPorVez(async () => {
    ({ afazeres, omitidos } = await pagina.ler(inteiro));
  });
  const atualizar = () => ler().then(() => redesenhar(quadro, desenhar, [afazeres, omitidos]));
  function desenhar(): void {
    encontrar = criarBusca(afazeres, textosDe);
    pessoas.replaceChildren();
    selectOptions(pessoas, responsaveisDe(afazeres, quem), quem);
    mostrar();
  }
  /** What was just saved is in sight: a filter that hides it gives way. */
  const mostrarSalvo = async (id: string) => {
    await ler();
    const salvo = afazeres.find((afazer) => afazer.id === id);
    const escondido = salvo && !((!quem || eDe(quem)(salvo)) && criarBusca([salvo], textosDe)(busca.value).length);
    if (escondido) tirarFiltro();
    redesenhar(quadro, desenhar, [afazeres, omitidos]);
    const linha = [...lista.caixa.querySelectorAll<HTMLElement>('[data-id]')].find(({ dataset }) => dataset.id === id);
    linha?.scrollIntoView({ block: 'center' });
  };
  const lerAntigos = () => {
    inteiro ||= omitidos > 0;
    return omitidos && tentar(() => ler().then(() => redesenharJa(quadro, desenhar, [afazeres, omitidos])));
  };
  const lista = criarListaPorData(nomeDosFeitos, { depois: atualizar, cadastrar });
  const outra = criarOutraVisao(atualizar, lerAntigos);
  const resumo = el('h2');
  const busca = toolbarInput('Pesquisar…');
  busca.addEventListener('input', mostrar);
  busca.addEventListener('focus', lerAntigos);
  const pessoas = escolha('Responsável', [], '', (nome) => {
    quem = nome;
    mostrar();
    // How many of those that aren't here are his, nobody knows.
    return lerAntigos();
  });
  const vazia = vazio('');
  const visoes = criarVisoes(['Lista', outra.nome], escolhidas.get(outra.nome) ?? 'Lista', (nome) => {
    escolhidas.set(outra.nome, nome);
    mostrar();
  });
  const novos = tipos
    .filter(podeEditar)
    .map((tipo, vez) =>
      btn(
        `+ ${moduloNaTela(tipo).titulos.novo}`,
        () => tentar(() => formModulo(tipo, { aoSalvar: mostrarSalvo })),
        vez ? '' : 'primary',
      ),
    );
  const barra = el('div', undefined, 'toolbar');
  barra.append(busca, pessoas, visoes);
  const quadro = card();
  const cabecalho = el('header');
  cabecalho.append(resumo, ...novos);
  quadro.append(cabecalho, ...semProvidencias(), barra, vazia, lista.caixa, outra.caixa);

  function tirarFiltro(): void {
    quem = '';
    pessoas.value = '';
    busca.value = '';
  }
  function semFiltro(): void {
    tirarFiltro();
    mostrar();
  }
  function mostrar(): void {
    const deQuem = quem ? eDe(quem) : () => true;
    const achados = encontrar(busca.value).filter(deQuem);
    const emLista = (escolhidas.get(outra.nome) ?? 'Lista') === 'Lista';
    resumo.textContent = resumir(afazeres.filter(deQuem), pagina.nadaHoje);
    vazia.textContent = afazeres.length ? 'Nada encontrado.' : nenhum;
    vazia.hidden = achados.length > 0;
    lista.caixa.hidden = !emLista || !achados.length;
    outra.caixa.hidden = emLista || !achados.length;
    if (emLista) lista.mostrar(achados, omitidos);
    else outra.mostrar(achados, omitidos, [quem, busca.value.trim()].filter(Boolean).join(', '), semFiltro);
  }

  /** A copy stays what it is: the office gets an item of its own that begins with what the copy says. */
  function cadastrar({ especie, copia, quando, responsavel, titulo }: Afazer): Promise<void> {
    const tipo = especie === 'Compromisso' && copia?.dados.tipo !== 'Prazo' ? 'agenda' : 'prazos';
    const { fim = '', local = '', numeroCNJ = '', prioridade = '', processoId = '' } = copia?.dados ?? {};
    const proprios: Readonly<Record<string, string>> =
      tipo === 'agenda' ? { inicio: quando, fim, local } : { vencimento: quando, numeroCNJ, prioridade };
    const comuns = { titulo, responsavel, descricao: copia?.descricao ?? '', processoId, copiaDe: copia?.id ?? '' };
    return tentar(() => formModulo(tipo, { modelo: { ...comuns, ...proprios }, aoSalvar: mostrarSalvo }));
  }

  // Whatever happens while it is read is read after that.
  acompanhar(saida, ouve, atualizar);
  aoVirarODia(() => redesenharJa(quadro, desenhar, [afazeres, omitidos]), saida);
  await atualizar();
  area.append(quadro);
}

const textosDe = ({ titulo, sobre, responsavel, especie }: Afazer) => [titulo, ...sobre, responsavel, especie];

/** Each colleague once, however people write the name. Whoever is chosen stays, also once nothing is left for him. */
function responsaveisDe(afazeres: readonly Afazer[], escolhido: string): readonly (readonly [string, string])[] {
  const eu = sessao.atual.usuario?.nome ?? '';
  const escritos = new Set(afazeres.map(({ responsavel }) => responsavel));
  const dosOutros = [...escritos].flatMap(pessoasEm).filter((nome) => !abrevia(eu, nome));
  const colegas = new Map([...dosOutros, escolhido].map((nome) => [nomeSemTitulo(nome), nome]));
  colegas.delete(nomeSemTitulo(eu));
  const nomes = [...colegas.values()].filter(Boolean).sort((a, b) => a.localeCompare(b, 'pt-BR'));
  return [['', 'De todos'], [eu, 'Meus'], ...nomes.map((nome) => [nome, nome] as const)];
}

/** A choice between views of the same things. */
function criarVisoes(nomes: readonly string[], atual: string, aoEscolher: (nome: string) => void): HTMLElement {
  const caixa = el('div', undefined, 'visoes');
  caixa.setAttribute('role', 'group');
  caixa.ariaLabel = 'Visualização';
  const botoes = nomes.map((nome) =>
    btn(
      nome,
      () => {
        for (const botao of botoes) botao.ariaPressed = String(botao.textContent === nome);
        aoEscolher(nome);
      },
      '',
    ),
  );
  for (const botao of botoes) botao.ariaPressed = String(botao.textContent === atual);
  caixa.append(...botoes);
  return caixa;
}
