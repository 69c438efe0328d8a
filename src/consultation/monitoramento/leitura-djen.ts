import { respondidoEm } from '../../shared/consultation/conferencia.js';
import type { AcompanhamentoDjen } from '../../shared/consultation/monitoramento.js';
import { diaDoCarimbo } from '../../shared/datas.js';
import type { ComunicacaoPontual, PedidoDjenPontual, ResultadoDjenPontual } from '../../shared/research/fontes.js';
import { temMais } from '../../shared/research/gazeta.js';
import { falhaPor } from '../../shared/research/motivos.js';
import { ordemDeTexto } from '../../shared/texto.js';
import { sha256 } from './sha256.js';

// Reads the national gazette far enough back that nothing published since the last check stays unseen.

const ITENS_POR_PAGINA = 40;
/** Publications appear up to so many days after the day that they bear. */
const DIAS_CONFERIDOS = 14;
/** The gazette answers for no longer period than this. */
const DIAS_POR_CONSULTA = 32;

/** One page of the gazette's communications, newest day first. */
export type ConsultarDjen = (
  pedido: PedidoDjenPontual,
  pagina: number,
) => Promise<Pick<ResultadoDjenPontual, 'total' | 'items'>>;

export interface LeituraDjen {
  inicio: string;
  fim: string;
  /** What the gazette says there is, which may be more than was read. */
  total: number;
  completa: boolean;
  /** Pages were left out that an earlier check of the day had read. */
  continuacao: boolean;
  /** By their signatures, newest day first. */
  comunicacoes: ReadonlyMap<string, ComunicacaoPontual>;
}

function assinatura({ hash, id, processo, tipo, orgao, data, destinatario }: ComunicacaoPontual): string {
  const campos = [processo, tipo, orgao, data, destinatario].map((campo) => campo.slice(0, 160));
  return sha256((hash || id).slice(0, 160) || campos.join('|'));
}

/** So many known publications can't all have gone. */
const DIAS_LEMBRADOS = 3;

/** The days of the newest publications, of which none is later than what was asked for. */
export const ultimosDiasDe = ({ comunicacoes, fim }: LeituraDjen): readonly string[] =>
  Array.from(comunicacoes.values(), ({ data }) => data)
    .filter((data) => data && data <= fim)
    .sort((a, b) => ordemDeTexto(b, a))
    .slice(0, DIAS_LEMBRADOS);

const maisTarde = (um: string, outro: string): string => (um > outro ? um : outro);

const somarDias = (dia: string, dias: number): string =>
  new Date(Date.parse(dia) + dias * 86_400_000).toISOString().slice(0, 10);

/** The day of the last check. One in the future, or from before anybody asked for it, comes of a clock that was wrong. */
function ultimoDiaDe({ criadoEm, ultimaConsultaEm }: AcompanhamentoDjen, agora: Date): string {
  const em = respondidoEm(ultimaConsultaEm, agora.getTime());
  return em >= criadoEm ? diaDoCarimbo(em) : '';
}

/** The days to read. */
function periodoDe(acompanhado: AcompanhamentoDjen, agora: Date): { inicio: string; hoje: string } {
  const { primeiraConsulta, criadoEm, ultimosDias: [conhecida = ''] = [] } = acompanhado;
  const noRelogio = diaDoCarimbo(agora.toISOString());
  const criado = diaDoCarimbo(criadoEm);
  if (primeiraConsulta) {
    // What came since somebody began to ask is news as well. Either day may be a wrong clock's.
    const [um, outro] = [criado, noRelogio].sort(ordemDeTexto) as [string, string];
    return { inicio: somarDias(um, 1 - DIAS_CONFERIDOS), hoje: outro };
  }
  // What is known already was published, whatever the clock says.
  const hoje = maisTarde(noRelogio, conhecida);
  const inicio = somarDias(maisTarde(ultimoDiaDe(acompanhado, agora), conhecida) || hoje, 1 - DIAS_CONFERIDOS);
  // What is older than the first reading is no news. Where more is known, or it lies in the future, its clock was wrong.
  const primeiro = somarDias(criado, 1 - DIAS_CONFERIDOS);
  const vale = (criado <= noRelogio || noRelogio < hoje) && (!conhecida || conhecida >= primeiro);
  return { inicio: vale ? maisTarde(inicio, primeiro) : inicio, hoje };
}

export async function lerDjen(
  acompanhado: AcompanhamentoDjen,
  consultar: ConsultarDjen,
  agora: Date,
): Promise<LeituraDjen> {
  const { tipo, valor, uf, ultimosDias = [] } = acompanhado;
  const alvo = tipo === 'cnj' ? { numeroProcesso: valor } : { numeroOab: valor, ufOab: uf };
  const { inicio, hoje } = periodoDe(acompanhado, agora);
  const ultimoDia = ultimoDiaDe(acompanhado, agora);
  const comunicacoes = new Map<string, ComunicacaoPontual>();
  const leitura = { inicio, fim: hoje, total: 0, completa: true, continuacao: false, comunicacoes };

  /** Some appear days after the day that they bear: the first check of a day leaves no page out. */
  const chegouAoLido = ({ data }: ComunicacaoPontual): boolean => ultimoDia === hoje && data !== '' && data < hoje;

  async function lerPeriodo(periodo: { inicio: string; fim: string }): Promise<void> {
    const antes = comunicacoes.size;
    for (let pagina = 1; ; pagina++) {
      const conhecidas = comunicacoes.size;
      const { items, total: informado } = await consultar({ ...periodo, ...alvo }, pagina);
      for (const item of items) comunicacoes.set(assinatura(item), item);
      const lidas = comunicacoes.size - antes;
      const mais = temMais({ recebidas: items.length, porPagina: ITENS_POR_PAGINA, lidas, informado });
      const bastou = items.some(chegouAoLido);
      // A page that repeats the one before leads nowhere.
      if (mais && !bastou && comunicacoes.size > conhecidas) continue;
      leitura.total += Math.max(informado, lidas);
      leitura.completa &&= bastou || informado <= lidas;
      leitura.continuacao ||= bastou;
      return;
    }
  }

  for (let fim = hoje; fim >= inicio; ) {
    const primeiro = [inicio, somarDias(fim, 1 - DIAS_POR_CONSULTA)].sort(ordemDeTexto)[1]!;
    await lerPeriodo({ inicio: primeiro, fim });
    fim = somarDias(primeiro, -1);
  }
  // Of a lawsuit that was sealed nothing is left. A lawyer's publications don't all go.
  if (tipo === 'oab' && !comunicacoes.size && ultimosDias.length === DIAS_LEMBRADOS && ultimosDias.at(-1)! >= inicio) {
    throw falhaPor('formato', 'O DJEN não mostrou nem as publicações que já tinha mostrado.');
  }
  return leitura;
}
