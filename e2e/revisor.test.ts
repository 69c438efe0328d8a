/*
 * Checks the AI reviewer, from opening a document to showing the answer, with local sources in
 * place of the real services. Each test sets `fontes.responder`, which decides the answers, and
 * `fontes.recebidos` holds the requests that went out. One application serves all tests but the
 * last, so its page carries over from one to the next, while the list of requests is emptied
 * before each. The last test starts an application of its own with other settings.
 */
import { readFileSync, writeFileSync } from 'node:fs';
import type { ServerResponse } from 'node:http';
import { join } from 'node:path';
import { afterAll, beforeAll, beforeEach, expect, test } from 'vitest';
import { compactar } from '../src/formats/compactar.js';
import { apagarPassageira } from '../src/platform/pastas.js';
import { salvarProcesso } from '../src/store/processos/processos.js';
import { criarFontes } from '../testing/fontes.js';
import {
  type Aplicativo,
  abrirAplicativo,
  destrancarCofre,
  entrar,
  novoComputador,
  responderDialogos,
  substituirPrograma,
  temCofre,
  tudoQueGuarda,
} from './aplicativo.js';

/**
 * Begins with `sk-`, as the form demands, and is distinctive enough to be searched for in
 * everything the application leaves behind.
 */
const CHAVE = 'sk-chave-que-ninguem-pode-ler';

const fontes = await criarFontes();
const computador = novoComputador({
  NODE_OPTIONS: fontes.opcoesDoNode,
  VESTORIN_OLLAMA_URL: 'http://localhost:11434',
  VESTORIN_ACERVO_URL: 'https://acervo.example/mcp',
});
const escolher = responderDialogos(computador);
const abertos = join(computador.casa, 'abertos');
// Instead of opening a browser, each address is added to a file as a line, where the test can read
// it.
substituirPrograma(computador, 'xdg-open', `echo "$1" >> "${abertos}"`);
let aplicativo: Aplicativo;
let pagina: Aplicativo['pagina'];

beforeAll(async () => {
  if (temCofre) destrancarCofre(computador);
  aplicativo = await abrirAplicativo(computador);
  pagina = aplicativo.pagina;
  await entrar(pagina);
});
afterAll(async () => {
  // The application goes first, while its sources still answer; the folder is deleted when nothing
  // uses it any more.
  await aplicativo.fechar();
  fontes.fechar();
  await apagarPassageira(computador.casa);
});
beforeEach(() => {
  // Empties the same array instead of replacing it, so whoever holds a reference goes on seeing
  // the requests.
  fontes.recebidos.length = 0;
});

const clicar = (nome: string) => pagina.getByRole('button', { name: nome }).click();
const aparece = (texto: string) => pagina.getByText(texto).waitFor();
const resposta = () => pagina.getByRole('region', { name: 'Resultado da análise' });
const texto = () => pagina.getByLabel('Texto', { exact: true });
const autorizar = () => pagina.getByLabel(/^Autorizo/).check();
/**
 * An answer in the shape of Ollama's chat: the text lies in `message.content`, beside the token
 * counts.
 */
const analise = (content: string) => ({ json: { message: { content }, prompt_eval_count: 90, eval_count: 9 } });

test('a Word document is reviewed by the model of this computer, which may fail', async () => {
  await clicar('Revisor Jurídico IA');
  await clicar('Abrir Word ou PDF');
  const documento = join(computador.casa, 'Petição.docx');
  // A .docx is a zip archive, and this one has just the part with the text. Its single paragraph
  // is read with a line break at the end.
  writeFileSync(documento, compactar([['word/document.xml', '<w:p><w:t>O autor vem respeitosamente.</w:t></w:p>']]));
  escolher(documento);
  await clicar('Abrir Word ou PDF');
  await aparece('Petição.docx');
  expect(await texto().inputValue()).toBe('O autor vem respeitosamente.\n');

  // Ten characters 3,500 times make 35,000, which is 5,000 over the limit, so the page must cut
  // the text and say so.
  const contrato = { titulo: 'Contrato', texto: 'Cláusula. '.repeat(3500) };
  await pagina.evaluate((dados) => vestorin.salvarMinuta(dados), contrato);
  await clicar('Gerador de documentos');
  await clicar('Revisar com IA');
  await aparece('ficaram os primeiros 30.000 caracteres');
  expect(await texto().inputValue()).toBe(contrato.texto.slice(0, 30_000));
  // A file takes the draft's place.
  await clicar('Abrir Word ou PDF');
  await aparece('Petição.docx');
  expect(await pagina.getByLabel('Minuta', { exact: true }).inputValue()).toBe('');

  await clicar('Analisar com IA');
  await aparece('Marque a autorização.');
  // Without the authorization not a single request may have gone out.
  expect(fontes.recebidos).toEqual([]);
  await autorizar();
  // A 404 from the model's service is told as a missing model, with its name.
  fontes.responder = () => 404;
  await clicar('Analisar com IA');
  await aparece('Falta o modelo qwen3:1.7b. Baixe-o no Ollama.');

  // The answer hesitates within a character.
  let continuar = () => {};
  fontes.responder = () => (saida: ServerResponse) => {
    const bytes = Buffer.from(JSON.stringify(analise('1. "vem respeitosamente" → "vem": concisão').json));
    // "ã" takes two bytes in UTF-8 and `indexOf` gives the first, so the cut falls between them.
    // Decoding each piece by itself would spoil the letter.
    const meio = bytes.indexOf('ã') + 1;
    saida.write(bytes.subarray(0, meio));
    continuar = () => saida.end(bytes.subarray(meio));
  };
  await clicar('Analisar com IA');
  await aparece('A IA está lendo…');
  expect(await pagina.getByRole('button', { name: 'Analisar com IA' }).isDisabled()).toBe(true);
  // The request answered with 404 and this one make two. `continuar` does nothing until the second
  // has arrived, so it must not be called earlier.
  await expect.poll(() => fontes.recebidos.length).toBe(2);
  continuar();
  await aparece('"vem": concisão');
  await aparece('Sugestões de IA: confira-as.');
  await clicar('Copiar sugestões');
  await aparece('Sugestões copiadas.');
});

