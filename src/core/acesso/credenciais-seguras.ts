/*
 * Stores secrets encrypted by the system's protection, one JSON file for each kind, and reads them
 * back. Saving demands a usable protection and throws without it, whereas reading answers
 * undefined to the same lack. Availability is worked out anew at each call, so a secret can stay
 * on disk and count as not remembered until the protection returns.
 */
import { readFileSync, rmSync } from 'node:fs';
import { join } from 'node:path';
import { gravarArquivo } from '../../disk/arquivo.js';
import type { ResumoCredencial } from '../../shared/acesso.js';
import type { ProtecaoDeSegredos } from '../../shared/sistema.js';
import { comoRegistro, emailComparavel } from '../../shared/texto.js';

/**
 * The keys are the accepted kinds and the type below derives from them. A changed file name would
 * leave secrets already saved unread, and out of reach of clearing.
 */
const ARQUIVOS = {
  escritorio: 'credenciais-escritorio.v1.json',
  administracao: 'credenciais-administracao.v1.json',
  apiOpenAI: 'credenciais-ia-openai.v1.json',
};
type TipoDeCredencial = keyof typeof ARQUIVOS;

interface Credencial {
  email: string;
  segredo: string;
}

export interface Credenciais {
  disponivel(): boolean;
  salvar(tipo: TipoDeCredencial, email: string, segredo: unknown): true;
  /** Never fails: whatever can't be read, a secret of another installation included, is not there. */
  ler(tipo: TipoDeCredencial): Credencial | undefined;
  limpar(tipo: TipoDeCredencial): true;
  resumo(tipo: TipoDeCredencial): ResumoCredencial;
}

interface OpcoesDoCofre {
  pasta: string;
  protecao: ProtecaoDeSegredos;
  plataforma?: NodeJS.Platform;
}

/** Keeps the few secrets that the user asked to have remembered, each in a file of its own. */
export function criar({ pasta, protecao, plataforma = process.platform }: OpcoesDoCofre): Credenciais {
  function arquivoDe(tipo: TipoDeCredencial): string {
    // Looks at own keys only, so an inherited name such as "toString" is refused instead of
    // reaching the path.
    if (!Object.hasOwn(ARQUIVOS, tipo)) throw new Error('Tipo de credencial inválido');
    return join(pasta, ARQUIVOS[tipo]);
  }

  function disponivel(): boolean {
    try {
      // A protection that throws when asked counts as unavailable.
      return protecao.disponivel() && armazenamentoSeguro(protecao, plataforma);
    } catch {
      return false;
    }
  }

  function salvar(tipo: TipoDeCredencial, email: string, segredo: unknown): true {
    const arquivo = arquivoDe(tipo);
    if (!disponivel()) {
      throw new Error('O sistema não tem onde guardar a senha com segurança');
    }
    const dono = emailComparavel(email);
    // The limits are inclusive: 6 and 256 characters pass, 5 and 257 don't.
    if (!dono || typeof segredo !== 'string' || segredo.length < 6 || segredo.length > 256) {
      throw new Error('Credenciais para memorização inválidas');
    }
    const valor = protecao.cifrar(segredo).toString('base64');
    // An empty value would be read back as no secret at all, so it fails here, before it replaces
    // the file.
    if (!valor) throw new Error('O sistema não tem onde guardar a senha com segurança');
    gravarArquivo(arquivo, JSON.stringify({ versao: 1, email: dono, valor }), {
      criarPasta: true,
      modo: 0o600,
      modoDaPasta: 0o700,
    });
    return true;
  }

  function ler(tipo: TipoDeCredencial): Credencial | undefined {
    // The whole reading sits inside the try: a missing file, broken JSON, an invalid kind and a
    // failed decryption all end as undefined.
    try {
      const guardado = comoRegistro(JSON.parse(readFileSync(arquivoDe(tipo), 'utf8')));
      if (guardado?.versao !== 1 || typeof guardado.email !== 'string' || typeof guardado.valor !== 'string') {
        return undefined;
      }
      // Only now: the system may ask its user before it opens the key store.
      const segredo = guardado.valor && disponivel() && protecao.decifrar(Buffer.from(guardado.valor, 'base64'));
      return segredo ? { email: guardado.email, segredo } : undefined;
    } catch {
      return undefined;
    }
  }

  function limpar(tipo: TipoDeCredencial): true {
    // With force a missing file is no error, but another failure to delete still throws, so true
    // means that the file is gone.
    rmSync(arquivoDe(tipo), { force: true });
    return true;
  }

  function resumo(tipo: TipoDeCredencial): ResumoCredencial {
    const credencial = ler(tipo);
    // The secret itself stays out of the summary; only the e-mail goes with it.
    return { disponivel: disponivel(), lembrado: credencial !== undefined, email: credencial?.email ?? '' };
  }

  return { disponivel, salvar, ler, limpar, resumo };
}

/** Linux may fall back to a storage in plain text, which protects nothing. */
function armazenamentoSeguro(protecao: ProtecaoDeSegredos, plataforma: NodeJS.Platform): boolean {
  // Windows and macOS pass without a look at the storage's name, and any other system but Linux is
  // refused.
  if (plataforma !== 'linux') return plataforma === 'win32' || plataforma === 'darwin';
  const armazenamento = protecao.armazenamento?.();
  // A storage that gives no name is refused like the plain-text one.
  return Boolean(armazenamento) && armazenamento !== 'basic_text';
}
