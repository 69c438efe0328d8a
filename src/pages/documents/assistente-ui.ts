/*
 * Puts together the page where a text is reviewed, case law is checked or the law is searched. The
 * text comes from typing, pasting, a Word or PDF file or a saved draft, and goes to the card of
 * `criarAnalise` only with the authorisation ticked. `revisor`, the last known state of the
 * provider, is shared by the functions inside: it decides what is offered, what is hidden, how the
 * authorisation reads and to whom the request goes. `mudarModo` has to run once before any text is
 * put in, because it sets the limit.
 */
import { type EstadoRevisor, type Impedimento, LIMITES_DA_REVISAO } from '../../shared/documents/ia.js';
import type { Minuta } from '../../shared/documents/minutas.js';
import { rotular } from '../base/campos.js';
import { btn, caixaDeMarcar, card, el, selectOptions } from '../base/elementos.js';
import { emPalavras, ocupar, tentar, toast } from '../base/mensagens.js';
import { protegerRascunho } from '../base/rascunho.js';
import { procNome } from '../panel/consultas.js';
import { estado } from '../panel/estado.js';
import { criarAnalise } from './analise-ia.js';
import { abrirIntegracoes } from './integracoes-config-ui.js';
import { listaDePendencias, mostrarPendencias } from './pendencias.js';
import { cartaoDoRoteiro } from './roteiro.js';

/** What the page offers to do with a text, in the order of its picker. */
const MODOS = {
  revisao: {
    rotulo: '1. Revisar documento',
    linhas: 12,
    exemplo: 'Cole aqui o texto do documento.',
  },
  jurisprudencia: {
    rotulo: '2. Verificar jurisprudência',
    linhas: 5,
    exemplo: 'Tribunal, número e data da decisão.',
  },
  pesquisa: {
    rotulo: '3. Pesquisar direito na internet',
    linhas: 5,
    exemplo: 'Um tema jurídico, sem dados de clientes.',
  },
};
type Modo = keyof typeof MODOS;

/** What somebody agrees to differs with who reads the text. */
function autorizacao({ provedor }: EstadoRevisor, modo: Modo): string {
  if (provedor === 'openai') {
    return 'Autorizo o envio deste texto à OpenAI, que cobra por uso.';
  }
  return modo === 'revisao'
    ? 'Autorizo a IA deste computador a ler este texto. Ele não sai daqui.'
    : 'Autorizo a busca deste tema no acervo público Advocacia Aberta.';
}

const IMPEDIMENTOS: Readonly<Record<Impedimento, string>> = {
  acervo: 'A IA deste computador só revisa documentos. Para pesquisar leis e decisões, escolha a OpenAI.',
  nuvem: 'A OpenAI está desligada aqui. Escolha a IA deste computador.',
  chave: 'Falta a chave da OpenAI. Informe-a, ou escolha a IA deste computador.',
  dados: 'Documentos não são enviados à OpenAI. Escolha a IA deste computador.',
  nunca: 'Esta instalação não pesquisa leis e decisões.',
};

/** Nobody should believe that a whole document was reviewed when only its beginning was. */
const avisarCorte = (limite: number) =>
  toast(`O texto é longo demais: ficaram os primeiros ${limite.toLocaleString('pt-BR')} caracteres.`, true);

/** A text field that takes so many characters, and says when a text that was pasted has more. */
function criarTexto(): HTMLTextAreaElement {
  const texto = el('textarea');
  texto.addEventListener('paste', ({ clipboardData }) => {
    const colado = clipboardData?.getData('text').length ?? 0;
    // A paste replaces what is selected, so that part doesn't count. With a limit of 100, 90
    // characters in the field, 20 of them selected and 40 pasted, 90 - 20 + 40 = 110 and the
    // warning appears.
    const substituido = texto.selectionEnd - texto.selectionStart;
    if (texto.value.length - substituido + colado > texto.maxLength) avisarCorte(texto.maxLength);
  });
  return texto;
}

