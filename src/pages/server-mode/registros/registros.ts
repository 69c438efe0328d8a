/*
 * Draws the office's list of one kind of record and opens each record in a sheet of its own.
 * renderRegistros puts the list together and, for lawsuits, a card of phases above it; its
 * `depois` refreshes both after a record is added, edited or opened. Rows lead to abrirDetalhes,
 * which loads the lawsuit page on demand and uses renderDetalhes for the other kinds. List and
 * sheets follow changes through acompanhar, tied to `saida`, and a sheet goes once lerSeAindaVe no
 * longer finds its record.
 */
import type { ResumoDeFases } from '../../../shared/server/andamento-do-processo.js';
import type { RegistroEscritorio, TipoDeRegistro } from '../../../shared/server/registros.js';
import { btn, card, comDetalhe, el, selo } from '../../base/elementos.js';
import { redesenhar } from '../../base/listas-em-uso.js';
import { tentar } from '../../base/mensagens.js';
import type { Desenho } from '../../base/moldura.js';
import { type Acao, acts, addTD, clicavel } from '../../base/tabela.js';
import { acompanhar } from '../atividades.js';
import { criarLista } from '../lista.js';
import { pagina } from '../moldura.js';
import { abrirFicha, intitularDeNovo } from '../navegacao.js';
import type { FichaDoRegistro } from '../processos/acoes-do-processo.js';
import { autorizacao, gestor, podeAlterar, sessao } from '../sessao.js';
import { renderAcessos } from './acesso-individual.js';
import { renderArquivos } from './arquivos-do-registro.js';
import { camposDe, descricaoDe } from './campos-do-registro.js';
import { renderDetalhes } from './detalhes-do-registro.js';
import { editarRegistro } from './formulario-do-registro.js';
import { lerRegistros } from './ler-registros.js';
import { lerSeAindaVe } from './ler-se-ainda-ve.js';

/** The office's lawsuits, clients or documents, and what can be done with each of them. */
export const renderRegistros =
  (tipo: TipoDeRegistro, primeiros: ReturnType<typeof lerRegistros>): Desenho =>
  async (area, saida) => {
    const ler = async (): Promise<void> => lista.mostrar(await lerRegistros(tipo));
    /** After whatever its user did here: he may have changed the phase of a lawsuit. */
    const depois = () => Promise.all([ler(), fases?.atualizar()]);
    // The list must be read again first, for the new record isn't in it until then.
    const aoCriar = (id: string): Promise<unknown> => depois().then(() => lista.revelar(id));
    const lista = criarLista<RegistroEscritorio>({
      titulo: `${pagina(tipo).titulo} do escritório`,
      pesquisar: 'Pesquisar título, número ou nome…',
      // The search covers the values of the fields as they are shown, such as a formatted number,
      // and not their labels.
      textosDe: (registro) => [
        registro.titulo,
        descricaoDe(registro),
        ...camposDe(tipo, registro).map(([, valor]) => valor),
      ],
      colunas: ['Título', 'Descrição', 'Acesso', 'Ações'],
      pintar: (linha, registro) => pintar(tipo, linha, registro, depois),
      nenhum: 'Nenhum que você possa ver.',
      ferramentas: autorizacao(`${tipo}.editar`)
        ? [btn(`+ Novo ${tipo.slice(0, -1)}`, () => tentar(() => editarRegistro(tipo, aoCriar)), 'primary')]
        : [],
    });
    const fases = tipo === 'processos' ? criarFases() : undefined;
    // Not awaited: the list doesn't wait for the phases.
    fases?.atualizar();
    // Whatever happens while they are read is read after that.
    acompanhar(saida, [tipo], ler);
    // The caller has already started this reading, and later ones go through `ler`.
    lista.mostrar(await primeiros);
    area.append(...(fases ? [fases.quadro] : []), lista.quadro);
  };

const contagem = (quantos: number): string => quantos.toLocaleString('pt-BR');

/** How far the lawsuits are, in one line. It takes its place at once, so that the list below it doesn't move. */
function criarFases() {
  const lista = el('ul', undefined, 'fichas');
  const resumo = el('p', '…');
  const quadro = card('Fases dos processos', resumo, lista);
  quadro.classList.add('fases');
  // Kept outside `mostrar`, so that `desenhar` puts in the newest ones whenever redesenhar runs
  // it.
  let fichas: readonly HTMLElement[] = [];
  const desenhar = () => lista.replaceChildren(...fichas);
  const mostrar = ({ totalProcessos, classificados, semFase, porFase }: ResumoDeFases) => {
    if (!totalProcessos) return quadro.remove();
    // With 7 of 10 lawsuits classified and 3 not, the line reads '7 de 10 com fase definida · 3
    // sem fase.'
    const falta = semFase ? ` · ${contagem(semFase)} sem fase` : '';
    resumo.textContent = `${contagem(classificados)} de ${contagem(totalProcessos)} com fase definida${falta}.`;
    // The new labels are put in and measured at once, before the browser paints. If the height of
    // the card stays the same they remain; if not, the old ones go back and redesenhar takes over
    // the change.
    const antes = { fichas: [...lista.children], altura: quadro.offsetHeight };
    fichas = porFase.map(({ fase, quantidade }) => el('li', `${fase}: ${contagem(quantidade)}`, 'selo'));
    desenhar();
    if (quadro.offsetHeight === antes.altura) return;
    // Another line of them pushes the list below.
    lista.replaceChildren(...antes.fichas);
    redesenhar(lista, desenhar);
  };
  // Not every server keeps phases.
  const atualizar = () => vestorin.fasesResumo().then(mostrar, () => quadro.remove());
  return { quadro, atualizar };
}

