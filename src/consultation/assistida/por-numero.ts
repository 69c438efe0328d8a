import { formatar } from '../../shared/cnj.js';
import type { ConsultaPendente, ResultadoConsultaTribunal } from '../../shared/consultation/consulta-tribunal.js';
import type { Cancelado } from '../../shared/pedidos.js';
import type { OrigemDaEscrita } from '../../shared/research/banco-processos.js';
import { motivoDe } from '../../shared/research/motivos.js';
import type { RespostaDaFonte } from '../../shared/research/pesquisa.js';
import type { DestinoConsulta } from '../../shared/research/tribunais.js';
import { mensagemDe, somenteDigitos } from '../../shared/texto.js';
import { lerProcesso } from '../leitura/escolher-leitor.js';
import { type Adiante, datada, type Leitura, soEmParte } from '../leitura/resposta-da-leitura.js';
import { type Catalogo, type Dependencias, MAX_PAGINAS, semLeitura } from './dependencias.js';
import { comPendencia, juntarPaginas } from './juntar-paginas.js';

interface OpcoesDeConsulta {
  /** Only this system of the court. */
  sistema?: string;
  /** The lawyer looks for it himself, on the court's page. */
  manual?: boolean;
  origem?: OrigemDaEscrita;
  /** What a robot has read already: only what the court has elsewhere is still to be read. */
  jaLida?: Leitura;
  /** Receives what was read while more is still sought. */
  aoParcial?(leitura: RespostaDaFonte): void;
}

export type RespostaPorNumero = ResultadoConsultaTribunal | ConsultaPendente | Cancelado;

/** Where to look a lawsuit up in its court. */
export function urlConsulta(
  catalogo: Catalogo,
  valor: string,
  pagina: { sistema?: string; consultaId?: string } = {},
): DestinoConsulta {
  const numero = somenteDigitos(valor);
  if (numero.length !== 20) throw new Error('Número CNJ inválido.');
  const tribunal = catalogo.doNumero(numero);
  if (!tribunal) throw new Error('Este número CNJ não é de nenhum tribunal conhecido.');
  return catalogo.enderecoConsulta({ sigla: tribunal.sigla, tipo: 'numero', valor: numero, ...pagina });
}

/** The court's pages on which to look for a lawsuit, one after another. */
function paginasDe(
  { catalogo, sistemaDe }: Pick<Dependencias, 'catalogo' | 'sistemaDe'>,
  numero: string,
  { sistema, manual }: OpcoesDeConsulta,
): DestinoConsulta[] {
  const primeira = urlConsulta(catalogo, numero, { sistema });
  if (sistema || manual) return [primeira];
  const sistemaConhecido = sistemaDe(somenteDigitos(numero));
  const ordem = catalogo.ordemConsultas({ sigla: primeira.sigla, tipo: 'numero', valor: numero, sistemaConhecido });
  const destinos = ordem
    .slice(0, MAX_PAGINAS)
    .map(({ id, sistema }) => urlConsulta(catalogo, numero, { sistema, consultaId: id }));
  return destinos.length ? destinos : [primeira];
}

function comoResposta(leitura: Leitura & { diagnostico?: string }, novidades?: number): ResultadoConsultaTribunal {
  const item = leitura.itens.at(-1);
  const { falta, semMovimentos } = leitura;
  // That no movements were read is among its own notices.
  const aviso = falta && (falta.emParte || !semMovimentos) ? [falta.motivo] : [];
  return {
    atualizado: true,
    resultado: leitura,
    numero: item?.numero ?? '',
    tribunal: item?.tribunal ?? '',
    classe: item?.classe ?? '',
    situacao: item?.situacao,
    situacaoDetalhada: item?.situacaoDetalhada,
    movimentos: leitura.itens.reduce((soma, { quantidadeMovimentos = 0 }) => soma + quantidadeMovimentos, 0),
    partes: item?.partes?.length ?? 0,
    ultimoMovimento: item?.ultimoMovimento ?? null,
    novidades,
    avisos: [...leitura.avisos, ...aviso],
    diagnostico: leitura.diagnostico ?? '',
  };
}

