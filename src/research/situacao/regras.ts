import { FIM_DE_OUTRA_COISA } from '../../shared/research/outra-coisa.js';
import { FIM_DA_SUSPENSAO } from '../../shared/research/suspensao.js';
import type { CodigoDeSituacao } from './situacoes.js';

/**
 * What the words of a court say, as patterns over text without accents and in lower case. Courts write the same act in
 * many ways, and the names of the national table are shorter still. The first row that matches decides, so the order of
 * the rows is part of the rule.
 */
type Regra<C> = readonly [codigo: C, padrao: RegExp];

interface Precedente {
  codigo: CodigoDeSituacao & `sobrestado_${string}`;
  padrao: RegExp;
  fase: string;
  /** What the lawsuit waits for, after "o processo aguarda". */
  espera: string;
  /** The court whose theme it is, where themes are numbered. */
  tribunal?: 'STJ' | 'STF' | 'TST';
}

/** Precedents of other lawsuits that one may have to wait for. */
export const PRECEDENTES: readonly Precedente[] = [
  {
    codigo: 'sobrestado_tst',
    padrao: /recurso de revista repetitiv|incidente de recursos? de revista repetitiv/,
    fase: 'Sobrestado: aguardando tema repetitivo do TST',
    espera: 'tema repetitivo do TST',
    tribunal: 'TST',
  },
  {
    codigo: 'sobrestado_stj',
    padrao: /recurso especial repetitiv|recursos? repetitiv|tema repetitiv/,
    fase: 'Sobrestado: aguardando tema repetitivo do STJ',
    espera: 'tema repetitivo do STJ',
    tribunal: 'STJ',
  },
  {
    codigo: 'sobrestado_stf',
    padrao: /repercussao geral/,
    fase: 'Sobrestado: aguardando tema de repercussão geral do STF',
    espera: 'tema de repercussão geral do STF',
    tribunal: 'STF',
  },
  {
    codigo: 'sobrestado_irdr',
    padrao: /demandas repetitivas|\birdr\b/,
    fase: 'Sobrestado: aguardando julgamento do IRDR',
    espera: 'julgamento de IRDR',
  },
  {
    codigo: 'sobrestado_iac',
    padrao: /assuncao de competencia|\biac\b/,
    fase: 'Sobrestado: aguardando julgamento do IAC',
    espera: 'julgamento de IAC',
  },
  {
    codigo: 'sobrestado_tnu',
    padrao: /uniformizacao|\bpuil\b/,
    fase: 'Sobrestado: aguardando a Turma de Uniformização',
    espera: 'Turma de Uniformização',
  },
  {
    codigo: 'sobrestado_controversia',
    padrao: /representativos? d[ae] controversia|grupo de representativos|^controversia$/,
    fase: 'Sobrestado: aguardando recursos representativos',
    espera: 'recursos representativos',
  },
];

/** An appeal "com efeito suspensivo" suspends no lawsuit, and a refused suspension neither. */
const SUSPENSAO = 'suspens(?!iv)(?<!\\bindefer.{0,30}suspens)';

export const SUSPENDE = new RegExp(`${SUSPENSAO}|sobrest`);

/** Acts about a precedent that suspend nothing. Without them, a short name is that of the national table: a stay. */
export const ATO_SOBRE_PRECEDENTE =
  /remet|remessa|interpos|recebid|juntada|peticao|julgad|julgamento|acordao|decisao|despacho|certid|intima|publica|admitid|inadmit|negad|provid/;

/** The labels that a court's page shows beside the lawsuit. */
export const ETIQUETAS: readonly Regra<CodigoDeSituacao>[] = [
  ['extinto', /extint/],
  ['arquivado_prov', /\barquivad\w* provisor|arquivo provisorio/],
  ['arquivado', /\barquivad/],
  ['baixado', /baixad/],
  ['suspenso', SUSPENDE],
  ['cancelado', /cancelad/],
  ['recurso', /grau de recurso|em recurso/],
  ['transitado', /transitad/],
  ['julgado', /julgad/],
  ['andamento', /^(?:em andamento|em tramitacao|ativo|tramitando)$|^movimento\b|^em movimento/],
];

/** "Julgado improcedente o pedido de Fulano" has the words of a daily act, and is none. */
export const JULGADO = /^julgad[ao]s? (?:im)?procedente/;

/** Daily acts, which never change where a lawsuit stands. An initial petition that is refused ends it, though. */
export const ROTINA = new RegExp(
  [
    '^(?:juntada|conclus|ato ordinatorio|certidao de publicacao|expedi|mandado|oficio|aviso de recebimento)',
    '^(?:decorrido prazo|prazo|carta\\b|recebid[ao] (?:a )?peticao)',
    '\\bpeticao\\b(?<!indefer.{0,12}peticao)|\\b(?:pedido de\\b|requeriment|conclusos?\\b)',
  ].join('|'),
);

