import type { Colaborador, Departamento } from '../../shared/store/cadastros.js';
import { nomeSemTitulo } from '../../shared/store/equipe.js';
import type { Processo } from '../../shared/store/processos.js';
import { $, btn, selectOptions } from '../base/elementos.js';
import { tentar } from '../base/mensagens.js';
import { campo } from './campos-processo.js';
import { departamentoDo } from './departamento-do-responsavel.js';
import { cadastrarColaborador } from './novo-colaborador.js';

const responsavel = campo<HTMLSelectElement>('responsavel');
const novoParticipante = $<HTMLSelectElement>('novoParticipante')!;
let colaboradores: readonly Colaborador[] = [];
let departamentos: readonly Departamento[] = [];
let advogados: readonly string[] = [];

const ativos = () => colaboradores.filter(({ status }) => status !== 'Inativo');
const pessoa = (procurado: string | undefined) => colaboradores.find(({ id }) => id === procurado);

/** The other lawyers of the lawsuit, by their ids; also whoever was chosen and not yet added. */
export const lerAdvogadosProcesso = (): readonly string[] =>
  novoParticipante.value ? [...advogados, novoParticipante.value] : advogados;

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
  // Whoever was chosen there and not yet added stays chosen.
  const escolhido = disponiveis.find(({ id }) => id === novoParticipante.value);
  novoParticipante.length = 1;
  selectOptions(
    novoParticipante,
    disponiveis.map(({ id, nome }) => [id, nome]),
    escolhido?.id,
  );
}

function remover(removido: string): void {
  definirAdvogadosProcesso(advogados.filter((id) => id !== removido));
  novoParticipante.focus();
}

$('adicionarParticipante')!.addEventListener('click', () => {
  if (novoParticipante.value) definirAdvogadosProcesso([...advogados, novoParticipante.value]);
});

const derivarDepartamento = () => departamentoDo(pessoa(campo('responsavelId').value), departamentos, colaboradores);

function aplicarResponsavel(): void {
  campo('responsavelId').value = responsavel.selectedOptions[0]?.dataset.id ?? '';
  definirAdvogadosProcesso(advogados.filter((id) => id !== campo('responsavelId').value));
}

responsavel.addEventListener('change', () => {
  aplicarResponsavel();
  for (const [nome, valor] of Object.entries(derivarDepartamento())) campo(nome).value = valor;
});

function oferecer(nome: string, id: string): HTMLOptionElement {
  const opcao = new Option(nome);
  opcao.dataset.id = id;
  responsavel.append(opcao);
  responsavel.setCustomValidity('');
  return opcao;
}

$('cadastrarColaborador')!.addEventListener('click', () =>
  tentar(async () => {
    const novo = await cadastrarColaborador();
    if (!novo) return;
    colaboradores = [...colaboradores, novo];
    oferecer(novo.nome, novo.id).selected = true;
    // What was said of an empty list no longer holds.
    responsavel.dispatchEvent(new Event('input', { bubbles: true }));
    responsavel.dispatchEvent(new Event('change', { bubbles: true }));
    responsavel.focus();
  }),
);

/** The owner stands in the list from the start, and becomes a collaborator with the first lawsuit that is his. */
export async function registrarDono(): Promise<void> {
  const [escolhido] = responsavel.selectedOptions;
  if (!escolhido?.matches('[data-dono]')) return;
  const { id } = await vestorin.salvarRegistro('colaboradores', { nome: escolhido.value, status: 'Ativo' });
  delete escolhido.dataset.dono;
  escolhido.dataset.id = id;
  campo('responsavelId').value = id;
}

/**
 * Offers the people of the office, and `dono` where he isn't one of them yet, and shows those of a stored lawsuit, whose
 * department and supervisor stay.
 */
export function carregarEquipe(
  equipe: readonly Colaborador[],
  departamentosCadastrados: readonly Departamento[],
  dono: string,
  processo?: Processo,
): void {
  colaboradores = equipe;
  departamentos = departamentosCadastrados;
  // An office whose owner gave no name has nobody to choose.
  responsavel.setCustomValidity('Cadastre quem responde pelo processo.');
  const opcoes = ativos().map(({ id, nome }) => oferecer(nome, id));
  if (dono && !colaboradores.some(({ nome }) => nomeSemTitulo(nome) === nomeSemTitulo(dono))) {
    const opcao = oferecer(dono, '');
    opcao.dataset.dono = '';
    opcoes.push(opcao);
  }
  // Who works alone answers for all of them.
  if (!processo && opcoes.length === 1) opcoes[0]!.selected = true;
  if (processo?.responsavel) {
    const { responsavelId = '', responsavel: nome } = processo;
    const guardado =
      opcoes.find(({ dataset, value }) =>
        responsavelId
          ? dataset.id === responsavelId
          : 'dono' in dataset && nomeSemTitulo(value) === nomeSemTitulo(nome),
      ) ??
      // Whoever has left the office, or was never in this one, still answers for the lawsuit.
      oferecer(nome, responsavelId);
    guardado.selected = true;
  }

  // Somebody deleted has no name to show, and nobody could remove him.
  advogados = (processo?.advogadosIds ?? []).filter(pessoa);
  aplicarResponsavel();
  for (const [nome, valor] of Object.entries(derivarDepartamento())) campo(nome).value ||= valor;
}
