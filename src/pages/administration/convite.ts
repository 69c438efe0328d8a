import { toast } from '../base/mensagens.js';
import { type AbrirEntrada, abrirPasso, EMAIL, SENHA_NOVA } from './passo.js';
import { abrirCadastroDoSegredo } from './segredo.js';

/** How somebody who was invited becomes an administrator. */
export async function abrirAtivacaoAdmin(entrar: AbrirEntrada): Promise<void> {
  const { configurado } = await vestorin.adminStatus();
  if (!configurado) return toast('Servidor administrativo não configurado.', true);
  const titulo = 'Ativar convite da plataforma';
  abrirPasso({
    titulo,
    agora: 'Passo 1 de 2: crie a sua conta de administrador.',
    orientacao: 'Preencha com o e-mail que recebeu o convite e com o token que o proprietário enviou.',
    campos: [
      { ...EMAIL, rotulo: 'E-mail do convite' },
      { chave: 'convite', rotulo: 'Token de convite individual', obrigatorio: true, colunas: 12 },
      { chave: 'nome', rotulo: 'Nome do administrador', obrigatorio: true, limite: 120, colunas: 12 },
      { ...SENHA_NOVA, chave: 'senha', rotulo: 'Crie uma senha de 8 ou mais caracteres', minimo: 8 },
    ],
    rotulo: 'Registrar conta e preparar autenticação',
    async enviar({ convite, ...conta }) {
      const { secretTotp } = await vestorin.adminAceitarConvite({ ...conta, convite: convite.trim() });
      abrirCadastroDoSegredo(secretTotp, {
        titulo,
        agora: 'Passo 2 de 2: ligue a conta ao aplicativo autenticador do seu celular.',
        texto:
          'Cadastre este segredo TOTP em um aplicativo autenticador, depois informe um código válido. O segredo não será mostrado novamente pela interface.',
        rotulo: 'Confirmar código e ativar',
        async ativar(codigo) {
          await vestorin.adminAtivarConvite({ email: conta.email, senha: conta.senha, codigo });
          await entrar(conta.email);
          toast('Conta administrativa ativada. Faça login com e-mail, senha e código de autenticação.');
        },
      });
    },
  });
}
