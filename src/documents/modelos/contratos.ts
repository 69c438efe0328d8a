/*
 * Builds the agreements between two parties from one generator, which takes the roles of the
 * parties with a few switches and an ordered list of clauses. All of them share the same five
 * fields; a model differs in its headings, in the order of its clauses and in who signs. When a
 * document is written, the text runs from the parties through the numbered clauses to the closing,
 * and the signature lines are worked out last from the names typed for the other party.
 */
import { comoTexto } from '../../shared/texto.js';
import { paragrafos } from './campos.js';
import { enderecar } from './enderecamento.js';
import { assinatura, type Documento, type Forma } from './forma.js';
import { faltaAlguem, nomesDasPartes } from './partes.js';
import { juntar, paragrafo, type Secao, secoes } from './texto.js';

const camposContrato = paragrafos({
  parteContraria: 'Contratado / contratante e sua qualificação',
  objeto: 'Objeto e limites exatos do serviço',
  honorarios: 'Honorários, valores e forma de pagamento',
  despesas: 'Despesas, reembolsos, sucumbência e custas (conforme o instrumento)',
  prazo: 'Prazo, condições de execução, obrigações e rescisão',
});

/**
 * Repeating the key after the spread replaces the field but keeps its place, so parteContraria
 * still comes first in the form.
 */
const comVarios = {
  ...camposContrato,
  parteContraria: {
    ...camposContrato.parteContraria,
    ajuda: 'Se forem vários, separe-os com ponto e vírgula: cada um assina numa linha.',
  },
};

/**
 * parteContraria is excluded because it is printed as the second party's section, never as a
 * numbered clause.
 */
type Clausula = readonly [campo: Exclude<keyof typeof camposContrato, 'parteContraria'>, titulo: string];

interface Partes {
  /** What the client is, and whoever agrees with him. */
  partes: readonly [string, string];
  /** Where it isn't the model's name. */
  titulo?: string;
  /** The lawyer is the other party. */
  comAdvogado?: true;
  /** It is handed to the court that has the lawsuit, to be confirmed there. */
  homologado?: true;
  /**
   * Adds two witness lines after the lawyer's. It has no effect together with comAdvogado, for
   * which assinaturas returns earlier.
   */
  testemunhas?: true;
}

const CONTRATANTES = ['PARTE CONTRATANTE', 'PARTE CONTRATADA'] as const;
const PARTES = ['PRIMEIRA PARTE', 'SEGUNDA PARTE'] as const;

const HOMOLOGACAO =
  'Diante do exposto, as partes requerem a homologação deste acordo, com a extinção do processo com resolução do mérito (CPC, art. 487, III, "b").';

const TESTEMUNHA = assinatura('Testemunha', 'CPF');

/** An agreement of two parties. Its clauses are numbered as printed: blank ones are left out. */
const contrato = (acerto: Partes, ...clausulas: readonly Clausula[]): Forma => ({
  campos: acerto.comAdvogado ? camposContrato : comVarios,
  clienteAssina: true,
  essenciais: {
    ...(!acerto.comAdvogado && { parteContraria: 'a outra parte, com a qualificação' }),
    objeto: 'o objeto',
    honorarios: 'os valores e a forma de pagamento',
  },
  // An empty list means no objection. With the lawyer as other party there is nothing to compare,
  // since that contract has two fixed signatures.
  conferir: ({ parteContraria }) =>
    !acerto.comAdvogado && faltaAlguem(comoTexto(parteContraria))
      ? ['Há mais gente do que linhas para assinar: separe quem assina com ponto e vírgula.']
      : [],
  redigir(documento) {
    const { nome, ler, qualificacao, processo, fecho } = documento;
    const { titulo = nome.toUpperCase(), partes, comAdvogado, homologado } = acerto;
    // What was typed wins; the lawyer's details fill in only for a contract with him.
    const outraParte = paragrafo(ler('parteContraria') || (comAdvogado ? documento.advogado : ''));
    // Blank clauses are dropped before numbering, so no number is skipped: in the fee contract,
    // with despesas empty, prazo is printed as CLÁUSULA 3.
    const escritas = clausulas
      .filter(([campo]) => ler(campo))
      .map(([campo, cabeca], indice): Secao => [`CLÁUSULA ${indice + 1} — ${cabeca}`, paragrafo(ler(campo))]);
    return juntar(
      '\n\n',
      homologado
        ? enderecar({
            destinatario: 'AO JUÍZO COMPETENTE',
            juizo: processo?.juizo ?? '',
            numero: processo?.numero ?? '',
          })
        : '',
      titulo,
      secoes([
        [partes[0], paragrafo(qualificacao)],
        [partes[1], outraParte],
      ]),
      'As partes acima ajustam o que segue.',
      secoes([
        ...escritas,
        [
          'DISPOSIÇÕES FINAIS',
          'Qualquer alteração deste instrumento será feita por escrito e assinada pelas partes. Os dados pessoais serão tratados conforme a Lei nº 13.709/2018 (LGPD), e as partes manterão sigilo sobre o que souberem em razão deste instrumento.',
        ],
      ]),
      homologado ? HOMOLOGACAO : '',
      fecho(...assinaturas(acerto, documento)),
    );
  },
});

