/*
 * Builds a client's page as five cards: his data, linked lawsuits, monitored lawsuits, documents
 * and searches. Most of it is drawn at once from the client and from estado.dados; the monitored
 * lawsuits are read afterwards and take the place of a waiting text. processosDe decides which
 * lawsuits are his, for the linked table as well as for the monitored one, and keeps its groups
 * for as long as the loaded array of lawsuits is the same. The searches start only from their
 * buttons.
 */
import { Landmark } from 'lucide';
import type { AlertaDjen } from '../../../shared/consultation/monitoramento.js';
import { documentoLimpo } from '../../../shared/identificadores.js';
import { agrupar } from '../../../shared/listas.js';
import type { ProcessoDoBanco } from '../../../shared/research/banco-processos.js';
import { type Cliente, enderecoEmLinha } from '../../../shared/store/clientes.js';
import type { Processo } from '../../../shared/store/processos.js';
import { somenteDigitos } from '../../../shared/texto.js';
import { confirmar } from '../../base/dialogo.js';
import { btn, card, comDetalhe, el, listaDeDados, selo, vazio } from '../../base/elementos.js';
import { fmtDate, fmtDocumento, norm, rotulo } from '../../base/formatos.js';
import { icone } from '../../base/icones.js';
import { tentar, toast } from '../../base/mensagens.js';
import { VestorinRepositorio } from '../../base/repositorio-ui.js';
import { addTD, clicavel, tab } from '../../base/tabela.js';
import { SEM_LEITURA } from '../../research/monitorados/conferencia.js';
import { atosDe, lerAlertasDe } from '../../research/publicacoes/atos.js';
import { seloDaSituacao } from '../../research/resultado/situacao-processo.js';
import { pedirConsultaTribunal } from '../../research/tribunal/consulta-tribunal-ui.js';
import { abrirModal } from '../dialogo-registro.js';
import { estado } from '../estado.js';
import { intitularFicha, quadroDe } from '../fichas.js';
import { abrirProc, navegar } from '../navegacao.js';
import { CLIENTE } from './tipo-cliente.js';

/** The lawsuits by whose they are, made once for each load: the list counts those of every client that it shows. */
const porDono = new WeakMap<object, Map<string, Processo[]>>();

/**
 * The prefix keeps names and ids apart in one map, so a client's name can't be taken for another
 * client's id.
 */
const donoDe = ({ clienteId, cliente }: Processo): string => clienteId || `nome:${norm(cliente)}`;

/** The lawsuits linked to a client; those that keep no link belong to whoever has the name that they tell. */
export function processosDe({ id, nome }: Cliente): Processo[] {
  // The array itself is the key: a new load brings a new array and thus new groups, while the old
  // ones can be collected with it. A lawsuit added in place to the same array would not show up in
  // groups already made.
  const { processos } = estado.dados;
  const grupos = porDono.get(processos) ?? agrupar(processos, donoDe);
  porDono.set(processos, grupos);
  // Linked lawsuits come first, then those known by name only. Each lawsuit has one key, so none
  // appears twice, and one linked to a namesake isn't found under the name. Two clients of the
  // same name both get the lawsuits without a link.
  return [id, `nome:${norm(nome)}`].flatMap((dono) => grupos.get(dono) ?? []);
}

/**
 * Heads the page with the client's name and his document, or the word "Cliente" where there is
 * none to show, then makes the cards. The reading of the monitored lawsuits begins as its card is
 * made, but isn't waited for.
 */
export function fichaDoCliente(cliente: Cliente): HTMLElement[] {
  intitularFicha('clientes', cliente.nome, fmtDocumento(cliente.documento) || 'Cliente');
  return [
    cadastro(cliente),
    processosVinculados(cliente),
    processosMonitorados(cliente),
    documentos(cliente),
    pesquisas(cliente),
  ];
}

function cadastro(cliente: Cliente): HTMLElement {
  const quadro = card(
    'Dados do cliente',
    btn('Editar', () => abrirModal(CLIENTE, cliente), ''),
  );
  // The notes go in as an element, to keep their own style, so the text for missing notes is
  // chosen here.
  const dados = listaDeDados([
    ['CPF ou CNPJ', fmtDocumento(cliente.documento)],
    ['E-mail', cliente.email],
    ['Telefone', cliente.telefone],
    ['Endereço', enderecoEmLinha(cliente)],
    ['Observações', el('span', cliente.observacoes || 'Não informado', 'texto-livre')],
  ]);
  quadro.append(dados);
  return quadro;
}

function documentos({ id }: Cliente): HTMLElement {
  const quadro = card('Documentos do cliente');
  VestorinRepositorio.montar(quadro, { escopo: 'cliente', entidadeId: id, titulo: '' });
  return quadro;
}

const processosVinculados = (cliente: Cliente): HTMLElement =>
  quadroDe(
    'Processos vinculados',
    ['Número interno', 'Número CNJ', 'Área', 'Situação'],
    processosDe(cliente),
    'Nenhum processo deste cliente.',
    (linha, processo) => {
      addTD(linha, el('b', rotulo(processo), 'numero'));
      // Without a number, addTD gets the empty value itself and not an element wrapped around
      // nothing; the status below is treated alike.
      addTD(linha, processo.numero && el('span', processo.numero, 'numero com-traco'));
      addTD(linha, processo.area);
      addTD(linha, processo.status && selo(processo.status));
      clicavel(linha, () => abrirProc(processo));
    },
  );

