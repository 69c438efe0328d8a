/*
 * Turns a code for where a lawsuit stands into what the screens show: a label, a tone and, for
 * some codes, a longer text for the lawyer and a short one for the client. The table is the single
 * source of the codes, since their type is taken from its keys, and descrever is the way to read
 * an entry. The lookup is only half of the contract: identificar, in situacao.ts, takes the closed
 * state from the tone and reads the prefix "sobrestado_" out of the code itself, so a renamed key
 * or a changed tone alters behaviour as well as wording.
 */
import type { SituacaoProcesso } from '../../shared/research/pesquisa.js';

/**
 * The two texts are optional because a plain state such as "julgado" needs no more than its label;
 * identificar puts empty text in place of a missing one, so its result has both as strings.
 */
interface Descricao {
  /**
   * Opens the one-line summary, where the current phase and its day may follow it, as in
   * "Sentenciado · Conclusos desde 05/03/2024", so it has to read well with more text behind it.
   */
  rotulo: string;
  /**
   * More than a colour: identificar reports a lawsuit as closed exactly when this is "encerrado".
   * That is why "arquivado_prov" has "atencao" while "arquivado" has "encerrado": a provisional
   * archiving may still move again.
   */
  tom: SituacaoProcesso['tom'];
  /** For the lawyer. */
  explicacao?: string;
  /** For the client. */
  leigo?: string;
}

