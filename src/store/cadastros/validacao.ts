import type { Cadastros, Categoria } from '../../shared/cadastros.js';
import { formatoDeData, momentoLocal } from '../../shared/datas.js';
import { comoRegistro, comoTexto, emailValido } from '../../shared/texto.js';
import { processoExiste } from '../processos/processos.js';
import { CADASTROS } from './mudanca.js';

const LIMITE_DE_TEXTO = 2000;
const VALOR_MAXIMO = 1_000_000_000;

interface Definicao<C extends Categoria> {
  /** In the order in which they are checked and stored. */
  campos: readonly (keyof Cadastros[C] & string)[];
  obrigatorios: readonly (keyof Cadastros[C] & string)[];
}

export const DEFINICOES: { readonly [C in Categoria]: Definicao<C> } = {
  agenda: {
    campos: [
      'titulo',
      'tipo',
      'inicio',
      'fim',
      'responsavelId',
      'participantesIds',
      'processoId',
      'local',
      'descricao',
      'situacao',
      'resultado',
      'lembreteMinutos',
    ],
    obrigatorios: ['titulo', 'tipo', 'inicio', 'fim'],
  },
  prazos: {
    campos: [
      'titulo',
      'processoId',
      'responsavel',
      'data',
      'hora',
      'status',
      'prioridade',
      'descricao',
      'responsavelId',
    ],
    obrigatorios: ['titulo', 'data'],
  },
  colaboradores: {
    campos: ['nome', 'email', 'funcao', 'departamento', 'departamentoId', 'telefone', 'status', 'observacoes'],
    obrigatorios: ['nome'],
  },
  departamentos: {
    campos: ['nome', 'responsavel', 'gestorId', 'descricao', 'gestoresIds'],
    obrigatorios: ['nome'],
  },
  financeiro: {
    campos: [
      'descricao',
      'tipo',
      'valor',
      'vencimento',
      'situacao',
      'categoria',
      'processoId',
      'observacoes',
      'grupoId',
      'numeroParcela',
      'totalParcelas',
      'valorTotal',
      'dataLiquidacao',
      'origem',
      'referenciaBancaria',
    ],
    obrigatorios: ['descricao', 'tipo', 'valor'],
  },
};

/** The fields of a kind, without what the store itself sets. */
type Campos<C extends Categoria> = Omit<Cadastros[C], 'id' | 'criadoEm' | 'atualizadoEm'>;

/** A page may send any name, `constructor` included: only the table's own entries are kinds. */
export function definicaoDe<C extends Categoria>(categoria: C): Definicao<C> {
  if (!Object.hasOwn(DEFINICOES, categoria)) throw new Error('Módulo inválido');
  return DEFINICOES[categoria];
}

/** Turns a request into the kind's stored fields, or refuses it with the sentence that the user reads. */
export function validar<C extends Categoria>(pasta: string, categoria: C, entrada: unknown): Campos<C> {
  const { campos, obrigatorios } = definicaoDe(categoria);
  const dados = comoRegistro(entrada);
  if (!dados) throw new Error('Registro inválido');
  const limpo: Record<string, unknown> = {};
  for (const campo of campos) {
    if (MANTIDOS.has(campo) && dados[campo] === undefined) continue;
    limpo[campo] = lerCampo(campo, dados[campo]);
  }
  const vazio = obrigatorios.find((campo) => !limpo[campo]);
  if (vazio) throw new Error(`Campo obrigatório: ${vazio}`);
  if (limpo.processoId && !processoExiste(pasta, limpo.processoId)) throw new Error('Processo vinculado não existe');
  // The loop above has given every field of the kind its stored type.
  return REGRAS[categoria](pasta, limpo as unknown as Campos<C>);
}

/** An update that doesn't send these keeps what is stored: only automatic entries carry them. */
const MANTIDOS: ReadonlySet<string> = new Set(['origem', 'referenciaBancaria']);

function lerCampo(campo: string, valor: unknown): unknown {
  if (campo === 'participantesIds') return lerIds(valor, 100, 'Participantes inválidos');
  if (campo === 'gestoresIds') return lerIds(valor, 30, 'Gestores do departamento inválidos');
  if (campo === 'valor') return lerValor(valor);
  const texto = comoTexto(campo === 'lembreteMinutos' ? (valor ?? '15') : valor).trim();
  if (texto.length > LIMITE_DE_TEXTO) throw new Error(`Campo muito longo: ${campo}`);
  return texto;
}

function lerIds(valor: unknown, limite: number, mensagem: string): string[] {
  const ids: unknown[] = Array.isArray(valor) ? valor : [];
  const validos = ids.filter((id) => typeof id === 'string' && id.length <= 100) as string[];
  if (ids.length > limite || validos.length < ids.length) throw new Error(mensagem);
  return [...new Set(validos)].filter(Boolean);
}

