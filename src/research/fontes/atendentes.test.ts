/*
 * Exercises the handlers built by `atendentesDeFontes` against a fake source server and a fresh
 * folder. Each test sets `fontes.responder` to decide what the server replies, calls a handler,
 * then checks the result together with `fontes.recebidos`, the requests that really went out.
 * Pages that would open in a browser land in `abertos` instead. The setup rebuilds all of this
 * before each test, so request indexes start at zero.
 */
import { readFileSync, writeFileSync } from 'node:fs';
import { join } from 'node:path';
import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { criarFontes } from '../../../testing/fontes.js';
import { novaPasta } from '../../../testing/pasta-de-testes.js';

const pedido = { janela: undefined };
const NUMERO = '0001234-72.2024.8.19.0001';
/**
 * The longest period allowed: 1 January to 1 February is 32 days with both ends counted. The table
 * of refused queries goes one day further, to 2 February.
 */
const MES = { inicio: '2024-01-01', fim: '2024-02-01' };

let fontes: Awaited<ReturnType<typeof criarFontes>>;
let pasta: string;
let abertos: string[];
let atendentes: ReturnType<typeof import('./atendentes.js').atendentesDeFontes>;
// The module registry is reset before the import, so `atendentes.js` is evaluated anew and nothing
// it holds at module level, such as a remembered answer, passes from one test to the next.
beforeEach(async () => {
  fontes = await criarFontes();
  pasta = novaPasta();
  abertos = [];
  vi.resetModules();
  const { atendentesDeFontes } = await import('./atendentes.js');
  atendentes = atendentesDeFontes({ pasta, abrirEndereco: async (endereco) => void abertos.push(endereco) });
});
afterEach(() => fontes.fechar());

test('a gazette query answers its first communications and stays in the history', async () => {
  const comunicacao = {
    id: 9,
    hash: 'aB3dE6gH',
    numero_processo: '00012347220248190001',
    tipoComunicacao: 'Citação',
    nomeOrgao: '1ª Vara',
    data_disponibilizacao: '2024-01-15',
    texto: 'Fica citada',
    destinatarios: [{ nome: 'ANA SOUZA' }, { nome: 'JOÃO LIMA' }],
  };
  // The server sends more than one page holds: `total` keeps the reported 57 while `items` is cut
  // to 40. The entries share one id, so the 40 also show that equal ones aren't merged.
  fontes.responder = () => ({ json: { count: 57, items: Array(57).fill(comunicacao) } });
  const resposta = await atendentes.consultaDJEN(pedido, { numeroProcesso: NUMERO, ...MES });
  expect(resposta).toMatchObject({ total: 57, fonte: 'DJEN' });
  expect(resposta.items).toHaveLength(40);
  expect(resposta.items[0]).toEqual({
    id: '9',
    hash: 'aB3dE6gH',
    processo: '00012347220248190001',
    tipo: 'Citação',
    orgao: '1ª Vara',
    data: '2024-01-15',
    destinatario: 'ANA SOUZA, JOÃO LIMA',
  });
  // The number travels as bare digits, and the page size asked for matches the 40 items returned.
  expect(fontes.recebidos[0]!.endereco).toBe(
    'https://comunicaapi.pje.jus.br/api/v1/comunicacao?numeroProcesso=00012347220248190001&dataDisponibilizacaoInicio=2024-01-01&dataDisponibilizacaoFim=2024-02-01&itensPorPagina=40&pagina=1',
  );
  // `resultados` records the reported total, not the 40 items shown; `uf` stays empty for a query
  // by lawsuit number.
  expect(await atendentes.historicoPesquisas(pedido)).toMatchObject([
    { fonte: 'DJEN/CNJ', identificador: '00012347220248190001', uf: '', ...MES, resultados: 57 },
  ]);

  // Who repeats it at once has the same answer.
  expect(await atendentes.consultaDJEN(pedido, { numeroProcesso: NUMERO, ...MES })).toMatchObject({ total: 57 });
  // '123' lacks the 20 digits and is left out, so the query falls back on the OAB number, stripped
  // of its dot, with the state in capitals. Finding it at index 1 also proves that the repeated
  // query above sent no request.
  await atendentes.consultaDJEN(pedido, { numeroProcesso: '123', numeroOab: '123.456', ufOab: 'rj', ...MES });
  expect(fontes.recebidos[1]!.endereco).toMatch(/\?numeroOab=123456&ufOab=RJ&/);
});

