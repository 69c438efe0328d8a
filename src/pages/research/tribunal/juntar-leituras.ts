import type {
  EstadoFonte,
  ItemPesquisa,
  ProcessoConsolidado,
  ResumoConsulta,
} from '../../../shared/research/pesquisa.js';

export interface BuscaRefeita extends Pick<EstadoFonte, 'parcial'> {
  processos: readonly ProcessoConsolidado[];
  /** Whether all of the court answered. */
  inteira: boolean;
}

export interface LidoNoTribunal extends Pick<EstadoFonte, 'falta'> {
  itens: readonly ItemPesquisa[];
  processo: ProcessoConsolidado;
}

/** What the user obtained at a court after a search had failed there. */
export interface Leituras {
  /** By number: one lawsuit read at its court. */
  lidos: ReadonlyMap<string, LidoNoTribunal>;
  /** By court: what a repeated search found. */
  refeitas: ReadonlyMap<string, BuscaRefeita>;
}

/** Lays later readings over a search. What they answered is no failure any more. */
export function comLidos(resumo: ResumoConsulta, { lidos, refeitas }: Leituras): ResumoConsulta {
  const porNumero = new Map(resumo.processos.map((processo) => [processo.numero, processo]));
  for (const achado of Array.from(refeitas.values()).flatMap(({ processos }) => processos)) {
    if (!porNumero.has(achado.numero)) porNumero.set(achado.numero, achado);
  }
  const relidos = Array.from(lidos, ([numero, { processo }]) => {
    const { publicacoes = 0, ultimaPublicacao = '', ...anterior } = porNumero.get(numero) ?? {};
    porNumero.delete(numero);
    return { ...anterior, ...processo, publicacoes, ultimaPublicacao };
  });
  const superado = ({ tipo, oficial, numero = '' }: ItemPesquisa) =>
    tipo === 'processo' && oficial && lidos.has(numero);
  const novos = [...lidos.values()].flatMap(({ itens }) => itens);
  const restantes = resumo.fontes.filter(
    ({ numero = '', busca }) => !lidos.has(numero) && !refeitas.get(busca?.sigla ?? '')?.inteira,
  );
  const parciais = Array.from(refeitas).flatMap(([tribunal, { parcial }]): EstadoFonte[] =>
    parcial ? [{ nome: `Tribunal — ${tribunal} (busca)`, estado: 'consultada', tribunal, parcial }] : [],
  );
  const emParte = Array.from(lidos, ([numero, { processo, falta }]): EstadoFonte[] =>
    falta ? [{ nome: `Tribunal — ${processo.tribunal}`, estado: 'consultada', numero, falta }] : [],
  );
  return {
    ...resumo,
    processos: [...relidos.reverse(), ...porNumero.values()],
    itens: [...resumo.itens.filter((item) => !superado(item)), ...novos],
    fontes: [...restantes, ...parciais, ...emParte.flat()],
  };
}
