import { chave, MAX_LINHAS } from '../../formatos/tabela.js';
import type { Cliente } from '../../shared/clientes.js';
import * as cnj from '../../shared/cnj.js';
import { dataReal, formatoDeData } from '../../shared/datas.js';
import type { CampoMigracao, LinhaImportada, MotivoDaLinha, PorCampo } from '../../shared/migracao.js';
import type { Processo } from '../../shared/processos.js';
import { comoRegistro, comoTexto, mensagemDe, nomeComparavel, somenteDigitos } from '../../shared/texto.js';
import { validoDocumento } from '../clientes/clientes.js';

/** The columns under which other systems export each field, the preferred name first. */
export const ALIASES = {
  cliente: ['cliente', 'nome_cliente', 'nome', 'parte', 'razao_social', 'nome_razao_social'],
  numero: ['numero', 'numero_processo', 'numero_judicial', 'n_processo', 'cnj', 'processo'],
  area: ['area', 'area_juridica', 'especialidade'],
  responsavel: ['responsavel', 'advogado', 'advogado_responsavel'],
  status: ['status', 'situacao'],
  abertura: ['abertura', 'data_abertura', 'data_distribuicao'],
  observacoes: ['observacoes', 'descricao', 'historico'],
  cpfCnpj: ['cpfcnpj', 'cpf_cnpj', 'documento_cliente', 'cpf', 'cnpj'],
} as const satisfies Record<CampoMigracao, readonly string[]>;

export interface AnaliseLote {
  novos: LinhaImportada[];
  ignorar: MotivoDaLinha[];
  falhas: MotivoDaLinha[];
  total: number;
  apto: boolean;
  contagem: { importar: number; duplicados: number; pendencias: number };
}

/** A date written dd/mm/aaaa or aaaa-mm-dd as aaaa-mm-dd; nothing stays nothing. */
export function dataISO(valor: unknown): string {
  const texto = comoTexto(valor).trim();
  if (!texto) return '';
  const [, dia, mes, ano] = /^(\d{2})\/(\d{2})\/(\d{4})$/.exec(texto) ?? [];
  const data = dia ? `${ano}-${mes}-${dia}` : texto;
  if (!formatoDeData(data)) throw new Error(`Data inválida: ${texto}`);
  // A year below 100 is a slip of the hand.
  if (!dataReal(data) || data < '0100') throw new Error(`Data inexistente: ${texto}`);
  return data;
}

type Colunas = Map<string, unknown>;

/** A row by its normalised column names. `chaves` remembers them, since the rows of a file repeat the same few. */
function porChave(linha: object, chaves = new Map<string, string>()): Colunas {
  const colunas: Colunas = new Map();
  for (const [nome, valor] of Object.entries(linha)) {
    if (!chaves.has(nome)) chaves.set(nome, chave(nome));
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

function valorDe(colunas: Colunas, campo: CampoMigracao): string {
  for (const nome of ALIASES[campo]) {
    const texto = textoDe(colunas.get(nome), campo);
    if (texto) return texto;
  }
  return '';
}

/** The value of a field in a row, under the first of its names that has one; empty when none has. */
export const extrair = (linha: object, campo: CampoMigracao): string => valorDe(porChave(linha), campo);

/** The values of all fields in a row. */
export function extrairTodos(linha: object): PorCampo {
  const colunas = porChave(linha);
  const campos = Object.keys(ALIASES) as CampoMigracao[];
  return Object.fromEntries(campos.map((campo) => [campo, valorDe(colunas, campo)]));
}

function repetidos(valores: readonly string[]): Set<string> {
  const vistos = new Set<string>();
  const outraVez = new Set<string>();
  for (const valor of valores) (vistos.has(valor) ? outraVez : vistos).add(valor);
  return outraVez;
}

/** Sorts the rows of a batch into new lawsuits, duplicates and rows that wait for a correction. */
export function analisar(
  linhas: unknown,
  processos: readonly Processo[] = [],
  clientes: readonly Cliente[] = [],
): AnaliseLote {
  if (!Array.isArray(linhas) || linhas.length > MAX_LINHAS) throw new Error('Lote inválido');
  const conhecidos = new Set(processos.map((processo) => somenteDigitos(processo.numero)));
  const homonimos = repetidos(clientes.map((cliente) => nomeComparavel(cliente.nome)));
  const chaves = new Map<string, string>();

  /** Undefined for a duplicate; whatever else keeps a row from being imported is thrown. */
  function examinar(linha: unknown): LinhaImportada | undefined {
    const registro = comoRegistro(linha);
    if (!registro) throw new Error('Registro inválido');
    const colunas = porChave(registro, chaves);
    const cliente = valorDe(colunas, 'cliente');
    const area = valorDe(colunas, 'area');
    const responsavel = valorDe(colunas, 'responsavel');
    const cpfCnpj = somenteDigitos(valorDe(colunas, 'cpfCnpj'));
    const numero = valorDe(colunas, 'numero');
    if (!cliente || !area || !responsavel) throw new Error('Cliente, área e responsável são obrigatórios');
    if (Math.max(cliente.length, area.length, responsavel.length) > 200) throw new Error('Campo excede 200 caracteres');
    if (!validoDocumento(cpfCnpj)) throw new Error('CPF/CNPJ inválido');
    if (!cnj.validar(numero)) throw new Error('Número CNJ inválido');

    const digitos = somenteDigitos(numero);
    if (digitos && conhecidos.has(digitos)) return undefined;
    // Known from here on, also when this row fails below: its number must not enter through a later row unseen.
    conhecidos.add(digitos);
    const abertura = dataISO(valorDe(colunas, 'abertura'));
    if (!digitos) throw new Error('Sem número CNJ: vinculação segura e deduplicação requerem conferência');
    if (!cpfCnpj && homonimos.has(nomeComparavel(cliente))) throw new Error('Cliente homônimo exige identificação');

    return {
      cliente,
      numero: cnj.formatar(digitos),
      area,
      responsavel,
      status: valorDe(colunas, 'status') || 'Em análise',
      abertura,
      observacoes: valorDe(colunas, 'observacoes').slice(0, 4000),
      cpfCnpj,
    };
  }

  const novos: LinhaImportada[] = [];
  const ignorar: MotivoDaLinha[] = [];
  const falhas: MotivoDaLinha[] = [];
  for (const [posicao, registro] of linhas.entries()) {
    const linha = posicao + 2;
    try {
      const nova = examinar(registro);
      if (nova) novos.push(nova);
      else ignorar.push({ linha, motivo: 'Número judicial já existente no lote ou na base' });
    } catch (erro) {
      falhas.push({ linha, motivo: mensagemDe(erro) });
    }
  }
  return {
    novos,
    ignorar,
    falhas,
    total: linhas.length,
    apto: falhas.length === 0,
    contagem: { importar: novos.length, duplicados: ignorar.length, pendencias: falhas.length },
  };
}