/** Where a lawsuit can stand, in the words that the screens use. */
const SITUACOES = {
  andamento: { rotulo: 'Em andamento', tom: 'ativo' },
  suspenso: {
    rotulo: 'Suspenso',
    tom: 'atencao',
    explicacao:
      'O processo está parado (suspenso ou sobrestado) por decisão judicial. O motivo e o prazo constam da decisão que determinou a suspensão.',
    leigo: 'o processo está temporariamente parado por decisão judicial',
  },
  sobrestado_stj: {
    rotulo: 'Suspenso — aguardando recurso repetitivo (STJ)',
    tom: 'atencao',
    explicacao:
      'O processo está sobrestado (parado) até o STJ julgar um recurso repetitivo — um “tema” — sobre a mesma questão jurídica. Não é um recurso deste processo: quando o tema for julgado, o processo volta a andar e a tese fixada pelo STJ é aplicada a ele.',
    leigo:
      'o processo está aguardando o Superior Tribunal de Justiça decidir a mesma questão em outro caso; depois disso, ele volta a andar',
  },
  sobrestado_stf: {
    rotulo: 'Suspenso — aguardando repercussão geral (STF)',
    tom: 'atencao',
    explicacao:
      'O processo está sobrestado (parado) até o STF julgar um tema de repercussão geral sobre a mesma questão constitucional. Não é um recurso deste processo: quando o tema for julgado, o processo volta a andar e a tese do STF é aplicada a ele.',
    leigo:
      'o processo está aguardando o Supremo Tribunal Federal decidir a mesma questão em outro caso; depois disso, ele volta a andar',
  },
  sobrestado_tst: {
    rotulo: 'Suspenso — aguardando recurso repetitivo (TST)',
    tom: 'atencao',
    explicacao:
      'O processo está sobrestado (parado) até o TST julgar um recurso de revista repetitivo sobre a mesma questão. Quando o tema for julgado, o processo volta a andar e a tese é aplicada a ele.',
    leigo:
      'o processo está aguardando o Tribunal Superior do Trabalho decidir a mesma questão em outro caso; depois disso, ele volta a andar',
  },
  sobrestado_irdr: {
    rotulo: 'Suspenso — aguardando IRDR',
    tom: 'atencao',
    explicacao:
      'O processo está sobrestado (parado) até o tribunal julgar um Incidente de Resolução de Demandas Repetitivas (IRDR) sobre a mesma questão. Quando o IRDR for julgado, a tese é aplicada a este processo.',
    leigo:
      'o processo está aguardando o tribunal decidir a mesma questão em um caso-modelo; depois disso, ele volta a andar',
  },
  sobrestado_iac: {
    rotulo: 'Suspenso — aguardando IAC',
    tom: 'atencao',
    explicacao:
      'O processo está sobrestado (parado) até o julgamento de um Incidente de Assunção de Competência (IAC) sobre a mesma questão.',
    leigo:
      'o processo está aguardando o tribunal decidir a mesma questão em outro caso; depois disso, ele volta a andar',
  },
  sobrestado_tnu: {
    rotulo: 'Suspenso — aguardando uniformização (TNU/TRU)',
    tom: 'atencao',
    explicacao:
      'O processo está sobrestado (parado) até a Turma Nacional (ou Regional) de Uniformização julgar um pedido de uniformização sobre a mesma questão.',
    leigo:
      'o processo está aguardando a Turma de Uniformização decidir a mesma questão em outro caso; depois disso, ele volta a andar',
  },
  sobrestado_controversia: {
    rotulo: 'Suspenso — aguardando precedente (controvérsia)',
    tom: 'atencao',
    explicacao:
      'O processo está sobrestado (parado) até o julgamento de recursos representativos da mesma controvérsia (grupo de representativos).',
    leigo:
      'o processo está aguardando o tribunal decidir a mesma questão em outros casos; depois disso, ele volta a andar',
  },
  migrado: {
    rotulo: 'Migrado para outro sistema (eproc)',
    tom: 'atencao',
    explicacao:
      'O processo saiu deste sistema e continua no eproc do tribunal, com o mesmo número. As movimentações novas estão lá: use “Atualizar pelo tribunal”.',
    leigo: 'o processo passou para o novo sistema eletrônico do tribunal e continua normalmente',
  },
  recurso: {
    rotulo: 'Em grau de recurso',
    tom: 'atencao',
    leigo: 'o processo está no tribunal para o julgamento de um recurso',
  },
  sentenciado: { rotulo: 'Sentenciado', tom: 'atencao', leigo: 'o juiz já proferiu a sentença' },
  julgado: { rotulo: 'Julgado', tom: 'atencao' },
  transitado: {
    rotulo: 'Transitado em julgado',
    tom: 'atencao',
    leigo: 'a decisão se tornou definitiva (não cabe mais recurso)',
  },
  cumprimento: {
    rotulo: 'Em cumprimento de sentença',
    tom: 'ativo',
    leigo: 'a fase agora é de cumprir o que foi decidido',
  },
  arquivado_prov: {
    rotulo: 'Arquivado provisoriamente',
    tom: 'atencao',
    leigo: 'o processo está arquivado por enquanto e pode voltar a andar',
  },
  arquivado: { rotulo: 'Arquivado', tom: 'encerrado', leigo: 'o processo foi encerrado e arquivado' },
  baixado: { rotulo: 'Baixado', tom: 'encerrado', leigo: 'o processo saiu desta instância' },
  extinto: {
    rotulo: 'Extinto',
    tom: 'encerrado',
    leigo: 'o juiz extinguiu o processo; ainda pode caber recurso',
  },
  cancelado: { rotulo: 'Cancelado', tom: 'encerrado' },
  rj_processamento: { rotulo: 'Recuperação judicial em processamento', tom: 'ativo' },
  rj_concedida: { rotulo: 'Recuperação judicial concedida', tom: 'ativo' },
  rj_encerrada: { rotulo: 'Recuperação judicial encerrada', tom: 'encerrado' },
  falencia: { rotulo: 'Falência decretada', tom: 'atencao' },
} satisfies Record<string, Descricao>;

/**
 * The union of the table's keys. It stays exact because the table is checked with "satisfies";
 * annotated as a Record<string, Descricao>, its keys would widen to string and a misspelt code
 * would compile. A new entry extends the type by itself, and removing one makes the compiler point
 * at the places that still name it.
 */
export type CodigoDeSituacao = keyof typeof SITUACOES;

/**
 * The declared return type matters: it widens each entry to Descricao, so a caller can destructure
 * explicacao and leigo even for codes whose entry lacks them. It hands out the table's own object,
 * not a copy, so callers must not change it.
 */
export const descrever = (codigo: CodigoDeSituacao): Descricao => SITUACOES[codigo];
