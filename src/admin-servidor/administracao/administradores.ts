import { randomUUID } from 'node:crypto';
import { erro } from '../../http/recusa.js';
import {
  conferirSenha,
  conferirTotp,
  emailValido,
  hashSenha,
  hashToken,
  novoToken,
  SENHA_DE_NINGUEM,
  secretTotp,
} from '../../http/seguranca.js';
import { agoraIso } from '../../shared/datas.js';
import {
  type ContaAdministrativa,
  type ConviteAdministrativo,
  type LinhaAuditoria,
  PERMISSOES_ADMINISTRATIVAS,
  type PermissaoAdministrativa,
} from '../../shared/server/administracao.js';
import { comoTexto, cortar, emailComparavel } from '../../shared/texto.js';
import type { ContaDoConsole, ConviteGuardado } from '../estado.js';
import type { Local } from '../local.js';
import { criarSessoes, formaDeToken } from '../sessoes.js';

/** Who administers an installation: one owner, who invites the others. None of them is a member of an office by it. */

type Corpo = Readonly<Record<string, unknown>>;

interface Opcoes extends Pick<Local, 'estado' | 'salvar' | 'auditar' | 'auditoria' | 'limitar'> {
  ownerEmail: string;
  bootstrapToken: string;
}

const CONVITE_MS = 24 * 60 * 60_000;
const RECUPERACAO = { janela: 15 * 60_000, tentativas: 5 };

export const contaPublica = (conta: ContaDoConsole): ContaAdministrativa => ({
  id: conta.id,
  email: conta.email,
  nome: conta.nome,
  papel: conta.papel,
  ativo: conta.ativo,
  ativadoEm: conta.ativadoEm ?? null,
  ultimoAcessoEm: conta.ultimoAcessoEm ?? null,
  revogadoEm: conta.revogadoEm ?? null,
  permissoes: conta.papel === 'proprietario' ? PERMISSOES_ADMINISTRATIVAS : (conta.permissoes ?? []),
  criadoEm: conta.criadoEm,
});

/** Passes the owner, and whoever holds one of the permissions. */
export function exigirPermissao(conta: ContaDoConsole, ...codigos: PermissaoAdministrativa[]): void {
  if (codigos.some((codigo) => contaPublica(conta).permissoes.includes(codigo))) return;
  erro('Permissão administrativa insuficiente', 403);
}

function exigirProprietario(conta: ContaDoConsole, recusa: string): void {
  if (conta.papel !== 'proprietario') erro(recusa, 403);
}

function lerPermissoes(lista: unknown): PermissaoAdministrativa[] {
  const aceita =
    Array.isArray(lista) &&
    new Set(lista).size === lista.length &&
    lista.every((codigo) => PERMISSOES_ADMINISTRATIVAS.includes(codigo));
  return aceita ? [...lista] : erro('Permissões inválidas');
}

function estadoDoConvite({ revogado, usado, expiraEm }: ConviteGuardado): ConviteAdministrativo['estado'] {
  if (revogado) return 'revogado';
  if (usado) return 'aceito';
  return expiraEm > agoraIso() ? 'pendente' : 'expirado';
}

/**
 * A password takes a noticeable time to derive, and the service goes on meanwhile: whatever was checked before is checked
 * again after it.
 */
