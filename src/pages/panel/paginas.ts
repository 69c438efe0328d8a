/*
 * Holds one table with what the panel knows about its pages: the menu entry, the heading, when a
 * page has to be drawn again and which data it waits for. The router hands the whole table to the
 * frame at the start, while the code that draws a page is read only once its `carregar` is called.
 * The keys are more than names inside the program: the router writes them into the address as
 * `modulo`, and other modules navigate by them, so a renamed key breaks links and calls elsewhere.
 */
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
import { hojePorExtenso } from '../base/formatos.js';
import type { Desenho, EntradaDoMenu } from '../base/moldura.js';

/**
 * Adds to a menu entry what is needed once the page is opened. Icon, label, section, counter and
 * mark belong to the entry itself. The optional flags have `true` as their type, so a page either
 * carries one or leaves it out; `false` doesn't compile.
 */
export interface Pagina extends EntradaDoMenu {
  /**
   * The heading may differ from the menu's label: the lawsuits are “Processos” in the menu and
   * “Gestão de processos” above the page.
   */
  titulo: string;
  /**
   * May be a getter, as on the dashboard, so it is to be read when the heading is written and not
   * kept from earlier.
   */
  subtitulo?: string;
  /** Its module, read when somebody first goes there. */
  carregar(): Promise<Desenho>;
  /** What it is about of that which other pages only look something up in: without it, it doesn't open. */
  precisa?: readonly ('clientes' | 'colaboradores' | 'departamentos' | 'financeiro' | 'agenda')[];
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
    // Worked out at each reading. A plain string would keep the date on which this module was
    // loaded, and a panel left open overnight would show yesterday. Copying the entry with a
    // spread would freeze it in the same way.
    get subtitulo() {
      return hojePorExtenso();
    },
    // Resolves to the drawing function without calling it; whoever asked for it calls it with the
    // area to fill. Repeated calls get the same module, since the module system keeps what it has
    // loaded. A failed import isn't caught here and reaches the caller as a rejection.
    carregar: () => import('./inicio/painel-geral.js').then(({ renderDashboard }) => renderDashboard),
    periodo: true,
    doDia: true,
  },
  processos: {
    icone: Scale,
    rotulo: 'Processos',
    secao: 'PRINCIPAL',
    titulo: 'Gestão de processos',
    carregar: () => import('./cadastros/processos.js').then(({ renderProcessos }) => renderProcessos),
    periodo: true,
  },
  clientes: {
    icone: Users,
    rotulo: 'Clientes',
    secao: 'PRINCIPAL',
    titulo: 'Clientes',
    carregar: () => import('./cadastros/clientes.js').then(({ renderClientes }) => renderClientes),
    precisa: ['clientes'],
  },
  prazos: {
    icone: CalendarClock,
    rotulo: 'Prazos e tarefas',
    secao: 'PRINCIPAL',
    titulo: 'Prazos e tarefas',
    // The key is `prazos` though the module speaks of `tarefas`: records are stored and pages
    // opened under `prazos`, so the key has to stay as it is.
    carregar: () => import('./tarefas/tarefas.js').then(({ renderTarefas }) => renderTarefas),
    periodo: true,
    doDia: true,
  },
  agenda: {
    icone: CalendarDays,
    rotulo: 'Agenda e calendário',
    secao: 'PRINCIPAL',
    titulo: 'Agenda e calendário',
    // The path is relative to this module, not to the page in the browser; moving this file means
    // changing the paths of the whole table.
    carregar: () => import('../agenda-finance/agenda/agenda-ui.js').then(({ renderAgenda }) => renderAgenda),
    precisa: ['agenda'],
    doDia: true,
  },
  publicacoes: {
    icone: Newspaper,
    contador: 'contadorPublicacoes',
    rotulo: 'Publicações judiciais',
    secao: 'PRINCIPAL',
    titulo: 'Publicações judiciais',
    carregar: () => import('../research/publicacoes/publicacoes.js').then(({ renderPublicacoes }) => renderPublicacoes),
  },
  pesquisas: {
    icone: Search,
    rotulo: 'Pesquisas públicas',
    secao: 'PRINCIPAL',
    titulo: 'Pesquisas públicas',
    carregar: () => import('../research/busca/pesquisas-simples.js').then((modulo) => modulo.renderPesquisasSimples),
  },
  documentos: {
    icone: FolderOpen,
    rotulo: 'Documentos',
    secao: 'PRINCIPAL',
    titulo: 'Documentos',
    carregar: () => import('./cadastros/documentos.js').then(({ renderDocumentos }) => renderDocumentos),
    periodo: true,
  },
  minutas: {
    icone: FilePenLine,
    rotulo: 'Gerador de documentos',
    secao: 'PRINCIPAL',
    titulo: 'Gerador de documentos',
    carregar: () => import('../documents/minutas.js').then(({ renderMinutas }) => renderMinutas),
  },
  assinaturas: {
    icone: Signature,
    rotulo: 'Imagem da assinatura',
    secao: 'PRINCIPAL',
    titulo: 'Imagem da assinatura',
    carregar: () => import('../documents/assinaturas.js').then(({ renderAssinaturas }) => renderAssinaturas),
  },
  assistente: {
    icone: Sparkles,
    rotulo: 'Revisor Jurídico IA',
    marca: 'BETA',
    secao: 'PRINCIPAL',
    titulo: 'Revisor Jurídico IA · BETA',
    subtitulo: 'Lê um documento e sugere correções.',
    carregar: () => import('../documents/assistente-ui.js').then(({ renderAssistente }) => renderAssistente),
  },
  financeiro: {
    icone: Wallet,
    rotulo: 'Financeiro',
    secao: 'ADMINISTRAÇÃO',
    titulo: 'Financeiro',
    carregar: () =>
      import('../agenda-finance/financeiro/financeiro.js').then(({ renderFinanceiro }) => renderFinanceiro),
    periodo: true,
    doDia: true,
    precisa: ['financeiro'],
  },
  carteira: {
    icone: ChartPie,
    rotulo: 'Minha Carteira',
    secao: 'ADMINISTRAÇÃO',
    titulo: 'Minha Carteira',
    subtitulo: 'Análises do escritório: resultado, recebíveis, clientes e processos.',
    // The figures come from the money, yet the departments are needed as well: with only one of
    // the two in `precisa` fulfilled, the page doesn't open.
    carregar: () =>
      import('../agenda-finance/carteira/carteira-ui.js').then(({ renderCarteiraNova }) => renderCarteiraNova),
    periodo: true,
    doDia: true,
    precisa: ['financeiro', 'departamentos'],
  },
  relatorios: {
    icone: FileSpreadsheet,
    rotulo: 'Relatórios',
    secao: 'ADMINISTRAÇÃO',
    titulo: 'Relatórios',
    // Asks for four of the five kinds of data that `precisa` knows; only `agenda` is left out.
    carregar: () =>
      import('../agenda-finance/relatorios/relatorios.js').then(({ renderRelatorios }) => renderRelatorios),
    periodo: true,
    doDia: true,
    precisa: ['clientes', 'colaboradores', 'departamentos', 'financeiro'],
  },
  colaboradores: {
    icone: IdCard,
    rotulo: 'Colaboradores',
    secao: 'ADMINISTRAÇÃO',
    titulo: 'Colaboradores',
    carregar: () => import('./cadastros/colaboradores.js').then(({ renderColaboradores }) => renderColaboradores),
    doDia: true,
    precisa: ['colaboradores', 'departamentos'],
  },
  departamentos: {
    icone: Network,
    rotulo: 'Departamentos',
    secao: 'ADMINISTRAÇÃO',
    titulo: 'Departamentos',
    // Needs the same two kinds as the page of the colleagues, so these two pages open or stay shut
    // under the same condition.
    carregar: () => import('./cadastros/departamentos.js').then(({ renderDepartamentos }) => renderDepartamentos),
    precisa: ['colaboradores', 'departamentos'],
  },
  notificacoes: {
    icone: Bell,
    contador: 'contadorAvisos',
    rotulo: 'Notificações internas',
    secao: 'ADMINISTRAÇÃO',
    titulo: 'Notificações internas',
    subtitulo: 'Só neste computador.',
    carregar: () => import('./cadastros/notificacoes.js').then(({ renderNotificacoes }) => renderNotificacoes),
    precisa: ['colaboradores'],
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
    carregar: () => import('./configuracoes/configuracoes.js').then(({ renderConfiguracoes }) => renderConfiguracoes),
  },
  admin_global: {
    icone: ShieldCheck,
    rotulo: 'Administração da Plataforma',
    secao: 'ADMINISTRAÇÃO',
    titulo: 'Administração da Plataforma',
    // Without a session of the administration the dashboard opens instead. Neither page used as a
    // substitute has a `semAdministracao` of its own, so the replacement ends after one step; a
    // substitute that had one could lead on to another, or round in a circle.
    carregar: () => import('../administration/administracao-global.js').then((m) => m.renderAdministracaoGlobal),
    semAdministracao: 'dashboard',
  },
  monitoramento: {
    icone: Radar,
    rotulo: 'Central de monitoramento',
    secao: 'ADMINISTRAÇÃO',
    titulo: 'Central de monitoramento',
    subtitulo: 'Novidades que alguém do escritório precisa conferir.',
    carregar: () => import('../research/central/central-monitoramento.js').then((m) => m.renderCentralMonitoramento),
    semAdministracao: 'publicacoes',
  },
} satisfies Record<string, Pagina>;

/**
 * The exact union of the keys above, so a new entry extends it by itself. This rests on
 * `satisfies`: with the table annotated as `Record<string, Pagina>`, this would be plain `string`
 * and a mistyped key would compile. The price is that each entry keeps its own narrow type, so an
 * optional field can be read for just any key only after the entry is taken as a `Pagina`.
 */
export type ChavePagina = keyof typeof PAGINAS;
