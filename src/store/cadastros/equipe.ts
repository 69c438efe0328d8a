/*
 * Defines how collaborators and departments are checked, stored and deleted, and keeps the two
 * lists and the records that name them in agreement. A save works out the other list first,
 * refusing contradictions before anything is written, and then hands every affected list to one
 * joint change. Inside it, trocar carries new names and links into lawsuits, tasks and
 * departments. Links by id take precedence; names in text are followed only while they point to a
 * single person or department. The reconciliation at start-up applies the same link to managers
 * whose own record lacks it.
 */
import type { Colecao } from '../../disk/colecao.js';
import { agoraIso } from '../../shared/datas.js';
import { recusaDe } from '../../shared/recusa-de-campo.js';
import { nomeDaArea, normalizarArea } from '../../shared/store/areas.js';
import type { Colaborador, Departamento, Tarefa } from '../../shared/store/cadastros.js';
import { emNomeDe } from '../../shared/store/em-nome-de.js';
import { acharPessoa, doDepartamento, funcaoDeGestor, gestoresDe, nomeSemTitulo } from '../../shared/store/equipe.js';
import type { Processo } from '../../shared/store/processos.js';
import { emailValido } from '../../shared/texto.js';
import { COLECOES } from '../colecoes.js';
import { lembrarDono } from '../escritorio/configuracao.js';
import { type Conjunto, emConjunto } from '../mudanca-conjunta.js';
import { tarefasComNomesAtuais } from '../processos/nomes-atuais.js';
import { ids, texto } from './campos.js';
import { comMudanca, type Especie, idsDe, type Mudanca } from './especie.js';

/** What would lose the name of somebody who is deleted. */
const PRENDEM = {
  tarefas: 'tarefas',
  compromissos: 'compromissos',
  processos: 'processos em que participa',
  departamentos: 'um departamento',
  horas: 'horas trabalhadas',
} as const;

// Departments and collaborators point to each other: whoever saves one brings the other in line.

export const colaboradores: Especie<'colaboradores'> = {
  campos: {
    nome: texto,
    email: texto,
    funcao: texto,
    departamento: texto,
    departamentoId: texto,
    telefone: texto,
    status: texto,
    observacoes: texto,
  },
  obrigatorios: ['nome'],
  // Both fields may be empty: a collaborator can belong to no department and have no e-mail.
  conferir(pasta, registro) {
    const { departamentoId, email } = registro;
    if (departamentoId && !idsDe(pasta, 'departamentos').has(departamentoId)) {
      throw recusaDe('departamentoId', 'Escolha um departamento cadastrado');
    }
    if (email && !emailValido(email)) throw recusaDe('email', 'Confira o e-mail');
    return registro;
  },
  gravar: gravarColaborador,
  // Runs before excluir writes the shortened list, so throwing here keeps the collaborator.
  // Lawsuits linked to him as the responsible person don't hold him back, because their link is
  // taken out below; other ties do.
  liberar(pasta, id) {
    const nome = COLECOES.colaboradores.ler(pasta).find((colaborador) => colaborador.id === id)?.nome;
    // His own lawsuits are filtered out here, so what remains under processos are those in which
    // he takes part in some other way.
    const seus = emNomeDe(
      { id },
      {
        processos: COLECOES.processos.ler(pasta).filter(({ responsavelId }) => responsavelId !== id),
        prazos: tarefasComNomesAtuais(pasta, COLECOES.prazos.ler(pasta)),
        agenda: COLECOES.agenda.ler(pasta),
        departamentos: COLECOES.departamentos.ler(pasta),
        horas: COLECOES.horas.ler(pasta),
      },
    );
    // The order of PRENDEM is the order in the sentence: with tasks and hours found, it reads
    // "tarefas e horas trabalhadas".
    const quais = Object.entries(PRENDEM).filter(([tipo]) => seus[tipo as keyof typeof PRENDEM].length);
    if (quais.length) {
      const lista = new Intl.ListFormat('pt-BR').format(quais.map(([, nomes]) => nomes));
      // Hours are whose they are: nobody can pass them on.
      const ou = seus.horas.length ? '' : ', ou passe tudo a outra pessoa antes de excluir';
      throw new Error(`${nome} ainda tem ${lista}. Marque Inativo${ou}.`);
    }
    // Lawsuits of his own go by the name from then on: who was registered twice keeps those of both.
    const semVinculo = { responsavelId: '', responsavel: nome };
    emConjunto(pasta, (conjunto) =>
      trocar(conjunto, COLECOES.processos, ({ responsavelId }) => responsavelId === id, semVinculo),
    );
  },
};