export function criarAdministradores({ estado, salvar, auditar, auditoria, limitar, ...opcoes }: Opcoes) {
  const { accounts: contas, invitations: convites } = estado;
  const sessoes = criarSessoes<{ contaId: string; versao: number }>();
  const dono = emailComparavel(opcoes.ownerEmail);
  const tokenInicial = hashToken(opcoes.bootstrapToken);
  let recuperacao = { inicio: 0, tentativas: 0 };

  const contaDoEmail = (email: unknown): ContaDoConsole | undefined =>
    contas.find((conta) => conta.email === emailComparavel(email));
  const tokenConfere = (token: unknown): boolean => typeof token === 'string' && hashToken(token) === tokenInicial;
  const encerrarSessoes = ({ id }: ContaDoConsole): void => sessoes.encerrarTodas(({ contaId }) => contaId === id);

  /** What can't be saved must not take effect with a later change either. */
  function salvarOuDesfazer(desfazer: () => void): void {
    try {
      salvar();
    } catch (falha) {
      desfazer();
      throw falha;
    }
  }

  /** Nobody has seen the secret of an account that could not be saved: it would be in the way for ever. */
  function incluir(
    dados: Pick<ContaDoConsole, 'email' | 'nome' | 'papel' | 'permissoes' | 'salt' | 'hash'>,
    desfazer = () => {},
  ) {
    const conta: ContaDoConsole = {
      id: randomUUID(),
      ...dados,
      ativo: false,
      versaoPermissoes: 1,
      totpSecret: secretTotp(),
      criadoEm: agoraIso(),
    };
    contas.push(conta);
    salvarOuDesfazer(() => {
      contas.splice(contas.indexOf(conta), 1);
      desfazer();
    });
    return conta;
  }

  const lerNome = (nome: unknown, padrao: string): string => cortar(nome, 120) || padrao;

  function ativar(conta: ContaDoConsole, acao: string) {
    conta.ativo = true;
    conta.ativadoEm = agoraIso();
    salvar();
    auditar(acao, conta.id);
    return { ativo: true };
  }

  async function trocarSenha(conta: ContaDoConsole, nova: unknown, versao = conta.versaoPermissoes): Promise<void> {
    if (await conferirSenha(nova, conta)) erro('Escolha uma senha diferente da anterior');
    const senha = await hashSenha(nova);
    if (!conta.ativo || conta.versaoPermissoes !== versao) erro('A conta mudou enquanto isso. Tente novamente', 409);
    const { salt, hash, versaoPermissoes } = conta;
    Object.assign(conta, senha, { versaoPermissoes: versaoPermissoes + 1 });
    salvarOuDesfazer(() => Object.assign(conta, { salt, hash, versaoPermissoes }));
    encerrarSessoes(conta);
  }

  function exigirDelegado(quem: ContaDoConsole, id: string): ContaDoConsole {
    exigirPermissao(quem, 'administradores.gerenciar');
    const conta = contas.find((outra) => outra.id === id);
    if (!conta || conta.papel === 'proprietario') erro('Conta não pode ser alterada', 403);
    exigirProprietario(quem, 'Somente o proprietário altera ou revoga administradores');
    return conta;
  }

  function alterarAcesso(conta: ContaDoConsole, mudanca: Partial<ContaDoConsole>): void {
    Object.assign(conta, mudanca, { versaoPermissoes: conta.versaoPermissoes + 1 });
    encerrarSessoes(conta);
    salvar();
  }

  return {
    async prepararProprietario({ email, senha, nome, bootstrapToken }: Corpo) {
      // One who lost the secret before he proved it begins again: nobody could ever activate that account.
      const exigirPrimeira = () => contas.some(({ ativo }) => ativo) && erro('Inicialização já realizada', 409);
      exigirPrimeira();
      if (!tokenConfere(bootstrapToken) || emailComparavel(email) !== dono) erro('Inicialização não autorizada', 403);
      const guardada = await hashSenha(senha);
      exigirPrimeira();
      const abandonadas = contas.splice(0);
      const conta = incluir(
        { email: dono, nome: lerNome(nome, 'Proprietário'), papel: 'proprietario', permissoes: [], ...guardada },
        () => contas.push(...abandonadas),
      );
      auditar('bootstrap-criado', 'sistema', { conta: conta.id });
      return { pendente: true, secretTotp: conta.totpSecret };
    },

    ativarProprietario({ bootstrapToken, codigo }: Corpo) {
      const conta = contas.find(({ papel, ativo }) => papel === 'proprietario' && !ativo);
      if (!conta || !tokenConfere(bootstrapToken) || !conferirTotp(conta.totpSecret, codigo)) {
        erro('Ativação não autorizada', 403);
      }
      return ativar(conta, 'proprietario-ativado');
    },

    async aceitarConvite({ convite: codigo, email, senha, nome }: Corpo) {
      const texto = comoTexto(codigo);
      if (texto.length < 35 || texto.length > 200) erro('Convite inválido', 403);
      const exigirConvite = (): ConviteGuardado => {
        const convite = convites.find((um) => um.hash === hashToken(texto) && estadoDoConvite(um) === 'pendente');
        if (!convite) erro('Convite expirado ou inválido', 403);
        if (convite.email !== emailComparavel(email) || contaDoEmail(email)) {
          erro('E-mail não corresponde ao convite', 403);
        }
        return convite;
      };
      exigirConvite();
      const guardada = await hashSenha(senha);
      const convite = exigirConvite();
      convite.usado = true;
      const conta = incluir(
        {
          email: convite.email,
          nome: lerNome(nome, 'Administrador'),
          papel: 'delegado',
          permissoes: convite.permissoes,
          ...guardada,
        },
        () => {
          convite.usado = false;
        },
      );
      auditar('convite-aceito', conta.id, { por: convite.criadoPor });
      return { pendente: true, secretTotp: conta.totpSecret };
    },

    async ativarConvite({ email, senha, codigo }: Corpo) {
      const conta = contaDoEmail(email);
      const confere = await conferirSenha(senha, conta ?? SENHA_DE_NINGUEM);
      const pendente = conta?.papel === 'delegado' && !conta.ativo && !conta.revogadoEm;
      if (!pendente || !confere || !conferirTotp(conta.totpSecret, codigo)) {
        erro('Credenciais de ativação inválidas', 403);
      }
      return ativar(conta, 'delegado-ativado');
    },

    async entrar({ email, senha, codigo }: Corpo, endereco: string) {
      const tentativa = limitar(endereco, email);
      const conta = contaDoEmail(email);
      // A session of the version that was checked: a change meanwhile ends it before it begins.
      const versao = conta?.versaoPermissoes ?? 0;
      const confere = await conferirSenha(senha, conta ?? SENHA_DE_NINGUEM);
      if (!conta?.ativo || !confere || !conferirTotp(conta.totpSecret, codigo)) {
        erro('Credenciais administrativas inválidas', 401);
      }
      tentativa.acertou();
      conta.ultimoAcessoEm = agoraIso();
      salvar();
      const token = sessoes.abrir({ contaId: conta.id, versao });
      auditar('login', conta.id);
      return { token, conta: contaPublica(conta) };
    },

    /** The account of an open session, or a refusal. */
    conta(token: string): ContaDoConsole {
      if (!formaDeToken(token)) erro('Autenticação administrativa necessária', 401);
      const sessao = sessoes.de(token) ?? erro('Sessão expirada ou revogada', 401);
      const conta = contas.find(({ id }) => id === sessao.contaId);
      if (conta?.ativo && conta.versaoPermissoes === sessao.versao) return conta;
      sessoes.encerrar(token);
      return erro('Sessão revogada', 401);
    },

    sair(token: string) {
      sessoes.encerrar(token);
      return { saiu: true };
    },

    async alterarSenha(conta: ContaDoConsole, { senhaAtual, codigo, novaSenha }: Corpo) {
      const versao = conta.versaoPermissoes;
      if (!(await conferirSenha(senhaAtual, conta)) || !conferirTotp(conta.totpSecret, codigo)) {
        erro('Senha atual ou código de autenticação inválido', 401);
      }
      await trocarSenha(conta, novaSenha, versao);
      auditar('senha-administrativa-alterada', conta.id);
      return { alterada: true, sessoesEncerradas: true };
    },

    /** For the owner who forgot his password. Only the desktop itself calls it, never a request. */
    async recuperarSenhaProprietario(dados: Record<'email' | 'codigo' | 'novaSenha', unknown>): Promise<{
      alterada: true;
    }> {
      const { email, codigo, novaSenha } = dados;

      if (Date.now() - recuperacao.inicio >= RECUPERACAO.janela) recuperacao = { inicio: Date.now(), tentativas: 0 };
      if (recuperacao.tentativas >= RECUPERACAO.tentativas) {
        erro('Muitas tentativas. Aguarde 15 minutos antes de tentar novamente', 429);
      }
      recuperacao.tentativas++;
      const conta = contas.find(({ papel, ativo }) => papel === 'proprietario' && ativo);
      if (!conta || emailComparavel(email) !== conta.email || !conferirTotp(conta.totpSecret, codigo)) {
        auditar('recuperacao-senha-negada', 'sistema');
        erro('E-mail ou código de autenticação inválido', 401);
      }
      await trocarSenha(conta, novaSenha);
      recuperacao = { inicio: 0, tentativas: 0 };
      auditar('senha-proprietario-recuperada', conta.id);
      return { alterada: true };
    },

    listar(quem: ContaDoConsole) {
      exigirPermissao(quem, 'administradores.gerenciar');
      exigirProprietario(quem, 'Somente o proprietário consulta todos os administradores');
      return {
        contas: contas.map(contaPublica),
        convites: convites.map((convite): ConviteAdministrativo => {
          const { id, email, permissoes, criadoEm, expiraEm } = convite;
          return { id, email, permissoes, criadoEm: criadoEm ?? null, expiraEm, estado: estadoDoConvite(convite) };
        }),
      };
    },

    convidar(quem: ContaDoConsole, corpo: Corpo) {
      exigirPermissao(quem, 'administradores.gerenciar');
      exigirProprietario(quem, 'Somente o proprietário convida administradores');
      const email = emailComparavel(corpo.email);
      if (!emailValido(email) || contaDoEmail(email)) erro('E-mail inválido ou já cadastrado');
      if (convites.some((convite) => convite.email === email && estadoDoConvite(convite) === 'pendente')) {
        erro('Já existe um convite válido', 409);
      }
      const permissoes = lerPermissoes(corpo.permissoes);
      if (!permissoes.length) erro('Permissões inválidas');
      if (permissoes.includes('administradores.gerenciar')) {
        erro('Permissão de propriedade não pode ser delegada', 403);
      }
      const codigo = novoToken(32);
      const convite: ConviteGuardado = {
        id: randomUUID(),
        email,
        permissoes,
        hash: hashToken(codigo),
        usado: false,
        revogado: false,
        criadoEm: agoraIso(),
        expiraEm: new Date(Date.now() + CONVITE_MS).toISOString(),
        criadoPor: quem.id,
      };
      convites.push(convite);
      salvar();
      auditar('convite-criado', quem.id, { convite: convite.id, email });
      return { convite: codigo, expiraEm: convite.expiraEm };
    },

    revogarConvite(quem: ContaDoConsole, id: string) {
      exigirProprietario(quem, 'Apenas proprietário revoga convites');
      const convite = convites.find((um) => um.id === id && !um.usado && !um.revogado);
      if (!convite) erro('Convite indisponível para revogação', 409);
      convite.revogado = true;
      salvar();
      auditar('convite-revogado', quem.id, { convite: id, email: convite.email });
      return { revogado: true };
    },

    alterarPermissoes(quem: ContaDoConsole, id: string, lista: unknown) {
      const conta = exigirDelegado(quem, id);
      const permissoes = lerPermissoes(lista);
      alterarAcesso(conta, { permissoes });
      auditar('permissoes-alteradas', quem.id, { conta: id, permissoes });
      return { conta: contaPublica(conta) };
    },

    revogar(quem: ContaDoConsole, id: string) {
      const conta = exigirDelegado(quem, id);
      alterarAcesso(conta, { ativo: false, revogadoEm: agoraIso() });
      auditar('conta-revogada', quem.id, { conta: id });
      return { conta: contaPublica(conta) };
    },

    /** The newest entries of the log, oldest first. */
    eventos(quem: ContaDoConsole): { eventos: Partial<LinhaAuditoria>[] } {
      exigirPermissao(quem, 'auditoria.ler');
      const autorDe = ({ autorEmail, ator }: Partial<LinhaAuditoria>): string =>
        autorEmail ??
        contas.find(({ id }) => id === ator)?.email ??
        (ator === 'sistema' ? 'Sistema' : 'Conta não identificada');
      return { eventos: auditoria(100).map((linha) => ({ ...linha, autorEmail: autorDe(linha) })) };
    },
  };
}

export type Administradores = ReturnType<typeof criarAdministradores>;
