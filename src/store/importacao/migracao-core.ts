import { chave, MAX_LINHAS } from '../../formats/tabela.js';
import * as cnj from '../../shared/cnj.js';
import { dataReal, formatoDeData } from '../../shared/datas.js';
import { documentoLimpo, validoDocumento } from '../../shared/identificadores.js';
import { nomeDaArea } from '../../shared/store/areas.js';
import type { Cliente } from '../../shared/store/clientes.js';
import type { CampoMigracao, ClienteReunido, LinhaImportada, MotivoDaLinha } from '../../shared/store/migracao.js';
import type { Processo } from '../../shared/store/processos.js';
import { comoRegistro, comoTexto, mensagemDe, nomeComparavel, somenteDigitos } from '../../shared/texto.js';
import { criarVinculos, HOMONIMOS } from './plano-migracao.js';

/** The columns under which other systems export each field, the preferred name first. */
export const ALIASES = {
  cliente: ['cliente', 'nome_cliente', 'nome', 'parte', 'razao_social', 'nome_razao_social'],
  numero: ['numero', 'numero_processo', 'numero_judicial', 'n_processo', 'cnj', 'processo', 'numero_cnj'],
  area: ['area', 'area_juridica', 'especialidade'],
  responsavel: ['responsavel', 'advogado', 'advogado_responsavel', 'advogado_a_responsavel'],
  status: ['status', 'situacao', 'situacao_processo', 'status_processo'],
  abertura: ['abertura', 'data_abertura', 'data_distribuicao', 'distribuicao'],
  observacoes: ['observacoes', 'descricao', 'historico', 'observacao'],
  cpfCnpj: [
    'cpfcnpj',
    'cpf_cnpj',
    'documento_cliente',
    'cpf',
    'cnpj',
    'cpf_cnpj_cliente',
    'cpf_cliente',
    'cnpj_cliente',
    'cpf_ou_cnpj',
  ],
} as const satisfies Record<CampoMigracao, readonly string[]>;

export interface AnaliseLote {
  novos: LinhaImportada[];
  ignorar: MotivoDaLinha[];
  falhas: MotivoDaLinha[];
  total: number;
  apto: boolean;
  reunidos: ClienteReunido[];
  /** What no row says, though each lawsuit needs it, or what most rows say in two columns. */
  ausentes: CampoMigracao[];
  contagem: { importar: number; duplicados: number; pendencias: number };
}

/** What is known of a file beside its rows. */
interface Escolhas {
  /** The fields whose column the user chose: no other column is asked for them. */
  escolhidos?: ReadonlySet<CampoMigracao>;
  /** The rows as the file has them: what its columns are doesn't change with a line that was corrected or left out. */
  originais?: readonly unknown[];
  /** Those rows whose document the user typed. */
  digitados?: ReadonlySet<unknown>;
  /** Who answers for the rows that name nobody, in an office with one lawyer. */
  advogado?: string;
}

const EXIGIDOS = ['cliente', 'numero', 'area', 'responsavel'] as const satisfies CampoMigracao[];

/** Spreadsheets and databases write a time behind every date, courts also how the lawsuit was assigned. */
const HORA = /(?<=^\S{10})(?:[ T]\d{2}:\d{2}(:\d{2}([.,]\d+)?)?(Z|[+-]\d{2}:?\d{2})?)?(?: às .*| - .*)?$/;

/** A date written dd/mm/aaaa or aaaa-mm-dd as aaaa-mm-dd; nothing stays nothing, and a dash or a word says no more. */
export function dataISO(valor: unknown): string {
  const texto = comoTexto(valor).trim().replace(HORA, '');
  if (!/\d/.test(texto)) return '';
  const [, dia, mes, ano] = /^(\d{2})\/(\d{2})\/(\d{4})$/.exec(texto) ?? [];
  const data = dia ? `${ano}-${mes}-${dia}` : texto;
  if (!formatoDeData(data)) throw new Error(`Escreva a data como 05/03/2024, não ${texto}`);
  // A year below 100 is a slip of the hand.
  if (!dataReal(data) || data < '0100') throw new Error(`Confira a data: ${texto}`);
  return data;
}

