/*
 * Checks the public searches from the typed name to the registered lawsuit, including sources that
 * are slow, fail or never stop answering. Two things are replaced: the outside services, which
 * answer from a table that each test fills, and the courts' sites, which show one of three pages
 * through a real browser. All tests share one office and one page, and several go on with the
 * results of the one before, so their order matters. The last one ends the session and has to stay
 * last.
 */
import { chmodSync } from 'node:fs';
import type { ServerResponse } from 'node:http';
import { join } from 'node:path';
import { afterAll, expect, test } from 'vitest';
import { localizarNavegador } from '../src/platform/localizar-navegador.js';
import { hoje } from '../src/shared/datas.js';
import { numeroJudicial } from '../testing/escritorio.js';
import { criarFontes } from '../testing/fontes.js';
import { comunicacao, naGazeta, SEM_LIMITE } from '../testing/gazeta.js';
import { abrirTribunal } from '../testing/tribunal.js';
import { abrirEscritorio, substituirPrograma } from './aplicativo.js';

const fontes = await criarFontes();
const { computador, pagina, encerrar } = await abrirEscritorio({
  NODE_OPTIONS: fontes.opcoesDoNode,
  VESTORIN_DATAJUD_APIKEY: 'a'.repeat(60),
});

/** What every court's page says: it wants a login, lists two lawsuits, or found nothing. */
let tribunaisMostram: 'login' | 'lista' | 'nada' = 'login';
const PAGINAS_DE_TRIBUNAL = {
  login: '<h1>Entrar</h1><form><label>CPF <input name="u"></label><input type="password" name="p"></form>',
  lista: `<h1>Resultados</h1><table><tr><th>Processo</th><th>Classe</th></tr>
    <tr><td><a href="/1">1000001-05.2024.8.26.0100</a></td><td>Cobrança</td></tr>
    <tr><td><a href="/2">1000002-87.2024.8.26.0100</a></td><td>Despejo</td></tr></table>`,
  nada: '<h1>Consulta</h1><p>Não existem informações disponíveis para os parâmetros informados.</p>',
};
/**
 * Each request gets the page chosen at that moment, whatever address was asked for, so a test
 * switches all courts at once by setting tribunaisMostram.
 */
const tribunal = await abrirTribunal((_pedido, resposta) => {
  resposta.setHeader('content-type', 'text/html; charset=utf-8');
  resposta.end(`<!doctype html>${PAGINAS_DE_TRIBUNAL[tribunaisMostram]}`);
});
// The browser of the courts starts only when one is asked; another account runs it where this one is root.
const argumentos = tribunal.argumentos.map((argumento) => `'${argumento}'`).join(' ');
// A shell line takes the place of the program 'navegador'. It starts the browser found on this
// computer with the court's arguments first, and "$@" passes on whatever the caller adds. With
// exec the browser takes over the shell's process, so ending that process ends the browser.
substituirPrograma(computador, 'navegador', `exec "${localizarNavegador()}" ${argumentos} --headless=new "$@"`);
for (const pasta of ['', 'programas']) chmodSync(join(computador.casa, pasta), 0o755);

afterAll(async () => {
  await encerrar();
  fontes.fechar();
  tribunal.fechar();
});

const numeros = Array.from({ length: 3 }, (_, indice) => numeroJudicial(9000 + indice));
/**
 * Text and name carry markup on purpose: both have to reach the page as plain text.
 */
const publicacao = (numero: string, ordem: number) => ({
  ...comunicacao(numero, ordem),
  texto: 'Manifeste-se <img src=x onerror=alert(1)> a parte autora.',
  destinatarios: [{ nome: 'MARTA <b>OLIVEIRA</b>' }],
});

/** What each outside service answers next. */
const respostas: Record<string, (resposta: ServerResponse, endereco: string) => void> = {};
/**
 * Makes an answer from a value, sent after the given number of milliseconds, or in the next round
 * of timers when none is given.
 */
const json =
  (valor: unknown, depoisDe = 0) =>
  (resposta: ServerResponse) =>
    void setTimeout(() => resposta.end(JSON.stringify(valor)), depoisDe);
const falhar = (resposta: ServerResponse) => void resposta.writeHead(503).end();
/**
 * Sends opening brackets for as long as the connection lasts, so the reader never gets a complete
 * JSON. write() returns false once the buffer is full, and the loop then rests until 'drain',
 * which keeps this process from filling its own memory. When the reader hangs up, the response is
 * destroyed and the loop ends.
 */
