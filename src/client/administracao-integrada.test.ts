/*
 * Runs the launcher of the local administration service over real services on temporary folders,
 * with only the search replaced. The main test takes one folder through three launchers in turn,
 * so what each leaves on disk decides what the next may do: first access, a restart before
 * activation, then a normal start. The other two cover an administration held elsewhere and a
 * damaged state file. Every launcher joins a shared list that is emptied and closed after each
 * test.
 */
import { mkdirSync, writeFileSync } from 'node:fs';
import { join } from 'node:path';
import { afterEach, expect, test } from 'vitest';
import { novaPasta } from '../../testing/pasta-de-testes.js';
import { criarPedidor } from '../../testing/pedir.js';
import { semPesquisa } from '../../testing/servico-local.js';
import { lerEstado } from '../admin-servidor/arquivos.js';
import { criarServico } from '../admin-servidor/servico.js';
import { totp } from '../http/seguranca.js';
import { criar } from './administracao-integrada.js';

const DONO = { email: 'dono@pradolemos.adv.br', bootstrapToken: 'chave-de-primeiro-acesso' };
const abertos: ReturnType<typeof criar>[] = [];
// Taking them out of the list keeps a later test from closing them again. A launcher the test
// closed itself may be closed twice, since stopping with no service running does nothing.
afterEach(() => Promise.all(abertos.splice(0).map(({ fechar }) => fechar())));

function novoLancador(pasta = novaPasta(), configuracao: { adminUrl?: string } = {}) {
  let criados = 0;
  const lancador = criar({
    pasta,
    configuracao,
    lerEstado,
    async criarServico(opcoes) {
      criados++;
      return criarServico({ ...opcoes, pesquisa: semPesquisa });
    },
  });
  abertos.push(lancador);
  // The address is read at each request, because every start sets it anew. Before the first start
  // there is none, and this would throw.
  const pedir = (linha: string, corpo: object) =>
    criarPedidor(Number(new URL(lancador.enderecoDoServico()!).port), '/v1/')(linha, corpo);
  // A function, since a plain number would be copied here and stay at 0.
  return { ...lancador, pedir, criados: () => criados };
}

test('from the first access to every later start', async () => {
  const pasta = novaPasta();
  const primeiro = novoLancador(pasta);
  expect(await primeiro.iniciarExistente()).toEqual({
    laboratorioLocal: true,
    temProprietarioAtivo: false,
    ativacaoPendente: false,
    servidorPronto: false,
  });
  // One character short of the 24 that are needed; the token in DONO has exactly 24.
  const curto = { ...DONO, bootstrapToken: 'x'.repeat(23) };
  await expect(primeiro.iniciar(curto)).rejects.toThrow('Informe o e-mail e uma frase de 24 caracteres ou mais');
  // The second call finds the first start under way and waits for it, so one service is created,
  // not two.
  await Promise.all([primeiro.iniciar(DONO), primeiro.iniciar(DONO)]);
  expect(await primeiro.iniciar()).toEqual({ iniciado: true });
  expect(primeiro.criados()).toBe(1);
  // The first try was mistyped.
  await primeiro.iniciar({ ...DONO, email: 'dono@pradolemos.com' });
  // No owner was saved yet, so the other e-mail restarted the service under it, and DONO is now
  // the stranger.
  expect(await primeiro.pedir('POST bootstrap', { ...DONO, senha: 'primeira senha' })).toMatchObject({ status: 403 });
  await primeiro.iniciar(DONO);
  const preparo = await primeiro.pedir('POST bootstrap', { ...DONO, senha: 'primeira senha' });
  expect(preparo.status).toBe(201);
  await primeiro.fechar();

  // The application was closed before the first code was typed.
  const segundo = novoLancador(pasta);
  // Only an active owner makes the service start by itself; a pending one waits for somebody to
  // type the token.
  expect(await segundo.iniciarExistente()).toMatchObject({ ativacaoPendente: true, servidorPronto: false });
  await expect(segundo.iniciar()).rejects.toThrow('A frase de segurança não é');
  await segundo.iniciar({ ...DONO, email: 'outro@exemplo.com' });
  const perdido = totp(preparo.corpo.secretTotp);
  // Nobody has that secret any more, so the owner begins anew.
  const certo = { ...DONO, email: 'outro@exemplo.com' };
  // Preparing again replaces the pending owner and gives a new secret, so the code from the first
  // one is refused below.
  const codigo = totp((await segundo.pedir('POST bootstrap', { ...certo, senha: 'outra senha' })).corpo.secretTotp);
  expect(await segundo.pedir('POST bootstrap/ativar', { ...certo, codigo: perdido })).toMatchObject({ status: 403 });
  expect(await segundo.pedir('POST bootstrap/ativar', { ...certo, codigo })).toMatchObject({ status: 200 });
  await segundo.fechar();

  const terceiro = novoLancador(pasta);
  const recuperar = () =>
    terceiro.recuperarSenhaProprietario({ email: certo.email, codigo, novaSenha: 'segunda senha' });
  // The folder already has an active owner, but recovery goes through the running service, and
  // none runs yet.
  await expect(recuperar()).rejects.toThrow('A administração ainda não tem proprietário');
  expect(await terceiro.iniciarExistente()).toMatchObject({ temProprietarioAtivo: true, servidorPronto: true });
  expect(await terceiro.iniciar()).toEqual({ iniciado: true });
  expect(await recuperar()).toEqual({ alterada: true });
  await terceiro.fechar();
  expect(terceiro.informacoes().servidorPronto).toBe(false);
});

test('a service elsewhere is left to itself', async () => {
  const { informacoes, iniciar, iniciarExistente, recuperarSenhaProprietario, criados } = novoLancador(novaPasta(), {
    adminUrl: 'https://administracao.example',
  });
  expect(informacoes()).toMatchObject({ laboratorioLocal: false });
  expect(await iniciarExistente()).toEqual({ remoto: true });
  await expect(iniciar(DONO)).rejects.toThrow('A administração deste computador está num servidor');
  // The refusal comes before the data is looked at, so empty fields will do.
  await expect(recuperarSenhaProprietario({ email: '', codigo: '', novaSenha: '' })).rejects.toThrow(
    'Fale com quem cuida do servidor',
  );
  expect(criados()).toBe(0);
});

test('a damaged state is told without a word of what stands in it', async () => {
  const pasta = novaPasta();
  const { base, iniciarExistente, enderecoDoServico } = novoLancador(pasta);
  mkdirSync(base);
  writeFileSync(join(base, 'admin-estate.json'), '{"accounts":[{"totpSecret":"SEGREDO');
  // Anchored at both ends, so that nothing may follow the file name: a JSON parse error can quote
  // the text it failed on, here a piece of a secret.
  await expect(iniciarExistente()).rejects.toThrow(/^O arquivo admin-estate.json está danificado\.$/);
  // This one parses, but accounts is no list. Taking it for an empty one would mean that there is
  // no owner yet.
  writeFileSync(join(base, 'admin-estate.json'), '{"accounts":{}}');
  await expect(iniciarExistente()).rejects.toThrow('O arquivo da administração está danificado');
  expect(enderecoDoServico()).toBeUndefined();
});