/** Spreadsheets take a CPF or CNPJ for a number, which has no zeros in front. */
function comZeros(documento: string): string {
  if (!/^\d{8,13}$/.test(documento)) return documento;
  const inteiro = documento.padStart(documento.length > 11 ? 14 : 11, '0');
  return validoDocumento(inteiro) ? inteiro : documento;
}

type Colunas = Map<string, unknown>;

/** Whoever names a column minds no "de" or "da": "CPF/CNPJ do cliente" is cpf_cnpj_cliente. */
const chaveDaColuna = (nome: string): string => chave(nome).replace(/_d[aeo]s?(?=_)/g, '');

/** A row by its normalised column names. `chaves` remembers them, since the rows of a file repeat the same few. */
function porChave(linha: object, chaves = new Map<string, string>()): Colunas {
  const colunas: Colunas = new Map();
  for (const [nome, valor] of Object.entries(linha)) {
    if (!chaves.has(nome)) chaves.set(nome, chaveDaColuna(nome));
    colunas.set(chaves.get(nome)!, valor);
  }
  return colunas;
}

/** A list or an object names nobody and no lawsuit; in the notes, the texts within it are kept. */
function textoDe(valor: unknown, campo: CampoMigracao): string {
  if (typeof valor !== 'object' || valor === null) return comoTexto(valor).trim();
  if (campo !== 'observacoes') return '';
  return Object.values(valor)
    .map((membro) => textoDe(membro, campo))
    .filter(Boolean)
    .join('; ');
}

/** Lists write a dash or a zero where there is nothing, and a mask without its digits. */
const dizAlgo = (texto: string): boolean => /[\p{L}1-9]/u.test(texto);

const documentoDe = (valor: unknown): string => {
  const documento = documentoLimpo(textoDe(valor, 'cpfCnpj'));
  return dizAlgo(documento) ? documento : '';
};

/** A column of this name says how a lawsuit was assigned as often as when. One that `dataISO` refuses is a date, too. */
const comecaComData = (texto: string): boolean => /^\d{1,4}[/.-]\d{1,2}[/.-]\d/.test(texto);

function valorDe(colunas: Colunas, campo: CampoMigracao, { escolhidos }: Escolhas = {}): string {
  // What was chosen stands under the field's own name, the first one.
  const nomes: readonly string[] = escolhidos?.has(campo) ? ALIASES[campo].slice(0, 1) : ALIASES[campo];
  for (const nome of nomes) {
    const texto = textoDe(colunas.get(nome), campo);
    if (!dizAlgo(texto) || (nome === 'distribuicao' && !comecaComData(texto))) continue;
    // Beside a client's own column this one has the other party.
    if (nome === 'parte' && (colunas.has('cliente') || colunas.has('nome_cliente'))) continue;
    if (campo !== 'cpfCnpj' || documentoDe(texto)) return texto;
  }
  return '';
}

/** The documents of a row that stand in columns of different names: one of them is the other party's. */
function documentosEm(colunas: Colunas): { nomes: string[]; diferentes: boolean } {
  const nomes = ALIASES.cpfCnpj.filter((nome) => documentoDe(colunas.get(nome)));
  return { nomes, diferentes: new Set(nomes.map((nome) => documentoDe(colunas.get(nome)))).size > 1 };
}

/** A list may have one column for people and one for companies; between others only its reader knows whose each is. */
const doCliente = (nomes: readonly string[]): boolean => nomes.every((nome) => nome === 'cpf' || nome === 'cnpj');

/** The value of a field in a row, under the first of its names that has one; empty when none has. */
export const extrair = (linha: object, campo: CampoMigracao): string => valorDe(porChave(linha), campo);

const CAMPOS = Object.keys(ALIASES) as CampoMigracao[];

