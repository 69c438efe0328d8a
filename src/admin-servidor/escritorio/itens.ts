import { randomUUID } from 'node:crypto';
import { mudou, preparar } from '../../contracts/migracao-modulos.js';
import { conferirTipo, limpar, protegerTexto } from '../../contracts/modulos.js';
import { erro } from '../../http/recusa.js';
import { formatarCNJ } from '../../shared/cnj.js';
import { agoraIso } from '../../shared/datas.js';
import { ENCERRADOS_NA_LISTA, encerrado, nomeDaMudanca, type TipoDeItem } from '../../shared/server/itens-modulares.js';
import { type Acao, permite } from '../../shared/server/permissoes.js';
import { ordemDeTexto, somenteDigitos } from '../../shared/texto.js';
import type { ContaOperacional, EstadoAdministrativo, ItemGuardado, RegistroLocal } from '../estado.js';
import { anunciarCopia, registrarEvento } from './atividade.js';
import { exigirMembro, gerente, type MembroLocal, membroAtivo } from './membros.js';

/** Drafts, agenda, tasks and the other simple items that an office shares. */

type Corpo = Readonly<Record<string, unknown>>;

function itensDe({ operacional }: EstadoAdministrativo): ItemGuardado[] {
  operacional.itensModulares ??= [];
  if (!Array.isArray(operacional.itensModulares)) throw new Error('Itens dos módulos inválidos');
  return operacional.itensModulares;
}

/** A membership without a list of its own reaches no module, whatever it may do with records. */
export function alcancaModulo(membro: MembroLocal, tipo: string, acao: Acao): boolean {
  const classe = conferirTipo(tipo);
  return gerente(membro) || permite(membro.vinculo.permissoes ?? [], classe, acao);
}

/** The member and the items of a module that he may see; copies from a desktop are for managers. */
function exigirAcesso(estado: EstadoAdministrativo, conta: ContaOperacional, tipo: string, acao: Acao) {
  conferirTipo(tipo);
  const membro = exigirMembro(estado, conta);
  if (!alcancaModulo(membro, tipo, acao)) erro('Peça ao gerente do escritório o acesso a esta página', 403);
  const itens = itensDe(estado).filter(
    ({ escritorioId, modulo, origem }) =>
      escritorioId === membro.escritorio.id && modulo === tipo && (!origem || gerente(membro)),
  );
  return { membro, itens, obter: (id: string) => itens.find((item) => item.id === id) ?? naoEncontrado() };
}

const naoEncontrado = (): never => erro('Isto não existe mais, ou você não tem acesso', 404);

/** The long text of a draft comes with its details only: a list of them would weigh more than a desktop accepts. */
function semTextoLongo(item: ItemGuardado): ItemGuardado {
  const { texto, ...outros } = item.dados;
  return texto && JSON.stringify(item.dados).length > 12_000 ? { ...item, dados: outros } : item;
}

/** A copy that somebody has taken over as an item of the office is done with, also once that one has left the list. */
function semAssumidas(itens: readonly ItemGuardado[]): ItemGuardado[] {
  const assumidas = new Set(itens.map(({ dados }) => dados.copiaDe));
  return itens.filter(({ id }) => !assumidas.has(id));
}

/** All that is still open, then what was finished last. */
export function listar(
  estado: EstadoAdministrativo,
  conta: ContaOperacional,
  tipo: string,
  inteiro = false,
): { registros: ItemGuardado[]; omitidos: number } {
  const itens = semAssumidas(exigirAcesso(estado, conta, tipo, 'visualizar').itens)
    .reverse()
    .sort((a, b) => ordemDeTexto(b.atualizadoEm, a.atualizadoEm));
  const encerrados = itens.filter(encerrado);
  const mostrados = inteiro ? encerrados : encerrados.slice(0, ENCERRADOS_NA_LISTA);
  const registros = [...itens.filter((item) => !encerrado(item)), ...mostrados].map(semTextoLongo);
  return { registros, omitidos: encerrados.length - mostrados.length };
}

export const detalhe = (
  estado: EstadoAdministrativo,
  conta: ContaOperacional,
  tipo: string,
  id: string,
): ItemGuardado => exigirAcesso(estado, conta, tipo, 'visualizar').obter(id);

type NovoItem = ReturnType<typeof limpar> & { idOrigem?: string };

function novoItem({ usuario, escritorio }: MembroLocal, modulo: TipoDeItem, item: NovoItem): ItemGuardado {
  const agora = agoraIso();
  return {
    id: randomUUID(),
    escritorioId: escritorio.id,
    modulo,
    ...item,
    criadoPor: usuario.id,
    atualizadoPor: usuario.id,
    criadoEm: agora,
    atualizadoEm: agora,
    visibilidade: item.idOrigem ? 'restrito' : 'escritorio',
    ...(item.idOrigem && { origem: 'legado-local' }),
  };
}

/** Comes before the change itself: a feed that can't be read lets nothing through by halves. */
function contar(estado: EstadoAdministrativo, conta: ContaOperacional, acao: string, item: ItemGuardado): ItemGuardado {
  const { modulo, id: registroId, titulo } = item;
  registrarEvento(estado, conta, { modulo, acao, registroId, titulo });
  return item;
}

export function criar(estado: EstadoAdministrativo, conta: ContaOperacional, tipo: string, corpo: Corpo): ItemGuardado {
  const { membro } = exigirAcesso(estado, conta, tipo, 'editar');
  const item = contar(estado, conta, 'criado', novoItem(membro, tipo as TipoDeItem, limpar(corpo, tipo)));
  itensDe(estado).push(item);
  return item;
}

