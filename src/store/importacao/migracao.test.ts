/*
 * Runs the whole import through its request handlers, on real files in a temporary folder, with
 * the file dialog replaced by a variable. A typical test seeds the store with `guardar`, previews
 * an export with `analisar`, maps or corrects it under the token it got, confirms, and reads the
 * store back with `ler`. The handlers keep one open session between calls, so the order of calls
 * within a test matters, while `beforeEach` gives each test new handlers and an empty store.
 */
import { mkdirSync, readdirSync, readFileSync, rmSync, statSync, writeFileSync } from 'node:fs';
import { join } from 'node:path';
import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { novaPasta } from '../../../testing/pasta-de-testes.js';
import { montarZip } from '../../../testing/zip-de-teste.js';
import { lerJson } from '../../disk/json.js';
import type { Colaborador } from '../../shared/store/cadastros.js';
import type { Cliente } from '../../shared/store/clientes.js';
import type { AnaliseMigracao } from '../../shared/store/migracao.js';
import type { Processo } from '../../shared/store/processos.js';
import { atendentesDeMigracao } from './atendentes.js';

const CNJ = [
  '0000001-39.2024.8.26.0100',
  '0000002-24.2024.8.26.0100',
  '0000003-09.2024.8.26.0100',
  '0000004-91.2024.8.26.0100',
];
const pedido = { janela: 'janela' };

let raiz: string;
/**
 * The store lies one level below `raiz`, where the exports are written, so that listing it shows
 * only what the import itself left there.
 */
let pasta: string;
/**
 * What the dialog answers next; undefined stands for a user who cancels.
 */
let escolhido: string | undefined;
let migracao: ReturnType<typeof atendentesDeMigracao>;

beforeEach(() => {
  raiz = novaPasta();
  pasta = join(raiz, 'dados');
  mkdirSync(pasta);
  // The dialog reads `escolhido` when it is opened, not here, so a test can change the answer
  // between two previews.
  migracao = atendentesDeMigracao({
    aoRegistrar: () => undefined,
    pasta,
    dialogos: { abrir: async () => escolhido, salvar: async () => undefined },
  });
});
// One test moves the clock; without this the later ones would run in its time.
afterEach(() => void vi.useRealTimers());

/** Writes an export and has the user choose it. */
async function analisar(conteudo: string | Buffer, nome = 'exportacao.csv'): Promise<AnaliseMigracao> {
  // The result is cast because a file is chosen here, which rules out the cancelled answer.
  escolhido = join(raiz, nome);
  writeFileSync(escolhido, conteudo);
  return (await migracao.previsualizarMigracao(pedido)) as AnaliseMigracao;
}
const guardar = (nome: string, valor: unknown) => writeFileSync(join(pasta, nome), JSON.stringify(valor));
const ler = <T>(nome: string) => lerJson(join(pasta, nome)) as T;

const UMA_LINHA = `cliente;numero;area;responsavel\nAna Souza;${CNJ[0]};Cível;Dra. Lima`;

