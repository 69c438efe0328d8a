/*
 * Shows the appointments of one lawsuit and lets the user add another from a form on the same
 * page. montarCompromissos wires the buttons and the form once, then listar fills the list; after
 * a save the form closes and listar reads everything again, so the list shows what the core has
 * stored. The elements must already be in the page under their ids.
 */
import type { EventoAgenda } from '../../shared/cadastros.js';
import { hoje, momentoLocal } from '../../shared/datas.js';
import type { Processo } from '../../shared/processos.js';
import { mensagemDe, ordemDeTexto } from '../../shared/texto.js';
import { $, el } from '../base/elementos.js';
import { fmtDate } from '../base/formatos.js';
import { ocupar } from '../base/mensagens.js';

/** When an appointment ends. Without an end of its own it takes an hour, also past midnight. */
function fimDoCompromisso(data: string, inicio: string, fim: string): string {
  if (fim) return `${data}T${fim}`;
  // A date and time without a zone is read as local time, which is what the user typed.
  const termino = new Date(`${data}T${inicio}`);
  // Date carries the overflow: a start at 23:30 on the 10th gives 00:30 on the 11th.
  termino.setHours(termino.getHours() + 1);
  return momentoLocal(termino);
}

function descrever({ inicio, tipo, titulo, situacao }: EventoAgenda): string {
  // The slice takes hours and minutes out of the stored moment: '2025-03-10T14:30' gives '14:30'.
  // Without a start the whole prefix is dropped.
  const quando = inicio ? `${fmtDate(inicio)} ${inicio.slice(11, 16)} · ` : '';
  return `${quando}${tipo ? `${tipo}: ` : ''}${titulo}${situacao ? ` (${situacao})` : ''}`;
}

async function listar({ id }: Processo): Promise<void> {
  const lista = $('compromissos')!;
  try {
    // The core returns the agenda of the whole office, so the lawsuit's own entries are picked
    // here. Those without a start sort first.
    const eventos = (await vestorin.listarRegistros('agenda'))
      .filter(({ processoId }) => processoId === id)
      .toSorted((a, b) => ordemDeTexto(a.inicio ?? '', b.inicio ?? ''));
    const itens = el('ul', undefined, 'linhas');
    itens.append(...eventos.map((evento) => el('li', descrever(evento))));
    lista.replaceChildren(
      eventos.length
        ? itens
        : 'Nenhum compromisso vinculado ainda. Clique em “Novo compromisso” para criar um lembrete.',
    );
  } catch (erro) {
    // Caught here and not passed on: otherwise a failed reading after a successful save would be
    // reported by the form as not saved.
    lista.textContent = `Agenda indisponível: ${mensagemDe(erro)}`;
  }
}

/** The appointments of a lawsuit, and the form that adds one. */
export function montarCompromissos(processo: Processo): Promise<void> {
  const formulario = $<HTMLFormElement>('formCompromisso')!;
  const novo = $('novoCompromisso')!;
  const aviso = $('avisoCompromisso')!;
  const campo = (nome: string) => formulario.elements.namedItem(nome) as HTMLInputElement;

  novo.addEventListener('click', () => {
    // The form has to be visible before its title can take the focus; fechar shows the button
    // first for the same reason.
    formulario.hidden = false;
    novo.hidden = true;
    aviso.textContent = '';
    campo('data').value ||= hoje();
    campo('titulo').focus();
  });

  function fechar(): void {
    formulario.reset();
    formulario.hidden = true;
    novo.hidden = false;
    novo.focus();
  }
  $('cancelarCompromisso')!.addEventListener('click', fechar);

  async function salvar(): Promise<void> {
    const dados = Object.fromEntries(new FormData(formulario)) as Record<string, string>;
    // Date and times are taken out because the record stores whole moments; the remaining fields
    // go into it under their own names.
    const { data = '', inicio = '', fim = '', ...textos } = dados;
    const titulo = textos.titulo?.trim();
    if (!titulo || !data || !inicio) {
      aviso.textContent = 'Preencha título, data e horário de início.';
      return;
    }
    aviso.textContent = 'Salvando...';
    // The form's texts are spread first, so the trimmed title and the fixed values below win over
    // a field of the same name.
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
