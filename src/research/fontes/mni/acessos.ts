/*
 * Keeps the accesses to the courts' services in one JSON file, with passwords and certificates
 * encrypted through protecao. Nothing stays in memory between calls: each operation reads the file
 * anew, and a change writes the whole list back. What is saved or listed comes back through
 * publico, without secrets, while abrir decrypts them for a call to the court. Saving a password
 * or certificate first requires disponivel to be true.
 */
import { randomUUID } from 'node:crypto';
import { readFileSync } from 'node:fs';
import { join } from 'node:path';
import { gravarArquivo, renomear } from '../../../disk/arquivo.js';
import { agoraIso } from '../../../shared/datas.js';
import type { AcessoMNI } from '../../../shared/research/mni.js';
import type { ProtecaoDeSegredos } from '../../../shared/sistema.js';
import { comoRegistro, comoTexto, somenteDigitos } from '../../../shared/texto.js';

/** One access as it is kept. Whatever is encrypted stands as Base64 text. */
interface Guardado extends Omit<AcessoMNI, 'certificado'> {
  senha: string;
  /**
   * Encrypted from the Base64 text of the file's bytes, since cifrar takes text. It is thus Base64
   * twice over, and abrir undoes both layers.
   */
  certificado?: string;
  senhaCertificado?: string;
}

/** What a call to the court needs. */
export interface AcessoAberto {
  id: string;
  alias: string;
  rotulo: string;
  endereco: string;
  cpf: string;
  senha: string;
  certificado?: { pfx: Buffer; senha: string };
}

/** The lawyer's CPF and password go there: nowhere but to the judiciary. */
const DOMINIO_OFICIAL = '.jus.br';
/**
 * Both limits count the bytes of the certificate file itself, before encoding and encryption, and
 * both are allowed sizes.
 */
const MENOR_CERTIFICADO = 100;
export const MAIOR_CERTIFICADO = 50_000;

function validarEndereco(valor: unknown): string {
  const texto = comoTexto(valor).trim();
  const url = URL.canParse(texto) ? new URL(texto) : undefined;
  // The leading dot of the domain matters: a host such as x.jus.br passes, x.jus.br.example and
  // xjus.br don't. The # is sought in the whole address because an empty fragment leaves url.hash
  // empty.
  const oficial =
    url?.protocol === 'https:' &&
    url.hostname.endsWith(DOMINIO_OFICIAL) &&
    !url.username &&
    !url.password &&
    !url.href.includes('#');
  if (!oficial) {
    throw new Error(
      `Informe o endereço oficial do serviço do tribunal: começa com https:// e termina em ${DOMINIO_OFICIAL}.`,
    );
  }
  return url.href;
}

/**
 * Shows just enough of the CPF to tell accesses apart: 12345678901 becomes 123.***.***-01. The
 * certificate is reduced to whether there is one.
 */
const publico = ({ id, alias, rotulo, endereco, usuario, certificado, atualizadoEm }: Guardado): AcessoMNI => ({
  id,
  alias,
  rotulo,
  endereco,
  usuario: `${usuario.slice(0, 3)}.***.***-${usuario.slice(-2)}`,
  certificado: Boolean(certificado),
  atualizadoEm,
});

