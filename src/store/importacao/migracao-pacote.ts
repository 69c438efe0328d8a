/*
 * Examines the manifest and files of a migration package and hands out its lists only when no
 * check has failed. `examinar` first checks the outer format, since the later steps need arrays of
 * bounded length, then drops the entries of discarded lawsuits, checks the remaining ones, and at
 * last compares the attachments with the ZIP. The checks of documents fill a shared set of
 * references, which the attachment comparison reads, so it has to run after them. Faults are
 * collected as texts for the user and not thrown.
 */
import { createHash } from 'node:crypto';
import { formatoAceito, TAMANHO_MAXIMO_ANEXO } from '../../disk/arquivos-guardados.js';
import type { EntradasZip } from '../../formats/zip.js';
import { dataReal } from '../../shared/datas.js';
import type { ContagemPacote, LinhaImportada, ListaPacote } from '../../shared/store/migracao.js';
import { comoRegistro, somenteDigitos } from '../../shared/texto.js';
import { conteudoCompativel } from './conteudo-compativel.js';
import type { PacoteMigracao } from './leitores-importacao.js';

/** The most entries of one list. */
const MAX = 1000;
const COLECOES = ['tarefas', 'financeiros', 'documentos', 'historicos'] as const;
/**
 * `anexos` is kept apart from the other four because it stands at the top level of the manifest,
 * beside `registros` and not in it. The order here is also the order of the messages.
 */
const LISTAS = [...COLECOES, 'anexos'] as const;
const PASTA_NO_ZIP = 'anexos/';

/** An entry names its lawsuit by CNJ number, never by the client's name. */
export type Entrada<Exigidos extends string, Opcionais extends string = never> = Record<'processo' | Exigidos, string> &
  Partial<Record<Opcionais, unknown>>;

/** The lists of a manifest that passed the examination. */
export interface DadosPacote {
  tarefas: readonly Entrada<'titulo' | 'data', 'descricao' | 'responsavel'>[];
  /**
   * A due date and a situation may be null or empty as well as absent; when given, both are
   * checked. The names typed as unknown, such as `observacoes`, pass unchecked, so whoever reads
   * them must expect a value of another type.
   */
  financeiros: readonly (Entrada<'descricao' | 'tipo' | 'valor', 'observacoes'> &
    Partial<Record<'vencimento' | 'situacao', string | null>>)[];
  documentos: readonly Entrada<'ref' | 'nome', 'observacao'>[];
  historicos: readonly Entrada<'descricao' | 'data'>[];
  anexos: readonly Entrada<'ref' | 'arquivo' | 'sha256'>[];
}

/**
 * When the outer format is wrong, `contagem` is empty, because nothing was counted.
 */
export interface ExamePacote {
  contagem: ContagemPacote;
  erros: readonly string[];
  /** Null without a package, and when anything in it is wrong. */
  dados: DadosPacote | null;
}

type Listas = Record<ListaPacote, readonly unknown[]>;
type Membros = Record<string, unknown>;
/** The text of a check that failed. */
type Conferencia = string | false;

/**
 * The limit applies to the text as it came, spaces included, though a text of spaces alone counts
 * as missing.
 */
const textoValido = (valor: unknown, limite = 4000): valor is string =>
  typeof valor === 'string' && valor.trim() !== '' && valor.length <= limite;

const ausente = (valor: unknown): boolean => valor === undefined || valor === null || valor === '';

/** Only text: as a JSON number, the 20 digits of a lawsuit would have lost the last ones. */
const digitosDe = (valor: unknown): string => (typeof valor === 'string' ? somenteDigitos(valor) : '');

/** As text only in plain digits: "1.500" is a thousand and a half to whoever writes it here. */
function valorValido(valor: unknown): boolean {
  // "1500.50" becomes 1500.5 and passes. "10,00" doesn't match, stays text and fails the type test
  // below, as does "1.500" with its three decimals. Zero, negative numbers and NaN fail the range.
  const numero = typeof valor === 'string' && /^\d+(\.\d{1,2})?$/.test(valor) ? Number(valor) : valor;
  return typeof numero === 'number' && numero > 0 && numero <= 1_000_000_000;
}

/**
 * Two dots are refused wherever they stand, even inside a file name, and so is a backslash, which
 * some systems read as a folder separator.
 */
const caminhoSeguro = (caminho: unknown): boolean =>
  textoValido(caminho) && caminho.startsWith(PASTA_NO_ZIP) && !caminho.includes('..') && !caminho.includes('\\');

