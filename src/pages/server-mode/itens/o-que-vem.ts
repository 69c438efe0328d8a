/*
 * Builds the panel of the team's coming work from appointments, deadlines and tasks. Each read
 * replaces the one shared list, `afazeres`, from which `desenhar` fills both the counter button
 * and the panel. Saving a new item, acting on a shown one or news from elsewhere goes through
 * `atualizar`, which reads before it redraws; a change of day redraws what is already there.
 */
import type { Afazer } from '../../agenda-finance/afazeres/afazeres.js';
import { criarOQueVem } from '../../agenda-finance/afazeres/o-que-vem.js';
import { btn } from '../../base/elementos.js';
import { redesenhar, redesenharJa } from '../../base/listas-em-uso.js';
import { tentar } from '../../base/mensagens.js';
import { umaPorVez } from '../../base/uma-por-vez.js';
import { aoVirarODia } from '../../base/virada-do-dia.js';
import { acompanhar } from '../atividades.js';
import { podeAbrir } from '../moldura.js';
import { navegar } from '../navegacao.js';
import { podeEditar } from './detalhes-do-item.js';
import { formModulo } from './formulario-do-item.js';
import { lerAfazeresDe, semProvidencias } from './ler-afazeres.js';

/** Whose lawsuit it is, or where it takes place, is enough to know it by. */
const resumido = (afazer: Afazer): Afazer => ({ ...afazer, processo: afazer.sobre[0], sobre: [] });

/** What the team has to do, late or next, for the page that everybody sees first. */
export async function oQueVemDaEquipe(saida: AbortSignal): Promise<HTMLElement[]> {
  if (!podeAbrir('prazos')) return [];
  // Called below without `inteiro`, it stays with the latest of what is finished. Having 'prazos'
  // here also brings the action items of lawsuits, where they may be seen.
  const ler = lerAfazeresDe('agenda', 'prazos', 'tarefas');
  const novo = (rotulo: string, tipo: 'prazos' | 'agenda') =>
    podeEditar(tipo) ? [btn(rotulo, () => tentar(() => formModulo(tipo, { aoSalvar: atualizar })), '')] : [];
  const todos = btn('', () => navegar('prazos'));
  const { quadro, mostrar } = criarOQueVem({
    nenhum: semProvidencias().length ? 'Nada marcado no que você vê.' : 'Nada marcado.',
    ferramentas: [...novo('+ Prazo', 'prazos'), ...novo('+ Compromisso', 'agenda')],
    soPrimeiros: true,
    verHoje: () => navegar('agenda'),
    caminhos: [todos, btn('Agenda', () => navegar('agenda')), ...semProvidencias()],
    // The arrow puts off the lookup: `atualizar` is a const declared further down, and naming it
    // directly here would throw.
    depois: () => atualizar(),
  });

  let afazeres: readonly Afazer[] = [];
  const lerDeNovo = umaPorVez(async () => {
    ({ afazeres } = await ler());
  });
  const atualizar = () => lerDeNovo().then(() => redesenhar(quadro, desenhar, afazeres));
  function desenhar(): void {
    // Only the button's count is narrowed: two open deadlines, a finished one and an appointment
    // give "(2)", while all four go to `mostrar`.
    const abertos = afazeres.filter(
      ({ especie, etapa, copia }) => especie !== 'Compromisso' && etapa !== 'feito' && !copia,
    );
    todos.hidden = !abertos.length;
    todos.textContent = `Todos os prazos (${abertos.length.toLocaleString('pt-BR')})`;
    mostrar(afazeres.map(resumido));
  }
  // Whatever happens while it is read is read after that.
  acompanhar(saida, ['agenda', 'prazos', 'tarefas', 'processos'], atualizar);
  aoVirarODia(() => redesenharJa(quadro, desenhar, afazeres), saida);
  await atualizar();
  return [quadro];
}
