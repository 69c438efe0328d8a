/*
 * Shows the notices of one collaborator and a bar for writing new ones. Whose notices they are is
 * held in `estado.perfilId`, which the select sets and the bar fills in where it is empty. Marking
 * and creating go to `vestorin` first and then through `desenhar`, which reads the notices again,
 * sets the menu's counter and replaces the table, so no local copy has to be kept in step.
 */
import type { Aviso } from '../../shared/acervo.js';
import { mensagemDe } from '../../shared/texto.js';
import { abrirModal } from './dialogo-registro.js';
import { type Acao, acts, addTD, btn, card, el, selectOptions, selo, tab, vazio } from './elementos.js';
import { atualizarContadorAvisos, estado } from './estado.js';
import { fmtDate } from './formatos.js';
import { tentar, toast } from './mensagens.js';
import { abrirProc } from './navegacao.js';

function listaDeColaboradores(nome: string, escolhido?: string): HTMLSelectElement {
  const lista = el('select');
  lista.setAttribute('aria-label', nome);
  const pessoas = estado.dados.colaboradores.map((pessoa) => [pessoa.id, pessoa.nome] as const);
  // The first option bears the field's name and an empty id, so an empty value means that nobody
  // is chosen.
  return selectOptions(lista, [['', nome], ...pessoas], escolhido);
}

/** Goes to what a notice is about; without such a thing the notice has said it all. */
function irAoAssunto({ tarefaId, processoId, documentoId }: Aviso): void {
  const { prazos, processos } = estado.dados;
  const tarefa = prazos.find(({ id }) => id === tarefaId);
  const processo = processos.find(({ id }) => id === processoId);
  // The ids are looked up among the loaded records: a task that is no longer there gives way to
  // its lawsuit.
  if (tarefa) abrirModal('prazos', tarefa);
  else if (processo) abrirProc(processo);
  else if (documentoId && processoId) location.assign(`documentos-processo.html?id=${encodeURIComponent(processoId)}`);
}

/** The notices of one collaborator, and a place to write new ones. */
export function renderNotificacoes(area: HTMLElement): void {
  const lista = el('div');

  const marcar = ({ id }: Aviso) => vestorin.marcarAviso(id, estado.perfilId);
  const abrir = (aviso: Aviso) =>
    tentar(async () => {
      // Marked before leaving, since going to a lawsuit loads another page. If marking fails,
      // nothing is opened.
      if (!aviso.lida) await marcar(aviso);
      irAoAssunto(aviso);
      await desenhar();
    });
  const marcarLida = (aviso: Aviso) =>
    tentar(async () => {
      await marcar(aviso);
      await desenhar();
    });

  function pintar(linha: HTMLTableRowElement, aviso: Aviso): void {
    const texto = el('span');
    texto.append(el(aviso.lida ? 'span' : 'b', aviso.titulo), aviso.mensagem && ` — ${aviso.mensagem}`);
    addTD(linha, texto);
    addTD(linha, fmtDate(aviso.criadoEm.slice(0, 10)));
    addTD(linha, selo(aviso.lida ? 'Lida' : 'Não lida'));
    const acoes: Acao[] = [['Abrir', () => abrir(aviso)]];
    if (!aviso.lida) acoes.push(['Marcar lida', () => marcarLida(aviso)]);
    acts(linha, acoes);
  }

  async function desenhar(): Promise<void> {
    // Kept from before the wait: if B is chosen while A's notices are being read, A's answer no
    // longer matches and is dropped, counter included.
    const pessoa = estado.perfilId;
    try {
      const avisos = pessoa ? await vestorin.listarAvisos(pessoa) : [];
      if (pessoa !== estado.perfilId) return;
      atualizarContadorAvisos(avisos);
      if (!pessoa) lista.replaceChildren(vazio('Selecione um colaborador para visualizar os avisos.'));
      else if (!avisos.length) lista.replaceChildren(vazio('Nenhum aviso para este colaborador.'));
      else lista.replaceChildren(tab(['Aviso', 'Data', 'Situação', 'Ações'], avisos, pintar));
    } catch (erro) {
      // The failure is shown where the list would be and not thrown, so `desenhar` can be called
      // without awaiting it.
      lista.replaceChildren(vazio(`Erro ao carregar notificações: ${mensagemDe(erro)}`));
    }
  }

  const visto = listaDeColaboradores('Selecione o colaborador', estado.perfilId);
  visto.addEventListener('change', () => {
    estado.perfilId = visto.value;
    desenhar();
  });
  const quadro = card('Central de avisos locais', visto);
  quadro.append(
    el(
      'p',
      'Avisos por colaborador nesta instalação. O envio entre computadores exigirá a futura infraestrutura de usuários autenticados.',
      'dica',
    ),
    barraDeEscrita((destinatario) => {
      // Only fills a gap: with A chosen, a notice for B leaves A's list on show; with nobody
      // chosen, B's appears. Setting the select by code fires no change event, hence the explicit
      // redraw.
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
  campo.maxLength = limite;
  campo.setAttribute('aria-label', nome);
  return campo;
}

/** The line in which a notice is written. */
function barraDeEscrita(aoCriar: (destinatarioId: string) => unknown): HTMLElement {
  const destinatario = listaDeColaboradores('Destinatário');
  const assunto = campoDeTexto('Assunto do aviso', 200);
  const mensagem = campoDeTexto('Mensagem', 2000);
  const criar = btn('+ Criar aviso', () =>
    tentar(async () => {
      // Thrown inside `tentar`, so it takes the same way as a failed save. The message may stay
      // empty.
      if (!destinatario.value || !assunto.value.trim()) throw new Error('Selecione destinatário e assunto.');
      await vestorin.criarAviso({
        destinatarioId: destinatario.value,
        titulo: assunto.value,
        mensagem: mensagem.value,
      });
      // Emptied only once the notice is stored, so a failure keeps what was typed. The recipient
      // stays chosen for the next one.
      assunto.value = '';
      mensagem.value = '';
      toast('Aviso registrado.');
      await aoCriar(destinatario.value);
    }),
  );
  const barra = el('div', undefined, 'toolbar');
  barra.append(destinatario, assunto, mensagem, criar);
  return barra;
}
