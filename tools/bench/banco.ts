/*
 * Times the bank of lawsuits at 20,000 records of 60 movements each: opening it, saving one
 * change, marking one as seen, classifying all and choosing the pending ones. The records are made
 * in memory and written as one JSON file, which the bank under test then opens. Each operation is
 * paired with a plain reference, such as parsing the same file or writing the same bytes. The
 * measurements share one bank and one counter, so their order matters.
 */
import { closeSync, fsyncSync, mkdtempSync, openSync, readFileSync, renameSync, rmSync, writeFileSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { criar } from '../../src/research/banco/banco-processos.js';
import { assinaturaMov, type RegistroBanco, registroVazio } from '../../src/research/banco/registro.js';
import { identificar } from '../../src/research/situacao/situacao.js';
import { nomeComparavel } from '../../src/shared/texto.js';
import { numeroJudicial } from '../../testing/escritorio.js';
import { comparar, type Medida } from './medida.js';

const PROCESSOS = 20_000;
const MOVIMENTOS = 60;
const DIA = 86_400_000;
const HOJE = Date.parse('2026-03-02T12:00:00.000Z');

const NOMES = [
  'Juntada de Petição de Contestação',
  'Conclusos para decisão',
  'Publicação',
  'Expedição de documento',
  'Decorrido prazo de JOÃO DA CONCEIÇÃO em 10/02/2026 23:59.',
  'Ato ordinatório praticado',
  'Disponibilizado no DJ Eletrônico',
  'Proferido despacho de mero expediente',
  'Audiência de conciliação designada',
  'Remetidos os Autos para Contadoria',
];

function registro(indice: number): RegistroBanco {
  const movimentos = Array.from({ length: MOVIMENTOS }, (_, ordem) => {
    // The newest movement comes first and each next one is nine days older, with a shift of 0 to 6
    // days by process. For indice 8 and ordem 2 that is 2 × 9 + 1 = 19 days before HOJE, 11
    // February 2026.
    const data = new Date(HOJE - (ordem * 9 + (indice % 7)) * DIA).toISOString();
    // The ten names rotate with the process, so 60 movements hold each name six times but start at
    // a different one.
    const movimento = { data, nome: NOMES[(indice + ordem) % NOMES.length]!, codigo: String(ordem) };
    return { ...movimento, fonte: 'DataJud/CNJ', id: assinaturaMov(movimento) };
  });
  // The empty record is spread first so that the fields below replace its defaults. Its number
  // keeps digits only.
  return {
    ...registroVazio(numeroJudicial(indice).replace(/\D/g, ''), new Date(HOJE).toISOString(), 'pesquisa'),
    tribunal: 'TJSP',
    classe: 'Procedimento Comum Cível',
    partes: ['João da Conceição', `Empresa ${indice} Ltda.`],
    fontes: ['DataJud/CNJ'],
    movimentos,
    situacao: identificar({ movimentos }),
    monitorado: indice % 4 === 0,
    novidades: 1,
  };
}

/**
 * The least a durable save needs: write beside the target, flush, then rename over it. Flushing
 * before the rename keeps the new name from pointing at content that hasn't reached the disk.
 */
function gravarSimples(arquivo: string, bytes: Uint8Array): void {
  const descritor = openSync(`${arquivo}.tmp`, 'w');
  writeFileSync(descritor, bytes);
  fsyncSync(descritor);
  closeSync(descritor);
  renameSync(`${arquivo}.tmp`, arquivo);
}

/** The process bank of an office that has searched for years. */
export async function medidas(): Promise<Medida[]> {
  const base = mkdtempSync(join(tmpdir(), 'vestorin-bench-'));
  try {
    const arquivo = join(base, 'banco-processos.json');
    const registros = Array.from({ length: PROCESSOS }, (_, indice) => registro(indice));
    const partes = registros.map((um) => `"${um.numero}":${JSON.stringify(um)}`);
    writeFileSync(arquivo, `{"versao":1,"processos":{${partes.join(',')}}}`);
    // Read once here, so that the copy used as a reference pays for writing alone.
    const bytes = readFileSync(arquivo);
    const copia = () => gravarSimples(`${arquivo}.copia`, bytes);
    const banco = criar({ base });
    const [{ numero }] = registros as [RegistroBanco];

    // Shared by mudar and the marking below. It only grows, so every change carries a later date
    // than the last and every marking takes another process.
    let vez = 0;
    const mudar = () => {
      const movimentos = [{ data: new Date(HOJE + ++vez * DIA).toISOString(), nome: 'Sentença proferida' }];
      banco.registrarResultado({ itens: [{ tipo: 'processo', numero, fonte: 'DataJud/CNJ', movimentos }] });
    };
    const situacao = await comparar(
      () => registros.forEach(({ movimentos }) => void identificar({ movimentos })),
      () => registros.forEach(({ movimentos }) => void movimentos.forEach(({ nome }) => void nomeComparavel(nome))),
      5,
    );
    // The entries are awaited from top to bottom. Opening is timed first, while the file is still
    // as written above, and the saves come after it. Each opening creates a bank of its own and
    // asks for its statistics inside the timed function, so reading counts wherever it happens.
    return [
      {
        nome: 'Abrir um banco de 20.000 processos (só JSON.parse do arquivo)',
        ...(await comparar(
          () => criar({ base }).estatisticas(),
          () => JSON.parse(readFileSync(arquivo, 'utf8')),
          5,
        )),
        limite: 1.5,
      },
      {
        nome: 'Guardar um processo que mudou (só gravar os mesmos bytes)',
        ...(await comparar(mudar, copia)),
        limite: 1.5,
      },
      {
        nome: 'Marcar um processo como visto (só gravar os mesmos bytes)',
        ...(await comparar(() => banco.marcarVisto(registros[++vez]?.numero), copia)),
        limite: 1.5,
      },
      { nome: 'Situação e fase de 20.000 processos (só normalizar os textos)', ...situacao, limite: 3 },
      {
        nome: 'Escolher os processos de uma passada (percorrer o banco)',
        ...(await comparar(
          () => banco.pendentes(6),
          () => registros.filter(({ monitorado, proximaConsulta }) => monitorado && proximaConsulta).length,
        )),
        limite: 1,
      },
    ];
  } finally {
    rmSync(base, { recursive: true, force: true });
  }
}
