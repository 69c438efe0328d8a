import { type Campos, linhas, paragrafos } from './campos.js';
import type { Documento, Forma } from './forma.js';
import { emUmaLinha, secao } from './texto.js';

interface Texto<Campo extends string> {
  /** What the client is in this document. */
  parte: string;
  /** A heading, and the field under it or what is made of several. Blank ones are left out. */
  secoes: readonly (readonly [titulo: string, valor: Campo | ((documento: Documento) => string)])[];
  nota: string;
  /** Who signs: the lawyer where nothing else is said. */
  assina?: 'cliente';
}

/** One page that says who the client is and what is given, received, declared or asked. */
const simples = <C extends Campos>(campos: C, { parte, secoes, nota, assina }: Texto<keyof C & string>): Forma => ({
  campos,
  redigir(documento) {
    const { nome, ler, qualificacao, localEData, assinatura } = documento;
    const escritas = secoes.map(([titulo, valor]) =>
      secao(titulo, typeof valor === 'function' ? valor(documento) : emUmaLinha(ler(valor))),
    );
    const fim = assina ? `${localEData}\n${emUmaLinha(ler('cliente'))}` : assinatura;
    return `${nome.toUpperCase()}\n\n${parte}\n${qualificacao}.\n\n${escritas.join('')}${nota}\n\n${fim}`;
  },
});

export const procuracao = simples(
  paragrafos({
    poderes: 'Poderes conferidos — delimite o mandato',
    poderesEspeciais: 'Poderes especiais expressamente conferidos (se cabíveis)',
    limites: 'Prazo e limitações de poderes',
  }),
  {
    parte: 'OUTORGANTE',
    secoes: [
      ['OUTORGADO(A)', ({ advogado }) => advogado],
      ['DO MANDATO E DOS PODERES', 'poderes'],
      ['PODERES ESPECIAIS', 'poderesEspeciais'],
      ['LIMITES DO MANDATO', 'limites'],
    ],
    nota: 'Minuta sujeita à conferência e à definição expressa dos poderes antes de sua utilização.',
    assina: 'cliente',
  },
);

export const recibo = simples(
  linhas({
    valor: 'Valor efetivamente recebido (R$)',
    pagamento: 'Forma e data do pagamento',
    referencia: 'Serviço/contrato a que se refere',
  }),
  {
    parte: 'EMITENTE',
    secoes: [
      [
        'VALOR INFORMADO COMO RECEBIDO',
        // Many type the currency although the field names it.
        ({ ler }) => emUmaLinha(ler('valor')).replace(/^(?:R\$ ?)?(?=.)/, 'R$ '),
      ],
      ['PAGAMENTO', 'pagamento'],
      ['REFERÊNCIA', 'referencia'],
    ],
    nota: 'Conferir os valores e a efetiva realização do pagamento antes da emissão definitiva.',
  },
);

export const notificacao = simples(
  {
    ...paragrafos({
      parteContraria: 'Destinatário e endereço',
      fatos: 'Contexto e descrição objetiva dos fatos',
      pedidos: 'Providência exigida ou comunicação formal',
    }),
    ...linhas({ prazo: 'Prazo para resposta e meio de comunicação' }),
  },
  {
    parte: 'NOTIFICANTE',
    secoes: [
      ['NOTIFICADO(A)', 'parteContraria'],
      ['DOS FATOS', 'fatos'],
      ['DA COMUNICAÇÃO FORMAL', 'pedidos'],
      ['DO PRAZO E DA RESPOSTA', 'prazo'],
    ],
    nota: 'Minuta sujeita à conferência dos fatos, destinatário e pedido antes de envio.',
  },
);

export const declaracao = (rotulo: string): Forma =>
  simples(paragrafos({ fatos: rotulo }), {
    parte: 'DECLARANTE',
    secoes: [['CONTEÚDO DA DECLARAÇÃO', 'fatos']],
    nota: 'O conteúdo declaratório deve ser conferido e validado pelo declarante antes da assinatura.',
    assina: 'cliente',
  });

export const substabelecimento = (modalidade: 'com' | 'sem'): Forma =>
  simples(
    {
      ...linhas({ parteContraria: 'Advogado substabelecido e OAB' }),
      ...paragrafos({ poderes: 'Poderes transferidos e referência do mandato' }),
    },
    {
      parte: 'REFERÊNCIA DO OUTORGANTE',
      secoes: [
        ['SUBSTABELECENTE', ({ advogado }) => advogado],
        ['SUBSTABELECIDO(A)', 'parteContraria'],
        ['PODERES', 'poderes'],
      ],
      nota: `Modalidade: ${modalidade} reserva de poderes. Conferir o mandato original.`,
    },
  );

export const parecer = simples(
  paragrafos({
    consulta: 'Questão jurídica submetida à análise',
    fatos: 'Premissas factuais e documentos examinados',
    fundamentos: 'Fundamentos e fontes legais verificadas',
    conclusao: 'Conclusão e recomendações',
  }),
  {
    parte: 'CONSULENTE',
    secoes: [
      ['I — CONSULTA FORMULADA', 'consulta'],
      ['II — PREMISSAS E DOCUMENTOS', 'fatos'],
      ['III — ANÁLISE JURÍDICA', 'fundamentos'],
      ['IV — CONCLUSÃO', 'conclusao'],
    ],
    nota: 'Parecer em elaboração: conferir premissas e fontes antes de sua utilização.',
  },
);
