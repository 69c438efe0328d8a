import { type ChildProcess, spawn } from 'node:child_process';
import { once } from 'node:events';

/** A screen of the test's own; with `janelas`, windows on it can be minimised and brought forward as on a desktop. */
export async function ligarMonitor({ janelas = false } = {}) {
  // Else it begins anew when its last window closes, and throws out whoever opens one meanwhile.
  const monitor = spawn('Xvfb', ['-noreset', '-displayfd', '3', '-screen', '0', '1600x1000x24'], {
    stdio: ['ignore', 'ignore', 'ignore', 'pipe'],
  });
  const [numero] = await once(monitor.stdio[3] as NodeJS.ReadableStream, 'data');
  const DISPLAY = `:${String(numero).trim()}`;
  const programas: ChildProcess[] = [monitor];
  if (janelas) programas.push(spawn('openbox', { env: { ...process.env, DISPLAY }, stdio: 'ignore' }));
  return { DISPLAY, desligar: () => programas.forEach((programa) => void programa.kill()) };
}
