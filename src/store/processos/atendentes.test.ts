/*
 * Runs the lawsuit handlers on a folder set up before each test, and reads the finance list back
 * to see what a save, a change or a removal left there. The two callbacks that the handlers need
 * push into arrays, so a test can tell which addresses were opened and which changes of number
 * were announced.
 */
import { join } from 'node:path';
import { beforeEach, expect, test, vi } from 'vitest';
import { novaPasta } from '../../../testing/pasta-de-testes.js';
import { gravarJson } from '../../disk/json.js';
import { listar, salvar } from '../cadastros/cadastros.js';
import { salvar as salvarCliente } from '../clientes/clientes.js';
import { COLECOES } from '../colecoes.js';
import { atendentesDeProcessos } from './atendentes.js';
import { lancamentosComNomesAtuais } from './nomes-atuais.js';

let pasta: string;
let abertos: string[];
let renumerados: unknown[];
let atendentes: ReturnType<typeof atendentesDeProcessos>;
beforeEach(() => {
  pasta = novaPasta();
  abertos = [];
  renumerados = [];
  atendentes = atendentesDeProcessos({
    pasta,
    abrirEndereco: async (endereco) => void abertos.push(endereco),
    aoRegistrar: (renumerado) => void renumerados.push(renumerado),
  });
});

const PEDIDO = { janela: undefined };
/**
 * The fee in the tests comes from here: 20% of 250 000 is 50 000.
 */
const PROCESSO = {
  cliente: 'Márcia',
  area: 'Civil',
  responsavel: 'Ana',
  valorCausa: 250_000,
  percentualHonorarios: 20,
};

test('the fee forecast follows the lawsuit until it is settled', async () => {
  const processo = await atendentes.salvarProcesso(PEDIDO, PROCESSO);
  const lancamentos = () => listar(pasta, 'financeiro');
  const [previsto] = lancamentos();
  expect(previsto).toMatchObject({
    descricao: 'Previsão de honorários — Márcia',
    tipo: 'Receita',
    valor: 50_000,
    situacao: 'Pendente',
    processoId: processo.id,
  });

  // Updates aren't awaited: the handler has written both lists by the time it returns, so the next
  // line can read them.
  const atualizar = (percentualHonorarios: number, valorCausa = PROCESSO.valorCausa) =>
    atendentes.atualizarProcesso(PEDIDO, { ...PROCESSO, id: processo.id, valorCausa, percentualHonorarios });
  // Same amount and same client: nothing is saved, and the entry stays equal in every field.
  atualizar(20);
  expect(lancamentos()).toEqual([previsto]);
  const combinado = { vencimento: '2027-03-10', observacoes: 'Depois da sentença' };
  salvar(pasta, 'financeiro', { ...previsto, ...combinado });
  // 10% of 250 000 is 25 000. The amount changes in the same entry, while the date and notes typed
  // by hand are carried over.
  atualizar(10);
  expect(lancamentos()).toMatchObject([{ id: previsto!.id, valor: 25_000, ...combinado }]);
  // Both have to be 0, as one without the other is refused. The entry is still pending and has no
  // documents, so it is deleted.
  atualizar(0, 0);
  expect(lancamentos()).toEqual([]);
  atualizar(10);

  salvar(pasta, 'financeiro', { ...lancamentos()[0], situacao: 'Recebido' });
  // This would be 75 000, but a received entry is no longer touched.
  atualizar(30);
  // What came stays in the books, also when nothing more is promised.
  atualizar(0, 0);
  expect(lancamentos()).toMatchObject([{ valor: 25_000, situacao: 'Recebido' }]);
});

test('a forecast with the contract attached is cancelled with the amount, and another one may follow', async () => {
  const { id } = await atendentes.salvarProcesso(PEDIDO, PROCESSO);
  const [previsto] = listar(pasta, 'financeiro');
  // An entry in this index gives the forecast a document, which turns its deletion into a
  // cancellation.
  const indice = join(pasta, 'documentos-vinculados-v522', 'indice.json');
  gravarJson(indice, [{ entidadeId: previsto!.id, nome: 'contrato.pdf', ativo: true }], { criarPasta: true });
  const semPrevisao = { ...PROCESSO, id, valorCausa: 0, percentualHonorarios: 0 };
  // The first round cancels the entry and clears its origin mark. The second therefore finds no
  // forecast and has to leave the list as it is.
  for (let vez = 0; vez < 2; vez++) {
    expect(await atendentes.atualizarProcesso(PEDIDO, semPrevisao)).not.toHaveProperty('semPrevisao');
    expect(listar(pasta, 'financeiro')).toMatchObject([{ id: previsto!.id, situacao: 'Cancelado' }]);
  }
  // The cancelled entry no longer counts as the forecast, so a new one is added beside it.
  atendentes.atualizarProcesso(PEDIDO, { ...PROCESSO, id });
  expect(listar(pasta, 'financeiro')).toMatchObject([{ situacao: 'Cancelado' }, { situacao: 'Pendente' }]);
});