test('case law comes with the way to its official source', async () => {
  // Two services answer through one function: the model under `/api/chat`, and the collection,
  // which is first asked for its tools and then for a search. `FONTE` is declared further down,
  // which works because the function runs only after the click.
  fontes.responder = ({ corpo, endereco }) => {
    if (endereco.endsWith('/api/chat')) return analise('A súmula trata de reexame de prova.');
    const { method } = JSON.parse(corpo);
    const ferramenta = { name: 'busca', inputSchema: { properties: { q: {} } } };
    const result = method === 'tools/list' ? { tools: [ferramenta] } : { content: [{ type: 'text', text: FONTE }] };
    return { json: { result } };
  };
  const FONTE = 'Súmula 7: https://www.stj.jus.br/sumula-7';
  await pagina.getByLabel('O que deseja fazer?').selectOption('2. Verificar jurisprudência');
  // Changing the task clears both the text and the consent, which was given for another use.
  expect([await texto().inputValue(), await pagina.getByLabel(/^Autorizo a busca/).isChecked()]).toEqual(['', false]);
  expect(await pagina.getByRole('button', { name: 'Abrir Word ou PDF' }).isVisible()).toBe(false);
  await texto().fill('Súmula 7 do STJ');
  await autorizar();
  await clicar('Analisar com IA');
  await aparece('A IA pode inventar julgados');
  await clicar('Consultar www.stj.jus.br');
  await expect.poll(() => readFileSync(abertos, 'utf8')).toBe('https://www.stj.jus.br/sumula-7\n');
  // The link to the source stands apart from the answer, whose text stays as the model wrote it.
  expect(await resposta().textContent()).toBe('A súmula trata de reexame de prova.');
});

test('the next document of a lawsuit is thought out while one reads along, and a failure leaves nothing behind', async () => {
  const cliente = { cliente: 'Ótica Íris', area: 'Civil', responsavel: 'Helena Prado' };
  const { id } = salvarProcesso(computador.dados, cliente);
  // One line of Ollama's stream. With `fim` the line is the last and carries the reason for
  // stopping, and `length` means that the limit cut it off.
  const parte = (content: string, fim?: string) =>
    `${JSON.stringify({ message: { content }, done: Boolean(fim), done_reason: fim })}\n`;
  let terminar = () => {};
  fontes.responder = ({ endereco }) => {
    if (endereco.endsWith('/api/tags')) return { json: { models: [{ name: 'qwen3:1.7b' }] } };
    return (saida: ServerResponse) => {
      // The first piece must be on the page before the end is sent; `terminar` sends the rest when
      // the test wants it.
      saida.write(parte('Comece pelos fatos. '.repeat(12)));
      terminar = () => saida.end(parte('Junte a procuração.', 'length'));
    };
  };
  await pagina.goto(`https://vestorin.invalid/painel.html?modulo=assistente&acao=roteiro&processoId=${id}`);
  const roteiro = pagina.getByRole('region', { name: 'Roteiro' });
  await clicar('Pedir roteiro');
  await roteiro.getByText('Comece pelos fatos.').waitFor();
  terminar();
  await roteiro.getByText('Junte a procuração.').waitFor();
  await roteiro.getByText('A resposta foi cortada antes do fim.').waitFor();

  const { responder } = fontes;
  // The model is still listed as before and only the answer fails, so the error comes after the
  // request has begun.
  fontes.responder = (pedido) => (pedido.endereco.endsWith('/api/tags') ? responder(pedido) : 500);
  await clicar('Pedir roteiro');
  await aparece('O Ollama falhou.');
  // The earlier outline must not remain and pass for the result of the failed request.
  await roteiro.waitFor({ state: 'hidden' });
});

