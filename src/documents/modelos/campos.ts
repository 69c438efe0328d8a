/*
 * Holds the fields common to all forms and the helpers that turn plain id-to-label tables into
 * field tables. The id is the object key throughout: values are stored under it, and the order of
 * the keys becomes the order of the form. Types keep the literal ids, so a misspelt one fails at
 * compile time rather than leaving a gap in a document.
 */
import { type CampoModelo, PESSOA_JURIDICA } from '../../shared/documents/modelos.js';

/** A field as the tables hold it: by its id, which is how texts name it. */
type Campo = Pick<CampoModelo, 'rotulo' | 'tipo' | 'options' | 'padrao' | 'pessoa' | 'ajuda'>;
export type Campos = Readonly<Record<string, Campo>>;

/**
 * Keeps the exact keys of the label table, where a plain Record would accept any string as a field
 * id.
 */
type DosRotulos<R> = { readonly [Id in keyof R]: Campo };

/**
 * comTipo is declared further down; that works because it is looked up only when this function is
 * called, after the module has loaded.
 */
export const linhas = <R extends Readonly<Record<string, string>>>(rotulos: R): DosRotulos<R> =>
  comTipo(rotulos, undefined);
export const paragrafos = <R extends Readonly<Record<string, string>>>(rotulos: R): DosRotulos<R> =>
  comTipo(rotulos, 'textarea');

/**
 * Without a tipo the key is left out, not set to undefined: { rg: 'RG' } becomes { rg: { rotulo:
 * 'RG' } }. The cast is needed because Object.fromEntries forgets the literal keys.
 */
const comTipo = <R extends Readonly<Record<string, string>>>(rotulos: R, tipo: Campo['tipo']): DosRotulos<R> =>
  Object.fromEntries(
    Object.entries(rotulos).map(([id, rotulo]) => [id, tipo ? { rotulo, tipo } : { rotulo }]),
  ) as DosRotulos<R>;

/** At the head of every form: who the client is, and who signs for the office. */
export const camposBase = {
  clienteTipo: {
    rotulo: 'Natureza do constituinte',
    tipo: 'select',
    options: ['Pessoa física', PESSOA_JURIDICA],
    padrao: 'Pessoa física',
  },
  cliente: {
    rotulo: 'Nome completo / razão social',
    ajuda: 'Um constituinte por documento; acrescente os demais no arquivo Word.',
  },
  documento: { rotulo: 'CPF ou CNPJ do constituinte' },
  nacionalidade: { rotulo: 'Nacionalidade', pessoa: 'pf' },
  estadoCivil: {
    rotulo: 'Estado civil',
    tipo: 'select',
    // In both forms: the document then says it as the person would.
    options: [
      '',
      'Solteira',
      'Solteiro',
      'Casada',
      'Casado',
      'Divorciada',
      'Divorciado',
      'Viúva',
      'Viúvo',
      'Separada judicialmente',
      'Separado judicialmente',
      'União estável',
      'Outro',
    ],
    pessoa: 'pf',
  },
  profissao: { rotulo: 'Profissão', pessoa: 'pf' },
  rg: { rotulo: 'RG (opcional)', pessoa: 'pf' },
  orgaoEmissor: { rotulo: 'Órgão emissor do RG', pessoa: 'pf' },
  representante: {
    rotulo: 'Representante legal (quem assina pelo cliente)',
    ajuda: 'De empresa, menor, curatelado ou espólio.',
  },
  representanteCargo: { rotulo: 'Cargo ou parentesco' },
  representanteCpf: { rotulo: 'CPF do representante' },
  representanteRg: { rotulo: 'RG do representante' },
  representantePoderes: { rotulo: 'Base dos poderes (contrato social, procuração ou termo)' },
  endereco: { rotulo: 'Rua / logradouro da residência ou sede' },
  numeroEndereco: { rotulo: 'Número do imóvel' },
  complementoEndereco: { rotulo: 'Complemento' },
  bairro: { rotulo: 'Bairro' },
  cidade: { rotulo: 'Cidade' },
  uf: { rotulo: 'UF' },
  cep: { rotulo: 'CEP' },
  advogado: { rotulo: 'Nome profissional / escritório' },
  oab: { rotulo: 'OAB/UF e número do advogado responsável' },
  local: { rotulo: 'Cidade e UF da emissão' },
} as const satisfies Campos;

export type CampoBase = keyof typeof camposBase;

/**
 * The Set is built over CampoBase, so renaming a base field breaks compilation here, yet it is
 * exposed over string so that has() accepts the id of any model's field. Only ids listed here make
 * validar report a blank field.
 */
export const OBRIGATORIOS: ReadonlySet<string> = new Set<CampoBase>(['cliente', 'documento']);
