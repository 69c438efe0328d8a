import { formatar as formatarCnj } from '../../shared/cnj.js';
import { diaDoCarimbo } from '../../shared/datas.js';
import { key, noDia, plus } from '../../shared/dias.js';
import { FONTE_DJEN, type IdentificadorClassificado, type ItemPesquisa } from '../../shared/research/pesquisa.js';
import { RecusaDaFonte } from '../rede.js';
import {
  type ComunicacaoDJEN,
  djen,
  type FiltroDJEN,
  type OpcoesDJEN,
  type Periodo,
  type ResultadoDJEN,
} from './djen.js';
import { ENDERECOS } from './enderecos.js';

export interface PublicacoesDJEN extends Pick<ResultadoDJEN, 'total' | 'completo' | 'falha'> {
  /** How many more were read that name somebody else; absent where there are none. */
  deOutros?: number;
  estrategia: 'sem-datas' | 'janela' | 'janela-processo' | 'mensal';
  periodo: Periodo | null;
  itens: readonly ItemPesquisa[];
}

interface Opcoes extends Pick<OpcoesDJEN, 'semPressa' | 'aoAguardar'> {
  agora?: Date;
  /** Reads this page alone, and never an earlier answer. */
  pagina?: number;
  paginas?: number;
  dias?: number;
}

const JANELA_MAXIMA = 730;
const JANELA_PADRAO = { oab: 60, nome: 365 };

/** So many days up to the office's own day at a moment, or up to one some days before that; both ends included. */
function janela(agora: Date, dias: number, antes = 0): Periodo {
  const tamanho = Math.min(Math.max(Math.trunc(dias), 1), JANELA_MAXIMA);
  const fim = plus(noDia(diaDoCarimbo(agora.toISOString())), -antes);
  return { inicio: key(plus(fim, 1 - tamanho)), fim: key(fim) };
}

function comoItem(comunicacao: ComunicacaoDJEN): ItemPesquisa {
  const { id, hash, numero, tipo, tribunal, orgao, classe, data, certidao } = comunicacao;
  return {
    tipo: 'publicacao',
    chave: hash,
    id,
    especie: tipo,
    numero,
    titulo: [tipo, formatarCnj(numero)].filter(Boolean).join(' · ').slice(0, 180),
    descricao: [tribunal, orgao, classe].filter(Boolean).join(' · ').slice(0, 300),
    data,
    fonte: FONTE_DJEN,
    url: certidao || ENDERECOS.portalDjen,
    tribunal,
    orgao,
    classe,
    destinatarios: comunicacao.destinatarios,
    advogados: comunicacao.advogados,
    trecho: comunicacao.trecho,
    meta: 'Confira o teor no DJEN.',
  };
}

/** The gazette may refuse a long period for one lawsuit: then it is read month by month, the newest first. */
async function porMes(
  filtro: FiltroDJEN,
  agora: Date,
  desde: string,
  opcoes: OpcoesDJEN,
): Promise<Omit<ResultadoDJEN, 'paginasLidas'>> {
  const itens: ComunicacaoDJEN[] = [];
  let total = 0;
  let deOutros = 0;
  let completo = true;
  for (let mes = 0; mes < 12; mes++) {
    const { inicio, fim } = janela(agora, 30, mes * 30);
    if (fim < desde) break;
    const periodo = { inicio: inicio < desde ? desde : inicio, fim };
    const lido = await djen(filtro, { ...opcoes, paginas: 2, periodo });
    itens.push(...lido.itens);
    total += lido.total;
    deOutros += lido.deOutros;
    completo &&= lido.completo;
  }
  return { itens, total, deOutros, completo };
}

/** A lawsuit's whole history, for which some answers need a period: the one since its filing, two years at most. */
async function doProcesso(numeroProcesso: string, agora: Date, opcoes: OpcoesDJEN): Promise<PublicacoesDJEN> {
  const filtro = { numeroProcesso };
  const inteira = await djen(filtro, opcoes);
  if (inteira.itens.length) return responder(inteira, 'sem-datas', null);

  const maior = janela(agora, JANELA_MAXIMA);
  const ajuizamento = `${numeroProcesso.slice(9, 13)}-01-01`;
  const periodo = { inicio: ajuizamento > maior.inicio ? ajuizamento : maior.inicio, fim: maior.fim };
  try {
    return responder(await djen(filtro, { ...opcoes, periodo }), 'janela-processo', periodo);
  } catch (erro) {
    if (!(erro instanceof RecusaDaFonte) || erro.status < 400 || erro.status > 499) throw erro;
    return responder(await porMes(filtro, agora, periodo.inicio, { ...opcoes, aceitaParte: false }), 'mensal', periodo);
  }
}

const responder = (
  { total, completo, falha, deOutros, itens }: Omit<ResultadoDJEN, 'paginasLidas'>,
  estrategia: PublicacoesDJEN['estrategia'],
  periodo: Periodo | null,
): PublicacoesDJEN => ({
  total,
  completo,
  falha,
  deOutros: deOutros || undefined,
  estrategia,
  periodo,
  itens: itens.map(comoItem),
});

const PAGINAS_DO_HISTORICO = 100;

/** All that the gazette ever published of a lawsuit, asked for anew; a part of it is a failure. */
export async function publicacoesDoProcesso(numeroProcesso: string): Promise<PublicacoesDJEN> {
  const lidas = await djen({ numeroProcesso }, { paginas: PAGINAS_DO_HISTORICO, cacheMs: 0, semPressa: true });
  if (lidas.completo) return responder(lidas, 'sem-datas', null);
  throw new Error(
    lidas.paginasLidas < PAGINAS_DO_HISTORICO
      ? 'O DJEN respondeu só em parte. Nada foi conferido.'
      : 'O DJEN tem publicações demais para uma só consulta. Nada foi conferido.',
  );
}

/** What the national gazette published of a lawsuit, a lawyer or a party. */
export async function consultarDJEN(
  { tipo, valor }: Pick<IdentificadorClassificado, 'tipo' | 'valor'>,
  { agora = new Date(), pagina, paginas, dias, ...ritmo }: Opcoes = {},
): Promise<PublicacoesDJEN> {
  if (pagina !== undefined && !(Number.isInteger(pagina) && pagina >= 1 && pagina <= 20)) {
    throw new Error('O DJEN não mostra mais páginas do que isso.');
  }
  const aceitaParte = !ritmo.semPressa;
  const soUma = pagina !== undefined && { paginas: 1, paginaInicial: pagina, cacheMs: 0 };
  if (tipo === 'cnj') {
    if (!soUma) return doProcesso(valor, agora, { ...ritmo, aceitaParte, paginas: paginas ?? 6 });
    return responder(await djen({ numeroProcesso: valor }, { ...ritmo, ...soUma }), 'sem-datas', null);
  }
  if (tipo !== 'oab' && tipo !== 'nome') throw new Error('O DJEN não faz esta pesquisa.');
  const [numeroOab = '', ufOab = ''] = valor.split('/');
  const filtro = tipo === 'oab' ? { numeroOab, ufOab } : { nomeParte: valor };
  const periodo = janela(agora, dias || JANELA_PADRAO[tipo]);
  return responder(await djen(filtro, { ...ritmo, aceitaParte, paginas, periodo, ...soUma }), 'janela', periodo);
}
