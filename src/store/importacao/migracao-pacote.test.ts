/*
 * Checks the examination of a migration package and, in the first test, the step that turns the
 * accepted entries into stored records. `pacote` builds a package in memory out of lists,
 * attachment entries and a map of files, and `examinar` reads it against a single new lawsuit. The
 * other tests compare the whole list of messages, so their order and number count as much as their
 * wording.
 */
import { createHash } from 'node:crypto';
import { expect, test } from 'vitest';
import type { LinhaImportada } from '../../shared/store/migracao.js';
import type { PacoteMigracao } from './leitores-importacao.js';
import { examinar } from './migracao-pacote.js';
import { materializar } from './registros-pacote.js';

const CNJ = '0000001-39.2024.8.26.0100';
/**
 * The same lawsuit in digits only. Entries use both spellings, because numbers are compared after
 * their punctuation is removed.
 */
const processo = CNJ.replace(/\D/g, '');
const novos = [{ numero: CNJ } as LinhaImportada];
const PDF = Buffer.from('%PDF-1.7');
const sha256 = (bytes: Buffer) => createHash('sha256').update(bytes).digest('hex');

const documento = { processo, ref: 'd1', nome: ' Procuração ' };
/**
 * The digest is in capitals on purpose: `examinar` lowers it before comparing, and a package that
 * spells it this way must pass.
 */
const anexo = { processo, ref: 'd1', arquivo: 'anexos/a/Procuração.PDF', sha256: sha256(PDF).toUpperCase() };

function pacote(registros: object, anexos: unknown = [], arquivos: Record<string, Buffer> = {}): PacoteMigracao {
  return { versao: 1, registros, anexos, arquivos: new Map(Object.entries(arquivos)) };
}

test('a sound package becomes records of its lawsuits', () => {
  // Each odd value stands for a conversion: a text of 2001 characters is cut to 2000, spaces
  // around a title go, "1500.50" becomes the number 1500.5, and the number 4071 becomes text.
  const lido = pacote(
    {
      tarefas: [{ processo: CNJ, titulo: ' Protocolar ', data: '2024-02-29', descricao: 'x'.repeat(2001) }],
      financeiros: [
        { processo, descricao: 'Honorários', tipo: 'Receita', valor: '1500.50', vencimento: '', observacoes: 4071 },
      ],
      documentos: [documento, { ...documento, ref: 'd2', nome: 'RG' }],
      historicos: [{ processo, descricao: 'Distribuído', data: '2024-01-10' }],
    },
    [anexo],
    { [anexo.arquivo]: PDF, 'processos.csv': Buffer.alloc(0) },
  );
  // `processos.csv` is not reported as undeclared, since only paths under `anexos/` have to be on
  // the list.
  const { contagem, erros, dados } = examinar(lido, novos);
  expect(erros).toEqual([]);
  expect(contagem).toEqual({ tarefas: 1, financeiros: 1, documentos: 2, historicos: 1, anexos: 1 });

  const { anexos, registros, historicos } = materializar(dados, [{ id: 'p1', numero: CNJ }], [], lido);
  const comum = { processoId: 'p1', origemImportacao: true };
  const [guardado] = anexos;
  // The stored file gets a new name of 36 hex digits and hyphens, with the extension in small
  // letters; the record keeps the name that the user knows.
  expect(guardado).toEqual({ arquivo: expect.stringMatching(/^[0-9a-f-]{36}\.pdf$/), bytes: PDF });
  expect(registros).toMatchObject({
    solicitacoes: [
      {
        ...comum,
        nome: 'Procuração',
        status: 'Recebido',
        anexo: { arquivo: guardado?.arquivo, nome: 'Procuração.PDF', tamanho: 8, sha256: sha256(PDF) },
      },
      { ...comum, nome: 'RG', status: 'Pendente', recebidoEm: null },
    ],
    prazos: [{ ...comum, titulo: 'Protocolar', descricao: 'x'.repeat(2000), status: 'Pendente', prioridade: 'Normal' }],
    financeiro: [{ ...comum, valor: 1500.5, vencimento: '', situacao: 'Pendente', observacoes: '4071' }],
  });
  expect(historicos).toEqual([{ ...comum, descricao: 'Distribuído', data: '2024-01-10' }]);
});

const receita = { processo, descricao: 'Honorários', tipo: 'Receita', valor: 10 };
const tarefa = { processo, titulo: 'Protocolar', data: '2024-02-29' };

