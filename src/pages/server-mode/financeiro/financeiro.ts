import { btn, el } from '../../base/elementos.js';
import { semEsperar } from '../../base/listas-em-uso.js';
import { ocupar, tentar, toast } from '../../base/mensagens.js';
import { irAoRegistro } from '../../base/tabela.js';
import { umaPorVez } from '../../base/uma-por-vez.js';
import { aoVirarODia } from '../../base/virada-do-dia.js';
import { acompanhar } from '../atividades.js';
import { navegar } from '../navegacao.js';
import { autorizacao, sessao } from '../sessao.js';
import { criarAcordos } from './acordos.js';
import { conciliarExtrato } from './conciliacao.js';
import { type AoMudar, criarLivroCaixa } from './livro-caixa.js';
import { novasHoras, novoLancamento } from './novo-lancamento.js';

/** The office's money: its books first, then the agreements of its lawsuits. Whatever is typed stands in dialogs. */
export async function renderFinanceiro(area: HTMLElement, saida: AbortSignal): Promise<void> {
  // The office service of a single computer keeps agreements, but no books.
  const comLivro = sessao.atual.modoCentral;
  const atualizar = umaPorVez(async () => {
    await Promise.all([comLivro && livro.atualizar(), acordos.atualizar()]);
  });
  // Nobody waits for it: what was entered is safe, and a form that stayed open would be sent again.
  const aoMudar: AoMudar = (novo) =>
    tentar(async () => {
      // Only a new entry is looked for in the list: whoever goes on to the next one there has it stand still.
      await (novo ? semEsperar(atualizar) : atualizar());
      if (novo && !irAoRegistro(novo.id, livro.quadro)) toast('Lançamento salvo. O filtro da lista não o mostra.');
    });
  const livro = criarLivroCaixa(aoMudar);
  const acordos = criarAcordos(aoMudar);
  // Whatever happens while they are read is read after that.
  acompanhar(saida, ['financeiro'], atualizar);
  aoVirarODia(() => semEsperar(livro.desenhar), saida);
  // Of two halves, the one that can't be read doesn't take the other along.
  const [doLivro, dosAcordos] = await Promise.allSettled([comLivro && livro.atualizar(), acordos.atualizar()]);

  const barra = ferramentas(aoMudar);
  // Below the books of a large office they are far down.
  const irAosAcordos = btn('Acordos ↓', () => acordos.quadro.scrollIntoView({ behavior: 'smooth' }), '');
  barra.append(
    irAosAcordos,
    btn('Análises em Minha Carteira →', () => navegar('carteira'), ''),
  );
  if (comLivro && doLivro.status === 'fulfilled') area.append(barra, livro.numeros, livro.quadro);
  if (dosAcordos.status === 'fulfilled') area.append(acordos.quadro);
  for (const metade of [doLivro, dosAcordos]) if (metade.status === 'rejected') throw metade.reason;
}

function ferramentas(aoMudar: AoMudar): HTMLElement {
  const barra = el('div', undefined, 'toolbar');
  if (!autorizacao('financeiro.editar')) return barra;
  const lancar = btn('+ Novo lançamento', () => ocupar(lancar, () => novoLancamento(aoMudar)), 'primary');
  const horas = btn('Lançar horas', () => ocupar(horas, () => novasHoras(aoMudar)), '');
  barra.append(
    lancar,
    horas,
    btn('Conciliar extrato', () => conciliarExtrato(aoMudar), ''),
  );
  return barra;
}
