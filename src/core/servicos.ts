import { atendentesDePrazos } from '../agenda-finance/prazos/atendentes.js';
import { atendentesDeRelatorios } from '../agenda-finance/relatorios/atendentes.js';
import { criar as criarClienteOperacional } from '../client/cliente-operacional.js';
import { criarTribunais } from '../consultation/assistida/tribunais.js';
import { criarAlertasDeProcessos } from '../consultation/monitoramento/alertas-processos.js';
import { criarMonitoramento } from '../consultation/monitoramento/monitoramento.js';
import { terminarEscritas } from '../disco/arquivo.js';
import { criar as criarAssinaturas } from '../documents/identidade/assinaturas-visuais.js';
import { atendentesDeIdentidade } from '../documents/identidade/atendentes.js';
import { criar as criarIdentidade } from '../documents/identidade/identidade-documentos.js';
import { atendentesDeModelosProprios } from '../documents/preenchimento/atendentes.js';
import { atendentesDePesquisa } from '../research/atendentes.js';
import { atendentesDoBanco } from '../research/banco/atendentes.js';
import { criar as criarBanco } from '../research/banco/banco-processos.js';
import { atendentesDeFontes } from '../research/fontes/atendentes.js';
import { atendentesDeDatajud } from '../research/fontes/datajud/atendentes.js';
import { criar as criarDatajud } from '../research/fontes/datajud/datajud.js';
import { aliasSugerido, resolverAlias } from '../research/fontes/datajud/indices.js';
import { atendentesDeMni } from '../research/fontes/mni/atendentes.js';
import { criar as criarMni } from '../research/fontes/mni/mni.js';
import { aceitaCNJ, consultarPiloto } from '../research/fontes/pilotos.js';
import { djen } from '../research/fontes/pontuais.js';
import { atendentesDoProvedor } from '../research/fontes/provedor/atendentes.js';
import { criar as criarProvedor } from '../research/fontes/provedor/provedor.js';
import { criarOrquestrador } from '../research/orquestrador-judicial.js';
import { comOrigem, type OpcoesPesquisa } from '../research/pesquisa/opcoes.js';
import { pesquisar } from '../research/pesquisa/pesquisar.js';
import { aguardarVez } from '../research/rede.js';
import { identificar } from '../research/situacao/situacao.js';
import { atendentesDeTribunais } from '../research/tribunais/atendentes.js';
import { validarBusca } from '../research/tribunais/busca.js';
import { doNumero, obter } from '../research/tribunais/catalogo.js';
import { enderecoConsulta, ordemConsultas } from '../research/tribunais/destino.js';
import { nomeDoSistema } from '../research/tribunais/sistemas.js';
import type { DadosDoEvento, EVENTOS } from '../shared/ponte.js';
import type {
  AbrirCaminho,
  AbrirEndereco,
  Avisar,
  Copiar,
  Dialogos,
  ImprimirPdf,
  ProtecaoDeSegredos,
} from '../shared/sistema.js';
import type { AbrirTela } from '../shared/tela-tribunal.js';
import { mensagemDe } from '../shared/texto.js';
import { atendentesDeArquivos } from '../store/arquivos/atendentes.js';
import { modelosDoEscritorio } from '../store/arquivos/repositorio.js';
import { atendentesDeBackup } from '../store/backup/atendentes.js';
import { criar as criarBackupAutomatico } from '../store/backup/backup-local-automatico.js';
import { atendentesDeCadastros } from '../store/cadastros/atendentes.js';
import { salvar } from '../store/cadastros/cadastros.js';
import { conciliarGestoresExistentes } from '../store/cadastros/equipe.js';
import { atendentesDeClientes } from '../store/clientes/atendentes.js';
import * as conversao from '../store/clientes/conversao.js';
import { COLECOES } from '../store/colecoes.js';
import { atendentesDoEscritorio } from '../store/escritorio/atendentes.js';
import { obterConfiguracao } from '../store/escritorio/configuracao.js';
import { atendentesDeMigracao } from '../store/importacao/atendentes.js';
import { atendentesDeProcessos } from '../store/processos/atendentes.js';
import { recuperarDados } from '../store/recuperacao.js';
import { entrarComAcessoSalvo } from './acesso/acesso-salvo.js';
import { atendentesDeAcesso } from './acesso/atendentes.js';
import { chaveLembrada, criar as criarCredenciais } from './acesso/credenciais-seguras.js';
import type { SessaoLocal } from './acesso/sessao.js';
import { atendentesDeAtualizacao } from './atualizacao/atendentes.js';
import type { Configuracao } from './configuracao.js';
import { comoFrase } from './falhas.js';
import { criarPorta } from './porta.js';

