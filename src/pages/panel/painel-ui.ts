import { ouvirAtalhosDaAdministracao } from '../administration/atalhos.js';
import { iniciarLembretes } from '../agenda-finance/agenda/lembretes-da-agenda.js';
import { abrirDialogo } from '../base/dialogo.js';
import { el } from '../base/elementos.js';
import { mostrarMensagemLevada, toast } from '../base/mensagens.js';
import { aoEscolherNoMenu } from '../base/moldura.js';
import { retomarBuscas } from '../research/tribunal/consulta-tribunal-resultados.js';
import { estado, recortar } from './estado.js';
import { ePagina } from './moldura.js';
import { mudar, navegar, reabrir } from './navegacao.js';

/** Starts the panel; nothing imports this module. */
aoEscolherNoMenu((chave) => ePagina(chave) && navegar(chave));

const endereco = new URLSearchParams(location.search);

/** Whoever comes back finds the page as he left it; whoever comes through a link, what the link says. */
function abrir(): Promise<void> {
  const [chegada] = performance.getEntriesByType('navigation') as PerformanceNavigationTiming[];
  if (chegada?.type === 'back_forward' && navigation.currentEntry?.getState()) return reabrir();
  if (chegada?.type === 'navigate' && !endereco.has('voltar')) {
    const escopo = endereco.get('processoId');
    // What a lawsuit's page counts is of all times.
    recortar({ escopo, ficha: endereco.get('ficha'), todoOPeriodo: escopo !== null });
    // From the agenda of a lawsuit, the menu leads to the whole office's money.
    estado.financeiroEscopo = endereco.get('modulo') === 'financeiro' ? escopo : null;
  }
  return mudar(endereco.get('modulo') ?? 'dashboard', endereco.get('registro') ?? undefined);
}

abrir().then(() => {
  mostrarMensagemLevada();
  retomarBuscas(() => estado.dados.clientes);
  if (estado.atual === 'agenda' && endereco.get('novoEvento') === '1') abrirEventoPedido();
});
iniciarLembretes();
ouvirAtalhosDaAdministracao();
vestorin
  .recadosDoInicio()
  .then((recados) => {
    if (recados.length) abrirDialogo('O que aconteceu com os seus dados', el('p', recados.join(' ')));
  })
  .catch(() => undefined);

/** Who has just registered a lawsuit may have asked for an appointment of it. */
async function abrirEventoPedido(): Promise<void> {
  history.replaceState(null, '', 'painel.html?modulo=agenda');
  const processoId = endereco.get('processoId');
  const processo = estado.dados.processos.find(({ id }) => id === processoId);
  if (!processo) return toast('Processo não encontrado ou não disponível nesta conta.', true);
  const { abrirEventoAgenda } = await import('../agenda-finance/agenda/tipo-evento.js');
  abrirEventoAgenda(undefined, undefined, processo.id);
  // The next one may be about anything.
  estado.escopo = null;
}
