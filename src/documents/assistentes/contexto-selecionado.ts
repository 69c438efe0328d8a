/*
 * Builds the text that a question carries about the lawsuit and the draft the user picked, with a
 * list in words of what was shared. Identifiers are checked first, then each record is looked up,
 * reduced to named fields and cut to size. A record that can't be found stops the question instead
 * of being left out silently. If neither is chosen, both the text and the list are empty.
 */
import { ULTIMO_DIA } from '../../shared/datas.js';
import type { Processo } from '../../shared/store/processos.js';
import { encerrada } from '../../shared/store/tarefas.js';
import { comoRegistro, comoTexto, ordemDeTexto } from '../../shared/texto.js';

/** What a question may be given to read, as far as it is used here. */
export interface EscritorioDoAssistente {
  processos(): readonly Processo[];
  tarefas(): readonly TarefaDoProcesso[];
  /** The current version of each draft. */
  minutas(): readonly MinutaAtual[];
}
interface TarefaDoProcesso {
  processoId?: string;
  titulo?: string;
  data?: string;
  status?: string;
  responsavel?: string;
  descricao?: string;
}
interface MinutaAtual {
  id: string;
  titulo: string;
  texto: string;
  versao?: number;
  processoId?: string;
}

/**
 * `texto` is meant for the model and `fontes` for people; both are filled side by side, in the
 * same order.
 */
interface ContextoSelecionado {
  texto: string;
  /** What was shared, in words. */
  fontes: string[];
}

/**
 * Cuts first and then drops NUL characters, so the result may be shorter than the limit but not
 * longer.
 */
export const cortar = (valor: unknown, limite: number): string =>
  comoTexto(valor).slice(0, limite).replaceAll('\0', '');

/** Some fields of a record, each up to its limit. */
const cortarCampos = (registro: object, campos: Readonly<Record<string, number>>) =>
  Object.fromEntries(
    Object.entries(campos).map(([campo, limite]) => [campo, cortar(comoRegistro(registro)?.[campo], limite)]),
  );

/**
 * Also the list of what may leave the record: a field not named here is not shared. The numbers
 * are the most characters taken from each.
 */
const FICHA = {
  numeroInterno: 260,
  numero: 260,
  cliente: 260,
  area: 260,
  status: 260,
  responsavel: 260,
  juizo: 260,
  abertura: 260,
  observacoes: 1400,
};
const TAREFA = { titulo: 150, data: 40, status: 40, responsavel: 100, descricao: 280 };

const MAXIMO_DE_TAREFAS = 30;

/** What is open by its date, then what was finished last: an old lawsuit has more than a question may hold. */
function emOrdem(tarefas: readonly TarefaDoProcesso[]): TarefaDoProcesso[] {
  // A task without a status is judged by an empty one.
  const feita = ({ status = '' }: TarefaDoProcesso) => encerrada({ status });
  // Open tasks without a date sort as if due on the last possible day, after the dated ones.
  const porData = (a: TarefaDoProcesso, b: TarefaDoProcesso) =>
    ordemDeTexto(a.data || ULTIMO_DIA, b.data || ULTIMO_DIA);
  // `filter` makes new arrays, so sorting them leaves the office's own list untouched. Finished
  // tasks run from the latest date back, with undated ones at the end.
  return [
    ...tarefas.filter((tarefa) => !feita(tarefa)).sort(porData),
    ...tarefas.filter(feita).sort((a, b) => ordemDeTexto(b.data ?? '', a.data ?? '')),
  ];
}

function lerId(valor: unknown): string {
  const id = cortar(valor, 100);
  // Empty text passes and means that nothing was chosen; anything else may hold only letters,
  // digits and hyphens.
  if (id && !/^[a-z\d-]+$/i.test(id)) throw new Error('Identificador inválido');
  return id;
}

/** The records that the user chose to share with a question, and nothing else. */
export function contextoSelecionado(pedido: unknown, escritorio: EscritorioDoAssistente): ContextoSelecionado {
  const dados = comoRegistro(pedido);
  if (!dados) throw new Error('Solicitação inválida');
  const [processoId, minutaId] = [lerId(dados.processoId), lerId(dados.minutaId)];
  const partes: string[] = [];
  const fontes: string[] = [];

  if (processoId) {
    const processo = escritorio.processos().find(({ id }) => id === processoId);
    if (!processo) throw new Error('Processo selecionado não encontrado');
    const todas = emOrdem(escritorio.tarefas().filter((tarefa) => tarefa.processoId === processoId));
    const tarefas = todas.slice(0, MAXIMO_DE_TAREFAS).map((tarefa) => cortarCampos(tarefa, TAREFA));
    // With 42 tasks, 30 are sent and the source reads "30 exibidas de 42"; with 30 or fewer the
    // second number is left out.
    const deFora = todas.length > tarefas.length ? ` de ${todas.length}` : '';
    partes.push(
      `FONTE: ficha do processo\n${JSON.stringify(cortarCampos(processo, FICHA), null, 2)}`,
      `FONTE: tarefas vinculadas ao processo\n${JSON.stringify(tarefas)}`,
    );
    fontes.push(
      `Ficha do processo ${processo.numeroInterno}`,
      `Tarefas registradas (${tarefas.length} exibidas${deFora})`,
    );
  }
  if (minutaId) {
    const minuta = escritorio.minutas().find(({ id }) => id === minutaId);
    if (!minuta) throw new Error('Minuta selecionada não encontrada ou versão substituída');
    // Applies only when both are chosen. A draft picked alone needs no lawsuit.
    if (processoId && minuta.processoId !== processoId) throw new Error('A minuta não pertence ao processo escolhido');
    partes.push(`FONTE: minuta em revisão — ${cortar(minuta.titulo, 180)}\n${cortar(minuta.texto, 12_000)}`);
    fontes.push(`Minuta ${cortar(minuta.titulo, 100)} (v${minuta.versao ?? 1})`);
  }
  // The cut takes from the end, so a long list of tasks leaves less room for the draft, which
  // comes last.
  return { texto: partes.join('\n\n-----\n\n').slice(0, 18_000), fontes };
}
