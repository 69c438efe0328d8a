import { formatarCNJ } from '../../../shared/cnj.js';
import type { ItemModular, TipoDeItem } from '../../../shared/server/itens-modulares.js';
import type { Campo } from '../../base/campos.js';
import { dataEscrita, money } from '../../base/formatos.js';

/** What the pages of shared items say of each kind, and what its form asks for besides title and description. */

interface Modulo {
  lista: string;
  titulos: { novo: string; edicao: string };
  campos: readonly Campo[];
  /** The field whose day its list goes by; the latest comes first. */
  data?: string;
  /** What may become of one, where its list has to know; any other word is as good elsewhere. */
  situacoes?: readonly (readonly [guardada: string, nome: string])[];
  /** It holds what came from desktops, and nothing else. */
  soCopias?: true;
}

const linha = (chave: string, rotulo: string, colunas = 6): Campo => ({ chave, rotulo, colunas, limite: 500 });
const texto = (chave: string, rotulo: string): Campo => ({ chave, rotulo, tipo: 'paragrafo', limite: 2_000 });
const dia = (chave: string, rotulo: string): Campo => ({ chave, rotulo, tipo: 'date' });
const hora = (chave: string, rotulo: string): Campo => ({ chave, rotulo, tipo: 'datetime-local' });
const RESPONSAVEL = linha('responsavel', 'Responsável');

const ANDAMENTO = [
  ['ativo', 'Em aberto'],
  ['em andamento', 'Em andamento'],
  ['concluído', 'Concluído'],
  ['cancelado', 'Cancelado'],
] as const;

const MODULOS_NA_TELA = {
  minutas: {
    lista: 'Minutas do escritório',
    titulos: { novo: 'Nova minuta', edicao: 'Editar minuta' },
    campos: [
      linha('processo', 'Número do processo'),
      linha('tipo', 'Tipo de peça'),
      { ...texto('texto', 'Texto da minuta'), limite: 180_000, linhas: 16 },
      RESPONSAVEL,
    ],
  },
  assinaturas: {
    lista: 'Assinaturas do escritório',
    titulos: { novo: 'Nova assinatura', edicao: 'Editar assinatura' },
    campos: [
      linha('documento', 'Documento'),
      linha('signatario', 'Signatário'),
      dia('data', 'Data'),
      texto('observacao', 'Observação'),
    ],
    data: 'data',
  },
  publicacoes: {
    lista: 'Publicações do escritório',
    titulos: { novo: 'Nova publicação', edicao: 'Editar publicação' },
    campos: [
      linha('numeroCNJ', 'Número CNJ'),
      dia('dataPublicacao', 'Data da publicação'),
      linha('fonte', 'Fonte'),
      linha('responsavel', 'Responsável'),
      texto('texto', 'Texto'),
    ],
    data: 'dataPublicacao',
  },
  prazos: {
    lista: 'Prazos',
    titulos: { novo: 'Novo prazo', edicao: 'Editar prazo' },
    campos: [
      linha('numeroCNJ', 'Número CNJ'),
      dia('vencimento', 'Prazo'),
      RESPONSAVEL,
      linha('prioridade', 'Prioridade'),
    ],
    situacoes: ANDAMENTO,
  },
  tarefas: {
    lista: 'Tarefas',
    titulos: { novo: 'Nova tarefa', edicao: 'Editar tarefa' },
    campos: [linha('numeroCNJ', 'Número CNJ'), dia('vencimento', 'Prazo'), RESPONSAVEL],
    situacoes: ANDAMENTO,
  },
  agenda: {
    lista: 'Compromissos do escritório',
    titulos: { novo: 'Novo compromisso', edicao: 'Editar compromisso' },
    campos: [hora('inicio', 'Início'), hora('fim', 'Término'), linha('local', 'Local'), RESPONSAVEL],
    situacoes: [
      ['ativo', 'Marcado'],
      ['concluído', 'Realizado'],
      ['cancelado', 'Cancelado'],
    ],
  },
  departamentos: {
    lista: 'Departamentos do escritório',
    titulos: { novo: 'Novo departamento', edicao: 'Editar departamento' },
    campos: [linha('responsavel', 'Gestor'), linha('equipe', 'Equipe')],
  },
  financeiro: {
    lista: 'Lançamentos copiados',
    titulos: { novo: 'Novo lançamento', edicao: 'Editar lançamento' },
    campos: [dia('vencimento', 'Vencimento')],
    data: 'vencimento',
    soCopias: true,
  },
  notificacoes: {
    lista: 'Avisos do escritório',
    titulos: { novo: 'Novo aviso', edicao: 'Editar aviso' },
    campos: [linha('destinatarios', 'Destinatários', 12), texto('texto', 'Mensagem')],
  },
  relatorios: {
    lista: 'Relatórios do escritório',
    titulos: { novo: 'Novo relatório', edicao: 'Editar relatório' },
    campos: [linha('periodo', 'Período'), texto('resultado', 'Resultado')],
  },
  configuracoes: {
    lista: 'Configurações do escritório',
    titulos: { novo: 'Nova configuração', edicao: 'Editar configuração' },
    campos: [linha('chave', 'Nome'), linha('valor', 'Valor')],
  },
} satisfies Partial<Record<TipoDeItem, Modulo>>;

