import { comPonto } from '../../shared/escrita.js';
import type { ServicoLocal } from '../../shared/server/administracao.js';
import { emailComparavel, mensagemDe } from '../../shared/texto.js';
import { btn, caixaDeMarcar, el } from '../base/elementos.js';
import { toast } from '../base/mensagens.js';
import { NOME_DO_SISTEMA } from '../base/sistema.js';
import { navegar } from '../panel/navegacao.js';
import { atualizarMenuAdmin } from './conta.js';
import { abrirAtivacaoAdmin } from './convite.js';
import { abrirPasso, CODIGO, EMAIL, SENHA_ATUAL } from './passo.js';
import { abrirAtivacaoProprietario, abrirConfiguracaoAdminLocal } from './primeiro-acesso.js';
import { abrirRecuperacaoSenhaAdmin, semDeixarSegredos } from './senhas.js';

/** The way into the administration, wherever its user stands: the page, the first access, or the sign-in. */
export async function abrirLoginAdmin(email = ''): Promise<void> {
  if (await atualizarMenuAdmin()) return navegar('admin_global');
  const [{ configurado }, servico] = await Promise.all([vestorin.adminStatus(), vestorin.adminLocalInfo()]);
  const { laboratorioLocal, temProprietarioAtivo } = servico;
  // Nobody can sign in before there is an owner, whether or not the service runs already.
  if (laboratorioLocal && !temProprietarioAtivo) return abrirConfiguracaoAdminLocal(servico, abrirLoginAdmin);
  if (!configurado) {
    const frase = 'Servidor central indisponível. Verifique a configuração HTTPS da Administração Global.';
    return toast(frase, true);
  }
  await abrirLogin(servico, email);
}

async function abrirLogin({ laboratorioLocal }: ServicoLocal, pedido: string): Promise<void> {
  const { disponivel, lembrado, email: conhecido } = await vestorin.adminCredenciaisSalvas();
  const controles = abrirPasso({
    titulo: 'Entrar na Administração do Vestorin',
    orientacao:
      'Use a senha criada para o proprietário da plataforma (não a senha do escritório) e o código atual de 6 dígitos do aplicativo autenticador. A conta de demonstração não concede este acesso.',
    campos: [
      { ...EMAIL, rotulo: 'E-mail administrativo' },
      { ...SENHA_ATUAL, chave: 'senha', rotulo: 'Senha administrativa' },
      { ...CODIGO, rotulo: 'Código de autenticação (6 dígitos)' },
    ],
    iniciais: { email: pedido || conhecido },
    rotulo: 'Entrar na administração',
    async enviar({ email: digitado, senha: digitada, codigo }) {
      const dados = { email: digitado.trim(), senha: digitada, codigo, lembrarSenha: lembrar.checked };
      await semDeixarSegredos([senha, controles.codigo], () => vestorin.adminLogin(dados)).catch((erro) => {
        throw new Error(
          `Acesso não liberado: ${comPonto(mensagemDe(erro))} Confira a senha administrativa e o código atual do autenticador. Se o código estiver correto, sincronize data e hora do ${NOME_DO_SISTEMA}.`,
        );
      });
      await navegar('admin_global');
    },
    saidas: [
      laboratorioLocal && [
        'Esqueci minha senha — redefinir',
        () => void abrirRecuperacaoSenhaAdmin(abrirLoginAdmin, email.value.trim()),
      ],
      !laboratorioLocal && ['Primeiro acesso — ativar proprietário', () => abrirAtivacaoProprietario(abrirLoginAdmin)],
      ['Tenho um convite de administrador', () => abrirAtivacaoAdmin(abrirLoginAdmin)],
    ],
  });

  const { email, senha } = controles;
  const { caixa: lembrar, rotulo: marcar } = caixaDeMarcar(
    `Lembrar e-mail e senha neste ${NOME_DO_SISTEMA}`,
    disponivel && lembrado,
  );
  lembrar.disabled = !disponivel;
  const guia = el('small', guiaDaSenha(disponivel, lembrado), 'dica');
  const lembranca = el('div', undefined, 'largo lembranca');
  lembranca.append(marcar, guia);
  controles.codigo.closest('.campo')!.after(lembranca);

  let guardado = lembrado ? conhecido : '';
  const exigirSenha = () => {
    senha.required = !guardado || emailComparavel(email.value) !== guardado;
  };
  email.addEventListener('input', exigirSenha);
  exigirSenha();
  if (!senha.required) controles.codigo.focus();
  if (lembrado) {
    const esquecer = btn('Esquecer senha administrativa salva', async () => {
      await vestorin.adminEsquecerCredenciais();
      guardado = '';
      lembrar.checked = false;
      guia.textContent = 'Senha salva apagada deste computador. Digite a senha para continuar.';
      exigirSenha();
      esquecer.remove();
      senha.focus();
    });
    lembranca.append(esquecer);
  }
  if (!laboratorioLocal) {
    lembranca.append(el('small', 'Recuperação de senha: contate o administrador do servidor central.', 'dica'));
  }
}

function guiaDaSenha(disponivel: boolean, lembrado: boolean): string {
  if (!disponivel) return 'Proteção de senhas indisponível. A senha não será armazenada.';
  return lembrado
    ? `Senha protegida e salva neste ${NOME_DO_SISTEMA}. Pode deixar o campo Senha em branco. O código de 6 dígitos será solicitado sempre.`
    : `A senha será protegida pelo ${NOME_DO_SISTEMA}; seu código de autenticação não será salvo.`;
}
