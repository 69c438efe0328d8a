import type { AlvoPiloto, NovoEvento } from '../../shared/consultation/central-de-monitoramento.js';
import { dataReal } from '../../shared/datas.js';
import { comoTexto, ordemDeTexto } from '../../shared/texto.js';
import { sha256 } from './sha256.js';

// What two answers of an official source tell when they are laid side by side.

const MOVIMENTOS_LEMBRADOS = 150;

interface MovimentoOficial {
  id: string;
  nome: string;
  data: string;
  codigo?: string;
}

/** One lawsuit as a source holds it; each fills what it has. */
export interface RegistroOficial {
  numero: string;
  grau?: string;
  situacao?: string;
  orgao?: string;
  classe?: string;
  movimentos?: readonly MovimentoOficial[];
}

export type EstadoPiloto = NonNullable<AlvoPiloto['ultimoEstado']>;

interface Caso {
  alvo: AlvoPiloto;
  numero: string;
  /** Everything that the source holds of the number: each instance has its own record. */
  registros: readonly RegistroOficial[];
  /** Today, YYYY-MM-DD. */
  dia: string;
}

interface Comparacao {
  ultimoEstado: EstadoPiloto;
  eventos: readonly NovoEvento[];
}

function estadoDe(registros: readonly RegistroOficial[]): EstadoPiloto {
  // The source gives no fixed order, and another instance coming first is no change.
  const [registro] = registros.toSorted((a, b) => ordemDeTexto(a.grau ?? '', b.grau ?? ''));
  return {
    situacao: comoTexto(registro?.situacao).slice(0, 100),
    orgao: comoTexto(registro?.orgao).slice(0, 160),
    classe: comoTexto(registro?.classe).slice(0, 160),
  };
}

/**
 * Offered again after a failure, the same change has the same reference and is refused as known; a state that comes
 * back later differs in the reading that it is compared with.
 */
const referenciaDoEstado = ({ ultimaVerificacaoEm }: AlvoPiloto, estado: string): string =>
  sha256(`${estado}|${ultimaVerificacaoEm}`).slice(0, 20);

export function compararDatajud({ alvo, numero, registros, dia }: Caso): Comparacao {
  const porId = new Map(registros.flatMap(({ movimentos = [] }) => movimentos).map((item) => [item.id, item]));
  const movimentos = [...porId.values()].sort((a, b) => ordemDeTexto(b.data, a.data));
  const movIds = movimentos.slice(0, MOVIMENTOS_LEMBRADOS).map(({ id }) => id);
  const ultimoEstado = { ...estadoDe(registros), movIds };
  const anterior = alvo.ultimoEstado;
  if (!anterior) return { ultimoEstado, eventos: [] };

  const eventos: NovoEvento[] = movimentosNovos(movimentos, anterior.movIds ?? []).map(({ id, nome, data }) => ({
    titulo: nome ? `DataJud — ${nome.slice(0, 120)}` : 'Movimentação processual',
    data: dataReal(data.slice(0, 10)) ? data.slice(0, 10) : dia,
    orgao: ultimoEstado.orgao,
    detalhes: 'Movimentação que o tribunal informou ao CNJ. Confira no site do tribunal.',
    referenciaExterna: `datajud-${alvo.aliasDatajud}-${numero}-${id}`,
  }));
  const { orgao, classe } = ultimoEstado;
  if (anterior.orgao !== orgao || anterior.classe !== classe) {
    eventos.push({
      titulo: 'Mudaram os dados do processo no DataJud',
      data: dia,
      orgao,
      detalhes: 'A classe ou o juízo mudou. Confira no site do tribunal.',
      referenciaExterna: `datajud-meta-${alvo.aliasDatajud}-${numero}-${referenciaDoEstado(alvo, `${orgao}|${classe}`)}`,
    });
  }
  return { ultimoEstado, eventos };
}

/** Newest first. Behind a full memory lie movements that are older than what it holds, not new. */
function movimentosNovos(movimentos: readonly MovimentoOficial[], lembrados: readonly string[]) {
  const conhecidos = new Set(lembrados);
  const ultimo = movimentos.findLastIndex(({ id }) => conhecidos.has(id));
  const alcance = lembrados.length >= MOVIMENTOS_LEMBRADOS && ultimo >= 0 ? ultimo : movimentos.length;
  return movimentos.slice(0, alcance).filter(({ id }) => !conhecidos.has(id));
}

const CAMPOS = ['situacao', 'orgao', 'classe'] as const;

export function compararTribunal({ alvo, numero, registros, dia }: Caso): Comparacao {
  const ultimoEstado = estadoDe(registros);
  const anterior = alvo.ultimoEstado;
  const mudaram = CAMPOS.filter((nome) => anterior && anterior[nome] !== ultimoEstado[nome]);
  if (!mudaram.length) return { ultimoEstado, eventos: [] };
  const mudancas = mudaram.map((nome) => `${nome}: ${ultimoEstado[nome] || 'não informado'}`).join(' | ');
  const referencia = referenciaDoEstado(alvo, JSON.stringify(ultimoEstado));
  const evento = {
    titulo: 'Mudaram os dados do processo',
    data: dia,
    orgao: ultimoEstado.orgao,
    detalhes: `${mudancas}. Confira no site do tribunal.`,
    referenciaExterna: `metadados-${alvo.fonte}-${numero}-${referencia}`,
  };
  return { ultimoEstado, eventos: [evento] };
}
