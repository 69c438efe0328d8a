/*
 * Runs the store of drafts and its handlers through saving versions, approving them and exporting
 * them, with and without a signature picture. The variable pecas is shared but rebuilt on another
 * folder before each test, and expectations such as the count of stored records rely on starting
 * empty. The earlier tests use pecas alone; the last two put atendentesDeMinutas on top of it with
 * just the few dependencies they need, cast to never so that the types accept the gaps.
 */
import { writeFileSync } from 'node:fs';
import { join } from 'node:path';
import { beforeEach, expect, test, vi } from 'vitest';
import { novaPasta } from '../../../testing/pasta-de-testes.js';
import type { Impressao } from '../../shared/sistema.js';
import { COLECOES } from '../../store/colecoes.js';
import { listar, renderizar } from '../modelos/biblioteca-pecas.js';
import { atendentesDeMinutas } from './atendentes.js';
import { criar } from './pecas.js';

let pasta: string;
let pecas: ReturnType<typeof criar>;
beforeEach(() => {
  pasta = novaPasta();
  pecas = criar({ pasta, colecao: COLECOES.minutas });
});

/**
 * The spaces around the title are there to be trimmed: the saved title is expected without them.
 */
const nova = { titulo: ' Procuração ', texto: 'OUTORGANTE\nAna', processoId: 'p1', tipo: 'procuracao' };

test('each save is the next version of its document, and only the latest goes on', () => {
  const primeira = pecas.salvar({ ...nova, formulario: { cliente: 'Ana' }, revisadoPorProfissional: 'sim' });
  expect(primeira).toMatchObject({
    versao: 1,
    versaoAnteriorId: null,
    titulo: 'Procuração',
    status: 'Pronto para exportar',
  });
  // Only a real boolean counts as a professional's review; the string 'sim' is stored as false.
  expect(primeira).toMatchObject({ formulario: { cliente: 'Ana' }, revisadoPorProfissional: false });
  expect(primeira.documentoRaizId).not.toBe(primeira.id);
  const segunda = pecas.salvar({ ...nova, texto: ' ', novaVersaoDeId: primeira.id });
  expect(segunda).toMatchObject({
    versao: 2,
    versaoAnteriorId: primeira.id,
    documentoRaizId: primeira.documentoRaizId,
    status: 'Rascunho em preenchimento',
  });
  // Without novaVersaoDeId the same content begins another chain, so two documents are current.
  // The ids are sorted because their order is not what is being tested.
  const outra = pecas.salvar(nova);
  expect(
    pecas
      .listarAtuais()
      .map(({ id }) => id)
      .sort(),
  ).toEqual([segunda.id, outra.id].sort());
  // toBe compares identity: between two writes the same array must come back, not an equal one
  // built again.
  expect(pecas.listar()).toBe(pecas.listar());
  expect(pecas.listar()).toContainEqual({
    id: segunda.id,
    titulo: 'Procuração',
    processoId: 'p1',
    versao: 2,
    criadoEm: segunda.criadoEm,
    status: 'Rascunho em preenchimento',
  });
  // The name is matched whatever its case. The first version also had this client but was
  // superseded by one without a form, so it must not appear.
  const comNome = pecas.salvar({ ...nova, formulario: { cliente: 'ANA' } });
  expect(pecas.doCliente('Ana')).toEqual([comNome]);
  // The id of an old version is enough to get the whole chain, newest first.
  expect(pecas.versoes(primeira.id).map(({ versao, status }) => `${versao} ${status}`)).toEqual([
    '2 Rascunho em preenchimento',
    '1 Pronto para exportar',
  ]);

  // Each row overrides valid data with one fault. The title of 200 spaces and a letter would pass
  // once trimmed, so its refusal shows that the length is taken before trimming.
  for (const [dados, recusa] of [
    [{ novaVersaoDeId: primeira.id }, 'Já existe uma versão mais nova. Edite a mais nova.'],
    [{ novaVersaoDeId: segunda.id, processoId: 'p2' }, 'Uma minuta não muda de processo nem de modelo.'],
    [{ novaVersaoDeId: segunda.id, tipo: '' }, 'Uma minuta não muda de processo nem de modelo.'],
    [{ novaVersaoDeId: 'nenhuma' }, 'Esta minuta não existe mais'],
    [{ titulo: `${' '.repeat(200)}a` }, 'Dê um título à minuta; o texto vai até 200.000 caracteres'],
    [{ titulo: ' ' }, 'Dê um título à minuta; o texto vai até 200.000 caracteres'],
    [{ texto: 'a'.repeat(200_001) }, 'Dê um título à minuta; o texto vai até 200.000 caracteres'],
    [{ formulario: [] }, 'Formulário inválido'],
  ] as const) {
    expect(() => pecas.salvar({ ...nova, ...dados })).toThrow(recusa);
  }
  // The four are primeira, segunda, outra and comNome: a refused save must leave nothing behind.
  expect(pecas.ler()).toHaveLength(4);
});

