/*
 * Asks a court's search pages, one after another, for the lawsuits under a person or a
 * registration, and merges their answers into one result. The returned function checks the query,
 * picks the pages and calls `buscarEm` for each; that goes through `perguntar`, which opens the
 * window, reads the list and puts the readings that came with it into the shared `leituras`. Pages
 * that ask for the lawyer are put off while others remain, and come back only if nothing was
 * found. A failure is thrown or attached to what was found, so that half a search doesn't pass for
 * a whole one.
 */
import { formatar } from '../../shared/cnj.js';
import type { BuscaEmTribunal, ResultadoBuscaTribunal } from '../../shared/consultation/consulta-tribunal.js';
import type { Cancelado } from '../../shared/pedidos.js';
import { falhaPor, motivoDe } from '../../shared/research/motivos.js';
import { mensagemDe, somenteDigitos } from '../../shared/texto.js';
import { type Lista, lerLista } from '../leitura/leitor-lista.js';
import { datada } from '../leitura/resposta-da-leitura.js';
import { type Dependencias, MAX_PAGINAS, semLeitura } from './dependencias.js';

/** Whole lawsuits are kept for the moment in which the lawyer chooses which to follow. */
const MAX_LEITURAS = 50;

/**
 * Both fields may be missing: `{}` leaves the choice of page to `enderecoConsulta`, and without a
 * `sistema` the second question in `buscarEm` isn't asked.
 */
interface Pagina {
  sistema?: string;
  id?: string;
}

/** A state after the registration makes some of these systems find nothing where there is something. */
const CONFUNDEM_UF: readonly string[] = ['pje', 'esaj'];

