/*
 * Drives the administration handlers through the real client and a real local service; only the
 * vault for the remembered login and the search are replaced. A helper brings the service to an
 * active owner by starting it, preparing the owner and activating him with a code, and hands out a
 * sign-in that a test can vary field by field. The tests then follow the session and the vault
 * through sign-ins, password changes, bad addresses and a lost connection. Sessions live in the
 * client, so each test builds its own set.
 */
import { afterEach, expect, test, vi } from 'vitest';
import { novaPasta } from '../../testing/pasta-de-testes.js';
import { semPesquisa } from '../../testing/servico-local.js';
import { lerEstado } from '../admin-servidor/arquivos.js';
import { criarServico } from '../admin-servidor/servico.js';
import { totp } from '../http/seguranca.js';
import { criar as criarServicoLocal } from './administracao-integrada.js';
import { atendentesDaAdministracao } from './atendentes-da-administracao.js';
import { criar } from './cliente-administracao.js';

const DONO = { email: 'dono@pradolemos.adv.br', bootstrapToken: 'chave-de-primeiro-acesso' };
const SENHA = 'primeira senha';
const pedido = { janela: undefined };
/**
 * Services started here listen on a port and have to be stopped. Where adminUrl is given none was
 * started, and closing does nothing.
 */
const fechamentos: (() => Promise<void>)[] = [];
afterEach(() => Promise.all(fechamentos.splice(0).map((fechar) => fechar())));

/** The handlers over a real service, and a vault that holds one login. */
function novaAdministracao({ adminUrl }: { adminUrl?: string } = {}) {
  const servico = criarServicoLocal({
    pasta: novaPasta(),
    configuracao: { adminUrl },
    lerEstado,
    criarServico: async (opcoes) => criarServico({ ...opcoes, pesquisa: semPesquisa }),
  });
  fechamentos.push(servico.fechar);
  // One variable, so one login at a time: saving another replaces it, as the tests on the vault
  // expect.
  let lembrada: { email: string; segredo: string } | undefined;
  // The two that are mocks can be made to fail once by a test; the rest simply work on the
  // variable above.
  const cofre = {
    disponivel: vi.fn(() => true),
    salvar: vi.fn((_tipo: string, email: string, segredo: string) => {
      lembrada = { email, segredo };
    }),
    ler: () => lembrada,
    limpar: (): true => {
      lembrada = undefined;
      return true;
    },
    resumo: () => ({ disponivel: true, lembrado: Boolean(lembrada), email: lembrada?.email ?? '' }),
  };
  /** The service goes away and comes back. */
  const rede = { fora: false };
  // A getter, because the address exists only after the start. While rede.fora is set it points
  // away from the service, which itself keeps running and keeps its sessions.
  const configuracao = {
    get adminUrl() {
      return rede.fora ? 'http://127.0.0.1:50' : servico.enderecoDoServico();
    },
  };
  const cliente = criar({ configuracao });
  return {
    configuracao,
    rede,
    cofre,
    cliente,
    pedir: atendentesDaAdministracao({ cliente, servico, credenciais: cofre }),
  };
}

async function comDono() {
  const administracao = novaAdministracao();
  const { pedir } = administracao;
  await pedir.adminIniciarLocal(pedido, DONO);
  const { secretTotp } = await pedir.adminPrepararProprietario(pedido, { ...DONO, nome: 'Helena', senha: SENHA });
  // Worked out at each use, since a code holds only for a short time.
  const codigo = () => totp(secretTotp);
  await pedir.adminAtivarProprietario(pedido, { ...DONO, codigo: codigo() });
  // The fields given come last and win. Without them lembrarSenha isn't sent at all, which is not
  // the same as false.
  const entrar = (dados: object = {}) =>
    pedir.adminLogin(pedido, { email: DONO.email, senha: SENHA, codigo: codigo(), ...dados });
  return { ...administracao, codigo, entrar };
}

test('the password is remembered for one e-mail, only when asked, and not beyond its change', async () => {
  const { pedir, cofre, codigo, entrar } = await comDono();
  expect(await entrar()).toMatchObject({ configurado: true, autenticado: true, conta: { papel: 'proprietario' } });
  expect(cofre.ler()).toBeUndefined();
  // First the vault is unavailable, then saving throws. Neither may stop the sign-in, and neither
  // leaves anything remembered.
  cofre.disponivel.mockReturnValueOnce(false);
  await entrar({ lembrarSenha: true });
  cofre.salvar.mockImplementationOnce(() => {
    throw new Error('O sistema não abriu o chaveiro');
  });
  expect(await entrar({ lembrarSenha: true })).toMatchObject({ autenticado: true });
  expect(cofre.ler()).toBeUndefined();

  await entrar({ lembrarSenha: true });
  // An empty password stands for the remembered one. Spaces and capitals in the e-mail don't
  // matter, but another person's e-mail gets nothing from the vault.
  expect(await entrar({ email: ' Dono@PradoLemos.adv.br ', senha: '' })).toMatchObject({ autenticado: true });
  await expect(entrar({ email: 'rui@pradolemos.adv.br', senha: '' })).rejects.toThrow('Digite a senha');
  await expect(entrar({ codigo: '000000', lembrarSenha: false })).rejects.toThrow('incorretos');
  // lembrarSenha was false in the refused attempt, yet the entry is still there: only a sign-in
  // that succeeds may change it.
  expect(cofre.ler()).toEqual({ email: DONO.email, segredo: SENHA });
  expect(await pedir.adminStatus(pedido)).toMatchObject({ autenticado: false });

  // The refused attempts ended the session, and changing the password needs one.
  await entrar();
  const troca = { senhaAtual: SENHA, novaSenha: 'segunda senha' };
  expect(await pedir.adminAlterarSenha(pedido, { ...troca, codigo: codigo() })).toMatchObject({ alterada: true });
  expect(cofre.ler()).toBeUndefined();
  // The change closes the session too. The async wrapper turns an error thrown at once into a
  // rejection, so the check holds whichever way the handler fails.
  await expect(async () => pedir.adminUsuarios(pedido)).rejects.toThrow('Entre na administração');

  // Remembered again with the new password, so that the recovery below has an entry to clear and a
  // session to end.
  await entrar({ senha: 'segunda senha', lembrarSenha: true });
  await pedir.adminRecuperarSenhaProprietario(pedido, { ...DONO, codigo: codigo(), novaSenha: 'terceira senha' });
  expect(cofre.ler()).toBeUndefined();
  expect(await pedir.adminStatus(pedido)).toMatchObject({ autenticado: false });
});

