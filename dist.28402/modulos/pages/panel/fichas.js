/*
 * Shows the detail sheets of collaborators and departments, and supplies the frame that other
 * sheets use. A sheet replaces the content area without changing estado.atual, so the page
 * underneath still counts as the current one. Its counters and buttons lead to the lists of
 * lawsuits or deadlines filtered by the person, and from there a button leads back to the sheet.
 */
import { encerrada, vencida } from '../../shared/tarefas.js';
import { $, acts, addTD, btn, card, clicavel, el, irAoRegistro, selo, tab, vazio } from '../base/elementos.js';
import { rotulo } from '../base/formatos.js';
import { depNome, gestor, nomesDosGestores, participa, pertence, procNome, responde } from './consultas.js';
import { estado } from './estado.js';
import { metrics } from './indicadores.js';
import { abrirProc, navegar, render } from './navegacao.js';
import { dataDaTarefa } from './tarefas.js';

async function abrirVisao({ id }, tipo) {
  const pagina = tipo === 'processos' ? 'processos' : 'prazos';
  await navegar(pagina);
  // Navigation may have ended on another page; setting the filter then would affect the wrong
  // list.
  if (estado.atual !== pagina) return;
  estado.filtroVisaoColaborador = { colaboradorId: id, tipo };
  // The page was already drawn by navegar without this filter, so it is drawn again for the filter
  // to show.
  render(pagina);
}
const botaoVoltarAFicha = ({ id }) =>
  btn('← Voltar à ficha do colaborador', async () => {
    await navegar('colaboradores');
    // The person is looked up again by id because navigation may have replaced the lists. If the
    // record is gone, the user stays on the list.
    const pessoa = estado.dados.colaboradores.find((colaborador) => colaborador.id === id);
    if (pessoa && estado.atual === 'colaboradores') abrirFichaColaborador(pessoa);
  });
function mostrarFicha(lista, { id }, ...quadros) {
  const voltar = btn(`← Voltar aos ${lista}`, async () => {
    // Drawing again is enough when the sheet was opened from its own list; a sheet opened from
    // elsewhere needs real navigation. Either way the list must be on screen before irAoRegistro
    // looks for the row.
    if (estado.atual === lista) render(lista);
    else await navegar(lista);
    irAoRegistro(id);
  });
  voltar.classList.add('voltar');
  const area = el('div');
  area.append(voltar, ...quadros);
  $('conteudo')?.replaceChildren(area);
  // The element that had focus was removed with the old content, so focus moves to the back
  // button.
  voltar.focus();
}
function quadroDe(titulo, colunas, itens, semItens, pintar) {
  const quadro = card(titulo);
  quadro.append(itens.length ? tab(colunas, itens, pintar) : vazio(semItens));
  return quadro;
}
/**
 * Everything on the sheet derives from two selections: the lawsuits the person takes part in and
 * the tasks they answer for. Tasks are matched by responsibility alone, so a colleague's task in a
 * shared lawsuit is not listed.
 */