test('an export is mapped, corrected, reviewed and imported', async () => {
  // Capitals and a double space differ from the export's spelling, yet both must be found to be
  // the same client.
  guardar('cadastro-clientes.json', [{ id: 'c1', nome: 'ANA  Souza', documento: '' }]);
  // The highest number in use, 12, is ahead of the stored sequence, 7. Numbering has to go on from
  // 12, or numbers would be given twice.
  guardar('processos-demo.json', [{ id: 'p1', numeroInterno: 12, numero: CNJ[0] }]);
  guardar('sequencia-processos.json', { ultimo: 7 });

  const previa = await analisar(
    [
      'Autor;Nº Processo;Área;Advogado;Distribuição',
      `Ana Souza;${CNJ[0]};Cível;Dra. Lima;01/02/2024`,
      'linha sem nada;;;;',
      `Ana Souza;${CNJ[1]};Cível;Dra. Lima;01/02/2024`,
      `Bento Reis;${CNJ[2]};Família;Dra. Lima;31/02/2024`,
    ].join('\n'),
  );
  expect(previa).toMatchObject({ fonte: 'Texto', total: 4, apto: false });
  expect(previa.contagem).toEqual({ importar: 0, duplicados: 0, pendencias: 4 });
  const { token, colunasOrigem } = previa;

  // An empty column name, as for `status`, is accepted and not taken for an unknown column.
  const mapeada = await migracao.mapearMigracao(pedido, token, {
    cliente: colunasOrigem[0],
    abertura: colunasOrigem[4],
    status: '',
  });
  expect(mapeada.contagem).toEqual({ importar: 1, duplicados: 1, pendencias: 2 });

  // Lines keep their numbers when one before them is discarded.
  const descartada = await migracao.revisarMigracao(pedido, token, 3, null, true);
  // The discarded line leaves the total, 4 to 3, and is counted apart.
  expect(descartada).toMatchObject({ ignoradosManual: 1, total: 3, ignorar: [{ linha: 2 }] });
  expect(descartada.pendenciasParaRevisao).toMatchObject([
    {
      linha: 5,
      motivo: 'Confira a data: 31/02/2024',
      campos: { autor: 'Bento Reis', advogado: 'Dra. Lima' },
      valores: { cliente: 'Bento Reis', responsavel: 'Dra. Lima', abertura: '31/02/2024', cpfCnpj: '' },
    },
  ]);
  // The refusal is thrown at once and not through a promise, which is why the call is wrapped in a
  // function.
  expect(() => migracao.confirmarMigracao(pedido, token)).toThrow('Corrija antes');

  // The date is accepted with spaces around it, and 29 February exists in 2024. The blank client
  // doesn't make the line faulty again.
  const corrigida = await migracao.revisarMigracao(pedido, token, 5, { abertura: ' 29/02/2024 ', cliente: '' }, null);
  expect(corrigida).toMatchObject({ apto: true, ignoradosManual: 1, falhas: [] });

  const resultado = await migracao.confirmarMigracao(pedido, token);
  // Two lawsuits join the stored one, making three. Only Bento Reis is a new client, so there are
  // two.
  expect(resultado).toMatchObject({ importados: 2, duplicados: 1, processosTotal: 3, clientesTotal: 2 });
  const [, primeiro, segundo] = ler<Processo[]>('processos-demo.json');
  // Keeps the spelling and id of the stored client and takes number 13, the one after the highest
  // in use.
  expect(primeiro).toMatchObject({ numeroInterno: 13, cliente: 'ANA  Souza', clienteId: 'c1', abertura: '2024-02-01' });
  expect(segundo).toMatchObject({ numeroInterno: 14, numero: CNJ[2], area: 'Família', abertura: '2024-02-29' });
  expect(segundo?.clienteId).toBe(ler<Cliente[]>('cadastro-clientes.json')[1]?.id);
  expect(ler('sequencia-processos.json')).toEqual({ ultimo: 14 });

  // The copies and the audit are the office's own business; nothing else is left over.
  const backup = join(pasta, resultado.backup);
  expect(readdirSync(backup).sort()).toEqual([
    'auditoria-importacao.json',
    'cadastro-clientes.json',
    'processos-demo.json',
    'sequencia-processos.json',
  ]);
  // The mask removes the file type bits and leaves the permissions: the owner alone may open the
  // folder, and read or write its files.
  expect(statSync(backup).mode & 0o777).toBe(0o700);
  for (const nome of readdirSync(backup)) expect(statSync(join(backup, nome)).mode & 0o777).toBe(0o600);
  // The copy holds the sequence as it was before the import, 7, while the store now has 14.
  expect(readFileSync(join(backup, 'sequencia-processos.json'), 'utf8')).toBe('{"ultimo":7}');
  expect(lerJson(join(backup, 'auditoria-importacao.json'))).toMatchObject({
    arquivo: 'exportacao.csv',
    previsualizados: 3,
    novosImportados: 2,
    duplicadosIgnorados: 1,
    ignoradosManualmente: 1,
    processosTotal: 3,
  });
  // The three data files and the folder of the backup: no journal or temporary file remains.
  expect(readdirSync(pasta)).toHaveLength(4);
  // A token is good for one import, so confirming twice can't bring in the lawsuits twice.
  expect(() => migracao.confirmarMigracao(pedido, token)).toThrow('A análise ficou velha');
});

test('a package is shown before it is imported, and any fault in it holds everything back', async () => {
  // An entry that is already there, to show that imported ones are added behind it and don't
  // replace it.
  guardar('cadastro-financeiro.json', [{ id: 'f1' }]);
  const pacote = (valor: unknown) =>
    montarZip({
      'processos.csv': UMA_LINHA,
      'vestorin-migracao.json': JSON.stringify({
        versao: 1,
        registros: {
          financeiros: [{ processo: CNJ[0], descricao: 'Custas', tipo: 'Despesa', valor }],
          historicos: [{ processo: CNJ[0], descricao: 'Distribuído', data: '2024-01-10' }],
        },
      }),
    });
  const comFalha = await analisar(pacote(0), 'pacote.zip');
  // The line of the lawsuit has no fault of its own; the package's error alone makes the whole
  // import unfit.
  expect(comFalha).toMatchObject({ apto: false, falhas: [], detalhesPacote: null });
  expect(comFalha.errosPacote).toEqual(['financeiros, entrada 1: confira a descrição, o tipo e o valor']);
  expect(() => migracao.confirmarMigracao(pedido, comFalha.token)).toThrow('Corrija antes');

  const { token, detalhesPacote } = await analisar(pacote('120.50'), 'pacote.zip');
  expect(detalhesPacote).toMatchObject({
    financeiros: [{ processo: CNJ[0], descricao: 'Custas', valor: 120.5 }],
    historicos: [{ descricao: 'Distribuído' }],
  });
  await migracao.confirmarMigracao(pedido, token);
  const [processo] = ler<Processo[]>('processos-demo.json');
  // Histories are stored inside their lawsuit, under its new id, and not in a collection of their
  // own.
  expect(processo?.historicoMigrado).toMatchObject([{ processoId: processo?.id, data: '2024-01-10' }]);
  expect(ler('cadastro-financeiro.json')).toMatchObject([{ id: 'f1' }, { processoId: processo?.id, valor: 120.5 }]);
  // The package has no tasks, so their file isn't created.
  expect(readdirSync(pasta)).not.toContain('cadastro-prazos.json');
});

