/*
 * Keeps settlement agreements, their revisions and their money entries as three flat lists in the
 * state, and answers requests about them. A request first passes the check of the caller's
 * financial permission, then the agreement is looked up within his office and its lawsuit under
 * his account, and only then is the body checked against the current totals. Totals are not
 * stored: they are summed from the entries for each answer. Writes change the state object in
 * place, and everything from check to change runs synchronously, so no other request gets in
 * between.
 */
import { randomUUID } from 'node:crypto';
import { calcularTotais, criarRegras, type Movimentado } from '../../contracts/acordos.js';
import { erro } from '../../http/recusa.js';
import { agoraIso } from '../../shared/datas.js';
import type { Acordo, DetalheAcordo, LancamentoAcordo, RevisaoAcordo } from '../../shared/server/acordos.js';
import { comoTexto } from '../../shared/texto.js';
import type { ContaOperacional, EstadoAdministrativo } from '../estado.js';
import { gerente, type MembroLocal, membroAtivo, permitido } from './membros.js';
import { dados, detalharDado } from './registros.js';

/** Settlement agreements as the central server keeps them, but without what lawyers and partners get of one. */

type Corpo = Readonly<Record<string, unknown>>;

/**
 * Totals and the lawsuit's title are left out because `formatar` adds them on reading; a stored
 * copy could fall behind the entries or a renamed lawsuit.
 */
interface AcordoGuardado extends Omit<Acordo, 'totais' | 'processoTitulo'> {
  escritorioId: string;
  criadoPor: string;
}

/**
 * `acordoId` ties a revision to its agreement, since revisions of all agreements share one list.
 */
interface RevisaoGuardada extends RevisaoAcordo {
  id: string;
  acordoId: string;
  autorId: string;
}

/**
 * The amount is stored as `valor` but answered as `valorCentavos`; `detalhes` translates it, and
 * both are in cents.
 */
interface LancamentoGuardado extends Omit<LancamentoAcordo, 'valorCentavos'> {
  acordoId: string;
  valor: number;
  autorId: string;
}

/** Each list in the order of entry. */
interface Secao {
  acordos: AcordoGuardado[];
  revisoes: RevisaoGuardada[];
  lancamentos: LancamentoGuardado[];
}

const LISTAS = ['acordos', 'revisoes', 'lancamentos'] as const;

/** The section of the agreements, begun where there is none yet. */
export function iniciar(estado: EstadoAdministrativo): Secao {
  // The returned section is the state's own object, so a push to one of its lists is already a
  // change of the state.
  estado.fin002 ??= { acordos: [], revisoes: [], lancamentos: [] };
  const secao = estado.fin002 as Secao;
  // A damaged section stops the request instead of being replaced by empty lists, which would lose
  // the agreements.
  if (!LISTAS.every((lista) => Array.isArray(secao[lista]))) throw new Error('Base de acordos inválida');
  return secao;
}

/**
 * The shared rules get the texts of this server. All three balances have the same message, so a
 * refusal here doesn't tell which one was exceeded.
 */
const { lerAcordo, lerRevisao, lerLancamento } = criarRegras({
  valor: 'Informe um valor maior que zero.',
  percentual: 'Informe o percentual (0 a 100).',
  titulo: 'Título inválido',
  justificativa: 'Escreva a justificativa, com 8 caracteres ou mais.',
  naoComporta: 'O novo acordo não comporta o que já foi recebido ou repassado.',
  semMudanca: 'O acordo já tem estes valores.',
  tipo: 'Tipo inválido',
  descricao: 'Descrição inválida',
  gerente: 'Só o gerente registra repasses e retiradas',
  saldos: {
    recebimento: 'O valor passa do que há neste acordo.',
    repasse_cliente: 'O valor passa do que há neste acordo.',
    retirada_escritorio: 'O valor passa do que há neste acordo.',
  },
});

/**
 * Returns the membership, so that callers take the office and the role from it and not from the
 * request.
 */
function exigirFinanceiro(
  estado: EstadoAdministrativo,
  conta: ContaOperacional,
  acao: 'visualizar' | 'editar',
): MembroLocal {
  const membro = membroAtivo(estado, conta);
  return membro && permitido(membro, 'financeiro', acao)
    ? membro
    : erro('Peça ao gerente do escritório o acesso ao financeiro', 403);
}

/**
 * Sums the entries of this agreement by type: a receipt of 5_001 and a transfer of 3_335 give
 * 5_001, 3_335 and 0. A type without entries counts as zero.
 */
function formatar(estado: EstadoAdministrativo, acordo: AcordoGuardado, processoTitulo: string): Acordo {
  // The office and the creator are taken out here so that they don't reach the answer.
  const { escritorioId: _escritorio, criadoPor: _autor, ...visivel } = acordo;
  const movimentado: Movimentado = { recebimento: 0, repasse_cliente: 0, retirada_escritorio: 0 };
  for (const { acordoId, tipo, valor } of iniciar(estado).lancamentos) {
    if (acordoId === acordo.id) movimentado[tipo] += valor;
  }
  return { ...visivel, processoTitulo, totais: calcularTotais(acordo, movimentado) };
}

/**
 * An agreement of another office gets the same 404 as one that doesn't exist. The lawsuit is read
 * under the caller's account, so access to finances alone doesn't replace access to the lawsuit.
 */
