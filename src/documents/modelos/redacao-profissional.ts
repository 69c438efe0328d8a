import { type Campos, paragrafos } from './campos.js';
import type { Documento, Forma } from './forma.js';
import { juntar, paragrafo, secao } from './texto.js';

const camposJudiciais = {
  juizo: { rotulo: 'Juízo ou órgão competente (confirme a competência)' },
  numero: { rotulo: 'Número do processo judicial, se já houver' },
  parteContraria: { rotulo: 'Parte contrária / autoridade coatora, quando aplicável' },
  ...paragrafos({
    fatos: 'Exposição cronológica e verificável dos fatos',
    provas: 'Documentos e provas que sustentam a narrativa',
    fundamentos: 'Fundamentos legais e jurisprudência conferida pelo advogado',
    pedidos: 'Pedidos específicos e providências requeridas',
    procedimento: 'Cabimento, tempestividade, preparo e requisitos específicos (se aplicáveis)',
  }),
} satisfies Campos;

/** What only some petitions tell, in the order in which they tell it. */
export const SECOES_PROPRIAS = {
  vinculoTrabalho: 'DO VÍNCULO DE TRABALHO',
  beneficio: 'DO BENEFÍCIO PREVIDENCIÁRIO',
  atoCoator: 'DO ATO COATOR',
  constrangimento: 'DO CONSTRANGIMENTO ALEGADO',
  tituloExecutivo: 'DO TÍTULO EXEQUENDO',
  memoriaCalculo: 'DO DEMONSTRATIVO DE VALORES',
  autoInfracao: 'DA AUTUAÇÃO',
  pontosPericiais: 'DA CRÍTICA TÉCNICA',
  vicioDecisao: 'DOS VÍCIOS ALEGADOS',
  custodia: 'DAS CIRCUNSTÂNCIAS DA CUSTÓDIA',
  provaPreconstituida: 'DA PROVA PRÉ-CONSTITUÍDA',
  valorCausa: 'DO VALOR ATRIBUÍDO À CAUSA',
  audienciaConciliacao: 'DA CONCILIAÇÃO',
  tutelaUrgencia: 'DA TUTELA DE URGÊNCIA',
  pedidoLiminar: 'DA MEDIDA LIMINAR',
} as const;
type CamposProprios = Readonly<Partial<Record<keyof typeof SECOES_PROPRIAS, string>>>;

/** What petitions of one kind have in common. */
interface Rito<Campo extends string = string> {
  verbo: string;
  /** Its numbered sections. The numerals are part of the headings: a blank section leaves a gap. */
  secoes?: readonly (readonly [titulo: string, campo: Campo | keyof typeof camposJudiciais])[];
  /** Where these two aren't told in a numbered section, whether they have one of their own. */
  direito?: true;
  requisitos?: true;
}

/** Makes the models of a kind: each adds its own fields, by their labels, to those of the kind. */
const rito =
  <R extends Readonly<Record<string, string>>>(
    rotulos: R,
    tipo: Rito<Exclude<keyof R & string, keyof CamposProprios>>,
  ) =>
  (proprios: CamposProprios = {}): Forma => ({
    campos: camposJudiciais,
    especificos: paragrafos({ ...rotulos, ...proprios }),
    redigir: (documento) => documentoJudicial(tipo, documento),
  });

const recursal = (razoes: string, titulo: string) =>
  rito(
    {
      decisaoRecorrida: 'Identifique a decisão recorrida e seus pontos concretos',
      razoesReforma: razoes,
      dataIntimacao: 'Data e forma de ciência da decisão (verifique a tempestividade)',
    },
    {
      verbo: 'interpor o(a) presente',
      secoes: [
        ['I — DA DECISÃO OBJETO DA INSURGÊNCIA', 'decisaoRecorrida'],
        ['II — DA CIÊNCIA DA DECISÃO', 'dataIntimacao'],
        ['III — DO CABIMENTO, DA TEMPESTIVIDADE E DOS REQUISITOS', 'procedimento'],
        [titulo, 'razoesReforma'],
      ],
      direito: true,
    },
  );

export const recurso = recursal(
  'Demonstre o pedido de reforma, invalidação ou integração da decisão',
  'IV — DAS RAZÕES DE REFORMA OU INTEGRAÇÃO',
);

export const contrarrazoes = recursal(
  'Fundamente a manutenção da decisão e a rejeição do recurso',
  'IV — DAS RAZÕES PELA MANUTENÇÃO DA DECISÃO',
);

