import { documentoLimpo } from '../../../shared/identificadores.js';
import type { ProcessoDoBanco } from '../../../shared/research/banco-processos.js';
import { FIM_DE_OUTRA_COISA } from '../../../shared/research/outra-coisa.js';
import { FIM_DA_SUSPENSAO } from '../../../shared/research/suspensao.js';
import { acharCliente, type Cliente } from '../../../shared/store/clientes.js';
import type { Processo } from '../../../shared/store/processos.js';
import { comoTexto, nomeComparavel } from '../../../shared/texto.js';

/** The news of a lawsuit as its client understands them. */

const texto = (valor: unknown): string => comoTexto(valor).trim();

const primeiroNome = (nome: unknown): string => texto(nome).split(/\s+/)[0] ?? '';

/** What names of companies end with, and those of others begin with who have no first name. */
const EMPRESA = /\b(?:ltda|eireli|epp|me|s ?\/ ?a|s\.? ?a)\.?$/;
const SEM_PRENOME = /^(?:espolio|condominio|associacao|sindicato)\b/;

/** People by their first name, all others by their whole name. */
function tratamento({ nome, documento }: Partial<Cliente>): string {
  const comparavel = nomeComparavel(nome);
  const digitos = documentoLimpo(documento).length;
  // Whoever has a CPF may be called Sá.
  const empresa = digitos === 14 || (digitos !== 11 && EMPRESA.test(comparavel));
  return empresa || SEM_PRENOME.test(comparavel) ? texto(nome).replace(/\.$/, '') : primeiroNome(nome);
}

/** How every message to a client begins: one without his name reads like the usual fraud. */
export function ola(cliente: Partial<Cliente>): string {
  const nome = tratamento(cliente);
  return `Olá${nome && `, ${nome}`}!`;
}

function fmtData(valor: unknown): string {
  const data = texto(valor);
  const [, ano, mes, dia] = /^(\d{4})-(\d{2})-(\d{2})/.exec(data) ?? [];
  return ano ? `${dia}/${mes}/${ano}` : (/^\d{2}\/\d{2}\/\d{4}/.exec(data)?.[0] ?? data);
}

/**
 * A suspension that waits for a precedent is recorded under the precedent's name: it must not read as an appeal of this
 * lawsuit, nor does a petition or a delivery that only mentions one suspend anything.
 */
const PRECEDENTE =
  /^(?!juntada)(?!.*(?:peticao|remet|remessa|interpos)).*(?:recurso (?:especial|de revista) repetitiv|recursos? repetitiv|repercussao geral|demandas repetitivas|assuncao de competencia|uniformizacao)/;

/** Denies or undoes what it names: read by its noun alone, it says the contrary of what happened. */
const DESFEITO = new RegExp(
  [
    'desarquiv|\\bindefer|cancel|\\bnega|\\bnao\\b|provid[oa]s?\\b|\\bdesist|\\banul|\\bcassa|desentranh|sem efeito',
    '\\brevog|\\brejeit|prejudicad|\\binadmi|\\bdenega',
    FIM_DA_SUSPENSAO,
    FIM_DE_OUTRA_COISA,
  ].join('|'),
);

/** Asked for, ordered or awaited: it hasn't happened yet. */
const POR_VIR = /\b(?:pedido|requer|determin|aguard|decorr)/;

/**
 * The first pattern that a movement's name matches tells what happened. A missing sentence does no harm, and a wrong one
 * reaches the client: whatever is in doubt has none.
 */
const GLOSAS: readonly (readonly [padrao: RegExp, glosa: string])[] = [
  [DESFEITO, ''],
  [PRECEDENTE, 'o processo está suspenso, aguardando um tribunal superior decidir a mesma questão em outro caso'],
  [/\bjuntad[oa]|^peticao\b/, 'um documento foi juntado aos autos'],
  [POR_VIR, ''],
  [
    /\bsobrest|suspensao ou sobrestamento|processo suspenso|suspensao do processo/,
    'o processo está temporariamente parado por decisão judicial',
  ],
  [/transit\w* em julgado/, 'a decisão se tornou definitiva (não cabe mais recurso)'],
  [
    /\bconclusos?\b|\bconclusao (?:ao?|para)\b|^conclusao$|\bcom (?:o )?juiz para\b/,
    'o processo está com o juiz para análise',
  ],
  [
    /(?:evolu|altera|converti).*cumprimento d[ea] sentenca|cumprimento d[ea] sentenca (?:inicia|instaura)/,
    'a fase agora é de cumprir o que foi decidido',
  ],
  [
    /\b(?:embargos|impugnacao|liquidacao|execucao|cumprimento|contra|para sentenca)\b|\b(?:reformad|mantid|confirmad(?!a a intimacao))[oa]\b/,
    '',
  ],
  [/\bacordao\b/, 'o tribunal proferiu uma decisão (acórdão)'],
  [/\bsentenca\b/, 'foi proferida uma decisão (sentença)'],
  [/audiencia.*(?:adiad|suspens|retirad)/, ''],
  [/audiencia.*(?:realizad|encerrad)|(?:ata|termo) d[ea] audiencia/, 'houve uma audiência no processo'],
  [/audiencia/, 'há uma audiência relacionada ao processo'],
  [/\bintima/, 'houve uma comunicação oficial (intimação) no processo'],
  [
    /\bcitad[oa]s?\b|citacao (?:realizad|efetivad|efetuad|positiv|cumprid)/,
    'a parte ré foi formalmente comunicada do processo (citação)',
  ],
  [/^(?:processo )?(?:re)?distribu/, 'o processo foi registrado/distribuído a uma vara'],
  [/arquiv/, 'o processo foi arquivado'],
  [
    /(?:interpo|receb|admit|remet|remessa).*\b(?:recurso|apelacao|agravo)\b|\b(?:recurso|apelacao|agravo) (?:interpo|recebid|admitid|remetid)/,
    'há um recurso em tramitação',
  ],
];

