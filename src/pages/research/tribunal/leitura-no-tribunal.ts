import { plural } from '../../base/formatos.js';
import { toast } from '../../base/mensagens.js';
import { juntar } from '../textos.js';

/** A copy of a court's screen that wasn't read completely, for the people who mend the reader. */
export interface CopiaDaTela {
  numero: string;
  arquivo: string;
}

/**
 * Reads the lawsuit, leaving the court's page to the lawyer where the application can't search it. A court that says why
 * it doesn't answer wouldn't tell him more.
 */
async function consultar(numero: string, sistema?: string) {
  const resposta = await vestorin.consultaAssistida(numero, { sistema });
  const semPesquisa = 'pendente' in resposta && resposta.pendente === 'falhou' && !resposta.motivo;
  if (!semPesquisa) return resposta;
  toast(`${resposta.mensagem} Abra o processo na janela do tribunal: o Vestorin o lê.`);
  return vestorin.consultaAssistida(numero, { sistema, manual: true });
}

/**
 * Reads a lawsuit on its court's public page and tells how it went. The window shows only when the court asks for the
 * lawyer. Answers undefined when nothing was read.
 */
export async function lerNoTribunal(numero: string, sistema?: string): Promise<{ copia?: CopiaDaTela } | undefined> {
  const resposta = await consultar(numero, sistema);
  if ('cancelado' in resposta) {
    toast('Consulta cancelada.');
    return undefined;
  }
  if ('pendente' in resposta) throw new Error(resposta.mensagem || 'O tribunal espera por você.');
  const { situacao, movimentos, novidades, avisos, diagnostico } = resposta;
  const lidas = juntar(
    [plural(movimentos, 'movimentação lida', 'movimentações lidas'), novidades && plural(novidades, 'nova', 'novas')],
    ', ',
  );
  toast([`${juntar([juntar(['Atualizado pelo tribunal', situacao], ': '), lidas])}.`, ...avisos].join(' '));
  return { copia: diagnostico ? { numero, arquivo: diagnostico } : undefined };
}
