/*
 * Shows a dialog for the attachment of one task, with a button to attach or replace it and, when
 * the task already has one, buttons to download and open it. Each action runs through tentar.
 */
import { abrirDialogo } from '../base/dialogo.js';
import { btn, el } from '../base/elementos.js';
import { tentar, toast } from '../base/mensagens.js';
import { mudar } from './navegacao.js';

function abrirComprovante({ id, comprovante }) {
  const acao = (rotulo, executar) => btn(rotulo, () => tentar(executar), '');
  const botoes = el('div', void 0, 'botoes');
  botoes.append(
    acao('Anexar / substituir', async () => {
      // A cancelled choice ends here, leaving the dialog open and the page as it was.
      if ('cancelado' in (await vestorin.anexarTarefa(id))) return;
      fechar();
      await mudar('prazos', id);
      toast('Comprovante anexado.');
    }),
  );
  if (comprovante) {
    botoes.append(
      acao('Baixar arquivo', async () => {
        if (!('cancelado' in (await vestorin.baixarTarefa(id)))) toast('Download concluído.');
      }),
      acao('Abrir arquivo', () => vestorin.abrirTarefa(id)),
    );
  }
  const conteudo = el('div');
  conteudo.append(
    el('p', comprovante ? `Anexo atual: ${comprovante.nome}` : 'Nenhum comprovante anexado.', 'anexo-atual'),
    botoes,
  );
  // The upload handler above uses fechar, which works because it runs only on a click, after this
  // assignment.
  const fechar = abrirDialogo('Comprovante da tarefa', conteudo);
}

export { abrirComprovante };
