/*
 * Builds the services that the central server is given: deadline calculation, lawsuit lookups for
 * the monitor, searches started by members, and text review by a language model. One DataJud
 * client serves the monitor, the searches and the status report, and one set of court-reading
 * functions serves both kinds of lookup. The two uses of the model, analysis and review, share the
 * same control and settings.
 */
import { calcularJudicial } from '../agenda-finance/prazos/prazo-judicial.js';
import type { Servicos } from '../central-servidor/central.js';
import { consultar as consultarRobo, disponivelPara } from '../consultation/robos/robos-tribunais.js';
import { pesquisar as pesquisarAcervo } from '../documents/assistentes/advocacia-aberta.js';
import { criar as criarControle } from '../documents/assistentes/controle-ia-nuvem.js';
import { executar, verificar } from '../documents/revisor/ia-backend.js';
import { revisar } from '../documents/revisor/revisao-controlada.js';
import { criar as criarDatajud } from '../research/fontes/datajud/datajud.js';
import { criarOrquestrador } from '../research/orquestrador-judicial.js';
import { aguardarVez, pedir } from '../research/rede.js';
import { identificar } from '../research/situacao/situacao.js';
import { doNumero } from '../research/tribunais/catalogo.js';
import { enderecoConsulta } from '../research/tribunais/destino.js';
import type { Configuracao } from './configuracao.js';
import { criarConsultaAoTribunal, criarFontesPublicas } from './fontes-do-monitor.js';

type Ajustes = Pick<
  Configuracao,
  'acervoUrl' | 'datajud' | 'ia' | 'openaiApiKey' | 'permitirDadosNaNuvem' | 'monitorDoServidor'
>;

interface Contexto {
  /** Beside the database: what these services keep of their own. */
  pasta: string;
  configuracao: Ajustes;
}

/**
 * What the office server reaches of the public sources and of the language models. It has no screen and nobody before it,
 * so courts are read only where a program may: no browser is ever opened here.
 */
export function criarServicosDoServidor({ pasta, configuracao }: Contexto): Servicos {
  const { monitorDoServidor: monitor, acervoUrl, permitirDadosNaNuvem } = configuracao;
  const datajud = criarDatajud({ pasta, configuracao });
  const robo = {
    aguardarVez,
    identificar,
    // Courts are looked up by lawsuit number here, so the kind of search is fixed and callers
    // leave it out.
    enderecoConsulta: (busca: { sigla: string; valor: string; sistema: string }) =>
      enderecoConsulta({ ...busca, tipo: 'numero' }),
  };
  const consultas = criarOrquestrador({
    concorrencia: 8,
    maxJobs: 200,
    opcoesPesquisa: {
      labHabilitado: datajud.habilitado,
      consultaDatajud: datajud.buscarProfundo,
      consultaRobo: (numero) => consultarRobo(numero, robo),
      // Both conditions count: the operator's switch for courts and a robot that covers this
      // number. With the switch off, a search goes on without reading the court.
      temRobo: (numero) => monitor.tribunalAtivo && disponivelPara(numero),
      linkTribunal(numero) {
        // A number that matches no court in the catalogue gives null instead of a link. The short
        // name is lowered for the label alone; the address is built from the catalogue's own
        // spelling.
        const sigla = doNumero(numero)?.sigla;
        return sigla ? { tribunal: sigla.toLowerCase(), url: enderecoConsulta({ sigla, valor: numero }).url } : null;
      },
    },
  });

  const paraAcervo = { pedir, acervoUrl };
  const ia = {
    ...paraAcervo,
    controle: criarControle({ base: pasta }),
    permitirDadosNaNuvem,
    // Computed at each read, so the key is the one in force then. The monitor's provider comes
    // after the spread and wins over one in `configuracao.ia`. Spreading `ia`, as `analisar` does,
    // takes a snapshot for that one call.
    get ajustes() {
      return { ...configuracao.ia, provedor: monitor.provedorIA, chave: configuracao.openaiApiKey };
    },
  };
  return {
    calcularPrazo: (entrada) => calcularJudicial(entrada),
    monitor: {
      ajustes: monitor,
      consultas: { ...criarFontesPublicas(datajud), tribunal: criarConsultaAoTribunal(robo) },
      datajudHabilitado: datajud.habilitado,
      temRobo: disponivelPara,
      ia: {
        analisar: (_escritorioId, { tipo, texto }) =>
          executar(tipo, texto, { ...ia, pesquisar: (consulta) => pesquisarAcervo(consulta, paraAcervo) }),
      },
    },
    pesquisa: { consultas, situacaoDatajud: datajud.situacao },
    ia: {
      async disponivel() {
        // A check that fails, for instance because the model server is down, counts as not
        // configured, so callers get false and not an error.
        const { configurado } = await verificar(ia).catch(() => ({ configurado: false }));
        return configurado;
      },
      revisar: async (pedido) => revisar(pedido, ia),
    },
  };
}
