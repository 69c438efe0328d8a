import type { Atendentes } from '../shared/pedidos.js';
import { type Escritorio, type pedidosDeAdministracao, pedidosDoConsole } from '../shared/server/administracao.js';
import { comoRegistro, comoTexto, emailComparavel, mensagemDe } from '../shared/texto.js';
import type { criar as criarServicoLocal } from './administracao-integrada.js';
import { atendentesDoServidor } from './atendentes.js';
import type { ClienteAdministracao } from './cliente-administracao.js';

/** Where the system keeps a password for its user. */
interface Cofre {
  disponivel(): boolean;
  salvar(tipo: 'administracao', email: string, senha: string): unknown;
  ler(tipo: 'administracao'): { email: string; segredo: string } | undefined;
  limpar(tipo: 'administracao'): true;
  resumo(tipo: 'administracao'): { disponivel: boolean; lembrado: boolean; email: string };
}

interface Contexto {
  cliente: ClienteAdministracao;
  /** The service that runs inside the core, where there is no other. */
  servico: ReturnType<typeof criarServicoLocal>;
  credenciais: Cofre;
}

function identificador(argumento: unknown): string {
  const id = comoTexto(argumento);
  if (!/^[\da-f-]{36}$/.test(id)) throw new Error('Identificador inválido');
  return id;
}

const caminhoNoConsole = (rota: string, argumentos: unknown[]): string =>
  `/v1/${rota.replaceAll('{}', () => identificador(argumentos.shift()))}`;

export function atendentesDaAdministracao(contexto: Contexto): Atendentes<typeof pedidosDeAdministracao> {
  const { cliente, servico, credenciais } = contexto;
  const doConsole = atendentesDoServidor(cliente, pedidosDoConsole, caminhoNoConsole);

  /** With the password, whatever was entered by the old one is over. */
  function esquecerAcesso(): void {
    credenciais.limpar('administracao');
    cliente.desativar();
  }

  /** A convenience: the sign-in stands without it, and its code is good for no other. */
  function lembrar(email: string, senha: string): void {
    try {
      credenciais.salvar('administracao', email, senha);
    } catch (erro) {
      console.warn('Senha da administração não memorizada:', mensagemDe(erro));
    }
  }

  /** The typed password, or the one that the system keeps for this e-mail. */
  function senhaPara(email: string, digitada: unknown): string {
    if (comoTexto(digitada)) return comoTexto(digitada);
    const lembrada = credenciais.ler('administracao');
    if (lembrada?.email !== email) throw new Error('Digite a senha');
    return lembrada.segredo;
  }

  return {
    ...doConsole,
    adminStatus: () => cliente.status(),
    adminLocalInfo: () => servico.informacoes(),
    adminIniciarLocal(_pedido, dados) {
      const { email, bootstrapToken } = comoRegistro(dados) ?? {};
      return servico.iniciar({ email: comoTexto(email), bootstrapToken: comoTexto(bootstrapToken) });
    },
    adminCredenciaisSalvas: () => credenciais.resumo('administracao'),
    adminEsquecerCredenciais: () => credenciais.limpar('administracao'),

    async adminLogin(_pedido, dados) {
      const campos = comoRegistro(dados);
      if (!campos) throw new Error('Informe e-mail, senha e código');
      const email = emailComparavel(campos.email);
      const senha = senhaPara(email, campos.senha);
      const sessao = await cliente.login({ email, senha, codigo: campos.codigo });
      if (campos.lembrarSenha === false) credenciais.limpar('administracao');
      if (campos.lembrarSenha === true && credenciais.disponivel()) lembrar(email, senha);
      return sessao;
    },
    adminLogout: () => cliente.logout(),

    async adminRecuperarSenhaProprietario(_pedido, dados) {
      const { email, codigo, novaSenha } = comoRegistro(dados) ?? {};
      const resposta = await servico.recuperarSenhaProprietario({
        email: comoTexto(email),
        codigo: comoTexto(codigo),
        novaSenha: comoTexto(novaSenha),
      });
      esquecerAcesso();
      return resposta;
    },
    async adminAlterarSenha(pedido, dados) {
      const resposta = await doConsole.adminAlterarSenha(pedido, dados);
      esquecerAcesso();
      return resposta;
    },

    async adminSalvarEscritorio(_pedido, dados, id) {
      if (id && !/^[\da-f-]{36}$/i.test(comoTexto(id))) throw new Error('Identificador comercial inválido');
      const caminho = id ? `/v1/escritorios/${id}` : '/v1/escritorios';
      return (await cliente.chamar(caminho, { method: 'POST', dados })) as { escritorio: Escritorio };
    },
  };
}
