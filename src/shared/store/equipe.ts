import { agrupar } from '../listas.js';
import { nomeComparavel } from '../texto.js';
import { normalizarArea } from './areas.js';
import type { Colaborador, Departamento, Tarefa } from './cadastros.js';
import type { Processo } from './processos.js';

/** The managers of a department, the principal one first. Older departments have no list of them. */
export const gestoresDe = ({ gestorId, gestoresIds }: Departamento): string[] =>
  [...new Set([gestorId, ...(gestoresIds ?? [])])].filter(Boolean);

/** Whether somebody of this job title manages a department. */
export const funcaoDeGestor = (funcao: string): boolean => /\bgestor(a|es|as)?\b/i.test(funcao);

/** A lawyer's name as it is compared: "Dra. Helena Prado, OAB/SP 123.456" is Helena Prado. */
export const nomeSemTitulo = (nome: unknown): string =>
  nomeComparavel(nome)
    .replace(/^dr\.?(?:a|ª|\(a\))?(?:\.\s*|\s+)/, '')
    .replace(/[^\p{L}\d.]*\boab\b.*$/u, '');

/** Everybody whom a free text names: "Dra. Ana, Beto Reis" are two. */
export const pessoasEm = (escrito: string): string[] =>
  escrito
    .split(/[,;&/+]/)
    .map((nome) => nome.trim())
    .filter((nome) => nomeSemTitulo(nome) && !/\d/.test(nome));

const partesDoNome = (nome: string): string[] =>
  nomeSemTitulo(nome)
    .split(/[^\p{L}']+/u)
    .filter((parte) => parte && !/^(?:d[aeo]s?|e)$/.test(parte));

const contem = (todas: readonly string[], algumas: readonly string[]): boolean =>
  algumas.length > 0 && algumas.every((parte) => todas.includes(parte));

/** Whether a name says no more than a part of this one, as "Ana" or "Dr. Lemos" do. */
export const abrevia = (nome: string, curto: string): boolean => contem(partesDoNome(nome), partesDoNome(curto));

/**
 * Whether a free text may mean this person, by his whole name or a part of it: what is to be done is better seen by two
 * than by nobody.
 */
export function podeSer(nome: string, escrito: string): boolean {
  const procurado = partesDoNome(nome);
  return pessoasEm(escrito)
    .flatMap((pessoa) => pessoa.split(/\se\s/))
    .map(partesDoNome)
    .some((partes) => contem(procurado, partes) || contem(partes, procurado));
}

interface Registrado {
  id: string;
  nome: string;
}

/**
 * Answers who is meant. An id decides alone, also for whoever has left; a name without one means the only person who has
 * it. Several mean nobody: one would get the other's lawsuits.
 */
const criarBuscaPor =
  (comparavel: (nome: unknown) => string) =>
  <T extends Registrado>(lista: readonly T[]) => {
    const porId = new Map(lista.map((um) => [um.id, um]));
    const porNome = agrupar(lista, ({ nome }) => comparavel(nome));
    return (id: string | undefined, nome: unknown): T | undefined => {
      if (id) return porId.get(id);
      const procurado = comparavel(nome);
      const [unico, outro] = (procurado && porNome.get(procurado)) || [];
      return outro ? undefined : unico;
    };
  };

export const acharPessoa = criarBuscaPor(nomeSemTitulo);
export const acharDepartamento = criarBuscaPor(normalizarArea);

/** Whether a collaborator is the one responsible for a task or a lawsuit: the store has found each one's id. */
export const responde = ({ id }: Pick<Colaborador, 'id'>, { responsavelId }: Tarefa | Processo): boolean =>
  responsavelId === id;

/** Whether a collaborator is responsible for a lawsuit or one of its lawyers. */
export const participa = (pessoa: Pick<Colaborador, 'id'>, processo: Processo): boolean =>
  responde(pessoa, processo) || Boolean(processo.advogadosIds?.includes(pessoa.id));

/** Older and imported people name their department only in text. */
export const pertence = ({ departamentoId, departamento }: Colaborador, { id, nome }: Registrado): boolean =>
  departamentoId ? departamentoId === id : normalizarArea(departamento) === normalizarArea(nome);

const AUSENTES = ['', '-', '—', 'nao definido', 'sem departamento', 'nenhum'];

/** Whether a lawsuit belongs to a department: by its id, or else by the department's name or the area alone. */
export function doDepartamento(
  processo: Partial<Pick<Processo, 'departamentoId' | 'departamento' | 'area'>>,
  { id, nome }: Registrado,
): boolean {
  if (processo.departamentoId) return processo.departamentoId === id;
  const escrito = [processo.departamento, processo.area].find((um) => !AUSENTES.includes(nomeComparavel(um)));
  return escrito !== undefined && normalizarArea(escrito) === normalizarArea(nome);
}
