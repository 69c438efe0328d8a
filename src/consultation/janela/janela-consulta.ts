import type { AbrirTela } from '../../shared/tela-tribunal.js';
import { mensagemDe } from '../../shared/texto.js';
import { enderecoOficial } from '../../shared/tribunais.js';
import type { Deteccao } from '../leitura/scripts.js';
import { type Acompanhamento, criarAcompanhamento } from './acompanhamento.js';
import { LIMITES, mensagem, novo } from './automacao-consulta.js';
import { type Barra, criarBarra } from './barra-da-janela.js';
import type { Abertura, ConsultaAberta, Lido } from './consulta-aberta.js';
import type { AcaoDaBarra } from './pagina/barra.js';
import { criarPausa } from './pausa.js';
import { type Parada, pesquisar } from './pesquisa-automatica.js';
import { type EstadoBarra, NOMES_DAS_BUSCAS } from './textos-barra.js';

export interface Dependencias {
  abrirTela: AbrirTela;
  copiar(texto: string): Promise<unknown>;
  /** Keeps a copy of a screen for support and answers its path. */
  salvarDiagnostico(copia: { numero: string; html: string; texto: string }): string;
}

export interface OpcoesDoAbridor {
  /** The window is never shown: whatever needs the lawyer is the answer. */
  fundo?: boolean;
  /** How long the lawyer has for a verification or a login. Without it the window waits for him. */
  prazoIntervencaoMs?: number;
  /** `atualizacao` where the lawyer didn't ask for the window himself. */
  contexto?: string;
  /** Ends the consultation, as the window does that asked for it. */
  sinal?: AbortSignal;
}

/** Why a window brings no reading. */
export interface SemLeitura {
  automatico: 'verificacao' | 'login' | 'falhou' | 'nao_encontrado';
  mensagem: string;
  /** The lawyer didn't come in time. */
  expirou?: true;
}

/** What came of one window; null when the lawyer cancelled or closed it. */
export type Desfecho<L> = { leitura: L } | SemLeitura | null;

export type AbrirJanela = (<L extends Lido>(abertura: Abertura<L>) => Promise<Desfecho<L>>) & { fundo: boolean };

interface Controle {
  fundo: boolean;
  /** The court whose turn it takes. */
  sigla: string;
  /** It waits for the lawyer. */
  aVista(): boolean;
  /** Brings the window forward where the lawyer has it before him already. */
  ver(): void;
  cancelar(): void;
}

/** The consultations whose windows stand, whoever opened them. */
export const emAndamento = new Set<Controle>();

const VIGIA_MS = 2500;
const EXPIROU = 'A verificação não foi resolvida a tempo; o processo ficou com “🔐 Precisa de você”.';

