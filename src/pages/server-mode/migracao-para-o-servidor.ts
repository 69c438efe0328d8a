/*
 * Draws the page from which a manager sends this computer's records to the office in two separate
 * copies. Each copy is a `Copia` object with its own words and server calls, and the same
 * functions build both cards from it. A check brings a preview with a token; the form made from
 * that preview sends the token again and again until nothing is left. When a copy is complete, its
 * optional `depois` runs, and copied finance entries are added to the end of the page once there
 * are any.
 */
import type { AndamentoDaCopia, PreviaDaCopia } from '../../shared/server/registros.js';
import { rotular } from '../base/campos.js';
import { btn, caixaDeMarcar, card, el } from '../base/elementos.js';
import { mostrarErrosNosCampos, recusar } from '../base/erros-de-campo.js';
import { plural } from '../base/formatos.js';
import { esconderAviso, ocupar, toast } from '../base/mensagens.js';
import type { Desenho } from '../base/moldura.js';
import { quadroDeAcessos } from './acesso-as-copias.js';
import { acompanhar, lerAtividades } from './atividades.js';
import { registrosAdicionais } from './itens/itens-modulares.js';

/** Copies what this computer holds up to the office server: first checked, then confirmed by the office's name. */

type Quantidades = PreviaDaCopia['quantidades'];

interface Copia {
  titulo: string;
  explicacao: readonly string[];
  conferir: string;
  enviar: string;
  aviso: string;
  preparar(): Promise<PreviaDaCopia>;
  /**
   * Called once for each package, with the same token every time. The answer is read as the totals
   * so far, not as those of one package: the progress bar is set to their sum, and `concluida`
   * gets the last answer alone.
   */
  confirmar(token: string, nome: string): Promise<AndamentoDaCopia>;
  concluida(andamento: AndamentoDaCopia): string;
  /** Runs once all of it has arrived. */
  depois?(): unknown;
}

/** Each kind of record in the words of a sentence. */
const NOMES: Readonly<Record<string, readonly [um: string, varios: string]>> = {
  clientes: ['cliente', 'clientes'],
  processos: ['processo', 'processos'],
  agenda: ['compromisso', 'compromissos'],
  prazos: ['prazo ou tarefa', 'prazos e tarefas'],
  financeiro: ['lançamento financeiro', 'lançamentos financeiros'],
  departamentos: ['departamento', 'departamentos'],
};

/**
 * A kind that has no entry in `NOMES` appears under its own key, for one and for many alike. Kinds
 * with a count of zero aren't left out, and no kinds at all give an empty text.
 */
const contar = (quantidades: Quantidades): string =>
  new Intl.ListFormat('pt-BR').format(
    Object.entries(quantidades).map(([tipo, quantos]) => plural(quantos, ...(NOMES[tipo] ?? [tipo, tipo]))),
  );

/**
 * Starts from 0, so an empty object counts as nothing. That is what lets callers leave out a whole
 * sentence.
 */
const somar = (quantidades: Quantidades): number => Object.values(quantidades).reduce((soma, n) => soma + n, 0);

/** A first copy finds nothing there. */
const jaEstavam = (quantidades: Quantidades): string =>
  somar(quantidades) ? ` Já estavam lá: ${contar(quantidades)}.` : '';

const LEGADO: Copia = {
  titulo: '1. Clientes e processos',
  explicacao: [
    'Copia os clientes e os processos deste computador para o escritório, sem os anexos. Nada é apagado aqui.',
    'As cópias não podem ser alteradas. Só gerentes as veem, até você abri-las aos colegas.',
  ],
  conferir: 'Conferir clientes e processos',
  enviar: 'Copiar para o escritório',
  aviso: 'Confira se os dados deste computador são mesmo deste escritório.',
  // Wrapped in a function, so that `vestorin` is looked up at the click and not while this module
  // loads.
  preparar: () => vestorin.operacionalPrepararMigracao(),
  confirmar: (token, nome) => vestorin.operacionalConfirmarMigracao(token, nome),
  concluida: ({ importados, ignorados }) =>
    `Copiados: ${contar(importados)}.${jaEstavam(ignorados)} Abra as cópias aos colegas, abaixo.`,
};

