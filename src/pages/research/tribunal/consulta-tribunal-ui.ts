/*
 * Draws the form that looks something up at one court, and runs the search. Another screen leaves
 * its request through pedirConsultaTribunal; atenderPedidoDeConsulta takes it once and draws the
 * card. The form's controls hold the state: the helpers read them at each use, and atualizarTipos
 * must run after a change of court or type to keep the options, placeholder and notes in
 * agreement. On submit, executar checks the input, drops a client that doesn't match it, and goes
 * to consultarNumero or buscarNoTribunal.
 */
import { documentoLimpo } from '../../../shared/identificadores.js';
import { MAIOR_TRECHO, numeroColado } from '../../../shared/research/classificacao.js';
import type { BuscaNoTribunal, Tribunal, TribunalListado } from '../../../shared/research/tribunais.js';
import type { Cliente } from '../../../shared/store/clientes.js';
import { nomeComparavel, somenteDigitos } from '../../../shared/texto.js';
import { card, el, selectOptions } from '../../base/elementos.js';
import { ocupar, toast } from '../../base/mensagens.js';
import { clientes as opcoesDeClientes } from '../../panel/opcoes-do-escritorio.js';
import { consultarNumero } from './consulta-tribunal-numero.js';
import { buscarNoTribunal } from './consulta-tribunal-resultados.js';

/** What another screen wants looked up in a court. */
interface PreenchimentoConsultaTribunal {
  cliente?: Pick<Cliente, 'id'>;
  tipo?: BuscaNoTribunal;
  /**
   * An empty string counts as given and overrides the value taken from the client; only undefined
   * leaves that value alone.
   */
  valor?: string;
  sigla?: string;
}

/**
 * The first text names the option in the list; the second is the placeholder of the field once
 * that type is chosen.
 */
const TIPOS: Readonly<Record<BuscaNoTribunal, readonly [rotulo: string, exemplo: string]>> = {
  documento: ['CPF ou CNPJ da parte', 'CPF ou CNPJ'],
  nome: ['Nome completo da parte', 'Nome completo da parte'],
  oab: ['OAB do advogado', 'OAB no formato 123456/UF'],
  numero: ['Número CNJ do processo', 'Número CNJ (20 dígitos)'],
};

/**
 * The order of the keys is the order of the groups in the list, and the Record type demands a
 * label for each branch.
 */
const RAMOS: Readonly<Record<Tribunal['ramo'], string>> = {
  estadual: 'Justiça Estadual (TJ)',
  federal: 'Justiça Federal (TRF)',
  trabalho: 'Justiça do Trabalho (TRT)',
  eleitoral: 'Justiça Eleitoral (TRE)',
  militar: 'Justiça Militar estadual',
  superior: 'Tribunais superiores',
};

/** The group already says which kind of court it is. */
const lugarDe = (nome: string): string =>
  nome
    .replace(/^Tribunal (?:Regional (?:do Trabalho|Federal|Eleitoral)|de Justiça(?: Militar)?) /, '')
    .replace(/^— /, '');

function listaDeTribunais(tribunais: readonly TribunalListado[]): HTMLSelectElement {
  // The empty first option stands for no court: tribunalEscolhido then finds none, and executar
  // asks for one unless the search is by number.
  const lista = selectOptions(el('select'), [['', 'Escolha o tribunal']]);
  for (const [ramo, rotulo] of Object.entries(RAMOS)) {
    const grupo = el('optgroup');
    grupo.label = rotulo;
    const doRamo = tribunais.filter((tribunal) => tribunal.ramo === ramo);
    // The name is shortened but the value stays the code. "Tribunal Regional Federal — 3ª Região"
    // loses its prefix and then the dash, leaving "3ª Região".
    grupo.append(...doRamo.map(({ sigla, nome }) => new Option(`${sigla} — ${lugarDe(nome)}`, sigla)));
    lista.append(grupo);
  }
  return lista;
}

/**
 * Each condition that holds adds a sentence. Without a court the result is an empty string, which
 * makes atualizarTipos hide the paragraph.
 */
function notasSobre(tribunal: TribunalListado | undefined): string {
  return [
    tribunal &&
      !tribunal.consultas.length &&
      'Se o Vestorin não achar a consulta deste tribunal, a janela se abre para você pesquisar nela.',
    tribunal?.sigla === 'TJSP' && 'TJSP: o tribunal está migrando do e-SAJ para o eproc; o Vestorin procura nos dois.',
    tribunal?.ramo === 'trabalho' && 'Justiça do Trabalho: a consulta pública é pelo número do processo.',
  ]
    .filter(Boolean)
    .join(' ');
}