export const DE_OUTRA_COISA = new RegExp(FIM_DE_OUTRA_COISA);

/** Names may tell several acts, and each is read by itself. */
export const ENTRE_ATOS = / - |[.;]| e (?=[a-z]*(?:[aiu]d|extint|suspens)[ao]s?\b)/;

/** An act that was refused, undone or put off: its words say what did not happen. */
export const SEM_EFEITO = new RegExp(
  [
    // Who refuses the initial petition ends the lawsuit with it.
    '\\bindefer(?!.*(?:\\binicial\\b|\\bextint))|\\b(?:rejeita|afasta|nega)d|\\bnao (?:homolog|conced|decret|acolh)',
    '\\banula|\\bcassad|^julgamento (?:convertido|adiado|designado|suspenso|virtual iniciado|iniciado)',
  ].join('|'),
);

/** What somebody asked for; whether he gets it stands elsewhere. */
export const PEDIDO = /\bpedido de\b|\brequer/;

/**
 * Whoever hears appeals. Courts write the letters of their own tribunal beside any of its offices: they are the tribunal
 * only where the lawsuit goes there, or comes from there.
 */
const INSTANCIA_SUPERIOR = [
  'tribunal|colegio recursal|turma recursal|instancia superior|\\bst[jf]\\b',
  '(?<=(?:\\)|\\b(?:autos|para|ao|devolvidos|retornaram|baixados)) (?:(?:ao?|o|d[eo]|pelo) )?)(?:tj[a-z]{2,3}\\b|(?:tr[ft]|tst)(?![a-z]))',
].join('|');

/** The lawsuit moves again: these go before everything else that the same name may say. */
export const REVERSOES: readonly Regra<'andamento'>[] = [
  ['andamento', /desarquiv/],
  ['andamento', /reativad|reativacao/],
  ['andamento', new RegExp(`${FIM_DA_SUSPENSAO}|retomad[ao] (?:o )?(?:curso|andamento)`)],
  [
    'andamento',
    new RegExp(
      // What the tribunal has received is there.
      `(?!recebid\\w* .{0,25}autos pel[oa] (?:${INSTANCIA_SUPERIOR}))(?:recebid|devolvid|retornad|baixad)\\w* .{0,25}autos .{0,40}(?:${INSTANCIA_SUPERIOR})|autos (?:devolvidos|retornaram|baixados) .{0,40}(?:${INSTANCIA_SUPERIOR}|instancia)|retorno dos autos`,
    ),
  ],
];

/** The reason for which a court sends a lawsuit away, wherever it names the next one. */
export const EM_GRAU_DE_RECURSO = /\bem grau de recurso\b/;

export const REGRAS: readonly Regra<CodigoDeSituacao>[] = [
  [
    'migrado',
    /migracao para outro sistema|em razao de migracao|migrad[oa] para o (?:sistema )?eproc|remetid\w* .{0,40}\beproc\b/,
  ],
  [
    'arquivado_prov',
    /arquivad\w* (?:os autos |o processo )?provisor|arquivamento provisorio|arquivo provisorio|^provisorio$/,
  ],
  ['arquivado', /arquivad|arquivamento|remetid\w* ao arquivo|^definitivo$/],
  ['baixado', /baixa definitiva|baixad[ao] definitivamente/],
  ['cancelado', /cancelamento d[ae] distribuicao|distribuicao cancelada|cancelada a distribuicao|processo cancelado/],
  ['transitado', /transit\w* em julgado/],
  ['rj_encerrada', /encerrad[ao] (?:a )?recuperacao|encerramento (?:da )?recuperacao/],
  ['falencia', /decreta(?:d|cao)\w* (?:d?a )?falencia|convolacao .{0,30}falencia|convolad[ao] em falencia/],
  [
    'extinto',
    /extint|extincao|homologad[ao] (?:a )?desistencia(?! d[aeo]s? (?:recurso|apelacao|agravo|embargos))|desistencia homologada|indefer\w* (?:d?a )?(?:peticao )?inicial|^(?:sem resolucao d[eo] merito|desistencia|abandono da causa|ausencia d(?:as condicoes da acao|e pressupostos processuais))$/,
  ],
  [
    'suspenso',
    /(?:processo|feito|autos|curso) suspens(?!iv)|suspens(?:ao|o) do (?:processo|feito|curso)|^suspensao (?:por|condicional)\b|sobrestamento|sobrestad|^suspenso\b/,
  ],
  [
    'recurso',
    new RegExp(
      `remet\\w* (?:(?:d?os )?autos|recurso) .{0,40}(?:${INSTANCIA_SUPERIOR})|remessa .{0,30}(?:${INSTANCIA_SUPERIOR})|\\b(?:remet|remessa).{0,30}${EM_GRAU_DE_RECURSO.source}`,
    ),
  ],
  [
    'rj_concedida',
    /concedid[ao] (?:a )?recuperacao|concessao (?:da )?recuperacao|homologad[ao] (?:o )?plano (?!de partilha)/,
  ],
  [
    'rj_processamento',
    /(?:deferid[ao] (?:o )?|deferimento do )processamento(?! d[aeo]s? (?!recuperacao))|processamento .{0,25}deferido/,
  ],
  [
    'cumprimento',
    /(?:evoluid|alterad|convertid)[ao] (?:a )?classe .{0,80}cumprimento de sentenca|classe retificada .{0,100}\bpara cumprimento de sentenca|cumprimento de sentenca (?:iniciad|instaurad)[ao]/,
  ],
  [
    'sentenciado',
    /julgad[ao]s? (?:procedente|improcedente|parcialmente)|^(?:im)?procedencia|procedente (?:em parte )?(?:[oa] )?(?:pedido|acao)|homologad[ao] (?:o )?acordo|homologa(?:cao de|da a) transacao|sentenca (?:proferida|registrada|publicada|de merito|homologatoria)|^(?:sentenca|julgamento)\b|publicacao de sentenca/,
  ],
];

