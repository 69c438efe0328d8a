import { configurarSaida } from './conta.js';
import { $ } from './elementos.js';
import { definirPaginas, mudar, navegar } from './navegacao.js';

/** Starts the panel; nothing imports this module. */
definirPaginas({
  dashboard: {
    titulo: 'Painel geral',
    subtitulo: 'Visão do escritório e atividades em acompanhamento.',
    desenhar: () => undefined,
    periodo: true,
  },
});

$('menu')?.addEventListener('click', ({ target }) => {
  const entrada = (target as Element).closest<HTMLElement>('[data-page]');
  if (entrada?.dataset.page) navegar(entrada.dataset.page);
});
configurarSaida();
mudar(new URLSearchParams(location.search).get('modulo') ?? 'dashboard');
