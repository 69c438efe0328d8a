/*
 * Decides where someone who asks for the administration ends up. A truthy answer from
 * `atualizarMenuAdmin` leads straight to the panel page; a local service without an active owner
 * leads to the first access, and an unconfigured one to a message. Otherwise the sign-in dialog
 * opens, and its row for remembering the password is fitted in afterwards. `guardado`, the e-mail
 * whose password is saved, links the e-mail field, the button that forgets the password and the
 * rule on whether a password must be typed.
 */
import { comPonto } from '../../shared/escrita.js';
import type { ServicoLocal } from '../../shared/server/administracao.js';
import { emailComparavel, mensagemDe } from '../../shared/texto.js';
import { btn, caixaDeMarcar, el } from '../base/elementos.js';
import { tentar, toast } from '../base/mensagens.js';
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
    const frase = 'A administração não está ligada neste computador.';
    return toast(frase, true);
  }
  await abrirLogin(servico, email);
}

/**
 * An address handed in as `pedido` wins over the remembered one; an empty string falls through to
 * `conhecido`.
 */
async function abrirLogin({ laboratorioLocal }: ServicoLocal, pedido: string): Promise<void> {
  const { disponivel, lembrado, email: conhecido } = await vestorin.adminCredenciaisSalvas();
  const controles = abrirPasso({
    titulo: 'Entrar na administração',
    orientacao: 'Use a senha da administração, não a do escritório.',
    campos: [{ ...EMAIL, rotulo: 'E-mail' }, { ...SENHA_ATUAL, chave: 'senha', rotulo: 'Senha' }, CODIGO],
    iniciais: { email: pedido || conhecido },
    rotulo: 'Entrar',
    // `lembrar` and `senha` are declared further down. That works because this runs on submit, and
    // nothing is awaited between opening the dialog and assigning them.
    async enviar({ email: digitado, senha: digitada, codigo }) {
      const dados = { email: digitado.trim(), senha: digitada, codigo, lembrarSenha: lembrar.checked };
      // The inner helper has already emptied the password and the code when the `catch` runs,
      // which merely rewords the message. The hint about the clock is there because the codes are
      // time-based.
      await semDeixarSegredos([senha, controles.codigo], () => vestorin.adminLogin(dados)).catch((erro) => {
        throw new Error(`${comPonto(mensagemDe(erro))} Se está tudo certo, acerte a hora deste computador.`);
      });
      // Stands outside the `catch`, so that a failing navigation isn't reported with the hint
      // about the clock.
      await navegar('admin_global');
    },
    saidas: [
      laboratorioLocal && [
        'Esqueci minha senha',
        (): unknown => abrirRecuperacaoSenhaAdmin(abrirLoginAdmin, email.value.trim()),
      ],
      !laboratorioLocal && ['Primeiro acesso', () => abrirAtivacaoProprietario(abrirLoginAdmin)],
      ['Tenho um convite', () => abrirAtivacaoAdmin(abrirLoginAdmin)],
    ],
  });

  const { email, senha } = controles;
  const { caixa: lembrar, rotulo: marcar } = caixaDeMarcar(
    'Lembrar e-mail e senha neste computador',
    disponivel && lembrado,
  );
  lembrar.disabled = !disponivel;
  const guia = el('small', undefined, 'dica');
  const lembranca = el('div', undefined, 'largo lembranca');
  lembranca.append(marcar, guia);
  controles.codigo.closest('.campo')!.after(lembranca);

  let guardado = lembrado ? conhecido : '';
  const exigirSenha = () => {
    // The password may stay blank just while the typed address is the one it was saved for.
    // Another address, or an empty `guardado`, makes it required.
    senha.required = !guardado || emailComparavel(email.value) !== guardado;
    // It is kept for one account, and several may sign in here.
    guia.textContent = guiaDaSenha(disponivel, !senha.required);
  };
  email.addEventListener('input', exigirSenha);
  exigirSenha();
  // `abrirPasso` chose its focus before the password became optional, so the cursor is moved on to
  // the code here.
  if (!senha.required) controles.codigo.focus();
  if (lembrado) {
    const esquecer = btn('Esquecer a senha salva', () =>
      tentar(async () => {
        await vestorin.adminEsquecerCredenciais();
        // Has to be emptied before `exigirSenha`, which then makes the password required again.
        guardado = '';
        lembrar.checked = false;
        exigirSenha();
        // Comes after `exigirSenha`, which writes its own text into the same element and would
        // replace this one.
        guia.textContent = 'A senha não está mais salva. Digite-a.';
        esquecer.remove();
        senha.focus();
      }),
    );
    lembranca.append(esquecer);
  }
  if (!laboratorioLocal) {
    lembranca.append(el('small', 'Esqueceu a senha? Fale com quem cuida do servidor.', 'dica'));
  }
}

function guiaDaSenha(disponivel: boolean, salva: boolean): string {
  if (!disponivel) return 'Este computador não tem onde guardar a senha com segurança.';
  return salva ? 'A senha está salva: deixe o campo em branco.' : 'O código será pedido sempre.';
}
