import { generateKeyPairSync } from 'node:crypto';
import { isIP } from 'node:net';
import forge from 'node-forge';

/** Desktops trust this very certificate, so that it may hold longer than those that browsers accept. */
const ANOS = 10;
/** Of names in a certificate, as X.509 numbers their kinds. */
const [NOME, ENDERECO] = [2, 7];

/** A certificate for the names and addresses by which an office's own computers reach its server, and its key. */
export function fazerCertificado(nomes: readonly string[]): { certificado: string; chave: string } {
  const { privateKey, publicKey } = generateKeyPairSync('rsa', {
    modulusLength: 2048,
    publicKeyEncoding: { type: 'spki', format: 'pem' },
    privateKeyEncoding: { type: 'pkcs1', format: 'pem' },
  });
  const novo = forge.pki.createCertificate();
  novo.publicKey = forge.pki.publicKeyFromPem(publicKey);
  // Positive, and never the same twice.
  novo.serialNumber = `01${forge.util.bytesToHex(forge.random.getBytesSync(16))}`;
  // A desktop's clock may be a little behind.
  novo.validity.notBefore.setDate(novo.validity.notBefore.getDate() - 1);
  novo.validity.notAfter.setFullYear(novo.validity.notAfter.getFullYear() + ANOS);
  const titular = [{ name: 'commonName', value: nomes[0] }];
  novo.setSubject(titular);
  novo.setIssuer(titular);
  novo.setExtensions([
    { name: 'basicConstraints', cA: true },
    {
      name: 'subjectAltName',
      altNames: nomes.map((nome) => (isIP(nome) ? { type: ENDERECO, ip: nome } : { type: NOME, value: nome })),
    },
  ]);
  novo.sign(forge.pki.privateKeyFromPem(privateKey), forge.md.sha256.create());
  return { certificado: forge.pki.certificateToPem(novo).replaceAll('\r', ''), chave: privateKey };
}
