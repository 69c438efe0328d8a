/*
 * Builds the cards of accounts and invitations, with the dialogs that change them. One closure
 * reads both lists from the service and redraws a lasting container. It is handed down to the
 * tables and dialogs, and each change calls it once the service has accepted, so the rows come
 * from the service and are not patched here.
 */
import type {
  ContaAdministrativa,
  ConviteAdministrativo,
  PermissaoAdministrativa,
} from '../../shared/server/administracao.js';
import { marcacoes, rotular } from '../base/campos.js';
import { abrirDialogo, confirmar } from '../base/dialogo.js';
import { btn, card, comDetalhe, el, selo } from '../base/elementos.js';
import { mostrarErrosNosCampos } from '../base/erros-de-campo.js';
import { momento } from '../base/formatos.js';
import { emPalavras, tentar, toast } from '../base/mensagens.js';
import { acts, addTD, tab } from '../base/tabela.js';
import { comCopia } from './segredo.js';

/** What the owner can hand on; the administrators themselves stay his own. */
const ADMIN_PERMISSOES: Readonly<Partial<Record<PermissaoAdministrativa, string>>> = {
  'escritorios.ler': 'Ver escritórios',
  'escritorios.gerenciar': 'Alterar escritórios',
  'suporte.gerenciar': 'Cuidar do suporte',
  'atualizacoes.gerenciar': 'Cuidar das atualizações',
  'auditoria.ler': 'Ver quem fez o quê',
  'infraestrutura.gerenciar': 'Cuidar do servidor',
};

/**
 * Reads the lists again and redraws both cards; whoever changes something awaits it after the
 * change.
 */
type Ler = () => Promise<void>;

