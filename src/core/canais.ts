import type {
  ApontamentoHoras,
  Aviso,
  Cadastros,
  Cancelado,
  Categoria,
  Cliente,
  ConfiguracaoEscritorio,
  Dados,
  EscopoRepositorio,
  ItemRepositorio,
  LancamentoFinanceiro,
  ModeloFluxo,
  Processo,
  SolicitacaoDocumento,
  Sucesso,
  Tarefa,
} from '../shared/acervo.js';
import type { EstadoAcessoLocal, SessaoOperacional } from '../shared/acesso.js';
import type {
  AtualizacaoIniciada,
  EstadoAtualizacao,
  NovaVersao,
  VerificacaoDeAtualizacao,
} from '../shared/atualizacao.js';
import type {
  BackupRestaurado,
  BackupVerificado,
  EstadoBackupAutomatico,
  RelatorioIntegridade,
} from '../shared/backup.js';
import type { AnaliseMigracao, PorCampo, ResultadoMigracao } from '../shared/migracao.js';

/** Who may ask: everyone, or only the signed-in local owner outside server mode. */
type Guarda = 'livre' | 'local';

/** One request that a page can make. The function type exists only for the compiler. */
interface Canal<F extends Funcao = Funcao> {
  readonly canal: string;
  readonly guarda: Guarda;
  readonly tipo?: F;
}
// biome-ignore lint/suspicious/noExplicitAny: a function of any arguments is what a row may describe
type Funcao = (...argumentos: any[]) => unknown;

const livre = <F extends Funcao>(canal: string): Canal<F> => ({ canal, guarda: 'livre' });
const local = <F extends Funcao>(canal: string): Canal<F> => ({ canal, guarda: 'local' });

