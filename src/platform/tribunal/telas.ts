import type { AbrirTela } from '../../shared/consultation/tela-tribunal.js';
import type { NavegadorLigado } from '../navegador.js';
import { criarJanelas } from './janelas-tribunal.js';

/** How long the browser stays when no consultation needs it. */
const OCIOSO = 60_000;
const ESPERA_PELA_JANELA = 60_000;

interface Telas {
  abrir: AbrirTela;
  encerrar(): Promise<void>;
}

/** Courts' pages, all in one browser that starts with the first and ends some time after the last. */
export function criarTelas(iniciar: () => NavegadorLigado): Telas {
  let atual: { navegador: NavegadorLigado; abrir: AbrirTela } | undefined;
  let descanso: NodeJS.Timeout | undefined;

  async function encerrar(): Promise<void> {
    clearTimeout(descanso);
    const anterior = atual;
    atual = undefined;
    await anterior?.navegador.encerrar();
  }

  function ligar(): AbrirTela {
    const navegador = iniciar();
    const janelas = criarJanelas(navegador.conexao, () => {
      // One that hung loses its windows late, when the next browser is at work.
      if (atual !== novo) return;
      descanso = setTimeout(() => janelas.abertas() || encerrar(), OCIOSO).unref();
    });
    const novo = { navegador, abrir: janelas.abrir };
    atual = novo;
    navegador.conexao.aoEncerrar(() => {
      if (atual === novo) void encerrar();
    });
    return novo.abrir;
  }

  return {
    async abrir(eventos, titulo) {
      clearTimeout(descanso);
      const abrir = atual?.abrir ?? ligar();
      const prazo = setTimeout(encerrar, ESPERA_PELA_JANELA);
      try {
        return await abrir(eventos, titulo);
      } catch (causa) {
        throw new Error('Não foi possível abrir o navegador para consultar o tribunal.', { cause: causa });
      } finally {
        clearTimeout(prazo);
      }
    },
    encerrar,
  };
}
