import type { ConsultaDeFonte, RespostaDeFonte } from '../../contracts/acompanhamento.js';
import { agoraIso } from '../../shared/datas.js';
import { criarRelogio, umaPorVez } from '../../shared/passadas.js';
import { criarSilencios } from '../../shared/research/silencios.js';
import type { FonteDoMonitor } from '../../shared/server/monitor-do-servidor.js';
import { mensagemDe } from '../../shared/texto.js';
import { exigirModulo } from '../contas/sessoes.js';
import type { Banco } from '../transacao.js';
import * as alvos from './alvos.js';
import { andamentos, desler, exigirLeitor, ler, marcaDoPainel, obterAlerta, painel } from './leitura.js';
import { criarResumos, type IADoServidor } from './resumos.js';
import type { Alvo } from './tabelas.js';
import { criarTarefa } from './triagem.js';

/** What the operator decided; read at every use. */
interface AjustesDoMonitor {
  readonly ativo: boolean;
  /** Whether courts' own pages are read. */
  readonly tribunalAtivo: boolean;
  /** Whether new alerts are summarised without anybody asking. */
  readonly resumosAtivos: boolean;
  readonly provedorIA?: string;
}

/** What the monitor reaches outside the server. */
export interface MeiosDoMonitor {
  ajustes: AjustesDoMonitor;
  consultas: Readonly<Record<FonteDoMonitor, ConsultaDeFonte>>;
  /** Whether the court statistics may be used here. */
  datajudHabilitado(): boolean;
  /** Whether the court of a number can be read by a program. */
  temRobo(numero: string): boolean;
  ia?: IADoServidor;
}

interface Opcoes extends MeiosDoMonitor {
  db: Banco;
  agora?: () => string;
  /** From a success until the source is asked again. */
  intervaloMs?: number;
}

type Resultado = { fonte: FonteDoMonitor } & (alvos.Guardado | { bloqueado: true } | { falha: string });

const MINUTO = 60_000;
const HORA = 60 * MINUTO;

/** Each court is a source of its own. The database reckons the same. */
const quemResponde = ({ fonte, numero }: Alvo): string =>
  fonte === 'tribunal' ? `tribunal ${numero.slice(13, 16)}` : fonte;
const QUEM_RESPONDE = "CASE fonte WHEN 'tribunal' THEN 'tribunal ' || substr(numero, 14, 3) ELSE fonte END";

const entre = (valor: number, minimo: number, maximo: number): number => Math.min(maximo, Math.max(minimo, valor));

/**
 * Follows the lawsuits of every office in the public sources, whether anybody's desktop is on or not. The first answer of
 * a source says what was there already; every entry that comes later is told once.
 */
