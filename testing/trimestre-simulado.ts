import { appendFileSync, existsSync, readFileSync } from 'node:fs';
import { join } from 'node:path';
import { criar as criarRecentes } from '../src/consultation/assistida/consultas-recentes.js';
import { criarFonteDoTribunal } from '../src/consultation/assistida/fonte-do-tribunal.js';
import { criarAlertas } from '../src/consultation/monitoramento/alertas-processos.js';
import { criarMonitoramento } from '../src/consultation/monitoramento/monitoramento.js';
import { criar as criarBanco } from '../src/research/banco/banco-processos.js';
import { djen } from '../src/research/fontes/pontuais.js';
import { comOrigem, type OpcoesPesquisa } from '../src/research/pesquisa/opcoes.js';
import { pesquisar } from '../src/research/pesquisa/pesquisar.js';
import { digitosVerificadores } from '../src/shared/cnj.js';
import { conferidoAte } from '../src/shared/consultation/conferencia.js';
import { esperar } from '../src/shared/passadas.js';
import type { Pedido } from '../src/shared/pedidos.js';
import type { ResultadoProfundo } from '../src/shared/research/datajud.js';
import { criarSilencios } from '../src/shared/research/silencios.js';
import { ordemDeTexto } from '../src/shared/texto.js';
import { COLECOES } from '../src/store/colecoes.js';
import { comunicacao, naGazeta } from './gazeta.js';
import { simularTempo } from './tempo-simulado.js';

/**
 * For tests: a quarter of an office that opens the application for three hours on working days, but for three weeks of
 * recess, and follows lawsuits and its lawyers' registrations, with the real engine, sources, bank and monitoring. Its
 * sources take their time, fall silent, answer nonsense and come back, and now and then the computer's clock is wrong.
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
/** Days of the quarter, the last one not included. */
type Periodo = readonly [de: number, ate: number];
const RECESSO: Periodo = [14, 35];
/** For days on end, and then they are back. */
const SILENCIOS: readonly (readonly [fonte: number, ...Periodo])[] = [
  [DJEN, 30, 37],
  [1, 50, 62],
];
/** Each communication comes wrapped in another record. */
const GAZETA_MUDADA: Periodo = [63, 65];
/** The gazette finds nothing for anybody. */
const GAZETA_VAZIA: Periodo = [70, 72];
/** The second court asks for the lawyer, who has left its window open. */
const JANELA_ABERTA: Periodo = [56, 59];
/** The third one shows its list of lawsuits, each with its last movement, and no lawsuit. */
const SO_A_LISTA: Periodo = [12, 66];
/** From then on the statistics tell days without their hours. */
const SEM_HORAS = 45;
/** For the first twenty minutes of a day. */
const RELOGIO_ERRADO: Readonly<Record<number, number>> = { 9: 365 * DIA, 44: -60 * DIA };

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
    /** A new action against a client: only its lawyer's registration finds what is published. */
    const alheio = indice % 3 === 2;
    const atos = [...[400, 300, 200].map((dias) => INICIO - dias * DIA), ...momentos(sortear(6)).sort()];
    return {
      numero,
      tribunal: indice % TRIBUNAIS,
      alheio,
      /** Of some, the lawyer in the files is none of the office's. */
      oab: alheio || indice % 5 ? `${1000 + (indice % INSCRICOES)}/SP` : '99/SP',
      /** How much later the statistics know of it. */
      atraso: sortear(30) * DIA,
      atos: atos.map((quando, n) => ({ quando, nomes: ATOS[sortear(ATOS.length)]!.map((nome) => `${nome} nº ${n}`) })),
      publicacoes: momentos(sortear(alheio ? 16 : 6)).map((quando, n) => ({
        quando,
        hash: `${numero}-${n}`,
        // Some appear days after the day that they bear.
        data: diaDe(quando - (sortear(4) ? 0 : 6 * DIA)),
      })),
    };
  });
}

