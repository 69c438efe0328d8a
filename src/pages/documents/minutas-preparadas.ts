/*
 * Shows the saved documents as a table and carries out what can be done with each: export, review,
 * history and editing. One signature checkbox serves the main table and the history dialog, and is
 * read through a function at the moment of an export. Editing goes through the form when the
 * document has a type and its lawsuit is known, and through the plain text otherwise. Both ways
 * save a new version that points to the one before, and then have the list drawn again.
 */
import { diaDoCarimbo } from '../../shared/datas.js';
import { MAIOR_TEXTO, type Minuta, type MinutaListada, SITUACOES } from '../../shared/documents/minutas.js';
import type { ModeloComCampos } from '../../shared/documents/modelos.js';
import { abrirDialogo } from '../base/dialogo.js';
import { caixaDeMarcar, card, el, selo, vazio } from '../base/elementos.js';
import { mostrarErrosNosCampos } from '../base/erros-de-campo.js';
import { fmtDate, momento } from '../base/formatos.js';
import { emPalavras, tentar, toast } from '../base/mensagens.js';
import { type Acao, acts, addTD, irAoRegistro, tab } from '../base/tabela.js';
import { procNome } from '../panel/consultas.js';
import { estado } from '../panel/estado.js';
import { enderecoDaIa } from './enderecos.js';
import { abrirAssistente, cadastroMudou } from './formulario-modelo.js';

/**
 * `Date.parse` gives NaN for a stamp that can't be read, an empty one for instance, and a dash is
 * shown.
 */
const horario = (carimbo: string): string => (Number.isNaN(Date.parse(carimbo)) ? '—' : momento(carimbo));

const FORMATOS = [
  ['Word (.docx)', 'docx'],
  ['PDF', 'pdf'],
] as const;

/** A document that leaves tells what was put right since it was written. */
async function oQueMudou(id: string): Promise<string> {
  // By now the file has been exported: a failed read here only leaves out the remark and doesn't
  // turn the export into an error.
  const minuta = await vestorin.lerMinuta(id).catch(() => undefined);
  const processo = estado.dados.processos.find((um) => um.id === minuta?.processoId);
  return minuta && processo ? cadastroMudou(minuta, processo) : '';
}

/** The two ways out of a version, for one that is finished. Its state says so while the file is being made. */
function saidas(id: string, status: Minuta['status'], situacao: HTMLElement, assinar: () => boolean): Acao[] {
  if (status === 'Rascunho em preenchimento') return [];
  async function exportar(formato: 'docx' | 'pdf'): Promise<void> {
    // Both formats share this badge, so while one is being made a click on either does nothing.
    // Each row has its own badge, and other versions can still be exported.
    if (situacao.ariaBusy) return;
    const antes = situacao.textContent;
    situacao.ariaBusy = 'true';
    situacao.setAttribute('role', 'status');
    situacao.textContent = 'Exportando…';
    try {
      // The checkbox is asked now, not when the row was drawn, so ticking it needs no new table.
      const resposta = await vestorin.exportarMinuta(id, formato, assinar());
      const nome = formato === 'pdf' ? 'PDF' : 'Word';
      // A cancelled export says nothing. Where the records agree, the second part is empty and
      // `trim` takes off the space that `join` leaves: "Minuta salva em PDF."
      if (!('cancelado' in resposta)) toast([`Minuta salva em ${nome}.`, await oQueMudou(id)].join(' ').trim());
    } finally {
      // Runs after a failure too, which then goes on to `tentar`. The role is removed before the
      // old text returns, so that restoring it isn't announced as news.
      situacao.ariaBusy = null;
      situacao.removeAttribute('role');
      situacao.textContent = antes;
    }
  }
  return FORMATOS.map(([rotulo, formato]) => [rotulo, () => tentar(() => exportar(formato))]);
}

async function abrirHistorico({ id, titulo }: MinutaListada, assinar: () => boolean): Promise<void> {
  const versoes = await vestorin.listarVersoesMinuta(id);
  const conteudo = el('div', undefined, 'folha');
  conteudo.append(
    el('p', 'Só a versão mais recente pode ser editada; todas podem ser exportadas.', 'dica'),
    tab(['Versão', 'Salvo em', 'Situação', 'Ações'], versoes, (linha, versao) => {
      // Handed both to the cell and to `saidas`, which writes the progress of the export into this
      // same element.
      const situacao = selo(SITUACOES[versao.status]);
      // A version number that is absent or zero is shown as 1.
      addTD(linha, versao.versao || 1);
      addTD(linha, horario(versao.criadoEm));
      addTD(linha, situacao);
      acts(linha, saidas(versao.id, versao.status, situacao, assinar));
    }),
  );
  abrirDialogo(`Versões · ${titulo}`, conteudo);
}