export interface Ambiente {
  /** The data folder; every store and service keeps its files there. */
  pasta: string;
  configuracao: Configuracao;
  empacotado: boolean;
  /** The version that runs. */
  versao: string;
  /** Starts a program that outlives the application; fails when it doesn't start. */
  executar(programa: string, argumentos: readonly string[]): Promise<void>;
  /** Pushes an event to every open window. */
  empurrar<E extends keyof typeof EVENTOS>(evento: E, dados: DadosDoEvento<E>): void;
  /** Brings the window to the front, or opens one. */
  trazerParaFrente(): void;
  /** Quits as soon as the page that asked for it has its answer. */
  sair(): void;
  dialogos: Dialogos;
  abrirCaminho: AbrirCaminho;
  abrirEndereco: AbrirEndereco;
  /** Shows a file in the system's file manager. */
  revelar(caminho: string): Promise<void>;
  /** Opens a court's page out of sight. */
  abrirTela: AbrirTela;
  avisar: Avisar;
  copiar: Copiar;
  imprimirPdf: ImprimirPdf;
  protecao: ProtecaoDeSegredos;
}

/**
 * Creates every service of the core once, in the order in which they need one another, and answers the door of the
 * pages. A new service gets its line in its place.
 */
export function criarServicos(contexto: Ambiente) {
  const { pasta, configuracao } = contexto;
  const sessao: SessaoLocal = { ativa: false };
  const aoSair: (() => unknown)[] = [];
  const aoEncerrar: (() => unknown)[] = [];
  const recados: string[] = [];

  const credenciais = criarCredenciais(contexto);
  configuracao.openaiApiKey = chaveLembrada(credenciais) ?? configuracao.openaiApiKey;
  const alertas = criarAlertasDeProcessos({ pasta, avisar: criarAvisoDeNovidade(contexto) });
  const banco = criarBanco({ base: pasta, aoMudar: alertas.alertarMudancas });
  const datajud = criarDatajud(contexto);
  const mni = criarMni(contexto);
  const tribunais = criarTribunais({
    ...contexto,
    banco,
    identificar,
    aguardarVez,
    catalogo: { doNumero, obter, validarBusca, enderecoConsulta, ordemConsultas, nomeDoSistema },
  });
  aoSair.push(tribunais.limpar);
  // What the engine reaches besides the public sources. The updater of followed lawsuits copies it.
  const opcoesPesquisa: OpcoesPesquisa = {
    ...tribunais.paraPesquisa,
    labHabilitado: datajud.habilitado,
    consultaDatajud: datajud.buscarProfundo,
    consultaMNI: mni.consultarPorCNJ,
    temAcessoMNI: mni.temAcesso,
    consultaBanco: (numero) => semFalhar(() => banco.cache_item(numero)),
  };
  const consultas = criarOrquestrador({
    opcoesPesquisa,
    exigirDatajud: datajud.apenasLab,
    aoConcluir: (resultado) => banco.registrarResultado(resultado, { origem: 'pesquisa' }),
  });
  aoSair.push(consultas.limparSessao);
  const monitoramento = criarMonitoramento({
    pasta,
    colecoes: COLECOES,
    escritorio: {
      processos: () => COLECOES.processos.ler(pasta),
      colaboradores: () => COLECOES.colaboradores.ler(pasta),
      salvarTarefa: (dados) => salvar(pasta, 'prazos', dados),
    },
    alertas,
    banco,
    pesquisar: (pedido, { origem }) => pesquisar(pedido, comOrigem(opcoesPesquisa, origem)),
    ...tribunais.paraAtualizacao,
    consultarDjen: djen,
    datajud: { ...datajud, aliasSugerido, resolverAlias },
    servicosPiloto: { aceitaCNJ, consultar: consultarPiloto },
    entrou: () => sessao.ativa,
  });
  aoEncerrar.push(monitoramento.parar);
  const backupAutomatico = criarBackupAutomatico({ pasta, comoFrase });
  aoSair.push(backupAutomatico.desativar);
  aoEncerrar.push(backupAutomatico.desativar, terminarEscritas);
  const operacional = criarClienteOperacional(contexto);
  const identidade = criarIdentidade({ pasta, colecao: COLECOES.identidade });
  const assinaturas = criarAssinaturas({ pasta, colecao: COLECOES.assinaturas });
  const escritorio = {
    processos: () => COLECOES.processos.ler(pasta),
    clientes: () => COLECOES.clientes.ler(pasta),
    configuracao: () => obterConfiguracao(pasta),
    identidade: identidade.obter,
  };

  if (!configuracao.centralUrl) {
    recados.push(...recuperarDados(pasta));
    converterClientes(pasta);
    conciliarGestores(pasta);
    entrarComAcessoSalvo(pasta, credenciais, sessao);
    monitoramento.iniciar();
  }

  const doEscritorio = { ...contexto, dialogos: enquantoEntrou(contexto.dialogos, sessao) };
  const atender = criarPorta(
    {
      ...atendentesDeAcesso({ pasta, configuracao, sessao, credenciais, operacional, aoSair }),
      ...atendentesDeAtualizacao(contexto),
      ...atendentesDeProcessos(contexto),
      ...atendentesDeClientes(contexto),
      ...atendentesDeCadastros(contexto),
      ...atendentesDePrazos({ pasta, calendarios: COLECOES.calendarios }),
      ...atendentesDeRelatorios(doEscritorio),
      ...atendentesDoEscritorio(contexto),
      ...atendentesDeArquivos(doEscritorio),
      ...atendentesDeModelosProprios({ ...doEscritorio, modelos: modelosDoEscritorio(pasta), escritorio }),
      ...atendentesDeIdentidade({ identidade, assinaturas }),
      ...atendentesDeBackup({ ...doEscritorio, automatico: backupAutomatico, recados }),
      ...atendentesDeMigracao(doEscritorio),
      ...atendentesDeTribunais(),
      ...tribunais.atendentes,
      ...atendentesDeFontes(contexto),
      ...atendentesDeMni({ ...doEscritorio, mni }),
      ...atendentesDoProvedor(criarProvedor({ ...contexto, cofreDisponivel: credenciais.disponivel })),
      ...atendentesDoBanco({ banco }),
      ...atendentesDePesquisa({ consultas, datajud }),
      ...atendentesDeDatajud(datajud),
      ...monitoramento.atendentes,
    },
    { configuracao, sessao },
  );
  return { atender, aoEncerrar };
}