const MODULOS: Copia = {
  titulo: '2. Agenda, prazos, financeiro e departamentos',
  explicacao: [
    'Copia só para consulta, e só gerentes veem. O que ainda vale você cadastra para a equipe em Prazos e tarefas e na Agenda, com um clique em Cadastrar.',
  ],
  conferir: 'Conferir os demais dados',
  enviar: 'Copiar os demais dados',
  aviso: 'Confira se os dados deste computador são mesmo deste escritório.',
  preparar: () => vestorin.operacionalPrepararModulos(),
  confirmar: (token, nome) => vestorin.operacionalConfirmarModulos(token, nome),
  // An answer without `renovados` or `assumidos` counts as one with none of them, and their
  // sentences are left out.
  concluida: ({ importados, ignorados, renovados = {}, assumidos = {} }) =>
    `Copiados: ${contar(importados)}.${jaEstavam(ignorados)} ${somar(renovados) ? `Mudaram aqui e foram atualizados lá: ${contar(renovados)}. ` : ''}${somar(assumidos) ? `Mudaram aqui depois de cadastrados para a equipe, que ainda tem os dados de antes: ${contar(assumidos)}. Confira-os. ` : ''}Cadastre o que ainda vale em Prazos e tarefas e na Agenda; os lançamentos estão abaixo.`,
};

export const renderMigracao: Desenho = async (area, saida) => {
  const aosColegas = el('div', undefined, 'area');
  // There may be no such card, one, or several: `?? []` and `flat` turn each case into a list. An
  // empty list clears the area. It runs again after the first copy, which may have brought records
  // to open up.
  const mostrarAcessos = async () => aosColegas.replaceChildren(...[(await quadroDeAcessos()) ?? []].flat());
  area.append(quadroDaCopia({ ...LEGADO, depois: mostrarAcessos }), aosColegas, quadroDaCopia(MODULOS));
  await mostrarAcessos();
  // The finance pages show the office's own books: copied entries have their place here.
  let mostrados = false;
  // May run several times, also while an earlier call still waits for its answer. The flag is
  // checked after that answer and set before the next wait, so two overlapping calls can't both
  // append the entries. With no entries the flag stays down, and a later call tries again.
  async function mostrarLancamentos(): Promise<void> {
    const { registros } = await vestorin.operacionalListarModulo('financeiro');
    if (mostrados || !registros.length) return;
    mostrados = true;
    await registrosAdicionais(area, saida, 'financeiro');
  }
  acompanhar(saida, ['financeiro'], mostrarLancamentos);
  await mostrarLancamentos();
};

function quadroDaCopia(copia: Copia): HTMLElement {
  const quadro = card(copia.titulo);
  const previa = el('div', undefined, 'area');
  const conferir = btn(
    copia.conferir,
    () =>
      ocupar(conferir, async () => {
        // A new check replaces the former preview together with its form, so the token on show is
        // that of the latest check.
        previa.replaceChildren(...mostrarPrevia(copia, await copia.preparar()));
        // Where there is nothing to copy, the preview has no form and so no field to go to.
        previa.querySelector('input')?.focus();
      }),
    'primary',
  );
  // While a copy is on its way, another check would take the place of what is left of it.
  const passos = el('fieldset', undefined, 'area');
  // The form of the preview looks for this fieldset with `closest` and keeps it busy while it
  // sends, which takes in the check button too.
  passos.append(conferir, previa);
  quadro.append(...copia.explicacao.map((texto) => el('p', texto)), passos);
  return quadro;
}