function abrir(estado: EstadoAdministrativo, conta: ContaOperacional, { escritorio }: MembroLocal, id: string) {
  const guardado =
    iniciar(estado).acordos.find((acordo) => acordo.id === id && acordo.escritorioId === escritorio.id) ??
    erro('Este acordo não existe mais', 404);
  const { titulo } = detalharDado(estado, conta, 'processos', guardado.processoId);
  // A function and not a value: `revisar` and `lancar` call it before the change for the totals to
  // check against, and again afterwards for the answer.
  const acordo = () => formatar(estado, guardado, titulo);
  return { guardado, acordo };
}

export function criar(estado: EstadoAdministrativo, conta: ContaOperacional, corpo: Corpo): { acordo: Acordo } {
  const { escritorio } = exigirFinanceiro(estado, conta, 'editar');
  const processo = detalharDado(estado, conta, 'processos', comoTexto(corpo.processoId));
  const agora = agoraIso();
  // The body is read while the object is being built, so a refused one never gets as far as the
  // list.
  const acordo: AcordoGuardado = {
    id: randomUUID(),
    escritorioId: escritorio.id,
    processoId: processo.id,
    ...lerAcordo(corpo),
    criadoPor: conta.id,
    criadoEm: agora,
    atualizadoEm: agora,
  };
  iniciar(estado).acordos.push(acordo);
  return { acordo: formatar(estado, acordo, processo.titulo) };
}

/** The agreements whose lawsuit the caller may read; none for whoever may read no lawsuits. */
export function listar(estado: EstadoAdministrativo, conta: ContaOperacional): { acordos: Acordo[] } {
  const membro = exigirFinanceiro(estado, conta, 'visualizar');
  if (!permitido(membro, 'processos', 'visualizar')) return { acordos: [] };
  // The map serves twice: it gives the titles, and an agreement whose lawsuit isn't in it is left
  // out.
  const titulos = new Map(dados(estado, conta, 'processos').registros.map(({ id, titulo }) => [id, titulo]));
  const acordos = iniciar(estado).acordos.flatMap((acordo) => {
    const titulo = titulos.get(acordo.processoId);
    // Compared with `undefined` so that a lawsuit with an empty title would still be listed.
    return titulo === undefined ? [] : [formatar(estado, acordo, titulo)];
  });
  return { acordos };
}

/**
 * Entries come oldest first, revisions newest first. `filter` makes a new array, so `reverse`
 * leaves the stored order alone.
 */
export function detalhes(estado: EstadoAdministrativo, conta: ContaOperacional, id: string): DetalheAcordo {
  const { acordo } = abrir(estado, conta, exigirFinanceiro(estado, conta, 'visualizar'), id);
  const { lancamentos, revisoes } = iniciar(estado);
  return {
    acordo: acordo(),
    lancamentos: lancamentos
      .filter(({ acordoId }) => acordoId === id)
      .map(({ id: doLancamento, tipo, valor, descricao, em }) => ({
        id: doLancamento,
        tipo,
        valorCentavos: valor,
        descricao,
        em,
      })),
    revisoes: revisoes.filter(({ acordoId }) => acordoId === id).reverse(),
  };
}

export function revisar(
  estado: EstadoAdministrativo,
  conta: ContaOperacional,
  id: string,
  corpo: Corpo,
): { acordo: Acordo } {
  const membro = exigirFinanceiro(estado, conta, 'editar');
  // Checked before the agreement is looked up, so whoever isn't a manager gets 403 whatever the
  // id.
  if (!gerente(membro)) erro('Só o gerente revisa acordos', 403);
  const { guardado, acordo } = abrir(estado, conta, membro, id);
  // The reason is split off because it belongs to the revision; `termos` alone is merged into the
  // agreement below.
  const { justificativa, ...termos } = lerRevisao(corpo, guardado, acordo().totais);
  const em = agoraIso();
  // Must come before `Object.assign`, which overwrites the old terms. Going from 10_000 to 5_001
  // stores 10_000 as `valorAnterior` and 5_001 as `valorNovo`.
  iniciar(estado).revisoes.push({
    id: randomUUID(),
    acordoId: id,
    valorAnterior: guardado.valorAcordoCentavos,
    valorNovo: termos.valorAcordoCentavos,
    percentualAnteriorBp: guardado.percentualBp,
    percentualNovoBp: termos.percentualBp,
    justificativa,
    autorId: conta.id,
    em,
  });
  Object.assign(guardado, termos, { atualizadoEm: em });
  return { acordo: acordo() };
}

export function lancar(
  estado: EstadoAdministrativo,
  conta: ContaOperacional,
  id: string,
  corpo: Corpo,
): { acordo: Acordo; tipo: LancamentoAcordo['tipo'] } {
  const membro = exigirFinanceiro(estado, conta, 'editar');
  const { acordo } = abrir(estado, conta, membro, id);
  // The totals are those before this entry, and the role is passed along because the rules keep
  // some types for managers.
  const { tipo, valorCentavos, descricao } = lerLancamento(corpo, acordo().totais, gerente(membro));
  const lancamento = { id: randomUUID(), acordoId: id, tipo, valor: valorCentavos, descricao };
  iniciar(estado).lancamentos.push({ ...lancamento, autorId: conta.id, em: agoraIso() });
  return { acordo: acordo(), tipo };
}
