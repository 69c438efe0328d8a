import { plural } from '../../base/formatos.js';
import { toast } from '../../base/mensagens.js';
import { juntar } from '../textos.js';

/** A copy of a court's screen that wasn't read completely, for the people who mend the reader. */
export interface CopiaDaTela {
  numero: string;
  arquivo: string;
}

/**
 * Reads a lawsuit on its court's public page and tells how it went. The window shows only when the court asks for the
 * lawyer. Answers undefined when nothing was read.
 */
export async function lerNoTribunal(numero: string, sistema?: string): Promise<{ copia?: CopiaDaTela } | undefined> {
  const resposta = await vestorin.consultaAssistida(numero, sistema ? { sistema } : {});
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
