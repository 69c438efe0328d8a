/*
 * Registers accounts, opens and closes sessions and manages an office's team. Registration and
 * sign-in are open rows that go through the throttle; the others get the account that belongs to
 * the token. Changes to the team are made, saved and then audited, and the answer carries a few
 * chosen fields.
 */
import { agoraIso } from '../../../shared/datas.js';
import { rota, rotaAberta } from '../../local.js';
import { lerNovaConta, login, registrar, status } from '../contas.js';
import { adicionarColaborador, atualizarPermissoesEquipe, contaAIncluir, encerrarVinculo, equipe } from '../equipe.js';
import { membroAtivo } from '../membros.js';

export const rotasDeContas = [
  rotaAberta(
    'POST registrar',
    async ({ estado, limitar, salvar, auditar }, { corpo, endereco }) => {
      // Called only for its refusal: bad input ends here, before the throttle is asked.
      lerNovaConta(corpo);
      const usuario = await limitar(endereco, corpo.email).naVez(() => registrar(estado, corpo));
      salvar();
      auditar('usuario-operacional-criado', 'sistema', { usuario: usuario.id });
      return { usuario, ativado: false };
    },
    { status: 201 },
  ),
  rotaAberta('POST login', async ({ estado, sessoes, limitar, salvar }, { corpo, endereco }) => {
    const tentativa = limitar(endereco, corpo.email);
    const conta = await tentativa.naVez(() => login(estado, corpo));
    // Reached only when login didn't throw, so a refused password is never reported as a success.
    tentativa.acertou();
    // Looked up after the wait, because a failed save in the meantime may have replaced the parts
    // of the state.
    const membro = membroAtivo(estado, conta);
    // An account without an active membership signs in too; there is just no last access to note
    // and nothing to save.
    if (membro) {
      membro.vinculo.ultimoAcessoEm = agoraIso();
      salvar();
    }
    // The session is opened after the save, so a save that fails leaves no token behind.
    return { token: sessoes.abrir({ usuarioId: conta.id }), ...status(estado, conta) };
  }),
  rota('GET sessao', ({ estado }, conta) => status(estado, conta)),
  rota('POST sair', ({ sessoes }, _conta, { token }) => {
    sessoes.encerrar(token);
    return { saiu: true };
  }),
  rota('GET equipe', ({ estado }, conta) => equipe(estado, conta)),
  rota(
    'POST equipe/adicionar',
    ({ estado, salvar, auditar }, conta, { corpo }) => {
      const { id, nome, email, perfil, escritorioId } = adicionarColaborador(estado, conta, corpo);
      salvar();
      auditar('colaborador-cadastrado-por-gerente', conta.id, { vinculoId: id, escritorioId });
      return { vinculo: { id, nome, email, perfil } };
    },
    { status: 201 },
  ),
  rota('POST equipe/conta', ({ estado }, conta, { corpo }) => contaAIncluir(estado, conta, corpo.email)),
  rota('POST equipe/encerrar', ({ estado, salvar, auditar }, conta, { corpo }) => {
    const { id, escritorioId } = encerrarVinculo(estado, conta, corpo.vinculoId);
    salvar();
    auditar('vinculo-revogado', conta.id, { vinculoId: id, escritorioId });
    return { encerrado: true };
  }),
  rota('POST equipe/permissoes', ({ estado, salvar, auditar }, conta, { corpo }) => {
    const vinculo = atualizarPermissoesEquipe(estado, conta, corpo.vinculoId, corpo.permissoes);
    const { id, email, permissoes, escritorioId } = vinculo;
    salvar();
    auditar('permissoes-colaborador-alteradas', conta.id, { vinculoId: id, escritorioId });
    return { vinculo: { id, email, permissoes } };
  }),
];
