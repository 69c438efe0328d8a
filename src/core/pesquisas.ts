import { criarTribunais } from '../consultation/assistida/tribunais.js';
import { type AvisoDeNovidade, criarAlertas } from '../consultation/monitoramento/alertas-processos.js';
import { criarMonitoramento } from '../consultation/monitoramento/monitoramento.js';
import { porLista } from '../disk/json.js';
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
import type { PedidoPesquisa } from '../shared/research/pesquisa.js';
import { criarSilencios } from '../shared/research/silencios.js';
import type { Cliente } from '../shared/store/clientes.js';
import { mensagemDe } from '../shared/texto.js';
import { salvar } from '../store/cadastros/cadastros.js';
import { COLECOES } from '../store/colecoes.js';
import type { Ambiente } from './ambiente.js';
import { comoFrase } from './falhas.js';
import { criarFontesPublicas } from './fontes-do-monitor.js';

interface Contexto extends Ambiente {
  /** Whether the owner of the office is signed in. */
  entrou(): boolean;
  cofreDisponivel(): boolean;
  /** Tells the owner what happened to the data, once he is signed in. */
  contarAoDono(recado: string): void;
}

/** Research, the courts' own pages, the process bank and its monitoring: each receives what it needs of the others. */
export function criarPesquisas(contexto: Contexto) {
  const { pasta } = contexto;
  const alertas = criarAlertas({ pasta, avisar: criarAvisoDeNovidade(contexto), comoFrase });
  const banco = criarBanco({
    base: pasta,
    aoMudar: alertas.alertarMudancas,
    nomesDosClientes: () => nomesPorId(semFalhar(() => COLECOES.clientes.ler(pasta)) ?? SEM_CLIENTES),
    aoEstranhar: (salvos) =>
      contexto.contarAoDono(
        `O arquivo dos processos monitorados estava danificado e foi posto de lado. Processos recuperados: ${salvos}. Em Pesquisas públicas, confira se falta algum.`,
      ),
  });
  const datajud = criarDatajud(contexto);
  const mni = criarMni({ ...contexto, conhecido: banco.nomesDe });
  const tribunais = criarTribunais({
    ...contexto,
    banco,
    identificar,
    aguardarVez,
    aoEsperarAdvogado: (sigla, espera) => contexto.empurrar('consultaAoEsperarAdvogado', { sigla, espera }),
    catalogo: { doNumero, obter, validarBusca, enderecoConsulta, ordemConsultas, nomeDoSistema },
  });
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
  const silencios = criarSilencios();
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
    comoFrase,
    pesquisar: (pedido, { origem }) => pesquisar(pedido, comOrigem(opcoesPesquisa, origem, silencios)),
    ...tribunais.paraAtualizacao,
    consultarDjen: (pedido, pagina) => djen(pedido, pagina, { semPressa: true }),
    datajud: { ...datajud, aliasSugerido, resolverAlias },
    servicosPiloto: { aceitaCNJ, consultar: consultarPiloto },
    entrou: contexto.entrou,
  });

  return {
    atendentes: {
      ...atendentesDeTribunais(),
      ...tribunais.atendentes,
      ...atendentesDeFontes(contexto),
      ...atendentesDeMni({ ...contexto, mni }),
      ...atendentesDoProvedor(criarProvedor(contexto)),
      ...atendentesDoBanco({ banco }),
      ...atendentesDePesquisa({ consultas, datajud }),
      ...atendentesDeDatajud(datajud),
      ...monitoramento.atendentes,
    },
    datajudHabilitado: datajud.habilitado,
    /** A restore has replaced it, and the lawsuits too. */
    relerBanco(): void {
      banco.reler();
      monitoramento.incluirNovos();
    },
    /** Fails when the process bank can't be read. */
    lerBanco: () => banco.estatisticas(),
    /** For members of an office: nothing of the owner's own access to courts, nor of what he has found. */
    publicas: {
      monitor: {
        ajustes: contexto.configuracao.monitorDoServidor,
        consultas: criarFontesPublicas(datajud),
        datajudHabilitado: datajud.habilitado,
      },
      situacao: datajud.situacao,
      pesquisar: (pedido: PedidoPesquisa) =>
        pesquisar(pedido, { labHabilitado: datajud.habilitado, consultaDatajud: datajud.buscarProfundo }),
    },
    iniciar() {
      monitoramento.iniciar();
      // A large bank takes seconds to read: that happens while the user signs in, after his page stands.
      setTimeout(monitoramento.incluirNovos, 1_500).unref();
    },
    parar: monitoramento.parar,
    acompanharNovos(renumerado?: Parameters<typeof banco.renumerar>[0]): void {
      monitoramento.incluirNovos();
      if (!renumerado) return;
      banco
        .adiantar()
        .then(() => banco.renumerar(renumerado))
        .catch((erro) => console.warn('Processo renumerado sem aviso de movimentações:', mensagemDe(erro)));
    },
    /** What ends together with the owner's session. */
    aoSair: [tribunais.limpar, consultas.limparSessao],
  };
}

/** News that the desktop can't show still stands in the alert box. */
const criarAvisoDeNovidade =
  ({ avisar, trazerParaFrente }: Ambiente) =>
  (aviso: AvisoDeNovidade): void =>
    void avisar({ ...aviso, aoClicar: trazerParaFrente }).catch(() => undefined);

/** A bank that can't be read refuses its own requests; searches go on without it. */
const SEM_CLIENTES: readonly Cliente[] = [];
const nomesPorId = porLista((clientes: readonly Cliente[]) => new Map(clientes.map(({ id, nome }) => [id, nome])));

function semFalhar<T>(ler: () => T): T | null {
  try {
    return ler();
  } catch {
    return null;
  }
}
