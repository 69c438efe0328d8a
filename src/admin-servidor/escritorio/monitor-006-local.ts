import { randomUUID } from 'node:crypto';
import {
  type ConsultaDeFonte,
  conferir,
  dataDaFonte,
  desdeQuandoAvisar,
  escolherAlertas,
  esperaApos,
  maisNovosAntes,
  maisRecentes,
  primeiroNumero,
  prioridadeDe,
  type RespostasDoProcesso,
} from '../../contracts/acompanhamento.js';
import { comparar, type EntradaGuardada } from '../../contracts/leitura-do-monitor.js';
import { erro } from '../../http/recusa.js';
import { criarRelogio, umaPorVez } from '../../shared/passadas.js';
import { criarSilencios } from '../../shared/research/silencios.js';
import type { AndamentosDoProcesso, FonteDoMonitor, PainelMonitor } from '../../shared/server/monitor-do-servidor.js';
import { comoRegistro, comoTexto, mensagemDe, ordemDeTexto } from '../../shared/texto.js';
import type { ContaOperacional, EstadoAdministrativo, RegistroLocal } from '../estado.js';
import { membroAtivo, permitido } from './membros.js';
import { dados, detalharDado } from './registros.js';

/** Follows the lawsuits of this computer's offices, as the central server does, while the service runs. */

type Fonte = Extract<FonteDoMonitor, 'datajud' | 'djen'>;
const FONTES: readonly Fonte[] = ['datajud', 'djen'];

interface Alvo {
  /** Office, lawsuit and source. */
  key: string;
  escritorioId: string;
  processoId: string;
  numero: string;
  fonte: Fonte;
  /** Whether the source has been read once: only what comes later is news. */
  baseline: boolean;
  proxima: string;
  ultimaConsulta: string | null;
  ultimaFalha: string;
  falhas: number;
}

interface Evento {
  id: string;
  key: string;
  escritorioId: string;
  processoId: string;
  fonte: Fonte;
  numero: string;
  titulo: string;
  dataEvento: string;
  detalhes: string;
  assinatura: string;
  detectadoEm: string;
  notificavel: boolean;
}

interface Secao {
  alvos: Alvo[];
  eventos: Evento[];
  /** Without a moment somebody took it back: he has still to read it. */
  leituras: { usuarioId: string; eventoId: string; em: string }[];
}

const LISTAS = ['alvos', 'eventos', 'leituras'] as const;

function abrir(estado: EstadoAdministrativo): Secao {
  estado.monitor006local ??= { alvos: [], eventos: [], leituras: [] };
  const secao = estado.monitor006local as Secao;
  if (!LISTAS.every((lista) => Array.isArray(secao[lista]))) throw new Error('Dados do monitor local inválidos');
  return secao;
}

/** The number by which the courts know a lawsuit; empty when it has none. */
export function numero(processo: Partial<RegistroLocal>): string {
  const campos = comoRegistro(processo.conteudo ?? processo.dados) ?? {};
  return primeiroNumero([
    campos.numeroCNJ,
    campos.numeroCnj,
    campos.numeroProcesso,
    campos.cnj,
    comoRegistro(processo)?.numero,
  ]);
}

export interface MeiosDoMonitorLocal {
  ajustes: { readonly ativo: boolean };
  consultas: Readonly<Record<Fonte, ConsultaDeFonte>>;
  datajudHabilitado(): boolean;
}

interface Opcoes extends MeiosDoMonitorLocal {
  state: EstadoAdministrativo;
  salvar(): void;
  /** From a success until the source is asked again. */
  periodo?: number;
  agora?: () => number;
}

const MINUTO = 60_000;
const MAXIMO = { porVez: 30, mostrados: 80, movimentacoes: 150 };

const ehCopiaDoEscritorio = (copia: RegistroLocal, novo: RegistroLocal): boolean =>
  Boolean(copia.origem) && !novo.origem && copia.escritorioId === novo.escritorioId;

/**
 * Copies don't change: what still counts is registered anew. From the first answer for the new record on, a source tells its
 * news there, where whoever sees the copy must see them too.
 */
