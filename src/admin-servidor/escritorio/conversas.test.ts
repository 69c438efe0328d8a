/*
 * Checks the chat in two ways: by direct calls on a state, for limits, order and paging, and over
 * HTTP, for the life of the event streams.
 */
import { expect, test, vi } from 'vitest';
import { criarPedidor } from '../../../testing/pedir.js';
import { escritorioLocal, novaPessoaLocal } from '../../../testing/servico-local.js';
import { criar, enviar, historico, init, listar } from './conversas.js';

test('what was written in last comes first, and pages lead back to the first message', () => {
  const { local, estado, escritorioId, ana, beto, helena } = escritorioLocal();
  const conta = local.conta(ana.token);
  const outros = Array.from({ length: 50 }, (_, n) => novaPessoaLocal(local, escritorioId, `Colega ${n}`).id);
  const grupo = (participantes: string[]) => criar(estado, conta, { tipo: 'grupo', titulo: 'Todos', participantes });
  // The fifty colleagues are one more than a list may hold. Without the first there are 49, which
  // with the creator makes 50 participants.
  expect(() => grupo(outros)).toThrow('Participantes inválidos');
  expect(grupo(outros.slice(1)).participantes).toHaveLength(50);

  const [comBeto, comHelena] = [beto, helena].map(({ id }) =>
    criar(estado, conta, { tipo: 'individual', participantes: [id] }),
  );
  // These are the first messages in the state, so text and sequence number agree, and 51 below can
  // serve as both. The one to Beto gets 151 and puts his conversation on top; the group without
  // messages comes last.
  for (let n = 1; n <= 150; n++) enviar(estado, conta, comHelena!.conversaId, { texto: String(n) });
  enviar(estado, conta, comBeto!.conversaId, { texto: 'Oi' });
  expect(listar(estado, conta).map(({ titulo }) => titulo)).toEqual(['Beto Reis', 'Helena Prado', 'Todos']);
  const pagina = (antes?: number) => {
    const { mensagens, maisAntigas } = historico(estado, conta, comHelena!.conversaId, antes);
    return [mensagens[0]?.texto, mensagens.at(-1)?.texto, maisAntigas];
  };
  expect([pagina(), pagina(51), pagina(1)]).toEqual([
    ['51', '150', true],
    ['1', '50', false],
    [undefined, undefined, false],
  ]);

  (estado.chat003 as { mensagens: unknown }).mensagens = {};
  expect(() => init(estado)).toThrow('Base local de chat inválida');
});

test('a stream ends with its session', async () => {
  // Only intervals are faked, so requests and other timers run in real time.
  vi.useFakeTimers({ toFake: ['setInterval', 'clearInterval'] });
  const { servico, local, ana, beto } = escritorioLocal();
  const { port } = await servico.iniciar();
  const ouvir = ({ token }: { token: string }) =>
    fetch(`http://127.0.0.1:${port}/v1/operacional/chat/eventos`, { headers: { authorization: `Bearer ${token}` } });
  const [deAna, deBeto] = await Promise.all([ouvir(ana), ouvir(beto)]);
  await criarPedidor(port)('POST chat/conversas', { tipo: 'individual', participantes: [beto.id] }, ana);
  // The session ends before the clock moves, so the next interval finds it closed.
  local.sessoes.encerrar(ana.token);
  vi.advanceTimersByTime(18_000);
  // `text()` resolves only once the stream has ended, so Ana's must have been closed while the
  // service was still running. Beto's stays open until the service stops.
  expect(await deAna.text()).toMatch(/^retry: 1200\n: conectado\n\ndata: \{"tipo":"conversa".+\}\n\n$/);
  await servico.parar();
  expect(await deBeto.text()).toContain(': pulso');
  vi.useRealTimers();
});
