/*
 * Connects the monitoring endpoints to the monitor service: each handler passes on the caller's
 * token, and the id from the path where there is one, so whatever is refused is refused by the
 * service and not here.
 */
import { rota } from '../central.js';

export const rotasDoMonitor = [
  rota('GET monitoramento', ({ monitor }, { token }) => monitor.painel(token), {
    marca: ({ monitor }, { token }) => monitor.marcaDoPainel(token),
  }),
  rota('POST monitoramento/{id}/lido', ({ monitor }, { token, em }) => monitor.ler(token, em.id)),
  rota('POST monitoramento/{id}/nao-lido', ({ monitor }, { token, em }) => monitor.desler(token, em.id)),
  rota('POST monitoramento/{id}/tarefa', ({ monitor }, { token, em }) => monitor.criarTarefa(token, em.id)),
  rota('POST monitoramento/{id}/resumo', ({ monitor }, { token, em }) => monitor.resumir(token, em.id)),
  rota('GET processos/{id}/andamentos', ({ monitor }, { token, em }) => monitor.andamentos(token, em.id)),
];
