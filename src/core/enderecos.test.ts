import { writeFileSync } from 'node:fs';
import { join } from 'node:path';
import { afterEach, expect, test, vi } from 'vitest';
import { novaPasta } from '../../testing/pasta-de-testes.js';
import { lerEnderecos } from './enderecos.js';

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
  return { enderecos, avisos: avisar.mock.calls.map(([aviso]) => aviso) };
}
afterEach(() => vi.restoreAllMocks());

const CONTAS = 'Configuração de contas ignorada:';
const DISTRIBUICAO = 'Configuração de distribuição ignorada:';
const SERVIDOR = 'Configuração de servidor ignorada:';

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
  ['broken files', { distribuicao: '{', nuvem: '{' }, {}, [CONTAS, SERVIDOR]],
  [
    'addresses that are none',
    { distribuicao: '{"contaUrl":"x","servidorUrl":"x"}', nuvem: '{}' },
    {},
    [CONTAS, SERVIDOR],
  ],
  [
    'addresses against the rule',
    { distribuicao: '{"contaUrl":"http://a.example","servidorUrl":"http://b.example"}', nuvem: '{"url":"ftp://d"}' },
    {},
    [CONTAS, DISTRIBUICAO, SERVIDOR],
  ],
])('%s', (_caso, entrada, enderecos, avisos) => expect(ler(entrada)).toEqual({ enderecos, avisos }));

test.each(['/caminho', '/?q=1', '/#f', ':8443'])('an origin followed by %s is refused', (resto) => {
  const { enderecos, avisos } = ler({ nuvem: JSON.stringify({ url: `https://d.example${resto}` }) });
  expect(enderecos).toEqual({});
  expect(avisos).toEqual([SERVIDOR]);
});
