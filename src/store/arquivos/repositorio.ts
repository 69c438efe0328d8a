/*
 * Keeps files that belong to a record in one folder, with a JSON index of their entries beside
 * them. Work on a record goes through `exigirVinculo` and `itensDe`, which check the link and
 * narrow the index to that record. An upload checks the link, asks for a file, checks it, works
 * out the version, has the file stored and adds the entry from the callback of `guardar`. The
 * functions outside `criar` read the same index for callers that have no dialog or record check at
 * hand.
 */
import { randomUUID } from 'node:crypto';
import { basename, join } from 'node:path';
import { criarPasta } from '../../disk/arquivo.js';
import {
  abrirNoSistema,
  type Contexto,
  caminhoGuardado,
  extensaoDe,
  formatoAceito,
  guardar,
  salvarCopia,
  tamanhoAceito,
} from '../../disk/arquivos-guardados.js';
import { gravarJson, lerLista } from '../../disk/json.js';
import { agoraIso } from '../../shared/datas.js';
import type { Cancelado, Sucesso } from '../../shared/pedidos.js';
import type { EscopoRepositorio, ItemRepositorio } from '../../shared/store/arquivos.js';
import { comoRegistro, comoTexto } from '../../shared/texto.js';

export const PASTA_REPOSITORIO = 'documentos-vinculados-v522';
/**
 * 20,971,520 bytes; a file of exactly this size is still accepted.
 */
const TAMANHO_MAXIMO = 20 * 1024 * 1024;

/** The scopes, each with what the upload dialog calls the record. */
const ORIGENS: Record<EscopoRepositorio, string> = {
  cliente: 'cliente',
  honorarios: 'processo / escritório',
  financeiro: 'lançamento',
  modelo: 'processo / escritório',
};

type Vinculo = Pick<ItemRepositorio, 'escopo' | 'entidadeId'>;

/** Whether a link has the form of one; the record that it names may not exist. */
export const vinculoValido = (vinculo: Record<keyof Vinculo, unknown>): vinculo is Vinculo =>
  typeof vinculo.escopo === 'string' &&
  Object.hasOwn(ORIGENS, vinculo.escopo) &&
  typeof vinculo.entidadeId === 'string' &&
  /^[A-Za-z0-9_-]{1,90}$/.test(vinculo.entidadeId);

const indiceDe = (pasta: string): string => join(pasta, PASTA_REPOSITORIO, 'indice.json');

/** The name under which the file of an entry is stored. */
export const nomeNoRepositorio = ({ id, tipo }: Pick<ItemRepositorio, 'id' | 'tipo'>): string => id + tipo;

/** Every entry of the repository, archived ones included. */
export function lerIndice(pasta: string): readonly ItemRepositorio[] {
  // The folder is made before the first read, so index and files find it when they are written.
  // Mode 0o700 keeps other users of the computer out.
  criarPasta(join(pasta, PASTA_REPOSITORIO), 0o700);
  return lerLista(indiceDe(pasta));
}

/** The names of the files that hold records: without its record nobody finds a file. Who archives one gives it up. */
export const documentosDe = (pasta: string, ...entidades: readonly unknown[]): string[] =>
  lerIndice(pasta)
    .filter(({ entidadeId, ativo }) => ativo !== false && entidades.includes(entidadeId))
    .map(({ nome }) => nome);

/**
 * Writes the whole list, so callers must pass each entry that is to stay, those of other records
 * included.
 */
const gravarIndice = (pasta: string, itens: readonly ItemRepositorio[]): void =>
  gravarJson(indiceDe(pasta), itens, { modo: 0o600 });

/**
 * Gives the trimmed name, or an empty string for a blank one, which lets `anexar` fall back to the
 * file's name. The length counts after trimming, and control characters such as a line break are
 * refused.
 */
function nomeDoModelo(valor: unknown): string {
  const nome = comoTexto(valor).trim();
  if (nome.length > 180 || /[\u0000-\u001f]/.test(nome)) {
    throw new Error('Dê um nome ao modelo, de até 180 caracteres.');
  }
  return nome;
}

/** The office's own document models, archived ones included. */
export const modelosDoEscritorio = (pasta: string) => ({
  // Searches by id and scope alone, whatever record the model is linked to.
  localizar(id: unknown): ItemRepositorio {
    const modelo = lerIndice(pasta).find((item) => item.id === id && item.escopo === 'modelo');
    if (!modelo) throw new Error('Este arquivo não existe mais');
    return modelo;
  },
  // The caller's one message serves both for an invalid path and for a missing file.
  caminhoDe: (modelo: ItemRepositorio, ausente: string): string =>
    caminhoGuardado(join(pasta, PASTA_REPOSITORIO), nomeNoRepositorio(modelo), { invalido: ausente, ausente }),
});

interface Opcoes extends Contexto {
  /** Whether the record that a file is linked to exists. */
  validarVinculo(escopo: EscopoRepositorio, id: string): boolean;
}