test('the history keeps the newest 150; a failed query and a damaged file change nothing in it', async () => {
  // The file is filled to its limit with identifiers '0' to '149', oldest first, so one more entry
  // must push out '0'.
  const arquivo = join(pasta, 'consultas-publicas-historico.json');
  writeFileSync(arquivo, JSON.stringify(Array.from({ length: 150 }, (_, indice) => ({ identificador: `${indice}` }))));
  fontes.responder = () => 404;
  const consultar = (numeroOab: string) => atendentes.consultaDJEN(pedido, { numeroOab, ufOab: 'SP', ...MES });
  await expect(consultar('1')).rejects.toThrow('O DJEN respondeu sem as publicações');
  // An empty list is a valid answer and enters the history, unlike the 404 before it.
  fontes.responder = () => ({ json: { data: [] } });
  await consultar('2');
  const historico = await atendentes.historicoPesquisas(pedido);
  expect(historico).toHaveLength(150);
  // The '1' is the seeded entry, now the oldest, and '2' is the query just made. Had the failed
  // query been recorded too, the seeded '1' would have dropped out and the first would be '2'.
  expect([historico[0]!.identificador, historico.at(-1)!.identificador]).toEqual(['1', '2']);

  // Unreadable history makes the query fail rather than start an empty list, which would overwrite
  // what could still be recovered by hand.
  writeFileSync(arquivo, '[{');
  await expect(consultar('3')).rejects.toThrow('O arquivo consultas-publicas-historico.json está danificado.');
  expect(readFileSync(arquivo, 'utf8')).toBe('[{');
});

test.each([
  [{ numeroProcesso: '123', ...MES }, 'Informe o número CNJ, com 20 dígitos, ou o número e a UF da OAB.'],
  [
    { numeroOab: '1234567890', ufOab: 'SP', ...MES },
    'Informe o número CNJ, com 20 dígitos, ou o número e a UF da OAB.',
  ],
  [{ numeroProcesso: NUMERO, inicio: '2024-02-01', fim: '2024-01-01' }, 'Confira as datas do período.'],
  [{ numeroProcesso: NUMERO, inicio: '01/02/2024', fim: '2024-03-01' }, 'Confira as datas do período.'],
  [{ numeroProcesso: NUMERO, inicio: '0024-02-01', fim: '0024-02-20' }, 'Confira as datas do período.'],
  [{ numeroProcesso: NUMERO, inicio: '2024-01-01', fim: '2024-02-02' }, 'O DJEN só mostra 32 dias de cada vez.'],
  [undefined, 'Informe o número CNJ, com 20 dígitos, ou o número e a UF da OAB.'],
])('%j: %s', async (consulta, mensagem) => {
  await expect(atendentes.consultaDJEN(pedido, consulta)).rejects.toThrow(mensagem);
  // Refusal comes before any request. That covers a well-formed date with the year 0024 and a
  // missing query object, not only wrong formats.
  expect(fontes.recebidos).toEqual([]);
});

