/*
 * Times an import of 20,000 lawsuits from a CSV file in two stages. Reading and analysing the file
 * is set against csv-parse alone, and confirming the import against writing the resulting lists.
 * Both stages first check that all rows were accepted, since a partial import would give a
 * flattering time. A confirmed import changes its office, so a fresh one is prepared for each run
 * before the clock starts.
 */
import { randomUUID } from 'node:crypto';
import { mkdtempSync, rmSync, writeFileSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { parse } from 'csv-parse/sync';
import { lerJson } from '../../src/disk/json.js';
import * as csv from '../../src/formats/csv.js';
import { read } from '../../src/store/importacao/leitores-importacao.js';
import { analisar } from '../../src/store/importacao/migracao-core.js';
import { numeroJudicial } from '../../testing/escritorio.js';
import { previsualizar } from '../../testing/importar.js';
import { comparar, type Medida } from './medida.js';

const LINHAS = 20_000;
/** Imports to time; each takes an office of its own. */
const VEZES = 7;

const CABECALHO = 'Nº Processo;Cliente;CPF/CNPJ;Área Jurídica;Advogado responsável;Situação;Data abertura;Observações';

/** The export of another system: every row a lawsuit of a client of its own. */
function exportacao(): Buffer {
  const linhas = Array.from({ length: LINHAS }, (_, indice) => {
    // The quoted field holds a separator and doubled quotes. A reader must keep the semicolon as
    // text and turn ""contestação"" into "contestação".
    const observacoes = `"Réu citado; aguarda ""contestação"" no prazo de ${indice} dias"`;
    return `${numeroJudicial(indice)};João da Conceição ${indice};;Cível;Márcia Araújo;Em andamento;07/03/2024;${observacoes}`;
  });
  return Buffer.from([CABECALHO, ...linhas].join('\r\n'));
}

async function leitura(arquivo: Buffer): Promise<Medida> {
  const lote = analisar(read(arquivo, '.csv', csv).rows);
  if (lote.contagem.importar !== LINHAS) throw new Error(`Só ${lote.contagem.importar} linhas foram aceitas`);
  const tempos = await comparar(
    () => analisar(read(arquivo, '.csv', csv).rows),
    () => parse(arquivo, { delimiter: ';', columns: true }),
  );
  return { nome: 'Ler e analisar um CSV de 20.000 linhas (só ler, com csv-parse)', ...tempos, limite: 3 };
}

/** Half of the clients are registered already. */
const clientes = Array.from({ length: LINHAS }, (_, indice) => ({
  id: randomUUID(),
  nome: `JOÃO DA CONCEIÇÃO ${indice * 2}`,
  documento: '',
  endereco: 'Rua das Laranjeiras',
  cidade: 'Rio de Janeiro',
  observacoes: '',
}));

/** What the user waits for after the confirmation, against only writing the two collections as they are in the end. */
async function importacao(bytes: Buffer): Promise<Medida> {
  const raiz = mkdtempSync(join(tmpdir(), 'vestorin-bench-'));
  const arquivo = join(raiz, 'exportacao.csv');
  try {
    writeFileSync(arquivo, bytes);
    // Makes an office with the registered clients and takes the import up to its preview, leaving
    // only the confirmation to be timed.
    const preparar = async () => {
      const pasta = mkdtempSync(join(raiz, 'dados-'));
      // The registered names carry the even numbers up to 39,998, so 10,000 of them fall among the
      // file's 0 to 19,999. They are in capitals: number 4 matches its row only if case is
      // ignored.
      writeFileSync(join(pasta, 'cadastro-clientes.json'), JSON.stringify(clientes));
      return { pasta, confirmar: await previsualizar(pasta, arquivo) };
    };
    // A trial import outside the timing proves the count and leaves the final lists, which the
    // reference writes.
    const { pasta, confirmar } = await preparar();
    const { importados } = confirmar();
    if (importados !== LINHAS) throw new Error(`Só ${importados} processos foram importados`);
    const listas = ['processos-demo.json', 'cadastro-clientes.json'].map((nome) => lerJson(join(pasta, nome)));

    // An import needs an office that hasn't seen the file yet.
    const previas = await Promise.all(Array.from({ length: VEZES + 1 }, preparar));
    // Each call uses up one prepared office. Eight stand ready for the 7 runs asked for, and a
    // call beyond them would fail on an empty array.
    const tempos = await comparar(
      () => previas.pop()!.confirmar(),
      () => {
        // With flush the data is forced to the disk before the call returns, so the reference pays
        // for a real save.
        for (const lista of listas) writeFileSync(join(raiz, 'lista'), JSON.stringify(lista, null, 2), { flush: true });
      },
      VEZES,
    );
    return { nome: 'Importar 20.000 processos com 20.000 clientes (só gravar)', ...tempos, limite: 10 };
  } finally {
    rmSync(raiz, { recursive: true, force: true });
  }
}

export async function medidas(): Promise<Medida[]> {
  const arquivo = exportacao();
  return [await leitura(arquivo), await importacao(arquivo)];
}
