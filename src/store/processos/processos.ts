import { randomUUID } from 'node:crypto';
import { join } from 'node:path';
import { gravarArquivo } from '../../disk/arquivo.js';
import { porLista } from '../../disk/json.js';
import * as cnj from '../../shared/cnj.js';
import { agoraIso, dentroDoAlcance, formatoDeData } from '../../shared/datas.js';
import type { Dados, Sucesso } from '../../shared/pedidos.js';
import { campoVazio, recusaDe } from '../../shared/recusa-de-campo.js';
import { nomeDaArea, normalizarArea } from '../../shared/store/areas.js';
import { RISCOS } from '../../shared/store/carteira-processos.js';
import type { Cliente } from '../../shared/store/clientes.js';
import type { ApontamentoHoras } from '../../shared/store/escritorio.js';
import { ePrevisao } from '../../shared/store/lancamentos.js';
import type { Processo } from '../../shared/store/processos.js';
import { comoRegistro, comoTexto, nomeComparavel, somenteDigitos } from '../../shared/texto.js';
import { documentosDe } from '../arquivos/repositorio.js';
import * as clientes from '../clientes/clientes.js';
import { COLECOES, TODAS } from '../colecoes.js';
import { emConjunto } from '../mudanca-conjunta.js';
import { validarJuizo, validarLink } from './link-tribunal.js';
import { comResponsavel, lerOuNada } from './nomes-atuais.js';
import { valores } from './previsao-honorarios.js';

/** What an update reckons by itself, or leaves as it was registered. */
type ForaDoFormulario =
  | 'id'
  | 'numeroInterno'
  | 'cpfCnpj'
  | 'advogadosIds'
  | 'departamentoId'
  | 'valorCausa'
  | 'percentualHonorarios'
  | 'estimado'
  | 'criadoEm'
  | 'atualizadoEm'
  | 'origemMigracao'
  | 'historicoMigrado';

type CampoDoFormulario = Exclude<keyof Processo, ForaDoFormulario>;

/** What an update takes from the form; a field left out is emptied. One that no list names would be stored only once. */
const DO_FORMULARIO: Record<CampoDoFormulario, true> = {
  cliente: true,
  numero: true,
  clienteId: true,
  juizo: true,
  linkTribunal: true,
  responsavelId: true,
  area: true,
  status: true,
  responsavel: true,
  supervisor: true,
  departamento: true,
  abertura: true,
  observacoes: true,
  riscoPerda: true,
};
const CAMPOS = Object.keys(DO_FORMULARIO) as CampoDoFormulario[];

/** An internal number as stored, also as text; 0 when it is none. */
function comoNumeroInterno(valor: unknown): number {
  const numero = typeof valor === 'string' ? Number(valor) : valor;
  return Number.isSafeInteger(numero) && (numero as number) > 0 ? (numero as number) : 0;
}

/** Gives lawsuits without a number of their own the lowest free ones; undefined when there is nothing to mend. */
function renumerar(lista: readonly Processo[]): Processo[] | undefined {
  const usados = new Set<number>();
  const semNumero = new Set<Processo>();
  for (const processo of lista) {
    const numero = comoNumeroInterno(processo.numeroInterno);
    if (numero && !usados.has(numero)) usados.add(numero);
    else semNumero.add(processo);
  }
  if (!semNumero.size) return undefined;

  let livre = 1;
  return lista.map((processo) => {
    if (!semNumero.has(processo)) return processo;
    while (usados.has(livre)) livre++;
    usados.add(livre);
    return { ...processo, numeroInterno: livre };
  });
}

/** Lists whose numbers have been looked at: every check of a reference lists the lawsuits. */
const conferidas = new WeakSet<readonly Processo[]>();

/** The lawsuits, each with an internal number of its own: the file is mended when one has none. */
export function listarProcessos(pasta: string): readonly Processo[] {
  const lista = COLECOES.processos.ler(pasta);
  if (conferidas.has(lista)) return lista;
  const renumerada = renumerar(lista);
  if (renumerada) COLECOES.processos.gravar(pasta, renumerada);
  const conferida = renumerada ? COLECOES.processos.ler(pasta) : lista;
  conferidas.add(conferida);
  return conferida;
}

const idsDe = porLista((processos: readonly Processo[]) => new Set<unknown>(processos.map(({ id }) => id)));

/** Whether a record may name this lawsuit. */
export const processoExiste = (pasta: string, id: unknown): boolean => idsDe(listarProcessos(pasta)).has(id);

/** The highest internal number that was ever issued, 0 before the first. */
export function ultimoNumeroInterno(pasta: string, processos: readonly Processo[]): number {
  const anotado = comoNumeroInterno(comoRegistro(COLECOES.sequencia.ler(pasta))?.ultimo);
  return processos.reduce((maior, processo) => Math.max(maior, comoNumeroInterno(processo.numeroInterno)), anotado);
}

