/*
 * Builds the details page of the lawsuit that the address names. abrir loads the shared data,
 * looks the lawsuit up in estado, sets title and tools, and leaves the rest to desenhar, which
 * gathers the cards and puts them on the page in one step. A changed record reloads the data and
 * then refreshes the list of what is to come and the fees; the turn of the day refreshes these
 * without loading. An error on the way to the finished page replaces its content with a message.
 */
import type { Processo } from '../../shared/store/processos.js';
import { comoRegistro } from '../../shared/texto.js';
import { daTarefa, doEvento } from '../agenda-finance/afazeres/do-escritorio.js';
import { criarOQueVem } from '../agenda-finance/afazeres/o-que-vem.js';
import { calcularPrazo } from '../agenda-finance/agenda/calcular-prazo.js';
import { abrirEventoAgenda } from '../agenda-finance/agenda/tipo-evento.js';
import { escreverAoCliente } from '../agenda-finance/financeiro/status-cliente.js';
import { vestorinTimesheet } from '../agenda-finance/horas/timesheet-ui.js';
import { $, btn, card, el, link } from '../base/elementos.js';
import { fmtDate } from '../base/formatos.js';
import { emPalavras, mostrarMensagemLevada, ocupar } from '../base/mensagens.js';
import { porNoTopo } from '../base/moldura.js';
import { aoVirarODia } from '../base/virada-do-dia.js';
import { avisosDeFalta, carregar } from '../panel/dados.js';
import { abrirModal } from '../panel/dialogo-registro.js';
import { estado } from '../panel/estado.js';
import { atualizarMoldura } from '../panel/moldura.js';
import { aoMudarRegistro } from '../panel/pagina-aberta.js';
import { TAREFA } from '../panel/tarefas/tipo-tarefa.js';
import { criarCartaoDeDocumentos } from './cartao-documentos.js';
import { criarCartaoDeHonorarios } from './cartao-honorarios.js';
import { cartaoSobre } from './cartao-sobre.js';
import { cartaoDoTribunal } from './cartao-tribunal.js';
import { idDaPagina, intitularProcesso, voltaAoPainel } from './dados-processo.js';

const DOCUMENTOS_EM_VISTA = 6;

const conteudo = $('conteudo')!;

function informar(mensagem: string): void {
  conteudo.replaceChildren(el('div', mensagem, 'card empty'));
}

/** What the import brought along from the former system; no court has confirmed it. */
function historicoMigrado({ historicoMigrado: eventos }: Processo): HTMLElement[] {
  // A missing or empty history, or one that isn't a list, yields no card; the caller spreads the
  // result either way.
  if (!Array.isArray(eventos) || !eventos.length) return [];
  const quadro = card('Histórico do sistema anterior');
  const lista = el('ul', undefined, 'linhas');
  for (const evento of eventos) {
    // An entry that can't be read as a record still gets its line, with "-" for the description,
    // so the lines match the number in the summary.
    const { data, descricao } = comoRegistro(evento) ?? {};
    lista.append(el('li', `${fmtDate(data)} — ${descricao || '-'}`));
  }
  const caixa = el('details');
  caixa.append(el('summary', `Ver ${eventos.length.toLocaleString('pt-BR')}`), lista);
  quadro.append(el('p', 'Importado, sem conferência no tribunal.', 'dica'), caixa);
  return [quadro];
}

/**
 * The card now in use. The first call of mostrarSobre has nothing to replace and only returns the
 * card for desenhar to place; later calls swap it where it stands.
 */
let sobre: HTMLElement | undefined;
function mostrarSobre(processo: Processo): HTMLElement {
  const novo = cartaoSobre(processo);
  sobre?.replaceWith(novo);
  sobre = novo;
  return novo;
}

