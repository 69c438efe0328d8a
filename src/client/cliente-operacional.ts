import type { SessaoOperacional } from '../shared/acesso.js';
import type { EventoChat } from '../shared/server/conversas.js';
import { comoRegistro } from '../shared/texto.js';
import { manterFluxo } from './fluxo-do-chat.js';
import { type Chamada, criarSessaoRemota } from './sessao-remota.js';
import { criarBusca, origemDe } from './transporte.js';

export interface ClienteOperacional {
  base(): string;
  modoCentral(): boolean;
  chamar(caminho: string, chamada?: Chamada): Promise<unknown>;
  registrar(dados: unknown): Promise<unknown>;
  login(dados: unknown): Promise<SessaoOperacional>;
  status(): Promise<SessaoOperacional>;
  sair(): Promise<{ saiu: true }>;
  /** Works in another office from now on. */
  alternar(escritorioId: unknown): Promise<SessaoOperacional>;
  /** Hears what happens in the chat, in place of whoever heard it before. Answers what ends that. */
  chatEscutar(receber: (evento: EventoChat) => void): () => void;
}

interface Enderecos {
  readonly centralUrl?: string;
  readonly centralCertificado?: string;
  /** Why the central address can't be used. */
  readonly centralRecusa?: string;
  /** The local reference service gives its address here once it runs. */
  readonly adminUrl?: string;
}

/** The way to the office server. */
export function criar({ configuracao }: { configuracao: Enderecos }): ClienteOperacional {
  /** The session as the server last told it. */
  let conhecida: SessaoOperacional | undefined;
  /** Ends the one event stream: it belongs to the session that opened it. */
  let pararFluxo = () => {};

  const buscar = criarBusca(configuracao.centralCertificado);

  const modoCentral = (): boolean => Boolean(configuracao.centralUrl);

  function base(): string {
    if (configuracao.centralRecusa) throw new Error(configuracao.centralRecusa);
    const endereco = configuracao.centralUrl || configuracao.adminUrl;
    if (!endereco) {
      throw new Error('Este computador não está ligado a um escritório em equipe.');
    }
    return origemDe(
      endereco,
      'O endereço do servidor do escritório não é válido',
      'O endereço do servidor do escritório tem de começar com https',
    );
  }

  const sessao = criarSessaoRemota({
    base,
    tempoUsual: 9000,
    semSessao: 'Entre com a sua conta do escritório',
    negado: 'O servidor do escritório recusou',
    buscar,
  });
  const { chamar } = sessao;

  const registrar = (dados: unknown): Promise<unknown> =>
    chamar('/v1/operacional/registrar', { method: 'POST', dados, auth: false });

  async function login(dados: unknown): Promise<SessaoOperacional> {
    pararFluxo();
    conhecida = comoSessao(await sessao.entrar('/v1/operacional/login', dados));
    return conhecida;
  }

  async function status(): Promise<SessaoOperacional> {
    const perguntado = sessao.token;
    const resposta = perguntado && (await chamar('/v1/operacional/sessao').catch(() => undefined));
    // Somebody else may have signed in meanwhile.
    if (sessao.token !== perguntado && sessao.token) return status();
    if (!sessao.token) return { autenticado: false, ativado: false, modoCentral: modoCentral() };
    if (resposta) conhecida = comoSessao(resposta);
    return resposta ? conhecida! : { ...conhecida!, semResposta: true };
  }

  /** The reference service leaves `autenticado` out. */
  const comoSessao = (resposta: unknown): SessaoOperacional => ({
    autenticado: true,
    ativado: false,
    ...comoRegistro(resposta),
    modoCentral: modoCentral(),
  });

  async function sair(): Promise<{ saiu: true }> {
    pararFluxo();
    if (sessao.token) {
      const pedido = chamar('/v1/operacional/sair', { method: 'POST', dados: {} });
      // The request carries it already. Kept until the answer, it would bring back the session that was just left.
      sessao.token = undefined;
      await pedido;
    }
    return { saiu: true };
  }

  async function alternar(escritorioId: unknown): Promise<SessaoOperacional> {
    pararFluxo();
    const resposta = await chamar('/v1/operacional/alternar', { method: 'POST', dados: { escritorioId } });
    conhecida = comoSessao(resposta);
    return conhecida;
  }

  function chatEscutar(receber: (evento: EventoChat) => void): () => void {
    pararFluxo();
    const fim = new AbortController();
    const abrir = async (signal: AbortSignal) =>
      buscar(`${base()}/v1/operacional/chat/eventos`, {
        headers: { accept: 'text/event-stream', authorization: `Bearer ${sessao.token}` },
        redirect: 'error',
        signal,
      });
    void manterFluxo({ abrir: (sinal) => (sessao.token ? abrir(sinal) : undefined), receber, fim: fim.signal });
    pararFluxo = () => fim.abort();
    return pararFluxo;
  }

  return { base, modoCentral, chamar, registrar, login, status, sair, alternar, chatEscutar };
}
