import { join } from 'node:path';
import { avisoNativo, criarDialogos } from '../platform/dialogos.js';
import { assumir } from '../platform/instancia.js';
import { criarJanelas, type Janelas } from '../platform/janelas.js';
import { localizarNavegador } from '../platform/localizar-navegador.js';
import { iniciarNavegador, type Navegador, temTela } from '../platform/navegador.js';
import { criarPaginas } from '../platform/paginas.js';
import { pastaDeAplicativos, pastaDeExecucao } from '../platform/pastas.js';
import { criarProtecao } from '../platform/segredos.js';
import { abrirCaminho, abrirEndereco, ambienteDosFilhos, executarSeparado } from '../platform/sistema.js';
import { mensagemDe } from '../shared/texto.js';
import { CANAIS, EVENTOS } from './canais.js';
import { PASTA_DADOS, prepararPastaDados } from './compat-legado.js';
import { criarServicos } from './servicos.js';

export interface Aplicativo {
  /** The read-only folder of the application's own files. */
  pasta: string;
  versao: string;
  empacotado: boolean;
}

const MEDIDAS = { largura: 1300, altura: 850, larguraMinima: 940, alturaMinima: 600 };

/** Starts the application. A failure that must stop it is shown to the user though no window exists yet. */
export async function iniciar(aplicativo: Aplicativo): Promise<void> {
  const ambiente = process.env;
  const aplicativos = pastaDeAplicativos(ambiente);
  let janelas: Janelas | undefined;
  let saindo = false;
  /** Brings the application forward; one that is already quitting leaves the place to the new start. */
  const ativar = (): boolean => {
    const [primeira] = janelas?.abertas() ?? [];
    if (primeira) primeira.trazerParaFrente();
    else if (!saindo) janelas?.abrir('index.html');
    return !saindo;
  };

  try {
    // Before anything touches a file: two cores on one data folder would destroy each other's work.
    const instancia = await assumir({ pasta: join(aplicativos, PASTA_DADOS), aoChamar: ativar });
    if (!instancia) return;
    const { pasta } = prepararPastaDados(aplicativos);
    // The browser takes longest to be ready, so it starts before the services; it shows nothing until they are there.
    const navegador = abrirNavegador(ambiente);
    const servicos = criarServicos({
      pasta,
      pastaAplicativo: aplicativo.pasta,
      ambiente,
      empacotado: aplicativo.empacotado,
      versao: aplicativo.versao,
      executar: executarSeparado,
      empurrar(evento, dados) {
        for (const janela of janelas?.abertas() ?? []) janela.empurrar(evento, dados);
      },
      sair: () => setTimeout(encerrar, 300),
      dialogos: criarDialogos(),
      abrirCaminho,
      abrirEndereco,
      protecao: criarProtecao(),
    });
    const encerrar = prepararSaida(navegador, [() => (saindo = true), ...servicos.aoEncerrar]);
    janelas = criarJanelas(navegador, {
      ...MEDIDAS,
      paginas: criarPaginas(join(aplicativo.pasta, 'pages')),
      ponte: { nome: 'vestorin', metodos: Object.keys(CANAIS), eventos: Object.keys(EVENTOS) },
      atender: (janela, metodo, argumentos) => servicos.atender({ janela }, metodo, argumentos),
      // macOS keeps an application without windows until it is activated again.
      aoFecharUltima: () => process.platform !== 'darwin' && encerrar(),
      aoAtivar: ativar,
    });
    await janelas.abrir('index.html');
    navegador.conexao.aoEncerrar(encerrar);
  } catch (erro) {
    const pasta = join(aplicativos, PASTA_DADOS);
    await avisoNativo(`O Vestorin não pôde abrir. ${mensagemDe(erro)}\n\nPasta de dados: ${pasta}`);
    process.exit(1);
  }
}

function abrirNavegador(ambiente: NodeJS.ProcessEnv): Navegador {
  const invisivel = !temTela(ambiente);
  if (invisivel) console.log('Nenhuma tela disponível: o Vestorin trabalha sem mostrar janelas.');
  return iniciarNavegador({
    ...MEDIDAS,
    programa: localizarNavegador(ambiente),
    perfil: join(pastaDeExecucao(ambiente), 'perfil'),
    ambiente: ambienteDosFilhos(ambiente),
    invisivel,
  });
}

/** Quits once, whoever asks first: the last window, the system, or a browser that ended by itself. */
function prepararSaida(navegador: Navegador, aoEncerrar: readonly (() => unknown)[]): () => void {
  let saindo = false;
  const encerrar = async () => {
    if (saindo) return;
    saindo = true;
    for (const parar of aoEncerrar) {
      await Promise.resolve()
        .then(parar)
        .catch((erro) => console.error('Encerramento:', mensagemDe(erro)));
    }
    await navegador.encerrar();
    process.exit(0);
  };
  for (const sinal of ['SIGINT', 'SIGTERM', 'SIGHUP'] as const) process.on(sinal, encerrar);
  return encerrar;
}