export const departamentos: Especie<'departamentos'> = {
  campos: {
    nome: texto,
    responsavel: texto,
    gestorId: texto,
    descricao: texto,
    gestoresIds: ids(30, 'Escolha até 30 gestores cadastrados'),
  },
  obrigatorios: ['nome'],
  // Keeps the main manager among the managers. With gestorId empty and gestoresIds [b, c], b
  // becomes the main one; with gestorId a and gestoresIds [b], the list becomes [a, b].
  conferir(pasta, registro) {
    const { gestorId, gestoresIds } = registro;
    const equipe = idsDe(pasta, 'colaboradores');
    if (gestorId && !equipe.has(gestorId)) throw recusaDe('gestorId', 'Escolha um colaborador cadastrado');
    if (!gestoresIds.every((id) => equipe.has(id))) {
      throw recusaDe('gestoresIds', 'Escolha só colaboradores cadastrados');
    }
    if (!gestorId) return { ...registro, gestorId: gestoresIds[0] ?? '' };
    return gestoresIds.includes(gestorId) ? registro : { ...registro, gestoresIds: [gestorId, ...gestoresIds] };
  },
  gravar: gravarDepartamento,
  liberar(pasta, id) {
    if (COLECOES.colaboradores.ler(pasta).some((item) => item.departamentoId === id)) {
      throw new Error('Há colaboradores neste departamento. Mude-os antes de excluir.');
    }
  },
};

/** The collaborator of that id who may still be given work. */
export const colaboradorAtivo = (pasta: string, id: unknown): Colaborador | undefined =>
  COLECOES.colaboradores.ler(pasta).find((colaborador) => colaborador.id === id && colaborador.status !== 'Inativo');

function gravarDepartamento(pasta: string, mudanca: Mudanca<'departamentos'>): Departamento {
  const { lista, antigo, registro } = mudanca;
  const area = normalizarArea(registro.nome);
  // Compares normalized names, so a new spelling of the same name is no change. Departments that
  // already share a name can thus still be saved. When the name does change, the record's own old
  // entry in the list can't match the new one.
  const mudou = !antigo || normalizarArea(antigo.nome) !== area;
  if (mudou && lista.some(({ nome }) => normalizarArea(nome) === area)) {
    throw recusaDe('nome', 'Já existe um departamento com este nome');
  }
  const gestores = gestoresDe(registro);
  // Managers come first because they may have no department yet, while the others must already
  // belong to this one. A manager of another department throws here, before the joint change
  // begins.
  const colaboradores = COLECOES.colaboradores.ler(pasta).map((colaborador) => {
    if (gestores.includes(colaborador.id)) return vincularGestor(colaborador, registro);
    return pertence(colaborador, registro, antigo) ? vincular(colaborador, registro) : colaborador;
  });
  emConjunto(pasta, (conjunto) => {
    conjunto.gravar(COLECOES.departamentos, comMudanca(mudanca));
    conjunto.gravar(COLECOES.colaboradores, colaboradores);
    // A new department has no old name by which lawsuits could know it.
    if (!antigo || !mudaDeNome(mudanca, normalizarArea)) return;
    // Matches against the record before the save, since the lawsuits still carry the old name.
    const dele = (processo: Processo) => doDepartamento(processo, antigo);
    trocar(conjunto, COLECOES.processos, dele, { departamento: nomeDaArea(registro.nome) });
  });
  return registro;
}

