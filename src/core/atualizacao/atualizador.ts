import { createHash } from 'node:crypto';
import { createReadStream, mkdirSync, readdirSync, rmSync } from 'node:fs';
import { open } from 'node:fs/promises';
import { join } from 'node:path';
import { json } from 'node:stream/consumers';
import { renomear } from '../../disk/arquivo.js';
import type {
  AtualizacaoIniciada,
  EstadoAtualizacao,
  NovaVersao,
  VerificacaoDeAtualizacao,
} from '../../shared/atualizacao.js';
import { corpoAte } from '../../shared/resposta.js';
import { comoRegistro, comoTexto, mensagemDe } from '../../shared/texto.js';

const TAMANHO_DO_MANIFESTO = 64 * 1024;
const PRAZO_DO_MANIFESTO = 20_000;
const PRAZO_DO_INSTALADOR = 30 * 60_000;

const VERSAO = /^\d{1,4}\.\d{1,4}\.\d{1,6}$/;
const INSTALADOR = /^Vestorin-Setup-\d{1,4}\.\d{1,4}\.\d{1,6}\.exe$/;
const SHA256 = /^[0-9a-f]{64}$/;

/** Installs without questions, then starts the application again. */
const ARGUMENTOS = ['/S', '--force-run', '--updated'];

/** What the update origin says of the newest version. */
interface Manifesto extends NovaVersao {
  /** The installer's name; it always comes from the same origin. */
  arquivo: string;
  sha256: string;
}

interface Opcoes {
  versaoAtual: string;
  /** Only its scheme, host and port count. */
  origem: string;
  /** The folder of downloaded installers; whatever else lies there is deleted. */
  pasta: string;
  /** How many bytes an installer may have. */
  maiorInstalador?: number;
  aoPronta(nova: NovaVersao): void;
  /** Called when the installer runs: it can't replace an application that is open. */
  sair(): void;
  /** Starts a program that outlives the application; fails when it doesn't start. */
  executar(programa: string, argumentos: readonly string[]): Promise<void>;
}

/** Whether the first version is newer than the second; one of another form never is. */
export function maisNova(primeira: string, segunda: string): boolean {
  if (!VERSAO.test(primeira) || !VERSAO.test(segunda)) return false;
  const outras = segunda.split('.');
  const diferencas = primeira.split('.').map((parte, indice) => Number(parte) - Number(outras[indice]));
  return (diferencas.find((diferenca) => diferenca !== 0) ?? 0) > 0;
}

export function validarManifesto(valor: unknown): Manifesto {
  const recebido = comoRegistro(valor);
  if (!recebido) throw new Error('Manifesto de atualização inválido.');
  const [versao, arquivo] = [comoTexto(recebido.versao), comoTexto(recebido.arquivo)];
  const sha256 = comoTexto(recebido.sha256).toLowerCase();
  if (!VERSAO.test(versao)) throw new Error('Versão anunciada inválida.');
  if (!INSTALADOR.test(arquivo)) throw new Error('Nome do instalador inválido.');
  if (!SHA256.test(sha256)) throw new Error('Impressão digital (SHA-256) inválida.');
  return { versao, arquivo, sha256, notas: comoTexto(recebido.notas).slice(0, 500) };
}

/** Plain HTTP only inside this computer. */
function origemSegura(endereco: string): string {
  const url = URL.canParse(endereco) ? new URL(endereco) : undefined;
  const deFora = url?.protocol !== 'http:' || !['127.0.0.1', 'localhost'].includes(url.hostname);
  if (!url || (url.protocol !== 'https:' && deFora)) throw new Error('Atualização só por HTTPS.');
  return url.origin;
}

/** The SHA-256 of what arrives; `gravar` may keep each part. */
async function impressaoDigital(
  partes: AsyncIterable<Uint8Array>,
  gravar?: (parte: Uint8Array) => Promise<void>,
): Promise<string> {
  const resumo = createHash('sha256');
  for await (const parte of partes) {
    resumo.update(parte);
    await gravar?.(parte);
  }
  return resumo.digest('hex');
}

/** A file that can't be read is not the one that was checked. */
const confere = (arquivo: string, sha256: string): Promise<boolean> =>
  impressaoDigital(createReadStream(arquivo)).then(
    (atual) => atual === sha256,
    () => false,
  );

/** Answers the SHA-256 of what it wrote. */
async function gravar(partes: AsyncIterable<Uint8Array>, arquivo: string): Promise<string> {
  // Outside Windows only a file marked as a program can be started.
  const destino = await open(arquivo, 'w', 0o700);
  try {
    return await impressaoDigital(partes, (parte) => destino.writeFile(parte));
  } finally {
    await destino.close();
  }
}