const semFim = (resposta: ServerResponse) => {
  const escrever = () => {
    while (!resposta.destroyed && resposta.write('['.repeat(65_536)));
  };
  resposta.on('drain', escrever);
  escrever();
};
// The first key of the table that is a part of the address decides, and a service without an entry
// fails with 503. The table is looked up at each request, so an answer set by one test holds until
// another replaces it.
fontes.responder = ({ endereco }) => {
  const responder = Object.entries(respostas).find(([trecho]) => endereco.includes(trecho))?.[1] ?? falhar;
  return (resposta) => {
    // Has to come before the answer itself, since headers can't be set any more once writeHead has
    // sent them, as it does in falhar.
    resposta.setHeader('x-ratelimit-limit', SEM_LIMITE['x-ratelimit-limit']);
    responder(resposta, endereco);
  };
};
const gazeta =
  (depoisDe = 0) =>
  (resposta: ServerResponse, endereco: string) =>
    json(naGazeta(endereco, numeros.map(publicacao)).json, depoisDe)(resposta);

const naPagina = (texto: string | RegExp) => pagina.getByText(texto).first().waitFor();
const linha = (texto: string) => pagina.locator('tbody tr').filter({ hasText: texto });
/**
 * Returns as soon as Enter is pressed. What the search brings has to be waited for by the caller.
 */
async function pesquisar(texto: string): Promise<void> {
  await pagina.getByLabel('Pesquisar processos por').fill(texto);
  await pagina.keyboard.press('Enter');
}
const irAsPesquisas = () => pagina.getByRole('navigation').getByRole('button', { name: 'Pesquisas públicas' }).click();

test('a name is searched while its page stays usable, and a source that fails is told', async () => {
  // The gazette answers once it was seen that the page waits for it.
  let soltar = () => {};
  // The function given to a Promise runs at once, so soltar is the real release by the time the
  // gazette is first asked.
  const vista = new Promise<void>((cumprir) => {
    soltar = cumprir;
  });
  respostas.comunicaapi = (resposta, endereco) => void vista.then(() => gazeta()(resposta, endereco));
  // Fails only after 700 milliseconds, so this failure too arrives while the page is in use.
  respostas.datajud = (resposta) => void setTimeout(() => falhar(resposta), 700);
  await irAsPesquisas();
  await pesquisar('Marta Oliveira');
  await naPagina('Escolha ao menos um tribunal para pesquisar por nome, CPF ou CNPJ.');
  await pagina.getByLabel('Adicionar tribunal').selectOption('TJAL');
  await pesquisar('Marta Oliveira');
  await naPagina('Aguardando: DJEN/CNJ, Tribunal — TJAL (busca).');
  expect(await pagina.getByText('Escolha ao menos um tribunal').isVisible()).toBe(false);
  // Until now both sources were named as awaited. From here the gazette's three lawsuits may show,
  // while the court is still open.
  soltar();
  await naPagina('Processos encontrados (3)');
  await naPagina(/O que já chegou está abaixo\. Aguardando: Tribunal — TJAL/);

  // What the user does meanwhile stays as it is when more arrives.
  const caixa = pagina.getByLabel(`Selecionar ${numeros[0]!.replace(/\D/g, '')}`);
  await caixa.check();
  await pagina.getByLabel('Filtrar tribunal').selectOption('TJSP');
  await pagina.getByText('Publicações no DJEN').click();
  // The court wants a login, and the lawyer gives up.
  const concluida = pagina.getByText('Pesquisa concluída, mas nem todas as fontes responderam (veja abaixo).');
  // The court's window may not be waiting yet when the first cancel is sent, so it is sent again
  // every half second until the page says that the search is over, for at most a minute.
  await expect
    .poll(
      async () => {
        await pagina.evaluate(() => vestorin.consultaJanelaAuto('cancelar'));
        return concluida.count();
      },
      { timeout: 60_000, interval: 500 },
    )
    .toBe(1);
  await naPagina(/^DataJud\/CNJ — detalhamento dos processos encontrados não respondeu/);
  // The mark and the filter were set before the last answers came. If the list were simply drawn
  // over, the box would be empty and more than the one row of TJSP would show.
  expect(await caixa.isChecked()).toBe(true);
  expect(await pagina.locator('.resultado tbody tr').count()).toBe(1);
  await naPagina('Destinatários: MARTA <b>OLIVEIRA</b>');
  // An img or a bold piece inside another bold one could only come from the publication's own
  // markup, so neither may exist as an element.
  expect(await pagina.locator('.publicacoes img, .publicacoes li b b').count()).toBe(0);
});

