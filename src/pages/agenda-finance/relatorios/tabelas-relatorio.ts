/*
 * Turns the office's records into the table of a chosen report. dadosRelatorio has recortar narrow
 * the records by period, department and collaborator, and hands the result to the report's own
 * linhas, which only lays out rows. Rules about who and when therefore belong in recortar, where
 * they hold for every report, and rules about columns in RELATORIOS. Days, amounts and durations
 * stay typed cells such as { dia } or { reais }, not finished text.
 */
import type { Celula, TabelaRelatorio } from '../../../shared/agenda-finance/relatorios.js';
import { diaDoCarimbo } from '../../../shared/datas.js';
import { nomeDoPeriodo } from '../../../shared/escrita.js';
import { agrupar } from '../../../shared/listas.js';
import { prazosDaAgenda } from '../../../shared/store/agenda.js';
import { criarNomesDeAreas } from '../../../shared/store/areas.js';
import type { Colaborador, Tarefa } from '../../../shared/store/cadastros.js';
import { participa, pertence, responde } from '../../../shared/store/equipe.js';
import type { ApontamentoHoras } from '../../../shared/store/escritorio.js';
import { dataFinanceiro, noPeriodo, totaisFinanceiros } from '../../../shared/store/lancamentos.js';
import type { Processo } from '../../../shared/store/processos.js';
import { concluida, encerrada, vencida } from '../../../shared/store/tarefas.js';
import { ordemDeTexto } from '../../../shared/texto.js';
import { fmtDocumento, rotulo } from '../../base/formatos.js';
import type { Dados } from '../../panel/dados.js';
import { VestorinFiltrosRelatorios } from './filtros-relatorios.js';

/**
 * An empty inicio or fim leaves that side of the period open.
 */
interface Recorte {
  periodo: { inicio: string; fim: string };
  /** Ids; empty for all. */
  departamento: string;
  colaborador: string;
}

/** What a report may draw on: only what the chosen filters leave. */
interface Acervo extends Pick<Dados, 'processos' | 'prazos' | 'documentos' | 'financeiro' | 'clientes'> {
  /** The lawsuits whenever they began. */
  deQualquerData: readonly Processo[];
  /**
   * The whole staff, whatever the filters, with the department's current name filled in.
   */
  colaboradores: readonly Colaborador[];
  /**
   * An entry without a name already carries the id of its lawsuit's lawyer here, if there is one.
   */
  tempos: readonly ApontamentoHoras[];
  nomeDoProcesso(id: string): string;
  /**
   * Looks among all lawsuits, also those the filters drop.
   */
  processoDe(id: string): Processo | undefined;
}

const contar = <T>(lista: readonly T[], conta: (item: T) => boolean): number => lista.filter(conta).length;

/**
 * What a report consists of. dadosRelatorio takes linhas out of the object and calls it on its
 * own, so it must not use this.
 */
interface Relatorio {
  /** Its name in the list to choose from. */
  escolha: string;
  titulo: string;
  /**
   * One heading per cell, in the same order as the cells that linhas returns; nothing checks that
   * the two agree.
   */
  cabecalhos: readonly string[];
  linhas(acervo: Acervo): Celula[][];
}

