import { aoEscolherNoMenu, atualizarMoldura, marcarNoMenu, montarMoldura } from '../panel/moldura.js';
import { PAGINAS } from '../panel/paginas.js';

/** The frame of the pages beside the panel, whose menu leads back into it. */
montarMoldura(PAGINAS);
marcarNoMenu(location.pathname.startsWith('/documentos-processo') ? 'documentos' : 'processos');
aoEscolherNoMenu((chave) => location.assign(`painel.html?modulo=${chave}`));
atualizarMoldura();