const temNumero = (celula: string | undefined): boolean => somenteDigitos(celula).length === 20 && cnj.validar(celula);

/** A date, or a number by which something is registered: no column is called so. */
const ehDado = (celula = ''): boolean => /^[\d\s./-]+$/.test(celula) && somenteDigitos(celula).length > 7;

/** What a report was filtered by stands above its table: “Advogado:”, and beside it “Todos”. */
function ehFiltro(celulas: readonly string[]): boolean {
  const [rotulo = '', valor = ''] = celulas.map((celula) => celula?.trim()).filter(Boolean);
  return rotulo.endsWith(':') && !valor.endsWith(':');
}

/** How many fields a line of a file names. One with a lawsuit's number is a record, whatever words it has. */
export function contarNomes(celulas: readonly string[]): number {
  if (ehFiltro(celulas)) return 0;
  if (celulas.some(temNumero)) return -1;
  if (celulas.some(ehDado)) return 0;
  const nomes = new Set(celulas.map((celula) => chaveDaColuna(celula ?? '')));
  return CAMPOS.filter((campo) => ALIASES[campo].some((nome) => nomes.has(nome))).length;
}

/** The values of all fields in a row. */
export function extrairTodos(linha: object, escolhas?: Escolhas, chaves?: Map<string, string>): LinhaImportada {
  return valoresDe(porChave(linha, chaves), escolhas);
}

const valoresDe = (colunas: Colunas, escolhas?: Escolhas): LinhaImportada =>
  Object.fromEntries(CAMPOS.map((campo) => [campo, valorDe(colunas, campo, escolhas)])) as LinhaImportada;

/** The columns with something that no field takes, of which an import would say nothing. */
export function colunasSemCampo(linhas: readonly unknown[], escolhas?: Escolhas): string[] {
  const chaves = new Map<string, string>();
  const perdidas = new Set<string>();
  for (const registro of linhas.map(comoRegistro)) {
    if (!registro) continue;
    const aproveitados: readonly string[] = ['', ...Object.values(extrairTodos(registro, escolhas, chaves))];
    for (const [coluna, valor] of Object.entries(registro)) {
      if (perdidas.has(coluna)) continue;
      const texto = textoDe(valor, 'observacoes');
      if (!aproveitados.includes(texto) && dizAlgo(texto)) perdidas.add(coluna);
    }
  }
  return [...perdidas];
}

const DE_QUEM =
  'O arquivo tem CPF ou CNPJ em mais de uma coluna: diga em “Escolher as colunas do arquivo” qual é a do cliente';

