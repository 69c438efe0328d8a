/*
 * Puts into words how far a search reached, working only from the summary it is given. For the top
 * of a result, alcance gathers the time of reading, the cut lists and what the courts still hold,
 * and wraps them in elements. For an empty result, semAchados picks one sentence, and the order of
 * its checks decides which.
 */
import type { EstadoFonte, ResumoConsulta } from '../../../shared/research/pesquisa.js';
import { el } from '../../base/elementos.js';
import { momento, plural } from '../../base/formatos.js';
import { faixa, falhou } from '../textos.js';

const escrito = (numero: number): string => numero.toLocaleString('pt-BR');

type ComLista = Pick<EstadoFonte, 'parcial' | 'tribunal'>;

/**
 * Returns an array so that flatMap drops the sources whose list is whole.
 */
function parteDe({ parcial, tribunal }: ComLista): string[] {
  if (!parcial) return [];
  const { de, lidos, total, ouMais } = parcial;
  const lugar = tribunal ? ` no ${tribunal}` : '';
  // A total of zero is treated like an absent one: only the number read is told.
  if (!total) return [`${escrito(lidos)} ${de}${lugar}, e há mais`];
  return [`${escrito(lidos)} de ${ouMais ? 'mais de ' : ''}${escrito(total)} ${de}${lugar}`];
}

/** Which lists go on at their source; nothing where all are whole. */
export function listasParciais(fontes: readonly ComLista[]): string {
  const partes = fontes.flatMap(parteDe);
  return partes.length ? `Lista parcial: ${partes.join('; ')}.` : '';
}

/** What their courts have of the lawsuits, and nobody has read. */
export function naoLidos({ fontes, tipo }: Pick<ResumoConsulta, 'fontes' | 'tipo'>): string[] {
  // Repeated motives are kept here because they are counted below; the Set then gives one line for
  // each, in order of first appearance.
  const motivos = fontes.flatMap(({ falta }) => falta?.motivo ?? []);
  return Array.from(new Set(motivos), (motivo) => {
    const quantos = motivos.filter((outro) => outro === motivo).length;
    if (tipo === 'cnj') return motivo;
    // The motive now follows a colon, so its first letter is lowered: "2 processos: só o 1º grau
    // foi lido."
    return `${plural(quantos, 'processo', 'processos')}: ${motivo.charAt(0).toLowerCase()}${motivo.slice(1)}`;
  });
}

/** How old a result is and how complete. */
export function alcance(resumo: ResumoConsulta): HTMLElement[] {
  const { consultadoEm, fontes, tipo } = resumo;
  // An absent deHoje counts as today's; only an explicit false keeps a source from vouching for
  // the time shown.
  const respondido = fontes.some(({ estado, deHoje }) => estado === 'consultada' && deHoje !== false);
  const quando = respondido && consultadoEm ? [el('p', `Consultado em ${momento(consultadoEm)}.`, 'dica')] : [];
  const parciais = listasParciais(fontes);
  const conselho = tipo === 'nome' ? ' Pesquise também pelo CPF ou CNPJ nos tribunais.' : '';
  // The advice hangs on the sentence about cut lists, so a search by name with whole lists doesn't
  // show it.
  const avisos = [...(parciais ? [parciais + conselho] : []), ...naoLidos(resumo)];
  return [...quando, ...avisos.map((aviso) => faixa(aviso))];
}

const COBERTURA = 'Processos sigilosos ou muito recentes podem não aparecer.';

/** What a result without lawsuits says. Silence is never proof, and only a whole answer tells that there is nothing. */
export function semAchados({ parcial, status, fontes }: Pick<ResumoConsulta, 'parcial' | 'status' | 'fontes'>): string {
  // This comes first because sources may still be answering, and any sentence about absence would
  // be premature.
  if (parcial) return 'Pesquisando…';
  if (!status || falhou({ fontes })) return 'Nada encontrado, mas nem todas as fontes responderam: veja o aviso acima.';
  const cortada = fontes.map((fonte) => fonte.parcial).find((lista) => lista?.de === 'publicações');
  if (cortada) {
    const { lidos, total, ouMais } = cortada;
    // A total of 10000 with ouMais gives ", de mais de 10.000"; without a total the sentence ends
    // in "; há mais".
    const resto = total ? `, de ${ouMais ? 'mais de ' : ''}${escrito(total)}` : '; há mais';
    return `Nada encontrado nas ${escrito(lidos)} publicações mais recentes${resto}.`;
  }
  const desligada = fontes.find(({ estado }) => estado === 'não habilitada');
  // The trim removes the space left over when the source gives no detalhe.
  if (desligada) return `Nada encontrado nas outras fontes. ${desligada.detalhe ?? ''}`.trim();
  // Sources without deOutros add zero, and a sum of zero leaves the clause about other names out.
  const outros = fontes.reduce((soma, { deOutros = 0 }) => soma + deOutros, 0);
  const lidas = plural(outros, 'publicação lida é de outro nome', 'publicações lidas são de outros nomes');
  return `Nada encontrado${outros ? `: ${lidas}` : ''}. ${COBERTURA}`;
}
