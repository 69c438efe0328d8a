/*
 * Exercises the chat functions directly against an office's database, without HTTP. Each test
 * builds its own office, begins a conversation with criar and then follows it through enviar,
 * historico, listar and marcarLido under the tokens of several members. Together the tests pin
 * down who sees a conversation, how read marks and pages count, and which bodies are refused.
 */
import { randomUUID } from 'node:crypto';
import { expect, test } from 'vitest';
import { escritorioNoServidor, novaPessoa } from '../../../testing/escritorio-no-servidor.js';
import { criar, enviar, historico, listar, listarEquipe, marcarLido } from './conversas.js';

test('two members share one conversation, and its read marks tell what is new', () => {
  const { db, helena, ana, beto, carla } = escritorioNoServidor();
  // Whoever asks is left out, and the rest come sorted by name.
  expect(listarEquipe(db, ana.token).map(({ nome }) => nome)).toEqual(['Beto Reis', 'Helena Prado']);
  const { conversaId, reutilizada } = criar(db, ana.token, { tipo: 'individual', participantes: [helena.id] });
  expect(reutilizada).toBe(false);
  // The list may hold whoever asks.
  const deNovo = { tipo: 'individual', participantes: [ana.id, helena.id] };
  // Helena's own id is filtered out, which leaves Ana alone, so the pair is found again although
  // the other one began it.
  expect(criar(db, helena.token, deNovo)).toMatchObject({ conversaId, reutilizada: true });

  // Only the ends are trimmed; the tab and the line break inside the text stay.
  const { mensagem } = enviar(db, ana.token, conversaId, { texto: '  Prazo\tamanhã\n10h  ' });
  expect(mensagem.texto).toBe('Prazo\tamanhã\n10h');
  enviar(db, helena.token, conversaId, { texto: 'Ciente' });
  // Two messages exist but one counts as unread, because Helena's own never does. The title is the
  // other member's name.
  expect(listar(db, helena.token)).toMatchObject([
    { titulo: 'Ana Lemos', naoLidas: 1, ultimaMensagem: { texto: 'Ciente', autorId: helena.id } },
  ]);
  // 99 is cut down to the last message, the second one, hence seq + 1. The 0 that follows must not
  // pull the mark back.
  expect(marcarLido(db, helena.token, conversaId, 99).ultimaLidaSeq).toBe(mensagem.seq + 1);
  expect(marcarLido(db, helena.token, conversaId, 0).ultimaLidaSeq).toBe(mensagem.seq + 1);
  expect(listar(db, helena.token)[0]?.naoLidas).toBe(0);
  // Ana has marked nothing, so Helena's answer is still new to her.
  expect(listar(db, ana.token)).toMatchObject([{ titulo: 'Helena Prado', naoLidas: 1 }]);

  // Beto is a colleague outside the conversation and Carla is no colleague of Ana's; both get the
  // same answer.
  for (const { token } of [beto, carla]) {
    expect(listar(db, token)).toEqual([]);
    expect(() => historico(db, token, conversaId)).toThrow('Esta conversa não é sua');
    expect(() => enviar(db, token, conversaId, { texto: 'Oi' })).toThrow('Esta conversa não é sua');
  }
});

test('a message that is sent again with its key is stored once', () => {
  const { db, helena, ana } = escritorioNoServidor();
  const { conversaId } = criar(db, ana.token, { tipo: 'individual', participantes: [helena.id] });
  const chaveCliente = randomUUID();
  const primeira = enviar(db, ana.token, conversaId, { texto: 'Segue a minuta', chaveCliente });
  // The new text is ignored: the whole first answer comes back, with its seq and its original
  // words.
  expect(enviar(db, ana.token, conversaId, { texto: 'outra coisa', chaveCliente })).toEqual(primeira);
  // The key belongs to its author; a message without one is always a new one.
  enviar(db, helena.token, conversaId, { texto: 'Recebida', chaveCliente });
  // Neither send has a key, so equal texts make two messages.
  for (const texto of ['Ok', 'Ok']) enviar(db, helena.token, conversaId, { texto });
  expect(historico(db, ana.token, conversaId).mensagens.map(({ texto }) => texto)).toEqual([
    'Segue a minuta',
    'Recebida',
    'Ok',
    'Ok',
  ]);
});

