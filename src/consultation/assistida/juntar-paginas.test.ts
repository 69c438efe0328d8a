/*
 * Checks how two pages of one lawsuit become one reading, whichever was read first. Each case
 * gives the pages in the order of reading, then the expected order of items with their degree, and
 * what is still missing. The last item matters most, since court, class and parties are taken from
 * it.
 */
import { expect, test } from 'vitest';
import { type Leitura, SEM_MOVIMENTOS, soEmParte } from '../leitura/resposta-da-leitura.js';
import { juntarPaginas } from './juntar-paginas.js';

/**
 * Without a degree the item has no grau at all, which is how juntarPaginas knows a page that isn't
 * an appeal's. All pages carry the same warning, so the joined reading must show it once.
 */
const pagina = (fonte: string, grau?: string): Leitura => ({
  itens: [{ tipo: 'processo', fonte, ...(grau && { grau }) }],
  processos: [],
  avisos: ['Confira os dados.'],
  detalhe: `${fonte}.`,
});

const [primeira, recurso, nova] = [pagina('1º grau'), pagina('2º grau', 'G2'), pagina('eproc')];
/**
 * An appeal known only by its summary. The mark leituraResumo keeps the first degree's page, read
 * later, from counting the appeal as complete.
 */
const resumo = { ...recurso, itens: recurso.itens.map((item) => ({ ...item, leituraResumo: true })) };
// G1 is given only beside an appeal's page, so the two systems of a moved lawsuit stay without a
// degree. When the appeal was read whole first, what the first degree's page lacks is already
// there, and falta is undefined.
test.each([
  ['an appeal is read after its lawsuit', soEmParte(primeira, '2g'), recurso, ['2º grau G2', '1º grau G1'], undefined],
  ['or before', soEmParte(recurso, '1g'), soEmParte(primeira, '2g'), ['2º grau G2', '1º grau G1'], undefined],
  ['a lawsuit has moved', soEmParte(pagina('e-SAJ'), 'eproc'), nova, ['e-SAJ', 'eproc'], undefined],
  [
    'a lawsuit has moved and is on appeal there',
    soEmParte(pagina('e-SAJ'), 'eproc'),
    soEmParte(nova, '2g'),
    ['e-SAJ', 'eproc'],
    { tipo: 'manual', motivo: expect.stringContaining('Só o 1º grau foi lido') },
  ],
  [
    'of an appeal only the summary is read',
    soEmParte(primeira, '2g'),
    soEmParte(recurso, 'resumo'),
    ['2º grau G2', '1º grau G1'],
    { tipo: 'manual', motivo: expect.stringContaining('Só o resumo') },
  ],
  [
    'or before its lawsuit was',
    soEmParte(resumo, '1g'),
    soEmParte(primeira, '2g'),
    ['2º grau G2', '1º grau G1'],
    { tipo: 'manual', motivo: expect.stringContaining('Só o 1º grau foi lido') },
  ],
  [
    'an appeal’s page shows no movements',
    soEmParte(primeira, '2g'),
    { ...recurso, ...SEM_MOVIMENTOS },
    ['2º grau G2', '1º grau G1'],
    // The first degree's were read: without this the court would count as read.
    { ...SEM_MOVIMENTOS.falta, emParte: true },
  ],
])('%s: its own page comes last, and only what is missing is said to be', (_caso, uma, outra, itens, falta) => {
  const junta = juntarPaginas(uma, outra);
  expect(junta.itens.map(({ fonte, grau }) => [fonte, grau].filter(Boolean).join(' '))).toEqual(itens);
  // The match is partial, so emParte, which is set wherever something is missing, needs naming
  // only in the last case.
  expect(junta).toMatchObject({ avisos: ['Confira os dados.'], falta });
});
