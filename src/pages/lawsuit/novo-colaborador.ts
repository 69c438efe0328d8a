import type { Colaborador } from '../../shared/store/cadastros.js';
import { pedirTexto } from '../base/dialogo.js';

/** Registers somebody who answers for lawsuits, without leaving the form that needs him. */
export async function cadastrarColaborador(): Promise<Colaborador | undefined> {
  const nome = await pedirTexto('Nome completo do colaborador', { sim: 'Cadastrar' });
  if (nome === undefined) return undefined;
  if (!nome) throw new Error('Informe o nome do colaborador.');
  return vestorin.salvarRegistro('colaboradores', { nome, status: 'Ativo' });
}
