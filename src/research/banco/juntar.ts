import { diaDoCarimbo } from '../../shared/datas.js';
import type { PublicacaoDoProcesso } from '../../shared/research/banco-processos.js';
import { capaDaOrigem } from '../../shared/research/instancia.js';
import {
  atosNovos,
  deRecurso,
  maiorTexto,
  maisNovoPrimeiro,
  publicacoesNovas,
  quemMostra,
  semRepetidos,
} from '../../shared/research/novidades.js';
import type { SituacaoProcesso } from '../../shared/research/pesquisa.js';
import { identificar } from '../situacao/situacao.js';
import { type Extrato, resumoDoMovimento, unir } from './extrair.js';
import { MAX_MOVIMENTOS, MAX_PARTES, type MovimentoGuardado, type RegistroBanco } from './registro.js';

/** How a new reading joins what the bank knew of a lawsuit. */

const dia = (data: string): string => data.slice(0, 10);

/** The day on which the court's own page last showed movements. */
const paginaLidaEm = ({ oficial }: RegistroBanco): string =>
  oficial ? diaDoCarimbo(oficial.movimentosEm ?? oficial.em) : '';

/** The same acts in the words of several sources are told apart once for each reading: a whole bank is opened at a time. */
function marcarRepetidos(registro: RegistroBanco): RegistroBanco {
  const visiveis = new Set(semRepetidos(registro.numero, registro.movimentos, paginaLidaEm(registro)));
  const movimentos = registro.movimentos.map((movimento) =>
    visiveis.has(movimento) === !movimento.repetido
      ? movimento
      : { ...movimento, repetido: visiveis.has(movimento) ? undefined : (true as const) },
  );
  return { ...registro, movimentos };
}

/** Whether it was told as news and nobody has seen it yet. */
export const eNova = ({ novas = [] }: RegistroBanco, { id, idAntes = '' }: MovimentoGuardado): boolean =>
  novas.includes(id) || novas.includes(idAntes);

export function movimentosVisiveis(registro: RegistroBanco): readonly MovimentoGuardado[] {
  // Records of earlier versions aren't marked.
  const { movimentos } = registro.respostas ? registro : marcarRepetidos(registro);
  // What was told stays in sight until somebody has seen it.
  return movimentos.filter((movimento) => !movimento.repetido || eNova(registro, movimento));
}

/** When the page that shows the lawsuit's labels was read. */
const etiquetasEm = ({ oficial }: RegistroBanco): string =>
  oficial?.etiquetasEm ?? oficial?.movimentosEm ?? oficial?.em ?? '';

/** A label says how things stood when the page was read: what was decided later goes before it. */
function etiquetasQueValem(registro: RegistroBanco, movimentos: readonly MovimentoGuardado[]): readonly string[] {
  const { etiquetas = [] } = registro;
  const lidaEm = diaDoCarimbo(etiquetasEm(registro));
  const depois = etiquetas.length ? movimentos.filter(({ data }) => dia(data) > lidaEm) : [];
  if (identificar({ numero: registro.numero, movimentos: depois })?.base !== 'andamento') return etiquetas;
  return etiquetas.filter((etiqueta) => !identificar({ etiquetas: [etiqueta] }));
}

export function calcularSituacao(registro: RegistroBanco): SituacaoProcesso | null {
  // Whether somebody has seen its news changes nothing about the lawsuit.
  const movimentos = movimentosVisiveis({ ...registro, novas: [] });
  const { numero, oficial } = registro;
  const situacao = identificar({ numero, etiquetas: etiquetasQueValem(registro, movimentos), movimentos });
  if (!situacao || !oficial) return situacao;
  const { base, data, motivo } = situacao;
  const decidiu = (movimento: MovimentoGuardado) =>
    dia(movimento.data) === data && motivo.includes(movimento.nome.slice(0, 160));
  const decisivos = base === 'andamento' ? movimentos.filter(decidiu) : movimentos.slice(0, 1);
  const noTribunal = base === 'etiqueta' || decisivos.some((movimento) => movimento.oficial);
  const conferidoEm = base === 'etiqueta' ? etiquetasEm(registro) : (oficial.movimentosEm ?? oficial.em);
  return noTribunal ? { ...situacao, conferidoEm, fonte: oficial.fonte } : situacao;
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
  const daPagina = registro.movimentos.filter(({ oficial }) => oficial);
  const [ultimo] = daPagina;
  // An appeal's labels are its own: once the lawsuit's page was read, they say nothing about it.
  const deOutra = leitura.doRecurso && daPagina.some((movimento) => !deRecurso(registro.numero, movimento));
  const { etiquetas } = deOutra ? registro : leitura;
  const em = leitura.em || agora;
  return {
    ...registro,
    classe: leitura.classeDeLista && registro.classe ? registro.classe : capa.classe,
    orgao: capa.orgao,
    partes: leitura.partes.length ? leitura.partes : registro.partes,
    ...(inteira && { etiquetas, detalhes: leitura.detalhes }),
    oficial: {
      fonte: leitura.fonte,
      em,
      ultimaData: ultimo?.data ?? '',
      movimentosEm: leitura.comMovimentos ? em : (registro.oficial?.movimentosEm ?? anterior),
      ...((deOutra || !inteira) && { etiquetasEm: etiquetasEm(registro) }),
    },
  };
}

