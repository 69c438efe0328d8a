import type { Impressao, ImprimirPdf } from '../shared/sistema.js';
import type { Conexao } from './conexao.js';
import { localizarNavegador } from './localizar-navegador.js';
import { iniciarNavegador } from './navegador.js';
import { ORIGEM } from './paginas.js';
import { apagarPassageira, novaPastaPassageira } from './pastas.js';
import { ambienteDosFilhos } from './sistema.js';

/** Some hundred pages take seconds; a browser that hangs must not hold the user's request for ever. */
const PRAZO = 120_000;

/** An empty template would print the date and the title. */
const VAZIO = '<span></span>';

/**
 * Prints in a browser process of its own: only one without a screen can print a page that nobody sees. What is printed
 * is never written to its folder, for the page lives in a browser context of its own.
 */
export function criarImpressora(ambiente = process.env): ImprimirPdf {
  return async (impressao) => {
    const programa = localizarNavegador(ambiente);
    const perfil = novaPastaPassageira('impressao');
    const navegador = iniciarNavegador({
      programa,
      perfil,
      ambiente: ambienteDosFilhos(ambiente),
      invisivel: true,
      largura: 800,
      altura: 600,
    });
    const prazo = setTimeout(() => navegador.encerrar(0), PRAZO);
    try {
      return await imprimir(navegador.conexao, impressao);
    } catch (causa) {
      throw new Error('Não foi possível gerar o PDF.', { cause: causa });
    } finally {
      clearTimeout(prazo);
      await navegador.encerrar();
      await apagarPassageira(perfil);
    }
  };
}

async function imprimir(conexao: Conexao, { html, cabecalho, rodape, semMarcas }: Impressao): Promise<Buffer> {
  const { browserContextId } = await conexao.enviar('Target.createBrowserContext');
  const { targetId } = await conexao.enviar('Target.createTarget', { url: 'about:blank', browserContextId });
  const { sessionId } = await conexao.enviar('Target.attachToTarget', { targetId, flatten: true });
  const sessao = conexao.sessao(sessionId);
  const endereco = `${ORIGEM}/documento`;

  // The document brings all that it shows. Whatever else it may name, an address in a client's record say, isn't fetched.
  sessao.ouvir('Fetch.requestPaused', ({ requestId, request }) => {
    const resposta =
      request.url === endereco
        ? sessao.enviar('Fetch.fulfillRequest', {
            requestId,
            responseCode: 200,
            responseHeaders: [{ name: 'content-type', value: 'text/html; charset=utf-8' }],
            body: Buffer.from(html).toString('base64'),
          })
        : sessao.enviar('Fetch.failRequest', { requestId, errorReason: 'BlockedByClient' });
    resposta.catch(() => undefined);
  });
  await Promise.all([
    sessao.enviar('Page.enable'),
    sessao.enviar('Inspector.enable'),
    sessao.enviar('Emulation.setScriptExecutionDisabled', { value: true }),
    sessao.enviar('Fetch.enable', { patterns: [{ urlPattern: '*' }] }),
  ]);
  // Not sooner: a browser that ends before anybody waits for this would take the application along.
  const carregada = new Promise<void>((cumprir, recusar) => {
    sessao.ouvir('Page.loadEventFired', () => cumprir());
    sessao.ouvir('Inspector.targetCrashed', () => recusar(new Error('A página não coube na memória')));
    conexao.aoEncerrar(() => recusar(new Error('O navegador foi encerrado')));
  });
  const [{ errorText }] = await Promise.all([sessao.enviar('Page.navigate', { url: endereco }), carregada]);
  if (errorText) throw new Error(errorText);

  const { data } = await sessao.enviar('Page.printToPDF', {
    printBackground: true,
    preferCSSPageSize: true,
    paperWidth: 210 / 25.4,
    paperHeight: 297 / 25.4,
    displayHeaderFooter: Boolean(cabecalho || rodape),
    headerTemplate: cabecalho || VAZIO,
    footerTemplate: rodape || VAZIO,
    generateTaggedPDF: !semMarcas,
  });
  return Buffer.from(data, 'base64');
}
