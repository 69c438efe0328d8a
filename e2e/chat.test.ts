/*
 * Drives the chat through real browser pages against one server that starts before the first test
 * and ends after the last. What the pages show is compared with the database, which the tests also
 * open or change themselves to stage what a browser cannot. The tests share that database and
 * build on each other: the last two find a conversation with Helena in Ana's list because earlier
 * ones created it, so their order matters. Waiting locators and polls stand between an action and
 * its check, since messages reach the other page with a delay.
 */
import { afterAll, beforeAll, expect, test } from 'vitest';
import { abrirBanco } from '../src/central-servidor/banco.js';
import { criar, enviar, historico } from '../src/central-servidor/conversas/conversas.js';
import { iniciarEscritorioNoServidor } from './no-servidor.js';
import { redeRuim } from './rede-ruim.js';

let escritorio: Awaited<ReturnType<typeof iniciarEscritorioNoServidor>>;
beforeAll(async () => {
  escritorio = await iniciarEscritorioNoServidor();
});
afterAll(() => escritorio.encerrar());

test('a network that drops loses no message and doubles none', async () => {
  const { db, helena, ana, porta, entrar } = escritorio;
  const rede = await redeRuim(porta);
  const { conversaId } = criar(db, helena.token, { tipo: 'individual', participantes: [ana.id] });
  // Both windows come in through the port of the bad network, so its drops hit the sending as well
  // as the receiving side.
  const janelas = await Promise.all(
    (['helena', 'ana'] as const).map(async (quem) => {
      const { pagina } = await entrar(quem, undefined, rede.porta);
      await pagina.getByRole('button', { name: 'Chat interno' }).click();
      await pagina.getByRole('button', { name: /^(Ana Lemos|Helena Prado)/ }).click();
      return pagina;
    }),
  );
  // The drops go on at a fixed beat while messages are written, so they fall at arbitrary points
  // of a sending. They stop before the final count, which needs a connection that lasts.
  const quedas = setInterval(rede.cair, 170);
  for (let n = 0; n < 20; n++) {
    // The writers alternate: even numbers come from Helena's window, odd ones from Ana's, ten
    // messages each.
    const campo = janelas[n % 2]!.getByPlaceholder('Escreva uma mensagem');
    // As a text comes out of a file of pages.
    await campo.fill(`Mensagem\f${n}`);
    await campo.press('Enter');
  }
  clearInterval(quedas);
  const vistas = await Promise.all(
    janelas.map(async (pagina) => {
      const chegadas = pagina.getByRole('log').locator('li:has(time) .texto-livre');
      // Counting from zero, 19 is the twentieth message; until it is there, the list would be read
      // too early. A doubled message would make the list longer than the stored one and fail the
      // comparison below.
      await chegadas.nth(19).waitFor();
      return chegadas.allTextContents();
    }),
  );
  const guardadas = historico(db, ana.token, conversaId).mensagens.map(({ texto }) => texto);
  // Both windows must agree with the stored order, not just with the stored set.
  expect(vistas).toEqual([guardadas, guardadas]);
  // Two windows send at once, so the order across them is not fixed and both sides are sorted. The
  // form feed that was typed is expected back as a line break.
  expect(guardadas.toSorted()).toEqual(Array.from({ length: 20 }, (_, n) => `Mensagem\n${n}`).toSorted());
  rede.fechar();
});

