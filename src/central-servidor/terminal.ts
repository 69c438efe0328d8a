/*
 * Carries out the commands typed at the server's terminal and returns the text to be shown.
 * `executarComando` picks the entry from a table, opens the database, waits for the command and
 * closes the database again, even after a failure. Refusals are thrown through `erro` and mostly
 * say what to type next. Commands about an office find it through `encontrar`, and a copy gets its
 * final name only after it has been checked.
 */
import { closeSync, existsSync, openSync, rmSync, statSync } from 'node:fs';
import { hostname } from 'node:os';
import { dirname, join, resolve } from 'node:path';
import Sqlite from 'better-sqlite3';
import { descarregarPasta, renomear } from '../disk/arquivo.js';
import { erro } from '../http/recusa.js';
import { lerEmail } from '../http/seguranca.js';
import { momentoLocal } from '../shared/datas.js';
import { mensagemDe, nomeComparavel } from '../shared/texto.js';
import { abrirBanco, fecharBanco } from './banco.js';
import { contaDoEmail } from './contas/contas.js';
import { criarEscritorio, incluirGerente, mudarSituacao, revogar } from './contas/equipe.js';
import { anotarCopia } from './copias.js';
import { atenderRede, CHAMADA, comoAgendar, type Instalacao } from './instalacao.js';
import type { Banco } from './transacao.js';

/** What is done at the server's own terminal, also beside a server that runs: whoever sits there owns the data. */

export const PRIMEIRO_PASSO = `Ainda não há nenhum escritório. Para criar o primeiro: ${CHAMADA} criar-escritorio "Nome do escritório"`;

interface Onde extends Instalacao {
  arquivo: string;
}

interface Comando {
  nome: string;
  /** Those in brackets may be left out. */
  argumentos: string;
  ajuda: string;
  /**
   * The database is open only until the returned value or promise settles, so nothing may go on
   * using it afterwards.
   */
  executar(db: Banco, argumentos: readonly string[], onde: Onde): string | Promise<string>;
}

/** Nobody's profile changes. */
const OUTRO_GERENTE = `Para gerenciar, quem já é do escritório cria outra conta, com outro e-mail: ${CHAMADA} incluir-gerente E-MAIL`;

/** The word that ends a membership for good. */
const DEFINITIVO = 'definitivamente';

/**
 * The functions use constants declared further down, such as `COMO_LISTAR`. That works because
 * they run after the module has loaded; `argumentos` and `ajuda`, which are read during loading,
 * must not refer to them.
 */