/** The present phase, from the newest act of all, daily ones included. */
export const FASES: readonly Regra<string>[] = [
  ['Petição ou documento juntado', /^juntada\b|\bjuntad[ao]$/],
  ['Migrado para o eproc', /migracao para outro sistema|em razao de migracao|migrad[oa] para o (?:sistema )?eproc/],
  ['Prazo suspenso', /suspensao d[oe] prazo|prazos? suspens/],
  ['Desarquivado', /desarquiv/],
  ['Arquivado', /arquivad|arquivamento/],
  ['Baixa definitiva', /baixa definitiva/],
  ['Suspensão encerrada', new RegExp(FIM_DA_SUSPENSAO)],
  ['Processo suspenso', SUSPENDE],
  ['Cumprimento de sentença', /cumprimento de sentenca/],
  ['Concluso para sentença (com o juiz)', /(?:conclus\w*|com (?:o )?juiz) para sentenca/],
  ['Concluso para decisão (com o juiz)', /(?:conclus\w*|com (?:o )?juiz) para decisao/],
  ['Concluso para despacho (com o juiz)', /(?:conclus\w*|com (?:o )?juiz) para despacho/],
  ['Concluso ao juiz', /\bconclus(?!\w* encerrad)(?<!(?:encerrad[ao] (?:a )?|sem )conclus)/],
  ['Audiência designada', /audiencia .{0,40}(?:designad|\bmarcad)|designad\w* .{0,20}audiencia/],
  ['Audiência', /audiencia .{0,40}(?:realizad|conciliacao|instrucao)/],
  ['Trânsito em julgado certificado', /transit\w* em julgado/],
  [
    'Sentença proferida',
    /sentenca(?! (?:anulad|cassad))(?<!\b(?:anula|reforma|manti|confirma).{0,8}sentenca)|julgad[ao]s? (?:procedente|improcedente|parcialmente)/,
  ],
  ['Acórdão (decisão do tribunal)', /\bacordao\b/],
  ['Decisão proferida', /\bdecisao\b/],
  ['Despacho proferido', /\bdespacho\b|mero expediente/],
  ['Publicação no Diário da Justiça', /certidao de publicacao|disponibiliza|publicad[ao] no|publicacao|relacao/],
  ['Intimação', /\bintima/],
  ['Citação', /\bcitacao|\bcitad[oa]\b/],
  ['Petição ou documento juntado', /juntada|\bpeticao\b(?<!indefer.{0,12}peticao)/],
  ['Ato do cartório (ato ordinatório)', /ato ordinatorio/],
  ['Mandado expedido', /mandado/],
  ['Autos remetidos', /remet\w* .{0,30}autos|remessa/],
  ['Autos recebidos', /recebid\w* .{0,30}autos/],
  ['Distribuído', /distribu(?!icao cancelada)(?<!cancela.{0,10}distribu)/],
  ['Prazo em curso', /prazo(?<!(?:decorrido|decurso d[eo]) prazo)/],
];
