import { X509Certificate } from 'node:crypto';
import { existsSync } from 'node:fs';
import { isAbsolute, join } from 'node:path';
import { origemDe } from '../client/transporte.js';
import { gravarJson, lerJson } from '../disk/json.js';
import { comoRegistro, comoTexto, mensagemDe } from '../shared/texto.js';

interface OrigemDosEnderecos {
  ambiente: NodeJS.ProcessEnv;
  pastaAplicativo: string;
  pastaDados: string;
}

/** The office server that this computer works with. */
export interface ServidorDoEscritorio {
  /** Its origin. What can't be used stays as it was written: nobody is to get an office of his own in its place. */
  centralUrl?: string;
  /** Its own certificate as PEM, where no public authority vouches for it. */
  centralCertificado?: string;
  /** Why the address can't be used. */
  centralRecusa?: string;
}

interface Enderecos extends ServidorDoEscritorio {
  /** The origin of new versions. */
  contaUrl?: string;
}

/** What opens this computer's own office though it works with a server. */
const LOCAL = 'local';

const arquivoDoServidor = (pastaDados: string): string => join(pastaDados, 'servidor-nuvem.json');

/**
 * The environment comes first, then the file shipped with the application, then the office's own, which is kept once
 * somebody has signed in.
 */
export function lerEnderecos({ ambiente, pastaAplicativo, pastaDados }: OrigemDosEnderecos): Enderecos {
  const distribuicao = join(pastaAplicativo, 'configuracao-distribuicao.json');
  const pedido = ambiente.VESTORIN_CENTRAL_URL;
  const contaUrl =
    ambiente.VESTORIN_CONTA_URL ||
    (pedido
      ? undefined
      : origemDistribuida('Configuração de contas ignorada:', () => lerCampo(distribuicao, 'contaUrl') || undefined));
  if (pedido) return { ...(pedido === LOCAL ? {} : lerServidor(pedido)), contaUrl };
  const centralUrl = origemDistribuida('Configuração de distribuição ignorada:', () =>
    lerServidorDistribuido(distribuicao),
  );
  const proprio = arquivoDoServidor(pastaDados);
  if (centralUrl || !existsSync(proprio)) return { centralUrl, contaUrl };
  if (semEndereco(proprio)) {
    console.warn(SERVIDOR_IGNORADO, 'o arquivo não tem endereço');
    return { contaUrl };
  }
  return { ...lerServidor(proprio), contaUrl };
}

const SERVIDOR_IGNORADO = 'Configuração de servidor ignorada:';

/** Whether somebody has taken the server's address out again. A wrong one, or one under another name, is still meant. */
function semEndereco(arquivo: string): boolean {
  try {
    const conteudo = comoRegistro(lerJson(arquivo));
    return (
      conteudo !== undefined && !comoTexto(conteudo.url).trim() && ('url' in conteudo || !Object.keys(conteudo).length)
    );
  } catch {
    return false;
  }
}

/** Reads an address, or the file that names one. */
function lerServidor(pedido: string): ServidorDoEscritorio {
  try {
    const conteudo = isAbsolute(pedido) ? lerJson(pedido) : { url: pedido };
    if (conteudo === undefined) throw new Error(`O arquivo ${pedido} não existe`);
    const { url, certificado } = comoRegistro(conteudo) ?? {};
    const endereco = comoTexto(url);
    const centralUrl = origemDe(
      endereco,
      `“${endereco}” não é o endereço de um servidor. Um exemplo: https://servidor:4680`,
      `${endereco} não é protegido: entre computadores, o endereço começa com https://`,
    );
    if (!certificado) return { centralUrl };
    const centralCertificado = comoTexto(certificado);
    if (!eCertificado(centralCertificado)) throw new Error(`O certificado do servidor em ${pedido} não pode ser lido`);
    return { centralUrl, centralCertificado };
  } catch (erro) {
    const centralRecusa = mensagemDe(erro);
    console.warn(SERVIDOR_IGNORADO, centralRecusa);
    return { centralUrl: pedido, centralRecusa };
  }
}

function eCertificado(pem: string): boolean {
  try {
    return Boolean(new X509Certificate(pem));
  } catch {
    return false;
  }
}

/** The next start finds the server by itself. */
export function lembrarServidor(
  pastaDados: string,
  { centralUrl: url, centralCertificado: certificado }: ServidorDoEscritorio,
): void {
  if (!url) return;
  try {
    gravarJson(arquivoDoServidor(pastaDados), { url, certificado });
  } catch (erro) {
    console.warn('O endereço do servidor não foi guardado:', mensagemDe(erro));
  }
}

/** The server that this computer worked with until now, where that is another one, or shows another certificate. */
export function servidorAnterior(pastaDados: string, atual: ServidorDoEscritorio): string | undefined {
  const arquivo = arquivoDoServidor(pastaDados);
  if (!atual.centralUrl || atual.centralRecusa || !existsSync(arquivo) || semEndereco(arquivo)) return undefined;
  const { centralUrl, centralCertificado, centralRecusa } = lerServidor(arquivo);
  const mesmo = centralUrl === atual.centralUrl && centralCertificado === atual.centralCertificado;
  return mesmo || centralRecusa ? undefined : centralUrl;
}

/** The origin that a distribution names; one that can't be used is told on the console and counts as none. */
function origemDistribuida(aviso: string, ler: () => string | undefined): string | undefined {
  try {
    const endereco = ler();
    return endereco === undefined ? undefined : origemHttps(endereco);
  } catch (erro) {
    console.warn(aviso, mensagemDe(erro));
    return undefined;
  }
}

/** The text of a field, empty when the file lacks it; undefined when there is no file. */
function lerCampo(arquivo: string, campo: string): string | undefined {
  const conteudo = lerJson(arquivo);
  return conteudo === undefined ? undefined : comoTexto(comoRegistro(conteudo)?.[campo]);
}

/** A distribution may come without a server, so what can't be read as an address counts as none. */
function lerServidorDistribuido(arquivo: string): string | undefined {
  try {
    const endereco = lerCampo(arquivo, 'servidorUrl');
    return endereco && URL.canParse(endereco) ? endereco : undefined;
  } catch {
    return undefined;
  }
}

function origemHttps(endereco: string): string {
  const url = new URL(endereco);
  const extras = url.search + url.hash + url.username + url.password + url.port;
  if (url.protocol !== 'https:' || url.pathname !== '/' || extras) throw new Error('URL HTTPS inválida');
  return url.origin;
}
