/*
 * Draws the settings card for the lawyers' accesses to the courts and carries out what is asked of
 * each one. renderAcessosTribunal builds the card once; after that, atualizar refetches the
 * accesses and redraws the list, and the two forms receive it as their callback. Answers to a test
 * or a consultation go through perguntar into a separate live region, which atualizar empties.
 * irAoAcesso leaves a court's code in module state before it navigates, and the next render takes
 * it and opens that court's form.
 */
import { formatar as formatarCnj } from '../../../shared/cnj.js';
import type { AcessoMNI, AvisoMNI } from '../../../shared/research/mni.js';
import { confirmar } from '../../base/dialogo.js';
import { btn, card, el, vazio } from '../../base/elementos.js';
import { fmtDate, plural } from '../../base/formatos.js';
import { emPalavras, tentar } from '../../base/mensagens.js';
import { acts, addTD, tab } from '../../base/tabela.js';
import { navegar } from '../../panel/navegacao.js';
import { editarAcesso, editarCertificado } from './acesso-mni.js';

/**
 * Carries the court from irAoAcesso to the next renderAcessosTribunal, which reads it once and
 * clears it.
 */
let pedido: string | undefined;

/** Leads to where the lawyer enters his own access to a court. */
export function irAoAcesso(sigla: string): Promise<void> {
  // Set before navigating, because the page being drawn reads it. It is lowercased because atender
  // compares it with the alias of each access.
  pedido = sigla.toLowerCase();
  return navegar('configuracoes');
}

/**
 * The alert role makes screen readers announce the banner as soon as it is inserted.
 */
function avisar(texto: string): HTMLElement {
  const faixa = el('p', texto, 'faixa');
  faixa.setAttribute('role', 'alert');
  return faixa;
}

/** What courts abbreviate. */
const TIPOS_DE_AVISO: Readonly<Record<string, string>> = { INT: 'Intimação', CIT: 'Citação', NOT: 'Notificação' };

function listarAvisos(avisos: readonly AvisoMNI[]): HTMLElement {
  if (!avisos.length) return vazio('Nenhuma intimação pendente de ciência.');
  return tab(['Disponibilizada em', 'Tipo', 'Processo', 'Destinatário'], avisos, (linha, aviso) => {
    addTD(linha, fmtDate(aviso.disponibilizadoEm));
    // INT is shown as "Intimação"; a code that isn't in the table is shown as it came.
    addTD(linha, TIPOS_DE_AVISO[aviso.tipo] ?? aviso.tipo);
    // Only a number of exactly 20 characters gets the CNJ punctuation; another length is shown
    // unchanged.
    addTD(linha, el('span', aviso.numero.length === 20 ? formatarCnj(aviso.numero) : aviso.numero, 'numero'));
    addTD(linha, aviso.destinatario);
  });
}