const MUNDO = new Map(criarMundo().map((processo) => [processo.numero, processo]));
const SEGUIDOS = Array.from(MUNDO.values()).filter(({ alheio }) => !alheio);

const durante = (dia: number, [de, ate]: Periodo): boolean => dia >= de && dia < ate;

/** The world outside, which goes on while the application is closed. */
function criarLadoDeFora(agora: () => number) {
  const diaDoTrimestre = () => Math.floor((agora() - INICIO) / DIA);
  /** When each source last answered for each lawsuit and lawyer. */
  const respostas = new Map<string, number>();

  /** For a whole morning a source answers nothing, or wants no more questions. */
  async function responder(fonte: number, sobre: string, demoraMs: number, inteira = true): Promise<void> {
    await esperar(demoraMs);
    const dia = diaDoTrimestre();
    const calada = SILENCIOS.some(([qual, ...periodo]) => qual === fonte && durante(dia, periodo));
    const sorteio = criarSorteio(fonte * 7919 + dia);
    sorteio(1);
    if (calada || sorteio(100) < 5) throw new Error(sorteio(2) ? 'HTTP 429' : 'A fonte não respondeu');
    if (inteira) respostas.set(`${fonte}|${sobre}`, agora());
  }

  const publicadas = Array.from(MUNDO.values()).flatMap(({ numero, oab, publicacoes }) =>
    publicacoes.map(({ quando, data, hash }, ordem) => {
      const [ano, mes, dia] = data.split('-');
      // Some lack the day in its usual place.
      const dias = {
        data_disponibilizacao: ordem % 3 ? data : undefined,
        datadisponibilizacao: `${dia}/${mes}/${ano}`,
      };
      return { quando, oab, numero, data, comunicacao: { ...comunicacao(numero, ordem), hash, ...dias } };
    }),
  );

  /** The gazette's service, as it answers over the network. */
  async function gazeta(endereco: string): Promise<Response> {
    const busca = new URL(endereco).searchParams;
    const [numero, oab] = [busca.get('numeroProcesso'), `${busca.get('numeroOab')}/${busca.get('ufOab')}`];
    const [inicio, fim] = ['Inicio', 'Fim'].map((ponta) => busca.get(`dataDisponibilizacao${ponta}`));
    const mudada = durante(diaDoTrimestre(), GAZETA_MUDADA);
    try {
      await responder(DJEN, numero ?? oab, 1500, !mudada);
    } catch (erro) {
      return new Response(null, { status: String(erro).includes('429') ? 429 : 503 });
    }
    const achadas = publicadas
      .filter((uma) => uma.quando <= agora() && (numero ? uma.numero === numero : uma.oab === oab))
      .filter(({ data }) => data >= (inicio ?? '') && data <= (fim ?? '9') && !durante(diaDoTrimestre(), GAZETA_VAZIA))
      .sort((a, b) => ordemDeTexto(b.data, a.data));
    const { json } = naGazeta(
      endereco,
      achadas.map((uma) => uma.comunicacao),
    );
    const items = mudada ? json.items.map((item) => ({ comunicacao: item })) : json.items;
    return Response.json({ ...json, items }, { headers: { 'x-ratelimit-limit': '20' } });
  }

  /** What the application calls answered for must have had an answer in its turn. */
  function exigirVerdade(): void {
    const exigir = (fonte: number, sobre: string) => {
      const idade = agora() - (respostas.get(`${fonte}|${sobre}`) ?? 0);
      if (idade > 36 * HORA)
        throw new Error(
          `Sem resposta de ${fonte} sobre ${sobre} há ${Math.round(idade / HORA)} h, e o aplicativo diz que sim: ${iso(agora())}`,
        );
    };
    for (const { numero, tribunal } of SEGUIDOS) {
      exigir(tribunal, numero);
      exigir(DJEN, numero);
    }
    for (let oab = 1000; oab < 1000 + INSCRICOES; oab++) exigir(DJEN, `${oab}/SP`);
  }

  return { agora, diaDoTrimestre, responder, gazeta, exigirVerdade };
}

type LadoDeFora = ReturnType<typeof criarLadoDeFora>;

