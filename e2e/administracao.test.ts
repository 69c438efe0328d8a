/*
 * Walks through the administration by keyboard: the first administrator signs up, an office gets
 * its manager, a colleague is invited and stopped, and a password is changed and recovered. The
 * tests form one story on one computer and cannot run alone or in another order, because accounts,
 * the secret and the open page pass from one to the next. Codes are computed with `totp` from the
 * secret shown on the page, as an authenticator would do. Much of the typing relies on where the
 * focus stands, so it also checks the order of the fields.
 */
import { afterAll, expect, test } from 'vitest';
import { totp } from '../src/http/seguranca.js';
import { apagarPassageira } from '../src/platform/pastas.js';
import { abrirAplicativo, entrar, novoComputador, PROPRIETARIO } from './aplicativo.js';

const computador = novoComputador();
/**
 * Both are reassigned when the application is restarted; the closing hook reads `fechar` at the
 * end and therefore ends the current process.
 */
let { pagina, fechar } = await abrirAplicativo(computador);
afterAll(async () => {
  await fechar();
  await apagarPassageira(computador.casa);
});

const ATALHO = 'Control+Alt+Shift+KeyA';
/**
 * A step in angle brackets is a key to press, and anything else is text for the focused field:
 * '<Tab>' moves on, 'Helena Prado' is typed. Nothing is located, so a wrong order of focus makes
 * the test fail.
 */
const teclas = async (...passos: string[]) => {
  for (const passo of passos) {
    if (passo.startsWith('<')) await pagina.keyboard.press(passo.slice(1, -1));
    else await pagina.keyboard.insertText(passo);
  }
};
const dialogo = (nome: string) => pagina.getByRole('dialog', { name: nome }).waitFor();
const aviso = (texto: string | RegExp) => pagina.locator('#aviso', { hasText: texto }).waitFor();

const botao = (nome: string) => pagina.getByRole('button', { name: nome, exact: true });
/** By keyboard, wherever the focus is now. */
const acionar = (nome: string) => botao(nome).press('Enter');
const DONO = { email: 'dono@pradolemos.adv.br', senha: 'senha do console' };
const TOKEN = 'uma frase que ninguém adivinha';

/**
 * Expects an administrator who already exists, and without a second argument signs in as the first
 * one. The code is computed at the moment of typing, because it soon expires.
 */
async function abrirAdministracao(segredo: string, { email, senha } = DONO) {
  await pagina.keyboard.press(ATALHO);
  await dialogo('Entrar na administração');
  await teclas(email, '<Tab>', senha, '<Tab>', totp(segredo), '<Enter>');
  await pagina.getByRole('heading', { name: 'Administração da Plataforma', exact: true }).waitFor();
}

/**
 * Waits for the button to create an account, which shows that the sign-in page is ready for the
 * next person.
 */
async function sairDaConta() {
  await acionar('Minha conta');
  await acionar('Sair da conta');
  await botao('Criar minha conta').waitFor();
}

/**
 * Accepts any page with a title as arrival, since not everybody who signs in lands on the same
 * one.
 */
async function entrarComo(email: string, senha: string) {
  await pagina.getByLabel('E-mail').fill(email);
  await pagina.getByLabel('Senha', { exact: true }).fill(senha);
  await pagina.keyboard.press('Enter');
  await pagina.locator('#tituloPagina').waitFor();
}

/**
 * Set when the first administrator finishes the registration, and used by the tests after it.
 */
let segredo: string;
const lerSegredo = async () => (await pagina.locator('.segredo').textContent())!;