/** The lawyers' accesses to the courts' own systems: registered, tested and used here. */
export async function renderAcessosTribunal(area: HTMLElement): Promise<void> {
  const quadro = card('Acesso do advogado aos tribunais');
  const lista = el('section', undefined, 'area');
  const saida = el('section');
  saida.setAttribute('aria-live', 'polite');
  quadro.classList.add('acessos-mni');
  quadro.append(
    el(
      'p',
      'Com o CPF e a senha que o advogado já usa no tribunal (PJe, eproc), as pesquisas pelo número mostram também partes e movimentações. As intimações pendentes aparecem só aqui, no botão de cada acesso.',
      'dica',
    ),
    lista,
    saida,
  );
  area.append(quadro);

  /** Says what is going on, then what came of it. A later question takes the place of an earlier one. */
  async function perguntar(espera: string, pedido: () => Promise<readonly HTMLElement[]>, recusa = ''): Promise<void> {
    // Each question writes into an element of its own. When a later one replaces it, a slow
    // earlier answer lands in a detached element and can't overwrite the newer one.
    const resposta = el('div', espera, 'area');
    saida.replaceChildren(resposta);
    // A rejected question becomes a banner here, so callers need no error handling. The prefix in
    // recusa comes before the reason.
    resposta.replaceChildren(...(await pedido().catch((erro) => [avisar(recusa + emPalavras(erro))])));
  }

  const testar = ({ id, rotulo }: AcessoMNI) =>
    perguntar(
      `Testando ${rotulo}…`,
      async () => {
        // The label in the success message is the one the test returned; it shadows the label of
        // the listed access.
        const { rotulo, pendentes } = await vestorin.mniTestar(id);
        return [
          el(
            'p',
            `O ${rotulo} aceitou o acesso. ${plural(pendentes, 'intimação pendente', 'intimações pendentes')}.`,
            'selo bom',
          ),
        ];
      },
      'Não conectou: ',
    );
  const verIntimacoes = ({ id, rotulo }: AcessoMNI) =>
    perguntar('Consultando o tribunal…', async () => {
      const avisos = await vestorin.mniAvisos(id);
      return [el('h3', `Intimações pendentes — ${rotulo} (${avisos.length})`), listarAvisos(avisos)];
    });
  const remover = ({ id, rotulo, usuario }: AcessoMNI) =>
    tentar(async () => {
      // A declined confirmation returns before anything is removed or redrawn.
      if (!(await confirmar(`Remover o acesso de ${usuario} ao ${rotulo}?`, 'Remover', 'danger'))) return;
      await vestorin.mniRemover(id);
      await atualizar();
    });

  /** Whoever was sent here finds the form of his court open, unless there is an access to it. */
  async function atender(alias: string): Promise<void> {
    quadro.scrollIntoView();
    // The accesses are fetched again here, because atualizar doesn't hand on the list that it
    // drew.
    const { cofreDisponivel, acessos } = await vestorin.mniListar();
    if (cofreDisponivel && !acessos.some((acesso) => acesso.alias === alias)) {
      await editarAcesso(atualizar, undefined, alias);
    }
  }

  async function atualizar(): Promise<void> {
    // Answers on screen may concern an access that was just edited or removed, so they go before
    // the list is redrawn.
    saida.replaceChildren();
    const { cofreDisponivel, acessos } = await vestorin.mniListar();
    const tabela = tab(['Tribunal', 'Advogado (CPF)', 'Certificado', 'Ações'], acessos, (linha, acesso) => {
      addTD(linha, acesso.rotulo);
      addTD(linha, acesso.usuario);
      addTD(linha, acesso.certificado ? 'A1 cadastrado' : '—');
      acts(linha, [
        ['Testar conexão', () => testar(acesso)],
        ['Intimações pendentes', () => verIntimacoes(acesso)],
        ['Certificado A1', () => editarCertificado(atualizar, acesso)],
        ['Editar', () => tentar(() => editarAcesso(atualizar, acesso))],
        ['Remover', () => remover(acesso)],
      ]);
    });
    // The warning and the button for a new access exclude each other, depending on
    // cofreDisponivel. The table is drawn in both cases, so existing accesses stay visible.
    lista.replaceChildren(
      ...(cofreDisponivel
        ? []
        : [
            avisar(
              'Este computador não tem onde guardar senhas com segurança. Sem isso, não dá para cadastrar um acesso.',
            ),
          ]),
      acessos.length ? tabela : vazio('Nenhum acesso cadastrado.'),
      ...(cofreDisponivel ? [btn('+ Novo acesso', () => tentar(() => editarAcesso(atualizar)), 'primary')] : []),
    );
  }
  // A failure to list is shown in place of the list, and the request to open a form is still
  // attended to below.
  await atualizar().catch((erro) => lista.replaceChildren(avisar(emPalavras(erro))));
  // The page of a lawsuit stands outside the panel, and says in the address which court it is about.
  const alias = pedido ?? new URLSearchParams(location.search).get('acesso');
  // Cleared before the form opens, so that drawing this page again doesn't repeat a request
  // already attended to.
  pedido = undefined;
  if (alias) await tentar(() => atender(alias));
}