/** Who administers this installation, for its owner. */
export async function cartoesDeAdministradores(): Promise<HTMLElement> {
  // The caller gets this element once and keeps it; later reads only replace what is inside.
  const area = el('div', undefined, 'area');
  async function ler(): Promise<void> {
    const quadro = card(
      'Administradores',
      btn('+ Convidar administrador', () => convidar(ler), ''),
    );
    try {
      const { contas, convites } = await vestorin.adminUsuarios();
      // An accepted invitation is left out, while one in another state stays listed even when it
      // can no longer be cancelled.
      const abertos = convites.filter(({ estado }) => estado !== 'aceito');
      quadro.append(tabelaDeContas(contas, ler));
      // The old cards stay in place until the new ones are built. Without open invitations the
      // second card is missing altogether.
      area.replaceChildren(quadro, ...(abertos.length ? [cartaoDeConvites(abertos, ler)] : []));
    } catch (erro) {
      quadro.append(el('p', emPalavras(erro), 'faixa'));
      // The card keeps its invite button beside the message, and a failed read doesn't reject, so
      // callers go on after ler.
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

/**
 * An account that is not active has either lost its access or never had it. With revogadoEm set
 * and ativadoEm empty it is “Sem acesso”, as an invitation withdrawn before its first use; with
 * both empty it is “Falta entrar”.
 */
function situacaoDe({ ativo, ativadoEm, revogadoEm }: ContaAdministrativa): string {
  if (ativo) return 'Ativo';
  return revogadoEm || ativadoEm ? 'Sem acesso' : 'Falta entrar';
}

const tabelaDeContas = (contas: readonly ContaAdministrativa[], ler: Ler): HTMLElement =>
  tab(['Conta', 'Perfil', 'Situação', 'Desde', 'Último acesso', 'Ações'], contas, (linha, conta) => {
    const { nome, email, papel, ativadoEm, ultimoAcessoEm } = conta;
    addTD(linha, comDetalhe(el('b', nome), email));
    addTD(linha, papel === 'proprietario' ? 'Proprietário' : 'Administrador');
    addTD(linha, selo(situacaoDe(conta)));
    addTD(linha, momento(ativadoEm) || '—');
    addTD(linha, momento(ultimoAcessoEm) || '—');
    // The owner's own row offers neither action, so his permissions and access can't be changed
    // from this table.
    if (papel === 'proprietario') semAcoes(linha, '—');
    else {
      acts(linha, [
        ['Permissões', () => editarPermissoes(conta, ler)],
        ['Tirar o acesso', () => tentar(() => revogar(conta, ler)), 'small danger'],
      ]);
    }
  });

/** Also one who hasn't activated his account yet: he could do so at any time. */
async function revogar(conta: ContaAdministrativa, ler: Ler): Promise<void> {
  // Compares with the very text that situacaoDe returns: whoever rewords it there must do so here
  // too, or this check stops matching.
  if (situacaoDe(conta) === 'Sem acesso') throw new Error('Esta conta já está sem acesso.');
  const pergunta = `Tirar o acesso de ${conta.email}?`;
  if (!(await confirmar(pergunta, 'Tirar o acesso', 'danger'))) return;
  await vestorin.adminRevogar(conta.id);
  await ler();
  toast('Acesso tirado.');
}

function editarPermissoes({ id, email, permissoes }: ContaAdministrativa, ler: Ler): void {
  // Boxes exist just for the keys of ADMIN_PERMISSOES, with those the account holds passed in as
  // the starting choice.
  const { grade, escolhidas } = marcacoes(ADMIN_PERMISSOES, permissoes);
  const conteudo = el('div', undefined, 'area');
  conteudo.append(grade);
  const fechar = abrirDialogo(`Permissões de ${email}`, conteudo, {
    rotulo: 'Salvar',
    async acao() {
      // Sends the whole choice, not the difference. The dialog closes only after this succeeds, so
      // a refusal doesn't reach fechar.
      await vestorin.adminPermissoes(id, escolhidas());
      fechar();
      await ler();
      toast('Permissões salvas. Quem estava dentro precisa entrar de novo.');
    },
  });
}

function cartaoDeConvites(convites: readonly ConviteAdministrativo[], ler: Ler): HTMLElement {
  const quadro = card('Convites');
  const tabela = tab(['E-mail', 'Criado em', 'Vale até', 'Situação', 'Ações'], convites, (linha, convite) => {
    const { id, email, criadoEm, expiraEm, estado } = convite;
    addTD(linha, email);
    addTD(linha, momento(criadoEm) || '—');
    addTD(linha, momento(expiraEm));
    addTD(linha, selo(estado));
    // Only a pending invitation can be cancelled; the others show a dash where the button would
    // be.
    if (estado !== 'pendente') return semAcoes(linha, '—');
    const revogarConvite = async () => {
      if (!(await confirmar(`Cancelar o convite de ${email}?`, 'Cancelar convite', 'danger'))) return;
      await vestorin.adminRevogarConvite(id);
      await ler();
      toast('Convite cancelado.');
    };
    acts(linha, [['Cancelar convite', () => tentar(revogarConvite), 'small danger']]);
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
  const fechar = abrirDialogo('Convidar administrador', conteudo, {
    rotulo: 'Criar convite',
    async acao() {
      const permissoes = escolhidas();
      // Checked before the call, so an empty choice creates no invitation.
      if (!permissoes.length) throw new Error('Marque ao menos uma permissão.');
      const { convite } = await vestorin.adminConvidar({ email: email.value.trim(), permissoes });
      fechar();
      // The code comes up before the list is read again, so a slow read can't hold back what is
      // shown only once.
      mostrarConvite(email.value, convite);
      await ler();
      toast('Convite criado. Vale por 24 horas.');
    },
  });
  // An input has a form only once it stands inside one, so this has to follow abrirDialogo.
  mostrarErrosNosCampos(email.form!);
}

/** The code is shown this once: the service keeps no more than its digest. */
function mostrarConvite(email: string, convite: string): void {
  const conteudo = el('div', undefined, 'area');
  const nota = 'Passe este código só a quem foi convidado. O Vestorin não o envia.';
  const codigo = comCopia(el('code', convite, 'segredo'), 'Copiar código', 'Código');
  // Set before the dialog opens, since autofocus is looked at on opening. It relies on comCopia
  // putting a button inside what it returns.
  codigo.querySelector('button')!.autofocus = true;
  conteudo.append(el('p', nota), codigo);
  abrirDialogo(`Convite para ${email}`, conteudo);
}
