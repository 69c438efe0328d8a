import { join } from 'node:path';
import { haEscritas } from '../disk/arquivo.js';
import { criarAvisosECopias } from '../platform/avisos-e-copias.js';
import { criarDialogos } from '../platform/dialogos.js';
import { lerSaida } from '../platform/ferramentas.js';
import { criarImpressora } from '../platform/impressao.js';
import type { RespostaDaInstancia } from '../platform/instancia.js';
import { criarJanelas } from '../platform/janelas.js';
import type { Navegador } from '../platform/navegador.js';
import { criarPaginas } from '../platform/paginas.js';
import { limparPassageiras } from '../platform/pastas.js';
import { criarProtecao } from '../platform/segredos.js';
import { abrirCaminho, abrirEndereco, executarSeparado, revelar } from '../platform/sistema.js';
import { iniciarNavegadorDosTribunais } from '../platform/tribunal/navegador-tribunais.js';
import { criarTelas } from '../platform/tribunal/telas.js';
import { comPonto } from '../shared/escrita.js';
import { EVENTOS, PEDIDOS } from '../shared/ponte.js';
import { mensagemDe } from '../shared/texto.js';
import { lerConfiguracao } from './configuracao.js';
import { comoFrase } from './falhas.js';
import type { Aplicativo } from './inicio.js';
import { encerrarPor } from './queda.js';
import { criarServicos } from './servicos.js';

/** Method names to the names that travel. */
const canaisDe = (linhas: Readonly<Record<string, { canal: string }>>): Record<string, string> =>
  Object.fromEntries(Object.entries(linhas).map(([metodo, { canal }]) => [metodo, canal]));

/** Creates the services, opens the first window on them, and answers what brings the application forward. */
export async function abrir(
  { pasta: pastaAplicativo, empacotado, versao }: Aplicativo,
  pasta: string,
  navegador: Navegador,
): Promise<() => Promise<RespostaDaInstancia>> {
  const telas = criarTelas(() => iniciarNavegadorDosTribunais(process.env));
  const servicos = criarServicos({
    pasta,
    configuracao: lerConfiguracao({ ambiente: process.env, pasta, pastaAplicativo, empacotado }),
    empacotado,
    versao,
    executar: executarSeparado,
    empurrar(evento, dados) {
      for (const janela of janelas.abertas()) janela.empurrar(EVENTOS[evento].canal, dados);
    },
    responderAosPoucos({ janela }, evento, dados) {
      const pedinte = janelas.abertas().find((aberta) => aberta === janela);
      pedinte?.empurrar(EVENTOS[evento].canal, dados);
    },
    trazerParaFrente: () => void ativar(),
    sair: () => setTimeout(encerrar, 300),
    dialogos: criarDialogos(),
    abrirCaminho,
    abrirEndereco,
    revelar,
    abrirTela: telas.abrir,
    ...criarAvisosECopias(navegador.conexao),
    imprimirPdf: criarImpressora(),
    lerSaida,
    protecao: criarProtecao(),
  });
  const janelas = criarJanelas(navegador, {
    larguraMinima: 940,
    alturaMinima: 600,
    paginas: criarPaginas(join(pastaAplicativo, 'pages')),
    paginaInicial: 'index.html',
    ponte: { nome: 'vestorin', metodos: canaisDe(PEDIDOS), eventos: canaisDe(EVENTOS) },
    atender: (janela, canal, argumentos) => servicos.atender({ janela }, canal, argumentos),
    // macOS keeps an application without windows until it is activated again.
    aoFecharUltima: () => process.platform !== 'darwin' && encerrar(),
    aoAtivar: ativar,
  });

  let saindo = false;
  /** Quits once, whoever asks first: the last window, the system, a browser that ended by itself, or a failure. */
  async function encerrar(falha?: unknown): Promise<void> {
    if (saindo) return;
    saindo = true;
    for (const parar of servicos.aoEncerrar) {
      await Promise.resolve()
        .then(parar)
        .catch((erro) => console.error('Encerramento:', mensagemDe(erro)));
    }
    await Promise.all([telas.encerrar(), navegador.encerrar()]);
    if (falha) {
      encerrarPor(
        `O Vestorin encontrou um erro inesperado e precisou fechar. O que já estava salvo continua guardado.\n\nDetalhe: ${comPonto(comoFrase(falha))}`,
      );
    }
    process.exit(0);
  }
  async function ativar(): Promise<RespostaDaInstancia> {
    if (saindo) return haEscritas() ? 'gravando' : 'saindo';
    return janelas.mostrar().then(
      () => 'aberta',
      () => 'presa',
    );
  }

  for (const sinal of ['SIGINT', 'SIGTERM', 'SIGHUP'] as const) process.on(sinal, () => encerrar());
  process.on('uncaughtException', (erro) => {
    console.error(erro);
    void encerrar(erro);
  });
  await janelas.mostrar().catch((erro) => {
    // The user was quicker and closed the window.
    if (saindo) return;
    // The reason is shown first: the end of the window must not end the application yet.
    saindo = true;
    throw erro;
  });
  // Whoever quits the browser closes its windows first.
  navegador.conexao.aoEncerrar(() => encerrar(janelas.abertas().length && new Error('O navegador parou de repente.')));
  limparPassageiras().catch((erro) => console.warn('Pasta temporária:', mensagemDe(erro)));
  acompanharFuso();
  return ativar;
}

/** An open application may travel. The process looks for the system's time zone again when this variable changes. */
function acompanharFuso(): void {
  if (process.env.TZ) return;
  setInterval(() => delete process.env.TZ, 60_000).unref();
}