test('mapped and corrected fields count before any column of the file, whatever its name', async () => {
  // The headings say the opposite of what they hold, and `responsavel` competes with
  // `Responsável`, so only an explicit mapping gives the right names.
  const linha = { CLIENTE: 'Dra. Lima', Responsável: 'Ana Souza', Área: 'Cível', Número: CNJ[0], responsavel: 'x' };
  // The key is put into the JSON text because an object literal would set the prototype instead of
  // making a column. The null after it is a record that can't be read.
  const hostil = JSON.stringify(linha).replace('{', '{"__proto__":"Bento",');
  const { token, colunasOrigem } = await analisar(`[${hostil}, null]`, 'exportacao.json');
  expect(colunasOrigem).toContain('__proto__');

  const trocada = await migracao.mapearMigracao(pedido, token, { cliente: 'Responsável', responsavel: 'CLIENTE' });
  expect(trocada.novos).toMatchObject([{ cliente: 'Ana Souza', responsavel: 'Dra. Lima' }]);
  expect(trocada.falhas).toEqual([{ linha: 3, motivo: 'Este registro não pode ser lido' }]);
  // A correction counts before the mapping: the client changes while the mapped lawyer stays.
  const corrigida = await migracao.revisarMigracao(pedido, token, 2, { cliente: 'Caio Melo' }, false);
  expect(corrigida.novos).toMatchObject([{ cliente: 'Caio Melo', responsavel: 'Dra. Lima' }]);
  // A new mapping replaces the old one whole and drops the corrections. Caio Melo is gone, and the
  // lawyer comes from the file's own `responsavel` column again.
  const doProto = await migracao.mapearMigracao(pedido, token, { cliente: '__proto__' });
  expect(doProto.novos).toMatchObject([{ cliente: 'Bento', responsavel: 'x' }]);
});

test('a document typed into one line, or a line left out, doesn’t make the other party’s column the client’s', async () => {
  const { token } = await analisar(
    [
      'cliente;numero;area;responsavel;CPF/CNPJ;CPF',
      `Ana Souza;${CNJ[0]};Cível;Dra. Lima;529.982.247-25;111.444.777-35`,
      `Bento Reis;${CNJ[1]};Cível;Dra. Lima;;123.456.789-09`,
    ].join('\n'),
  );
  const digitada = await migracao.revisarMigracao(pedido, token, 2, { cpfCnpj: '529.982.247-25' }, false);
  expect([digitada.novos.length, digitada.falhas.map(({ linha }) => linha)]).toEqual([1, [3]]);
  const descartada = await migracao.revisarMigracao(pedido, token, 2, null, true);
  expect(descartada.falhas.map(({ linha }) => linha)).toEqual([3]);
});

