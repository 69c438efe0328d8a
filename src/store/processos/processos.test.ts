/*
 * Drives the lawsuit store against real files in a folder that is replaced before each test, and
 * checks both what the functions answer and what the files hold afterwards. Where a test needs a
 * state that came from outside, such as repeated numbers or a lawyer known by name alone, it
 * writes the collection file directly and then lets the store read it. Refusals are checked
 * together with the stored lawsuits, because several checks run in a fixed order and some of them
 * come after a client has been registered.
 */
import { readdirSync, readFileSync, statSync, writeFileSync } from 'node:fs';
import { join } from 'node:path';
import { beforeEach, expect, test } from 'vitest';
import { novaPasta } from '../../../testing/pasta-de-testes.js';
import { gravarJson } from '../../disk/json.js';
import { salvar as salvarCliente } from '../clientes/clientes.js';
import { COLECOES } from '../colecoes.js';
import { comNomesAtuais } from './nomes-atuais.js';
import { atualizarProcesso, excluirProcesso, listarProcessos, salvarProcesso } from './processos.js';

/**
 * The helpers below read this variable when they are called, so they follow the folder of the
 * running test.
 */
let pasta: string;
const arquivo = (nome: string) => join(pasta, nome);
const gravar = (nome: string, valor: unknown) => gravarJson(arquivo(nome), valor);
const texto = (nome: string) => readFileSync(arquivo(nome), 'utf8');
/**
 * Caio is the one whom the checks of active staff must refuse; Ana and Bia pass them.
 */
const equipe = (situacaoDeAna = 'Ativo') =>
  gravar('cadastro-colaboradores.json', [
    { id: 'ana', nome: 'Ana', status: situacaoDeAna },
    { id: 'bia', nome: 'Bia', status: 'Ativo' },
    { id: 'caio', nome: 'Caio', status: 'Inativo' },
  ]);

beforeEach(() => {
  pasta = novaPasta();
  equipe();
});

const NUMERO = '0001234-72.2024.8.19.0001';
const PROCESSO = { cliente: 'Márcia Souza', area: 'Trabalhista', responsavel: 'Ana', responsavelId: 'ana' };

test('listing gives missing and repeated internal numbers the lowest free ones, once', () => {
  // The first 3 keeps its number and the text '7' counts as 7, so 3 and 7 are taken. The second 3
  // then gets 1 and the empty record gets 2, while '7' stays text.
  gravar('processos-demo.json', [{ numeroInterno: 3 }, { numeroInterno: 3 }, {}, { numeroInterno: '7' }]);
  const numeros = () => listarProcessos(pasta).map(({ numeroInterno }) => numeroInterno);
  expect(numeros()).toEqual([3, 1, 2, '7']);
  // Taken after the first listing has mended the file. The same inode at the end shows that later
  // listings didn't replace it again.
  const { ino } = statSync(arquivo('processos-demo.json'));
  expect(JSON.parse(texto('processos-demo.json'))).toEqual(listarProcessos(pasta));
  expect(numeros()).toEqual([3, 1, 2, '7']);
  expect(statSync(arquivo('processos-demo.json')).ino).toBe(ino);
});

test('an internal number is never issued twice', () => {
  gravar('processos-demo.json', [{ id: 'velho', numeroInterno: 4 }]);
  // The noted number wins over the highest stored one: the larger of 4 and 10 is 10, so the next
  // lawsuit gets 11.
  writeFileSync(arquivo('sequencia-processos.json'), '{\n  "ultimo": 10\n}');
  const processo = salvarProcesso(pasta, PROCESSO);
  expect(processo.numeroInterno).toBe(11);
  expect(texto('sequencia-processos.json')).toBe('{"ultimo":11}');
  // With 11 deleted, the highest stored number is 4 again. Only the sequence file still knows of
  // 11, and that is what makes the next one 12.
  excluirProcesso(pasta, processo.id);
  expect(salvarProcesso(pasta, PROCESSO).numeroInterno).toBe(12);
});