/**
 * Whether records that know somebody by his name alone take on his new one: under it they would lose him. Those of two of
 * one name couldn't be told apart any more.
 */
function mudaDeNome<C extends 'colaboradores' | 'departamentos'>(
  { lista, antigo, registro }: Mudanca<C>,
  comparavel: (nome: string) => string,
): boolean {
  // The old name may not be shared either: if Ana becomes Ana Prado while another Ana exists, a
  // record that says just Ana could belong to both. A new record has no old name, so the answer is
  // false.
  const [antes, agora] = [comparavel(antigo?.nome ?? ''), comparavel(registro.nome)];
  const repetido = lista.some((outro) => outro !== antigo && [antes, agora].includes(comparavel(outro.nome)));
  return antes !== '' && antes !== agora && !repetido;
}

/**
 * Lays the given fields over the records that match and hands the whole list back. It reads
 * through the joint change because one save may go over the same collection several times, and
 * each pass must build on the one before instead of undoing it.
 */
function trocar<R extends object>(
  { ler, gravar }: Conjunto,
  colecao: Colecao<readonly R[]>,
  dele: (registro: R) => boolean,
  nome: Partial<R>,
): void {
  gravar(
    colecao,
    ler(colecao).map((registro) => (dele(registro) ? { ...registro, ...nome } : registro)),
  );
}

/**
 * Id and name are set together, since the name beside the link is a copy that has to follow the
 * department.
 */
const vincular = (colaborador: Colaborador, { id, nome }: Departamento): Colaborador => ({
  ...colaborador,
  departamentoId: id,
  departamento: nome,
  atualizadoEm: agoraIso(),
});

/**
 * Nobody is pulled out of another department by being named manager here; an empty link or one to
 * this department passes.
 */
function vincularGestor(colaborador: Colaborador, departamento: Departamento): Colaborador {
  if (colaborador.departamentoId && colaborador.departamentoId !== departamento.id) {
    throw new Error(`${colaborador.nome} é de outro departamento. Mude-o para este antes, na ficha dele.`);
  }
  return vincular(colaborador, departamento);
}

/** Older records name their department only in text, by the name that it had before this save. */
const pertence = (colaborador: Colaborador, { id }: Departamento, antigo: Departamento | undefined): boolean =>
  colaborador.departamentoId
    ? colaborador.departamentoId === id
    : antigo !== undefined && normalizarArea(colaborador.departamento) === normalizarArea(antigo.nome);

