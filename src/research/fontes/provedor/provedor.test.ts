/*
 * Drives the paid source through its handlers, against a folder of its own and a fake network:
 * `fontes.responder` decides each answer and `fontes.recebidos` records what was sent. The tests
 * cover the settings, the stored key, both providers' queries and the messages for failures.
 * `comProvedor` stores a key, chooses a provider and hands back the query to run. `cofre` and
 * `ritmo` are shared with the handlers, so a test can change them after these are built.
 */
import { readdirSync, readFileSync, writeFileSync } from 'node:fs';
import { join } from 'node:path';
import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { criarFontes } from '../../../../testing/fontes.js';
import { novaPasta } from '../../../../testing/pasta-de-testes.js';
import { atendentesDoProvedor } from './atendentes.js';
import { criar } from './provedor.js';

const CHAVE = 'chave-secreta-1234';
const NUMERO = '0001234-72.2024.8.19.0001';
const pedido = { janela: undefined };

let fontes: Awaited<ReturnType<typeof criarFontes>>;
let pasta: string;
let cofre: boolean;
/**
 * `criar` keeps this very object and spreads it at each query, so a changed `tempoMs` counts from
 * the next query on.
 */
let ritmo: { tempoMs: number; intervaloMs: number; intervaloPollMs: number };
beforeEach(async () => {
  fontes = await criarFontes();
  pasta = novaPasta();
  cofre = true;
  ritmo = { tempoMs: 20_000, intervaloMs: 0, intervaloPollMs: 20 };
});
afterEach(() => {
  vi.restoreAllMocks();
  fontes.fechar();
});

const iniciar = () =>
  atendentesDoProvedor(
    criar({
      pasta,
      protecao: {
        cifrar: (texto) => Buffer.from(texto).reverse(),
        // Reversing twice restores the text. `Buffer.from` copies first, because `reverse` works
        // in place and would alter the caller's bytes.
        decifrar: (bytes) => Buffer.from(bytes).reverse().toString(),
      },
      cofreDisponivel: () => cofre,
      ritmo,
    }),
  );

async function comProvedor(provedor: string) {
  const atendentes = iniciar();
  // The spaces must be trimmed before the key is checked, since `eChave` takes none; the headers
  // expected below hold the bare key.
  await atendentes.provedorDefinirChave(pedido, ` ${CHAVE} `);
  expect(await atendentes.provedorConfigurar(pedido, provedor)).toMatchObject({ ativo: true });
  return (numero = NUMERO) =>
    atendentes.provedorTestar(pedido, numero) as Promise<{ encontrados: number; detalhe: string }>;
}

// `consultar` checks provider, vault, key, key format and number in this order, so each step here
// clears one obstacle and meets the next message.
test('the source is on while a provider, a key and its protection are there', async () => {
  const atendentes = iniciar();
  const nada = {
    provedor: '',
    provedores: ['judit', 'escavador'],
    cofreDisponivel: true,
    temChave: false,
    ativo: false,
  };
  expect(await atendentes.provedorResumo(pedido)).toEqual(nada);
  await expect(atendentes.provedorTestar(pedido, NUMERO)).rejects.toThrow('Nenhuma fonte paga foi escolhida.');
  expect(await atendentes.provedorConfigurar(pedido, ' JUDIT ')).toMatchObject({ provedor: 'judit', ativo: false });
  await expect(atendentes.provedorTestar(pedido, NUMERO)).rejects.toThrow('Falta a chave da fonte paga.');
  // `configurar` throws at once instead of returning a rejected promise, hence the wrapping
  // function.
  expect(() => atendentes.provedorConfigurar(pedido, 'outro')).toThrow('Use: judit, escavador.');

  const ligado = await atendentes.provedorDefinirChave(pedido, CHAVE);
  expect(ligado).toMatchObject({ temChave: true, ativo: true });
  expect(JSON.stringify(ligado)).not.toContain(CHAVE);
  // Reads the file of the choice as well as that of the key, which holds the protected bytes in
  // base64.
  for (const arquivo of readdirSync(pasta)) expect(readFileSync(join(pasta, arquivo), 'utf8')).not.toContain(CHAVE);
  await expect(atendentes.provedorTestar(pedido, '123')).rejects.toThrow('A fonte paga só pesquisa pelo número CNJ');

  expect(await atendentes.provedorConfigurar(pedido, '')).toMatchObject({ temChave: true, ativo: false });
  await atendentes.provedorConfigurar(pedido, 'judit');
  cofre = false;
  // The key file is still there: `lerChave` answers an empty string while the vault is away, so
  // `temChave` turns false.
  expect(await atendentes.provedorResumo(pedido)).toMatchObject({ cofreDisponivel: false, temChave: false });
  await expect(atendentes.provedorTestar(pedido, NUMERO)).rejects.toThrow(
    'Este computador não tem onde guardar a chave',
  );
  expect(() => atendentes.provedorDefinirChave(pedido, CHAVE)).toThrow('Este computador não tem onde guardar a chave');
  // With the vault back, `temChave: false` can only come from the removed file.
  cofre = true;
  expect(await atendentes.provedorRemover(pedido)).toMatchObject({ temChave: false });
  expect(fontes.recebidos).toEqual([]);
});