/**
 * Holds one request at most; a newer one replaces it.
 */
let pendente: PreenchimentoConsultaTribunal | undefined;

/** Keeps what another screen wants looked up, until the page of searches is drawn. */
export const pedirConsultaTribunal = (pedido: PreenchimentoConsultaTribunal): void => {
  pendente = pedido;
};

/** Draws the card for whoever was sent to it. */
export async function atenderPedidoDeConsulta(area: HTMLElement): Promise<void> {
  const pedido = pendente;
  // Cleared before the card is drawn, so that drawing the page again doesn't repeat the request.
  pendente = undefined;
  if (pedido) await renderConsultaTribunal(area, pedido);
}

/** Looks one court up: by a party, by a lawyer's registration, or by a lawsuit's number. */
async function renderConsultaTribunal(area: HTMLElement, pedido: PreenchimentoConsultaTribunal = {}): Promise<void> {
  const quadro = card('Consulta no tribunal');
  area.append(quadro);
  const [tribunais, clientes] = await Promise.all([vestorin.tribunaisListar(), vestorin.listarClientes()]);

  const cliente = selectOptions(el('select'), opcoesDeClientes(clientes, 'Cliente (opcional)'));
  const tribunal = listaDeTribunais(tribunais);
  const tipo = selectOptions(
    el('select'),
    Object.entries(TIPOS).map(([chave, [rotulo]]) => [chave, rotulo] as const),
  );
  const valor = el('input');
  valor.maxLength = MAIOR_TRECHO;
  valor.autocomplete = 'off';
  const formulario = el('form', undefined, 'campos');
  for (const [rotulo, controle] of [
    ['Cliente (opcional)', cliente],
    ['Tribunal', tribunal],
    ['Pesquisar por', tipo],
    ['O que pesquisar', valor],
  ] as const) {
    // Putting the control inside its label ties the two together without needing an id.
    const nomeado = el('label', rotulo);
    nomeado.append(controle);
    formulario.append(nomeado);
  }
  const notas = el('p', undefined, 'dica largo');
  const buscar = el('button', 'Buscar no tribunal', 'btn primary largo');
  formulario.append(notas, buscar);
  const saida = el('div', undefined, 'area');
  saida.setAttribute('aria-live', 'polite');
  quadro.append(
    el(
      'p',
      'O Vestorin pesquisa no site do tribunal. Se ele pedir verificação (CAPTCHA) ou login, a janela se abre para você.',
      'dica',
    ),
    formulario,
    saida,
  );

  // These three read the controls on each call, so values set by code are seen as well as those
  // chosen by hand.
  const tipoEscolhido = () => tipo.value as BuscaNoTribunal;
  const clienteEscolhido = () => clientes.find(({ id }) => id === cliente.value);
  const tribunalEscolhido = () => tribunais.find(({ sigla }) => sigla === tribunal.value);

  function atualizarTipos(): void {
    const escolhido = tribunalEscolhido();
    for (const opcao of tipo.options) {
      const chave = opcao.value as BuscaNoTribunal;
      // The search by number stays available at every court, and with no court chosen nothing is
      // disabled. That leaves a type to fall back on below.
      opcao.disabled = Boolean(escolhido) && chave !== 'numero' && !escolhido!.buscas.includes(chave);
      opcao.text = TIPOS[chave][0] + (opcao.disabled ? ' — não disponível neste tribunal' : '');
    }
    // Disabling the selected option doesn't deselect it, so another type has to be chosen here.
    if (tipo.selectedOptions[0]?.disabled) {
      const procurado = clienteEscolhido();
      // A court that doesn't search by document may know the client by name.
      const pelaParte = procurado?.documento === valor.value && escolhido!.buscas.includes('nome');
      // If the field still holds the client's document and the court searches by name, the search
      // moves to the client's name. Otherwise it moves to the number and the typed text stays.
      tipo.value = pelaParte ? 'nome' : 'numero';
      if (pelaParte) valor.value = procurado.nome;
    }
    valor.placeholder = TIPOS[tipoEscolhido()][1];
    notas.textContent = notasSobre(escolhido);
    notas.hidden = !notas.textContent;
  }

  function preencherComCliente(): void {
    const escolhido = clienteEscolhido();
    if (!escolhido) return;
    // Only 11 or 14 bare digits, the lengths of a CPF and a CNPJ, count as a document; otherwise
    // the client is searched by name.
    const comDocumento = /^(?:\d{11}|\d{14})$/.test(escolhido.documento);
    tipo.value = comDocumento ? 'documento' : 'nome';
    valor.value = comDocumento ? escolhido.documento : escolhido.nome;
    // Runs after the type and value are set, because its fallback to the name compares the field
    // with the client's document.
    atualizarTipos();
  }

  /** Nothing of somebody else's is followed for the client that was chosen before; a lawyer has many clients. */
  function soltarCliente(): void {
    const { nome = '', documento = '' } = clienteEscolhido() ?? {};
    const procurado = valor.value.trim();
    // A search by OAB lets go of the client in any case. A document does so only if the client has
    // one and it differs; a name does so if it differs once both are made comparable. A lawsuit's
    // number doesn't.
    const deOutro =
      tipoEscolhido() === 'oab' ||
      (tipoEscolhido() === 'documento'
        ? documento !== '' && documentoLimpo(procurado) !== documentoLimpo(documento)
        : tipoEscolhido() === 'nome' && nomeComparavel(procurado) !== nomeComparavel(nome));
    // An empty field says nothing about anybody, so the client stays.
    if (procurado && deOutro) cliente.value = '';
  }

  /** A whole number names its court. */
  function tribunalDoNumero(): TribunalListado | undefined {
    const numero = somenteDigitos(numeroColado(valor.value));
    if (tipoEscolhido() !== 'numero' || numero.length !== 20) return undefined;
    // In 0001234-72.2024.8.19.0001 the digits at positions 13 to 15 are 819, so the court sought
    // has j "8" and tr "19".
    return tribunais.find(({ j, tr }) => j + tr === numero.slice(13, 16));
  }

  async function executar(): Promise<void> {
    const procurado = valor.value.trim();
    // The court named by a whole number wins over the one selected. Without either, the code is
    // empty, which only a search by number may have.
    const { sigla = '' } = tribunalDoNumero() ?? tribunalEscolhido() ?? {};
    if (!procurado) return toast('Informe o que pesquisar.', true);
    if (tipoEscolhido() !== 'numero' && !sigla) return toast('Escolha o tribunal.', true);
    // Has to come before the client is read for the search. It is repeated here because changing
    // only the type doesn't run it.
    soltarCliente();
    buscar.textContent = 'Buscando…';
    const porNumero = tipoEscolhido() === 'numero';
    const busca = { sigla, tipo: tipoEscolhido(), valor: porNumero ? numeroColado(procurado) : procurado };
    // Both functions take the same arguments, so only the type decides which one is called.
    await (porNumero ? consultarNumero : buscarNoTribunal)(saida, busca, clienteEscolhido());
    buscar.textContent = 'Buscar no tribunal';
  }

  cliente.addEventListener('change', preencherComCliente);
  tribunal.addEventListener('change', atualizarTipos);
  tipo.addEventListener('change', atualizarTipos);
  // Runs at each keystroke, so the court is selected as soon as the number is whole. Nothing
  // happens if it is selected already.
  valor.addEventListener('input', () => {
    const doNumero = tribunalDoNumero();
    if (!doNumero || doNumero.sigla === tribunal.value) return;
    tribunal.value = doNumero.sigla;
    // Setting a select's value from code fires no change event, so the update is called by hand.
    atualizarTipos();
  });
  // Waits for the finished value: on input, a half-typed name would already differ and let the
  // client go.
  valor.addEventListener('change', soltarCliente);
  formulario.addEventListener('submit', (evento) => {
    // Without this the browser would submit the form itself and load a page.
    evento.preventDefault();
    ocupar(buscar, executar);
  });

  // The client goes first because it fills in the type and the value, which the explicit fields of
  // the request then override.
  if (pedido.cliente) cliente.value = pedido.cliente.id;
  preencherComCliente();
  if (pedido.tipo) tipo.value = pedido.tipo;
  if (pedido.valor !== undefined) valor.value = pedido.valor;
  if (pedido.sigla) tribunal.value = pedido.sigla;
  // The assignments above fire no events, so the options, placeholder and notes are brought into
  // line here, once the court is known.
  atualizarTipos();
  quadro.scrollIntoView({ block: 'nearest' });
  // Focus goes to the first thing still to be settled: the court if none is selected, otherwise
  // the value.
  (tribunal.value ? valor : tribunal).focus({ preventScroll: true });
}
