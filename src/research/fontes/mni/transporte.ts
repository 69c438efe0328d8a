import https from 'node:https';
import { createSecureContext, type SecureContext } from 'node:tls';
import { decodificar } from '../../../formats/codificacao.js';
import { comoRegistro } from '../../../shared/texto.js';
import { comoFalha, type FalhaDeRede } from '../../rede.js';

const LIMITE_BYTES = 8 * 1024 * 1024;

interface OpcoesDeTransporte {
  certificado?: { pfx: Buffer; senha: string };
  /** Without any sign of life from the court. */
  tempoMs?: number;
  /** Where the court listens, and the authority that vouches for it, when they aren't everybody's. */
  porta?: number;
  ca?: string;
}

export type Transporte = (
  endereco: string,
  corpo: string,
  opcoes: OpcoesDeTransporte,
) => Promise<{ status: number; texto: string }>;

/**
 * Windows has long exported certificates with a cipher that Node no longer reads. They are opened with a library that
 * still does, loaded only for them.
 */
async function abrirAntigo(pfx: Buffer, senha: string): Promise<{ key: string; cert: string }> {
  const { default: forge } = await import('node-forge');
  const { pkcs8ShroudedKeyBag, keyBag, certBag } = forge.pki.oids as Record<string, string>;
  const conteudo = forge.pkcs12.pkcs12FromAsn1(forge.asn1.fromDer(pfx.toString('binary')), senha);
  const partes = (tipo = '') => conteudo.getBags({ bagType: tipo })[tipo] ?? [];
  const chave = [...partes(pkcs8ShroudedKeyBag), ...partes(keyBag)][0]!.key!;
  return {
    key: forge.pki.privateKeyToPem(chave),
    cert: partes(certBag)
      .map(({ cert }) => forge.pki.certificateToPem(cert!))
      .join(''),
  };
}

async function contextoSeguro({ pfx, senha }: { pfx: Buffer; senha: string }, ca?: string): Promise<SecureContext> {
  try {
    return createSecureContext({ pfx, passphrase: senha, ca });
  } catch (erro) {
    if (comoRegistro(erro)?.code !== 'ERR_CRYPTO_UNSUPPORTED_OPERATION') throw erro;
    return createSecureContext({ ...(await abrirAntigo(pfx, senha)), ca });
  }
}

/** A court may refuse whoever shows no valid certificate, and this computer a court whose own isn't valid. */
const deSeguranca = ({ code }: FalhaDeRede): Error =>
  new Error(
    /ALERT|EPROTO/.test(code)
      ? 'O tribunal recusou a conexão segura. Veja se ele exige um certificado A1 e se o deste acesso ainda vale.'
      : 'Sem acesso seguro ao tribunal: o certificado dele não é válido, ou a data deste computador está errada.',
  );

/** Sends a message to a court's service and answers what comes, whatever its status. A redirect isn't followed. */
export const transporteHTTPS: Transporte = async (
  endereco,
  corpo,
  { certificado, tempoMs = 60_000, porta = 443, ca },
) => {
  const secureContext =
    certificado &&
    (await contextoSeguro(certificado, ca).catch(() => {
      throw new Error('O certificado A1 deste acesso não abre. Confira a senha e escolha o arquivo de novo.');
    }));
  const { hostname, pathname, search } = new URL(endereco);
  return new Promise((cumprir, recusar) => {
    const pedido = https.request({
      method: 'POST',
      hostname,
      port: porta,
      path: pathname + search,
      agent: new https.Agent({ secureContext, ca }),
      timeout: tempoMs,
      headers: {
        'content-type': 'text/xml; charset=utf-8',
        soapaction: '""',
        'user-agent': 'Vestorin/6',
        'content-length': Buffer.byteLength(corpo),
      },
    });
    const desistir = (mensagem: string) => {
      recusar(new Error(mensagem));
      pedido.destroy();
    };
    const falhar = (erro: unknown) => {
      const falha = comoFalha(erro);
      recusar(['seguranca', 'certificado'].includes(falha.motivo) ? deSeguranca(falha) : falha);
    };
    pedido.on('timeout', () => desistir('O tribunal demorou a responder. Tente de novo.'));
    pedido.on('error', falhar);
    pedido.on('response', (resposta) => {
      const partes: Buffer[] = [];
      let tamanho = 0;
      resposta.on('error', falhar);
      resposta.on('data', (parte: Buffer) => {
        partes.push(parte);
        tamanho += parte.length;
        if (tamanho > LIMITE_BYTES) desistir('O tribunal respondeu com dados demais.');
      });
      resposta.on('end', () =>
        cumprir({ status: resposta.statusCode ?? 0, texto: decodificar(Buffer.concat(partes)) }),
      );
    });
    pedido.end(corpo);
  });
};
