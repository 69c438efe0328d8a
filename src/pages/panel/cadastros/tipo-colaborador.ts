/*
 * Tells the record dialog how a collaborator is entered, checked, saved, deleted and spoken of.
 * `preparar` turns the values of the form into those to be stored, and `gravar` hands such values
 * to `vestorin`. `contar` compares the saved record with the former one, so that making somebody
 * inactive also names the open work still in that person's name.
 */
import { momentoLocal } from '../../../shared/datas.js';
import { recusaDe } from '../../../shared/recusa-de-campo.js';
import type { Colaborador } from '../../../shared/store/cadastros.js';
import { aPassarDe } from '../../../shared/store/em-nome-de.js';
import { funcaoDeGestor } from '../../../shared/store/equipe.js';
import { palavras } from '../../base/campos.js';
import { plural } from '../../base/formatos.js';
import type { TipoDeRegistro } from '../dialogo-registro.js';
import { estado } from '../estado.js';
import { departamentos, nomeDe } from '../opcoes-do-escritorio.js';

/** Whoever leaves keeps what is in his name, and nobody else does it. */
function deixa(salvo: Colaborador, antigo: Colaborador | undefined): string {
  // Only the step to 'Inativo' counts: somebody already inactive brings no second notice, while a
  // new record saved as inactive has no `antigo` and does go on.
  if (salvo.status !== 'Inativo' || antigo?.status === 'Inativo') return '';
  const { processos, tarefas, compromissos } = aPassarDe(salvo, estado.dados, momentoLocal(new Date()));
  // An empty list leaves the number 0 here, which the filter drops. With 2 lawsuits, no tasks and
  // 1 appointment two parts remain, joined by "e".
  const seus = [
    processos.length && plural(processos.length, 'processo', 'processos'),
    tarefas.length && plural(tarefas.length, 'tarefa', 'tarefas'),
    compromissos.length && plural(compromissos.length, 'compromisso', 'compromissos'),
  ].filter((parte) => parte !== 0);
  if (!seus.length) return '';
  const lista = new Intl.ListFormat('pt-BR').format(seus);
  return `Em aberto no nome de ${salvo.nome}: ${lista}. Passe tudo a outra pessoa.`;
}

export const COLABORADOR: TipoDeRegistro<Colaborador> = {
  titulos: { novo: 'Novo colaborador', edicao: 'Editar colaborador' },
  campos: [
    { chave: 'nome', rotulo: 'Nome completo', obrigatorio: true, colunas: 12, limite: 2000 },
    { chave: 'email', rotulo: 'E-mail profissional', tipo: 'email' },
    { chave: 'funcao', rotulo: 'Cargo' },
    { chave: 'departamentoId', rotulo: 'Departamento', opcoes: departamentos },
    { chave: 'telefone', rotulo: 'Telefone', tipo: 'tel', colunas: 3 },
    { chave: 'status', rotulo: 'Situação', opcoes: palavras('Ativo', 'Inativo'), colunas: 3 },
    { chave: 'observacoes', rotulo: 'Observações', tipo: 'paragrafo', limite: 2000 },
  ],
  preparar(dados) {
    // The refusal carries the key of the field, next to the text for the user.
    if (funcaoDeGestor(String(dados.funcao)) && !dados.departamentoId) {
      throw recusaDe('departamentoId', 'Escolha o departamento do gestor.');
    }
    // The name is looked up again from the chosen id, so the stored text follows the link.
    return { ...dados, departamento: nomeDe('departamentos', dados.departamentoId) };
  },
  gravar: (dados) => vestorin.salvarRegistro('colaboradores', dados),
  frases: { salvo: 'Colaborador salvo.', excluido: 'Colaborador excluído.' },
  // `deixa` may return an empty text; `trim` then takes away the space that `join` left.
  contar: (salvo, antigo) => ['Colaborador salvo.', deixa(salvo, antigo)].join(' ').trim(),
  chamar: ({ nome }) => `o colaborador ${nome}`,
  apagar: (id) => vestorin.excluirRegistro('colaboradores', id),
};
