/*
 * Binds each route name to an account or team function, handing it the database and whatever it
 * needs of the session token and body. Most handlers only unpack and delegate; registering and
 * logging in also pass through a limiter keyed by address and e-mail.
 */
import { rota } from '../central.js';
import { alternar, escritoriosDoUsuario, lerNovaConta, login, registrar, sair, status } from './contas.js';
import { adicionarColaborador, contaAIncluir, encerrarVinculo, equipe, salvarPermissoesEquipe } from './equipe.js';

export const rotasDeContas = [
  rota(
    'POST registrar',
    async ({ db, limitar }, { corpo, endereco }) => {
      // Runs before limitar is called, so a body it throws on never reaches the limiter. Its
      // result is dropped, as registrar gets the body itself.
      lerNovaConta(corpo);
      const usuario = await limitar(endereco, corpo.email).naVez(() => registrar(db, corpo));
      return { usuario, ativado: false };
    },
    { status: 201 },
  ),
  rota('POST login', async ({ db, limitar }, { corpo, endereco }) => {
    const tentativa = limitar(endereco, corpo.email);
    const { token } = await tentativa.naVez(() => login(db, corpo));
    // Reached only when login has resolved; a refused login throws out of naVez and skips it.
    tentativa.acertou();
    return { token, ...status(db, token) };
  }),
  rota('GET sessao', ({ db }, { token }) => status(db, token)),
  rota('POST sair', ({ db }, { token }) => sair(db, token)),
  rota('GET escritorios', ({ db }, { token }) => escritoriosDoUsuario(db, token)),
  rota('POST alternar', ({ db }, { token, corpo }) => alternar(db, token, corpo.escritorioId)),
  rota('GET equipe', ({ db }, { token }) => equipe(db, token)),
  rota('POST equipe/adicionar', ({ db }, { token, corpo }) => adicionarColaborador(db, token, corpo), { status: 201 }),
  rota('POST equipe/conta', ({ db }, { token, corpo }) => contaAIncluir(db, token, corpo.email)),
  rota('POST equipe/encerrar', ({ db }, { token, corpo }) => encerrarVinculo(db, token, corpo.vinculoId)),
  rota('POST equipe/permissoes', ({ db }, { token, corpo }) =>
    salvarPermissoesEquipe(db, token, corpo.vinculoId, corpo.permissoes),
  ),
];
