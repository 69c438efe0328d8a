/*
 * Turns a request and a court's calendars into a deadline preview. lerEntrada first checks and
 * normalises the raw request; the calendars of the same court are then indexed by year and handed
 * to an expediente, which answers whether a day is open. The starting day is settled before the
 * count begins, and in running days the end is then moved off closed days. The years and reasons
 * gathered in the expediente are read after the counting, to build the warnings and sources. The
 * result is marked as pending a check however complete the calendars are.
 */
import type {
  CalendarioJudicial,
  MarcoInicial,
  PreviaPrazoJudicial,
  RegimeDePrazo,
} from '../../shared/agenda-finance/prazos.js';
import { key, plus } from '../../shared/dias.js';
import { comoRegistro, comoTexto } from '../../shared/texto.js';
import { mesmoForo } from './calendarios.js';
import { dateOnly } from './date-only.js';
import { criarExpediente } from './expediente.js';
import { siglaDeTribunal, siglaValida } from './validar-calendario.js';

const CPC = 'https://www.planalto.gov.br/ccivil_03/_ato2015-2018/2015/lei/l13105.htm';
const LEI_DO_PROCESSO_ELETRONICO = 'https://www.planalto.gov.br/ccivil_03/_ato2004-2006/2006/lei/l11419.htm';

/**
 * The order matters here and in MARCOS: escolha takes the first entry when the request leaves the
 * field empty.
 */
const REGIMES: readonly RegimeDePrazo[] = ['cpc_uteis', 'corridos_especiais'];
const MARCOS: readonly MarcoInicial[] = ['marco_confirmado', 'disponibilizacao_dje', 'publicacao_dje'];

/**
 * These two limits end loops that would otherwise run on if the calendars left no open day.
 */
const MAXIMO_DE_PASSOS = 5000;
const MAXIMO_DE_PRORROGACAO = 2000;

function escolha<T extends string>(opcoes: readonly T[], valor: unknown, recusa: string): T {
  // An empty value means the first option, while an unknown one such as 'corridos' finds no match
  // and is refused.
  const texto = comoTexto(valor) || opcoes[0];
  const achada = opcoes.find((opcao) => opcao === texto);
  if (!achada) throw new Error(recusa);
  return achada;
}

function lerEntrada(entrada: unknown) {
  const dados = comoRegistro(entrada) ?? {};
  const inicio = dateOnly(dados.inicio);
  const dias = Number(dados.dias);
  // Number accepts '15' as well as 15; the integer test then turns away 1.5 and the NaN that comes
  // from other text.
  if (!Number.isInteger(dias) || dias < 1 || dias > 730) throw new Error('Informe um prazo de 1 a 730 dias');
  const regime = escolha(REGIMES, dados.regime, 'Escolha como o prazo é contado');
  const evento = escolha(MARCOS, dados.evento, 'Escolha a partir de quando o prazo é contado');
  // The gazette's rules for publication go with working days, so in running days the caller has to
  // give the starting day itself.
  if (regime === 'corridos_especiais' && evento !== 'marco_confirmado') {
    throw new Error('Em dias corridos, informe o dia em que o prazo começa');
  }
  const tribunal = siglaDeTribunal(dados.tribunal);
  const unidade = comoTexto(dados.unidade).trim();
  // The length is measured after trimming, so ' a ' counts as one character and is refused.
  if (!siglaValida(tribunal) || unidade.length < 3 || unidade.length > 120) {
    throw new Error('Informe o tribunal e a comarca');
  }
  return { inicio, dias, regime, evento, tribunal, unidade };
}

/** A calendar counts as reviewed only with its source and with somebody's word that it is complete. */
const conferido = ({ coberturaConfirmada, fonteUrl, revisor }: CalendarioJudicial): boolean =>
  Boolean(coberturaConfirmada && fonteUrl && revisor);

/**
 * The last day of a deadline by the general rules of the CPC (arts. 219, 220 and 224), the national holidays and the
 * calendars that the office has reviewed, with the reasons for which days were passed over and all that is left to check.
 */
