/*
 * Follows what a lawsuit's public sources say, from the server's reading to the page that shows
 * it. `fontes.responder` answers in place of the gazette (DJEN) and DataJud, and each test sets
 * its own answers there before it has the monitor read them with `varrer`. The pages are then
 * expected to change by themselves, to offer what the user may do, and to keep a search alive
 * through a lost network or a long absence. The database and the sources are shared by both tests.
 */
import { afterAll, beforeAll, expect, test } from 'vitest';
import { criarRegistro } from '../src/central-servidor/registros/registros.js';
import { lerConfiguracao } from '../src/core/configuracao.js';
import { criarServicosDoServidor } from '../src/core/servicos-do-servidor.js';
import { numeroJudicial } from '../testing/escritorio.js';
import { dia } from '../testing/exemplo.js';
import { criarFontes } from '../testing/fontes.js';
import { comunicacao, naGazeta } from '../testing/gazeta.js';
import { novaPasta } from '../testing/pasta-de-testes.js';
import { iniciarEscritorioNoServidor } from './no-servidor.js';
import { redeRuim } from './rede-ruim.js';

const NUMERO = '50000026220268130024';
const OUTRO = '50000034720268130024';

let fontes: Awaited<ReturnType<typeof criarFontes>>;
let escritorio: Awaited<ReturnType<typeof iniciarEscritorioNoServidor>>;
beforeAll(async () => {
  fontes = await criarFontes();
  const pasta = novaPasta();
  const ambiente = { VESTORIN_DATAJUD_APIKEY: 'aB1+'.repeat(15) };
  const configuracao = lerConfiguracao({ ambiente, pastaAplicativo: pasta, pasta, empacotado: true });
  escritorio = await iniciarEscritorioNoServidor(criarServicosDoServidor({ pasta, configuracao }));
});
afterAll(async () => {
  // The server stops before its sources do, so that no reading still under way meets a closed
  // source.
  await escritorio.encerrar();
  fontes.fechar();
});

/**
 * The gazette's answer with the first `quantas` notices of the lawsuit, numbered from 0 and dated
 * five days ago. Raising the number by one repeats the earlier ones unchanged and adds a single
 * new one.
 */
const publicadas = (endereco: string, quantas: number) =>
  naGazeta(
    endereco,
    Array.from({ length: quantas }, (_, ordem) => ({
      ...comunicacao(NUMERO, ordem),
      data_disponibilizacao: dia(-5),
    })),
  );
/**
 * Two entries alike but for half an hour. The lawsuit's page has to show them as one line.
 */
const movimentos = ['12:00', '12:30'].map((hora) => ({
  codigo: 26,
  nome: 'Distribuição',
  dataHora: `${dia(-1)}T${hora}:00Z`,
}));
const noDatajud = { json: { hits: { hits: [{ _source: { numeroProcesso: NUMERO, movimentos } }] } } };

