/*
 * Builds the office server: it loads the state from the folder, lets each subject prepare its
 * section, and joins state, sessions, limits, research, conversations and monitor into one `local`
 * object that the routes receive. A request is tied to an account by its token, looked up among
 * the office sessions or the console sessions depending on its path. Routes change the one state
 * object in memory and save it through `guardado`. Call `iniciar` to listen and `parar` to end.
 */
import { once } from 'node:events';
import type { AddressInfo } from 'node:net';
import { prepararEncerramento } from '../http/encerramento.js';
import { criarLimitador } from '../http/limitador.js';
import { criarLimiteDePesquisas } from '../http/limite-de-pesquisas.js';
import { criarQuadro } from '../http/quadro.js';
import { erro } from '../http/recusa.js';
import { emailValido, hashToken } from '../http/seguranca.js';
import { agoraIso } from '../shared/datas.js';
import { emailComparavel } from '../shared/texto.js';
import { iniciar as prepararComercial } from './administracao/comercial.js';
import { contaDaSessao } from './administracao/entrada.js';
import { criarRecuperacao } from './administracao/proprietario.js';
import { iniciar as prepararAcordos } from './escritorio/acordos.js';
import { iniciar as prepararContas } from './escritorio/contas.js';
import { eventos, init as prepararConversas } from './escritorio/conversas.js';
import { exigirMembro } from './escritorio/membros.js';
import { criar as criarMonitor } from './escritorio/monitor-006-local.js';
import type { ContaOperacional, EstadoAdministrativo } from './estado.js';
import { abrirEstado } from './estado-guardado.js';
import type { Local, PesquisaPublica } from './local.js';
import { ROTAS } from './rotas.js';
import { criarSessoes, formaDeToken } from './sessoes.js';

/** Each subject creates its section of the state and checks the shape of what it finds. */
const PREPAROS: readonly ((estado: EstadoAdministrativo) => void)[] = [
  prepararComercial,
  prepararContas,
  prepararAcordos,
  prepararConversas,
];

interface Opcoes {
  diretorio: string;
  /** Who may become the owner of the administration, with the token that was chosen for it. */
  ownerEmail: string;
  /**
   * At least 24 characters. Only its hash is passed on to the routes.
   */
  bootstrapToken: string;
  /** 0 lets the system choose. */
  porta?: number;
  /**
   * Also brings the settings for the monitor, in its `monitor` field.
   */
  pesquisa: PesquisaPublica;
}

/**
 * Runs while the state is being opened. The two lists are checked first because the loop below and
 * the sections rely on them; a wrong shape throws, and then no service is created.
 */
function preparar(estado: EstadoAdministrativo): void {
  if (!Array.isArray(estado.accounts) || !Array.isArray(estado.invitations)) {
    throw new Error('Base administrativa inválida');
  }
  // The earliest versions kept none, and without one no session holds.
  for (const conta of estado.accounts) conta.versaoPermissoes ??= 1;
  for (const secao of PREPAROS) secao(estado);
}

/**
 * The prefix decides which kind of session a token has to belong to.
 */
const doEscritorio = (caminho: string): boolean => caminho.startsWith('/v1/operacional/');

/**
 * The office server of a single computer: the API of the central server and the administration console over one file.
 * Nothing listens before `iniciar`, and nothing is written before the first change.
 */
