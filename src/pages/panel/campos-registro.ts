/*
 * Lays down which fields the record dialog shows for each kind of record, and builds their
 * controls. `criarCampo` takes one entry of `CAMPOS` and a starting value, makes a select or an
 * input of it and puts it under its label. Starting values come from `valorGuardado` for a stored
 * record and from `valorDeNovo` for a new one. Lists of people, departments and lawsuits are read
 * from `estado` when a control is built, so they show the records of that moment.
 */
import type { Cadastros } from '../../shared/cadastros.js';
import type { Cliente } from '../../shared/clientes.js';
import type { Processo } from '../../shared/processos.js';
import { comoTexto } from '../../shared/texto.js';
import { el, selectOptions } from '../base/elementos.js';
import { money, norm, rotulo } from '../base/formatos.js';
import { mascaraMoeda } from '../base/mascara-moeda.js';
import { AREAS } from './areas-juridicas.js';
import { estado } from './estado.js';
import { criarAreaInput } from './sugestoes-area.js';

/** What the record dialog creates and edits. */
export interface Registros extends Omit<Cadastros, 'agenda'> {
  clientes: Cliente;
}
export type Controle = HTMLInputElement | HTMLSelectElement | HTMLTextAreaElement;
/**
 * The value to be stored comes first, the text on the screen second.
 */
type Opcoes = readonly (readonly [valor: string | number, rotulo: string])[];

/**
 * One field of a form. A key may stand twice in a list if `so` keeps the two apart, as with
 * `vencimento` in `financeiro`: "Primeiro vencimento" for a new entry, "Vencimento" for a stored
 * one.
 */
interface Campo {
  chave: string;
  rotulo: string;
  /** One line of text where nothing else is said. */
  tipo?: 'email' | 'tel' | 'date' | 'time' | 'paragrafo' | 'moeda' | 'area';
  /**
   * A function and not a list, because `CAMPOS` is built once, while the records behind the
   * options change.
   */
  opcoes?: () => Opcoes;
  obrigatorio?: true;
  /** Takes the whole width, as every paragraph does. */
  largo?: true;
  /** Only where a record is created, or only where one is edited. */
  so?: 'novo' | 'edicao';
}

/**
 * Returns a function, as `opcoes` wants one. The word is both value and label, so changing a label
 * here changes what gets stored.
 */
const palavras =
  (...todas: string[]) =>
  (): Opcoes =>
    todas.map((palavra) => [palavra, palavra]);

const opcaoDeProcesso = (processo: Processo) => [processo.id, `${rotulo(processo)} · ${processo.cliente}`] as const;
/**
 * The empty value stands for no lawsuit, and being first it is what a select falls back on.
 */
const processos = (): Opcoes => [['', 'Administrativo / sem processo'], ...estado.dados.processos.map(opcaoDeProcesso)];
const pessoas = (): Opcoes => [
  ['', 'Nenhum / não definido'],
  ...estado.dados.colaboradores.map(({ id, nome }) => [id, nome] as const),
];
const departamentos = (): Opcoes => [
  ['', 'Selecione'],
  ...estado.dados.departamentos.map(({ id, nome }) => [id, nome] as const),
];
/**
 * The index runs from 0 to 22, which gives 2 to 24 instalments after the single payment.
 */
const parcelas = (): Opcoes => [
  [1, 'À vista (1x)'],
  ...Array.from({ length: 23 }, (_, indice) => [indice + 2, `Parcelado em ${indice + 2}x`] as const),
];

/**
 * The type asks for a list under each key of `Registros`: a new kind of record doesn't compile
 * until its fields are here.
 */
