/*
 * Runs the company lookup against fake registries that answer, refuse or stay silent according to
 * the address asked. The first test checks the race and the translation of one registry's layout,
 * the second what is told when nobody has the company. Both read the outcome lines next to the
 * data, since these show which registries had finished.
 */
import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { criarFontes } from '../../../testing/fontes.js';

let fontes: Awaited<ReturnType<typeof criarFontes>>;
let consultarCNPJ: typeof import('./cnpj.js').consultarCNPJ;
beforeEach(async () => {
  fontes = await criarFontes();
  // Dropping the loaded modules makes the import below evaluate the lookup afresh, so nothing that
  // one test left in module state reaches the next.
  vi.resetModules();
  ({ consultarCNPJ } = await import('./cnpj.js'));
});
afterEach(() => fontes.fechar());

test('the first registry that knows the company answers, without waiting for the others', async () => {
  const depois = <T>(ms: number, valor: T) => new Promise<T>((cumprir) => setTimeout(cumprir, ms, valor));
  fontes.responder = ({ endereco }) => {
    if (endereco === 'https://brasilapi.com.br/api/cnpj/v1/12ABC34501DE35') return 404;
    // This registry gets the request but no answer comes, so a lookup that waited for everybody
    // would hang here.
    if (endereco === 'https://minhareceita.org/12ABC34501DE35') return () => undefined;
    // The 300 ms let the 404 finish first, which fixes the order of the outcome lines expected
    // below.
    return depois(300, {
      json: {
        founded: '2026-08-01',
        status: { text: 'Ativa' },
        mainActivity: { id: 6911701, text: 'Serviços advocatícios' },
        address: { street: 'Rua  A', number: '10', district: 'Centro', city: 'Niterói', state: 'RJ', zip: '24000000' },
        phones: [{ area: '21', number: '33334444' }, { number: '55556666' }],
        emails: [{ address: 'a@b.example' }],
        company: {
          name: 'Souza & Lima',
          equity: 1000,
          members: [{ since: '2026-08-01', person: { name: 'Ana' }, role: { text: 'Sócia' } }],
          simples: { optant: false },
        },
      },
    });
  };
  const { cnpj, dados, fontes: linhas } = await consultarCNPJ('12.abc.345/01de-35');
  expect(cnpj).toBe('12ABC34501DE35');
  expect(dados).toMatchObject({
    razaoSocial: 'Souza & Lima',
    cnae: '6911701 — Serviços advocatícios',
    endereco: 'Rua A, 10, Centro',
    telefone: '21 33334444 / 55556666',
    capitalSocial: 1000,
    socios: [{ nome: 'Ana', qualificacao: 'Sócia', desde: '2026-08-01' }],
    simples: 'Não optante',
    fonte: 'CNPJá (API aberta)',
  });
  // Minha Receita has no line because it hadn't finished when the winner came in.
  expect(linhas).toEqual([
    { nome: 'BrasilAPI', estado: 'sem resultado' },
    { nome: 'CNPJá (API aberta)', estado: 'consultada' },
  ]);
});

test('no registry knows it: three outcomes and no data', async () => {
  // An empty name in the known layout means no such company, while a body without the company
  // record is a failure, and so is status 400.
  fontes.responder = ({ endereco }) =>
    endereco.startsWith('https://minhareceita.org')
      ? { json: { razao_social: '', capital_social: 'muito' } }
      : endereco.includes('cnpja')
        ? { json: { message: 'em manutenção' } }
        : 400;
  const { dados, fontes: linhas } = await consultarCNPJ('11222333000181');
  expect(dados).toBeNull();
  // The three finish in no fixed order, so the lines are looked up by content and not by position.
  expect(linhas).toHaveLength(3);
  expect(linhas).toContainEqual({ nome: 'Minha Receita', estado: 'sem resultado' });
  expect(linhas).toContainEqual({
    nome: 'BrasilAPI',
    estado: 'falha',
    detalhe: 'BrasilAPI está com problemas. Tente mais tarde.',
  });
  expect(linhas).toContainEqual(expect.objectContaining({ nome: 'CNPJá (API aberta)', estado: 'falha' }));
  await expect(consultarCNPJ('1122233300018')).rejects.toThrow('CNPJ inválido.');
  // Letters are accepted in the first twelve places but not in the last two.
  await expect(consultarCNPJ('112223330001A1')).rejects.toThrow('CNPJ inválido.');
});
