import { ENDERECOS } from './enderecos.js';
import { PILOTOS } from './pilotos.js';

/** The pages that a result may lead to, by their address without query or fragment. */
const PAGINAS: Readonly<Record<string, RegExp>> = {
  [ENDERECOS.siteCamara]: /^\/propostas-legislativas\/\d+\/?$/,
  [ENDERECOS.djen]: /^\/api\/v1\/comunicacao\/[\w-]{12,160}\/certidao$/,
  [new URL(ENDERECOS.portalDjen).origin]: /^\/$/,
  [ENDERECOS.brasilApi]: /^\/api\/cnpj\/v1\/[A-Za-z\d]{14}$/,
  'https://pncp.gov.br': /^\/app\/?$/,
  'https://datajud-wiki.cnj.jus.br': /^\/api-publica\/$/,
  [new URL(PILOTOS.tjmrs.documentacao).origin]: /^\/$/,
  [new URL(PILOTOS.treap.documentacao).origin]: /^\/$/,
};

/** One theme of repetitive appeals at the Superior Court of Justice. */
const TEMA =
  /^https:\/\/processo\.stj\.jus\.br\/repetitivos\/temas_repetitivos\/pesquisa\.jsp\?novaConsulta=true&tipo_pesquisa=T&cod_tema_inicial=(\d{1,5})&cod_tema_final=\1$/;

function aceito(url: URL): boolean {
  if (TEMA.test(url.href)) return true;
  // The parsed address says nothing of an empty query or fragment; its text does.
  if (url.username || url.password || /[?#]/.test(url.href)) return false;
  return Object.hasOwn(PAGINAS, url.origin) && PAGINAS[url.origin]!.test(url.pathname);
}

/** The address of a result as it may be opened in the user's browser. */
export function validarUrl(link: unknown): string {
  const url = typeof link === 'string' && URL.canParse(link) ? new URL(link) : undefined;
  if (!url || !aceito(url)) throw new Error('Este endereço não é de um site oficial.');
  return url.href;
}
