import { appendFileSync, existsSync, readFileSync } from 'node:fs';
import { join } from 'node:path';
import { criar as criarRecentes } from '../src/consultation/assistida/consultas-recentes.js';
import { criarFonteDoTribunal } from '../src/consultation/assistida/fonte-do-tribunal.js';
import { criarAlertas } from '../src/consultation/monitoramento/alertas-processos.js';
import { criarMonitoramento } from '../src/consultation/monitoramento/monitoramento.js';
import { criar as criarBanco } from '../src/research/banco/banco-processos.js';
import { comOrigem, type OpcoesPesquisa } from '../src/research/pesquisa/opcoes.js';
import { pesquisar } from '../src/research/pesquisa/pesquisar.js';
import { digitosVerificadores } from '../src/shared/cnj.js';
import { conferidoAte } from '../src/shared/consultation/conferencia.js';
import { esperar } from '../src/shared/passadas.js';
import type { Pedido } from '../src/shared/pedidos.js';
import type { ResultadoProfundo } from '../src/shared/research/datajud.js';
import { COLECOES } from '../src/store/colecoes.js';
import { criarDiario } from './diario-simulado.js';
import { simularTempo } from './tempo-simulado.js';

/**
 * For tests: a quarter of an office that opens the application for three hours on working days and follows lawsuits and
 * its lawyers' registrations, with the real engine, court source, bank and monitoring. Its sources take their time, fall
 * silent, answer nonsense and come back, and now and then the computer's clock is wrong.
 */

const MINUTO = 60_000;
const HORA = 60 * MINUTO;
const DIA = 24 * HORA;
/** A Monday, nine o'clock in São Paulo. */
const INICIO = Date.parse('2027-03-01T12:00:00Z');
const HORAS_ABERTO = 3;
const DIAS = 90;
/** Until everything has been looked up once, nothing happens: what was there before is no news. */
const PRIMEIRO_ATO = INICIO + 2 * DIA;
const ULTIMO_ATO = INICIO + (DIAS - 8) * DIA;

/** The size of the office: the whole one, 300x40, takes some minutes. */
const [PROCESSOS = 36, INSCRICOES = 6] = (process.env.VESTORIN_TRIMESTRE ?? '').split('x').filter(Boolean).map(Number);
const TRIBUNAIS = 4;
const DATAJUD = 100;
const DJEN = 200;
/** For days on end, and then they are back. */
const SILENCIOS: readonly (readonly [fonte: number, de: number, ate: number])[] = [
  [DJEN, 30, 37],
  [1, 50, 62],
];
/** From some day on, this court shows its list of lawsuits alone, with the last movement of each. */
const SO_LISTA = { tribunal: 2, desde: 12 };
/** For the first twenty minutes of a day. */
const RELOGIO_ERRADO: Readonly<Record<number, number>> = { 21: 365 * DIA, 44: -60 * DIA };

/** Always the same chances, so that a killed office finds the same world again. */
function criarSorteio(semente: number) {
  let estado = semente;
  return (ate: number): number => {
    estado = (Math.imul(estado, 1_103_515_245) + 12_345) & 0x7fffffff;
    return Math.floor((estado / 0x80000000) * ate);
  };
}

/** Each act as the court writes it and as the statistics do. */
const ATOS = [
  ['Conclusos para decisão', 'Conclusão'],
  ['Julgado procedente o pedido', 'Procedência'],
  ['Expedição de mandado', 'Expedição de documento'],
  ['Juntada de contestação', 'Juntada'],
] as const;

const iso = (momento: number): string => new Date(momento).toISOString();
const diaDe = (momento: number): string => iso(momento - 3 * HORA).slice(0, 10);

function criarMundo() {
  const sortear = criarSorteio(7);
  const momentos = (quantos: number) =>
    Array.from({ length: quantos }, () => PRIMEIRO_ATO + sortear(ULTIMO_ATO - PRIMEIRO_ATO));
  return Array.from({ length: PROCESSOS }, (_, indice) => {
    const sequencial = String(indice + 1).padStart(7, '0');
    const origem = '20248260100';
    const numero = sequencial + digitosVerificadores(sequencial, origem) + origem;
    const atos = [...[400, 300, 200].map((dias) => INICIO - dias * DIA), ...momentos(sortear(6)).sort()];
    return {
      numero,
      tribunal: indice % TRIBUNAIS,
      /** Of some, the lawyer in the files is none of the office's. */
      oab: indice % 5 ? `${1000 + (indice % INSCRICOES)}/SP` : '99/SP',
      /** How much later the statistics know of it. */
      atraso: sortear(30) * DIA,
      atos: atos.map((quando, n) => ({ quando, nomes: ATOS[sortear(ATOS.length)]!.map((nome) => `${nome} nº ${n}`) })),
      publicacoes: momentos(sortear(6)).map((quando, n) => ({
        quando,
        hash: `${numero}-${n}`,
        // Some appear days after the day that they bear.
        data: diaDe(quando - (sortear(4) ? 0 : 2 * DIA)),
      })),
    };
  });
}