test('documents of earlier formats begin chains of their own', () => {
  // This record lacks version, root, case and model. Its own id then serves as the root, and the
  // missing fields count as empty, or the save below would be refused for changing case or model.
  COLECOES.minutas.gravar(pasta, [{ id: 'velha', titulo: 'Carta', texto: 'a' } as never]);
  const { id } = pecas.salvar({ titulo: 'Carta', texto: 'b', novaVersaoDeId: 'velha' });
  expect(pecas.ler()[1]).toMatchObject({ versao: 2, documentoRaizId: 'velha', tipo: '', processoId: '' });
  expect(pecas.versoes('velha').map((versao) => versao.id)).toEqual([id, 'velha']);
  // Valid JSON that isn't a list must stop the save, not be taken for an empty store and
  // overwritten.
  writeFileSync(join(pasta, COLECOES.minutas.arquivo), '{}');
  expect(() => pecas.salvar(nova)).toThrow('O arquivo cadastro-pecas.json está danificado.');
});

test('only the latest version is approved, once', () => {
  const antiga = pecas.salvar(nova);
  const { id } = pecas.salvar({ ...nova, novaVersaoDeId: antiga.id });
  const aprovada = pecas.aprovar(id);
  expect(aprovada).toMatchObject({ status: 'Aprovado', aprovadoPor: 'Profissional local' });
  // Approving again returns an equal record, so the first approval isn't replaced.
  expect(pecas.aprovar(id)).toEqual(aprovada);
  expect(() => pecas.aprovar(antiga.id)).toThrow('Só a última versão pode ser aprovada');
  // Approval belongs to one version; the next starts without it.
  expect(pecas.salvar({ ...nova, novaVersaoDeId: id }).status).toBe('Pronto para exportar');
});

// Rows with undefined must be approved. N/A holds a text back when alone on its line but not
// within a sentence. The two long rows, of 180,000 and 199,001 characters, stay below the limit
// for a text and would make a pattern that backtracks badly run out of time.
test.each([
  ['Eu, [nome do cliente], declaro', 'Complete o que está entre colchetes ou chaves antes de aprovar'],
  ['Eu, {{ nome {do} cliente }}, declaro', undefined],
  ['Eu, {{ nome {do cliente }}, declaro', 'Complete o que está entre colchetes ou chaves antes de aprovar'],
  ['Valor:\n  N/A \nFim', 'Há texto provisório na minuta.'],
  ['Lorem Ipsum', 'Há texto provisório na minuta.'],
  ['Rascunho em preenchimentos', 'Complete a minuta antes de aprovar'],
  [' \n', 'A minuta está vazia'],
  [`${'{'.repeat(90_000)}${'{{ '.repeat(30_000)}`, undefined],
  ['\n'.repeat(199_000) + 'a', undefined],
  ['O art. 5º [a] da Lei {x} não se aplica (N/A).', undefined],
])('what waits to be written keeps a text from being approved (%#)', (texto, recusa) => {
  const { id } = pecas.salvar({ titulo: 'Carta', texto });
  const aprovar = () => pecas.aprovar(id).status;
  if (recusa) expect(aprovar).toThrow(recusa);
  else expect(aprovar()).toBe('Aprovado');
});

