/*
 * Builds the card that searches public sources by a chosen kind of term and shows what came back.
 * pesquisar starts a search in the core and receives an id, then verificarConsulta asks for its
 * state until it has ended or the rounds are used up, after which a button lets the user ask
 * again. consultaAtual ties these steps together: an answer for another id is dropped, and a new
 * search has to wait while it is set. resultadoDe and comoItem turn the finished summary into
 * elements.
 */
import { campos } from '../../../shared/identificadores.js';
import { MAIOR_TRECHO } from '../../../shared/research/classificacao.js';
import type { ItemPesquisa, ResumoConsulta, TipoDeConsulta } from '../../../shared/research/pesquisa.js';
import { mensagemDe } from '../../../shared/texto.js';
import { btn, caixaDeMarcar, card, el, selectOptions } from '../../base/elementos.js';
import { fmtDate, momento } from '../../base/formatos.js';
import { emPalavras, tentar, toast } from '../../base/mensagens.js';
import { cartaoDaEmpresa } from '../resultado/resultado-empresa.js';
import { faixa, juntar } from '../textos.js';

/**
 * What the form shows for one kind of search: its name in the choice, the example inside the empty
 * field, and a note on what the sources cover.
 */
interface Modalidade {
  rotulo: string;
  exemplo: string;
  cobertura: string;
  /** Whether courts that publish a service for programs know this kind. */
  comTribunais?: true;
}

/**
 * Not every kind that the core knows needs an entry. The choice is built from these keys, which is
 * why atualizarTipo can look up the selected one without a check. Their order is the order of the
 * choice, and the first is selected at the start.
 */
const MODALIDADES: Readonly<Partial<Record<TipoDeConsulta, Modalidade>>> = {
  cpf: {
    rotulo: 'CPF',
    exemplo: 'Informe um CPF (11 dígitos)',
    cobertura: 'Por CPF, só o TJMRS (Justiça Militar do RS) pesquisa.',
    comTribunais: true,
  },
  cnpj: {
    rotulo: 'CNPJ',
    exemplo: 'Informe um CNPJ (14 caracteres)',
    cobertura: 'O cadastro da empresa e, se marcado abaixo, os processos no TJMRS.',
    comTribunais: true,
  },
  cnj: {
    rotulo: 'Número CNJ',
    exemplo: 'Número processual CNJ (20 dígitos)',
    cobertura: 'As publicações do DJEN e os dados do DataJud.',
    comTribunais: true,
  },
  oab: {
    rotulo: 'OAB',
    exemplo: campos.oab.placeholder,
    cobertura: 'As publicações do DJEN dos últimos 60 dias.',
  },
  legislacao: {
    rotulo: 'Assunto legislativo',
    exemplo: campos.legislacao.placeholder,
    cobertura: 'Projetos da Câmara dos Deputados, não leis em vigor.',
  },
};

const DATAJUD_ATIVO = 'O DataJud também é consultado.';
const DATAJUD = 'O DataJud está desligado.';

/**
 * Twelve questions with eleven pauses of 500 ms between them: about five and a half seconds, plus
 * the time of the calls, before the button takes over.
 */
const PERGUNTAS = 12;
const INTERVALO = 500;
/**
 * Counted from the start of the list as the source gave it: of 40 movements the first 15 are
 * shown, without sorting.
 */
const MAX_MOVIMENTOS = 15;

