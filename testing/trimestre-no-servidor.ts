import type { ConsultaDeFonte, EntradaMonitor } from '../src/contracts/acompanhamento.js';
import type { FonteDoMonitor } from '../src/shared/server/monitor-do-servidor.js';

/**
 * For tests: a quarter of a team's office, as either office server lives it. Every half day the server is started anew. The
 * network is away for days, the gazette and the statistics change their answers, lawsuits come by copy, are typed wrong,
 * renumbered and restricted, and the office is suspended for two days.
 */

const HORA = 3_600_000;
const DIA = 24 * HORA;
const INICIO = Date.parse('2027-03-01T12:00:00.000Z');
const DIAS = 75;
/** Until the statistics know an act. */
const ATRASO = 13 * DIA;

type Mudar = (mudanca: Record<string, unknown>) => unknown;

export interface ServidorDoTrimestre {
  registrar(titulo: string, numeroCNJ: string, criadoEm: string): Mudar;
  copiar(numeroCNJ: string, criadoEm: string): unknown;
  mudarEscritorio(status: 'ativo' | 'suspenso'): unknown;
  conferir(consultas: Record<FonteDoMonitor, ConsultaDeFonte>, agora: number): Promise<unknown>;
  /** What the office was told. */
  contadas(): readonly { fonte: string; numero: string; titulo: string; data: string }[];
}

const ORDENS = [1, 2, 3, 4, 5, 6, 7, 9];
const numero = (ordem: number) => `${5_000_000 + ordem}-11.2026.8.13.0024`;
const ordemDe = (cnj: string) => ORDENS.find((ordem) => numero(ordem).replace(/\D/g, '') === cnj)!;
const iso = (momento: number) => new Date(momento).toISOString();

/** Each lawsuit has a publication every five days, since long before; the gazette may be a day late. */
const publicacoes = (ordem: number, ate: number) =>
  Array.from({ length: 40 + DIAS / 5 }, (_, vez) => {
    const quando = INICIO + (vez - 40) * 5 * DIA + ordem * 5 * HORA + 2 * HORA;
    const data = iso(quando - (vez % 3 ? 0 : DIA)).slice(0, 10);
    return { quando, data, chave: `${ordem}-${vez}`, titulo: `Intimação ${ordem}-${vez}` };
  }).filter(({ quando }) => quando <= ate);

/** Each act as the court writes it and as the statistics do. */
const ATOS = [
  ['Conclusos para despacho', 'Conclusão'],
  ['Expedição de mandado', 'Expedição de documento'],
  ['Julgado procedente o pedido', 'Procedência'],
] as const;

/** An act every day since long before; every tenth day another one of that name follows it. */
const atos = (ordem: number, ate: number) =>
  Array.from({ length: 20 + DIAS }, (_, vez) => {
    const quando = INICIO + (vez - 20) * DIA + ordem * 20 * 60_000;
    return [quando, ...(vez % 10 ? [] : [quando + 6.5 * HORA])].map((momento) => ({
      quando: momento,
      data: iso(momento),
      nomes: ATOS[(vez + ordem) % 3]!,
    }));
  })
    .flat()
    .filter(({ quando }) => quando <= ate);

