import { erro } from '../../http/recusa.js';
import type { AcessoAoRegistro, AcessosAsCopias, TipoDeRegistro } from '../../shared/server/registros.js';
import type { ContaOperacional, EstadoAdministrativo, RegistroLocal } from '../estado.js';
import { registrarEvento } from './atividade.js';
import { exigirGerente } from './equipe.js';
import { membroAtivo } from './membros.js';
import { detalharDado } from './registros.js';

/** Who has been let into records, for the managers of an office. */

export function acessosDoRegistro(
  estado: EstadoAdministrativo,
  conta: ContaOperacional,
  tipo: TipoDeRegistro,
  id: string,
): { acessos: AcessoAoRegistro[] } {
  exigirGerente(estado, conta);
  const { acessos = [] } = detalharDado(estado, conta, tipo, id);
  return { acessos: acessos.map(({ usuarioId, editar }) => ({ usuarioId, editar })) };
}

function copiasDe(estado: EstadoAdministrativo, gestor: ContaOperacional): RegistroLocal[] {
  const { escritorio } = exigirGerente(estado, gestor);
  const { clientes, processos } = estado.operacional;
  return [...clientes, ...processos].filter(({ escritorioId, origem }) => escritorioId === escritorio.id && origem);
}

/** How many copies of a desktop's clients and lawsuits the office has, and how many of them each member was let into. */
export function acessosAsCopias(estado: EstadoAdministrativo, gestor: ContaOperacional): AcessosAsCopias {
  const copias = copiasDe(estado, gestor);
  const quantas = new Map<string, number>();
  for (const { usuarioId } of copias.flatMap(({ acessos = [] }) => acessos)) {
    quantas.set(usuarioId, (quantas.get(usuarioId) ?? 0) + 1);
  }
  return { total: copias.length, porPessoa: [...quantas].map(([usuarioId, n]) => ({ usuarioId, quantas: n })) };
}

/** Lets a member into all copies at once, or out of them; nobody changes what was copied. */
export function abrirCopias(
  estado: EstadoAdministrativo,
  gestor: ContaOperacional,
  { usuarioId, ler }: Readonly<Record<string, unknown>>,
): AcessosAsCopias {
  const { escritorio } = exigirGerente(estado, gestor);
  const colega = estado.operacional.usuarios.find(({ id }) => id === usuarioId);
  if (!colega || membroAtivo(estado, colega)?.escritorio.id !== escritorio.id) {
    erro('Esta pessoa não está mais no escritório', 404);
  }
  if (typeof ler !== 'boolean') erro('Permissões inválidas');
  for (const copia of copiasDe(estado, gestor)) {
    copia.acessos = (copia.acessos ?? []).filter((acesso) => acesso.usuarioId !== colega.id);
    if (ler) copia.acessos.push({ usuarioId: colega.id, ler, editar: true });
  }
  for (const modulo of ['clientes', 'processos']) {
    const evento = { modulo, acao: 'acesso-alterado', registroId: null, titulo: 'cópias de um computador' };
    registrarEvento(estado, gestor, evento);
  }
  return acessosAsCopias(estado, gestor);
}
