import { esperar } from '../../shared/passadas.js';

/** Screens that are read without being asked for: one after another, with a pause that the courts hardly notice. */
export function criarFilaDaTela(pausaMs = 4000) {
  let livre: Promise<unknown> = Promise.resolve();
  return <R>(tarefa: () => Promise<R>): Promise<R> => {
    const vez = livre.then(tarefa);
    livre = vez.catch(() => undefined).then(() => esperar(pausaMs));
    return vez;
  };
}
