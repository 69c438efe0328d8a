/*
 * Runs the office server's services against a fake set of public sources whose answers each test
 * scripts through `fontes.responder`. The first tests call the monitor's lookups directly, a later
 * one goes through a real central server with members of different permissions, and the last one
 * covers the language model. What they share is one rule: an incomplete answer from a source has
 * to end as an error, not as a short or empty result.
 */
import { join } from 'node:path';
import { afterEach, beforeEach, expect, test } from 'vitest';
import { novaPessoa, novoEscritorio } from '../../testing/escritorio-no-servidor.js';
import { criarFontes } from '../../testing/fontes.js';
import { comunicacao, naGazeta } from '../../testing/gazeta.js';
import { novaPasta } from '../../testing/pasta-de-testes.js';
import { criarPedidor } from '../../testing/pedir.js';
import { criarServidorCentral } from '../central-servidor/servidor.js';
import { PERMISSOES_COLABORADOR } from '../shared/server/permissoes.js';
import { lerConfiguracao } from './configuracao.js';
import { criarServicosDoServidor } from './servicos-do-servidor.js';

const NUMERO = '50000026220268130024';

let fontes: Awaited<ReturnType<typeof criarFontes>>;
beforeEach(async () => {
  fontes = await criarFontes();
});
afterEach(() => fontes.fechar());

/**
 * The defaults are spread first, so a test can override one of them, even with an empty string.
 * Passing the `pasta` of an earlier call builds new services over what that call left on disk.
 */
const criar = (ambiente: NodeJS.ProcessEnv = {}, pasta = novaPasta()) => {
  const chaves = { VESTORIN_DATAJUD_APIKEY: 'aB1+'.repeat(15), VESTORIN_IA_PROVIDER: 'ollama' };
  const configuracao = lerConfiguracao({
    ambiente: { ...chaves, ...ambiente },
    pastaAplicativo: pasta,
    pasta,
    empacotado: true,
  });
  return { pasta, servicos: criarServicosDoServidor({ pasta, configuracao }) };
};

const movimento = { codigo: 26, nome: 'Distribuição', dataHora: '2027-01-04T12:00:00Z' };
/**
 * Same code and time as `movimento` but without a name, so the two differ in nothing but the
 * title. Both have to come back, the nameless one under a general title.
 */
const semNome = { ...movimento, nome: undefined };
const noDatajud = { hits: { hits: [{ _source: { numeroProcesso: NUMERO, movimentos: [movimento, semNome] } }] } };

test('the sources tell of a lawsuit, all of it or nothing', async () => {
  const { pasta, servicos } = criar();
  const { consultas } = servicos.monitor;
  fontes.responder = ({ endereco }) => {
    if (endereco.includes('datajud')) return { json: noDatajud };
    return naGazeta(
      endereco,
      Array.from({ length: 120 }, (_, ordem) => comunicacao(NUMERO, ordem)),
    );
  };
  expect(await consultas.datajud(NUMERO)).toMatchObject([
    { codigo: '26', titulo: 'Distribuição' },
    // As every release has stored it.
    { codigo: '26', titulo: 'Movimentação processual' },
  ]);
  const publicadas = await consultas.djen(NUMERO);
  expect(publicadas).toHaveLength(120);
  expect(publicadas[0]).toMatchObject({ chave: 'aB3dE6gH9jK20', titulo: 'Intimação · 5000002-62.2026.8.13.0024' });

  // The gazette now announces 120 publications and delivers none. Returning an empty list would
  // read as "nothing published", so the lookup has to reject. DataJud fails with 503 in the same
  // step, for the check after it.
  fontes.responder = ({ endereco }) => (endereco.includes('datajud') ? 503 : { json: { count: 120, items: [] } });
  await expect(consultas.djen(NUMERO)).rejects.toThrow('sem as publicações');
  // What was saved of an earlier answer is no answer of today.
  await expect(criar({}, pasta).servicos.monitor.consultas.datajud(NUMERO)).rejects.toThrow(
    'O DataJud está com problemas',
  );
});

test("a lawsuit's page without its movements is no answer", async () => {
  // The page carries a number and a class, enough to look like a found lawsuit, but no list of
  // movements. Taking it as "no movements" would hide a page that was not understood.
  const pagina = '<b id="numeroProcesso">1000111-22.2024.8.26.0100</b><i id="classeProcesso">Ação Comum</i>';
  fontes.responder = () => (resposta) => void resposta.end(Buffer.from(pagina, 'latin1'));
  const { tribunal } = criar().servicos.monitor.consultas;
  await expect(tribunal('10001112220248260100')).rejects.toThrow('não mostrou as movimentações');
});

