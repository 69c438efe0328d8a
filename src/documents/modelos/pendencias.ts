/*
 * Lists, in Portuguese sentences, what the drafter still has to do before a document can go out.
 * faltamEm names the blank fields and office settings, faltasDe makes a sentence of them and adds
 * what semUf finds in the OAB number, and pendenciasDe puts advice behind that. The advice depends
 * on the model's id, on whether the client is a person, a company or an estate, and on the form's
 * own conferir. Nothing here changes the values or stops the document from being written.
 */
import { pessoaDe, type ValoresModelo } from '../../shared/documents/modelos.js';
import { semUf } from '../../shared/identificadores.js';
import { comoTexto, semAcentos } from '../../shared/texto.js';
import type { Modelo } from './catalogo.js';
import type { Forma, Origem } from './forma.js';
import { eEspolio } from './qualificacao.js';

const PARTES = 'A parte contrária vem com CPF ou CNPJ, endereço e e-mail; o cliente, com o e-mail (CPC, art. 319, II).';
const PROVAS = 'Diga também que provas pretende produzir (CPC, art. 319, VI).';
const VALOR = 'Dê valor à causa ao fim dos pedidos (CPC, art. 291).';
const VALOR_DO_BENEFICIO =
  'Dê valor à causa ao fim dos pedidos: ele decide entre Juizado e Vara (Lei nº 10.259/2001, art. 3º).';
/**
 * Reminders are looked up by model alone, not by what was filled in. This one appears for each
 * benefit claim, so it opens with the case that it applies to.
 */
const INCAPACIDADE = 'Benefício por incapacidade: a petição precisa do que pede o art. 129-A da Lei nº 8.213/1991.';
const FORO =
  'Foro eleito: só o do domicílio de uma das partes ou o do lugar da obrigação (CPC, art. 63, § 1º, na redação da Lei nº 14.879/2024).';

/** What a lawyer would look for in a document of this kind, and no field asks for. */
const LEMBRETES: Readonly<Record<string, readonly string[]>> = {
  peticao_inicial: [PARTES, PROVAS],
  mandado_seguranca: [
    'Indique a pessoa jurídica a que a autoridade pertence e mostre que não se passaram 120 dias (Lei nº 12.016/2009, arts. 6º e 23).',
    VALOR,
  ],
  inicial_beneficio: [PARTES, PROVAS, VALOR_DO_BENEFICIO, INCAPACIDADE],
  acao_revisao_beneficio: [PARTES, PROVAS, VALOR_DO_BENEFICIO, INCAPACIDADE],
  embargos_execucao: [VALOR],
  embargos_terceiro: [VALOR],
  reclamacao_trabalhista: [PARTES, PROVAS, 'Cada pedido vem com o seu valor (CLT, art. 840, § 1º).'],
  agravo_instrumento: [
    'Dê o nome e o endereço dos advogados das partes e, se os autos não forem eletrônicos, junte as cópias obrigatórias (CPC, arts. 1.016, IV, e 1.017).',
  ],
  recurso_revista: ['Transcreva o trecho da decisão e demonstre a transcendência (CLT, arts. 896, § 1º-A, e 896-A).'],
  queixa_crime: [
    'A procuração precisa de poderes especiais, com o nome do querelado e a menção do fato; arrole as testemunhas (CPP, arts. 41 e 44).',
  ],
  cumprimento_sentenca: [
    'O demonstrativo traz índice, taxa, início e fim da correção e dos juros, capitalização e descontos (CPC, art. 524).',
  ],
  honorarios: [
    'Diga até que instância vai o serviço, quanto é devido se houver acordo e se os honorários podem ser descontados do que o cliente receber (Código de Ética da OAB, art. 48).',
    'Honorários de êxito são em dinheiro e, somados aos de sucumbência, não passam do ganho do cliente (art. 50).',
    FORO,
  ],
  contrato_servicos: [FORO],
  acordo_extrajudicial: [FORO, 'Com assinaturas eletrônicas, dispensa testemunhas (CPC, art. 784, § 4º).'],
  acordo_judicial: ['Pagamento em parcelas: peça a suspensão do processo em vez da extinção (CPC, art. 922).'],
  distrato: [FORO],
};