export const CAMPOS: { readonly [C in keyof Registros]: readonly Campo[] } = {
  clientes: [
    { chave: 'nome', rotulo: 'Nome completo / Razão social', obrigatorio: true, largo: true },
    { chave: 'documento', rotulo: 'CPF / CNPJ' },
    { chave: 'email', rotulo: 'E-mail', tipo: 'email' },
    { chave: 'telefone', rotulo: 'Telefone', tipo: 'tel' },
    { chave: 'nacionalidade', rotulo: 'Nacionalidade' },
    { chave: 'estadoCivil', rotulo: 'Estado civil' },
    { chave: 'profissao', rotulo: 'Profissão' },
    { chave: 'rg', rotulo: 'RG / Documento de identidade' },
    { chave: 'orgaoEmissor', rotulo: 'Órgão emissor' },
    { chave: 'representante', rotulo: 'Representante legal (PJ)' },
    { chave: 'representanteCargo', rotulo: 'Cargo do representante' },
    { chave: 'representanteCpf', rotulo: 'CPF do representante' },
    { chave: 'representanteRg', rotulo: 'RG do representante' },
    { chave: 'representantePoderes', rotulo: 'Poderes do representante', tipo: 'paragrafo' },
    { chave: 'cep', rotulo: 'CEP' },
    { chave: 'endereco', rotulo: 'Endereço' },
    { chave: 'numero', rotulo: 'Número' },
    { chave: 'complemento', rotulo: 'Complemento' },
    { chave: 'bairro', rotulo: 'Bairro' },
    { chave: 'cidade', rotulo: 'Cidade' },
    { chave: 'uf', rotulo: 'UF' },
    { chave: 'observacoes', rotulo: 'Observações', tipo: 'paragrafo' },
  ],
  prazos: [
    { chave: 'titulo', rotulo: 'Título', obrigatorio: true, largo: true },
    { chave: 'processoId', rotulo: 'Processo vinculado', opcoes: processos },
    { chave: 'responsavelId', rotulo: 'Colaborador responsável', opcoes: pessoas },
    { chave: 'data', rotulo: 'Data do prazo', tipo: 'date', obrigatorio: true },
    { chave: 'hora', rotulo: 'Hora', tipo: 'time' },
    { chave: 'status', rotulo: 'Situação', opcoes: palavras('Aberto', 'Em andamento', 'Concluído', 'Cancelado') },
    { chave: 'prioridade', rotulo: 'Prioridade', opcoes: palavras('Normal', 'Alta', 'Urgente') },
    { chave: 'descricao', rotulo: 'Observações', tipo: 'paragrafo' },
  ],
  colaboradores: [
    { chave: 'nome', rotulo: 'Nome completo', obrigatorio: true, largo: true },
    { chave: 'email', rotulo: 'E-mail profissional', tipo: 'email' },
    { chave: 'funcao', rotulo: 'Cargo / função' },
    { chave: 'departamentoId', rotulo: 'Departamento', opcoes: departamentos },
    { chave: 'telefone', rotulo: 'Telefone', tipo: 'tel' },
    { chave: 'status', rotulo: 'Situação', opcoes: palavras('Ativo', 'Inativo') },
    { chave: 'observacoes', rotulo: 'Observações', tipo: 'paragrafo' },
  ],
  departamentos: [
    { chave: 'nome', rotulo: 'Área jurídica / Nome do departamento', tipo: 'area', obrigatorio: true, largo: true },
    { chave: 'gestorId', rotulo: 'Gestor / responsável', opcoes: pessoas, largo: true },
    { chave: 'descricao', rotulo: 'Descrição', tipo: 'paragrafo' },
  ],
  financeiro: [
    { chave: 'descricao', rotulo: 'Descrição do lançamento', obrigatorio: true, largo: true },
    { chave: 'tipo', rotulo: 'Tipo', opcoes: palavras('Receita', 'Despesa'), obrigatorio: true },
    { chave: 'valor', rotulo: 'Valor total (R$)', tipo: 'moeda', obrigatorio: true },
    { chave: 'parcelas', rotulo: 'Forma de pagamento / recebimento', opcoes: parcelas, so: 'novo' },
    { chave: 'vencimento', rotulo: 'Primeiro vencimento', tipo: 'date', obrigatorio: true, so: 'novo' },
    { chave: 'vencimento', rotulo: 'Vencimento', tipo: 'date', obrigatorio: true, so: 'edicao' },
    { chave: 'situacao', rotulo: 'Situação', opcoes: palavras('Pendente', 'Recebido', 'Pago', 'Cancelado') },
    { chave: 'processoId', rotulo: 'Processo vinculado', opcoes: processos },
    { chave: 'observacoes', rotulo: 'Observações', tipo: 'paragrafo' },
  ],
};

