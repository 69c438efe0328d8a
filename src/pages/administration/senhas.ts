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
    // A remembered password isn't typed again, only a new code.
    controles.find(({ required }) => required)?.focus();
    throw erro;
  }
}

/** For the owner who forgot his password; his authenticator proves who he is. */
export async function abrirRecuperacaoSenhaAdmin(entrar: AbrirEntrada, email = ''): Promise<void> {
  const { laboratorioLocal, temProprietarioAtivo } = await vestorin.adminLocalInfo();
  if (!laboratorioLocal || !temProprietarioAtivo) {
    return toast('Fale com quem cuida do servidor.', true);
  }
  const controles = abrirPasso({
    titulo: 'Nova senha da administração',
    orientacao: 'Basta o código do aplicativo autenticador.',
    campos: [{ ...EMAIL, rotulo: 'E-mail' }, CODIGO, ...senhaNova('Repita a nova senha')],
    iniciais: { email },
    rotulo: 'Salvar',
    async enviar({ email: digitado, codigo, novaSenha, repetida }) {
      if (novaSenha !== repetida) throw new Error('As senhas não são iguais.');
      const segredos = [controles.codigo, controles.novaSenha, controles.repetida];
      await semDeixarSegredos(segredos, () =>
        vestorin.adminRecuperarSenhaProprietario({ email: digitado.trim(), codigo, novaSenha }),
      );
      await entrar(digitado);
      toast('Senha salva. Entre com ela e com um novo código.');
    },
    saidas: [['Voltar', (): unknown => entrar(controles.email.value)]],
  });
}

/** `depois` leads to a new sign-in, which a change makes necessary. */
export function abrirAlteracaoSenhaAdmin(depois: Clique): void {
  const controles = abrirPasso({
    titulo: 'Alterar minha senha',
    orientacao: 'Depois você entra de novo com a nova senha.',
    campos: [
      { ...SENHA_ATUAL, chave: 'senhaAtual', rotulo: 'Senha atual' },
      CODIGO,
      ...senhaNova('Repita a nova senha'),
    ],
    rotulo: 'Salvar',
    async enviar({ senhaAtual, codigo, novaSenha, repetida }) {
      if (novaSenha !== repetida) throw new Error('As senhas não são iguais');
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
      toast('Senha alterada. Entre com ela.');
    },
  });
}
