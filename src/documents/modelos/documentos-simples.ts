/*
 * Turns short descriptions of one-page documents into Forma objects. Each export hands simples its
 * fields and a Texto; nothing is written until redigir runs with a Documento, whose shared pieces
 * are already joined. It then calls back into the functions of the Texto for sections, closing
 * paragraphs and signatures. A blank piece travels as an empty string and drops out of the page.
 * No state is kept between calls.
 */
import { type Campos, linhas, paragrafos } from './campos.js';
import type { Documento, Forma } from './forma.js';
import { emQueLugar, ligar } from './regencia.js';
import { emReais, juntar, minusculaInicial, noMeio, paragrafo, type Secao, secoes } from './texto.js';

/**
 * simples binds Campo to the keys of campos, so a section given as a string can only name a field
 * of this form. Anything else, such as advogado, needs a function.
 */
interface Texto<Campo extends string> extends Pick<Forma, 'soDoCliente' | 'clienteAssina'> {
  /** Where it isn't the model's name. */
  titulo?: string;
  /** What the client is in this document. */
  parte?: string;
  /** A heading, and the field under it or what is made of several. Blank ones are left out. */
  secoes?: readonly (readonly [titulo: string, valor: Campo | ((documento: Documento) => string)])[];
  numeradas?: true;
  /** The paragraphs behind them. */
  final?: (documento: Documento) => string;
  /** Who signs: the lawyer where nothing else is said. */
  assinam?: (documento: Documento) => readonly string[];
  /**
   * Keys are plain strings, as they may name fields outside campos, like oab in procuracao; the
   * compiler won't catch a misspelt one.
   */
  essenciais?: Forma['essenciais'];
  daOrigem?: Forma['daOrigem'];
}

/** One page that says who the client is and what is given, received, declared or asked. */
const simples = <C extends Campos>(campos: C, texto: Texto<keyof C & string>): Forma => ({
  campos,
  soDoCliente: texto.soDoCliente,
  clienteAssina: texto.clienteAssina ?? texto.soDoCliente,
  essenciais: texto.essenciais ?? {},
  daOrigem: texto.daOrigem,
  redigir(documento) {
    const { nome, ler, qualificacao, fecho, doAdvogado, doCliente } = documento;
    const { titulo = nome.toUpperCase(), parte = '', final, assinam } = texto;
    // A field goes through paragrafo here, but what a function returns is taken as it is: it has
    // to call paragrafo itself, and return an empty string to leave its section out.
    const escritas = texto.secoes?.map(
      ([cabeca, valor]): Secao => [cabeca, typeof valor === 'function' ? valor(documento) : paragrafo(ler(valor))],
    );
    // soDoCliente wins over assinam, which then isn't called. The lawyer steps in only where
    // assinam is absent; an empty list from it would leave no line to sign on.
    const quem = texto.soDoCliente ? [doCliente] : (assinam?.(documento) ?? [doAdvogado]);
    return juntar(
      '\n\n',
      titulo,
      parte && secoes([[parte, paragrafo(qualificacao)]]),
      secoes(escritas ?? [], texto.numeradas),
      final?.(documento) ?? '',
      fecho(...quem),
    );
  },
});

const PODERES_GERAIS =
  'Poderes para o foro em geral, em qualquer juízo, instância ou tribunal, e para representar a parte outorgante perante órgãos públicos e particulares.';

/** Special powers count only when they are named: as a sentence, or item by item where they were typed so. */
function poderesEspeciais({ ler }: Documento): string {
  const poderes = ler('poderesEspeciais');
  if (!poderes) return '';
  // ler has trimmed the value, so a line break here lies between items. "transigir, desistir" on
  // one line stays within the sentence; on two lines, the items go below it.
  return poderes.includes('\n')
    ? `A parte outorgante confere também os seguintes poderes especiais (CPC, art. 105):\n${paragrafo(poderes)}`
    : `A parte outorgante confere também poderes especiais para ${minusculaInicial(noMeio(poderes))} (CPC, art. 105).`;
}

/**
 * The client alone signs, yet the lawyer is essential as the one who receives the powers. Having
 * oab in essenciais also makes faltasDe check it, which it skips for the other documents here that
 * only the client signs.
 */
