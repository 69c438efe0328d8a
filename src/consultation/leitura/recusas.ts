import type { MotivoDaFonte } from '../../shared/research/motivos.js';
import type { Captura } from './captura.js';
import {
  EM_SEGREDO,
  LISTA_VAZIA,
  NADA_NA_MENSAGEM,
  NAO_ENCONTRADO,
  PEDE_VERIFICACAO,
  RECUSAS,
  SITE_PARADO,
  VERIFICACAO_RECUSADA,
} from './frases.js';
import {
  mensagemDoTribunal,
  ofereceProcessos,
  pedeLogin,
  pedeSenhaDoProcesso,
  pedeVerificacao,
  temBuscaPorNumero,
  temCampos,
} from './sinais.js';

/** Why a screen gives no reading. Callers act on these words. */
export type Motivo =
  | 'numero'
  | 'vazia'
  | 'outro_processo'
  | 'captcha'
  | 'sigilo'
  | 'nao_encontrado'
  | keyof typeof RECUSAS
  /** The court says why in words of its own. */
  | 'recusado'
  /** The site answered with an error of its own. */
  | 'com_problemas'
  | 'lista'
  | 'login'
  | 'formulario'
  | 'nao_reconhecido';

/** What a reader's reason means to whoever asked for the reading. */
export const CAUSAS: Readonly<Partial<Record<Motivo, MotivoDaFonte>>> = {
  captcha: 'verificacao',
  login: 'login',
  sigilo: 'segredo',
  nao_encontrado: 'nao_encontrado',
  ocupado: 'limite',
  muitos: 'muitos',
  fora_do_ar: 'indisponivel',
  recusado: 'recusada',
  com_problemas: 'indisponivel',
};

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

const recusaDoTribunal = (texto: string) =>
  (Object.keys(RECUSAS) as (keyof typeof RECUSAS)[]).find((recusa) => RECUSAS[recusa].test(texto));

/** What a court's own answer means; nothing without one. It holds whatever else the page shows. */
function respostaDoTribunal(captura: Captura): Motivo | undefined {
  const mensagem = mensagemDoTribunal(captura);
  if (!mensagem) return undefined;
  if (NADA_NA_MENSAGEM.test(mensagem)) return 'nao_encontrado';
  return recusaDoTribunal(mensagem) ?? (VERIFICACAO_RECUSADA.test(mensagem) ? 'captcha' : 'recusado');
}

/** Whether a court answers that it has no lawsuits to list. Some say so with nothing but an empty list. */
export function semProcessos(captura: Captura): boolean {
  const resposta = respostaDoTribunal(captura);
  if (resposta) return resposta === 'nao_encontrado';
  return captura.respondeuVazio === true || LISTA_VAZIA.test(captura.texto);
}

/** What a screen is that shows no lawsuit; the first that holds. */
function estadoDaTela(captura: Captura): Motivo {
  const { texto } = captura;
  const resposta = respostaDoTribunal(captura);
  if (resposta) return resposta;
  // Courts show the answer above the form of the next search, with all that the form asks for.
  if (NAO_ENCONTRADO.test(texto)) return 'nao_encontrado';
  const recusa = recusaDoTribunal(texto);
  if (recusa) return recusa;
  if (SITE_PARADO.test(texto) && !temCampos(captura)) return 'fora_do_ar';
  // Some verifications come with a status that means trouble.
  if (PEDE_VERIFICACAO.test(texto) || pedeVerificacao(captura)) return 'captcha';
  if ((captura.status ?? 0) >= 500) return 'com_problemas';
  if (EM_SEGREDO.test(texto) || pedeSenhaDoProcesso(captura)) return 'sigilo';
  if (ofereceProcessos(captura)) return 'lista';
  // A public search may have a login at its side.
  if (temBuscaPorNumero(captura)) return 'formulario';
  return pedeLogin(captura) && !/consulta/i.test(texto.slice(0, 3000)) ? 'login' : 'nao_reconhecido';
}

/** Why a screen shows no lawsuit. `{frase}` are the court's own words where it refuses. */
export function erroDaTela(
  mensagens: Mensagens,
  captura: Captura,
  valores: Readonly<Record<string, string>>,
): ErroDeLeitura {
  const frase =
    mensagemDoTribunal(captura) ||
    (captura.texto.split('\n').find((linha) => recusaDoTribunal(linha) || SITE_PARADO.test(linha)) ?? '');
  return erro(mensagens, estadoDaTela(captura), { ...valores, frase: frase.slice(0, 200) });
}
