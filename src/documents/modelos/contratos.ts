import { paragrafos } from './campos.js';
import type { Forma } from './forma.js';
import { paragrafo, REGRA, secao } from './texto.js';

const camposContrato = paragrafos({
  parteContraria: 'Contratado / contratante e sua qualificação',
  objeto: 'Objeto e limites exatos do serviço',
  honorarios: 'Honorários, valores e forma de pagamento',
  despesas: 'Despesas, reembolsos, sucumbência e custas (conforme o instrumento)',
  prazo: 'Prazo, condições de execução, obrigações e rescisão',
});

type Clausula = readonly [campo: Exclude<keyof typeof camposContrato, 'parteContraria'>, titulo: string];

/** An agreement of two parties. Its clauses are numbered as printed: blank ones are left out. */
const contrato = (...clausulas: readonly Clausula[]): Forma => ({
  campos: camposContrato,
  redigir({ nome, ler, qualificacao, assinatura }) {
    const outraParte = ler('parteContraria');
    const escritas = clausulas
      .filter(([campo]) => ler(campo))
      .map(([campo, titulo], indice) => secao(`CLÁUSULA ${indice + 1} — ${titulo}`, paragrafo(ler(campo))));
    return [
      `${nome.toUpperCase()}\n\n`,
      secao('PARTE CONTRATANTE / PRIMEIRA PARTE', `${qualificacao}.`),
      secao('SEGUNDA PARTE', outraParte && `${outraParte}.`),
      'Minuta preparada com as informações disponíveis. As cláusulas deverão ser completadas e conferidas antes da celebração.\n\n',
      ...escritas,
      secao(
        'DISPOSIÇÕES FINAIS',
        'Qualquer alteração deste instrumento deverá ser feita por escrito e com a anuência das partes. A proteção de dados pessoais e a confidencialidade observarão as disposições legais aplicáveis ao caso.',
      ),
      'Texto sujeito à revisão e anuência das partes antes de qualquer assinatura.\n\n',
      `${assinatura}\n\n${REGRA}\n${ler('cliente')}`,
    ].join('');
  },
});

export const honorarios = contrato(
  ['objeto', 'DO OBJETO DA CONTRATAÇÃO PROFISSIONAL'],
  ['honorarios', 'DOS HONORÁRIOS CONTRATUAIS E DA FORMA DE PAGAMENTO'],
  ['despesas', 'DAS CUSTAS, DESPESAS, REEMBOLSOS E EVENTUAIS HONORÁRIOS DE SUCUMBÊNCIA'],
  ['prazo', 'DO PRAZO, DAS OBRIGAÇÕES E DA RESCISÃO'],
);

export const servicos = contrato(
  ['objeto', 'DO OBJETO E DOS LIMITES DOS SERVIÇOS'],
  ['honorarios', 'DA REMUNERAÇÃO E DAS CONDIÇÕES DE PAGAMENTO'],
  ['despesas', 'DAS DESPESAS E REEMBOLSOS'],
  ['prazo', 'DA EXECUÇÃO, DOS PRAZOS E DA EXTINÇÃO'],
);

export const acordo = contrato(
  ['objeto', 'DO CONFLITO E DO OBJETO DA TRANSAÇÃO'],
  ['honorarios', 'DAS OBRIGAÇÕES RECÍPROCAS E DO PAGAMENTO'],
  ['prazo', 'DOS PRAZOS DE CUMPRIMENTO E DAS CONSEQUÊNCIAS DO DESCUMPRIMENTO'],
  ['despesas', 'DAS DESPESAS E DO ALCANCE DA QUITAÇÃO'],
);

export const distrato = contrato(
  ['objeto', 'DO INSTRUMENTO ORIGINAL E DO OBJETO DO DISTRATO'],
  ['prazo', 'DOS EFEITOS E DA DATA DE ENCERRAMENTO'],
  ['honorarios', 'DA APURAÇÃO DE VALORES E QUITAÇÃO EXPRESSAMENTE AJUSTADA'],
  ['despesas', 'DAS DESPESAS E RESPONSABILIDADES REMANESCENTES'],
);