test('an office gets its fields changed, and its managers from the people who have an account', async () => {
  const { pedir, entrar, configuracao } = await comDono();
  await entrar();
  const dados = {
    nome: 'Prado & Lemos',
    responsavel: 'Helena Prado',
    documento: '11.222.333/0001-81',
    email: 'contato@pradolemos.adv.br',
    status: 'ativo',
  };
  const { escritorio } = await pedir.adminSalvarEscritorio(pedido, dados);
  // With an id the office is changed, without one it is created. The list below must match in
  // length, so a second office would fail the test.
  await pedir.adminSalvarEscritorio(pedido, { ...dados, nome: 'Prado, Lemos & Reis' }, escritorio.id);
  expect(await pedir.adminEscritorios(pedido)).toMatchObject({ escritorios: [{ nome: 'Prado, Lemos & Reis' }] });

  const ana = { nome: 'Ana Lemos', email: 'ana@pradolemos.adv.br' };
  // Called twice: refused while Ana has no account, accepted once she has registered.
  const incluir = async () => pedir.adminIncluirGestor(pedido, escritorio.id, ana);
  await expect(incluir()).rejects.toThrow('Ninguém tem conta com este e-mail');
  const registrar = `${configuracao.adminUrl}/v1/operacional/registrar`;
  const headers = { 'content-type': 'application/json' };
  // Ana registers directly at the service, which answers the office routes under the same address.
  await fetch(registrar, { method: 'POST', headers, body: JSON.stringify({ ...ana, senha: 'senha da Ana' }) });
  const { gestor } = await incluir();
  await pedir.adminDesativarGestor(pedido, escritorio.id, gestor.id);
  // A manager who is deactivated stays in the list, marked as inactive.
  expect(await pedir.adminGestores(pedido, escritorio.id)).toEqual({ gestores: [{ ...gestor, ativo: false }] });
});

// Only the third address is accepted and goes as far as the network, where the wording of the
// failure varies; hence a pattern instead of a text.
test.each([
  [undefined, 'A administração não está ligada neste computador'],
  ['http://192.168.0.10', 'A comunicação administrativa remota exige HTTPS'],
  ['https://central.example/?', /fetch|endereço|comunicar/],
  ['https://central.example/api', 'URL do servidor administrativo inválida'],
])('the address %s', async (adminUrl, mensagem) => {
  const { pedir, cliente } = novaAdministracao({ adminUrl });
  // The identifier is refused with the same message for all four addresses, even where there is
  // none, so it is checked before the address matters.
  await expect(async () => pedir.adminRevogar(pedido, '../accounts')).rejects.toThrow('Identificador inválido');
  await expect(cliente.chamar('/v1/login', { auth: false })).rejects.toThrow(mensagem);
  // The pattern marks the one case whose address counts as configured.
  const configurado = typeof mensagem !== 'string';
  expect(await pedir.adminStatus(pedido)).toEqual({ configurado, autenticado: false });
});

test('a sign-out counts also when the service can’t be told', async () => {
  const { pedir, rede, entrar } = await comDono();
  await entrar();
  // This refusal, unlike a wrong code, leaves the session alone: it is found open again further
  // down.
  await expect(entrar({ email: 'x'.repeat(301) })).rejects.toThrow('E-mail, senha ou código incorretos');
  rede.fora = true;
  // Out of reach reads as signed out, but the client keeps its session and has it again once the
  // service is back.
  expect(await pedir.adminStatus(pedido)).toEqual({ configurado: true, autenticado: false });
  rede.fora = false;
  expect(await pedir.adminStatus(pedido)).toMatchObject({ autenticado: true });
  rede.fora = true;
  await expect(async () => pedir.adminLogout(pedido)).rejects.toThrow('não está aceitando conexões');
  rede.fora = false;
  // The service never heard of the sign-out and is reachable again, so the answer is false because
  // the client dropped its session before the error came up.
  expect(await pedir.adminStatus(pedido)).toMatchObject({ autenticado: false });
});
