import { recusaDe } from '../../../shared/recusa-de-campo.js';
import type { Colaborador } from '../../../shared/store/cadastros.js';
import { funcaoDeGestor } from '../../../shared/store/equipe.js';
import { palavras } from '../../base/campos.js';
import type { TipoDeRegistro } from '../dialogo-registro.js';
import { departamentos, nomeDe } from '../opcoes-do-escritorio.js';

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
    if (funcaoDeGestor(String(dados.funcao)) && !dados.departamentoId) {
      throw recusaDe('departamentoId', 'Escolha o departamento do gestor.');
    }
    return { ...dados, departamento: nomeDe('departamentos', dados.departamentoId) };
  },
  gravar: (dados) => vestorin.salvarRegistro('colaboradores', dados),
  frases: { salvo: 'Colaborador salvo.', excluido: 'Colaborador excluído.' },
  chamar: ({ nome }) => `o colaborador ${nome}`,
  apagar: (id) => vestorin.excluirRegistro('colaboradores', id),
};
