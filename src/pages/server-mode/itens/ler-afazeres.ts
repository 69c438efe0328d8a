import { formatarCNJ } from '../../../shared/cnj.js';
import { dataReal, hoje } from '../../../shared/datas.js';
import type { QuadroDeProvidencias, StatusDaProvidencia } from '../../../shared/server/andamento-do-processo.js';
import { encerrado, type ItemModular, type TipoDeItem } from '../../../shared/server/itens-modulares.js';
import type { RegistroEscritorio } from '../../../shared/server/registros.js';
import { momentoDoEvento } from '../../../shared/store/agenda.js';
import { podeSer } from '../../../shared/store/equipe.js';
import { semAcentos, somenteDigitos } from '../../../shared/texto.js';
import { type Afazer, cancelado, comTexto, grupoDe } from '../../agenda-finance/afazeres/afazeres.js';
import { el } from '../../base/elementos.js';
import { acompanhar } from '../atividades.js';
import { abrirFicha } from '../navegacao.js';
import { renderProvidencias } from '../processos/providencias.js';
import { dadosDe } from '../registros/campos-do-registro.js';
import { criarPares } from '../registros/copias.js';
import { lerRegistros } from '../registros/ler-registros.js';
import { lerSeAindaVe } from '../registros/ler-se-ainda-ve.js';
import { autorizacao, podeAlterar, sessao } from '../sessao.js';
import { situacaoDe, tituloDe } from './campos-dos-itens.js';
import { lerMomento } from './datas-dos-itens.js';
import { abrirDetalhes, podeEditar } from './detalhes-do-item.js';
import { lerModulo } from './ler-modulo.js';
import { lerProcessos, type Processos, veProcessos } from './processos-do-escritorio.js';

/** Said beside what is to be done, to whom a part of it isn't shown. */
export const semProvidencias = (): HTMLElement[] =>
  sessao.atual.modoCentral && !veProcessos()
    ? [el('p', 'As providências dos processos não aparecem aqui: peça “Ver processos” a um gerente.', 'dica')]
    : [];

/** How much of it somebody still has to do, by his name as it was written there. */
export const contarAbertosDe = (nome: string, afazeres: readonly Afazer[]): number =>
  afazeres.filter((um) => grupoDe(um, hoje()) !== 'feitos' && !um.copia && podeSer(nome, um.responsavel)).length;

export const veAgenda = (): boolean => autorizacao('agenda.visualizar', 'agenda.editar');

const ESPECIES = { prazos: 'Prazo', tarefas: 'Tarefa', agenda: 'Compromisso' } as const;

/** What people wrote about the state of an item, as a column of the board. */
function etapaDe(item: ItemModular): StatusDaProvidencia {
  if (encerrado(item)) return 'feito';
  return /andamento|fazendo|iniciad/.test(semAcentos(item.situacao)) ? 'fazendo' : 'a_fazer';
}

/** Whether its group already tells the state of an item: that it is open, or done. */
const dizSoOQueSeVe = (item: ItemModular): boolean =>
  ['', 'ativo', 'aberto', 'em aberto', 'marcado', 'agendado'].includes(semAcentos(item.situacao).trim()) ||
  (encerrado(item) && !cancelado(item.situacao));

const SITUACOES = { a_fazer: 'ativo', fazendo: 'em andamento', feito: 'concluído' } as const;

/** Back where it was, an item is in the state that somebody had written. */
const passarPara = (tipo: TipoDeItem, item: ItemModular, etapa: StatusDaProvidencia) =>
  vestorin.operacionalAtualizarModulo(tipo, item.id, {
    situacao: etapa === etapaDe(item) && item.situacao ? item.situacao : SITUACOES[etapa],
  });

/** By its number; a copy knows its lawsuit by the id that it had on the desktop, and what was added there by its own. */
const processoDe = ({ dados }: ItemModular, processos: Processos): RegistroEscritorio | undefined =>
  processos(somenteDigitos(dados.numeroCNJ)) ?? processos(dados.processoId);

