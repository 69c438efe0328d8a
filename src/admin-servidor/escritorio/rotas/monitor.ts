/*
 * Passes requests for the panel, read marks and case movements on to the monitor, whose answer is
 * returned as it is.
 */
import { rota } from '../../local.js';

export const rotasDoMonitor = [
  rota('GET monitoramento', ({ monitor }, conta) => monitor.painel(conta)),
  rota('POST monitoramento/{id}/lido', ({ monitor }, conta, { em }) => monitor.ler(conta, em.id)),
  rota('POST monitoramento/{id}/nao-lido', ({ monitor }, conta, { em }) => monitor.desler(conta, em.id)),
  rota('GET processos/{id}/andamentos', ({ monitor }, conta, { em }) => monitor.andamentos(conta, em.id)),
];
