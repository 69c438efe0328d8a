/*
 * Shows the office's members in a searchable list, where one can be added or dismissed and a
 * collaborator's permissions changed. These actions share the `ler` that `renderEquipe` makes: it
 * reads the team anew, redraws the list and returns what it read, so the screen and the next step
 * rest on the same answer. Adding somebody goes from the e-mail to the account found, and on to
 * the permissions of the new member. Permissions are compared with their state at opening and
 * merged with the one read at saving.
 */
import type { ContaAIncluir, MembroDaEquipe } from '../../shared/server/membros.js';
import type { Perfil, Permissao } from '../../shared/server/permissoes.js';
import { marcacoes } from '../base/campos.js';
import { abrirDialogo, confirmar } from '../base/dialogo.js';
import { btn, el, listaDeDados, selo } from '../base/elementos.js';
import { momento } from '../base/formatos.js';
import { abrirFormulario } from '../base/formulario.js';
import { aPedido } from '../base/listas-em-uso.js';
import { tentar, toast } from '../base/mensagens.js';
import { aindaAqui } from '../base/saida.js';
import { addTD } from '../base/tabela.js';
import { contarAbertosDe, lerAfazeresDe } from './itens/ler-afazeres.js';
import { criarLista } from './lista.js';
import { sessao } from './sessao.js';

/** Who belongs to the office, and what each of them may do there. */

const PERMISSOES: Readonly<Record<Permissao, string>> = {
  'processos.visualizar': 'Ver processos',
  'processos.editar': 'Alterar processos',
  'clientes.visualizar': 'Ver clientes',
  'clientes.editar': 'Alterar clientes',
  'documentos.visualizar': 'Ver documentos',
  'documentos.editar': 'Alterar documentos',
  'financeiro.visualizar': 'Ver financeiro',
  'financeiro.editar': 'Alterar financeiro',
  'agenda.visualizar': 'Ver agenda',
  'agenda.editar': 'Alterar agenda',
  'pesquisas.utilizar': 'Usar Pesquisas públicas',
  'ia.utilizar': 'Usar a IA',
};

const PERFIS: Readonly<Record<Perfil, string>> = {
  colaborador: 'Colaborador',
  gerente: 'Gerente',
  administrador_escritorio: 'Administrador do escritório',
};

const COM_PROCESSOS = 'O financeiro e o gerador de documentos precisam também de “Ver processos”.';

const COMO_ENTRAR = 'Antes, a pessoa cria a conta dela no Vestorin, em “Criar minha conta”, com este e-mail.';

export async function renderEquipe(area: HTMLElement): Promise<void> {
  const { escritorio, vinculos } = await vestorin.operacionalEquipe();
  // Uses `lista`, which is declared below: that works because nothing calls this before the list
  // exists.
  async function ler(): Promise<readonly MembroDaEquipe[]> {
    const { vinculos: atuais } = await vestorin.operacionalEquipe();
    lista.mostrar(atuais);
    return atuais;
  }
  const lista = criarLista<MembroDaEquipe>({
    titulo: `Colaboradores — ${escritorio}`,
    pesquisar: 'Pesquisar nome, e-mail ou perfil…',
    // Somebody who has left is found by “Desligado”, no longer by the profile he had.
    textosDe: ({ nome, email, perfil, ativo }) => [nome, email, ativo ? PERFIS[perfil] : 'Desligado'],
    colunas: ['Nome', 'E-mail', 'Perfil', 'Permissões'],
    pintar: (linha, membro) => pintar(linha, membro, ler),
    nenhum: 'Nenhum colaborador.',
    ferramentas: [btn('+ Novo colaborador', () => vincular(ler), 'primary')],
  });
  lista.mostrar(vinculos);
  area.append(lista.quadro);
}

type LerEquipe = () => Promise<readonly MembroDaEquipe[]>;

function pintar(linha: HTMLTableRowElement, membro: MembroDaEquipe, ler: LerEquipe): void {
  const { nome, email, perfil, permissoes, ativo, usuarioId } = membro;
  addTD(linha, el('b', nome));
  addTD(linha, email);
  addTD(linha, ativo ? PERFIS[perfil] : selo('Desligado'));
  if (!ativo) return void addTD(linha, 'Nenhuma');
  const suas = el('div', undefined, 'botoes permissoes');
  // Only a collaborator has his permissions counted, as in “3 de 12”; the other profiles read
  // “Todas” whatever `permissoes` holds.
  suas.append(perfil === 'colaborador' ? `${permissoes.length} de ${Object.keys(PERMISSOES).length}` : 'Todas');
  if (perfil === 'colaborador')
    suas.append(btn('Editar permissões', () => tentar(() => editarPermissoes(membro, ler))));
  // The office keeps a manager: nobody ends his own membership.
  if (usuarioId !== sessao.atual.usuario?.id) suas.append(btn('Desligar', () => encerrar(membro, ler), 'small danger'));
  addTD(linha, suas);
}

/** What would stay in the name of somebody who is gone, and where it is found. */
async function oQueFicaEmAberto(nome: string): Promise<string> {
  // Open items are matched to the member by name. With none left the text is empty, and the
  // question in `encerrar` stays short.
  const { afazeres } = await lerAfazeresDe('prazos', 'tarefas', 'agenda')();
  const abertos = contarAbertosDe(nome, afazeres);
  return abertos
    ? ` Prazos, tarefas e compromissos em aberto no nome de ${nome}: ${abertos.toLocaleString('pt-BR')}. Passe-os antes a outra pessoa; Prazos e tarefas e a Agenda filtram pelo nome.`
    : '';
}