function abrirFichaColaborador(pessoa) {
  const { processos, prazos, documentos } = estado.dados;
  const seus = processos.filter((processo) => participa(pessoa, processo));
  const tarefas = prazos.filter((tarefa) => responde(pessoa, tarefa));
  const abertas = tarefas.filter((tarefa) => !encerrada(tarefa));
  const cadastro = card(`Colaborador · ${pessoa.nome}`);
  const { funcao, departamentoId, departamento, email } = pessoa;
  cadastro.append(
    el(
      'p',
      [funcao || 'Função não definida', depNome(departamentoId, departamento), email || 'E-mail não informado'].join(
        ' · ',
      ),
    ),
  );
  // Overdue tasks are a subset of the open ones: five open tasks with two overdue show 5 and 2,
  // not 3 and 2.
  const indicadores = metrics(
    [
      ['Processos vinculados', seus.length],
      ['Tarefas em aberto', abertas.length],
      ['Prazos vencidos', abertas.filter(vencida).length],
      ['Tarefas concluídas', tarefas.filter(({ status }) => status === 'Concluído').length],
    ],
    {
      'Processos vinculados': () => abrirVisao(pessoa, 'processos'),
      'Tarefas em aberto': () => abrirVisao(pessoa, 'abertas'),
      'Prazos vencidos': () => abrirVisao(pessoa, 'vencidos'),
      'Tarefas concluídas': () => abrirVisao(pessoa, 'concluidas'),
    },
  );
  // Pending documents are chosen through the lawsuits, since the sheet links them to the person by
  // processoId; the set makes each check a direct lookup.
  const idsDosSeus = new Set(seus.map(({ id }) => id));
  const pendentes = documentos.filter(({ processoId, status }) => status === 'Pendente' && idsDosSeus.has(processoId));
  const pendencias = ({ id }) => {
    const doProcesso = ({ processoId }) => processoId === id;
    // The two counts differ in reach: documents are all those pending in the lawsuit, tasks only
    // this person's open ones. Two documents and one task read "2 documento(s) · 1 tarefa(s)".
    return `${pendentes.filter(doProcesso).length} documento(s) · ${abertas.filter(doProcesso).length} tarefa(s)`;
  };
  mostrarFicha(
    'colaboradores',
    pessoa,
    cadastro,
    indicadores,
    quadroDe(
      'Processos em que participa',
      ['Processo', 'Cliente', 'Papel', 'Pendências', 'Situação'],
      seus,
      'Nenhum processo vinculado.',
      (linha, processo) => {
        addTD(linha, el('b', rotulo(processo), 'numero'));
        addTD(linha, processo.cliente);
        // Everyone here passed participa, so whoever does not answer for the lawsuit must be in
        // its list of lawyers.
        addTD(linha, responde(pessoa, processo) ? 'Advogado principal' : 'Advogado participante');
        addTD(linha, pendencias(processo));
        addTD(linha, processo.status && selo(processo.status));
        clicavel(linha, () => abrirProc(processo));
      },
    ),
    quadroDe(
      'Prazos e tarefas sob responsabilidade',
      ['Atividade', 'Processo', 'Vencimento', 'Situação'],
      tarefas,
      'Nenhuma tarefa atribuída.',
      (linha, tarefa) => {
        addTD(linha, el('b', tarefa.titulo));
        addTD(linha, procNome(tarefa.processoId));
        addTD(linha, dataDaTarefa(tarefa));
        addTD(linha, selo(tarefa.status || 'Aberto'));
      },
    ),
    quadroDe(
      'Documentos pendentes nos processos em que atua',
      ['Documento', 'Processo', 'Status'],
      pendentes,
      'Nenhum documento pendente.',
      (linha, { nome, processoId, status }) => {
        addTD(linha, nome);
        addTD(linha, procNome(processoId));
        addTD(linha, selo(status));
      },
    ),
  );
}
/**
 * The contact lines describe the main manager alone, while the heading names all the managers that
 * can be found.
 */
function abrirDepartamento(departamento) {
  const cadastro = card(`Departamento · ${departamento.nome}`);
  const principal = gestor(departamento);
  if (principal) {
    const { funcao, email, telefone } = principal;
    // When none of the manager ids leads to a name, the heading falls back to the main manager,
    // who may have been found by name.
    cadastro.append(
      el('h3', `Gestores: ${nomesDosGestores(departamento) || principal.nome}`),
      el('p', `Função: ${funcao || '-'}`),
      el('p', `E-mail: ${email || '-'} · Telefone: ${telefone || '-'}`),
    );
  } else {
    cadastro.append(el('p', 'Nenhum gestor vinculado. Edite este departamento e selecione um colaborador cadastrado.'));
  }
  const equipe = estado.dados.colaboradores.filter((pessoa) => pertence(pessoa, departamento));
  const quadro = quadroDe(
    'Colaboradores sob esta gestão',
    ['Nome', 'Cargo', 'E-mail', 'Situação', 'Ações'],
    equipe,
    'Nenhum colaborador vinculado.',
    (linha, pessoa) => {
      addTD(linha, el('b', pessoa.nome));
      addTD(linha, pessoa.funcao);
      addTD(linha, pessoa.email);
      addTD(linha, pessoa.status && selo(pessoa.status));
      acts(linha, [
        ['Ver ficha', () => abrirFichaColaborador(pessoa)],
        ['Processos', () => abrirVisao(pessoa, 'processos')],
        ['Prazos', () => abrirVisao(pessoa, 'prazos')],
      ]);
      clicavel(linha, () => abrirFichaColaborador(pessoa));
    },
  );
  // The hint goes after the card's first child, which puts it above the table or the empty
  // message.
  quadro.firstElementChild?.after(
    el('p', 'Clique em um colaborador para ver a ficha, os processos e os prazos dele.', 'dica'),
  );
  mostrarFicha('departamentos', departamento, cadastro, quadro);
}

export { abrirDepartamento, abrirFichaColaborador, botaoVoltarAFicha, mostrarFicha, quadroDe };