const MUNDO = new Map(criarMundo().map((processo) => [processo.numero, processo]));

/**
 * Lives through the quarter in a data folder, from where the last run was killed. What the desktop showed stands in
 * `avisos.log`, a line a notice; on how many days all was answered for by closing time, in `dias.log`.
 */
export async function viver(pasta: string): Promise<void> {
  const marcas = join(pasta, 'relogio.log');
  // A kill may have cut a line short.
  const ultima = existsSync(marcas)
    ? readFileSync(marcas, 'utf8')
        .match(/^\d{13}$/gm)
        ?.at(-1)
    : undefined;
  const tempo = simularTempo(Number(ultima ?? INICIO));
  const diaDoTrimestre = () => Math.floor((tempo.agora() - INICIO) / DIA);
  let primeiraAbertura = 0;
  /** When each source last answered for each lawsuit and lawyer. */
  const respostas = new Map<string, number>();

  /** For a whole morning a source answers nothing, or wants no more questions. */
  async function responder(fonte: number, sobre: string, demoraMs: number, inteira = true): Promise<void> {
    await esperar(demoraMs);
    const dia = diaDoTrimestre();
    const calada = SILENCIOS.some(([qual, de, ate]) => qual === fonte && dia >= de && dia < ate);
    const sorteio = criarSorteio(fonte * 7919 + dia);
    sorteio(1);
    if (calada || sorteio(100) < 5) throw new Error(sorteio(2) ? 'HTTP 429' : 'A fonte não respondeu');
    if (inteira) respostas.set(`${fonte}|${sobre}`, tempo.agora());
  }

  const diario = criarDiario();
  const publicadas: { processo: string; hash: string; data: string }[] = [];
  const porPublicar = Array.from(MUNDO.values())
    .flatMap(({ numero, oab, publicacoes }) => publicacoes.map((uma) => ({ ...uma, oab, processo: numero })))
    .sort((a, b) => b.quando - a.quando);
  let vezNoDiario = 0;
  /** It bears ten questions a minute, and four of them are for people who search. */
  async function perguntarAoDiario(sobre: string): Promise<void> {
    const agora = tempo.agora();
    vezNoDiario = Math.max(agora, vezNoDiario) + 10_000;
    await responder(DJEN, sobre, vezNoDiario - agora);
    while (porPublicar.length && porPublicar.at(-1)!.quando <= tempo.agora()) {
      const { quando, ...publicacao } = porPublicar.pop()!;
      diario.publicar(publicacao);
      publicadas.push(publicacao);
    }
  }

  function criarFontes(banco: ReturnType<typeof criarBanco>): OpcoesPesquisa {
    const falhou = async (numero: string) => ({ pendente: 'falhou' as const, mensagem: '', tribunal: 'TJSP', numero });
    return {
      labHabilitado: () => true,
      consultaRobo: criarFonteDoTribunal({
        robo: {
          disponivelPara: () => true,
          async consultar(numero) {
            const { tribunal, atos } = MUNDO.get(numero)!;
            const dia = diaDoTrimestre();
            const soLista = tribunal === SO_LISTA.tribunal && dia >= SO_LISTA.desde;
            const fonte = soLista ? 'TJSP — e-SAJ (resumo)' : 'TJSP — e-SAJ';
            // Now and then the page shows everything but the movements.
            const vazia = (Number(numero.slice(0, 7)) + dia) % 47 === 0;
            await responder(tribunal, numero, 12_000, !vazia);
            const movimentos = atos
              .filter(({ quando }) => quando <= tempo.agora() && !vazia)
              .map(({ quando, nomes: [nome] }) => ({ data: diaDe(quando), nome: nome! }))
              .slice(soLista ? -1 : 0);
            return { itens: [{ tipo: 'processo', fonte, numero, movimentos, consultadoEm: iso(Date.now()) }] };
          },
        },
        interativa: { consultar: falhou },
        emFundo: { consultar: falhou },
        daVigia: { consultar: falhou },
        banco,
        recentes: criarRecentes(),
      }),
      async consultaDatajud({ valor: numero }) {
        await responder(DATAJUD, numero, 2000);
        const { atos, atraso } = MUNDO.get(numero)!;
        const movimentos = atos
          .filter(({ quando }) => quando <= tempo.agora() - atraso)
          .map(({ quando, nomes: [, nome] }) => ({ data: iso(quando - 3 * HORA), nome, codigo: '1' }))
          .reverse();
        const registro = { numero, tribunal: 'TJSP', alias: 'tjsp', grau: 'G1', assuntos: [], movimentos };
        return { itens: [registro], instancias: [], dica: '' } as unknown as ResultadoProfundo;
      },
      async consultaDJENImpl({ valor: numero }) {
        await perguntarAoDiario(numero);
        const itens = publicadas
          .filter(({ processo }) => processo === numero)
          .map(({ hash, data }) => ({
            tipo: 'publicacao' as const,
            fonte: 'DJEN/CNJ',
            especie: 'Intimação',
            chave: hash,
            numero,
            data,
          }));
        return { itens, total: itens.length, periodo: null, completo: true, estrategia: 'sem-datas' };
      },
      consultaBanco: banco.cache_item,
    };
  }

  /** Starts the application, leaves it open for the morning and closes it again. */
  async function umDia(fim: number): Promise<void> {
    primeiraAbertura ||= tempo.agora();
    const alertas = criarAlertas({
      pasta,
      avisar: ({ corpo }) => appendFileSync(join(pasta, 'avisos.log'), `${corpo}\n`),
    });
    const banco = criarBanco({ base: pasta, aoMudar: alertas.alertarMudancas });
    const fontes = criarFontes(banco);
    const naoUsado = () => {
      throw new Error('Não usado');
    };
    const { iniciar, parar, atendentes } = criarMonitoramento({
      pasta,
      colecoes: COLECOES,
      escritorio: { processos: () => [], colaboradores: () => [], salvarTarefa: naoUsado },
      alertas,
      banco,
      pesquisar: (pedido, { origem }) => pesquisar(pedido, comOrigem(fontes, origem)),
      async consultarDjen(pedido, pagina) {
        await perguntarAoDiario(pedido.numeroOab!);
        return diario.consultar(pedido, pagina);
      },
      datajud: {
        habilitado: () => false,
        apenasLab: naoUsado,
        aliasSugerido: naoUsado,
        resolverAlias: naoUsado,
        buscar: naoUsado,
      },
      servicosPiloto: { aceitaCNJ: () => false, consultar: naoUsado },
      entrou: () => true,
    });
    const pedido = {} as Pedido;
    const seguidos = new Set(banco.listar().map(({ numero }) => numero));
    for (const numero of MUNDO.keys()) if (!seguidos.has(numero)) banco.monitorar(numero);
    const vigiadas = new Set((await atendentes.listarAcompanhamentos(pedido)).map(({ valor }) => valor));
    for (let oab = 1000; oab < 1000 + INSCRICOES; oab++) {
      if (!vigiadas.has(`${oab}/SP`))
        await atendentes.adicionarAcompanhamento(pedido, { tipo: 'oab', valor: `${oab}/SP` });
    }

    iniciar();
    let calmo = false;
    while (tempo.agora() < fim) {
      const doDia = tempo.agora() % DIA;
      tempo.errarRelogio(doDia - (INICIO % DIA) < 20 * MINUTO ? (RELOGIO_ERRADO[diaDoTrimestre()] ?? 0) : 0);
      await tempo.passarAte(tempo.agora() + 10 * MINUTO);
      appendFileSync(marcas, `\n${tempo.agora()}\n`);
      const conferencia = await atendentes.conferencia(pedido);
      calmo = conferidoAte(conferencia) !== '' && !conferencia.tribunais.calados;
      if (calmo) exigirVerdade();
    }
    if (calmo) appendFileSync(join(pasta, 'dias.log'), `${diaDoTrimestre()}\n`);
    parar();
    tempo.esquecer();
  }

  /** What the application calls answered for must have had an answer in its turn. */
  function exigirVerdade(): void {
    // A process that died took with it whom it had asked.
    if (ultima && tempo.agora() < primeiraAbertura + 2 * DIA) return;
    const exigir = (fonte: number, sobre: string) => {
      const idade = tempo.agora() - (respostas.get(`${fonte}|${sobre}`) ?? 0);
      if (idade > 36 * HORA)
        throw new Error(
          `Sem resposta de ${fonte} sobre ${sobre} há ${Math.round(idade / HORA)} h, e o aplicativo diz que sim: ${iso(tempo.agora())}`,
        );
    };
    for (const { numero, tribunal } of MUNDO.values()) {
      exigir(tribunal, numero);
      exigir(DJEN, numero);
    }
    for (let oab = 1000; oab < 1000 + INSCRICOES; oab++) exigir(DJEN, `${oab}/SP`);
  }

  for (;;) {
    const abertura = INICIO + diaDoTrimestre() * DIA;
    if (abertura >= INICIO + DIAS * DIA) break;
    const fechamento = abertura + HORAS_ABERTO * HORA;
    const fimDeSemana = diaDoTrimestre() % 7 > 4;
    if (!fimDeSemana && tempo.agora() < fechamento) await umDia(fechamento);
    await tempo.passarAte(abertura + DIA);
  }
}

/** What the office must have been told by the end, each once: movements by their names, publications by their keys. */
export function oQueAconteceu() {
  const processos = Array.from(MUNDO.values());
  return {
    /** By lawsuit, in either wording. */
    movimentos: processos.flatMap(({ numero, atos }) =>
      atos.filter(({ quando }) => quando >= INICIO).map(({ nomes }) => ({ numero, nomes })),
    ),
    publicacoes: processos.flatMap(({ numero, publicacoes }) => publicacoes.map(() => numero)),
  };
}