const COMANDOS: readonly Comando[] = [
  {
    nome: 'criar-escritorio',
    argumentos: '"NOME"',
    ajuda: 'cria um escritório',
    executar(db, [nome]) {
      const escritorio = criarEscritorio(db, { nome });
      return [
        `Escritório criado: ${escritorio.nome}`,
        `Agora: ${CHAMADA} atender-rede`,
        'Com o servidor ligado, quem vai gerenciar o escritório cria a própria conta no Vestorin.',
        `Depois disso: ${CHAMADA} incluir-gerente E-MAIL "${escritorio.nome}"`,
      ].join('\n');
    },
  },
  {
    nome: 'incluir-gerente',
    argumentos: 'E-MAIL ["ESCRITÓRIO"]',
    ajuda: 'faz de uma conta existente a gerente de um escritório',
    executar(db, [email, nome]) {
      const escritorio = encontrar(db, nome);
      // Only an active membership counts here; a revoked one is left for `incluirGerente` to
      // judge.
      const daqui = membros(db, escritorio.id).find((membro) => membro.email === lerEmail(email) && membro.ativa);
      if (daqui?.perfil === 'colaborador') erro(`${daqui.email} já é do escritório. ${OUTRO_GERENTE}`);
      incluirGerente(db, escritorio.id, email);
      // Relies on `incluirGerente` having let through only an address that has an account.
      const conta = contaDoEmail(db, lerEmail(email))!;
      const criada = new Date(conta.criado_em).toLocaleString('pt-BR', { dateStyle: 'short', timeStyle: 'short' });
      return [
        `${conta.nome} (${conta.email}) agora gerencia ${escritorio.nome}.`,
        // Nobody has proved that the address is his.
        `Confirme com essa pessoa que a conta, criada em ${criada}, é mesmo dela.`,
        'O painel se abre sozinho na janela de quem espera. Os colegas criam as contas deles, e a página "Colaboradores" os inclui.',
      ].join('\n');
    },
  },
  {
    nome: 'atender-rede',
    argumentos: '[NOME OU ENDEREÇO]',
    ajuda: 'deixa os outros computadores chegarem ao servidor, por HTTPS',
    executar: (_db, [nome = hostname()], onde) => atenderRede(nome, onde),
  },
  {
    nome: 'agendar',
    argumentos: 'PASTA',
    ajuda: 'mostra como ligá-lo junto com o computador e copiar tudo na pasta todo dia',
    executar(db, [pasta], onde) {
      const linhas = comoAgendar(pasta || erro(`Onde guardar as cópias? ${CHAMADA} agendar PASTA`), onde);
      // Noted only once the instructions exist: a missing folder has thrown before this.
      anotarCopia(db, 'agendada');
      return linhas;
    },
  },
  {
    nome: 'revogar',
    argumentos: 'E-MAIL ["ESCRITÓRIO"]',
    ajuda: 'tira alguém de um escritório de uma vez por todas',
    executar(db, argumentos) {
      // The confirming word is taken off the end before the rest is read. From `E-MAIL "Prado &
      // Lemos" definitivamente` remain the address and the name; from `E-MAIL definitivamente`
      // only the address, and the sole office is meant.
      const definitivo = argumentos.at(-1) === DEFINITIVO;
      const [email, nome] = definitivo ? argumentos.slice(0, -1) : argumentos;
      const escritorio = encontrar(db, nome);
      const vinculo = membros(db, escritorio.id).find((membro) => membro.email === lerEmail(email));
      if (!vinculo) erro(`${escritorio.nome} não tem ninguém com o e-mail ${email}. ${COMO_LISTAR}`);
      // Whatever isn't `colaborador` manages, so `administrador_escritorio` counts too, but
      // revoked members don't.
      const gerentes = membros(db, escritorio.id).filter(({ perfil, ativa }) => perfil !== 'colaborador' && ativa);
      // True when one active manager is left and it is this very person; with two, or when a
      // colleague is revoked, no warning is needed.
      const semGerente = gerentes.length === 1 && gerentes[0]!.id === vinculo.id;
      // Without the confirming word nothing is changed: `erro` throws, and its message holds the
      // full command to repeat.
      if (!definitivo) {
        erro(
          `Isto não tem volta: ${vinculo.email} deixa de entrar em ${escritorio.nome} e nunca mais pode ser incluído ali. ` +
            (semGerente ? `Ninguém mais vai gerenciar o escritório. ${OUTRO_GERENTE} ` : '') +
            `Se é isso mesmo: ${CHAMADA} revogar ${vinculo.email} "${escritorio.nome}" ${DEFINITIVO}`,
        );
      }
      revogar(db, vinculo.id);
      return [
        `${vinculo.email} não entra mais em ${escritorio.nome}. Este e-mail não pode voltar a ser incluído ali.`,
        ...(semGerente ? [`Agora ninguém gerencia o escritório. ${OUTRO_GERENTE}`] : []),
      ].join('\n');
    },
  },
  {
    nome: 'suspender',
    argumentos: '["ESCRITÓRIO"]',
    ajuda: 'fecha um escritório a todos, sem apagar nada',
    executar(db, [nome]) {
      const escritorio = encontrar(db, nome);
      mudarSituacao(db, escritorio.id, 'suspenso');
      return `${escritorio.nome} está suspenso: ninguém entra nele. Para reabrir: ${CHAMADA} reativar "${escritorio.nome}"`;
    },
  },
  {
    nome: 'reativar',
    argumentos: '["ESCRITÓRIO"]',
    ajuda: 'reabre um escritório suspenso',
    executar(db, [nome]) {
      const escritorio = encontrar(db, nome);
      mudarSituacao(db, escritorio.id, 'ativo');
      return `${escritorio.nome} está aberto de novo.`;
    },
  },
  {
    nome: 'listar',
    argumentos: '',
    ajuda: 'mostra os escritórios e quem trabalha neles',
    // With no offices the joined text is empty, and the first step is shown in its place.
    executar: (db) => escritorios(db).map(descrever(db)).join('\n') || PRIMEIRO_PASSO,
  },
  {
    nome: 'copiar',
    argumentos: 'PASTA OU ARQUIVO',
    ajuda: 'guarda uma cópia de tudo, mesmo com o servidor trabalhando',
    async executar(db, [destino = ''], { pastaDoTerminal, arquivo: original }) {
      if (!destino) erro(`Para onde? Um exemplo, para a pasta copias: ${CHAMADA} copiar copias`);
      // A relative path counts from `pastaDoTerminal`; an absolute one stays as it is.
      const pedido = resolve(pastaDoTerminal, destino);
      // A slash at the end says that a folder is meant, but `resolve` drops it. Without this
      // check, `copias/` on a disk that isn't there could become a file called `copias`.
      if (/[/\\]$/.test(destino) && !ePasta(pedido)) erro(`A pasta ${pedido} não existe. O disco dela está ligado?`);
      // Done every day by the system, it needs a new name each time.
      const arquivo = ePasta(pedido)
        ? join(pedido, `escritorio-${momentoLocal(new Date()).replace(/[T:]/g, '-')}.db`)
        : pedido;
      // If this throws, the copy is not noted as done.
      await copiar(db, arquivo);
      try {
        anotarCopia(db, 'feita');
      } catch (falha) {
        // The copy is whole all the same, and on a full disk it is what matters.
        console.error('O Painel geral não saberá desta cópia:', mensagemDe(falha));
      }
      return [
        `Cópia conferida em ${arquivo}`,
        'Ela contém os dados de todos e não é cifrada: guarde-a fora deste computador, num disco cifrado (BitLocker, FileVault, LUKS).',
        `Para voltar a ela: pare o servidor, dê outro nome a ${original}, ponha a cópia no lugar dele, com o nome que ele tinha, e ligue o servidor.`,
        'Quem tiver saído do escritório depois da cópia volta a fazer parte dele: desligue essa pessoa de novo.',
      ].join('\n');
    },
  },
];

