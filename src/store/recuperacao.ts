import { existsSync, readdirSync } from 'node:fs';
import { basename, join } from 'node:path';
import { nomeDeLado, porDeLado } from '../disk/arquivo.js';
import { registrosInteiros } from '../disk/json.js';
import { descartar, guardarGrande, guardaTrabalho, incompleta } from '../disk/lote.js';
import { comPonto } from '../shared/escrita.js';
import { mensagemDe } from '../shared/texto.js';
import { PASTA_ANEXOS, PASTA_COMPROVANTES } from './arquivos/anexos.js';
import { PASTA_REPOSITORIO } from './arquivos/repositorio.js';
import { anotarArquivos } from './arquivos-sumidos.js';
import { PASTA_SEGURANCA } from './backup/backup.js';
import { PASTA_AUTOMATICOS } from './backup/backup-local-automatico.js';
import { MARCADOR as RESTAURACAO, recuperarRestauracao } from './backup/restauracao.js';
import { conciliarGestoresExistentes } from './cadastros/equipe.js';
import * as conversao from './clientes/conversao.js';
import { COLECOES, DO_COMPUTADOR, type DoEscritorio, danificada, TODAS } from './colecoes.js';
import { DIARIO, recuperar as recuperarImportacao } from './importacao/diario-importacao.js';
import * as conjunta from './mudanca-conjunta.js';

/** What changes several files as one, and may have been cut short. */
const MUDANCAS: readonly { nome: string; marcador: string; desfazer(pasta: string): { trabalho?: string } }[] = [
  { nome: 'conversão de clientes', marcador: conversao.MARCADOR, desfazer: conversao.reverter },
  { nome: 'restauração', marcador: RESTAURACAO, desfazer: recuperarRestauracao },
  { nome: 'importação', marcador: DIARIO, desfazer: recuperarImportacao },
  { nome: 'mudança de cadastros', marcador: conjunta.MARCADOR, desfazer: conjunta.reverter },
];

/** A file that was being written. */
const TEMPORARIO = /(\.[0-9a-f-]{36}|^processos-demo\.json)\.tmp$/;
/** Guard folders: imports and conversions leave theirs with the copies, a restore has a safety copy instead. */
const COM_COPIAS = /^(backup-migracao|resguardo-clientes)-.*[0-9a-f-]{36}$/;
const PASSAGEIRA = /^(restauracao|mudanca)-[0-9a-f-]{36}$/;

/**
 * Puts the store right after a crash: what was cut short is undone first, for it needs what clearing up would take away.
 * For the start of the core, before anything reads the store. Answers what the owner has to be told; nothing here keeps
 * the office closed.
 */
export function recuperarDados(pasta: string, comoFrase: (erro: unknown) => string = mensagemDe): string[] {
  const recados = MUDANCAS.flatMap((mudanca) => desfazer(pasta, mudanca, comoFrase));
  tentar('Restos de outra abertura não removidos:', () => limpar(pasta));
  return recados;
}

/** Those that can begin anew; whatever the office wrote itself waits for a backup. */
const aCurar = (pasta: string): DoEscritorio<unknown>[] =>
  [...TODAS, ...Object.values(DO_COMPUTADOR)].filter((linha) => linha.recomeca && danificada(pasta, linha));

/** Puts damaged files aside. */
function curar(pasta: string, curadas: readonly DoEscritorio<unknown>[]): string[] {
  if (!curadas.length) return [];
  for (const linha of curadas) recomecar(pasta, linha);
  const nomes = new Intl.ListFormat('pt-BR').format(curadas.flatMap(({ recomeca = [] }) => recomeca));
  const confira = curadas.includes(COLECOES.alertas)
    ? 'Pode faltar uma publicação que ninguém leu: confira no DJEN as dos últimos dias.'
    : 'Se algo faltar, restaure um backup.';
  return [
    `Havia arquivos danificados: ${nomes}. Eles foram postos de lado, e ficou o que ainda podia ser lido. ${confira}`,
  ];
}

/** What stands whole in a damaged list stays. */
function recomecar(pasta: string, { arquivo, gravar }: DoEscritorio<unknown>): void {
  const caminho = join(pasta, arquivo);
  const inteiros = registrosInteiros(caminho);
  if (!inteiros.length) {
    porDeLado(caminho);
    return;
  }
  // Until the new one takes its place the damaged one keeps it: whoever starts again after a crash has to be told, too.
  const deLado = nomeDeLado(caminho);
  guardarGrande(caminho, deLado);
  try {
    gravar(pasta, inteiros);
  } catch (erro) {
    descartar(deLado);
    throw erro;
  }
}