/** Runs one consultation from the opening of its window to its end. */
async function consultar<L extends Lido>(
  { abrirTela, copiar, salvarDiagnostico }: Dependencias,
  { fundo = false, prazoIntervencaoMs = 0, contexto, sinal }: OpcoesDoAbridor,
  abertura: Abertura<L>,
): Promise<Desfecho<L>> {
  const { numero, numeroFormatado, sigla, tipo, valor, rotulo, portal } = abertura;
  const alternativas = abertura.alternativas.filter(({ url }) => enderecoOficial(url)).slice(0, 3);
  const pausa = criarPausa();
  const relogios: NodeJS.Timeout[] = [];
  let consulta: ConsultaAberta<L> | undefined;
  /** What there is once the lawyer sees the window. */
  let aVista: { barra: Barra; acompanhamento: Acompanhamento } | undefined;
  let terminada = false;
  let concluir: (desfecho: Desfecho<L>) => void;
  const desfecho = new Promise<Desfecho<L>>((cumprir) => {
    concluir = cumprir;
  });

  function finalizar(resposta: Desfecho<L>): void {
    if (terminada) return;
    terminada = true;
    for (const relogio of relogios) clearTimeout(relogio);
    emAndamento.delete(controle);
    sinal?.removeEventListener('abort', controle.cancelar);
    pausa.acabarEm(0);
    consulta?.tela.fechar();
    const lida = resposta !== null && 'leitura' in resposta;
    concluir(consulta?.resumo && !lida ? { leitura: consulta.resumo } : resposta);
  }

  /** The search goes no further by itself: it is the lawyer's turn, or the end. */
  function parar({ motivo, mensagem: texto, numero: outro, vista }: Parada): void {
    if (terminada) return;
    const pedeAdvogado = motivo === 'verificacao' || motivo === 'login';
    if (pedeAdvogado && !fundo && !abertura.adiarVerificacao) {
      mostrar({ tipo: motivo, auto: motivo === 'verificacao', contexto }, vista);
      esperarAdvogado(motivo);
      return;
    }
    const nomes = { sigla, numero: outro ?? numeroFormatado, tipo: NOMES_DAS_BUSCAS[tipo] };
    finalizar({
      automatico: pedeAdvogado || motivo === 'nao_encontrado' ? motivo : 'falhou',
      mensagem: texto ?? mensagem(motivo, nomes),
    });
  }

  function mostrar(estado: EstadoBarra, vista: Deteccao | null): void {
    if (!consulta) return;
    const { tela } = consulta;
    const barra = criarBarra(
      tela,
      { ...abertura, numero: numeroFormatado },
      { rotulo, portal: enderecoOficial(portal), alternativas: alternativas.map((outra) => outra.rotulo) },
      agir,
    );
    const acompanhamento = criarAcompanhamento(consulta, vista, barra.mostrar, (leitura) => finalizar({ leitura }));
    aVista = { barra, acompanhamento };
    tela.mostrar();
    barra.mostrar(estado);
    const vigiar = () => {
      // The page may have taken the bar away.
      barra.desenhar();
      acompanhamento.vigiar();
    };
    relogios.push(setInterval(vigiar, VIGIA_MS));
  }

  function esperarAdvogado(motivo: 'verificacao' | 'login'): void {
    const vencer = () => {
      if (aVista?.acompanhamento.lendo()) relogios.push(setTimeout(vencer, 5000));
      else finalizar({ automatico: motivo, mensagem: EXPIROU, expirou: true });
    };
    if (prazoIntervencaoMs > 0) relogios.push(setTimeout(vencer, prazoIntervencaoMs));
  }

  function agir(acao: AcaoDaBarra): void {
    if (terminada || !consulta || !aVista) return;
    const { tela } = consulta;
    const acoes: Record<string, () => unknown> = {
      capturar: aVista.acompanhamento.capturar,
      cancelar: () => finalizar(null),
      copiar: () => copiar(valor || numeroFormatado).catch(() => undefined),
      voltar: tela.voltar,
      recarregar: tela.recarregar,
      portal: () => tela.carregar(portal),
      ...Object.fromEntries(alternativas.map(({ url }, indice) => [`alt:${indice}`, () => tela.carregar(url)])),
    };
    acoes[acao]?.();
  }

  const controle: Controle = {
    fundo,
    sigla,
    aVista: () => aVista !== undefined,
    ver: () => aVista && consulta?.tela.mostrar(),
    cancelar: () => finalizar(null),
  };
  // It may have had to wait for its court's turn.
  if (sinal?.aborted) return null;
  emAndamento.add(controle);
  sinal?.addEventListener('abort', controle.cancelar);

  try {
    const tela = await abrirTela({
      aoNavegar() {
        aVista?.acompanhamento.aoNavegar();
        aVista?.barra.desenhar();
      },
      aoCarregar() {
        if (aVista) aVista.acompanhamento.aoCarregar();
        else if (!terminada) pausa.acabarEm(700);
      },
      aoFalhar(descricao) {
        const texto = `Não foi possível abrir esta página do tribunal (${descricao}). Clique em “Portal do tribunal” e abra a consulta processual por lá.`;
        if (aVista) aVista.barra.mostrar({ tipo: 'erro', mensagem: texto });
        else parar({ motivo: 'falhou', mensagem: texto, vista: null });
      },
      aoFechar: (falha) => finalizar(falha ? { automatico: 'falhou', mensagem: falha } : null),
    });
    consulta = {
      abertura,
      tela,
      busca: novo(abertura),
      terminada: () => terminada,
      guardarTela({ html, texto }) {
        try {
          return salvarDiagnostico({ numero: numero || sigla, html, texto });
        } catch {
          return '';
        }
      },
    };
    if (terminada) {
      tela.fechar();
      return desfecho;
    }
    tela.carregar(abertura.url);
    if (abertura.manual && !fundo) {
      mostrar({ tipo: 'aguardando' }, null);
      return desfecho;
    }
    const limite = () => aVista || parar({ motivo: 'tempo', vista: null });
    relogios.push(setTimeout(limite, LIMITES.tempoMs + 15_000));
    const fim = await pesquisar(consulta, pausa);
    if (fim) 'leitura' in fim ? finalizar(fim) : parar(fim);
  } catch (erro) {
    finalizar({ automatico: 'falhou', mensagem: mensagemDe(erro) });
  }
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
