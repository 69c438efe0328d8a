import type { Server } from 'node:http';
import { criarLimitador } from '../admin-servidor/http/limitador.js';
import { criarQuadro } from '../admin-servidor/http/quadro.js';
import { erro } from '../contracts/recusa.js';
import { abrirBanco } from './banco.js';
import type { Central } from './central.js';
import { rotasDeContas } from './rotas/contas.js';
import { rotasDeItens } from './rotas/itens.js';
import { rotasDeRegistros } from './rotas/registros.js';
import { sessao } from './sessoes.js';

/** All routes of the office API; each subject brings its own. */
const ROTAS = [...rotasDeContas, ...rotasDeRegistros, ...rotasDeItens];

interface Opcoes {
  /** The database's absolute path. */
  arquivo: string;
}

/** The office server: one process that owns one database. Nothing listens before `iniciar`. */
export function criarServidorCentral({ arquivo }: Opcoes) {
  const db = abrirBanco(arquivo);
  const central: Central = { db, limitar: criarLimitador() };
  const servidor: Server = criarQuadro({
    nome: 'Servidor do escritório:',
    rotas: ROTAS,
    contexto: central,
    semRota(_central, _caminho, { token }) {
      sessao(db, token);
      erro('Recurso operacional indisponível', 404);
    },
  });

  return {
    db,
    iniciar: ({ porta = 0, endereco = '127.0.0.1' } = {}): Promise<number> =>
      new Promise((cumprir, recusar) => {
        servidor.once('error', recusar);
        servidor.listen(porta, endereco, () => {
          servidor.off('error', recusar);
          const onde = servidor.address();
          cumprir(typeof onde === 'object' && onde ? onde.port : porta);
        });
      }),
    async parar(): Promise<void> {
      const fechado = new Promise((cumprir) => servidor.close(cumprir));
      servidor.closeAllConnections();
      await fechado;
      db.close();
    },
  };
}