export const resposta = rito(
  {
    controversias: 'Indique quais fatos e pedidos são especificamente controvertidos',
    preliminares: 'Preliminares e questões processuais efetivamente aplicáveis',
  },
  {
    verbo: 'apresentar sua',
    secoes: [
      ['I — DA DELIMITAÇÃO DA CONTROVÉRSIA', 'controversias'],
      ['II — DAS QUESTÕES PRELIMINARES', 'preliminares'],
      ['III — DAS RAZÕES JURÍDICAS', 'fundamentos'],
    ],
    requisitos: true,
  },
);

export const inicial = rito(
  { tutelaUrgencia: 'Pedido de tutela/liminar de urgência, se houver (opcional)' },
  { verbo: 'propor a presente', direito: true },
);

export const administrativa = rito(
  {
    atoAdministrativo: 'Identifique o ato, requerimento ou decisão administrativa',
    protocoloAdministrativo: 'Número do protocolo e data, se existentes',
  },
  {
    verbo: 'apresentar o(a) presente',
    secoes: [
      ['I — DO ATO OU REQUERIMENTO', 'atoAdministrativo'],
      ['II — DO HISTÓRICO ADMINISTRATIVO', 'protocoloAdministrativo'],
      ['III — DOS REQUISITOS E DA VIA UTILIZADA', 'procedimento'],
    ],
    direito: true,
  },
);

export const finais = rito(
  // Stored documents carry the accent.
  { analiseProbatória: 'Analise detalhadamente a prova produzida e controvérsias remanescentes' },
  {
    verbo: 'apresentar suas',
    secoes: [
      ['I — DA PROVA PRODUZIDA', 'analiseProbatória'],
      ['II — DO ENQUADRAMENTO JURÍDICO', 'fundamentos'],
    ],
    requisitos: true,
  },
);

export const manifestacao = rito({}, { verbo: 'apresentar o(a) presente', direito: true, requisitos: true });

const JUIZ_DE_DIREITO = 'EXCELENTÍSSIMO(A) SENHOR(A) DOUTOR(A) JUIZ(A) DE DIREITO';

/** Whom a petition speaks to, by the model's category; a judge of the common courts where nothing else is said. */
const VOCATIVOS: Readonly<Record<string, string>> = {
  Trabalhista: 'EXCELENTÍSSIMO(A) SENHOR(A) JUIZ(A) DO TRABALHO',
  Previdenciário: 'EXCELENTÍSSIMO(A) SENHOR(A) DOUTOR(A) JUIZ(A) FEDERAL',
  Trânsito: 'À AUTORIDADE DE TRÂNSITO COMPETENTE',
};

function documentoJudicial({ verbo, secoes = [], direito, requisitos }: Rito, documento: Documento): string {
  const { categoria, ler, assinatura } = documento;
  const vocativo = VOCATIVOS[categoria] ?? JUIZ_DE_DIREITO;
  const juizo = ler('juizo');
  const numero = ler('numero');
  const escrever = (titulo: string, campo: string) => secao(titulo, paragrafo(ler(campo)));
  return [
    juizo ? `${vocativo}\n${juizo}\n\n` : `${vocativo} DA VARA COMPETENTE\n\n`,
    numero && `Processo nº ${numero}\n\n`,
    `${abertura(verbo, documento)}\n\n`,
    ...secoes.map(([titulo, campo]) => escrever(titulo, campo)),
    escrever('DOS FATOS', 'fatos'),
    ...Object.entries(SECOES_PROPRIAS).map(([campo, titulo]) => escrever(titulo, campo)),
    escrever('DAS PROVAS', 'provas'),
    direito && escrever('DO DIREITO', 'fundamentos'),
    requisitos && escrever('DOS REQUISITOS PROCESSUAIS', 'procedimento'),
    secao('DOS PEDIDOS', ler('pedidos') && `Ante o exposto, requer:\n${paragrafo(ler('pedidos'))}`),
    `Nestes termos,\nPede deferimento.\n\n${assinatura}`,
  ]
    .filter(Boolean)
    .join('');
}

function abertura(verbo: string, { nome, ler, qualificacao }: Documento): string {
  const advogado = ler('advogado');
  const oab = ler('oab');
  const contraria = ler('parteContraria');
  return [
    juntar(', por seu(sua) advogado(a) ', qualificacao, advogado && juntar(' ', advogado, oab && `(${oab})`)),
    `, vem, respeitosamente, à presença de Vossa Excelência, ${verbo} ${nome.toUpperCase()}`,
    contraria && ` em face de ${contraria}`,
    ', pelos fatos e fundamentos a seguir expostos.',
  ].join('');
}