function glosaMovimento(nome: unknown): string {
  const comparavel = nomeComparavel(nome);
  return GLOSAS.find(([padrao]) => padrao.test(comparavel))?.[1] ?? '';
}

function identificar({ numero, numeroInterno }: Processo): string {
  if (texto(numero)) return `nº ${texto(numero)}`;
  return texto(numeroInterno) && `nº interno ${texto(numeroInterno).padStart(6, '0')}`;
}

type Noticias = Partial<Pick<ProcessoDoBanco, 'ultimoMovimento' | 'situacao'>> & { assinatura?: string };

/** What the bank tells of the lawsuit, or else its own record. A suspension is explained once, by the situation. */
function novidades(processo: Processo, { ultimoMovimento, situacao }: Noticias, avisos: string[]): string[] {
  const movimento = texto(ultimoMovimento?.nome);
  const rotulo = texto(situacao?.rotulo);
  // An appeal that is put away ends no lawsuit: its situation knows.
  const segue = /^(?:andamento|cumprimento|sentenciado|recurso)$/.test(texto(situacao?.codigo));
  const glosa = segue && /arquiv/i.test(movimento) ? '' : glosaMovimento(movimento);
  const suspenso = rotulo !== '' && /^(?:sobrestado_|suspenso)/.test(texto(situacao?.codigo));
  const leigo = rotulo && (suspenso || !glosa) ? texto(situacao?.leigo) : '';
  const linhas: string[] = [];
  if (rotulo) linhas.push(`Situação do processo: ${rotulo}.`);
  if (leigo) linhas.push(`Em termos simples: ${leigo}.`);
  if (movimento) {
    const data = fmtData(ultimoMovimento?.data);
    linhas.push(`Andamento mais recente: ${data && `${data} — `}${movimento}`);
    if (glosa && !(leigo && /suspens|parado/.test(glosa))) linhas.push(`Em termos simples: ${glosa}.`);
  } else if (!rotulo) {
    const status = texto(processo.status);
    linhas.push(status ? `Situação atual: ${status}` : 'No momento não há novidades neste processo.');
    // The office's own word for it says nothing of what happened at court.
    avisos.push('Nada se sabe do andamento: complete a mensagem.');
  }
  return linhas;
}

/** A proposal for the lawyer to edit, with what he should know about it. */
function gerarMensagem(processo: Processo, cliente: Partial<Cliente> | undefined, noticias: Noticias = {}) {
  const avisos: string[] = [];
  const telefone = texto(cliente?.telefone);
  if (!telefone) {
    avisos.push('O cliente está sem telefone no cadastro. Informe-o aqui, com DDD.');
  }
  const identificacao = identificar(processo);
  const area = texto(processo.area);
  const dados = [identificacao && `Processo: ${identificacao}`, area && `Área: ${area}`].filter(Boolean);
  const noticiasDoProcesso = novidades(processo, noticias, avisos);
  const assinatura = texto(noticias.assinatura) || texto(processo.responsavel);
  if (!assinatura) avisos.push('O processo está sem responsável: confira quem assina a mensagem.');
  const linhas = [
    `${ola(cliente?.nome ? cliente : { nome: processo.cliente })} Passando para atualizar você sobre o seu processo.`,
    '',
    ...dados,
    ...(dados.length ? [''] : []),
    ...noticiasDoProcesso,
    '',
    'Assim que houver uma novidade importante, aviso você por aqui. Qualquer dúvida, pode me chamar.',
    '',
    `— ${assinatura || '(assine aqui)'}`,
  ];
  return { mensagem: linhas.join('\n'), telefone, avisos };
}

export const VestorinStatusCliente = Object.freeze({
  gerarMensagem,
  acharCliente,
  primeiroNome,
  glosaMovimento,
  fmtData,
});
