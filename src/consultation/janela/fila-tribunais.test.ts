/*
 * Drives the queue with tasks that stay open until the test ends them, so the order of their
 * starts shows who got a free place. Waiting for `setImmediate` lets the queue's promise callbacks
 * run before the next check.
 */
import { setImmediate as respirar } from 'node:timers/promises';
import { expect, test } from 'vitest';
import { criar } from './fila-tribunais.js';

/** Notes what starts, and ends each task when the test says so. */
function comecar(max?: number) {
  const { executar, situacao } = criar({ max });
  const iniciadas: string[] = [];
  const terminar: Record<string, () => void> = {};
  const pedir = (tribunal: string, nome: string, cedeAVez?: boolean) => {
    const consulta = () => {
      iniciadas.push(nome);
      return new Promise<string>((cumprir) => {
        terminar[nome] = () => cumprir(nome);
      });
    };
    return executar(tribunal, consulta, cedeAVez);
  };
  return { executar, situacao, iniciadas, terminar, pedir };
}

test('a court has one window at a time, and a free place goes to the court that came first', async () => {
  const { iniciadas, terminar, pedir, situacao } = comecar(3);
  const primeira = pedir('TJSP', 'a1');
  for (const [tribunal, nome] of [
    ['tjsp', 'a2'],
    ['TRF3', 'b'],
    ['TJRJ', 'c'],
    ['TJCE', 'd'],
  ] as const)
    void pedir(tribunal, nome);
  expect(iniciadas).toEqual([]);
  await respirar();
  // a2 is left out because the queue lowers the case of the acronym: 'tjsp' and 'TJSP' are one
  // court, so the third place goes to c.
  expect(iniciadas).toEqual(['a1', 'b', 'c']);
  expect(situacao()).toEqual({ ativos: 3, aguardando: 2 });

  terminar.b?.();
  await respirar();
  expect(iniciadas).toEqual(['a1', 'b', 'c', 'd']);
  terminar.a1?.();
  expect(await primeira).toBe('a1');
  await respirar();
  expect(iniciadas.at(-1)).toBe('a2');
});

test('windows that nobody waits for let the lawyer’s pass, in their court and in others', async () => {
  const { iniciadas, terminar, pedir } = comecar(1);
  void pedir('TJMG', 'vigia 1', true);
  void pedir('TJMG', 'vigia 2', true);
  void pedir('TJSP', 'vigia 3', true);
  void pedir('TJMG', 'advogado');
  void pedir('TJMG', 'advogado 2');
  // A task that hasn't started has no entry in `terminar`, so a wrong order stalls the one place
  // and fails the check below.
  for (const nome of ['vigia 1', 'advogado', 'advogado 2', 'vigia 2', 'vigia 3']) {
    await respirar();
    terminar[nome]?.();
  }
  await respirar();
  expect(iniciadas).toEqual(['vigia 1', 'advogado', 'advogado 2', 'vigia 2', 'vigia 3']);
});

test('a failure is that of its own caller', async () => {
  const { executar } = criar({ max: 1 });
  // Thrown inside a promise callback, the error becomes a rejection; both calls share one court,
  // so the second shows that the place was freed.
  const falha = executar('', () => {
    throw new Error('sem página');
  });
  const seguinte = executar('', () => 'lida');
  await expect(falha).rejects.toThrow('sem página');
  expect(await seguinte).toBe('lida');
});