test("the lawyer's picture never signs in somebody else's place", async () => {
  // With no stored picture and a dialog that returns no path, an export that passes the check on
  // the signer simply resolves, so a rejection here comes from that check.
  const { exportarMinuta } = atendentesDeMinutas({
    pecas,
    escritorio: {
      configuracao: () => ({ nomePerfil: 'Dra. Helena Prado', colaboradorId: 'h', oab: '1/SP' }),
      processos: () => [{ id: 'p1', responsavelId: 'h', responsavel: 'Helena de Almeida' }],
    },
    minhaAssinatura: () => null,
    dialogos: { salvar: async () => undefined },
  } as never);
  const exportar = async (id: string) => exportarMinuta({ janela: 1 }, id, 'pdf', true);
  const formulario = { cliente: 'Ana Souza', documento: '12345678909', advogado: 'Helena Prado.', oab: 'SP 1' };
  const recusadas: string[] = [];
  for (const { id, nome } of listar()) {
    const minuta = pecas.salvar({ titulo: nome, texto: renderizar(id, formulario), formulario });
    // A refusal for another reason fails the test at once, since the message is checked before the
    // id is collected.
    await exportar(minuta.id).catch(({ message }) => {
      expect(message).toMatch(/^A imagem da sua assinatura ficaria sob “(?:Ana Souza|Testemunha)”\./);
      recusadas.push(id);
    });
  }
  expect(recusadas.sort()).toEqual([
    'acordo_extrajudicial',
    'declaracao',
    'hipossuficiencia',
    'procuracao',
    'substabelecimento_sem_reserva',
  ]);

  // The text ends in a line to sign on with the name right below it, so that name is the last to
  // sign.
  const assinada = (nome: string, advogado: string, oab = '', processoId = '') =>
    pecas.salvar({ titulo: 'Recibo', texto: `__________\n${nome}`, formulario: { advogado, oab }, processoId }).id;
  await expect(exportar(assinada('Dr. Caio Lemos', 'Caio Lemos'))).rejects.toThrow('ficaria sob “Dr. Caio Lemos”');
  for (const nome of ['Dra. Helena Prado', 'HELENA PRADO']) await exportar(assinada(nome, 'Helena Prado'));
  // The name differs from the profile's, but the registration is the same number and state written
  // another way, and that suffices.
  await exportar(assinada('Helena Lima', 'Helena Lima', 'OAB/SP 1'));
  // Here the case decides: its responsavelId is the profile's colaboradorId, so the name that the
  // case gives is accepted too. The next line shows that the case alone doesn't cover another
  // name.
  await exportar(assinada('Helena de Almeida', 'Helena de Almeida', '', 'p1'));
  await expect(exportar(assinada('Caio Lemos', 'Caio Lemos', '', 'p1'))).rejects.toThrow('ficaria sob “Caio Lemos”');
});

const IDENTIDADE = { nomeExibicao: 'Prado', contatoCabecalho: 'Santos', observacaoRodape: 'Santos', logo: null };

test('a draft of an earlier version leaves without its notes to the drafter', async () => {
  const imprimirPdf = vi.fn(async (_pagina: Impressao) => Buffer.alloc(0));
  const { exportarMinuta } = atendentesDeMinutas({
    pecas,
    escritorio: { configuracao: () => ({}), processos: () => [], identidade: () => IDENTIDADE },
    dialogos: { salvar: async () => join(pasta, 'procuração.pdf') },
    imprimirPdf,
  } as never);
  const nota = 'Minuta sujeita à conferência e à definição expressa dos poderes antes de sua utilização.';
  const modalidade = 'Modalidade: com reserva de poderes.';
  const texto = `PODERES\nForo.\n\n${nota}\n\n${modalidade} Conferir o mandato original.\nA minuta, sujeita a revisão.`;
  const { id } = pecas.salvar({ titulo: 'Procuração', texto });
  await exportarMinuta({ janela: 1 }, id, 'pdf');
  // Picks the text of each paragraph and heading from the page given to the printer, so the order
  // is checked as well as the content.
  const paragrafos = imprimirPdf.mock.calls[0]![0].html.match(/(?<=<(?:p|h2)[^>]*>)[^<]+/g);
  // The last line begins much like a note but isn't one of them word for word, so it stays.
  expect(paragrafos).toEqual(['PODERES', 'Foro.', modalidade, 'A minuta, sujeita a revisão.']);
  // The notes are dropped on the way out only; the stored text remains as it was written.
  expect(pecas.ler()[0]!.texto).toBe(texto);
});
