import { readdirSync } from 'node:fs';
import { join } from 'node:path';
import { descartar, incompleta } from '../disk/lote.js';
import { PASTA_ANEXOS } from './arquivos/anexos.js';
import { PASTA_COMPROVANTES } from './arquivos/comprovantes.js';
import { PASTA_REPOSITORIO } from './arquivos/repositorio.js';
import { PASTA_SEGURANCA } from './backup/backup.js';
import { PASTA_AUTOMATICOS } from './backup/backup-local-automatico.js';
import { recuperarRestauracao } from './backup/restauracao.js';
import { recuperar as recuperarImportacao } from './importacao/diario-importacao.js';

/** A file that was being written. */
const TEMPORARIO = /(\.[0-9a-f-]{36}|^processos-demo\.json)\.tmp$/;
/** Guard folders: imports and conversions leave theirs with the copies, a restore has a safety copy instead. */
const COM_COPIAS = /^(backup-migracao|resguardo-clientes)-.*[0-9a-f-]{36}$/;
const PASSAGEIRA = /^restauracao-[0-9a-f-]{36}$/;

/**
 * Puts the store right after a crash. For the start of the core, before anything reads it. Answers what the owner has
 * to be told.
 */
export function recuperarDados(pasta: string): string[] {
  const desfeitas = [
    { nome: 'importação', ...recuperarImportacao(pasta) },
    { nome: 'restauração', ...recuperarRestauracao(pasta) },
  ];
  limpar(pasta);
  return desfeitas.flatMap(({ nome, trabalho }) =>
    trabalho
      ? `Uma ${nome} que tinha falhado foi desfeita agora, e os dados voltaram ao estado anterior a ela. O que foi registrado depois está guardado em ${trabalho}`
      : [],
  );
}

/** Removes what writes that were cut short have left: nothing reads it, and it may be as large as the office. */
function limpar(pasta: string): void {
  const pastas = ['', PASTA_ANEXOS, PASTA_COMPROVANTES, PASTA_REPOSITORIO, PASTA_AUTOMATICOS, PASTA_SEGURANCA];
  for (const outra of pastas) {
    for (const nome of nomesEm(join(pasta, outra))) {
      if (TEMPORARIO.test(nome)) descartar(join(pasta, outra, nome));
    }
  }
  for (const nome of nomesEm(pasta)) {
    const sobrou = PASSAGEIRA.test(nome) || (COM_COPIAS.test(nome) && incompleta(pasta, nome));
    if (sobrou) descartar(join(pasta, nome));
  }
}

function nomesEm(pasta: string): string[] {
  try {
    return readdirSync(pasta);
  } catch {
    return [];
  }
}
