import { erro } from '../../http/recusa.js';
import { agoraIso, dataReal, formatoDeData, hoje } from '../../shared/datas.js';
import { type Conciliacao, type LancamentoProfissional, MAIOR_EXTRATO } from '../../shared/server/livro-caixa.js';
import { comoRegistro, comoTexto } from '../../shared/texto.js';
import { registrarEvento } from '../atividade/atividade.js';
import { type Membro, moduloPermitido } from '../contas/sessoes.js';
import { type Banco, transacao } from '../transacao.js';
import { exigirFinanceiro } from './acordos.js';
import { escopoDe, VISIVEIS } from './livro-caixa.js';

/** Finds the pending entries that a bank statement settles. Nothing is ever debited. */

type Corpo = Readonly<Record<string, unknown>>;
interface Pendente extends Pick<LancamentoProfissional, 'id' | 'tipo' | 'descricao' | 'valorCentavos' | 'vencimento'> {
  reembolsavel: 0 | 1;
}

const DIA = 86_400_000;

/** Days are compared as numbers: thousands of dates are read once and compared millions of times. */
const numeroDoDia = (data: string): number | undefined => (dataReal(data) ? Date.parse(data) / DIA : undefined);

interface Linha {
  valor: number;
  chave: string;
  data: string;
  dia: number | undefined;
}

/** What a line says; nothing for one whose amount or date can't be. */
function lerLinha(linha: unknown): Linha | undefined {
  const { data, valorCentavos, tipo } = comoRegistro(linha) ?? {};
  const valor = Number(valorCentavos);
  const texto = comoTexto(data);
  const dia = numeroDoDia(texto);
  if (!Number.isSafeInteger(valor) || valor <= 0 || (formatoDeData(texto) && dia === undefined)) return undefined;
  return { valor, chave: chaveDe(tipo === 'despesa' ? 'despesa' : 'receita', valor), data: texto, dia };
}

const chaveDe = (tipo: string, valor: number): string => `${tipo} ${valor}`;

/** The entries of one kind and amount that are due on one day, the oldest last. */
interface Fila {
  dia: number | undefined;
  pendentes: (Pendente & { idade: number })[];
}

/**
 * Gives each line the oldest entry of its kind and amount that is due about that day; an entry is taken once. An office
 * may charge thousands of clients the same, so days are compared and not entries.
 */
function casar(linhas: readonly Linha[], doNovoAoVelho: readonly Pendente[], tolerancia: number) {
  const grupos = new Map<string, Map<string, Fila>>();
  doNovoAoVelho.forEach((pendente, idade) => {
    const chave = chaveDe(pendente.tipo, pendente.valorCentavos);
    const filas = grupos.get(chave) ?? new Map<string, Fila>();
    grupos.set(chave, filas);
    const { vencimento } = pendente;
    const fila = filas.get(vencimento) ?? { dia: numeroDoDia(vencimento), pendentes: [] };
    filas.set(vencimento, fila);
    fila.pendentes.push({ ...pendente, idade });
  });
  const idadeDe = (fila: Fila | undefined): number => fila?.pendentes.at(-1)?.idade ?? -1;
  return linhas.flatMap(({ chave, data, dia }) => {
    let escolhida: Fila | undefined;
    for (const fila of grupos.get(chave)?.values() ?? []) {
      const perto = dia === undefined || fila.dia === undefined || Math.abs(fila.dia - dia) <= tolerancia;
      if (perto && idadeDe(fila) > idadeDe(escolhida)) escolhida = fila;
    }
    const achado = escolhida?.pendentes.pop();
    return achado ? [{ ...achado, data }] : [];
  });
}

/** A line without a date settles its entry today. */
const diaDaBaixa = (data: string): string => (dataReal(data) ? data : hoje());

/**
 * The lines whose payment isn't in the books yet, and the entries that used the others up: one that is settled there on its
 * day takes a line of its kind and amount, since people paste a whole month after its first half. It may have been paid in
 * cash, which only its name tells.
 */
