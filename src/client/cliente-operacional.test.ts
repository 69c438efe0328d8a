import { createServer, type IncomingMessage, type Server, type ServerResponse } from 'node:http';
import type { AddressInfo } from 'node:net';
import { setTimeout } from 'node:timers/promises';
import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import type { JsonRecebido } from '../shared/resposta.js';
import { type ClienteOperacional, criar } from './cliente-operacional.js';

const EMAIL = 'ana@escritorio.example';
const REDE = 'Sem contato com o servidor do escritório: ';

interface Recebido {
  pedido: string;
  token?: string;
  corpo: string;
}

let servidor: Server;
let recebidos: Recebido[];
let responder: (pedido: IncomingMessage, resposta: ServerResponse) => void;
let configuracao: { centralUrl?: string; adminUrl?: string };
let cliente: ClienteOperacional;

const json = (status: number, corpo: unknown) => (_pedido: IncomingMessage, resposta: ServerResponse) =>
  void resposta.writeHead(status, { 'content-type': 'application/json' }).end(JSON.stringify(corpo));

beforeEach(async () => {
  recebidos = [];
  servidor = createServer(async (pedido, resposta) => {
    let corpo = '';
    for await (const parte of pedido) corpo += parte;
    recebidos.push({ pedido: `${pedido.method} ${pedido.url}`, token: pedido.headers.authorization, corpo });
    responder(pedido, resposta);
  });
  await new Promise<void>((pronto) => servidor.listen(0, '127.0.0.1', pronto));
  configuracao = { adminUrl: `http://127.0.0.1:${(servidor.address() as AddressInfo).port}` };
  cliente = criar({ configuracao });
});
afterEach(() => {
  servidor.close();
  servidor.closeAllConnections();
});

async function entrar() {
  responder = json(200, { token: 'abc', usuario: { email: EMAIL }, ativado: true });
  return cliente.login({ email: EMAIL, senha: 'segredo' });
}

test('the token stays here: pages get the session without it, requests carry it', async () => {
  await expect(cliente.chamar('/v1/operacional/equipe')).rejects.toThrow('Entre com a sua conta do escritório');
  expect(await cliente.status()).toEqual({ autenticado: false, ativado: false, modoCentral: false });
  expect(recebidos).toEqual([]);

  expect(await entrar()).toEqual({
    usuario: { email: EMAIL },
    autenticado: true,
    ativado: true,
    modoCentral: false,
  });
  responder = json(200, { ativado: true, perfil: 'gerente' });
  expect(await cliente.status()).toMatchObject({ ativado: true, perfil: 'gerente', modoCentral: false });
  expect(recebidos).toEqual([
    { pedido: 'POST /v1/operacional/login', corpo: '{"email":"ana@escritorio.example","senha":"segredo"}' },
    { pedido: 'GET /v1/operacional/sessao', token: 'Bearer abc', corpo: '' },
  ]);
});

test.each([
  [403, { erro: 'Sem permissão' }, 'Sem permissão', true],
  [403, {}, 'O servidor do escritório recusou', true],
  [401, { erro: 'Entre de novo para continuar' }, 'Entre de novo para continuar', false],
])('status %i with %j: "%s", session kept: %s', async (status, corpo, mensagem, continua) => {
  await entrar();
  responder = json(status, corpo);
  await expect(cliente.chamar('/v1/operacional/equipe')).rejects.toMatchObject({ message: mensagem, status });
  responder = json(200, { ativado: true });
  expect((await cliente.status()).autenticado).toBe(continua);
});

test('the clients of a large office arrive in one answer', async () => {
  await entrar();
  const registros = Array.from({ length: 20_000 }, (_, id) => ({ id, dados: 'x'.repeat(1_000) }));
  responder = json(200, { registros });
  expect(await cliente.chamar('/v1/operacional/clientes', { tempo: 60_000 })).toEqual({ registros });
});

test('an answer that goes on arriving is read to its end, however slow the way is', async () => {
  responder = async (_pedido, resposta) => {
    for (const parte of ['{"a"', ':', '1', ' ', '}']) {
      resposta.write(parte);
      await setTimeout(300);
    }
    resposta.end();
  };
  expect(await cliente.chamar('/v1/x', { auth: false, tempo: 1_000 })).toEqual({ a: 1 });
});