/** Each party signs over its name; then the lawyer. */
function assinaturas({ partes, comAdvogado, testemunhas }: Partes, { ler, doCliente, doAdvogado }: Documento) {
  // The lawyer signs here as the other party, so names typed in parteContraria add no line.
  if (comAdvogado) return [doCliente, doAdvogado];
  const outras = nomesDasPartes(ler('parteContraria'));
  // Turns the heading into a label for when no name was found: 'PARTE CONTRATADA' becomes 'Parte
  // contratada'.
  const papel = partes[1].charAt(0) + partes[1].slice(1).toLocaleLowerCase('pt-BR');
  return [
    doCliente,
    ...(outras.length ? outras : [papel]).map((nome) => assinatura(nome)),
    doAdvogado,
    ...(testemunhas ? [TESTEMUNHA, TESTEMUNHA] : []),
  ];
}

export const honorarios = contrato(
  { partes: CONTRATANTES, comAdvogado: true },
  ['objeto', 'DO OBJETO E DA EXTENSÃO DOS SERVIÇOS'],
  ['honorarios', 'DOS HONORÁRIOS E DA FORMA DE PAGAMENTO'],
  ['despesas', 'DAS DESPESAS E DOS HONORÁRIOS DE SUCUMBÊNCIA'],
  ['prazo', 'DO PRAZO, DAS OBRIGAÇÕES E DA RESCISÃO'],
);

export const servicos = contrato(
  { partes: CONTRATANTES },
  ['objeto', 'DO OBJETO E DOS LIMITES DOS SERVIÇOS'],
  ['honorarios', 'DA REMUNERAÇÃO E DAS CONDIÇÕES DE PAGAMENTO'],
  ['despesas', 'DAS DESPESAS E REEMBOLSOS'],
  ['prazo', 'DA EXECUÇÃO, DOS PRAZOS E DA EXTINÇÃO'],
);

/**
 * Clauses print in the order given here, not in the form's order: prazo comes before despesas.
 */
const acordo = (acerto: Omit<Partes, 'partes'>): Forma =>
  contrato(
    { partes: PARTES, ...acerto },
    ['objeto', 'DO CONFLITO E DO OBJETO DA TRANSAÇÃO'],
    ['honorarios', 'DAS OBRIGAÇÕES RECÍPROCAS E DO PAGAMENTO'],
    ['prazo', 'DOS PRAZOS DE CUMPRIMENTO E DAS CONSEQUÊNCIAS DO DESCUMPRIMENTO'],
    ['despesas', 'DAS DESPESAS E DO ALCANCE DA QUITAÇÃO'],
  );

export const acordoExtrajudicial = acordo({ testemunhas: true });
/**
 * Its own title is needed because the default would print the model's name, 'MINUTA DE ACORDO
 * JUDICIAL'.
 */
export const acordoJudicial = acordo({ titulo: 'ACORDO', homologado: true });

export const distrato = contrato(
  { partes: PARTES, titulo: 'DISTRATO' },
  ['objeto', 'DO INSTRUMENTO ORIGINAL E DO OBJETO DO DISTRATO'],
  ['prazo', 'DOS EFEITOS E DA DATA DE ENCERRAMENTO'],
  ['honorarios', 'DOS VALORES E DA QUITAÇÃO'],
  ['despesas', 'DAS DESPESAS E RESPONSABILIDADES REMANESCENTES'],
);
