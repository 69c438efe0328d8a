import { writeFileSync } from 'node:fs';
import { join } from 'node:path';
import { expect, test } from 'vitest';
import { novaPasta } from '../../testing/pasta-de-testes.js';
import { lerConfiguracaoDoServidor } from './configuracao-do-servidor.js';

const pasta = novaPasta();
const [certificado, chave] = [join(pasta, 'cert.pem'), join(pasta, 'chave.pem')];
for (const arquivo of [certificado, chave]) writeFileSync(arquivo, 'PEM');
const tls = { VESTORIN_CENTRAL_CERTIFICADO: certificado, VESTORIN_CENTRAL_CHAVE: chave };

test.each([
  [{}, { endereco: '127.0.0.1', porta: 4680, fuso: 'America/Sao_Paulo', atrasDeProxy: false }],
  [{ VESTORIN_CENTRAL_ENDERECO: '::1', VESTORIN_CENTRAL_FUSO: 'America/Manaus' }, { endereco: '::1' }],
  [
    { VESTORIN_CENTRAL_PORTA: '443', VESTORIN_CENTRAL_PROXY: '1' },
    { porta: 443, atrasDeProxy: true },
  ],
  // With a certificate, others are answered without further settings.
  [tls, { endereco: '' }],
  [{ ...tls, VESTORIN_CENTRAL_ENDERECO: '10.0.0.5' }, { endereco: '10.0.0.5' }],
])('%j', (ambiente, esperado) => expect(lerConfiguracaoDoServidor(ambiente)).toMatchObject(esperado));

test.each([
  [{ VESTORIN_CENTRAL_ENDERECO: '0.0.0.0' }, 'precisa de um certificado'],
  [{ VESTORIN_CENTRAL_CERTIFICADO: certificado }, 'só valem juntos'],
  [{ ...tls, VESTORIN_CENTRAL_CHAVE: join(pasta, 'outra') }, 'O certificado não pôde ser lido'],
  [{ VESTORIN_CENTRAL_PORTA: '70000' }, 'não é uma porta'],
  [{ VESTORIN_CENTRAL_FUSO: 'Marte' }, 'não é um fuso horário'],
])('%j is refused', (ambiente, recusa) => expect(() => lerConfiguracaoDoServidor(ambiente)).toThrow(recusa));