export const RELATORIOS = {
  processos: {
    escolha: 'Processos e andamento',
    titulo: 'Processos e andamento',
    cabecalhos: [
      'Número interno',
      'Número CNJ',
      'Cliente',
      'Área',
      'Departamento',
      'Responsável',
      'Aberto em',
      'Situação',
    ],
    linhas: ({ processos }) =>
      processos.map((processo) => [
        rotulo(processo),
        processo.numero,
        processo.cliente,
        processo.area,
        processo.departamento,
        processo.responsavel,
        { dia: processo.abertura },
        processo.status,
      ]),
  },
  prazos: {
    escolha: 'Prazos e tarefas',
    titulo: 'Prazos e tarefas',
    cabecalhos: ['Tarefa', 'Processo', 'Responsável', 'Prazo', 'Prioridade', 'Situação', 'Atrasada?'],
    linhas: ({ prazos, nomeDoProcesso }) =>
      prazos.map((tarefa) => [
        tarefa.titulo,
        nomeDoProcesso(tarefa.processoId),
        tarefa.responsavel,
        { dia: tarefa.data },
        tarefa.prioridade,
        tarefa.status,
        vencida(tarefa) ? 'Sim' : 'Não',
      ]),
  },
  financeiro: {
    escolha: 'Financeiro e honorários',
    titulo: 'Receitas, despesas e honorários',
    cabecalhos: ['Descrição', 'Processo', 'Tipo', 'Valor (R$)', 'Data de referência', 'Situação', 'Parcela'],
    linhas: ({ financeiro, nomeDoProcesso }) =>
      financeiro.map((lancamento) => [
        lancamento.descricao,
        nomeDoProcesso(lancamento.processoId),
        lancamento.tipo,
        { reais: lancamento.valor },
        { dia: dataFinanceiro(lancamento) },
        lancamento.situacao || 'Pendente',
        lancamento.numeroParcela ? `${lancamento.numeroParcela}/${lancamento.totalParcelas}` : '—',
      ]),
  },
  colaboradores: {
    escolha: 'Equipe e tarefas',
    titulo: 'Equipe e tarefas',
    cabecalhos: ['Colaborador', 'Departamento', 'Cargo', 'Tarefas atribuídas', 'Concluídas', 'Em aberto', 'Vencidas'],
    linhas({ colaboradores, prazos }) {
      // Grouped once, so the list isn't searched again for each person. The tasks are filtered and
      // the staff isn't: whoever has none left still gets a row, with zeros.
      const tarefas = agrupar(prazos, ({ responsavelId }) => responsavelId);
      return colaboradores.map(({ id, nome, departamento, funcao }) => {
        const dele = tarefas.get(id) ?? [];
        // The last three figures overlap and don't split up the total: a task that is overdue is
        // usually open as well, as with 3 tasks, 1 done, 2 open, 2 overdue.
        return [
          nome,
          departamento || '—',
          funcao,
          dele.length,
          contar(dele, concluida),
          contar(dele, (tarefa) => !encerrada(tarefa)),
          contar(dele, vencida),
        ];
      });
    },
  },
  documentos: {
    escolha: 'Documentos pedidos',
    titulo: 'Documentos pedidos',
    cabecalhos: ['Documento', 'Processo', 'Situação', 'Pedido em'],
    linhas: ({ documentos, nomeDoProcesso }) =>
      documentos.map(({ nome, processoId, status, criadoEm }) => [
        nome,
        nomeDoProcesso(processoId),
        status,
        { dia: diaDoCarimbo(criadoEm) },
      ]),
  },
  horas: {
    escolha: 'Horas trabalhadas',
    titulo: 'Horas trabalhadas',
    cabecalhos: ['Data', 'Processo', 'Colaborador', 'Atividade', 'Categoria', 'Duração'],
    linhas({ tempos, colaboradores, nomeDoProcesso }) {
      // Built from the whole staff, so a dash means that the entry has no person or one who is no
      // longer listed.
      const nomes = new Map(colaboradores.map(({ id, nome }) => [id, nome]));
      return tempos.map(({ criadoEm, processoId, colaboradorId, descricao, categoria, minutos, segundos }) => [
        { dia: diaDoCarimbo(criadoEm) },
        nomeDoProcesso(processoId),
        nomes.get(colaboradorId) ?? '—',
        descricao,
        categoria || '—',
        // Minutes are rounded up, and hundreds of short sessions would add up to hours that nobody worked.
        { segundos: segundos || minutos * 60 },
      ]);
    },
  },
  clientes: {
    escolha: 'Clientes',
    titulo: 'Clientes',
    cabecalhos: ['Cliente', 'CPF ou CNPJ', 'E-mail', 'Contato', 'Processos'],
    linhas({ clientes, deQualquerData }) {
      // Lawsuits of any date, since a period would otherwise make a client of many years look as
      // if he had none.
      const vinculados = agrupar(deQualquerData, ({ clienteId }) => clienteId);
      return clientes.map(({ id, nome, documento, email, telefone }) => [
        nome,
        fmtDocumento(documento),
        email,
        telefone,
        vinculados.get(id)?.length ?? 0,
      ]);
    },
  },
  areas: {
    escolha: 'Resultados por área jurídica',
    titulo: 'Resultados financeiros por área jurídica',
    cabecalhos: ['Área', 'Recebido', 'Despesas pagas', 'Saldo realizado', 'A receber', 'A pagar'],
    linhas({ financeiro, processoDe }) {
      const areaDe = criarNomesDeAreas();
      // Money without a lawsuit, or in one without an area, is gathered under 'Administrativo'
      // instead of being lost from the sums.
      const areas = agrupar(financeiro, ({ processoId }) => areaDe(processoDe(processoId)?.area) || 'Administrativo');
      return [...areas].map(([area, lancamentos]) => {
        const { recebido, pago, saldo, recPendente, pagPendente } = totaisFinanceiros(lancamentos);
        // The order of this list is the order of the headings after 'Área'.
        return [area, ...[recebido, pago, saldo, recPendente, pagPendente].map((reais) => ({ reais }))];
      });
    },
  },
} satisfies Record<string, Relatorio>;

