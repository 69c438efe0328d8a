import { createHmac, randomBytes, randomUUID } from 'node:crypto';
import { setImmediate as proximaVez } from 'node:timers/promises';
import type {
  ConsultaAceita,
  EstadoDaConsulta,
  IdentificadorClassificado,
  PedidoPesquisa,
  ProgressoPesquisa,
  ResultadoPesquisa,
  ResumoConsulta,
} from '../shared/research/pesquisa.js';
import { comoTexto, mensagemDe } from '../shared/texto.js';
import type { OpcoesPesquisa } from './pesquisa/opcoes.js';
import { classificarPedido, limparTribunais, pesquisar as pesquisarNasFontes } from './pesquisa/pesquisar.js';

interface Opcoes {
  pesquisar?: (pedido: PedidoPesquisa, opcoes: OpcoesPesquisa) => Promise<ResultadoPesquisa>;
  opcoesPesquisa?: OpcoesPesquisa;
  /** Fails where the court statistics may not be used. */
  exigirDatajud?: () => void;
  /** Receives each whole result, before the page does. */
  aoConcluir?: (resultado: ResultadoPesquisa) => unknown;
  agora?: () => number;
  /** Searches that run at the same time. */
  concorrencia?: number;
  maxJobs?: number;
  /** How long a finished search can still be asked for. */
  tempoVidaMs?: number;
}

interface Job {
  id: string;
  chave: string;
  estado: EstadoDaConsulta;
  inicio: number;
  fim: number;
  primeiroResultadoMs: number | null;
  pedido?: PedidoPesquisa;
  /** Whoever asked searches something else now: what it still brings is kept, but nobody waits behind it. */
  abandonado?: true;
  /** Several asked for it. */
  compartilhado?: true;
  parcial?: ProgressoPesquisa;
  resultado?: ResultadoPesquisa;
  erro: string;
}

const TIPOS: readonly unknown[] = ['auto', 'cpf', 'cnpj', 'cnj', 'oab', 'nome', 'legislacao'];
const REUSO_MS = 60_000;

const inteiro = (valor: unknown, minimo: number, maximo = Number.MAX_SAFE_INTEGER): boolean =>
  Number.isInteger(valor) && (valor as number) >= minimo && (valor as number) <= maximo;

/** What the job runs, rebuilt from what the page sent. */
function pedidoDoJob(pedido: PedidoPesquisa, classificado: IdentificadorClassificado): PedidoPesquisa {
  const { tipo, valor, dias } = pedido;
  const outroTipo = tipo !== 'auto' && tipo !== classificado.tipo;
  return {
    tipo: tipo === 'auto' ? tipo : classificado.tipo,
    // A field for names also takes "OAB 123456/RJ", which a search by registration doesn't read.
    valor: outroTipo ? classificado.valor : valor,
    dias: inteiro(dias, 1, 730) ? dias : undefined,
    aprofundar: pedido.aprofundar !== false,
    forcar: pedido.forcar === true,
    tribunais: limparTribunais(pedido.tribunais),
    consultarTribunaisAbertos: pedido.consultarTribunaisAbertos === true,
    consultarDatajud: pedido.consultarDatajud === true,
    aliasDatajud: comoTexto(pedido.aliasDatajud),
    consentiuConsultaExterna: true,
    aceitouTermosDatajud: true,
  };
}

const semFalhas = ({ resultado }: Job): boolean => !resultado?.fontes.some(({ estado }) => estado === 'falha');

/**
 * The searches of the pages: accepted at once, run a few at a time, and kept in memory for a while. Whoever asks for what
 * is already running joins it. What a person searched, a CPF among it, is never written to disk here.
 */
