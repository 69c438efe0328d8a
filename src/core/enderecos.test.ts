/*
 * Checks where lerEnderecos takes the addresses from, which of them it refuses and what it warns
 * of, and that lembrarServidor and servidorAnterior agree with it about the server in use. The
 * helper ler writes the given texts as files into fresh folders, reads the addresses and returns
 * them with the warnings, so that the tables can compare both at once. The last test calls the
 * functions directly, because its data folder must outlive one reading.
 */
import { writeFileSync } from 'node:fs';
import { join } from 'node:path';
import { afterEach, expect, test, vi } from 'vitest';
import { novaPasta } from '../../testing/pasta-de-testes.js';
import { fazerCertificado } from '../central-servidor/certificado.js';
import { lembrarServidor, lerEnderecos, servidorAnterior } from './enderecos.js';

/**
 * A text that is left out means that its file doesn't exist, which is a different case from a
 * broken or empty object in it.
 */
interface Caso {
  ambiente?: NodeJS.ProcessEnv;
  distribuicao?: string;
  nuvem?: string;
}

/** The addresses, and the warnings that reading them logged. */
function ler({ ambiente = {}, distribuicao, nuvem }: Caso) {
  const pastaAplicativo = novaPasta();
  const pastaDados = novaPasta();
  if (distribuicao) writeFileSync(join(pastaAplicativo, 'configuracao-distribuicao.json'), distribuicao);
  if (nuvem) writeFileSync(join(pastaDados, 'servidor-nuvem.json'), nuvem);
  const avisar = vi.spyOn(console, 'warn').mockReturnValue();
  const enderecos = lerEnderecos({ ambiente, pastaAplicativo, pastaDados });
  // Only the first argument of each warning is kept, so the constants below must match it in full,
  // while any further arguments go unchecked.
  return { enderecos, avisos: avisar.mock.calls.map(([aviso]) => aviso) };
}
// Without this the next spyOn would return the same spy, and its calls would still include the
// warnings of earlier cases.
afterEach(() => vi.restoreAllMocks());

const CONTAS = 'Configuração de contas ignorada:';
const DISTRIBUICAO = 'Configuração de distribuição ignorada:';
const SERVIDOR = 'Configuração de servidor ignorada:';

// The rows also fix the order of precedence: a server named by the distribution wins over the
// office's own file, whose invalid 'x' then causes no warning. As origins, the addresses lose the
// final slash and the port 443, which is the default of https.
test.each<[string, Caso, ReturnType<typeof lerEnderecos>, string[]]>([
  ['no file at all', {}, {}, []],
  [
    'both addresses of the distribution, stored as origins',
    { distribuicao: '{"contaUrl":"https://a.example/","servidorUrl":"https://b.example:443"}', nuvem: '{"url":"x"}' },
    { contaUrl: 'https://a.example', centralUrl: 'https://b.example' },
    [],
  ],
  [
    'a central address in the environment holds, and the update origin stays the environment’s',
    {
      ambiente: { VESTORIN_CENTRAL_URL: 'https://c.example' },
      distribuicao: '{"contaUrl":"https://a.example","servidorUrl":"https://b.example"}',
    },
    { centralUrl: 'https://c.example' },
    [],
  ],
  [
    'the office’s own file, when the distribution names no server',
    { distribuicao: '{"servidorUrl":""}', nuvem: '{"url":"https://d.example"}' },
    { centralUrl: 'https://d.example' },
    [],
  ],
  ['broken files', { distribuicao: '{' }, {}, [CONTAS]],
  ['addresses that are none', { distribuicao: '{"contaUrl":"x","servidorUrl":"x"}' }, {}, [CONTAS]],
  [
    'addresses against the rule',
    { distribuicao: '{"contaUrl":"http://a.example","servidorUrl":"http://b.example"}' },
    {},
    [CONTAS, DISTRIBUICAO],
  ],
  [
    'this computer’s own office, asked for on a computer that works with a server',
    { ambiente: { VESTORIN_CENTRAL_URL: 'local' }, nuvem: '{"url":"https://d.example"}' },
    {},
    [],
  ],
])('%s', (_caso, entrada, enderecos, avisos) => expect(ler(entrada)).toEqual({ enderecos, avisos }));

// An empty or blank address counts as taken out even with a certificate beside it, but not
// silently: one warning remains.
test.each(['{}', '{"url":""}', '{"url":" ","certificado":"x"}'])(
  'whoever has taken the server’s address out again, as in %s, works with this computer’s records',
  (nuvem) => expect(ler({ nuvem })).toEqual({ enderecos: {}, avisos: [SERVIDOR] }),
);

test.each(['https://servidor:4680', 'http://127.0.0.1:4680', 'http://localhost:4680'])(
  'the office’s own file may name %s',
  (url) => expect(ler({ nuvem: JSON.stringify({ url }) }).enderecos).toEqual({ centralUrl: url }),
);

test.each([
  ['{"url":"servidor"}', '“servidor” não é o endereço de um servidor'],
  ['{"url":"https://servidor/caminho"}', 'não é o endereço de um servidor'],
  ['{"url":"http://servidor:4680"}', 'o endereço começa com https://'],
  ['{"URL":"https://servidor"}', 'não é o endereço de um servidor'],
  ['{"url":"https://servidor', 'O arquivo servidor-nuvem.json está danificado.'],
  ['{"url":"https://servidor","certificado":"x"}', 'O certificado do servidor em'],
])('%s leaves no office of its own in the place of the server’s', (nuvem, recusa) => {
  const { enderecos, avisos } = ler({ nuvem });
  // Some address must remain even where the file is too damaged to yield one, since its absence
  // would mean working with this computer's own records. centralRecusa carries the reason.
  expect(enderecos.centralUrl).toBeTruthy();
  expect(enderecos.centralRecusa).toContain(recusa);
  expect(avisos).toEqual([SERVIDOR]);
});

test('the next start finds the server where somebody has signed in, with its certificate', () => {
  const { certificado } = fazerCertificado(['servidor']);
  const [pastaDados, pastaAplicativo] = [novaPasta(), novaPasta()];
  const trazido = join(novaPasta(), 'servidor-nuvem.json');
  writeFileSync(trazido, JSON.stringify({ url: 'https://servidor:4680', certificado }));
  // The variable may hold the path of such a file instead of an address.
  const servidor = lerEnderecos({ ambiente: { VESTORIN_CENTRAL_URL: trazido }, pastaAplicativo, pastaDados });
  expect(servidor).toEqual({ centralUrl: 'https://servidor:4680', centralCertificado: certificado });
  // Asks about the same server with single fields replaced. Once it is remembered, a different
  // address or a different certificate alone is enough to get the former address back; with no
  // server at all the answer is undefined.
  const anterior = (atual: object) => servidorAnterior(pastaDados, { ...servidor, ...atual });
  expect(anterior({})).toBeUndefined();
  lembrarServidor(pastaDados, servidor);
  expect(lerEnderecos({ ambiente: {}, pastaAplicativo, pastaDados })).toEqual(servidor);
  expect(anterior({})).toBeUndefined();
  expect(anterior({ centralUrl: 'https://outro:4680' })).toBe('https://servidor:4680');
  expect(anterior({ centralCertificado: 'outro' })).toBe('https://servidor:4680');
  expect(anterior({ centralUrl: undefined })).toBeUndefined();
});
