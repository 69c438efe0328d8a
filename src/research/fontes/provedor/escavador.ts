/*
 * Fetches one lawsuit from Escavador by its number and brings it into the common item. The request
 * goes through pedirAoProvedor, comoProcesso gathers the fields from the places where the answer
 * may hold them, and comoItem cleans and limits them. An answer without a recognisable lawsuit
 * gives an empty list with an explanation and doesn't throw.
 */
import { formatar as formatarCnj } from '../../../shared/cnj.js';
import { partesEMovimentacoes } from '../../../shared/research/pesquisa.js';
import { comoLista, comoRegistro } from '../../../shared/texto.js';
import { linha, membros, primeiro } from '../campos.js';
import { ENDERECOS } from '../enderecos.js';
import { comoItem, type ProcessoDoProvedor } from './item.js';
import { type ConsultaAoProvedor, pedirAoProvedor, type RespostaDoProvedor } from './servico.js';

function comoProcesso(processo: Record<string, unknown>): ProcessoDoProvedor {
  // Only the first source is read; parties and movements of further sources don't reach the item.
  const fonte = membros(comoLista(processo.fontes)[0]);
  // The cover may stand in the source or in the lawsuit itself, and the source's own is preferred.
  const capa = membros(fonte.capa ?? processo.capa);
  // Movements directly on the lawsuit come before those of the source, each under either of two
  // names. The two places are never merged.
  const movimentos =
    primeiro(processo, 'movimentacoes', 'andamentos') ?? primeiro(fonte, 'movimentacoes', 'andamentos');
  // The values stay raw here, since comoItem turns them into short lines. With || an empty text
  // also falls through to the next place, which ?? would not do.
  return {
    tribunal: processo.tribunal || fonte.sigla_tribunal || capa.tribunal,
    classe: capa.classe || processo.classe,
    orgao: capa.orgao_julgador || processo.orgao_julgador,
    assuntos: [linha(capa.assunto, 240)].filter(Boolean),
    situacao: capa.situacao || processo.situacao,
    partes: comoLista(processo.partes ?? fonte.envolvidos)
      .map(membros)
      .map((parte) => ({ nome: parte.nome, lado: primeiro(parte, 'tipo', 'polo') })),
    movimentos: comoLista(movimentos)
      .map(membros)
      .map((movimento) => ({
        data: primeiro(movimento, 'data', 'data_movimentacao'),
        nome: primeiro(movimento, 'conteudo', 'descricao', 'tipo'),
      })),
  };
}

export async function consultarEscavador(consulta: ConsultaAoProvedor): Promise<RespostaDoProvedor> {
  const { numero, chave, tempoMs, intervaloMs } = consulta;
  const resposta = await pedirAoProvedor('escavador', {
    endereco: `${ENDERECOS.escavador}/api/v1/processos/numero_unico/${formatarCnj(numero)}`,
    cabecalhos: { authorization: `Bearer ${chave}`, 'x-requested-with': 'XMLHttpRequest' },
    tempoMs,
    intervaloMs,
  });
  // The lawsuit may be wrapped in "processo" or "data", or be the whole answer.
  const processo = comoRegistro(primeiro(membros(resposta), 'processo', 'data') ?? resposta);
  if (!processo) {
    const detalhe = 'O Escavador respondeu de um jeito que o Vestorin não entende.';
    return { itens: [], detalhe };
  }
  // The item carries the number that was asked for, not one read from the answer.
  const item = comoItem('escavador', numero, comoProcesso(processo));
  return {
    itens: [item],
    detalhe: `1 processo retornado pelo Escavador (API), com ${partesEMovimentacoes(item.partes!.length, item.quantidadeMovimentos!)}.`,
  };
}
