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
  const annotations = ['https://stj.jus.br/a', 'https://blog.example'].map((url) => ({ url }));
  const content = [{ type: 'output_text', text: ' Um acordo. ', annotations }];
  fontes.responder = () => ({ json: { status: 'incomplete', output: [{ type: 'message', content }], usage: {} } });
});
const enviado = () => JSON.parse(fontes.recebidos.at(-1)!.corpo);

test.each([
  ['Quem ganhou no futebol?', 'exclusivo para temas jurídicos'],
  ['Que horas são?', 'Descreva a relação'],
  ['Contrato de jogador de futebol', undefined],
  ['O leite subiu', undefined],
  ['Minha PETICAO', undefined],
  ['', 'Informe uma pergunta'],
])('the question %j', (pergunta, recusa) => {
  if (recusa) expect(() => validarPergunta(pergunta)).toThrow(recusa);
  else validarPergunta(pergunta);
});

test.each([
  [{}, { openaiApiKey: undefined }, 'IA em nuvem não configurada.'],
  [{}, { modoHomologacao: false }, 'IA em nuvem não configurada.'],
  [{ compartilharExternamente: 'true' }, {}, 'Confirme o envio'],
  [{ processoId: 'p1' }, {}, 'Confirme a seleção dos registros.'],
  [{ processoId: 'p1', compartilharContexto: true }, { permitirDadosNaNuvem: false }, 'bloqueado'],
  [{ pergunta: 'contrato de ana@exemplo.com' }, { permitirDadosNaNuvem: false }, 'Remova dados pessoais'],
])('nothing leaves without a yes (%#)', async (entrada, configuracao, recusa) => {
  await expect(perguntar(entrada, configuracao)).rejects.toThrow(recusa);
  expect(fontes.recebidos).toEqual([]);
});

test('the cloud answers with what was chosen to be shared', async () => {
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
  expect(input[1].content).toBe('a'.repeat(2000));
  expect(input[2].content).toMatch(
    /^PERGUNTA:\nO que é um contrato\?\n\nCONTEXTO EXPRESSAMENTE SELECIONADO[^\n]+:\nFONTE/,
  );
  // No sources are made up in place of those that couldn't be searched.
  fontes.responder = () => 503;
  await expect(perguntar({ usarAdvocaciaAberta: true })).rejects.toThrow('Advocacia Aberta indisponível');
});

test('the review that searches the whole web keeps only official links', async () => {
  const consultar = (tipo: string, texto: string, permitirDados = false) =>
    consultarProvedor(tipo, texto, { pedir, chave, permitirDados });
  await expect(consultar('revisao', 'Petição')).rejects.toThrow('bloqueado por segurança');
  await expect(consultar('pesquisa', 'CPF 529.982.247-25')).rejects.toThrow('Retire dados de clientes');
  await expect(consultar('constructor', 'Texto')).rejects.toThrow('Operação de IA não suportada');
  expect(fontes.recebidos).toEqual([]);
  expect(await consultar('pesquisa', 'Usucapião')).toMatchObject({
    fontesOficiais: ['https://stj.jus.br/a'],
    status: 'fontes_a_conferir',
  });
  expect(enviado().tools).toEqual([{ type: 'web_search' }]);
  expect(await consultar('revisao', 'Petição', true)).toMatchObject({
    fontesOficiais: [],
    status: 'sem_fonte_oficial',
  });
});