const COMO_LISTAR = `Para ver quem há: ${CHAMADA} listar`;

/**
 * Built from the table, so a new command appears in the help by itself. `padEnd` doesn't shorten:
 * a name with arguments of 42 characters or more would touch its explanation.
 */
const AJUDA = [
  'Sem comando, o servidor do escritório inicia. Os comandos funcionam também enquanto ele trabalha:',
  ...COMANDOS.map(({ nome, argumentos, ajuda }) => `  ${`${nome} ${argumentos}`.padEnd(42)}${ajuda}`),
  `Um exemplo: ${CHAMADA} criar-escritorio "Prado & Lemos"`,
].join('\n');

/** Does what a command says and answers what to show. */
export async function executarComando(onde: Onde, nome: string, argumentos: readonly string[]): Promise<string> {
  // Answered before any file is looked at, so help is there without a database.
  if (nome === 'ajuda') return AJUDA;
  // `erro` never returns, so from here on there is a command.
  const comando = COMANDOS.find((outro) => outro.nome === nome) ?? erro(`Comando desconhecido: ${nome}\n${AJUDA}`);
  // A mistyped setting must not answer from a new, empty database.
  if (!existsSync(onde.arquivo) && comando.nome !== 'criar-escritorio') {
    erro(`Não há dados em ${onde.arquivo}. ${PRIMEIRO_PASSO}`);
  }
  const db = abrirBanco(onde.arquivo);
  try {
    // The `await` is needed: without it, `finally` would close the database while a copy is still
    // being written.
    return await comando.executar(db, argumentos, onde);
  } finally {
    fecharBanco(db);
  }
}

interface Escritorio {
  id: string;
  nome: string;
  status: 'ativo' | 'suspenso';
}

const escritorios = (db: Banco): Escritorio[] =>
  db.prepare<[], Escritorio>('SELECT id, nome, status FROM escritorios ORDER BY nome').all();

export const temEscritorio = (db: Banco): boolean => escritorios(db).length > 0;

