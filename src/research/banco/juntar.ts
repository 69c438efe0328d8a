import { diaDoCarimbo } from '../../shared/datas.js';
import type { PublicacaoDoProcesso } from '../../shared/research/banco-processos.js';
import { depoisDeSeguir } from '../../shared/research/depois-de-seguir.js';
import { capaDaOrigem } from '../../shared/research/instancia.js';
import type { SituacaoProcesso } from '../../shared/research/pesquisa.js';
import { nomeComparavel } from '../../shared/texto.js';
import { identificar } from '../situacao/situacao.js';
import { type Extrato, maiorTexto, maisNovosPrimeiro, resumoDoMovimento, unir } from './extrair.js';
import {
  INSTANCIA_SUPERIOR,
  MAX_MOVIMENTOS,
  MAX_PARTES,
  type MovimentoGuardado,
  type RegistroBanco,
} from './registro.js';

/** How a new reading joins what the bank knew of a lawsuit. */

const dia = (data: string): string => data.slice(0, 10);

/** The court's page shows the instance in which the lawsuit began, which the number's last digits tell. */
const comecouAcima = (numero: string): boolean => numero.endsWith('0000');
const deCima = (numero: string, { grau }: MovimentoGuardado): boolean =>
  grau ? INSTANCIA_SUPERIOR.test(grau) : comecouAcima(numero);

/**
 * What the screens show. The court and the other sources name one act differently, so what the court's own page already
 * covers is shown in its words alone: acts of its instance, but for those of the day on which it was read.
 */
export function movimentosVisiveis({ numero, oficial, movimentos }: RegistroBanco): readonly MovimentoGuardado[] {
  if (!oficial) return movimentos;
  const ultimoDia = dia(oficial.ultimaData);
  const lidaEm = diaDoCarimbo(oficial.movimentosEm ?? oficial.em);
  return movimentos.filter((movimento) => {
    const quando = dia(movimento.data);
    const coberto = quando <= ultimoDia && quando !== lidaEm && deCima(numero, movimento) === comecouAcima(numero);
    return movimento.oficial || !coberto;
  });
}

export function calcularSituacao(registro: RegistroBanco): SituacaoProcesso | null {
  const situacao = identificar({ etiquetas: registro.etiquetas, movimentos: movimentosVisiveis(registro) });
  const { oficial } = registro;
  return situacao && oficial ? { ...situacao, conferidoEm: oficial.em, fonte: oficial.fonte } : situacao;
}

/** Lays a reading of the court's page over a record, unless the record holds a newer one. */
function aplicarOficial(registro: RegistroBanco, { oficial: leitura }: Extrato, agora: string): RegistroBanco {
  const anterior = registro.oficial?.em;
  // One from the future comes of a clock that was wrong.
  const maisNova = anterior && leitura?.em && leitura.em < anterior && anterior <= agora;
  if (!leitura || maisNova) return registro;
  const capa = capaDaOrigem(registro.numero, [leitura, registro]);
  // A summary alone doesn't take away what a whole reading had brought.
  const inteira = leitura.detalhes || !registro.detalhes;
  const [ultimo] = registro.movimentos.filter(({ oficial }) => oficial);
  const em = leitura.em || agora;
  return {
    ...registro,
    classe: leitura.classeDeLista && registro.classe ? registro.classe : capa.classe,
    orgao: capa.orgao,
    partes: leitura.partes.length ? leitura.partes : registro.partes,
    ...(inteira && { etiquetas: leitura.etiquetas, detalhes: leitura.detalhes }),
    oficial: {
      fonte: leitura.fonte,
      em,
      ultimaData: ultimo?.data ?? '',
      movimentosEm: leitura.comMovimentos ? em : (registro.oficial?.movimentosEm ?? anterior),
    },
  };
}

/** Records of earlier versions have only the reading of the page. */
export const tribunalEm = ({ tribunalEm: em, oficial }: RegistroBanco): string => em ?? oficial?.em ?? '';

const comSituacao = (registro: RegistroBanco): RegistroBanco => ({ ...registro, situacao: calcularSituacao(registro) });

