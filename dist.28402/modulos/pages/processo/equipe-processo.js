/*
 * Keeps the responsible person, participating lawyers, department and supervisor of the lawsuit
 * form consistent. `carregarEquipe` fills the shared lists first; later changes pass through
 * `definirAdvogadosProcesso`, which redraws the chips and the remaining choices.
 * `lerAdvogadosProcesso` hands the current ids to whoever saves the form.
 */
import { $, btn, selectOptions } from '../base/elementos.js';
import { campo } from './campos-processo.js';

const responsavel = campo('responsavel');
const novoParticipante = $('novoParticipante');
let colaboradores = [];
let departamentos = [];
let advogados = [];
const ativos = () => colaboradores.filter(({ status }) => status !== 'Inativo');
const pessoa = (procurado) => colaboradores.find(({ id }) => id === procurado);
const lerAdvogadosProcesso = () => advogados;
function definirAdvogadosProcesso(ids) {
  advogados = ids;
  $('participantes').replaceChildren(
    ...advogados.map((id) => {
      const ficha = btn(`${pessoa(id)?.nome} ×`, () => remover(id));
      ficha.title = 'Remover advogado participante';
      return ficha;
    }),
  );
  const disponiveis = ativos().filter(({ id }) => id !== campo('responsavelId').value && !advogados.includes(id));
  // Keeps only the select's first option before the available people are listed again.
  novoParticipante.length = 1;
  selectOptions(
    novoParticipante,
    disponiveis.map(({ id, nome }) => [id, nome]),
  );
}
function remover(removido) {
  definirAdvogadosProcesso(advogados.filter((id) => id !== removido));
  novoParticipante.focus();
}
$('adicionarParticipante').addEventListener('click', () => {
  if (novoParticipante.value) definirAdvogadosProcesso([...advogados, novoParticipante.value]);
});
/**
 * The supervisor is the department manager's name, then the department's own `responsavel`, then
 * empty text.
 */
function derivarDepartamento() {
  const doResponsavel = pessoa(campo('responsavelId').value)?.departamentoId;
  const departamento = departamentos.find(({ id }) => id === doResponsavel);
  return {
    departamento: departamento?.nome ?? '',
    supervisor: pessoa(departamento?.gestorId)?.nome ?? departamento?.responsavel ?? '',
  };
}
function aplicarResponsavel() {
  // The id must be stored first: the filter below and the list of available people both read it,
  // which keeps the responsible person out of the participants.
  campo('responsavelId').value = responsavel.selectedOptions[0]?.dataset.id ?? '';
  definirAdvogadosProcesso(advogados.filter((id) => id !== campo('responsavelId').value));
}
responsavel.addEventListener('change', () => {
  aplicarResponsavel();
  // A change of responsible person overwrites department and supervisor, whereas loading fills
  // them only if empty.
  for (const [nome, valor] of Object.entries(derivarDepartamento())) campo(nome).value = valor;
});
function carregarEquipe(equipe, departamentosCadastrados, processo) {
  colaboradores = equipe;
  departamentos = departamentosCadastrados;
  const opcoes = ativos().map(({ id, nome }) => {
    const opcao = new Option(nome);
    // The option's value is the name, so the id travels in its dataset.
    opcao.dataset.id = id;
    return opcao;
  });
  responsavel.append(...opcoes);
  // A match by id wins; the name is tried only when no active person has that id.
  const guardado =
    opcoes.find(({ dataset }) => dataset.id === processo?.responsavelId) ??
    opcoes.find(({ value }) => value === processo?.responsavel);
  if (guardado) guardado.selected = true;
  // Drops saved ids with no matching person in the team list.
  advogados = (processo?.advogadosIds ?? []).filter(pessoa);
  aplicarResponsavel();
  for (const [nome, valor] of Object.entries(derivarDepartamento())) campo(nome).value ||= valor;
}

export { carregarEquipe, lerAdvogadosProcesso };
