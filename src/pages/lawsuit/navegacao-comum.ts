import { iniciarLembretes } from '../agenda-finance/agenda/lembretes-da-agenda.js';
import { aoEscolherNoMenu, intitular, marcarNoMenu } from '../base/moldura.js';
import { atualizarMoldura, montarMoldura } from '../panel/moldura.js';
import { PAGINAS } from '../panel/paginas.js';

/** What each page beside the panel is called until its lawsuit is known, and where it stands in the menu. */
const TITULOS = {
  '/detalhes-processo.html': ['processos', 'Processo'],
  '/novo-processo.html': ['processos', 'Novo processo'],
  '/documentos-processo.html': ['documentos', 'Documentos'],
} as const;

const [chave, titulo] = TITULOS[location.pathname as keyof typeof TITULOS] ?? TITULOS['/detalhes-processo.html'];
montarMoldura(PAGINAS);
marcarNoMenu(chave);
intitular(titulo, '', {
  rotulo: `Voltar aos ${chave}`,
  para: `painel.html?modulo=${chave}`,
});
aoEscolherNoMenu((escolhida) => location.assign(`painel.html?modulo=${escolhida}`));
atualizarMoldura();
iniciarLembretes();
