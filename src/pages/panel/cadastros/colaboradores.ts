/*
 * Shows the team as a searchable table, or the sheet of one person with his lawsuits, tasks and
 * pending documents. Nothing on the sheet is stored as a total: it is worked out from
 * `estado.dados` at each drawing, with the shared rules `participa`, `responde` and `pertence`
 * deciding what is whose. The numbers on the sheet lead through `abrirVisao` to the page of the
 * lawsuits or of the tasks, filtered for that person, and a button made here leads back.
 */
import type { Colaborador, Departamento } from '../../../shared/store/cadastros.js';
import { participa, pertence, responde } from '../../../shared/store/equipe.js';
import type { Processo } from '../../../shared/store/processos.js';
import { concluida, encerrada, vencida } from '../../../shared/store/tarefas.js';
import { btn, card, el, listaDeDados, selo } from '../../base/elementos.js';
import { plural, rotulo } from '../../base/formatos.js';
import { acts, addTD, clicavel, tab } from '../../base/tabela.js';
import { depNome, gestor, procNome } from '../consultas.js';
import { abrirModal, excluirRegistro } from '../dialogo-registro.js';
import { estado, type VisaoColaborador } from '../estado.js';
import { abrirFicha, comFichaAberta, intitularFicha, quadroDe } from '../fichas.js';
import { metrics } from '../indicadores.js';
import { criarLista } from '../lista.js';
import { abrirProc, navegar } from '../navegacao.js';
import { dataDaTarefa } from '../tarefas/etapas.js';
import { faixaDaAgenda, soNaAgenda } from '../tarefas/prazos-da-agenda.js';
import { COLABORADOR } from './tipo-colaborador.js';

export const abrirFichaColaborador = (pessoa: Colaborador): unknown => abrirFicha('colaboradores', pessoa);

/** Shows what belongs to one collaborator on the page of the lawsuits or of the tasks. */
export const abrirVisao = ({ id }: Pick<Colaborador, 'id'>, tipo: VisaoColaborador['tipo']): Promise<void> =>
  navegar(tipo === 'processos' ? 'processos' : 'prazos', { filtroVisaoColaborador: { colaboradorId: id, tipo } });

/** The way back from there. */
export const botaoVoltarAFicha = (pessoa: Colaborador): HTMLButtonElement =>
  btn('← Voltar à ficha do colaborador', () => abrirFichaColaborador(pessoa));

/** The people of the office, or the sheet of one of them. */
export function renderColaboradores(area: HTMLElement): void {
  const aberto = comFichaAberta('colaboradores');
  area.append(...(aberto ? ficha(aberto) : [listaDaEquipe()]));
}

const listaDaEquipe = (): HTMLElement =>
  criarLista({
    titulo: 'Equipe do escritório',
    pesquisar: 'Pesquisar na equipe…',
    registros: estado.dados.colaboradores,
    // Wider than the columns: e-mail, phone, status and notes are found though the table doesn't
    // show them. The department is searched by the same name that its column shows.
    textosDe: (pessoa) => [
      pessoa.nome,
      pessoa.funcao,
      pessoa.email,
      pessoa.telefone,
      pessoa.status,
      pessoa.observacoes,
      departamentoDe(pessoa)?.nome ?? pessoa.departamento,
    ],
    desenhar: (achados) => tab(['Nome', 'Cargo', 'Departamento', 'Gestor', 'Ações'], achados, pintar),
    nenhum: 'Nenhum colaborador encontrado.',
    ferramentas: [btn('+ Novo colaborador', () => abrirModal(COLABORADOR), 'primary')],
  }).quadro;

/**
 * The first department that `pertence` accepts, or `undefined`. Callers then fall back to the
 * department name written in the person's own record.
 */
const departamentoDe = (pessoa: Colaborador): Departamento | undefined =>
  estado.dados.departamentos.find((departamento) => pertence(pessoa, departamento));

function pintar(linha: HTMLTableRowElement, pessoa: Colaborador): void {
  const departamento = departamentoDe(pessoa);
  addTD(linha, el('b', pessoa.nome));
  addTD(linha, pessoa.funcao);
  addTD(linha, departamento?.nome ?? pessoa.departamento);
  // A registered manager goes before the name written in the department. Without a registered
  // department there is nobody to look up, and the cell gets `undefined`.
  addTD(linha, departamento && (gestor(departamento)?.nome ?? departamento.responsavel));
  acts(linha, [
    ['Visualizar', () => abrirFichaColaborador(pessoa)],
    ['Editar', () => abrirModal(COLABORADOR, pessoa)],
    ['Excluir', () => excluirRegistro(COLABORADOR, pessoa)],
  ]);
  clicavel(linha, () => abrirFichaColaborador(pessoa));
}

/**
 * Only the contacts: position and department already stand in the subtitle that `ficha` sets.
 */