/** Searches one court by a person or a registration, and answers the lawsuits that it lists. */
export function criarBusca({ catalogo, identificar, abrirJanelaCaptura, banco, leituras }: Dependencias) {
  // Asks a second time, with the digits alone, when a registration found nothing in one of the
  // systems above: 123456/SP goes out again as 123456. A search by hand isn't repeated.
  async function buscarEm(
    busca: BuscaEmTribunal,
    pagina: Pagina,
    adiarVerificacao: boolean,
  ): Promise<ResultadoBuscaTribunal | Cancelado> {
    const resposta = await perguntar(busca, pagina, adiarVerificacao);
    const podeSerDaUf = busca.tipo === 'oab' && !busca.manual && CONFUNDEM_UF.includes(pagina.sistema ?? '');
    if ('cancelado' in resposta || !resposta.vazio || !podeSerDaUf) return resposta;
    const outra = await perguntar({ ...busca, valor: somenteDigitos(busca.valor) }, pagina, adiarVerificacao);
    if ('cancelado' in outra) return outra;
    // The value stays as it was asked, and `semUf` tells that the state played no part: the same
    // number may belong to somebody else in another state.
    return outra.vazio ? resposta : { ...outra, valor: resposta.valor, semUf: true };
  }

  async function perguntar(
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
    // Not finding anything is an answer here, and becomes an empty list below. Other automatic
    // outcomes are thrown with their reason, by which the caller tells a page to put off from one
    // that failed.
    if ('automatico' in desfecho && desfecho.automatico !== 'nao_encontrado') {
      throw semLeitura(desfecho.motivo ?? desfecho.automatico, desfecho.mensagem);
    }
    const lista: Lista = 'leitura' in desfecho ? desfecho.leitura : { vazio: true, resultados: [] };
    const { vazio, parcial, resultados } = lista;
    for (const { numero, leitura } of resultados) if (leitura) leituras.set(numero, datada(leitura));
    // A Map goes through its keys in the order of their first insertion, so the oldest leave
    // first: with 53 kept, three go. A lawsuit read again gets its new reading but keeps its old
    // place.
    for (const antiga of leituras.keys()) {
      if (leituras.size <= MAX_LEITURAS) break;
      leituras.delete(antiga);
    }
    // `completo` needs a reading whose first item is no summary and which lacks nothing; a lawsuit
    // that was merely listed is never complete. Without a process bank, none counts as followed.
    return {
      sigla: destino.sigla,
      tribunal: destino.tribunal,
      tipo,
      valor: destino.valor,
      vazio,
      parcial,
      resultados: resultados.map(({ numero, resumo, data, leitura }) => ({
        numero,
        numeroFormatado: formatar(numero),
        resumo,
        data,
        completo: leitura ? !leitura.itens[0]?.leituraResumo && !leitura.falta : false,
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
    // An empty order still gives one page, so the loop runs at least once and leaves an answer, a
    // page put off or a failure behind.
    const paginas = ordem.length ? ordem.slice(0, MAX_PAGINAS) : [{}];
    // Putting off pays only where another page can be tried meanwhile. Who searches by hand is at
    // the window already.
    const adiar = paginas.length > 1 && !manual;
    let achados: ResultadoBuscaTribunal | undefined;
    const comPedido: { pagina: Pagina; erro: unknown }[] = [];
    let falha: unknown;
    for (const pagina of paginas) {
      try {
        const resposta = await buscarEm(busca, pagina, adiar);
        if ('cancelado' in resposta) return resposta;
        achados = achados ? reunir(achados, resposta) : resposta;
        // Who searches by hand has found what he came for, perhaps in half of the court.
        if (manual && resposta.resultados.length) {
          if (pagina !== paginas.at(-1)) falha ??= new Error('o tribunal tem outra consulta, que não foi lida.');
          break;
        }
      } catch (erro) {
        // A page that was put off hasn't failed yet: it is kept with its error, which is used if
        // the page isn't asked again.
        const motivo = motivoDe(erro);
        if (adiar && (motivo === 'verificacao' || motivo === 'login')) comPedido.push({ pagina, erro });
        else falha = erro;
      }
    }
    const [primeiro] = comPedido;
    // In the background nobody can be asked, so the first request itself becomes the error, with
    // its reason intact.
    if (primeiro && abrirJanelaCaptura.fundo && !achados?.resultados.length) throw primeiro.erro;
    if (!primeiro || achados?.resultados.length) {
      if (!achados) throw falha;
      // What was found spares the lawyer the pages put off; the first of their requests is then
      // named as the failure, unless a page really failed.
      return comFalha(achados, falha ?? primeiro?.erro);
    }
    // Nothing was found so far: each page that asked for the lawyer comes before him, one after another.
    for (const { pagina } of comPedido) {
      try {
        // Now without putting off: the window may stay open for the lawyer.
        const resposta = await buscarEm(busca, pagina, false);
        if ('cancelado' in resposta) {
          // Closing the window cancels a search that found nothing, but doesn't throw away
          // lawsuits found before; those are answered with the failure noted.
          if (!achados?.resultados.length) return resposta;
          falha ??= falhaPor('fechada', 'A janela do tribunal foi fechada antes do fim.');
          break;
        }
        achados = achados ? reunir(achados, resposta) : resposta;
      } catch (erro) {
        falha ??= erro;
      }
    }
    if (!achados) throw falha;
    return comFalha(achados, falha);
  };
}

/** "Nothing found" is no answer while a page of the court hasn't given its own. */
function comFalha(achados: ResultadoBuscaTribunal, falha: unknown): ResultadoBuscaTribunal {
  if (!falha) return achados;
  if (!achados.resultados.length) throw falha;
  return { ...achados, falha: { motivo: motivoDe(falha), mensagem: mensagemDe(falha) } };
}

/**
 * Joins two pages' answers, the earlier one prevailing: lists A, B and B, C give A, B, C, with B
 * as it was first read. The result is empty only if both are.
 */
function reunir(antes: ResultadoBuscaTribunal, depois: ResultadoBuscaTribunal): ResultadoBuscaTribunal {
  const conhecidos = new Set(antes.resultados.map(({ numero }) => numero));
  const novos = depois.resultados.filter(({ numero }) => !conhecidos.has(numero));
  return {
    ...antes,
    vazio: antes.vazio && depois.vazio,
    parcial: antes.parcial ?? depois.parcial,
    semUf: antes.semUf ?? depois.semUf,
    resultados: [...antes.resultados, ...novos],
  };
}
