import type { MembroDaEquipe } from '../../shared/membros.js';
import type { Perfil, Permissao } from '../../shared/permissoes.js';
import { marcacoes, rotular } from '../base/campos.js';
import { abrirDialogo } from '../base/dialogo.js';
import { btn, card, el, selo } from '../base/elementos.js';
import { mostrarErrosNosCampos } from '../base/erros-de-campo.js';
import { plural } from '../base/formatos.js';
import { ocupar, toast } from '../base/mensagens.js';
import { addTD, tab } from '../base/tabela.js';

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
  const quadro = el('div', undefined, 'area');
  async function ler(): Promise<void> {
    const { escritorio, vinculos } = await vestorin.operacionalEquipe();
    const lista = card(`Colaboradores — ${escritorio}`);
    lista.append(
      tab(['Nome', 'E-mail', 'Perfil', 'Permissões'], vinculos, (linha, membro) => pintar(linha, membro, ler)),
    );
    quadro.replaceChildren(lista);
  }
  await ler();
  area.append(quadro, vincular(ler));
}

function pintar(linha: HTMLTableRowElement, membro: MembroDaEquipe, ler: () => Promise<void>): void {
  const { nome, email, perfil, permissoes, ativo } = membro;
  addTD(linha, el('b', nome));
  addTD(linha, email);
  addTD(linha, ativo ? PERFIS[perfil] : selo('Vínculo encerrado'));
  if (perfil !== 'colaborador' || !ativo) return void addTD(linha, ativo ? 'Todas' : 'Nenhuma');
  const suas = el('div', undefined, 'botoes');
  suas.append(
    plural(permissoes.length, 'permissão', 'permissões'),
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
function vincular(ler: () => Promise<void>): HTMLElement {
  const nome = el('input');
  nome.required = true;
  nome.minLength = 3;
  nome.placeholder = 'Nome completo';
  const email = el('input');
  email.type = 'email';
  email.required = true;
  email.placeholder = 'E-mail da conta já cadastrada';
  const campos = el('fieldset', undefined, 'campos');
  const enviar = el('button', 'Vincular ao escritório', 'btn primary');
  campos.append(rotular('Nome', 'nome', nome, 6), rotular('E-mail da conta do advogado', 'email', email, 6));
  const formulario = el('form');
  formulario.append(campos, enviar);
  formulario.addEventListener('submit', (evento) => {
    evento.preventDefault();
    ocupar(campos, async () => {
      await vestorin.operacionalAdicionarColaborador({ nome: nome.value, email: email.value });
      toast(`${nome.value.trim()} agora faz parte do escritório.`);
      formulario.reset();
      await ler();
      // Emptied, it waits for the next colleague.
    }).then(() => nome.value || nome.focus());
  });
  mostrarErrosNosCampos(formulario);
  const quadro = card('Vincular novo advogado');
  quadro.append(el('p', COMO_ENTRAR, 'dica'), formulario);
  return quadro;
}