export function criarOrquestrador({
  pesquisar = pesquisarNasFontes,
  opcoesPesquisa = {},
  exigirDatajud = () => {},
  aoConcluir,
  agora = Date.now,
  concorrencia = 4,
  maxJobs = 30,
  tempoVidaMs = 10 * 60_000,
}: Opcoes = {}) {
  if (!inteiro(concorrencia, 1, 8) || !inteiro(maxJobs, 1) || !(tempoVidaMs >= 1000)) {
    throw new Error('Configuração inválida do motor de consultas.');
  }
  const segredo = randomBytes(32);
  const jobs = new Map<string, Job>();
  let executando = 0;

  function expirar(): void {
    for (const { id, fim } of jobs.values()) if (fim && agora() - fim > tempoVidaMs) jobs.delete(id);
  }

  function chaveDe(pedido: PedidoPesquisa, { tipo, valor, uf = '' }: IdentificadorClassificado): string {
    const identidade = [
      tipo,
      valor,
      uf,
      String(pedido.dias || ''),
      pedido.consultarTribunaisAbertos === true,
      pedido.consultarDatajud === true,
      comoTexto(pedido.aliasDatajud),
      pedido.aprofundar !== false,
      limparTribunais(pedido.tribunais).join(),
    ];
    return createHmac('sha256', segredo).update(JSON.stringify(identidade)).digest('hex');
  }

  const reaproveitavel = (job: Job, forcar: boolean): boolean =>
    !job.fim || (!forcar && job.estado === 'concluida' && agora() - job.fim < REUSO_MS && semFalhas(job));

  async function executar(job: Job): Promise<void> {
    const { pedido } = job;
    job.pedido = undefined;
    job.estado = 'executando';
    job.inicio = agora();
    executando++;
    const aoProgredir = (parcial: ProgressoPesquisa) => {
      if (job.fim) return;
      job.parcial = parcial;
      if (parcial.processos.length || parcial.itens.length) job.primeiroResultadoMs ??= agora() - job.inicio;
    };
    try {
      // The page has its answer first.
      await proximaVez();
      const resultado = await pesquisar(pedido!, { ...opcoesPesquisa, aoProgredir });
      // After a sign-out the job is gone, and with it everything that its search still brings.
      if (jobs.has(job.id)) await concluir(job, resultado);
    } catch (erro) {
      job.erro = (mensagemDe(erro) || 'Não foi possível concluir a consulta.').slice(0, 180);
      job.estado = 'erro';
    }
    job.fim = agora();
    if (!job.abandonado) executando--;
    avancar();
  }

  async function concluir(job: Job, resultado: ResultadoPesquisa): Promise<void> {
    job.parcial = undefined;
    job.resultado = { ...resultado, fontes: resultado.fontes.slice(0, 30) };
    try {
      await aoConcluir?.(resultado);
    } catch {
      // The page has its result all the same.
    }
    job.estado = 'concluida';
  }

  function avancar(): void {
    for (const job of jobs.values()) {
      if (executando >= concorrencia) return;
      if (job.estado === 'aguardando') void executar(job);
    }
  }

  /** A search that nobody waits for any more gives up its place. */
  function abandonar(id: string | undefined): void {
    const job = jobs.get(id ?? '');
    if (!job || job.fim || job.compartilhado || job.abandonado) return;
    job.abandonado = true;
    if (job.estado === 'executando') executando--;
    else jobs.delete(job.id);
    avancar();
  }

  const naFrenteDe = (job: Job): number => {
    const todos = [...jobs.values()];
    return todos.slice(0, todos.indexOf(job)).filter(({ fim, abandonado }) => !fim && !abandonado).length;
  };

  /** The oldest search that has ended makes room for a new one. */
  function abrirVaga(): void {
    if (jobs.size < maxJobs) return;
    const terminado = Array.from(jobs.values()).find(({ fim }) => fim);
    if (!terminado) {
      throw new Error('Há pesquisas demais em andamento. Espere que uma termine.');
    }
    jobs.delete(terminado.id);
  }

  function iniciar(pedido: PedidoPesquisa): ConsultaAceita {
    expirar();
    const { tipo } = pedido ?? {};
    if (!TIPOS.includes(tipo)) throw new Error('Esta pesquisa não existe.');
    if (tipo === 'cpf' && pedido.consultarTribunaisAbertos !== true) {
      throw new Error('Marque um tribunal: só eles pesquisam por CPF.');
    }
    if (tipo !== 'auto' && pedido.consultarDatajud === true) {
      if (tipo !== 'cnj') throw new Error('O DataJud só pesquisa pelo número CNJ.');
      exigirDatajud();
    }
    const classificado = classificarPedido(pedido);
    const chave = chaveDe(pedido, classificado);
    const igual = Array.from(jobs.values()).find(
      (job) => job.chave === chave && reaproveitavel(job, pedido.forcar === true),
    );
    if (!igual || igual.id !== pedido.substitui) abandonar(pedido.substitui);
    if (igual) {
      if (igual.id !== pedido.substitui) igual.compartilhado = true;
      return { id: igual.id, estado: igual.estado, reutilizada: true };
    }
    abrirVaga();
    const job: Job = {
      id: randomUUID(),
      chave,
      estado: 'aguardando',
      inicio: agora(),
      fim: 0,
      primeiroResultadoMs: null,
      pedido: pedidoDoJob(pedido, classificado),
      erro: '',
    };
    jobs.set(job.id, job);
    avancar();
    return { id: job.id, estado: job.estado, reutilizada: false };
  }

  function situacao(id: unknown): ResumoConsulta {
    expirar();
    if (typeof id !== 'string' || !/^[\da-f-]{36}$/i.test(id)) throw new Error('Identificador de consulta inválido.');
    const job = jobs.get(id);
    if (!job) throw new Error('Esta pesquisa não está mais guardada. Pesquise de novo.');
    const { estado, inicio, fim, parcial, resultado, primeiroResultadoMs, erro } = job;
    const conhecido = resultado ?? parcial;
    return {
      id,
      estado,
      iniciadoEm: new Date(inicio).toISOString(),
      finalizadoEm: fim ? new Date(fim).toISOString() : null,
      tipo: conhecido?.tipo ?? null,
      identificador: conhecido?.identificador ?? null,
      fontes: conhecido?.fontes ?? [],
      itens: conhecido?.itens ?? [],
      processos: conhecido?.processos ?? [],
      cadastro: conhecido?.cadastro ?? null,
      parcial: !resultado && Boolean(parcial),
      status: resultado?.status ?? null,
      consultadoEm: resultado?.consultadoEm ?? null,
      duracaoMs: resultado?.duracaoMs ?? null,
      consultasManuais: resultado?.consultasManuais ?? [],
      cobertura: resultado?.cobertura ?? '',
      primeiroResultadoMs,
      naFrente: estado === 'aguardando' ? naFrenteDe(job) : 0,
      erro,
    };
  }

  /** At sign-out nothing of a search stays. Those that run go on to their end and are forgotten. */
  const limparSessao = (): void => jobs.clear();

  return { iniciar, situacao, limparSessao };
}

export type Orquestrador = ReturnType<typeof criarOrquestrador>;
