import type { Banco } from '../src/central-servidor/transacao.js';

const COLUNAS = `escritorio_id, processo_id, tipo, natureza, descricao, valor, contraparte, vencimento, situacao,
  data_liquidacao, reembolsavel, minutos, criado_por, criado_em, atualizado_em`;

/** Adds copies of a ledger entry, as many as an office gathers in years. */
export const repetirLancamento = (db: Banco, id: string, vezes: number): void =>
  void db
    .prepare(
      `WITH RECURSIVE copia(n) AS (SELECT 1 UNION ALL SELECT n + 1 FROM copia WHERE n < ?)
       INSERT INTO finp_lancamentos (id, ${COLUNAS}) SELECT id || n, ${COLUNAS} FROM finp_lancamentos, copia WHERE id = ?`,
    )
    .run(vezes, id);
