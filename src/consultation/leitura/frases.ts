import { semAcentos } from '../../shared/texto.js';

/** A pattern of words as courts print them: with or without their accents, in either letter case. */
export const padrao = (palavras: string, marcas = 'i'): RegExp =>
  new RegExp(
    palavras.replace(/[à-ü]/g, (letra) => `[${letra}${semAcentos(letra)}]`),
    marcas,
  );

/** How court systems say that a search found nothing. */
const NADA_ENCONTRADO = [
  'não existem informações disponíveis',
  'nenhum (?:processo|registro|resultado) (?:foi )?encontrado',
  'não encontrou nenhum processo',
];

/** While a search runs: only whole answers count, for the same words may stand in a lawsuit's movements. */
export const SEM_RESULTADOS = padrao(
  [...NADA_ENCONTRADO, 'não foram encontrad[oa]s (?:processos|registros)', 'sem resultados para'].join('|'),
);
/** On a screen that shows no lawsuit. */
export const NAO_ENCONTRADO = padrao(
  [...NADA_ENCONTRADO, 'não foram encontrad[oa]s', 'sem resultados', 'processo não encontrado'].join('|'),
);
const NADA_NA_LISTA = [
  ...NADA_ENCONTRADO,
  'não foram encontrad[oa]s',
  'sem resultados',
  'nenhum (?:registro|resultado)',
];
/** On a screen that should show a list. */
export const LISTA_VAZIA = padrao(NADA_NA_LISTA.join('|'));

/** Where courts put their answer to a search, beside the form of the next one: PJe, and e-SAJ. */
export const MENSAGEM_DO_TRIBUNAL = { classe: 'rich-messages-label', id: 'mensagemRetorno' };
/** Such an answer that means "nothing"; whatever else stands there refuses the search. */
export const NADA_NA_MENSAGEM = padrao(
  [
    ...NADA_NA_LISTA,
    'nenhum processo (?:foi )?(?:localizado|disponível)',
    'processos? não (?:foi |foram )?(?:encontrad|localizad|cadastrad)',
    'não (?:há|existem?|foi encontrado|foi localizado|foram localizados) (?:nenhum )?(?:processo|registro|resultado)',
  ].join('|'),
);
/** Such an answer to a verification that the court didn't accept, or that went out of date. */
export const VERIFICACAO_RECUSADA = padrao(
  'captcha|\\brobô|\\bverificação\\b|caracteres|código d[ae] (?:imagem|segurança)',
);

/** How courts refuse a search that they might answer another time, or in another form. */
export const RECUSAS = {
  ocupado: padrao('múltiplas consultas simultâneas'),
  muitos: padrao('foram encontrados muitos processos'),
  fora_do_ar: padrao('não foi possível executar esta operação|tente novamente mais tarde|sessão (?:expirou|expirada)'),
};
export const RECUSA = new RegExp(
  Object.values(RECUSAS)
    .map(({ source }) => source)
    .join('|'),
  'i',
);

/** What stands in place of a whole site. On a search page the same words are about another day. */
export const SITE_PARADO = padrao(
  'em manutenção|fora do ar|temporariamente indisponível|bad gateway|gateway time-?out|' +
    'service (?:is )?(?:temporarily )?unavailable|internal server error|erro interno',
);

/** The court has found the lawsuit in another of its systems, and offers the way there. */
export const OUTRO_SISTEMA = padrao('este é um processo d[oe] (?:pje|eproc)');
export const IR_AO_OUTRO_SISTEMA = padrao('^acessar (?:o )?(?:pje|eproc)');

/** What asks a person to prove to be one. reCAPTCHA's seal in a corner of the page doesn't. */
export const ELEMENTOS_DE_VERIFICACAO = [
  'iframe[src*="recaptcha"][src*="anchor"]',
  'iframe[src*="recaptcha"][src*="bframe"]',
  'iframe[src*="hcaptcha"]',
  'iframe[src*="turnstile"]',
  '.g-recaptcha',
  '.h-captcha',
  '.cf-turnstile',
  'img[src*="captcha" i]',
  'img[id*="captcha" i]',
  'input[name*="captcha" i]',
  'input[id*="captcha" i]',
]
  .map((seletor) => `${seletor}:not(.grecaptcha-badge, .grecaptcha-badge *)`)
  .join();
const PEDIDO_DE_VERIFICACAO =
  'não sou um robô|você é um robô|(?:informe|digite) os caracteres|(?:confirme|verifi\\w+) (?:que|se) você é humano';
/** The same in words, at the beginning of a page. */
export const FRASES_DE_VERIFICACAO = padrao(PEDIDO_DE_VERIFICACAO);
export const PEDE_VERIFICACAO = padrao(`${PEDIDO_DE_VERIFICACAO}|verificação de segurança`);

/** Where a secret lawsuit asks for its own password, which isn't the lawyer's. */
export const SENHA_DO_PROCESSO = '#senhaProcesso, [name="senhaProcesso"]';

/**
 * The lawsuit itself is secret. Search pages also speak of secrecy, always of lawsuits in general: "a consulta não
 * retornará processos sob segredo de justiça".
 */
export const EM_SEGREDO = padrao(
  'senha do processo|chave do processo|processo sigiloso|\\bprocesso\\b[^.\\n]{0,40}\\bsegredo de justiça|' +
    '^segredo de justiça\\b',
  'im',
);