test('what a page sends is checked, and a refusal leaves the session as it was', async () => {
  const { token } = await analisar(UMA_LINHA);
  // Made before the refusals, so that the import at the end can show whether this correction
  // outlived them.
  await migracao.revisarMigracao(pedido, token, 2, { area: 'Família' }, false);
  const recusas: [() => unknown, string][] = [
    [() => migracao.mapearMigracao(pedido, token, ['cliente']), 'Confira as colunas escolhidas'],
    [() => migracao.mapearMigracao(pedido, token, { id: 'cliente' }), 'Uma coluna foi escolhida'],
    [() => migracao.mapearMigracao(pedido, token, { cliente: 'autor' }), 'Uma coluna foi escolhida'],
    [() => migracao.mapearMigracao(pedido, token, { cliente: 'area', area: 'area' }), 'Uma coluna foi escolhida'],
    [() => migracao.revisarMigracao(pedido, token, 1, {}, false), 'Linha não encontrada'],
    [() => migracao.revisarMigracao(pedido, token, 3, {}, false), 'Linha não encontrada'],
    [() => migracao.revisarMigracao(pedido, token, 2, null, false), 'Corrija ao menos um campo'],
    [
      () => migracao.revisarMigracao(pedido, token, 2, { area: 'x'.repeat(4001) }, false),
      'A área jurídica passa de 4.000 caracteres.',
    ],
    [() => migracao.mapearMigracao(pedido, 'outro', {}), 'A análise ficou velha'],
  ];
  for (const [pedir, recusa] of recusas) expect(pedir).toThrow(recusa);
  // A preview that fails must not replace the open session, nor must the cancelled one below.
  await expect(analisar('a;b', 'outra.csv')).rejects.toThrow('A planilha está vazia');
  escolhido = undefined;
  expect(await migracao.previsualizarMigracao(pedido)).toEqual({ cancelado: true });

  // Still the first token: the import rereads the path kept in its session, not what the dialog
  // answers now.
  await migracao.confirmarMigracao(pedido, token);
  expect(ler<Processo[]>('processos-demo.json')[0]?.area).toBe('Família');
});

test('a preview is good for 30 minutes, for the file and for the store that it has seen', async () => {
  const { token } = await analisar(UMA_LINHA);
  // Even an empty list counts as a change, because the file was absent when the preview was made.
  guardar('cadastro-financeiro.json', []);
  expect(() => migracao.confirmarMigracao(pedido, token)).toThrow('Os dados do escritório mudaram');
  rmSync(join(pasta, 'cadastro-financeiro.json'));
  // One more line break changes no record, but it does change the digest of the file.
  writeFileSync(escolhido!, `${UMA_LINHA}\n`);
  expect(() => migracao.confirmarMigracao(pedido, token)).toThrow(
    'O arquivo mudou depois da análise. Analise-o de novo',
  );
  writeFileSync(escolhido!, UMA_LINHA);

  // Resuming keeps the token and the time of the preview, so it doesn't start another 30 minutes.
  expect(migracao.retomarMigracao(pedido)).toMatchObject({ token });
  // One millisecond past the limit, counted from a moment no earlier than the preview.
  vi.useFakeTimers({ now: Date.now() + 30 * 60_000 + 1 });
  expect(migracao.retomarMigracao(pedido)).toEqual({ cancelado: true });
  expect(() => migracao.mapearMigracao(pedido, token, {})).toThrow('A análise ficou velha');
  expect(() => migracao.revisarMigracao(pedido, token, 2, {}, false)).toThrow('A análise ficou velha');
  expect(() => migracao.confirmarMigracao(pedido, token)).toThrow('A análise ficou velha');
  // Neither the previews nor the refused imports have written anything to the store.
  expect(readdirSync(pasta)).toEqual([]);
});

test('a failed import that the next preview undoes takes no later work away without a word', async () => {
  mkdirSync(join(pasta, 'backup'));
  guardar('cadastro-clientes.json', [{ id: 'c1', nome: 'Ana Souza', documento: '' }]);
  // The journal of an import that didn't finish, naming the folder of its backup. The next preview
  // finds it and undoes that import.
  guardar('.migracao-em-andamento.json', { pasta: 'backup' });
  // Reported once, with the place where the later work was put; the same preview then succeeds on
  // the second try.
  await expect(analisar(UMA_LINHA)).rejects.toThrow(`está guardado em ${join(pasta, 'backup')}`);
  expect(await analisar(UMA_LINHA)).toMatchObject({ apto: true });
});

test('who works alone is the lawyer of what he brings along, and can be given something from then on', async () => {
  guardar('escritorio-config.json', { nomePerfil: 'Ricardo Almeida' });
  // The export has no column for the lawyer, which is allowed while there is only one person it
  // can mean.
  const { token } = await analisar(`cliente;numero;area\nAna;${CNJ[0]};Cível`);
  await migracao.confirmarMigracao(pedido, token);
  const [dono] = ler<Colaborador[]>('cadastro-colaboradores.json');
  // The import has entered the owner among the staff, so that the lawsuit can refer to him by id.
  expect(dono).toMatchObject({ nome: 'Ricardo Almeida', status: 'Ativo' });
  expect(ler<Processo[]>('processos-demo.json')).toMatchObject([
    { responsavelId: dono!.id, responsavel: 'Ricardo Almeida' },
  ]);
  // Beside a colleague he is no longer the only one who may be meant.
  guardar('cadastro-colaboradores.json', [dono, { id: 'c2', nome: 'Eva Martins', status: 'Ativo' }]);
  expect(await analisar(`cliente;numero;area\nAna;${CNJ[1]};Cível`)).toMatchObject({ ausentes: ['responsavel'] });
});