/** Records of earlier versions have only the reading of the page. */
export const tribunalEm = ({ tribunalEm: em, oficial }: RegistroBanco): string => em ?? oficial?.em ?? '';

/** An update may take a reading of the last minute. One from the future comes of a clock that was wrong. */
const ultimaLeitura = (antes: string, lida: string, agora: string): string =>
  lida && antes > agora ? lida : maiorTexto(antes, lida);

const comSituacao = (registro: RegistroBanco): RegistroBanco => ({ ...registro, situacao: calcularSituacao(registro) });

/** The first record of a lawsuit that a result found. */
export function criarRegistro(extrato: Extrato, base: RegistroBanco, agora: string): RegistroBanco {
  const { oficial: _leitura, diario: _diario, ...dados } = extrato;
  const novo = { ...base, ...dados, ...lembrarRespostas({}, extrato, agora), ...lembrarDiario(base, extrato, agora) };
  return comSituacao(caber(marcarRepetidos(aplicarOficial(novo, extrato, agora))));
}

/** When each source last showed movements. Records of earlier versions know only which ones did. */
const respostasDe = ({
  numero,
  respostas,
  movimentos,
  atualizadoEm,
}: RegistroBanco): Readonly<Record<string, string>> =>
  respostas ?? Object.fromEntries(movimentos.map((movimento) => [quemMostra(numero, movimento), atualizadoEm]));

const UM_MES_MS = 30 * 86_400_000;

/**
 * What an earlier version missed lately on another page of the court is told; years of an appeal would bury it. Where it
 * had read no page, none is another one.
 */
function outraPaginaDesde(registro: RegistroBanco): string | undefined {
  const { respostas, movimentos, atualizadoEm } = registro;
  if (respostas || !movimentos.length || !Date.parse(atualizadoEm)) return registro.outraPaginaDesde;
  return new Date(Date.parse(atualizadoEm) - UM_MES_MS).toISOString();
}

const lembrarRespostas = (
  antes: Readonly<Record<string, string>>,
  { numero, movimentos }: Extrato,
  agora: string,
): Pick<RegistroBanco, 'respostas'> => {
  const fontes = new Set(movimentos.map((movimento) => quemMostra(numero, movimento)));
  return { respostas: { ...antes, ...Object.fromEntries(Array.from(fontes, (fonte) => [fonte, agora])) } };
};

/** What the gazette brings as news. */
function doDiario(anterior: RegistroBanco, { diario }: Extrato, agora: string): readonly PublicacaoDoProcesso[] {
  const { diarioEm: respondeuEm = '', seguidoEm, ultimaPublicacao, ultimaConsulta, primeiraVez } = anterior;
  const vistas = new Set(anterior.publicacoesVistas);
  const ineditas = diario.publicacoes.filter(({ chave }) => !vistas.has(chave));
  if (respondeuEm) return publicacoesNovas(ineditas, { respondeuEm, seguidoEm: seguidoEm ?? '', agora });
  if (seguidoEm || !ultimaConsulta) {
    return publicacoesNovas(ineditas, { respondeuEm, seguidoEm: seguidoEm || primeiraVez, agora });
  }
  // An earlier version has read the gazette, and kept the last day alone.
  const posteriores = ineditas.filter(({ data }) => !data || data > ultimaPublicacao);
  if (ultimaPublicacao) return publicacoesNovas(posteriores, { respondeuEm: ultimaConsulta, seguidoEm: '', agora });
  return posteriores.filter(({ data }) => !data || data >= diaDoCarimbo(ultimaConsulta));
}