/** Every request of the pages: the bridge, the registry, the guards and their types come from this table. */
export const CANAIS = {
  statusLocal: livre<() => EstadoAcessoLocal>('local:status'),
  definirEmailProprietario: livre<(email: string) => true>('local:definirEmail'),
  criarContaLocal: livre<(senha: string, lembrar?: boolean) => true>('local:criar'),
  entrarLocal: livre<(email: string, senha: string, lembrar?: boolean) => true>('local:entrar'),
  sairLocal: livre<() => true>('local:sair'),
  esquecerAcessoLocal: livre<() => true>('local:esquecer'),
  alterarSenhaLocal: livre<(atual: string, nova: string) => true>('local:alterarSenha'),

  atualizacaoStatus: livre<() => EstadoAtualizacao>('atualizacao:status'),
  atualizacaoVerificar: livre<() => VerificacaoDeAtualizacao>('atualizacao:verificar'),
  atualizacaoInstalar: livre<() => AtualizacaoIniciada>('atualizacao:instalar'),

  operacionalRegistrar:
    livre<(dados: { email: string; nome: string; senha: string }) => unknown>('operacional:registrar'),
  operacionalLogin: livre<(dados: { email: string; senha: string }) => SessaoOperacional>('operacional:login'),
  operacionalStatus: livre<() => SessaoOperacional>('operacional:status'),
  operacionalSair: livre<() => { saiu: true }>('operacional:sair'),

  listarProcessos: local<() => readonly Processo[]>('processos:listar'),
  salvarProcesso: local<(dados: Dados<Processo>) => Processo>('processos:salvar'),
  atualizarProcesso: local<(dados: Dados<Processo>) => Processo>('processos:atualizar'),
  excluirProcesso: local<(id: string) => Sucesso>('processos:excluir'),
  abrirLinkTribunal: local<(id: string) => { aberto: true }>('processos:abrirTribunal'),

  listarClientes: local<() => readonly Cliente[]>('clientes:listar'),
  salvarCliente: local<(dados: Dados<Cliente>) => Cliente>('clientes:salvar'),
  excluirCliente: local<(id: string) => Sucesso>('clientes:excluir'),
  abrirWhatsApp: local<(telefone: string, mensagem: string) => void>('contato:whatsapp'),

  listarRegistros: local<<C extends Categoria>(categoria: C) => readonly Cadastros[C][]>('cadastros:listar'),
  salvarRegistro:
    local<<C extends Categoria>(categoria: C, dados: Dados<Cadastros[C]>) => Cadastros[C]>('cadastros:salvar'),
  excluirRegistro: local<(categoria: Categoria, id: string) => Sucesso>('cadastros:excluir'),

  obterConfiguracao: local<() => ConfiguracaoEscritorio>('config:obter'),
  salvarConfiguracao: local<(dados: Partial<ConfiguracaoEscritorio>) => ConfiguracaoEscritorio>('config:salvar'),
  salvarParcelamento:
    local<(dados: Dados<LancamentoFinanceiro> & { parcelas?: number | string }) => readonly LancamentoFinanceiro[]>(
      'financeiro:parcelar',
    ),

  criarChecklist:
    local<(processoId: string, responsavelId: string, data: string) => readonly Tarefa[]>('tarefas:checklist'),
  listarNotificacoes:
    local<(colaboradorId: string) => readonly Pick<Tarefa, 'id' | 'titulo' | 'data' | 'processoId' | 'status'>[]>(
      'tarefas:notificacoes',
    ),
  anexarTarefa: local<(id: string) => Tarefa | Cancelado>('tarefas:anexar'),
  baixarTarefa: local<(id: string) => Sucesso | Cancelado>('tarefas:baixar'),
  abrirTarefa: local<(id: string) => Sucesso>('tarefas:abrir'),

  listarAvisos: local<(destinatarioId: string) => readonly Aviso[]>('avisos:listar'),
  marcarAviso: local<(id: string, destinatarioId: string) => Aviso>('avisos:marcar'),
  criarAviso: local<(dados: Partial<Aviso>) => Aviso>('avisos:criar'),

  listarTempos: local<() => readonly ApontamentoHoras[]>('tempo:listar'),
  salvarTempo: local<(dados: Partial<ApontamentoHoras>) => ApontamentoHoras>('tempo:salvar'),

  listarFluxos: local<() => readonly ModeloFluxo[]>('fluxos:listar'),
  salvarFluxo: local<(modelo: Partial<ModeloFluxo>) => ModeloFluxo>('fluxos:salvar'),
  excluirFluxo: local<(id: string) => { removido: true }>('fluxos:excluir'),
  aplicarFluxo:
    local<
      (dados: { modeloId: string; processoId: string; responsavelId: string; inicio: string }) => readonly Tarefa[]
    >('fluxos:aplicar'),

  listarDocumentos: local<(processoId: string) => readonly SolicitacaoDocumento[]>('documentos:listar'),
  listarTodosDocumentos: local<() => readonly SolicitacaoDocumento[]>('documentos:listarTodos'),
  solicitarDocumento:
    local<(dados: { processoId: string; nome: string; observacao?: string }) => SolicitacaoDocumento>(
      'documentos:solicitar',
    ),
  atualizarStatusDocumento:
    local<(dados: AlvoDocumento & { status: string }) => SolicitacaoDocumento>('documentos:atualizarStatus'),
  excluirDocumento: local<(dados: AlvoDocumento) => Sucesso>('documentos:excluir'),

  anexarArquivo: local<(dados: AlvoDocumento) => SolicitacaoDocumento | Cancelado>('anexos:anexar'),
  baixarAnexo: local<(dados: AlvoDocumento) => Sucesso | Cancelado>('anexos:baixar'),
  abrirAnexo: local<(dados: AlvoDocumento) => Sucesso>('anexos:abrir'),
  removerAnexo: local<(dados: AlvoDocumento) => Sucesso>('anexos:remover'),

  repositorioListar:
    local<(escopo: EscopoRepositorio, entidadeId: string) => readonly ResumoRepositorio[]>('repositorio:listar'),
  repositorioAnexar:
    local<(escopo: EscopoRepositorio, entidadeId: string, meta?: MetaRepositorio) => ItemRepositorio | Cancelado>(
      'repositorio:anexar',
    ),
  repositorioAbrir:
    local<(escopo: EscopoRepositorio, entidadeId: string, arquivoId: string) => Sucesso>('repositorio:abrir'),
  repositorioBaixar:
    local<(escopo: EscopoRepositorio, entidadeId: string, arquivoId: string) => Sucesso | Cancelado>(
      'repositorio:baixar',
    ),
  repositorioArquivar:
    local<(escopo: EscopoRepositorio, entidadeId: string, arquivoId: string) => Sucesso>('repositorio:arquivar'),

  exportarBackup: local<(senha: string) => Sucesso | Cancelado>('backup:exportar'),
  importarBackup: local<(senha: string, legado?: boolean) => BackupRestaurado | Cancelado>('backup:importar'),
  verificarBackup: local<(senha: string) => BackupVerificado | Cancelado>('backup:verificar'),
  ativarBackupAutomatico: local<(senha: string) => EstadoBackupAutomatico>('backup:autoAtivar'),
  desativarBackupAutomatico: local<() => { ativo: false; ultimo: string | null }>('backup:autoDesativar'),
  statusBackupAutomatico: local<() => EstadoBackupAutomatico>('backup:autoStatus'),
  abrirPastaBackupAutomatico: local<() => string>('backup:autoAbrirPasta'),
  verificarIntegridade: local<() => RelatorioIntegridade>('integridade:verificar'),

  previsualizarMigracao: local<() => AnaliseMigracao | Cancelado>('migracao:previsualizar'),
  mapearMigracao: local<(token: string, mapeamento: PorCampo) => AnaliseMigracao>('migracao:mapear'),
  revisarMigracao:
    local<(token: string, linha: number, campos: PorCampo | null, descartar?: boolean) => AnaliseMigracao>(
      'migracao:revisar',
    ),
  confirmarMigracao: local<(token: string) => ResultadoMigracao>('migracao:importar'),
} as const satisfies Record<string, Canal>;

