/*
 * Builds the table of routes of the administration under /v1/. A row made with rotaAberta gets the
 * request as it comes, while one made with rota first turns the token into an active account
 * through contaDaSessao and hands that to its handler. The office rows that change something check
 * the permission, alter the state in memory, save it and then write the audit entry, in that
 * order. Rows for accounts and invitations leave all of this to the function they call.
 */
import { criarRota, type Rota } from '../../http/rotas.js';
import type { ContaDoConsole } from '../estado.js';
import type { Local } from '../local.js';
import { alterarPermissoes, eventos, listar, revogar } from './administradores.js';
import { salvarEscritorio } from './comercial.js';
import { contaPublica, exigirPermissao } from './contas-do-console.js';
import { aceitarConvite, ativarConvite, convidar, revogarConvite } from './convites.js';
import { alterarSenha, contaDaSessao, entrar } from './entrada.js';
import { desativarGestor, gestores, incluirGestor } from './gestores.js';
import { ativarProprietario, prepararProprietario } from './proprietario.js';

const rotaAberta = criarRota<Local>('/v1/');

/**
 * A row is its method, a space and the path after /v1/, as in 'POST login'; the compiler refuses
 * any method but these two.
 */
type Linha = `${'GET' | 'POST'} ${string}`;
/**
 * Takes the request type out of the handler that rotaAberta expects for this very row, so that
 * handlers behind rota see the same typed path parameters in em as open ones do.
 */
type PedidoDe<L extends Linha> = Parameters<Parameters<typeof rotaAberta<L>>[1]>[1];

/** A row behind the sign-in of the administration, which has nothing to do with that of an office. */
const rota = <const L extends Linha>(
  linha: L,
  atender: (local: Local, quem: ContaDoConsole, pedido: PedidoDe<L>) => unknown,
  opcoes?: { status?: number; secreta?: boolean },
): Rota<Local> =>
  rotaAberta(linha, (local, pedido) => atender(local, contaDaSessao(local, pedido.token), pedido), opcoes);

/**
 * The first five rows must stay open, because whoever calls them has no session yet: they rest on
 * the bootstrap token, an invitation or the password instead. A new row that needs an account
 * belongs to rota.
 */
export const rotasDaAdministracao = [
  rotaAberta('POST bootstrap', (local, { corpo }) => prepararProprietario(local, corpo), { status: 201 }),
  rotaAberta('POST bootstrap/ativar', (local, { corpo }) => ativarProprietario(local, corpo)),
  rotaAberta('POST convites/aceitar', (local, { corpo }) => aceitarConvite(local, corpo), { status: 201 }),
  rotaAberta('POST convites/ativar', (local, { corpo }) => ativarConvite(local, corpo)),
  rotaAberta('POST login', (local, { corpo, endereco }) => entrar(local, corpo, endereco)),

  rota('GET session', (_local, quem) => ({ conta: contaPublica(quem) })),
  rota('POST logout', ({ sessoesDoConsole }, _quem, { token }) => {
    // Ends just the session that sent the request; others of the same account go on.
    sessoesDoConsole.encerrar(token);
    return { saiu: true };
  }),
  rota('POST account/password', (local, quem, { corpo }) => alterarSenha(local, quem, corpo)),
  rota('GET accounts', listar),
  rota('POST convites', (local, quem, { corpo }) => convidar(local, quem, corpo), { status: 201, secreta: true }),
  rota('POST convites/{id}/revogar', (local, quem, { em }) => revogarConvite(local, quem, em.id)),
  rota('POST accounts/{id}/permissoes', (local, quem, { em, corpo }) =>
    alterarPermissoes(local, quem, em.id, corpo.permissoes),
  ),
  rota('POST accounts/{id}/revogar', (local, quem, { em }) => revogar(local, quem, em.id)),
  rota('GET auditoria', eventos),

  rota('GET escritorios', ({ estado }, quem) => {
    exigirPermissao(quem, 'escritorios.ler', 'escritorios.gerenciar');
    return { escritorios: estado.comercial.escritorios };
  }),
  rota(
    'POST escritorios',
    ({ estado, salvar, auditar }, quem, { corpo }) => {
      exigirPermissao(quem, 'escritorios.gerenciar');
      // Without an id this creates an office; the row below passes em.id to change an existing
      // one.
      const escritorio = salvarEscritorio(estado, corpo);
      salvar();
      auditar('escritorio-criado', quem.id, { id: escritorio.id });
      return { escritorio };
    },
    { status: 201 },
  ),
  rota('POST escritorios/{id}', ({ estado, salvar, auditar }, quem, { em, corpo }) => {
    exigirPermissao(quem, 'escritorios.gerenciar');
    const escritorio = salvarEscritorio(estado, corpo, em.id);
    salvar();
    // Taken from the saved office rather than from the body, so the entry shows the status that
    // holds after the change.
    auditar('escritorio-alterado', quem.id, { id: em.id, status: escritorio.status });
    return { escritorio };
  }),

  rota('GET escritorios/{id}/gestores', ({ estado }, quem, { em }) => {
    // Stricter than the list of offices: escritorios.ler is not named here.
    exigirPermissao(quem, 'escritorios.gerenciar');
    return { gestores: gestores(estado, em.id) };
  }),
  rota(
    'POST escritorios/{id}/gestores',
    ({ estado, salvar, auditar }, quem, { em, corpo }) => {
      exigirPermissao(quem, 'escritorios.gerenciar');
      const gestor = incluirGestor(estado, em.id, corpo);
      // incluirGestor has only changed the state in memory. If saving throws, no audit entry
      // claims a manager who was not stored.
      salvar();
      auditar('gestor-incluido', quem.id, { vinculoId: gestor.id, escritorioId: em.id });
      return { gestor };
    },
    { status: 201 },
  ),
  rota('POST escritorios/{id}/gestores/{vinculo}/desativar', ({ estado, salvar, auditar }, quem, { em }) => {
    exigirPermissao(quem, 'escritorios.gerenciar');
    // The path names both the office and the vinculo, and desativarGestor refuses a pair that does
    // not belong together.
    const gestor = desativarGestor(estado, em.id, em.vinculo);
    salvar();
    auditar('gestor-desativado', quem.id, { vinculoId: gestor.id, escritorioId: em.id });
    return { gestor };
  }),
];