/** One search of a chosen kind, with everything that each source said. */
export function cartaoDaConsulta(): HTMLElement {
  const cartao = card('Pesquisar por fonte');
  const tipo = selectOptions(
    el('select'),
    Object.entries(MODALIDADES).map(([chave, { rotulo }]) => [chave, rotulo] as const),
  );
  const termo = el('input');
  termo.maxLength = MAIOR_TRECHO;
  termo.autocomplete = 'off';
  const formulario = el('form', undefined, 'campos');
  for (const [rotulo, campo] of [
    ['Pesquisar por', tipo],
    ['O que pesquisar', termo],
  ] as const) {
    const nomeado = el('label', rotulo);
    nomeado.append(campo);
    formulario.append(nomeado);
  }
  const cobertura = el('p', undefined, 'dica');
  const autorizacao = caixaDeMarcar('Posso fazer esta consulta e concordo em enviar o que escrevi às fontes.');
  const tribunais = caixaDeMarcar('Perguntar também ao TJMRS e, pelo número CNJ, ao TRE-AP.');
  autorizacao.caixa.id = 'autorizacao-consulta-publica';
  tribunais.caixa.id = 'optin-fontes-tribunais';
  const datajud = el('p', DATAJUD, 'dica');
  const enviar = el('button', 'Pesquisar', 'btn primary largo');
  const saida = el('div', undefined, 'area');
  saida.setAttribute('aria-live', 'polite');
  for (const elemento of [cobertura, autorizacao.rotulo, tribunais.rotulo, datajud]) elemento.classList.add('largo');
  formulario.append(cobertura, autorizacao.rotulo, tribunais.rotulo, datajud, enviar);
  cartao.append(formulario, saida);
  // The line starts with the text for a disabled DataJud and changes when the core reports
  // otherwise. A failed question leaves it as it is, and doesn't hold the card back.
  vestorin
    .datajudStatus()
    .then(({ habilitado }) => {
      if (habilitado) datajud.textContent = DATAJUD_ATIVO;
    })
    .catch(() => undefined);

  /** The search that this card waits for. */
  let consultaAtual: string | null = null;
  // Replaces the whole output, so whatever should stand beside the text must be appended
  // afterwards.
  const dizer = (texto: string) => saida.replaceChildren(el('p', texto));

  // Starts the form over for another kind: the term, the courts' box and the output are cleared,
  // because they belonged to the former kind. For a lawsuit's number the first box is hidden and
  // set, so the test in pesquisar lets it pass.
  function atualizarTipo(): void {
    const { exemplo, cobertura: texto, comTribunais } = MODALIDADES[tipo.value as TipoDeConsulta]!;
    const porNumero = tipo.value === 'cnj';
    termo.value = '';
    termo.placeholder = exemplo;
    cobertura.textContent = texto;
    autorizacao.rotulo.hidden = porNumero;
    autorizacao.caixa.checked = porNumero;
    tribunais.rotulo.hidden = !comTribunais;
    tribunais.caixa.checked = false;
    datajud.hidden = !porNumero;
    saida.replaceChildren();
    // Lets go of a running search. Its next answer finds another id here, or none, and is not
    // shown under the new kind.
    consultaAtual = null;
  }

  async function pesquisar(): Promise<void> {
    if (!autorizacao.caixa.checked) {
      return toast('Marque antes que você pode fazer a consulta.', true);
    }
    // Still set after the automatic questions have run out, when the button to send works again
    // but the search hasn't ended.
    if (consultaAtual) {
      return toast('Espere que a pesquisa em andamento termine.', true);
    }
    // Until the core returns an id, consultaAtual is empty and can't hold back a second search;
    // the disabled button does so.
    enviar.disabled = true;
    dizer('Pesquisando…');
    try {
      const { id } = await vestorin.iniciarConsultaJudicial({
        tipo: tipo.value as TipoDeConsulta,
        valor: termo.value,
        consentiuConsultaExterna: autorizacao.caixa.checked,
        consultarTribunaisAbertos: tribunais.caixa.checked,
        consultarDatajud: tipo.value === 'cnj',
        aliasDatajud: '',
      });
      // Must be set before the first question, since verificarConsulta drops answers whose id
      // isn't the current one.
      consultaAtual = id;
      await verificarConsulta(id, PERGUNTAS);
    } catch (erro) {
      // Covers a failure to start as well as one while asking; either way the next search is free
      // to begin.
      consultaAtual = null;
      dizer(`Não foi possível pesquisar: ${emPalavras(erro)}`);
    }
    enviar.disabled = false;
  }

  /** Asks for a search so many times, until it has ended. */
  async function verificarConsulta(id: string, vezes: number): Promise<void> {
    let resumo = await vestorin.situacaoConsultaJudicial(id);
    // The question before the loop counts as the first, so 12 allows eleven more and 1, as the
    // button passes it, asks once without waiting.
    for (let vez = 1; vez < vezes && !resumo.finalizadoEm; vez++) {
      await new Promise((cumprir) => setTimeout(cumprir, INTERVALO));
      resumo = await vestorin.situacaoConsultaJudicial(id);
    }
    // The card may have left the page, or the kind may have changed, during the pauses. Writing
    // then would show an old result in the wrong place.
    if (!saida.isConnected || consultaAtual !== id) return;
    const { estado, erro } = resumo;
    // The end time stops the loop, but the state decides what is shown. A search in some other
    // state keeps consultaAtual and gets the button below.
    if (estado === 'concluida' || estado === 'erro') {
      consultaAtual = null;
      saida.replaceChildren(...(estado === 'erro' ? [faixa(`A pesquisa não terminou: ${erro}`)] : resultadoDe(resumo)));
      return;
    }
    const verificar = btn('Ver se já terminou', () =>
      verificarConsulta(id, 1).catch((falha) => {
        // The core forgets old ones: waiting for it would keep every other search back.
        consultaAtual = null;
        dizer(`Não foi possível ver a pesquisa: ${emPalavras(falha)}`);
      }),
    );
    dizer('Pesquisando…');
    // Appended after dizer, which would otherwise wipe the button out.
    saida.append(verificar);
  }

  tipo.addEventListener('change', atualizarTipo);
  formulario.addEventListener('submit', (evento) => {
    evento.preventDefault();
    pesquisar();
  });
  // Fills in the placeholder, the note and the hidden parts for the kind selected at the start.
  atualizarTipo();
  return cartao;
}