const substitui = (novo: RegistroLocal, copia: RegistroLocal): boolean =>
  ehCopiaDoEscritorio(copia, novo) && (novo.visibilidade !== 'restrito' || !copia.acessos?.some(({ ler }) => ler));

const comoGuardada = ({ dataEvento, notificavel, ...evento }: Evento): EntradaGuardada => ({
  ...evento,
  data: dataEvento,
  contada: notificavel,
});

/** By lawsuit, whose sources stand side by side. A copy that was registered anew may still ask one, and counts there. */
function respostasDe(alvos: readonly Alvo[]): RespostasDoProcesso[] {
  const noDiario = new Set(alvos.filter(({ fonte }) => fonte === 'djen').map(({ processoId }) => processoId));
  const processos = new Map<string, RespostasDoProcesso>();
  for (const { processoId, fonte, ultimaConsulta, ultimaFalha } of alvos) {
    if (!noDiario.has(processoId)) continue;
    const nenhuma = { datajud: null, djen: null, tribunal: null, falhou: false, djenFalhou: false };
    const { falhou, djenFalhou, ...respostas } = processos.get(processoId) ?? nenhuma;
    const emVao = ultimaFalha !== '';
    processos.set(processoId, {
      ...respostas,
      [fonte]: ultimaConsulta,
      falhou: falhou || emVao,
      djenFalhou: djenFalhou || (emVao && fonte === 'djen'),
    });
  }
  return [...processos.values()];
}

