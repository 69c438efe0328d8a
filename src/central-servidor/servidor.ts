/*
 * Puts the office server together: it opens the database, builds the monitor, the searches and the
 * shared context around it, and hands them with all routes to the HTTP frame. The caller gets back
 * an object that starts the server, changes its certificate and stops it. Everything works on the
 * one `db` opened here, so it is closed last but for the reservation.
 */
import type { Server } from 'node:http';
import type { Server as HttpsServer } from 'node:https';
import type { SecureContextOptions } from 'node:tls';
import { prepararEncerramento } from '../http/encerramento.js';
import { criarLimitador } from '../http/limitador.js';
import { criarQuadro } from '../http/quadro.js';
import { erro } from '../http/recusa.js';
import { rotasDaAtividade } from './atividade/rotas.js';
import { abrirBanco, fecharBanco, reservar } from './banco.js';
import { rotasDaBiblioteca } from './biblioteca/rotas.js';
import { rotasDaCaptacao } from './captacao/rotas.js';
import type { Central, Servicos } from './central.js';
import { criarPesquisas } from './consultas/pesquisas.js';
import { rotasDeConsultas } from './consultas/rotas.js';
import { limparSessoes } from './contas/contas.js';
import { rotasDeContas } from './contas/rotas.js';
import { exigirVinculo, sessao } from './contas/sessoes.js';
import { eventos } from './conversas/conversas.js';
import { rotasDeConversas } from './conversas/rotas.js';
import { esquecerAntigas, fazerUmaVez } from './escritas-feitas.js';
import { rotasDoFinanceiro } from './financeiro/rotas.js';
import { rotasDeItens } from './itens/rotas.js';
import { criar as criarMonitor } from './monitor/monitoramento-006.js';
import { rotasDoMonitor } from './monitor/rotas.js';
import { rotasDeProcessos } from './processos/rotas.js';
import { rotasDeRegistros } from './registros/rotas.js';
import { SEM_SERVICOS } from './sem-servicos.js';

/** All routes of the office API; each subject brings its own. */
export const ROTAS = [
  ...rotasDeContas,
  ...rotasDeRegistros,
  ...rotasDeItens,
  ...rotasDeConversas,
  ...rotasDeProcessos,
  ...rotasDaCaptacao,
  ...rotasDaBiblioteca,
  ...rotasDoFinanceiro,
  ...rotasDeConsultas,
  ...rotasDoMonitor,
  ...rotasDaAtividade,
];

interface Opcoes {
  /** The database's absolute path. */
  arquivo: string;
  /** What is missing answers that it isn't there. */
  servicos?: Partial<Servicos>;
  /** Certificate and key, for an address that others reach. */
  tls?: SecureContextOptions;
  atrasDeProxy?: boolean;
}

const HORA_MS = 60 * 60_000;

/** The office server: one process that owns one database. Nothing listens before `iniciar`. */
export function criarServidorCentral({ arquivo, tls, atrasDeProxy, ...opcoes }: Opcoes) {
  // The merge is one level deep: a `monitor` that is given replaces the whole default one, not
  // single functions of it.
  const servicos = { ...SEM_SERVICOS, ...opcoes.servicos };
  const db = abrirBanco(arquivo);
  const liberar = reservar(db);
  const monitor = criarMonitor({ db, ...servicos.monitor });
  const pesquisas = criarPesquisas({ db, ...servicos.pesquisa });
  const central: Central = { db, limitar: criarLimitador(), conversas: eventos({ db }), servicos, monitor, pesquisas };
  const servidor: Server = criarQuadro({
    nome: 'Servidor do escritório:',
    rotas: ROTAS,
    contexto: central,
    tls,
    atrasDeProxy,
    umaVez: (_central, escrita, fazer) => fazerUmaVez(db, escrita, fazer),
    // Whoever has no membership is refused before a large body is read.
    antesDeCorpoGrande: (_central, token) => exigirVinculo(db, token),
    semRota(_central, _caminho, { token }) {
      // Comes first so that a caller without a session gets that refusal and not the advice to
      // update.
      sessao(db, token);
      erro('O servidor do escritório é mais antigo que este Vestorin. Peça a quem cuida dele que o atualize', 404);
    },
  });
  const encerrar = prepararEncerramento(servidor);
  const limpar = () => {
    limparSessoes(db);
    esquecerAntigas(db);
  };
  // The timer first fires after an hour, so old sessions and writes are also cleared at the start.
  // `unref` keeps the timer from holding the process open.
  limpar();
  const faxina = setInterval(limpar, HORA_MS).unref();

  return {
    db,
    monitor,
    // Port 0 lets the system pick a free one, and the promise gives the port really in use.
    iniciar: ({ porta = 0, endereco = '127.0.0.1' } = {}): Promise<number> =>
      new Promise((cumprir, recusar) => {
        // A port that is taken rejects the promise. Once listening, the handler goes, and the
        // monitor starts only then.
        servidor.once('error', recusar);
        servidor.listen(porta, endereco, () => {
          servidor.off('error', recusar);
          monitor.iniciar();
          const onde = servidor.address();
          cumprir(typeof onde === 'object' && onde ? onde.port : porta);
        });
      }),
    /** Connections from now on get the new one. */
    trocarCertificado(novo: SecureContextOptions): void {
      // Plain HTTP servers lack this method, and for them the call does nothing.
      if ('setSecureContext' in servidor) (servidor as HttpsServer).setSecureContext(novo);
    },
    // The order matters: first what works by itself stops, then the requests end, and only then
    // may the database close under them.
    async parar(): Promise<void> {
      clearInterval(faxina);
      central.conversas.parar();
      monitor.parar();
      await encerrar();
      fecharBanco(db);
      liberar();
    },
  };
}
