/*
 * Builds a large fictional office in memory and writes it to a folder as JSON, one file to a
 * collection. Records are worked out from their index, so names, numbers and amounts come out the
 * same on each run, while ids are random and the dates of events and entries move with today.
 * Colleagues and clients are made first, because a lawsuit copies their ids and names; tasks,
 * events, entries and document requests then take theirs from the lawsuits. The lists are written
 * straight to disk without the store's saving functions, so the creators here must return complete
 * records themselves.
 */
import { randomUUID } from 'node:crypto';
import { join } from 'node:path';
import { gravarJson } from '../src/disk/json.js';
import * as cnj from '../src/shared/cnj.js';
import { hoje } from '../src/shared/datas.js';
import { validoDocumento } from '../src/shared/identificadores.js';
import { TIPOS_DE_EVENTO, VestorinPainelAgenda } from '../src/shared/store/agenda.js';
import type { SolicitacaoDocumento } from '../src/shared/store/arquivos.js';
import type { Colaborador, EventoAgenda, LancamentoFinanceiro, Tarefa } from '../src/shared/store/cadastros.js';
import type { Cliente } from '../src/shared/store/clientes.js';
import type { Processo } from '../src/shared/store/processos.js';
import { valores } from '../src/store/processos/previsao-honorarios.js';

const NOMES = ['Ana', 'Antônio', 'Beatriz', 'Carlos', 'Cláudia', 'Débora', 'Eduardo', 'Fátima', 'João', 'Luísa'];
const SOBRENOMES = ['Almeida', 'Araújo', 'Barbosa', 'Conceição', 'Ferreira', 'Gonçalves', 'Lima', 'Moura', 'Souza'];
const AREAS = ['Civil', 'Trabalhista', 'Tributária', 'Família', 'Previdenciária'];
const DOCUMENTOS = ['Procuração assinada', 'Comprovante de residência', 'Contrato social', 'Carteira de trabalho'];
const TAREFAS = ['Revisar a contestação', 'Ligar para o cliente', 'Conferir a publicação', 'Preparar a audiência'];
const CRIADO_EM = '2024-03-11T13:20:45.120Z';

const criar = <T>(quantos: number, um: (indice: number) => T): T[] => Array.from({ length: quantos }, (_, i) => um(i));
/**
 * Wraps round at the end: index 12 in a list of ten gives the item at 2. The list must not be
 * empty, since the remainder would be NaN and the assertion would hide an undefined.
 */
const ciclo = <T>(lista: readonly T[], indice: number): T => lista[indice % lista.length]!;
/**
 * A function and not a constant, so that each record that spreads it gets an id of its own.
 */
const carimbos = () => ({ id: randomUUID(), criadoEm: CRIADO_EM, atualizadoEm: CRIADO_EM });
/**
 * Date.UTC carries surplus days into the following months: index 31 asks for 32 January and gives
 * 2024-02-01. The range ends at index 699, 2025-11-30, and then starts over. Building and printing
 * both in UTC keeps the time zone from shifting the day.
 */
const dia = (indice: number): string => new Date(Date.UTC(2024, 0, 1 + (indice % 700))).toISOString().slice(0, 10);

/**
 * Counts like an odometer: the first name changes at each index, the surnames every 10, 90 and
 * 810. Index 95 gives Débora Almeida Araújo Almeida. With ten first names and nine surnames, names
 * repeat only after 7290 indexes, more than the clients need.
 */
const nomeDePessoa = (indice: number): string => {
  const sobrenome = (passo: number) => ciclo(SOBRENOMES, Math.floor(indice / passo));
  return `${ciclo(NOMES, indice)} ${sobrenome(10)} ${sobrenome(90)} ${sobrenome(810)}`;
};

/** Of all pairs of check digits, one is right. */
const cpf = (indice: number): string =>
  criar(100, (digitos) => `${100_000_000 + indice * 7919}${String(digitos).padStart(2, '0')}`).find(validoDocumento)!;

/**
 * Seven digits of sequence, the check digits, then eleven digits of origin. Index 0 gives the
 * sequence 0000001; the check digits are worked out from both parts, so changing either one keeps
 * the number consistent.
 */
export function numeroJudicial(indice: number): string {
  const sequencial = String(indice + 1).padStart(7, '0');
  const origem = '20248190001';
  return cnj.formatar(sequencial + cnj.digitosVerificadores(sequencial, origem) + origem);
}

/**
 * Steps of 37 change first name and surname together from one colleague to the next. Colleague 1
 * therefore bears the same name as client 37, so people are told apart by id, not by name.
 */
const criarColaborador = (indice: number): Colaborador => ({
  ...carimbos(),
  nome: nomeDePessoa(indice * 37),
  email: `advogado${indice}@escritorio.com.br`,
  funcao: 'Advogado(a)',
  departamento: '',
  departamentoId: '',
  telefone: '(21) 2222-0000',
  status: 'Ativo',
  observacoes: '',
});

const criarCliente = (indice: number): Cliente => ({
  ...carimbos(),
  nome: nomeDePessoa(indice),
  documento: cpf(indice),
  endereco: 'Rua das Laranjeiras',
  cep: '22240-003',
  numero: String(indice + 1),
  complemento: 'Apto. 302',
  bairro: 'Laranjeiras',
  cidade: 'Rio de Janeiro',
  uf: 'RJ',
  email: `cliente${indice}@exemplo.com.br`,
  telefone: '(21) 99999-0000',
  nacionalidade: 'Brasileira',
  estadoCivil: 'Casado(a)',
  profissao: 'Comerciante',
  rg: '',
  orgaoEmissor: '',
  representante: '',
  representanteCargo: '',
  representanteCpf: '',
  representanteRg: '',
  representantePoderes: '',
  observacoes: '',
});

