/*
 * Keeps the list of what is watched and checks one entry at a time against the gazette. A check
 * reads the publications, sorts out those not yet known, hands them to `alertar` and only then
 * writes the outcome into the record. The stored list is read afresh before each write, since a
 * check waits for the network and the list may change meanwhile. Which checks are running is held
 * in memory only, by the object that `criarAcompanhamentos` returns.
 */
import { randomUUID } from 'node:crypto';
import {
  type AcompanhamentoDjen,
  MAXIMO_DE_ACOMPANHAMENTOS,
  type NovidadeDjen,
  type VerificacaoDjen,
} from '../../shared/consultation/monitoramento.js';
import { fmtDate, plural } from '../../shared/escrita.js';
import { classificar } from '../../shared/research/classificacao.js';
import { depoisDeSeguir } from '../../shared/research/depois-de-seguir.js';
import { comoRegistro, comoTexto, mensagemDe, ordemDeTexto } from '../../shared/texto.js';
import type { LoteDeNovidades } from './alertas-djen.js';
import type { Guardado } from './arquivo.js';
import { type ConsultarDjen, type LeituraDjen, lerDjen, ultimosDiasDe } from './leitura-djen.js';

// Lawsuits and lawyers' registrations that are watched in the national gazette (DJEN).

/** More than a busy lawyer has in the two weeks that a check reads: of one who has more, all that it brought stay. */
const MAX_VISTAS = 2000;
const INVALIDO = 'A lista do que é monitorado no DJEN está danificada. Restaure um backup.';

interface Opcoes {
  guardados: Guardado<readonly AcompanhamentoDjen[]>;
  consultarDjen: ConsultarDjen;
  /** Tells the news before they count as known, and answers how many nobody had heard of: when it fails, the next check finds them again. */
  alertar(lote: LoteDeNovidades): number;
  agora?: () => Date;
}

export type Acompanhamentos = ReturnType<typeof criarAcompanhamentos>;

export function criarAcompanhamentos({ guardados, consultarDjen, alertar, agora = () => new Date() }: Opcoes) {
  const emAndamento = new Set<string>();

  // One record that isn't recognised fails the whole reading. Every write here starts from this
  // reading, so a damaged list is never overwritten with what is left of it.
  function ler(): readonly AcompanhamentoDjen[] {
    const lista = guardados.ler();
    if (!lista.every(reconhecido)) throw new Error(INVALIDO);
    return lista;
  }

  function encontrar(id: string): AcompanhamentoDjen {
    const registro = ler().find((item) => item.id === id);
    if (!registro) throw new Error('Consulta não encontrada.');
    return registro;
  }

  /** Lays a check's outcome over the record as it stands now: others may have changed the list during the wait. */
  function anotar(id: string, mudanca: Partial<AcompanhamentoDjen>): AcompanhamentoDjen {
    // `encontrar` throws for a record that is gone, so a late outcome can't bring it back. No wait
    // stands between this reading and the writing below.
    const registro = { ...encontrar(id), ...mudanca };
    guardados.gravar(ler().map((item) => (item.id === id ? registro : item)));
    return registro;
  }

  async function consultar(id: string): Promise<VerificacaoDjen> {
    // Taken once, before the wait: the reading, the choice of news and both times in the record
    // rest on the same moment.
    const em = agora();
    const tentadoEm = em.toISOString();
    const anterior = encontrar(id);
    const leitura = await lerDjen(anterior, consultarDjen, em).catch((falha) => {
      const erro = mensagemDe(falha).slice(0, 240);
      const cobertura = 'Sem resposta: nada foi conferido.';
      // Only the failure is laid over the record. The signatures seen, the news and
      // `ultimaConsultaEm` stay as the last successful check left them, so the next one compares
      // with the same knowledge.
      anotar(id, { estado: 'Sem resposta', erro, cobertura, tentadoEm });
      throw new Error(`Nada foi conferido: ${erro}`, { cause: falha });
    });
    // One that was removed during the wait stays removed, and tells nothing.
    encontrar(id);
    // Compares with the record from before the wait. That holds because `verificar` admits no
    // second check of the same id, which could have changed the signatures meanwhile.
    const novidades = novidadesDe(anterior, leitura, tentadoEm);
    const origem = anterior.tipo === 'oab' ? `OAB ${anterior.valor}` : anterior.valor;
    const alertas = novidades.length ? alertar({ acompanhamentoId: id, origem, novidades }) : 0;
    return {
      registro: anotar(id, {
        ...resultadoDe(anterior, leitura, novidades),
        ultimaConsultaEm: em.toISOString(),
        tentadoEm,
      }),
      novidades,
      alertas,
      primeiraConsulta: anterior.primeiraConsulta,
      coberturaIncompleta: !leitura.completa,
    };
  }

  return {
    ler,

    adicionar(entrada: unknown): AcompanhamentoDjen {
      const dados = comoRegistro(entrada) ?? {};
      const { tipo, valor, uf = '' } = classificar(comoTexto(dados.tipo), comoTexto(dados.valor));
      if (tipo !== 'cnj' && tipo !== 'oab') {
        throw new Error('Informe um número CNJ ou uma OAB com a UF.');
      }
      const lista = ler();
      // The state counts too: the same registration number in two states makes two entries.
      if (lista.some((item) => item.tipo === tipo && item.valor === valor && item.uf === uf)) {
        throw new Error('Já está monitorado.');
      }
      // Lawsuits take no lawyer's place.
      if (lista.filter((item) => item.tipo === tipo).length >= MAXIMO_DE_ACOMPANHAMENTOS) {
        throw new Error('Já há OABs e processos demais monitorados. Remova um antes.');
      }
      const registro: AcompanhamentoDjen = {
        id: randomUUID(),
        tipo,
        valor,
        uf,
        criadoEm: agora().toISOString(),
        ultimaConsultaEm: null,
        ultimoResultado: 0,
        primeiraConsulta: true,
        assinaturasVistas: [],
        novidades: [],
        estado: 'Ainda não conferido',
        erro: '',
        cobertura: 'Ainda não conferido.',
      };
      guardados.gravar([...lista, registro]);
      return registro;
    },

    remover(entrada: unknown): true {
      const id = comoTexto(entrada);
      if (!/^[\da-f-]{36}$/i.test(id)) throw new Error('Registro inválido.');
      // Called for its error alone: without it, removing an unknown id would look like a success.
      encontrar(id);
      guardados.gravar(ler().filter((item) => item.id !== id));
      return true;
    },

    async verificar(entrada: unknown): Promise<VerificacaoDjen> {
      const id = comoTexto(entrada);
      if (emAndamento.has(id)) throw new Error('Esta consulta já está em andamento.');
      // Nothing waits between the test above and this line, so two calls for one id can't both get
      // through.
      emAndamento.add(id);
      try {
        // The `await` matters: without it `finally` would free the id as soon as the check began,
        // not when it ended.
        return await consultar(id);
      } finally {
        emAndamento.delete(id);
      }
    },
  };
}