test('a key that no header takes is refused, also one stored before, and quoted nowhere', async () => {
  const testar = await comProvedor('escavador');
  // Nine characters are one too few and 4097 one too many; the others hold a space or a line
  // break, outside the range `\x21-\x7e`.
  for (const chave of ['nove12345', 'x'.repeat(4097), 'com espaço no meio', 'quebra\nde-linha']) {
    // Given an `Error`, `toThrow` compares the whole message, so a quoted key would fail here.
    expect(() => iniciar().provedorDefinirChave(pedido, chave)).toThrow(new Error('Esta chave não é válida.'));
  }
  // Written as `definirChave` would store it, reversed and in base64, but past its check. The
  // query must therefore check the key again after reading it.
  const valor = Buffer.from('quebra\nde-linha-secreta').reverse().toString('base64');
  writeFileSync(join(pasta, 'provedor-externo-chave.v1.json'), JSON.stringify({ versao: 1, valor }));
  await expect(testar()).rejects.toThrow(new Error('Esta chave não é válida.'));
  expect(fontes.recebidos).toEqual([]);
});

test('Judit is asked until it has read the court', async () => {
  const processo = {
    tribunal_acronym: 'TJRJ',
    classifications: [{ name: 'Procedimento  Comum' }],
    courts: [{ name: '1ª Vara' }],
    status: 'Ativo',
    parties: [{ name: 'ANA', side: 'Active' }, { name: 'RÉ' }, { name: 'LOJA' }],
    steps: [
      { step_date: '2024-01-05T10:00', content: 'Distribuído', step_id: 'a' },
      { step_date: 'em 06/01/2024', content: 'Concluso' },
      { content: 'sem data' },
    ],
  };
  // Neither a 500 nor an empty page ends the polling; the third reading brings the lawsuit.
  const leituras = [
    500,
    { json: { page_data: [] } },
    { json: [{ response_type: 'lawsuit', response_data: processo }] },
  ];
  // The POST opens the request and each GET takes the next reading. A fourth GET would find the
  // list empty.
  fontes.responder = ({ metodo }) => (metodo === 'POST' ? { json: { request_id: 'a/b' } } : leituras.shift()!);
  expect(await (await comProvedor('judit'))()).toEqual({
    ok: true,
    encontrados: 1,
    detalhe: '1 processo retornado pela Judit (API), com 2 partes e 2 movimentações.',
  });
  const [abertura, leitura] = fontes.recebidos;
  expect(abertura).toMatchObject({
    endereco: 'https://requests.prod.judit.io/requests',
    cabecalhos: { 'api-key': CHAVE },
  });
  expect(JSON.parse(abertura!.corpo)).toEqual({
    search: { search_type: 'lawsuit_cnj', search_key: NUMERO, on_demand: true, response_type: 'lawsuit' },
  });
  // The id `a/b` from the opening comes back encoded, as `a%2Fb`.
  expect(leitura!.endereco).toMatch(/\/responses\?request_id=a%2Fb&page=1$/);
});