test('a court that failed is searched again from where its failure is told', async () => {
  tribunaisMostram = 'lista';
  await pagina.getByText(/processos sem resposta do tribunal/).click();
  await naPagina('TJRJ: o site pediu login.');
  await pagina.getByRole('button', { name: 'Tentar de novo no TJAL' }).click();
  // The two rows of the page 'lista'. Only this court is asked again; the three lawsuits from the
  // gazette stay, which makes the five of the later tests.
  await naPagina('2 processos encontrados no TJAL.');
  await pagina.getByLabel('Filtrar tribunal').selectOption('TJAL');
  await linha('1000001-05.2024.8.26.0100').getByText('Cobrança').waitFor();
  expect(await pagina.getByRole('button', { name: 'Tentar de novo no TJAL' }).count()).toBe(0);
});

test('a result fits the smallest window', async () => {
  const tamanho = pagina.viewportSize();
  await pagina.setViewportSize({ width: 940, height: 600 });
  await naPagina('Nome: Marta Oliveira');
  expect(await pagina.evaluate('document.documentElement.scrollWidth - document.documentElement.clientWidth')).toBe(0);
  // The old size is put back for the tests that follow; it is null when the page has no fixed
  // size.
  if (tamanho) await pagina.setViewportSize(tamanho);
});

test('a search that was left is found again', async () => {
  await pagina.getByRole('navigation').getByRole('button', { name: 'Clientes' }).click();
  await pagina.getByRole('heading', { name: 'Clientes', exact: true }).waitFor();
  await irAsPesquisas();
  // With what a court has answered since, when it was asked again.
  await naPagina('Processos encontrados (5)');
  expect(await pagina.getByRole('button', { name: 'Tentar de novo no TJAL' }).count()).toBe(0);
  expect(await pagina.getByLabel('Pesquisar processos por').inputValue()).toBe('Marta Oliveira');

  // Also when the window has loaded anew; what was searched was written nowhere.
  await pagina.reload();
  await irAsPesquisas();
  await naPagina('Processos encontrados (5)');
  expect(await pagina.getByLabel('Pesquisar processos por').inputValue()).toBe('');

  // What a filter hides was found all the same.
  const filtro = pagina.getByLabel('Filtrar nos resultados');
  await filtro.fill('Ninguém');
  await naPagina('Nenhum processo corresponde ao filtro.');
  // Emptied so that the next test finds its rows again.
  await filtro.fill('');
});

