import { join } from 'node:path';
import { lerJson } from '../disk/json.js';
import { comoRegistro, comoTexto, mensagemDe } from '../shared/texto.js';

interface OrigemDosEnderecos {
  ambiente: NodeJS.ProcessEnv;
  pastaAplicativo: string;
  pastaDados: string;
}

interface Enderecos {
  /** The origin of the central office server. */
  centralUrl?: string;
  /** The origin of new versions. */
  contaUrl?: string;
}

/** The environment comes first, then the file shipped with the application, then the office's own. */
export function lerEnderecos({ ambiente, pastaAplicativo, pastaDados }: OrigemDosEnderecos): Enderecos {
  const distribuicao = join(pastaAplicativo, 'configuracao-distribuicao.json');
  const nuvem = join(pastaDados, 'servidor-nuvem.json');
  const doAmbiente = ambiente.VESTORIN_CENTRAL_URL || undefined;

  const contaUrl =
    ambiente.VESTORIN_CONTA_URL ||
    (doAmbiente
      ? undefined
      : origemDe('Configuração de contas ignorada:', () => lerCampo(distribuicao, 'contaUrl') || undefined));
  const centralUrl =
    doAmbiente ??
    origemDe('Configuração de distribuição ignorada:', () => lerServidorDistribuido(distribuicao)) ??
    origemDe('Configuração de servidor ignorada:', () => lerCampo(nuvem, 'url'));
  return { centralUrl, contaUrl };
}

/** The origin that a file names; one that can't be used is told on the console and counts as none. */
function origemDe(aviso: string, ler: () => string | undefined): string | undefined {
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
