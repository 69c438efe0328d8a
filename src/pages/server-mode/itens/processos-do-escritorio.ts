import type { RegistroEscritorio } from '../../../shared/server/registros.js';
import { somenteDigitos } from '../../../shared/texto.js';
import { confirmar } from '../../base/dialogo.js';
import { dadosDe } from '../registros/campos-do-registro.js';
import { lerRegistros } from '../registros/ler-registros.js';
import { autorizacao } from '../sessao.js';

/** Finds lawsuits by their number, their id, or the id that they had on the desktop they were copied from. */
export type Processos = (chave?: string) => RegistroEscritorio | undefined;

export const veProcessos = (): boolean => autorizacao('processos.visualizar', 'processos.editar');

/** Offices have thousands of them, and all are looked through after any news. */
const numeros = new WeakMap<RegistroEscritorio, string>();

export function numeroDe(processo: RegistroEscritorio): string {
  const numero = numeros.get(processo) ?? somenteDigitos(dadosDe('processos', processo).numeroCNJ);
  numeros.set(processo, numero);
  return numero;
}

/** Of a copy nobody has said yet who may see it: what still counts of it is registered anew. */
const restrito = ({ visibilidade, origem }: RegistroEscritorio): boolean => visibilidade === 'restrito' && !origem;

/** A number means the office's own lawsuit, also where its copy has the same, and one that everybody sees before others. */
const preferencia = (processo: RegistroEscritorio): number => (processo.origem ? 0 : restrito(processo) ? 1 : 2);

function porChave(registros: readonly RegistroEscritorio[]): Processos {
  const processos = new Map<string, RegistroEscritorio>();
  for (const registro of registros.toSorted((a, b) => preferencia(a) - preferencia(b))) {
    for (const chave of [registro.id, registro.idOrigem, numeroDe(registro)]) if (chave) processos.set(chave, registro);
  }
  return (chave) => processos.get(chave ?? '');
}

/** Fails where they can't be read: what may give a secret away isn't decided without them. */
export const exigirProcessos = async (): Promise<Processos> =>
  porChave(veProcessos() ? await lerRegistros('processos') : []);

export const lerProcessos = (): Promise<Processos> => exigirProcessos().catch(() => porChave([]));

/**
 * What a number leads to that was typed or changed just now: the lawsuit that has it. The item follows it there, and isn't
 * on the page of the one before any more. One that had no number, or one that led nowhere, stays where it was until a
 * lawsuit has it; so does one whose number is taken away, which says nothing about where it belongs.
 */
export function acharProcesso(
  processos: Processos,
  numero = '',
  antes = '',
): { processoId?: string; responsavel?: string | undefined; nota?: string } {
  if (!numero) return {};
  const levava = veProcessos() ? processos(somenteDigitos(antes)) : antes;
  const semProcesso = levava ? { processoId: '' } : {};
  if (!veProcessos()) return semProcesso;
  const processo = processos(somenteDigitos(numero));
  if (processo?.id) return { processoId: processo.id, responsavel: dadosDe('processos', processo).responsavel };
  return { ...semProcesso, nota: ` Nenhum processo que você vê tem o número ${numero}.` };
}

/** Fields that hold a lawsuit's number, in one kind of things or another: an agency's own is known there alone. */
const CAMPOS = ['numeroCNJ', 'processo', 'processoCNJ', 'referencia'];
const NUMEROS = /(?<!\d)\d{7}-?\d\d\.?\d{4}\.?\d\.?\d\d\.?\d{4}(?!\d)/g;

type Valores = Readonly<Record<string, string>>;

/** The restricted lawsuit that something leads to: by a number, wherever in its words it stands, or by its link. */
export function acharRestrito(processos: Processos, valores: Valores): RegistroEscritorio | undefined {
  const citados = Object.values(valores).flatMap((texto) => texto.match(NUMEROS) ?? []);
  const numeros = [...CAMPOS.map((campo) => valores[campo]), ...citados].map(somenteDigitos);
  return [...numeros, valores.processoId].map(processos).find((processo) => processo && restrito(processo));
}

/**
 * Asked before the team reads what leads to a lawsuit that not everybody may see: what was read can't be taken back. Whoever
 * goes on with what led there `antes` has been told.
 */
export async function confirmarLeitores(processos: Processos, lido: Valores, antes: Valores = {}): Promise<void> {
  const processo = acharRestrito(processos, lido);
  if (!processo || processo === acharRestrito(processos, antes)) return;
  const numero = numeroDe(processo);
  const aviso = Object.values(lido).some((texto) => somenteDigitos(texto).includes(numero))
    ? `O processo “${processo.titulo}” é restrito, e toda a equipe lê isto.`
    : 'O processo é restrito: toda a equipe lê isto, menos o número. Confira o título.';
  if (!(await confirmar(aviso, 'Salvar assim', 'danger'))) throw new Error('Nada foi salvo ainda.');
}