/** What had been there when the office began to follow the lawsuit stays known when the first news comes. */
function publicadoSemAviso(
  anterior: RegistroBanco,
  { diario }: Extrato,
  novas: readonly PublicacaoDoProcesso[],
): string | undefined {
  const { publicadoSemAviso, ultimaPublicacao, publicacoesVistas = [] } = anterior;
  if (!novas.length && publicadoSemAviso === undefined) return undefined;
  // A search for the lawyer may have brought news before the gazette was asked for the lawsuit itself.
  const contadas = new Set([...publicacoesVistas, ...novas.map(({ chave }) => chave)]);
  const deAntes = diario.publicacoes.filter(({ chave }) => !contadas.has(chave));
  return maiorTexto(publicadoSemAviso ?? ultimaPublicacao, ...deAntes.map(({ data }) => data));
}

const lembrarDiario = (
  { publicacoesVistas, diarioEm = '' }: RegistroBanco,
  { diario }: Extrato,
  agora: string,
): Pick<RegistroBanco, 'publicacoesVistas' | 'diarioEm'> => ({
  publicacoesVistas: unir(
    diario.publicacoes.map(({ chave }) => chave),
    publicacoesVistas,
  ).slice(0, MAX_MOVIMENTOS),
  diarioEm: ultimaLeitura(diarioEm, diario.respondeuEm, agora) || undefined,
});

/** What stands in e-SAJ's text of a hearing or a warrant before it says what has become of it. */
const ateASituacao = (texto: string): string => texto.replace(/\s+/g, ' ').split(/\bsitua[cç][aã]o\b/i)[0]!;

/** The court completes an act's text later, and goes on in it; one way of reading brings the act without it. */
function mesmoTexto({ complemento: um }: MovimentoGuardado, { complemento: outro }: MovimentoGuardado): boolean {
  return um && outro ? ateASituacao(um) === ateASituacao(outro) : um !== outro;
}

/** The statistics may send a whole lawsuit again with other hours, or with none. */
const comOutraHora = (um: MovimentoGuardado, outro: MovimentoGuardado): boolean =>
  !um.oficial &&
  dia(um.data) === dia(outro.data) &&
  (['codigo', 'grau', 'complemento'] as const).every((campo) => um[campo] === outro[campo]);

/** Acts that their source writes otherwise than before: by the identifier of the row that is read, the one that is known. */
function completados({ numero, movimentos }: RegistroBanco, lidos: readonly MovimentoGuardado[]) {
  const conhecidos = new Set(movimentos.map(({ id }) => id));
  const ineditos = lidos.filter(({ id }) => !conhecidos.has(id));
  const achados = new Map<string, MovimentoGuardado>();
  if (!ineditos.length) return achados;
  const presentes = new Set(lidos.map(({ id }) => id));
  const livres = new Set(movimentos.filter(({ id }) => !presentes.has(id)));
  const mesmo = (a: MovimentoGuardado, b: MovimentoGuardado) =>
    a.nome === b.nome &&
    (a.data === b.data ? mesmoTexto(a, b) : comOutraHora(a, b)) &&
    quemMostra(numero, a) === quemMostra(numero, b);
  for (const lido of ineditos) {
    const conhecido = [...livres].find((livre) => mesmo(livre, lido));
    if (!conhecido) continue;
    livres.delete(conhecido);
    achados.set(lido.id, conhecido);
  }
  return achados;
}

/** In the order of the reading: of a day, the court's page knows best what came last. */
function juntarMovimentos(
  anterior: RegistroBanco,
  lidos: readonly MovimentoGuardado[],
  conhecidos: ReadonlyMap<string, MovimentoGuardado>,
): MovimentoGuardado[] {
  const guardados = new Map(anterior.movimentos.map((movimento) => [movimento.id, movimento]));
  const juntos = lidos.map((lido) => {
    const guardado = guardados.get(lido.id) ?? conhecidos.get(lido.id);
    if (!guardado) return lido;
    guardados.delete(guardado.id);
    if (guardado.semNome && !lido.semNome) return lido;
    const outroTexto = lido.complemento && lido.complemento !== guardado.complemento;
    if (outroTexto || lido.data !== guardado.data) {
      return { ...guardado, ...lido, idAntes: guardado.idAntes ?? guardado.id };
    }
    const complementos = guardado.complementos?.length ? undefined : lido.complementos;
    return complementos?.length ? { ...guardado, complementos } : guardado;
  });
  return [...juntos, ...guardados.values()].sort(maisNovoPrimeiro);
}

/** Acts are entered weeks late, and nobody can say what is new on a day of which something went: so many stay whole. */
const RECENTES = 100;

