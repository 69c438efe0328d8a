/*
 * Makes a new RSA key pair with `node:crypto` and wraps its public half in a `localhost`
 * certificate with `node-forge`, signed by the private half of the same pair. Both come back as
 * PEM text.
 */
import { generateKeyPairSync } from 'node:crypto';
import forge from 'node-forge';

/** A certificate for this computer, as the office's own authority would sign it. */
export function novoCertificado(serie: string, vence = new Date(2100, 0)) {
  const { privateKey, publicKey } = generateKeyPairSync('rsa', {
    modulusLength: 2048,
    publicKeyEncoding: { type: 'spki', format: 'pem' },
    privateKeyEncoding: { type: 'pkcs1', format: 'pem' },
  });
  const certificado = forge.pki.createCertificate();
  certificado.publicKey = forge.pki.publicKeyFromPem(publicKey);
  certificado.serialNumber = serie;
  // By default this is the start of 2100 in local time; a past date gives an expired certificate.
  certificado.validity.notAfter = vence;
  certificado.setSubject([{ name: 'commonName', value: 'localhost' }]);
  certificado.setIssuer([{ name: 'commonName', value: 'localhost' }]);
  certificado.sign(forge.pki.privateKeyFromPem(privateKey), forge.md.sha256.create());
  return { cert: forge.pki.certificateToPem(certificado), key: privateKey };
}
