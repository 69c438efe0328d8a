/*
 * Shows the notices of one collaborator and a form to write new ones. Whose notices are seen is
 * kept in estado.perfilId, which the select, the reading and the form share. Choosing somebody,
 * marking a notice or creating one all end in desenhar, which reads the list again, updates the
 * counter in the frame and rebuilds the table instead of mending single rows. Where no
 * collaborator exists, only the way to register one is offered.
 */
import { diaDoCarimbo } from '../../../shared/datas.js';
import type { Aviso } from '../../../shared/store/escritorio.js';
import { btn, card, el, selectOptions, selo, vazio } from '../../base/elementos.js';
import { limpar, mostrarErrosNosCampos } from '../../base/erros-de-campo.js';
import { fmtDate } from '../../base/formatos.js';
import { emPalavras, ocupar, tentar, toast } from '../../base/mensagens.js';
import { protegerRascunho } from '../../base/rascunho.js';
import { type Acao, acts, addTD, irAoRegistro, tab } from '../../base/tabela.js';
import { abrirModal } from '../dialogo-registro.js';
import { estado } from '../estado.js';
import { atualizarContadorAvisos } from '../moldura.js';
import { abrirProc, navegar } from '../navegacao.js';
import { TAREFA } from '../tarefas/tipo-tarefa.js';
import { enderecoDocumentos } from './documentos.js';

/**
 * The first option has an empty value and carries the name of the field. Both callers rely on it:
 * an empty value means that nobody is chosen.
 */
function listaDeColaboradores(nome: string, escolhido?: string): HTMLSelectElement {
  const lista = el('select');
  lista.setAttribute('aria-label', nome);
  const pessoas = estado.dados.colaboradores.map((pessoa) => [pessoa.id, pessoa.nome] as const);
  return selectOptions(lista, [['', nome], ...pessoas], escolhido);
}

/** Goes to what a notice is about; without such a thing the notice has said it all. */
function irAoAssunto({ tarefaId, processoId, documentoId }: Aviso): void {
  const { prazos, processos } = estado.dados;
  // The task comes first, so a notice that names a task and its lawsuit opens the task. An id
  // whose record is no longer loaded finds nothing, and the next way is tried.
  const tarefa = prazos.find(({ id }) => id === tarefaId);
  const processo = processos.find(({ id }) => id === processoId);
  if (tarefa) abrirModal(TAREFA, tarefa);
  else if (processo) abrirProc(processo);
  else if (documentoId && processoId) location.assign(enderecoDocumentos(processoId));
}