test('a refused sign-in keeps the session that holds', async () => {
  await entrar();
  responder = json(401, { erro: 'E-mail ou senha incorretos' });
  await expect(cliente.login({})).rejects.toThrow('E-mail ou senha incorretos');
  responder = json(200, { ativado: true });
  expect((await cliente.status()).autenticado).toBe(true);
});

test('the session moves to another office', async () => {
  await entrar();
  responder = json(200, { ativado: true, escritorio: { id: 'dias', nome: 'Dias Advogados' } });
  expect(await cliente.alternar('dias')).toMatchObject({ autenticado: true, escritorio: { nome: 'Dias Advogados' } });
  expect(recebidos.at(-1)).toMatchObject({ pedido: 'POST /v1/operacional/alternar', corpo: '{"escritorioId":"dias"}' });
});

test('signing out drops the session at once, also when the server can’t be told', async () => {
  await entrar();
  responder = json(500, { erro: 'O servidor do escritório falhou. Tente de novo' });
  const saida = cliente.sair();
  expect(await cliente.status()).toMatchObject({ autenticado: false });
  await expect(saida).rejects.toThrow('O servidor do escritório falhou. Tente de novo');
  expect(recebidos.at(-1)).toEqual({ pedido: 'POST /v1/operacional/sair', token: 'Bearer abc', corpo: '{}' });
  expect(await cliente.sair()).toEqual({ saiu: true });
  expect(recebidos).toHaveLength(2);
});

test.each<[string, typeof responder, string]>([
  [
    'text',
    (_p, r) => void r.writeHead(500).end('<html>'),
    'O servidor do escritório respondeu de um jeito que o Vestorin não entende.',
  ],
  [
    'an endless body',
    (_p, r) => {
      const encher = () => {
        while (!r.destroyed && r.write(' '.repeat(1 << 20)));
      };
      r.on('drain', encher);
      encher();
    },
    'O servidor do escritório respondeu de um jeito que o Vestorin não entende.',
  ],
  ['a missing route', json(404, { erro: 'Recurso operacional indisponível' }), 'é mais antigo que este Vestorin'],
  ['a body that never ends in time', (_p, r) => void r.write('{'), 'O servidor do escritório demorou a responder.'],
  ['silence', () => undefined, 'O servidor do escritório demorou a responder.'],
  [
    'a redirect',
    (_p, r) => void r.writeHead(302, { location: '/outro' }).end(),
    `${REDE}neste endereço responde outro site`,
  ],
  ['a dropped connection', (_p, r) => void r.destroy(), `${REDE}a conexão foi interrompida`],
])('%s is a failure, never an empty answer', async (caso, resposta, mensagem) => {
  responder = resposta;
  const tempo = ['silence', 'a body that never ends in time'].includes(caso) ? 1_000 : 60_000;
  await expect(cliente.chamar('/v1/x', { auth: false, tempo })).rejects.toThrow(mensagem);
  expect(recebidos).toHaveLength(1);
});

test('a long body has the time that a slow line needs, whatever a short one has', async () => {
  responder = async (_p, r) => {
    await setTimeout(500);
    r.end('{}');
  };
  const enviar = (letras: number) =>
    cliente.chamar('/v1/x', { method: 'POST', auth: false, tempo: 50, dados: { base64: 'x'.repeat(letras) } });
  await expect(enviar(1)).rejects.toThrow('demorou a responder');
  expect(await enviar(3_000_000)).toEqual({});
});

test.each([
  ['UND_ERR_CONNECT_TIMEOUT', 'o computador do servidor não respondeu'],
  ['ENETUNREACH', 'este computador não está ligado à rede do servidor'],
  ['CERT_NOT_YET_VALID', 'confira a data e a hora deste computador'],
])('%s is told in Portuguese', async (code, motivo) => {
  const cause = Object.assign(new Error('Connect Timeout Error'), { code });
  const buscar = vi.spyOn(globalThis, 'fetch').mockRejectedValue(new TypeError('fetch failed', { cause }));
  await expect(cliente.login({})).rejects.toThrow(`${REDE}${motivo}`);
  buscar.mockRestore();
});

