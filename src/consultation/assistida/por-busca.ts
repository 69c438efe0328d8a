import { formatar } from '../../shared/cnj.js';
import type { BuscaEmTribunal, ResultadoBuscaTribunal } from '../../shared/consultation/consulta-tribunal.js';
import type { Cancelado } from '../../shared/pedidos.js';
import { lerLista } from '../leitura/leitor-lista.js';
import { type Dependencias, MAX_PAGINAS, semLeitura } from './dependencias.js';

/** Whole lawsuits are kept for the moment in which the lawyer chooses which to follow. */
const MAX_LEITURAS = 50;

interface Pagina {
  sistema?: string;
  id?: string;
}

/** Searches one court by a person or a registration, and answers the lawsuits that it lists. */
export function criarBusca({ catalogo, identificar, abrirJanelaCaptura, banco, leituras }: Dependencias) {
  async function buscarEm(
    { sigla, tipo = 'documento', valor, manual }: BuscaEmTribunal,
    { sistema, id }: Pagina,
    adiarVerificacao: boolean,
  ): Promise<ResultadoBuscaTribunal | Cancelado> {
    const destino = catalogo.enderecoConsulta({ sigla, tipo, valor, sistema, consultaId: id });
    const desfecho = await abrirJanelaCaptura({
      ...destino,
      modo: 'busca',
      manual,
      numero: '',
      numeroFormatado: '',
      adiarVerificacao,
      aoCapturar: (captura) =>
        lerLista(captura, {
          sigla: destino.sigla,
          sistema: destino.sistema,
          sistemaNome: catalogo.nomeDoSistema(destino.sistema),
          identificar,
        }),
    });
    if (!desfecho) return { cancelado: true };
    if ('automatico' in desfecho) throw semLeitura(desfecho.motivo ?? desfecho.automatico, desfecho.mensagem);
    const { vazio, resultados } = desfecho.leitura;
    for (const { numero, leitura } of resultados) if (leitura) leituras.set(numero, leitura);
    for (const antiga of leituras.keys()) {
      if (leituras.size <= MAX_LEITURAS) break;
      leituras.delete(antiga);
    }
    return {
      sigla: destino.sigla,
      tribunal: destino.tribunal,
      tipo,
      valor: destino.valor,
      vazio,
      resultados: resultados.map(({ numero, resumo, data, leitura }) => ({
        numero,
        numeroFormatado: formatar(numero),
        resumo,
        data,
        completo: Boolean(leitura),
        jaAcompanhado: banco?.obter(numero)?.monitorado ?? false,
      })),
    };
  }

  return async (busca: BuscaEmTribunal): Promise<ResultadoBuscaTribunal | Cancelado> => {
    const { sigla, tipo = 'documento', valor, sistema, manual } = busca;
    if (!catalogo.obter(sigla)) throw new Error('Escolha o tribunal.');
    const falta = catalogo.validarBusca(tipo, valor);
    if (falta) throw new Error(falta);
    const ordem: readonly Pagina[] = sistema ? [{ sistema }] : catalogo.ordemConsultas({ sigla, tipo, valor });
    const paginas = ordem.length ? ordem.slice(0, manual ? 1 : MAX_PAGINAS) : [{}];
    const adiar = paginas.length > 1;
    let achados: ResultadoBuscaTribunal | undefined;
    let comPedido: { pagina: Pagina; erro: unknown } | undefined;
    let falha: unknown;
    for (const pagina of paginas) {
      try {
        const resposta = await buscarEm(busca, pagina, adiar);
        if ('cancelado' in resposta) return resposta;
        achados = achados ? reunir(achados, resposta) : resposta;
      } catch (erro) {
        const { motivo = '' } = erro as { motivo?: string };
        if (adiar && ['verificacao', 'login'].includes(motivo)) comPedido ??= { pagina, erro };
        else falha = erro;
      }
    }
    // "Nothing found" would be no answer while a page that asks for the lawyer hasn't been searched.
    if (achados?.resultados.length || (achados && !comPedido)) return achados;
    if (!comPedido) throw falha;
    if (abrirJanelaCaptura.fundo) throw comPedido.erro;
    return buscarEm(busca, comPedido.pagina, false);
  };
}

function reunir(antes: ResultadoBuscaTribunal, depois: ResultadoBuscaTribunal): ResultadoBuscaTribunal {
  const conhecidos = new Set(antes.resultados.map(({ numero }) => numero));
  const novos = depois.resultados.filter(({ numero }) => !conhecidos.has(numero));
  return { ...antes, vazio: antes.vazio && depois.vazio, resultados: [...antes.resultados, ...novos] };
}
