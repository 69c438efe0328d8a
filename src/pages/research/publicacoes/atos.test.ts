/*
 * Checks which act `atosDe` puts first when the court, the gazette's alerts and the last known
 * publication day compete. Each case compares only the name of that first act.
 */
import { expect, test } from 'vitest';
import type { AlertaDjen } from '../../../shared/consultation/monitoramento.js';
import { atosDe } from './atos.js';

const intimacao = (data: string, acompanhamentoId = '') =>
  ({ tipo: 'Intimação', data, acompanhamentoId }) as AlertaDjen;
const noBanco = (data: string, ultimaPublicacao = '') => ({
  ultimoMovimento: { data, nome: 'Despacho' },
  ultimaPublicacao,
});

// In the case within one day, 2027-01-12T09:00:00Z is cut to 2027-01-12 and ties with the summons.
// The sort keeps tied acts in the order given, with the court's in front, hence "Despacho".
test.each([
  ['a later summons', noBanco('2027-01-10'), [intimacao('2027-01-12')], 'Intimação no DJEN'],
  ['a later movement', noBanco('2027-01-13'), [intimacao('2027-01-12')], 'Despacho'],
  ['the court within one day', noBanco('2027-01-12T09:00:00Z'), [intimacao('2027-01-12')], 'Despacho'],
  ['what was published before anybody followed it', noBanco('2027-01-10', '2027-01-11'), [], 'Publicação no DJEN'],
  ['a summons by its name', noBanco('2027-01-10', '2027-01-12'), [intimacao('2027-01-12')], 'Intimação no DJEN'],
  [
    'no change that the gazette did not publish',
    noBanco('2027-01-10'),
    [intimacao('2027-01-12', 'processos-monitorados')],
    'Despacho',
  ],
  ['nothing', undefined, [], undefined],
])('the last that is known of a lawsuit is %s', (_oQue, registro, alertas, nome) =>
  expect(atosDe(registro, { alertas })[0]?.nome).toBe(nome),
);