export type TipoDeRelatorio = keyof typeof RELATORIOS;

/** The office's records, as they are. */
interface Fonte {
  dados: Omit<Dados, 'config'>;
  tempos: readonly ApontamentoHoras[];
  nomeDoProcesso(id: string): string;
}

/** Leaves of the office's records what the report is asked for: by date, department and collaborator. */
function recortar(fonte: Fonte, { periodo, departamento, colaborador }: Recorte): Acervo {
  const { dados, tempos, nomeDoProcesso } = fonte;
  const { processos, departamentos, clientes } = dados;
  // Without any bound the date isn't looked at, so records that have none are kept too.
  const sempre = !periodo.inicio && !periodo.fim;
  const dentro = (dia: string): boolean => sempre || noPeriodo(dia, periodo);
  const pessoa = dados.colaboradores.find(({ id }) => id === colaborador);
  // Nobody chosen lets everything pass; a chosen id that no longer exists lets nothing pass,
  // rather than quietly showing the whole office.
  const dele = (cabe: (quem: Colaborador) => boolean): boolean =>
    !colaborador || (pessoa !== undefined && cabe(pessoa));
  const doDepartamento = processos.filter((processo) =>
    VestorinFiltrosRelatorios.correspondeDepartamento(processo, departamento, departamentos),
  );
  // Taken before the collaborator filter: someone's task in a colleague's lawsuit still has to
  // find that lawsuit in the department.
  const idsDoDepartamento = new Set(doDepartamento.map(({ id }) => id));
  // The lawsuits that pass both filters, whatever their date; clients, documents and money follow
  // from them.
  const passam = new Map(
    doDepartamento
      .filter((processo) => dele((quem) => participa(quem, processo)))
      .map((processo) => [processo.id, processo]),
  );
  const todos = !departamento && !colaborador;
  // Without filters, records that belong to no lawsuit stay in. As soon as a department or person
  // is chosen they drop out, because an empty processoId is not in passam: office rent shows in
  // the full report, not in a department's.
  const vinculado = ({ processoId }: { processoId: string }): boolean => todos || passam.has(processoId);
  const donos = new Set([...passam.values()].map(({ clienteId }) => clienteId));
  // Covers all lawsuits, not just those that passed, because hours without a name need their
  // lawyer before they are filtered.
  const porId = new Map(processos.map((processo) => [processo.id, processo]));
  const nomes = new Map(departamentos.map(({ id, nome }) => [id, nome]));
  // Hours were entered without a name for long: the lawsuit's lawyer worked them.
  const comColaborador = (tempo: ApontamentoHoras): ApontamentoHoras =>
    tempo.colaboradorId ? tempo : { ...tempo, colaboradorId: porId.get(tempo.processoId)?.responsavelId ?? '' };
  const deQualquerData = [...passam.values()];
  const escolhido = departamentos.find(({ id }) => id === departamento);
  // Stays empty when no department is chosen or the chosen one is gone. In the second case
  // noDepartamento then refuses every record.
  const doLugar = new Set(
    dados.colaboradores.filter((quem) => escolhido && pertence(quem, escolhido)).map(({ id }) => id),
  );
  // A lawsuit decides alone where there is one; only work without a lawsuit goes by the person's
  // department. So a task of Ana's from d1 in a lawsuit of another department isn't counted in d1,
  // while her task without a lawsuit is.
  const noDepartamento = ({ processoId, responsavelId }: Pick<Tarefa, 'processoId' | 'responsavelId'>): boolean =>
    !departamento || (processoId ? idsDoDepartamento.has(processoId) : doLugar.has(responsavelId));
  // Whoever works by a printed list has no other: deadlines that were written into the agenda stand on it, too.
  const daAgenda = prazosDaAgenda(dados.agenda).map((prazo): Tarefa => {
    // The agenda's deadline gets its person's name from the staff here, and blanks for the hour
    // and priority that a Tarefa has.
    const responsavel = dados.colaboradores.find(({ id }) => id === prazo.responsavelId)?.nome ?? '';
    return { ...prazo, responsavel, hora: '', prioridade: '' };
  });
  // The two sorts work on arrays that filter has just made, so the order of the office's own
  // records stays untouched. comColaborador has to run before the filter on hours, which reads the
  // id it fills in.
  return {
    deQualquerData,
    processos: deQualquerData.filter(({ abertura, criadoEm }) => dentro(abertura || diaDoCarimbo(criadoEm))),
    // Whoever has to do something has it whosever the lawsuit is.
    prazos: [...dados.prazos, ...daAgenda]
      .filter((tarefa) => dentro(tarefa.data) && noDepartamento(tarefa) && dele((quem) => responde(quem, tarefa)))
      .sort((a, b) => ordemDeTexto(a.data, b.data)),
    documentos: dados.documentos.filter((pedido) => dentro(diaDoCarimbo(pedido.criadoEm)) && vinculado(pedido)),
    financeiro: dados.financeiro
      .filter((lancamento) => dentro(dataFinanceiro(lancamento)) && vinculado(lancamento))
      .sort((a, b) => ordemDeTexto(dataFinanceiro(a), dataFinanceiro(b))),
    tempos: tempos
      .map(comColaborador)
      .filter(
        (tempo) =>
          dentro(diaDoCarimbo(tempo.criadoEm)) &&
          noDepartamento({ ...tempo, responsavelId: tempo.colaboradorId }) &&
          dele(({ id }) => id === tempo.colaboradorId),
      ),
    clientes: todos ? clientes : clientes.filter(({ id }) => donos.has(id)),
    colaboradores: dados.colaboradores.map((pessoa) => ({
      ...pessoa,
      departamento: nomes.get(pessoa.departamentoId) ?? pessoa.departamento,
    })),
    nomeDoProcesso,
    processoDe: (id) => porId.get(id),
  };
}

/** The table that the page shows and the files hold; its title says whose records they are. */
export function dadosRelatorio(tipo: TipoDeRelatorio, fonte: Fonte, recorte: Recorte): TabelaRelatorio {
  // The annotation gives all reports one common type, so that linhas can be called with the same
  // Acervo whichever was chosen.
  const { titulo, cabecalhos, linhas }: Relatorio = RELATORIOS[tipo];
  // An empty or unknown id finds no name, and the title below leaves it out: with d1 and no person
  // it reads 'Prazos e tarefas — Civil'.
  const nome = (lista: readonly { id: string; nome: string }[], id: string) => lista.find((um) => um.id === id)?.nome;
  const deQuem = [
    nome(fonte.dados.departamentos, recorte.departamento),
    nome(fonte.dados.colaboradores, recorte.colaborador),
  ];
  return {
    titulo: [titulo, ...deQuem].filter(Boolean).join(' — '),
    periodo: nomeDoPeriodo(recorte.periodo),
    cabecalhos,
    linhas: linhas(recortar(fonte, recorte)),
  };
}