/** News that the desktop can't show still stands in the alert box. */
const criarAvisoDeNovidade =
  ({ avisar, trazerParaFrente }: Ambiente) =>
  (corpo: string): void =>
    void avisar({
      titulo: 'Vestorin — novidade em processo monitorado',
      corpo,
      aoClicar: trazerParaFrente,
    }).catch(() => undefined);

/** A bank that can't be read refuses its own requests; searches go on without it. */
function semFalhar<T>(ler: () => T): T | null {
  try {
    return ler();
  } catch {
    return null;
  }
}

/** A dialog may still be open when the owner signs out: whatever somebody then chooses in it counts as nothing. */
function enquantoEntrou(dialogos: Dialogos, sessao: SessaoLocal): Dialogos {
  const conferir = (escolhido: string | undefined) => (sessao.ativa ? escolhido : undefined);
  return {
    abrir: (opcoes) => dialogos.abrir(opcoes).then(conferir),
    salvar: (opcoes) => dialogos.salvar(opcoes).then(conferir),
  };
}

/** Only a conversion that was cut short stops the start: after any other failure the files are as they were. */
function converterClientes(pasta: string): void {
  try {
    conversao.executar(pasta);
  } catch (erro) {
    if (conversao.pendente(pasta)) throw erro;
    console.warn('Clientes de versões anteriores requerem revisão:', mensagemDe(erro));
  }
}

function conciliarGestores(pasta: string): void {
  try {
    conciliarGestoresExistentes(pasta);
  } catch (erro) {
    console.warn('Vínculos de gestores existentes requerem revisão:', mensagemDe(erro));
  }
}
