/*
 * Pins the sentence that sums up a pass over the lawsuits and one over the gazette.
 */
import { expect, test } from 'vitest';
import { contarPassadas } from './verificar-monitorados.js';

const passou = <P>(value: P) => ({ status: 'fulfilled', value }) as const;
const doBanco = (publicacoes: number) =>
  passou({ atualizados: 2, novidades: 0, publicacoes, falhas: 0, pendentesRestantes: 0 });
const doDjen = passou({ verificados: 1, referencias: 0, novos: 0, falhas: 0, pendentes: 0 });

// The gazette brings nothing in either case; its "sem publicações novas" must vanish once the
// lawsuits brought one.
test.each([
  [0, '2 processos conferidos · DJEN conferido · sem publicações novas'],
  [1, '2 processos conferidos · 1 publicação nova · DJEN conferido'],
])('%i new publications of followed lawsuits read "%s"', (publicacoes, frase) =>
  expect(contarPassadas(doBanco(publicacoes), doDjen)).toBe(frase),
);
