import { type Cancelado, local } from '../pedidos.js';

/** One version of a document that the office drafts. */
export interface Minuta {
  id: string;
  /** The same in every version of the document, and the id of none. */
  documentoRaizId: string;
  versao: number;
  versaoAnteriorId: string | null;
  processoId: string;
  titulo: string;
  /** A paragraph a line. */
  texto: string;
  criadoEm: string;
  atualizadoEm: string;
  status: 'Pronto para exportar' | 'Rascunho em preenchimento' | 'Aprovado';
  revisadoPorProfissional: boolean;
  /** The model that it was written from; empty for a free text. */
  tipo: string;
  /** What was filled in, by the model's fields. */
  formulario: Readonly<Record<string, unknown>> | null;
  aprovadoEm?: string;
  aprovadoPor?: string;
}

/** A document as lists show it: all texts of some years would be too much to send after each save. */
export type MinutaListada = Pick<Minuta, 'id' | 'titulo' | 'processoId' | 'versao' | 'criadoEm' | 'status'>;

export type VersaoMinuta = Pick<
  Minuta,
  'id' | 'versao' | 'titulo' | 'criadoEm' | 'revisadoPorProfissional' | 'status' | 'aprovadoEm'
>;

/** What a page sends to store a document, or the next version of one. */
interface DadosMinuta
  extends Pick<Minuta, 'titulo' | 'texto'>,
    Partial<Pick<Minuta, 'processoId' | 'tipo' | 'formulario' | 'revisadoPorProfissional'>> {
  novaVersaoDeId?: string | null;
}

/** The most characters that a document's text may have. */
export const MAIOR_TEXTO = 200_000;

/** Begins what stands for a document until its form is complete. Stored texts are known by it: it can't be reworded. */
export const MARCA_DE_RASCUNHO = 'Rascunho em preenchimento';

export const emPreenchimento = (texto: string): boolean => !texto.trim() || texto.includes(MARCA_DE_RASCUNHO);

/** How a document stands. Records of earlier versions don't say, but their text does. */
export function statusDe({ aprovadoEm, texto }: Pick<Minuta, 'aprovadoEm' | 'texto'>): Minuta['status'] {
  if (aprovadoEm) return 'Aprovado';
  return emPreenchimento(texto) ? 'Rascunho em preenchimento' : 'Pronto para exportar';
}

/** The same as lists say it. */
export const SITUACOES: Readonly<Record<Minuta['status'], string>> = {
  Aprovado: 'Aprovada',
  'Rascunho em preenchimento': 'Rascunho',
  'Pronto para exportar': 'Pronta',
};

export const pedidosDeMinutas = {
  listarMinutas: local<() => readonly MinutaListada[]>('pecas:listar'),
  lerMinuta: local<(id: string) => Minuta>('pecas:ler'),
  /** The latest versions of those whose form names this client, the newest first. */
  minutasDoCliente: local<(nome: string) => readonly Minuta[]>('pecas:doCliente'),
  listarVersoesMinuta: local<(id: string) => readonly VersaoMinuta[]>('pecas:versoes'),
  salvarMinuta: local<(dados: DadosMinuta) => Minuta>('pecas:salvar'),
  aprovarMinuta: local<(id: string) => Minuta>('pecas:aprovar'),
  exportarMinuta:
    local<(id: string, formato: 'docx' | 'pdf', incluirMinhaAssinatura?: boolean) => { salvo: true } | Cancelado>(
      'pecas:exportar',
    ),
};
