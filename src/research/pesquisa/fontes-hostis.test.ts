/*
 * Runs one whole search by company number against a local server that answers each source in a
 * different bad or slow way, then checks every row of the result. The server picks its behaviour
 * by a piece of the requested address. Only the court statistics are built here and handed over;
 * the other sources are the defaults of the search.
 */
import type { ServerResponse } from 'node:http';
import { afterEach, beforeEach, expect, test } from 'vitest';
import { criarFontes } from '../../../testing/fontes.js';
import { novaPasta } from '../../../testing/pasta-de-testes.js';
import { criar as criarDatajud } from '../fontes/datajud/datajud.js';
import { pesquisar } from './pesquisar.js';

/** The real sources, played by a server that does to them what servers do. */
let fontes: Awaited<ReturnType<typeof criarFontes>>;
// A server for each test, so that no behaviour set on one is left for the next.
beforeEach(async () => {
  fontes = await criarFontes();
});
afterEach(() => fontes.fechar());

const NUMERO = '50000015120248260100';

/**
 * Writes blanks until the reader hangs up. The loop pauses when write reports a full buffer and
 * goes on at the next drain, so memory stays bounded while the body has no end.
 */
function semFim(resposta: ServerResponse): void {
  const escrever = () => {
    while (!resposta.destroyed && resposta.write(' '.repeat(64 * 1024)));
  };
  resposta.on('drain', escrever);
  escrever();
}

test('each source of a search says the truth about itself, whatever the others do', async () => {
  const respostas: readonly [trecho: string, resposta: ReturnType<typeof fontes.responder>][] = [
    ['brasilapi', (resposta) => setTimeout(() => resposta.end('{"razao_social":"Oficina Boa Vista"}'), 150)],
    ['minhareceita', { status: 302, cabecalhos: { location: 'https://outro.example/' } }],
    ['cnpja', (resposta) => void resposta.end('<html>manutenção')],
    ['tjmrs', semFim],
    ['datajud', (resposta) => void resposta.destroy()],
    [
      'comunicaapi',
      {
        json: {
          count: 1,
          items: [
            { numero_processo: NUMERO, data_disponibilizacao: '2026-03-02', texto: 'OFICINA BOA VISTA <script>' },
          ],
        },
      },
    ],
  ];
  // The first piece found in the address wins. An address that matches none would fail here, so a
  // new source needs its own entry.
  fontes.responder = ({ endereco }) => respostas.find(([trecho]) => endereco.includes(trecho))![1];
  const configuracao = { datajud: { desativado: false, autorizado: false, producao: false, chave: 'a'.repeat(60) } };
  const datajud = criarDatajud({ pasta: novaPasta(), configuracao });

  const {
    status,
    cadastro,
    processos,
    fontes: linhas,
  } = await pesquisar(
    { valor: '11.222.333/0001-81' },
    { labHabilitado: datajud.habilitado, consultaDatajud: datajud.buscarProfundo },
  );
  // The whole list is compared, so an extra row or another order fails too. The register still
  // answers through BrasilAPI, although that one comes 150 ms late and the others give nothing
  // usable.
  expect(linhas.map(({ nome, estado, detalhe }) => [nome, estado, detalhe])).toEqual([
    [
      'TJMRS — Justiça Militar do RS',
      'falha',
      'A consulta não pôde ser concluída: O tribunal respondeu com dados demais.',
    ],
    ['Cadastro CNPJ', 'consultada', expect.stringMatching(/^Oficina Boa Vista · .* · fonte BrasilAPI/)],
    ['DJEN/CNJ — razão social como parte', 'consultada', expect.stringMatching(/^1 registro · período/)],
    [
      'DataJud/CNJ — detalhamento dos processos encontrados',
      'falha',
      expect.stringContaining('Sem acesso ao DataJud.'),
    ],
    ['Portais dos tribunais (e-SAJ, PJe, eproc)', 'não integrada', expect.any(String)],
  ]);
  // The lawsuit comes from the gazette alone, as the statistics cut the connection.
  expect([status, cadastro?.razaoSocial, processos[0]?.numero]).toEqual(['parcial', 'Oficina Boa Vista', NUMERO]);
});