export function calcularJudicial(
  entrada: unknown,
  calendarios: readonly CalendarioJudicial[] = [],
): PreviaPrazoJudicial {
  const { inicio, dias, regime, evento, tribunal, unidade } = lerEntrada(entrada);
  if (!Array.isArray(calendarios)) throw new Error('Lista de calendários inválida');
  const doForo = calendarios.filter((calendario) => mesmoForo(calendario, { tribunal, unidade }));
  // If two calendars share a year, the later one in the list replaces the earlier.
  const porAno = new Map(doForo.map((calendario) => [calendario.ano, calendario]));
  const uteis = regime === 'cpc_uteis';
  const expediente = criarExpediente(porAno, uteis);

  // What the gazette makes available counts as published on the next day on which the court sits.
  const marco = evento === 'disponibilizacao_dje' ? expediente.proximo(inicio) : inicio;
  // Asks about 'publicacao', not 'contagem': a day inside a suspension can still be the starting
  // day, though it isn't counted. Saturday 13 December 2025 moves to Monday the 15th and adds a
  // warning.
  const marcoAjustado = expediente.impedimento(marco, 'publicacao') !== undefined;
  const termo = marcoAjustado ? expediente.proximo(marco) : marco;

  let vencimento = termo;
  let contados = 0;
  for (let passo = 0; contados < dias; passo++) {
    if (passo >= MAXIMO_DE_PASSOS) throw new Error('O prazo é longo demais');
    // Moves on before counting, so the starting day itself is left out. From 15 December 2025 with
    // 15 working days, the 16th to the 19th give 4, 21 to 23 January make 7, the 30th makes 12 and
    // 4 February is the 15th.
    vencimento = plus(vencimento);
    if (!uteis || !expediente.pular(vencimento, 'contagem')) contados++;
  }
  let prorrogacaoDias = 0;
  // Working days need no such step, as their last counted day is already open. The days added are
  // reported apart from the ones asked for.
  while (!uteis && expediente.pular(vencimento, 'contagem')) {
    if (prorrogacaoDias >= MAXIMO_DE_PRORROGACAO) throw new Error('Não há dia útil depois desta data');
    vencimento = plus(vencimento);
    prorrogacaoDias++;
  }

  const anosConsultados = [...expediente.anos].sort((a, b) => a - b);
  // A year without a calendar yields an empty list, which flatMap drops; a calendar that isn't
  // reviewed falls at the filter, and its year then shows up in anosSemCalendario.
  const conferidos = anosConsultados.flatMap((ano) => porAno.get(ano) ?? []).filter(conferido);
  const anosSemCalendario = anosConsultados.filter((ano) => !conferidos.some((calendario) => calendario.ano === ano));
  // Conditions that don't hold leave false or 0 in this list, so the result keeps just the
  // strings.
  const alertas = [
    anosSemCalendario.length &&
      `Confira os feriados locais e as suspensões do tribunal em ${anosSemCalendario.join(', ')}.`,
    !uteis &&
      'Contado em dias corridos, sem a suspensão de 20/12 a 20/01 (CPP, art. 798-A), que só não vale para réu preso, violência doméstica e medidas urgentes.',
    evento === 'marco_confirmado'
      ? 'Confira a data e o modo da intimação (CPC, art. 231).'
      : 'Vale para o que sai no diário (CPC, art. 224, §§ 2º e 3º; Lei 11.419/2006, art. 4º), e não para a intimação no portal do tribunal.',
    marcoAjustado && 'A data informada não é dia útil: a conta parte do dia útil seguinte.',
    'É uma estimativa: confira a decisão antes de protocolar.',
  ];
  return {
    inicio: key(inicio),
    evento,
    regime,
    tribunal,
    unidade,
    dias,
    termoInicial: key(termo),
    publicacao: evento === 'marco_confirmado' ? null : key(marco),
    vencimento: key(vencimento),
    prorrogacaoDias,
    anosConsultados,
    anosSemCalendario,
    calendarioCompleto: !anosSemCalendario.length,
    motivosIgnorados: [...expediente.motivos],
    fontes: conferidos.map(({ ano, fonteUrl, ato, revisor, conferidoEm, versao }) => ({
      ano,
      fonteUrl,
      ato,
      revisor,
      conferidoEm,
      versao,
    })),
    alertas: alertas.filter((alerta) => typeof alerta === 'string'),
    fonteNorma: CPC,
    fonteDje: LEI_DO_PROCESSO_ELETRONICO,
    estado: 'PREVIA_PENDENTE_CONFERENCIA',
    protocoloAutomatico: false,
  };
}