/** Issues a number and notes it before the lawsuit is stored, so that none is ever issued twice. */
function proximoNumeroInterno(pasta: string, processos: readonly Processo[]): number {
  const ultimo = ultimoNumeroInterno(pasta, processos) + 1;
  gravarArquivo(join(pasta, COLECOES.sequencia.arquivo), JSON.stringify({ ultimo }));
  return ultimo;
}

function conferirRisco(risco: unknown): void {
  if (risco === undefined || risco === null || risco === '' || RISCOS.includes(risco as string)) return;
  throw recusaDe('riscoPerda', 'Escolha o risco');
}

function conferirAbertura(abertura: unknown): void {
  const dia = comoTexto(abertura);
  if (formatoDeData(dia) && !dentroDoAlcance(dia)) throw recusaDe('abertura', 'Informe uma data válida');
}

function conferirRepetido(processos: readonly Processo[], numero: unknown, id?: string): void {
  const digitos = somenteDigitos(numero);
  if (digitos && processos.some((outro) => outro.id !== id && somenteDigitos(outro.numero) === digitos)) {
    throw recusaDe('numero', 'Número CNJ já cadastrado');
  }
}

function conferirNome(cliente: Cliente, nome: unknown): void {
  if (nomeComparavel(cliente.nome) !== nomeComparavel(nome)) {
    throw recusaDe('cliente', 'Escolha o cliente na lista');
  }
}

/** Who has left the office can't be given a lawsuit, but stays with those that he had. */
function participantes(pasta: string, ids: unknown, responsavelId: unknown, antigo?: Processo): string[] {
  const lista = ids ?? [];
  if (!Array.isArray(lista) || lista.length > 100 || lista.some((id) => typeof id !== 'string')) {
    throw new Error('Escolha até 100 advogados');
  }
  const outros = [...new Set<string>(lista)].filter((id) => id && id !== responsavelId);
  const ativos = new Set<unknown>(
    COLECOES.colaboradores
      .ler(pasta)
      .filter(({ status }) => status !== 'Inativo')
      .map(({ id }) => id),
  );
  const anterior = antigo && comResponsavel(pasta, antigo).responsavelId;
  if (!outros.every((id) => ativos.has(id) || antigo?.advogadosIds?.includes(id)))
    throw new Error('Um dos advogados participantes não está ativo. Escolha outro');
  if (responsavelId && responsavelId !== anterior && !ativos.has(responsavelId)) {
    throw recusaDe('responsavel', 'Escolha um colaborador ativo');
  }
  return outros;
}

function exigirObrigatorios(dados: Readonly<Record<string, unknown>>): void {
  const vazio = ['cliente', 'area', 'responsavel'].find((campo) => !comoTexto(dados[campo]).trim());
  if (vazio) throw campoVazio(vazio);
}

/** Creates a lawsuit. A client that it registers or completes stays, also when a later check refuses the lawsuit. */
export function salvarProcesso(pasta: string, entrada: unknown): Processo {
  const dados = comoRegistro(entrada) ?? {};
  conferirRisco(dados.riscoPerda);
  exigirObrigatorios(dados);
  conferirAbertura(dados.abertura);
  const processos = listarProcessos(pasta);
  const juizo = validarJuizo(dados.juizo);
  const linkTribunal = validarLink(dados.linkTribunal);
  if (!cnj.validar(dados.numero)) {
    throw recusaDe('numero', 'Este número CNJ não existe. Confira os 20 dígitos');
  }
  conferirRepetido(processos, dados.numero);

  const cliente = dados.clienteId
    ? COLECOES.clientes.ler(pasta).find(({ id }) => id === dados.clienteId)
    : clientes.vincular(pasta, dados.cliente, dados.cpfCnpj);
  if (!cliente) throw recusaDe('cliente', 'Escolha o cliente na lista');
  conferirNome(cliente, dados.cliente);

  const processo = {
    // Fields that no rule names are stored as the form sent them.
    ...(dados as Dados<Processo>),
    ...valores(dados),
    advogadosIds: participantes(pasta, dados.advogadosIds, dados.responsavelId),
    clienteId: cliente.id,
    cliente: cliente.nome,
    numero: cnj.formatar(dados.numero),
    juizo,
    linkTribunal,
    area: nomeDaArea(dados.area),
    departamento: nomeDaArea(dados.departamento),
    id: randomUUID(),
    numeroInterno: proximoNumeroInterno(pasta, processos),
    criadoEm: agoraIso(),
  } as Processo;
  COLECOES.processos.gravar(pasta, [...processos, processo]);
  return processo;
}