test('the first administrator begins, loses the secret to a power cut, and begins again', async () => {
  await entrar(pagina);
  // Without a session in the administration, asking for either page by address shows another one
  // in its place.
  for (const [chave, emSeuLugar] of [
    ['monitoramento', 'Publicações judiciais'],
    ['admin_global', 'Painel geral'],
  ]) {
    await pagina.goto(`https://vestorin.invalid/painel.html?modulo=${chave}`);
    await pagina.getByRole('heading', { name: emSeuLugar, exact: true, level: 1 }).waitFor();
  }
  await pagina.keyboard.down('Control');
  await pagina.keyboard.down('Alt');
  await pagina.keyboard.down('Shift');
  // Repeated presses without a release are what a held key sends. They must open one dialog, not
  // four, as the count below confirms.
  for (let vez = 0; vez < 4; vez++) await pagina.keyboard.down('KeyA');
  for (const tecla of ['KeyA', 'Shift', 'Alt', 'Control']) await pagina.keyboard.up(tecla);
  await dialogo('Primeiro acesso à administração');
  expect(await pagina.locator('dialog').count()).toBe(1);
  await teclas(DONO.email, '<Tab>', TOKEN, '<Enter>');
  await dialogo('Conta de quem administra');
  await teclas('Helena Prado', '<Tab>', DONO.senha, '<Enter>');
  await pagina.getByText('Digite esta chave no aplicativo').waitFor();
  // Leaving at this point would lose the key, so the dialog warns instead of simply closing.
  await pagina.keyboard.press('Escape');
  await pagina.getByText('A chave não será mostrada de novo.').waitFor();

  // Ending the process here leaves the registration half done: the account was begun, but no code
  // has confirmed the key.
  await fechar();
  ({ pagina, fechar } = await abrirAplicativo(computador));
  await entrarComo(PROPRIETARIO.email, PROPRIETARIO.senha);
  // The way in also answers to the L key, with the same modifiers.
  await pagina.keyboard.press('Control+Alt+Shift+KeyL');
  await pagina.getByText('O cadastro ficou pela metade.').waitFor();
  // The phrase differs from the one typed before the restart by its final '!', and the
  // registration is still resumed.
  await teclas(DONO.email, '<Tab>', `${TOKEN}!`, '<Enter>');
  await pagina.getByLabel('Código do aplicativo').waitFor();
  // Without the key no code can be computed, so the registration goes back to the name and
  // password and shows a new key.
  await acionar('Não tenho mais a chave no aplicativo');
  await pagina.getByLabel('Seu nome').waitFor();
  await teclas('Helena Prado', '<Tab>', DONO.senha, '<Enter>');
  await pagina.getByText('Digite esta chave no aplicativo').waitFor();
  segredo = await lerSegredo();
  // The space doesn't count, which leaves five digits, and the form refuses them by itself.
  await teclas('12 345', '<Enter>');
  await pagina.getByText('São 6 dígitos.').waitFor();
  await pagina.keyboard.press('Control+A');
  // Six digits pass the form but not the comparison with the key. Selecting all beforehand makes
  // the typing replace the old text.
  await teclas('000000', '<Enter>');
  await aviso('O código não confere');
  await pagina.keyboard.press('Control+A');
  // A space after the third digit, as in '123 456', is how authenticators often show a code, and
  // it must be accepted.
  await teclas(totp(segredo).replace(/^.../, '$& '), '<Enter>');
  await dialogo('Entrar na administração');
  // The e-mail is already filled in, and the typing below starts with the password because the
  // focus stands there.
  expect(await pagina.getByRole('textbox', { name: 'E-mail' }).inputValue()).toBe(DONO.email);
  await teclas('senha errada', '<Tab>', totp(segredo), '<Enter>');
  await aviso('E-mail, senha ou código incorretos. Se está tudo certo');
  await teclas(DONO.senha, '<Tab>', totp(segredo), '<Enter>');
  await pagina.getByRole('heading', { name: 'Administração da Plataforma', exact: true }).waitFor();
  await pagina.locator('dialog').waitFor({ state: 'detached' });
});

test('an office gets its first manager, who then works there on the same computer', async () => {
  await acionar('+ Novo escritório');
  // The number ends in 82 where its check digits require 81, so the form stops it; the corrected
  // one is typed with punctuation.
  await teclas(
    'Prado & Lemos',
    '<Tab>',
    'Helena Prado',
    '<Tab>',
    '11222333000182',
    '<Tab>',
    'contato@pradolemos.adv.br',
  );
  await pagina.getByText('CPF ou CNPJ inválido').waitFor();
  await pagina.getByLabel('CPF ou CNPJ').fill('11.222.333/0001-81');
  await pagina.keyboard.press('Enter');
  await dialogo('Gerentes de Prado & Lemos');
  await teclas('Ana Lemos', '<Tab>', 'ana@pradolemos.adv.br', '<Enter>');
  // A manager must already have an account, so the office exists now but Ana can be added only
  // after she creates hers.
  await aviso('Ninguém tem conta com este e-mail');
  // Cancelling with something typed asks again, and the dialog closes only after the text is
  // discarded.
  await acionar('Cancelar');
  await acionar('Descartar');
  await pagina.locator('dialog').first().waitFor({ state: 'detached' });
  await sairDaConta();

  // The colleague makes the account, which belongs to no office yet.
  await acionar('Criar minha conta');
  // Five letters are too few. Going back to the sign-in must take the complaint away along with
  // the form it belongs to.
  await pagina.getByLabel('Senha', { exact: true }).fill('curta');
  await acionar('Já tenho conta');
  expect(await pagina.getByText('Use 8 caracteres').isVisible()).toBe(false);
  await acionar('Criar minha conta');
  await pagina.getByLabel('E-mail').fill('ana@pradolemos.adv.br');
  await pagina.getByLabel('Nome').fill('Ana Lemos');
  await pagina.getByLabel('Senha', { exact: true }).fill('senha da Ana');
  await pagina.getByLabel('Confirme a senha').fill('senha da Ana');
  await pagina.keyboard.press('Enter');
  // An account alone opens no office: until a manager's link exists, the page says so and offers
  // only the way out.
  await pagina.getByRole('heading', { name: 'Falta o vínculo com o escritório' }).waitFor();
  await pagina.locator('#sair').press('Enter');
  // Who is in after all isn't told how to make another account.
  await pagina.getByLabel('Senha', { exact: true }).fill('outra senha');
  await pagina.keyboard.press('Enter');
  await pagina.getByText('Quem esqueceu a senha').waitFor();
  await pagina.getByLabel('Senha', { exact: true }).fill('senha da Ana');
  await pagina.keyboard.press('Enter');
  await pagina.getByRole('heading', { name: 'Falta o vínculo com o escritório' }).waitFor();
  expect(await pagina.getByText('Quem esqueceu a senha').isVisible()).toBe(false);
  await pagina.locator('#sair').press('Enter');

  await entrarComo(PROPRIETARIO.email, PROPRIETARIO.senha);
  // The sign-outs since then also ended the session in the administration, though its registration
  // remains.
  expect(await pagina.evaluate(() => vestorin.adminStatus())).toEqual({ configurado: true, autenticado: false });
  await abrirAdministracao(segredo);
  await acionar('Gerentes');
  await dialogo('Gerentes de Prado & Lemos');
  await teclas('Ana Lemos', '<Tab>', 'ana@pradolemos.adv.br', '<Enter>');
  await aviso('Ana Lemos já pode entrar.');
  await acionar('Cancelar');
  await sairDaConta();
  await entrarComo('ana@pradolemos.adv.br', 'senha da Ana');
  // Waits for the name to be in the document, not to be visible, as it may stand in a hidden part.
  await pagina.getByText('Prado & Lemos').first().waitFor({ state: 'attached' });
  await sairDaConta();
});