/** What a draft still lacks, as its form said when it was written; nothing for a free text. */
async function pendenciasDe({ tipo, formulario, processoId }: Minuta): Promise<readonly string[]> {
  const processo = estado.dados.processos.find(({ id }) => id === processoId);
  // A draft whose lawsuit isn't among the loaded ones can't be checked either, and counts as
  // lacking nothing.
  if (!tipo || !formulario || !processo) return [];
  // The saved form goes through `criarMinuta` again just for its list of what is lacking. A
  // failure becomes the single item of that list, so the page goes on with the text.
  return vestorin.criarMinuta(tipo, processo, formulario).then(
    ({ pendencias }) => pendencias,
    (erro) => [emPalavras(erro)],
  );
}

/** Reviews a document, checks case law, and searches the law, with a language model. */
export async function renderAssistente(area: HTMLElement): Promise<void> {
  const pedida = new URLSearchParams(location.search);
  let revisor = await vestorin.revisorEstado();

  // Where searching is never possible only the review is left, and the picker is hidden further
  // down. Other obstacles can be removed, so they keep the modes and show a reason.
  const oferecidos = Object.entries(MODOS).filter(([valor]) => valor === 'revisao' || revisor.pesquisa !== 'nunca');
  const modo = selectOptions(
    el('select'),
    oferecidos.map(([valor, { rotulo }]) => [valor, rotulo]),
  );
  const texto = criarTexto();
  const arquivo = el('p', '', 'dica');
  const importar = btn('Abrir Word ou PDF', () => ocupar(importar, importarArquivo), '');
  const minuta = selectOptions(el('select'), [['', 'Nenhuma']]);
  const pendencias = listaDePendencias();
  const doArquivo = el('div', undefined, 'botoes');
  doArquivo.append(importar, arquivo);
  const daMinuta = rotular('Minuta', 'minuta', minuta);
  daMinuta.append(pendencias);
  const soNaRevisao = [daMinuta, doArquivo];
  const dizeres = el('span');
  const { caixa: consentiu, rotulo: consentimento } = caixaDeMarcar(dizeres);
  const motivo = el('span');
  const impedimento = el('div', undefined, 'faixa');
  impedimento.append(
    motivo,
    btn('Abrir Integrações', () => abrirIntegracoes(() => tentar(conferirRevisor)), 'small'),
  );
  const documento = rotular('Texto', 'texto', texto);
  const guardado = protegerRascunho(documento);

  /** The text of a draft, or of the file that is named. */
  function porTexto(inteiro: string, nome = ''): void {
    // `maxLength` holds back only what the user types or pastes; a value set by code has to be cut
    // here.
    texto.value = inteiro.slice(0, texto.maxLength);
    guardado();
    arquivo.textContent = nome;
    if (inteiro.length >= texto.maxLength) avisarCorte(texto.maxLength);
  }
  async function importarArquivo(): Promise<void> {
    const documento = await vestorin.revisorImportar();
    // Giving up the choice of a file leaves text, draft and pending items as they are.
    if ('cancelado' in documento) return;
    porTexto(documento.texto, documento.nome);
    // The text no longer comes from a draft. Setting the value by code fires no `change`, so
    // `usarMinuta` doesn't run and overwrite it, and one still reading notices that the choice is
    // different.
    minuta.value = '';
    mostrarPendencias(pendencias, []);
  }

  // The card goes to the page; `resultado` keeps `limpar` and `permitir`. This function runs at
  // each click, so it sees the current mode, text and provider, and its errors stop the request
  // before anything is sent.
  const { quadro: analise, ...resultado } = criarAnalise(() => {
    const informado = texto.value.trim();
    if (!informado) throw new Error('Escreva ou cole o texto.');
    if (!consentiu.checked) throw new Error('Marque a autorização.');
    return { tipo: modo.value as Modo, texto: informado, consentiu: true, provedor: revisor.provedor };
  }, conferirRevisor);

  /** Says who reads the text, and whether he can do what was chosen: before anything is written or agreed to. */
  function mostrarRevisor(): void {
    const escolhido = modo.value as Modo;
    // The review and the two searches have separate obstacles; an empty one means that the mode
    // can be used.
    const impede = escolhido === 'revisao' ? revisor.revisao : revisor.pesquisa;
    motivo.textContent = impede ? IMPEDIMENTOS[impede] : '';
    impedimento.hidden = !impede;
    for (const parte of soNaRevisao) parte.hidden = escolhido !== 'revisao' || Boolean(impede);
    for (const parte of [documento, consentimento]) parte.hidden = Boolean(impede);
    dizeres.textContent = autorizacao(revisor, escolhido);
    // The wording above depends on provider and mode, so a tick given to one wording must not
    // stand for another.
    consentiu.checked = false;
    resultado.permitir(!impede, revisor.provedor);
  }
  /** Another one may have been chosen since, over this page. */
  async function conferirRevisor(): Promise<void> {
    const atual = await vestorin.revisorEstado();
    // Nothing is redrawn when the state is the same, which also keeps the authorisation ticked.
    if (JSON.stringify(atual) === JSON.stringify(revisor)) return;
    revisor = atual;
    mostrarRevisor();
  }

  function mudarModo(): void {
    const escolhido = modo.value as Modo;
    // Text and draft don't pass from one mode to another: the limits differ, and a client's
    // document must not end up in a search by a mere change of mode.
    minuta.value = '';
    texto.value = '';
    guardado();
    texto.maxLength = LIMITES_DA_REVISAO[escolhido];
    texto.rows = MODOS[escolhido].linhas;
    texto.placeholder = MODOS[escolhido].exemplo;
    mostrarPendencias(pendencias, []);
    resultado.limpar();
    mostrarRevisor();
  }
  modo.addEventListener('change', () => {
    // The page changes at once with the state already known; the provider is asked afterwards and
    // redraws only if it differs.
    mudarModo();
    tentar(conferirRevisor);
  });
  // Must come before a draft is loaded: an unset `maxLength` is -1, and `slice(0, -1)` in
  // `porTexto` would drop the last character.
  mudarModo();

  const pedido = card('Pedido');
  const escolhaDoModo = rotular('O que deseja fazer?', 'modo', modo);
  escolhaDoModo.hidden = oferecidos.length < 2;
  pedido.append(escolhaDoModo, impedimento, ...soNaRevisao, documento, consentimento);
  const lado = el('div', undefined, 'lado-a-lado');
  lado.append(pedido, analise);
  const processo = estado.dados.processos.find(({ id }) => id === pedida.get('processoId'));
  if (pedida.get('acao') === 'roteiro' && processo) area.append(cartaoDoRoteiro(processo));
  // Shown before the drafts are listed, so the page can be used while they load.
  area.append(lado);

  // Without them a text can still be pasted.
  const minutas = await vestorin.listarMinutas().catch(() => []);
  selectOptions(
    minuta,
    minutas.map(({ id, titulo, versao, processoId }) => [
      id,
      [titulo || 'Minuta', processoId && procNome(processoId), `versão ${versao || 1}`].filter(Boolean).join(' · '),
    ]),
  );
  async function usarMinuta(): Promise<void> {
    const id = minuta.value;
    const escolhida = id ? await vestorin.lerMinuta(id) : undefined;
    // The reading takes time. If another draft, a file or another mode was chosen meanwhile, this
    // text is dropped. Choosing none keeps the text and only empties the pending items.
    if (minuta.value !== id) return;
    if (escolhida) porTexto(escolhida.texto);
    const faltas = escolhida ? await pendenciasDe(escolhida) : [];
    // Another one may have been chosen meanwhile.
    if (minuta.value === (escolhida?.id ?? '')) mostrarPendencias(pendencias, faltas);
  }
  minuta.addEventListener('change', () => tentar(usarMinuta));
  // An id from the address counts only when it is in the list, as a select given an unknown value
  // ends up with nothing chosen.
  if (minutas.some(({ id }) => id === pedida.get('minutaId'))) {
    minuta.value = pedida.get('minutaId')!;
    // Called directly, because setting the value above fires no `change`.
    await tentar(usarMinuta);
  }
}
