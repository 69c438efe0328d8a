import { join } from 'node:path';
import { lerJson } from '../disco/json.js';
import { comoRegistro, comoTexto, mensagemDe } from '../shared/texto.js';

interface OrigemDosEnderecos {
  /** Written in place: the addresses live there and are read there at each use. */
  ambiente: NodeJS.ProcessEnv;
  pastaAplicativo: string;
  pastaDados: string;
}

/**
 * Settles the central server's address, and with it the mode for the life of the process, and the update origin.
 * The environment comes first, then the file shipped with the application, then the office's own.
 */
export function lerEnderecos({ ambiente, pastaAplicativo, pastaDados }: OrigemDosEnderecos): void {
  const distribuicao = join(pastaAplicativo, 'configuracao-distribuicao.json');
  const nuvem = join(pastaDados, 'servidor-nuvem.json');

  if (!ambiente.VESTORIN_CENTRAL_URL && !ambiente.VESTORIN_CONTA_URL) {
    avisando('Configuração de contas ignorada:', () => {
      const contaUrl = lerCampo(distribuicao, 'contaUrl');
      if (contaUrl) ambiente.VESTORIN_CONTA_URL = origemHttps(contaUrl);
    });
  }
  if (!ambiente.VESTORIN_CENTRAL_URL) {
    avisando('Configuração de distribuição ignorada:', () => {
      const servidorUrl = lerServidorDistribuido(distribuicao);
      if (servidorUrl) ambiente.VESTORIN_CENTRAL_URL = origemHttps(servidorUrl);
    });
  }
  if (!ambiente.VESTORIN_CENTRAL_URL) {
    avisando('Configuração de servidor ignorada:', () => {
      const url = lerCampo(nuvem, 'url');
      if (url !== undefined) ambiente.VESTORIN_CENTRAL_URL = origemHttps(url);
    });
  }
}

function avisando(aviso: string, passo: () => void): void {
  try {
    passo();
  } catch (erro) {
    console.warn(aviso, mensagemDe(erro));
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
