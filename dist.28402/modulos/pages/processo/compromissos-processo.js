/*
 * Lists the appointments linked to a lawsuit and runs the form that adds one. `montarCompromissos`
 * wires the buttons and loads the list; a successful save closes the form and loads it again.
 * Field errors and save failures go to the notice, while listing failures replace the list's
 * content.
 */
import { hoje, momentoLocal } from '../../shared/datas.js';
import { mensagemDe, ordemDeTexto } from '../../shared/texto.js';
import { $, el } from '../base/elementos.js';
import { fmtDate } from '../base/formatos.js';
import { ocupar } from '../base/mensagens.js';

function fimDoCompromisso(data, inicio, fim) {
  if (fim) return `${data}T${fim}`;
  // Without an end time the appointment lasts one hour, crossing midnight if needed: 2024-05-10 at
  // 23:30 ends at 2024-05-11T00:30.
  const termino = /* @__PURE__ */ new Date(`${data}T${inicio}`);
  termino.setHours(termino.getHours() + 1);
  return momentoLocal(termino);
}
function descrever({ inicio, tipo, titulo, situacao }) {
  // Characters 11 to 15 of 'YYYY-MM-DDTHH:MM' are the time.
  const quando = inicio ? `${fmtDate(inicio)} ${inicio.slice(11, 16)} · ` : '';
  return `${quando}${tipo ? `${tipo}: ` : ''}${titulo}${situacao ? ` (${situacao})` : ''}`;
}
async function listar({ id }) {
  const lista = $('compromissos');
  // Errors are handled here, so a listing that fails after a save is not reported as a failed
  // save.
  try {
    const eventos = (await vestorin.listarRegistros('agenda'))
      .filter(({ processoId }) => processoId === id)
      .toSorted((a, b) => ordemDeTexto(a.inicio ?? '', b.inicio ?? ''));
    const itens = el('ul', void 0, 'linhas');
    itens.append(...eventos.map((evento) => el('li', descrever(evento))));
    lista.replaceChildren(
      eventos.length
        ? itens
        : 'Nenhum compromisso vinculado ainda. Clique em “Novo compromisso” para criar um lembrete.',
    );
  } catch (erro) {
    lista.textContent = `Agenda indisponível: ${mensagemDe(erro)}`;
  }
}
function montarCompromissos(processo) {
  const formulario = $('formCompromisso');
  const novo = $('novoCompromisso');
  const aviso = $('avisoCompromisso');
  const campo = (nome) => formulario.elements.namedItem(nome);
  novo.addEventListener('click', () => {
    formulario.hidden = false;
    novo.hidden = true;
    aviso.textContent = '';
    // Keeps a date already in the field and uses today only when it is empty.
    campo('data').value ||= hoje();
    campo('titulo').focus();
  });
  function fechar() {
    formulario.reset();
    formulario.hidden = true;
    novo.hidden = false;
    novo.focus();
  }
  $('cancelarCompromisso').addEventListener('click', fechar);
  async function salvar() {
    const dados = Object.fromEntries(new FormData(formulario));
    const { data = '', inicio = '', fim = '', ...textos } = dados;
    const titulo = textos.titulo?.trim();
    if (!titulo || !data || !inicio) {
      aviso.textContent = 'Preencha título, data e horário de início.';
      return;
    }
    aviso.textContent = 'Salvando...';
    // The values after `textos` override form fields of the same name, so the trimmed title and
    // the lawsuit link prevail.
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
    // Closing resets the form, so it waits for the save; a failure leaves the typed data in place.
    fechar();
    await listar(processo);
  }
  formulario.addEventListener('submit', (evento) => {
    evento.preventDefault();
    ocupar(evento.submitter, () =>
      salvar().catch((erro) => {
        aviso.textContent = `Não foi possível salvar: ${mensagemDe(erro)}`;
      }),
    );
  });
  return listar(processo);
}

export { montarCompromissos };
