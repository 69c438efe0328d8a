import type { SituacaoProcesso } from '../../shared/research/pesquisa.js';
import { identificar } from '../situacao/situacao.js';
import { type Extrato, maiorTexto, maisNovosPrimeiro, resumoDoMovimento, unir } from './extrair.js';
import { MAX_PARTES, type MovimentoGuardado, type RegistroBanco } from './registro.js';

/** How a new reading joins what the bank knew of a lawsuit. */

const dia = (data: string): string => data.slice(0, 10);

/**
 * What the screens show. The court and the other sources name one act differently, so what the court's own page already
 * covers is shown in its words alone.
 */
export function movimentosVisiveis({ oficial, movimentos }: RegistroBanco): readonly MovimentoGuardado[] {
  if (!oficial) return movimentos;
  return movimentos.filter((movimento) => movimento.oficial || dia(movimento.data) > dia(oficial.ultimaData));
}

export function calcularSituacao(registro: RegistroBanco): SituacaoProcesso | null {
  const situacao = identificar({ etiquetas: registro.etiquetas, movimentos: movimentosVisiveis(registro) });
  const { oficial } = registro;
  return situacao && oficial ? { ...situacao, conferidoEm: oficial.em, fonte: oficial.fonte } : situacao;
}

/** Lays a reading of the court's page over a record, unless the record holds a newer one. */
function aplicarOficial(registro: RegistroBanco, { oficial: leitura }: Extrato, agora: string): RegistroBanco {
  const anterior = registro.oficial?.em;
  if (!leitura || (anterior && leitura.em && leitura.em < anterior)) return registro;
  const classe = leitura.classeDeLista && registro.classe ? registro.classe : leitura.classe || registro.classe;
  // A summary alone doesn't take away what a whole reading had brought.
  const inteira = leitura.detalhes || !registro.detalhes;
  const [ultimo] = registro.movimentos.filter(({ oficial }) => oficial);
  return {
    ...registro,
    classe,
    orgao: leitura.orgao || registro.orgao,
    partes: leitura.partes.length ? leitura.partes : registro.partes,
    ...(inteira && { etiquetas: leitura.etiquetas, detalhes: leitura.detalhes }),
    oficial: { fonte: leitura.fonte, em: leitura.em || agora, ultimaData: ultimo?.data ?? '' },
  };
}

const comSituacao = (registro: RegistroBanco): RegistroBanco => ({ ...registro, situacao: calcularSituacao(registro) });

/** The first record of a lawsuit that a result found. */
export function criarRegistro(extrato: Extrato, base: RegistroBanco, agora: string): RegistroBanco {
  const { oficial: _leitura, ...dados } = extrato;
  return comSituacao(aplicarOficial({ ...base, ...dados }, extrato, agora));
}

/**
 * The movements that a reading brings as news. A source that is new to the lawsuit brings its whole history, and one
 * that reaches further back than before brings older acts: both are history, however new to the bank. So is what
 * happened before the bank first heard of the lawsuit, also when its sources took days to answer.
 */
function novidadesDe(anterior: RegistroBanco, extrato: Extrato, visiveis: readonly MovimentoGuardado[]) {
  const conhecidoAte = anterior.movimentos[0]?.data ?? anterior.primeiraVez;
  const conhecidos = new Set(anterior.movimentos.map(({ id }) => id));
  // Newest first, so that the oldest one of each source stays.
  const inicio = new Map(anterior.movimentos.map(({ fonte, data }) => [fonte, data]));
  const mostrados = new Set(visiveis.map(({ id }) => id));
  return extrato.movimentos.filter(({ id, fonte, data }) => {
    if (conhecidos.has(id) || !mostrados.has(id)) return false;
    const desde = inicio.get(fonte);
    return data > conhecidoAte || (desde !== undefined && (data >= desde || !data));
  });
}

function juntarMovimentos(anterior: RegistroBanco, extrato: Extrato): MovimentoGuardado[] {
  const lidos = new Map(extrato.movimentos.map((movimento) => [movimento.id, movimento]));
  const guardados = anterior.movimentos.map((movimento) => {
    const complementos = movimento.complementos?.length ? undefined : lidos.get(movimento.id)?.complementos;
    lidos.delete(movimento.id);
    return complementos?.length ? { ...movimento, complementos } : movimento;
  });
  return maisNovosPrimeiro([...guardados, ...lidos.values()]);
}

export function juntar(
  anterior: RegistroBanco,
  extrato: Extrato,
  agora: string,
): { registro: RegistroBanco; novas: readonly MovimentoGuardado[] } {
  const movimentos = juntarMovimentos(anterior, extrato);
  const junto: RegistroBanco = {
    ...anterior,
    tribunal: anterior.tribunal || extrato.tribunal,
    classe: anterior.classe || extrato.classe,
    orgao: anterior.orgao || extrato.orgao,
    graus: unir(anterior.graus, extrato.graus),
    fontes: unir(anterior.fontes, extrato.fontes),
    // The court's own list of parties is whole; other sources only spell the same names differently.
    partes: anterior.oficial ? anterior.partes : unir(anterior.partes, extrato.partes).slice(0, MAX_PARTES),
    movimentos,
    ultimoMovimento: resumoDoMovimento(movimentos[0]) ?? anterior.ultimoMovimento,
    publicacoes: Math.max(anterior.publicacoes, extrato.publicacoes),
    ultimaPublicacao: maiorTexto(anterior.ultimaPublicacao, extrato.ultimaPublicacao),
    atualizadoEm: agora,
  };
  const registro = comSituacao(aplicarOficial(junto, extrato, agora));
  // What the court's page tells already isn't news again in another source's words, weeks later.
  const novas = novidadesDe(anterior, extrato, movimentosVisiveis(registro));
  return { registro: { ...registro, novidades: anterior.novidades + novas.length }, novas };
}
