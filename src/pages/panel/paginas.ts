import {
  Bell,
  CalendarClock,
  CalendarDays,
  ChartPie,
  FilePenLine,
  FileSpreadsheet,
  FolderOpen,
  IdCard,
  Import,
  LayoutDashboard,
  Network,
  Newspaper,
  Radar,
  Scale,
  Search,
  Settings,
  ShieldCheck,
  Signature,
  Sparkles,
  Users,
  Wallet,
} from 'lucide';
import { dataPorExtenso } from '../../shared/datas.js';
import type { Desenho, EntradaDoMenu } from '../base/moldura.js';

export interface Pagina extends EntradaDoMenu {
  titulo: string;
  subtitulo: string;
  /** Its module, read when somebody first goes there. */
  carregar(): Promise<Desenho>;
  /** Whether the chosen period narrows it down. */
  periodo?: true;
  /** Says what is due today, late or to come: another day draws it anew. */
  doDia?: true;
  /** Not in the menu, and opened only with a session of the administration: this page takes its place without one. */
  semAdministracao?: 'dashboard' | 'publicacoes';
}

/** Every page of the panel, in the order of the menu: menu, headers and the list of pictures are made from it. */
export const PAGINAS = {
  dashboard: {
    icone: LayoutDashboard,
    rotulo: 'Painel geral',
    secao: 'PRINCIPAL',
    titulo: 'Painel geral',
    get subtitulo() {
      const dia = new Date();
      return `${dia.toLocaleDateString('pt-BR', { weekday: 'long' })}, ${dataPorExtenso(dia)}`;
    },
    carregar: () => import('./inicio/painel-geral.js').then(({ renderDashboard }) => renderDashboard),
    periodo: true,
    doDia: true,
  },
  processos: {
    icone: Scale,
    rotulo: 'Processos',
    secao: 'PRINCIPAL',
    titulo: 'Gestão de Processos',
    subtitulo: 'Processos e números internos sequenciais.',
    carregar: () => import('./cadastros/processos.js').then(({ renderProcessos }) => renderProcessos),
    periodo: true,
  },
  clientes: {
    icone: Users,
    rotulo: 'Clientes',
    secao: 'PRINCIPAL',
    titulo: 'Clientes',
    subtitulo: 'Cadastros, vínculos processuais e contatos.',
    carregar: () => import('./cadastros/clientes.js').then(({ renderClientes }) => renderClientes),
  },
  prazos: {
    icone: CalendarClock,
    rotulo: 'Prazos e tarefas',
    secao: 'PRINCIPAL',
    titulo: 'Prazos e tarefas',
    subtitulo: 'Prazos, responsáveis e acompanhamento de atividades.',
    carregar: () => import('./tarefas/tarefas.js').then(({ renderTarefas }) => renderTarefas),
    periodo: true,
    doDia: true,
  },
  agenda: {
    icone: CalendarDays,
    rotulo: 'Agenda e calendário',
    secao: 'PRINCIPAL',
    titulo: 'Agenda e calendário',
    subtitulo: 'Reuniões, compromissos, tarefas, histórico e próximos eventos.',
    carregar: () => import('../agenda-finance/agenda/agenda-ui.js').then(({ renderAgenda }) => renderAgenda),
    doDia: true,
  },
  publicacoes: {
    icone: Newspaper,
    contador: 'contadorPublicacoes',
    rotulo: 'Publicações judiciais',
    secao: 'PRINCIPAL',
    titulo: 'Publicações judiciais',
    subtitulo: 'Caixa de entrada, tratamento e histórico de publicações DJEN.',
    carregar: () => import('../research/publicacoes/publicacoes.js').then(({ renderPublicacoes }) => renderPublicacoes),
  },
  pesquisas: {
    icone: Search,
    rotulo: 'Pesquisas públicas',
    secao: 'PRINCIPAL',
    titulo: 'Pesquisas públicas',
    subtitulo: 'Consultas pontuais a fontes oficiais e autorizadas.',
    carregar: () => import('../research/busca/pesquisas-simples.js').then((modulo) => modulo.renderPesquisasSimples),
  },
  documentos: {
    icone: FolderOpen,
    rotulo: 'Documentos',
    secao: 'PRINCIPAL',
    titulo: 'Documentos',
    subtitulo: 'Solicitações e pendências vinculadas aos processos.',
    carregar: () => import('./cadastros/documentos.js').then(({ renderDocumentos }) => renderDocumentos),
    periodo: true,
  },
  minutas: {
    icone: FilePenLine,
    rotulo: 'Gerador de documentos',
    secao: 'PRINCIPAL',
    titulo: 'Gerador de documentos',
    subtitulo: 'Modelos, edição e exportação de minutas.',
    carregar: () => import('../documents/minutas.js').then(({ renderMinutas }) => renderMinutas),
  },
  assinaturas: {
    icone: Signature,
    rotulo: 'Assinatura digital',
    secao: 'PRINCIPAL',
    titulo: 'Minha assinatura digital',
    subtitulo: 'Desenhe, envie ou gere uma representação visual pessoal da sua assinatura.',
    carregar: () => import('../documents/assinaturas.js').then(({ renderAssinaturas }) => renderAssinaturas),
  },
  assistente: {
    icone: Sparkles,
    rotulo: 'Revisor Jurídico IA',
    marca: 'BETA',
    secao: 'PRINCIPAL',
    titulo: 'Revisor Jurídico IA · BETA',
    subtitulo: 'Revisão de documentos, pesquisa jurídica e conferência de jurisprudência com fontes.',
    carregar: () => import('../documents/assistente-ui.js').then(({ renderAssistente }) => renderAssistente),
  },
  financeiro: {
    icone: Wallet,
    rotulo: 'Financeiro',
    secao: 'ADMINISTRAÇÃO',
    titulo: 'Financeiro',
    subtitulo: 'Lançamentos, valores a receber e a pagar e cobranças.',
    carregar: () =>
      import('../agenda-finance/financeiro/financeiro.js').then(({ renderFinanceiro }) => renderFinanceiro),
    periodo: true,
    doDia: true,
  },
  carteira: {
    icone: ChartPie,
    rotulo: 'Minha Carteira',
    secao: 'ADMINISTRAÇÃO',
    titulo: 'Minha Carteira',
    subtitulo: 'Análises do escritório: resultado, recebíveis, clientes e processos.',
    carregar: () =>
      import('../agenda-finance/carteira/carteira-ui.js').then(({ renderCarteiraNova }) => renderCarteiraNova),
    periodo: true,
    doDia: true,
  },
  relatorios: {
    icone: FileSpreadsheet,
    rotulo: 'Relatórios',
    secao: 'ADMINISTRAÇÃO',
    titulo: 'Relatórios',
    subtitulo: 'Indicadores, análises e exportação de informações.',
    carregar: () =>
      import('../agenda-finance/relatorios/relatorios.js').then(({ renderRelatorios }) => renderRelatorios),
    periodo: true,
    doDia: true,
  },
  colaboradores: {
    icone: IdCard,
    rotulo: 'Colaboradores',
    secao: 'ADMINISTRAÇÃO',
    titulo: 'Colaboradores',
    subtitulo: 'Equipe e vínculos com os departamentos.',
    carregar: () => import('./cadastros/colaboradores.js').then(({ renderColaboradores }) => renderColaboradores),
    doDia: true,
  },
  departamentos: {
    icone: Network,
    rotulo: 'Departamentos',
    secao: 'ADMINISTRAÇÃO',
    titulo: 'Departamentos',
    subtitulo: 'Áreas, gestores e equipes.',
    carregar: () => import('./cadastros/departamentos.js').then(({ renderDepartamentos }) => renderDepartamentos),
  },
  notificacoes: {
    icone: Bell,
    contador: 'contadorAvisos',
    rotulo: 'Notificações internas',
    secao: 'ADMINISTRAÇÃO',
    titulo: 'Notificações internas',
    subtitulo: 'Avisos locais de tarefas atribuídas; não são enviados a outras contas.',
    carregar: () => import('./cadastros/notificacoes.js').then(({ renderNotificacoes }) => renderNotificacoes),
  },
  migracao: {
    icone: Import,
    rotulo: 'Migração de dados',
    secao: 'ADMINISTRAÇÃO',
    titulo: 'Migração de dados',
    subtitulo: 'Traga os processos de outro sistema.',
    carregar: () => import('./migracao/migracao.js').then(({ renderMigracao }) => renderMigracao),
  },
  configuracoes: {
    icone: Settings,
    rotulo: 'Configurações e backup',
    secao: 'ADMINISTRAÇÃO',
    titulo: 'Configurações e backup',
    subtitulo: 'Identificação do escritório e cópias de segurança.',
    carregar: () => import('./configuracoes/configuracoes.js').then(({ renderConfiguracoes }) => renderConfiguracoes),
  },
  admin_global: {
    icone: ShieldCheck,
    rotulo: 'Administração da Plataforma',
    secao: 'ADMINISTRAÇÃO',
    titulo: 'Administração da Plataforma',
    subtitulo: 'Área privativa de contas autorizadas pelo servidor.',
    carregar: () => import('../administration/administracao-global.js').then((m) => m.renderAdministracaoGlobal),
    semAdministracao: 'dashboard',
  },
  monitoramento: {
    icone: Radar,
    rotulo: 'Central de monitoramento',
    secao: 'ADMINISTRAÇÃO',
    titulo: 'Central de monitoramento',
    subtitulo: 'Agenda e triagem de novidades com conferência humana — modo pré-API.',
    carregar: () => import('../research/central/central-monitoramento.js').then((m) => m.renderCentralMonitoramento),
    semAdministracao: 'publicacoes',
  },
} satisfies Record<string, Pagina>;

export type ChavePagina = keyof typeof PAGINAS;
