import { hoje } from '../../../shared/datas.js';
import { nomeComparavel } from '../../../shared/texto.js';
import { type Afazer, agrupar } from '../../agenda-finance/afazeres/afazeres.js';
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
import type { lerAfazeresDe } from './ler-afazeres.js';
import { criarListaPorData } from './lista-por-data.js';

interface OutraVisao {
  nome: string;
  caixa: HTMLElement;
  mostrar(afazeres: readonly Afazer[], omitidos: number): void;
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

/** People write their colleagues' whole names or the first one alone. */
const eDe = (nome: string) => {
  const procurado = `${nomeComparavel(nome)} `;
  return ({ responsavel }: Afazer) => responsavel !== '' && procurado.startsWith(`${nomeComparavel(responsavel)} `);
};

/** How much of it is late and for today. */
function resumir(afazeres: readonly Afazer[], nada: string): string {
  const { atrasados, hoje: paraHoje } = agrupar(afazeres, hoje());
  const partes = [
    atrasados.length && plural(atrasados.length, 'atrasado', 'atrasados'),
    paraHoje.length && `${paraHoje.length.toLocaleString('pt-BR')} para hoje`,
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
  const atualizar = () => ler().then(() => redesenhar(quadro, desenhar));
  function desenhar(): void {
    encontrar = criarBusca(afazeres, textosDe);
    pessoas.replaceChildren();
    selectOptions(pessoas, responsaveisDe(afazeres, quem), quem);
    mostrar();
  }
  const lerAntigos = () => {
    inteiro ||= omitidos > 0;
    return omitidos && tentar(() => ler().then(() => redesenharJa(quadro, desenhar)));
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
        () => tentar(() => formModulo(tipo, { aoSalvar: atualizar })),
        vez ? '' : 'primary',
      ),
    );
  const barra = el('div', undefined, 'toolbar');
  barra.append(busca, pessoas, visoes);
  const quadro = card();
  const cabecalho = el('header');
  cabecalho.append(resumo, ...novos);
  quadro.append(cabecalho, barra, vazia, lista.caixa, outra.caixa);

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
    else outra.mostrar(achados, omitidos);
  }

  /** A copy stays what it is: the office gets an item of its own that begins with what the copy says. */
  function cadastrar({ especie, copia, quando, responsavel, titulo }: Afazer): Promise<void> {
    const tipo = especie === 'Compromisso' ? 'agenda' : 'prazos';
    const { fim = '', local = '', numeroCNJ = '', prioridade = '', processoId = '' } = copia?.dados ?? {};
    const proprios: Readonly<Record<string, string>> =
      tipo === 'agenda' ? { inicio: quando, fim, local } : { vencimento: quando, numeroCNJ, prioridade };
    const comuns = { titulo, responsavel, descricao: copia?.descricao ?? '', processoId, copiaDe: copia?.id ?? '' };
    return tentar(() => formModulo(tipo, { modelo: { ...comuns, ...proprios }, aoSalvar: atualizar }));
  }

  // Whatever happens while it is read is read after that.
  acompanhar(saida, ouve, atualizar);
  aoVirarODia(() => redesenharJa(quadro, desenhar), saida);
  await ler();
  desenhar();
  area.append(quadro);
}

const textosDe = ({ titulo, sobre, responsavel, especie }: Afazer) => [titulo, ...sobre, responsavel, especie];

/** Each colleague once, however people write the name. Whoever is chosen stays, also once nothing is left for him. */
function responsaveisDe(afazeres: readonly Afazer[], escolhido: string): readonly (readonly [string, string])[] {
  const eu = sessao.atual.usuario?.nome ?? '';
  const dosOutros = afazeres.filter((afazer) => !eDe(eu)(afazer)).map(({ responsavel }) => responsavel);
  const colegas = new Map([...dosOutros, escolhido].map((nome) => [nomeComparavel(nome), nome]));
  colegas.delete(nomeComparavel(eu));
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