function deItem(tipo: keyof typeof ESPECIES, item: ItemModular, processos: Processos): Afazer {
  const { id, dados, descricao, origem } = item;
  const processo = processoDe(item, processos);
  const escrito = formatarCNJ(dados.numeroCNJ || (processo && dadosDe('processos', processo).numeroCNJ) || '');
  // A copy names the lawsuit that it had on its desktop, which may not have been copied.
  const deLa = processo ? '' : dados.processo;
  const assunto = deLa ? comTexto(deLa, dados.local) : comTexto(processo?.titulo, dados.local, escrito);
  // Where the desktop had no words, a copy has some that only say what it is.
  const texto = origem && !dados.descricao && !dados.observacoes ? '' : descricao;
  const data = dados.vencimento || dados.inicio || dados.data;
  const momento = lerMomento(data);
  const quando = momento.length === 10 && /^\d\d:\d\d$/.test(dados.hora ?? '') ? `${momento}T${dados.hora}` : momento;
  const fim = lerMomento(dados.fim);
  return {
    id,
    especie: ESPECIES[tipo],
    ...(tipo === 'agenda' && dados.tipo && { tipo: dados.tipo }),
    titulo: tituloDe(item),
    sobre: assunto.length ? assunto : comTexto(texto.split('\n')[0]),
    quando: momentoDoEvento(dados.tipo, quando, fim),
    ...(data && !momento && { escrito: data }),
    ate: fim && fim > quando ? fim : quando,
    responsavel: dados.responsavel ?? '',
    etapa: etapaDe(item),
    ...(!dizSoOQueSeVe(item) && { situacao: situacaoDe(tipo, item) }),
    // Whoever takes it over keeps its lawsuit, and its hour, for which a deadline of the office has no field.
    copia: origem
      ? {
          ...item,
          descricao: comTexto(texto, deLa, dados.hora && `Hora: ${dados.hora}`).join('\n'),
          dados: { ...dados, numeroCNJ: escrito, processoId: processo?.id ?? dados.processoId ?? '' },
        }
      : undefined,
    abrir: () => abrirDetalhes(tipo, item),
    mudar: podeEditar(tipo) && !origem ? (etapa) => passarPara(tipo, item, etapa) : undefined,
    semPergunta: true,
  };
}

/** An action item leads to its lawsuit, where it goes on. */
function deProvidencia(item: QuadroDeProvidencias['colunas'][number]['itens'][number], processos: Processos): Afazer {
  const { id, processoId, processoTitulo, titulo, prazo, responsavel, status } = item;
  const processo = processos(processoId);
  const quando = dataReal(prazo) ? prazo : '';
  const numero = processo && formatarCNJ(dadosDe('processos', processo).numeroCNJ ?? '');
  return {
    id,
    especie: 'Providência',
    titulo,
    sobre: comTexto(processoTitulo, numero),
    quando,
    ate: quando,
    responsavel,
    etapa: status,
    async abrir() {
      const ficha = { nome: processoTitulo, subtitulo: 'Providências', voltar: 'Voltar' };
      return abrirFicha(ficha, async (area, saida) => {
        const { registro } = await vestorin.operacionalDetalhar('processos', processoId);
        acompanhar(saida, ['processos'], () => lerSeAindaVe('processos', processoId, saida));
        return renderProvidencias(registro, area, saida);
      });
    },
    mudar:
      processo && podeAlterar('processos', processo)
        ? (etapa) => vestorin.provStatus(id, { status: etapa })
        : undefined,
    semPergunta: true,
  };
}

type Modulo = keyof typeof ESPECIES;

/**
 * Answers how to read what these modules hold, together with the action items of lawsuits where deadlines are among them;
 * `inteiro` brings what was finished long ago.
 */