test('found lawsuits are followed, and become lawsuits of the office', async () => {
  const homonima = { nome: 'Marta Oliveira', documento: '935.411.347-80' };
  // Saved through the page's own bridge to the program, before anything is registered. The id is
  // kept to prove later that this very client was chosen.
  const { id } = await pagina.evaluate((dados) => vestorin.salvarCliente(dados), homonima);
  await linha(numeros[0]!).getByRole('button', { name: 'Monitorar' }).click();
  await naPagina(/^Processo monitorado\./);
  await pagina.getByRole('button', { name: 'Cadastrar selecionados' }).click();
  await naPagina('Marque ao menos um processo.');
  await pagina.getByLabel(`Selecionar ${numeros[1]!.replace(/\D/g, '')}`).check();
  await pagina.getByRole('button', { name: 'Cadastrar selecionados' }).click();
  await naPagina('1 novo.');
  await pagina
    .getByRole('listitem')
    .filter({ hasText: `${numeros[1]} · MARTA <b>OLIVEIRA</b>` })
    .waitFor();
  await pagina.getByRole('button', { name: 'Salvar' }).click();
  await naPagina('Escolha o cliente, a área e o responsável.');
  // Whoever isn't a client yet becomes one here.
  await pagina.getByRole('button', { name: '+ Novo cliente' }).click();
  const nome = pagina.getByLabel('Nome ou razão social');
  expect(await nome.inputValue()).toBe('MARTA <b>OLIVEIRA</b>');
  // The form offers the party's name from the publication, which is only a suggestion: here the
  // client is somebody else.
  await nome.fill('Banco Aurora S.A.');
  await pagina.getByRole('dialog').getByRole('button', { name: 'Salvar' }).click();
  const cliente = pagina.getByLabel('Cliente', { exact: true });
  await expect.poll(() => cliente.locator(':checked').textContent()).toBe('Banco Aurora S.A.');
  // Whoever has that name already may be meant.
  await pagina.getByRole('button', { name: '+ Novo cliente' }).click();
  // The same name as the client saved above, in capitals. Instead of making a second record at
  // once, the form offers the existing one with its document, and choosing it puts the known id
  // into the field.
  await nome.fill('MARTA OLIVEIRA');
  await pagina.getByRole('dialog').getByRole('button', { name: 'Salvar' }).click();
  await pagina.getByRole('button', { name: 'Outra pessoa' }).waitFor();
  await pagina.getByRole('button', { name: 'Marta Oliveira · 935.411.347-80' }).click();
  await expect.poll(() => cliente.inputValue()).toBe(id);
  await pagina.getByLabel('Área jurídica').fill('Cível');
  await pagina.getByLabel('Avisar das movimentações').check();
  await pagina.getByRole('button', { name: 'Salvar' }).click();
  await naPagina('1 processo cadastrado, 1 monitorado.');
  const cadastrados = await pagina.evaluate(() => vestorin.listarProcessos());
  // The new lawsuit is the last of the list. The pattern for responsavelId asks only for some text
  // that isn't empty, as the id itself isn't known here.
  expect(cadastrados.at(-1)).toMatchObject({
    numero: numeros[1],
    clienteId: id,
    responsavelId: expect.stringMatching(/./),
    status: 'Em acompanhamento',
    abertura: hoje(),
  });
  const naLista = pagina.locator('#processosMonitorados tbody tr', { hasText: numeros[1]! });
  await naLista.getByRole('button', { name: 'Abrir processo' }).waitFor();
  const seguidos = await pagina.evaluate(() => vestorin.bancoListar());
  // The first was followed from its row, the second by the mark in the form; the third never was.
  // Both sides are sorted, as the order doesn't matter.
  expect(seguidos.map(({ numeroFormatado }) => numeroFormatado).sort()).toEqual(numeros.slice(0, 2).sort());

  // Back from one of them, the keyboard is at its row, whatever was found above.
  await naLista.getByRole('link').press('Enter');
  await pagina.getByRole('button', { name: '← Voltar à lista' }).press('Enter');
  await naLista.getByRole('link').and(pagina.locator(':focus')).waitFor();
});

test('who is at a row stays at it while newer things arrive about the others', async () => {
  const [ultimo, doMeio] = numeros as [string, string];
  const movimentos = [{ codigo: 1, nome: 'Sentença', dataHora: '2026-12-31T10:00:00.000Z' }];
  const registro = { numeroProcesso: ultimo.replace(/\D/g, ''), tribunal: 'TJRJ', grau: 'G1', movimentos };
  respostas.comunicaapi = gazeta();
  // Comes a second and a half after the request, so that the focus can be set on another row
  // before this movement arrives.
  respostas.datajud = json({ hits: { hits: [{ _source: registro }] } }, 1500);
  await pesquisar('777777/RJ');
  await naPagina('OAB: 777777/RJ');
  const linhas = pagina.locator('.resultado tbody tr');
  const botao = linhas.filter({ hasText: doMeio }).getByRole('button', { name: 'Abrir processo' });
  await botao.focus();
  await linhas.filter({ hasText: ultimo }).getByText('Sentença').waitFor();
  expect(await botao.evaluate((elemento) => elemento === document.activeElement)).toBe(true);
  // The row keeps its last place although it has just received a movement: the list isn't put in a
  // new order under somebody who stands in it.
  expect(await linhas.last().textContent()).toContain(ultimo);
});

