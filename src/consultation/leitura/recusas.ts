import type { Captura } from './captura.js';
import { EM_SEGREDO, NAO_ENCONTRADO, PEDE_VERIFICACAO } from './frases.js';
import { ofereceProcessos, pedeLogin, pedeSenhaDoProcesso, pedeVerificacao, temBuscaPorNumero } from './sinais.js';

/** Why a screen gives no reading. Callers act on these words. */
export type Motivo =
  | 'numero'
  | 'vazia'
  | 'outro_processo'
  | 'captcha'
  | 'sigilo'
  | 'nao_encontrado'
  | 'lista'
  | 'login'
  | 'formulario'
  | 'nao_reconhecido';

/** Its message tells the lawyer what to do. */
export interface ErroDeLeitura extends Error {
  motivo: Motivo;
}

export type Mensagens = Readonly<Record<Motivo, string>>;

export const erro = (
  mensagens: Mensagens,
  motivo: Motivo,
  valores: Readonly<Record<string, string>> = {},
): ErroDeLeitura => {
  const mensagem = mensagens[motivo].replace(/\{(\w+)\}/g, (_, nome: string) => valores[nome] ?? '');
  return Object.assign(new Error(mensagem), { motivo });
};

/** What a screen is that shows no lawsuit; the first that holds. */
export function estadoDaTela(captura: Captura): Motivo {
  const { texto } = captura;
  // Courts show the answer above the form of the next search, with all that the form asks for.
  if (NAO_ENCONTRADO.test(texto)) return 'nao_encontrado';
  if (PEDE_VERIFICACAO.test(texto) || pedeVerificacao(captura)) return 'captcha';
  if (EM_SEGREDO.test(texto) || pedeSenhaDoProcesso(captura)) return 'sigilo';
  if (ofereceProcessos(captura)) return 'lista';
  // A public search may have a login at its side.
  if (temBuscaPorNumero(captura)) return 'formulario';
  return pedeLogin(captura) && !/consulta/i.test(texto.slice(0, 3000)) ? 'login' : 'nao_reconhecido';
}
