import { createPrivateKey, X509Certificate } from 'node:crypto';
import { readFileSync } from 'node:fs';
import { resolve } from 'node:path';
import { mensagemDe } from '../shared/texto.js';

/** Both files are read again whenever they are renewed. */
interface Certificado {
  arquivos: readonly [certificado: string, chave: string];
  /** Fails with a sentence that names the file to mend. */
  ler(): { cert: Buffer; key: Buffer };
}

function lerComo<T>(ajuste: string, arquivo: string, interpretar: (conteudo: Buffer) => T, oQue: string): [Buffer, T] {
  let conteudo: Buffer;
  try {
    conteudo = readFileSync(arquivo);
  } catch (falha) {
    throw new Error(`O arquivo de ${ajuste} não pôde ser lido: ${mensagemDe(falha)}`);
  }
  try {
    return [conteudo, interpretar(conteudo)];
  } catch {
    throw new Error(`O arquivo de ${ajuste} não contém ${oQue}: ${arquivo}`);
  }
}

export function lerCertificado(certificado?: string, chave?: string): Certificado | undefined {
  if (!certificado && !chave) return undefined;
  if (!certificado || !chave) {
    throw new Error('VESTORIN_CENTRAL_CERTIFICADO e VESTORIN_CENTRAL_CHAVE só valem juntos: indique os dois arquivos');
  }
  const arquivos = [resolve(certificado), resolve(chave)] as const;
  function ler() {
    const [cert, lido] = lerComo(
      'VESTORIN_CENTRAL_CERTIFICADO',
      arquivos[0],
      (conteudo) => new X509Certificate(conteudo),
      'um certificado em PEM',
    );
    const [key, privada] = lerComo(
      'VESTORIN_CENTRAL_CHAVE',
      arquivos[1],
      (conteudo) => createPrivateKey(conteudo),
      'uma chave privada em PEM, sem senha',
    );
    if (!lido.checkPrivateKey(privada)) {
      throw new Error(
        `A chave de VESTORIN_CENTRAL_CHAVE não é a do certificado de VESTORIN_CENTRAL_CERTIFICADO: ${arquivos.join(' e ')}`,
      );
    }
    return { cert, key };
  }
  ler();
  return { arquivos, ler };
}

const AVISO_MS = 30 * 24 * 60 * 60_000;

/**
 * What whoever runs the server must know of its certificate's last weeks: on the day after, the whole office stands still.
 * One that renews itself does so when a third of its time is left, and only then is late.
 */
export function avisoDeVencimento(cert: Buffer, agora = Date.now()): string | undefined {
  const { validFrom, validTo } = new X509Certificate(cert);
  const vence = Date.parse(validTo);
  if (vence - agora > Math.min(AVISO_MS, (vence - Date.parse(validFrom)) / 4)) return undefined;
  const dia = new Date(vence).toLocaleDateString('pt-BR');
  return vence > agora
    ? `O certificado do servidor vence em ${dia}. Renove-o antes: depois disso nenhum computador entra.`
    : `O certificado do servidor venceu em ${dia}, e nenhum computador entra. Renove os dois arquivos: o servidor os lê de novo sozinho.`;
}
