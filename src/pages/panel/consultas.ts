import type { Colaborador, Departamento } from '../../shared/acervo.js';
import { estado } from './estado.js';
import { norm, rotulo } from './formatos.js';

/** Whether a day lies inside the period that the user chose, both ends included. */
export function dentroPeriodo(data: unknown): boolean {
  const { inicio, fim } = estado.filtrosDatas;
  if (!inicio && !fim) return true;
  const dia = String(data ?? '').slice(0, 10);
  return dia !== '' && (!inicio || dia >= inicio) && (!fim || dia <= fim);
}

/** The lawsuits by their id, made once for each load: tables ask for thousands of names. */
const porId = new WeakMap<object, Map<string, string>>();

export function procNome(id: string | undefined): string {
  if (!id) return 'Administrativo / sem processo';
  const { processos } = estado.dados;
  const nomes =
    porId.get(processos) ??
    new Map(processos.map((processo) => [processo.id, `${rotulo(processo)} · ${processo.cliente}`]));
  porId.set(processos, nomes);
  return nomes.get(id) ?? 'Processo não encontrado';
}

export const depNome = (id: string | undefined, alternativa?: string): string =>
  estado.dados.departamentos.find((departamento) => departamento.id === id)?.nome || alternativa || 'Não definido';

/** The main manager of a department; older records name the person only. */
export function gestor({ gestorId, responsavel }: Departamento): Colaborador | undefined {
  const { colaboradores } = estado.dados;
  return (
    colaboradores.find(({ id }) => id === gestorId) ??
    colaboradores.find(({ nome }) => responsavel && norm(nome) === norm(responsavel))
  );
}
