import { diaDoCarimbo } from '../../shared/datas.js';
import { agrupar } from '../../shared/listas.js';
import type { Colaborador, Departamento } from '../../shared/store/cadastros.js';
import { ativo } from '../../shared/store/carteira-processos.js';
import { acharPessoa, gestoresDe } from '../../shared/store/equipe.js';
import type { Processo } from '../../shared/store/processos.js';
import { somenteDigitos } from '../../shared/texto.js';
import { rotulo } from '../base/formatos.js';
import { estado, periodoDaPagina } from './estado.js';

/**
 * Whether a record lies inside the period that the user chose, both ends included: by its own date, or else by the day
 * on which it was made.
 */
export function dentroPeriodo(data: string, criadoEm = ''): boolean {
  const { inicio, fim } = periodoDaPagina();
  if (!inicio && !fim) return true;
  const dia = String(data || diaDoCarimbo(criadoEm)).slice(0, 10);
  return dia !== '' && (!inicio || dia >= inicio) && (!fim || dia <= fim);
}

/** Of a client with several lawsuits, each says which it is: by its area, or else by its number. */
function nomear(processos: readonly Processo[]) {
  const clienteDe = ({ clienteId, cliente }: Processo) => clienteId || cliente;
  const naAreaDe = (processo: Processo) => `${clienteDe(processo)}\n${processo.area}`;
  const doCliente = agrupar(processos, clienteDe);
  const daArea = agrupar(processos, naAreaDe);
  return new Map(
    processos.map((processo) => {
      const { id, cliente, area, numero } = processo;
      const sozinhoNaArea = daArea.get(naAreaDe(processo))!.length === 1;
      const qual = doCliente.get(clienteDe(processo))!.length > 1 && ((!sozinhoNaArea && numero) || area || numero);
      const nome = [rotulo(processo), cliente, qual].filter(Boolean).join(' · ');
      return [id, { nome, comNumero: !numero || qual === numero ? nome : `${nome} · ${numero}` }] as const;
    }),
  );
}

/** The lawsuits by their id, made once for each load: tables ask for thousands of names. */
const porId = new WeakMap<object, ReturnType<typeof nomear>>();

function nomesDe(id: string) {
  const { processos } = estado.dados;
  const nomes = porId.get(processos) ?? nomear(processos);
  porId.set(processos, nomes);
  return nomes.get(id);
}

export const procNome = (id: string | undefined): string =>
  id ? (nomesDe(id)?.nome ?? 'Processo não encontrado') : 'Sem processo';

/** Courts, summonses and colleagues call a lawsuit by its number: nobody chooses or looks for one without it. */
export const procComNumero = (id: string): string => nomesDe(id)?.comNumero ?? procNome(id);

const porNumero = new WeakMap<object, Map<string, Processo>>();

/** The office's own lawsuit that a court or the gazette speaks of. Some publications have no number, and some lawsuits. */
export function processoDoNumero(numero: string): Processo | undefined {
  const procurado = somenteDigitos(numero);
  if (!procurado) return undefined;
  const { processos } = estado.dados;
  const numeros = porNumero.get(processos) ?? new Map(processos.map((um) => [somenteDigitos(um.numero), um]));
  porNumero.set(processos, numeros);
  return numeros.get(procurado);
}

export const depNome = (id: string | undefined, alternativa?: string): string =>
  estado.dados.departamentos.find((departamento) => departamento.id === id)?.nome || alternativa || 'Não definido';

/** The main manager of a department; older records name the person only. */
export function gestor({ gestorId, responsavel }: Departamento): Colaborador | undefined {
  return acharPessoa(estado.dados.colaboradores)(gestorId, responsavel);
}

/** The managers of a department by name, the principal one first. */
export const nomesDosGestores = (departamento: Departamento): string =>
  gestoresDe(departamento)
    .map((id) => estado.dados.colaboradores.find((pessoa) => pessoa.id === id)?.nome)
    .filter(Boolean)
    .join(', ');

export const encerrado = (processo: Processo): boolean => !ativo(processo);