test('another client and another number reach what was made for the lawsuit', async () => {
  const numero = '5000002-62.2026.8.13.0024';
  const { id } = await atendentes.salvarProcesso(PEDIDO, PROCESSO);
  atendentes.atualizarProcesso(PEDIDO, { ...PROCESSO, id, numero });
  atendentes.atualizarProcesso(PEDIDO, { ...PROCESSO, id, numero, cliente: 'Rui' });
  // Only the second of the three calls changed the number, from none to the new one.
  expect(renumerados).toEqual([undefined, { de: '', para: numero }, undefined]);
  const [previsto] = listar(pasta, 'financeiro');
  // The amount is the same, yet the entry was saved again: its description was the one made from
  // the former client's name.
  expect(previsto).toMatchObject({ descricao: 'Previsão de honorários — Rui', valor: 50_000 });

  salvar(pasta, 'financeiro', { ...previsto, descricao: 'Êxito' });
  // The client changes back, but this description no longer matches the generated one, so it is
  // left alone.
  atendentes.atualizarProcesso(PEDIDO, { ...PROCESSO, id, numero });
  expect(listar(pasta, 'financeiro')).toMatchObject([{ descricao: 'Êxito' }]);
  atendentes.excluirProcesso(PEDIDO, id);
  // One save, three updates and one removal: each announces itself once.
  expect(renumerados).toHaveLength(5);
});

test('a promised fee goes by its client’s present name, and by its own once it is there', async () => {
  await atendentes.salvarProcesso(PEDIDO, PROCESSO);
  const [cliente] = COLECOES.clientes.ler(pasta);
  salvarCliente(pasta, { ...cliente, nome: 'Márcia Reis' });
  // The names are brought up to date on reading, not by saving the entry again.
  const nosLivros = () => lancamentosComNomesAtuais(pasta, listar(pasta, 'financeiro'));
  expect(nosLivros()).toMatchObject([{ descricao: 'Previsão de honorários — Márcia Reis' }]);
  salvar(pasta, 'financeiro', { ...nosLivros()[0], situacao: 'Recebido' });
  expect(nosLivros()).toMatchObject([
    { descricao: 'Honorários de êxito — Márcia Reis', categoria: 'Honorários de êxito' },
  ]);
  // What somebody has written there himself stays.
  const escrita = { ...nosLivros()[0], situacao: 'Pendente', descricao: 'Previsão de honorários — 30% do acordo' };
  salvar(pasta, 'financeiro', escrita);
  expect(nosLivros()).toMatchObject([{ descricao: escrita.descricao }]);
});

test('a lawsuit that was saved is answered as saved, also when its fee forecast fails', async () => {
  vi.spyOn(console, 'warn').mockImplementation(() => {});
  // An object where a list belongs makes the finance list unreadable, while the lawsuit itself can
  // still be saved.
  gravarJson(join(pasta, 'cadastro-financeiro.json'), {});
  const salvo = await atendentes.salvarProcesso(PEDIDO, PROCESSO);
  expect(salvo).toMatchObject({ cliente: 'Márcia', semPrevisao: true });
  // The flag belongs to that one answer and isn't stored with the lawsuit.
  expect(await atendentes.listarProcessos(PEDIDO)).toEqual([expect.not.objectContaining({ semPrevisao: true })]);
});

test('opens only the official page of a lawsuit', async () => {
  // Written straight to the disk, past the check that a save makes, so the address is first
  // examined on opening.
  gravarJson(join(pasta, 'processos-demo.json'), [
    { id: 'com', numeroInterno: 1, linkTribunal: 'https://www.tjrj.jus.br' },
    { id: 'sem', numeroInterno: 2 },
    { id: 'falso', numeroInterno: 3, linkTribunal: 'https://tjrj.exemplo.com/' },
  ]);
  const abrir = async (id: string) => atendentes.abrirLinkTribunal(PEDIDO, id);
  await expect(abrir('com')).resolves.toEqual({ aberto: true });
  await expect(abrir('sem')).rejects.toThrow('Este processo não tem o endereço da página no tribunal');
  await expect(abrir('falso')).rejects.toThrow('O endereço tem de ser de um tribunal (jus.br ou gov.br)');
  await expect(abrir('nenhum')).rejects.toThrow('Processo não encontrado');
  // Only the first address got as far as being opened, in its normal form with the closing slash.
  expect(abertos).toEqual(['https://www.tjrj.jus.br/']);
});
