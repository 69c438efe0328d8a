/*
 * Times listing and saving records in a large generated office, each against the least work that
 * could give the same result. `medidas` creates the office in a temporary folder and hands each
 * operation to `listagem` or `gravacao`, which pair it with its bare counterpart through
 * `comparar`. The measurements are awaited one by one because they share that folder, and the
 * saves come after the listings.
 */
import { closeSync, fsyncSync, mkdtempSync, openSync, readFileSync, renameSync, rmSync, writeFileSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { listarDocumentos } from '../../src/store/arquivos/solicitacoes.js';
import * as registros from '../../src/store/cadastros/cadastros.js';
import * as clientes from '../../src/store/clientes/clientes.js';
import { COLECOES } from '../../src/store/colecoes.js';
import { atualizarProcesso, listarProcessos, salvarProcesso } from '../../src/store/processos/processos.js';
import { criarEscritorioGrande } from '../../testing/escritorio.js';
import { comparar, type Medida } from './medida.js';

/** What any program has to do to replace a file safely. */
function gravarSimples(arquivo: string, lista: unknown): void {
  // The temporary file lies beside its target, so the rename stays within one file system and
  // replaces the old file in one step.
  const temporario = `${arquivo}.tmp`;
  const descritor = openSync(temporario, 'w');
  writeFileSync(descritor, JSON.stringify(lista, null, 2));
  // Flushed before the rename; otherwise a power cut could leave the final name on content that
  // never reached the disk.
  fsyncSync(descritor);
  closeSync(descritor);
  renameSync(temporario, arquivo);
}

/** What a page waits for, the list and its way into JSON, against the JSON alone. */
async function listagem(nome: string, listar: () => unknown): Promise<Medida> {
  // Taken once, outside the timing, so that the reference pays for the serialising alone.
  const resposta = listar();
  const tempos = await comparar(
    () => JSON.stringify(listar()),
    () => JSON.stringify(resposta),
  );
  return { nome: `Listar ${nome} (só a resposta em JSON)`, ...tempos, limite: 1.5 };
}

async function gravacao(nome: string, arquivo: string, salvar: () => unknown): Promise<Medida> {
  // Parsed before the timing starts, and written to a `.copia` file, so the reference neither pays
  // for reading nor touches the file that `salvar` works on.
  const lista = JSON.parse(readFileSync(arquivo, 'utf8'));
  const tempos = await comparar(salvar, () => gravarSimples(`${arquivo}.copia`, lista));
  return { nome: `Salvar ${nome} (só gravar o arquivo)`, ...tempos, limite: 2 };
}

/** The office's records at the size of a large office. */
export async function medidas(): Promise<Medida[]> {
  const pasta = mkdtempSync(join(tmpdir(), 'vestorin-bench-'));
  try {
    criarEscritorioGrande(pasta);
    const [processo] = listarProcessos(pasta);
    const [cliente] = COLECOES.clientes.ler(pasta);
    const [tarefa] = registros.listar(pasta, 'prazos');
    const arquivo = (nome: string) => join(pasta, nome);
    // Asks for the documents of each lawsuit in turn, against one reading of the whole file. The
    // limit of 10 below means that reading the file anew for every lawsuit would fail.
    const documentos = await comparar(
      () => listarProcessos(pasta).forEach(({ id }) => void listarDocumentos(pasta, id)),
      () => JSON.parse(readFileSync(arquivo('documentos-demo.json'), 'utf8')),
    );
    return [
      await listagem('5.000 processos', () => listarProcessos(pasta)),
      await listagem('3.000 clientes', () => COLECOES.clientes.ler(pasta)),
      await listagem('10.000 tarefas', () => registros.listar(pasta, 'prazos')),
      { nome: 'Documentos de 5.000 processos, um a um (ler o arquivo uma vez)', ...documentos, limite: 10 },
      await gravacao('um processo', arquivo('processos-demo.json'), () => atualizarProcesso(pasta, processo)),
      await gravacao('um processo novo', arquivo('processos-demo.json'), () =>
        salvarProcesso(pasta, { ...processo, numero: '' }),
      ),
      await gravacao('um cliente', arquivo('cadastro-clientes.json'), () => clientes.salvar(pasta, cliente)),
      await gravacao('uma tarefa', arquivo('cadastro-prazos.json'), () => registros.salvar(pasta, 'prazos', tarefa)),
    ];
  } finally {
    rmSync(pasta, { recursive: true, force: true });
  }
}
