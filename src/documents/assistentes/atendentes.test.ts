/*
 * Exercises the handlers together with the real usage control, the real limit on searches and a
 * folder for what they save, while dialogs, key storage and office records are stubs. Answers come
 * from sources opened once for the file, whose list of received requests is emptied before each
 * test. The steps within a test build on each other: a provider chosen through a handler stays
 * saved, and counts add up, so their order matters.
 */
import { afterAll, beforeEach, expect, test, vi } from 'vitest';
import { criarFontes } from '../../../testing/fontes.js';
import { novaPasta } from '../../../testing/pasta-de-testes.js';
import { pedir } from '../../research/rede.js';
import { criarLimiteDoAcervo } from './advocacia-aberta.js';
import { atendentesDeIA } from './atendentes.js';
import { criar as criarControle } from './controle-ia-nuvem.js';

const fontes = await criarFontes();
afterAll(fontes.fechar);
beforeEach(() => {
  fontes.recebidos.length = 0;
});

const pedido = { janela: undefined };
/**
 * Each call takes a new folder, so the saved provider and the usage counted by one set of handlers
 * don't reach another.
 */
function iniciar(configuracao: object = {}) {
  const pasta = novaPasta();
  const abrirEndereco = vi.fn(async () => undefined);
  const ajustes = {
    modoHomologacao: true,
    openaiApiKey: 'sk-x',
    permitirDadosNaNuvem: false,
    acervoUrl: '',
    ia: { ollamaUrl: 'http://localhost:11434' },
  };
  const atendentes = atendentesDeIA({
    pasta,
    configuracao: { ...ajustes, ...configuracao },
    controle: criarControle({ base: pasta }),
    limitarAcervo: criarLimiteDoAcervo(),
    guardarChave: () => ({ configurada: true }),
    datajudHabilitado: () => false,
    escritorio: { processos: () => [], tarefas: () => [], minutas: () => [] },
    pedir,
    lerSaida: async () => '',
    dialogos: { abrir: async () => undefined, salvar: async () => undefined },
    abrirEndereco,
    contarAQuemPediu: () => undefined,
  });
  return { ...atendentes, abrirEndereco };
}

test('a review needs a yes, and for the cloud its switch, leave to send documents away, and room under the caps', async () => {
  const ia = iniciar();
  // The fields in `dados` replace valid defaults, and the second argument lets the same request
  // run against another set of handlers.
  const revisar = (dados: object, { revisorExecutar } = ia) =>
    (async () => revisorExecutar(pedido, { tipo: 'revisao', texto: 'Petição', consentiu: true, ...dados }))();
  // Consent has to be the boolean: the text 'true' is refused.
  await expect(revisar({ consentiu: 'true' })).rejects.toThrow('Marque a autorização');
  expect(ia.revisorEstado(pedido)).toEqual({ provedor: 'ollama', nuvem: true, pesquisa: 'acervo' });
  ia.configurarProvedorIA(pedido, 'openai');
  // `toEqual` ignores fields that are undefined, so the absent `pesquisa` means that nothing
  // blocks a search here.
  expect(ia.revisorEstado(pedido)).toEqual({ provedor: 'openai', nuvem: true, revisao: 'dados' });
  await expect(revisar({ provedor: 'ollama' })).rejects.toThrow('A IA escolhida mudou.');
  const semNuvem = iniciar({ modoHomologacao: false });
  // Nobody is sent to a provider that would be refused.
  expect(semNuvem.revisorEstado(pedido)).toEqual({ provedor: 'ollama', nuvem: false, pesquisa: 'nunca' });
  semNuvem.configurarProvedorIA(pedido, 'openai');
  expect(semNuvem.revisorEstado(pedido)).toMatchObject({ revisao: 'nuvem', pesquisa: 'nunca' });
  // This refusal comes from the handler itself, before the shared review code is called.
  await expect(revisar({}, semNuvem)).rejects.toThrow('A OpenAI está desligada aqui.');
  await expect(revisar({})).rejects.toThrow('Documentos não são enviados à OpenAI.');
  expect(() => ia.configurarProvedorIA(pedido, 'OPENAI')).toThrow('Provedor de IA inválido');
  // All the refusals above happened before any request went out.
  expect(fontes.recebidos).toEqual([]);

  const content = [{ type: 'output_text', text: 'Posse.' }];
  // The usage has no `output_tokens`, which the control counts as 0.
  fontes.responder = () => ({ json: { output: [{ type: 'message', content }], usage: { input_tokens: 3 } } });
  expect(await revisar({ tipo: 'pesquisa', texto: 'Usucapião' })).toMatchObject({
    texto: 'Posse.',
    controleConsumo: { consultasHoje: 1, tokensEntrada: 3 },
  });
  // Thought to its limit and wrote nothing: charged, and so counted.
  fontes.responder = () => ({ json: { output: [], usage: { input_tokens: 4 } } });
  await expect(revisar({ tipo: 'pesquisa', texto: 'Usucapião' })).rejects.toThrow(
    'A IA não respondeu nada. Tente de novo.',
  );
  // The failed search adds its 4 tokens to the first 3, and its request to the count, because the
  // control also reads the usage that an error carries.
  expect(ia.consumoAssistente(pedido)).toMatchObject({ consultasHoje: 2, tokensEntrada: 7 });

  // The model of this computer costs nothing, whatever the cloud's caps say.
  ia.configurarProvedorIA(pedido, 'ollama');
  fontes.responder = () => ({ json: { message: { content: 'Bom texto.' } } });
  // With 2 requests already counted and a daily cap of 15, the fourteenth review would be refused
  // if local ones counted.
  for (let vez = 0; vez < 14; vez++) await revisar({});
  expect(ia.consumoAssistente(pedido)).toMatchObject({ consultasHoje: 2 });
});

test('searches of the public collection share one limit, whoever makes them', async () => {
  const ia = iniciar();
  // The handler can throw before it returns a promise; the async wrapper turns that into a
  // rejection.
  const perguntar = () =>
    (async () => ia.perguntarAssistente(pedido, { requisicaoId: 'a', modelo: 'cloud:x', usarAdvocaciaAberta: true }))();
  // The limit is taken before the question is checked, so six questions refused for lack of
  // permission still use up the minute.
  for (let vez = 0; vez < 6; vez++) await expect(perguntar()).rejects.toThrow('Autorize o envio à OpenAI.');
  await expect(perguntar()).rejects.toThrow('São até seis pesquisas por minuto.');
  expect(() => ia.pesquisarAdvocaciaAberta(pedido, 'usucapião')).toThrow('São até seis pesquisas por minuto.');
  expect(() => ia.perguntarAssistente(pedido, { requisicaoId: 'a b' })).toThrow('Identificador de pedido inválido');
});

test('only an official source is opened', async () => {
  const ia = iniciar();
  expect(() => ia.abrirFonteAdvocacia(pedido, 'https://jus.br.example')).toThrow(
    'Este endereço não é de uma fonte oficial',
  );
  await ia.abrirFonteAdvocacia(pedido, 'https://STJ.jus.br');
  // One call in all: the refused address never got here, and the accepted one arrives in its
  // normalized form.
  expect(ia.abrirEndereco.mock.calls).toEqual([['https://stj.jus.br/']]);
});