test('a new lawsuit is stored clean and linked to its client', () => {
  // The form's fields are spread first and the reckoned ones laid over them, so the invented id
  // loses to a random one. Of the participants, the repeated 'bia', the empty id and 'ana', who is
  // already responsible, drop out. The forecast is 10 percent of 1250.5, which is 125.05.
  const processo = salvarProcesso(pasta, {
    ...PROCESSO,
    id: 'inventado',
    numero: '00012347220248190001',
    cpfCnpj: '529.982.247-25',
    area: ' cível ',
    departamento: 'CIVEL',
    linkTribunal: 'https://WWW.TJRJ.JUS.BR',
    advogadosIds: ['bia', '', 'ana', 'bia'],
    valorCausa: '1250.5',
    percentualHonorarios: '10',
    abertura: '2024-05-02',
  });
  const [cliente] = COLECOES.clientes.ler(pasta);
  // The client's record holds the digits alone, while the lawsuit keeps the document as it was
  // typed.
  expect(cliente).toMatchObject({ nome: 'Márcia Souza', documento: '52998224725' });
  expect(processo).toMatchObject({
    numero: NUMERO,
    numeroInterno: 1,
    clienteId: cliente!.id,
    cpfCnpj: '529.982.247-25',
    area: 'Civil',
    departamento: 'Civil',
    linkTribunal: 'https://www.tjrj.jus.br/',
    advogadosIds: ['bia'],
    valorCausa: 1250.5,
    estimado: 125.05,
    abertura: '2024-05-02',
  });
  expect(processo.id).toHaveLength(36);
  expect(listarProcessos(pasta)).toEqual([processo]);
});

// Each row is laid over a valid form. Rows with two faults pin the order of the checks: the risk
// comes before the empty client, and the court before the CNJ number. The number with 73 differs
// from the valid one only in its check digits, and the one with spaces has the same digits as a
// stored lawsuit.
test.each([
  [{ riscoPerda: 'Alta', cliente: '' }, 'Escolha o risco'],
  [{ area: ' ' }, 'Preencha a área jurídica.'],
  [{ abertura: '0027-03-15' }, 'Informe uma data válida'],
  [{ juizo: 'um\ndois', numero: '1' }, 'Escreva o juízo numa linha, com até 180 caracteres'],
  [{ numero: '0001234-73.2024.8.19.0001' }, 'Este número CNJ não existe. Confira os 20 dígitos'],
  [{ numero: NUMERO.replace(/\D/g, ' ') }, 'Número CNJ já cadastrado'],
  [{ clienteId: 'ninguém' }, 'Escolha o cliente na lista'],
  [{ clienteId: 'outro' }, 'Escolha o cliente na lista'],
  [{ valorCausa: '10,5', percentualHonorarios: 5 }, 'Confira o valor da causa e o percentual (0 a 100).'],
  [{ valorCausa: 10 }, 'A previsão precisa do valor da causa e do percentual.'],
  [{ advogadosIds: [1] }, 'Escolha até 100 advogados'],
  [{ advogadosIds: ['caio'] }, 'Um dos advogados participantes não está ativo. Escolha outro'],
  [{ responsavelId: 'caio' }, 'Escolha um colaborador ativo'],
])('refuses a lawsuit with %j and stores nothing of it', (dados, mensagem) => {
  // This client exists under another name, so the row with his id is refused by the comparison of
  // names, not because the id is unknown.
  gravar('cadastro-clientes.json', [{ id: 'outro', nome: 'Outro' }]);
  salvarProcesso(pasta, { ...PROCESSO, numero: NUMERO });
  // The sequence file is compared as well: a number is issued only after the fees and the
  // participants have passed, so a refused lawsuit uses none up.
  const antes = [texto('processos-demo.json'), texto('sequencia-processos.json')];
  expect(() => salvarProcesso(pasta, { ...PROCESSO, ...dados })).toThrow(mensagem);
  expect([texto('processos-demo.json'), texto('sequencia-processos.json')]).toEqual(antes);
});