/** The first record of a lawsuit that a result found. */
export function criarRegistro(extrato: Extrato, base: RegistroBanco, agora: string): RegistroBanco {
  const { oficial: _leitura, diario: _diario, ...dados } = extrato;
  return comSituacao(aplicarOficial({ ...base, ...dados, ...lembrarDiario(base, extrato, agora) }, extrato, agora));
}

/**
 * The movements that a reading brings as news. A source that is new to the lawsuit brings its whole history, and one
 * that reaches further back than before brings older acts: both are history, however new to the bank. So is what
 * happened before the office began to follow the lawsuit, also when its sources took days to answer.
 */
function novidadesDe(
  anterior: RegistroBanco,
  extrato: Extrato,
  visiveis: readonly MovimentoGuardado[],
  agora: string,
): MovimentoGuardado[] {
  const { numero, seguidoEm = anterior.primeiraVez } = anterior;
  const ultimo = anterior.movimentos[0]?.data;
  const conhecidos = new Set(anterior.movimentos.map(({ id }) => id));
  // Newest first, so that the oldest one of each source stays.
  const inicio = new Map(anterior.movimentos.map(({ fonte, data }) => [fonte, data]));
  const mostrados = new Set(visiveis.map(({ id }) => id));
  const novas = extrato.movimentos.filter(({ id, fonte, data }) => {
    if (conhecidos.has(id) || !mostrados.has(id)) return false;
    if (ultimo === undefined) return depoisDeSeguir(data, seguidoEm, agora);
    const desde = inicio.get(fonte);
    return data > ultimo || (desde !== undefined && (data >= desde || !data));
  });
  return novas.filter((nova, indice) => !repetida(numero, nova, [...anterior.movimentos, ...novas.slice(0, indice)]));
}

/** Long words without their endings: "procedência" and "procedente" are one. */
const raizes = (nome: string): string[] =>
  (nomeComparavel(nome).match(/[a-z]{6,}/g) ?? []).map((palavra) => palavra.slice(0, 6));

/** "Procedência" is "Julgado procedente o pedido", and "Expedição de documento" is "Expedição de mandado". */
function mesmoAto(um: string, outro: string): boolean {
  const [menor, maior] = [raizes(um), raizes(outro)].sort((a, b) => a.length - b.length) as [string[], string[]];
  return menor.length > 0 && (menor[0] === maior[0] || menor.every((raiz) => maior.includes(raiz)));
}

/**
 * The court's page and the other sources name one act in different words, and either may be the first. Of the acts of one
 * day that sound alike, as many are news as the source with the most of them has.
 */
function repetida(numero: string, nova: MovimentoGuardado, conhecidos: readonly MovimentoGuardado[]): boolean {
  const quantas = new Map<string, number>();
  for (const outro of conhecidos) {
    if (dia(outro.data) !== dia(nova.data) || deCima(numero, outro) !== deCima(numero, nova)) continue;
    if (mesmoAto(outro.nome, nova.nome)) quantas.set(outro.fonte, (quantas.get(outro.fonte) ?? 0) + 1);
  }
  return Math.max(0, ...quantas.values()) > (quantas.get(nova.fonte) ?? 0);
}

/** Later than this after its day, nothing appears in the gazette for the first time: it is older history. */
const ATRASO_DO_DIARIO_MS = 30 * 86_400_000;

/** The first day whose publications may still be missing after the last of some moments. One in the future was a wrong clock's. */
function aindaFalta(agora: string, ...momentos: readonly string[]): string {
  const ultimo = momentos.filter((momento) => momento <= agora).reduce(maiorTexto, '') || agora;
  return diaDoCarimbo(new Date(Date.parse(ultimo) - ATRASO_DO_DIARIO_MS).toISOString());
}

/**
 * What the gazette brings as news. Once it has answered for the lawsuit itself, whatever it adds is new; until then what
 * came after the office began to follow it.
 */
