import { erro, recusar } from '../../http/recusa.js';
import type { PreviaPrazoJudicial } from '../../shared/agenda-finance/prazos.js';
import { comoTexto } from '../../shared/texto.js';
import { exigirVinculo } from '../contas/sessoes.js';
import { checarAcessoRegistro } from '../registros/registros.js';
import type { Banco } from '../transacao.js';
import { criar } from './providencias.js';

/** Deadlines that an intimation opens. How days are counted is the business of whoever hands in the calculation. */

export type CalcularPrazo = (entrada: unknown) => PreviaPrazoJudicial;
type Corpo = Readonly<Record<string, unknown>>;

/** What is most often due after an intimation in civil procedure, in business days. */
const SUGESTOES = [
  { nome: 'Contestação', dias: 15 },
  { nome: 'Réplica', dias: 15 },
  { nome: 'Emenda à petição inicial', dias: 15 },
  { nome: 'Manifestação sobre documentos', dias: 15 },
  { nome: 'Manifestação sobre laudo pericial', dias: 15 },
  { nome: 'Embargos de declaração', dias: 5 },
  { nome: 'Apelação', dias: 15 },
  { nome: 'Agravo de instrumento', dias: 15 },
  { nome: 'Agravo interno', dias: 15 },
  { nome: 'Contrarrazões', dias: 15 },
  { nome: 'Recurso especial ou extraordinário', dias: 15 },
  { nome: 'Pagamento voluntário no cumprimento de sentença', dias: 15 },
  { nome: 'Impugnação ao cumprimento de sentença', dias: 15 },
  { nome: 'Manifestação sem prazo fixado', dias: 5 },
] as const;

export function sugestoes(db: Banco, token: string) {
  exigirVinculo(db, token);
  return { sugestoes: SUGESTOES };
}

/** What the calculation refuses is a mistake in what was sent, not a failure of the server. */
function calculado(calcularPrazo: CalcularPrazo | undefined, corpo: Corpo): PreviaPrazoJudicial {
  if (!calcularPrazo) erro('Recurso operacional indisponível', 404);
  try {
    return calcularPrazo(corpo);
  } catch (falha) {
    return recusar(falha);
  }
}

export function calcular(db: Banco, token: string, corpo: Corpo, calcularPrazo?: CalcularPrazo) {
  exigirVinculo(db, token);
  return { calculo: calculado(calcularPrazo, corpo) };
}

/** Writes the deadline down as an action item of the lawsuit. */
export function gerar(db: Banco, token: string, id: string, corpo: Corpo, calcularPrazo?: CalcularPrazo) {
  checarAcessoRegistro(db, token, 'processos', id, 'editar');
  const calculo = calculado(calcularPrazo, corpo);
  const { responsavel } = corpo;
  const titulo = comoTexto(corpo.titulo).trim() || 'Prazo';
  return { calculo, ...criar(db, token, id, { titulo, responsavel, prazo: calculo.vencimento }) };
}