/** Lays the whole form over a stored lawsuit; only the participants stay when the form doesn't send them. */
export function atualizarProcesso(pasta: string, entrada: unknown): Processo {
  const dados = comoRegistro(entrada) ?? {};
  if (typeof dados.id !== 'string') throw new Error('Identificador inválido');
  const processos = listarProcessos(pasta);
  const antigo = processos.find(({ id }) => id === dados.id);
  if (!antigo) throw new Error('Processo não encontrado');

  const honorarios = valores(dados);
  conferirRisco(dados.riscoPerda);
  const campos = Object.fromEntries(CAMPOS.map((campo) => [campo, comoTexto(dados[campo]).trim()])) as Pick<
    Processo,
    CampoDoFormulario
  >;
  exigirObrigatorios(campos);
  if (!cnj.validar(campos.numero)) throw recusaDe('numero', 'Este número CNJ não existe. Confira os 20 dígitos');
  conferirAbertura(campos.abertura);
  conferirRepetido(processos, campos.numero, antigo.id);
  const juizo = validarJuizo(campos.juizo);
  const linkTribunal = validarLink(campos.linkTribunal);

  const cliente = campos.clienteId
    ? COLECOES.clientes.ler(pasta).find(({ id }) => id === campos.clienteId)
    : clientes.vincular(pasta, campos.cliente, dados.cpfCnpj);
  if (!cliente) throw recusaDe('cliente', 'Escolha o cliente na lista');
  conferirNome(cliente, campos.cliente);

  // Another department was chosen by its name: the link to the old one would still decide.
  const mudou = normalizarArea(campos.departamento) !== normalizarArea(antigo.departamento);
  const processo: Processo = {
    ...antigo,
    ...(antigo.departamentoId && mudou && { departamentoId: '' }),
    ...campos,
    ...honorarios,
    numero: cnj.formatar(campos.numero),
    juizo,
    linkTribunal,
    clienteId: cliente.id,
    cliente: cliente.nome,
    area: nomeDaArea(campos.area),
    departamento: nomeDaArea(campos.departamento),
    advogadosIds: participantes(pasta, dados.advogadosIds ?? antigo.advogadosIds, campos.responsavelId, antigo),
    atualizadoEm: agoraIso(),
  };
  const [dono, novo] = [antigo, processo].map((um) => comResponsavel(pasta, um).responsavelId);
  emConjunto(pasta, ({ ler, gravar }) => {
    gravar(
      COLECOES.processos,
      processos.map((item) => (item === antigo ? processo : item)),
    );
    // Hours without a name count for the lawsuit's lawyer: those of whoever hands it over stay his.
    const semNome = ({ processoId, colaboradorId }: ApontamentoHoras) => processoId === antigo.id && !colaboradorId;
    if (!dono || dono === novo || !lerOuNada(pasta, COLECOES.horas).some(semNome)) return;
    gravar(
      COLECOES.horas,
      ler(COLECOES.horas).map((tempo) => (semNome(tempo) ? { ...tempo, colaboradorId: dono } : tempo)),
    );
  });
  return processo;
}

/** What others wrote down for a lawsuit, in the user's words: its own forecast of fees goes with it. */
function presosAoProcesso(pasta: string, processoId: string): string[] {
  const cita = (item: unknown): boolean => comoRegistro(item)?.processoId === processoId && !ePrevisao(item as object);
  const registros = TODAS.flatMap(({ prendeProcesso, ...linha }) => {
    const valor = prendeProcesso && linha.ler(pasta);
    return prendeProcesso && linha.aceita(valor) && linha.registros(valor).some(cita) ? [prendeProcesso] : [];
  });
  const lancamentos = COLECOES.financeiro.ler(pasta).filter((item) => item.processoId === processoId);
  const papeis = documentosDe(pasta, processoId, ...lancamentos.map(({ id }) => id));
  return papeis.length ? [...registros, `documentos anexados (${papeis.join(', ')})`] : registros;
}

export function excluirProcesso(pasta: string, id: unknown): Sucesso {
  if (typeof id !== 'string') throw new Error('Identificador inválido');
  const processos = listarProcessos(pasta);
  const processo = processos.find((item) => item.id === id);
  if (!processo) throw new Error('Processo não encontrado');
  const presos = presosAoProcesso(pasta, id);
  if (presos.length) {
    throw new Error(
      `Este processo tem ${new Intl.ListFormat('pt-BR').format(presos)} e não pode ser excluído. Se acabou, mude a situação para Encerrado.`,
    );
  }
  const deOutros = (item: { processoId: string }): boolean => item.processoId !== id;
  emConjunto(pasta, ({ ler, gravar }) => {
    gravar(
      COLECOES.processos,
      processos.filter((item) => item !== processo),
    );
    // Of the entries only the forecast is left by now.
    gravar(COLECOES.financeiro, ler(COLECOES.financeiro).filter(deOutros));
    gravar(COLECOES.horas, ler(COLECOES.horas).filter(deOutros));
  });
  return { sucesso: true };
}