/** A long lawsuit keeps what only one source tells: first goes what the court's page has in its own words. */
function caber(registro: RegistroBanco): RegistroBanco {
  const { numero, movimentos } = registro;
  const excesso = movimentos.length - MAX_MOVIMENTOS;
  if (excesso <= 0) return registro;
  const antigos = movimentos.slice(RECENTES);
  const repetidos = new Set(antigos.filter(({ repetido }) => repetido).slice(-excesso));
  const mantidos = movimentos.filter((movimento) => !repetidos.has(movimento)).slice(0, MAX_MOVIMENTOS);
  const ficam = new Set(mantidos);
  const cortados = { ...registro.cortados };
  for (const movimento of movimentos) {
    if (ficam.has(movimento)) continue;
    const fonte = quemMostra(numero, movimento);
    cortados[fonte] = maiorTexto(cortados[fonte] ?? '', dia(movimento.data));
  }
  return { ...registro, movimentos: mantidos, cortados };
}

/** Until which day each source's movements may once have been let go. Earlier versions let go the oldest alone. */
function cortadosDe({ numero, movimentos, cortados }: RegistroBanco): RegistroBanco['cortados'] {
  const ultimo = movimentos[MAX_MOVIMENTOS - 1];
  if (cortados || !ultimo) return cortados;
  return Object.fromEntries(movimentos.map((movimento) => [quemMostra(numero, movimento), dia(ultimo.data)]));
}

/** What was let go isn't new when it comes back. */
function semCortados(anterior: RegistroBanco, lidos: readonly MovimentoGuardado[]): readonly MovimentoGuardado[] {
  const cortados = cortadosDe(anterior);
  if (!cortados) return lidos;
  return lidos.filter((movimento) => {
    const ate = cortados[quemMostra(anterior.numero, movimento)];
    return !ate || dia(movimento.data) > ate;
  });
}

export function juntar(
  anterior: RegistroBanco,
  extrato: Extrato,
  agora: string,
  { deAntes = [], primeiraVolta }: { deAntes?: readonly MovimentoGuardado[]; primeiraVolta?: boolean } = {},
): { registro: RegistroBanco; novas: readonly MovimentoGuardado[]; publicacoes: readonly PublicacaoDoProcesso[] } {
  const conhecidos = completados(anterior, extrato.movimentos);
  const movimentos = juntarMovimentos(anterior, extrato.movimentos, conhecidos);
  const junto: RegistroBanco = {
    ...anterior,
    ...capaDaOrigem(anterior.numero, [anterior, extrato]),
    graus: unir(anterior.graus, extrato.graus),
    fontes: unir(anterior.fontes, extrato.fontes),
    // The court's own list of parties is whole; other sources only spell the same names differently.
    partes: anterior.oficial ? anterior.partes : unir(anterior.partes, extrato.partes).slice(0, MAX_PARTES),
    movimentos,
    cortados: cortadosDe(anterior),
    ultimoMovimento: resumoDoMovimento(movimentos[0]) ?? anterior.ultimoMovimento,
    publicacoes: Math.max(anterior.publicacoes, extrato.publicacoes),
    ultimaPublicacao: maiorTexto(anterior.ultimaPublicacao, extrato.ultimaPublicacao),
    ...lembrarDiario(anterior, extrato, agora),
    ...lembrarRespostas(respostasDe(anterior), extrato, agora),
    outraPaginaDesde: outraPaginaDesde(anterior),
    tribunalEm: ultimaLeitura(tribunalEm(anterior), extrato.tribunalEm, agora),
    sistema: extrato.sistema ?? anterior.sistema,
    // The gazette's word that it has nothing says nothing of the lawsuit itself.
    atualizadoEm: extrato.fontes.length ? agora : anterior.atualizadoEm,
  };
  const registro = comSituacao(caber(marcarRepetidos(aplicarOficial(junto, extrato, agora))));
  const novas = atosNovos({
    numero: anterior.numero,
    conhecidos: [...anterior.movimentos, ...deAntes],
    lidos: semCortados(anterior, extrato.movimentos).filter(({ id }) => !conhecidos.has(id)),
    respostas: respostasDe(anterior),
    seguidoEm: anterior.seguidoEm ?? anterior.primeiraVez,
    outraPaginaDesde: outraPaginaDesde(anterior),
    primeiraVolta,
    agora,
  });
  const publicacoes = doDiario(anterior, extrato, agora);
  return {
    registro: {
      ...registro,
      publicadoSemAviso: publicadoSemAviso(anterior, extrato, publicacoes),
      novidades: anterior.novidades + novas.length,
      novas: [...novas.map(({ id }) => id), ...(anterior.novas ?? [])],
    },
    novas,
    publicacoes,
  };
}