export function lerAfazeresDe(...modulos: readonly Modulo[]) {
  const leitores = modulos.map((tipo) => [tipo, lerModulo(tipo)] as const);
  const lerProvidencias = criarLeitorDeProvidencias();
  return async (inteiro?: boolean): Promise<{ afazeres: Afazer[]; omitidos: number }> => {
    // The office service of a single computer has none, and not everybody may see them.
    const comProvidencias = modulos.includes('prazos') && sessao.atual.modoCentral && veProcessos();
    const [processos, quadro, ...listas] = await Promise.all([
      lerProcessos(),
      comProvidencias ? lerProvidencias(inteiro) : undefined,
      ...leitores.map(async ([tipo, ler]) => ({ tipo, ...(await ler(inteiro)) })),
    ]);
    const providencias = quadro?.colunas.flatMap(({ itens }) => itens) ?? [];
    return {
      afazeres: [
        ...listas.flatMap(({ tipo, registros }) => registros.map((item) => deItem(tipo, item, processos))),
        ...providencias.map((item) => deProvidencia(item, processos)),
      ],
      omitidos: listas.reduce((soma, { omitidos }) => soma + omitidos, quadro?.omitidos ?? 0),
    };
  };
}

/** As with the items of a module: all of them once somebody has looked for an older one. */
function criarLeitorDeProvidencias(): (inteiro?: boolean) => Promise<QuadroDeProvidencias> {
  let [tudo, faltam] = [false, false];
  return async (inteiro = false) => {
    tudo ||= inteiro && faltam;
    const quadro = await (tudo ? vestorin.provKanbanInteiro() : vestorin.provKanban());
    faltam = Boolean(quadro.omitidos);
    return quadro;
  };
}

/**
 * Answers how to read what is to be done in one lawsuit; its own name and number would say nothing there. What was left
 * out is the office's: whether something of the lawsuit is among it, `inteiro` tells.
 */
export function lerAfazeresDoProcesso(registro: RegistroEscritorio) {
  const { id, idOrigem, titulo } = registro;
  const { numeroCNJ = '' } = dadosDe('processos', registro);
  let chaves: readonly unknown[] = [];
  const este: Processos = (chave) => (chave && chaves.includes(chave) ? registro : undefined);
  const modulos = veAgenda() ? (Object.keys(ESPECIES) as Modulo[]) : [];
  const leitores = modulos.map((tipo) => [tipo, lerModulo(tipo)] as const);
  const proprio = ({ copia, ...afazer }: Afazer): Afazer => ({
    ...afazer,
    sobre: [
      ...afazer.sobre.filter((parte) => parte !== titulo && parte !== formatarCNJ(numeroCNJ)),
      ...(copia ? ['copiado de um computador'] : []),
    ],
  });
  return async (inteiro?: boolean): Promise<{ afazeres: Afazer[]; omitidos: number }> => {
    const [registros, doProcesso, ...listas] = await Promise.all([
      lerRegistros('processos').catch(() => []),
      sessao.atual.modoCentral ? vestorin.provListar(id) : undefined,
      ...leitores.map(async ([tipo, ler]) => ({ tipo, ...(await ler(inteiro)) })),
    ]);
    // What was entered for its copy, before it was registered anew, knows that one's id.
    const pares = criarPares('processos', registros)(registro);
    chaves = [id, idOrigem, somenteDigitos(numeroCNJ), ...pares.map((par) => par.id)];
    const providencias = doProcesso?.providencias ?? [];
    const afazeres = [
      ...listas.flatMap(({ tipo, registros }) =>
        registros.filter((item) => processoDe(item, este)).map((item) => deItem(tipo, item, este)),
      ),
      ...providencias.map((item) => deProvidencia({ ...item, processoTitulo: titulo }, este)),
    ];
    return { afazeres: afazeres.map(proprio), omitidos: listas.reduce((soma, { omitidos }) => soma + omitidos, 0) };
  };
}