function gravarColaborador(pasta: string, mudanca: Mudanca<'colaboradores'>): Colaborador {
  lembrarDono(pasta);
  const departamentos = COLECOES.departamentos.ler(pasta);
  // Finds nothing when departamentoId is empty; the department then stays as the text that was
  // sent. Otherwise the registered name replaces that text.
  const proprio = departamentos.find(({ id }) => id === mudanca.registro.departamentoId);
  const colaborador = proprio ? { ...mudanca.registro, departamento: proprio.nome } : mudanca.registro;
  // With no department of his own, any department that names him as manager refuses the save.
  if (departamentos.some((item) => item !== proprio && gestoresDe(item).includes(colaborador.id))) {
    throw new Error('Este colaborador é gestor de outro departamento. Escolha lá outro gestor antes de mudá-lo.');
  }
  const gerencia = funcaoDeGestor(colaborador.funcao);
  // A manager's position adds him to his own department. Losing the position takes him out of
  // nothing: that is done by saving the department.
  const alinhados = departamentos.map((item) => (gerencia && item === proprio ? comGestor(item, colaborador) : item));
  const { antigo } = mudanca;
  emConjunto(pasta, (conjunto) => {
    conjunto.gravar(COLECOES.colaboradores, comMudanca({ ...mudanca, registro: colaborador }));
    conjunto.gravar(COLECOES.departamentos, alinhados);
    const { nome } = colaborador;
    // Looks people up in the list before the change. After Ana becomes Ana Souza, the new list
    // would no longer find her for a record that says just Ana.
    const quem = acharPessoa(mudanca.lista);
    // Titles don't tell people apart: Bia is the namesake of a new Dra. Bia.
    const homonimo = mudanca.lista.find(
      (outro) => outro !== antigo && nomeSemTitulo(outro.nome) === nomeSemTitulo(nome),
    );
    // Reports and papers write the name that stands beside the link. Who gets a namesake now would lose what has no link.
    for (const [pessoa, atual] of [[antigo, nome] as const, [homonimo, homonimo?.nome] as const]) {
      // A new collaborator has no earlier record, so just the namesake's records are looked at.
      if (!pessoa) continue;
      const vinculo = { responsavelId: pessoa.id, responsavel: atual };
      // Takes the records that mean this person but lack the link or carry another spelling; those
      // already in line keep their object.
      const dele = (um: Processo | Tarefa) =>
        quem(um.responsavelId, um.responsavel) === pessoa &&
        (um.responsavelId !== pessoa.id || um.responsavel !== atual);
      trocar(conjunto, COLECOES.processos, dele, vinculo);
      trocar(conjunto, COLECOES.prazos, dele, vinculo);
    }
    // Supervisors and the responsible person of a department are matched by name alone, so they
    // follow only when the name is unambiguous.
    if (!antigo || !mudaDeNome(mudanca, nomeSemTitulo)) return;
    const eDele = (escrito: string) => nomeSemTitulo(escrito) === nomeSemTitulo(antigo.nome);
    trocar(conjunto, COLECOES.processos, ({ supervisor }) => eDele(supervisor), { supervisor: nome });
    // Must come after the aligned departments were handed over above, or that list would overwrite
    // the new name.
    trocar(conjunto, COLECOES.departamentos, ({ responsavel }) => eDele(responsavel), { responsavel: nome });
  });
  return colaborador;
}

/**
 * Fills only what is empty: a department led by a keeps a as its main manager when b is added, and
 * the list becomes [a, b]. The set keeps repeated saves from adding him twice.
 */
const comGestor = (departamento: Departamento, { id, nome }: Colaborador): Departamento => ({
  ...departamento,
  responsavel: departamento.responsavel || nome,
  gestorId: departamento.gestorId || id,
  gestoresIds: [...new Set([...gestoresDe(departamento), id])],
  atualizadoEm: agoraIso(),
});

/**
 * Links managers whom only their department names. Who is named by several departments is left to the office.
 * Runs at start-up.
 */
export function conciliarGestoresExistentes(pasta: string): { vinculados: number; ambiguos: number } {
  const departamentos = COLECOES.departamentos.ler(pasta);
  let vinculados = 0;
  let ambiguos = 0;
  const colaboradores = COLECOES.colaboradores.ler(pasta).map((colaborador) => {
    // Two entries are enough to tell: a second department already makes the manager ambiguous,
    // however many follow.
    const [departamento, outro] = departamentos.filter((item) => gestoresDe(item).includes(colaborador.id));
    if (outro) ambiguos += 1;
    if (!departamento || outro || !faltaVinculo(colaborador, departamento)) return colaborador;
    vinculados += 1;
    return vincular(colaborador, departamento);
  });
  // A start that links nobody leaves the file untouched.
  if (vinculados) COLECOES.colaboradores.gravar(pasta, colaboradores);
  return { vinculados, ambiguos };
}

/**
 * True without a department, or when the copied name is out of date. A link to a different
 * department is respected, even if this one names him as manager.
 */
const faltaVinculo = (colaborador: Colaborador, { id, nome }: Departamento): boolean =>
  !colaborador.departamentoId || (colaborador.departamentoId === id && colaborador.departamento !== nome);