/** Finds, downloads and checks new versions, and starts the installer when the user says so. */
export function criar({ versaoAtual, origem, pasta, maiorInstalador = 400 * 1024 * 1024, ...opcoes }: Opcoes) {
  const { aoPronta, sair, executar } = opcoes;
  const publicacoes = `${origemSegura(origem)}/download/`;
  let pronta: (Manifesto & { instalador: string }) | undefined;
  let erro = '';
  let emCurso: Promise<VerificacaoDeAtualizacao> | undefined;

  const buscar = (nome: string, prazo: AbortSignal): Promise<Response> =>
    fetch(publicacoes + nome, { headers: { 'cache-control': 'no-cache' }, redirect: 'error', signal: prazo });

  /** Answers the path of the checked installer. */
  async function baixar({ arquivo, sha256 }: Manifesto): Promise<string> {
    mkdirSync(pasta, { recursive: true, mode: 0o700 });
    const instalador = join(pasta, arquivo);
    if (await confere(instalador, sha256)) return instalador;

    const prazo = AbortSignal.timeout(PRAZO_DO_INSTALADOR);
    const resposta = await buscar(arquivo, prazo);
    if (!resposta.ok) throw new Error('A nova versão não pôde ser baixada. O Vestorin tenta de novo mais tarde.');
    const partes = corpoAte(
      resposta,
      prazo,
      maiorInstalador,
      'O arquivo da nova versão é grande demais e foi descartado.',
    );
    const parcial = `${instalador}.parcial`;
    try {
      if ((await gravar(partes, parcial)) !== sha256) {
        throw new Error('A nova versão chegou danificada e foi descartada. O Vestorin tenta de novo mais tarde.');
      }
      renomear(parcial, instalador);
    } finally {
      rmSync(parcial, { force: true });
    }
    apagarOutros(arquivo);
    return instalador;
  }

  function apagarOutros(atual: string): void {
    for (const nome of readdirSync(pasta)) {
      if (nome === atual) continue;
      try {
        rmSync(join(pasta, nome), { recursive: true });
      } catch {
        // Another program has it open; the next download tries again.
      }
    }
  }

  async function procurar(): Promise<VerificacaoDeAtualizacao> {
    const prazo = AbortSignal.timeout(PRAZO_DO_MANIFESTO);
    const resposta = await buscar('versao.json', prazo);
    if (resposta.status === 404) return { nova: false };
    if (!resposta.ok) throw new Error('Não foi possível saber se há nova versão. O Vestorin tenta de novo mais tarde.');
    const manifesto = validarManifesto(
      await json(corpoAte(resposta, prazo, TAMANHO_DO_MANIFESTO, 'Manifesto de atualização inválido.')),
    );
    const { versao, notas } = manifesto;
    if (!maisNova(versao, versaoAtual)) return { nova: false, versao };
    // An installer that was changed or deleted since is downloaded again.
    if (pronta?.versao !== versao || !(await confere(pronta.instalador, pronta.sha256))) {
      pronta = { ...manifesto, instalador: await baixar(manifesto) };
      erro = '';
      aoPronta({ versao, notas });
    }
    return { nova: true, pronta: true, versao };
  }

  return {
    /** Never fails: why a check failed is part of its answer. Several at once are one. */
    verificar(): Promise<VerificacaoDeAtualizacao> {
      emCurso ??= procurar()
        .catch((falha) => {
          erro = mensagemDe(falha);
          return { nova: false, erro };
        })
        .finally(() => {
          emCurso = undefined;
        });
      return emCurso;
    },

    async instalar(): Promise<AtualizacaoIniciada> {
      if (!pronta) throw new Error('Não há nova versão pronta.');
      const { versao, instalador, sha256 } = pronta;
      if (!(await confere(instalador, sha256))) {
        throw new Error('O arquivo da nova versão foi mudado. O Vestorin o baixa de novo.');
      }
      try {
        await executar(instalador, ARGUMENTOS);
      } catch (causa) {
        console.warn('Instalador da atualização não iniciado:', mensagemDe(causa));
        throw new Error('O sistema não deixou a instalação começar.', { cause: causa });
      }
      sair();
      return { instalando: true, versao };
    },

    status: (): EstadoAtualizacao => ({
      versaoAtual,
      pronta: pronta ? { versao: pronta.versao, notas: pronta.notas } : null,
      erro,
    }),
  };
}
