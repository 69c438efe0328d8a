import type { PassadaProcessos, ProcessoAtualizado } from '../../shared/consultation/monitoramento.js';
import { criarRelogio, emSequencia, emVoltas, umaPorVez } from '../../shared/passadas.js';
import type { MudancaProcesso, OrigemDaEscrita } from '../../shared/research/banco-processos.js';
import {
  type EstadoFonte,
  FONTE_DJEN,
  FONTE_ROBO,
  type PedidoPesquisa,
  type ResultadoPesquisa,
} from '../../shared/research/pesquisa.js';
import { mensagemDe, somenteDigitos } from '../../shared/texto.js';
import {
  avaliarVerificacao,
  type BancoComMarcas,
  type Consultas,
  lerPelaTela,
  type Origem,
  resolverPendencia,
} from './pendencia-no-tribunal.js';

interface Banco extends BancoComMarcas {
  definirCarteira(numeros: readonly string[]): unknown;
  pendentes(limite: number): readonly string[];
  quantosPendentes(): number;
  registrarResultado(
    resultado: ResultadoPesquisa,
    origem: Origem,
  ): { mudancas: readonly Pick<MudancaProcesso, 'publicacoes'>[] };
  /** One that is made in part has its next turn soon, and sooner where a source was spared. */
  registrarConsulta(
    numero: string,
    resultado: { sucesso: boolean; emParte?: boolean; poupada?: boolean; erro?: string },
  ): void;
}

interface Opcoes extends Consultas {
  banco: Banco;
  /** One search on behalf of an update; what the court's page shows is stored under the same origin. */
  pesquisar(pedido: PedidoPesquisa, origem: Origem): Promise<ResultadoPesquisa>;
  /** The numbers of the office's own lawsuits. */
  numerosCarteira?(): readonly string[];
  /** What the user reads of a failure. */
  comoFrase?: (erro: unknown) => string;
  intervaloTickMs?: number;
  lotePorTick?: number;
  espacoEntreMs?: number;
}

/** Looks the lawsuits of the process bank up again when they are due, a few at a time, as the courts bear it. */
export function criarAtualizador(opcoes: Opcoes) {
  const { banco, pesquisar, numerosCarteira, comoFrase = mensagemDe } = opcoes;
  const { intervaloTickMs = 10 * 60_000, lotePorTick = 6, espacoEntreMs = 8000 } = opcoes;

  const movimentacoesNovas = (numero: string): number => banco.obter(numero)?.novidades ?? 0;

  /** Answers what is new. */
  async function atualizar(
    numero: string,
    origem: OrigemDaEscrita,
  ): Promise<{ novidades: number; publicacoes: number }> {
    const antes = movimentacoesNovas(numero);
    const lidoEm = () => banco.obter(numero)?.tribunalEm ?? '';
    const lidoAntes = lidoEm();
    const resultado = await pesquisar({ tipo: 'cnj', valor: numero, aprofundar: true }, { origem });
    // Where the lawyer has solved the court's page meanwhile, it is read, whatever this search came to.
    const lido = lidoEm() !== lidoAntes && !banco.obter(numero)?.verificacao;
    const { mudancas } = banco.registrarResultado(resultado, { origem });
    if (!lido) avaliarVerificacao(banco, numero, resultado, opcoes.consultaDireta);
    const lida = await lerPelaTela(banco, numero, opcoes, { origem });
    const resolvida = await resolverPendencia(banco, numero, opcoes, { origem });
    if (!lida && !resolvida && semResposta(resultado.fontes)) {
      throw new Error('Nenhuma fonte respondeu. O processo não foi conferido.');
    }
    const poupada = resultado.fontes.some(({ motivo }) => motivo === 'poupada');
    const emParte = resultado.fontes.some(
      ({ nome, estado, motivo }) =>
        estado === 'falha' &&
        (nome === FONTE_DJEN || (nome === FONTE_ROBO && (motivo === 'prazo' || motivo === 'poupada'))),
    );
    banco.registrarConsulta(numero, { sucesso: true, emParte, poupada });
    return {
      // The court's page stores what it reads during the search.
      novidades: Math.max(0, movimentacoesNovas(numero) - antes),
      publicacoes: mudancas.reduce((soma, mudanca) => soma + mudanca.publicacoes.length, 0),
    };
  }

  /** The failure that is told is the update's own, also when the bank can't take it down. */
  function anotarFalha(numero: string, falha: unknown): string {
    const erro = comoFrase(falha);
    try {
      banco.registrarConsulta(numero, { sucesso: false, erro });
    } catch (outra) {
      console.warn('Falha de atualização não registrada:', mensagemDe(outra));
    }
    return erro;
  }

  function marcarCarteira(): void {
    try {
      if (numerosCarteira) banco.definirCarteira(numerosCarteira());
    } catch (erro) {
      // The monitored lawsuits are updated all the same.
      console.warn('Processos do escritório não incluídos na atualização:', mensagemDe(erro));
    }
  }

  const tick = umaPorVez(async (): Promise<PassadaProcessos> => {
    const passada = { atualizados: 0, novidades: 0, publicacoes: 0, falhas: 0 };
    marcarCarteira();
    const espaco = { pausaMs: espacoEntreMs, parado: relogio.parado };
    await emSequencia(banco.pendentes(lotePorTick), espaco, async (numero) => {
      try {
        const { novidades, publicacoes } = await atualizar(numero, 'atualizacao');
        passada.novidades += novidades;
        passada.publicacoes += publicacoes;
        passada.atualizados++;
      } catch (erro) {
        anotarFalha(numero, erro);
        passada.falhas++;
      }
    });
    return { ...passada, pendentesRestantes: banco.quantosPendentes() };
  });

  const relogio = criarRelogio({
    intervaloMs: intervaloTickMs,
    primeiraEmMs: 30_000,
    fazer: emVoltas(tick, {
      pausaMs: espacoEntreMs,
      parado: () => relogio.parado(),
      continua: ({ atualizados, pendentesRestantes }) => atualizados > 0 && pendentesRestantes > 0,
    }),
    aviso: 'Processos monitorados não atualizados:',
  });

  return {
    tick,
    iniciar: relogio.iniciar,
    parar: relogio.parar,

    /** The office has registered lawsuits: they are followed from now on. */
    incluirNovos(): void {
      marcarCarteira();
      relogio.adiantar();
    },

    /** One lawsuit now, at the user's wish. */
    async atualizarUm(valor: unknown): Promise<ProcessoAtualizado> {
      const numero = somenteDigitos(valor);
      if (numero.length !== 20) throw new Error('Número CNJ inválido.');
      marcarCarteira();
      try {
        return { atualizado: true, ...(await atualizar(numero, 'refresh')) };
      } catch (erro) {
        return { atualizado: false, erro: anotarFalha(numero, erro) };
      }
    },
  };
}

/** What a source kept from earlier is no answer of today, nor is a lawsuit whose movements it keeps to itself. */
const respondeu = ({ estado, deHoje, semMovimentos }: EstadoFonte): boolean =>
  estado === 'consultada' && deHoje !== false && !semMovimentos;

/** A court that waits for the lawyer alone is no failure: it has its mark. */
const semResposta = (fontes: readonly EstadoFonte[]): boolean =>
  !fontes.some(respondeu) && fontes.some(({ nome, estado }) => estado === 'falha' && nome !== FONTE_ROBO);
