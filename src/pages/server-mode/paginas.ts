import {
  BookMarked,
  CalendarClock,
  CalendarDays,
  ChartPie,
  FileInput,
  FilePenLine,
  FileSpreadsheet,
  FolderOpen,
  HeartPulse,
  IdCard,
  Import,
  LayoutDashboard,
  Megaphone,
  MessageSquare,
  Network,
  Newspaper,
  Scale,
  Search,
  Settings,
  Signature,
  Sparkles,
  Target,
  Users,
  Wallet,
} from 'lucide';
import type { Permissao } from '../../shared/permissoes.js';
import type { EntradaDoMenu } from '../base/moldura.js';
import type { Desenho } from '../panel/paginas.js';
import { autorizacao, gestor } from './sessao.js';

export interface PaginaDoServidor extends EntradaDoMenu {
  titulo: string;
  subtitulo: string;
  /** Whoever holds one of these permissions may open it; managers open all. */
  acesso: 'todos' | 'gestores' | readonly Permissao[];
  /** Its module, read when somebody first goes there. A page without one isn't shown. */
  carregar?: () => Promise<Desenho>;
  /** Reached from another page only. */
  foraDoMenu?: true;
}

/** Every page of an office that lives on a server, in the order of the menu. */
export const PAGINAS_DO_SERVIDOR = {
  dashboard: {
    icone: LayoutDashboard,
    rotulo: 'Painel geral',
    secao: 'PRINCIPAL',
    titulo: 'Painel geral',
    subtitulo: 'O que há no escritório e o que mudou por último.',
    acesso: 'todos',
  },
  processos: {
    icone: Scale,
    rotulo: 'Processos',
    secao: 'PRINCIPAL',
    titulo: 'Gestão de Processos',
    subtitulo: 'Registros processuais do escritório no servidor.',
    acesso: ['processos.visualizar', 'processos.editar'],
  },
  clientes: {
    icone: Users,
    rotulo: 'Clientes',
    secao: 'PRINCIPAL',
    titulo: 'Clientes',
    subtitulo: 'Clientes cadastrados no escritório.',
    acesso: ['clientes.visualizar', 'clientes.editar'],
  },
  captacao: {
    icone: Target,
    rotulo: 'Captação (CRM)',
    secao: 'PRINCIPAL',
    titulo: 'Captação (CRM)',
    subtitulo: 'Funil de leads, origem e conversão em clientes.',
    acesso: ['clientes.visualizar', 'clientes.editar'],
  },
  documentos: {
    icone: FolderOpen,
    rotulo: 'Documentos',
    secao: 'PRINCIPAL',
    titulo: 'Documentos',
    subtitulo: 'Registros documentais autorizados.',
    acesso: ['documentos.visualizar', 'documentos.editar'],
  },
  biblioteca: {
    icone: BookMarked,
    rotulo: 'Biblioteca viva',
    secao: 'PRINCIPAL',
    titulo: 'Biblioteca viva',
    subtitulo: 'Peças, decisões, teses e modelos do escritório.',
    acesso: ['documentos.visualizar', 'documentos.editar'],
  },
  minutas: {
    icone: FilePenLine,
    rotulo: 'Gerador de documentos',
    secao: 'PRINCIPAL',
    titulo: 'Gerador de documentos',
    subtitulo: 'Modelos, minutas, Word e PDF.',
    acesso: ['documentos.editar'],
  },
  gerador: {
    icone: FileInput,
    rotulo: 'Gerador (dados do processo)',
    secao: 'PRINCIPAL',
    titulo: 'Gerador com dados do processo',
    subtitulo: 'Peças e documentos preenchidos com os dados do processo.',
    acesso: ['documentos.editar'],
  },
  assistente: {
    icone: Sparkles,
    rotulo: 'Revisor Jurídico IA',
    marca: 'BETA',
    secao: 'PRINCIPAL',
    titulo: 'Revisor Jurídico IA · BETA',
    subtitulo: 'Análise e revisão jurídica com conferência humana.',
    acesso: ['ia.utilizar'],
  },
  assinaturas: {
    icone: Signature,
    rotulo: 'Assinatura digital',
    secao: 'PRINCIPAL',
    titulo: 'Assinatura digital',
    subtitulo: 'Representação visual de assinatura.',
    acesso: ['documentos.editar'],
  },
  migracao: {
    icone: Import,
    rotulo: 'Migração de dados',
    secao: 'PRINCIPAL',
    titulo: 'Migração de dados',
    subtitulo: 'Importação não destrutiva, com conferência e autorização.',
    acesso: 'gestores',
  },
  pesquisas: {
    icone: Search,
    rotulo: 'Pesquisas públicas',
    secao: 'PRINCIPAL',
    titulo: 'Pesquisas públicas',
    subtitulo: 'Consultas a fontes públicas oficiais.',
    acesso: ['pesquisas.utilizar'],
  },
  publicacoes: {
    icone: Newspaper,
    rotulo: 'Publicações judiciais',
    secao: 'PRINCIPAL',
    titulo: 'Publicações judiciais',
    subtitulo: 'Publicações e histórico de acompanhamento.',
    acesso: ['processos.visualizar'],
  },
  prazos: {
    icone: CalendarClock,
    rotulo: 'Prazos e tarefas',
    secao: 'PRINCIPAL',
    titulo: 'Prazos e tarefas',
    subtitulo: 'Agenda de providências e prazos.',
    acesso: ['agenda.visualizar'],
  },
  agenda: {
    icone: CalendarDays,
    rotulo: 'Agenda e calendário',
    secao: 'PRINCIPAL',
    titulo: 'Agenda e calendário',
    subtitulo: 'Compromissos e eventos.',
    acesso: ['agenda.visualizar'],
  },
  colaboradores: {
    icone: IdCard,
    rotulo: 'Colaboradores',
    secao: 'ADMINISTRAÇÃO',
    titulo: 'Colaboradores',
    subtitulo: 'Membros do escritório e o que cada um pode fazer.',
    acesso: 'gestores',
  },
  departamentos: {
    icone: Network,
    rotulo: 'Departamentos',
    secao: 'ADMINISTRAÇÃO',
    titulo: 'Departamentos',
    subtitulo: 'Equipes e responsáveis.',
    acesso: 'gestores',
  },
  financeiro: {
    icone: Wallet,
    rotulo: 'Financeiro',
    secao: 'ADMINISTRAÇÃO',
    titulo: 'Financeiro',
    subtitulo: 'Lançamentos financeiros e honorários.',
    acesso: ['financeiro.visualizar', 'financeiro.editar'],
  },
  saudeFinanceira: {
    icone: HeartPulse,
    rotulo: 'Saúde financeira',
    secao: 'ADMINISTRAÇÃO',
    titulo: 'Saúde financeira',
    subtitulo: 'Painel preditivo: recebíveis, inadimplência, rentabilidade.',
    acesso: ['financeiro.visualizar', 'financeiro.editar'],
    foraDoMenu: true,
  },
  carteira: {
    icone: ChartPie,
    rotulo: 'Minha Carteira',
    secao: 'ADMINISTRAÇÃO',
    titulo: 'Minha Carteira',
    subtitulo: 'Painel financeiro: resultado, recebíveis, inadimplência e rentabilidade.',
    acesso: ['financeiro.visualizar'],
  },
  chat: {
    icone: MessageSquare,
    rotulo: 'Chat interno',
    contador: 'chatUnread',
    secao: 'ADMINISTRAÇÃO',
    titulo: 'Chat interno',
    subtitulo: 'Mensagens individuais e grupos do escritório.',
    acesso: 'todos',
  },
  notificacoes: {
    icone: Megaphone,
    rotulo: 'Notificações internas',
    contador: 'contadorAvisos',
    secao: 'ADMINISTRAÇÃO',
    titulo: 'Notificações internas',
    subtitulo: 'Alertas destinados aos colaboradores.',
    acesso: 'gestores',
  },
  relatorios: {
    icone: FileSpreadsheet,
    rotulo: 'Relatórios',
    secao: 'ADMINISTRAÇÃO',
    titulo: 'Relatórios',
    subtitulo: 'Relatórios de gestão.',
    acesso: 'gestores',
  },
  configuracoes: {
    icone: Settings,
    rotulo: 'Configurações e backup',
    secao: 'ADMINISTRAÇÃO',
    titulo: 'Configurações e backup',
    subtitulo: 'Configurações, proteção e recuperação de dados.',
    acesso: 'gestores',
  },
} satisfies Record<string, PaginaDoServidor>;

export type ChaveDoServidor = keyof typeof PAGINAS_DO_SERVIDOR;

export const paginaDoServidor = (chave: ChaveDoServidor): PaginaDoServidor => PAGINAS_DO_SERVIDOR[chave];

/** Whether a key names a page that exists. */
export const ePaginaDoServidor = (chave: string | null): chave is ChaveDoServidor =>
  chave !== null &&
  Object.hasOwn(PAGINAS_DO_SERVIDOR, chave) &&
  paginaDoServidor(chave as ChaveDoServidor).carregar !== undefined;

export function podeAbrir(chave: ChaveDoServidor): boolean {
  const { acesso } = paginaDoServidor(chave);
  if (acesso === 'todos') return true;
  return acesso === 'gestores' ? gestor() : autorizacao(...acesso);
}