interface AlvoDocumento {
  processoId: string;
  documentoId: string;
}
export type ResumoRepositorio = Pick<
  ItemRepositorio,
  'id' | 'nome' | 'tipo' | 'categoria' | 'criadoEm' | 'versao' | 'ativo' | 'tamanho' | 'setor'
>;
interface MetaRepositorio {
  categoria?: string;
  setor?: string;
  nomePersonalizado?: string;
}

/** Events that the core pushes to the pages, by the name of the bridge method that subscribes to them. */
export interface Eventos {
  atualizacaoAoPronta: NovaVersao;
}
export const EVENTOS = {
  atualizacaoAoPronta: 'atualizacao:pronta',
} as const satisfies Record<keyof Eventos, string>;

export type Metodo = keyof typeof CANAIS;
type FuncaoDe<M extends Metodo> = NonNullable<(typeof CANAIS)[M]['tipo']>;

/** A request as its handler sees it: the window that asked is the parent of dialogs. */
export interface Pedido<J = unknown> {
  janela: J;
}

type Desconhecidos<A extends unknown[]> = { [I in keyof A]: unknown };

/** The handlers of some requests. What a page sends is unknown until the handler has checked it. */
export type Atendentes<M extends Metodo> = {
  readonly [K in M]: (
    pedido: Pedido,
    ...argumentos: Desconhecidos<Parameters<FuncaoDe<K>>>
  ) => ReturnType<FuncaoDe<K>> | Promise<ReturnType<FuncaoDe<K>>>;
};

type Prometida<F> = F extends (...argumentos: infer A) => infer R ? (...argumentos: A) => Promise<R> : never;

/** The object `vestorin` of the pages. */
export type Ponte = {
  readonly [M in Exclude<Metodo, 'listarRegistros' | 'salvarRegistro'>]: Prometida<FuncaoDe<M>>;
} & {
  readonly [E in keyof Eventos]: (aoReceber: (dados: Eventos[E]) => void) => () => void;
} & {
  // Written out, since a generic function loses its parameter when its type is mapped.
  listarRegistros<C extends Categoria>(categoria: C): Promise<readonly Cadastros[C][]>;
  salvarRegistro<C extends Categoria>(categoria: C, dados: Dados<Cadastros[C]>): Promise<Cadastros[C]>;
};
