/*
 * Measures the office's records against the least work that could do the same: a listing against
 * turning the ready list into JSON, a saving against one plain, safe rewrite of the same file. The
 * data is made once, in a temporary folder, and all the measures run on it one after another, so
 * each saving leaves its changes to the next.
 */
import { closeSync, fsyncSync, mkdtempSync, openSync, readFileSync, renameSync, rmSync, writeFileSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { atualizarProcesso, listarProcessos, salvarProcesso } from '../../src/store/armazenamento.js';
import * as clientes from '../../src/store/clientes.js';
import { listarDocumentos } from '../../src/store/documentos.js';
import * as registros from '../../src/store/registros.js';
import { criarEscritorioGrande } from '../escritorio.js';
import { type Medida, mediana } from './medida.js';

/** What any program has to do to replace a file safely. */
function gravarSimples(arquivo: string, lista: unknown): void {
  const temporario = `${arquivo}.simples`;
  const descritor = openSync(temporario, 'w');
  writeFileSync(descritor, JSON.stringify(lista, null, 2));
  // Without it the rename could reach the disk before the contents. The wait for the disk is also
  // a good part of the cost being compared.
  fsyncSync(descritor);
  closeSync(descritor);
  // Renamed to a copy, so that the reference never touches the file that the program itself reads
  // and writes.
  renameSync(temporario, `${arquivo}.copia`);
}

/** What a page waits for: the list, read and put into words, against the words alone. */
async function listagem(nome: string, listar: () => unknown): Promise<Medida> {
  // Read once, outside the clock: the reference pays for the words alone, while ours reads again
  // at each run.
  const resposta = listar();
  return {
    nome: `listar ${nome}`,
    nosso: await mediana(() => JSON.stringify(listar())),
    referencia: await mediana(() => JSON.stringify(resposta)),
    limite: 1.5,
  };
}

async function gravacao(nome: string, arquivo: string, salvar: () => unknown): Promise<Medida> {
  // Parsed beforehand, so that the reference counts only the writing.
  const lista = JSON.parse(readFileSync(arquivo, 'utf8'));
  return {
    nome: `salvar ${nome}`,
    nosso: await mediana(salvar),
    referencia: await mediana(() => gravarSimples(arquivo, lista)),
    limite: 2,
  };
}

/** The office's records at the size of a large office. */
export async function medidas(): Promise<Medida[]> {
  const pasta = mkdtempSync(join(tmpdir(), 'vestorin-bench-'));
  try {
    criarEscritorioGrande(pasta);
    const [processo] = listarProcessos(pasta);
    const [cliente] = clientes.ler(pasta);
    const [tarefa] = registros.listar(pasta, 'prazos');
    const documentos = join(pasta, 'documentos-demo.json');
    return [
      await listagem('5.000 processos', () => listarProcessos(pasta)),
      await listagem('3.000 clientes', () => clientes.ler(pasta)),
      await listagem('10.000 tarefas', () => registros.listar(pasta, 'prazos')),
      {
        nome: 'documentos de 5.000 processos, um a um',
        nosso: await mediana(() => {
          // Asks for the documents lawsuit by lawsuit, the way that would become slow if each call
          // read the file anew. The reference reads and parses it once.
          for (const { id } of listarProcessos(pasta)) listarDocumentos(pasta, id);
        }),
        referencia: await mediana(() => JSON.parse(readFileSync(documentos, 'utf8'))),
        limite: 10,
      },
      await gravacao('um processo', join(pasta, 'processos-demo.json'), () => atualizarProcesso(pasta, processo)),
      await gravacao('um processo novo', join(pasta, 'processos-demo.json'), () =>
        salvarProcesso(pasta, { ...processo, numero: '' }),
      ),
      await gravacao('um cliente', join(pasta, 'cadastro-clientes.json'), () => clientes.salvar(pasta, cliente)),
      await gravacao('uma tarefa', join(pasta, 'cadastro-prazos.json'), () =>
        registros.salvar(pasta, 'prazos', tarefa),
      ),
    ];
  } finally {
    rmSync(pasta, { recursive: true, force: true });
  }
}