function ferramentas(processo: Processo): HTMLElement[] {
  // Given to escreverAoCliente as a callback: it loads the shared data again and then draws the
  // card about the lawsuit anew.
  const comTelefone = () => carregar().then(() => mostrarSobre(processo));
  const escrever = btn(
    'Escrever ao cliente',
    () => ocupar(escrever, () => escreverAoCliente(processo, comTelefone)),
    '',
  );
  // The form looks only for the presence of "de" in the address, and then its way back leads to
  // this page instead of the panel.
  const editar = link('Editar', `novo-processo.html?id=${encodeURIComponent(processo.id)}&de=detalhes`, '');
  return [escrever, editar];
}

/** The lawsuit on one screen: what is to be done on the left, what is known on the right. */
async function desenhar(processo: Processo): Promise<void> {
  const { id } = processo;
  const nova = { processoId: id };
  const daqui = (modulo: string) => `painel.html?modulo=${modulo}&processoId=${encodeURIComponent(id)}`;
  const emPrazosETarefas = link('Abrir em Prazos e tarefas', daqui('prazos'));
  const oQueVem = criarOQueVem({
    nenhum: 'Nada marcado neste processo.',
    ferramentas: [
      btn('Calcular prazo', () => calcularPrazo(processo, nova)),
      btn('+ Prazo', () => abrirModal(TAREFA, undefined, nova), 'primary'),
      btn('+ Compromisso', () => abrirEventoAgenda(undefined, undefined, id), ''),
    ],
    caminhos: [emPrazosETarefas, link('Abrir agenda completa', daqui('agenda'))],
    depois: () => undefined,
  });
  const documentos = criarCartaoDeDocumentos(processo, DOCUMENTOS_EM_VISTA);
  const honorarios = criarCartaoDeHonorarios(id);

  // Reads estado on each call instead of keeping the lists, so it shows whatever the latest
  // loading brought. Tasks and appointments are turned into one common list.
  function mostrar(): void {
    const daqui = ({ processoId }: { processoId: string }) => processoId === id;
    const { prazos, agenda } = estado.dados;
    const tarefas = prazos.filter(daqui);
    oQueVem.mostrar([...tarefas.map(daTarefa), ...agenda.filter(daqui).map(doEvento)]);
    // With no task for this lawsuit the link would open an empty selection.
    emPrazosETarefas.hidden = !tarefas.length;
    honorarios.mostrar();
  }
  // The data is already there, because abrir waits for carregar before it calls desenhar.
  mostrar();
  aoMudarRegistro(() => Promise.all([carregar().then(mostrar), atualizarMoldura()]));
  aoVirarODia(mostrar);

  const trabalho = el('div', undefined, 'area');
  const fatos = el('div', undefined, 'area');
  fatos.append(mostrarSobre(processo), honorarios.quadro, vestorinTimesheet.initDetails(processo));
  // The three are awaited together, so the page takes as long as the slowest and not the sum. If
  // one of them rejects, nothing is placed and the error reaches the handler at the end.
  const [doTribunal] = await Promise.all([cartaoDoTribunal(processo), documentos.pronto, honorarios.pronto]);
  trabalho.append(
    ...avisosDeFalta(['clientes', 'colaboradores', 'departamentos', 'agenda']),
    oQueVem.quadro,
    ...doTribunal,
    documentos.quadro,
    ...historicoMigrado(processo),
  );
  conteudo.replaceChildren(trabalho, fatos);
}

/** The page is shown as a whole: nothing moves under whoever has begun to read. */
async function abrir(): Promise<void> {
  if (!idDaPagina) return informar('Nenhum processo foi selecionado.');
  // Has to be finished before the lookup, which reads the lawsuits from estado.
  await carregar();
  const processo = estado.dados.processos.find(({ id }) => id === idDaPagina);
  if (!processo) return informar('Processo não encontrado.');
  // Title and tools appear before the cards are ready, so the wait in desenhar already shows whose
  // lawsuit it is.
  intitularProcesso(processo, voltaAoPainel());
  porNoTopo(...ferramentas(processo));
  await desenhar(processo);
  mostrarMensagemLevada();
}

abrir().catch((erro) => {
  console.error(erro);
  informar(`Não foi possível abrir o processo: ${emPalavras(erro)}`);
});