function lerValor(entrada: unknown): number {
  const valor = Number(entrada);
  const arredondado = Math.round(valor * 100) / 100;
  // The rounded amount counts: what is stored as 0 would be refused at its next save.
  if (!(arredondado > 0 && valor <= VALOR_MAXIMO)) throw new Error('Valor financeiro inválido');
  return arredondado;
}

const REGRAS: { readonly [C in Categoria]: (pasta: string, registro: Campos<C>) => Campos<C> } = {
  agenda: conferirEvento,
  prazos: conferirTarefa,
  colaboradores: conferirColaborador,
  departamentos: conferirDepartamento,
  financeiro: conferirLancamento,
};

const TIPOS_DE_EVENTO = ['Reunião', 'Audiência', 'Compromisso', 'Cobrança', 'Prazo', 'Outro'];
const ANTECEDENCIAS = ['0', '5', '15', '30', '60', '1440', '2880'];

function conferirEvento(pasta: string, evento: Campos<'agenda'>): Campos<'agenda'> {
  if (!TIPOS_DE_EVENTO.includes(evento.tipo)) throw new Error('Tipo de evento inválido');
  if (!ANTECEDENCIAS.includes(evento.lembreteMinutos)) throw new Error('Antecedência do lembrete inválida');
  if (!['Agendado', 'Realizado', 'Cancelado'].includes(evento.situacao)) throw new Error('Situação do evento inválida');
  if (!momentoReal(evento.inicio) || !momentoReal(evento.fim) || evento.fim <= evento.inicio) {
    throw new Error('Período inválido: término deve ser após o início');
  }
  const equipe = idsDe(pasta, 'colaboradores');
  if (evento.responsavelId && !equipe.has(evento.responsavelId)) throw new Error('Responsável não cadastrado');
  if (!evento.participantesIds.every((id) => equipe.has(id))) throw new Error('Participante não cadastrado');
  if (evento.situacao === 'Realizado' && !evento.resultado) {
    throw new Error('Registre o resultado antes de concluir o evento');
  }
  return evento;
}

/** A local moment that the calendar has: no 30 February, no hour that a clock change skips. */
const momentoReal = (texto: string): boolean =>
  /^\d{4}-\d{2}-\d{2}T\d{2}:\d{2}$/.test(texto) && momentoLocal(new Date(texto)) === texto;

const idsDe = (pasta: string, categoria: Categoria): ReadonlySet<string> =>
  new Set(CADASTROS[categoria].ler(pasta).map(({ id }) => id));

function conferirTarefa(_pasta: string, tarefa: Campos<'prazos'>): Campos<'prazos'> {
  if (!formatoDeData(tarefa.data)) throw new Error('Data inválida');
  return tarefa;
}

function conferirColaborador(pasta: string, colaborador: Campos<'colaboradores'>): Campos<'colaboradores'> {
  const { departamentoId, email } = colaborador;
  if (departamentoId && !idsDe(pasta, 'departamentos').has(departamentoId)) {
    throw new Error('Departamento não cadastrado');
  }
  if (email && !emailValido(email)) throw new Error('E-mail inválido');
  return colaborador;
}

function conferirDepartamento(pasta: string, departamento: Campos<'departamentos'>): Campos<'departamentos'> {
  const { gestorId, gestoresIds } = departamento;
  const equipe = idsDe(pasta, 'colaboradores');
  if (gestorId && !equipe.has(gestorId)) throw new Error('Gestor não cadastrado');
  if (!gestoresIds.every((id) => equipe.has(id))) throw new Error('Um dos gestores não está cadastrado');
  if (!gestorId) return { ...departamento, gestorId: gestoresIds[0] ?? '' };
  return gestoresIds.includes(gestorId) ? departamento : { ...departamento, gestoresIds: [gestorId, ...gestoresIds] };
}

function conferirLancamento(_pasta: string, lancamento: Campos<'financeiro'>): Campos<'financeiro'> {
  const { tipo, situacao, vencimento } = lancamento;
  if (!['Receita', 'Despesa'].includes(tipo)) throw new Error('Tipo financeiro inválido');
  if (!['', 'Pendente', 'Recebido', 'Pago', 'Cancelado'].includes(situacao)) {
    throw new Error('Situação financeira inválida');
  }
  if (situacao === (tipo === 'Receita' ? 'Pago' : 'Recebido')) {
    throw new Error('Situação incompatível com tipo de lançamento');
  }
  if (vencimento && !formatoDeData(vencimento)) throw new Error('Data de vencimento inválida');
  return lancamento;
}
