/*
 * Two copies run on the same closure, one for clients and lawsuits, one for the other lists, and
 * differ in route, lists, conversion and check. Preparing reads the files, tests each record
 * alone, packs the accepted ones and keeps them in memory under a random token. Confirming sends
 * one package per call, so the caller repeats it with the same token and name until faltam is 0.
 * The files aren't read again in between: what changes on disk after the preview isn't sent.
 */
import { randomBytes } from 'node:crypto';
import { preparar as conferirLegado } from '../contracts/migracao-juridica.js';
import { preparar as conferirModulos } from '../contracts/migracao-modulos.js';
import type { Colecao } from '../disk/colecao.js';
import { porLista } from '../disk/json.js';
import type { Atendentes } from '../shared/pedidos.js';
import { ehGestor } from '../shared/server/permissoes.js';
import type {
  AndamentoDaCopia,
  PreviaDaCopia,
  pedidosDeCopias,
  ResultadoImportacao,
} from '../shared/server/registros.js';
import { comoRegistro, comoTexto, mensagemDe } from '../shared/texto.js';
import type { ClienteOperacional } from './cliente-operacional.js';
import { comoItem, empacotar, type Pacote, primeiroDe, type Registro } from './pacotes-da-copia.js';

/**
 * Copies data of this computer up to an office server, one way: the files here are only read. A manager first sees what
 * would be copied and where; exactly that is sent once he has typed the name of the office.
 */

type Colecoes<T extends string> = Readonly<Record<T, Colecao<readonly unknown[]>>>;

interface Copia {
  rota: string;
  /**
   * The keys are the types inside a package, and their order is the order of reading and sending.
   */
  colecoes: Colecoes<string>;
  /** The lists that every package has, also where nothing is in them. */
  vazio: Pacote;
  /** What the server keeps of a record. */
  converter(registro: Registro, posicao: number): Registro;
  /** The server's own check. */
  conferir(pacote: Pacote): unknown;
  nota: string;
}

interface PreviaMigracao {
  token: string;
  escritorioId: string;
  escritorioNome: string;
  /**
   * In milliseconds of the clock; each package that is answered moves it ahead.
   */
  expiraEm: number;
  /** Those that are still to be sent, in their order. */
  pacotes: Pacote[];
  resultado: ResultadoImportacao;
  enviando?: boolean;
}

const VALIDADE_MS = 10 * 60_000;
const TEMPO_MS = 30_000;

/**
 * Adds up by type, a missing one counting as 0: { clientes: 200 } and { clientes: 200, processos:
 * 50 } give { clientes: 400, processos: 50 }.
 */
function somar(a: ResultadoImportacao, b: ResultadoImportacao): ResultadoImportacao {
  const juntos = (x: Readonly<Record<string, number>>, y: Readonly<Record<string, number>>) =>
    Object.fromEntries(Object.keys({ ...x, ...y }).map((tipo) => [tipo, (x[tipo] ?? 0) + (y[tipo] ?? 0)]));
  const { renovados = {}, assumidos = {} } = b;
  return {
    importados: juntos(a.importados, b.importados),
    ignorados: juntos(a.ignorados, b.ignorados),
    renovados: juntos(a.renovados ?? {}, renovados),
    assumidos: juntos(a.assumidos ?? {}, assumidos),
  };
}