test('hours without a name stay with whoever hands their lawsuit over', () => {
  const { id } = salvarProcesso(pasta, PROCESSO);
  // As it was imported, with its lawyer's name alone.
  gravar('processos-demo.json', [{ ...listarProcessos(pasta)[0], responsavelId: '' }]);
  // Only the first entry may change hands: the second already names someone, and the third belongs
  // to another lawsuit.
  const horas = [
    { processoId: id, colaboradorId: '' },
    { processoId: id, colaboradorId: 'bia' },
    { processoId: 'outro', colaboradorId: '' },
  ];
  gravar('apontamentos-horas.json', horas);
  // The stored lawsuit has no id for its lawyer, but his name leads to Ana. Sending her id is
  // therefore no change of hands, and the hours stay as they are.
  atualizarProcesso(pasta, { ...PROCESSO, id });
  expect(COLECOES.horas.ler(pasta)).toEqual(horas);
  atualizarProcesso(pasta, { ...PROCESSO, id, responsavel: 'Bia', responsavelId: 'bia' });
  expect(COLECOES.horas.ler(pasta)).toEqual([{ processoId: id, colaboradorId: 'ana' }, ...horas.slice(1)]);
  // This is valid JSON but no list of hours. The lawsuit goes from Bia back to Ana all the same,
  // since unreadable hours must not block an update.
  gravar('apontamentos-horas.json', 'danificado');
  expect(atualizarProcesso(pasta, { ...PROCESSO, id }).responsavelId).toBe('ana');
});

test('an update carries the whole form, but keeps the participants that it does not send', () => {
  const outro = salvarProcesso(pasta, { ...PROCESSO, numero: NUMERO });
  const antigo = salvarProcesso(pasta, {
    ...PROCESSO,
    cpfCnpj: '529.982.247-25',
    observacoes: 'Urgente',
    advogadosIds: ['bia'],
    valorCausa: 100,
    percentualHonorarios: 10,
  });
  // Without a client id the name is looked up regardless of accents, case and repeated spaces, so
  // this finds the same client and the lawsuit keeps the registered spelling.
  const novo = atualizarProcesso(pasta, { ...PROCESSO, id: antigo.id, cliente: 'marcia  souza', status: ' Em curso ' });
  // Fields that the form left out come back empty, and the amounts as 0. The participants and the
  // document are taken from the stored lawsuit.
  expect(novo).toEqual({
    ...antigo,
    ...{ status: 'Em curso', supervisor: '', abertura: '', riscoPerda: '', observacoes: '' },
    ...{ valorCausa: 0, percentualHonorarios: 0, estimado: 0 },
    atualizadoEm: novo.atualizadoEm,
  });
  expect(listarProcessos(pasta)).toEqual([outro, novo]);

  for (const [dados, mensagem] of [
    [{ id: 7 }, 'Identificador inválido'],
    [{ id: 'ninguém' }, 'Processo não encontrado'],
    [{ area: '' }, 'Preencha a área jurídica.'],
    [{ numero: '123' }, 'Este número CNJ não existe.'],
    [{ numero: NUMERO }, 'Número CNJ já cadastrado'],
    [{ clienteId: 'ninguém' }, 'Escolha o cliente na lista'],
  ] as const) {
    expect(() => atualizarProcesso(pasta, { ...PROCESSO, id: antigo.id, ...dados })).toThrow(mensagem);
  }
  // Participants are checked last, while the new record is being built, so this refusal comes
  // after the client has been looked up.
  const alheio = { ...PROCESSO, id: antigo.id, responsavelId: 'caio' };
  expect(() => atualizarProcesso(pasta, alheio)).toThrow('Escolha um colaborador ativo');
  expect(listarProcessos(pasta)).toEqual([outro, novo]);

  // No client id is sent and the name is new, so the update registers the client, who lands at the
  // end of the list.
  const { clienteId } = atualizarProcesso(pasta, {
    ...PROCESSO,
    id: antigo.id,
    cliente: 'Rui Sá',
    cpfCnpj: '11144477735',
  });
  expect(COLECOES.clientes.ler(pasta).at(-1)).toMatchObject({
    id: clienteId,
    nome: 'Rui Sá',
    documento: '11144477735',
  });
});