/** Keeps the lawyers' accesses, their secrets protected by the operating system. */
export function criarAcessos({ pasta, protecao }: { pasta: string; protecao: ProtecaoDeSegredos }) {
  const arquivo = join(pasta, 'mni-acessos.v1.json');

  /** The accesses, or undefined when the file holds something else. */
  function lerArquivo(): readonly Guardado[] | undefined {
    try {
      const lista: unknown = JSON.parse(readFileSync(arquivo, 'utf8'));
      return Array.isArray(lista) ? lista.filter(comoRegistro) : undefined;
    } catch (erro) {
      // A file that doesn't exist yet is an empty list, not a damaged one. Other failures to read
      // go up to the caller, so gravar stops before it replaces a file that it couldn't read.
      if ((erro as NodeJS.ErrnoException).code === 'ENOENT') return [];
      if (erro instanceof SyntaxError) return undefined;
      throw erro;
    }
  }

  // A damaged file reads as no accesses; the next gravar sets it aside under another name.
  const ler = (): readonly Guardado[] => lerArquivo() ?? [];

  function gravar(lista: readonly Guardado[]): void {
    // A damaged file may still hold passwords that somebody can save.
    if (!lerArquivo()) renomear(arquivo, `${arquivo}.${Date.now()}.danificado`);
    // The modes leave the file and its folder to their owner alone.
    gravarArquivo(arquivo, JSON.stringify(lista, null, 1), { criarPasta: true, modo: 0o600, modoDaPasta: 0o700 });
  }

  function exigir(id: unknown): Guardado {
    const acesso = ler().find((guardado) => guardado.id === id);
    if (!acesso) throw new Error('Acesso não encontrado.');
    return acesso;
  }

  const cifrar = (texto: string): string => protecao.cifrar(texto).toString('base64');
  const decifrar = (cifrado = ''): string => (cifrado ? protecao.decifrar(Buffer.from(cifrado, 'base64')) : '');

  /** Linux may fall back to a storage in plain text, which protects nothing. */
  const disponivel = (): boolean => protecao.disponivel() && protecao.armazenamento?.() !== 'basic_text';

  // Undefined means that the password already kept stays, which only a change of an existing
  // access allows. Spaces are kept, as they may belong to the password.
  function senhaNova(valor: unknown, obrigatoria: boolean): string | undefined {
    const senha = typeof valor === 'string' ? valor : '';
    if (!senha && !obrigatoria) return undefined;
    if (!senha) throw new Error('Informe a senha do sistema do tribunal.');
    if (senha.length < 4 || senha.length > 256) throw new Error('Senha inválida.');
    return senha;
  }

  /** Saves a new access, or changes one: an empty CPF or password leaves the one that it has. */
  function salvar(entrada: unknown): AcessoMNI {
    if (!disponivel()) {
      throw new Error('Este computador não tem onde guardar senhas com segurança. O acesso não foi salvo.');
    }
    const dados = comoRegistro(entrada) ?? {};
    const alias = comoTexto(dados.alias).toLowerCase();
    if (!/^[a-z\d-]{3,10}$/.test(alias)) throw new Error('Selecione o tribunal.');
    const rotulo = (comoTexto(dados.rotulo).trim() || alias.toUpperCase()).slice(0, 60);
    const endereco = validarEndereco(dados.endereco);
    // An id that isn't found fails here instead of quietly making a new access.
    const anterior = dados.id ? exigir(dados.id) : undefined;
    const usuario = somenteDigitos(dados.usuario) || anterior?.usuario || '';
    if (usuario.length !== 11) throw new Error('Informe o CPF do advogado (11 dígitos).');
    const senha = senhaNova(dados.senha, !anterior);
    // The order of the spreads decides: anterior replaces the new id and the empty password, and
    // brings its certificate along; the fields after it replace the old ones. The password is
    // among them only when a new one was given.
    const acesso: Guardado = {
      id: randomUUID(),
      senha: '',
      ...anterior,
      alias,
      rotulo,
      endereco,
      usuario,
      ...(senha && { senha: cifrar(senha) }),
      atualizadoEm: agoraIso(),
    };
    // A changed access moves to the end of the list.
    gravar([...ler().filter(({ id }) => id !== acesso.id), acesso]);
    return publico(acesso);
  }

  /** Keeps an A1 certificate with an access, or removes it when there is none. */
  function definirCertificado(id: unknown, conteudo?: Buffer, senha = ''): AcessoMNI {
    if (!disponivel()) throw new Error('Este computador não tem onde guardar senhas com segurança.');
    // Both fields are taken out first, so a call without content removes the certificate together
    // with its password.
    const { certificado: _certificado, senhaCertificado: _senha, ...semCertificado } = exigir(id);
    // An empty buffer still counts as content: it fails here as too small and doesn't remove the
    // certificate.
    if (conteudo && (conteudo.length < MENOR_CERTIFICADO || conteudo.length > MAIOR_CERTIFICADO)) {
      throw new Error('Certificado A1 (.pfx/.p12) inválido.');
    }
    const acesso: Guardado = {
      ...semCertificado,
      ...(conteudo && { certificado: cifrar(conteudo.toString('base64')), senhaCertificado: cifrar(senha) }),
      atualizadoEm: agoraIso(),
    };
    gravar(ler().map((outro) => (outro.id === acesso.id ? acesso : outro)));
    return publico(acesso);
  }

  function remover(id: unknown): { removido: true } {
    // An unknown id throws, so removing the same access twice fails the second time.
    const { id: removido } = exigir(id);
    gravar(ler().filter((acesso) => acesso.id !== removido));
    return { removido: true };
  }

  function abrir(id: unknown): AcessoAberto {
    const { alias, rotulo, endereco, usuario, senha, certificado, senhaCertificado, ...acesso } = exigir(id);
    return {
      id: acesso.id,
      alias,
      rotulo,
      endereco,
      cpf: usuario,
      senha: decifrar(senha),
      ...(certificado && {
        certificado: { pfx: Buffer.from(decifrar(certificado), 'base64'), senha: decifrar(senhaCertificado) },
      }),
    };
  }

  return {
    disponivel,
    listar: () => ler().map(publico),
    // Unlike listar, this gives the records as they are kept, with the full CPF and the secrets
    // still encrypted.
    doTribunal: (alias: string | null) => ler().filter((acesso) => acesso.alias === alias),
    salvar,
    definirCertificado,
    remover,
    abrir,
  };
}