/** Files linked to a record of the office. They are never replaced or deleted: an upload is a new version. */
export function criar({ pasta, dialogos, abrirCaminho, validarVinculo }: Opcoes) {
  // The form is checked before the existence, so `validarVinculo` only ever gets a known scope and
  // an id of 1 to 90 plain characters.
  function exigirVinculo(escopo: unknown, entidadeId: unknown): Vinculo {
    const vinculo = { escopo, entidadeId };
    if (!vinculoValido(vinculo)) throw new Error('Vínculo documental inválido');
    if (!validarVinculo(vinculo.escopo, vinculo.entidadeId)) throw new Error('Salve o cadastro antes de anexar');
    return vinculo;
  }

  // Scope and id must both match: a client and a payment with the same id don't share files. The
  // link is checked on every call, so the files of a record that no longer exists can't be listed
  // here either.
  function itensDe(escopo: unknown, entidadeId: unknown): ItemRepositorio[] {
    const vinculo = exigirVinculo(escopo, entidadeId);
    return lerIndice(pasta).filter((item) => item.escopo === vinculo.escopo && item.entidadeId === vinculo.entidadeId);
  }

  // Searches only among the record's own entries, so an id that belongs to another record fails
  // like an unknown one.
  function localizar(escopo: unknown, entidadeId: unknown, id: unknown): ItemRepositorio {
    const item = itensDe(escopo, entidadeId).find((outro) => outro.id === id);
    if (!item) throw new Error('Este arquivo não existe mais');
    return item;
  }

  // The path comes from the entry's id and type, never from the name that the user sees, so equal
  // names don't collide.
  function caminhoDe(item: ItemRepositorio): string {
    const ausente = 'O arquivo não está mais neste computador';
    return caminhoGuardado(join(pasta, PASTA_REPOSITORIO), nomeNoRepositorio(item), { invalido: ausente, ausente });
  }

  return {
    // Archived entries are listed too, told apart by `ativo`. The original file name and the time
    // of archiving are not passed on.
    listar: (escopo: unknown, entidadeId: unknown) =>
      itensDe(escopo, entidadeId).map(({ id, nome, tipo, categoria, criadoEm, versao, ativo, tamanho, setor }) => ({
        id,
        nome,
        tipo,
        categoria,
        criadoEm,
        versao,
        ativo,
        tamanho,
        setor,
      })),

    async anexar(
      escopo: unknown,
      entidadeId: unknown,
      janela: unknown,
      meta?: unknown,
    ): Promise<ItemRepositorio | Cancelado> {
      const vinculo = exigirVinculo(escopo, entidadeId);
      const escolhido = await dialogos.abrir({
        janela,
        titulo: `Anexar documento ao ${ORIGENS[vinculo.escopo]}`,
        filtro: { nome: 'Documentos', extensoes: ['pdf', 'docx', 'jpg', 'jpeg', 'png', 'txt'] },
      });
      if (!escolhido) return { cancelado: true };
      // The lower limit of 1 byte refuses empty files.
      if (!formatoAceito(escolhido) || !tamanhoAceito(escolhido, TAMANHO_MAXIMO, 1)) {
        throw new Error('Escolha PDF, Word, imagem ou texto de até 20 MB');
      }

      const dados = comoRegistro(meta) ?? {};
      // Cut before the versions are looked up, because the stored categories were cut to 80
      // characters as well; a longer text would match none of them.
      const categoria = (comoTexto(dados.categoria) || 'Outros').slice(0, 80);
      const nomeEscolhido = basename(escolhido);
      // The custom name is read only for a model, so a bad one in another scope causes no error.
      // An empty result gives way to the file's name.
      const nome = (vinculo.escopo === 'modelo' && nomeDoModelo(dados.nomePersonalizado)) || nomeEscolhido;
      // Read after the dialog has closed, so uploads finished while it was open are counted. An
      // entry without a version counts as 1.
      const versoes = itensDe(escopo, entidadeId)
        .filter((outro) => outro.categoria === categoria)
        .map((outro) => outro.versao || 1);
      // The version follows the highest one, not the number of entries: none gives max(0) + 1 = 1,
      // and 1, 2, 3 give 4, archived ones included.
      const item = {
        id: randomUUID(),
        ...vinculo,
        nome: nome.slice(0, 200),
        arquivoOriginal: nomeEscolhido.slice(0, 200),
        tipo: extensaoDe(escolhido),
        categoria,
        setor: comoTexto(dados.setor).slice(0, 100),
        versao: Math.max(0, ...versoes) + 1,
        criadoEm: agoraIso(),
      };
      return guardar(escolhido, join(pasta, PASTA_REPOSITORIO, nomeNoRepositorio(item)), (tamanho) => {
        const novo: ItemRepositorio = { ...item, tamanho, ativo: true };
        // The index is read again right before it is written, so the entry joins the list as it is
        // now.
        gravarIndice(pasta, [...lerIndice(pasta), novo]);
        return novo;
      });
    },

    abrir: async (escopo: unknown, entidadeId: unknown, id: unknown): Promise<Sucesso> =>
      abrirNoSistema(abrirCaminho, caminhoDe(localizar(escopo, entidadeId, id))),

    async baixar(escopo: unknown, entidadeId: unknown, id: unknown, janela: unknown): Promise<Sucesso | Cancelado> {
      const item = localizar(escopo, entidadeId, id);
      return salvarCopia(dialogos, caminhoDe(item), {
        janela,
        titulo: 'Salvar cópia',
        nomes: [item.arquivoOriginal, item.nome],
      });
    },

    // Archiving only marks the entry: the file stays, and an entry archived twice carries the
    // later time.
    arquivar(escopo: unknown, entidadeId: unknown, id: unknown): Sucesso {
      const item = localizar(escopo, entidadeId, id);
      const arquivado = { ...item, ativo: false, arquivadoEm: agoraIso() };
      // The comparison is by identity, so this read must return the same objects that `localizar`
      // found; with copies nothing would be marked.
      gravarIndice(
        pasta,
        lerIndice(pasta).map((outro) => (outro === item ? arquivado : outro)),
      );
      return { sucesso: true };
    },
  };
}
