/*
 * Leads the first administrator from nothing to a working account. On a local service a fresh
 * start asks for e-mail and phrase, starts the service, then prepares the account and has the
 * authenticator linked. When that was broken off halfway, the service is started again with the
 * same data and just the code is asked for. `abrirAtivacaoProprietario` can also be entered
 * directly, without `inicio`, and then counts two steps and not three. Each path ends by calling
 * `entrar` with the e-mail.
 */
import type { ServicoLocal } from '../../shared/server/administracao.js';
import { toast } from '../base/mensagens.js';
import { type AbrirEntrada, abrirPasso, CODIGO, EMAIL, SENHA_NOVA } from './passo.js';
import { abrirCadastroDoSegredo } from './segredo.js';

/** How the first administrator begins: he starts the service, makes his account, and proves his authenticator. */

const TITULO = 'Primeiro acesso à administração';
/**
 * Shared by the forms that ask for the phrase, so the minimum of 24 characters is the same where
 * it is invented and where it is repeated.
 */
const TOKEN = { tipo: 'password', guardado: 'new-password', minimo: 24, obrigatorio: true, colunas: 12 } as const;

interface Inicio {
  email: string;
  bootstrapToken: string;
}

export function abrirConfiguracaoAdminLocal({ ativacaoPendente }: ServicoLocal, entrar: AbrirEntrada): void {
  if (ativacaoPendente) continuarAtivacao(entrar);
  else comecar(entrar);
}

/**
 * The e-mail is trimmed, but the phrase goes out exactly as typed, since spaces can be part of it.
 */
const iniciar = ({ email, bootstrapToken }: Inicio) =>
  vestorin.adminIniciarLocal({ email: email.trim(), bootstrapToken });

function comecar(entrar: AbrirEntrada): void {
  abrirPasso({
    titulo: TITULO,
    agora: 'Passo 1 de 3: diga quem vai administrar.',
    orientacao: 'Os escritórios criados aqui existem só neste computador.',
    campos: [
      { ...EMAIL, rotulo: 'E-mail de quem administra' },
      {
        ...TOKEN,
        chave: 'bootstrapToken',
        rotulo: 'Crie uma frase de segurança (24 caracteres ou mais)',
        ajuda: 'Ela só será pedida de novo se o cadastro ficar pela metade.',
      },
    ],
    rotulo: 'Continuar',
    async enviar(inicio) {
      await iniciar(inicio);
      // The trimmed address is handed on because the next form hides that field, where its user
      // couldn't correct it.
      await abrirAtivacaoProprietario(entrar, { ...inicio, email: inicio.email.trim() });
    },
  });
}

function continuarAtivacao(entrar: AbrirEntrada): void {
  abrirPasso({
    titulo: TITULO,
    agora: 'O cadastro ficou pela metade.',
    orientacao: 'Use o mesmo e-mail e a mesma frase de segurança.',
    campos: [
      { ...EMAIL, rotulo: 'E-mail de quem administra' },
      { ...TOKEN, chave: 'bootstrapToken', rotulo: 'Frase de segurança' },
    ],
    rotulo: 'Continuar',
    async enviar(inicio) {
      // The service has to accept e-mail and phrase before the code is asked for; a rejection
      // keeps the next dialog from opening.
      await iniciar(inicio);
      finalizarAtivacaoProprietarioLocal(inicio, entrar);
    },
  });
}

/**
 * Activation needs the phrase from the step before together with the code; the e-mail merely goes
 * on to the sign-in. Someone who lost the key takes the way below, which prepares the account
 * again and shows a new key dialog.
 */
function finalizarAtivacaoProprietarioLocal(inicio: Inicio, entrar: AbrirEntrada): void {
  abrirPasso({
    titulo: TITULO,
    orientacao: 'Falta só o código do aplicativo autenticador.',
    campos: [CODIGO],
    rotulo: 'Concluir',
    async enviar({ codigo }) {
      await vestorin.adminAtivarProprietario({ bootstrapToken: inicio.bootstrapToken, codigo });
      await entrar(inicio.email);
      toast('Conta pronta. Entre com e-mail, senha e código.');
    },
    saidas: [['Não tenho mais a chave no aplicativo', () => abrirAtivacaoProprietario(entrar, inicio)]],
  });
}

/** Makes the owner's account. What the step before has asked already isn't asked again. */
export async function abrirAtivacaoProprietario(entrar: AbrirEntrada, inicio?: Inicio): Promise<void> {
  // Checked before the dialog opens, so nobody fills in a form that can't be sent.
  const { configurado } = await vestorin.adminStatus();
  if (!configurado) return toast('A administração não está ligada neste computador.', true);
  const titulo = 'Conta de quem administra';
  const { email, bootstrapToken } = abrirPasso({
    titulo,
    agora: `${inicio ? 'Passo 2 de 3' : 'Passo 1 de 2'}: crie a conta de quem vai administrar.`,
    orientacao: 'Não é a mesma conta do escritório.',
    campos: [
      { ...EMAIL, rotulo: 'E-mail de quem administra' },
      { chave: 'nome', rotulo: 'Seu nome', obrigatorio: true, limite: 120, colunas: 12 },
      { ...SENHA_NOVA, chave: 'senha', rotulo: 'Crie uma senha (12 caracteres ou mais)' },
      { ...TOKEN, chave: 'bootstrapToken', rotulo: 'Frase de segurança' },
    ],
    iniciais: inicio,
    rotulo: 'Continuar',
    async enviar(dados) {
      // This merely prepares the account and yields the key. The account is activated by the later
      // call, which repeats the phrase and adds a code made from that key.
      const { secretTotp } = await vestorin.adminPrepararProprietario(dados);
      abrirCadastroDoSegredo(secretTotp, {
        titulo,
        agora: `${inicio ? 'Passo 3 de 3' : 'Passo 2 de 2'}: ligue a conta ao aplicativo autenticador do seu celular.`,
        texto: 'Digite esta chave no aplicativo e escreva aqui o código que ele mostrar. A chave só aparece agora.',
        rotulo: 'Concluir',
        async ativar(codigo) {
          await vestorin.adminAtivarProprietario({ bootstrapToken: dados.bootstrapToken, codigo });
          await entrar(dados.email);
          toast('Conta pronta. Entre com e-mail, senha e código.');
        },
      });
    },
  });
  // The two fields are hidden and not left out, because their prefilled values are still submitted
  // with `dados`. Without `inicio` both stay visible and have to be typed.
  for (const controle of [email, bootstrapToken]) controle.closest<HTMLElement>('.campo')!.hidden = Boolean(inicio);
}