const comecouAcima = (numero: string): boolean => somenteDigitos(numero).endsWith('0000');
/** These systems have a page for each instance; the others show all from one. */
const soPrimeiroGrau = ({ sistema, consultaId = '' }: DestinoConsulta): boolean =>
  ['esaj', 'pje', 'eproc'].includes(sistema) && !consultaId.endsWith('-2g');
const recursoNaoEncontrado = ({ sigla, valor }: DestinoConsulta): Error =>
  semLeitura(
    'nao_encontrado',
    `O ${sigla} não encontrou o processo ${valor}: só o 1º grau foi consultado, e os recursos ficam na consulta de 2º grau.`,
  );

type Lida = Leitura & { diagnostico?: string };

/** What became of the court's pages that were asked before the one that was read. */
interface SemResposta {
  pulada?: DestinoConsulta;
  falhou?: boolean;
}

/** Reads one lawsuit on the pages of its court that have it, and records it in the process bank. */
export function criarConsultaPorNumero(dependencias: Dependencias) {
  const { catalogo, identificar, abrirJanelaCaptura, banco } = dependencias;

  async function lerEm(
    destino: DestinoConsulta,
    { manual, aoParcial }: OpcoesDeConsulta,
    adiarVerificacao: boolean,
  ): Promise<{ lida: Lida } | ConsultaPendente | Cancelado> {
    const numero = somenteDigitos(destino.valor);
    const { sigla, sistema } = destino;
    const desfecho = await abrirJanelaCaptura({
      ...destino,
      modo: 'processo',
      manual,
      numero,
      numeroFormatado: formatar(numero),
      adiarVerificacao,
      aoCapturar(captura): Lida {
        const opcoes = { sigla, sistema, sistemaNome: catalogo.nomeDoSistema(sistema), identificar };
        const leitura = lerProcesso(numero, captura, opcoes);
        if (leitura.itens[0]?.leituraResumo) aoParcial?.(leitura);
        return leitura;
      },
    });
    if (!desfecho) return { cancelado: true };
    if ('automatico' in desfecho) {
      const { automatico, motivo, mensagem, expirou } = desfecho;
      if (automatico === 'nao_encontrado') throw semLeitura(automatico, mensagem);
      const pendente = { pendente: automatico, mensagem, tribunal: sigla, numero };
      return { ...pendente, ...(motivo && { motivo }), ...(expirou && { expirou }) };
    }
    const lida = datada(desfecho.leitura);
    if (!lida.itens[0]?.leituraResumo) return { lida };
    const emParte = soEmParte({ ...lida, avisos: [] }, 'resumo');
    return { lida: desfecho.pedido ? comPendencia(emParte, desfecho.pedido) : emParte };
  }

  /** The page of the new system or of the second degree, where the catalogue has one. */
  function paginaAdiante(numero: string, adiante: Adiante): DestinoConsulta | undefined {
    const { sigla } = urlConsulta(catalogo, numero);
    const paginas = catalogo.ordemConsultas({ sigla, tipo: 'numero', valor: numero });
    const pagina = paginas.find(({ id = '', sistema }) =>
      adiante === '2g' ? id.endsWith('-2g') : sistema === adiante && !id.endsWith('-2g'),
    );
    return pagina && urlConsulta(catalogo, numero, { sistema: pagina.sistema, consultaId: pagina.id });
  }

  /**
   * Reads on where the court has more of the lawsuit, of which other pages gave no answer before; `pulada` asked for the
   * lawyer. What was read stands, whatever comes of it.
   */
  async function lerAdiante(lida: Lida, opcoes: OpcoesDeConsulta, { pulada, falhou }: SemResposta): Promise<Lida> {
    const [{ numero = '', grau } = {}] = lida.itens;
    const soDeCima = (pulada || falhou) && grau && !comecouAcima(numero);
    const emParte = soDeCima ? soEmParte(lida, '1g') : lida;
    if (soDeCima && pulada && abrirJanelaCaptura.fundo) return comPendencia(emParte, 'verificacao');
    const destino = soDeCima ? pulada : lida.continua && paginaAdiante(numero, lida.continua);
    if (!destino || opcoes.manual) return emParte;
    opcoes.aoParcial?.(lida);
    const outra = await lerEm(destino, { ...opcoes, aoParcial: undefined }, false).catch(() => undefined);
    if (!outra || 'cancelado' in outra) return emParte;
    return 'lida' in outra ? juntarPaginas(emParte, outra.lida) : comPendencia(emParte, outra.pendente);
  }

  async function concluir(
    lida: Lida,
    opcoes: OpcoesDeConsulta,
    semResposta: SemResposta = {},
  ): Promise<ResultadoConsultaTribunal> {
    const [{ numero = '' } = {}] = lida.itens;
    const { origem } = opcoes;
    const daAtualizacao = origem === 'atualizacao' || origem === 'refresh';
    const guardar = (leitura: Lida) =>
      banco?.registrarResultado(leitura, { origem: daAtualizacao ? origem : 'assistida' });
    // At once: the other page may wait for the lawyer.
    const efeitos = [guardar(lida)];
    const leitura = await lerAdiante(lida, opcoes, semResposta);
    if (leitura.itens.length > lida.itens.length) efeitos.push(guardar(leitura));
    banco?.definirVerificacao(numero, leitura.falta ?? null);
    const novidades = efeitos.reduce((soma, efeito) => soma + (efeito?.novasMovimentacoes ?? 0), 0);
    return comoResposta(leitura, banco && novidades);
  }

  async function consultar(numero: string, opcoes: OpcoesDeConsulta): Promise<RespostaPorNumero> {
    const paginas = paginasDe(dependencias, numero, opcoes);
    const puladas: DestinoConsulta[] = [];
    let pedido: ConsultaPendente | undefined;
    let falha: ConsultaPendente | undefined;
    let naoEncontrado: unknown;
    /** Nothing where the court's other pages are to be asked too. */
    async function tentar(pagina: DestinoConsulta, adiar: boolean): Promise<RespostaPorNumero | undefined> {
      try {
        const resposta = await lerEm(pagina, opcoes, adiar);
        if ('lida' in resposta) {
          const pulada = adiar ? puladas[0] : undefined;
          return await concluir(resposta.lida, opcoes, { pulada, falhou: falha !== undefined });
        }
        if ('cancelado' in resposta) return resposta;
        if (resposta.pendente === 'falhou') falha ??= resposta;
        else {
          pedido ??= resposta;
          puladas.push(pagina);
        }
      } catch (erro) {
        if (motivoDe(erro) !== 'nao_encontrado') throw erro;
        naoEncontrado = erro;
      }
      return undefined;
    }
    const adiar = paginas.length > 1;
    for (const pagina of paginas) {
      const resposta = await tentar(pagina, adiar);
      if (resposta) return resposta;
    }
    // The pages that ask for the lawyer waited until the others had been tried; now they come before him.
    if (adiar && !abrirJanelaCaptura.fundo) {
      pedido = undefined;
      for (const pagina of [...puladas]) {
        const resposta = await tentar(pagina, false);
        if (resposta) return resposta;
      }
    }
    const pendente = pedido ?? falha;
    if (pendente) return pendente;
    throw comecouAcima(numero) && paginas.every(soPrimeiroGrau) ? recursoNaoEncontrado(paginas[0]!) : naoEncontrado;
  }

  return async (numero: string, opcoes: OpcoesDeConsulta = {}): Promise<RespostaPorNumero> => {
    try {
      return await (opcoes.jaLida ? concluir(opcoes.jaLida, opcoes) : consultar(numero, opcoes));
    } catch (erro) {
      const causa = motivoDe(erro);
      // What the lawyer was asked for is done: no page of the court has the lawsuit.
      if (causa === 'nao_encontrado' && !opcoes.sistema && !opcoes.manual) {
        banco?.definirVerificacao(somenteDigitos(numero), { tipo: 'manual', motivo: mensagemDe(erro), causa });
      }
      throw erro;
    }
  };
}
