import type {
  ContaAdministrativa,
  ConviteAdministrativo,
  PermissaoAdministrativa,
} from '../../shared/server/administracao.js';
import { mensagemDe } from '../../shared/texto.js';
import { marcacoes, rotular } from '../base/campos.js';
import { abrirDialogo, confirmar } from '../base/dialogo.js';
import { btn, card, comDetalhe, el, selo } from '../base/elementos.js';
import { mostrarErrosNosCampos } from '../base/erros-de-campo.js';
import { momento } from '../base/formatos.js';
import { tentar, toast } from '../base/mensagens.js';
import { acts, addTD, tab } from '../base/tabela.js';
import { comCopia } from './segredo.js';

/** What the owner can hand on; the administrators themselves stay his own. */
const ADMIN_PERMISSOES: Readonly<Partial<Record<PermissaoAdministrativa, string>>> = {
  'escritorios.ler': 'Consultar escritórios',
  'escritorios.gerenciar': 'Gerenciar escritórios',
  'suporte.gerenciar': 'Gerenciar suporte',
  'atualizacoes.gerenciar': 'Gerenciar atualizações',
  'auditoria.ler': 'Consultar auditoria',
  'infraestrutura.gerenciar': 'Gerenciar infraestrutura multiempresa',
};

type Ler = () => Promise<void>;

/** Who administers this installation, for its owner. */
export async function cartoesDeAdministradores(): Promise<HTMLElement> {
  const area = el('div', undefined, 'area');
  async function ler(): Promise<void> {
    const quadro = card(
      'Administradores autorizados',
      btn('+ Convidar administrador', () => convidar(ler), ''),
    );
    const nota =
      'Você controla convites, permissões e revogações. Convites são individuais, expiram em 24 horas e exigem autenticação multifator para ativação.';
    quadro.append(el('p', nota, 'dica'));
    try {
      const { contas, convites } = await vestorin.adminUsuarios();
      const abertos = convites.filter(({ estado }) => estado !== 'aceito');
      quadro.append(tabelaDeContas(contas, ler));
      area.replaceChildren(quadro, ...(abertos.length ? [cartaoDeConvites(abertos, ler)] : []));
    } catch (erro) {
      quadro.append(el('p', `Não foi possível consultar administradores: ${mensagemDe(erro)}`, 'faixa'));
      area.replaceChildren(quadro);
    }
  }
  await ler();
  return area;
}

/** Where other rows have their actions. */
function semAcoes(linha: HTMLTableRowElement, motivo: string): void {
  addTD(linha, motivo).classList.add('sem-acoes');
}

function situacaoDe({ ativo, ativadoEm, revogadoEm }: ContaAdministrativa): string {
  if (ativo) return 'Ativo';
  return revogadoEm || ativadoEm ? 'Revogado' : 'Pendente de ativação';
}

const tabelaDeContas = (contas: readonly ContaAdministrativa[], ler: Ler): HTMLElement =>
  tab(['Conta', 'Perfil', 'Situação', 'Ativação', 'Último acesso', 'Ações'], contas, (linha, conta) => {
    const { nome, email, papel, ativadoEm, ultimoAcessoEm } = conta;
    addTD(linha, comDetalhe(el('b', nome), email));
    addTD(linha, papel === 'proprietario' ? 'Proprietário' : 'Delegado');
    addTD(linha, selo(situacaoDe(conta)));
    addTD(linha, momento(ativadoEm) || '—');
    addTD(linha, momento(ultimoAcessoEm) || '—');
    if (papel === 'proprietario') semAcoes(linha, 'Conta protegida');
    else {
      acts(linha, [
        ['Permissões', () => editarPermissoes(conta, ler)],
        ['Revogar', () => tentar(() => revogar(conta, ler)), 'small danger'],
      ]);
    }
  });

/** Also one who hasn't activated his account yet: he could do so at any time. */
async function revogar(conta: ContaAdministrativa, ler: Ler): Promise<void> {
  if (situacaoDe(conta) === 'Revogado') throw new Error('A conta já está inativa.');
  const pergunta = `Revogar o acesso de ${conta.email}? Sessões administrativas serão encerradas imediatamente.`;
  if (!(await confirmar(pergunta, 'Revogar', 'danger'))) return;
  await vestorin.adminRevogar(conta.id);
  await ler();
  toast('Acesso revogado.');
}

function editarPermissoes({ id, email, permissoes }: ContaAdministrativa, ler: Ler): void {
  const { grade, escolhidas } = marcacoes(ADMIN_PERMISSOES, permissoes);
  const conteudo = el('div', undefined, 'area');
  conteudo.append(el('p', 'Alterações encerram imediatamente as sessões anteriores desta conta.', 'dica'), grade);
  const fechar = abrirDialogo(`Permissões — ${email}`, conteudo, {
    rotulo: 'Salvar permissões',
    async acao() {
      await vestorin.adminPermissoes(id, escolhidas());
      fechar();
      await ler();
      toast('Permissões atualizadas e sessões anteriores encerradas.');
    },
  });
}

function cartaoDeConvites(convites: readonly ConviteAdministrativo[], ler: Ler): HTMLElement {
  const quadro = card('Convites de administradores da plataforma');
  const tabela = tab(['E-mail', 'Criado em', 'Validade', 'Situação', 'Ações'], convites, (linha, convite) => {
    const { id, email, criadoEm, expiraEm, estado } = convite;
    addTD(linha, email);
    addTD(linha, momento(criadoEm) || '—');
    addTD(linha, momento(expiraEm));
    addTD(linha, selo(estado));
    if (estado !== 'pendente') return semAcoes(linha, '—');
    const revogarConvite = async () => {
      if (!(await confirmar(`Revogar convite de ${email}?`, 'Revogar', 'danger'))) return;
      await vestorin.adminRevogarConvite(id);
      await ler();
      toast('Convite revogado.');
    };
    acts(linha, [['Revogar convite', () => tentar(revogarConvite), 'small danger']]);
  });
  quadro.append(tabela);
  return quadro;
}

function convidar(ler: Ler): void {
  const email = el('input');
  email.type = 'email';
  email.required = true;
  email.autofocus = true;
  const { grade, escolhidas } = marcacoes(ADMIN_PERMISSOES);
  const conteudo = el('div', undefined, 'area');
  conteudo.append(rotular('E-mail do administrador', 'convidado', email), grade);
  const fechar = abrirDialogo('Convidar administrador da plataforma', conteudo, {
    rotulo: 'Criar convite seguro',
    async acao() {
      const permissoes = escolhidas();
      if (!permissoes.length) throw new Error('Selecione pelo menos uma permissão.');
      const { convite } = await vestorin.adminConvidar({ email: email.value.trim(), permissoes });
      fechar();
      mostrarConvite(email.value, convite);
      await ler();
      toast('Convite criado com validade de 24 horas.');
    },
  });
  mostrarErrosNosCampos(email.form!);
}

/** The code is shown this once: the service keeps no more than its digest. */
function mostrarConvite(email: string, convite: string): void {
  const conteudo = el('div', undefined, 'area');
  const nota =
    'Token individual gerado. Envie por canal privado ao destinatário; o Vestorin não envia e-mails automaticamente nesta etapa.';
  const codigo = comCopia(el('code', convite, 'segredo'), 'Copiar convite', 'Convite');
  codigo.querySelector('button')!.autofocus = true;
  conteudo.append(el('p', nota), codigo);
  abrirDialogo(`Convite para ${email}`, conteudo);
}
