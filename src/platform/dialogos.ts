import { type ChildProcess, spawn } from 'node:child_process';
import { existsSync } from 'node:fs';
import { homedir } from 'node:os';
import { basename, dirname } from 'node:path';
import type { Dialogos, FiltroDeArquivo } from '../shared/sistema.js';
import {
  type ComandoDeDialogo,
  type ProgramaDeDialogo,
  programasDeDialogo,
  type RespostaDoDialogo,
} from './programas-de-dialogo.js';
import { ambienteDosFilhos, temTela } from './sistema.js';

interface Opcoes {
  ambiente?: NodeJS.ProcessEnv;
  sistema?: NodeJS.Platform;
}

const SEM_PROGRAMA =
  'O sistema não tem um programa que mostre a escolha de arquivos. Instale o zenity (ou o kdialog) e tente de novo.';

/** The dialogs speak the application's language, and take accents also where no locale is set. */
function idioma(ambiente: NodeJS.ProcessEnv): NodeJS.ProcessEnv {
  const local = ambiente.LC_ALL || ambiente.LC_CTYPE || ambiente.LANG || '';
  return { LANGUAGE: 'pt_BR', ...(/utf-?8/i.test(local) ? {} : { LC_ALL: 'C.UTF-8' }) };
}

/**
 * A dialog without its application would answer nobody. This process of its own closes it when the core ends, however
 * it ends: its input ends then. Windows' dialogs mind that themselves.
 */
function vigiar(dialogo: ChildProcess): ChildProcess | undefined {
  if (process.platform === 'win32' || !dialogo.pid) return undefined;
  const vigia = spawn('sh', ['-c', 'read fim; kill "$0"', String(dialogo.pid)], {
    env: ambienteDosFilhos(),
    stdio: ['pipe', 'ignore', 'ignore'],
  });
  return vigia.on('error', () => undefined);
}

function executar(comando: ComandoDeDialogo, ambiente: NodeJS.ProcessEnv): Promise<RespostaDoDialogo> {
  return new Promise((resolver, rejeitar) => {
    const filho = spawn(comando.programa, comando.argumentos, {
      env: { ...ambienteDosFilhos(ambiente), ...idioma(ambiente), ...comando.variaveis },
      stdio: ['pipe', 'pipe', 'ignore'],
      windowsHide: true,
    });
    // A program that asks for no text may have ended by now.
    filho.stdin.on('error', () => undefined).end(comando.entrada);
    const vigia = vigiar(filho);
    const partes: Buffer[] = [];
    filho.stdout.on('data', (parte: Buffer) => partes.push(parte));
    filho.once('error', rejeitar);
    filho.once('close', (codigo) => {
      vigia?.kill();
      resolver({ codigo: codigo ?? -1, saida: Buffer.concat(partes).toString() });
    });
  });
}

/** Shows a dialog with the first program that is installed; answers what `ler` finds in its answer. */
async function mostrar<T>(
  montar: (programa: ProgramaDeDialogo) => ComandoDeDialogo,
  ler: (programa: ProgramaDeDialogo, resposta: RespostaDoDialogo) => T | undefined,
  { ambiente = process.env, sistema = process.platform }: Opcoes,
): Promise<T | undefined> {
  if (!temTela(ambiente, sistema)) throw new Error('Não há uma tela em que o sistema possa mostrar esta janela.');
  for (const programa of programasDeDialogo(sistema)) {
    const resposta = await executar(montar(programa), ambiente).catch((erro: NodeJS.ErrnoException) => {
      if (erro.code !== 'ENOENT') throw erro;
    });
    if (!resposta) continue;
    const lido = ler(programa, resposta);
    if (lido) return lido;
    if (resposta.codigo === programa.codigoAoFechar || resposta.codigo === 0) return undefined;
    throw new Error('O sistema não conseguiu mostrar esta janela.');
  }
  throw new Error(SEM_PROGRAMA);
}

/** Systems take up to 255 bytes, and Windows counts the folders along. */
const MAIOR_NOME = 150;

/** A name may come from a server or an old record: it proposes a file, never a folder. */
function comoNomeDeArquivo(nome: string): string {
  const simples = nome.replace(/[\\/:*?"<>|\p{Cc}]/gu, '-');
  if (simples.length <= MAIOR_NOME) return simples;
  const [extensao = ''] = /\.[\p{L}\d]{1,20}$/u.exec(simples) ?? [];
  return simples.slice(0, MAIOR_NOME - extensao.length).trimEnd() + extensao;
}

/** An extension may come from such a name too; one that is no plain word would be read as a pattern. */
function comoFiltro(filtro: FiltroDeArquivo | undefined): FiltroDeArquivo | undefined {
  const extensoes = filtro?.extensoes.filter((extensao) => /^[\p{L}\d]+$/u.test(extensao)) ?? [];
  return filtro && extensoes.length ? { ...filtro, extensoes } : undefined;
}

function comExtensao(caminho: string, filtro: FiltroDeArquivo | undefined): string {
  const temExtensao = filtro?.extensoes.some((e) => caminho.toLowerCase().endsWith(`.${e.toLowerCase()}`)) ?? true;
  return temExtensao ? caminho : `${caminho}.${filtro?.extensoes[0]}`;
}

/** The system's own dialogs for choosing files. */
export function criarDialogos(opcoes: Opcoes = {}): Dialogos {
  let pasta = homedir();
  const ocupadas = new Set<unknown>();

  /** The dialogs are programs of their own, so what makes them modal is that a window has one at a time. */
  async function escolher(
    janela: unknown,
    montar: (programa: ProgramaDeDialogo) => ComandoDeDialogo,
  ): Promise<string | undefined> {
    if (ocupadas.has(janela)) return undefined;
    ocupadas.add(janela);
    try {
      const caminho = await mostrar(montar, (programa, { saida }) => programa.caminho(saida), opcoes);
      if (caminho) pasta = dirname(caminho);
      return caminho;
    } finally {
      ocupadas.delete(janela);
    }
  }

  return {
    abrir: ({ janela, titulo, filtro }) =>
      escolher(janela, (programa) => programa.abrir({ titulo, pasta, filtro: comoFiltro(filtro) })),

    async salvar({ janela, titulo, nome, filtro: pedido, semTrocar }) {
      const filtro = comoFiltro(pedido);
      let proposta = comoNomeDeArquivo(nome);
      for (;;) {
        const escolhido = await escolher(janela, (programa) =>
          programa.salvar({ titulo, pasta, filtro, nome: proposta, ...(semTrocar && { semTrocar }) }),
        );
        if (!escolhido) return undefined;
        const completo = comExtensao(escolhido, filtro);
        if (semTrocar || completo === escolhido || !existsSync(completo)) return completo;
        // The dialog knew the name without its extension only: shown again, it asks whether to replace this file.
        proposta = basename(completo);
      }
    },
  };
}

/** Tells why no window is there. With `botao`, answers whether the user pressed it. */
export async function mostrarErro(
  texto: string,
  { botao, ...opcoes }: Opcoes & { botao?: string } = {},
): Promise<boolean> {
  const aceito = await mostrar(
    (programa) => programa.mostrarErro(texto, botao),
    (programa, resposta) => botao && programa.aceitou?.(resposta),
    opcoes,
  ).catch(() => console.error(texto));
  return Boolean(aceito);
}
