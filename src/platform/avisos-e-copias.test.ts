/*
 * Checks that one hidden page serves several copies and that a crash leads to a new one. The fake
 * connection counts attached pages and lets the test crash one by its id.
 */
import { expect, test } from 'vitest';
import { criarAvisosECopias } from './avisos-e-copias.js';
import type { Conexao } from './conexao.js';

/** A browser whose pages load at once and do what they are told, until one dies and answers nothing more. */
function criarNavegador() {
  // A page's index is its session id, and it keeps one listener per event.
  const paginas: Record<string, () => void>[] = [];
  const mortas = new Set<string>();
  const sessao = (id: string) => ({
    ouvir: (evento: string, ouvinte: () => void) => Object.assign(paginas[Number(id)]!, { [evento]: ouvinte }),
    async enviar(comando: string): Promise<object> {
      // Never settles, so a copy sent to the dead page would hang the test.
      if (mortas.has(id)) return new Promise(() => undefined);
      if (comando === 'Page.navigate') paginas[Number(id)]!['Page.loadEventFired']!();
      return {};
    },
  });
  const conexao = {
    sessao,
    esquecerSessao: () => undefined,
    // `push` answers the new length, so the first page gets the id "0".
    enviar: async (comando: string) =>
      comando === 'Target.attachToTarget' ? { sessionId: `${paginas.push({}) - 1}` } : {},
  };
  return {
    conexao: conexao as unknown as Conexao,
    abertas: () => paginas.length,
    matar(id: string) {
      mortas.add(id);
      paginas[Number(id)]!['Inspector.targetCrashed']!();
    },
  };
}

test('the page behind notices and copies is made anew when it has died', async () => {
  const { conexao, abertas, matar } = criarNavegador();
  const { copiar } = criarAvisosECopias(conexao);
  await copiar('um');
  await copiar('dois');
  expect(abertas()).toBe(1);
  matar('0');
  await copiar('três');
  expect(abertas()).toBe(2);
});
