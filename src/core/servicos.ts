/*
 * Wires the desktop core together: it creates the services, prepares local data when no central
 * server is configured, and merges the handlers of each area into one door for the pages. Control
 * then runs from `atender` to a handler and on to the services captured here. They share the
 * mutable `sessao`, the list `recados` and a configuration whose key and administration address
 * are read live. The caller also receives `aoEncerrar`, the steps for shutting down.
 */
import { lerEstado } from '../admin-servidor/arquivos.js';
import { atendentesDePrazos } from '../agenda-finance/prazos/atendentes.js';
import { atendentesDeRelatorios } from '../agenda-finance/relatorios/atendentes.js';
import { criar as criarServicoLocal } from '../client/administracao-integrada.js';
import { atendentesDeArquivosDoServidor } from '../client/arquivos.js';
import { atendentesDoServidor } from '../client/atendentes.js';
import { atendentesDaAdministracao } from '../client/atendentes-da-administracao.js';
import { atendentesDoFluxo } from '../client/atendentes-do-chat.js';
import { criar as criarClienteAdministracao } from '../client/cliente-administracao.js';
import { criar as criarClienteOperacional } from '../client/cliente-operacional.js';
import { atendentesDeConsultaDoMembro } from '../client/consultas-do-membro.js';
import { criarCopias } from '../client/copias.js';
import { terminarEscritas } from '../disk/arquivo.js';
import { criarLimiteDoAcervo, pesquisar as pesquisarAcervo } from '../documents/assistentes/advocacia-aberta.js';
import { validarFonte } from '../documents/assistentes/fonte-oficial.js';
import { criar as criarAssinaturas } from '../documents/identidade/assinaturas-visuais.js';
import { atendentesDeIdentidade } from '../documents/identidade/atendentes.js';
import { criar as criarIdentidade } from '../documents/identidade/identidade-documentos.js';
import { atendentesDeMinutas } from '../documents/minutas/atendentes.js';
import { criar as criarPecas } from '../documents/minutas/pecas.js';
import { atendentesDeModelos } from '../documents/modelos/atendentes.js';
import { atendentesDeModelosProprios } from '../documents/preenchimento/atendentes.js';
import { lerArquivo } from '../documents/revisor/revisor-juridico.js';
import { pedir } from '../research/rede.js';
import { pedidosDoServidor } from '../shared/server/pedidos-do-servidor.js';
import type { Dialogos } from '../shared/sistema.js';
import { mensagemDe } from '../shared/texto.js';
import { atendentesDeArquivos } from '../store/arquivos/atendentes.js';
import { modelosDoEscritorio } from '../store/arquivos/repositorio.js';
import { atendentesDeBackup } from '../store/backup/atendentes.js';
import { criar as criarBackupAutomatico } from '../store/backup/backup-local-automatico.js';
import { atendentesDeCadastros } from '../store/cadastros/atendentes.js';
import { atendentesDeClientes } from '../store/clientes/atendentes.js';
import { COLECOES } from '../store/colecoes.js';
import { atendentesDoEscritorio } from '../store/escritorio/atendentes.js';
import { obterConfiguracao } from '../store/escritorio/configuracao.js';
import { atendentesDeMigracao } from '../store/importacao/atendentes.js';
import { atendentesDeProcessos } from '../store/processos/atendentes.js';
import { comNomesAtuais } from '../store/processos/nomes-atuais.js';
import { prepararDados } from '../store/recuperacao.js';
import { entrarComAcessoSalvo } from './acesso/acesso-salvo.js';
import { atendentesDeAcesso } from './acesso/atendentes.js';
import { criarChaveDaNuvem } from './acesso/chave-ia.js';
import { criar as criarCredenciais } from './acesso/credenciais-seguras.js';
import type { SessaoLocal } from './acesso/sessao.js';
import type { Ambiente } from './ambiente.js';
import { criarAssistentes } from './assistentes.js';
import { atendentesDeAtualizacao } from './atualizacao/atendentes.js';
import type { Configuracao } from './configuracao.js';
import { comoFrase } from './falhas.js';
import { criarPesquisas } from './pesquisas.js';
import { criarPorta } from './porta.js';

/**
 * Creates every service of the core once, in the order in which they need one another, and answers the door of the
 * pages. A new service gets its line in its place.
 */