test('what is typed above the movements stays there when another instance arrives', async () => {
  const instancia = (fonte: string) => ({
    tipo: 'processo',
    fonte,
    oficial: fonte === 'Tribunal',
    movimentos: [{ data: '2026-11-03', nome: 'Sentença' }],
  });
  // Hands the drawing code a finished summary without any search, so the second call is exactly
  // the moment at which another instance arrives.
  const mostrar = (...fontes: string[]) => {
    const itens = fontes.map(instancia);
    const resumo = { tipo: 'cnj', parcial: true, cadastro: null, fontes: [], processos: [], itens };
    return pagina.evaluate(
      `VestorinResultadoPesquisa.renderizar(document.querySelector('.resultado'), ${JSON.stringify(resumo)})`,
    );
  };
  const filtro = pagina.getByLabel('Filtrar movimentações').last();
  await mostrar('DataJud');
  await filtro.pressSequentially('sent');
  await mostrar('DataJud', 'Tribunal');
  // Typed to whatever has the focus, not to the field. 'sent' becomes 'sentença' only if the field
  // kept its text, the focus and the place of the cursor through the new drawing.
  await pagina.keyboard.type('ença');
  expect(await filtro.inputValue()).toBe('sentença');
});

test('hostile answers hurt nobody, and nothing found is never proof of nothing', async () => {
  // Three sources never finish. The program has to stop reading by itself, say so, and still show
  // the company's record from the one that does answer.
  respostas.comunicaapi = semFim;
  respostas.brasilapi = semFim;
  respostas.tjmrs = semFim;
  respostas.minhareceita = json({
    razao_social: 'Oficina <script>alert(1)</script>',
    qsa: [{ nome_socio: 'RENATO DIAS' }],
  });
  tribunaisMostram = 'nada';
  await pesquisar('11.222.333/0001-81');
  await naPagina('Cadastro da empresa — Oficina <script>alert(1)</script>');
  await naPagina('Pesquisa concluída, mas nem todas as fontes responderam (veja abaixo).');
  // An empty result is worded by how the sources fared: while some have failed it points to them.
  // Below, where the gazette answers with an empty list, only the general reservation remains.
  await naPagina('Nada encontrado, mas nem todas as fontes responderam: veja o aviso acima.');
  await pagina.getByText('O que cada fonte respondeu').click();
  await naPagina(/O tribunal respondeu com dados demais/);

  respostas.comunicaapi = json({ count: 0, items: [] });
  await pesquisar('123456/RJ');
  await naPagina('Nada encontrado. Processos sigilosos ou muito recentes podem não aparecer.');
  await pesquisar('Maria');
  await naPagina('Informe o nome completo, com o sobrenome.');
});

test('a court goes on being named while it waits for the lawyer, also beside another', async () => {
  tribunaisMostram = 'login';
  await pesquisar('Marta Oliveira');
  await naPagina(/^O TJAL espera por você/);
  const outra = { sigla: 'TJMS', tipo: 'nome', valor: 'Marta Oliveira' } as const;
  // void keeps the promise from being returned. evaluate would otherwise wait for a search that
  // itself waits for a login.
  await pagina.evaluate((busca) => void vestorin.consultaTribunalBuscar(busca), outra);
  await naPagina(/^O TJMS espera por você/);
  expect(await pagina.getByText(/^O TJAL espera por você/).count()).toBe(1);
  // Whoever was elsewhere finds the way to both windows again.
  for (const nome of ['Clientes', 'Pesquisas públicas']) {
    await pagina.getByRole('navigation').getByRole('button', { name: nome }).click();
  }
  for (const sigla of ['TJAL', 'TJMS']) await naPagina(RegExp(`^O ${sigla} espera por você`));
  // One cancel without the name of a court ends both waits.
  await pagina.evaluate(() => vestorin.consultaJanelaAuto('cancelar'));
  await expect.poll(() => pagina.getByText(/espera por você/).count()).toBe(0);
});

test('a search that the core has forgotten says so everywhere, and can be begun again', async () => {
  // An answer only after a minute keeps the search open for certain when the session ends below.
  respostas.comunicaapi = gazeta(60_000);
  await pesquisar('654321/RJ');
  await naPagina('Aguardando: DJEN/CNJ.');
  // Ends the session from a script, without going through the account menu, so the page learns of
  // it only through its search.
  await pagina.evaluate(() => vestorin.sairLocal());
  await naPagina(/^A pesquisa foi interrompida: Entre de novo/);
  await naPagina('Pesquisa não concluída');
  // No part of the page may go on claiming that the search is running.
  expect(await pagina.getByText('Em andamento', { exact: true }).count()).toBe(0);
  expect(await pagina.getByRole('button', { name: 'Pesquisar de novo' }).count()).toBe(1);
});