/** The control of a field, and the labelled element that holds it. */
export function criarCampo(campo: Campo, valor: unknown): { controle: Controle; caixa: HTMLElement } {
  const { chave, tipo, opcoes, obrigatorio, largo } = campo;
  // Options win over `tipo`: a field that has them becomes a select in any case.
  const controle = opcoes ? selectOptions(el('select'), opcoes(), valor) : criarEntrada(tipo, valor);
  controle.required = Boolean(obrigatorio);
  const caixa = rotular(campo.rotulo, chave, controle, largo || tipo === 'paragrafo');
  // The cast holds because an `area` field has no options and `criarEntrada` makes a textarea for
  // paragraphs only.
  if (tipo === 'area') caixa.append(criarAreaInput(controle as HTMLInputElement, AREAS));
  return { controle, caixa };
}

/** A control under its label. */
export function rotular(rotulo: string, chave: string, controle: Controle, largo = false): HTMLElement {
  // The id depends on the key alone. Two controls with the same key on one page would share it,
  // and a click on the second label would reach the first control; fields parted by `so` mustn't
  // be built together.
  controle.id = `c-${chave}`;
  controle.name = chave;
  const nome = el('label', rotulo);
  nome.htmlFor = controle.id;
  const caixa = el('div', undefined, largo ? 'campo largo' : 'campo');
  caixa.append(nome, controle);
  return caixa;
}

function criarEntrada(tipo: Campo['tipo'], valor: unknown): HTMLInputElement | HTMLTextAreaElement {
  if (tipo === 'paragrafo') {
    const paragrafo = el('textarea');
    paragrafo.rows = 3;
    paragrafo.value = comoTexto(valor);
    return paragrafo;
  }
  const entrada = el('input');
  if (tipo === 'moeda') {
    mascaraMoeda(entrada);
    // Zero and a missing amount leave the field empty. Any other amount is written as money, not
    // as the bare number.
    entrada.value = valor ? money(valor) : '';
    return entrada;
  }
  // `moeda` has returned above and `area` is no type that HTML knows, so email, tel, date and time
  // are left. Without a `tipo` the input stays plain text.
  if (tipo && tipo !== 'area') entrada.type = tipo;
  // Without a limit the browser takes years of six digits.
  if (tipo === 'date') entrada.max = '9999-12-31';
  // Set after the type, since a date or time input checks what it is given: a text it can't read
  // as such leaves it empty.
  entrada.value = comoTexto(valor);
  return entrada;
}

/** Older records name people and departments only in text: where the link is missing, the name makes it. */
const PELO_NOME: Readonly<Record<string, readonly [lista: 'colaboradores' | 'departamentos', nome: string]>> = {
  responsavelId: ['colaboradores', 'responsavel'],
  gestorId: ['colaboradores', 'responsavel'],
  departamentoId: ['departamentos', 'departamento'],
};

/** What a field of a stored record shows first; nothing means its first option or no text. */
export function valorGuardado(chave: string, registro: Readonly<Record<string, unknown>>): unknown {
  // A key without an entry in `PELO_NOME` leaves both undefined, and the stored value is returned
  // as it is.
  const [lista, campo] = PELO_NOME[chave] ?? [];
  // A stored link goes first; the name is only looked at where the link is empty. With an empty
  // `responsavelId` and "Ana" in `responsavel`, the id of the first collaborator whose normalised
  // name equals that of "Ana" is taken.
  const nome = lista && campo && !registro[chave] && norm(registro[campo]);
  const vinculado = nome ? estado.dados[lista].find((item) => norm(item.nome) === nome)?.id : undefined;
  // Without a match the stored value comes back, an empty text included; null turns into
  // undefined.
  return vinculado ?? registro[chave] ?? undefined;
}

/** A new record belongs to the lawsuit that the page is about. */
export function valorDeNovo(categoria: keyof Registros, chave: string): unknown {
  const { financeiroEscopo, escopo } = estado;
  // No other field of a new record is filled in beforehand.
  if (chave !== 'processoId') return undefined;
  // A financial entry takes the lawsuit chosen in `financeiroEscopo`. Where that is empty or
  // 'administrativo', and for the other kinds of record, `escopo` decides.
  return (categoria === 'financeiro' && financeiroEscopo !== 'administrativo' && financeiroEscopo) || escopo;
}
