import { hoje } from '../../shared/datas.js';
import { marcaDe } from '../diario.js';
import { visaoDe } from '../registros/visibilidade.js';
import type { Banco } from '../transacao.js';
import { exigirFinanceiro } from './acordos.js';

/** The mark of what a member sees of the money, which changes with it, with its lawsuits and with the day. */
export function marcaDoDinheiro(db: Banco, token: string, assunto: 'lancamentos' | 'acordos', mais = ''): string {
  const membro = exigirFinanceiro(db, token, 'visualizar');
  const visao = visaoDe(db, membro);
  return `${marcaDe(db, membro.vinculo.escritorio_id, visao, assunto, 'processos')}.${hoje()}.${mais}`;
}