function criarFontes(
  { agora, diaDoTrimestre, responder }: LadoDeFora,
  banco: ReturnType<typeof criarBanco>,
): OpcoesPesquisa {
  const falhou = async (numero: string) => ({ pendente: 'falhou' as const, mensagem: '', tribunal: 'TJSP', numero });
  const semFim = new Promise<never>(() => undefined);
  let aberta = '';
  return {
    labHabilitado: () => true,
    consultaRobo: criarFonteDoTribunal({
      robo: {
        disponivelPara: (numero) => MUNDO.get(numero)!.tribunal !== 2 || !durante(diaDoTrimestre(), JANELA_ABERTA),
        async consultar(numero) {
          const { tribunal, atos } = MUNDO.get(numero)!;
          // Now and then the page shows everything but the movements.
          const vazia = (Number(numero.slice(0, 7)) + diaDoTrimestre()) % 47 === 0;
          await responder(tribunal, numero, 12_000, !vazia);
          const movimentos = atos
            .filter(({ quando }) => quando <= agora() && !vazia)
            .map(({ quando, nomes: [nome] }) => ({ data: diaDe(quando), nome: nome! }));
          const lida = { tipo: 'processo' as const, numero, consultadoEm: iso(Date.now()) };
          if (tribunal !== 3) return { itens: [{ ...lida, fonte: 'TJSP — e-SAJ', movimentos }] };
          if (!durante(diaDoTrimestre(), SO_A_LISTA)) return { itens: [{ ...lida, fonte: 'TRF3 — PJe', movimentos }] };
          const fonte = 'TRF3 — PJe (resumo da consulta pública)';
          return { itens: [{ ...lida, fonte, leituraResumo: true, movimentos: movimentos.slice(-1) }] };
        },
      },
      interativa: { consultar: falhou },
      emFundo: { consultar: falhou },
      // The lawyer's window is about one lawsuit, and the others of its court give way to it.
      daVigia: {
        consultar(numero) {
          aberta ||= numero;
          return numero === aberta ? semFim : falhou(numero);
        },
      },
      banco,
      recentes: criarRecentes(),
    }),
    async consultaDatajud({ valor: numero }) {
      await responder(DATAJUD, numero, 2000);
      const { atos, atraso } = MUNDO.get(numero)!;
      const movimentos = atos
        .filter(({ quando }) => quando <= agora() - atraso)
        .map(({ quando, nomes: [, nome] }) => ({ data: iso(quando - 3 * HORA), nome, codigo: '1' }))
        .map((ato) => (diaDoTrimestre() < SEM_HORAS ? ato : { ...ato, data: ato.data.slice(0, 10) }))
        .reverse();
      const registro = { numero, tribunal: 'TJSP', alias: 'tjsp', grau: 'G1', assuntos: [], movimentos };
      return { itens: [registro], instancias: [], dica: '' } as unknown as ResultadoProfundo;
    },
    consultaBanco: banco.cache_item,
  };
}

