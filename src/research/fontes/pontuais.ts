/*
 * Answers two single questions: the address of a postal code, and one page of gazette
 * communications for a lawsuit or a lawyer. Both reduce loose input to digits and short lines and
 * throw a message for the user before any request if it doesn't fit. The gazette query passes
 * through lerConsulta, whose result also decides by an empty or filled uf which filter is sent.
 */
import { agoraIso, dentroDoAlcance, formatoDeData } from '../../shared/datas.js';
import type { EnderecoDoCep, ResultadoDjenPontual } from '../../shared/research/fontes.js';
import { somenteDigitos } from '../../shared/texto.js';
import { pedir } from '../rede.js';
import { comoJson, linha, membros } from './campos.js';
import { paginaDJEN } from './djen.js';
import { ENDERECOS } from './enderecos.js';

/** The address of a postal code. */
export async function cep(valor: unknown): Promise<EnderecoDoCep> {
  const digitos = somenteDigitos(valor);
  if (digitos.length !== 8) throw new Error('O CEP tem 8 dígitos.');
  const { aceita, texto } = await pedir(`${ENDERECOS.viaCep}/ws/${digitos}/json/`, {
    cabecalhos: { accept: 'application/json', 'user-agent': 'Vestorin/4.1' },
    tempoMs: 30_000,
    limiteBytes: 350_000,
    grandeDemais: () => 'A fonte respondeu com dados demais.',
  });
  if (!aceita) throw new Error('A fonte está com problemas. Tente mais tarde.');
  const resposta = membros(comoJson(texto, 'A fonte respondeu de um jeito que o Vestorin não entende.'));
  // A code that doesn't exist is told inside an answer that was accepted, so the status check
  // above doesn't catch it.
  if (resposta.erro) throw new Error('CEP não encontrado.');
  const campo = (nome: string) => linha(resposta[nome], 200);
  return {
    cep: campo('cep') || digitos,
    endereco: campo('logradouro'),
    bairro: campo('bairro'),
    cidade: campo('localidade'),
    uf: campo('uf'),
    fonte: 'ViaCEP',
    consultadoEm: agoraIso(),
  };
}

interface ConsultaDjen {
  /** The digits of the lawsuit's number or of the registration. */
  identificador: string;
  /**
   * Empty when the query goes by lawsuit number; djen chooses its filter by this.
   */
  uf: string;
  inicio: string;
  fim: string;
}

/** What a request asks for, once it has been found sound. */
export function lerConsulta(pedido: unknown): ConsultaDjen {
  // Nothing is known about the request's shape yet, so each field is normalised on its own before
  // any is judged.
  const { numeroProcesso, numeroOab, ufOab, inicio, fim } = membros(pedido);
  const numero = somenteDigitos(numeroProcesso);
  const inscricao = somenteDigitos(numeroOab);
  const uf = linha(ufOab, 10).toUpperCase();
  // A full lawsuit number takes precedence: a registration sent along with it is ignored, even a
  // malformed one.
  const porNumero = numero.length === 20;
  if (!porNumero && !(/^\d{1,9}$/.test(inscricao) && /^[A-Z]{2}$/.test(uf))) {
    throw new Error('Informe o número CNJ, com 20 dígitos, ou o número e a UF da OAB.');
  }
  // Cut to 20 characters and kept as text, because the same strings are checked, compared and
  // returned.
  const datas = [linha(inicio, 20), linha(fim, 20)] as const;
  // Comparing dates as text gives calendar order only when the year comes first, so the format
  // check has to stand before it.
  if (!datas.every((data) => formatoDeData(data) && dentroDoAlcance(data)) || datas[0] > datas[1])
    throw new Error('Confira as datas do período.');
  // The difference leaves out one end: 2024-01-01 to 2024-02-01 gives 31, which is 32 days with
  // both ends counted, and passes. One day more gives 32 and is refused.
  const dias = (Date.parse(datas[1]) - Date.parse(datas[0])) / (24 * 60 * 60_000);
  // Written as a negation so that NaN, from a date that can't be parsed, is refused too; "dias >
  // 31" would let it through.
  if (!(dias <= 31)) throw new Error('O DJEN só mostra 32 dias de cada vez.');
  return { identificador: porNumero ? numero : inscricao, uf: porNumero ? '' : uf, inicio: datas[0], fim: datas[1] };
}

const POR_CONSULTA = 40;
/** Whoever asks the same again at once gets the same answer. */
const REPETICAO_MS = 10_000;

/** One page of the national gazette's communications for one lawsuit or one lawyer, within 32 days. */
export async function djen(
  pedido: unknown,
  pagina = 1,
  { semPressa = false }: { semPressa?: boolean } = {},
): Promise<ResultadoDjenPontual> {
  const { identificador, uf, inicio, fim } = lerConsulta(pedido);
  // Exactly one kind of filter goes out, by registration and state or by lawsuit number.
  const filtro = uf ? { numeroOab: identificador, ufOab: uf } : { numeroProcesso: identificador };
  const { comunicacoes, informado } = await paginaDJEN(filtro, {
    pagina,
    porPagina: POR_CONSULTA,
    periodo: { inicio, fim },
    cacheMs: REPETICAO_MS,
    semPressa,
  });
  // The total is the figure that came with the page, not a count of the items, which hold one page
  // of at most 40.
  return {
    total: informado,
    items: comunicacoes.map(({ id, hash, numero, tipo, orgao, data, destinatarios }) => ({
      id,
      hash,
      processo: numero,
      tipo,
      orgao,
      data,
      destinatario: destinatarios.join(', '),
    })),
    consultadoEm: agoraIso(),
    fonte: 'DJEN',
    cobertura: 'Confira no DJEN.',
  };
}