function mostrarPrevia(copia: Copia, previa: PreviaDaCopia): HTMLElement[] {
  const { escritorio, quantidades, total, deFora } = previa;
  const destino = el('p', 'Vai para ');
  destino.append(el('b', escritorio), `: ${total ? contar(quantidades) : 'nada para copiar neste computador'}.`);
  const partes: HTMLElement[] = [destino];
  if (deFora.length) partes.push(ficamAqui(deFora));
  if (total) partes.push(el('p', copia.aviso, 'faixa'), confirmacao(copia, previa));
  return partes;
}

/** Names what the server wouldn't take, so that nobody misses it there later. */
function ficamAqui(deFora: PreviaDaCopia['deFora']): HTMLElement {
  const lista = el('details');
  const quantos = plural(deFora.length, 'registro não pode ser copiado', 'registros não podem ser copiados');
  const itens = el('ul', undefined, 'linhas');
  itens.append(...deFora.map(({ titulo, motivo }) => el('li', `${titulo}: ${motivo}`)));
  lista.append(el('summary', `${quantos}: só neste computador`), itens);
  return lista;
}

function confirmacao(copia: Copia, { token, escritorio, total }: PreviaDaCopia): HTMLElement {
  const nome = el('input');
  nome.placeholder = escritorio;
  nome.autocomplete = 'off';
  nome.maxLength = 160;
  const { caixa: autorizo, rotulo: declaracao } = caixaDeMarcar('Tenho autorização, e os dados são deste escritório.');
  declaracao.classList.add('largo');
  const resultado = el('p');
  resultado.setAttribute('role', 'status');
  const barra = el('progress');
  barra.max = total;
  barra.hidden = true;
  const enviar = el('button', copia.enviar, 'btn primary');
  const campos = el('div', undefined, 'campos');
  // The token in the id keeps the fields of the two cards apart when both forms are open.
  campos.append(rotular('Digite o nome do escritório', `destino-${token}`, nome, 6), declaracao, enviar);
  const formulario = el('form');
  formulario.append(campos, barra, resultado);
  mostrarErrosNosCampos(formulario);

  /** Sends one package after the other; after a failure, the next confirmation goes on where this one stopped. */
  async function copiar(): Promise<void> {
    barra.hidden = false;
    let andamento: AndamentoDaCopia;
    do {
      resultado.textContent = `Copiando: ${barra.value.toLocaleString('pt-BR')} de ${plural(total, 'registro', 'registros')}…`;
      andamento = await copia.confirmar(token, nome.value);
      // Records that were there already count as progress too: with 120 imported and 80 skipped
      // out of 500, the bar stands at 200. It also keeps the place for the message after a
      // failure.
      barra.value = somar(andamento.importados) + somar(andamento.ignorados);
    } while (andamento.faltam);
    resultado.textContent = copia.concluida(andamento);
    // With the fields gone, a finished copy can't be confirmed a second time from here.
    campos.remove();
    barra.remove();
    // It may end when its user is on another page already.
    if (!formulario.isConnected) toast(resultado.textContent);
  }

  formulario.addEventListener('submit', (evento) => {
    evento.preventDefault();
    esconderAviso();
    if (!autorizo.checked) return toast('Marque a autorização.', true);
    // Spaces around the name are forgiven, but capitals and accents must match: “silva advogados”
    // doesn't pass for “Silva Advogados”.
    if (nome.value.trim() !== escritorio) {
      recusar(nome, 'Digite o nome como aparece acima.');
      return nome.focus();
    }
    return ocupar(formulario.closest('fieldset')!, async () => {
      // The form stays, so the same token can be confirmed again. A bar still at 0 means that no
      // package was answered, and there is nothing to continue from. The error is thrown on, which
      // keeps `depois` from running after half a copy.
      await copiar().catch((erro) => {
        resultado.textContent = barra.value
          ? `A cópia parou em ${barra.value.toLocaleString('pt-BR')} de ${plural(total, 'registro', 'registros')}. Confirme de novo para continuar.`
          : '';
        barra.hidden = !barra.value;
        throw erro;
      });
      // What has arrived shows at once, also below.
      lerAtividades().catch(() => undefined);
      await copia.depois?.();
    });
  });
  return formulario;
}
