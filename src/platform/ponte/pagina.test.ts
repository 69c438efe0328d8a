/*
 * Runs the generated bridge script in a separate VM context and joins both ends of its channel to
 * the real answering side, so that requests and answers cross as text. What leaves through `ida`
 * is parsed and answered call by call; each finished message returns through `volta`, and its
 * length is noted on the way.
 */
import { createContext, runInContext } from 'node:vm';
import { expect, test } from 'vitest';
import { type Chamada, scriptDaPonte } from './pagina.js';
import { criarRespostas } from './respostas.js';

type Ponte = Record<string, (...argumentos: unknown[]) => Promise<unknown>>;

/** A page's bridge with the core's answers at its other end. */
function ligar(atender: (metodo: string) => unknown): { ponte: Ponte; tamanhos: number[] } {
  const tamanhos: number[] = [];
  const pagina = createContext({ atob, queueMicrotask, Response, DecompressionStream });
  const respostas = criarRespostas((mensagem) => {
    tamanhos.push(mensagem.length);
    pagina.volta(mensagem);
  });
  // Must stand before the script runs: the bridge takes this function while it installs itself,
  // and installs nothing without it. `volta` is looked up only on delivery.
  pagina.ida = (texto: string) => {
    for (const chamada of JSON.parse(texto) as Chamada[]) respostas.responder(chamada, atender(chamada[1]));
  };
  runInContext(
    scriptDaPonte(
      { nome: 'vestorin', metodos: { listar: 'itens:listar', contar: 'itens:contar' }, eventos: {} },
      'ida',
      'volta',
    ),
    pagina,
  );
  return { ponte: pagina.vestorin, tamanhos };
}

test('a long answer arrives whole, travels packed and only once, and no asker can change it for the others', async () => {
  const lista = Object.freeze(Array.from({ length: 20_000 }, (_, i) => `Ação nº ${i}\n“réu” 🙂`));
  const { ponte, tamanhos } = ligar((canal) => (canal === 'itens:listar' ? lista : undefined));
  const [primeira, segunda] = await Promise.all([ponte.listar?.(), ponte.listar?.(), ponte.contar?.()]);
  const terceira = await ponte.listar?.();
  for (const resposta of [primeira, segunda, terceira]) expect(JSON.stringify(resposta)).toBe(JSON.stringify(lista));
  expect(() => (terceira as string[]).sort()).toThrow('read only');
  expect(await ponte.contar?.()).toBeUndefined();
  expect(tamanhos[0]).toBeLessThan(JSON.stringify(lista).length / 3);
  // The third request finds its answer in place 1, so the whole message is `[["igual",4,1]]` and
  // an empty line.
  expect(tamanhos[1]).toBeLessThan(50);
});
