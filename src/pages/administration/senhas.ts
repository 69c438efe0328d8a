import { comPonto } from '../../shared/escrita.js';
import { mensagemDe } from '../../shared/texto.js';
import type { Clique } from '../base/elementos.js';
import type { Controle } from '../base/erros-de-campo.js';
import { toast } from '../base/mensagens.js';
import { atualizarMenuAdmin } from './conta.js';
import { type AbrirEntrada, abrirPasso, CODIGO, EMAIL, SENHA_ATUAL, senhaNova } from './passo.js';

/** What was typed in secret doesn't stay on the screen when it was refused. */
export async function semDeixarSegredos<T>(controles: readonly Controle[], enviar: () => Promise<T>): Promise<T> {
  try {
    return await enviar();
  } catch (erro) {
    for (const controle of controles) controle.value = '';
    controles[0]?.focus();
    throw erro;
  }
}

/** For the owner who forgot his password; his authenticator proves who he is. */
export async function abrirRecuperacaoSenhaAdmin(entrar: AbrirEntrada, email = ''): Promise<void> {
  const { laboratorioLocal, temProprietarioAtivo } = await vestorin.adminLocalInfo();
  if (!laboratorioLocal || !temProprietarioAtivo) {
    return toast('Esta recuperação só está disponível para o proprietário ativo no Vestorin local.', true);
  }
  const controles = abrirPasso({
    titulo: 'Redefinir senha — Administração Global',
    orientacao:
      'Informe o e-mail do proprietário e o código ATUAL de 6 dígitos do seu aplicativo autenticador. Não é necessário informar a senha anterior.',
    campos: [{ ...EMAIL, rotulo: 'E-mail do proprietário' }, CODIGO, ...senhaNova('Repita a nova senha')],
    iniciais: { email },
    rotulo: 'Redefinir minha senha',
    async enviar({ email: digitado, codigo, novaSenha, repetida }) {
      if (novaSenha !== repetida) throw new Error('As novas senhas não coincidem.');
      const segredos = [controles.codigo, controles.novaSenha, controles.repetida];
      await semDeixarSegredos(segredos, () =>
        vestorin.adminRecuperarSenhaProprietario({ email: digitado.trim(), codigo, novaSenha }),
      );
      await entrar(digitado);
      toast('Senha administrativa redefinida. Entre novamente com sua nova senha e um novo código do autenticador.');
    },
    saidas: [['Voltar ao login', () => void entrar(controles.email.value)]],
  });
}

/** `depois` leads to a new sign-in, which a change makes necessary. */
export function abrirAlteracaoSenhaAdmin(depois: Clique): void {
  const controles = abrirPasso({
    titulo: 'Alterar minha senha administrativa',
    orientacao:
      'A troca encerra todas as sessões administrativas desta conta. Seus dados e cadastros serão preservados.',
    campos: [
      { ...SENHA_ATUAL, chave: 'senhaAtual', rotulo: 'Senha administrativa atual' },
      { ...CODIGO, rotulo: 'Código atual do autenticador' },
      ...senhaNova('Confirme a nova senha'),
    ],
    rotulo: 'Salvar nova senha',
    async enviar({ senhaAtual, codigo, novaSenha, repetida }) {
      if (novaSenha !== repetida) throw new Error('As senhas não coincidem');
      try {
        await semDeixarSegredos(Object.values(controles), () =>
          vestorin.adminAlterarSenha({ senhaAtual, codigo, novaSenha }),
        );
      } catch (erro) {
        // Who got his own password wrong is signed out: nothing more can be done from this dialog.
        if (await atualizarMenuAdmin()) throw erro;
        await depois();
        return toast(`${comPonto(mensagemDe(erro))} Entre de novo para tentar outra vez.`, true);
      }
      await depois();
      toast('Senha alterada. Faça login novamente.');
    },
  });
}