test('news of a followed lawsuit is read and becomes a task; a search shows what it finds as it comes, whatever the network does', async () => {
  const { servidor, db, helena } = escritorio;
  let quantas = 2;
  let liberar = () => {};
  let segurar = Promise.resolve();
  // The variables are read at each request, so the test changes the answers without a new
  // function. DataJud returns before the `await`: while `segurar` is pending, the gazette alone is
  // held back and a search has half of its results.
  fontes.responder = async ({ endereco }) => {
    if (endereco.includes('datajud')) return noDatajud;
    await segurar;
    return publicadas(endereco, quantas);
  };
  criarRegistro(db, helena.token, 'processos', {
    titulo: 'Marta Oliveira x Banco Aurora',
    dados: { numeroCNJ: NUMERO },
  });
  await servidor.monitor.varrer();
  // The manager's page reaches the server through this port, where the test can cut the line; the
  // other colleague's goes straight to the server.
  const rede = await redeRuim(escritorio.porta);
  const { pagina } = await escritorio.entrar('helena', undefined, rede.porta);
  const caixa = pagina.locator('#monitoramento006');
  await caixa.getByText(/^Já havia publicação recente .* cadastrado: Marta Oliveira x Banco Aurora/).waitFor();
  // The notices are five days old and the lawsuit was registered just now, so they came before it.
  // Moving the registration back thirty days puts them after it, and the box has to speak
  // differently.
  db.prepare('UPDATE registros SET criado_em = ?').run(`${dia(-30)}T12:00:00.000Z`);
  await pagina.reload();
  await caixa.getByText('Sem novidades no DJEN e no DataJud até').waitFor();

  // Two of the three were read already: 3 − 2 = 1 piece of news.
  quantas = 3;
  await servidor.monitor.varrer({ forcar: true });
  await caixa.getByText('1 novidade não lida').waitFor();
  await caixa.getByRole('button', { name: 'Marcar como lida' }).click();
  // Takes the pointer off the box, where the click left it.
  await pagina.mouse.move(5, 5);
  await caixa.getByText('Tudo lido.').waitFor();
  // Nobody is offered what the server would refuse: she doesn't see the agenda, and it has no model.
  const { pagina: ana } = await escritorio.entrar('ana');
  const botoesDela = ana.locator('#monitoramento006 .alertas').getByRole('button');
  // `allTextContents` reads what is there at that moment, so a button is awaited first.
  await botoesDela.filter({ hasText: 'Marcar' }).waitFor();
  expect(await botoesDela.allTextContents()).toEqual(['Abrir processo', 'Marcar como lida']);
  await caixa.getByRole('button', { name: 'Criar tarefa' }).click();
  await caixa.getByText('Tarefa criada, ainda sem data').waitFor();
  const botoes = await caixa.locator('.alertas').getByRole('button').allTextContents();
  // Once the task exists, the button that made it gives way to one that opens it, and a second
  // task isn't offered.
  expect(botoes).toEqual(['Abrir processo', 'Marcar como não lida', 'Abrir tarefa']);
  await caixa.getByRole('button', { name: 'Abrir tarefa' }).click();
  await pagina.getByRole('button', { name: 'Editar' }).waitFor();

  await pagina.goBack();
  await caixa.locator('.alertas').getByRole('button', { name: 'Abrir processo' }).click();
  // The source that was read last has nothing so late.
  const ultimas = pagina.locator('.movimentos li');
  // The movements are from yesterday and the notices from five days ago, so the newest stands
  // first.
  await ultimas.first().getByText('Distribuição').waitFor();
  expect(await ultimas.filter({ hasText: 'Distribuição' }).count()).toBe(1);
  quantas = 4;
  await servidor.monitor.varrer({ forcar: true });
  // Four notices by now and the two movements make 6: here the pair that the list joins counts
  // twice.
  await pagina.getByRole('button', { name: 'Todas as movimentações (6)' }).waitFor();

  await pagina.getByRole('button', { name: 'Pesquisas públicas' }).click();
  // Must stand before the search is sent, or the gazette would answer at once. `liberar` keeps the
  // function that ends the wait.
  segurar = new Promise((cumprir) => {
    liberar = cumprir;
  });
  const campo = pagina.getByLabel('O que pesquisar');
  await campo.fill(NUMERO);
  await campo.press('Enter');
  await pagina.getByText('Ainda pesquisando.').waitFor();
  await pagina.getByText('Distribuição').first().waitFor();
  // The network is gone just while the callback runs. The search goes on at the server meanwhile,
  // and the page has to find it again.
  await rede.semRede(() => pagina.getByText('A pesquisa continua lá').waitFor());
  await pagina.getByText('Ainda pesquisando.').waitFor();
  liberar();
  await pagina.getByText('Pesquisa concluída.', { exact: true }).waitFor();
  await pagina
    .getByText(/Publicações/)
    .first()
    .waitFor();
  // Whoever goes to register what he has found finds it again.
  await pagina.locator('#menu').getByRole('button', { name: 'Processos' }).click();
  await pagina.getByRole('link', { name: 'Marta Oliveira x Banco Aurora' }).waitFor();
  await pagina.goBack();
  await pagina.getByText('Pesquisa concluída.', { exact: true }).waitFor();
  await pagina.getByText('Distribuição').first().waitFor();
  expect(await campo.inputValue()).toBe(NUMERO);

  // Whoever comes for another one begins to type; and what ended while she was away for long is there.
  segurar = new Promise((cumprir) => {
    liberar = cumprir;
  });
  // Typed at whatever has the focus, without a click. The field must have taken it with its old
  // text selected; otherwise the two numbers would stand one after the other.
  await pagina.keyboard.type(OUTRO);
  await campo.press('Enter');
  await pagina.getByText('Pesquisando…').first().waitFor();
  expect(await campo.inputValue()).toBe(OUTRO);
  const processos = pagina.locator('#menu').getByRole('button', { name: 'Processos' });
  await processos.click();
  // Puts the page's clock 7 minutes ahead, where it stands still. Loading the page anew would undo
  // this, so the steps below move by the menu and by going back.
  await pagina.evaluate(() => {
    const depois = Date.now() + 7 * 60_000;
    Date.now = () => depois;
  });
  liberar();
  // Each attempt leaves the search and returns to it, since the answer may come after the first
  // look. The link is awaited so that going back starts from the other page.
  await expect
    .poll(async () => {
      await processos.click();
      await pagina.getByRole('link', { name: 'Marta Oliveira x Banco Aurora' }).waitFor();
      await pagina.goBack();
      return pagina.locator('.resultado > [role=status]').textContent();
    })
    .toMatch(/^Pesquisa concluída/);
  rede.fechar();
});

test('whoever waits on the page of a new lawsuit sees what its sources say', async () => {
  const { servidor, db, helena } = escritorio;
  const numeroCNJ = numeroJudicial(5);
  const intimacao = { ...comunicacao(numeroCNJ, 0), data_disponibilizacao: dia(-5) };
  // DataJud fails throughout; what the gazette says must reach the page nevertheless.
  fontes.responder = ({ endereco }) => (endereco.includes('datajud') ? 503 : naGazeta(endereco, [intimacao]));
  const { pagina } = await escritorio.entrar('helena');
  criarRegistro(db, helena.token, 'processos', { titulo: 'Ótica Íris x Banco', dados: { numeroCNJ } });
  // Makes the monitor take notice of the new lawsuit without reading its sources yet, so the page
  // can be seen waiting for its first check.
  servidor.monitor.notarProcessos();
  await pagina.locator('#menu').getByRole('button', { name: 'Processos' }).click();
  await pagina.getByRole('link', { name: 'Ótica Íris x Banco' }).click();
  await pagina.getByText('Aguardando a 1ª conferência').waitFor();
  // Nobody touches the page from here on: the movement has to appear on it by itself.
  await servidor.monitor.varrer();
  await pagina.locator('.movimentos li').getByText('Intimação').waitFor();
});