// Each row gives the lists of a package and all the messages they must cause. The last row goes
// through JSON.parse because there `__proto__` becomes an ordinary key, while in an object literal
// it would set the prototype and leave no key to find.
test.each<[object, string[]]>([
  [{ tarefas: [null] }, ['tarefas, entrada 1: não pode ser lido']],
  [
    { tarefas: [tarefa, { ...tarefa, processo: '0000002-24.2024.8.26.0100', data: '2023-02-29' }] },
    [
      'tarefas, entrada 2: o número CNJ não é de um processo novo deste arquivo',
      'tarefas, entrada 2: falta o título ou uma data válida',
    ],
  ],
  [
    {
      financeiros: [
        { ...receita, valor: '10,00' },
        { ...receita, situacao: 'Pago', vencimento: '10/02/2024' },
        { ...receita, situacao: 'Aberto' },
      ],
    },
    [
      'financeiros, entrada 1: confira a descrição, o tipo e o valor',
      'financeiros, entrada 2: confira o vencimento',
      'financeiros, entrada 2: receitas são recebidas; despesas, pagas',
      'financeiros, entrada 3: confira a situação',
    ],
  ],
  [
    { documentos: [documento, { ...documento, nome: '' }] },
    [
      'documentos, entrada 2: a referência do documento falta ou se repete',
      'documentos, entrada 2: confira o nome do documento',
    ],
  ],
  [{ historicos: [{ processo, data: '2024-01-10' }] }, ['historicos, entrada 1: confira a descrição e a data']],
  [{ historicos: [], tarefas: {} }, ['tarefas: formato incorreto ou mais de 1000 registros']],
  [JSON.parse('{"__proto__":[]}'), ['Lista desconhecida no pacote: __proto__']],
])('reports the faults of entries: %j', (registros, erros) => {
  expect(examinar(pacote(registros), novos)).toMatchObject({ erros, dados: null });
});

test('what belongs to a line that was left out stays out with it', () => {
  // This lawsuit is not among the new ones, so its document and its attachment depend on whether
  // its line was discarded.
  const outro = { ...documento, processo: '0000002-24.2024.8.26.0100', ref: 'd2' };
  const anexos = [anexo, { ...anexo, processo: outro.processo, ref: 'd2', arquivo: 'anexos/b.pdf' }];
  const arquivos = { [anexo.arquivo]: PDF, 'anexos/b.pdf': PDF };
  const lido = pacote({ documentos: [documento, outro] }, anexos, arquivos);
  expect(examinar(lido, novos).dados).toBeNull();
  // The second file is still in the ZIP after its entry is dropped, and must not be reported as
  // undeclared.
  const { erros, dados } = examinar(lido, novos, new Set([outro.processo.replace(/\D/g, '')]));
  expect([erros, dados?.documentos, dados?.anexos]).toEqual([[], [documento], [anexo]]);
});

test('reports every fault of attached files', () => {
  const arquivos = {
    'anexos/solto.pdf': PDF,
    'anexos/falso.docx': PDF,
    'anexos/binario.txt': Buffer.from([0x61, 0]),
    'anexos/latin1.txt': Buffer.from([0xe7]),
    'fora.pdf': PDF,
  };
  // The two text files carry their true digests, so that the check gets as far as their content.
  // The fifth entry has a matching file too, which leaves its path and its reference as the only
  // faults.
  const anexos = [
    { ...anexo, arquivo: 'anexos/ausente.pdf' },
    { ...anexo, ref: 'e2', arquivo: 'anexos/falso.docx' },
    { ...anexo, ref: 'e3', arquivo: 'anexos/binario.txt', sha256: sha256(arquivos['anexos/binario.txt']) },
    { ...anexo, ref: 'e4', arquivo: 'anexos/latin1.txt', sha256: sha256(arquivos['anexos/latin1.txt']) },
    { ...anexo, arquivo: 'fora.pdf', ref: 'd9' },
    { ...anexo, arquivo: 'anexos/macro.exe', sha256: 'abc', processo: undefined },
    7,
  ];
  const documentos = [documento, ...['e2', 'e3', 'e4'].map((ref) => ({ ...documento, ref }))];
  // Faults in the entries come first, then undeclared files, then what comparing with the ZIP
  // finds. Entry 7 appears once, because the comparison passes over what is not a record.
  expect(examinar(pacote({ documentos }, anexos, arquivos), novos).erros).toEqual([
    'anexos, entrada 5: caminho de anexo inseguro',
    'anexos, entrada 6: o número CNJ não é de um processo novo deste arquivo',
    'anexos, entrada 6: só PDF, Word, imagem ou texto',
    'anexos, entrada 6: falta a soma de verificação (sha256)',
    'anexos, entrada 7: não pode ser lido',
    'Arquivo do ZIP que não está na lista do pacote: anexos/solto.pdf',
    'anexos, entrada 1: o arquivo não está no ZIP',
    'anexos, entrada 2: o arquivo não é do tipo que o nome diz',
    'anexos, entrada 3: o arquivo não é do tipo que o nome diz',
    'anexos, entrada 4: o arquivo não é do tipo que o nome diz',
    'anexos, entrada 5: o documento não está na lista',
    'anexos, entrada 6: o documento já tem um arquivo; ponha cada um em um documento próprio',
    'anexos, entrada 6: o arquivo não está no ZIP',
  ]);
});
