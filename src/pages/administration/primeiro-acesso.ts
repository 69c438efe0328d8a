import type { ServicoLocal } from '../../shared/server/administracao.js';
import { mensagemDe } from '../../shared/texto.js';
import { toast } from '../base/mensagens.js';
import { type AbrirEntrada, abrirPasso, CODIGO, EMAIL, SENHA_NOVA } from './passo.js';
import { abrirCadastroDoSegredo } from './segredo.js';

/** How the first administrator begins: he starts the service, makes his account, and proves his authenticator. */

const TITULO = 'Primeiro acesso — Administração Global no Vestorin';
const TOKEN = { tipo: 'password', guardado: 'new-password', minimo: 24, obrigatorio: true, colunas: 12 } as const;

interface Inicio {
  email: string;
  bootstrapToken: string;
}

export function abrirConfiguracaoAdminLocal({ ativacaoPendente }: ServicoLocal, entrar: AbrirEntrada): void {
  if (ativacaoPendente) continuarAtivacao(entrar);
  else comecar(entrar);
}

const iniciar = ({ email, bootstrapToken }: Inicio) =>
  vestorin.adminIniciarLocal({ email: email.trim(), bootstrapToken });

function comecar(entrar: AbrirEntrada): void {
  abrirPasso({
    titulo: TITULO,
    agora: 'Passo 1 de 3: diga quem vai administrar e proteja o começo com um token.',
    orientacao:
      'Laboratório local: funciona somente neste computador. Para administrar os mesmos escritórios em PCs diferentes, será necessário conectar o Vestorin a um servidor HTTPS central. A conta local do escritório NÃO habilita administração global.',
    campos: [
      { ...EMAIL, rotulo: 'E-mail exclusivo do administrador global' },
      {
        ...TOKEN,
        chave: 'bootstrapToken',
        rotulo: 'Crie um token secreto de inicialização (mín. 24 caracteres)',
        ajuda: 'Pode ser uma frase. Ele só será pedido de novo se o cadastro ficar pela metade.',
      },
    ],
    rotulo: 'Preparar a administração local',
    async enviar(inicio) {
      await iniciar(inicio);
      await abrirAtivacaoProprietario(entrar, { ...inicio, email: inicio.email.trim() });
    },
  });
}

function continuarAtivacao(entrar: AbrirEntrada): void {
  abrirPasso({
    titulo: TITULO,
    agora: 'Falta concluir a ativação.',
    orientacao:
      'A ativação do proprietário ainda não foi concluída. Informe o MESMO e-mail e o MESMO token de inicialização já usados. Depois confirme o código de 6 dígitos do aplicativo autenticador que você configurou no cadastro. Não crie outro token.',
    campos: [
      { ...EMAIL, rotulo: 'E-mail exclusivo do administrador global' },
      { ...TOKEN, chave: 'bootstrapToken', rotulo: 'Informe o token usado no cadastro iniciado anteriormente' },
    ],
    rotulo: 'Continuar ativação',
    async enviar(inicio) {
      await iniciar(inicio);
      finalizarAtivacaoProprietarioLocal(inicio, entrar);
    },
  });
}

function finalizarAtivacaoProprietarioLocal(inicio: Inicio, entrar: AbrirEntrada): void {
  abrirPasso({
    titulo: TITULO,
    orientacao:
      'Informe o código de 6 dígitos do aplicativo autenticador para concluir a ativação iniciada anteriormente:',
    campos: [CODIGO],
    rotulo: 'Concluir ativação',
    async enviar({ codigo }) {
      await vestorin.adminAtivarProprietario({ bootstrapToken: inicio.bootstrapToken, codigo }).catch((erro) => {
        throw new Error(`Falha na ativação: ${mensagemDe(erro)}`);
      });
      await entrar(inicio.email);
      toast('Conta ativada. Entre com seu e-mail, senha e código TOTP.');
    },
    saidas: [['Não tenho mais o segredo no autenticador', () => abrirAtivacaoProprietario(entrar, inicio)]],
  });
}

/** Makes the owner's account. What the step before has asked already isn't asked again. */
export async function abrirAtivacaoProprietario(entrar: AbrirEntrada, inicio?: Inicio): Promise<void> {
  const { configurado } = await vestorin.adminStatus();
  if (!configurado) return toast('Inicie o servidor administrativo de laboratório antes de continuar.', true);
  const titulo = 'Primeiro acesso — Proprietário do Vestorin';
  const { email, bootstrapToken } = abrirPasso({
    titulo,
    agora: `${inicio ? 'Passo 2 de 3' : 'Passo 1 de 2'}: crie a conta de quem vai administrar.`,
    orientacao:
      'Disponível somente no servidor de laboratório, mediante token de bootstrap. Não cria acesso administrativo a partir do login demonstrativo.',
    campos: [
      { ...EMAIL, rotulo: 'E-mail do proprietário informado ao iniciar o laboratório' },
      { chave: 'nome', rotulo: 'Nome para exibição', obrigatorio: true, limite: 120, colunas: 12 },
      { ...SENHA_NOVA, chave: 'senha', rotulo: 'Crie uma senha segura (mín. 12 caracteres)' },
      { ...TOKEN, chave: 'bootstrapToken', rotulo: 'Token de bootstrap digitado ao iniciar o laboratório' },
    ],
    iniciais: inicio,
    rotulo: 'Criar conta de proprietário',
    async enviar(dados) {
      const { secretTotp } = await vestorin.adminPrepararProprietario(dados);
      abrirCadastroDoSegredo(secretTotp, {
        titulo,
        agora: `${inicio ? 'Passo 3 de 3' : 'Passo 2 de 2'}: ligue a conta ao aplicativo autenticador do seu celular.`,
        texto:
          'Cadastre este segredo TOTP em um aplicativo autenticador. Depois informe o código de 6 dígitos para ativar a conta. Não compartilhe o segredo.',
        rotulo: 'Confirmar TOTP e ativar conta',
        async ativar(codigo) {
          await vestorin.adminAtivarProprietario({ bootstrapToken: dados.bootstrapToken, codigo });
          await entrar(dados.email);
          toast('Proprietário ativado. Entre com seu e-mail, senha e código do aplicativo autenticador.');
        },
      });
    },
  });
  for (const controle of [email, bootstrapToken]) controle.closest<HTMLElement>('.campo')!.hidden = Boolean(inicio);
}
