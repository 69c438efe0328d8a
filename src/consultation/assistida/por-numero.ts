import { formatar } from '../../shared/cnj.js';
import type { ConsultaPendente, ResultadoConsultaTribunal } from '../../shared/consultation/consulta-tribunal.js';
import type { Cancelado } from '../../shared/pedidos.js';
import type { OrigemDaEscrita } from '../../shared/research/banco-processos.js';
import { motivoDe } from '../../shared/research/motivos.js';
import type { RespostaDaFonte } from '../../shared/research/pesquisa.js';
import type { DestinoConsulta } from '../../shared/research/tribunais.js';
import { mensagemDe, somenteDigitos } from '../../shared/texto.js';
import { lerProcesso } from '../leitura/escolher-leitor.js';
import { datada, type Leitura } from '../leitura/resposta-da-leitura.js';
import { type Catalogo, type Dependencias, MAX_PAGINAS, semLeitura } from './dependencias.js';

interface OpcoesDeConsulta {
  /** Only this system of the court. */
  sistema?: string;
  /** The lawyer looks for it himself, on the court's page. */
  manual?: boolean;
  origem?: OrigemDaEscrita;
  /** Receives PJe's summary while the whole lawsuit is still sought. */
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
  const [item] = leitura.itens;
  return {
    atualizado: true,
    resultado: leitura,
    numero: item?.numero ?? '',
    tribunal: item?.tribunal ?? '',
    classe: item?.classe ?? '',
    situacao: item?.situacao,
    situacaoDetalhada: item?.situacaoDetalhada,
    movimentos: item?.quantidadeMovimentos ?? 0,
    partes: item?.partes?.length ?? 0,
    ultimoMovimento: item?.ultimoMovimento ?? null,
    novidades,
    avisos: leitura.avisos,
    diagnostico: leitura.diagnostico ?? '',
  };
}

/** Reads one lawsuit on the page of its court that has it, and records it in the process bank. */
export function criarConsultaPorNumero(dependencias: Dependencias) {
  const { catalogo, identificar, abrirJanelaCaptura, banco } = dependencias;

  async function consultarEm(
    destino: DestinoConsulta,
    { origem, manual, aoParcial }: OpcoesDeConsulta,
    adiarVerificacao: boolean,
  ): Promise<RespostaPorNumero> {
    const numero = somenteDigitos(destino.valor);
    const { sigla, sistema } = destino;
    const desfecho = await abrirJanelaCaptura({
      ...destino,
      modo: 'processo',
      manual,
      numero,
      numeroFormatado: formatar(numero),
      adiarVerificacao,
      aoCapturar(captura): Leitura & { diagnostico?: string } {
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
    const daAtualizacao = origem === 'atualizacao' || origem === 'refresh';
    const leitura = datada(desfecho.leitura);
    const efeito = banco?.registrarResultado(leitura, { origem: daAtualizacao ? origem : 'assistida' });
    banco?.registrarConsulta(numero, { sucesso: true });
    banco?.definirVerificacao(numero, null);
    return comoResposta(leitura, efeito?.novasMovimentacoes);
  }

  /** A page that asks for the lawyer waits until the others have been tried; then it comes before him. */
  async function consultar(numero: string, opcoes: OpcoesDeConsulta): Promise<RespostaPorNumero> {
    const paginas = paginasDe(dependencias, numero, opcoes);
    const adiar = paginas.length > 1;
    let pendente: ConsultaPendente | undefined;
    let comPedido: DestinoConsulta | undefined;
    let naoEncontrado: unknown;
    for (const pagina of paginas) {
      try {
        const resposta = await consultarEm(pagina, opcoes, adiar);
        if (!adiar || !('pendente' in resposta)) return resposta;
        const pedeAdvogado = resposta.pendente !== 'falhou';
        if (pedeAdvogado) comPedido ??= pagina;
        if (!pendente || (pedeAdvogado && pendente.pendente === 'falhou')) pendente = resposta;
      } catch (erro) {
        if (motivoDe(erro) !== 'nao_encontrado') throw erro;
        naoEncontrado = erro;
      }
    }
    if (comPedido && !abrirJanelaCaptura.fundo) return consultarEm(comPedido, opcoes, false);
    if (pendente) return pendente;
    throw naoEncontrado;
  }

  return async (numero: string, opcoes: OpcoesDeConsulta = {}): Promise<RespostaPorNumero> => {
    try {
      return await consultar(numero, opcoes);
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
