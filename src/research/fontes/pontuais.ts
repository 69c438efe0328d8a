import { agoraIso, formatoDeData } from '../../shared/datas.js';
import type { ComunicacaoPontual, EnderecoDoCep, ResultadoDjenPontual } from '../../shared/research/fontes.js';
import { somenteDigitos } from '../../shared/texto.js';
import { pedir } from '../rede.js';
import { comoJson, linha, lista, membros, primeiro } from './campos.js';
import { destinatariosDe, ENDERECO_DE_COMUNICACOES } from './djen.js';
import { ENDERECOS, INTERVALO_DO_DJEN } from './enderecos.js';
import { criarGuarda } from './repeticao.js';

async function buscar(endereco: string, limiteBytes: number, intervaloMs = 0): Promise<Record<string, unknown>> {
  const { status, aceita, texto } = await pedir(endereco, {
    cabecalhos: { accept: 'application/json', 'user-agent': 'Vestorin/4.1' },
    intervaloMs,
    tempoMs: 30_000,
    limiteBytes,
    grandeDemais: (anunciada) => (anunciada ? 'Resposta excede o limite' : 'Resposta muito grande'),
  });
  if (!aceita) throw new Error(`Fonte indisponível (HTTP ${status})`);
  return membros(comoJson(texto, 'A fonte não respondeu no formato esperado'));
}

/** The address of a postal code. */
export async function cep(valor: unknown): Promise<EnderecoDoCep> {
  const digitos = somenteDigitos(valor);
  if (digitos.length !== 8) throw new Error('Informe CEP com 8 dígitos');
  const resposta = await buscar(`${ENDERECOS.viaCep}/ws/${digitos}/json/`, 350_000);
  if (resposta.erro) throw new Error('CEP não encontrado');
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
  uf: string;
  inicio: string;
  fim: string;
}

/** What a request asks for, once it has been found sound. */
export function lerConsulta(pedido: unknown): ConsultaDjen {
  const { numeroProcesso, numeroOab, ufOab, inicio, fim } = membros(pedido);
  const numero = somenteDigitos(numeroProcesso);
  const inscricao = somenteDigitos(numeroOab);
  const uf = linha(ufOab, 10).toUpperCase();
  const porNumero = numero.length === 20;
  if (!porNumero && !(/^\d{1,9}$/.test(inscricao) && /^[A-Z]{2}$/.test(uf))) {
    throw new Error('Informe número CNJ com 20 dígitos ou número e UF da OAB');
  }
  const datas = [linha(inicio, 20), linha(fim, 20)] as const;
  if (!datas.every(formatoDeData) || datas[0] > datas[1]) throw new Error('Período inválido');
  const dias = (Date.parse(datas[1]) - Date.parse(datas[0])) / (24 * 60 * 60_000);
  if (!(dias <= 31)) throw new Error('Consulte no máximo 32 dias por pesquisa desta fonte');
  return { identificador: porNumero ? numero : inscricao, uf: porNumero ? '' : uf, inicio: datas[0], fim: datas[1] };
}

const guardar = criarGuarda('Aguarde 10 segundos antes de repetir a pesquisa');
const POR_CONSULTA = 40;

function comoComunicacao(entrada: unknown): ComunicacaoPontual {
  const comunicacao = membros(entrada);
  const campo = (...nomes: string[]) => linha(primeiro(comunicacao, ...nomes), 300);
  return {
    id: campo('id', 'hash'),
    hash: campo('hash'),
    processo: campo('numeroProcesso', 'numero_processo'),
    tipo: campo('tipoComunicacao', 'tipo_comunicacao'),
    orgao: campo('nomeOrgao', 'nome_orgao'),
    data: campo('dataDisponibilizacao', 'data_disponibilizacao').slice(0, 10),
    destinatario: destinatariosDe(comunicacao).join(', '),
  };
}

/** One page of the national gazette's communications for one lawsuit or one lawyer, within 32 days. */
export async function djen(pedido: unknown, pagina = 1): Promise<ResultadoDjenPontual> {
  const { identificador, uf, inicio, fim } = lerConsulta(pedido);
  guardar([identificador, uf, pagina].join('|'));
  const busca = new URLSearchParams({
    dataDisponibilizacaoInicio: inicio,
    dataDisponibilizacaoFim: fim,
    pagina: String(pagina),
    itensPorPagina: String(POR_CONSULTA),
    ...(uf ? { numeroOab: identificador, ufOab: uf } : { numeroProcesso: identificador }),
  });
  const resposta = await buscar(`${ENDERECO_DE_COMUNICACOES}?${busca}`, 2_500_000, INTERVALO_DO_DJEN);
  const comunicacoes = lista(resposta.items ?? resposta.data);
  return {
    total: Number(resposta.count ?? comunicacoes.length) || 0,
    items: comunicacoes.slice(0, POR_CONSULTA).map(comoComunicacao),
    consultadoEm: agoraIso(),
    fonte: 'CNJ — DJEN (Comunica PJe)',
    cobertura: 'Comunicações disponíveis na fonte. Conferência oficial obrigatória.',
  };
}
