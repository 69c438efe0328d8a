import type { PassadaProcessos, ProcessoAtualizado } from '../../shared/consultation/monitoramento.js';
import { criarRelogio, emSequencia, umaPorVez } from '../../shared/passadas.js';
import type { OrigemDaEscrita } from '../../shared/research/banco-processos.js';
import {
  type EstadoFonte,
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
  registrarResultado(resultado: ResultadoPesquisa, origem: Origem): { novasMovimentacoes: number };
  registrarConsulta(numero: string, resultado: { sucesso: boolean; erro?: string }): void;
}

interface Opcoes extends Consultas {
  banco: Banco;
  /** One search on behalf of an update; what the court's page shows is stored under the same origin. */
  pesquisar(pedido: PedidoPesquisa, origem: Origem): Promise<ResultadoPesquisa>;
  /** The numbers of the office's own lawsuits. */
  numerosCarteira?(): readonly string[];
  intervaloTickMs?: number;
  lotePorTick?: number;
  espacoEntreMs?: number;
}

/** Looks the lawsuits of the process bank up again when they are due, a few at a time, as the courts bear it. */
export function criarAtualizador(opcoes: Opcoes) {
  const { banco, pesquisar, numerosCarteira } = opcoes;
  const { intervaloTickMs = 10 * 60_000, lotePorTick = 6, espacoEntreMs = 8000 } = opcoes;

  /** Answers the count of new movements. */
  async function atualizar(numero: string, origem: OrigemDaEscrita): Promise<number> {
    const resultado = await pesquisar({ tipo: 'cnj', valor: numero, aprofundar: true }, { origem });
    const { novasMovimentacoes } = banco.registrarResultado(resultado, { origem });
    avaliarVerificacao(banco, numero, resultado, opcoes.consultaDireta);
    const lida = await lerPelaTela(banco, numero, opcoes, { origem });
    const resolvida = await resolverPendencia(banco, numero, opcoes, { origem });
    if (!lida && !resolvida && semResposta(resultado.fontes)) {
      throw new Error('Nenhuma fonte respondeu. O processo NÃO foi conferido agora.');
    }
    banco.registrarConsulta(numero, { sucesso: true });
    return novasMovimentacoes;
  }

  /** The failure that is told is the update's own, also when the bank can't take it down. */
  function anotarFalha(numero: string, falha: unknown): string {
    const erro = mensagemDe(falha);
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
    const passada = { atualizados: 0, novidades: 0, falhas: 0 };
    marcarCarteira();
    const espaco = { pausaMs: espacoEntreMs, parado: relogio.parado };
    await emSequencia(banco.pendentes(lotePorTick), espaco, async (numero) => {
      try {
        passada.novidades += await atualizar(numero, 'atualizacao');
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
    fazer: tick,
    aviso: 'Processos monitorados não atualizados:',
  });

  return {
    tick,
    iniciar: relogio.iniciar,
    parar: relogio.parar,

    /** One lawsuit now, at the user's wish: he reads what is new on the screen, so it makes no alert. */
    async atualizarUm(valor: unknown): Promise<ProcessoAtualizado> {
      const numero = somenteDigitos(valor);
      if (numero.length !== 20) throw new Error('Número CNJ inválido.');
      try {
        return { atualizado: true, novidades: await atualizar(numero, 'refresh') };
      } catch (erro) {
        return { atualizado: false, erro: anotarFalha(numero, erro) };
      }
    },
  };
}

/** What a source kept from earlier is no answer of today. */
const respondeu = ({ estado, deHoje }: EstadoFonte): boolean => estado === 'consultada' && deHoje !== false;

/** A court that waits for the lawyer alone is no failure: it has its mark. */
const semResposta = (fontes: readonly EstadoFonte[]): boolean =>
  !fontes.some(respondeu) && fontes.some(({ nome, estado }) => estado === 'falha' && nome !== FONTE_ROBO);
