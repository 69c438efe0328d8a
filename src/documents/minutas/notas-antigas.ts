/** Notes to the drafter that earlier versions wrote above the signatures. Stored texts keep them; no paper carries them. */
const NOTAS = [
  'Minuta sujeita à conferência e à definição expressa dos poderes antes de sua utilização.',
  'Conferir os valores e a efetiva realização do pagamento antes da emissão definitiva.',
  'Minuta sujeita à conferência dos fatos, destinatário e pedido antes de envio.',
  'O conteúdo declaratório deve ser conferido e validado pelo declarante antes da assinatura.',
  'Parecer em elaboração: conferir premissas e fontes antes de sua utilização.',
  'Minuta preparada com as informações disponíveis. As cláusulas deverão ser completadas e conferidas antes da celebração.',
  'Texto sujeito à revisão e anuência das partes antes de qualquer assinatura.',
];

/**
 * Dots are escaped to match only themselves. A note must begin its line, and the line ends after
 * it go too, so "a\n\nnote\n\nb" becomes "a\n\nb" without a doubled gap.
 */
const LINHAS = RegExp(`^(?:${NOTAS.join('|').replaceAll('.', '\\.')})[\\r\\n]*`, 'gm');
/**
 * The lookbehind requires the sentence on the kind of powers but leaves it in place; only the
 * space and the instruction after it are removed.
 */
const NO_FIM_DA_LINHA = /(?<=^Modalidade: (?:com|sem) reserva de poderes\.) Conferir o mandato original\.$/gm;

export const semNotasAntigas = (texto: string): string => texto.replace(LINHAS, '').replace(NO_FIM_DA_LINHA, '');