test('Judit may end without the lawsuit, or not in time', async () => {
  const testar = await comProvedor('judit');
  // The responder looks this variable up at each GET, so assigning it changes what the next query
  // reads.
  let leitura: Awaited<ReturnType<typeof fontes.responder>> = {
    json: { data: [{ response_type: 'application_info' }] },
  };
  fontes.responder = ({ metodo }) => (metodo === 'POST' ? { json: { id: 1 } } : leitura);
  expect(await testar()).toMatchObject({
    encontrados: 0,
    detalhe: 'A Judit não encontrou o processo.',
  });
  leitura = (resposta) => {
    // Freezes the clock 20,000 ms ahead, so the time is up after one reading without a real wait.
    // The argument still gets the real time, because a spy calls through until it is given a
    // value.
    vi.spyOn(performance, 'now').mockReturnValue(performance.now() + ritmo.tempoMs);
    resposta.writeHead(500).end();
  };
  expect((await testar()).detalhe).toMatch(/^A Judit demorou a responder/);
  vi.restoreAllMocks();
  // Unlike a 500, a refused key ends the polling with an error.
  leitura = 401;
  await expect(testar()).rejects.toThrow('Judit: a chave foi recusada.');
});

test('Escavador answers at once, in more than one shape', async () => {
  const testar = await comProvedor('escavador');
  const fonte = {
    sigla_tribunal: 'TJRJ',
    envolvidos: [{ nome: 'ANA', polo: 'ATIVO' }],
    movimentacoes: [{ data: '2024-01-05', conteudo: 'Distribuído' }],
  };
  fontes.responder = () => ({ json: { numero_cnj: NUMERO, fontes: [fonte] } });
  expect((await testar()).detalhe).toMatch(/pelo Escavador \(API\), com 1 parte e 1 movimentação/);
  expect(fontes.recebidos[0]).toMatchObject({
    endereco: `https://api.escavador.com/api/v1/processos/numero_unico/${NUMERO}`,
    cabecalhos: { authorization: `Bearer ${CHAVE}` },
  });
  // A body that isn't JSON becomes `undefined` in `pedirAoProvedor`, and is told in `detalhe`
  // instead of thrown.
  fontes.responder = () => (r) => void r.end('<html>');
  expect((await testar()).detalhe).toMatch(/^O Escavador respondeu de um jeito que/);
});

// Refusals by status begin with the provider's name; failures of the request itself begin with
// `(escavador)`. 418 has no text of its own and falls to the default below 500. The responder that
// does nothing runs into its 100 ms limit, and 9 MiB exceed the 8 MiB allowed.
test.each<[responder: (typeof fontes)['responder'], mensagem: string, tempoMs?: number]>([
  [() => 402, 'Escavador: os créditos do plano acabaram.'],
  [() => 503, 'Escavador: o serviço está com problemas.'],
  [() => 418, 'Escavador: a consulta foi recusada.'],
  [() => () => undefined, '(escavador) A fonte demorou a responder. Tente de novo.', 100],
  [() => (r) => void r.writeHead(302, { location: '/' }).end(), '(escavador) Sem acesso à fonte.'],
  [() => (r) => void r.write(Buffer.alloc(9 << 20)), '(escavador) A fonte respondeu com dados demais.'],
])('a failure of the provider is told without the key', async (responder, mensagem, tempoMs = 20_000) => {
  ritmo.tempoMs = tempoMs;
  fontes.responder = responder;
  // Turns the rejection into a value to inspect. Had the query succeeded, there would be no
  // `message` and the next check would fail.
  const falha = await (await comProvedor('escavador'))().catch((erro) => erro);
  expect(falha.message).toContain(mensagem);
  expect(`${falha.stack} ${JSON.stringify(falha)} ${falha.cause}`).not.toContain(CHAVE);
});