function reconhecido(valor: unknown): boolean {
  const { id, tipo } = comoRegistro(valor) ?? {};
  return typeof id === 'string' && (tipo === 'cnj' || tipo === 'oab');
}

/**
 * On the first check, dated publications must pass `depoisDeSeguir`, and undated ones count as
 * news. Later, a publication is news if its key wasn't seen and its date lies after
 * `conhecidoAte`; an undated one is judged by its key alone.
 */
function novidadesDe(
  { primeiraConsulta, criadoEm, assinaturasVistas, conhecidoAte = '' }: AcompanhamentoDjen,
  { comunicacoes }: LeituraDjen,
  agora: string,
): readonly NovidadeDjen[] {
  const vistas = new Set(assinaturasVistas);
  return [...comunicacoes]
    .filter(([chave, { data }]) => {
      if (primeiraConsulta) return !data || depoisDeSeguir(data, criadoEm, agora);
      // Dates are compared as text, which follows the calendar when the year comes first. With
      // `conhecidoAte` at 2024-11-05, an unseen publication of that day is left out and one of
      // 2024-11-06 is news. An empty `conhecidoAte` leaves no dated one out.
      return !vistas.has(chave) && !(data && data <= conhecidoAte);
    })
    .map(([chave, { processo, tipo, orgao, data }]) => ({
      processo: processo.slice(0, 25),
      tipo: (tipo || 'Comunicação').slice(0, 120),
      orgao: orgao.slice(0, 160),
      data: data.slice(0, 20),
      chave,
    }));
}

function resultadoDe(
  { primeiraConsulta, assinaturasVistas, conhecidoAte, ultimosDias, novidades: anteriores }: AcompanhamentoDjen,
  leitura: LeituraDjen,
  novidades: readonly NovidadeDjen[],
): Partial<AcompanhamentoDjen> {
  const { inicio, fim, total, comunicacoes, continuacao } = leitura;
  // This check's keys come first, so the cut below drops those remembered longest. With 300
  // fetched and 1900 others remembered, 2200 become 2000 and the last 200 go; with 2500 fetched,
  // all 2500 stay. While there is a `continuacao`, nothing is cut.
  const vistas = [...new Set([...comunicacoes.keys(), ...assinaturasVistas])];
  const dias = ultimosDiasDe(leitura);
  // When the first check is incomplete, the oldest date it fetched becomes `conhecidoAte`, so that
  // older publications it missed aren't told as news later.
  const truncada = !leitura.completa;
  const semNovidades = primeiraConsulta ? 'Conferido pela primeira vez' : 'Sem novidades';
  const obtidos = `${plural(comunicacoes.size, 'publicação', 'publicações')}${truncada ? ' (a lista pode estar incompleta)' : ''}`;
  return {
    ultimoResultado: total,
    primeiraConsulta: false,
    assinaturasVistas: continuacao ? vistas : vistas.slice(0, Math.max(MAX_VISTAS, comunicacoes.size)),
    ultimosDias: dias.length ? dias : ultimosDias,
    incompleta: truncada,
    conhecidoAte: primeiraConsulta && truncada ? maisAntiga(comunicacoes.values()) : conhecidoAte,
    // Whoever takes them to the central finds them until others come.
    novidades: novidades.length ? novidades : anteriores,
    erro: '',
    estado: novidades.length ? 'Com novidades' : semNovidades,
    cobertura: `DJEN de ${fmtDate(inicio)} a ${fmtDate(fim)}: ${obtidos}.`,
  };
}

/**
 * Without publications the answer is an empty text, which as `conhecidoAte` holds nothing back.
 */
const maisAntiga = (comunicacoes: Iterable<{ data: string }>): string =>
  Array.from(comunicacoes, ({ data }) => data).sort(ordemDeTexto)[0] ?? '';