const PRESUNCAO =
  'A falta de recursos só se presume para pessoas físicas: junte os documentos contábeis (CPC, art. 99, § 3º; Súmula 481 do STJ).';
/**
 * eEspolio holds only for a client who isn't "pj", so this and PRESUNCAO never appear together.
 */
const PRESUNCAO_DO_ESPOLIO =
  'A falta de recursos só se presume para pessoas físicas: junte os documentos do inventário (CPC, art. 99, § 3º).';

/** What a paper lacks when the client can't sign for himself. */
function sobreRepresentacao(valores: ValoresModelo): string[] {
  // The patterns below are in lower case and without accents: "Mãe" has to arrive as "mae" to be
  // found.
  const [cliente, representante, cargo] = [valores.cliente, valores.representante, valores.representanteCargo].map(
    (valor) => semAcentos(valor).trim(),
  ) as [string, string, string];
  // A company's blank representative is left to faltamEm. An estate goes on, and with no
  // representative it can get both the sentence below and "quem assina pelo cliente" from
  // faltamEm, which asks only where clienteAssina is set.
  if (pessoaDe(valores) === 'pj') return [];
  if (!representante && /^espolio\b|\b(?:representad|assistid)[oa]\b/.test(cliente)) {
    return ['Escreva quem assina pelo cliente em “Representante legal”; no nome, só o cliente.'];
  }
  // No age is known here, so the role decides: "Mãe" or "Tutor" brings the reminder whatever the
  // minor's age, "Curador" doesn't. The word boundary keeps longer words that merely begin alike
  // from matching.
  return representante && /^(?:mae|pai|genitora?|tutora?)\b/.test(cargo)
    ? ['Dos 16 aos 18 anos, o menor é assistido e assina também: ajuste no Word (CPC, art. 71).']
    : [];
}

/** Neither a company nor an estate has a hand of its own. */
const outroAssina = ({ clienteAssina }: Forma, valores: ValoresModelo): boolean =>
  clienteAssina === true && (pessoaDe(valores) === 'pj' || eEspolio(valores));

/** Without these blanks filled in, the document would say nothing. */
export const faltamEm = ({ forma }: Modelo, valores: ValoresModelo, origem: Origem = {}): string[] =>
  [
    ...Object.entries(forma.essenciais).map(([campo, nome]) => [valores[campo], nome] as const),
    ...(outroAssina(forma, valores) ? [[valores.representante, 'quem assina pelo cliente'] as const] : []),
    ...Object.entries(forma.daOrigem ?? {}).map(([dado, nome]) => [origem[dado as keyof Origem], nome] as const),
  ]
    .filter(([valor]) => !comoTexto(valor).trim())
    .map(([, nome]) => nome);

/** What keeps a document from being complete, a sentence each. */
export function faltasDe(modelo: Modelo, valores: ValoresModelo, origem?: Origem): string[] {
  // With origem left out, faltamEm takes it as empty, so each setting named in daOrigem counts as
  // missing.
  const faltam = faltamEm(modelo, valores, origem);
  return [
    ...(faltam.length ? [`Ainda falta: ${faltam.join(', ')}.`] : []),
    // Whoever signs alone names no lawyer, but in the power of attorney.
    ...(!modelo.forma.soDoCliente || 'oab' in modelo.forma.essenciais ? semUf(valores.oab) : []),
  ];
}

/** What the drafter still has to see to, a sentence each: what is missing first. */
export function pendenciasDe(modelo: Modelo, valores: ValoresModelo, origem?: Origem): string[] {
  const { id } = modelo;
  // The order is what the drafter reads: gaps first, then what follows from this client, then the
  // form's own checks, and last the standing reminders of the model. A model without an entry in
  // LEMBRETES simply adds none.
  return [
    ...faltasDe(modelo, valores, origem),
    ...(id === 'hipossuficiencia' && pessoaDe(valores) === 'pj' ? [PRESUNCAO] : []),
    ...(id === 'hipossuficiencia' && eEspolio(valores) ? [PRESUNCAO_DO_ESPOLIO] : []),
    ...sobreRepresentacao(valores),
    ...(modelo.forma.conferir?.(valores) ?? []),
    ...(LEMBRETES[id] ?? []),
  ];
}