export type ModuloNaTela = keyof typeof MODULOS_NA_TELA;

export const moduloNaTela = (tipo: ModuloNaTela): Modulo => MODULOS_NA_TELA[tipo];

/** The state of an item, in the words that its form offers for it. */
export function situacaoDe(tipo: ModuloNaTela, { situacao }: Pick<ItemModular, 'situacao'>): string {
  const guardada = situacao || 'ativo';
  return moduloNaTela(tipo).situacoes?.find(([outra]) => outra === guardada)?.[1] ?? guardada;
}

/** Fields that only copies from a desktop have. */
const DA_COPIA: Readonly<Record<string, string>> = {
  categoria: 'Categoria',
  criadoEm: 'Criado em',
  atualizadoEm: 'Atualizado em',
  data: 'Data',
  dataLiquidacao: 'Data da liquidação',
  hora: 'Hora',
  lembreteMinutos: 'Lembrete (minutos antes)',
  numeroParcela: 'Parcela',
  observacoes: 'Observações',
  prioridade: 'Prioridade',
  processo: 'Processo',
  resultado: 'Resultado',
  tipo: 'Tipo',
  totalParcelas: 'Total de parcelas',
  valor: 'Valor',
  valorTotal: 'Valor total',
  vencimento: 'Vencimento',
};

const DINHEIRO = ['valor', 'valorTotal'];

/** A copied department goes by its name: its title is what the desktop says about it. */
export const tituloDe = ({ titulo, dados, origem }: ItemModular): string =>
  (origem && !dados.titulo && dados.nome) || titulo;

/**
 * Dates are kept as forms send them, lawsuits' numbers often as mere digits, and amounts only in copies; whatever else
 * people typed stays as it is.
 */
function legivel(chave: string, valor: string, copiado: boolean): string {
  if (copiado && DINHEIRO.includes(chave) && /^\d+(\.\d+)?$/.test(valor)) return money(valor);
  return dataEscrita(formatarCNJ(valor));
}

/** What an item says beside its title, with the names of its fields; links to records of a desktop say nothing. */
export function camposDe(
  tipo: ModuloNaTela,
  { dados, origem }: Pick<ItemModular, 'dados' | 'origem'>,
): [rotulo: string, valor: string][] {
  const rotulos = new Map(moduloNaTela(tipo).campos.map(({ chave, rotulo }) => [chave, rotulo]));
  return Object.entries(dados).flatMap(([chave, valor]) => {
    const rotulo = rotulos.get(chave) ?? DA_COPIA[chave];
    return rotulo && valor ? [[rotulo, legivel(chave, valor, Boolean(origem))]] : [];
  });
}
