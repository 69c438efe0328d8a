import { expect, test } from 'vitest';
import { escritorioNoServidor } from '../../../testing/escritorio-no-servidor.js';
import type { EntradaMonitor } from '../../contracts/acompanhamento.js';
import { importarLegado } from '../registros/legado.js';
import { atualizarRegistro, criarRegistro } from '../registros/registros.js';
import { criar } from './monitoramento-006.js';

const HORA = 3_600_000;
const DIA = 24 * HORA;
const INICIO = Date.parse('2027-03-01T12:00:00.000Z');
const DIAS = 75;

const numero = (ordem: number) => `${5_000_000 + ordem}-11.2026.8.13.0024`;
const digitos = (ordem: number) => numero(ordem).replace(/\D/g, '');

/** Each lawsuit has a publication every five days, since long before; the gazette may be a day late. */
const publicacoes = (ordem: number, ate: number) =>
  Array.from({ length: 40 + DIAS / 5 }, (_, vez) => {
    const quando = INICIO + (vez - 40) * 5 * DIA + ordem * 5 * HORA + 2 * HORA;
    const data = new Date(quando - (vez % 3 ? 0 : DIA)).toISOString().slice(0, 10);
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
      data: new Date(momento).toISOString(),
      nomes: ATOS[(vez + ordem) % 3]!,
    }));
  })
    .flat()
    .filter(({ quando }) => quando <= ate);

test('a quarter on the server tells each publication and each act once', async () => {
  const { db, helena, escritorioId } = escritorioNoServidor();
  let momento = INICIO;
  const agora = () => new Date(momento).toISOString();
  const dia = () => (momento - INICIO) / DIA;
  const entre = (de: number, ate: number) => dia() >= de && dia() < ate;

  async function djen(cnj: string): Promise<EntradaMonitor[]> {
    if (entre(30, 36)) throw new Error('Sem internet');
    const ordem = [1, 2, 3, 4, 5, 6, 7, 9].find((uma) => digitos(uma) === cnj)!;
    // The court gave lawsuit 3 the number 7 on the twentieth day.
    const todas = publicacoes(ordem === 7 ? 3 : ordem, momento);
    const troca = INICIO + 20 * DIA;
    const dele = todas.filter(({ quando }) => (ordem === 3 ? quando < troca : ordem !== 7 || quando >= troca));
    return dele.map(({ quando: _quando, ...entrada }) => {
      if (entre(40, 42)) return { ...entrada, data: entrada.data.split('-').reverse().join('/') };
      return entre(42, 43) ? { ...entrada, data: '' } : entrada;
    });
  }
  /** The court's page keeps the whole history when a lawsuit gets another number. */
  const doTribunal = (cnj: string, atraso: number) => {
    const ordem = [1, 2, 3, 4, 5, 6, 7, 9].find((uma) => digitos(uma) === cnj)!;
    const ate = momento - atraso;
    return atos(ordem === 7 ? 3 : ordem, ordem === 3 ? Math.min(ate, INICIO + 20 * DIA) : ate);
  };
  async function tribunal(cnj: string): Promise<EntradaMonitor[]> {
    if (entre(30, 36)) throw new Error('Sem internet');
    return doTribunal(cnj, 0).map(({ data, nomes }, indice, todos) => {
      const segundo = todos[indice - 1]?.data.slice(0, 10) === data.slice(0, 10);
      return { titulo: nomes[0], data: data.slice(0, 10), chave: segundo ? '2' : '' };
    });
  }
  const datajud = async (cnj: string): Promise<EntradaMonitor[]> =>
    doTribunal(cnj, 13 * DIA).map(({ data, nomes }) => ({ titulo: nomes[1], data, chave: data }));
  const ligar = () =>
    criar({
      db,
      agora,
      ajustes: { ativo: true, tribunalAtivo: true, resumosAtivos: false },
      consultas: { djen, datajud, tribunal },
      datajudHabilitado: () => true,
      temRobo: () => true,
    });
  const carimbar = (id: string) => db.prepare('UPDATE registros SET criado_em = ? WHERE id = ?').run(agora(), id);
  const registrar = (ordem: number) => {
    const dados = { titulo: `Processo ${ordem}`, dados: { numeroCNJ: numero(ordem) } };
    const { id } = criarRegistro(db, helena.token, 'processos', dados);
    carimbar(id);
    return (mudanca: Record<string, unknown>) => atualizarRegistro(db, helena.token, 'processos', id, mudanca);
  };
  const renumerar = (ordem: number) => ({ dados: { numeroCNJ: numero(ordem) } });
  const situacao = (status: string) =>
    db.prepare('UPDATE escritorios SET status = ? WHERE id = ?').run(status, escritorioId);

  registrar(1);
  // Typed wrong: number 9 is somebody else's.
  const errado = registrar(9);
  const renumerado = registrar(3);
  const restrito = registrar(5);
  const copiado = { id: 'p4', numeroInterno: '000004', cliente: 'Ana Souza', numeroCNJ: numero(4) };
  importarLegado(db, helena.token, { clientes: [], processos: [copiado] });
  carimbar(db.prepare<[], string>('SELECT id FROM registros WHERE origem IS NOT NULL').pluck().get()!);
  let registradoDeNovo: typeof restrito;
  const acontecimentos: Record<number, () => unknown> = {
    10: () => restrito({ visibilidade: 'restrito' }),
    12: () => errado(renumerar(2)),
    15: () => (registradoDeNovo = registrar(4)),
    24: () => renumerado(renumerar(7)),
    // For some hours the copy's new record has another number, and the copy is followed again.
    45.5: () => registradoDeNovo(renumerar(6)),
    46: () => registradoDeNovo(renumerar(4)),
    // A slip of some hours.
    50: () => restrito(renumerar(6)),
    50.5: () => restrito(renumerar(5)),
    55: () => situacao('suspenso'),
    57: () => situacao('ativo'),
  };
  for (; dia() < DIAS; momento += DIA / 2) {
    acontecimentos[dia()]?.();
    // Every evening the server is started again.
    const monitor = ligar();
    for (let vez = 0; vez < 2; vez++) await monitor.varrer();
  }

  const contadas = db
    .prepare<[], string>("SELECT titulo FROM monitor006_eventos WHERE notificavel AND fonte = 'djen'")
    .pluck()
    .all();
  const devidas = [1, 2, 3, 4, 5].flatMap((ordem) =>
    publicacoes(ordem, momento - DIA / 2).filter(({ quando }) => quando > INICIO),
  );
  const doEscritorio = contadas.filter((titulo) => !/ [69]-/.test(titulo));
  expect(doEscritorio.sort()).toEqual(devidas.map(({ titulo }) => titulo).sort());

  const atosContados = db
    .prepare<[], string>(
      `SELECT replace(substr(numero, 7, 1), '7', '3') || ' ' || substr(data_evento, 1, 10) FROM monitor006_eventos
       WHERE notificavel AND fonte <> 'djen' AND substr(numero, 7, 1) NOT IN ('6', '9')`,
    )
    .pluck()
    .all();
  const atosDevidos = [1, 2, 3, 4, 5].flatMap((ordem) =>
    atos(ordem, momento - DIA / 2)
      .filter(({ quando }) => quando > INICIO)
      .map(({ data }) => `${ordem} ${data.slice(0, 10)}`),
  );
  // While the copy stood in, its own readers were told: those of the new record may be others.
  expect(atosContados.sort()).toEqual([...atosDevidos, '4 2027-04-15'].sort());
});
