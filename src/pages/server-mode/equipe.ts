import type { MembroDaEquipe } from '../../shared/server/membros.js';
import type { Perfil, Permissao } from '../../shared/server/permissoes.js';
import { marcacoes } from '../base/campos.js';
import { abrirDialogo } from '../base/dialogo.js';
import { btn, el, selo } from '../base/elementos.js';
import { abrirFormulario } from '../base/formulario.js';
import { toast } from '../base/mensagens.js';
import { addTD } from '../base/tabela.js';
import { criarLista } from './lista.js';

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
  const ler = async (): Promise<void> => lista.mostrar((await vestorin.operacionalEquipe()).vinculos);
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

function pintar(linha: HTMLTableRowElement, membro: MembroDaEquipe, ler: () => Promise<void>): void {
  const { nome, email, perfil, permissoes, ativo } = membro;
  addTD(linha, el('b', nome));
  addTD(linha, email);
  addTD(linha, ativo ? PERFIS[perfil] : selo('Vínculo encerrado'));
  if (perfil !== 'colaborador' || !ativo) return void addTD(linha, ativo ? 'Todas' : 'Nenhuma');
  const suas = el('div', undefined, 'botoes permissoes');
  suas.append(
    `${permissoes.length} de ${Object.keys(PERMISSOES).length}`,
    btn('Editar permissões', () => editarPermissoes(membro, ler)),
  );
  addTD(linha, suas);
}

function editarPermissoes({ id, nome, permissoes }: MembroDaEquipe, ler: () => Promise<void>): void {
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

/** Makes somebody who has an account a member of the office. */
const vincular = (ler: () => Promise<void>) =>
  abrirFormulario(
    'Vincular novo advogado',
    [
      { chave: 'nome', rotulo: 'Nome', obrigatorio: true, minimo: 3, colunas: 12 },
      {
        chave: 'email',
        rotulo: 'E-mail da conta do advogado',
        tipo: 'email',
        obrigatorio: true,
        colunas: 12,
        ajuda: COMO_ENTRAR,
      },
    ],
    'Vincular ao escritório',
    async (dados) => {
      await vestorin.operacionalAdicionarColaborador(dados);
      return async () => {
        await ler();
        toast(`${dados.nome} agora faz parte do escritório.`);
      };
    },
  );