/** The notices of one collaborator, and a place to write new ones. */
export function renderNotificacoes(area: HTMLElement): void {
  if (!estado.dados.colaboradores.length) {
    const ninguem = vazio('Os avisos vão de um colaborador a outro, e ainda não há nenhum. ');
    ninguem.append(btn('Cadastrar colaboradores', () => navegar('colaboradores')));
    area.append(ninguem);
    return;
  }
  const lista = el('div', undefined, 'lista');

  // The order counts: the notice is marked before the list is read, so that it comes back as read;
  // the row is looked for after desenhar, which has replaced the old one; going on to the subject
  // is last, since that may leave the page. "Marcar como lido" passes no irAdiante and stays in
  // the list.
  const ler = (aviso: Aviso, irAdiante?: (aviso: Aviso) => void) =>
    tentar(async () => {
      if (!aviso.lida) await vestorin.marcarAviso(aviso.id, estado.perfilId);
      await desenhar();
      irAoRegistro(aviso.id);
      irAdiante?.(aviso);
    });

  function pintar(linha: HTMLTableRowElement, aviso: Aviso): void {
    const texto = el('span', undefined, 'texto-livre');
    // What the store writes of a task carries its date as it is kept.
    const mensagem = aviso.mensagem.replace(/\b\d{4}-\d{2}-\d{2}\b/g, fmtDate);
    texto.append(el(aviso.lida ? 'span' : 'b', aviso.titulo), mensagem && ` — ${mensagem}`);
    addTD(linha, texto);
    addTD(linha, fmtDate(diaDoCarimbo(aviso.criadoEm)));
    addTD(linha, selo(aviso.lida ? 'Lido' : 'Não lido'));
    const acoes: Acao[] = [['Abrir', () => ler(aviso, irAoAssunto)]];
    if (!aviso.lida) acoes.push(['Marcar como lido', () => ler(aviso)]);
    acts(linha, acoes);
  }

  async function desenhar(): Promise<void> {
    // Kept from before the wait, to be compared with the choice afterwards.
    const pessoa = estado.perfilId;
    try {
      const avisos = pessoa ? await vestorin.listarAvisos(pessoa) : [];
      // If A is chosen and then B, A's late answer is dropped here and can't overwrite B's list or
      // the counter.
      if (pessoa !== estado.perfilId) return;
      atualizarContadorAvisos(avisos);
      if (!pessoa) lista.replaceChildren(vazio('Escolha um colaborador para ver os avisos dele.'));
      else if (!avisos.length) lista.replaceChildren(vazio('Nenhum aviso para este colaborador.'));
      else lista.replaceChildren(tab(['Aviso', 'Data', 'Situação', 'Ações'], avisos, pintar));
    } catch (erro) {
      lista.replaceChildren(vazio(`Não foi possível ler os avisos: ${emPalavras(erro)}`));
    }
  }

  const visto = listaDeColaboradores('Escolha o colaborador', estado.perfilId);
  // Choosing the first option empties perfilId, and desenhar then asks for nothing and shows the
  // hint to choose somebody.
  visto.addEventListener('change', () => {
    estado.perfilId = visto.value;
    desenhar();
  });
  const quadro = card('Avisos', visto);
  quadro.append(
    barraDeEscrita((destinatario) => {
      // The recipient is taken over only when nobody was being viewed; otherwise the list stays
      // with the person already chosen. Setting the select by script fires no change event, hence
      // the explicit drawing.
      estado.perfilId ||= destinatario;
      visto.value = estado.perfilId;
      return desenhar();
    }),
    lista,
  );
  area.append(quadro);
  desenhar();
}

function campoDeTexto(nome: string, limite: number): HTMLInputElement {
  const campo = el('input');
  campo.placeholder = nome;
  // Only noted as data: unlike maxlength, the browser itself doesn't stop the typing at this
  // length.
  campo.dataset.limite = String(limite);
  campo.setAttribute('aria-label', nome);
  return campo;
}

/** The line in which a notice is written. */
function barraDeEscrita(aoCriar: (destinatarioId: string) => unknown): HTMLElement {
  const destinatario = listaDeColaboradores('Destinatário');
  const assunto = campoDeTexto('Assunto do aviso', 200);
  const mensagem = campoDeTexto('Mensagem', 2000);
  const criar = el('button', 'Criar aviso', 'btn primary');
  const barra = el('form', undefined, 'toolbar');
  barra.append(destinatario, assunto, mensagem, criar);
  mostrarErrosNosCampos(barra);
  const guardado = protegerRascunho(barra);
  // Listening to the form rather than to the button lets Enter in a field create the notice too.
  barra.addEventListener('submit', (evento) => {
    evento.preventDefault();
    ocupar(criar, async () => {
      // A subject of mere spaces counts as missing. The error is thrown before the store is asked,
      // so nothing is created and the typed text stays.
      if (!destinatario.value || !assunto.value.trim()) throw new Error('Escolha o destinatário e escreva o assunto.');
      await vestorin.criarAviso({
        destinatarioId: destinatario.value,
        titulo: assunto.value,
        mensagem: mensagem.value,
      });
      // Reached only once the notice is stored. The recipient stays chosen, so several notices to
      // one person can follow each other.
      for (const campo of [assunto, mensagem]) {
        campo.value = '';
        limpar(campo);
      }
      guardado();
      toast('Aviso criado.');
      await aoCriar(destinatario.value);
    });
  });
  return barra;
}