function semBaixa(db: Banco, escopo: object, linhas: readonly Linha[]) {
  const baixas = new Map(
    db
      .prepare<object, [string, string]>(
        `SELECT tipo || ' ' || valor || ' ' || data_liquidacao, json_group_array(descricao) FROM finp_lancamentos
         WHERE ${VISIVEIS} AND situacao = 'liquidado' AND data_liquidacao IN (SELECT value FROM json_each(:dias))
         GROUP BY 1`,
      )
      .raw()
      .all({ ...escopo, dias: JSON.stringify([...new Set(linhas.map(({ data }) => diaDaBaixa(data)))]) })
      .map(([chave, descricoes]) => [chave, JSON.parse(descricoes) as string[]]),
  );
  const baixadas: { descricao: string; valorCentavos: number; dataExtrato: string }[] = [];
  const lidas = linhas.filter(({ chave, valor, data }) => {
    const descricao = baixas.get(`${chave} ${diaDaBaixa(data)}`)?.shift();
    if (descricao !== undefined) baixadas.push({ descricao, valorCentavos: valor, dataExtrato: data });
    return descricao === undefined;
  });
  return { lidas, baixadas };
}

/** Who may read no lawsuits still sees what belongs to none. */
const escopoDaBusca = (db: Banco, membro: Membro) =>
  moduloPermitido(membro.vinculo, 'processos', 'visualizar')
    ? escopoDe(db, membro)
    : { escritorio: membro.vinculo.escritorio_id, processos: '[]' };

export function conciliar(db: Banco, token: string, corpo: Corpo): Conciliacao {
  const aplicado = corpo.confirmar === true;
  function procurar(): Conciliacao {
    const membro = exigirFinanceiro(db, token, aplicado ? 'editar' : 'visualizar');
    const { linhas } = corpo;
    if (!Array.isArray(linhas) || linhas.length > MAIOR_EXTRATO) {
      erro(`Cole no máximo ${MAIOR_EXTRATO} linhas por vez.`);
    }
    const escopo = escopoDaBusca(db, membro);
    const legiveis = linhas.map(lerLinha).filter((linha) => linha !== undefined);
    const { lidas, baixadas } = semBaixa(db, escopo, legiveis);
    // Only what its user has seen is settled: a colleague may have taken one of them meanwhile, and another would step in.
    const vistos = Array.isArray(corpo.lancamentos) ? JSON.stringify(corpo.lancamentos) : null;
    const valores = JSON.stringify(lidas.map(({ valor }) => valor));
    const pendentes = db
      .prepare<object, Pendente>(
        `SELECT id, tipo, descricao, valor AS valorCentavos, vencimento, reembolsavel FROM finp_lancamentos
         WHERE ${VISIVEIS} AND situacao = 'pendente' AND valor IN (SELECT value FROM json_each(:valores))
           AND (:vistos IS NULL OR id IN (SELECT value FROM json_each(:vistos)))
         ORDER BY criado_em DESC, rowid DESC`,
      )
      .all({ ...escopo, valores, vistos });
    const tolerancia = typeof corpo.toleranciaDias === 'number' ? corpo.toleranciaDias : 5;
    const casados = casar(lidas, pendentes, tolerancia);
    if (aplicado) liquidar(db, membro, casados);
    return {
      conciliados: casados.length,
      naoConciliadas: linhas.length - casados.length,
      jaBaixadas: baixadas.length,
      baixadas,
      sugestoes: casados.map(({ id, descricao, valorCentavos, vencimento, data, reembolsavel }) => ({
        lancamentoId: id,
        descricao,
        valorCentavos,
        vencimento,
        dataExtrato: data,
        reembolsavel: reembolsavel === 1,
      })),
      aplicado,
    };
  }
  // Within one transaction nobody settles or cancels an entry between the search and its settlement.
  return aplicado ? transacao(db, procurar) : procurar();
}

function liquidar(
  db: Banco,
  membro: Membro,
  casados: readonly { id: string; descricao: string; data: string }[],
): void {
  const baixa = db.prepare(
    "UPDATE finp_lancamentos SET situacao = 'liquidado', data_liquidacao = ?, atualizado_em = ? WHERE id = ?",
  );
  const agora = agoraIso();
  for (const { id, data } of casados) baixa.run(diaDaBaixa(data), agora, id);
  const [primeiro, ...outros] = casados;
  if (!primeiro) return;
  // One line for all: hundreds would push the colleagues out of the feed.
  const evento = outros.length
    ? { registroId: null, titulo: 'extrato do banco' }
    : { registroId: primeiro.id, titulo: primeiro.descricao };
  registrarEvento(db, membro, { modulo: 'financeiro', acao: 'lancamento-liquidado', ...evento });
}
