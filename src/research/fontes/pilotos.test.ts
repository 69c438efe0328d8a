import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { criarFontes } from '../../../testing/fontes.js';

const CONSENTIDO = { consentiuConsultaExterna: true, consultarTribunaisAbertos: true };
/**
 * Characters 13 to 15 are "921", the code of tjmrs, so treap has to turn this number away.
 */
const DO_RS = '00012340020249210001';
/**
 * The same place holds "603" here, the code of treap.
 */
const DO_AP = '00012340020246030001';

let fontes: Awaited<ReturnType<typeof criarFontes>>;
/**
 * Only the type is imported at the top; the function itself is assigned before each test, from the
 * fresh module.
 */
let consultarPiloto: typeof import('./pilotos.js').consultarPiloto;
beforeEach(async () => {
  fontes = await criarFontes();
  // Without this the import below would return the module already loaded, and answers remembered
  // in one test would reach the next.
  vi.resetModules();
  ({ consultarPiloto } = await import('./pilotos.js'));
});
afterEach(() => fontes.fechar());

test('a court’s answer becomes records, whatever its shape', async () => {
  const processo = { num_processo: DO_RS, classe_acao: 'Ação  Penal', status_processo: 'Em andamento' };
  const respostas = [
    [...Array(3).fill({ numero: '12' }), ...Array(42).fill(processo)],
    { processos: [processo] },
    { ...processo, orgao: '1ª Auditoria' },
    {},
    { mensagem: 'Nenhum processo encontrado.' },
    [{ erro: 'Registro não foi localizado' }],
  ];
  // The request being answered is already in recebidos, so the first one reads index 0.
  fontes.responder = () => ({ json: respostas[fontes.recebidos.length - 1] });
  const itens = [];
  // Each value has different digits, since a repeated one would be answered from memory and shift
  // the answers out of step.
  for (const valor of ['52998224725', '529.982.247-26', '11122233344', '11122233345', '11122233346', '11122233347']) {
    itens.push((await consultarPiloto('tjmrs', { tipo: 'CPF', valor, ...CONSENTIDO })).itens);
  }
  // Of the 45 entries in the first answer 40 are read, and the three with the number "12" are
  // dropped, which leaves 37. The empty record and the two sentences saying that nothing was found
  // give empty lists, not errors.
  expect(itens.map(({ length }) => length)).toEqual([37, 1, 1, 0, 0, 0]);
  expect(itens[2]![0]).toMatchObject({ numero: DO_RS, classe: 'Ação Penal', orgao: '1ª Auditoria', fonte: 'tjmrs' });
  expect(fontes.recebidos[0]!.endereco).toMatch(/\/eproc\/ws\/processos\/api\.php\?cpf=52998224725$/);
});

test('a lawsuit that the court doesn’t have is an answer, which whoever repeats the question gets again', async () => {
  const consultar = (valor: string) => consultarPiloto('treap', { tipo: 'cnj', valor, ...CONSENTIDO });
  expect(await consultar(DO_AP)).toMatchObject({ estado: 'consultada', itens: [] });
  expect(fontes.recebidos[0]!.endereco).toMatch(new RegExp(`/consultar_processo/${DO_AP}$`));
  expect(await consultar(DO_AP)).toMatchObject({ estado: 'consultada', itens: [] });
  // Changing the last digit makes another question, so this one does go out.
  expect(await consultar(DO_AP.replace(/1$/, '2'))).toMatchObject({ estado: 'consultada' });
  expect(await consultar(DO_RS)).toMatchObject({ estado: 'fora de abrangência' });
  expect(await consultarPiloto('treap', { tipo: 'cpf', valor: '52998224725', ...CONSENTIDO })).toMatchObject({
    estado: 'não suportada',
  });
  // Five questions but two requests: the repeat is answered from memory, while the number of
  // another court and the CPF are turned away before the network.
  expect(fontes.recebidos).toHaveLength(2);
});

test.each([
  [{ ...CONSENTIDO, consentiuConsultaExterna: 'true' }, 'Autorize antes a consulta'],
  [{ ...CONSENTIDO, tipo: 'oab' }, 'Esta fonte não faz esta pesquisa.'],
  [{ ...CONSENTIDO, tipo: 'cpf', valor: '5299822472' }, 'O CPF tem 11 dígitos.'],
  // Its digits are a valid CPF.
  [{ ...CONSENTIDO, tipo: 'cnpj', valor: 'ABC20007000120' }, 'Esta fonte só aceita CNPJ de 14 dígitos.'],
])('%j is refused before anything is sent', async (pedido, mensagem) => {
  // The row is spread last, so it overrides the valid CNJ question. The cast lets through values
  // that the types forbid, such as the text 'true' as consent.
  const consulta = { tipo: 'cnj', valor: DO_RS, ...pedido } as Parameters<typeof consultarPiloto>[1];
  await expect(consultarPiloto('tjmrs', consulta)).rejects.toThrow(mensagem);
  expect(fontes.recebidos).toEqual([]);
});

// An error record must not pass for "no lawsuits". "Não há conexão com o banco de dados" is the
// close case: it begins like "não há processo" but speaks of no lawsuit, record or result.
test.each([
  [503, 'O tribunal está com problemas. Tente mais tarde.'],
  [{ json: 'texto' }, 'O tribunal respondeu de um jeito que o Vestorin não entende.'],
  [{ json: { erro: 'Serviço indisponível' } }, 'O tribunal respondeu de um jeito que o Vestorin não entende.'],
  [
    { json: { erro: 'Não há conexão com o banco de dados' } },
    'O tribunal respondeu de um jeito que o Vestorin não entende.',
  ],
  [{ json: [{ mensagem: 'Em manutenção' }] }, 'O tribunal respondeu de um jeito que o Vestorin não entende.'],
])('a court that answers %j', async (resposta, mensagem) => {
  fontes.responder = () => resposta;
  await expect(consultarPiloto('tjmrs', { tipo: 'cnj', valor: DO_RS, ...CONSENTIDO })).rejects.toThrow(mensagem);
});
