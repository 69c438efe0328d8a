import { type CampoBase, type Campos, paragrafos } from './campos.js';
import { enderecar, type Via } from './enderecamento.js';
import type { Documento, Forma } from './forma.js';
import { ligar } from './regencia.js';
import { emReais, secoes as escreverSecoes, juntar, noMeio, paragrafo } from './texto.js';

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
  constrangimento: 'DO CONSTRANGIMENTO ILEGAL',
  tituloExecutivo: 'DO TÍTULO EXECUTIVO',
  memoriaCalculo: 'DO DEMONSTRATIVO DO CRÉDITO',
  autoInfracao: 'DA AUTUAÇÃO',
  pontosPericiais: 'DA CRÍTICA TÉCNICA',
  vicioDecisao: 'DOS VÍCIOS DA DECISÃO',
  custodia: 'DAS CIRCUNSTÂNCIAS DA CUSTÓDIA',
  provaPreconstituida: 'DA PROVA PRÉ-CONSTITUÍDA',
  valorCausa: 'DO VALOR ATRIBUÍDO À CAUSA',
  audienciaConciliacao: 'DA AUDIÊNCIA DE CONCILIAÇÃO OU DE MEDIAÇÃO',
  tutelaUrgencia: 'DA TUTELA DE URGÊNCIA',
  pedidoLiminar: 'DA MEDIDA LIMINAR',
} as const;
type CamposProprios = Readonly<Partial<Record<keyof typeof SECOES_PROPRIAS, string>>>;

type Secoes = readonly (readonly [titulo: string, campo: string])[];

/** What petitions of one kind have in common. */
interface Rito<Campo extends string = string> {
  /** Its sections before the facts. */
  inicio: readonly (readonly [titulo: string, campo: Campo | keyof typeof camposJudiciais])[];
  /** Those behind the evidence. */
  fim?: readonly (readonly [titulo: string, campo: keyof typeof camposJudiciais])[];
  /** Whether its sections are numbered, as they are printed. */
  numerado?: true;
  /** What its head can't do without, in words. */
  cabecalho?: Readonly<Partial<Record<CampoBase | 'juizo' | 'numero', string>>>;
  /** What makes it a petition of its kind, besides the sections of this one alone. */
  essenciais: readonly (Campo | keyof typeof camposJudiciais)[];
}

/** What only one petition says: its row in the catalogue. */
interface Propria {
  via?: Via;
  /** A court that somebody typed receives it, and only the lawsuit's own court doesn't. */
  aceitaJuizo?: true;
  /** Headings that differ from those of its kind, by the field under them. */
  titulos?: Readonly<Record<string, string>>;
  campos?: CamposProprios;
}

interface Abertura extends Propria {
  /** Whom it speaks to where the form names no court. */
  destinatario: string;
  /** What it does, as the verb and its object in capitals. */
  frase: string;
  /** How the other party is joined to that; without one it isn't named there. */
  ligacao: string;
}

const DO_PROCESSO = { numero: 'o número do processo' };
const DIREITO = ['DO DIREITO', 'fundamentos'] as const;
const REQUISITOS = ['DOS REQUISITOS PROCESSUAIS', 'procedimento'] as const;

/** Makes the petitions of a kind: each has its own opening, and adds its fields, by their labels, to those of the kind. */
const rito =
  <R extends Readonly<Record<string, string>>>(
    rotulos: R,
    tipo: Rito<Exclude<keyof R & string, keyof CamposProprios>>,
  ) =>
  (destinatario: string, frase: string, ligacao = '', propria: Propria = {}): Forma => {
    const abertura = { destinatario, frase, ligacao, ...propria };
    const { campos = {} } = propria;
    const secoes = secoesDe(tipo, abertura);
    const obrigatorias = new Set<string>([...tipo.essenciais, ...Object.keys(campos)]);
    // Nobody has to ask for an injunction.
    obrigatorias.delete('pedidoLiminar');
    return {
      campos: camposJudiciais,
      especificos: paragrafos({ ...rotulos, ...campos }),
      essenciais: {
        ...tipo.cabecalho,
        ...(ligacao && { parteContraria: 'a parte contrária' }),
        ...Object.fromEntries(
          secoes.filter(([, campo]) => obrigatorias.has(campo)).map(([titulo, campo]) => [campo, emPalavras(titulo)]),
        ),
        advogado: 'o advogado',
        oab: 'o número da OAB',
      },
      redigir: (documento) => documentoJudicial(abertura, secoes, tipo.numerado, documento),
    };
  };

