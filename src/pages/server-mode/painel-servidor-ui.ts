import type { SessaoOperacional } from '../../shared/acesso.js';
import type { Atividades } from '../../shared/server/itens-modulares.js';
import { aoEscolherNoMenu } from '../base/moldura.js';
import { iniciarChat } from '../chat/ao-vivo.js';
import { iniciarAtividades } from './atividades.js';
import { oferecerEntrada } from './conexao.js';
import { ePagina, montarMoldura } from './moldura.js';
import { navegar } from './navegacao.js';
import { PAGINAS_DO_SERVIDOR, type paginaPedida } from './paginas.js';
import { sessao } from './sessao.js';

/** Opens the panel of an office that lives on a server, for whoever `status` says is signed in there. */
export async function abrir(
  status: SessaoOperacional,
  { chave, desenho }: ReturnType<typeof paginaPedida>,
  novidades: Promise<Atividades>,
): Promise<void> {
  sessao.atual = status;
  montarMoldura(PAGINAS_DO_SERVIDOR);
  aoEscolherNoMenu((outra) => navegar(outra));
  iniciarChat();
  iniciarAtividades(novidades);
  oferecerEntrada();
  // The service of a single computer doesn't have every page.
  await navegar(chave, Promise.resolve(status), ePagina(chave) ? desenho : undefined);
}
