/*
 * Leads an invited person through two steps: creating the account with the invitation's code, then
 * linking it to an authenticator app. The first answer brings the key that the second step shows,
 * and a code made from that key activates the account. After that the sign-in opens, through the
 * function the caller passed in.
 */
import { toast } from '../base/mensagens.js';
import { type AbrirEntrada, abrirPasso, EMAIL, SENHA_NOVA } from './passo.js';
import { abrirCadastroDoSegredo } from './segredo.js';

/** How somebody who was invited becomes an administrator. */
export async function abrirAtivacaoAdmin(entrar: AbrirEntrada): Promise<void> {
  const { configurado } = await vestorin.adminStatus();
  if (!configurado) return toast('A administração não está ligada neste computador.', true);
  const titulo = 'Aceitar convite';
  abrirPasso({
    titulo,
    agora: 'Passo 1 de 2: crie a sua conta de administrador.',
    orientacao: 'O código do convite vem de quem convidou você.',
    campos: [
      { ...EMAIL, rotulo: 'E-mail do convite' },
      { chave: 'convite', rotulo: 'Código do convite', obrigatorio: true, colunas: 12 },
      { chave: 'nome', rotulo: 'Seu nome', obrigatorio: true, limite: 120, colunas: 12 },
      { ...SENHA_NOVA, chave: 'senha', rotulo: 'Crie uma senha (8 caracteres ou mais)', minimo: 8 },
    ],
    rotulo: 'Continuar',
    // The code is split off to be trimmed, as pasted text often brings spaces along; the other
    // fields go on as typed.
    async enviar({ convite, ...conta }) {
      const { secretTotp } = await vestorin.adminAceitarConvite({ ...conta, convite: convite.trim() });
      abrirCadastroDoSegredo(secretTotp, {
        titulo,
        agora: 'Passo 2 de 2: ligue a conta ao aplicativo autenticador do seu celular.',
        texto: 'Digite esta chave no aplicativo e escreva aqui o código que ele mostrar. A chave só aparece agora.',
        rotulo: 'Concluir',
        // Uses the e-mail and password of the first step, still held by the closure, so nobody
        // types them twice.
        async ativar(codigo) {
          await vestorin.adminAtivarConvite({ email: conta.email, senha: conta.senha, codigo });
          await entrar(conta.email);
          toast('Conta pronta. Entre com e-mail, senha e código.');
        },
      });
    },
  });
}
