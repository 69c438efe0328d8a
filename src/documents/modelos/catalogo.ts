/*
 * Declares the whole catalogue as one nested table, category to id to name and form, and flattens
 * it into the list that the rest of the program reads. The builders for petitions, contracts and
 * simple documents run while this module loads, so each form is made once and reused for every
 * document written from it. A petition's entry passes the addressee, the act and the phrase
 * leading to the other party, then optional settings such as extra fields, replaced headings and
 * the route. Adding a model means adding one entry; its position decides where it is offered.
 */
import type { ModeloPeca } from '../../shared/documents/modelos.js';
import { acordoExtrajudicial, acordoJudicial, distrato, honorarios, servicos } from './contratos.js';
import {
  declaracao,
  hipossuficiencia,
  notificacao,
  parecer,
  procuracao,
  recibo,
  substabelecimento,
} from './documentos-simples.js';
import type { Forma } from './forma.js';
import {
  administrativa,
  contrarrazoes,
  finais,
  inicial,
  manifestacao,
  recurso,
  resposta,
} from './redacao-profissional.js';

/**
 * A pair rather than an object, to keep the table compact: the name shown to the user comes first,
 * the form second. The id isn't repeated inside, since it is the key under which the pair stands,
 * and the category is the key one level above.
 */
type Linha = readonly [nome: string, forma: Forma];

/** Whom petitions speak to where the form names no court. */
const JUIZO = 'AO JUÍZO COMPETENTE';
/**
 * Shared by the recurso inominado and its contrarrazões, so that the appeal and the answer to it
 * speak to the same body. A change here alters the default heading of both.
 */
const JUIZADO = 'AO JUIZADO ESPECIAL COMPETENTE';
/**
 * Used by the agravo de instrumento and the habeas corpus, which go straight to the higher court.
 * Both also set via to 'origem', unlike the appeals addressed to JUIZO, which leave it out.
 */
const TRIBUNAL = 'AO TRIBUNAL COMPETENTE';
/**
 * For the recurso especial, the agravo against its refusal and the contrarrazões to it: these are
 * filed with the presidency of the court that gave the decision, not with the court that will
 * judge them. The recurso de revista has its own wording in the table, because it names the
 * regional labour court.
 */
const PRESIDENCIA = 'À PRESIDÊNCIA DO TRIBUNAL RECORRIDO';
/**
 * Serves the labour models from the first claim to the contrarrazões. The recurso de revista is
 * the exception in that category, being addressed to the presidency of the regional court.
 */
const TRABALHO = 'AO JUÍZO DO TRABALHO COMPETENTE';
/**
 * Only the two lawsuits about benefits use it. The other models of the same category are
 * administrative and speak to the INSS or to its appeals council, so the category alone doesn't
 * tell the addressee.
 */
const FEDERAL = 'AO JUÍZO FEDERAL COMPETENTE';
/**
 * Addressee of the criminal models apart from the habeas corpus, which names the court of appeal
 * by default and sets aceitaJuizo, since it may also have to go to a judge.
 */
const CRIMINAL = 'AO JUÍZO CRIMINAL COMPETENTE';
/**
 * Addressee of the request for a benefit and of its administrative review. Both set via to
 * 'administrativa', as does the appeal to the council, because there is no court in these cases; a
 * new model addressed here needs the same setting.
 */
const INSS = 'AO INSTITUTO NACIONAL DO SEGURO SOCIAL (INSS)';

/**
 * Says how the other party is tied to the case when the act itself isn't aimed at something that
 * party did. An apelação reads 'interpor APELAÇÃO no processo em que litiga com' and then the
 * name, whereas a contestação uses its own phrase, 'à ação proposta por'. It ends in a
 * preposition, so the name has to follow directly.
 */
const LITIGA = 'no processo em que litiga com';
/**
 * The criminal counterpart of LITIGA, for papers of the defence in a case that someone else
 * brought: 'apresentar RESPOSTA À ACUSAÇÃO na ação penal promovida por' and then the accuser. The
 * queixa-crime doesn't use it, because there the client is the one who accuses; it says 'contra'
 * instead.
 */
const ACUSA = 'na ação penal promovida por';

/**
 * Replaces the heading kept under the key tutelaUrgencia; the key must match the id that the form
 * uses, or the usual heading stays. One object is shared by the mandado de segurança,
 * queixa-crime, habeas corpus and liberdade provisória, so changing it in place would change all
 * four.
 */
const LIMINAR = { tutelaUrgencia: 'DA MEDIDA LIMINAR' };

/**
 * Every model, in the order in which it is offered: its id, its name, and how it is written. A petition tells whom it
 * speaks to, what it does, and how the other party is joined to that.
 */