test('a conversation stays under the pointer, and what came to a hidden window is unread', async () => {
  const { db, helena, ana, beto, porta, entrar } = escritorio;
  const { pagina } = await entrar('helena');
  await pagina.getByRole('button', { name: 'Chat interno' }).click();
  // Speaks for a colleague over HTTP, without a second browser. Calling `criar` again for the same
  // pair leads to the same conversation: the list below holds two names however often this runs.
  const dizer = async ({ token }: typeof ana, texto: string) => {
    const { conversaId } = criar(db, token, { tipo: 'individual', participantes: [helena.id] });
    const { ok } = await fetch(`http://127.0.0.1:${porta}/v1/operacional/chat/conversas/${conversaId}/mensagens`, {
      method: 'POST',
      headers: { authorization: `Bearer ${token}`, 'content-type': 'application/json' },
      body: JSON.stringify({ texto }),
    });
    expect(ok).toBe(true);
  };
  await dizer(ana, 'Saio às 17h');
  await dizer(beto, 'Bom dia');
  const ordem = () => pagina.locator('.itens b').allTextContents();
  await expect.poll(ordem).toEqual(['Beto Reis', 'Ana Lemos']);
  await pagina.getByRole('button', { name: /^Beto Reis/ }).hover();
  await dizer(ana, 'Já saí');
  // The new text has to be on the page before the order is read; otherwise the check would pass
  // merely because nothing had arrived yet.
  await pagina.getByRole('button', { name: /Já saí/ }).waitFor();
  expect(await ordem()).toEqual(['Beto Reis', 'Ana Lemos']);
  // Bare mouse events strike whatever lies under the pointer now, where a locator's click would
  // look for the button afresh. Had the rows moved, Ana's conversation would open instead of
  // Beto's.
  await pagina.mouse.down();
  await pagina.mouse.up();
  await pagina.getByLabel('Mensagem para Beto Reis').waitFor();
  await pagina.mouse.move(5, 5);
  await expect.poll(ordem).toEqual(['Ana Lemos', 'Beto Reis']);

  /** He goes to another window, which may cover this one, and comes back. */
  const irAOutraJanela = (foi: boolean) =>
    pagina.evaluate((longe) => {
      // The page asks `hasFocus` and listens for `blur` and `focus`, so both are staged together:
      // the answer is replaced first, then the event fires and finds it in place.
      Object.assign(document, { hasFocus: () => !longe });
      window.dispatchEvent(new Event(longe ? 'blur' : 'focus'));
    }, foi);
  const naoLidas = pagina.locator('#chatUnread');
  await naoLidas.waitFor({ state: 'hidden' });
  await irAOutraJanela(true);
  await dizer(beto, 'URGENTE: o prazo é hoje');
  // The message is already drawn in the open conversation and still counts as unread, because the
  // window lacks the focus.
  await pagina.getByRole('log').getByText('URGENTE').waitFor();
  await naoLidas.getByText('1').waitFor();
  await irAOutraJanela(false);
  await naoLidas.waitFor({ state: 'hidden' });

  // Nor has anybody read what came below the part that he reads.
  await dizer(beto, 'Linha\n'.repeat(200));
  const falas = pagina.getByRole('log');
  await falas.getByText('Linha').waitFor();
  await naoLidas.waitFor({ state: 'hidden' });
  // Offset 0 is the newest end of this log and negative offsets lead up to older messages, so
  // -2000 moves away from the end and 0 returns to it.
  await falas.evaluate((caixa) => caixa.scrollTo(0, -2000));
  await dizer(beto, 'O prazo é hoje mesmo');
  await naoLidas.getByText('1').waitFor();
  await pagina.getByRole('button', { name: 'Mensagens novas' }).click();
  await naoLidas.waitFor({ state: 'hidden' });
  // Nor what he has scrolled away from before he comes back, until he is there again.
  await irAOutraJanela(true);
  await dizer(beto, 'Conseguiu?');
  await naoLidas.getByText('1').waitFor();
  // Scrolling comes before the focus returns. In the other order the newest message would be in
  // view at that moment and count as read.
  await falas.evaluate((caixa) => caixa.scrollTo(0, -2000));
  await irAOutraJanela(false);
  await falas.evaluate((caixa) => caixa.scrollTo(0, 0));
  await naoLidas.waitFor({ state: 'hidden' });

  // Whoever spoke last stands first, also where the order had changed twice under the pointer.
  await pagina.getByRole('button', { name: /^Beto Reis/ }).hover();
  await dizer(ana, 'Até amanhã');
  await pagina.getByRole('button', { name: /Até amanhã/ }).waitFor();
  await dizer(beto, 'Boa noite');
  await pagina.getByRole('button', { name: /Boa noite/ }).waitFor();
  await pagina.mouse.move(5, 5);
  // The order expected here equals the one held under the pointer, so a poll would succeed at once
  // and prove nothing. The fixed pause gives a late, wrong reordering time to show.
  await pagina.waitForTimeout(500);
  expect(await ordem()).toEqual(['Beto Reis', 'Ana Lemos']);
});