const SEM_CLIENTES = `O arquivo ${COLECOES.clientes.arquivo} sumiu da pasta de dados, e com ele CPF, endereço e telefone dos clientes. Veja se o antivírus o guardou em quarentena e devolva-o com o Vestorin fechado, ou restaure um backup.`;

const sumiram = (arquivos: readonly string[]): string =>
  `Falta na pasta de dados o que estava lá da última vez: ${arquivos.map((arquivo) => basename(arquivo)).join(', ')}. Veja se o antivírus o guardou em quarentena e devolva-o com o Vestorin fechado, ou restaure um backup.`;

/** Recovers the data, has damaged files begin anew, and brings in line what older versions had left. */
export function prepararDados(pasta: string, comoFrase: (erro: unknown) => string): string[] {
  const recados = recuperarDados(pasta, comoFrase);
  const curadas = aCurar(pasta);
  tentar('Arquivos danificados não foram postos de lado:', () => recados.push(...curar(pasta, curadas)));
  // Whatever is still to be undone would take this along.
  if (MUDANCAS.some(({ marcador }) => existsSync(join(pasta, marcador)))) return recados;
  tentar('Clientes de versões anteriores requerem revisão:', () => {
    if (conversao.executar(pasta).sumiram) recados.push(SEM_CLIENTES);
  });
  tentar('Arquivos da pasta de dados não conferidos:', () => {
    // What was just put aside has been told, and is no antivirus's doing.
    const sumidos = anotarArquivos(
      pasta,
      curadas.map(({ arquivo }) => arquivo),
    );
    if (sumidos.length) recados.push(sumiram(sumidos));
  });
  tentar('Vínculos de gestores existentes requerem revisão:', () => conciliarGestoresExistentes(pasta));
  return recados;
}

/** Told whenever something is undone late, after more work was done. */
export const trabalhoGuardado = (nome: string, onde: string): string =>
  `Uma ${nome} que tinha falhado foi desfeita agora, e os dados voltaram ao estado anterior a ela. O que foi registrado depois está guardado em ${onde}`;

function desfazer(
  pasta: string,
  { nome, marcador, desfazer }: (typeof MUDANCAS)[number],
  comoFrase: (erro: unknown) => string,
): string[] {
  try {
    const { trabalho } = desfazer(pasta);
    return trabalho ? [trabalhoGuardado(nome, trabalho)] : [];
  } catch (erro) {
    // The disk may be full or busy today. What leads nowhere will never lead anywhere.
    if ((erro as NodeJS.ErrnoException).code) {
      return [
        `Uma ${nome} foi interrompida e ainda não pôde ser desfeita: ${comPonto(comoFrase(erro))} Os dados podem estar misturados. Resolva isso e abra o Vestorin de novo antes de registrar algo.`,
      ];
    }
    console.warn(`Falha ao desfazer uma ${nome}:`, mensagemDe(erro));
    tentar('Marcador não removido:', () => porDeLado(join(pasta, marcador)));
    return [
      `Uma ${nome} foi interrompida e não pôde ser desfeita, porque faltam as cópias do estado anterior. Em Configurações, use “Verificar integridade dos dados”. Se algo faltar, restaure um backup.`,
    ];
  }
}

function tentar(aviso: string, fazer: () => unknown): void {
  try {
    fazer();
  } catch (erro) {
    console.warn(aviso, mensagemDe(erro));
  }
}

/** Removes what writes that were cut short have left: nothing reads it, and it may be as large as the office. */
function limpar(pasta: string): void {
  const partes = COLECOES.minutas.arquivo.replace('.json', '');
  const pastas = ['', partes, PASTA_ANEXOS, PASTA_COMPROVANTES, PASTA_REPOSITORIO, PASTA_AUTOMATICOS, PASTA_SEGURANCA];
  for (const outra of pastas) {
    for (const nome of nomesEm(join(pasta, outra))) {
      if (TEMPORARIO.test(nome)) descartar(join(pasta, outra, nome));
    }
  }
  const nomes = nomesEm(pasta);
  // The copies that a marker led to are the only ones there are, also when it can't be read any more.
  if (MUDANCAS.some(({ marcador }) => nomes.some((nome) => nome.startsWith(marcador)))) return;
  for (const nome of nomes) {
    const sobrou =
      (PASSAGEIRA.test(nome) && !guardaTrabalho(pasta, nome)) || (COM_COPIAS.test(nome) && incompleta(pasta, nome));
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
