import { existsSync } from 'node:fs';
import type { ClienteOperacional } from '../../client/cliente-operacional.js';
import { statusDe } from '../../http/recusa.js';
import type { pedidosDeAcesso } from '../../shared/acesso.js';
import { comPonto } from '../../shared/escrita.js';
import type { Atendentes } from '../../shared/pedidos.js';
import { mensagemDe } from '../../shared/texto.js';
import { lembrarServidor, type ServidorDoEscritorio, servidorAnterior } from '../enderecos.js';
import { esquecer, lembrar } from './acesso-salvo.js';
import * as autenticacao from './conta-local.js';
import type { Credenciais } from './credenciais-seguras.js';
import * as emailProprietario from './email-proprietario.js';
import type { SessaoLocal } from './sessao.js';

interface ContextoDeAcesso {
  pasta: string;
  configuracao: ServidorDoEscritorio & {
    readonly emailProprietario?: string;
    readonly adminUrl?: string;
    readonly modoHomologacao: boolean;
  };
  sessao: SessaoLocal;
  credenciais: Credenciais;
  operacional: ClienteOperacional;
  /** What ends together with the local owner's session, in this order. */
  aoSair: readonly (() => unknown)[];
  /** What else ends when somebody signs in to the office server. */
  aoEntrarNoServidor: readonly (() => unknown)[];
  /** Drops what was prepared for an office and not sent yet: it belongs to whoever prepared it. */
  esquecerCopias(): void;
  /** Opens the team's office that this computer holds, if it holds one and it isn't open yet. */
  abrirEscritorioLocal(): Promise<unknown>;
  /** Where that office lies, if there is one. */
  pastaDaEquipe: string;
}

export function atendentesDeAcesso(contexto: ContextoDeAcesso): Atendentes<typeof pedidosDeAcesso> {
  const { pasta, configuracao, sessao, credenciais, operacional, aoSair, aoEntrarNoServidor, esquecerCopias } =
    contexto;
  const email = (): string => emailProprietario.obter(pasta, configuracao.emailProprietario);

  function exigirModoLocal(): void {
    if (operacional.modoCentral())
      throw new Error('Este computador trabalha com o servidor do escritório. Entre com a conta de lá');
  }

  /** Without an office server there is only the owner's account; which setting is missing helps nobody here. */
  async function exigirServidor(): Promise<void> {
    if (configuracao.centralUrl || configuracao.adminUrl) return;
    await contexto.abrirEscritorioLocal().catch((erro) => {
      throw new Error(
        `O escritório em equipe deste computador não abriu. ${comPonto(mensagemDe(erro))} Avise quem cuida do computador: é preciso fechar o Vestorin e pôr de volta a última cópia da pasta admin-integrado-laboratorio.`,
        { cause: erro },
      );
    });
    if (configuracao.adminUrl) return;
    autenticacao.exigirLegivel(pasta);
    throw new Error('Este e-mail não é o da conta deste computador. Confira o endereço digitado.');
  }

  return {
    statusLocal: () => ({
      inicializado: autenticacao.status(pasta).inicializado,
      email: email(),
      emailCorrigivel: emailProprietario.corrigivel(pasta, configuracao.emailProprietario),
      autenticado: sessao.ativa,
      comEquipe: Boolean(configuracao.centralUrl || configuracao.adminUrl) || existsSync(contexto.pastaDaEquipe),
      lembrar: credenciais.resumo('escritorio'),
      homologacao: configuracao.modoHomologacao,
      servidor: configuracao.centralUrl,
      servidorRecusado: configuracao.centralRecusa,
      servidorAnterior: servidorAnterior(pasta, configuracao),
    }),

    definirEmailProprietario: (_pedido, endereco) => {
      exigirModoLocal();
      return emailProprietario.definir(pasta, endereco);
    },

    criarContaLocal: (_pedido, senha, lembrarAcesso) => {
      exigirModoLocal();
      const dono = email();
      if (!dono) throw new Error('Informe o seu e-mail');
      autenticacao.criar(pasta, senha, dono);
      sessao.ativa = true;
      if (lembrarAcesso === true && credenciais.disponivel()) lembrar(credenciais, dono, senha);
      return true;
    },

    entrarLocal: (_pedido, digitado, senha, lembrarAcesso) => {
      exigirModoLocal();
      autenticacao.autenticar(pasta, digitado, senha);
      operacional.sair().catch(() => undefined);
      sessao.ativa = true;
      if (lembrarAcesso === true && credenciais.disponivel()) lembrar(credenciais, email(), senha);
      else esquecer(credenciais);
      return true;
    },

    sairLocal: () => {
      sessao.ativa = false;
      for (const encerrar of aoSair) void encerrarServico(encerrar);
      // Last, and not guarded: a login that stays remembered would let the next start in without a password.
      return credenciais.limpar('escritorio');
    },

    esquecerAcessoLocal: () => {
      if (!sessao.ativa) throw new Error('Entre de novo para continuar');
      return credenciais.limpar('escritorio');
    },

    alterarSenhaLocal: (_pedido, atual, nova) => {
      if (!sessao.ativa) throw new Error('Entre de novo para continuar');
      autenticacao.alterarSenha(pasta, email(), atual, nova);
      if (credenciais.ler('escritorio')) lembrar(credenciais, email(), nova);
      return true;
    },

    operacionalRegistrar: async (_pedido, dados) => {
      await exigirServidor();
      return operacional.registrar(dados).catch(recusarCampo('email', 409));
    },

    operacionalLogin: async (_pedido, dados) => {
      await exigirServidor();
      const resposta = await operacional.login(dados).catch(recusarCampo('senha', 401, 429));
      esquecerCopias();
      lembrarServidor(pasta, configuracao);
      const encerrar = sessao.ativa ? [...aoEntrarNoServidor, ...aoSair] : aoEntrarNoServidor;
      // Whoever works on the server holds none of the local owner's rights.
      sessao.ativa = false;
      for (const servico of encerrar) void encerrarServico(servico);
      return resposta;
    },

    operacionalStatus: () => operacional.status(),
    operacionalSair: () => {
      esquecerCopias();
      return operacional.sair();
    },
    operacionalAlternar: (_pedido, escritorioId) => operacional.alternar(escritorioId),
  };
}

/** Says of a server's refusal which field it is about; a server that doesn't answer has refused none. */
const recusarCampo =
  (campo: string, ...recusas: readonly number[]) =>
  (falha: unknown): never => {
    throw recusas.includes(statusDe(falha) ?? 0) ? Object.assign(falha as Error, { campo }) : falha;
  };

/** Asynchronous so that a thrown error and a refused promise alike end here, and stop no other service. */
async function encerrarServico(encerrar: () => unknown): Promise<void> {
  try {
    await encerrar();
  } catch (erro) {
    console.warn('Encerramento do acesso local:', mensagemDe(erro));
  }
}
