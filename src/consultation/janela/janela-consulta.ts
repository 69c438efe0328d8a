import type { AbrirTela } from '../../shared/consultation/tela-tribunal.js';
import type { MotivoDaFonte } from '../../shared/research/motivos.js';
import { mensagemDe } from '../../shared/texto.js';
import type { Deteccao } from '../leitura/scripts.js';
import { LIMITES, mensagem, novo } from './automacao-consulta.js';
import { type Abertura, type ConsultaAberta, irPara, type Lido } from './consulta-aberta.js';
import { type JanelaAVista, porAVista } from './janela-a-vista.js';
import { criarPausa } from './pausa.js';
import { type Parada, pesquisar } from './pesquisa-automatica.js';
import { type EstadoBarra, NOMES_DAS_BUSCAS } from './textos-barra.js';

export interface Dependencias {
  abrirTela: AbrirTela;
  copiar(texto: string): Promise<unknown>;
  /** Keeps a copy of a screen for support and answers its path. */
  salvarDiagnostico(copia: { numero: string; html: string; texto: string }): string;
  /** Waits until a host may be asked again. */
  aguardarVez(host: string, intervaloMs: number): Promise<void>;
  /** Runs a consultation when its court has no other; one that yields lets those pass for which somebody waits. */
  naVez(sigla: string, consulta: () => Promise<void>, cedeAVez?: boolean): Promise<void>;
  /** Told when a window stands before the lawyer and goes no further without him, and when that is over. */
  aoEsperarAdvogado?(sigla: string, espera: boolean): void;
}

export interface OpcoesDoAbridor {
  /** The window is never shown: whatever needs the lawyer is the answer. */
  fundo?: boolean;
  /** Nobody waits for it: it takes no turn behind a window that waits for the lawyer, and lets all others pass. */
  cedeAVez?: boolean;
  /** How long the lawyer has once the search stops before him. Without it the window waits for him. */
  prazoIntervencaoMs?: number;
  /** `atualizacao` where the lawyer didn't ask for the window himself. */
  contexto?: string;
  /** Ends the consultation, as the window does that asked for it. */
  sinal?: AbortSignal;
}

/** What a court asks only a person for. */
type PedidoAoAdvogado = 'verificacao' | 'login';

/** Why a window brings no reading. */
interface SemLeitura {
  automatico: PedidoAoAdvogado | 'falhou' | 'nao_encontrado';
  /** Why it failed, where that is known. */
  motivo?: MotivoDaFonte;
  mensagem: string;
  /** The lawyer didn't come in time. */
  expirou?: true;
}

/** What came of one window, and what kept a reading from being whole; null when the lawyer cancelled or closed it. */
export type Desfecho<L> = { leitura: L; pedido?: PedidoAoAdvogado } | SemLeitura | null;

export type AbrirJanela = (<L extends Lido>(abertura: Abertura<L>) => Promise<Desfecho<L>>) & { fundo: boolean };

interface Controle {
  fundo: boolean;
  /** The court whose turn it takes. */
  sigla: string;
  /** It can't go on without the lawyer. */
  esperaAdvogado(): boolean;
  /** Lets the lawyer see the window, whatever it is doing. */
  ver(): void;
  cancelar(): void;
}

/** The consultations that haven't ended, whoever asked for them; some still wait for their court's turn. */
export const emAndamento = new Set<Controle>();

/** Courts take two questions of one address that come closer together for an attack. */
const INTERVALO_MS = 1600;

const EXPIROU = 'A verificação não foi resolvida a tempo; o processo ficou com “Precisa de você”.';

const nomeDaJanela = ({ sigla, numeroFormatado, rotulo }: Abertura<Lido>): string =>
  `Consulta no tribunal — ${[sigla, numeroFormatado || 'busca', rotulo].filter(Boolean).join(' · ')}`;