/**
 * Each function gives one item per check, false where it passed, and `errosDe` drops those.
 * Missing fields arrive as undefined, so the checks must take a value of whatever type. Only
 * `documentos` writes to `refs`.
 */
const CONFERENCIAS: Record<ListaPacote, (entrada: Membros, refs: Set<unknown>) => Conferencia[]> = {
  tarefas: ({ titulo, data }) => [!(textoValido(titulo, 150) && dataReal(data)) && 'falta o título ou uma data válida'],
  // An entry can fail several of these at once. 'Pendente' and 'Cancelado' suit both kinds;
  // 'Recebido' fits only income and 'Pago' only expenses.
  financeiros: ({ descricao, tipo, valor, vencimento, situacao }) => [
    !(textoValido(descricao) && ['Receita', 'Despesa'].includes(tipo as string) && valorValido(valor)) &&
      'confira a descrição, o tipo e o valor',
    !ausente(vencimento) && !dataReal(vencimento) && 'confira o vencimento',
    !ausente(situacao) &&
      !['Pendente', 'Recebido', 'Pago', 'Cancelado'].includes(situacao as string) &&
      'confira a situação',
    ((tipo === 'Receita' && situacao === 'Pago') || (tipo === 'Despesa' && situacao === 'Recebido')) &&
      'receitas são recebidas; despesas, pagas',
  ],
  documentos: ({ ref, nome }, refs) => {
    const refNova = textoValido(ref, 128) && !refs.has(ref);
    // The reference is recorded even if the name below is wrong. Otherwise its attachment would
    // also be reported as having no document, a second message for one fault.
    if (refNova) refs.add(ref);
    return [
      !refNova && 'a referência do documento falta ou se repete',
      !textoValido(nome, 150) && 'confira o nome do documento',
    ];
  },
  historicos: ({ descricao, data }) => [!(textoValido(descricao) && dataReal(data)) && 'confira a descrição e a data'],
  anexos: ({ ref, arquivo, sha256 }) => [
    !(textoValido(ref) && caminhoSeguro(arquivo)) && 'caminho de anexo inseguro',
    !(typeof arquivo === 'string' && formatoAceito(arquivo)) && 'só PDF, Word, imagem ou texto',
    !(typeof sha256 === 'string' && /^[0-9a-f]{64}$/i.test(sha256)) && 'falta a soma de verificação (sha256)',
  ],
};

function conferirFormato(manifesto: Membros, listas: Listas): string[] {
  const estranhos = (membros: unknown, conhecidos: readonly string[]): string[] =>
    Object.keys(membros as object).filter((nome) => !conhecidos.includes(nome));
  // A list of exactly 1000 entries passes and one of 1001 doesn't. Unknown names are reported so
  // that their content isn't dropped in silence.
  return [
    ...estranhos(manifesto.registros, COLECOES).map((nome) => `Lista desconhecida no pacote: ${nome}`),
    ...estranhos(manifesto, ['versao', 'registros', 'anexos']).map((nome) => `Campo desconhecido no pacote: ${nome}`),
    ...LISTAS.filter((nome) => !Array.isArray(listas[nome]) || listas[nome].length > MAX).map(
      (nome) => `${nome}: formato incorreto ou mais de 1000 registros`,
    ),
  ];
}

/** What fails in the entries of a list, each with the entry's place. */
const errosDe = (lista: ListaPacote, entradas: readonly unknown[], conferir: (entrada: unknown) => Conferencia[]) =>
  entradas.flatMap((entrada, indice) =>
    conferir(entrada)
      .filter((erro) => erro !== false)
      .map((erro) => `${lista}, entrada ${indice + 1}: ${erro}`),
  );