/**
 * Names are copied next to the ids, so both must come from the same client and colleague. The
 * result of valores is spread last and would win over a field of the same name above it.
 */
const criarProcesso = (indice: number, cliente: Cliente, responsavel: Colaborador): Processo => ({
  ...carimbos(),
  numeroInterno: indice + 1,
  numero: numeroJudicial(indice),
  cliente: cliente.nome,
  clienteId: cliente.id,
  juizo: `${(indice % 50) + 1}ª Vara da Comarca da Capital`,
  linkTribunal: 'https://www.tjrj.jus.br/consulta',
  responsavelId: responsavel.id,
  responsavel: responsavel.nome,
  advogadosIds: [],
  area: ciclo(AREAS, indice),
  departamento: '',
  status: 'Em andamento',
  supervisor: '',
  abertura: dia(indice),
  observacoes: 'Cliente pede notícias por telefone, sempre à tarde.',
  riscoPerda: 'Possível',
  ...valores({ valorCausa: 10_000 + indice, percentualHonorarios: 20 }),
});

const criarTarefa = (indice: number, processo: Processo): Tarefa => ({
  ...carimbos(),
  titulo: ciclo(TAREFAS, indice),
  processoId: processo.id,
  responsavel: processo.responsavel,
  data: dia(indice),
  hora: '14:00',
  status: indice % 3 ? 'Concluído' : 'Aberto',
  prioridade: 'Normal',
  descricao: '',
  responsavelId: processo.responsavelId,
});

/** Events from a year ago to a year ahead, some 14 a day. */
function criarEvento(indice: number, processo: Processo): EventoAgenda {
  // Offsets run from -350 to 349, so index 350 falls on today.
  const data = VestorinPainelAgenda.mover(hoje(), (indice % 700) - 350);
  // Hours go from 08 to 17. As 700 is a multiple of ten, events on the same day also share their
  // hour: indexes 3 and 703 both start at 11:00.
  const hora = String(8 + (indice % 10)).padStart(2, '0');
  // Dates are compared as text, which follows the calendar because year, month and day stand in
  // that order. One past event in five stays scheduled.
  const realizado = data < hoje() && indice % 5 > 0;
  return {
    ...carimbos(),
    titulo: `${ciclo(TAREFAS, indice)} — ${processo.cliente}`,
    tipo: ciclo(TIPOS_DE_EVENTO, indice),
    inicio: `${data}T${hora}:00`,
    fim: `${data}T${hora}:45`,
    responsavelId: processo.responsavelId,
    participantesIds: [],
    processoId: processo.id,
    local: 'Fórum Central, sala 302',
    descricao: '',
    situacao: realizado ? 'Realizado' : 'Agendado',
    resultado: realizado ? 'Sem acordo.' : '',
    lembreteMinutos: '15',
  };
}

/** Entries from two years ago to a year ahead; of those that are past, one in forty is still due. */
function criarLancamento(indice: number, processo: Processo): LancamentoFinanceiro {
  const vencimento = VestorinPainelAgenda.mover(hoje(), (indice % 1100) - 730);
  // Two entries in three are income; type, category, description and the word for settled all
  // follow from this.
  const receita = indice % 3 > 0;
  const liquidado = vencimento < hoje() && indice % 40 > 0;
  // Index 1234 is worth 150 + 237 + 0.34 = 387.34, so the amounts have cents to add up.
  return {
    ...carimbos(),
    descricao: receita ? 'Honorários contratuais' : 'Custas e diligências',
    tipo: receita ? 'Receita' : 'Despesa',
    valor: 150 + (indice % 997) + (indice % 100) / 100,
    vencimento,
    situacao: liquidado ? (receita ? 'Recebido' : 'Pago') : 'Pendente',
    categoria: receita ? 'Honorários' : 'Custas',
    processoId: indice % 50 ? processo.id : '',
    observacoes: '',
    grupoId: '',
    numeroParcela: String((indice % 12) + 1),
    totalParcelas: '12',
    valorTotal: '',
    dataLiquidacao: liquidado ? vencimento : '',
  };
}

const criarSolicitacao = (indice: number, processo: Processo): SolicitacaoDocumento => ({
  ...carimbos(),
  processoId: processo.id,
  nome: ciclo(DOCUMENTOS, indice),
  observacao: 'Cópia legível, frente e verso',
  status: 'Pendente',
  recebidoEm: null,
});

/** A made-up office of the size that everything has to stay fast with. */
export function criarEscritorioGrande(pasta: string): void {
  const colaboradores = criar(20, criarColaborador);
  const clientes = criar(3000, criarCliente);
  // With 5000 lawsuits for 3000 clients, the first 2000 clients get two and the others one; each
  // colleague answers for 250.
  const processos = criar(5000, (i) => criarProcesso(i, ciclo(clientes, i), ciclo(colaboradores, i)));
  // Entries step through the lawsuits by seven, which shares no factor with 5000, so ten fall to
  // each. Since every fiftieth entry is left without a lawsuit, the lawsuits whose index is a
  // multiple of 50 end up with none.
  const colecoes = {
    'cadastro-colaboradores.json': colaboradores,
    'cadastro-clientes.json': clientes,
    'processos-demo.json': processos,
    'cadastro-prazos.json': criar(10_000, (i) => criarTarefa(i, ciclo(processos, i))),
    'cadastro-agenda.json': criar(10_000, (i) => criarEvento(i, ciclo(processos, i))),
    'cadastro-financeiro.json': criar(50_000, (i) => criarLancamento(i, ciclo(processos, i * 7))),
    'documentos-demo.json': criar(5000, (i) => criarSolicitacao(i, ciclo(processos, i))),
  };
  for (const [nome, lista] of Object.entries(colecoes)) gravarJson(join(pasta, nome), lista);
}
