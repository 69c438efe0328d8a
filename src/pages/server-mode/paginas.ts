/*
 * Maps the key of each page in an office's panel to its menu entry, headings, access rule and
 * loader. Each loader imports its module on demand and resolves to a Desenho, the function that
 * draws the page, so the table itself pulls in no page code. Pages of records go through
 * registros, which sends the data request beside the import. At start-up paginaPedida turns the
 * query string into a key and starts that loader; abrir then sets the session, builds the menu
 * from the same table and hands the pending drawing to navegar.
 */
import {
  BookMarked,
  CalendarClock,
  CalendarDays,
  ChartPie,
  FileInput,
  FilePenLine,
  FileSpreadsheet,
  FolderOpen,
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
import type { Permissao } from '../../shared/server/permissoes.js';
import type { TipoDeRegistro } from '../../shared/server/registros.js';
import { hojePorExtenso } from '../base/formatos.js';
import type { Desenho, EntradaDoMenu } from '../base/moldura.js';
import { lerRegistros } from './registros/ler-registros.js';

/**
 * Adds to a menu entry what is needed to head, guard and load a page. The fields only declare the
 * rules: neither the table nor paginaPedida checks acesso, comProcessos or soCentral.
 */
export interface PaginaDoServidor extends EntradaDoMenu {
  titulo: string;
  subtitulo?: string;
  /** What it shows belongs to lawsuits: whoever opens it needs the right to see those as well. */
  comProcessos?: true;
  /** Whoever holds one of these permissions may open it; managers open all. */
  acesso: 'todos' | 'gestores' | readonly Permissao[];
  /** Its module, read when somebody first goes there. A page without one isn't shown. */
  carregar?: () => Promise<Desenho>;
  /** What only a central server keeps; the office service of a single computer has none of it. */
  soCentral?: true;
}

/** The records are asked for while the module that shows them is still being read. */
function registros(tipo: TipoDeRegistro): Promise<Desenho> {
  // Called before the import so that request and module load overlap; waiting for the module first
  // would add the two delays together. Each call reads afresh, since no result is kept here.
  const primeiros = lerRegistros(tipo);
  // Who may not see them is told so by the page.
  primeiros.catch(() => undefined);
  // The page gets the original promise, which still rejects if the reading failed. The catch above
  // only marks that rejection as handled, because it may arrive while the module is loading and
  // nobody else is listening yet.
  return import('./registros/registros.js').then(({ renderRegistros }) => renderRegistros(tipo, primeiros));
}

/** Every page of an office that lives on a server, in the order of the menu. */
export const PAGINAS_DO_SERVIDOR = {
  dashboard: {
    icone: LayoutDashboard,
    rotulo: 'Painel geral',
    contador: 'contadorAvisos',
    secao: 'PRINCIPAL',
    titulo: 'Painel geral',
    // A getter, so the date is worked out at each read and a panel left open past midnight can
    // show the new day. A plain property, or a spread copy of this entry, would keep the date of
    // the moment it was made.
    get subtitulo() {
      return hojePorExtenso();
    },
    acesso: 'todos',
    // Resolves to the function itself without calling it: drawing waits until the caller has an
    // area to give it. The import runs the module once, and later calls get the same loaded
    // module.
    carregar: () => import('./dashboard.js').then((m) => m.renderDashboard),
  },
  processos: {
    icone: Scale,
    rotulo: 'Processos',
    secao: 'PRINCIPAL',
    titulo: 'Processos',
    acesso: ['processos.visualizar', 'processos.editar'],
    // Shares one module with the other pages of records, and the argument picks the kind. Calling
    // this loader already sends the request for the records, not just for code.
    carregar: () => registros('processos'),
  },
  clientes: {
    icone: Users,
    rotulo: 'Clientes',
    secao: 'PRINCIPAL',
    titulo: 'Clientes',
    acesso: ['clientes.visualizar', 'clientes.editar'],
    carregar: () => registros('clientes'),
  },
  prazos: {
    icone: CalendarClock,
    rotulo: 'Prazos e tarefas',
    secao: 'PRINCIPAL',
    titulo: 'Prazos e tarefas',
    acesso: ['agenda.visualizar'],
    carregar: () => import('./itens/prazos.js').then((m) => m.renderPrazos),
  },
  agenda: {
    icone: CalendarDays,
    rotulo: 'Agenda e calendário',
    secao: 'PRINCIPAL',
    titulo: 'Agenda e calendário',
    acesso: ['agenda.visualizar'],
    carregar: () => import('./itens/agenda.js').then((m) => m.renderAgenda),
  },
  publicacoes: {
    icone: Newspaper,
    rotulo: 'Publicações judiciais',
    secao: 'PRINCIPAL',
    titulo: 'Publicações judiciais',
    subtitulo: 'Cadastradas pela equipe. As novidades do DJEN estão no Painel geral.',
    acesso: ['processos.visualizar'],
    // Unlike the loaders that hand over a render function as it is, this one calls renderItens
    // with a kind, and the result is the drawing. Several entries share this module, so a change
    // to renderItens reaches all of them.
    carregar: () => import('./itens/itens-modulares.js').then((m) => m.renderItens('publicacoes')),
  },
  pesquisas: {
    icone: Search,
    rotulo: 'Pesquisas públicas',
    secao: 'PRINCIPAL',
    titulo: 'Pesquisas públicas',
    subtitulo: 'Encontre processos nas fontes oficiais.',
    acesso: ['pesquisas.utilizar'],
    carregar: () => import('./pesquisas.js').then((m) => m.renderPesquisas),
  },
  documentos: {
    icone: FolderOpen,
    rotulo: 'Documentos',
    secao: 'PRINCIPAL',
    titulo: 'Documentos',
    acesso: ['documentos.visualizar', 'documentos.editar'],
    carregar: () => registros('documentos'),
  },
  minutas: {
    icone: FilePenLine,
    rotulo: 'Minutas',
    secao: 'PRINCIPAL',
    titulo: 'Minutas',
    subtitulo: 'Minutas do escritório.',
    acesso: ['documentos.editar'],
    carregar: () => import('./itens/itens-modulares.js').then((m) => m.renderItens('minutas')),
  },
  gerador: {
    icone: FileInput,
    rotulo: 'Gerador de documentos',
    comProcessos: true,
    secao: 'PRINCIPAL',
    titulo: 'Gerador de documentos',
    subtitulo: 'Preenche um texto com os dados do processo e do cliente.',
    acesso: ['documentos.editar'],
    carregar: () => import('./documentos/gerador.js').then((m) => m.renderGerador),
  },
  biblioteca: {
    icone: BookMarked,
    rotulo: 'Biblioteca',
    secao: 'PRINCIPAL',
    titulo: 'Biblioteca',
    subtitulo: 'Peças, decisões, teses e modelos do escritório.',
    acesso: ['documentos.visualizar', 'documentos.editar'],
    soCentral: true,
    carregar: () => import('./documentos/biblioteca.js').then((m) => m.renderBiblioteca),
  },
  assinaturas: {
    icone: Signature,
    rotulo: 'Assinaturas',
    secao: 'PRINCIPAL',
    titulo: 'Assinaturas',
    subtitulo: 'Quem assinou o quê, e quando.',
    acesso: ['documentos.editar'],
    carregar: () => import('./itens/itens-modulares.js').then((m) => m.renderItens('assinaturas')),
  },
  assistente: {
    icone: Sparkles,
    rotulo: 'Revisor Jurídico IA',
    marca: 'BETA',
    secao: 'PRINCIPAL',
    titulo: 'Revisor Jurídico IA · BETA',
    subtitulo: 'Revisa documentos.',
    acesso: ['ia.utilizar'],
    soCentral: true,
    carregar: () => import('./documentos/assistente.js').then((m) => m.renderAssistente),
  },
  financeiro: {
    icone: Wallet,
    rotulo: 'Financeiro',
    comProcessos: true,
    secao: 'ADMINISTRAÇÃO',
    titulo: 'Financeiro',
    acesso: ['financeiro.visualizar', 'financeiro.editar'],
    carregar: () => import('./financeiro/financeiro.js').then(({ renderFinanceiro }) => renderFinanceiro),
  },
  carteira: {
    icone: ChartPie,
    rotulo: 'Minha Carteira',
    comProcessos: true,
    secao: 'ADMINISTRAÇÃO',
    titulo: 'Minha Carteira',
    subtitulo: 'Recebíveis, inadimplência e resultado.',
    acesso: ['financeiro.visualizar', 'financeiro.editar'],
    soCentral: true,
    // Has the same acesso as the finance page, but soCentral also marks it as belonging to central
    // servers only.
    carregar: () =>
      import('./financeiro/saude-financeira.js').then(({ renderSaudeFinanceira }) => renderSaudeFinanceira),
  },
  captacao: {
    icone: Target,
    rotulo: 'Captação',
    secao: 'ADMINISTRAÇÃO',
    titulo: 'Captação',
    subtitulo: 'Quem procurou o escritório e ainda não é cliente.',
    acesso: ['clientes.visualizar', 'clientes.editar'],
    soCentral: true,
    carregar: () => import('./captacao/captacao.js').then((m) => m.renderCaptacao),
  },
  chat: {
    icone: MessageSquare,
    rotulo: 'Chat interno',
    contador: 'chatUnread',
    secao: 'ADMINISTRAÇÃO',
    titulo: 'Chat interno',
    acesso: 'todos',
    carregar: () => import('../chat/pagina.js').then(({ renderChat }) => renderChat),
  },
  relatorios: {
    icone: FileSpreadsheet,
    rotulo: 'Relatórios',
    secao: 'ADMINISTRAÇÃO',
    titulo: 'Relatórios',
    acesso: 'gestores',
    carregar: () => import('./itens/itens-modulares.js').then((m) => m.renderItens('relatorios')),
  },
  colaboradores: {
    icone: IdCard,
    rotulo: 'Colaboradores',
    secao: 'ADMINISTRAÇÃO',
    titulo: 'Colaboradores',
    subtitulo: 'Quem trabalha no escritório, e o que cada um pode fazer.',
    acesso: 'gestores',
    carregar: () => import('./equipe.js').then((m) => m.renderEquipe),
  },
  departamentos: {
    icone: Network,
    rotulo: 'Departamentos',
    secao: 'ADMINISTRAÇÃO',
    titulo: 'Departamentos',
    acesso: 'gestores',
    carregar: () => import('./itens/itens-modulares.js').then((m) => m.renderItens('departamentos')),
  },
  notificacoes: {
    icone: Megaphone,
    rotulo: 'Notificações internas',
    secao: 'ADMINISTRAÇÃO',
    titulo: 'Notificações internas',
    subtitulo: 'Avisos entre gerentes: só eles os leem. Para avisar toda a equipe, use o chat interno.',
    acesso: 'gestores',
    carregar: () => import('./itens/itens-modulares.js').then((m) => m.renderItens('notificacoes')),
  },
  migracao: {
    icone: Import,
    rotulo: 'Migração de dados',
    secao: 'ADMINISTRAÇÃO',
    titulo: 'Migração de dados',
    subtitulo: 'Traga para o escritório o que está neste computador.',
    acesso: 'gestores',
    carregar: () => import('./migracao-para-o-servidor.js').then((m) => m.renderMigracao),
  },
  configuracoes: {
    icone: Settings,
    rotulo: 'Configurações',
    secao: 'ADMINISTRAÇÃO',
    titulo: 'Configurações',
    acesso: 'gestores',
    carregar: () => import('./itens/itens-modulares.js').then((m) => m.renderItens('configuracoes')),
  },
} satisfies Record<string, PaginaDoServidor>;

/**
 * The exact keys survive because the table is checked with satisfies; annotating it as a Record of
 * strings would widen this type to plain string. A new entry above joins the type by itself.
 */
export type ChaveDoServidor = keyof typeof PAGINAS_DO_SERVIDOR;

/** The page that an address names; reading it begins at once. */
export function paginaPedida(endereco: string): { chave: string; desenho?: Promise<Desenho> } {
  // Expects the query string alone, with or without its question mark: "?modulo=clientes" gives
  // "clientes". Given a whole address, the text before the question mark would become part of the
  // first parameter's name and modulo wouldn't be found.
  const modulo = new URLSearchParams(endereco).get('modulo') ?? '';
  // The key comes from the address and can be any text. A Map holds just the table's own entries,
  // whereas indexing the object with a word such as "constructor" would find an inherited member.
  const paginas = new Map<string, PaginaDoServidor>(Object.entries(PAGINAS_DO_SERVIDOR));
  // Falls back to the dashboard for a missing, empty or unknown key, and for a page without a
  // loader. So "?modulo=prazos" gives "prazos", while "?modulo=abc" gives "dashboard".
  const chave = paginas.get(modulo)?.carregar ? modulo : 'dashboard';
  // The promise is returned without being awaited, so loading runs beside whatever the caller does
  // next. No right is checked at this point: abrir passes the drawing on only if ePagina accepts
  // the key once the session is known.
  return { chave, desenho: paginas.get(chave)?.carregar?.() };
}
