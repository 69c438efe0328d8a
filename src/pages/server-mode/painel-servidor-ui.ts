import { aoEscolherNoMenu } from '../base/moldura.js';
import { iniciarChat } from '../chat/ao-vivo.js';
import { iniciarAtividades } from './atividades.js';
import { montarMoldura } from './moldura.js';
import { navegar } from './navegacao.js';
import { PAGINAS_DO_SERVIDOR } from './paginas.js';
import { sessao } from './sessao.js';

/** Starts the panel of an office that lives on a server; nothing imports this module. */
const modulo = new URLSearchParams(location.search).get('modulo') ?? 'dashboard';
montarMoldura(PAGINAS_DO_SERVIDOR);
aoEscolherNoMenu((chave) => navegar(chave));
iniciarChat();
await navegar(modulo, Promise.resolve(sessao.atual));
iniciarAtividades();