test('two colleagues write to each other, also across an absence of the server', async () => {
  const [{ pagina: deAna }, { pagina: deBeto }] = await Promise.all([
    escritorio.entrar('ana'),
    escritorio.entrar('beto'),
  ]);
  await deAna.getByRole('button', { name: 'Chat interno' }).click();
  await deAna.getByRole('button', { name: 'Nova conversa' }).click();
  await deAna.getByLabel('Pesquisar colega').fill('beto');
  // Both keys go to whatever has the focus, so the colleague is chosen without the mouse from the
  // search field onwards.
  await deAna.keyboard.press('Enter');
  await deAna.keyboard.press('Space');
  await deAna.getByRole('button', { name: 'Iniciar conversa' }).click();
  const campoDeAna = deAna.getByLabel('Mensagem para Beto Reis');
  await campoDeAna.fill('A audiência é às 14h');
  await campoDeAna.press('Enter');
  await deAna.getByText('Enviada · aguardando leitura').waitFor();

  // Beto learns of it wherever he is.
  await deBeto.locator('#chatUnread', { hasText: '1' }).waitFor();
  await deBeto.getByRole('button', { name: 'Chat interno' }).click();
  await deBeto.getByRole('button', { name: /^Ana Lemos/ }).click();
  await deAna.getByText('Lida por Beto Reis').waitFor();
  await deBeto.locator('#chatUnread').waitFor({ state: 'hidden' });

  // What he types stays as it is, whatever arrives.
  const campoDeBeto = deBeto.getByLabel('Mensagem para Ana Lemos');
  // Text, caret and focus are read together, since redrawing the field could keep the first and
  // lose the other two.
  const rascunho = () =>
    campoDeBeto.evaluate((campo: HTMLTextAreaElement) => [
      campo.value,
      campo.selectionStart,
      campo === document.activeElement,
    ]);
  await campoDeBeto.fill('Levo os documentos');
  // The text has 18 characters; ten steps left put the caret at 8, just before "documentos". A
  // field that was filled anew would have it elsewhere.
  for (let n = 0; n < 10; n++) await campoDeBeto.press('ArrowLeft');
  await campoDeAna.fill('No fórum central');
  await campoDeAna.press('Enter');
  await deBeto.getByText('No fórum central', { exact: true }).last().waitFor();
  expect(await rascunho()).toEqual(['Levo os documentos', 8, true]);

  // The caret still stands in the middle of the text, yet Enter sends the whole of it and does not
  // split it.
  await campoDeBeto.press('Enter');
  await deAna.getByText('Levo os documentos', { exact: true }).last().waitFor();
  await escritorio.semServidor(async () => {
    await deBeto.getByText('Reconectando').waitFor();
    for (const texto of ['Chegou, mas a resposta se perdeu', 'Não chegou']) {
      await campoDeBeto.fill(texto);
      await campoDeBeto.press('Enter');
    }
    // The second button shows that both messages have failed and now wait in the page.
    await deBeto.getByRole('button', { name: 'Enviar de novo' }).nth(1).waitFor();
    await campoDeBeto.fill('Ainda escrevo');
    // Takes the first of the waiting messages, exactly as the page keeps it for this user in the
    // session storage.
    const [guardada] = await deBeto.evaluate(
      (chave) => JSON.parse(sessionStorage.getItem(chave) ?? '[]'),
      `vestorin.chat003.a-enviar.${escritorio.beto.id}`,
    );
    const db = abrirBanco(escritorio.arquivo);
    // Stores that message behind the page's back, as if the server had taken it and only the
    // answer were lost. The page will send it again after the return, and it must still appear
    // once in the lists below.
    enviar(db, escritorio.beto.token, guardada.conversaId, guardada);
    db.close();
  });
  await deAna.getByText('Não chegou', { exact: true }).last().waitFor();
  await deBeto.getByText('Conectado').waitFor();
  await deBeto.getByRole('button', { name: 'Enviar de novo' }).first().waitFor({ state: 'detached' });
  // Sending the waiting messages must not touch the new draft: its 13 characters stay, with the
  // caret at their end.
  expect(await rascunho()).toEqual(['Ainda escrevo', 13, true]);
  const ditas = [
    'A audiência é às 14h',
    'No fórum central',
    'Levo os documentos',
    'Chegou, mas a resposta se perdeu',
    'Não chegou',
  ];
  for (const pagina of [deAna, deBeto]) {
    await expect.poll(() => pagina.getByRole('log').locator('.texto-livre').allTextContents()).toEqual(ditas);
  }

  // The draft outlives the page.
  await deBeto.reload();
  await deBeto.getByRole('button', { name: /^Ana Lemos/ }).click();
  expect(await campoDeBeto.inputValue()).toBe('Ainda escrevo');
  await deBeto.getByText('Conectado').waitFor();

  // A server that is brought back from its copy numbers its messages anew from there.
  await escritorio.semServidor(async () => {
    await deAna.getByText('Reconectando').waitFor();
    const db = abrirBanco(escritorio.arquivo);
    // The pattern matches both messages written during the absence, "Chegou" and "chegou" alike.
    // Setting the sequence back to the highest remaining number makes the next message reuse a
    // number that the open pages have already seen for another text.
    db.exec(`DELETE FROM chat003_mensagens WHERE texto LIKE '%hegou%';
      UPDATE sqlite_sequence SET seq = (SELECT max(seq) FROM chat003_mensagens) WHERE name = 'chat003_mensagens'`);
    db.close();
  });
  await deBeto.getByText('Conectado').waitFor();
  await campoDeBeto.fill('Ainda vale?');
  await campoDeBeto.press('Enter');
  // The three oldest stay, the two deleted ones must vanish from the open page, and the new one
  // must show in spite of its reused number.
  const restaram = [...ditas.slice(0, 3), 'Ainda vale?'];
  await expect.poll(() => deAna.getByRole('log').locator('.texto-livre').allTextContents()).toEqual(restaram);

  // The keyboard alone leads from one conversation to the next.
  await deAna.getByRole('button', { name: /^Beto Reis/ }).focus();
  await deAna.keyboard.press('ArrowDown');
  await deAna.keyboard.press('Enter');
  // Typing without a click shows that Enter opened the conversation and also put the focus into
  // its field.
  await deAna.keyboard.type('Doutora?');
  expect(await deAna.getByLabel('Mensagem para Helena Prado').inputValue()).toBe('Doutora?');
});