export const procuracao = simples(
  {
    poderes: {
      rotulo: 'Poderes conferidos — delimite o mandato',
      tipo: 'textarea',
      ajuda: 'Em branco: foro em geral.',
    },
    poderesEspeciais: {
      rotulo: 'Poderes especiais expressamente conferidos (se cabíveis)',
      tipo: 'textarea',
      ajuda:
        'Ex.: receber citação, confessar, reconhecer a procedência do pedido, transigir, desistir, renunciar ao direito, receber, dar quitação, firmar compromisso, assinar declaração de hipossuficiência econômica.',
    },
    limites: { rotulo: 'Prazo e limitações de poderes', tipo: 'textarea' },
  },
  {
    titulo: 'PROCURAÇÃO',
    parte: 'OUTORGANTE',
    secoes: [
      [
        'PARTE OUTORGADA',
        ({ advogado, enderecoProfissional, emailProfissional }) => {
          const endereco = enderecoProfissional ? emQueLugar(noMeio(enderecoProfissional)) : '';
          // The words are the separator, so they appear only with both sides there: without an
          // address, the lawyer's name and registration stand alone.
          const comEndereco = juntar(', com endereço profissional ', advogado, endereco);
          // Without a lawyer the whole section goes, even where the office's address and e-mail
          // are known.
          return advogado && paragrafo(juntar(', e-mail ', comEndereco, emailProfissional ?? ''));
        },
      ],
      ['PODERES', ({ ler }) => paragrafo(ler('poderes')) || PODERES_GERAIS],
      ['PODERES ESPECIAIS', poderesEspeciais],
      ['LIMITES DO MANDATO', 'limites'],
    ],
    soDoCliente: true,
    essenciais: { advogado: 'o advogado', oab: 'o número da OAB', endereco: 'o endereço do cliente' },
    daOrigem: {
      enderecoProfissional: 'o endereço profissional (em Configurações)',
      emailProfissional: 'o e-mail do escritório (em Configurações)',
    },
  },
);

export const recibo = simples(
  linhas({
    valor: 'Valor efetivamente recebido (R$)',
    pagamento: 'Forma e data do pagamento',
    referencia: 'Serviço/contrato a que se refere',
  }),
  {
    parte: 'RECEBIDO DE',
    secoes: [
      [
        'VALOR',
        // Many type the currency although the field names it.
        ({ ler }) => paragrafo(emReais(ler('valor')) ?? ler('valor').replace(/^(?:R\$ ?)?(?=.)/, 'R$ ')),
      ],
      ['FORMA E DATA DO PAGAMENTO', 'pagamento'],
      ['REFERENTE A', 'referencia'],
    ],
    // Without a sum, "valor acima" would point to nothing.
    final: ({ ler }) => (ler('valor') ? 'Com o recebimento, fica dada quitação do valor acima.' : ''),
    essenciais: { valor: 'o valor', pagamento: 'a forma e a data do pagamento', referencia: 'a que se refere' },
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
    titulo: 'NOTIFICAÇÃO EXTRAJUDICIAL',
    parte: 'NOTIFICANTE',
    secoes: [
      ['PARTE NOTIFICADA', 'parteContraria'],
      ['DOS FATOS', 'fatos'],
      [
        'DA NOTIFICAÇÃO',
        ({ ler }) => {
          // Read first, so that a blank field drops the section instead of leaving its
          // introduction over nothing.
          const pedidos = paragrafo(ler('pedidos'));
          return pedidos && `Fica a parte notificada ciente do seguinte:\n${pedidos}`;
        },
      ],
      ['DO PRAZO PARA RESPOSTA', 'prazo'],
    ],
    // One entry, not two: fecho puts an empty line between entries, and the client is only named
    // below the lawyer, without a line of his own to sign on.
    assinam: ({ doAdvogado, ler }) => [`${doAdvogado}\n${ligar('por', noMeio(ler('cliente')))}`],
    essenciais: {
      parteContraria: 'a parte notificada, com o endereço',
      fatos: 'os fatos',
      pedidos: 'o que se exige ou comunica',
      prazo: 'o prazo para resposta',
    },
  },
);

