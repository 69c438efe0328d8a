/*
 * Checks the bill search from the address that it asks to the items that it makes, and its refusal
 * of an answer without a list.
 */
import { expect, test } from 'vitest';
import { criarFontes } from '../../../testing/fontes.js';
import { consultarLegislacao } from './legislacao.js';

test('the newest bills on a theme, each with its page', async () => {
  const fontes = await criarFontes();
  // The second bill is dropped, as its id isn't made of digits alone and would end up in a link.
  // The third has neither siglaTipo nor ementa and gets the fallback words.
  fontes.responder = () => ({
    json: {
      dados: [
        { id: 2300, siglaTipo: 'PL', numero: 12, ano: 2026, ementa: 'Altera a  lei.' },
        { id: '12/../x', siglaTipo: 'PL', numero: 13, ano: 2026 },
        { id: 2299, numero: 9, ano: 2025 },
      ],
    },
  });
  const { itens, detalhe } = await consultarLegislacao({ valor: 'dano & culpa' });
  expect(fontes.recebidos[0]!.endereco).toBe(
    'https://dadosabertos.camara.leg.br/api/v2/proposicoes?keywords=dano%20%26%20culpa&itens=15&ordem=DESC&ordenarPor=id',
  );
  expect(itens).toMatchObject([
    { titulo: 'PL 12/2026', descricao: 'Altera a lei.', url: 'https://www.camara.leg.br/propostas-legislativas/2300' },
    { titulo: 'Proposição 9/2025', descricao: 'Proposição legislativa pública.' },
  ]);
  expect(detalhe).toMatch(/^2 proposições: projetos/);
  // Another theme makes another address, so the answer kept for the first one doesn't serve here.
  fontes.responder = () => ({ json: { erro: 'indisponível' } });
  await expect(consultarLegislacao({ valor: 'outro tema' })).rejects.toThrow('de um jeito que o Vestorin não entende');
  fontes.fechar();
});