test('a client registered for a lawsuit stays when the lawsuit is refused afterwards', () => {
  // An amount without a percentage is refused only when the fees are reckoned, and by then the
  // client has already been stored.
  expect(() => salvarProcesso(pasta, { ...PROCESSO, valorCausa: 10 })).toThrow();
  expect(COLECOES.clientes.ler(pasta)).toMatchObject([{ nome: 'Márcia Souza' }]);
  expect(listarProcessos(pasta)).toEqual([]);
});

test('a lawsuit is deleted only when nothing names it any more', () => {
  const { id } = salvarProcesso(pasta, PROCESSO);
  const cliente = salvarCliente(pasta, { nome: 'Fica' });
  const central = { versao: 1, alvos: [], eventos: [], historico: [] };
  // Builds the same contents for whichever lawsuit is given. The second column is the wording that
  // the refusal must show the user.
  const citam = (processoId: string) =>
    [
      ['documentos-demo', 'documentos pedidos', [{ processoId }]],
      ['cadastro-prazos', 'tarefas', [{ processoId }]],
      ['cadastro-agenda', 'compromissos', [{ processoId }]],
      ['cadastro-financeiro', 'lançamentos', [{ processoId }]],
      ['cadastro-pecas', 'minutas', [{ processoId }]],
      ['central-monitoramento-v1', 'novidades do tribunal', { ...central, alvos: [{ processoId }] }],
      ['central-monitoramento-v1', 'novidades', { ...central, eventos: [{ processoId, estado: 'pendente' }] }],
      ['monitoramento-fontes-piloto', 'pesquisas automáticas', { versao: 1, alvos: [{ processoId }] }],
      ['documentos-vinculados-v522/indice', 'contrato.pdf', [{ entidadeId: processoId, nome: 'contrato.pdf' }]],
    ] as const;
  for (const [vez, [nome, oQue, conteudo]] of citam(id).entries()) {
    gravarJson(arquivo(`${nome}.json`), conteudo, { criarPasta: true });
    expect(() => excluirProcesso(pasta, id)).toThrow(new RegExp(`^Este processo tem .*${oQue}`));
    // The file stays but now names another lawsuit, so the next round can be refused only because
    // of its own file.
    gravar(`${nome}.json`, citam('outro')[vez]![2]);
  }
  // What the application has worked out by itself goes with the lawsuit; once it is paid, it is the office's.
  const previsao = { processoId: id, origem: 'honorarios-percentuais-v526', situacao: 'Recebido' };
  // A forecast that has been received counts as an entry of the office and blocks the deletion;
  // the pending one below is deleted with the lawsuit.
  gravar('cadastro-financeiro.json', [previsao]);
  expect(() => excluirProcesso(pasta, id)).toThrow('não pode ser excluído');
  gravar('cadastro-financeiro.json', [{ processoId: 'outro' }, { ...previsao, situacao: 'Pendente' }]);
  gravar('apontamentos-horas.json', [{ processoId: id }, { processoId: 'outro' }, { processoId: '' }]);
  // A document that is no longer active doesn't hold the lawsuit back.
  gravar('documentos-vinculados-v522/indice.json', [{ entidadeId: id, nome: 'rg.pdf', ativo: false }]);
  expect(excluirProcesso(pasta, id)).toEqual({ sucesso: true });
  expect(listarProcessos(pasta)).toEqual([]);
  expect(COLECOES.financeiro.ler(pasta)).toEqual([{ processoId: 'outro' }]);
  // Hours never block a deletion. Those of this lawsuit go with it, while those of another lawsuit
  // or of none stay.
  expect(COLECOES.horas.ler(pasta)).toEqual([{ processoId: 'outro' }, { processoId: '' }]);
  expect(COLECOES.clientes.ler(pasta)).toContainEqual(cliente);
  expect(() => excluirProcesso(pasta, id)).toThrow('Processo não encontrado');
  expect(readdirSync(pasta).filter((nome) => nome.endsWith('.tmp'))).toEqual([]);
});