/** The text itself, for a document that no form stands behind. */
function abrirTexto(minuta: Minuta, aoSalvar: (nova: Minuta) => unknown): void {
  // Type and form are carried over unchanged into the new version; only the text can differ.
  const { id, titulo, processoId, tipo, formulario } = minuta;
  const texto = el('textarea', undefined, 'texto-da-minuta');
  texto.value = minuta.texto;
  texto.dataset.limite = String(MAIOR_TEXTO);
  texto.setAttribute('aria-label', 'Texto da minuta');
  const conteudo = el('div', undefined, 'folha');
  conteudo.append(texto);
  const fechar = abrirDialogo('Editar minuta', conteudo, {
    rotulo: 'Salvar nova versão',
    async acao() {
      const nova = await vestorin.salvarMinuta({
        titulo,
        texto: texto.value,
        processoId,
        tipo,
        formulario,
        revisadoPorProfissional: false,
        novaVersaoDeId: id,
      });
      // Reached only after the save succeeded: a failure leaves the dialog to the user with the
      // text still in it.
      fechar();
      // The list is redrawn before the message appears.
      await aoSalvar(nova);
      toast('Nova versão salva.');
    },
  });
  mostrarErrosNosCampos(texto.form!);
}

/** The latest version of every document of the office. `foco` is the one that a link led to. */
export function cartaoDeMinutas(foco: string | null, modelos: readonly ModeloComCampos[]) {
  const quadro = card('Minutas');
  const { caixa: assinar, rotulo } = caixaDeMarcar('Pôr a imagem da minha assinatura no Word e no PDF');
  assinar.id = 'incluir-minha-assinatura';
  const querAssinar = () => assinar.checked;
  const lista = el('div', undefined, 'lista minutas');
  quadro.append(rotulo, lista);

  /** A document that a form stands behind is written anew from it. */
  async function editar({ id }: MinutaListada): Promise<void> {
    // The row serves only for its id; text, type, form and lawsuit are read anew.
    const minuta = await vestorin.lerMinuta(id);
    const processo = estado.dados.processos.find(({ id }) => id === minuta.processoId);
    // The form can't be filled in without a type or a lawsuit among the loaded ones, which leaves
    // the text itself.
    if (!minuta.tipo || !processo) {
      abrirTexto(minuta, mostrar);
      return;
    }
    const modelo = modelos.find(({ id }) => id === minuta.tipo);
    // A document with a type doesn't fall back to the text editor when its template isn't listed;
    // the row's action passes this error to `tentar`.
    if (!modelo) throw new Error('O modelo desta minuta não existe mais.');
    await abrirAssistente({ modelo, processo, anterior: minuta, aoSalvar: mostrar });
  }

  function pintar(linha: HTMLTableRowElement, minuta: MinutaListada): void {
    const { id, titulo, processoId, versao, criadoEm, status } = minuta;
    // `desenhar` finds the row again by this attribute.
    if (id === foco) linha.setAttribute('aria-current', 'true');
    addTD(linha, el('span', titulo, 'texto-livre'));
    addTD(linha, procNome(processoId));
    addTD(linha, versao || 1);
    addTD(linha, el('span', fmtDate(diaDoCarimbo(criadoEm)), 'numero'));
    const situacao = selo(SITUACOES[status]);
    addTD(linha, situacao);
    // A draft still being filled in gets no export from `saidas`, and is left with the three other
    // actions.
    acts(linha, [
      ...saidas(id, status, situacao, querAssinar),
      ['Revisar com IA', () => location.assign(enderecoDaIa('revisar', processoId, id))],
      ['Histórico', () => tentar(() => abrirHistorico(minuta, querAssinar))],
      ['Editar', () => tentar(() => editar(minuta))],
    ]);
  }

  async function desenhar(): Promise<void> {
    try {
      const minutas = await vestorin.listarMinutas();
      // Without a match this is -1, which `Math.max` turns into the first row, 0.
      const escolhida = minutas.findIndex(({ id }) => id === foco);
      lista.replaceChildren(
        minutas.length
          ? tab(
              ['Título', 'Processo', 'Versão', 'Salvo em', 'Situação', 'Ações'],
              minutas,
              pintar,
              Math.max(0, escolhida),
            )
          : vazio('Nenhuma minuta ainda.'),
      );
      lista.querySelector('[aria-current]')?.scrollIntoView({ block: 'nearest' });
    } catch (erro) {
      // Failures end here as a sentence in the list's place, so callers can await the drawing
      // together with other work.
      lista.replaceChildren(vazio(emPalavras(erro)));
    }
  }

  /** Draws the list again, where the keyboard goes on at a document that was just kept. */
  async function mostrar({ id }: Minuta): Promise<void> {
    // Has to finish first: drawing replaces the rows, and the new version's row doesn't exist
    // before it.
    await desenhar();
    irAoRegistro(id);
  }
  // The list is empty until the caller runs `desenhar`.
  return { quadro, desenhar, mostrar };
}
