import type { TelaDoTribunal } from '../../shared/consultation/tela-tribunal.js';
import { esperar } from '../../shared/passadas.js';
import type { DestinoConsulta } from '../../shared/research/tribunais.js';
import { type Captura, capturar } from '../leitura/captura.js';
import type { Motivo } from '../leitura/recusas.js';
import { type Deteccao, SCRIPT_DETECCAO } from '../leitura/scripts.js';
import type { EstadoDaBusca } from './automacao-consulta.js';
import { type OpcoesDoPasso, type RespostaDoPasso, scriptBuscar } from './pagina/busca-na-pagina.js';

/** What a reader makes of a screen, as far as the window must know it. */
export interface Lido {
  /** Of a list: the court found nothing. */
  vazio?: boolean;
  itens?: readonly { leituraResumo?: boolean }[];
  /** Movements or parties weren't read at all. */
  incompleta?: true;
  semMovimentos?: true;
  /** Where a copy of a screen lies that wasn't read completely. */
  diagnostico?: string;
}

/** What one window is opened for. */
export interface Abertura<L extends Lido> extends Omit<DestinoConsulta, 'tribunal'> {
  /** One lawsuit by its number, or a list by another value. */
  modo: 'processo' | 'busca';
  /** The lawsuit's 20 digits; empty in a search for a list. */
  numero: string;
  numeroFormatado: string;
  /** The lawyer wants to search himself: the window comes before him at once. */
  manual?: boolean;
  /** A verification or a login ends the window at once, so that another page of the court can be tried first. */
  adiarVerificacao?: boolean;
  /** Reads the screen, or fails with a message for the lawyer and its reason. */
  aoCapturar(captura: Captura): L;
}

/** One consultation while its window stands. */
export interface ConsultaAberta<L extends Lido> {
  abertura: Abertura<L>;
  tela: TelaDoTribunal;
  busca: EstadoDaBusca;
  /** Waits until the court may be asked again. */
  vez(): Promise<void>;
  /** PJe's summary of the lawsuit, which is the answer if the whole can't be had. */
  resumo?: L;
  terminada(): boolean;
  /** The search goes on by itself. */
  procurando(): boolean;
  /** Keeps a copy of a screen for support; answers its path, or nothing when it can't. */
  guardarTela(captura: Captura): string;
}

export const detectar = ({ tela }: Pick<ConsultaAberta<Lido>, 'tela'>, limite: number): Promise<Deteccao | null> =>
  tela.executar(SCRIPT_DETECCAO, limite).then(
    (deteccao) => deteccao as Deteccao,
    () => null,
  );

export async function irPara({ tela, vez, terminada }: ConsultaAberta<Lido>, url: string): Promise<void> {
  await vez();
  if (!terminada()) tela.carregar(url);
}

/** A step that fails, or takes its page away before it answers, did nothing. */
export async function darPasso(
  { tela, abertura, vez }: ConsultaAberta<Lido>,
  opcoes: OpcoesDoPasso,
): Promise<RespostaDoPasso | undefined> {
  await vez();
  const valor = abertura.numeroFormatado || abertura.valor;
  return tela.executar(scriptBuscar(abertura.tipo, valor, opcoes), 5000).then(
    (resposta) => resposta as RespostaDoPasso,
    () => undefined,
  );
}

export interface FalhaDeLeitura {
  mensagem: string;
  motivo?: Motivo;
}

function interpretar<L extends Lido>({ abertura }: ConsultaAberta<L>, captura: Captura) {
  try {
    return { captura, leitura: abertura.aoCapturar(captura) };
  } catch (erro) {
    return { captura, falha: erro as Error & { motivo?: Motivo } };
  }
}

/** Some pages fetch a lawsuit's movements once they stand there. */
const OLHADAS = 4;

/** Reads the screen, and looks again while the movements are on their way. What was read stands, whatever comes then. */
export async function ler<L extends Lido>(consulta: ConsultaAberta<L>): Promise<{ leitura: L } | FalhaDeLeitura> {
  const { tela, guardarTela, terminada } = consulta;
  const olhar = async () => interpretar(consulta, await capturar((script) => tela.executar(script, 15_000)));
  let lida = await olhar();
  for (let vez = 1; vez < OLHADAS && lida.leitura?.semMovimentos; vez++) {
    await esperar(1000);
    if (terminada()) break;
    const outra = await olhar().catch(() => lida);
    if (outra.leitura) lida = outra;
  }
  const { captura, leitura, falha } = lida;
  if (leitura) return { leitura: leitura.incompleta ? { ...leitura, diagnostico: guardarTela(captura) } : leitura };
  const { message, motivo } = falha!;
  const guardada = motivo === 'nao_reconhecido' && guardarTela(captura);
  const aviso = ' O Vestorin guardou uma cópia desta página para o suporte.';
  return { mensagem: message + (guardada ? aviso : ''), motivo };
}

export const eResumo = ({ itens }: Lido): boolean => itens?.[0]?.leituraResumo === true;