const AFIRMA = 'A parte declarante afirma';

export const declaracao = simples(paragrafos({ fatos: 'Fatos que o declarante atesta' }), {
  parte: 'DECLARANTE',
  final({ ler, empresa, espolio }) {
    // Blank facts drop the introduction too, leaving no oath about nothing.
    const fatos = paragrafo(ler('fatos'));
    return fatos && `${empresa || espolio ? AFIRMA : 'Declaro'}, sob as penas da lei, o seguinte:\n${fatos}`;
  },
  soDoCliente: true,
  essenciais: { fatos: 'o que se declara' },
});

/**
 * fatos isn't essential here: the declaration is complete without it, so a blank one is not told
 * as missing.
 */
export const hipossuficiencia = simples(paragrafos({ fatos: 'Circunstâncias econômicas declaradas' }), {
  parte: 'DECLARANTE',
  // Lack of means is presumed for natural persons only, so a company or an estate points to
  // attached papers, and only the first-person wording cites art. 99. The papers are "contábeis"
  // for a company, not for an estate.
  final: ({ ler, empresa, espolio }) =>
    juntar(
      '\n\n',
      empresa || espolio
        ? `${AFIRMA}, para obter a gratuidade da justiça (CPC, art. 98), que não tem recursos suficientes para pagar as custas, as despesas processuais e os honorários advocatícios, conforme os documentos ${empresa ? 'contábeis ' : ''}anexos.`
        : 'Declaro, para obter a gratuidade da justiça (CPC, arts. 98 e 99), que não tenho recursos suficientes para pagar as custas, as despesas processuais e os honorários advocatícios.',
      paragrafo(ler('fatos')),
      `${empresa || espolio ? AFIRMA : 'Declaro'} estar ciente das consequências legais de declaração falsa.`,
    ),
  soDoCliente: true,
});

/** Without reserve the client has to know of it, and signs so. */
export const substabelecimento = (modalidade: 'com' | 'sem'): Forma =>
  simples(
    {
      ...linhas({ parteContraria: 'Advogado substabelecido e OAB' }),
      ...paragrafos({ poderes: 'Poderes transferidos e referência do mandato' }),
    },
    {
      final({ ler, advogado, qualificacao }) {
        // qualificacao has to come right before the last piece, so that "que tem ciência deste
        // ato" speaks of the client. When no lawyer is known, the "a" before the name goes with
        // it.
        const frase = juntar(
          ', ',
          juntar(' a ', 'Ficam substabelecidos', noMeio(ler('parteContraria'))),
          modalidade === 'com' ? 'com reserva de iguais poderes' : 'sem reserva de poderes',
          `os poderes conferidos ${advogado && `a ${advogado}, `}${ligar('por', qualificacao)}`,
          modalidade === 'com' ? '' : 'que tem ciência deste ato',
        );
        // Not among secoes, because simples puts those before final and this heading belongs below
        // the sentence.
        return juntar('\n\n', paragrafo(frase), secoes([['PODERES', paragrafo(ler('poderes'))]]));
      },
      clienteAssina: modalidade === 'sem' ? true : undefined,
      // Keep in step with clienteAssina: faltamEm goes by that flag, not by this list, when it
      // asks who signs for a company or an estate.
      assinam: ({ doAdvogado, doCliente }) =>
        modalidade === 'com' ? [doAdvogado] : [doAdvogado, `Ciente:\n\n${doCliente}`],
      essenciais: { parteContraria: 'o advogado substabelecido', advogado: 'o advogado que substabelece' },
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
      ['DA CONSULTA', 'consulta'],
      ['DOS FATOS E DOCUMENTOS', 'fatos'],
      ['DA ANÁLISE', 'fundamentos'],
      ['DA CONCLUSÃO', 'conclusao'],
    ],
    numeradas: true,
    // Written whatever was filled in, unlike the closing of recibo.
    final: () => 'É o parecer.',
    essenciais: { consulta: 'a consulta', fundamentos: 'a análise', conclusao: 'a conclusão' },
  },
);
