/*
 * Checks how lawsuits are found by key, and when an item's values lead to a restricted one. Both
 * tests replace the global `vestorin` with a stub, so that `lerProcessos` builds its lookup from
 * the records given here. The session is shared module state: the first test sets it, and the
 * second doesn't set it again.
 */
import { expect, test, vi } from 'vitest';
import { sessao } from '../sessao.js';
import { acharRestrito, lerProcessos } from './processos-do-escritorio.js';

test("a number means the office's own lawsuit, not the copy from which it was registered anew", async () => {
  sessao.atual = { autenticado: true, ativado: true, modoCentral: true, perfil: 'gerente' } as typeof sessao.atual;
  const dados = { numeroCNJ: '0001234-55.2026.8.26.0100' };
  const registros = [
    { id: 'proprio', titulo: 'Ana x Banco', criadoEm: '2027-01-02', dados },
    {
      id: 'copia',
      idOrigem: 'p1',
      origem: 'legado-local',
      titulo: 'Ana',
      criadoEm: '2027-01-01',
      conteudo: { numero: dados.numeroCNJ },
    },
  ];
  vi.stubGlobal('vestorin', { operacionalListar: async () => ({ registros }) });
  const processos = await lerProcessos();
  // The copy ranks 0 and the own lawsuit 2, so the latter enters the map last and takes the number
  // that both have. `p1` and `copia` are keys of the copy alone.
  expect(['00012345520268260100', 'p1', 'copia'].map((chave) => processos(chave)?.id)).toEqual([
    'proprio',
    'copia',
    'copia',
  ]);
});

test('whatever leads to a restricted lawsuit is known by its link, or by a number anywhere in it', async () => {
  const processo = (id: string, numeroCNJ: string, visibilidade = 'restrito', origem = '') => ({
    ...{ id, titulo: id, visibilidade, origem, criadoEm: '' },
    ...(origem ? { conteudo: { numero: numeroCNJ } } : { dados: { numeroCNJ } }),
  });
  const [so, repetido, copiado] = [1, 2, 3].map((n) => `000000${n}-45.2024.8.26.0100`) as [string, string, string];
  const registros = [
    processo('sigiloso', so),
    processo('do INSS', '44234.123456/2026-11'),
    // Everybody sees that lawsuit under the same number, which is no secret then.
    processo('comum', repetido, 'escritorio'),
    processo('repetido', repetido),
    processo('copia', copiado, 'restrito', 'legado-local'),
  ];
  vi.stubGlobal('vestorin', { operacionalListar: async () => ({ registros }) });
  const processos = await lerProcessos();
  const entrados: Record<string, string>[] = [
    { processoId: 'sigiloso' },
    { numeroCNJ: so.replace(/\D/g, '') },
    { titulo: 'Réplica', texto: `Nos autos ${so}, vem` },
    { processo: '44234.123456/2026-11' },
    { numeroCNJ: repetido },
    { numeroCNJ: copiado, processoId: 'copia' },
    { descricao: `9${so}` },
  ];
  // The agency's number has 17 digits, too few for the pattern, and is found by its field alone.
  // `9${so}` has eight digits before the hyphen, so nothing matches. A copy never counts as
  // restricted, whatever its visibility.
  expect(entrados.map((valores) => acharRestrito(processos, valores)?.id)).toEqual([
    'sigiloso',
    'sigiloso',
    'sigiloso',
    'do INSS',
    undefined,
    undefined,
    undefined,
  ]);
});