test('an invited administrator finds what he was given, until he is stopped', async () => {
  await entrarComo(PROPRIETARIO.email, PROPRIETARIO.senha);
  await abrirAdministracao(segredo);
  await acionar('+ Convidar administrador');
  await teclas('rui@pradolemos.adv.br', '<Enter>');
  // An invitation must grant something: with the e-mail alone it isn't created.
  await aviso('Marque ao menos uma permissão.');
  await pagina.getByLabel('Ver quem fez o quê').press('Space');
  await acionar('Criar convite');
  await dialogo('Convite para rui@pradolemos.adv.br');
  // The invitation is shown in the same kind of element as the key, so the same function reads it.
  const convite = await lerSegredo();
  await pagina.keyboard.press('Escape');
  await acionar('Sair da administração');
  await pagina.getByRole('heading', { name: 'Painel geral' }).waitFor();

  await pagina.keyboard.press(ATALHO);
  await acionar('Tenho um convite');
  await dialogo('Aceitar convite');
  await teclas('rui@pradolemos.adv.br', '<Tab>', convite, '<Tab>', 'Rui Dias', '<Tab>', 'senha do Rui', '<Enter>');
  await pagina.getByText('Digite esta chave no aplicativo').waitFor();
  // Rui has a key of his own, kept apart from `segredo`, which the next steps still need.
  const doRui = await lerSegredo();
  await teclas(totp(doRui), '<Enter>');
  await dialogo('Entrar na administração');
  await teclas('senha do Rui', '<Tab>', totp(doRui), '<Enter>');
  await pagina.getByRole('heading', { name: 'Quem fez o quê' }).waitFor();
  // He was given only the permission to see who did what, so nothing but that card and his own
  // account may appear.
  expect(await pagina.locator('.card h2').allTextContents()).toEqual(['Minha conta', 'Quem fez o quê']);
  await acionar('Sair da administração');

  // Back as the first administrator, since Rui wasn't given the permission to manage others.
  await abrirAdministracao(segredo);
  await acionar('Tirar o acesso');
  await pagina.getByRole('alertdialog').getByRole('button', { name: 'Tirar o acesso' }).press('Enter');
  await aviso('Acesso tirado.');
});

test('a password is changed by who knows it, and replaced by who holds the authenticator', async () => {
  const nova = 'outra senha do console';
  await acionar('Alterar minha senha');
  await teclas('senha errada', '<Tab>', totp(segredo), '<Tab>', nova, '<Tab>', nova, '<Enter>');
  // A wrong password here ends the session. The e-mail stays filled in, so the next line begins
  // with the password.
  await aviso('Senha ou código incorretos. Confira também o relógio deste computador. Entre de novo');
  await teclas(DONO.senha, '<Tab>', totp(segredo), '<Enter>');
  await acionar('Alterar minha senha');
  // The repeated password differs by a final '!'. Only that field is corrected afterwards; the
  // others keep what was typed.
  await teclas(DONO.senha, '<Tab>', totp(segredo), '<Tab>', nova, '<Tab>', `${nova}!`, '<Enter>');
  await aviso('As senhas não são iguais');
  await pagina.getByLabel('Repita a nova senha').fill(nova);
  await pagina.keyboard.press('Enter');
  await aviso('Senha alterada. Entre com ela.');

  await acionar('Esqueci minha senha');
  await dialogo('Nova senha da administração');
  // The code from the authenticator takes the place of the old password. The password goes back to
  // `DONO.senha`, with which the sign-in below succeeds.
  await teclas(totp(segredo), '<Tab>', DONO.senha, '<Tab>', DONO.senha, '<Enter>');
  await aviso('Senha salva.');
  await teclas(DONO.senha, '<Tab>', totp(segredo), '<Enter>');
  await pagina.getByRole('heading', { name: 'Administração da Plataforma', exact: true }).waitFor();
});