/** Starts the application, with modules that remember nothing of the day before. */
export async function abrirEscritorio(pasta: string, fora: LadoDeFora) {
  const alertas = criarAlertas({
    pasta,
    avisar: ({ corpo }) => appendFileSync(join(pasta, 'avisos.log'), `${corpo}\n`),
  });
  const banco = criarBanco({ base: pasta, aoMudar: alertas.alertarMudancas });
  const fontes = criarFontes(fora, banco);
  const silencios = criarSilencios();
  const naoUsado = () => {
    throw new Error('Não usado');
  };
  const { iniciar, parar, atendentes } = criarMonitoramento({
    pasta,
    colecoes: COLECOES,
    escritorio: { processos: () => [], colaboradores: () => [], salvarTarefa: naoUsado },
    alertas,
    banco,
    pesquisar: (pedido, { origem }) => pesquisar(pedido, comOrigem(fontes, origem, silencios)),
    consultarDjen: (pedido, pagina) => djen(pedido, pagina, { semPressa: true }),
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
  for (const { numero } of SEGUIDOS) if (!seguidos.has(numero)) banco.monitorar(numero);
  const vigiadas = new Set((await atendentes.listarAcompanhamentos(pedido)).map(({ valor }) => valor));
  for (let oab = 1000; oab < 1000 + INSCRICOES; oab++) {
    if (!vigiadas.has(`${oab}/SP`))
      await atendentes.adicionarAcompanhamento(pedido, { tipo: 'oab', valor: `${oab}/SP` });
  }
  iniciar();
  return {
    conferencia: () => atendentes.conferencia(pedido),
    fechar: parar,
  };
}

/**
 * Lives through the quarter in a data folder, from where the last run was killed. What the desktop showed stands in
 * `avisos.log`, a line a notice; on how many days all was answered for by closing time, in `dias.log`. `carregar` loads
 * this module anew.
 */
export async function viver(
  pasta: string,
  carregar: () => Promise<{ abrirEscritorio: typeof abrirEscritorio }>,
): Promise<void> {
  const marcas = join(pasta, 'relogio.log');
  // A kill may have cut a line short.
  const ultima = existsSync(marcas)
    ? readFileSync(marcas, 'utf8')
        .match(/^\d{13}$/gm)
        ?.at(-1)
    : undefined;
  const tempo = simularTempo(Number(ultima ?? INICIO));
  const fora = criarLadoDeFora(tempo.agora);
  const { diaDoTrimestre } = fora;
  let primeiraAbertura = 0;
  globalThis.fetch = (endereco) => fora.gazeta(String(endereco));

  /** The application is open for the morning. */
  async function umDia(fim: number): Promise<void> {
    primeiraAbertura ||= tempo.agora();
    const { conferencia, fechar } = await (await carregar()).abrirEscritorio(pasta, fora);
    let foiCalmo = false;
    while (tempo.agora() < fim) {
      const doDia = tempo.agora() % DIA;
      tempo.errarRelogio(doDia - (INICIO % DIA) < 20 * MINUTO ? (RELOGIO_ERRADO[diaDoTrimestre()] ?? 0) : 0);
      await tempo.passarAte(tempo.agora() + 10 * MINUTO);
      appendFileSync(marcas, `\n${tempo.agora()}\n`);
      const lida = await conferencia();
      foiCalmo = conferidoAte(lida) !== '' && !lida.tribunais.calados;
      // A process that died took with it whom it had asked.
      if (foiCalmo && !(ultima && tempo.agora() < primeiraAbertura + 2 * DIA)) fora.exigirVerdade();
    }
    const { total, hoje } = (await conferencia()).processos;
    if (durante(diaDoTrimestre(), JANELA_ABERTA) && hoje < total) {
      throw new Error(`A janela de um tribunal parou a vigia: ${hoje} de ${total} processos conferidos`);
    }
    if (foiCalmo) appendFileSync(join(pasta, 'dias.log'), `${diaDoTrimestre()}\n`);
    fechar();
    tempo.esquecer();
  }

  for (;;) {
    const abertura = INICIO + diaDoTrimestre() * DIA;
    if (abertura >= INICIO + DIAS * DIA) break;
    const fechamento = abertura + HORAS_ABERTO * HORA;
    const fechado = diaDoTrimestre() % 7 > 4 || durante(diaDoTrimestre(), RECESSO);
    if (!fechado && tempo.agora() < fechamento) await umDia(fechamento);
    await tempo.passarAte(abertura + DIA);
  }
}

/** What the office must have been told by the end, each once: movements by their names, publications by their keys. */
export function oQueAconteceu() {
  return {
    /** By lawsuit, in either wording. */
    movimentos: SEGUIDOS.flatMap(({ numero, atos }) =>
      atos.filter(({ quando }) => quando >= INICIO).map(({ nomes }) => ({ numero, nomes })),
    ),
    publicacoes: Array.from(MUNDO.values()).flatMap(({ numero, publicacoes }) => publicacoes.map(() => numero)),
  };
}