export function criarServicos(ambiente: Ambiente) {
  const { pasta } = ambiente;
  // Passed on by reference and changed in place when somebody signs in or out. A copy would stay
  // at the value it had when copied, so hand on the object or a function that reads it.
  const sessao: SessaoLocal = { ativa: false };
  // One array for several writers: the preparation of the data, the searches and, as its reader,
  // the backup handlers. Add to it; a new array would not reach those who hold this one.
  const recados: string[] = [];

  const credenciais = criarCredenciais(ambiente);
  const { chaveDaNuvem, guardarChave } = criarChaveDaNuvem(credenciais, ambiente.configuracao.openaiApiKey);
  // These two may change while the application runs: each has one place that says what it is now.
  const configuracao: Configuracao = Object.freeze({
    ...ambiente.configuracao,
    // Freezing keeps a getter working, and `contexto` holds this object by reference, so a changed
    // key is seen at the next read. Spreading `configuracao` itself would fix the key at its value
    // of that moment.
    get openaiApiKey() {
      return chaveDaNuvem();
    },
    // `servicoLocal` is declared further down. Reading `adminUrl` before that line has run throws
    // a ReferenceError, so the services created in between may keep the configuration but must not
    // ask for this address while being created.
    get adminUrl() {
      return servicoLocal.enderecoDoServico();
    },
  });
  const contexto: Ambiente = { ...ambiente, configuracao };
  // For handlers that work on the local office: their dialogs give nothing after a sign-out. The
  // handlers of server files further down take the plain `contexto.dialogos`, since their work
  // does not hang on the local session.
  const doEscritorio = { ...contexto, dialogos: enquantoEntrou(contexto.dialogos, sessao) };
  const pesquisas = criarPesquisas({
    ...doEscritorio,
    // A function and not a value, because the searches are created while `sessao.ativa` is still
    // false.
    entrou: () => sessao.ativa,
    cofreDisponivel: credenciais.disponivel,
    contarAoDono: (recado) => recados.push(recado),
  });
  const backupAutomatico = criarBackupAutomatico({ pasta, comoFrase });
  const administracao = criarClienteAdministracao(contexto);
  // These functions travel without their objects, so none of them may depend on `this`.
  const aoSair = [administracao.desativar, ...pesquisas.aoSair, backupAutomatico.desativar];
  // Gets the original `ambiente` and not `contexto`, whose `adminUrl` would ask this very service
  // for its address.
  const servicoLocal = criarServicoLocal({
    ...ambiente,
    lerEstado,
    async criarServico(opcoes) {
      // Imported on demand, so the administration server's code is loaded when a service is really
      // created and does not weigh on each start.
      const { criarServico } = await import('../admin-servidor/servico.js');
      return criarServico({ ...opcoes, pesquisa: pesquisas.publicas });
    },
  });
  // `terminarEscritas` stands last: run in this order, it comes after the services that may still
  // start a write have been told to stop.
  const aoEncerrar = [pesquisas.parar, backupAutomatico.encerrar, servicoLocal.fechar, terminarEscritas];
  const operacional = criarClienteOperacional(contexto);
  /** What leaves the office names people as they are called today. */
  const processos = {
    ...COLECOES.processos,
    // Just the reading changes. A lawsuit saved for `Marcia`, whose client is now `Márcia Prado`,
    // comes out under the new name while the stored record stays as it was.
    ler: (onde: string) => comNomesAtuais(onde, COLECOES.processos.ler(onde)),
  };
  // `processos` comes after the spread and takes the place of the raw collection, so the copies
  // carry current names too.
  const copias = criarCopias({ pasta, operacional, colecoes: { ...COLECOES, processos } });
  const aoEntrarNoServidor = [administracao.desativar];
  // Created once and handed to both the assistants and the members' lookups, so the two draw on
  // the same limit. A second instance would count separately.
  const limitarAcervo = criarLimiteDoAcervo();
  const identidade = criarIdentidade({ pasta, colecao: COLECOES.identidade });
  const assinaturas = criarAssinaturas({ pasta, colecao: COLECOES.assinaturas });
  const pecas = criarPecas({ pasta, colecao: COLECOES.minutas });
  // Functions instead of data: each document reads the office as it is when the document is made,
  // not as it was at the start.
  const escritorio = {
    processos: () => processos.ler(pasta),
    clientes: () => COLECOES.clientes.ler(pasta),
    configuracao: () => obterConfiguracao(pasta),
    identidade: identidade.obter,
  };

  // With a central server configured, none of this runs: local data are not prepared, the saved
  // login is not used and the searches set no timers.
  if (!configuracao.centralUrl) {
    // Comes first, because an import that was interrupted has to be dealt with before the sign-in
    // and the searches touch the data. What the owner should know of it goes to `recados`.
    recados.push(...prepararDados(pasta, comoFrase));
    entrarComAcessoSalvo(pasta, credenciais, sessao);
    pesquisas.iniciar();
    // Not awaited: the door opens without waiting for the local administration, and a failure ends
    // as a warning in the console.
    servicoLocal
      .iniciarExistente()
      .catch((erro) => console.warn('Administração local indisponível:', mensagemDe(erro)));
  }

  // The groups are merged by spreading, so if two of them used the same request name, the later
  // one would silently win. Keep the names distinct between groups.
  const atender = criarPorta(
    {
      ...atendentesDeAcesso({
        pasta,
        configuracao,
        sessao,
        credenciais,
        operacional,
        aoSair,
        aoEntrarNoServidor,
        esquecerCopias: copias.esquecer,
        abrirEscritorioLocal: servicoLocal.iniciarExistente,
        pastaDaEquipe: servicoLocal.base,
      }),
      ...atendentesDaAdministracao({ cliente: administracao, servico: servicoLocal, credenciais }),
      ...atendentesDeAtualizacao(contexto),
      ...atendentesDeProcessos({ ...contexto, aoRegistrar: pesquisas.acompanharNovos }),
      ...atendentesDeClientes(contexto),
      ...atendentesDeCadastros(contexto),
      ...atendentesDePrazos({ pasta, calendarios: COLECOES.calendarios }),
      ...atendentesDeRelatorios(doEscritorio),
      ...atendentesDoEscritorio(contexto),
      ...atendentesDeArquivos(doEscritorio),
      ...atendentesDeModelosProprios({ ...doEscritorio, modelos: modelosDoEscritorio(pasta), escritorio }),
      ...atendentesDeIdentidade({ identidade, assinaturas }),
      ...atendentesDeModelos({ escritorio }),
      ...criarAssistentes({
        ...doEscritorio,
        guardarChave,
        datajudHabilitado: pesquisas.datajudHabilitado,
        limitarAcervo,
        escritorio: { ...escritorio, tarefas: () => COLECOES.prazos.ler(pasta), minutas: pecas.listarAtuais },
      }),
      ...atendentesDeMinutas({ ...doEscritorio, pecas, escritorio, minhaAssinatura: assinaturas.minhaImagem }),
      ...atendentesDeBackup({
        ...doEscritorio,
        automatico: backupAutomatico,
        recados,
        relerBanco: pesquisas.relerBanco,
        lerBanco: pesquisas.lerBanco,
      }),
      ...atendentesDeMigracao({ ...doEscritorio, aoRegistrar: pesquisas.acompanharNovos }),
      ...pesquisas.atendentes,
      ...atendentesDoServidor(operacional, pedidosDoServidor),
      ...copias.atendentes,
      ...atendentesDeArquivosDoServidor({
        operacional,
        dialogos: contexto.dialogos,
        lerDocumento: (caminho) => lerArquivo(caminho, contexto.lerSaida),
      }),
      ...atendentesDoFluxo({
        operacional,
        // Sends each chat event back to whoever made the request while the answer is still coming
        // in, under the name the page listens to.
        contarAQuemPediu: (pedido, evento) => contexto.responderAosPoucos(pedido, 'operacionalChatAoEvento', evento),
      }),
      ...atendentesDeConsultaDoMembro({
        ...contexto,
        operacional,
        limitarAcervo,
        // The address of the collection is read at each search, from the configuration that also
        // holds the live values.
        pesquisarAcervo: (tema) => pesquisarAcervo(tema, { pedir, acervoUrl: configuracao.acervoUrl }),
        validarFonte,
      }),
    },
    { configuracao, sessao },
  );
  return { atender, aoEncerrar };
}

/** A dialog may still be open when the owner signs out: whatever somebody then chooses in it counts as nothing. */
function enquantoEntrou(dialogos: Dialogos, sessao: SessaoLocal): Dialogos {
  // Runs once the dialog has closed, so it judges the session of that moment and not the one in
  // which the dialog opened. After a sign-out the path becomes undefined, the same as a cancelled
  // choice, and callers need no extra case.
  const conferir = (escolhido: string | undefined) => (sessao.ativa ? escolhido : undefined);
  return {
    abrir: (opcoes) => dialogos.abrir(opcoes).then(conferir),
    salvar: (opcoes) => dialogos.salvar(opcoes).then(conferir),
  };
}