/** Sorts the rows of a batch into new lawsuits, duplicates and rows that wait for a correction. */
export function analisar(
  linhas: unknown,
  processos: readonly Processo[] = [],
  clientes: readonly Cliente[] = [],
  escolhas: Escolhas = {},
): AnaliseLote {
  if (!Array.isArray(linhas) || linhas.length > MAX_LINHAS) throw new Error('Este arquivo não pode ser lido');
  /** Each known number, with the client of whoever had it first in the file. */
  const conhecidos = new Map(processos.map((processo) => [somenteDigitos(processo.numero), '']));
  const { vincular, reunidos } = criarVinculos(clientes);
  const chaves = new Map<string, string>();
  const colunasDe = (linha: unknown): Colunas | undefined => {
    const registro = comoRegistro(linha);
    return registro && porChave(registro, chaves);
  };
  const escolhido = escolhas.escolhidos?.has('cpfCnpj');
  /** One line with two documents shows that a column is the other party's, and then it is so in every line. */
  const misturados =
    !escolhido &&
    (escolhas.originais ?? linhas).some((linha) => {
      const { nomes, diferentes } = documentosEm(colunasDe(linha) ?? new Map());
      return diferentes && !doCliente(nomes);
    });
  /** The documents that the file gives to each name: of two namesakes, a line without one may mean either. */
  const documentosDe = new Map<string, Set<string>>();
  for (const linha of linhas) {
    const colunas = colunasDe(linha) ?? new Map();
    const documento = comZeros(documentoDe(valorDe(colunas, 'cpfCnpj', escolhas)));
    if (!documento || !validoDocumento(documento)) continue;
    const nome = nomeComparavel(valorDe(colunas, 'cliente', escolhas));
    documentosDe.set(nome, (documentosDe.get(nome) ?? new Set()).add(documento));
  }
  const ditos = new Set<CampoMigracao>();
  /** A reason for a duplicate; whatever else keeps a row from being imported is thrown. */
  function examinar(linha: unknown): LinhaImportada | string {
    const colunas = colunasDe(linha);
    if (!colunas) throw new Error('Este registro não pode ser lido');
    const valores = valoresDe(colunas, escolhas);
    valores.responsavel ||= escolhas.advogado ?? '';
    for (const campo of EXIGIDOS) if (valores[campo]) ditos.add(campo);
    const { cliente, area, responsavel, numero } = valores;
    const cpfCnpj = comZeros(documentoDe(valores.cpfCnpj));
    if (!cliente || !area || !responsavel) throw new Error('Falta o cliente, a área ou o responsável');
    if (Math.max(cliente.length, area.length, responsavel.length) > 200)
      throw new Error('Um campo passa de 200 caracteres');
    const { nomes, diferentes } = documentosEm(colunas);
    const sabido = escolhido || escolhas.digitados?.has(linha);
    if (!sabido && nomes.length && (diferentes || misturados)) throw new Error(DE_QUEM);
    if (!validoDocumento(cpfCnpj)) throw new Error('Este CPF ou CNPJ não existe');
    if (!cnj.validar(numero)) throw new Error('Este número CNJ não existe');

    const digitos = somenteDigitos(numero);
    const primeiro = digitos ? conhecidos.get(digitos) : undefined;
    if (primeiro !== undefined) {
      const outro = primeiro && primeiro !== cliente ? `, com ${primeiro}` : '';
      return `${cliente}: o processo já está ${primeiro ? `no arquivo${outro}` : 'cadastrado'}`;
    }
    // Known from here on, also when this row fails below: its number must not enter through a later row unseen.
    conhecidos.set(digitos, cliente);
    const abertura = dataISO(valores.abertura);
    if (!digitos) {
      throw new Error('Sem número CNJ não dá para importar: descarte a linha e cadastre o processo à mão');
    }

    const nova = {
      cliente,
      numero: cnj.formatar(digitos),
      area: nomeDaArea(area),
      responsavel,
      status: valores.status || 'Em análise',
      abertura,
      observacoes: valores.observacoes,
      cpfCnpj,
    };
    // Whose lawsuit it is has to be plain here, where the line can be corrected: a doubt later would end the import.
    if (!cpfCnpj && (documentosDe.get(nomeComparavel(cliente))?.size ?? 0) > 1) throw new Error(HOMONIMOS);
    vincular(nova);
    return nova;
  }

  const novos: LinhaImportada[] = [];
  const ignorar: MotivoDaLinha[] = [];
  const falhas: MotivoDaLinha[] = [];
  for (const [posicao, registro] of linhas.entries()) {
    const linha = posicao + 2;
    try {
      const nova = examinar(registro);
      if (typeof nova === 'string') ignorar.push({ linha, motivo: nova });
      else novos.push(nova);
    } catch (erro) {
      falhas.push({ linha, motivo: mensagemDe(erro) });
    }
  }
  const semDono = falhas.filter(({ motivo }) => motivo === DE_QUEM).length * 2 > linhas.length;
  return {
    novos,
    ignorar,
    falhas,
    reunidos: reunidos(),
    ausentes: [...EXIGIDOS.filter((campo) => !ditos.has(campo)), ...(semDono ? (['cpfCnpj'] as const) : [])],
    total: linhas.length,
    apto: falhas.length === 0,
    contagem: { importar: novos.length, duplicados: ignorar.length, pendencias: falhas.length },
  };
}