/** What courts and the gazette have told last of the client's lawsuits, the office's own among them. */
function processosMonitorados(cliente: Cliente): HTMLElement {
  const quadro = card('Processos monitorados deste cliente');
  const lugar = vazio('Carregando…');
  quadro.append(lugar);
  // The lookup goes by the digits alone, as the database of lawsuits gives its numero:
  // "0001234-56.2024.8.26.0100" is found under "00012345620248260100". Of two lawsuits with the
  // same number the later one stays.
  const daCasa = new Map(processosDe(cliente).map((processo) => [somenteDigitos(processo.numero), processo]));
  // Gives back the handler for one row. A lawsuit of the office opens its own page; for others the
  // module of monitored lawsuits is loaded only on the click.
  const abrir = (numero: string) => async () => {
    const processo = daCasa.get(numero);
    if (processo) return abrirProc(processo);
    const { irParaProcessoMonitorado } = await import('../../research/monitorados/processos-monitorados.js');
    return irParaProcessoMonitorado(numero);
  };
  function pintar(linha: HTMLTableRowElement, processo: ProcessoDoBanco, alertas?: readonly AlertaDjen[]): void {
    const { numero, numeroFormatado, tribunal, classe, resumoBusca, situacao } = processo;
    // The first act is shown as the latest movement, so the order in which atosDe gives them
    // matters here. Without any act the cell gets SEM_LEITURA.
    const [ultimo] = atosDe(processo, { alertas });
    addTD(linha, el('b', numeroFormatado, 'numero com-traco'));
    // Missing parts drop out together with their separator: a court without class or summary
    // stands alone, and with neither a dash is left.
    addTD(linha, [tribunal, classe || resumoBusca].filter(Boolean).join(' · ') || '—');
    addTD(linha, situacao ? seloDaSituacao(situacao) : '—');
    addTD(linha, ultimo ? comDetalhe(ultimo.nome, fmtDate(ultimo.data)) : SEM_LEITURA);
    clicavel(linha, abrir(numero));
  }
  async function ler(): Promise<void> {
    const banco = await vestorin.bancoListar({ daCasa: true });
    // A lawsuit belongs here if its number is among the client's linked ones or if the database
    // itself names his id.
    const dele = banco.filter(
      ({ numero, clientes }) => daCasa.has(numero) || clientes.some(({ id }) => id === cliente.id),
    );
    // Asked after the filter, so that alerts are read for this client's lawsuits only.
    const alertas = await lerAlertasDe(dele.map(({ numero }) => numero));
    const colunas = ['Número', 'Tribunal / classe', 'Situação', 'Última movimentação'];
    // The table is built before replaceWith runs, so an error while drawing it still finds the
    // waiting text in its place for the message below.
    lugar.replaceWith(
      dele.length
        ? tab(colunas, dele, (linha, processo) => pintar(linha, processo, alertas.get(processo.numero)))
        : vazio('Nenhum processo monitorado deste cliente.'),
    );
  }
  // Not awaited: the card is returned at once with its waiting text. The catch keeps a failure
  // inside this card, and the rest of the page stays usable.
  ler().catch(() => lugar.replaceChildren('Não foi possível ler os processos monitorados.'));
  return quadro;
}

/** Where else to look for the client. Nothing of him leaves the computer before somebody sends it. */
function pesquisas(cliente: Cliente): HTMLElement {
  const documento = documentoLimpo(cliente.documento);
  // Eleven characters make a CPF, fourteen a CNPJ. Any other length gives undefined, and then the
  // copy button is left out, the search goes by name and the hint at the end appears.
  const especie = { 11: 'CPF', 14: 'CNPJ' }[documento.length];
  const quadro = card('Pesquisas e monitoramento jurídico');
  const botoes = el('div', undefined, 'botoes');
  const noTribunal = btn(
    'Buscar processos deste cliente no tribunal',
    () => {
      // The client is handed over before the page changes, so that the request is already there
      // when the search page opens.
      pedirConsultaTribunal({ cliente });
      navegar('pesquisas');
    },
    '',
  );
  noTribunal.prepend(icone(Landmark));
  const noVestorin = async () => {
    const { prepararPesquisa } = await import('../../research/busca/pesquisas-simples.js');
    return prepararPesquisa(especie ? fmtDocumento(documento) : cliente.nome);
  };
  // The browser may refuse the clipboard; then the message shows the number, to be copied by hand.
  // The button exists only where especie is known, so the texts have a word to show.
  const copiar = () =>
    navigator.clipboard.writeText(fmtDocumento(documento)).then(
      () => toast(`${especie} copiado.`),
      () => toast(`Não foi possível copiar. O ${especie} é ${fmtDocumento(documento)}.`, true),
    );
  const abrirFora = (portal: string, nome: string) =>
    tentar(async () => {
      // portal is the key handed on, nome the word for the user. Only the key goes out, and only
      // after a yes.
      const pergunta = `Abrir o ${nome} no navegador? Nada sobre o cliente é enviado: você digita o que quiser pesquisar.`;
      if (await confirmar(pergunta, 'Abrir')) await vestorin.abrirPortalPublico(portal);
    });
  botoes.append(
    btn('Pesquisar no Vestorin', noVestorin, ''),
    noTribunal,
    ...(especie ? [btn(`Copiar ${especie}`, copiar, '')] : []),
    btn('Abrir o Jusbrasil ↗', () => abrirFora('jusbrasil', 'Jusbrasil')),
    btn('Abrir o DJEN ↗', () => abrirFora('dje', 'DJEN')),
  );
  quadro.append(botoes);
  if (!especie) quadro.append(el('p', 'Com o CPF ou CNPJ na ficha, a pesquisa separa os homônimos.', 'dica'));
  return quadro;
}