test('a write that is sent again because its answer got lost carries its old key, until another was done there or a day went by', async () => {
  await entrar();
  const chaves: unknown[] = [];
  const mudar = (situacao: string, perdida = false, chave?: string) => {
    responder = (pedido, resposta) => {
      chaves.push(pedido.headers['idempotency-key']);
      return perdida ? void resposta.destroy() : json(200, {})(pedido, resposta);
    };
    return cliente.chamar('/v1/x', { method: 'POST', dados: { situacao }, chave }).catch(() => undefined);
  };
  await mudar('concluído', true);
  await mudar('concluído', true);
  await mudar('ativo');
  await mudar('concluído');
  await mudar('concluído');
  await mudar('ativo', false, 'do formulário');
  await mudar('encerrado', true);
  const [agora, relogio] = [Date.now(), vi.spyOn(Date, 'now')];
  // Whoever goes on trying means the same.
  for (const minutos of [4, 8]) {
    relogio.mockReturnValue(agora + minutos * 60_000);
    await mudar('encerrado', true);
  }
  relogio.mockReturnValue(agora + 24 * 60 * 60_000);
  await mudar('encerrado');
  relogio.mockRestore();
  const [perdida, deNovo, ...outras] = chaves;
  expect(deNovo).toBe(perdida);
  expect(new Set([perdida, ...outras]).size).toBe(7);
  expect(outras).toContain('do formulário');
});

test('an unreachable server leaves the session as it was last known', async () => {
  await entrar();
  const endereco = configuracao.adminUrl;
  configuracao.adminUrl = 'http://127.0.0.1:50';
  expect(await cliente.status()).toMatchObject({ semResposta: true, ativado: true, usuario: { email: EMAIL } });
  await expect(cliente.chamar('/v1/x')).rejects.toThrow(`${REDE}o servidor não está aceitando conexões`);
  configuracao.adminUrl = endereco;
  expect(await cliente.status()).not.toHaveProperty('semResposta');
});

test('a long answer for a page comes as it is, only once while it holds, and ends with the session', async () => {
  await entrar();
  const repassar = (caminho: string) => cliente.chamar(`/v1/operacional/${caminho}`, { repassar: true });
  const vistas: unknown[] = [];
  responder = ({ headers }, resposta) => {
    vistas.push(headers['if-none-match']);
    if (headers['if-none-match']) resposta.writeHead(304).end();
    else resposta.writeHead(200, { etag: '"1"' }).end('{"registros":[{"titulo":"Despejo"}]}');
  };
  const primeira = (await repassar('processos')) as JsonRecebido;
  expect(JSON.parse(String(primeira.bytes))).toEqual({ registros: [{ titulo: 'Despejo' }] });
  expect(await repassar('processos')).toBe(primeira);
  expect(await repassar('clientes')).toEqual(primeira);
  await repassar('processos');
  const lista = responder;
  await entrar();
  responder = lista;
  await repassar('processos');
  expect(vistas).toEqual([undefined, '"1"', undefined, '"1"', undefined]);

  // A day brings many files, and each of them may have 5 MiB.
  for (let arquivo = 0; arquivo < 20; arquivo++) await repassar(`arquivos/${arquivo}`);
  await repassar('processos');
  expect(vistas.at(-1)).toBe(undefined);

  responder = (_pedido, resposta) => resposta.writeHead(200, { etag: '"2"' }).end('<html>');
  await expect(repassar('documentos')).rejects.toThrow(
    'O servidor do escritório respondeu de um jeito que o Vestorin não entende.',
  );
});

test.each([
  ['https://central.example:8443/', 'https://central.example:8443'],
  ['http://localhost:4100', 'http://localhost:4100'],
  ['http://[::1]:4100', 'http://[::1]:4100'],
  ['http://192.168.0.10', 'O endereço do servidor do escritório tem de começar com https'],
  ['https://central.example/api', 'O endereço do servidor do escritório não é válido'],
  ['https://central.example/?a=1', 'O endereço do servidor do escritório não é válido'],
  ['https://ana:senha@central.example', 'O endereço do servidor do escritório não é válido'],
  ['ftp://central.example', 'O endereço do servidor do escritório não é válido'],
  ['central', 'O endereço do servidor do escritório não é válido'],
  ['', 'Este computador não está ligado a um escritório em equipe.'],
])('the address "%s" gives %s', async (endereco, esperado) => {
  const { base, chamar, modoCentral } = criar({ configuracao: { centralUrl: endereco } });
  expect(modoCentral()).toBe(endereco !== '');
  if (esperado.includes('://')) return expect(base()).toBe(esperado);
  expect(base).toThrow(esperado);
  await expect(chamar('/v1/x', { auth: false })).rejects.toThrow(esperado);
});

test('the central address comes before the administration address', () => {
  configuracao.centralUrl = 'https://central.example';
  expect(cliente.base()).toBe('https://central.example');
});
