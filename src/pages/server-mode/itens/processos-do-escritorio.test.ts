import { expect, test, vi } from 'vitest';
import { sessao } from '../sessao.js';
import { lerProcessos } from './processos-do-escritorio.js';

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
  expect(['00012345520268260100', 'p1', 'copia'].map((chave) => processos(chave)?.id)).toEqual([
    'proprio',
    'copia',
    'copia',
  ]);
});
