import { abrirDialogo } from '../base/dialogo.js';
import { el } from '../base/elementos.js';
import { mostrarMensagemLevada } from '../base/mensagens.js';
import { estado, recortar } from './estado.js';
import { aoEscolherNoMenu } from './moldura.js';
import { mudar, navegar } from './navegacao.js';

/** Starts the panel; nothing imports this module. */
aoEscolherNoMenu((chave) => navegar(chave));

const endereco = new URLSearchParams(location.search);
const [chegada] = performance.getEntriesByType('navigation') as PerformanceNavigationTiming[];
// Whoever comes back finds the page as he left it; whoever comes through a link, what the link says.
const devolta = endereco.has('voltar') || chegada?.type !== 'navigate';
if (!devolta) recortar({ escopo: endereco.get('processoId') });
mudar(endereco.get('modulo') ?? (devolta ? estado.atual : 'dashboard'), endereco.get('registro') ?? undefined).then(
  mostrarMensagemLevada,
);
vestorin
  .recadosDoInicio()
  .then((recados) => {
    if (recados.length) abrirDialogo('O que aconteceu com os seus dados', el('p', recados.join(' ')));
  })
  .catch(() => undefined);