test('pages lead back to the first message', () => {
  const { db, helena, ana } = escritorioNoServidor();
  const { conversaId } = criar(db, ana.token, { tipo: 'individual', participantes: [helena.id] });
  expect(historico(db, ana.token, conversaId)).toMatchObject({ mensagens: [], maisAntigas: false });
  for (let n = 1; n <= 150; n++) enviar(db, ana.token, conversaId, { texto: String(n) });
  // Reduces a page to its first text, its last text and whether older messages exist.
  const pagina = (trecho?: Parameters<typeof historico>[3]) => {
    const { mensagens, maisAntigas } = historico(db, helena.token, conversaId, trecho);
    return [mensagens[0]?.texto, mensagens.at(-1)?.texto, maisAntigas];
  };
  const [primeira] = historico(db, helena.token, conversaId).mensagens;
  // Of 150 messages the default page holds the last 100, from 51 to 150.
  expect(pagina()).toEqual(['51', '150', true]);
  // Only 50 messages precede number 51, so the page is short and nothing older is left.
  expect(pagina({ antes: primeira!.seq })).toEqual(['1', '50', false]);
  // Twenty messages after number 51 are 52 to 71; older ones exist, so the flag is true.
  expect(pagina({ depois: primeira!.seq, limite: 20 })).toEqual(['52', '71', true]);
});

test('what can’t be is refused, and nothing of it stays', () => {
  const { db, escritorioId, helena, ana, beto, carla } = escritorioNoServidor();
  const outros = Array.from({ length: 48 }, (_, n) => novaPessoa(db, escritorioId, `Colega ${n}`).id);
  // 48 new colleagues with Helena and Beto make 50. That passes the first limit of 50 ids, but
  // without Ana among them it is one more than the 49 others a group may have.
  const todos = [helena.id, beto.id, ...outros];
  const { conversaId } = criar(db, ana.token, { tipo: 'grupo', titulo: 'Sol', participantes: [helena.id, beto.id] });
  // toThrow looks for a part of the message, so some of these texts are only its beginning.
  const casos: [Record<string, unknown>, string][] = [
    [{ tipo: 'canal', participantes: [helena.id] }, 'Escolha com quem conversar'],
    [{ tipo: 'individual' }, 'Escolha até 50 colegas.'],
    [{ tipo: 'individual', participantes: [helena.id, helena.id] }, 'Escolha cada colega uma vez.'],
    [{ tipo: 'individual', participantes: ['1'] }, 'Participante inválido'],
    [{ tipo: 'individual', participantes: [carla.id] }, 'Escolha só colegas'],
    [{ tipo: 'individual', participantes: [ana.id] }, 'Escolha um colega.'],
    [{ tipo: 'grupo', titulo: 'Sol', participantes: [helena.id] }, 'Escolha de 2 a 49 colegas'],
    [{ tipo: 'grupo', titulo: 'Sol', participantes: todos }, 'Escolha de 2 a 49 colegas'],
    [{ tipo: 'grupo', titulo: ' S ', participantes: [helena.id, beto.id] }, 'Informe o nome do grupo'],
  ];
  for (const [corpo, recusa] of casos) expect(() => criar(db, ana.token, corpo)).toThrow(recusa);
  // A missing text, one that is blank, one with a control character and one a single character too
  // long all get the same refusal.
  for (const texto of [undefined, '  ', 'a\u0007', 'x'.repeat(4_001)]) {
    expect(() => enviar(db, ana.token, conversaId, { texto })).toThrow('A mensagem vai até 4.000 caracteres.');
  }
  // A key that is present but null is refused; only leaving it out means that there is none.
  const semChave = { texto: 'Oi', chaveCliente: null };
  expect(() => enviar(db, ana.token, conversaId, semChave)).toThrow('Identificador da mensagem inválido');
  expect(() => marcarLido(db, ana.token, conversaId, 1.5)).toThrow('Leitura inválida');
  // The group made at the start is still the only conversation, and none of the refused messages
  // is in it.
  expect(listar(db, ana.token)).toMatchObject([{ titulo: 'Sol', ultimaMensagem: null }]);
});

test('among hundreds of conversations, those that were written in last are there', () => {
  const { db, helena, ana, beto } = escritorioNoServidor();
  const { conversaId } = criar(db, ana.token, { tipo: 'individual', participantes: [helena.id] });
  const grupo = { tipo: 'grupo', titulo: 'Processo', participantes: [ana.id, beto.id] };
  // With these, Helena takes part in 301 conversations, one more than listar returns. The oldest
  // one stays in the list only through the message written next.
  for (let n = 0; n < 300; n++) criar(db, helena.token, grupo);
  enviar(db, ana.token, conversaId, { texto: 'Audiência às 10h' });
  expect(listar(db, helena.token).find(({ id }) => id === conversaId)).toMatchObject({ naoLidas: 1 });
  // A conversation without messages is ranked by its creation, so a new one shows up at once.
  const nova = criar(db, helena.token, grupo).conversaId;
  expect(listar(db, helena.token).map(({ id }) => id)).toContain(nova);
});