/** "DO VALOR ATRIBUÍDO À CAUSA" as a sentence speaks of it: "o valor atribuído à causa". */
const emPalavras = (titulo: string): string => titulo.slice(1).toLocaleLowerCase('pt-BR');

function secoesDe({ inicio, fim = [DIREITO] }: Rito, { titulos = {} }: Propria): Secoes {
  const proprias = Object.entries(SECOES_PROPRIAS).map(([campo, titulo]) => [titulo, campo] as const);
  const todas: Secoes = [
    ...inicio,
    ['DOS FATOS', 'fatos'],
    ...proprias,
    ['DAS PROVAS', 'provas'],
    ...fim,
    ['DOS PEDIDOS', 'pedidos'],
  ];
  return todas.map(([titulo, campo]) => [titulos[campo] ?? titulo, campo]);
}

const recursal = (razoes: string, titulo: string) =>
  rito(
    {
      decisaoRecorrida: 'Identifique a decisão recorrida e seus pontos concretos',
      razoesReforma: razoes,
      dataIntimacao: 'Data e forma de ciência da decisão (verifique a tempestividade)',
    },
    {
      inicio: [
        ['DA DECISÃO OBJETO DA INSURGÊNCIA', 'decisaoRecorrida'],
        ['DA INTIMAÇÃO DA DECISÃO', 'dataIntimacao'],
        ['DO CABIMENTO, DA TEMPESTIVIDADE E DOS REQUISITOS', 'procedimento'],
        [titulo, 'razoesReforma'],
      ],
      numerado: true,
      cabecalho: DO_PROCESSO,
      essenciais: ['decisaoRecorrida', 'dataIntimacao', 'razoesReforma', 'pedidos'],
    },
  );

export const recurso = recursal(
  'Demonstre o pedido de reforma, invalidação ou integração da decisão',
  'DAS RAZÕES DO PEDIDO DE REFORMA',
);

export const contrarrazoes = recursal(
  'Fundamente a manutenção da decisão e a rejeição do recurso',
  'DAS RAZÕES PARA A MANUTENÇÃO DA DECISÃO',
);

export const resposta = rito(
  {
    controversias: 'Indique quais fatos e pedidos são especificamente controvertidos',
    preliminares: 'Preliminares e questões processuais efetivamente aplicáveis',
  },
  {
    inicio: [
      ['DAS QUESTÕES PRELIMINARES', 'preliminares'],
      ['DA DELIMITAÇÃO DA CONTROVÉRSIA', 'controversias'],
      ['DAS RAZÕES JURÍDICAS', 'fundamentos'],
    ],
    fim: [REQUISITOS],
    numerado: true,
    cabecalho: DO_PROCESSO,
    essenciais: ['fundamentos', 'pedidos'],
  },
);

export const inicial = rito(
  { tutelaUrgencia: 'Pedido de tutela/liminar de urgência, se houver (opcional)' },
  {
    inicio: [['DO CABIMENTO E DOS REQUISITOS', 'procedimento']],
    cabecalho: { juizo: 'o juízo', endereco: 'o endereço do cliente' },
    essenciais: ['fatos', 'provas', 'fundamentos', 'pedidos'],
  },
);

