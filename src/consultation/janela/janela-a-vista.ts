import { enderecoOficial } from '../../shared/research/tribunais.js';
import type { Deteccao } from '../leitura/scripts.js';
import { criarAcompanhamento } from './acompanhamento.js';
import { criarBarra } from './barra-da-janela.js';
import type { ConsultaAberta, Lido } from './consulta-aberta.js';
import type { AcaoDaBarra } from './pagina/barra.js';
import type { EstadoBarra } from './textos-barra.js';

const VIGIA_MS = 2500;
const MAX_ALTERNATIVAS = 3;

interface Opcoes<L> {
  estado: EstadoBarra;
  /** The last look at the page before the lawyer saw it. */
  vista: Deteccao | null;
  copiar(texto: string): Promise<unknown>;
  aoLer(leitura: L): void;
  /** The lawyer says so of a court that says nothing. */
  aoNaoEncontrar(): void;
  aoCancelar(): void;
}

/** Brings a consultation's window before the lawyer, with its bar, and reads what his search brings. */
export function porAVista<L extends Lido>(
  consulta: ConsultaAberta<L>,
  { estado, vista, copiar, aoCancelar, ...fins }: Opcoes<L>,
) {
  const { tela, abertura, busca } = consulta;
  const { numeroFormatado, valor, rotulo, portal } = abertura;
  const alternativas = abertura.alternativas.filter(({ url }) => enderecoOficial(url)).slice(0, MAX_ALTERNATIVAS);
  /** The search has to be filled in there. */
  const irA = (url: string) => {
    busca.preenchidoNaUrl = false;
    tela.carregar(url);
  };
  const acoes: Readonly<Record<string, () => unknown>> = {
    capturar: () => acompanhamento.capturar(),
    cancelar: aoCancelar,
    copiar: () => copiar(valor || numeroFormatado).catch(() => undefined),
    voltar: tela.voltar,
    recarregar: tela.recarregar,
    portal: () => irA(portal),
    ...Object.fromEntries(alternativas.map(({ url }, indice) => [`alt:${indice}`, () => irA(url)])),
  };
  const barra = criarBarra(
    tela,
    { ...abertura, numero: numeroFormatado },
    { rotulo, portal: enderecoOficial(portal), alternativas: alternativas.map((outra) => outra.rotulo) },
    (acao: AcaoDaBarra) => consulta.terminada() || acoes[acao]?.(),
  );
  const acompanhamento = criarAcompanhamento(consulta, vista, barra.mostrar, fins);
  tela.mostrar();
  barra.mostrar(estado);
  const vigia = setInterval(() => {
    // The page may have taken the bar away.
    void barra.desenhar();
    if (!consulta.procurando()) void acompanhamento.vigiar();
  }, VIGIA_MS);

  return {
    dizer: barra.mostrar,
    lendo: acompanhamento.lendo,
    aoNavegar(enviou: boolean) {
      acompanhamento.aoNavegar(enviou);
      void barra.desenhar();
    },
    aoCarregar: acompanhamento.aoCarregar,
    fechar: () => clearInterval(vigia),
  };
}

export type JanelaAVista = ReturnType<typeof porAVista>;
