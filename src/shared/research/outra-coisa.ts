/**
 * How movements tell, without accents and in lower case, the end of something beside the lawsuit, which goes on: of its
 * paper, an appeal, a case annexed to it.
 */
export const FIM_DE_OUTRA_COISA = [
  '\\b(?:arquiva|baixa|cancela|extin)[a-z]*(?: definitiv[a-z]+)?(?: d?a distribuicao)? (?:d?[ao]s? )?',
  '(?:(?:(?:autos|processo) d[ao]s? )?(?:agravo|recurso|apelacao|incidente|apenso)|(?:autos|processo) (?:fisico|(?:em )?apenso))',
].join('');
