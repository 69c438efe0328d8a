import tls from 'node:tls';

/** Newer than the oldest Node.js that is served. */
type Confianca = Partial<{
  getCACertificates(quais: 'default' | 'system'): string[];
  setDefaultCACertificates(certificados: readonly string[]): void;
}>;

/**
 * Node.js trusts a list of its own. An antivirus or an office's firewall that looks into protected connections signs them
 * with a certificate which the system trusts, as every browser does: without it no court source would ever answer.
 */
export function confiarNoSistema(): void {
  const { getCACertificates, setDefaultCACertificates } = tls as Confianca;
  if (!getCACertificates || !setDefaultCACertificates) return;
  try {
    setDefaultCACertificates([...new Set([...getCACertificates('default'), ...getCACertificates('system')])]);
  } catch (falha) {
    console.warn('Certificados do sistema não lidos:', falha);
  }
}