export function criar({ state, salvar, ajustes, consultas, datajudHabilitado, ...opcoes }: Opcoes) {
  const { periodo = 6 * 60 * MINUTO, agora = Date.now } = opcoes;
  /** Looked up at each use: a state that couldn't be saved goes back to the last one. */
  const secao = () => abrir(state);
  secao();

  const carimbo = (daqui = 0): string => new Date(agora() + daqui).toISOString();
  const silencios = criarSilencios();
  const ligada = (fonte: Fonte): boolean => fonte === 'djen' || datajudHabilitado();
  const disponivel = (fonte: Fonte): boolean => ligada(fonte) && !silencios.calados().includes(fonte);
  /** Nothing is ever put off by more than a day: what waits longer was written by a clock that ran ahead. */
  const devida = ({ proxima }: Alvo): boolean => proxima <= carimbo() || proxima > carimbo(24 * 60 * MINUTO);

  /** A new lawsuit goes before all others, but only once: some are never found. */
  const jaPedida = ({ baseline, falhas }: Alvo): boolean => baseline || falhas > 0;

  const processoDe = ({ processoId }: Pick<Alvo, 'processoId'>): RegistroLocal | undefined =>
    state.operacional.processos.find(({ id }) => id === processoId);

  /** Of a copy, what its new record told while it took its place; of a new record, what its copy had told until then. */
  function doOutro({ processoId, numero: cnj, baseline }: Alvo): Evento[] {
    const este = processoDe({ processoId });
    return secao().eventos.filter((evento) => {
      if (evento.numero !== cnj || evento.processoId === processoId) return false;
      const outro = processoDe(evento);
      if (!este || !outro) return false;
      if (este.origem) return substitui(outro, este);
      return !baseline && ehCopiaDoEscritorio(outro, este) && evento.detectadoEm < este.criadoEm;
    });
  }

  /** Answers whether anything is followed otherwise than before. */
  function sincronizar(): boolean {
    const ativos = new Set(state.comercial.escritorios.filter(({ status }) => status === 'ativo').map(({ id }) => id));
    const anteriores = secao().alvos;
    const atuais = new Map(anteriores.map((alvo) => [alvo.key, alvo]));
    // The latest are at the end.
    const contadas = new Map(secao().eventos.map(({ key, numero, detectadoEm }) => [`${key}|${numero}`, detectadoEm]));
    const alvos: Alvo[] = [];
    const respondidos = new Map<string, RegistroLocal>();
    // The copies come last: by then all new records are followed.
    for (const processo of state.operacional.processos.toSorted((a, b) => Number(!!a.origem) - Number(!!b.origem))) {
      const { id: processoId, escritorioId } = processo;
      const cnj = ativos.has(escritorioId) && numero(processo);
      if (!cnj) continue;
      for (const fonte of FONTES) {
        const novo = respondidos.get(`${escritorioId}|${fonte}|${cnj}`);
        if (novo && substitui(novo, processo)) continue;
        const key = `${escritorioId}|${processoId}|${fonte}`;
        const atual = atuais.get(key);
        // A number that comes back, after a slip or a suspension, goes on where it was.
        const contada = contadas.get(`${key}|${cnj}`) ?? null;
        const alvo: Alvo =
          atual?.numero === cnj
            ? atual
            : {
                ...{
                  key,
                  escritorioId,
                  processoId,
                  numero: cnj,
                  fonte,
                  proxima: carimbo(),
                  ultimaFalha: '',
                  falhas: 0,
                },
                baseline: contada !== null,
                ultimaConsulta: contada,
              };
        alvos.push(alvo);
        const respondido = alvo.baseline && !processo.origem && novo?.visibilidade !== 'escritorio';
        if (respondido) respondidos.set(`${escritorioId}|${fonte}|${cnj}`, processo);
      }
    }
    secao().alvos = alvos;
    return alvos.length !== anteriores.length || alvos.some((alvo) => atuais.get(alvo.key) !== alvo);
  }

  /** The same after a wait: a change that couldn't be saved meanwhile has put other objects in the place of all. */
  const agoraDe = (pedido: Alvo): Alvo | undefined =>
    secao().alvos.find((alvo) => alvo.key === pedido.key && alvo.numero === pedido.numero);

  /** Stores what a source told and answers how much of it is news. */
  async function consultar(pedido: Alvo): Promise<number> {
    const entradas = await silencios.ouvir(pedido.fonte, () => consultas[pedido.fonte](pedido.numero));
    if (!Array.isArray(entradas)) throw new Error('Resposta processual incompleta');
    const alvo = agoraDe(pedido);
    if (!alvo) return 0;
    const { key, escritorioId, processoId, fonte, numero: cnj } = alvo;
    const em = carimbo();
    const doProcesso = secao().eventos.filter((evento) => evento.processoId === processoId);
    const este = processoDe(alvo);
    const daCopia = doOutro(alvo);
    // Its copy may have been followed long before: then it goes on where that was when it was registered.
    const cadastros = state.operacional.processos.filter(
      (um) => um === este || (este && ehCopiaDoEscritorio(um, este) && numero(um) === cnj),
    );
    const copias = new Set(alvo.baseline ? [] : cadastros.map(({ id }) => id));
    const deAntes = ({ processoId: id, ultimaConsulta }: Alvo) =>
      copias.has(id) && este && ultimaConsulta && ultimaConsulta < este.criadoEm;
    const respostas = secao().alvos.filter((um) => um.baseline && (um.processoId === processoId || deAntes(um)));
    const [seguidoEm = ''] = cadastros.map((um) => um.criadoEm).sort(ordemDeTexto);
    const { ineditas, renovadas } = comparar({
      ...{ fonte, numero: cnj, entradas, seguidoEm, agora: em },
      guardadas: doProcesso.map(comoGuardada),
      daCopia: daCopia.map(comoGuardada),
      respostas: Object.fromEntries(
        respostas
          .toSorted((a, b) => Number(a.processoId === processoId) - Number(b.processoId === processoId))
          .map((um) => [um.fonte, um.ultimaConsulta]),
      ),
    });
    const atuais = new Map(renovadas);
    for (const evento of doProcesso) {
      if (evento.key === key) evento.assinatura = atuais.get(evento.assinatura) ?? evento.assinatura;
    }
    for (const { entrada, nova, assinatura } of ineditas) {
      secao().eventos.push({
        id: randomUUID(),
        key,
        escritorioId,
        processoId,
        fonte,
        numero: cnj,
        titulo: comoTexto(entrada.titulo).slice(0, 250) || 'Movimentação',
        dataEvento: comoTexto(entrada.data).slice(0, 35),
        detalhes: comoTexto(entrada.detalhes).slice(0, 1_000),
        assinatura,
        detectadoEm: em,
        notificavel: nova,
      });
    }
    Object.assign(alvo, { baseline: true, ultimaConsulta: em, ultimaFalha: '', falhas: 0, proxima: carimbo(periodo) });
    return ineditas.filter(({ nova }) => nova).length;
  }

  const tick = umaPorVez(async ({ forcar = false, limite = 12 } = {}) => {
    if (!ajustes.ativo) return { ativo: false } as const;
    const contagem = { ativo: true as const, realizados: 0, novos: 0, erros: 0 };
    const mudou = sincronizar();
    const fila = secao()
      .alvos.filter((alvo) => (forcar || devida(alvo)) && disponivel(alvo.fonte))
      .sort((a, b) => Number(jaPedida(a)) - Number(jaPedida(b)) || Date.parse(a.proxima) - Date.parse(b.proxima))
      .slice(0, Math.max(0, Math.min(MAXIMO.porVez, limite)));
    for (const pedido of fila) {
      if (relogio.parado()) break;
      if (!disponivel(pedido.fonte)) continue;
      contagem.realizados++;
      try {
        contagem.novos += await consultar(pedido);
      } catch (causa) {
        contagem.erros++;
        const alvo = agoraDe(pedido) ?? pedido;
        alvo.falhas++;
        alvo.ultimaFalha = (mensagemDe(causa) || 'A fonte não respondeu').slice(0, 180);
        alvo.proxima = carimbo(esperaApos(alvo.falhas));
      }
      salvar();
    }
    // The whole office lies in one file, and every window waits while it is written.
    if (mudou && !fila.length) salvar();
    return contagem;
  });

  const relogio = criarRelogio({ intervaloMs: MINUTO, primeiraEmMs: 0, fazer: () => tick(), aviso: 'Monitor local:' });

  /**
   * What the gazette had of lawsuits that were registered lately, by the names of those that somebody sees. One that
   * is registered anew from its copy is long known in the office.
   */
  function publicadosAntes(nomes: ReadonlyMap<string, string>): PainelMonitor['publicadosAntes'] {
    const desde = desdeQuandoAvisar(carimbo());
    const novos = new Map(
      state.operacional.processos
        .filter(({ id, origem, criadoEm }) => !origem && criadoEm >= desde && nomes.has(id))
        .map((processo) => [processo.id, processo]),
    );
    const copias = new Set(state.operacional.processos.filter(({ origem }) => origem).map(({ id }) => id));
    const naCopia = new Map(
      secao()
        .eventos.filter(({ processoId }) => copias.has(processoId))
        // The first one decides, and the latest are at the end.
        .map(({ escritorioId, numero: cnj, detectadoEm }) => [escritorioId + cnj, detectadoEm] as const)
        .reverse(),
    );
    const publicados = secao().eventos.flatMap(
      ({ escritorioId, processoId, fonte, notificavel, numero: cnj, dataEvento }) => {
        const processo = novos.get(processoId);
        if (!processo || fonte !== 'djen' || notificavel || cnj !== numero(processo)) return [];
        const { criadoEm: cadastradoEm } = processo;
        if ((naCopia.get(escritorioId + cnj) ?? cadastradoEm) < cadastradoEm) return [];
        return [{ registroId: processoId, processo: nomes.get(processoId)!, data: dataEvento, cadastradoEm }];
      },
    );
    return maisNovosAntes(publicados, carimbo());
  }

  function painel(conta: ContaOperacional): PainelMonitor {
    const membro = membroAtivo(state, conta);
    if (!membro || !permitido(membro, 'processos', 'visualizar'))
      erro('Peça ao gerente do escritório o acesso aos processos', 403);
    const nomes = new Map(dados(state, conta, 'processos').registros.map(({ id, titulo }) => [id, titulo]));
    const { leituras } = secao();
    const marcados = leituras.filter(({ usuarioId }) => usuarioId === conta.id);
    const dele = new Map(marcados.map(({ eventoId, em }) => [eventoId, em !== '']));
    // What colleagues had done with before he joined them is no work of his. A reading that is dated before the news itself
    // was dated by a clock that was behind, and is only its reader's.
    const entrou = membro.vinculo.ativadoEm ?? membro.vinculo.criadoEm;
    const deAntes = new Map(leituras.filter(({ em }) => em && em < entrou).map(({ eventoId, em }) => [eventoId, em]));
    const alertas = secao()
      .eventos.filter(({ notificavel, processoId }) => notificavel && nomes.has(processoId))
      .map((evento) => ({
        id: evento.id,
        registroId: evento.processoId,
        processo: nomes.get(evento.processoId),
        numero: evento.numero,
        fonte: evento.fonte,
        titulo: evento.titulo,
        dataEvento: evento.dataEvento,
        detectadoEm: evento.detectadoEm,
        lido: dele.get(evento.id) ?? (deAntes.get(evento.id) ?? '') >= evento.detectadoEm,
        resumoIA: '',
        tarefaId: '',
        prioridadeTriagem: prioridadeDe(evento.titulo),
      }))
      .sort(
        (a, b) =>
          ordemDeTexto(b.detectadoEm, a.detectadoEm) ||
          ordemDeTexto(dataDaFonte(b.dataEvento), dataDaFonte(a.dataEvento)),
      );
    const alvos = secao().alvos.filter(({ processoId }) => nomes.has(processoId));
    return {
      ativo: ajustes.ativo,
      resumos: false,
      modo: 'Conferido com o Vestorin aberto',
      alvos: alvos.map((alvo) => ({
        registroId: alvo.processoId,
        numero: alvo.numero,
        fonte: alvo.fonte,
        ultimaConsulta: alvo.ultimaConsulta,
        ultimaFalha: alvo.ultimaFalha,
        proximaConsulta: alvo.proxima,
        baseline: alvo.baseline,
        habilitada: ligada(alvo.fonte),
      })),
      conferencia: conferir(respostasDe(alvos), carimbo()),
      eventos: escolherAlertas(alertas, MAXIMO.mostrados),
      naoLidos: alertas.filter(({ lido }) => !lido).length,
      publicadosAntes: publicadosAntes(nomes),
      fonte: 'DataJud (CNJ) e DJEN: confira na fonte oficial.',
    };
  }

  function anotarLeitura(conta: ContaOperacional, id: string, em: string): void {
    const { registros } = dados(state, conta, 'processos');
    const evento = secao().eventos.find((um) => um.id === id);
    if (!registros.some((registro) => registro.id === evento?.processoId)) erro('Evento não encontrado', 404);
    const { leituras } = secao();
    const feita = leituras.find(({ usuarioId, eventoId }) => usuarioId === conta.id && eventoId === id);
    if (!feita) leituras.push({ usuarioId: conta.id, eventoId: id, em });
    else if (!feita.em !== !em) feita.em = em;
    salvar();
  }

  return {
    tick,
    /** Lawsuits that were just entered are followed from now on: until the next round their pages would say that they aren't. */
    notarProcessos(): void {
      if (ajustes.ativo) sincronizar();
    },
    painel,
    iniciar: relogio.iniciar,
    parar: relogio.parar,
    ler(conta: ContaOperacional, id: string): { lido: true } {
      anotarLeitura(conta, id, carimbo());
      return { lido: true };
    },
    desler(conta: ContaOperacional, id: string): { lido: false } {
      anotarLeitura(conta, id, '');
      return { lido: false };
    },
    andamentos(conta: ContaOperacional, processoId: string): AndamentosDoProcesso {
      const registro = detalharDado(state, conta, 'processos', processoId);
      const alvos = secao().alvos.filter((alvo) => alvo.processoId === processoId);
      const atuais = new Set(alvos.map((alvo) => `${alvo.fonte}|${alvo.numero}`));
      const movimentacoes = secao()
        .eventos.filter((evento) => evento.processoId === processoId)
        // A copy keeps its number, and isn't followed any more once it was registered anew.
        .filter(({ fonte, numero: cnj }) => atuais.has(`${fonte}|${cnj}`) || Boolean(registro.origem))
        .map(({ titulo, dataEvento, fonte, detectadoEm }) => ({ titulo, data: dataEvento, fonte, detectadoEm }));
      return {
        processoId,
        ativo: ajustes.ativo,
        alvos,
        total: movimentacoes.length,
        movimentacoes: maisRecentes(movimentacoes, MAXIMO.movimentacoes),
      };
    },
  };
}

export type MonitorLocal = ReturnType<typeof criar>;
