/*
 * Asks Judit for one lawsuit in two stages: a request is opened, then its responses are read again
 * and again until a lawsuit or a notice appears or the deadline passes. Opening must succeed,
 * because its id is what the later reads ask about. A failed read counts as "nothing yet", unless
 * the key was refused. Whatever is found goes through comoProcesso and comoItem; a lawsuit that
 * isn't there and a wait that ran out both return an empty list with their own explanation.
 */
import { setTimeout as esperar } from 'node:timers/promises';
import { formatar as formatarCnj } from '../../../shared/cnj.js';
import { partesEMovimentacoes } from '../../../shared/research/pesquisa.js';
import { comoLista } from '../../../shared/texto.js';
import { RecusaDaFonte } from '../../rede.js';
import { linha, membros, primeiro } from '../campos.js';
import { ENDERECOS } from '../enderecos.js';
import { comoItem, type ProcessoDoProvedor } from './item.js';
import { type ConsultaAoProvedor, pedirAoProvedor, type RespostaDoProvedor } from './servico.js';

/**
 * The limit for a single read, apart from tempoMs, which limits the opening request and then the
 * whole wait.
 */
const TEMPO_DE_LEITURA = 20_000;

/**
 * Classes and courts come as lists of records; the first one's name stands for the lawsuit.
 */
const nomeDoPrimeiro = (valor: unknown): unknown => membros(comoLista(valor)[0]).name;

function comoProcesso(entrada: unknown): ProcessoDoProvedor {
  const processo = membros(entrada);
  return {
    tribunal: processo.tribunal_acronym,
    classe: nomeDoPrimeiro(processo.classifications),
    orgao: nomeDoPrimeiro(processo.courts),
    assuntos: comoLista(processo.subjects)
      .map((assunto) => linha(membros(assunto).name, 120))
      .filter(Boolean)
      .slice(0, 8),
    situacao: primeiro(processo, 'status', 'phase'),
    partes: comoLista(processo.parties)
      .map(membros)
      .map(({ name, side }) => ({ nome: name, lado: side })),
    movimentos: comoLista(processo.steps)
      .map(membros)
      .map(({ step_date, content, step_id }) => ({ data: step_date, nome: content, codigo: step_id })),
  };
}

/** What has come of a request so far. */
function entradasDe(resposta: unknown): Record<string, unknown>[] {
  // Entries may come under several names or as the answer itself, and the first of these that is a
  // list is used.
  const { page_data, data, responses } = membros(resposta);
  return comoLista([page_data, resposta, data, responses].find(Array.isArray)).map(membros);
}

/** Judit reads the court when it is asked: a request is opened, then looked at until it has finished. */
export async function consultarJudit(consulta: ConsultaAoProvedor): Promise<RespostaDoProvedor> {
  const { numero, chave, tempoMs, intervaloMs, intervaloPollMs } = consulta;
  const cabecalhos = { 'api-key': chave, 'content-type': 'application/json' };
  const busca = {
    search_type: 'lawsuit_cnj',
    search_key: formatarCnj(numero),
    on_demand: true,
    response_type: 'lawsuit',
  };
  const aberta = await pedirAoProvedor('judit', {
    endereco: `${ENDERECOS.judit}/requests`,
    cabecalhos,
    dados: { search: busca },
    tempoMs,
    intervaloMs,
  });
  // Without an id there is nothing to look at later, so this throws where a lawsuit that isn't
  // found only returns an empty list.
  const id = linha(primeiro(membros(aberta), 'request_id', 'id'), 200);
  if (!id) throw new Error('A Judit respondeu de um jeito que o Vestorin não entende.');

  // The id comes from the provider's answer, so it is encoded before it enters the query. Only the
  // first page is read.
  const endereco = `${ENDERECOS.judit}/responses?request_id=${encodeURIComponent(id)}&page=1`;
  // Counted from when the request was opened, on a clock that a change of the system time doesn't
  // move.
  const prazo = performance.now() + tempoMs;
  // The deadline is checked only before each round: a round begun just in time still waits and
  // reads to its end, so the call can outlast tempoMs.
  while (performance.now() < prazo) {
    // Waiting comes first, as the court is only now being read, and it also spaces the rounds
    // after a failed read.
    await esperar(intervaloPollMs);
    const entradas = await pedirAoProvedor('judit', {
      endereco,
      cabecalhos,
      tempoMs: TEMPO_DE_LEITURA,
      intervaloMs,
    }).then(entradasDe, (erro) => {
      // The key won't become good; anything else may pass before the deadline.
      if (erro instanceof RecusaDaFonte && [401, 403].includes(erro.status)) throw erro;
      return [];
    });
    // Looked for before the notice below, so a lawsuit wins if both are in the same answer. An
    // entry of this type without data doesn't count as found.
    const achado = entradas.find(({ response_type, response_data }) => response_type === 'lawsuit' && response_data);
    if (achado) {
      const item = comoItem('judit', numero, comoProcesso(achado.response_data));
      return {
        itens: [item],
        detalhe: `1 processo retornado pela Judit (API), com ${partesEMovimentacoes(item.partes!.length, item.quantidadeMovimentos!)}.`,
      };
    }
    // A notice without a lawsuit beside it is taken as the end of the request, so the loop doesn't
    // wait for the deadline.
    if (entradas.some(({ response_type }) => response_type === 'application_info')) {
      return { itens: [], detalhe: 'A Judit não encontrou o processo.' };
    }
  }
  // Reached only when the time has run out, also if every read failed on the way.
  return {
    itens: [],
    detalhe: 'A Judit demorou a responder. Tente de novo.',
  };
}