/** What tells records of one name apart. */
const resumoDe = (tipo: TipoDeRegistro, registro: RegistroEscritorio): string =>
  camposDe(tipo, registro)
    .map(([, valor]) => valor)
    .filter((valor) => valor !== registro.titulo)
    .slice(0, 2)
    .join(' · ');

function pintar(tipo: TipoDeRegistro, linha: HTMLTableRowElement, registro: RegistroEscritorio, ler: () => unknown) {
  addTD(linha, comDetalhe(el('b', registro.titulo), resumoDe(tipo, registro)));
  addTD(linha, el('span', descricaoDe(registro) || '—', 'resumida'));
  addTD(linha, registro.visibilidade === 'restrito' ? selo('Restrito') : 'Comum');
  // The row and its button open the same sheet, and the list is read again when the promise of the
  // sheet resolves, as the record may have been changed there.
  const detalhes = () => abrirDetalhes(tipo, registro).then(ler);
  acts(linha, [['Detalhes', detalhes], ...acoesDe(tipo, registro, ler)]);
  clicavel(linha, detalhes);
}

/**
 * A record with no field to show beside its title gets the name of its page as subtitle.
 */
const fichaDe = (tipo: TipoDeRegistro, registro: RegistroEscritorio) => ({
  nome: registro.titulo,
  subtitulo: resumoDe(tipo, registro) || pagina(tipo).rotulo,
});

export function abrirDetalhes(
  tipo: TipoDeRegistro,
  listado: RegistroEscritorio,
  voltar = `Voltar aos ${tipo}`,
): Promise<void> {
  const { id } = listado;
  const ficha = { ...fichaDe(tipo, listado), voltar };
  // Changes the same object that was given to abrirFicha, so that the new title is there when
  // intitularDeNovo runs. `voltar` isn't among the fields replaced.
  const aoLer = (atual: RegistroEscritorio): void => {
    Object.assign(ficha, fichaDe(tipo, atual));
    intitularDeNovo();
  };
  return abrirFicha(ficha, (area, saida) => {
    if (tipo === 'processos') {
      // Here the result isn't used: the call serves to take the sheet away once the record can't
      // be seen. renderProcesso gets `saida` for itself.
      acompanhar(saida, [tipo], () => lerSeAindaVe(tipo, id, saida));
      // The page with most on it: the list doesn't wait for its code.
      return import('../processos/pagina-do-processo.js').then(({ renderProcesso }) =>
        saida.aborted ? undefined : renderProcesso(id, area, saida, aoLer),
      );
    }
    // The time of change of the record as drawn. It is set after each drawing and compared below,
    // so that news about other records of this kind doesn't redraw this sheet.
    let desenhado: RegistroEscritorio['atualizadoEm'];
    async function desenhar(): Promise<void> {
      // `desenhar` is also what the actions run afterwards, so an edit made from the sheet shows
      // in it.
      const registro = await renderDetalhes(tipo, id, area, (atual) => acoesDe(tipo, atual, desenhar));
      desenhado = registro.atualizadoEm;
      aoLer(registro);
    }
    acompanhar(saida, [tipo], async () => {
      const atual = await lerSeAindaVe(tipo, id, saida);
      if (atual && atual.atualizadoEm !== desenhado) return desenhar();
    });
    return desenhar();
  });
}

/** What this user can do with a record; `depois` brings in what came of it. */
function acoesDe(tipo: TipoDeRegistro, registro: RegistroEscritorio, depois: () => unknown): Acao[] {
  // Makes an action that opens a sheet of its own over one record, and runs `depois` once that
  // sheet is done. It too goes when the record is out of the user's sight.
  const ficha = (rotulo: string, desenhar: FichaDoRegistro): Acao => [
    rotulo,
    () =>
      abrirFicha({ nome: registro.titulo, subtitulo: rotulo, voltar: 'Voltar' }, (area, saida) => {
        acompanhar(saida, [tipo], () => lerSeAindaVe(tipo, registro.id, saida));
        return desenhar(registro, area, saida);
      }).then(depois),
  ];
  // A copy from a desktop can't be edited here, even by somebody who may change records of this
  // kind.
  const editavel = podeAlterar(tipo, registro) && !registro.origem;
  // Files are offered only in central mode, and individual access only to managers.
  return [
    ...(editavel ? [['Editar', () => tentar(() => editarRegistro(tipo, depois, registro.id))] as const] : []),
    ...(sessao.atual.modoCentral ? [ficha('Arquivos', (_registro, area) => renderArquivos(tipo, registro, area))] : []),
    ...(gestor() ? [ficha('Acessos', (_registro, area) => renderAcessos(tipo, registro, area))] : []),
  ];
}
