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
  return { acessos: acessos.filter(({ ler }) => ler).map(({ usuarioId, editar }) => ({ usuarioId, editar })) };
}

function copiasDe(estado: EstadoAdministrativo, gestor: ContaOperacional): RegistroLocal[] {
  const { escritorio } = exigirGerente(estado, gestor);
  const { clientes, processos } = estado.operacional;
  return [...clientes, ...processos].filter(({ escritorioId, origem }) => escritorioId === escritorio.id && origem);
}

/** How many copies of a desktop's clients and lawsuits the office has, and how many of them each member was let into, or kept out of. */
export function acessosAsCopias(estado: EstadoAdministrativo, gestor: ContaOperacional): AcessosAsCopias {
  const copias = copiasDe(estado, gestor);
  const porPessoa = new Map<string, { usuarioId: string; quantas: number; negadas: number }>();
  for (const { usuarioId, ler } of copias.flatMap(({ acessos = [] }) => acessos)) {
    const pessoa = porPessoa.get(usuarioId) ?? { usuarioId, quantas: 0, negadas: 0 };
    porPessoa.set(usuarioId, pessoa);
    pessoa[ler ? 'quantas' : 'negadas']++;
  }
  return { total: copias.length, porPessoa: [...porPessoa.values()] };
}

/**
 * Lets a member into all copies at once, or out of them; a copy that he was kept out of by itself stays closed. Nobody
 * changes what was copied.
 */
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
    if (copia.acessos?.some((acesso) => acesso.usuarioId === colega.id && !acesso.ler)) continue;
    copia.acessos = (copia.acessos ?? []).filter((acesso) => acesso.usuarioId !== colega.id);
    if (ler) copia.acessos.push({ usuarioId: colega.id, ler, editar: true });
  }
  for (const modulo of ['clientes', 'processos']) {
    const evento = { modulo, acao: 'acesso-alterado', registroId: null, titulo: 'Cópias de um computador' };
    registrarEvento(estado, gestor, evento);
  }
  return acessosAsCopias(estado, gestor);
}
