import { join } from 'node:path';
import { gravarArquivo } from '../../disk/arquivo.js';
import { lerJson } from '../../disk/json.js';
import { hoje } from '../../shared/datas.js';
import type { Consumo, Controlado, ResumoConsumo } from '../../shared/documents/ia.js';
import { comoRegistro } from '../../shared/texto.js';

interface ConsumoDoDia {
  consultas: number;
  entrada: number;
  saida: number;
}

/** By the day, in the order in which the days were first written. */
type Dias = Record<string, ConsumoDoDia>;

const MAIS_DIAS = 90;

/** A count from a file or a model, which may send anything. */
const contar = (valor: unknown): number =>
  typeof valor === 'number' && Number.isFinite(valor) ? Math.max(0, Math.floor(valor)) : 0;

interface Opcoes {
  /** The data folder. */
  base: string;
  limiteDia?: number;
  limiteMes?: number;
  /** The current day. */
  agora?: () => string;
}

export type ControleIA = ReturnType<typeof criar>;

/** Holds the requests to language models within their daily and monthly caps, and counts what they used. */
export function criar({ base, limiteDia = 15, limiteMes = 180, agora = hoje }: Opcoes) {
  if (!base) throw new Error('Diretório de dados obrigatório');
  const arquivo = join(base, 'consumo-ia-nuvem-lab.json');
  let emAndamento = 0;

  function lerDias(): Dias {
    const registro = lerJson(arquivo);
    if (registro === undefined) return {};
    const { versao, dias } = comoRegistro(registro) ?? {};
    // A new file in place of a broken one would give everything that was used back.
    if (versao !== 1 || !comoRegistro(dias)) throw new Error('O arquivo do consumo de IA está danificado');
    return dias as Dias;
  }

  function resumo(): ResumoConsumo {
    const hoje = agora();
    const dias = lerDias();
    const doMes = Object.keys(dias).filter((dia) => dia.startsWith(hoje.slice(0, 7)));
    const somar = (campo: keyof ConsumoDoDia) => doMes.reduce((soma, dia) => soma + contar(dias[dia]?.[campo]), 0);
    return {
      hoje,
      consultasHoje: contar(dias[hoje]?.consultas),
      consultasMes: somar('consultas'),
      tokensEntrada: somar('entrada'),
      tokensSaida: somar('saida'),
      limiteDiario: limiteDia,
      limiteMensal: limiteMes,
      emAndamento,
      observacao: 'O que a OpenAI cobra está na conta de lá.',
    };
  }

  function registrar(consumo: Consumo | null | undefined): void {
    const hoje = agora();
    const dias = { ...lerDias() };
    const { consultas, entrada, saida } = dias[hoje] ?? {};
    dias[hoje] = {
      consultas: contar(consultas) + 1,
      entrada: contar(entrada) + contar(consumo?.input_tokens),
      saida: contar(saida) + contar(consumo?.output_tokens),
    };
    const antigos = Object.keys(dias).filter((dia) => dia < `${hoje.slice(0, 7)}-01`);
    for (const dia of antigos.slice(0, Math.max(0, Object.keys(dias).length - MAIS_DIAS))) delete dias[dia];
    gravarArquivo(arquivo, JSON.stringify({ versao: 1, dias }), {
      criarPasta: true,
      modo: 0o600,
      modoDaPasta: 0o700,
    });
  }

  /**
   * Runs a request to a model. One that fails isn't counted, unless the service tells what it used; those on their way
   * are, so that none slips through.
   */
  async function executar<R extends { consumo: Consumo | null }>(chamada: () => Promise<R>): Promise<R & Controlado> {
    const { consultasHoje, consultasMes } = resumo();
    const atingido =
      (consultasHoje + emAndamento >= limiteDia && 'diário') || (consultasMes + emAndamento >= limiteMes && 'mensal');
    if (atingido) {
      throw new Error(`O limite ${atingido} de consultas à OpenAI foi atingido`);
    }
    emAndamento++;
    try {
      const resultado = await chamada();
      registrar(resultado.consumo);
      return { ...resultado, controleConsumo: resumo() };
    } catch (erro) {
      const consumo = comoRegistro(comoRegistro(erro)?.consumo);
      if (consumo) registrar(consumo);
      throw erro;
    } finally {
      emAndamento--;
    }
  }

  return { executar, resumo };
}