test('a postal code gives its address', async () => {
  // The service reports an unknown code in the body, with the text 'true' rather than a boolean,
  // so the handler can't rely on the HTTP status.
  fontes.responder = ({ endereco }) => ({
    json: endereco.includes('99999999')
      ? { erro: 'true' }
      : { cep: '20040-002', logradouro: 'Rua A', localidade: 'Rio' },
  });
  // The reply has no district, which must come out as an empty string, not undefined.
  expect(await atendentes.consultaCep(pedido, '20040-002')).toMatchObject({
    cep: '20040-002',
    endereco: 'Rua A',
    bairro: '',
    cidade: 'Rio',
  });
  expect(fontes.recebidos[0]!.endereco).toBe('https://viacep.com.br/ws/20040002/json/');
  await expect(atendentes.consultaCep(pedido, '99999-999')).rejects.toThrow('CEP não encontrado.');
  await expect(atendentes.consultaCep(pedido, '2004')).rejects.toThrow('O CEP tem 8 dígitos.');
});

test('only known pages open in the browser', async () => {
  await atendentes.abrirPortalPublico(pedido, 'tcu');
  await atendentes.abrirPortalPublico(pedido, 'dje');
  await atendentes.abrirResultadoPesquisa(pedido, 'https://comunica.pje.jus.br');
  // The address given above without a final slash is opened in its normalised form, the same one
  // that 'dje' leads to.
  const gazeta = 'https://comunica.pje.jus.br/';
  expect(abertos).toEqual(['https://portal.tcu.gov.br/', gazeta, gazeta]);
  // 'constructor' is inherited by ordinary objects, so a plain property lookup would find
  // something; it must be refused like any unknown key. Both refusals are thrown synchronously,
  // hence the wrapping functions instead of `rejects`.
  expect(() => atendentes.abrirPortalPublico(pedido, 'constructor')).toThrow('Este endereço não é de um site oficial.');
  expect(() => atendentes.abrirResultadoPesquisa(pedido, 'file:///etc/passwd')).toThrow('não é de um site oficial');
  expect(abertos).toHaveLength(3);
});

test('an index gives one change a month', async () => {
  // March comes twice and its first value wins, April has no value and is skipped. Decimals may
  // use a comma or a point, and '1.234,56' becomes 1234.56. June lies past the requested end yet
  // is kept: the period shapes the request and doesn't filter the reply.
  fontes.responder = () => ({
    json: [
      { data: '01/03/2024', valor: '0,43' },
      { data: '02/03/2024', valor: '0.99' },
      { data: '01/04/2024' },
      { data: '01/05/2024', valor: '-0.1' },
      { data: '01/06/2024', valor: '1.234,56' },
    ],
  });
  expect(await atendentes.indiceEconomico(pedido, 'IPCA', '2024-03', '2024-05')).toEqual([
    { mes: '2024-03', percentual: 0.43 },
    { mes: '2024-05', percentual: -0.1 },
    { mes: '2024-06', percentual: 1234.56 },
  ]);
  // Months are sent as their first day, in day/month/year order with the slashes encoded.
  expect(fontes.recebidos[0]!.endereco).toBe(
    'https://api.bcb.gov.br/dados/serie/bcdata.sgs.433/dados?formato=json&dataInicial=01%2F03%2F2024&dataFinal=01%2F05%2F2024',
  );
  // The end is fixed at March 2024, so a start in May is a reversed period.
  const pedir = (indice: string, inicio: string) => atendentes.indiceEconomico(pedido, indice, inicio, '2024-03');
  await expect(pedir('IPCA-E', '2024-03')).rejects.toThrow('Índice não suportado');
  await expect(pedir('ipcae', '2024-05')).rejects.toThrow('Período inválido (AAAA-MM).');
  fontes.responder = () => ({ json: { erro: 'em manutenção' } });
  await expect(pedir('ipcae', '2024-02')).rejects.toThrow(
    'O Banco Central respondeu de um jeito que o Vestorin não entende.',
  );
  // Nothing of the period has been published yet.
  fontes.responder = () => 404;
  // A 404 here means an empty list, while the gazette query treats the same status as a failure.
  expect(await pedir('ipcae', '2024-03')).toEqual([]);
});