function publicacoesNovas(anterior: RegistroBanco, { diario }: Extrato, agora: string): PublicacaoDoProcesso[] {
  const { diarioEm, seguidoEm, ultimaPublicacao, ultimaConsulta, primeiraVez } = anterior;
  const vistas = new Set(anterior.publicacoesVistas);
  const ineditas = diario.publicacoes.filter(({ chave }) => !vistas.has(chave));
  if (diarioEm) return ineditas.filter(({ data }) => data >= aindaFalta(agora, diarioEm, seguidoEm ?? ''));
  const posteriores = ineditas.filter(({ data }) => data > ultimaPublicacao);
  if (!seguidoEm && ultimaConsulta) {
    // An earlier version has read the gazette, and kept the last day alone.
    const desde = ultimaPublicacao ? aindaFalta(agora, ultimaConsulta) : diaDoCarimbo(ultimaConsulta);
    return posteriores.filter(({ data }) => data >= desde);
  }
  return posteriores.filter(({ data }) => depoisDeSeguir(data, seguidoEm || primeiraVez, agora));
}

const lembrarDiario = (
  { publicacoesVistas, diarioEm }: RegistroBanco,
  { diario }: Extrato,
  agora: string,
): Pick<RegistroBanco, 'publicacoesVistas' | 'diarioEm'> => ({
  publicacoesVistas: unir(
    diario.publicacoes.map(({ chave }) => chave),
    publicacoesVistas,
  ).slice(0, MAX_MOVIMENTOS),
  diarioEm: diario.respondeu ? agora : diarioEm,
});

function juntarMovimentos(anterior: RegistroBanco, extrato: Extrato): MovimentoGuardado[] {
  const lidos = new Map(extrato.movimentos.map((movimento) => [movimento.id, movimento]));
  const guardados = anterior.movimentos.map((movimento) => {
    const lido = lidos.get(movimento.id);
    lidos.delete(movimento.id);
    if (movimento.semNome && lido && !lido.semNome) return lido;
    const complementos = movimento.complementos?.length ? undefined : lido?.complementos;
    return complementos?.length ? { ...movimento, complementos } : movimento;
  });
  return maisNovosPrimeiro([...guardados, ...lidos.values()]);
}

export function juntar(
  anterior: RegistroBanco,
  extrato: Extrato,
  agora: string,
): { registro: RegistroBanco; novas: readonly MovimentoGuardado[]; publicacoes: readonly PublicacaoDoProcesso[] } {
  const movimentos = juntarMovimentos(anterior, extrato);
  const junto: RegistroBanco = {
    ...anterior,
    tribunal: anterior.tribunal || extrato.tribunal,
    ...capaDaOrigem(anterior.numero, [anterior, extrato]),
    graus: unir(anterior.graus, extrato.graus),
    fontes: unir(anterior.fontes, extrato.fontes),
    // The court's own list of parties is whole; other sources only spell the same names differently.
    partes: anterior.oficial ? anterior.partes : unir(anterior.partes, extrato.partes).slice(0, MAX_PARTES),
    movimentos,
    ultimoMovimento: resumoDoMovimento(movimentos[0]) ?? anterior.ultimoMovimento,
    publicacoes: Math.max(anterior.publicacoes, extrato.publicacoes),
    ultimaPublicacao: maiorTexto(anterior.ultimaPublicacao, extrato.ultimaPublicacao),
    ...lembrarDiario(anterior, extrato, agora),
    tribunalEm: extrato.tribunalEm || tribunalEm(anterior),
    sistema: extrato.sistema ?? anterior.sistema,
    // The gazette's word that it has nothing says nothing of the lawsuit itself.
    atualizadoEm: extrato.fontes.length ? agora : anterior.atualizadoEm,
  };
  const registro = comSituacao(aplicarOficial(junto, extrato, agora));
  // What the court's page tells already isn't news again in another source's words, weeks later.
  const novas = novidadesDe(anterior, extrato, movimentosVisiveis(registro), agora);
  return {
    registro: {
      ...registro,
      novidades: anterior.novidades + novas.length,
      novas: [...novas.map(({ id }) => id), ...(anterior.novas ?? [])],
    },
    novas,
    publicacoes: publicacoesNovas(anterior, extrato, agora),
  };
}
