import { statusDe } from '../http/recusa.js';
import type { SessaoAdministrativa } from '../shared/server/administracao.js';
import { comoRegistro } from '../shared/texto.js';
import { type Chamada, criarSessaoRemota } from './sessao-remota.js';
import { origemDe } from './transporte.js';

interface Enderecos {
  /** The service of this computer gives its address here once it runs. */
  readonly adminUrl?: string;
}

const MAIOR_CREDENCIAL = 300;

/** The way to the administration service, whose session has nothing to do with that of an office or of this computer. */
export function criar({ configuracao }: { configuracao: Enderecos }) {
  const sessao = criarSessaoRemota({
    base,
    tempoUsual: 7000,
    semSessao: 'Entre na administração',
    negado: 'A administração recusou',
  });

  function base(): string {
    if (!configuracao.adminUrl) throw new Error('A administração não está ligada neste computador');
    return origemDe(
      configuracao.adminUrl,
      'URL do servidor administrativo inválida',
      'A comunicação administrativa remota exige HTTPS',
    );
  }

  /** What is wrong with the address comes before the question of who is signed in. */
  async function chamar(caminho: string, chamada?: Chamada): Promise<unknown> {
    base();
    return sessao.chamar(caminho, chamada);
  }

  function configurado(): boolean {
    try {
      return Boolean(base());
    } catch {
      return false;
    }
  }

  async function status(): Promise<SessaoAdministrativa> {
    const conhecida = { configurado: configurado(), autenticado: false };
    if (!conhecida.configurado || !sessao.token) return conhecida;
    const resposta = await chamar('/v1/session').catch(() => undefined);
    return resposta ? { configurado: true, autenticado: true, ...comoRegistro(resposta) } : conhecida;
  }

  async function login(dados: unknown): Promise<SessaoAdministrativa> {
    const campos = comoRegistro(dados);
    const longo = (valor: unknown) => typeof valor === 'string' && valor.length > MAIOR_CREDENCIAL;
    if (!campos || Object.values(campos).some(longo)) throw new Error('E-mail, senha ou código incorretos');
    base();
    const { email, senha, codigo } = campos;
    const anterior = sessao.token;
    try {
      await sessao.entrar('/v1/login', { email, senha, codigo });
    } catch (falha) {
      // Whoever can't prove who he is doesn't go on as whoever was here before him.
      if (statusDe(falha) === 401 && sessao.token === anterior) desativar();
      throw falha;
    }
    return status();
  }

  async function logout(): Promise<{ saiu: true }> {
    if (sessao.token) {
      const pedido = chamar('/v1/logout', { method: 'POST', dados: {} });
      // The request carries it already.
      desativar();
      await pedido;
    }
    return { saiu: true };
  }

  /** Forgets the session without telling the service, which may take its time to answer. */
  function desativar(): void {
    sessao.token = undefined;
  }

  return { chamar, status, login, logout, desativar };
}

export type ClienteAdministracao = ReturnType<typeof criar>;
