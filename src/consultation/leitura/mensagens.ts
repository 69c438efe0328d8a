/*
 * Holds the Portuguese texts shown when a screen gives no reading, one table for each kind of
 * search. `erro` in recusas.ts picks a text by its reason and fills the names in braces from the
 * caller's values; a name without a value becomes an empty string. `Mensagens` requires a text for
 * every `Motivo`, so a new reason doesn't compile until the tables cover it.
 */
import type { Mensagens } from './recusas.js';

/**
 * Spread into the tables below, so an edit here changes them all. `erroDaTela` supplies `{frase}`,
 * cut to 200 characters, but `{sigla}` must come from its caller: with sigla "TJX" and frase
 * "Aguarde", `muitos` reads: O TJX respondeu: “Aguarde”.
 */
const RECUSADO = {
  ocupado:
    'O {sigla} recebeu outra consulta deste endereço no mesmo instante e não respondeu a esta. Tente de novo em um minuto.',
  muitos: 'O {sigla} respondeu: “{frase}”',
  fora_do_ar: 'O {sigla} respondeu: “{frase}”',
  recusado: 'O {sigla} respondeu: “{frase}”',
  com_problemas: 'O site do {sigla} está com problemas. Tente mais tarde.',
};

/** What the lawyer reads when a screen gives no reading; `{pedido}` is the lawsuit asked for, `{aberto}` the one found. */
export const DO_ESAJ: Mensagens = {
  numero: 'Número CNJ inválido.',
  vazia: 'A página veio vazia. Abra o processo no e-SAJ e clique em “Ler o processo”.',
  outro_processo: 'A página aberta é do processo {aberto}. Abra o {pedido} e clique de novo em “Ler o processo”.',
  captcha: 'Falta a verificação. Resolva-a na página, abra o processo e clique em “Ler o processo”.',
  sigilo: 'O processo está em segredo de justiça: o e-SAJ só o abre para as partes e os advogados delas.',
  nao_encontrado:
    'O e-SAJ não encontrou este processo na consulta pública de 1º grau (pode estar em segredo de justiça, em 2º grau ou ter número diferente).',
  ...RECUSADO,
  lista: 'A página mostra uma lista. Abra nela o processo {pedido} e clique de novo em “Ler o processo”.',
  login: 'A página pede login. Entre, abra o processo e clique de novo em “Ler o processo”.',
  formulario: 'Esta é a página de pesquisa. Clique em “Consultar” e abra o processo.',
  nao_reconhecido: 'Esta não parece ser a página de um processo. Abra o {pedido} e clique de novo em “Ler o processo”.',
};

/**
 * Names no system, so `nao_encontrado` needs `{sigla}` too. `DE_LISTA` starts from this table: a
 * change here also reaches searches for several lawsuits, except in the five texts replaced there.
 */
export const DE_QUALQUER_TRIBUNAL: Mensagens = {
  numero: 'Número CNJ inválido.',
  vazia: 'A página veio vazia. Abra o processo e clique em “Ler o processo”.',
  outro_processo: 'A página aberta é do processo {aberto}. Abra o {pedido} e clique de novo em “Ler o processo”.',
  captcha: 'Falta a verificação. Resolva-a na página, abra o processo e clique em “Ler o processo”.',
  sigilo: 'O processo está em segredo de justiça: o tribunal só o abre para as partes e os advogados delas.',
  nao_encontrado:
    'O {sigla} não encontrou este processo nesta consulta pública (pode estar em segredo de justiça, em outro grau ou em outro sistema do tribunal).',
  ...RECUSADO,
  lista: 'A página mostra uma lista. Abra nela o processo {pedido} e clique de novo em “Ler o processo”.',
  login: 'A página pede login. Use a consulta pública, ou entre, abra o processo e clique de novo em “Ler o processo”.',
  formulario: 'Esta é a página de pesquisa. Pesquise, abra o processo e clique de novo em “Ler o processo”.',
  nao_reconhecido:
    'Esta não parece ser a página do processo {pedido}. Abra os detalhes dele e clique de novo em “Ler o processo”.',
};

/**
 * Three reasons share this text because the general ones tell the lawyer to open a single lawsuit.
 * The error still carries its own `motivo`, so callers can tell them apart. The replacements must
 * follow the spread, or the general texts would win.
 */
const SEM_LISTA = 'Não há uma lista de processos nesta página. Pesquise e clique em “Ler os resultados”.';
/** The same for a search that brings several: no lawsuit is to be opened there. */
export const DE_LISTA: Mensagens = {
  ...DE_QUALQUER_TRIBUNAL,
  captcha: 'Falta a verificação. Resolva-a na página, pesquise e clique em “Ler os resultados”.',
  login: 'A página pede login. Entre com o seu acesso, pesquise e clique em “Ler os resultados”.',
  lista: SEM_LISTA,
  formulario: SEM_LISTA,
  nao_reconhecido: SEM_LISTA,
};
