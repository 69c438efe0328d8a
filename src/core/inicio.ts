import { join } from 'node:path';
import { fecharAosOutros } from '../disk/permissoes.js';
import { confiarNoSistema } from '../platform/certificados-do-sistema.js';
import { trazerDicionario } from '../platform/dicionario.js';
import { assumir, type RespostaDaInstancia } from '../platform/instancia.js';
import { localizarNavegador } from '../platform/localizar-navegador.js';
import { iniciarNavegador, type Navegador } from '../platform/navegador.js';
import { garantirTemporaria, pastaDeAplicativos, pastaDeExecucao } from '../platform/pastas.js';
import { ambienteDosFilhos, temTela } from '../platform/sistema.js';
import { comPonto } from '../shared/escrita.js';
import { PASTA_DADOS, prepararPastaDados } from './compat-legado.js';
import { comoFrase } from './falhas.js';
import { encerrarPor, explicarFim } from './queda.js';

export interface Aplicativo {
  /** The read-only folder of the application's own files. */
  pasta: string;
  versao: string;
  empacotado: boolean;
}

/** Starts the application. A failure that must stop it is shown to the user though no window exists yet. */
export async function iniciar(aplicativo: Aplicativo): Promise<void> {
  if (!(await explicarFim())) return;
  const aplicativos = pastaDeAplicativos();
  let navegador: Navegador | undefined;
  let ativar: (() => Promise<RespostaDaInstancia>) | undefined;
  try {
    const { pasta } = prepararPastaDados(aplicativos);
    // Before anything touches a record: two cores on one data folder would destroy each other's work.
    const instancia = await assumir({ pasta, aoChamar: () => ativar?.() ?? 'aberta' });
    if (!instancia) return;
    garantirTemporaria();
    navegador = abrirNavegador(process.env);
    confiarNoSistema();
    fecharAosOutros(pasta);
    // The browser takes longest to be ready, so everything else is read and created meanwhile.
    const { abrir } = await import('./aplicativo.js');
    ativar = await abrir(aplicativo, pasta, navegador);
  } catch (erro) {
    // Its window is still empty, and would lie over the message.
    await navegador?.encerrar(500);
    const pasta = join(aplicativos, PASTA_DADOS);
    encerrarPor(`O Vestorin não pôde abrir. ${comPonto(comoFrase(erro))}\n\nPasta de dados: ${pasta}`);
  }
}

function abrirNavegador(ambiente: NodeJS.ProcessEnv): Navegador {
  const invisivel = !temTela(ambiente);
  if (invisivel) console.log('Nenhuma tela disponível: o Vestorin trabalha sem mostrar janelas. Ctrl+C encerra.');
  const programa = localizarNavegador(ambiente);
  const perfil = join(pastaDeExecucao(ambiente), 'perfil');
  if (process.platform === 'linux') trazerDicionario(perfil, pastaDeAplicativos(ambiente));
  return iniciarNavegador({
    programa,
    perfil,
    ambiente: ambienteDosFilhos(ambiente),
    invisivel,
    largura: 1300,
    altura: 850,
  });
}