export function atualizar(
  estado: EstadoAdministrativo,
  conta: ContaOperacional,
  tipo: string,
  id: string,
  corpo: Corpo,
): ItemGuardado {
  const item = exigirAcesso(estado, conta, tipo, 'editar').obter(id);
  if (item.origem) erro('As cópias não mudam. Cadastre de novo o que ainda vale', 409);
  const { titulo, descricao, dados, situacao } = item;
  const limpo = limpar({ titulo, descricao, dados, situacao, ...corpo }, tipo);
  protegerTexto(dados, limpo.dados);
  contar(estado, conta, nomeDaMudanca(item, limpo), { ...item, ...limpo });
  return Object.assign(item, limpo, { atualizadoPor: conta.id, atualizadoEm: agoraIso() });
}

const daAgenda = (modulo: string): boolean => ['prazos', 'tarefas', 'agenda'].includes(modulo);

/** A lawsuit that becomes restricted takes its number out of the agenda, where whoever still sees it finds it by the link. */
export function esconderNumero(estado: EstadoAdministrativo, processoId: string, numero: string): void {
  for (const item of itensDe(estado)) {
    const { numeroCNJ, ...dados } = item.dados;
    if (!daAgenda(item.modulo) || dados.processoId !== processoId || somenteDigitos(numeroCNJ) !== numero) continue;
    item.dados = dados;
  }
}

/**
 * A lawsuit gets another number. What is linked to it goes along; where the lawsuit is restricted, the agenda loses the
 * number, for others read it too. What has the old number alone, or was entered for its copy, may belong to another
 * lawsuit, so it keeps that, and the link holds it on the page where it stood.
 */
export function renumerar(
  estado: EstadoAdministrativo,
  { id, escritorioId }: RegistroLocal,
  antes: string,
  numero: string,
  restrito: boolean,
): void {
  const copias = new Set(estado.operacional.processos.filter(({ origem }) => origem).map((copia) => copia.id));
  function renumerado(dados: Readonly<Record<string, string>>, campo: string, modulo = ''): Record<string, string> {
    const { processoId = '', [campo]: escrito } = dados;
    if (somenteDigitos(escrito) !== antes) return dados;
    if (!processoId || copias.has(processoId)) return { ...dados, processoId: id };
    if (processoId !== id) return dados;
    if (!restrito && numero) return { ...dados, [campo]: formatarCNJ(numero) };
    const { [campo]: _escondido, ...outros } = dados;
    return daAgenda(modulo) ? outros : dados;
  }
  for (const item of itensDe(estado)) {
    if (item.escritorioId !== escritorioId || item.origem) continue;
    item.dados = renumerado(item.dados, item.modulo === 'minutas' ? 'processo' : 'numeroCNJ', item.modulo);
  }
  for (const documento of estado.operacional.documentos) {
    if (documento.escritorioId !== escritorioId || !documento.dados) continue;
    const dados = renumerado(documento.dados, 'processoCNJ');
    if (dados !== documento.dados) Object.assign(documento, { dados, conteudo: dados });
  }
}

/** Copies items of a desktop, each once. Nobody can have changed a copy: what has changed on its desktop, it takes over. */
export function importarLegado(estado: EstadoAdministrativo, conta: ContaOperacional, corpo: Corpo) {
  const membro = membroAtivo(estado, conta);
  if (!membro || !gerente(membro)) erro('Só o gerente copia dados para o servidor', 403);
  const pacote = Object.entries(preparar(corpo)) as [TipoDeItem, (NovoItem & { idOrigem: string })[]][];
  const importados: Partial<Record<TipoDeItem, number>> = {};
  const ignorados: Partial<Record<TipoDeItem, number>> = {};
  const renovados: Partial<Record<TipoDeItem, number>> = {};
  const assumidos: Partial<Record<TipoDeItem, number>> = {};
  const novos: ItemGuardado[] = [];
  const mudados: [copia: ItemGuardado, item: ReturnType<typeof limpar>][] = [];
  for (const [tipo, itens] of pacote) {
    const { itens: daqui } = exigirAcesso(estado, conta, tipo, 'visualizar');
    const copias = new Map(daqui.map((copia) => [copia.idOrigem, copia]));
    const livres = new Set(semAssumidas(daqui));
    const faltavam = itens.filter(({ idOrigem }) => !copias.has(idOrigem));
    novos.push(...faltavam.map((item) => novoItem(membro, tipo, item)));
    importados[tipo] = faltavam.length;
    ignorados[tipo] = itens.length - faltavam.length;
    for (const { idOrigem, ...item } of itens) {
      const copia = copias.get(idOrigem);
      if (!copia || !mudou(copia, item)) continue;
      mudados.push([copia, item]);
      const quais = livres.has(copia) ? renovados : assumidos;
      quais[tipo] = (quais[tipo] ?? 0) + 1;
    }
  }
  if (novos.length || Object.keys(renovados).length) anunciarCopia(estado, conta);
  itensDe(estado).push(...novos);
  for (const [copia, item] of mudados) {
    Object.assign(copia, item, { atualizadoPor: conta.id, atualizadoEm: agoraIso() });
  }
  return { importados, ignorados, renovados, assumidos, originaisPreservados: true, registrosRestritos: true };
}
