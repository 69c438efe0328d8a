import { createHash } from 'node:crypto';
import type { ResultadoDatajud, ResultadoProfundo } from '../../../shared/research/datajud.js';
import { falhaPor } from '../../../shared/research/motivos.js';
import { type ConfiguracaoDatajud, chaveDeAcesso, situacaoDe } from './autorizacao.js';
import { criarCopias } from './copias.js';
import { aguardar } from './espera.js';
import { cnj, resolverAlias } from './indices.js';
import { type Busca, buscarComSuperior, type OpcoesDaBusca } from './profunda.js';
import { consultarIndice, LimiteTemporario } from './servico.js';

const FRESCOR = 5 * 60_000;
const MAX_LEMBRADOS = 300;
interface Contexto {
  /** The data folder. */
  pasta: string;
  configuracao: { readonly datajud: ConfiguracaoDatajud };
  /** For each attempt: at peak times the service takes up to 40 s. */
  tempoMs?: number;
}

/**
 * The client of the court statistics search. The core has one, so that its memory and the limits that the service sets
 * hold for everybody who asks.
 */
export function criar({ pasta, configuracao, tempoMs = 45_000 }: Contexto) {
  const copias = criarCopias(pasta);
  const lembrados = new Map<string, { resultado: ResultadoDatajud; em: number }>();
  const emCurso = new Map<string, Promise<ResultadoDatajud>>();
  /** By index, until when the service wants no further search. */
  const bloqueios = new Map<string, number>();

  const situacao = () => situacaoDe(configuracao.datajud);
  const habilitado = (): boolean => situacao().habilitado;

  /** Fails where the search may not be used. */
  function apenasLab(): void {
    if (habilitado()) return;
    throw new Error('O DataJud está desligado neste servidor.');
  }

  /** Waits once for a limit that ends soon enough; any other holds the index back from everybody. */
  async function consultar(
    alias: string,
    numero: string,
    { esperarLimiteMs = 0, aoAguardar }: OpcoesDaBusca,
  ): Promise<ResultadoDatajud> {
    const chave = chaveDeAcesso(configuracao.datajud);
    for (let podeEsperar = true; ; podeEsperar = false) {
      try {
        return await consultarIndice({ alias, numero, chave, tempoMs });
      } catch (erro) {
        if (!(erro instanceof LimiteTemporario)) throw erro;
        if (!podeEsperar || erro.janela > esperarLimiteMs) {
          bloqueios.set(alias, performance.now() + erro.janela);
          throw erro;
        }
        await aguardar(erro.janela, aoAguardar);
      }
    }
  }

  /** Waits for a limit that somebody met before, when it ends soon enough; otherwise answers what it fails with. */
  async function aindaBloqueado(alias: string, { esperarLimiteMs = 0, aoAguardar }: OpcoesDaBusca) {
    const falta = () => (bloqueios.get(alias) ?? 0) - performance.now();
    if (falta() > 0 && falta() <= esperarLimiteMs) await aguardar(falta(), aoAguardar);
    // Timers end up to two milliseconds early.
    if (falta() < 2) return undefined;
    return falhaPor('limite', `O DataJud pediu uma pausa. Tente de novo em ${Math.ceil(falta() / 1000)} segundos.`);
  }

  function lembrar(busca: string, resultado: ResultadoDatajud): void {
    const agora = performance.now();
    if (lembrados.size > MAX_LEMBRADOS) {
      for (const [outra, { em }] of lembrados) if (agora - em > FRESCOR) lembrados.delete(outra);
    }
    lembrados.set(busca, { resultado, em: agora });
  }

  /** Searches one index for a lawsuit's number. */
  async function buscar({ valor, alias: escolhido }: Busca, opcoes: OpcoesDaBusca = {}): Promise<ResultadoDatajud> {
    apenasLab();
    const numero = cnj(valor);
    const alias = resolverAlias(numero, escolhido);
    const busca = createHash('sha256').update(`${alias}|${numero}`).digest('hex');

    const bloqueio = await aindaBloqueado(alias, opcoes);
    if (bloqueio) return copias.noLugarDe(bloqueio, busca);
    const lembrado = lembrados.get(busca);
    if (lembrado && performance.now() - lembrado.em < FRESCOR) return { ...lembrado.resultado, doCache: true };
    const outra = emCurso.get(busca);
    if (outra) return outra;

    const resposta = consultar(alias, numero, opcoes)
      .then((resultado) => {
        lembrar(busca, resultado);
        copias.guardar(busca, resultado);
        return resultado;
      })
      .catch((erro) => copias.noLugarDe(erro, busca))
      .finally(() => emCurso.delete(busca));
    emCurso.set(busca, resposta);
    return resposta;
  }

  async function buscarProfundo(busca: Busca, opcoes?: Pick<OpcoesDaBusca, 'aoAguardar'>): Promise<ResultadoProfundo> {
    apenasLab();
    return buscarComSuperior(buscar, busca, opcoes);
  }

  return { situacao, habilitado, apenasLab, buscar, buscarProfundo };
}

export type Datajud = ReturnType<typeof criar>;