const encerrar = ({ id, nome, email }: MembroDaEquipe, ler: () => Promise<unknown>): Promise<void> =>
  tentar(async () => {
    // The count is only a help: if it can't be read, the question is asked without it.
    const emAberto = await oQueFicaEmAberto(nome).catch(() => '');
    const pergunta = `Desligar ${nome}? Isso não tem volta: ${email} não pode ser incluído de novo.${emAberto}`;
    if (!(await confirmar(pergunta, 'Desligar', 'danger'))) return;
    await vestorin.operacionalEncerrarVinculo(id);
    await aPedido(ler);
    toast(`${nome} não entra mais no escritório.`);
  });

/** What another manager has given or taken meanwhile stands: only what was ticked or unticked here changes. */
async function editarPermissoes({ id, nome }: MembroDaEquipe, ler: LerEquipe): Promise<void> {
  // Reads the whole team each time, which redraws the list too. A member who is no longer found
  // counts as having no permissions.
  const suas = async () => (await ler()).find((membro) => membro.id === id)?.permissoes ?? [];
  // Taken before the wait and asked after it, so that no dialog opens once its user has gone
  // elsewhere.
  const espera = aindaAqui();
  const permissoes = await suas();
  if (!espera()) return;
  const { grade, escolhidas } = marcacoes(PERMISSOES, permissoes);
  // Whoever may change something sees it, and there are pages that only the right to see opens.
  grade.addEventListener('change', ({ target }) => {
    const { value, checked } = target as HTMLInputElement;
    // Ticking `agenda.editar` ticks `agenda.visualizar`, and unticking `agenda.visualizar` unticks
    // `agenda.editar`. In the other cases, as with `ia.utilizar`, `junto` is the box itself, so
    // the query below still finds one and changes nothing.
    const junto = checked ? value.replace('.editar', '.visualizar') : value.replace('.visualizar', '.editar');
    grade.querySelector<HTMLInputElement>(`[value="${junto}"]`)!.checked = checked;
  });
  const conteudo = el('div', undefined, 'area');
  conteudo.append(grade, el('p', COM_PROCESSOS, 'dica'));
  const fechar = abrirDialogo(`Permissões de ${nome}`, conteudo, {
    rotulo: 'Salvar',
    async acao() {
      // The ticks are taken before the wait for the current state, as they were when the button
      // was pressed.
      const [marcadas, atuais] = [escolhidas(), await suas()];
      const quais = Object.keys(PERMISSOES) as Permissao[];
      const mudou = (uma: Permissao) => marcadas.includes(uma) !== permissoes.includes(uma);
      // Suppose a colleague has given `agenda.visualizar` since the dialog opened: here it was
      // unticked then and still is, so it counts as unchanged and the server's state keeps it. A
      // box that was changed here follows its tick.
      const fica = (uma: Permissao) => (mudou(uma) ? marcadas : atuais).includes(uma);
      // A kept right to change keeps the right to see. If “Ver processos” is unticked here while a
      // colleague gives “Alterar processos”, both stay.
      const ficam = quais.filter((uma) => fica(uma) || fica(uma.replace('.visualizar', '.editar') as Permissao));
      await vestorin.operacionalSalvarPermissoes(id, ficam);
      fechar();
      await ler();
      toast('Permissões salvas.');
    },
  });
}

/** Makes somebody who has an account a member of the office: first whose account it is, then what he may do. */
const vincular = (ler: () => Promise<readonly MembroDaEquipe[]>) =>
  abrirFormulario(
    'Novo colaborador',
    [
      {
        chave: 'email',
        rotulo: 'E-mail da conta',
        tipo: 'email',
        obrigatorio: true,
        colunas: 12,
        ajuda: COMO_ENTRAR,
      },
    ],
    'Procurar conta',
    async ({ email }) => {
      const { conta } = await vestorin.operacionalContaAIncluir(email);
      return () => confirmarConta(conta, ler);
    },
  );

/**
 * Shows whose account was found before anything is written: the membership starts only with the
 * button here.
 */
function confirmarConta({ nome, email, criadaEm }: ContaAIncluir, ler: () => Promise<readonly MembroDaEquipe[]>): void {
  const conteudo = el('div', undefined, 'area');
  conteudo.append(
    listaDeDados([
      ['Nome na conta', nome],
      ['E-mail', email],
      ['Conta criada em', momento(criadaEm)],
    ]),
    el('p', 'Ninguém conferiu este e-mail. Pergunte antes a essa pessoa se a conta é mesmo dela.', 'faixa'),
  );
  const fechar = abrirDialogo(`Incluir ${nome}`, conteudo, {
    rotulo: 'Incluir no escritório',
    async acao() {
      const { vinculo } = await vestorin.operacionalAdicionarColaborador({ nome, email });
      fechar();
      // The dialog for permissions takes a `MembroDaEquipe`, which the fresh list supplies; if the
      // new one isn't in it, that dialog is left out.
      const novo = (await ler()).find(({ id }) => id === vinculo.id);
      toast(`${nome} agora faz parte do escritório.`);
      if (novo) await editarPermissoes(novo, ler);
    },
  });
}