test.runIf(temCofre)('the cloud service’s key is kept where nobody reads it', async () => {
  // An empty list of models means that Ollama runs but has nothing to answer with.
  fontes.responder = () => ({ json: { models: [] } });
  await clicar('Integrações');
  await aparece('O Ollama está aberto, mas falta o modelo');
  const campo = pagina.getByLabel('Chave da OpenAI');
  await campo.fill('errada');
  await pagina.keyboard.press('Enter');
  await aparece('Esta não é uma chave da OpenAI: ela começa com sk-');
  await campo.fill(CHAVE);
  await clicar('Salvar chave');
  await aparece('Chave da OpenAI: guardada');
  await pagina.getByLabel('IA que responde').selectOption('openai');
  await clicar('Usar esta IA');
  await aparece('A chave está guardada');
  await clicar('Fechar');

  const content = [{ type: 'output_text', text: 'Posse por quinze anos.' }];
  // The answer cites no source, so the page must say that none is official.
  fontes.responder = () => ({ json: { output: [{ type: 'message', content }] } });
  await pagina.getByLabel('O que deseja fazer?').selectOption('3. Pesquisar direito na internet');
  await texto().fill('Usucapião extraordinária');
  await pagina.getByLabel('Autorizo o envio deste texto à OpenAI').check();
  await clicar('Analisar com IA');
  await aparece('Nenhuma fonte oficial');
  expect(fontes.recebidos.at(-1)).toMatchObject({
    endereco: 'https://api.openai.com/v1/responses',
    cabecalhos: { authorization: `Bearer ${CHAVE}` },
  });
  // The key did reach the service in the header, and it must appear in none of these: the stored
  // files, the log and the page.
  const visto = [tudoQueGuarda(computador), aplicativo.registro(), await pagina.content()].join('\n');
  expect(visto).not.toContain(CHAVE);

  await clicar('Integrações');
  // The field is empty now while a key is stored. Saving asks first, and cancelling must leave the
  // key in place.
  await clicar('Salvar chave');
  await pagina.getByRole('alertdialog').getByRole('button', { name: 'Cancelar' }).click();
  await aparece('Chave da OpenAI: guardada');
  await clicar('Excluir chave');
  await aparece('Chave da OpenAI: nenhuma');
  await clicar('Fechar');
});

test('where the cloud is on trial and no collection is named, nobody is sent to either', async () => {
  // No address for a collection is given here, unlike above, so the choice of tasks has to stay
  // hidden.
  const entregue = novoComputador({ VESTORIN_MODO_HOMOLOGACAO: '0' });
  const outro = await abrirAplicativo(entregue);
  try {
    await entrar(outro.pagina);
    await outro.pagina.getByRole('button', { name: 'Revisor Jurídico IA' }).click();
    await outro.pagina.getByLabel('Texto', { exact: true }).waitFor();
    expect(await outro.pagina.getByLabel('O que deseja fazer?').isVisible()).toBe(false);
    await outro.pagina.getByRole('button', { name: 'Integrações' }).click();
    await outro.pagina.getByText('Instale-o, baixe o modelo qwen3:1.7b e deixe-o aberto.').waitFor();
    expect(await outro.pagina.getByRole('dialog').textContent()).not.toContain('OpenAI');
    // A choice from before can be undone.
    await outro.pagina.evaluate(() => vestorin.configurarProvedorIA('openai'));
    // The choice was made past the form, which does not offer OpenAI here. After the reload the
    // page must explain it and lead to the way back.
    await outro.pagina.reload();
    await outro.pagina.getByText('A OpenAI está desligada aqui. Escolha a IA deste computador.').waitFor();
    await outro.pagina.getByRole('button', { name: 'Abrir Integrações' }).click();
    await outro.pagina.getByRole('button', { name: 'Usar esta IA' }).click();
    await outro.pagina.getByText('IA escolhida: a deste computador').waitFor();
    await outro.pagina.getByRole('button', { name: 'Fechar' }).click();
    await outro.pagina.getByLabel('Texto', { exact: true }).waitFor();
  } finally {
    // Runs also when a step above fails, so that no application or folder is left over.
    await outro.fechar();
    await apagarPassageira(entregue.casa);
  }
});
