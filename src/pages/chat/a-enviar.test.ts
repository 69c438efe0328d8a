import { expect, test, vi } from 'vitest';
import { aEnviar, enviar, enviarTudo } from './a-enviar.js';

test('a message that left too early goes again once the connection is back, before those behind it', async () => {
  vi.stubGlobal('sessionStorage', { getItem: () => null, setItem: () => undefined });
  const chegaram: string[] = [];
  let falhar = (_erro: Error) => {};
  const operacionalChatEnviar = vi
    .fn((_conversa: string, { texto }: { texto: string }) => Promise.resolve(chegaram.push(texto)))
    .mockImplementationOnce(() => new Promise((_cumprir, recusar) => (falhar = recusar)));
  vi.stubGlobal('vestorin', { operacionalChatEnviar });
  enviar('c1', 'primeira');
  enviar('c1', 'segunda');
  await vi.waitFor(() => expect(operacionalChatEnviar).toHaveBeenCalled());
  enviarTudo();
  falhar(new Error('Sem contato'));
  await vi.waitFor(() => expect(aEnviar('c1')).toEqual([]));
  expect(chegaram).toEqual(['primeira', 'segunda']);
});