export function criarServico({ diretorio, ownerEmail, bootstrapToken, porta = 0, pesquisa }: Opcoes) {
  if (!diretorio || !emailValido(ownerEmail) || typeof bootstrapToken !== 'string' || bootstrapToken.length < 24) {
    throw new Error('Configuração de segurança incompleta: diretório, proprietário e token único de bootstrap');
  }
  const guardado = abrirEstado(diretorio, preparar);
  const { estado, salvar } = guardado;
  const sessoes: Local['sessoes'] = criarSessoes();

  const base = {
    estado,
    limitar: criarLimitador(),
    salvar,
    // The e-mail is noted as it is at the time of the event. An actor who is not among the
    // accounts gets null, and `sistema` gets a name of its own.
    auditar(acao: string, ator: string, detalhe: object = {}): void {
      const autor = estado.accounts.find(({ id }) => id === ator);
      const autorEmail = ator === 'sistema' ? 'Sistema' : (autor?.email ?? null);
      guardado.anotar({ em: agoraIso(), acao, ator, autorEmail, detalhe });
    },
    auditoria: guardado.ultimasNotas,
  };
  // Finds the office account behind a token or refuses with 401. The form is checked first, so
  // that text which cannot be a token is neither hashed nor looked up.
  function conta(token: string): ContaOperacional {
    const sessao = formaDeToken(token) ? sessoes.de(token) : undefined;
    if (!sessao) erro('Entre de novo para continuar', 401);
    // The session holds only the account's id; reading the account from the state each time makes
    // changes to it count at once, and a deleted one is refused.
    const dona = estado.operacional.usuarios.find(({ id }) => id === sessao.usuarioId);
    return dona ?? erro('Conta não encontrada', 401);
  }
  const local: Local = {
    ...base,
    sessoes,
    sessoesDoConsole: criarSessoes(),
    primeiroAcesso: { email: emailComparavel(ownerEmail), token: hashToken(bootstrapToken) },
    pesquisa,
    limitarPesquisa: criarLimiteDePesquisas(),
    conta,
    conversas: eventos({ estado, conta }),
    monitor: criarMonitor({ state: estado, salvar, ...pesquisa.monitor }),
  };

  // The two kinds of session are kept apart: a console token does not open an office path, nor the
  // other way round.
  const quemPede = ({ caminho, token }: { caminho: string; token: string }) =>
    doEscritorio(caminho) ? conta(token) : contaDaSessao(local, token);

  const server = criarQuadro({
    nome: 'Admin API:',
    rotas: ROTAS,
    contexto: local,
    // Entries are remembered under the person's id, so two people may use the same key without
    // meeting each other's answers.
    umaVez(_local, escrita, fazer) {
      const { id } = quemPede(escrita);
      // Handed over as a function, so that membership is checked when the entry is handled. A
      // repeated request from somebody who has left the office is thus refused instead of answered
      // from memory. Paths of the administration skip this check.
      const exigirLugar = () => doEscritorio(escrita.caminho) && exigirMembro(estado, conta(escrita.token));
      return guardado.fazerUmaVez(id, escrita, exigirLugar, fazer);
    },
    // Needs the token alone, so somebody without a place in an office can be turned away before a
    // large body is taken in.
    antesDeCorpoGrande: ({ conta }, token) => exigirMembro(estado, conta(token)),
    semRota(_local, caminho, { token }) {
      // Throws 401 for a stranger, so only somebody with a session learns that a route does not
      // exist.
      quemPede({ caminho, token });
      erro(
        doEscritorio(caminho)
          ? 'O servidor do escritório é mais antigo que este Vestorin. Peça a quem cuida dele que o atualize'
          : 'Rota indisponível',
        404,
      );
    },
  });

  const encerrar = prepararEncerramento(server);

  return {
    server,
    /** What the routes work with. */
    local,
    // The live state, not a copy: a change made to it is seen by the routes.
    getBase: () => estado,
    recuperarSenhaProprietarioLocal: criarRecuperacao(local),
    async iniciar(): Promise<AddressInfo> {
      // Listens on the loopback address, so only programs on the same computer can connect.
      server.listen(porta, '127.0.0.1');
      // `once` rejects if the server reports an error first, such as a port already taken; the
      // monitor is then not started.
      await once(server, 'listening');
      local.monitor.iniciar();
      return server.address() as AddressInfo;
    },
    // Conversations and monitor are stopped before the server is closed.
    async parar(): Promise<void> {
      local.conversas.parar();
      local.monitor.parar();
      await encerrar();
    },
  };
}

export type Servico = ReturnType<typeof criarServico>;
