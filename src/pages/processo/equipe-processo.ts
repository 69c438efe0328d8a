/*
 * Keeps the people of a lawsuit's form in step: the responsible lawyer, the other lawyers, and the
 * department and supervisor that follow from the first. carregarEquipe fills the module's lists,
 * which the other functions read, and restores a stored lawsuit. Later changes pass through
 * definirAdvogadosProcesso, which stores the ids and redraws both the chips and the choices left.
 * The elements are looked up on import, so the form must be in the page by then.
 */
import type { Colaborador, Departamento } from '../../shared/cadastros.js';
import type { Processo } from '../../shared/processos.js';
import { $, btn, selectOptions } from '../base/elementos.js';
import { campo } from './campos-processo.js';

const responsavel = campo<HTMLSelectElement>('responsavel');
const novoParticipante = $<HTMLSelectElement>('novoParticipante')!;
let colaboradores: readonly Colaborador[] = [];
let departamentos: readonly Departamento[] = [];
let advogados: readonly string[] = [];

/**
 * Inactive people are not offered, while pessoa below still finds them, so a lawyer who took part
 * and left keeps a name on the chip.
 */
const ativos = () => colaboradores.filter(({ status }) => status !== 'Inativo');
const pessoa = (procurado: string | undefined) => colaboradores.find(({ id }) => id === procurado);

/** The other lawyers of the lawsuit, by their ids. */
export const lerAdvogadosProcesso = (): readonly string[] => advogados;

/**
 * The list is replaced and never changed in place. Change it through here, or the chips and the
 * choices will disagree with it.
 */
function definirAdvogadosProcesso(ids: readonly string[]): void {
  advogados = ids;
  $('participantes')!.replaceChildren(
    ...advogados.map((id) => {
      const ficha = btn(`${pessoa(id)?.nome} ×`, () => remover(id));
      ficha.title = 'Remover advogado participante';
      return ficha;
    }),
  );
  const disponiveis = ativos().filter(({ id }) => id !== campo('responsavelId').value && !advogados.includes(id));
  // Cuts the choices back to the first option, the one that stands for nobody, before the
  // available people are added again.
  novoParticipante.length = 1;
  selectOptions(
    novoParticipante,
    disponiveis.map(({ id, nome }) => [id, nome]),
  );
}

function remover(removido: string): void {
  definirAdvogadosProcesso(advogados.filter((id) => id !== removido));
  // The clicked chip has just been replaced, and the keyboard focus would be lost with it.
  novoParticipante.focus();
}

$('adicionarParticipante')!.addEventListener('click', () => {
  if (novoParticipante.value) definirAdvogadosProcesso([...advogados, novoParticipante.value]);
});

/** Department and supervisor of whoever answers for the lawsuit. */
function derivarDepartamento(): { departamento: string; supervisor: string } {
  const doResponsavel = pessoa(campo('responsavelId').value)?.departamentoId;
  const departamento = departamentos.find(({ id }) => id === doResponsavel);
  return {
    departamento: departamento?.nome ?? '',
    supervisor: pessoa(departamento?.gestorId)?.nome ?? departamento?.responsavel ?? '',
  };
}

function aplicarResponsavel(): void {
  // An option's value is the name; the id travels in its dataset and is copied to a field of its
  // own.
  campo('responsavelId').value = responsavel.selectedOptions[0]?.dataset.id ?? '';
  // Whoever becomes responsible leaves the other lawyers. The call is needed even if nobody
  // leaves, as the choices depend on the responsible person.
  definirAdvogadosProcesso(advogados.filter((id) => id !== campo('responsavelId').value));
}

responsavel.addEventListener('change', () => {
  aplicarResponsavel();
  // A choice made by the user overwrites department and supervisor, even with blanks; on loading,
  // they are filled in just where empty.
  for (const [nome, valor] of Object.entries(derivarDepartamento())) campo(nome).value = valor;
});

/** Offers the people of the office and shows those of a stored lawsuit, whose department and supervisor stay. */
export function carregarEquipe(
  equipe: readonly Colaborador[],
  departamentosCadastrados: readonly Departamento[],
  processo?: Processo,
): void {
  // Set before anything below, since ativos, pessoa and derivarDepartamento read these lists.
  colaboradores = equipe;
  departamentos = departamentosCadastrados;
  const opcoes = ativos().map(({ id, nome }) => {
    const opcao = new Option(nome);
    opcao.dataset.id = id;
    return opcao;
  });
  responsavel.append(...opcoes);
  // The id decides; the name helps with lawsuits that hold no matching id.
  const guardado =
    opcoes.find(({ dataset }) => dataset.id === processo?.responsavelId) ??
    opcoes.find(({ value }) => value === processo?.responsavel);
  if (guardado) guardado.selected = true;

  // The core refuses a lawsuit that names a deleted person; nobody could remove one who isn't shown.
  advogados = (processo?.advogadosIds ?? []).filter(pessoa);
  aplicarResponsavel();
  for (const [nome, valor] of Object.entries(derivarDepartamento())) campo(nome).value ||= valor;
}
