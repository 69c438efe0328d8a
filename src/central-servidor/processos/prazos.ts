import { erro, recusar } from '../../http/recusa.js';
import type { PreviaPrazoJudicial } from '../../shared/agenda-finance/prazos.js';
import type { SugestaoDePrazo } from '../../shared/server/andamento-do-processo.js';
import { comoTexto } from '../../shared/texto.js';
import { exigirVinculo } from '../contas/sessoes.js';
import { checarAcessoRegistro } from '../registros/visibilidade.js';
import type { Banco } from '../transacao.js';
import { criar } from './providencias.js';

/** Deadlines that an intimation opens. How days are counted is the business of whoever hands in the calculation. */

export type CalcularPrazo = (entrada: unknown) => PreviaPrazoJudicial;
type Corpo = Readonly<Record<string, unknown>>;

/**
 * What is most often due after an intimation, in business days; the first of each area is proposed. Criminal deadlines run
 * in calendar days, so there are none of them.
 */
const SUGESTOES: readonly SugestaoDePrazo[] = [
  { area: 'civil', nome: 'Réplica', dias: 15 },
  {
    area: 'civil',
    nome: 'Contestação',
    dias: 15,
    evento: 'marco_confirmado',
    nota: 'Conta da audiência ou do ato de citação que a lei indica (CPC, arts. 231 e 335), não do diário: informe essa data.',
  },
  { area: 'civil', nome: 'Emenda à petição inicial', dias: 15 },
  { area: 'civil', nome: 'Manifestação sobre documentos', dias: 15 },
  { area: 'civil', nome: 'Manifestação sobre laudo pericial', dias: 15 },
  { area: 'civil', nome: 'Embargos de declaração', dias: 5 },
  { area: 'civil', nome: 'Contrarrazões a embargos de declaração', dias: 5 },
  { area: 'civil', nome: 'Apelação', dias: 15 },
  { area: 'civil', nome: 'Agravo de instrumento', dias: 15 },
  { area: 'civil', nome: 'Agravo interno', dias: 15 },
  { area: 'civil', nome: 'Contrarrazões', dias: 15 },
  { area: 'civil', nome: 'Recurso especial ou extraordinário', dias: 15 },
  { area: 'civil', nome: 'Pagamento voluntário no cumprimento de sentença', dias: 15 },
  {
    area: 'civil',
    nome: 'Impugnação ao cumprimento de sentença',
    dias: 30,
    nota: 'Começa quando terminam os 15 dias para pagar: são 30 desde a intimação (CPC, arts. 523 e 525).',
  },
  { area: 'civil', nome: 'Recurso inominado (Juizado)', dias: 10 },
  { area: 'civil', nome: 'Contrarrazões ao recurso inominado (Juizado)', dias: 10 },
  { area: 'civil', nome: 'Manifestação sem prazo fixado', dias: 5 },
  { area: 'trabalhista', nome: 'Recurso ordinário', dias: 8 },
  { area: 'trabalhista', nome: 'Recurso de revista', dias: 8 },
  { area: 'trabalhista', nome: 'Agravo de petição', dias: 8 },
  { area: 'trabalhista', nome: 'Agravo de instrumento', dias: 8 },
  { area: 'trabalhista', nome: 'Contrarrazões', dias: 8 },
  { area: 'trabalhista', nome: 'Embargos de declaração', dias: 5 },
];

export function sugestoes(db: Banco, token: string) {
  exigirVinculo(db, token);
  return { sugestoes: SUGESTOES };
}

/** What the calculation refuses is a mistake in what was sent, not a failure of the server. */
function calculado(calcularPrazo: CalcularPrazo | undefined, corpo: Corpo): PreviaPrazoJudicial {
  if (!calcularPrazo)
    erro('O servidor do escritório é mais antigo que este Vestorin. Peça a quem cuida dele que o atualize', 404);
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
