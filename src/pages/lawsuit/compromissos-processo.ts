/*
 * Lists the agenda entries of one lawsuit and runs the form that adds another. montarCompromissos
 * wires the form and returns the promise of the first listing. After a save or a deletion, listar
 * reads the agenda again and rebuilds the whole list, so no copy of the entries is kept here to
 * fall out of step. Opening the form hides the button that opens it, and fechar reverses that.
 */
import { Trash2 } from 'lucide';
import { hoje, momentoLocal } from '../../shared/datas.js';
import type { EventoAgenda } from '../../shared/store/cadastros.js';
import type { Processo } from '../../shared/store/processos.js';
import { mensagemDe, ordemDeTexto } from '../../shared/texto.js';
import { limitarData } from '../base/campos.js';
import { confirmar } from '../base/dialogo.js';
import { $, btnIcone, el } from '../base/elementos.js';
import { mostrarErrosNosCampos } from '../base/erros-de-campo.js';
import { fmtDate } from '../base/formatos.js';
import { ocupar, tentar, toast } from '../base/mensagens.js';
import { protegerRascunho } from '../base/rascunho.js';

/** When an appointment ends. Without an end of its own it takes an hour, also past midnight. */
function fimDoCompromisso(data: string, inicio: string, fim: string): string {
  if (fim) return `${data}T${fim}`;
  // Without an offset the text is parsed as local time, the same clock on which the user typed the
  // start.
  const termino = new Date(`${data}T${inicio}`);
  // The Date carries the overflow: 23:30 becomes hour 24, which is 00:30 of the next day.
  termino.setHours(termino.getHours() + 1);
  return momentoLocal(termino);
}

function descrever({ inicio, tipo, titulo, situacao }: EventoAgenda): string {
  // Characters 11 to 15 are the hours and minutes: "2025-03-10T14:30" gives "14:30". An entry
  // without a start shows no moment at all.
  const quando = inicio ? `${fmtDate(inicio)} ${inicio.slice(11, 16)} · ` : '';
  return `${quando}${tipo ? `${tipo}: ` : ''}${titulo}${situacao ? ` (${situacao})` : ''}`;
}

/** Takes an appointment off the agenda; a lawsuit can only be deleted once it has none. */
const excluir = (processo: Processo, { id, titulo }: EventoAgenda): Promise<void> =>
  tentar(async () => {
    if (!(await confirmar(`Excluir o compromisso “${titulo}”?`, 'Excluir', 'danger'))) return;
    await vestorin.excluirRegistro('agenda', id);
    // The new list no longer holds the button that was clicked, so the focus has to move to one
    // that stays on the page.
    await listar(processo);
    $('novoCompromisso')!.focus();
    toast('Compromisso excluído.');
  });

function linhaDe(processo: Processo, evento: EventoAgenda): HTMLElement {
  const linha = el('li');
  linha.append(
    el('span', descrever(evento)),
    btnIcone(Trash2, 'Excluir', () => excluir(processo, evento)),
  );
  return linha;
}

/**
 * Errors end here as text in the list. The callers go on, so a failed reading after a save isn't
 * reported as a failed save.
 */
async function listar(processo: Processo): Promise<void> {
  const lista = $('compromissos')!;
  try {
    // The whole agenda is fetched and narrowed to this lawsuit here.
    const eventos = (await vestorin.listarRegistros('agenda'))
      .filter(({ processoId }) => processoId === processo.id)
      .toSorted((a, b) => ordemDeTexto(a.inicio ?? '', b.inicio ?? ''));
    const itens = el('ul', undefined, 'linhas com-acao');
    itens.append(...eventos.map((evento) => linhaDe(processo, evento)));
    lista.replaceChildren(
      eventos.length
        ? itens
        : 'Nenhum compromisso vinculado ainda. Clique em “Novo compromisso” para criar um lembrete.',
    );
  } catch (erro) {
    lista.textContent = `Agenda indisponível: ${mensagemDe(erro)}`;
  }
}

/** The appointments of a lawsuit, and the form that adds one. */
export function montarCompromissos(processo: Processo): Promise<void> {
  const formulario = $<HTMLFormElement>('formCompromisso')!;
  const novo = $('novoCompromisso')!;
  const aviso = $('avisoCompromisso')!;
  const campo = (nome: string) => formulario.elements.namedItem(nome) as HTMLInputElement;
  mostrarErrosNosCampos(formulario);
  limitarData(campo('data'));
  const guardado = protegerRascunho(formulario);

  novo.addEventListener('click', () => {
    formulario.hidden = false;
    novo.hidden = true;
    aviso.textContent = '';
    // Today is only a suggestion: a date already in the field stays.
    campo('data').value ||= hoje();
    // Comes after the suggested date, so that a value the form set by itself doesn't count as the
    // user's draft.
    guardado();
    campo('titulo').focus();
  });

  function fechar(): void {
    formulario.reset();
    // The reset comes first: what is marked as settled is the emptied form.
    guardado();
    formulario.hidden = true;
    novo.hidden = false;
    novo.focus();
  }
  $('cancelarCompromisso')!.addEventListener('click', fechar);

  async function salvar(): Promise<void> {
    const dados = Object.fromEntries(new FormData(formulario)) as Record<string, string>;
    // Date and times are taken out because the record stores them joined as two moments; the other
    // fields pass on under their names in the form.
    const { data = '', inicio = '', fim = '', ...textos } = dados;
    const titulo = textos.titulo?.trim();
    // The end may be missing, since fimDoCompromisso supplies one.
    if (!titulo || !data || !inicio) {
      aviso.textContent = 'Preencha título, data e horário de início.';
      return;
    }
    aviso.textContent = 'Salvando...';
    // The form's texts are spread first, so the trimmed title and the fixed values below win over
    // fields of the same name.
    await vestorin.salvarRegistro('agenda', {
      ...textos,
      titulo,
      inicio: `${data}T${inicio}`,
      fim: fimDoCompromisso(data, inicio, fim),
      processoId: processo.id,
      responsavelId: '',
      situacao: 'Agendado',
      resultado: '',
    });
    // Reached only once the record is stored; after a failure the form stays open with what was
    // typed.
    fechar();
    await listar(processo);
  }

  formulario.addEventListener('submit', (evento) => {
    evento.preventDefault();
    ocupar(evento.submitter as HTMLButtonElement, () =>
      salvar().catch((erro) => {
        aviso.textContent = `Não foi possível salvar: ${mensagemDe(erro)}`;
      }),
    );
  });
  return listar(processo);
}