const grupos: Readonly<Record<string, Readonly<Record<string, Linha>>>> = {
  'Cível e processual civil': {
    peticao_inicial: [
      'Petição inicial',
      inicial(JUIZO, 'propor a presente AÇÃO', 'em face de', {
        campos: {
          valorCausa: 'Valor da causa (R$), com fundamento do cálculo',
          audienciaConciliacao: 'Opção sobre audiência de conciliação/mediação, quando aplicável',
        },
      }),
    ],
    contestacao_civel: ['Contestação cível', resposta(JUIZO, 'apresentar CONTESTAÇÃO', 'à ação proposta por')],
    impugnacao_contestacao: [
      'Impugnação à contestação',
      resposta(JUIZO, 'apresentar IMPUGNAÇÃO À CONTESTAÇÃO', 'oferecida por'),
    ],
    alegacoes_finais_civeis: ['Alegações finais cíveis', finais(JUIZO, 'apresentar RAZÕES FINAIS', LITIGA)],
    apelacao_civel: ['Apelação cível', recurso(JUIZO, 'interpor APELAÇÃO', LITIGA)],
    contrarrazoes_apelacao: [
      'Contrarrazões de apelação',
      contrarrazoes(JUIZO, 'apresentar CONTRARRAZÕES À APELAÇÃO', 'interposta por'),
    ],
    contrarrazoes_inominado: [
      'Contrarrazões ao recurso inominado',
      contrarrazoes(JUIZADO, 'apresentar CONTRARRAZÕES AO RECURSO INOMINADO', 'interposto por'),
    ],
    contrarrazoes_embargos_declaracao: [
      'Contrarrazões de embargos de declaração',
      contrarrazoes(JUIZO, 'apresentar CONTRARRAZÕES AOS EMBARGOS DE DECLARAÇÃO', 'opostos por'),
    ],
    agravo_instrumento: [
      'Agravo de instrumento',
      recurso(TRIBUNAL, 'interpor AGRAVO DE INSTRUMENTO', LITIGA, { via: 'origem' }),
    ],
    contraminuta_agravo: [
      'Contraminuta de agravo de instrumento',
      contrarrazoes(
        'À RELATORIA DO AGRAVO DE INSTRUMENTO',
        'apresentar CONTRAMINUTA AO AGRAVO DE INSTRUMENTO',
        'interposto por',
        { via: 'origem' },
      ),
    ],
    embargos_declaracao: [
      'Embargos de declaração',
      recurso(JUIZO, 'opor EMBARGOS DE DECLARAÇÃO', LITIGA, {
        titulos: { razoesReforma: 'DAS RAZÕES DOS EMBARGOS' },
        campos: { vicioDecisao: 'Omissão, contradição, obscuridade ou erro material indicado' },
      }),
    ],
    recurso_especial: [
      'Recurso especial',
      recurso(PRESIDENCIA, 'interpor RECURSO ESPECIAL', LITIGA, { via: 'origem' }),
    ],
    mandado_seguranca: [
      'Mandado de segurança',
      inicial(JUIZO, 'impetrar MANDADO DE SEGURANÇA', 'contra ato de', {
        titulos: LIMINAR,
        campos: {
          atoCoator: 'Ato impugnado e autoridade coatora',
          provaPreconstituida: 'Prova documental pré-constituída do direito líquido e certo',
        },
      }),
    ],
    recurso_inominado: ['Recurso inominado', recurso(JUIZADO, 'interpor RECURSO INOMINADO', LITIGA)],
    impugnacao_cumprimento: [
      'Impugnação ao cumprimento de sentença',
      resposta(JUIZO, 'apresentar IMPUGNAÇÃO AO CUMPRIMENTO DE SENTENÇA', 'requerido por'),
    ],
    cumprimento_sentenca: [
      'Cumprimento de sentença',
      inicial(JUIZO, 'requerer o CUMPRIMENTO DE SENTENÇA', 'em face de', {
        campos: {
          tituloExecutivo: 'Decisão judicial, trânsito em julgado ou eficácia executiva',
          memoriaCalculo: 'Demonstrativo atualizado do crédito e critérios de cálculo',
        },
      }),
    ],
    embargos_execucao: [
      'Embargos à execução',
      resposta(JUIZO, 'opor EMBARGOS À EXECUÇÃO', 'promovida por', {
        via: 'dependencia',
        campos: { tituloExecutivo: 'Título, execução e exigibilidade questionada' },
      }),
    ],
    manifestacao: ['Manifestação processual', manifestacao(JUIZO, 'apresentar MANIFESTAÇÃO', LITIGA)],
    impugnacao_embargos_execucao: [
      'Impugnação aos embargos à execução',
      resposta(JUIZO, 'apresentar IMPUGNAÇÃO AOS EMBARGOS À EXECUÇÃO', 'opostos por'),
    ],
    impugnacao_laudo: [
      'Impugnação ao laudo pericial',
      resposta(JUIZO, 'apresentar IMPUGNAÇÃO AO LAUDO PERICIAL', LITIGA, {
        campos: { pontosPericiais: 'Pontos técnicos do laudo contestados e quesitos complementares' },
      }),
    ],
    agravo_interno: [
      'Agravo interno',
      recurso('À RELATORIA DO RECURSO', 'interpor AGRAVO INTERNO', LITIGA, { via: 'origem' }),
    ],
    excecao_preexecutividade: [
      'Exceção de pré-executividade',
      resposta(JUIZO, 'apresentar EXCEÇÃO DE PRÉ-EXECUTIVIDADE', 'na execução promovida por', {
        campos: { provaPreconstituida: 'Matéria cognoscível de ofício e prova documental' },
      }),
    ],
    agravo_recurso_especial: [
      'Agravo em recurso especial',
      recurso(PRESIDENCIA, 'interpor AGRAVO EM RECURSO ESPECIAL', LITIGA, { via: 'origem' }),
    ],
    contrarrazoes_recurso_especial: [
      'Contrarrazões ao recurso especial',
      contrarrazoes(PRESIDENCIA, 'apresentar CONTRARRAZÕES AO RECURSO ESPECIAL', 'interposto por', { via: 'origem' }),
    ],
    embargos_terceiro: [
      'Embargos de terceiro',
      resposta(JUIZO, 'opor EMBARGOS DE TERCEIRO', 'em face de', { via: 'dependencia' }),
    ],
    notificacao_extrajudicial_detalhada: ['Notificação extrajudicial detalhada', notificacao],
  },
  Trabalhista: {
    reclamacao_trabalhista: [
      'Reclamação trabalhista',
      inicial(TRABALHO, 'propor RECLAMAÇÃO TRABALHISTA', 'em face de', {
        campos: {
          vinculoTrabalho: 'Dados do contrato, período, função, remuneração e jornada',
          valorCausa: 'Valor atribuído aos pedidos e causa',
        },
      }),
    ],
    contestacao_trabalhista: [
      'Contestação trabalhista',
      resposta(TRABALHO, 'apresentar CONTESTAÇÃO', 'à reclamação trabalhista proposta por'),
    ],
    impugnacao_trabalhista: [
      'Impugnação à contestação trabalhista',
      resposta(TRABALHO, 'apresentar IMPUGNAÇÃO À CONTESTAÇÃO', 'oferecida por'),
    ],
    recurso_ordinario: ['Recurso ordinário trabalhista', recurso(TRABALHO, 'interpor RECURSO ORDINÁRIO', LITIGA)],
    contrarrazoes_ordinario: [
      'Contrarrazões ao recurso ordinário',
      contrarrazoes(TRABALHO, 'apresentar CONTRARRAZÕES AO RECURSO ORDINÁRIO', 'interposto por'),
    ],
    recurso_revista: [
      'Recurso de revista',
      recurso('À PRESIDÊNCIA DO TRIBUNAL REGIONAL DO TRABALHO', 'interpor RECURSO DE REVISTA', LITIGA, {
        via: 'origem',
      }),
    ],
  },
  Previdenciário: {
    requerimento_beneficio: [
      'Requerimento administrativo de concessão de benefício',
      administrativa(INSS, 'requerer a CONCESSÃO DE BENEFÍCIO PREVIDENCIÁRIO', '', {
        via: 'administrativa',
        titulos: { atoAdministrativo: 'DO REQUERIMENTO' },
        campos: { beneficio: 'Espécie de benefício solicitado e requisitos' },
      }),
    ],
    revisao_administrativa: [
      'Razões de revisão administrativa',
      administrativa(INSS, 'requerer a REVISÃO ADMINISTRATIVA DE BENEFÍCIO', '', {
        via: 'administrativa',
        campos: { beneficio: 'Benefício e número do benefício (NB), quando aplicável' },
      }),
    ],
    recurso_previdenciario: [
      'Recurso administrativo previdenciário',
      recurso('AO CONSELHO DE RECURSOS DA PREVIDÊNCIA SOCIAL', 'interpor RECURSO ADMINISTRATIVO', '', {
        via: 'administrativa',
      }),
    ],
    inicial_beneficio: [
      'Petição inicial de concessão de benefício',
      inicial(FEDERAL, 'propor AÇÃO DE CONCESSÃO DE BENEFÍCIO PREVIDENCIÁRIO', 'em face de', {
        campos: { beneficio: 'Benefício e requerimento administrativo prévio, quando pertinente' },
      }),
    ],
    acao_revisao_beneficio: [
      'Ação de revisão de benefício',
      inicial(FEDERAL, 'propor AÇÃO DE REVISÃO DE BENEFÍCIO PREVIDENCIÁRIO', 'em face de', {
        campos: { beneficio: 'Benefício e período/cálculo a revisar' },
      }),
    ],
  },
  Criminal: {
    queixa_crime: ['Queixa-crime', inicial(CRIMINAL, 'oferecer QUEIXA-CRIME', 'contra', { titulos: LIMINAR })],
    resposta_acusacao: ['Resposta à acusação', resposta(CRIMINAL, 'apresentar RESPOSTA À ACUSAÇÃO', ACUSA)],
    habeas_corpus: [
      'Habeas corpus',
      inicial(TRIBUNAL, 'impetrar HABEAS CORPUS em seu favor', 'contra ato de', {
        via: 'origem',
        // Against what a police officer did, it goes to a judge.
        aceitaJuizo: true,
        titulos: LIMINAR,
        campos: {
          constrangimento: 'Ato concreto de constrangimento ilegal e autoridade responsável',
          pedidoLiminar: 'Fundamentação da liminar, se requerida',
        },
      }),
    ],
    apelacao_criminal: ['Apelação criminal', recurso(CRIMINAL, 'interpor APELAÇÃO', ACUSA)],
    alegacoes_finais_criminais: [
      'Alegações finais criminais',
      finais(CRIMINAL, 'apresentar ALEGAÇÕES FINAIS POR MEMORIAIS', ACUSA),
    ],
    liberdade_provisoria: [
      'Pedido de liberdade provisória',
      inicial(CRIMINAL, 'requerer a concessão de LIBERDADE PROVISÓRIA', '', {
        titulos: LIMINAR,
        campos: { custodia: 'Circunstâncias da custódia e fundamentos do pedido' },
      }),
    ],
    recurso_sentido_estrito: [
      'Recurso em sentido estrito',
      recurso(CRIMINAL, 'interpor RECURSO EM SENTIDO ESTRITO', ACUSA),
    ],
  },
  Parecer: {
    parecer_juridico: ['Parecer jurídico', parecer],
  },
  Trânsito: {
    defesa_previa_transito: [
      'Defesa prévia de autuação de trânsito',
      administrativa('À AUTORIDADE DE TRÂNSITO', 'apresentar DEFESA PRÉVIA', '', {
        via: 'administrativa',
        titulos: { atoAdministrativo: 'DA NOTIFICAÇÃO DE AUTUAÇÃO' },
        campos: { autoInfracao: 'Identificação do auto de infração, órgão e enquadramento' },
      }),
    ],
  },
  'Contratos e documentos': {
    procuracao: ['Procuração judicial e extrajudicial', procuracao],
    honorarios: ['Contrato de honorários advocatícios', honorarios],
    recibo: ['Recibo de honorários', recibo],
    substabelecimento_reserva: ['Substabelecimento com reserva de poderes', substabelecimento('com')],
    substabelecimento_sem_reserva: ['Substabelecimento sem reserva de poderes', substabelecimento('sem')],
    hipossuficiencia: ['Declaração de hipossuficiência', hipossuficiencia],
    contrato_servicos: ['Contrato de prestação de serviços', servicos],
    acordo_extrajudicial: ['Acordo extrajudicial', acordoExtrajudicial],
    acordo_judicial: ['Minuta de acordo judicial', acordoJudicial],
    distrato: ['Distrato contratual', distrato],
    declaracao: ['Declaração', declaracao],
    notificacao_extrajudicial: ['Notificação extrajudicial', notificacao],
    requerimento_administrativo: [
      'Requerimento administrativo',
      administrativa('À AUTORIDADE ADMINISTRATIVA COMPETENTE', 'apresentar REQUERIMENTO ADMINISTRATIVO', '', {
        via: 'administrativa',
      }),
    ],
  },
};

/**
 * Adds to the shared description the part that can write the text. forma holds functions, so it
 * can't travel as JSON; listar therefore picks the plain properties one by one instead of
 * returning these objects whole.
 */
export interface Modelo extends ModeloPeca {
  forma: Forma;
}

/**
 * Walks the categories, then the models in each, so the first item has id 'peticao_inicial' and
 * categoria 'Cível e processual civil'. Object.entries keeps the written order only for keys that
 * don't look like integers: an id such as '10' would jump to the front of its category. The
 * compiler rejects a repeated id within one category but not across two, so uniqueness over the
 * whole table has to be kept by hand. Ids are also what callers pass back to biblioteca-pecas.ts,
 * where a renamed one is no longer found.
 */
export const modelos: readonly Modelo[] = Object.entries(grupos).flatMap(([categoria, linhas]) =>
  Object.entries(linhas).map(([id, [nome, forma]]) => ({ id, nome, categoria, forma })),
);
