import { basename } from 'node:path';
import { numeroDaLinha } from '../../formats/tabela.js';
import { campoLongo } from '../../shared/recusa-de-campo.js';
import type { Colaborador } from '../../shared/store/cadastros.js';
import type {
  AnaliseMigracao,
  CampoMigracao,
  DetalhePacote,
  MotivoDaLinha,
  PorCampo,
} from '../../shared/store/migracao.js';
import { comoRegistro, comoTexto, somenteDigitos } from '../../shared/texto.js';
import { COLECOES } from '../colecoes.js';
import { obterConfiguracao } from '../escritorio/configuracao.js';
import type { LeituraImportacao } from './leitores-importacao.js';
import { ALIASES, type AnaliseLote, analisar, colunasSemCampo, extrairTodos } from './migracao-core.js';
import { type DadosPacote, type ExamePacote, examinar } from './migracao-pacote.js';

const CAMPOS = Object.keys(ALIASES) as CampoMigracao[];

/** What the user decided about one row: its corrected fields, or that it stays out. */
type Ajuste = PorCampo | 'descartada';

/** One previewed file. It lives in memory only. */
export interface Sessao extends Readonly<LeituraImportacao> {
  readonly token: string;
  readonly arquivo: string;
  readonly hash: string;
  readonly mapeamento: PorCampo;
  /** By the row's place in the file. */
  readonly ajustes: ReadonlyMap<number, Ajuste>;
  readonly gerado: number;
  readonly carimbo: string;
}

export interface Exame extends AnaliseLote {
  pacote: ExamePacote;
  descartadas: number;
}

/** A row as the analysis is to see it. Mapped columns come from the row as read, so two of them can change places. */
function linhaEfetiva(linha: unknown, mapeamento: PorCampo, correcao: PorCampo = {}): unknown {
  const lida = comoRegistro(linha) ?? {};
  const mapeados = Object.entries(mapeamento).filter(([, coluna]) => Object.hasOwn(lida, coluna));
  const campos = { ...Object.fromEntries(mapeados.map(([campo, coluna]) => [campo, lida[coluna]])), ...correcao };
  if (!Object.keys(campos).length) return linha;
  // Of columns that are named alike the last one counts, so these have to come after all others.
  const outras = Object.entries(lida).filter(([coluna]) => !Object.hasOwn(campos, coluna));
  return Object.fromEntries([...outras, ...Object.entries(campos)]);
}

/** Who may answer for a lawsuit: the owner from the first day on, though he is no collaborator yet. */
export function responsaveisDe(pasta: string): Pick<Colaborador, 'id' | 'nome' | 'status'>[] {
  const equipe = COLECOES.colaboradores.ler(pasta);
  const { colaboradorId, nomePerfil } = obterConfiguracao(pasta);
  return colaboradorId || !nomePerfil ? [...equipe] : [...equipe, { id: '', nome: nomePerfil, status: 'Ativo' }];
}

/** The owner, where he works alone: a lone secretary is no lawyer. */
function unicoAdvogado(pasta: string): string {
  const [unico, outro] = responsaveisDe(pasta).filter(({ status }) => status !== 'Inativo');
  return unico && !outro && unico.id === obterConfiguracao(pasta).colaboradorId ? unico.nome : '';
}

const escolhidosEm = ({ mapeamento }: Sessao): ReadonlySet<CampoMigracao> =>
  new Set(Object.keys(mapeamento) as CampoMigracao[]);

/** Analyses the rows as mapped and corrected against the store as it is now. */
export function examinarSessao(pasta: string, sessao: Sessao): Exame {
  const { rows, mapeamento, ajustes, pacote } = sessao;
  const indices: number[] = [];
  const linhas: unknown[] = [];
  const descartados = new Set<string>();
  const escolhidos = escolhidosEm(sessao);
  const digitados = new Set<unknown>();
  for (const [indice, linha] of rows.entries()) {
    const ajuste = ajustes.get(indice);
    if (ajuste === 'descartada') {
      const lida = comoRegistro(linhaEfetiva(linha, mapeamento)) ?? {};
      descartados.add(somenteDigitos(extrairTodos(lida, { escolhidos }).numero));
      continue;
    }
    const efetiva = linhaEfetiva(linha, mapeamento, ajuste);
    if (ajuste?.cpfCnpj) digitados.add(efetiva);
    indices.push(indice);
    linhas.push(efetiva);
  }
  const lote = analisar(linhas, COLECOES.processos.ler(pasta), COLECOES.clientes.ler(pasta), {
    escolhidos,
    originais: rows,
    digitados,
    advogado: unicoAdvogado(pasta),
  });
  const exame = examinar(pacote, lote.novos, descartados);
  const noArquivo = ({ linha, motivo }: MotivoDaLinha) => ({ linha: numeroDaLinha(rows, indices[linha - 2]!), motivo });
  return {
    ...lote,
    apto: lote.apto && !exame.erros.length,
    ignorar: lote.ignorar.map(noArquivo),
    falhas: lote.falhas.map(noArquivo),
    pacote: exame,
    descartadas: rows.length - linhas.length,
  };
}

