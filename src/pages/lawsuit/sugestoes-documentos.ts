/*
 * Gives the document names to suggest for an area of law. The area is normalized first and then
 * looked up, so the keys must be spelled exactly as `normalizarArea` returns them: `familia e
 * sucessoes`, not `Família e Sucessões`. The lists themselves are handed out, not copies, hence
 * the readonly type.
 */
import { normalizarArea } from '../../shared/store/areas.js';

/**
 * Also what an area gets when its key is misspelled: the lookup misses without an error. Because
 * of this list the caller has an array in every case and needs no check for `undefined`.
 */
const GERAIS = [
  'Documento de identificação',
  'Comprovante de residência',
  'Procuração',
  'Documentos relacionados ao caso',
];

/** What offices usually ask for, by the normalized name of the legal area. */
const POR_AREA = new Map([
  [
    'trabalhista',
    [
      'Documento de identificação',
      'Carteira de Trabalho (CTPS)',
      'Contrato de trabalho',
      'Holerites',
      'Comprovantes de jornada',
    ],
  ],
  [
    'criminal',
    [
      'Documento de identificação',
      'Procuração',
      'Documentos relacionados aos fatos',
      'Comprovantes relevantes à defesa',
    ],
  ],
  [
    'empresarial',
    ['Contrato social', 'Alterações contratuais', 'Documentos de representação', 'Contrato relacionado ao caso'],
  ],
  ['previdenciario', ['Documento de identificação', 'CNIS', 'CTPS', 'Documentos sobre períodos de contribuição']],
  [
    'tributario',
    ['Documentos fiscais relacionados', 'Notificações fiscais', 'Comprovantes de pagamento', 'Contrato social'],
  ],
  [
    'familia e sucessoes',
    [
      'Documento de identificação',
      'Certidões pertinentes',
      'Comprovante de residência',
      'Documentos patrimoniais relacionados',
    ],
  ],
  [
    'consumidor',
    [
      'Documento de identificação',
      'Contrato ou comprovante de compra',
      'Comprovantes de pagamento',
      'Protocolos de atendimento',
    ],
  ],
  [
    'imobiliario',
    ['Matrícula do imóvel', 'Contrato relacionado', 'Comprovantes de pagamento', 'Documentos de identificação'],
  ],
]);

/** The civil list serves every other area too. */
export const sugestoesDe = (area: unknown): readonly string[] => POR_AREA.get(normalizarArea(area)) ?? GERAIS;