export function criar({ db, ajustes, consultas, ia, agora = agoraIso, intervaloMs, ...meios }: Opcoes) {
  const intervalo = entre(intervaloMs || 6 * HORA, MINUTO, 24 * HORA);
  const resumos = criarResumos({ db, ia, provedor: () => ajustes.provedorIA, agora });
  const silencios = criarSilencios();

  const daqui = (em: string, ms: number): string => new Date(Date.parse(em) + ms).toISOString();

  function ligada(fonte: FonteDoMonitor): boolean {
    if (fonte === 'tribunal') return ajustes.tribunalAtivo;
    return fonte === 'djen' || meios.datajudHabilitado();
  }

  const situacao = () => ({
    ativo: ajustes.ativo,
    resumos: ajustes.provedorIA === 'ollama',
    ligada,
    agora: agora(),
  });

  const sincronizar = (so?: string): number =>
    alvos.sincronizar(db, agora(), (numero) => ajustes.tribunalAtivo && meios.temRobo(numero), so);

  /** Lawsuits that were just entered are followed from now on: until the next round their pages would say that they aren't. */
  function notarProcessos(so?: string): void {
    try {
      if (ajustes.ativo) sincronizar(so);
    } catch (causa) {
      console.error('Monitoramento 006:', mensagemDe(causa));
    }
  }

  function baseline(alvo: Alvo, entradas: RespostaDeFonte): alvos.Guardado {
    const em = agora();
    return alvos.baseline(db, alvo, entradas, { em, proxima: daqui(em, intervalo) });
  }

  async function executarUma(alvo: Alvo): Promise<Resultado> {
    const { fonte } = alvo;
    if (!ligada(fonte)) return { fonte, bloqueado: true };
    try {
      const entradas = await silencios.ouvir(quemResponde(alvo), () => consultas[fonte](alvo.numero));
      if (!Array.isArray(entradas)) throw new Error('Resposta da fonte fora do formato esperado');
      return { fonte, ...(db.open ? baseline(alvo, entradas) : { novos: 0, descartado: true }) };
    } catch (causa) {
      if (db.open) alvos.falha(db, alvo, causa, agora(), intervalo);
      return { fonte, falha: mensagemDe(causa).slice(0, 200) };
    }
  }

  function devidos(limite: number, forcar: boolean): Alvo[] {
    const fontes = (['datajud', 'djen', 'tribunal'] as const).filter(ligada);
    const calados = silencios.calados();
    const em = agora();
    // Nothing is ever put off by more than a day: what waits longer was written by a clock that ran ahead. A new lawsuit
    // goes before thousands of others, but only once: some are never shown by their court.
    return db
      .prepare<(string | number)[], Alvo>(
        `SELECT * FROM monitor006_alvos WHERE fonte IN (${fontes.map(() => '?')}) AND ${QUEM_RESPONDE} NOT IN (${calados.map(() => '?')})
           AND (? OR proxima_consulta <= ? OR proxima_consulta > ?)
         ORDER BY baseline OR falhas, proxima_consulta LIMIT ?`,
      )
      .all(...fontes, ...calados, Number(forcar), em, daqui(em, 24 * HORA), entre(limite, 1, 50));
  }

  const varrer = umaPorVez(async ({ limite = 20, forcar = false } = {}) => {
    if (!ajustes.ativo)
      return {
        ativo: false,
        razao: 'As consultas automáticas estão desligadas. Peça a quem cuida do servidor que as ligue',
      } as const;
    sincronizar();
    const resultados: Resultado[] = [];
    for (const alvo of devidos(limite, forcar)) {
      if (relogio.parado()) break;
      if (!silencios.calados().includes(quemResponde(alvo))) resultados.push(await executarUma(alvo));
    }
    if (ajustes.resumosAtivos) await resumos.resumirNovos(() => !relogio.parado());
    return {
      ativo: true,
      alvosExaminados: resultados.length,
      novos: resultados.reduce((soma, resultado) => soma + ('novos' in resultado ? resultado.novos : 0), 0),
      falhas: resultados.filter((resultado) => 'falha' in resultado).length,
      resultados,
    } as const;
  });

  const relogio = criarRelogio({
    intervaloMs: MINUTO,
    primeiraEmMs: 0,
    fazer: () => varrer(),
    aviso: 'Monitoramento 006:',
  });

  return {
    sincronizar,
    notarProcessos,
    varrer,
    executarUma,
    baseline,
    iniciar: relogio.iniciar,
    /** A source that is being asked is still waited for; what it answers counts no more once the database is closed. */
    parar: relogio.parar,

    painel: (token: string) => painel(db, token, situacao()),
    marcaDoPainel: (token: string) => marcaDoPainel(db, token, situacao()),
    andamentos: (token: string, processoId: string) => andamentos(db, token, processoId, ajustes.ativo),
    ler: (token: string, id: string) => ler(db, token, id, agora()),
    desler: (token: string, id: string) => desler(db, token, id),
    criarTarefa: (token: string, id: string) => criarTarefa(db, token, id),
    async resumir(token: string, id: string): Promise<{ resumoIA: string; aviso: string }> {
      const leitor = exigirLeitor(db, token);
      exigirModulo(leitor.vinculo, 'ia', 'utilizar', 'Peça ao gerente do escritório o acesso à IA');
      const alerta = obterAlerta(db, leitor, id);
      if (!alerta.resumo_ia) return resumos.resumirEvento(alerta);
      return { resumoIA: alerta.resumo_ia, aviso: 'Resumo de IA: confira o texto na fonte oficial.' };
    },
  };
}

export type Monitor = ReturnType<typeof criar>;