test('whoever was renamed goes by the present name, and who has left stays with the lawsuit', () => {
  const { id, clienteId } = salvarProcesso(pasta, { ...PROCESSO, advogadosIds: ['bia'] });
  const antes = comNomesAtuais(pasta, listarProcessos(pasta));
  // With nothing changed, the very same list must come back, not merely an equal one.
  expect(comNomesAtuais(pasta, listarProcessos(pasta))).toBe(antes);
  salvarCliente(pasta, { id: clienteId, nome: 'Márcia Souza Lima' });
  gravar('cadastro-colaboradores.json', [
    { id: 'ana', nome: 'Ana Reis', status: 'Inativo' },
    { id: 'bia', nome: 'Bia', status: 'Inativo' },
  ]);
  const [atual] = comNomesAtuais(pasta, listarProcessos(pasta));
  expect(atual).toMatchObject({ id, cliente: 'Márcia Souza Lima', responsavel: 'Ana Reis' });
  // Both have left, yet neither is refused: Ana was already responsible and Bia was already a
  // participant. A new lawsuit would accept neither of them.
  expect(atualizarProcesso(pasta, { ...atual, status: 'Encerrado' })).toMatchObject({
    responsavelId: 'ana',
    advogadosIds: ['bia'],
  });
});

test('a lawsuit that changes hands has the number of its client, and the department that was chosen', () => {
  const { id } = salvarProcesso(pasta, { ...PROCESSO, departamento: 'Família', cpfCnpj: '529.982.247-25' });
  const atual = () => comNomesAtuais(pasta, listarProcessos(pasta))[0]!;
  expect(atual().cpfCnpj).toBe('529.982.247-25');
  gravar('processos-demo.json', [{ ...listarProcessos(pasta)[0], departamentoId: 'd1' }]);
  // The department's name is unchanged, so its link survives; choosing another name below empties
  // the link.
  expect(atualizarProcesso(pasta, { ...atual(), status: 'Ativo' }).departamentoId).toBe('d1');
  const rui = salvarCliente(pasta, { nome: 'Rui', documento: '11144477735' });
  const daqui = { id, cliente: 'Rui', clienteId: rui.id, departamento: 'Trabalhista' };
  expect(atualizarProcesso(pasta, { ...atual(), ...daqui }).departamentoId).toBe('');
  // An update leaves the document stored with the lawsuit alone, so the number of the new client
  // appears only through the reading with present names.
  expect(atual()).toMatchObject({ cliente: 'Rui', cpfCnpj: '11144477735' });
});

test('a lawsuit that knows its lawyer by name alone has his link, also once he has left', () => {
  const { id } = salvarProcesso(pasta, PROCESSO);
  gravar('cadastro-colaboradores.json', [{ id: 'bia', nome: 'Bia Reis', status: 'Inativo' }]);
  const [guardado] = listarProcessos(pasta);
  // The name carries a title that the staff list doesn't have, and must still lead to Bia.
  gravar('processos-demo.json', [{ ...guardado, responsavelId: '', responsavel: 'Dra. Bia Reis' }]);
  const [lido] = comNomesAtuais(pasta, listarProcessos(pasta));
  expect(lido).toMatchObject({ id, responsavelId: 'bia', responsavel: 'Bia Reis' });
  // Bia is inactive, but the lookup by name makes her the former lawyer, so sending her id isn't a
  // new assignment.
  expect(atualizarProcesso(pasta, { ...lido, status: 'Encerrado' }).responsavelId).toBe('bia');
});

test('a damaged file refuses every operation and stays as it is', () => {
  // Valid JSON, but an object where a list is expected. The file must not be taken for an empty
  // one and overwritten by the next save.
  writeFileSync(arquivo('processos-demo.json'), '{}');
  expect(() => listarProcessos(pasta)).toThrow('O arquivo processos-demo.json está danificado.');
  expect(() => salvarProcesso(pasta, PROCESSO)).toThrow('O arquivo processos-demo.json está danificado.');
  expect(texto('processos-demo.json')).toBe('{}');
});