/** The attachments that the manifest declares against the files of the ZIP. */
function conferirArquivos(
  anexos: readonly unknown[],
  refs: Set<unknown>,
  arquivos: EntradasZip,
  declarados: ReadonlySet<unknown>,
): string[] {
  // Keyed by the buffer itself, so a file that several entries name is hashed once.
  const resumos = new Map<Buffer, string>();
  const resumoDe = (bytes: Buffer): string => {
    const resumo = resumos.get(bytes) ?? createHash('sha256').update(bytes).digest('hex');
    resumos.set(bytes, resumo);
    return resumo;
  };
  // Stops at the first fault, and the order matters: size comes before the digest, so an oversized
  // file is never hashed, and content is judged only for bytes that match the declared digest.
  const conferirArquivo = (caminho: string, sha256: unknown): Conferencia => {
    const bytes = arquivos.get(caminho);
    if (!bytes) return 'o arquivo não está no ZIP';
    if (bytes.length > TAMANHO_MAXIMO_ANEXO) return `o arquivo ${caminho} passa de 15 MB`;
    if (resumoDe(bytes) !== sha256) return `o arquivo ${caminho} mudou depois que o pacote foi feito`;
    return !conteudoCompativel(caminho, bytes) && 'o arquivo não é do tipo que o nome diz';
  };

  const comArquivo = new Set<unknown>();
  const soltos = [...arquivos.keys()].filter((caminho) => caminho.startsWith(PASTA_NO_ZIP) && !declarados.has(caminho));
  return [
    ...soltos.map((caminho) => `Arquivo do ZIP que não está na lista do pacote: ${caminho}`),
    ...errosDe('anexos', anexos, (anexo) => {
      const membros = comoRegistro(anexo);
      // Already reported as unreadable by `examinar`, so it adds no second message here.
      if (!membros) return [];
      const { ref, arquivo, sha256 } = membros;
      // Asked before the reference is added: the first entry of a document passes and each later
      // one is reported.
      const repetido = comArquivo.has(ref);
      comArquivo.add(ref);
      return [
        !refs.has(ref) && 'o documento não está na lista',
        // A document keeps one file: the first would be lost.
        repetido && 'o documento já tem um arquivo; ponha cada um em um documento próprio',
        conferirArquivo(arquivo as string, typeof sha256 === 'string' && sha256.toLowerCase()),
      ];
    }),
  ];
}

/**
 * Checks a package against the new lawsuits of its batch. Any error withholds all its data. What belongs to a line that
 * its user left out stays out with it.
 */
export function examinar(
  pacote: PacoteMigracao | null,
  novos: readonly LinhaImportada[],
  descartados: ReadonlySet<string> = new Set(),
): ExamePacote {
  if (!pacote) {
    // Having no package is no error: the counts are zero and the lawsuits can be imported by
    // themselves.
    return {
      contagem: { tarefas: 0, financeiros: 0, documentos: 0, historicos: 0, anexos: 0 },
      erros: [],
      dados: null,
    };
  }
  // The files are taken out so that what remains holds just the manifest's own fields, and
  // `conferirFormato` can report the unknown ones.
  const { arquivos, ...manifesto } = pacote;
  const lidas: Membros = { ...manifesto.registros, anexos: manifesto.anexos };
  // An absent list counts as empty. A null one is kept as it is and fails the format check.
  const listas = Object.fromEntries(
    LISTAS.map((nome) => [nome, lidas[nome] === undefined ? [] : lidas[nome]]),
  ) as Listas;
  const formato = conferirFormato(manifesto, listas);
  // Must return here: below, the lists are mapped and filtered, which would throw on anything but
  // an array.
  if (formato.length) return { contagem: {}, erros: formato, dados: null };

  const processos = new Set(novos.map(({ numero }) => somenteDigitos(numero)));
  // Drops an entry only if its number is readable, was discarded and isn't new in this batch.
  // Entries without a usable number stay, so that the check of the lawsuit reports them.
  const fica = (entrada: unknown): boolean => {
    const numero = digitosDe(comoRegistro(entrada)?.processo);
    return processos.has(numero) || !numero || !descartados.has(numero);
  };
  // Collected before the filter below. Afterwards, the file of a discarded lawsuit would look like
  // one that nobody declared.
  const declarados = new Set(listas.anexos.map((anexo) => comoRegistro(anexo)?.arquivo));
  for (const lista of LISTAS) listas[lista] = listas[lista].filter(fica);
  const refs = new Set<unknown>();
  const entradas = LISTAS.flatMap((lista) =>
    errosDe(lista, listas[lista], (entrada) => {
      const membros = comoRegistro(entrada);
      if (!membros) return ['não pode ser lido'];
      return [
        !processos.has(digitosDe(membros.processo)) && 'o número CNJ não é de um processo novo deste arquivo',
        ...CONFERENCIAS[lista](membros, refs),
      ];
    }),
  );
  const erros = [...entradas, ...conferirArquivos(listas.anexos, refs, arquivos, declarados)];
  // The counts cover what was left after the filter, and are given even when errors withhold the
  // data.
  return {
    contagem: Object.fromEntries(LISTAS.map((lista) => [lista, listas[lista].length])),
    erros,
    // The checks above are what the entries' types say.
    dados: erros.length ? null : (listas as unknown as DadosPacote),
  };
}
