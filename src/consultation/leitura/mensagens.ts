import type { Mensagens } from './recusas.js';

const RECUSADO = {
  ocupado:
    'O {sigla} recebeu outra consulta deste endereço no mesmo instante e não respondeu a esta. Tente de novo em um minuto.',
  muitos: 'O {sigla} respondeu: “{frase}”',
  fora_do_ar: 'O {sigla} respondeu: “{frase}”',
};

/** What the lawyer reads when a screen gives no reading; `{pedido}` is the lawsuit asked for, `{aberto}` the one found. */
export const DO_ESAJ: Mensagens = {
  numero: 'Número CNJ inválido.',
  vazia: 'A página veio vazia. Abra a tela do processo no e-SAJ antes de capturar.',
  outro_processo:
    'A tela aberta é do processo {aberto}, não do {pedido}. Volte para a tela do processo {pedido} e clique em "Capturar e atualizar" de novo.',
  captcha:
    'A verificação (CAPTCHA) ainda não foi concluída. Resolva-a na página, abra o processo e clique em "Capturar e atualizar".',
  sigilo:
    'O e-SAJ está pedindo a senha do processo (segredo de justiça). Processos sigilosos só abrem para quem é parte ou advogado identificado no e-SAJ.',
  nao_encontrado:
    'O e-SAJ não encontrou este processo na consulta pública de 1º grau (pode estar em segredo de justiça, em 2º grau ou ter número diferente).',
  ...RECUSADO,
  lista: 'A tela mostra uma lista de processos. Clique no processo {pedido} para abrir a tela dele e capture de novo.',
  login: 'A tela está pedindo identificação (login). Conclua o acesso, abra o processo e capture de novo.',
  formulario:
    'Ainda está na tela de pesquisa. Clique em "Consultar" (resolvendo o CAPTCHA, se aparecer) e abra o processo.',
  nao_reconhecido:
    'Não reconheci a tela de um processo. Confirme que a página do processo {pedido} (com classe, partes e movimentações) está aberta e capture de novo.',
};

export const DE_QUALQUER_TRIBUNAL: Mensagens = {
  numero: 'Número CNJ inválido.',
  vazia: 'A página veio vazia. Abra a tela do processo antes de capturar.',
  outro_processo:
    'A tela aberta é do processo {aberto}, não do {pedido}. Volte para a tela do processo {pedido} e capture de novo.',
  captcha:
    'A verificação (CAPTCHA) ainda não foi concluída. Resolva-a na página, abra o processo e clique em "Capturar" de novo.',
  sigilo:
    'O tribunal está pedindo a senha/chave do processo (segredo de justiça). Processos sigilosos só abrem para quem é parte ou advogado identificado no sistema do tribunal.',
  nao_encontrado:
    'O {sigla} não encontrou este processo nesta consulta pública (pode estar em segredo de justiça, em outro grau ou em outro sistema do tribunal).',
  ...RECUSADO,
  lista: 'A tela mostra uma lista de processos. Clique no processo {pedido} para abrir os detalhes e capture de novo.',
  login:
    'A tela está pedindo identificação (login). Use a consulta PÚBLICA do tribunal ou conclua o acesso, abra o processo e capture de novo.',
  formulario: 'Ainda está na tela de pesquisa. Faça a pesquisa, abra o processo e capture de novo.',
  nao_reconhecido:
    'Não reconheci a tela do processo {pedido}. Abra os DETALHES do processo (com as movimentações) e capture de novo.',
};

const SEM_LISTA =
  'Não encontrei a lista de resultados nesta tela. Faça a pesquisa no site do tribunal e, com os resultados visíveis, clique em "Capturar resultados".';
export const DE_LISTA: Mensagens = { ...DE_QUALQUER_TRIBUNAL, formulario: SEM_LISTA, nao_reconhecido: SEM_LISTA };
