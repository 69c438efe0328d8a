import { randomBytes } from 'node:crypto';
import { join } from 'node:path';
import type { ServicoLocal } from '../shared/server/administracao.js';
import { comoRegistro, comoTexto, emailValido } from '../shared/texto.js';

interface Servico {
  iniciar(): Promise<{ port: number }>;
  parar(): Promise<void>;
  recuperarSenhaProprietarioLocal(dados: Recuperacao): Promise<{ alterada: true }>;
}

interface Dados {
  email?: string;
  bootstrapToken?: string;
}

interface Recuperacao {
  email: string;
  codigo: string;
  novaSenha: string;
}

interface Opcoes {
  /** The data folder. */
  pasta: string;
  /** An address that stands there belongs to a service elsewhere. */
  configuracao: { readonly adminUrl?: string };
  criarServico(opcoes: Inicio & { diretorio: string }): Promise<Servico>;
  /** What the service last saved in its folder, or nothing. */
  lerEstado(diretorio: string): unknown;
}

/** Whose service it is, and with which token he begins. */
interface Inicio {
  ownerEmail: string;
  bootstrapToken: string;
}

const MENOR_TOKEN = 24;

/** Runs the office service of this computer inside the core, once it has an owner or somebody begins as one. */
export function criar({ pasta, configuracao, criarServico, lerEstado }: Opcoes) {
  const base = join(pasta, 'admin-integrado-laboratorio');
  let endereco = configuracao.adminUrl;
  const remoto = Boolean(endereco);
  let servico: (Servico & { inicio: Inicio }) | undefined;
  let partida: Promise<void> | undefined;

  function proprietarios(): { email: string; ativo: boolean }[] {
    const estado = lerEstado(base);
    if (estado === undefined) return [];
    const contas = comoRegistro(estado)?.accounts;
    if (!Array.isArray(contas)) throw new Error('O arquivo da administração está danificado');
    return contas.filter((conta) => comoRegistro(conta)?.papel === 'proprietario');
  }

  function informacoes(): ServicoLocal {
    const donos = proprietarios();
    return {
      laboratorioLocal: !remoto,
      temProprietarioAtivo: donos.some(({ ativo }) => ativo === true),
      ativacaoPendente: donos.some(({ ativo }) => ativo === false),
      servidorPronto: servico !== undefined,
    };
  }

  /** An active owner stays the owner, whatever was typed. */
  function conferir({ email, bootstrapToken: token }: Dados): Inicio {
    const [dono] = proprietarios();
    const digitado = comoTexto(email).trim();
    const bootstrapToken = comoTexto(token);
    const serve = bootstrapToken.length >= MENOR_TOKEN;
    if (!dono) {
      if (!emailValido(digitado) || !serve) throw new Error('Informe o e-mail e uma frase de 24 caracteres ou mais');
      return { ownerEmail: digitado, bootstrapToken };
    }
    if (!dono.ativo && !serve) throw new Error('A frase de segurança não é a do começo do cadastro.');
    // Whoever was never activated may still begin again, under the right e-mail this time.
    const ownerEmail = !dono.ativo && emailValido(digitado) ? digitado : dono.email;
    // An active owner needs no token, so nobody is to know it.
    return { ownerEmail, bootstrapToken: serve ? bootstrapToken : randomBytes(32).toString('base64url') };
  }

  /** Without an owner at work, a mistyped e-mail or token is mended by typing it again. */
  function recomeca(dados: Dados): boolean {
    if (!servico || !dados.bootstrapToken || informacoes().temProprietarioAtivo) return false;
    const { ownerEmail, bootstrapToken } = conferir(dados);
    return ownerEmail !== servico.inicio.ownerEmail || bootstrapToken !== servico.inicio.bootstrapToken;
  }

  async function partir(inicio: Inicio): Promise<void> {
    await parar();
    const novo = await criarServico({ diretorio: base, ...inicio });
    const { port } = await novo.iniciar();
    servico = { ...novo, inicio };
    endereco = `http://127.0.0.1:${port}`;
  }

  async function parar(): Promise<void> {
    const aberto = servico;
    servico = undefined;
    await aberto?.parar();
  }

  async function iniciar(dados: Dados = {}): Promise<{ iniciado: true; laboratorioLocal?: true }> {
    if (remoto) throw new Error('A administração deste computador está num servidor');
    if (servico && !recomeca(dados)) return { iniciado: true };
    // Whoever asks while it starts waits for the same one: two services over one folder would undo each other's work.
    partida ??= partir(conferir(dados)).finally(() => {
      partida = undefined;
    });
    await partida;
    return { iniciado: true, laboratorioLocal: true };
  }

  return {
    base,
    /** Where the administration service answers: the one elsewhere, or ours once it runs. */
    enderecoDoServico: (): string | undefined => endereco,
    informacoes,
    iniciar,
    async iniciarExistente(): Promise<ServicoLocal | { remoto: true }> {
      if (remoto) return { remoto: true };
      if (informacoes().temProprietarioAtivo) await iniciar();
      return informacoes();
    },
    async recuperarSenhaProprietario(dados: Recuperacao): Promise<{ alterada: true }> {
      if (remoto) throw new Error('Fale com quem cuida do servidor');
      if (!servico || !informacoes().temProprietarioAtivo) {
        throw new Error('A administração ainda não tem proprietário');
      }
      return servico.recuperarSenhaProprietarioLocal(dados);
    },
    async fechar(): Promise<void> {
      await partida?.catch(() => undefined);
      await parar();
    },
  };
}
