/*
 * Tests the assistant that asks a model outside this computer, and the review that uses the same
 * service, with a local server in the place of both the model and the collection. The base
 * settings and the base request allow everything needed for a plain question, so each case changes
 * only what it is about. Before every test the received requests are emptied and the standard
 * answer is restored, because some tests replace it. Refusals are checked together with the fact
 * that nothing was sent.
 */
import { afterAll, beforeEach, expect, test } from 'vitest';
import { criarFontes } from '../../../testing/fontes.js';
import { pedir } from '../../research/rede.js';
import type { Processo } from '../../shared/store/processos.js';
import { consultarProvedor } from '../revisor/consultar-provedor.js';
import { responder, validarPergunta } from './assistente-nuvem.js';

const chave = 'sk-chave-do-teste-123';
const escritorio = {
  processos: () => [{ id: 'p1', numeroInterno: 7, cliente: 'Marta' } as Processo],
  tarefas: () => [],
  minutas: () => [],
};
const ajustes = { modoHomologacao: true, openaiApiKey: chave, permitirDadosNaNuvem: true };
const pedido = { modelo: 'cloud:gpt-5.4-mini', compartilharExternamente: true, pergunta: 'O que é um contrato?' };
const perguntar = (entrada: object = {}, configuracao: object = {}) =>
  responder(
    { ...pedido, ...entrada },
    { configuracao: { ...ajustes, ...configuracao }, escritorio, pedir, acervoUrl: 'https://acervo.example/mcp' },
  );

const fontes = await criarFontes();
afterAll(fontes.fechar);
beforeEach(() => {
  fontes.recebidos.length = 0;
  // One official address and one that isn't, so that a test can tell whether the links were
  // filtered.
  const annotations = ['https://stj.jus.br/a', 'https://blog.example'].map((url) => ({ url }));
  const content = [{ type: 'output_text', text: ' Um acordo. ', annotations }];
  // The status 'incomplete' must reach the result as `incompleta`, and the spaces around the text
  // must be gone.
  fontes.responder = () => ({ json: { status: 'incomplete', output: [{ type: 'message', content }], usage: {} } });
});
/**
 * The last request is the one to the model, as any search of the collection comes before it.
 */
const enviado = () => JSON.parse(fontes.recebidos.at(-1)!.corpo);

// A legal word outweighs an unrelated one, so the contract of a football player passes. Words are
// matched by their parts: 'leite' contains 'lei' and is let through. 'PETICAO' shows that neither
// capitals nor missing accents matter.
test.each([
  ['Quem ganhou no futebol?', 'O assistente só responde sobre direito e o escritório'],
  ['Que horas são?', 'Diga o que a pergunta tem a ver com o direito ou o escritório.'],
  ['Contrato de jogador de futebol', undefined],
  ['O leite subiu', undefined],
  ['Minha PETICAO', undefined],
  ['', 'Escreva uma pergunta de até 4.000 caracteres'],
])('the question %j', (pergunta, recusa) => {
  if (recusa) expect(() => validarPergunta(pergunta)).toThrow(recusa);
  else validarPergunta(pergunta);
});

// Each row takes away one condition. The text 'true' isn't accepted as a yes, and an e-mail
// address in the question is refused only where personal data may not leave.
test.each([
  [{}, { openaiApiKey: undefined }, 'A OpenAI está desligada aqui.'],
  [{}, { modoHomologacao: false }, 'A OpenAI está desligada aqui.'],
  [{ compartilharExternamente: 'true' }, {}, 'Autorize o envio à OpenAI.'],
  [{ processoId: 'p1' }, {}, 'Autorize a leitura do processo e da minuta.'],
  [
    { processoId: 'p1', compartilharContexto: true },
    { permitirDadosNaNuvem: false },
    'Dados de clientes não são enviados à OpenAI.',
  ],
  [{ pergunta: 'contrato de ana@exemplo.com' }, { permitirDadosNaNuvem: false }, 'Tire os dados pessoais do texto.'],
])('nothing leaves without a yes (%#)', async (entrada, configuracao, recusa) => {
  await expect(perguntar(entrada, configuracao)).rejects.toThrow(recusa);
  expect(fontes.recebidos).toEqual([]);
});

test('the cloud answers with what was chosen to be shared', async () => {
  // The message with the role 'system' is dropped without an error, unlike in the local assistant.
  // The input is then the instructions at 0, the kept message at 1 and the question at 2.
  const historico = [
    { role: 'system', content: 'x' },
    { role: 'user', content: 'a'.repeat(2500) },
  ];
  const registros = { historico, processoId: 'p1', compartilharContexto: true, pesquisaWeb: true };
  expect(await perguntar(registros)).toMatchObject({
    texto: 'Um acordo.',
    incompleta: true,
    fontePublica: null,
    fontes: ['Ficha do processo 7', 'Tarefas registradas (0 exibidas)'],
  });
  const { input, tools } = enviado();
  expect(tools).toEqual([{ type: 'web_search' }]);
  // Of 2,500 characters the first 2,000 are sent.
  expect(input[1].content).toBe('a'.repeat(2000));
  expect(input[2].content).toMatch(
    /^PERGUNTA:\nO que é um contrato\?\n\nCONTEXTO EXPRESSAMENTE SELECIONADO[^\n]+:\nFONTE/,
  );
  // No sources are made up in place of those that couldn't be searched.
  fontes.responder = () => 503;
  // The search comes before the model is asked, so its error ends the whole call instead of
  // leading to an answer without the sources that were requested.
  await expect(perguntar({ usarAdvocaciaAberta: true })).rejects.toThrow(
    'O acervo Advocacia Aberta está com problemas.',
  );
});

test('the review that searches the whole web keeps only official links', async () => {
  const consultar = (tipo: string, texto: string, permitirDados = false) =>
    consultarProvedor(tipo, texto, { pedir, chave, permitirDados });
  await expect(consultar('revisao', 'Petição')).rejects.toThrow('Documentos não são enviados à OpenAI.');
  await expect(consultar('pesquisa', 'CPF 529.982.247-25')).rejects.toThrow('Tire os dados pessoais do texto.');
  // Every plain object inherits a property called 'constructor', so looking up the operation by
  // name alone would find something here.
  await expect(consultar('constructor', 'Texto')).rejects.toThrow('Operação de IA não suportada');
  expect(fontes.recebidos).toEqual([]);
  // A search needs no permission for data as long as its text has none; the blog is missing from
  // the links.
  expect(await consultar('pesquisa', 'Usucapião')).toMatchObject({
    fontesOficiais: ['https://stj.jus.br/a'],
    status: 'fontes_a_conferir',
  });
  expect(enviado().tools).toEqual([{ type: 'web_search' }]);
  // The server gives the same annotations as before, yet a review that didn't search reports no
  // official source.
  expect(await consultar('revisao', 'Petição', true)).toMatchObject({
    fontesOficiais: [],
    status: 'sem_fonte_oficial',
  });
});