/** Runs one consultation from the opening of its window to its end. */
async function consultar<L extends Lido>(
  { abrirTela, copiar, salvarDiagnostico, aguardarVez, naVez, aoEsperarAdvogado }: Dependencias,
  { fundo = false, cedeAVez, prazoIntervencaoMs = 0, contexto, sinal }: OpcoesDoAbridor,
  abertura: Abertura<L>,
): Promise<Desfecho<L>> {
  const { numero, numeroFormatado, sigla, tipo } = abertura;
  const pausa = criarPausa();
  const relogios: NodeJS.Timeout[] = [];
  let consulta: ConsultaAberta<L> | undefined;
  let aVista: JanelaAVista | undefined;
  let procurando = !abertura.manual || fundo;
  let querVer = false;
  let terminada = false;
  /** It stands also where the lawyer closes the window instead. */
  let pedido: PedidoAoAdvogado | undefined;
  let concluir: (desfecho: Desfecho<L>) => void;
  const desfecho = new Promise<Desfecho<L>>((cumprir) => {
    concluir = cumprir;
  });

  function finalizar(resposta: Desfecho<L>): void {
    if (terminada) return;
    terminada = true;
    if (controle.esperaAdvogado()) aoEsperarAdvogado?.(sigla, false);
    for (const relogio of relogios) clearTimeout(relogio);
    emAndamento.delete(controle);
    sinal?.removeEventListener('abort', controle.cancelar);
    pausa.acabarEm(0);
    aVista?.fechar();
    consulta?.tela.fechar();
    const lida = resposta !== null && 'leitura' in resposta;
    // The page comes before the lawyer later, and then it gives the whole.
    const adiada = resposta && pedido && abertura.adiarVerificacao && !fundo;
    concluir(consulta?.resumo && !lida && !adiada ? { leitura: consulta.resumo, ...(pedido && { pedido }) } : resposta);
  }

  function mostrar(estado: EstadoBarra, vista: Deteccao | null = null): void {
    if (aVista) aVista.dizer(estado);
    else if (consulta) {
      aVista = porAVista(consulta, {
        estado,
        vista,
        copiar,
        aoLer: (leitura) => finalizar({ leitura }),
        aoNaoEncontrar: () => parar({ motivo: 'nao_encontrado', vista: null }),
        aoCancelar: controle.cancelar,
      });
    }
    if (controle.esperaAdvogado()) aoEsperarAdvogado?.(sigla, true);
  }

  /** The search goes no further by itself: it is the lawyer's turn, or the end. */
  function parar({ motivo, mensagem: texto, naPagina, numero: outro, vista, causa }: Parada): void {
    if (terminada) return;
    procurando = false;
    const pedeAdvogado = motivo === 'verificacao' || motivo === 'login';
    if (pedeAdvogado) pedido = motivo;
    const semJanela = fundo || (!aVista && (abertura.adiarVerificacao || !pedeAdvogado));
    const nomes = { sigla, numero: outro ?? numeroFormatado, tipo: NOMES_DAS_BUSCAS[tipo], semJanela };
    const explicacao = (semJanela ? texto : (naPagina ?? texto)) ?? mensagem(motivo, nomes);
    if (semJanela || motivo === 'nao_encontrado') {
      finalizar({
        automatico: pedeAdvogado || motivo === 'nao_encontrado' ? motivo : 'falhou',
        ...(causa && { motivo: causa }),
        ...(motivo === 'tempo' && { motivo: 'prazo' }),
        mensagem: explicacao,
      });
    } else if (pedeAdvogado) {
      // An address that leads to the lawsuit itself has no search to fill in.
      const auto = motivo === 'verificacao' && !consulta?.busca.noProcesso;
      mostrar({ tipo: motivo, auto, contexto }, vista);
      esperarAdvogado(motivo, EXPIROU);
    } else {
      mostrar(outro ? { tipo: 'outro', numero: outro } : { tipo: 'auto_falhou', mensagem: explicacao });
      esperarAdvogado('falhou', explicacao);
    }
  }

  function esperarAdvogado(automatico: SemLeitura['automatico'], texto: string): void {
    const vencer = () => {
      if (aVista?.lendo()) relogios.push(setTimeout(vencer, 5000));
      else finalizar({ automatico, mensagem: texto, expirou: true });
    };
    if (prazoIntervencaoMs > 0) relogios.push(setTimeout(vencer, prazoIntervencaoMs));
  }

  const controle: Controle = {
    fundo,
    sigla,
    esperaAdvogado: () => aVista !== undefined && !procurando,
    ver() {
      if (fundo) return;
      // The browser may still be starting.
      querVer = true;
      if (aVista) consulta?.tela.mostrar();
      else mostrar({ tipo: 'buscando' });
    },
    cancelar: () => finalizar(null),
  };

  async function abrir(): Promise<void> {
    const tela = await abrirTela(
      {
        aoNavegar: (enviou = false) => aVista?.aoNavegar(enviou),
        aoCarregar() {
          if (terminada) return;
          if (procurando) pausa.acabarEm(700);
          else aVista?.aoCarregar();
        },
        aoFalhar(descricao) {
          const texto = `Não foi possível abrir esta página do tribunal (${descricao}).`;
          const saida = ' Clique em “Portal do tribunal” e abra a consulta processual por lá.';
          if (aVista) aVista.dizer({ tipo: 'erro', mensagem: texto + saida });
          else parar({ motivo: 'falhou', mensagem: texto, causa: 'conexao', vista: null });
        },
        aoAparecer: () => mostrar({ tipo: 'buscando' }),
        aoFechar: (falha) => finalizar(falha ? { automatico: 'falhou', mensagem: falha } : null),
      },
      nomeDaJanela(abertura),
    );
    if (terminada) return tela.fechar();
    consulta = {
      abertura,
      tela,
      busca: novo(abertura),
      terminada: () => terminada,
      procurando: () => procurando,
      vez: () => aguardarVez(new URL(abertura.url).hostname, INTERVALO_MS),
      guardarTela({ html, texto }) {
        try {
          return salvarDiagnostico({ numero: numero || sigla, html, texto });
        } catch {
          return '';
        }
      },
    };
    if (querVer && procurando) mostrar({ tipo: 'buscando' });
    await irPara(consulta, abertura.url);
    if (terminada) return;
    if (!procurando) return mostrar({ tipo: 'aguardando' });
    const limite = () => procurando && parar({ motivo: 'tempo', vista: null });
    relogios.push(setTimeout(limite, LIMITES.tempoMs + 15_000));
    const fim = await pesquisar(consulta, pausa);
    if (fim) 'leitura' in fim ? finalizar(fim) : parar(fim);
  }

  if (sinal?.aborted) return null;
  emAndamento.add(controle);
  sinal?.addEventListener('abort', controle.cancelar);
  // Its court's turn lasts until there is an answer.
  const naSuaVez = async () => {
    if (terminada) return;
    await abrir().catch((erro) => finalizar({ automatico: 'falhou', mensagem: mensagemDe(erro) }));
    await desfecho;
  };
  void naVez(sigla, naSuaVez, cedeAVez);
  return desfecho;
}

/**
 * Makes the function that opens courts' pages. Each window works out of sight; the lawyer sees it only when the court
 * asks for him.
 */
export const criarAbridor =
  (dependencias: Dependencias) =>
  (opcoes: OpcoesDoAbridor = {}): AbrirJanela =>
    Object.assign(<L extends Lido>(abertura: Abertura<L>) => consultar(dependencias, opcoes, abertura), {
      fundo: opcoes.fundo === true,
    });
