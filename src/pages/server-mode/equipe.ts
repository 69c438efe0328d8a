import type { ContaAIncluir, MembroDaEquipe } from '../../shared/server/membros.js';
import type { Perfil, Permissao } from '../../shared/server/permissoes.js';
import { marcacoes } from '../base/campos.js';
import { abrirDialogo, confirmar } from '../base/dialogo.js';
import { btn, el, listaDeDados, selo } from '../base/elementos.js';
import { momento } from '../base/formatos.js';
import { abrirFormulario } from '../base/formulario.js';
import { tentar, toast } from '../base/mensagens.js';
import { addTD } from '../base/tabela.js';
import { criarLista } from './lista.js';
import { sessao } from './sessao.js';

/** Who belongs to the office, and what each of them may do there. */

const PERMISSOES: Readonly<Record<Permissao, string>> = {
  'processos.visualizar': 'Ver processos',
  'processos.editar': 'Criar/editar processos',
  'clientes.visualizar': 'Ver clientes',
  'clientes.editar': 'Criar/editar clientes',
  'documentos.visualizar': 'Ver documentos',
  'documentos.editar': 'Criar/editar documentos',
  'financeiro.visualizar': 'Consultar financeiro',
  'financeiro.editar': 'Alterar financeiro',
  'agenda.visualizar': 'Consultar agenda',
  'agenda.editar': 'Alterar agenda',
  'pesquisas.utilizar': 'Utilizar pesquisas públicas',
  'ia.utilizar': 'Utilizar IA',
};

const PERFIS: Readonly<Record<Perfil, string>> = {
  colaborador: 'Colaborador',
  gerente: 'Gerente',
  administrador_escritorio: 'Administrador do escritório',
};

const FINANCEIRO =
  'O financeiro mostra de que processo é cada valor: quem o consulta precisa também de “Ver processos”.';

const COMO_ENTRAR =
  'Antes disso, o advogado cria a própria conta na tela de acesso do Vestorin, em “Criar minha conta”, com o mesmo e-mail.';

export async function renderEquipe(area: HTMLElement): Promise<void> {
  const { escritorio, vinculos } = await vestorin.operacionalEquipe();
  async function ler(): Promise<readonly MembroDaEquipe[]> {
    const { vinculos: atuais } = await vestorin.operacionalEquipe();
    lista.mostrar(atuais);
    return atuais;
  }
  const lista = criarLista<MembroDaEquipe>({
    titulo: `Colaboradores — ${escritorio}`,
    pesquisar: 'Pesquisar nome, e-mail ou perfil...',
    textosDe: ({ nome, email, perfil, ativo }) => [nome, email, ativo ? PERFIS[perfil] : 'Vínculo encerrado'],
    colunas: ['Nome', 'E-mail', 'Perfil', 'Permissões'],
    pintar: (linha, membro) => pintar(linha, membro, ler),
    nenhum: 'Nenhum colaborador.',
    ferramentas: [btn('+ Vincular advogado', () => vincular(ler), 'primary')],
  });
  lista.mostrar(vinculos);
  area.append(lista.quadro);
}

function pintar(linha: HTMLTableRowElement, membro: MembroDaEquipe, ler: () => Promise<unknown>): void {
  const { nome, email, perfil, permissoes, ativo, usuarioId } = membro;
  addTD(linha, el('b', nome));
  addTD(linha, email);
  addTD(linha, ativo ? PERFIS[perfil] : selo('Vínculo encerrado'));
  if (!ativo) return void addTD(linha, 'Nenhuma');
  const suas = el('div', undefined, 'botoes permissoes');
  suas.append(perfil === 'colaborador' ? `${permissoes.length} de ${Object.keys(PERMISSOES).length}` : 'Todas');
  if (perfil === 'colaborador') suas.append(btn('Editar permissões', () => editarPermissoes(membro, ler)));
  // The office keeps a manager: nobody ends his own membership.
  if (usuarioId !== sessao.atual.usuario?.id)
    suas.append(btn('Encerrar vínculo', () => encerrar(membro, ler), 'small danger'));
  addTD(linha, suas);
}

const encerrar = ({ id, nome, email }: MembroDaEquipe, ler: () => Promise<unknown>): Promise<void> =>
  tentar(async () => {
    const pergunta = `Encerrar o vínculo de ${nome}? Esta pessoa deixa de entrar no escritório agora, e isso não tem volta: você não pode incluir ${email} de novo.`;
    if (!(await confirmar(pergunta, 'Encerrar vínculo', 'danger'))) return;
    await vestorin.operacionalEncerrarVinculo(id);
    await ler();
    toast(`${nome} não entra mais no escritório.`);
  });

function editarPermissoes({ id, nome, permissoes }: MembroDaEquipe, ler: () => Promise<unknown>): void {
  const { grade, escolhidas } = marcacoes(PERMISSOES, permissoes);
  const conteudo = el('div', undefined, 'area');
  conteudo.append(grade, el('p', FINANCEIRO, 'dica'));
  const fechar = abrirDialogo(`Permissões de ${nome}`, conteudo, {
    rotulo: 'Salvar permissões',
    async acao() {
      await vestorin.operacionalSalvarPermissoes(id, escolhidas());
      fechar();
      await ler();
      toast('Permissões salvas. Valem a partir da próxima página que o colaborador abrir.');
    },
  });
}

/** Makes somebody who has an account a member of the office: first whose account it is, then what he may do. */
const vincular = (ler: () => Promise<readonly MembroDaEquipe[]>) =>
  abrirFormulario(
    'Vincular novo advogado',
    [
      {
        chave: 'email',
        rotulo: 'E-mail da conta do advogado',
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

function confirmarConta({ nome, email, criadaEm }: ContaAIncluir, ler: () => Promise<readonly MembroDaEquipe[]>): void {
  const conteudo = el('div', undefined, 'area');
  conteudo.append(
    listaDeDados([
      ['Nome na conta', nome],
      ['E-mail', email],
      ['Conta criada em', momento(criadaEm)],
    ]),
    el(
      'p',
      'Ninguém conferiu este e-mail. Antes de vincular, confirme com essa pessoa que a conta é mesmo dela.',
      'faixa',
    ),
  );
  const fechar = abrirDialogo(`Vincular ${nome}`, conteudo, {
    rotulo: 'Vincular ao escritório',
    async acao() {
      const { vinculo } = await vestorin.operacionalAdicionarColaborador({ nome, email });
      fechar();
      const novo = (await ler()).find(({ id }) => id === vinculo.id);
      toast(`${nome} agora faz parte do escritório.`);
      if (novo) editarPermissoes(novo, ler);
    },
  });
}