function cadastro(pessoa: Colaborador): HTMLElement {
  const editar = btn('Editar', () => abrirModal(COLABORADOR, pessoa), '');
  const quadro = card('Dados do colaborador', editar);
  const dados = listaDeDados([
    ['E-mail', pessoa.email],
    ['Telefone', pessoa.telefone],
  ]);
  quadro.append(dados);
  return quadro;
}

function ficha(pessoa: Colaborador): HTMLElement[] {
  const { processos, prazos, documentos } = estado.dados;
  // Taking part is enough here. Whether he also answers for the lawsuit is asked later, row by
  // row, for the column `Papel`.
  const seus = processos.filter((processo) => participa(pessoa, processo));
  const tarefas = prazos.filter((tarefa) => responde(pessoa, tarefa));
  const abertas = tarefas.filter((tarefa) => !encerrada(tarefa));
  // Entries that are only in the agenda are no tasks of `prazos`, yet they count as overdue. With
  // two open tasks, one of them late, and three late agenda entries, the sheet says 2 open and 4
  // overdue.
  const atrasadas = [...abertas, ...soNaAgenda({ responsavelId: pessoa.id })].filter(vencida);
  const idsDosSeus = new Set(seus.map(({ id }) => id));
  // A document belongs to a lawsuit and not to a person, so his are the pending ones of every
  // lawsuit in which he takes part, also where somebody else is responsible.
  const pendentes = documentos.filter(({ processoId, status }) => status === 'Pendente' && idsDosSeus.has(processoId));
  // The two counts differ in scope: documents are all the pending ones of the lawsuit, tasks only
  // the open ones of this person. Where 2 documents are pending and 1 of 5 open tasks is his, the
  // row counts 2 and 1.
  const pendencias = ({ id }: Processo): string => {
    const doProcesso = ({ processoId }: { processoId: string }) => processoId === id;
    return [
      plural(pendentes.filter(doProcesso).length, 'documento', 'documentos'),
      plural(abertas.filter(doProcesso).length, 'tarefa', 'tarefas'),
    ].join(' · ');
  };

  const { funcao, departamentoId, departamento } = pessoa;
  const subtitulo = `${funcao || 'Cargo não informado'} · ${depNome(departamentoId, departamento)}`;
  intitularFicha('colaboradores', pessoa.nome, subtitulo);
  // The second argument of `metrics` repeats the labels as keys to say what a press opens, so a
  // label has to change in both places. Finished tasks are counted from `tarefas`, since `abertas`
  // has already lost the closed ones.
  return [
    cadastro(pessoa),
    ...faixaDaAgenda({ responsavelId: pessoa.id }),
    metrics(
      [
        ['Processos vinculados', seus.length],
        ['Tarefas em aberto', abertas.length],
        ['Prazos vencidos', atrasadas.length],
        ['Tarefas concluídas', tarefas.filter(concluida).length],
      ],
      {
        'Processos vinculados': () => abrirVisao(pessoa, 'processos'),
        'Tarefas em aberto': () => abrirVisao(pessoa, 'abertas'),
        'Prazos vencidos': () => abrirVisao(pessoa, 'vencidos'),
        'Tarefas concluídas': () => abrirVisao(pessoa, 'concluidas'),
      },
    ),
    quadroDe(
      'Processos em que participa',
      ['Processo', 'Cliente', 'Papel', 'Pendências', 'Situação'],
      seus,
      'Nenhum processo vinculado.',
      (linha, processo) => {
        addTD(linha, el('b', rotulo(processo), 'numero'));
        addTD(linha, processo.cliente);
        addTD(linha, responde(pessoa, processo) ? 'Responsável' : 'Participante');
        addTD(linha, pendencias(processo));
        // An empty status passes through as it is, so no badge is made without text.
        addTD(linha, processo.status && selo(processo.status));
        clicavel(linha, () => abrirProc(processo));
      },
    ),
    quadroDe(
      'Prazos e tarefas',
      ['Tarefa', 'Processo', 'Prazo', 'Situação'],
      tarefas,
      'Nenhuma tarefa atribuída.',
      (linha, tarefa) => {
        addTD(linha, el('b', tarefa.titulo));
        addTD(linha, procNome(tarefa.processoId));
        addTD(linha, dataDaTarefa(tarefa));
        // This table lists closed tasks too, so the badge tells them apart. A task without a
        // status is shown as `Aberto`.
        addTD(linha, selo(tarefa.status || 'Aberto'));
      },
    ),
    quadroDe(
      'Documentos pendentes',
      ['Documento', 'Processo', 'Situação'],
      pendentes,
      'Nenhum documento pendente.',
      (linha, { nome, processoId, status }) => {
        addTD(linha, nome);
        addTD(linha, procNome(processoId));
        addTD(linha, selo(status));
      },
    ),
  ];
}