/** What the user is to check before approving the records of a package. */
function detalhar(dados: DadosPacote): AnaliseMigracao['detalhesPacote'] {
  const resumir = (entrada: { processo: string; [membro: string]: unknown }): DetalhePacote => ({
    processo: entrada.processo,
    descricao: comoTexto(entrada.titulo || entrada.descricao || entrada.nome || entrada.arquivo).slice(0, 150),
  });
  const primeiras = (lista: readonly { processo: string }[]) => lista.slice(0, 100).map(resumir);
  return {
    tarefas: primeiras(dados.tarefas),
    financeiros: dados.financeiros.slice(0, 100).map((item) => ({ ...resumir(item), valor: Number(item.valor) })),
    documentos: primeiras(dados.documentos),
    historicos: primeiras(dados.historicos),
    anexos: primeiras(dados.anexos),
  };
}

/** What the wizard shows of a session; its long lists are cut. */
export function responder(pasta: string, sessao: Sessao): AnaliseMigracao {
  const { token, rows, mapeamento, arquivo, fonte, anexos, hash, abasDeFora = [] } = sessao;
  const exame = examinarSessao(pasta, sessao);
  const escolhidos = escolhidosEm(sessao);
  const falhas = exame.falhas.slice(0, 200);
  const porNumero = new Map(rows.map((linha, indice) => [numeroDaLinha(rows, indice), linha]));
  return {
    token,
    colunasOrigem: colunasDe(sessao).slice(0, 150),
    mapeamento,
    colunasSemCampo: colunasSemCampo(
      rows.map((linha) => linhaEfetiva(linha, mapeamento)),
      { escolhidos },
    ).slice(0, 150),
    arquivo: basename(arquivo),
    fonte,
    abasDeFora,
    anexosPendentes: anexos,
    hash,
    total: exame.total,
    contagem: exame.contagem,
    apto: exame.apto,
    novos: exame.novos.slice(0, 40),
    reunidos: exame.reunidos,
    ausentes: exame.ausentes,
    ignorar: exame.ignorar.slice(0, 100),
    falhas,
    pendenciasParaRevisao: falhas.map((falha) => {
      const lida = porNumero.get(falha.linha);
      const valores = extrairTodos(comoRegistro(linhaEfetiva(lida, mapeamento)) ?? {}, { escolhidos });
      return { ...falha, campos: comoRegistro(lida) ?? {}, valores };
    }),
    ignoradosManual: exame.descartadas,
    contagemPacote: exame.pacote.contagem,
    errosPacote: exame.pacote.erros,
    detalhesPacote: exame.pacote.dados && detalhar(exame.pacote.dados),
  };
}

const colunasDe = ({ rows }: Sessao): string[] => Object.keys(comoRegistro(rows[0]) ?? {});

export function validarMapeamento(sessao: Sessao, entrada: unknown): PorCampo {
  const mapeamento = comoRegistro(entrada);
  if (!mapeamento) throw new Error('Confira as colunas escolhidas');
  const pares = Object.entries(mapeamento).filter(([, coluna]) => coluna !== '' && coluna !== null);
  const colunas = new Set(pares.map(([, coluna]) => coluna));
  const existentes = new Set<unknown>(colunasDe(sessao));
  const validos = pares.every(([campo, coluna]) => CAMPOS.includes(campo as CampoMigracao) && existentes.has(coluna));
  if (!validos || colunas.size < pares.length) {
    throw new Error('Uma coluna foi escolhida duas vezes');
  }
  return Object.fromEntries(pares);
}

const LIMITE_DA_CORRECAO = 4000;

/** The texts that the user typed for a row; one left empty keeps what the file says. */
export function validarCorrecao(entrada: unknown): PorCampo {
  const campos = comoRegistro(entrada);
  if (!campos) throw new Error('Corrija ao menos um campo');
  const textos = CAMPOS.map((campo) => [campo, comoTexto(campos[campo]).trim()] as const);
  const [longo] = textos.find(([campo, texto]) => campo !== 'observacoes' && texto.length > LIMITE_DA_CORRECAO) ?? [];
  if (longo) throw campoLongo(longo, LIMITE_DA_CORRECAO);
  return Object.fromEntries(textos.filter(([, texto]) => texto));
}