test('a message that still waits for the server is not left behind without a question', async () => {
  const { pagina } = await escritorio.entrar('ana');
  await pagina.getByRole('button', { name: 'Chat interno' }).click();
  await pagina.getByRole('button', { name: /^Helena Prado/ }).click();
  await escritorio.semServidor(async () => {
    await pagina.getByPlaceholder('Escreva uma mensagem').fill('Chego às 15h');
    await pagina.keyboard.press('Enter');
    // The message has to stand in the log before the page is left, so that it is already waiting
    // when the others open.
    await pagina.getByRole('log').getByText('Chego às 15h').waitFor();
    // It follows its writer to other pages, but not out of the session.
    await pagina.getByRole('button', { name: 'Painel geral' }).click();
    await pagina.getByRole('heading', { name: 'Painel geral' }).waitFor();
    await pagina.getByRole('button', { name: 'Minha conta' }).click();
    await pagina.getByRole('button', { name: 'Sair da conta' }).click();
    // Leaving the session asks first, because a message still waits. Cancelling keeps both, and
    // the message goes out after the server's return though the chat is no longer open.
    await pagina
      .getByRole('alertdialog', { name: /mensagens do chat/ })
      .getByText('Cancelar')
      .click();
  });
  const db = abrirBanco(escritorio.arquivo);
  const chegou = db.prepare("SELECT 1 FROM chat003_mensagens WHERE texto = 'Chego às 15h'");
  await expect.poll(() => chegou.get()).toBeTruthy();
  db.close();
});
