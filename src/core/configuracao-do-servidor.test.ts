/*
 * Checks which environments lerConfiguracaoDoServidor accepts or refuses, when avisoDeVencimento
 * speaks up, and which time zone fusoDaqui settles on. The certificate files are written once,
 * when the module loads, and the tables only read them. Rows spread tls and override one variable,
 * so that a single setting accounts for each outcome.
 */
import { writeFileSync } from 'node:fs';
import { join } from 'node:path';
import { expect, test } from 'vitest';
import { novoCertificado } from '../../testing/certificado.js';
import { novaPasta } from '../../testing/pasta-de-testes.js';
import { avisoDeVencimento } from './certificado-do-servidor.js';
import { fusoDaqui, lerConfiguracaoDoServidor } from './configuracao-do-servidor.js';

const pasta = novaPasta();
const [certificado, chave] = [join(pasta, 'cert.pem'), join(pasta, 'chave.pem')];
const [meu, outro] = [novoCertificado('0a', new Date(2097, 5, 30)), novoCertificado('0b')];
writeFileSync(certificado, meu.cert);
writeFileSync(chave, meu.key);
// A valid key of another pair: it parses, so the refusal must come from checkPrivateKey, whereas
// the empty file below already fails at parsing.
writeFileSync(join(pasta, 'outra.pem'), outro.key);
writeFileSync(join(pasta, 'vazia.pem'), '');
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

// Each text is a fragment that the message must contain, enough to tell which check refused. For
// example, 70000 passes the pattern of up to five digits and fails only at the limit of 65535.
test.each([
  [{ VESTORIN_CENTRAL_ENDERECO: '0.0.0.0' }, 'precisa de um certificado'],
  [{ VESTORIN_CENTRAL_CERTIFICADO: certificado }, 'só valem juntos'],
  [{ ...tls, VESTORIN_CENTRAL_CHAVE: join(pasta, 'nenhuma') }, 'VESTORIN_CENTRAL_CHAVE não pôde ser lido'],
  [{ ...tls, VESTORIN_CENTRAL_CHAVE: join(pasta, 'outra.pem') }, 'não é a do certificado'],
  [{ ...tls, VESTORIN_CENTRAL_CHAVE: certificado }, 'VESTORIN_CENTRAL_CHAVE não contém uma chave'],
  [{ ...tls, VESTORIN_CENTRAL_CERTIFICADO: join(pasta, 'vazia.pem') }, 'VESTORIN_CENTRAL_CERTIFICADO não contém um'],
  [{ VESTORIN_CENTRAL_PORTA: '70000' }, 'não é uma porta'],
  [{ VESTORIN_CENTRAL_FUSO: 'Marte' }, 'não é um fuso horário'],
])('%j is refused', (ambiente, recusa) => expect(() => lerConfiguracaoDoServidor(ambiente)).toThrow(recusa));

// The certificate ends on 30 June 2097, as months count from 0. On 30 May 31 days are left, more
// than the 30 of AVISO_MS, so nothing is said; on 10 June 20 are left; on 1 July it is over.
test.each([
  [new Date(2097, 4, 30), undefined],
  [new Date(2097, 5, 10), 'vence em 30/06/2097'],
  [new Date(2097, 6, 1), 'venceu em 30/06/2097'],
])('on %s the certificate says "%s"', (agora, aviso) => {
  const dito = avisoDeVencimento(Buffer.from(meu.cert), agora.getTime());
  if (aviso) expect(dito).toContain(aviso);
  else expect(dito).toBeUndefined();
});

test('a certificate of 45 days, which renews itself on the 30th, is warned of only when that has failed', () => {
  const DIA = 24 * 60 * 60_000;
  const vence = Date.now() + 45 * DIA;
  const curto = Buffer.from(novoCertificado('0c', new Date(vence)).cert);
  // A quarter of 45 days is 11.25, less than the 30-day cap, and so sets the limit: with 15 days
  // left there is silence, with 10 a warning.
  const avisos = [15, 10].map((dias) => avisoDeVencimento(curto, vence - dias * DIA));
  expect(avisos).toEqual([undefined, expect.stringContaining('vence em')]);
});

test.each([
  ['America/Rio_Branco', 'America/Rio_Branco'],
  ['Etc/UTC', 'America/Sao_Paulo'],
  ['America/New_York', 'America/Sao_Paulo'],
])('a server set to %s lives by the day of %s', (timeZone, esperado) => {
  // The real options fill the other fields that the parameter's type asks for; only timeZone
  // decides.
  expect(fusoDaqui({ ...new Intl.DateTimeFormat().resolvedOptions(), timeZone })).toBe(esperado);
});
