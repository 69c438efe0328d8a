/*
 * Puts together what consults the courts and hands it out by who uses it: the research engine, the
 * updater and the lawyer's own requests. The services come from one `consultas` and one `abrir`,
 * and differ in the options of their windows and in whether a bank is passed over with `null`.
 * Sharing `abrir` is what makes them take turns at the courts. Recent consultations and kept
 * answers live in memory until `limpar`.
 */
import type { AbrirTela } from '../../shared/consultation/tela-tribunal.js';
import type { Avisar, Copiar } from '../../shared/sistema.js';
import { criarAbertura } from '../janela/abertura-em-fila.js';
import type { Origem } from '../monitoramento/pendencia-no-tribunal.js';
import { criarAbertura as criarVerificacao } from '../monitoramento/verificacao-atualizacao.js';
import type { AguardarVez } from '../robos/baixar.js';
import { consultar as consultarRobo, disponivelPara } from '../robos/robos-tribunais.js';
import { atendentesDeConsultaTribunal, type RespostasGuardadas } from './atendentes.js';
import { criarConsultas } from './consulta-assistida.js';
import { criar as criarRecentes } from './consultas-recentes.js';
import { salvarDiagnostico } from './copias-de-telas.js';
import type { Banco, Dependencias } from './dependencias.js';
import { criarFilaDaTela } from './fila-da-tela.js';
import { criarFonteDoTribunal } from './fonte-do-tribunal.js';

interface Contexto extends Pick<Dependencias, 'catalogo' | 'identificar'> {
  /** The data folder. */
  pasta: string;
  banco: Banco;
  abrirTela: AbrirTela;
  copiar: Copiar;
  avisar: Avisar;
  revelar(caminho: string): Promise<void>;
  aguardarVez: AguardarVez;
  aoEsperarAdvogado?(sigla: string, espera: boolean): void;
}

/** All that the application does on the courts' own pages: for searches, for updates, and for the lawyer himself. */
export function criarTribunais(contexto: Contexto) {
  const { pasta, catalogo, identificar, banco, aguardarVez } = contexto;
  // Taken off its object, so the catalogue's method has to work without `this`.
  const { enderecoConsulta } = catalogo;
  // Called once on purpose: the queue is created inside, and a second opener would have its own,
  // letting two windows into the same court at once.
  const abrir = criarAbertura({ ...contexto, salvarDiagnostico: (copia) => salvarDiagnostico({ pasta, ...copia }) });
  const consultas = criarConsultas({ catalogo, identificar, banco });
  const recentes = criarRecentes();
  const respostas: RespostasGuardadas = new Map();
  // Given to both the updater's consultation and the verification, so that these two line up in
  // the same queue.
  const naFila = criarFilaDaTela();

  // What a search reads is stored by the search's own source.
  const interativa = consultas.criar(abrir(), null);
  const emFundo = consultas.criar(abrir({ fundo: true }), null);
  // `cedeAVez` answers with a failure at once where windows waiting for the lawyer would hold this
  // one back, instead of queueing behind them.
  const daVigia = consultas.criar(abrir({ fundo: true, cedeAVez: true }), null);
  const daEscolha = consultas.criar(abrir());
  const daAtualizacao = consultas.criar(abrir({ fundo: true, cedeAVez: true }));
  // Not in the background, since the lawyer has to see the page to solve what it asks; he has ten
  // minutes (600,000 ms).
  const daVerificacao = consultas.criar(
    abrir({ prazoIntervencaoMs: 600_000, contexto: 'atualizacao', cedeAVez: true }),
  );

  const meios = {
    aguardarVez,
    identificar,
    // `tipo` comes after the spread, so a robot's query is always one by number.
    enderecoConsulta: (busca: { sigla: string; valor: string; sistema: string }) =>
      enderecoConsulta({ ...busca, tipo: 'numero' }),
  };
  return {
    /** What the research engine reaches of the courts. */
    paraPesquisa: {
      consultaRobo: criarFonteDoTribunal({
        robo: { disponivelPara, consultar: (numero) => consultarRobo(numero, meios) },
        interativa,
        emFundo,
        daVigia,
        banco,
        recentes,
      }),
      temRobo: consultas.suportado,
      buscaTribunal: daEscolha.buscar,
      linkTribunal(numero: string) {
        const { sigla, url } = consultas.urlConsulta(numero);
        return { tribunal: sigla.toLowerCase(), url };
      },
    },
    /** What the updater of the process bank reaches. */
    paraAtualizacao: {
      consultaDireta: consultas.suportado,
      consultarPelaTela: (numero: string, { origem }: Origem) =>
        naFila(() => daAtualizacao.consultar(numero, { origem })),
      resolverVerificacao: criarVerificacao({
        doNumero: catalogo.doNumero,
        consultar: (numero, { origem }) => daVerificacao.consultar(numero, { origem }),
        naFila,
      }),
    },
    /** What courts answered belongs to whoever is signed in. */
    limpar() {
      // Only these two stores in memory are emptied; the process bank and open windows aren't
      // touched.
      recentes.limpar();
      respostas.clear();
    },
    atendentes: atendentesDeConsultaTribunal({
      ...contexto,
      consultas,
      respostas,
      // A service for each request, so that each window carries its own `sinal`, yet still in the
      // common queue.
      servicoPara: (sinal) => consultas.criar(abrir({ sinal })),
    }),
  };
}