// Ana and Davi hold the same permissions and Beto holds none, which separates "may not search"
// (403) from "not your search" (404).
test('a member searches through the server and follows what is found; nobody else does', async () => {
  const { pasta, servicos } = criar();
  const servidor = criarServidorCentral({ arquivo: join(pasta, 'central.db'), servicos });
  const escritorio = novoEscritorio(servidor.db, 'Prado & Lemos');
  const ana = novaPessoa(servidor.db, escritorio, 'Ana Lemos', PERMISSOES_COLABORADOR);
  const davi = novaPessoa(servidor.db, escritorio, 'Davi Melo', PERMISSOES_COLABORADOR);
  const beto = novaPessoa(servidor.db, escritorio, 'Beto Reis', []);
  const pedir = criarPedidor(await servidor.iniciar());
  let liberar = () => {};
  // A promise runs its function at once, so `liberar` already holds the real resolver when the
  // next statement starts. The empty function before it just satisfies the type.
  const segurar = new Promise<void>((cumprir) => {
    liberar = cumprir;
  });
  // DataJud answers immediately while the gazette waits for `liberar`. That keeps the search in
  // `executando` with the lawsuit already found, a state that could otherwise pass between two
  // polls.
  fontes.responder = async ({ endereco }) => {
    if (endereco.includes('datajud')) return { json: noDatajud };
    await segurar;
    return naGazeta(endereco, [comunicacao(NUMERO, 1)]);
  };
  const pesquisa = { valor: NUMERO, assincrona: true, forcar: true };
  try {
    expect(await pedir('POST pesquisas/unificada', pesquisa, beto)).toMatchObject({ status: 403 });
    expect(await pedir('POST pesquisas/unificada', { valor: '1' }, ana)).toMatchObject({ status: 400 });
    const { id } = (await pedir('POST pesquisas/unificada', pesquisa, ana)).corpo;
    // Sending `consultaId` asks after a running search instead of starting one, so polling does
    // not use up the limit checked further down.
    const seguir = async () => (await pedir('POST pesquisas/unificada', { consultaId: id }, ana)).corpo;

    await expect.poll(seguir).toMatchObject({ id, estado: 'executando', processos: [{ numero: NUMERO }] });
    expect(await pedir('POST pesquisas/unificada', { consultaId: id }, davi)).toMatchObject({ status: 404 });
    liberar();
    await expect.poll(seguir).toMatchObject({ estado: 'concluida', processos: [{ publicacoes: 1 }] });

    // Ana's count stands at two here: the refused value `1` and the search she followed. Four more
    // make six, so the next one is the seventh within the minute and gets 429. Adding or removing
    // a start above changes this number.
    for (let vez = 0; vez < 4; vez++) await pedir('POST pesquisas/unificada', pesquisa, ana);
    expect(await pedir('POST pesquisas/unificada', pesquisa, ana)).toEqual({
      status: 429,
      corpo: { erro: 'São até seis pesquisas por minuto. Espere um pouco.' },
    });
    // Beto may not search, yet the state of the sources is open to him. `habilitado` is true
    // because `criar` supplies a DataJud key.
    expect(await pedir('GET fontes/status', undefined, beto)).toMatchObject({
      corpo: { datajud: { habilitado: true } },
    });
  } finally {
    // Stands in `finally` so that a failed expectation does not leave the server listening.
    await servidor.parar();
  }
});

test('the review engine serves members as the operator set it up', async () => {
  // The model server is asked two things: which models it has, under `/api/tags`, and then for the
  // text itself. The other branch answers the second.
  fontes.responder = ({ endereco }) =>
    endereco.endsWith('/api/tags')
      ? { json: { models: [{ name: 'qwen3:1.7b' }] } }
      : { json: { message: { content: 'Troque "à" por "a".' }, prompt_eval_count: 500, eval_count: 20 } };
  const pedido = { tipo: 'revisao', texto: 'Refiro-me à ele.', consentiu: true };
  const { ia, monitor } = criar({ VESTORIN_OLLAMA_URL: 'http://localhost:11434' }).servicos;
  expect(await ia.disponivel()).toBe(true);
  expect(await ia.revisar(pedido)).toMatchObject({ texto: 'Troque "à" por "a".' });
  // Consent has to be the boolean `true`; a truthy string such as `sim` is refused.
  await expect(ia.revisar({ ...pedido, consentiu: 'sim' })).rejects.toThrow('Marque a autorização');
  const movimento = { tipo: 'resumo_movimentacao', texto: 'Movimentação: Sentença', consentiu: true } as const;
  expect(await monitor.ia?.analisar('escritório', movimento)).toMatchObject({ texto: 'Troque "à" por "a".' });

  // The empty provider replaces the default `ollama`. Availability then answers false without
  // throwing, while a review asked for anyway is rejected with the reason.
  const semChave = criar({ VESTORIN_IA_PROVIDER: '' }).servicos.ia;
  expect(await semChave.disponivel()).toBe(false);
  await expect(semChave.revisar(pedido)).rejects.toThrow('Documentos não são enviados à OpenAI.');
});
