/*
 * Draws one requested document as a row with its actions, and opens the form that asks for
 * another. Each row is built from the record as it stood, so whatever changes that record runs
 * `depois` before it tells the user that it is done. The bridge `vestorin` does the storing.
 * Ready-made names come from `sugestoesDe`, less those already asked for.
 */
import { Ellipsis } from 'lucide';
import type { SolicitacaoDocumento } from '../../shared/store/arquivos.js';
import { confirmar } from '../base/dialogo.js';
import { btn, btnIcone, el, selo } from '../base/elementos.js';
import { norm } from '../base/formatos.js';
import { abrirFormulario } from '../base/formulario.js';
import { ocupar, tentar, toast } from '../base/mensagens.js';
import { abrirMenuDeAcoes } from '../base/menu-de-acoes.js';
import type { Acao } from '../base/tabela.js';
import { linhaDeDocumento } from './partes-da-pagina.js';
import { sugestoesDe } from './sugestoes-documentos.js';

/** The documents that the office asks its client for. */

/** `depois` brings in what came of an action. */
export function linhaDoPedido(
  { id, processoId, nome, status, anexo, observacao }: SolicitacaoDocumento,
  depois: () => Promise<unknown>,
): HTMLLIElement {
  const alvo = { processoId, documentoId: id };
  const recebido = status === 'Recebido';

  // Makes a click handler and runs nothing yet. On the press the order is action, `depois`, toast,
  // so a rejected action gets neither of the last two.
  const fazer = (acao: () => Promise<unknown>, feito: string) => () =>
    tentar(async () => {
      const resposta = await acao();
      // Only an exact `false` or a `cancelado` answer stops here. A declined confirmation has to
      // arrive as `false`: `undefined` would go on to the reload and the toast.
      if (resposta === false || (resposta as { cancelado?: true })?.cancelado) return;
      await depois();
      toast(feito);
    });
  const anexar = fazer(() => vestorin.anexarArquivo(alvo), 'Arquivo anexado.');
  const marcar = (novo: string) => () => vestorin.atualizarStatusDocumento({ ...alvo, status: novo });
  const excluir = async () => {
    const pergunta = `Excluir o pedido de “${nome}”${anexo ? ' e o arquivo anexado' : ''}?`;
    return (await confirmar(pergunta, 'Excluir', 'danger')) && vestorin.excluirDocumento(alvo);
  };
  const removido = recebido ? 'Arquivo removido. O documento continua como recebido.' : 'Arquivo removido.';
  const remover = async () =>
    (await confirmar(`Remover o arquivo “${anexo?.nome}”? O pedido fica.`, 'Remover', 'danger')) &&
    vestorin.removerAnexo(alvo);

  // The handlers name `principal` inside its own initializer. That works because they read it at
  // the press, when it is already assigned.
  const principal: HTMLButtonElement = anexo
    ? btn('Abrir', () => ocupar(principal, () => vestorin.abrirAnexo(alvo)))
    : btn('Anexar', () => ocupar(principal, anexar));
  // Replacing a file is the same call as attaching the first one. Saving a copy goes round
  // `fazer`, for it leaves the row as it is.
  const demais: Acao[] = [
    recebido
      ? ['Voltar a pendente', fazer(marcar('Pendente'), 'Marcado como pendente.')]
      : ['Marcar como recebido', fazer(marcar('Recebido'), 'Marcado como recebido.')],
    ...(anexo
      ? ([
          ['Salvar cópia', () => tentar(() => vestorin.baixarAnexo(alvo))],
          ['Trocar o arquivo', anexar],
          ['Remover o arquivo', fazer(remover, removido), 'danger'],
        ] as const)
      : []),
    ['Excluir', fazer(excluir, 'Pedido excluído.'), 'danger'],
  ];
  return linhaDeDocumento(
    id,
    nome,
    [observacao, anexo?.nome].filter(Boolean).join(' · '),
    selo(status),
    principal,
    btnIcone(Ellipsis, `Mais ações: ${nome}`, () => abrirMenuDeAcoes(demais)),
  );
}

/** Asks for one more document. What offices usually need in this area of law is one press away. */
export function pedirDocumento(
  processoId: string,
  area: string,
  pedidos: readonly SolicitacaoDocumento[],
  depois: () => Promise<unknown>,
): void {
  const { nome: campo } = abrirFormulario(
    'Pedir documento',
    [
      { chave: 'nome', rotulo: 'Documento', obrigatorio: true, minimo: 2, limite: 150, colunas: 12 },
      { chave: 'observacao', rotulo: 'Observações internas (opcional)', tipo: 'paragrafo', limite: 500, linhas: 2 },
    ],
    'Salvar',
    async ({ nome, observacao }) => {
      await vestorin.solicitarDocumento({ processoId, nome, observacao });
      // Handed to the form instead of run here, and only after the request was stored: a rejected
      // call never gets this far.
      return async () => {
        await depois();
        toast('Documento incluído. O cliente não é avisado.');
      };
    },
  );
  const fichas = el('div', undefined, 'fichas');
  // Both sides go through `norm`, so the comparison is of normalized names. With `Holerites`
  // already asked for, four of the five labour suggestions remain.
  const jaPedidos = new Set(pedidos.map(({ nome }) => norm(nome)));
  for (const sugestao of sugestoesDe(area)) {
    if (jaPedidos.has(norm(sugestao))) continue;
    const escolher = () => {
      campo.value = sugestao;
      // What was said of the empty field no longer holds.
      campo.dispatchEvent(new Event('input', { bubbles: true }));
      campo.focus();
    };
    fichas.append(btn(sugestao, escolher));
  }
  campo.after(fichas);
}
