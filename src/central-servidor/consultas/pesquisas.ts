/*
 * Starts searches for members and later tells them how each one stands. `pesquisar` serves both
 * steps: without a `consultaId` it begins a job and gives out a new id, and with one it finds the
 * job in the map `pedidas`, which ties that id to the user and office that asked. The map lives in
 * memory, so a restart forgets the ids.
 */
import { randomUUID } from 'node:crypto';
import { criarLimiteDePesquisas } from '../../http/limite-de-pesquisas.js';
import { comoRecusa, erro } from '../../http/recusa.js';
import type { SituacaoDatajud } from '../../shared/research/datajud.js';
import type { ConsultaAceita, PedidoPesquisa, ResumoConsulta } from '../../shared/research/pesquisa.js';
import type { RespostaDaPesquisa } from '../../shared/server/pesquisa-e-revisao.js';
import { comoTexto } from '../../shared/texto.js';
import { exigirModulo, exigirVinculo } from '../contas/sessoes.js';
import type { Banco } from '../transacao.js';

/** What the server reaches of the research subsystem. */
export interface MeiosDePesquisa {
  consultas: {
    iniciar(pedido: PedidoPesquisa): ConsultaAceita;
    situacao(id: string): ResumoConsulta;
  };
  situacaoDatajud(): SituacaoDatajud;
}

/** A search answers only whoever began it. */
interface Pedida {
  job: string;
  usuarioId: string;
  escritorioId: string;
  em: number;
}

const VALIDADE_MS = 15 * 60_000;

/** Searches of the public sources on behalf of members, followed by the id that each of them was given. */
export function criarPesquisas({ db, consultas, situacaoDatajud }: MeiosDePesquisa & { db: Banco }) {
  const limitar = criarLimiteDePesquisas();
  const pedidas = new Map<string, Pedida>();

  function membroQuePesquisa(token: string) {
    const { usuario, vinculo } = exigirVinculo(db, token);
    exigirModulo(vinculo, 'pesquisas', 'utilizar', 'Peça ao gerente do escritório o acesso às pesquisas');
    return { usuarioId: usuario.id, escritorioId: vinculo.escritorio_id };
  }

  function guardar(pedida: Pedida): string {
    // The map keeps the order of insertion and `em` comes from a clock that never runs backwards,
    // so the oldest come first and the loop may stop at the first that still holds. Of two begun
    // 16 and 14 minutes ago, only the former goes.
    for (const [id, { em }] of pedidas) {
      if (pedida.em - em <= VALIDADE_MS) break;
      pedidas.delete(id);
    }
    const id = randomUUID();
    pedidas.set(id, pedida);
    return id;
  }

  return {
    async pesquisar(token: string, { valor, forcar, consultaId }: Readonly<Record<string, unknown>>) {
      const quem = membroQuePesquisa(token);
      if (consultaId !== undefined) {
        const pedida = pedidas.get(comoTexto(consultaId));
        // An unknown id yields `undefined`, which equals no user's id, so it gets the same 404 as
        // a search of somebody else.
        if (pedida?.usuarioId !== quem.usuarioId || pedida.escritorioId !== quem.escritorioId) {
          erro('Esta pesquisa já não está no servidor. Pesquise de novo.', 404);
        }
        const resumo = await comoRecusa(() => consultas.situacao(pedida.job), 404);
        return { ...resumo, id: comoTexto(consultaId) } as RespostaDaPesquisa;
      }
      // Only beginning a search counts towards the limit; following one has returned above.
      limitar(quem.escritorioId, quem.usuarioId);
      const pedido = { tipo: 'auto', valor: comoTexto(valor), dias: 365, forcar: forcar === true } as const;
      const { id: job, estado } = await comoRecusa(() => consultas.iniciar(pedido));
      return { id: guardar({ ...quem, job, em: performance.now() }), estado };
    },
    fontes(token: string): { datajud: SituacaoDatajud } {
      exigirVinculo(db, token);
      return { datajud: situacaoDatajud() };
    },
  };
}

export type Pesquisas = ReturnType<typeof criarPesquisas>;