function criarCopia(pasta: string, { status, chamar }: ClienteOperacional, copia: Copia) {
  const { colecoes, vazio } = copia;
  let previa: PreviaMigracao | undefined;

  // Asks for the status anew each time, so a change of account between preview and sending is
  // noticed. Whoever is no active manager of an office gets undefined.
  async function escritorioDoGestor(): Promise<{ id: string; nome: string } | undefined> {
    const { ativado, perfil, escritorio } = await status();
    return ativado && ehGestor(perfil) && escritorio?.id ? escritorio : undefined;
  }

  function lerColecao([tipo, colecao]: [string, Colecao<readonly unknown[]>]) {
    return colecao.ler(pasta).map((registro, i) => ({ tipo, registro: comoRegistro(registro) ?? {}, posicao: i + 1 }));
  }

  /** What the server will take, and what not: one such record must not hold back all others. */
  function separar() {
    const aceitos: [string, Registro][] = [];
    // Type and id of each accepted record. Clients are read before lawsuits, so a lawsuit can look
    // up here whether its client goes along.
    const naCopia = new Set<string>();
    const deFora: { titulo: string; motivo: string }[] = [];
    // All lists are read before the first record is tried, outside the try: a damaged file ends
    // the whole preparation, while a refused record is only set aside.
    for (const { tipo, registro, posicao } of Object.entries(colecoes).flatMap(lerColecao)) {
      try {
        const item = copia.converter(registro, posicao);
        copia.conferir({ ...vazio, [tipo]: [item] });
        // A lawsuit without its client would keep its whole package from the server, and so would a repeated record.
        const semCliente = tipo === 'processos' && registro.clienteId && !naCopia.has(`clientes ${registro.clienteId}`);
        if (semCliente) throw new Error('O cliente deste processo não está na cópia');
        const chave = `${tipo} ${registro.id}`;
        if (naCopia.has(chave)) throw new Error('Registro repetido');
        // Noted only after every check, so a refused client isn't found here and its lawsuits are
        // refused too.
        naCopia.add(chave);
        aceitos.push([tipo, item]);
      } catch (erro) {
        const titulo = primeiroDe(
          registro,
          ['titulo', 'nome', 'cliente', 'numero', 'descricao'],
          `Registro ${posicao}`,
        );
        deFora.push({ titulo: `${titulo.slice(0, 180)} (${tipo})`, motivo: mensagemDe(erro) });
      }
    }
    return { aceitos, deFora };
  }

  async function preparar(): Promise<PreviaDaCopia> {
    const escritorio = await escritorioDoGestor();
    if (!escritorio) throw new Error('Só o gerente copia dados para o servidor');
    const { aceitos, deFora } = separar();
    const pacotes = empacotar(aceitos, vazio);
    // Records that pass alone might still fail together; that has to show now, before anything is
    // sent.
    for (const pacote of pacotes) copia.conferir(pacote);
    const quantidades: Record<string, number> = {};
    for (const tipo of Object.keys(vazio)) quantidades[tipo] = 0;
    for (const [tipo] of aceitos) quantidades[tipo] = (quantidades[tipo] ?? 0) + 1;
    // Replaces the earlier preparation, whose token no longer holds. If a step above throws, the
    // earlier one stays as it was.
    previa = {
      token: randomBytes(24).toString('hex'),
      escritorioId: escritorio.id,
      escritorioNome: escritorio.nome,
      expiraEm: Date.now() + VALIDADE_MS,
      pacotes,
      resultado: { importados: {}, ignorados: {} },
    };
    const { nota } = copia;
    return { token: previa.token, escritorio: escritorio.nome, quantidades, total: aceitos.length, nota, deFora };
  }

  /** Sends the next package. One that fails stays the next. */
  async function confirmar(token: unknown, nome: unknown): Promise<AndamentoDaCopia> {
    // Kept across the wait for the status, during which another preparation or esquecer may change
    // previa; the comparison below then refuses.
    const minha = previa;
    const escritorio = await escritorioDoGestor();
    const vale = minha && minha === previa && minha.token === token && Date.now() <= minha.expiraEm;
    if (!vale || escritorio?.id !== minha.escritorioId)
      throw new Error('A conferência ficou velha. Prepare a cópia de novo');
    if (comoTexto(nome).trim() !== minha.escritorioNome)
      throw new Error('Digite o nome do escritório como aparece aqui');
    if (minha.enviando) throw new Error('Esta cópia já está sendo enviada.');
    // Nothing is awaited between the check above and this line, so two clicks can't both get
    // through.
    minha.enviando = true;
    try {
      // A copy without records still sends one request, with the empty lists, and ends with faltam
      // at 0.
      const dados = minha.pacotes[0] ?? vazio;
      const resposta = await chamar(`/v1/operacional/${copia.rota}`, { method: 'POST', dados, tempo: TEMPO_MS });
      // Reached only once the server has answered. If chamar throws, neither the sum nor the queue
      // has changed, and the next call sends the same package.
      minha.resultado = somar(minha.resultado, resposta as ResultadoImportacao);
      minha.pacotes.shift();
      // A long copy takes its time.
      minha.expiraEm = Date.now() + VALIDADE_MS;
    } finally {
      minha.enviando = false;
    }
    // A preparation made while this package was under way is another object and must not be thrown
    // out here.
    if (!minha.pacotes.length && previa === minha) previa = undefined;
    return { ...minha.resultado, faltam: minha.pacotes.length };
  }

  return {
    preparar,
    confirmar,
    esquecer() {
      previa = undefined;
    },
  };
}