/** By its name or id; the only one needs none. */
function encontrar(db: Banco, pedido?: string): Escritorio {
  const todos = escritorios(db);
  // Without a request all offices match, which is how a single one is found without being named.
  const iguais = todos.filter(
    ({ id, nome }) => pedido === undefined || id === pedido || nomeComparavel(nome) === nomeComparavel(pedido),
  );
  const [escritorio, outro] = iguais;
  // One match and no second: anything else ends in a refusal below.
  if (escritorio && !outro) return escritorio;
  // Comes first, for with no offices at all there may be no name to complain about. Past it, an
  // empty result means that a name was given, since otherwise all would have matched.
  if (!todos.length) erro(PRIMEIRO_PASSO);
  if (!escritorio) erro(`Nenhum escritório se chama "${pedido}". ${COMO_LISTAR}`);
  // Two offices called "Prado & Lemos" can only be told apart by their ids, so these are listed
  // too.
  const lista = iguais.map(({ id, nome }) => `  ${id}  ${nome}`).join('\n');
  return erro(`Qual deles? Indique o nome ou, entre iguais, o código:\n${lista}`);
}

interface MembroNoTerminal {
  id: string;
  email: string;
  perfil: string;
  ativa: 0 | 1;
}

/**
 * Revoked members are included; callers for whom that matters look at `ativa` themselves.
 */
const membros = (db: Banco, escritorioId: string): MembroNoTerminal[] =>
  db
    .prepare<[string], MembroNoTerminal>(
      'SELECT id, email, perfil, ativa FROM vinculos WHERE escritorio_id = ? ORDER BY email',
    )
    .all(escritorioId);

const descrever = (db: Banco) => (escritorio: Escritorio) =>
  [
    `${escritorio.nome}${escritorio.status === 'suspenso' ? ' (suspenso)' : ''}`,
    ...membros(db, escritorio.id).map(
      ({ email, perfil, ativa }) => `  ${email}  ${perfil.replaceAll('_', ' ')}${ativa ? '' : ', revogado'}`,
    ),
  ].join('\n');

/**
 * A path that doesn't exist gives false instead of an error.
 */
const ePasta = (caminho: string): boolean => statSync(caminho, { throwIfNoEntry: false })?.isDirectory() ?? false;

/** The database's own backup: one moment of it, whole, while others go on writing. */
export async function copiar(db: Banco, destino: string): Promise<void> {
  // Has to precede the clearing below: if the destination were a database in use, removing its
  // `-wal` would take away writes not yet in the main file.
  if (existsSync(destino)) erro(`${destino} já existe, e uma cópia nunca toma o lugar de outra`);
  if (!existsSync(dirname(destino))) erro(`A pasta ${dirname(destino)} não existe`);
  // Left by a database of this name that was deleted: with them beside it, the copy would open as a mixture of both.
  for (const resto of ['-wal', '-shm', '-journal']) rmSync(destino + resto, { force: true });
  // Lies in the same folder as the destination, so the final step is a mere change of name within
  // one file system.
  const parcial = `${destino}.parcial`;
  // A run that was cut off may have left one, and `wx` below refuses a file that exists.
  rmSync(parcial, { force: true });
  try {
    // Created empty beforehand so that only its owner can read it from the first byte on; SQLite
    // takes an empty file for an empty database and fills it.
    closeSync(openSync(parcial, 'wx', 0o600));
    // All in one step: a copy in several begins again whenever somebody writes in between.
    await db.backup(parcial, { progress: () => Number.MAX_SAFE_INTEGER });
    // Throws if the copy is damaged, and then the destination's name is never given.
    conferir(parcial);
    renomear(parcial, destino);
    descarregarPasta(dirname(destino));
  } finally {
    // After a success the file has been renamed and there is nothing to remove, which `force`
    // allows. After a failure this takes the unfinished copy away.
    rmSync(parcial, { force: true });
  }
}

/**
 * Opens the copy as a database of its own, so what is tested is the file as written and not the
 * original.
 */
function conferir(arquivo: string): void {
  const copia = new Sqlite(arquivo);
  try {
    // Without a journal beside it, the copy is one file.
    copia.pragma('journal_mode = DELETE');
    // SQLite answers `ok` or describes what it found; `simple` gives the first such text alone.
    // The quick check doesn't compare the indexes with their tables, which spares time on large
    // files.
    const achado = copia.pragma('quick_check', { simple: true });
    if (achado !== 'ok') erro(`A cópia não está íntegra e foi descartada: ${achado}`);
  } finally {
    // Must happen before `copiar` renames or removes the file, as Windows may refuse both while it
    // is open.
    copia.close();
  }
}
