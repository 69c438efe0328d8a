/*
 * Starts the panel when imported: it registers the pages, connects the menu and sign-out, and
 * opens the page named in the address. The order matters, since the first navigation needs the
 * page table in place. Each entry pairs its headings with a desenhar function, which navegacao.js
 * calls with an empty container once loading is done.
 */
import { $ } from '../base/elementos.js';
import { mostrarMensagemLevada } from '../base/mensagens.js';
import { renderClientes } from './clientes.js';
import { renderColecao } from './colecoes.js';
import { renderConfiguracoes } from './configuracoes.js';
import { configurarSaida } from './conta.js';
import { renderDocumentos } from './documentos.js';
import { renderMigracao } from './migracao.js';
import { definirPaginas, mudar, navegar } from './navegacao.js';
import { renderNotificacoes } from './notificacoes.js';
import { renderDashboard } from './painel-geral.js';
import { renderProcessos } from './processos.js';

// Keys must match the data-page values of the menu and the `modulo` parameter, and an unlisted key
// opens the dashboard. `periodo` shows the date filter bar, and `semDados` lets a page be drawn
// although loading failed.
definirPaginas({
  dashboard: {
    titulo: 'Painel geral',
    subtitulo: 'Visão do escritório e atividades em acompanhamento.',
    desenhar: renderDashboard,
    periodo: true,
  },
  processos: {
    titulo: 'Gestão de Processos',
    subtitulo: 'Processos e números internos sequenciais.',
    desenhar: renderProcessos,
    periodo: true,
  },
  documentos: {
    titulo: 'Documentos',
    subtitulo: 'Solicitações e pendências vinculadas aos processos.',
    desenhar: renderDocumentos,
    periodo: true,
  },
  notificacoes: {
    titulo: 'Notificações internas',
    subtitulo: 'Avisos locais de tarefas atribuídas; não são enviados a outras contas.',
    desenhar: renderNotificacoes,
  },
  clientes: {
    titulo: 'Clientes',
    subtitulo: 'Cadastros, vínculos processuais e contatos.',
    desenhar: renderClientes,
    periodo: true,
  },
  migracao: {
    titulo: 'Migração de dados',
    subtitulo: 'Análise prévia e importação assistida com conferência.',
    desenhar: renderMigracao,
  },
  prazos: {
    titulo: 'Prazos e tarefas',
    subtitulo: 'Prazos, responsáveis e acompanhamento de atividades.',
    // The three collection pages share one renderer and differ only in the category passed to it.
    desenhar: (area) => renderColecao(area, 'prazos'),
    periodo: true,
  },
  colaboradores: {
    titulo: 'Colaboradores',
    subtitulo: 'Equipe e vínculos com os departamentos.',
    desenhar: (area) => renderColecao(area, 'colaboradores'),
  },
  departamentos: {
    titulo: 'Departamentos',
    subtitulo: 'Áreas, gestores e equipes.',
    desenhar: (area) => renderColecao(area, 'departamentos'),
  },
  configuracoes: {
    titulo: 'Configurações e backup',
    subtitulo: 'Identificação do escritório e cópias de segurança.',
    desenhar: renderConfiguracoes,
    semDados: true,
  },
});
$('menu')?.addEventListener('click', ({ target }) => {
  const entrada = target.closest('[data-page]');
  if (entrada?.dataset.page) navegar(entrada.dataset.page);
});
configurarSaida();
document.querySelector('main')?.classList.remove('carregando');
// Calls mudar rather than navegar, so opening the panel neither rewrites the address nor clears
// filters. The carried-over message waits until the first page has settled; mudar handles load
// errors itself, so a failed load does not hold it back.
mudar(new URLSearchParams(location.search).get('modulo') ?? 'dashboard').then(mostrarMensagemLevada);