/**
 * Records without an id are left out, and of two with the same id the later one stays.
 */
const porId = porLista((lista: readonly unknown[]) => {
  const registros = lista.map((registro) => comoRegistro(registro) ?? {});
  return new Map(registros.filter(({ id }) => id).map((registro) => [registro.id, registro]));
});

interface Opcoes {
  pasta: string;
  operacional: ClienteOperacional;
  colecoes: Colecoes<'clientes' | 'processos' | 'agenda' | 'prazos' | 'financeiro' | 'departamentos' | 'colaboradores'>;
}

export function criarCopias({ pasta, operacional, colecoes }: Opcoes) {
  const { clientes, processos, agenda, prazos, financeiro, departamentos, colaboradores } = colecoes;

  /** A record's lawsuit and person are links to others of this computer, which say nothing on a server. */
  function comNomes(registro: Registro): Registro {
    const processo = porId(processos.ler(pasta)).get(registro.processoId);
    const pessoa = porId(colaboradores.ler(pasta)).get(registro.responsavelId);
    // The order decides who wins: a record's own processo outdoes the one looked up, while the
    // name of a person found replaces the record's responsavel. Empty parts drop out: "Padaria
    // Sol" without a number stays "Padaria Sol", with 12 it becomes "Padaria Sol · 12".
    return {
      ...(processo && { processo: [processo.cliente, processo.numero].filter(Boolean).join(' · ') }),
      ...registro,
      ...(pessoa && { responsavel: pessoa.nome }),
    };
  }
  // clientes has to stand before processos: in the other order every lawsuit with a clienteId
  // would be refused for want of its client.
  const legado = criarCopia(pasta, operacional, {
    rota: 'migracao/legado',
    colecoes: { clientes, processos },
    vazio: { clientes: [], processos: [] },
    converter: (registro) => registro,
    conferir: conferirLegado,
    nota: 'Nada é apagado neste computador. Só gerentes veem as cópias.',
  });
  const modulos = criarCopia(pasta, operacional, {
    rota: 'modulos/importar-legado',
    colecoes: { agenda, prazos, financeiro, departamentos },
    vazio: {},
    // The names go in first, since comoItem then puts them among the texts in dados. The position
    // gives a title to a record without one, such as "Registro 2".
    converter: (registro, posicao) => comoItem(comNomes(registro), posicao),
    conferir: conferirModulos,
    nota: 'Cópia só para consulta, sem os anexos.',
  });
  const atendentes: Atendentes<typeof pedidosDeCopias> = {
    operacionalPrepararMigracao: () => legado.preparar(),
    operacionalConfirmarMigracao: (_pedido, token, nome) => legado.confirmar(token, nome),
    operacionalPrepararModulos: () => modulos.preparar(),
    operacionalConfirmarModulos: (_pedido, token, nome) => modulos.confirmar(token, nome),
  };
  return {
    atendentes,
    /** What one account has prepared is never sent by another. */
    esquecer() {
      // Each copy has a preparation of its own, so both must go. A package already on its way
      // isn't called back, but no further one follows.
      legado.esquecer();
      modulos.esquecer();
    },
  };
}