/** Answers what the office was told and what it was to be told, of lawsuits 1 to 5, both in their order. */
export async function viverTrimestre(servidor: ServidorDoTrimestre, comTribunal: boolean) {
  let momento = INICIO;
  const dia = () => (momento - INICIO) / DIA;
  const entre = (de: number, ate: number) => dia() >= de && dia() < ate;
  const semRede = () => {
    if (entre(30, 36)) throw new Error('Sem internet');
  };
  /** The court gave lawsuit 3 the number 7. */
  const TROCA = INICIO + 20 * DIA;

  async function djen(cnj: string): Promise<EntradaMonitor[]> {
    semRede();
    const ordem = ordemDe(cnj);
    const todas = publicacoes(ordem === 7 ? 3 : ordem, momento);
    const deles = todas.filter(({ quando }) => (ordem === 3 ? quando < TROCA : ordem !== 7 || quando >= TROCA));
    return deles.map(({ quando: _quando, ...entrada }) => {
      if (entre(40, 42)) return { ...entrada, data: entrada.data.split('-').reverse().join('/') };
      return entre(42, 43) ? { ...entrada, data: '' } : entrada;
    });
  }
  /** The history goes along to the new number. */
  function atosDe(cnj: string, ate: number) {
    const ordem = ordemDe(cnj);
    return atos(ordem === 7 ? 3 : ordem, ordem === 3 ? Math.min(ate, TROCA) : ate);
  }
  async function tribunal(cnj: string): Promise<EntradaMonitor[]> {
    semRede();
    return atosDe(cnj, momento).map(({ data, nomes }, indice, todos) => {
      const segundo = todos[indice - 1]?.data.slice(0, 10) === data.slice(0, 10);
      return { titulo: nomes[0], data: data.slice(0, 10), chave: segundo ? '2' : '' };
    });
  }
  /** One day the statistics send everything again, with other hours. */
  const datajud = async (cnj: string): Promise<EntradaMonitor[]> =>
    atosDe(cnj, momento - ATRASO).map(({ quando, nomes }) => {
      const data = iso(quando + (dia() < 38 ? 0 : 60_000));
      return { titulo: nomes[1], data, chave: data };
    });

  const registrar = (ordem: number) => servidor.registrar(`Processo ${ordem}`, numero(ordem), iso(momento));
  const renumerar = (ordem: number) => ({ dados: { numeroCNJ: numero(ordem) } });
  registrar(1);
  // Typed wrong: number 9 is somebody else's.
  const errado = registrar(9);
  const renumerado = registrar(3);
  const restrito = registrar(5);
  servidor.copiar(numero(4), iso(momento));
  let deNovo: Mudar;
  const acontecimentos: Record<number, () => unknown> = {
    10: () => restrito({ visibilidade: 'restrito' }),
    12: () => errado(renumerar(2)),
    15: () => {
      deNovo = registrar(4);
    },
    24: () => renumerado(renumerar(7)),
    // For some hours the copy's new record has another number, and the copy is followed again.
    45.5: () => deNovo(renumerar(6)),
    46: () => deNovo(renumerar(4)),
    // A slip of some hours.
    50: () => restrito(renumerar(6)),
    50.5: () => restrito(renumerar(5)),
    55: () => servidor.mudarEscritorio('suspenso'),
    57: () => servidor.mudarEscritorio('ativo'),
  };
  for (; dia() < DIAS; momento += DIA / 2) {
    acontecimentos[dia()]?.();
    await servidor.conferir({ djen, datajud, tribunal }, momento);
  }

  const fim = momento - DIA / 2;
  const contadas = servidor.contadas().filter((contada) => ![6, 9].includes(ordemDe(contada.numero)));
  const daGazeta = contadas.filter(({ fonte }) => fonte === 'djen').map(({ titulo }) => titulo);
  const dosAtos = contadas
    .filter(({ fonte }) => fonte !== 'djen')
    .map((ato) => `${ordemDe(ato.numero) === 7 ? 3 : ordemDe(ato.numero)} ${ato.data.slice(0, 10)}`);
  const ateOnde = comTribunal ? fim : fim - ATRASO;
  const devidas = [1, 2, 3, 4, 5].flatMap((ordem) => [
    ...publicacoes(ordem, fim)
      .filter(({ quando }) => quando > INICIO)
      .map(({ titulo }) => titulo),
    ...atos(ordem, ateOnde)
      .filter(({ quando }) => quando > INICIO)
      .map(({ data }) => `${ordem} ${data.slice(0, 10)}`),
  ]);
  // While the copy stood in, its own readers were told: those of the new record may be others.
  const duasVezes = `4 ${iso(INICIO + 45 * DIA - (comTribunal ? 0 : ATRASO)).slice(0, 10)}`;
  return { contadas: [...daGazeta, ...dosAtos].sort(), devidas: [...devidas, duasVezes].sort() };
}