function comoItem({ fonte, url, tipo, titulo, descricao, movimentos = [] }: ItemPesquisa): HTMLElement {
  const item = el('li');
  // An address that can't be parsed counts as missing: new URL would throw on it, and one bad item
  // would spoil the whole list. The item then shows neither host nor button.
  const endereco = url && URL.canParse(url) ? url : undefined;
  item.append(
    el('p', juntar([fonte, endereco && new URL(endereco).host, tipo]), 'dica'),
    el('b', titulo),
    el('p', descricao || ''),
  );
  if (endereco) item.append(btn('Abrir na fonte', () => tentar(() => abrir(endereco))));
  if (!movimentos.length) return item;
  const ultimos = movimentos.slice(0, MAX_MOVIMENTOS);
  const lista = el('ul');
  for (const { data, nome } of ultimos) {
    const partes = [data ? fmtDate(data) : 'Sem data', nome || 'Movimentação'];
    lista.append(el('li', partes.join(' · ')));
  }
  item.append(el('h3', 'Últimas movimentações'), lista);
  return item;
}

/**
 * The core opens the address. A failure is thrown again with a sentence in front, for tentar to
 * deal with.
 */
const abrir = (url: string): Promise<void> =>
  vestorin.abrirResultadoPesquisa(url).catch((erro) => {
    throw new Error(`Não foi possível abrir o resultado: ${mensagemDe(erro)}`);
  });

/**
 * A company's record counts as one result: three items and a record give 4. 'Nada encontrado.'
 * appears when both are missing, and what the sources answered follows in either case, so that an
 * empty result can be told from a source that failed.
 */
function resultadoDe({ itens, cadastro, fontes, cobertura, consultadoEm }: ResumoConsulta): HTMLElement[] {
  const quando = momento(consultadoEm) || 'data não informada';
  const achados = el('ul', undefined, 'linhas publicacoes');
  achados.append(...itens.map(comoItem));
  const linhas = el('ul', undefined, 'linhas');
  linhas.append(...fontes.map(({ nome, estado, detalhe }) => el('li', `${nome}: ${estado}. ${detalhe ?? ''}`)));
  return [
    el('h3', `Resultados (${itens.length + (cadastro ? 1 : 0)})`),
    el('p', juntar([`Consultado em ${quando}`, cobertura]), 'dica'),
    ...(cadastro ? [cartaoDaEmpresa(cadastro, {})] : []),
    ...(itens.length ? [achados] : cadastro ? [] : [el('p', 'Nada encontrado.')]),
    el('h3', 'O que cada fonte respondeu'),
    linhas,
  ];
}
