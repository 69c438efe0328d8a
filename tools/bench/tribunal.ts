/*
 * Times a whole lawsuit lookup, from opening the window to the parsed reading, against merely
 * opening the same page and waiting. Both sides use the same `telas` and get the same answer from
 * a local server. `medidas` measures nothing itself: it has `medirSemTradutor` bundle this module
 * and call `medir` in another process, whose standard output is parsed as JSON. `medir` therefore
 * has to stay exported and print nothing.
 */
import { criarAbridor } from '../../src/consultation/janela/janela-consulta.js';
import { lerProcesso } from '../../src/consultation/leitura/escolher-leitor.js';
import { iniciarNavegadorDosTribunais } from '../../src/platform/tribunal/navegador-tribunais.js';
import { criarTelas } from '../../src/platform/tribunal/telas.js';
import { identificar } from '../../src/research/situacao/situacao.js';
import { abrirTribunal, ambienteComNavegador } from '../../testing/tribunal.js';
import { comparar, type Medida } from './medida.js';
import { medirSemTradutor } from './sem-tradutor.js';

const NUMERO = '0801234-05.2026.8.26.0100';
const URL_DO_PROCESSO = 'https://esaj.tribunal.jus.br/cpopg/show.do';
const MOVIMENTO = '<tr><td class="dataMovimentacao">02/03/2027</td><td></td><td>Conclusos para decisão</td></tr>';
/**
 * The page carries the same number that the lookup asks for, and 500 equal movements to give the
 * reader some work.
 */
const PAGINA = `<!doctype html><b id="numeroProcesso">${NUMERO}</b><div id="classeProcesso">Comum</div>
  <table><tbody id="tabelaTodasMovimentacoes">${MOVIMENTO.repeat(500)}</tbody></table>`;

/** The search looks at a page this long after it has come. */
const ESPERA = 700;

/** From the wish for a lawsuit to its reading, against the browser's opening of the same page and the wait. */
export async function medir(): Promise<Medida[]> {
  // Whatever address is asked for, the answer is this page.
  const tribunal = await abrirTribunal((_pedido, resposta) => {
    resposta.writeHead(200, { 'content-type': 'text/html; charset=utf-8' }).end(PAGINA);
  });
  // The browser's environment goes without both display variables.
  const { DISPLAY: _tela, WAYLAND_DISPLAY: _outra, ...ambiente } = ambienteComNavegador(tribunal.argumentos);
  const telas = criarTelas(() => iniciarNavegadorDosTribunais(ambiente));
  const abrir = criarAbridor({
    abrirTela: telas.abrir,
    // This and the three functions below answer at once, so neither the clipboard, a diagnosis nor
    // a wait for one's turn enters the time.
    copiar: async () => undefined,
    salvarDiagnostico: () => '',
    aguardarVez: async () => undefined,
    naVez: (_sigla, consulta) => consulta(),
  })();

  const consultar = async () => {
    const desfecho = await abrir({
      modo: 'processo',
      numero: NUMERO.replace(/\D/g, ''),
      numeroFormatado: NUMERO,
      sigla: 'TJSP',
      tipo: 'numero',
      valor: NUMERO,
      url: URL_DO_PROCESSO,
      rotulo: '',
      sistema: 'esaj',
      portal: '',
      dica: '',
      preenchidoNaUrl: true,
      alternativas: [],
      aoCapturar: (captura) => lerProcesso(NUMERO, captura, { identificar, sistema: 'esaj', sigla: 'TJSP' }),
    });
    // An outcome without a reading ends the run, so that a failed lookup can't pass for a fast
    // one.
    if (!desfecho || !('leitura' in desfecho)) throw new Error('O processo não foi lido.');
  };
  const soAbrir = async () => {
    let carregou: () => void;
    // The promise sets `carregou` immediately, before the window exists, and the window gets its
    // handler before it loads anything: the load can't be missed.
    const carregada = new Promise<void>((cumprir) => {
      carregou = cumprir;
    });
    const nada = () => undefined;
    const aoCarregar = () => carregou();
    const tela = await telas.abrir({
      aoNavegar: nada,
      aoCarregar,
      aoFalhar: nada,
      aoFechar: nada,
      aoAparecer: nada,
    });
    tela.carregar(URL_DO_PROCESSO);
    await carregada;
    await new Promise((cumprir) => setTimeout(cumprir, ESPERA));
    tela.fechar();
  };
  // The browser and the server have to live until the last of the rounds; then the browser ends
  // first.
  const tempos = await comparar(consultar, soAbrir, 9);
  await telas.encerrar();
  tribunal.fechar();
  return [{ nome: 'ler um processo na página do tribunal (abrir a página e esperar)', ...tempos, limite: 1.5 }];
}

/**
 * The text becomes the file name `./tribunal.ts` in the bundled program, so it has to follow a
 * renaming of this module.
 */
export const medidas = (): Promise<Medida[]> => medirSemTradutor('tribunal');