export const administrativa = rito(
  {
    atoAdministrativo: 'Identifique o ato, requerimento ou decisão administrativa',
    protocoloAdministrativo: 'Número do protocolo e data, se existentes',
  },
  {
    inicio: [
      ['DO ATO ADMINISTRATIVO', 'atoAdministrativo'],
      ['DO HISTÓRICO ADMINISTRATIVO', 'protocoloAdministrativo'],
      ['DOS REQUISITOS E DA VIA UTILIZADA', 'procedimento'],
    ],
    numerado: true,
    essenciais: ['fatos', 'fundamentos', 'pedidos'],
  },
);

export const finais = rito(
  // Stored documents carry the accent.
  { analiseProbatória: 'Analise detalhadamente a prova produzida e controvérsias remanescentes' },
  {
    inicio: [
      ['DA PROVA PRODUZIDA', 'analiseProbatória'],
      ['DO ENQUADRAMENTO JURÍDICO', 'fundamentos'],
    ],
    fim: [REQUISITOS],
    numerado: true,
    cabecalho: DO_PROCESSO,
    essenciais: ['analiseProbatória', 'fundamentos', 'pedidos'],
  },
);

export const manifestacao = rito(
  {},
  { inicio: [], fim: [DIREITO, REQUISITOS], cabecalho: DO_PROCESSO, essenciais: ['pedidos'] },
);

const QUANTIA = /R\$\s*\d[\d.,]*|(?<![\d.,])\d[\d.]*,\d\d(?![\d%]|\s%)/g;

/** Whether more than one amount stands there, besides what brackets explain: nobody knows which one is the lawsuit's. */
function variasQuantias(texto: string): boolean {
  const partes = texto.replace(/\([^()]*\)/g, '').split(/[\n;]/);
  const quantias = partes.map((parte) => parte.match(QUANTIA)?.length ?? Number(emReais(parte.trim()) !== undefined));
  return quantias.reduce((soma, quantas) => soma + quantas, 0) > 1;
}

/** What each field says as a paragraph, where it says it in words of its own. */
const PARAGRAFOS: Readonly<Record<string, (valor: string) => string>> = {
  pedidos: (valor) => `Ante o exposto, requer:\n${paragrafo(valor)}`,
  valorCausa(valor) {
    const escrito = variasQuantias(valor) ? undefined : emReais(valor);
    return paragrafo(escrito ? `Dá-se à causa o valor de ${escrito}` : valor);
  },
};

function documentoJudicial(abertura: Abertura, secoes: Secoes, numerado: boolean | undefined, documento: Documento) {
  const { ler, processo, fecho, doAdvogado } = documento;
  const juizo = ler('juizo');
  const digitado = abertura.aceitaJuizo && juizo !== processo?.juizo;
  const cabecalho = enderecar({
    destinatario: abertura.destinatario,
    via: digitado ? undefined : abertura.via,
    juizo,
    numero: ler('numero'),
  });

  // Two fields of one matter stand under one heading.
  const escritas = new Map<string, string>();
  for (const [titulo, campo] of secoes) {
    const valor = ler(campo);
    if (valor) escritas.set(titulo, juntar('\n', escritas.get(titulo) ?? '', (PARAGRAFOS[campo] ?? paragrafo)(valor)));
  }
  return juntar(
    '\n\n',
    cabecalho,
    primeiraFrase(abertura, documento),
    escreverSecoes(escritas, numerado),
    'Nestes termos,\npede deferimento.',
    fecho(doAdvogado),
  );
}

function primeiraFrase({ frase, ligacao }: Abertura, { ler, qualificacao, oab }: Documento): string {
  const advogado = noMeio(ler('advogado'));
  const contraria = noMeio(ler('parteContraria'));
  return [
    juntar(', por intermédio de ', qualificacao, advogado && juntar(' ', advogado, oab && `(${oab})`)),
    `, vem, respeitosamente, ${frase}`,
    ligacao && contraria && ` ${ligar(ligacao, contraria)}`,
    ', pelas razões a seguir expostas.',
  ].join('');
}
