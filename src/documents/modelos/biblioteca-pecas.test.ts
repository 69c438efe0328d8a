/*
 * Checks the texts that the models render against literal Portuguese wording. Some tests run over
 * the whole catalogue and look for rules that hold for each model: how it begins, that filled
 * fields appear, that it reads no field its form lacks. The others fix the wording of single
 * parts, such as the introduction of a client, signature lines, addressees, contractions and
 * amounts, and the last ones go through the request handler and the lists of essential fields. The
 * small tables of people and addresses are shared and overridden by spreading, so changing one of
 * them moves the expected words of many cases.
 */
import { describe, expect, test } from 'vitest';
import { atendentesDeModelos } from './atendentes.js';
import { campos, listar, renderizar, validar } from './biblioteca-pecas.js';
import { modelos } from './catalogo.js';
import { faltamEm, pendenciasDe } from './pendencias.js';
import { qualificacaoParte } from './qualificacao.js';
import { SECOES_PROPRIAS } from './redacao-profissional.js';
import { ligar } from './regencia.js';

/**
 * Months count from zero, so this is 5 March 2027 at 22:00 local time. The late hour matters: in a
 * zone three hours behind UTC it is already 6 March in UTC, and a date taken from there would not
 * match the expected "5 de março de 2027".
 */
const AGORA = new Date(2027, 2, 5, 22);
/**
 * The least that a form accepts: the two required fields, with a CPF of 11 digits.
 */
const ANA = { cliente: 'Ana Souza', documento: '123.456.789-09' };
/**
 * A company has to say so in clienteTipo, or its document would be measured as a CPF.
 */
const ACME = { clienteTipo: 'Pessoa jurídica', cliente: 'Acme Ltda.', documento: '11.222.333/0001-81' };
/**
 * Values given by a case win over those of ANA, so spreading ACME replaces both name and document.
 */
const renderizarEm = (id: string, valores: object) => renderizar(id, { ...ANA, ...valores }, AGORA);

/**
 * Read while the file loads, because test.each and describe.each need their cases before any test
 * runs.
 */
const MODELOS = listar();

test('the catalogue', () => {
  // The 45 petitions of PETICOES and the 14 documents of OUTROS add up to 59; a new model needs an
  // entry in one of the two tables as well as a new count here.
  expect(MODELOS).toHaveLength(59);
  expect(new Set(MODELOS.map(({ id }) => id)).size).toBe(59);
  const obrigatorios = MODELOS.map((modelo) => modelo.campos.filter((campo) => campo.obrigatorio).map(({ id }) => id));
  // Each list of required ids is joined into one string. A set with the single entry
  // "cliente,documento" therefore proves that no model asks for more, for less or in another
  // order.
  expect(new Set(obrigatorios.map(String))).toEqual(new Set(['cliente,documento']));
  // An id used twice in a form makes the set smaller than the list.
  for (const modelo of MODELOS) expect(new Set(modelo.campos.map(({ id }) => id)).size).toBe(modelo.campos.length);
  // A lookup in a plain object would find toString by inheritance, so this id shows that only real
  // models count.
  expect(() => campos('toString')).toThrow('Este modelo não existe mais');
  expect(() => renderizar('petição', ANA)).toThrow('Este modelo não existe mais');
});

/**
 * A personal name takes no article, so the prepositions in the phrases below stay as they are
 * written.
 */
const CONTRARIA = 'Rui Réu';
/**
 * Each petition has its addressee, when no court is given, and the words that say what is filed. A
 * phrase that ends in de, por, com or contra goes on to the opponent; one that ends otherwise
 * names no opponent, and both the test of beginnings and semLugar rely on that ending.
 */
const PETICOES: Readonly<Record<string, readonly [endereco: string, frase: string]>> = {
  peticao_inicial: ['AO JUÍZO COMPETENTE', 'propor a presente AÇÃO em face de'],
  contestacao_civel: ['AO JUÍZO COMPETENTE', 'apresentar CONTESTAÇÃO à ação proposta por'],
  impugnacao_contestacao: ['AO JUÍZO COMPETENTE', 'apresentar IMPUGNAÇÃO À CONTESTAÇÃO oferecida por'],
  alegacoes_finais_civeis: ['AO JUÍZO COMPETENTE', 'apresentar RAZÕES FINAIS no processo em que litiga com'],
  apelacao_civel: ['AO JUÍZO COMPETENTE', 'interpor APELAÇÃO no processo em que litiga com'],
  contrarrazoes_apelacao: ['AO JUÍZO COMPETENTE', 'apresentar CONTRARRAZÕES À APELAÇÃO interposta por'],
  contrarrazoes_inominado: [
    'AO JUIZADO ESPECIAL COMPETENTE',
    'apresentar CONTRARRAZÕES AO RECURSO INOMINADO interposto por',
  ],
  contrarrazoes_embargos_declaracao: [
    'AO JUÍZO COMPETENTE',
    'apresentar CONTRARRAZÕES AOS EMBARGOS DE DECLARAÇÃO opostos por',
  ],
  agravo_instrumento: ['AO TRIBUNAL COMPETENTE', 'interpor AGRAVO DE INSTRUMENTO no processo em que litiga com'],
  contraminuta_agravo: [
    'À RELATORIA DO AGRAVO DE INSTRUMENTO',
    'apresentar CONTRAMINUTA AO AGRAVO DE INSTRUMENTO interposto por',
  ],
  embargos_declaracao: ['AO JUÍZO COMPETENTE', 'opor EMBARGOS DE DECLARAÇÃO no processo em que litiga com'],
  recurso_especial: ['À PRESIDÊNCIA DO TRIBUNAL RECORRIDO', 'interpor RECURSO ESPECIAL no processo em que litiga com'],
  mandado_seguranca: ['AO JUÍZO COMPETENTE', 'impetrar MANDADO DE SEGURANÇA contra ato de'],
  recurso_inominado: ['AO JUIZADO ESPECIAL COMPETENTE', 'interpor RECURSO INOMINADO no processo em que litiga com'],
  impugnacao_cumprimento: ['AO JUÍZO COMPETENTE', 'apresentar IMPUGNAÇÃO AO CUMPRIMENTO DE SENTENÇA requerido por'],
  cumprimento_sentenca: ['AO JUÍZO COMPETENTE', 'requerer o CUMPRIMENTO DE SENTENÇA em face de'],
  embargos_execucao: ['AO JUÍZO COMPETENTE', 'opor EMBARGOS À EXECUÇÃO promovida por'],
  manifestacao: ['AO JUÍZO COMPETENTE', 'apresentar MANIFESTAÇÃO no processo em que litiga com'],
  impugnacao_embargos_execucao: ['AO JUÍZO COMPETENTE', 'apresentar IMPUGNAÇÃO AOS EMBARGOS À EXECUÇÃO opostos por'],
  impugnacao_laudo: ['AO JUÍZO COMPETENTE', 'apresentar IMPUGNAÇÃO AO LAUDO PERICIAL no processo em que litiga com'],
  agravo_interno: ['À RELATORIA DO RECURSO', 'interpor AGRAVO INTERNO no processo em que litiga com'],
  excecao_preexecutividade: [
    'AO JUÍZO COMPETENTE',
    'apresentar EXCEÇÃO DE PRÉ-EXECUTIVIDADE na execução promovida por',
  ],
  agravo_recurso_especial: [
    'À PRESIDÊNCIA DO TRIBUNAL RECORRIDO',
    'interpor AGRAVO EM RECURSO ESPECIAL no processo em que litiga com',
  ],
  contrarrazoes_recurso_especial: [
    'À PRESIDÊNCIA DO TRIBUNAL RECORRIDO',
    'apresentar CONTRARRAZÕES AO RECURSO ESPECIAL interposto por',
  ],
  embargos_terceiro: ['AO JUÍZO COMPETENTE', 'opor EMBARGOS DE TERCEIRO em face de'],
  reclamacao_trabalhista: ['AO JUÍZO DO TRABALHO COMPETENTE', 'propor RECLAMAÇÃO TRABALHISTA em face de'],
  contestacao_trabalhista: [
    'AO JUÍZO DO TRABALHO COMPETENTE',
    'apresentar CONTESTAÇÃO à reclamação trabalhista proposta por',
  ],
  impugnacao_trabalhista: ['AO JUÍZO DO TRABALHO COMPETENTE', 'apresentar IMPUGNAÇÃO À CONTESTAÇÃO oferecida por'],
  recurso_ordinario: ['AO JUÍZO DO TRABALHO COMPETENTE', 'interpor RECURSO ORDINÁRIO no processo em que litiga com'],
  contrarrazoes_ordinario: [
    'AO JUÍZO DO TRABALHO COMPETENTE',
    'apresentar CONTRARRAZÕES AO RECURSO ORDINÁRIO interposto por',
  ],
  recurso_revista: [
    'À PRESIDÊNCIA DO TRIBUNAL REGIONAL DO TRABALHO',
    'interpor RECURSO DE REVISTA no processo em que litiga com',
  ],
  requerimento_beneficio: [
    'AO INSTITUTO NACIONAL DO SEGURO SOCIAL (INSS)',
    'requerer a CONCESSÃO DE BENEFÍCIO PREVIDENCIÁRIO',
  ],
  revisao_administrativa: [
    'AO INSTITUTO NACIONAL DO SEGURO SOCIAL (INSS)',
    'requerer a REVISÃO ADMINISTRATIVA DE BENEFÍCIO',
  ],
  recurso_previdenciario: ['AO CONSELHO DE RECURSOS DA PREVIDÊNCIA SOCIAL', 'interpor RECURSO ADMINISTRATIVO'],
  inicial_beneficio: ['AO JUÍZO FEDERAL COMPETENTE', 'propor AÇÃO DE CONCESSÃO DE BENEFÍCIO PREVIDENCIÁRIO em face de'],
  acao_revisao_beneficio: [
    'AO JUÍZO FEDERAL COMPETENTE',
    'propor AÇÃO DE REVISÃO DE BENEFÍCIO PREVIDENCIÁRIO em face de',
  ],
  queixa_crime: ['AO JUÍZO CRIMINAL COMPETENTE', 'oferecer QUEIXA-CRIME contra'],
  resposta_acusacao: ['AO JUÍZO CRIMINAL COMPETENTE', 'apresentar RESPOSTA À ACUSAÇÃO na ação penal promovida por'],
  habeas_corpus: ['AO TRIBUNAL COMPETENTE', 'impetrar HABEAS CORPUS em seu favor contra ato de'],
  apelacao_criminal: ['AO JUÍZO CRIMINAL COMPETENTE', 'interpor APELAÇÃO na ação penal promovida por'],
  alegacoes_finais_criminais: [
    'AO JUÍZO CRIMINAL COMPETENTE',
    'apresentar ALEGAÇÕES FINAIS POR MEMORIAIS na ação penal promovida por',
  ],
  liberdade_provisoria: ['AO JUÍZO CRIMINAL COMPETENTE', 'requerer a concessão de LIBERDADE PROVISÓRIA'],
  recurso_sentido_estrito: [
    'AO JUÍZO CRIMINAL COMPETENTE',
    'interpor RECURSO EM SENTIDO ESTRITO na ação penal promovida por',
  ],
  defesa_previa_transito: ['À AUTORIDADE DE TRÂNSITO', 'apresentar DEFESA PRÉVIA'],
  requerimento_administrativo: ['À AUTORIDADE ADMINISTRATIVA COMPETENTE', 'apresentar REQUERIMENTO ADMINISTRATIVO'],
};

/** Who is introduced, and as what. */
const EU = 'Ana Souza, CPF nº 123.456.789-09';
/**
 * Documents that do not open as a petition are written out up to the point where their wording
 * stops being special. The acordo_judicial stands here although it addresses a court, because it
 * introduces two parties instead of one petitioner.
 */
const OUTROS: Readonly<Record<string, string>> = {
  notificacao_extrajudicial_detalhada: `NOTIFICAÇÃO EXTRAJUDICIAL\n\nNOTIFICANTE\n${EU}.`,
  parecer_juridico: `PARECER JURÍDICO\n\nCONSULENTE\n${EU}.`,
  procuracao: `PROCURAÇÃO\n\nOUTORGANTE\n${EU}.`,
  honorarios: `CONTRATO DE HONORÁRIOS ADVOCATÍCIOS\n\nPARTE CONTRATANTE\n${EU}.`,
  recibo: `RECIBO DE HONORÁRIOS\n\nRECEBIDO DE\n${EU}.`,
  substabelecimento_reserva: `SUBSTABELECIMENTO COM RESERVA DE PODERES\n\nFicam substabelecidos a Rui Réu, com reserva de iguais poderes, os poderes conferidos por ${EU}.`,
  substabelecimento_sem_reserva: `SUBSTABELECIMENTO SEM RESERVA DE PODERES\n\nFicam substabelecidos a Rui Réu, sem reserva de poderes, os poderes conferidos por ${EU}, que tem ciência deste ato.`,
  hipossuficiencia: `DECLARAÇÃO DE HIPOSSUFICIÊNCIA\n\nDECLARANTE\n${EU}.\n\nDeclaro, para obter a gratuidade da justiça`,
  contrato_servicos: `CONTRATO DE PRESTAÇÃO DE SERVIÇOS\n\nPARTE CONTRATANTE\n${EU}.\n\nPARTE CONTRATADA\nRui Réu.`,
  acordo_extrajudicial: `ACORDO EXTRAJUDICIAL\n\nPRIMEIRA PARTE\n${EU}.\n\nSEGUNDA PARTE\nRui Réu.`,
  acordo_judicial: `AO JUÍZO COMPETENTE\n\nACORDO\n\nPRIMEIRA PARTE\n${EU}.\n\nSEGUNDA PARTE\nRui Réu.`,
  distrato: `DISTRATO\n\nPRIMEIRA PARTE\n${EU}.\n\nSEGUNDA PARTE\nRui Réu.`,
  declaracao: `DECLARAÇÃO\n\nDECLARANTE\n${EU}.`,
  notificacao_extrajudicial: `NOTIFICAÇÃO EXTRAJUDICIAL\n\nNOTIFICANTE\n${EU}.`,
};

test.each(MODELOS.map(({ id }) => id))('%s begins', (id) => {
  const texto = renderizarEm(id, { parteContraria: CONTRARIA });
  // A document of OUTROS finds no pair here and leaves both words undefined, which does no harm
  // because its own beginning is preferred below. A model in neither table would be compared with
  // the word "undefined" and fail.
  const [endereco, frase] = PETICOES[id] ?? [];
  // "interpor APELAÇÃO no processo em que litiga com" ends in com and gets " Rui Réu"; "apresentar
  // DEFESA PRÉVIA" gets nothing, and the comma follows at once.
  const alvo = / (?:de|por|com|contra)$/.test(frase ?? '') ? ` ${CONTRARIA}` : '';
  const peticao = `${endereco}\n\n${EU}, vem, respeitosamente, ${frase}${alvo}, pelas razões a seguir expostas.\n\n`;
  const inicio = OUTROS[id] ?? peticao;
  // Comparing a slice of equal length, instead of asking for a prefix, makes a failure show both
  // wordings.
  expect(texto.slice(0, inicio.length)).toBe(inicio);
});

/** Fields that a form offers though the document has no place for them. */
function semLugar(id: string): string[] {
  // A declaration is the client's own word.
  if (id === 'declaracao' || id === 'hipossuficiencia') return ['advogado', 'oab'];
  // Who is asked is no opponent.
  return PETICOES[id] && !/ (?:de|por|com|contra)$/.test(PETICOES[id][1]) ? ['parteContraria'] : [];
}

describe.each(MODELOS)('$id', ({ id, campos }) => {
  test.each([
    ['pf', 'Pessoa física', '11122233344'],
    ['pj', 'Pessoa jurídica', '11222333000181'],
  ])('has a place for whatever is filled in (%s)', (pessoa, clienteTipo, documento) => {
    // A field without pessoa belongs to both kinds of client. The kind itself is left out, since
    // it steers the text and need not be printed.
    const pedidos = campos.filter((campo) => campo.id !== 'clienteTipo' && (campo.pessoa ?? pessoa) === pessoa);
    // The x after the number closes the mark: without it, Valor1 would also be found inside
    // Valor11 and hide a lost field.
    const preenchidos = pedidos.map((campo, indice) => [campo.id, `Valor${indice}x`]);
    // The fixed keys come last to replace their marks, because the documents are checked for their
    // number of digits and a mark would make the rendering throw.
    const valores = { ...Object.fromEntries(preenchidos), clienteTipo, documento, representanteCpf: '55566677788' };
    // Case is levelled because the text may raise or lower the first letter of a value. Signs
    // between two digits are taken out, so 111.222.333-44 on the paper is found again as
    // 11122233344.
    const texto = renderizar(id, valores, AGORA)
      .toLowerCase()
      .replace(/(?<=\d)[./-](?=\d)/g, '');
    const perdidos = pedidos.filter((campo) => !texto.includes(valores[campo.id].toLowerCase()));
    // The list has to match exactly: a lost field fails, and so does one that semLugar names but
    // the document now prints.
    expect(perdidos.map((campo) => campo.id)).toEqual(semLugar(id));
    // Leftovers of careless joining: an undecided gender, a word meant for the drafter, or doubled
    // punctuation where a value brought its own full stop.
    expect(texto).not.toMatch(/\(a\)|\bminuta|conferir|\.\.|, ,|;\./);
  });

  test('asks for nothing that its form lacks', () => {
    const lidos = new Set<string>();
    // The proxy notes the name of each field that the renderer reads and returns undefined for
    // those that ANA lacks, as a form left blank would.
    const valores = new Proxy(ANA as Record<string, string>, {
      get(alvo, campo: string) {
        lidos.add(campo);
        return alvo[campo];
      },
    });
    const texto = renderizar(id, valores, AGORA);
    // With almost nothing filled in, the text must close its gaps: no printed undefined or null,
    // no two blank lines in a row, no blank line at the top, no empty item between commas and no
    // space before a line break.
    expect(texto).not.toMatch(/undefined|null|\n{3}|^\n|, ,| \n/);
    const oferecidos = new Set(campos.map((campo) => campo.id));
    // Petitions share their list of sections: each tells those that its own form fills.
    if (!oferecidos.has('juizo')) expect([...lidos].filter((campo) => !oferecidos.has(campo))).toEqual([]);
  });
});

test('what a petition can tell is asked for by some model', () => {
  const pedidos = new Set(MODELOS.flatMap((modelo) => modelo.campos.map(({ id }) => id)));
  // The other direction of the test above: a section whose field is on no form could never be
  // printed.
  expect(Object.keys(SECOES_PROPRIAS).filter((campo) => !pedidos.has(campo))).toEqual([]);
});

// Each case holds the values and the complaints in their expected order. Without clienteTipo the
// client is taken for a person, so an empty form also asks for a CPF of 11 digits. A CNPJ may hold
// letters and is counted without its signs: 12.ABC.345/01DE-35 has 2+3+3+4+2 = 14 characters, and
// without the last two only 12. The CPF of a representative is optional, but a wrong one is
// reported for people and companies alike.
test.each([
  ['nothing', {}, ['Nome completo / razão social', 'CPF ou CNPJ do constituinte', 'CPF com 11 dígitos']],
  ['a short CPF', { ...ANA, documento: '123' }, ['CPF com 11 dígitos']],
  ['a CNPJ as it is written', ACME, []],
  ['a CNPJ with letters', { ...ACME, documento: '12.ABC.345/01DE-35' }, []],
  ['a short CNPJ with letters', { ...ACME, documento: '12.ABC.345/01DE' }, ['CNPJ com 14 dígitos']],
  ['a short CPF of who signs', { ...ACME, representanteCpf: '123' }, ['CPF do representante com 11 dígitos']],
  ['the same for a child', { ...ANA, representanteCpf: '123' }, ['CPF do representante com 11 dígitos']],
])('checks %s', (_caso, valores, faltando) => {
  expect(validar('procuracao', valores)).toEqual(faltando);
  // The renderer refuses the same values with the same complaints, joined into one message; an
  // empty list has nothing to throw.
  if (faltando.length)
    expect(() => renderizar('procuracao', valores)).toThrow(`Falta preencher: ${faltando.join('; ')}`);
});

/**
 * The two spaces in the street are meant: the sentence is expected with one.
 */
const ENDERECO = {
  endereco: 'Rua  A',
  numeroEndereco: '10',
  bairro: 'Centro',
  cidade: 'Santos',
  uf: 'SP',
  cep: '11000-000',
};
// Only what is filled in appears. The nationality agrees with the word nacionalidade, so
// Brasileiro becomes brasileira even for a man. An RG with the digits of the CPF is left out as a
// repetition. A UF written into the city is not printed twice: "Cunha - SP" with SP gives
// Cunha/SP. The street's first word picks na or no, and an undecided Casado(a) falls back to
// "estado civil:". A company has a sede, and a cargo without a representante is dropped.
test.each([
  [ANA, 'Ana Souza, CPF nº 123.456.789-09'],
  [
    {
      ...ANA,
      nacionalidade: 'Brasileiro',
      estadoCivil: 'Casada',
      profissao: 'Professora',
      rg: '1',
      orgaoEmissor: 'SSP/SP',
      ...ENDERECO,
    },
    'Ana Souza, de nacionalidade brasileira, casada, professora, RG nº 1 SSP/SP, CPF nº 123.456.789-09, com endereço na Rua A, 10, Centro, Santos/SP, CEP 11000-000',
  ],
  [
    { ...ANA, nacionalidade: 'português', estadoCivil: 'União estável', rg: '12345678909', cidade: 'Santos' },
    'Ana Souza, de nacionalidade portuguesa, em união estável, CPF nº 123.456.789-09, com endereço em Santos',
  ],
  [
    { ...ANA, cidade: 'Vila Velha', uf: 'ES', cep: '29100000' },
    'Ana Souza, CPF nº 123.456.789-09, com endereço em Vila Velha/ES, CEP 29100-000',
  ],
  [
    { ...ANA, endereco: 'Praia de Botafogo', numeroEndereco: '300', cidade: 'Rio de Janeiro', uf: 'RJ' },
    'Ana Souza, CPF nº 123.456.789-09, com endereço na Praia de Botafogo, 300, Rio de Janeiro/RJ',
  ],
  [{ ...ANA, cidade: 'Cunha - SP', uf: 'SP' }, 'Ana Souza, CPF nº 123.456.789-09, com endereço em Cunha/SP'],
  [{ ...ANA, cidade: 'Cunha SP' }, 'Ana Souza, CPF nº 123.456.789-09, com endereço em Cunha/SP'],
  [{ ...ANA, estadoCivil: 'Casado(a)' }, 'Ana Souza, estado civil: casado(a), CPF nº 123.456.789-09'],
  [
    { ...ACME, representanteCargo: 'sócio', endereco: 'Largo B', uf: 'SP' },
    'Acme Ltda., CNPJ nº 11.222.333/0001-81, com sede no Largo B, SP',
  ],
  [
    { ...ACME, representante: 'Rui', representanteCargo: 'Sócio', representantePoderes: 'Contrato social.' },
    'Acme Ltda., CNPJ nº 11.222.333/0001-81, neste ato representada por Rui, sócio, conforme o contrato social',
  ],
  [
    { ...ACME, cliente: 'Condomínio Sol', representante: 'Rui', representantePoderes: 'ata da assembleia' },
    'Condomínio Sol, CNPJ nº 11.222.333/0001-81, neste ato representado por Rui, conforme a ata da assembleia',
  ],
])('introduces the client %#', (valores, frase) => expect(qualificacaoParte(valores)).toBe(frase));

test('a power of attorney', () => {
  // These come from the office's settings and not from the form, which is why they are passed
  // apart.
  const origem = { enderecoProfissional: 'Av. Brasil, 9', emailProfissional: 'h@prado.adv.br' };
  const advogado = { advogado: 'Helena', oab: '123456/SP' };
  // Each value is written a little differently from the paper: the OAB number gains its dot and
  // its UF moves to the front, the special powers lose their capital and full stop inside the
  // sentence, and the spaces around the slash of the place go.
  const valores = { ...ANA, ...advogado, poderesEspeciais: 'Receber, dar quitação.', local: 'Santos / SP' };
  // The whole text is compared, so that blank lines, headings and the length of the signature line
  // are fixed too.
  expect(renderizar('procuracao', valores, AGORA, origem)).toBe(`PROCURAÇÃO

OUTORGANTE
Ana Souza, CPF nº 123.456.789-09.

PARTE OUTORGADA
Helena, OAB/SP 123.456, com endereço profissional na Av. Brasil, 9, e-mail h@prado.adv.br.

PODERES
Poderes para o foro em geral, em qualquer juízo, instância ou tribunal, e para representar a parte outorgante perante órgãos públicos e particulares.

PODERES ESPECIAIS
A parte outorgante confere também poderes especiais para receber, dar quitação (CPC, art. 105).

Santos/SP, 5 de março de 2027.

______________________________________
Ana Souza`);
  const modelo = modelos.find(({ id }) => id === 'procuracao')!;
  // Called without origem, the office's contacts are missing as well. What is lacking comes in one
  // sentence, and the items that are filled in the settings say so.
  expect(pendenciasDe(modelo, { ...valores, oab: '' })).toEqual([
    'Ainda falta: o número da OAB, o endereço do cliente, o endereço profissional (em Configurações), o e-mail do escritório (em Configurações).',
  ]);
  // With the client's address and the office's contacts nothing remains, not even an empty
  // sentence.
  const inteira = { ...valores, endereco: 'Rua A' };
  expect(pendenciasDe(modelo, inteira, origem)).toEqual([]);
  // A number without its UF is not missing but incomplete, so it gets a reminder of its own with
  // the typed number as the example.
  expect(pendenciasDe(modelo, { ...inteira, oab: '234567' }, origem)).toEqual([
    'Escreva a OAB com a UF, como 234567/SP.',
  ]);
  // A list keeps its lines and its small letters instead of being drawn into a sentence; only the
  // last semicolon turns into a full stop.
  const lista = { poderes: 'a) receber;\nb) dar quitação;' };
  expect(renderizarEm('procuracao', lista)).toContain('PODERES\na) receber;\nb) dar quitação.\n\n');
});

test('an appeal', () => {
  const valores = {
    juizo: '2ª Vara Cível',
    numero: '1',
    advogado: 'Rui',
    oab: 'SP 1',
    parteContraria: 'Banco S.A.',
    procedimento: 'é tempestivo',
    fundamentos: 'art. 1º\nart. 2º',
    pedidos: 'o provimento',
  };
  // Separate items each get a capital, but the full stop comes only after the last: "art. 1º" and
  // "art. 2º" end as "Art. 1º" and "Art. 2º.". With a lawyer given it is he who signs, and "SP 1"
  // is put in order as OAB/SP 1.
  expect(renderizarEm('apelacao_civel', valores)).toBe(`AO JUÍZO DA 2ª VARA CÍVEL

Processo nº 1

Ana Souza, CPF nº 123.456.789-09, por intermédio de Rui (OAB/SP 1), vem, respeitosamente, interpor APELAÇÃO no processo em que litiga com Banco S.A., pelas razões a seguir expostas.

I — DO CABIMENTO, DA TEMPESTIVIDADE E DOS REQUISITOS
É tempestivo.

II — DO DIREITO
Art. 1º
Art. 2º.

III — DOS PEDIDOS
Ante o exposto, requer:
O provimento.

Nestes termos,
pede deferimento.

5 de março de 2027.

______________________________________
Rui
OAB/SP 1`);
});

test('everybody who agrees has a line to sign on, a company with whoever signs for it', () => {
  // The cargo is printed in small letters after the name, as "Rui, sócia", because the form's own
  // word is kept and only its capital goes.
  const empresa = { ...ACME, representante: 'Rui', representanteCargo: 'Sócia' };
  const valores = { ...empresa, honorarios: 'R$ 100,00', prazo: 'imediato!', parteContraria: 'Banco S.A., CNPJ 1' };
  const texto = renderizar('distrato', { ...valores, advogado: 'Helena' }, AGORA);
  // The clause on the party keeps the whole entry, CNPJ included, while the signature line further
  // down takes the name alone.
  expect(texto).toContain('SEGUNDA PARTE\nBanco S.A., CNPJ 1.\n\n');
  // A value that ends in an exclamation mark gets no full stop after it. The clauses are numbered
  // in the order in which they are filled.
  expect(texto).toContain('CLÁUSULA 1 — DOS EFEITOS E DA DATA DE ENCERRAMENTO\nImediato!\n\nCLÁUSULA 2 — DOS VALORES');
  // Splits the text at the signature rules of 38 underscores. What stands before the first rule is
  // the document itself and is dropped; each further piece begins with whoever signs under that
  // rule. The extra values override the shared ones.
  const quemAssina = (id: string, mais = {}) =>
    renderizar(id, { ...valores, advogado: 'Helena', ...mais }, AGORA)
      .split(/_{38}\n/)
      .slice(1)
      .map((nomes) => nomes.trim());
  expect(quemAssina('distrato')).toEqual(['Acme Ltda.\nRui, sócia', 'Banco S.A.', 'Helena']);
  // Even an opponent without a name has to sign, so the line carries the party's role instead.
  expect(quemAssina('acordo_judicial', { parteContraria: '' })[1]).toBe('Segunda parte');
  // The first three lines belong to the client, the opponent and the lawyer; two blank ones for
  // witnesses follow.
  expect(quemAssina('acordo_extrajudicial').slice(3)).toEqual(['Testemunha\nCPF', 'Testemunha\nCPF']);
  // The opponent is filled in here too, but he is no party to the fee contract and gets no line.
  expect(quemAssina('honorarios')).toEqual(['Acme Ltda.\nRui, sócia', 'Helena']);
  // The lawyer signs alone for the client, so the company's representative is not named under the
  // rule.
  expect(quemAssina('notificacao_extrajudicial')).toEqual(['Helena\npor Acme Ltda.']);
  // "Ciente:" introduces the client's line, but it stands before the second rule and so ends up in
  // the lawyer's piece.
  expect(quemAssina('substabelecimento_sem_reserva')).toEqual(['Helena\n\nCiente:', 'Acme Ltda.\nRui, sócia']);
});

/**
 * The CPF is given as bare digits and is expected on the paper as 529.982.247-25.
 */
const MAE = { representante: 'Joana Lima', representanteCargo: 'Mãe', representanteCpf: '52998224725' };
const INVENTARIANTE = { representante: 'Rui Lima', representanteCargo: 'Inventariante' };
// Each case gives what differs from ANA, the introduction, the words under the signature rule and
// the start of a reminder, empty where none is due. Joshua is expected with "sob a representação
// de", which needs no gender, and Kauã, entered as brasileiro, with representado. An estate prints
// neither marital status nor profession although both are filled in. A parent who signs brings the
// reminder about ages 16 to 18; a curator or an inventariante does not.
test.each([
  ['an adult', {}, 'Ana Souza, CPF nº 123.456.789-09.', 'Ana Souza', ''],
  [
    'a child',
    { cliente: 'Ana Clara Lima', ...MAE },
    'Ana Clara Lima, CPF nº 123.456.789-09, neste ato representada por Joana Lima, mãe, CPF nº 529.982.247-25.',
    'Ana Clara Lima\nrepresentada por Joana Lima',
    'Dos 16 aos 18 anos',
  ],
  [
    'one whose name tells nothing of him',
    { cliente: 'Joshua Lima', ...MAE, representanteCpf: '' },
    'Joshua Lima, CPF nº 123.456.789-09, neste ato sob a representação de Joana Lima, mãe.',
    'Joshua Lima\nsob a representação de Joana Lima',
    'Dos 16 aos 18 anos',
  ],
  [
    'a ward',
    {
      cliente: 'Davi Lima',
      estadoCivil: 'Viúvo',
      representante: 'Eva Lima',
      representantePoderes: 'Termo de curatela',
    },
    'Davi Lima, viúvo, CPF nº 123.456.789-09, neste ato representado por Eva Lima, conforme o termo de curatela.',
    'Davi Lima\nrepresentado por Eva Lima',
    '',
  ],
  [
    'an estate',
    { cliente: 'Espólio de Ana Lima', estadoCivil: 'Viúva', profissao: 'Médica', ...INVENTARIANTE },
    'Espólio de Ana Lima, CPF nº 123.456.789-09, neste ato representado por Rui Lima, inventariante.',
    'Espólio de Ana Lima\nrepresentado por Rui Lima',
    '',
  ],
  [
    'an estate without anybody who signs',
    { cliente: 'Espólio de Ana Lima' },
    'Espólio de Ana Lima, CPF nº 123.456.789-09.',
    'Espólio de Ana Lima',
    'Escreva quem assina pelo cliente',
  ],
  [
    'a company',
    { ...ACME, representante: 'Rui', representanteCargo: 'Sócio' },
    'Acme Ltda., CNPJ nº 11.222.333/0001-81, neste ato representada por Rui, sócio.',
    'Acme Ltda.\nRui, sócio',
    '',
  ],
  [
    "a boy whose name ends as a girl's",
    { cliente: 'Kauã Lima', nacionalidade: 'brasileiro', ...MAE, representantePoderes: 'Poder familiar' },
    'Kauã Lima, de nacionalidade brasileira, CPF nº 123.456.789-09, neste ato representado por Joana Lima, mãe, CPF nº 529.982.247-25, conforme o poder familiar.',
    'Kauã Lima\nrepresentado por Joana Lima',
    'Dos 16 aos 18 anos',
  ],
])('whoever signs for %s stands on the paper', (_quem, cliente, qualificacao, assina, pendencia) => {
  const valores = { ...ANA, ...cliente };
  const texto = renderizar('procuracao', valores, AGORA);
  expect(texto).toContain(`OUTORGANTE\n${qualificacao}\n\n`);
  // Equality with a list of one shows that the client has a single line, that nobody else signs,
  // and that nothing follows on the paper.
  expect(texto.split(/_{38}\n/).slice(1)).toEqual([assina]);
  const procuracao = modelos.find(({ id }) => id === 'procuracao')!;
  // The first sentence lists blank fields, and there is one in each case because no lawyer is
  // given. Only the reminders after it are of interest here.
  const lembretes = pendenciasDe(procuracao, valores).slice(1).join();
  // Where no reminder is expected, the joined rest has to be empty, so an unforeseen one fails as
  // well.
  expect(lembretes).toMatch(pendencia ? RegExp(`^${pendencia}`) : /^$/);
});

test('who signs for a company or an estate is missing wherever the client has a line to sign on', () => {
  const espolio = { cliente: 'Espólio de Rui Reis', documento: '12345678909' };
  for (const modelo of modelos) {
    for (const cliente of [ACME, espolio]) {
      // Whether the client signs is read off the rendered text itself: a rule with his name right
      // below it. The expectation thus follows each model, without a list of ids to maintain.
      const assina = renderizar(modelo.id, cliente, AGORA).includes(`${'_'.repeat(38)}\n${cliente.cliente}`);
      const falta = (valores: Readonly<Record<string, string>>) =>
        faltamEm(modelo, valores).includes('quem assina pelo cliente');
      // Holds in both directions: a model where the client signs must ask for the signer, and one
      // where he does not must stay silent. The id is compared along with the answer only so that
      // a failure names the model.
      expect([modelo.id, falta(cliente)]).toEqual([modelo.id, assina]);
      // Naming the representative is enough; his cargo and CPF are not needed to settle who signs.
      expect(falta({ ...cliente, representante: 'Eva Reis' })).toBe(false);
    }
  }
});

/**
 * One party with the usual particulars, to be followed in the cases by a second one.
 */
const RUI = 'Rui Reis, brasileiro, casado, CPF nº 1';
// The names are picked out of free text. Commas inside "Silva, Souza & Cia. Ltda." do not end the
// name, and particulars or address lines after a name start no new party. In "Rui Reis e Eva Reis,
// brasileiros, casados" the plural shows two people, who get two lines; without particulars the
// same words stay on one line and raise the reminder. A short entry such as Serasa counts as a
// party after a semicolon, while Brasileiro or Centro does not.
test.each([
  ['Banco S.A., CNPJ nº 1, neste ato representado por Rui Reis, CPF nº 2', ['Banco S.A.']],
  ['Silva, Souza & Cia. Ltda., CNPJ nº 1', ['Silva, Souza & Cia. Ltda.']],
  ['RUI REIS, BRASILEIRO, CASADO, CPF 1', ['RUI REIS']],
  ['Rui Costa e Silva Neto (CPF 1)', ['Rui Costa e Silva Neto']],
  ['Rui Reis\nRua B, 2\nSantos/SP', ['Rui Reis']],
  ['Rui Reis, brasileiro; residente na Rua\nAcácias, 2; CEP 3', ['Rui Reis']],
  [`${RUI};\nEva Reis, brasileira, CPF nº 2.`, ['Rui Reis', 'Eva Reis']],
  [`${RUI}\nEva Reis, brasileira, CPF nº 2`, ['Rui Reis', 'Eva Reis']],
  [`a) ${RUI}; e b) Souza & Filhos Ltda., CNPJ nº 2`, ['Rui Reis', 'Souza & Filhos Ltda.']],
  ['Rui Reis e Eva Reis, brasileiros, casados, CPF 1 e CPF 2', ['Rui Reis', 'Eva Reis']],
  ['Rui Reis; Brasileiro; Pedreiro; CPF 1; Rua B, 2; Centro', ['Rui Reis']],
  ['Rui Reis, Engenheiro Civil, CPF 1; Serasa', ['Rui Reis', 'Serasa']],
  [`${RUI}; Empresa Brasileira de Correios, CNPJ 2`, ['Rui Reis', 'Empresa Brasileira de Correios']],
  [`${RUI}; Serasa; CNPJ 2; Rua A; Centro`, ['Rui Reis', 'Serasa']],
  [`${RUI}; Serasa; inscrita no CNPJ 2; Acme; pessoa jurídica; CNPJ 3`, ['Rui Reis', 'Serasa', 'Acme']],
  // Where a line may be wanting, the drafter is told.
  [`${RUI}, e Eva Reis, CPF nº 2`, ['Rui Reis'], true],
  ['Rui Reis e Eva Reis', ['Rui Reis e Eva Reis'], true],
])('"%s" signs by name', (parteContraria, nomes, faltaAlguem = false) => {
  const valores = { ...ANA, parteContraria, advogado: 'Helena' };
  const linhas = renderizar('distrato', valores, AGORA).split(/_{38}\n/);
  // The first two pieces are the document and the client's line. The opponents follow in the order
  // in which they were written, and the lawyer is last.
  expect(linhas.slice(2).map((linha) => linha.trim())).toEqual([...nomes, 'Helena']);
  const distrato = modelos.find(({ id }) => id === 'distrato')!;
  // The reminder has to appear in the marked cases and stay away in all the others, so that it is
  // not raised for entries that were read in full.
  expect(pendenciasDe(distrato, valores).some((frase) => frase.startsWith('Há mais gente'))).toBe(faltaAlguem);
});

// Offices and public bodies take the article, people and companies do not: "do Reitor da UFF", but
// "de Rui de Sá". The first word alone does not decide, since União Federal gives "da" while União
// Química S/A keeps "de", and Presidente Prudente Alimentos Ltda. is a company. An ordinal carries
// the gender: 5ª gives da, 1º gives do, and the 3 of 3R Petróleo is no ordinal. With por the
// results are pelo and pela.
test.each([
  ['contra ato de', 'Reitor da UFF', 'contra ato do Reitor da UFF'],
  ['contra ato de', 'Pró-Reitora de Ensino', 'contra ato da Pró-Reitora de Ensino'],
  ['contra ato de', 'MM. Juiz da 1ª Vara', 'contra ato do MM. Juiz da 1ª Vara'],
  ['contra ato de', 'Superior Tribunal de Justiça', 'contra ato do Superior Tribunal de Justiça'],
  ['contra ato de', 'Diretor da Luz S.A.', 'contra ato do Diretor da Luz S.A.'],
  ['contra ato de', 'Rui de Sá', 'contra ato de Rui de Sá'],
  ['contra ato de', '5ª Vara Criminal de Santos', 'contra ato da 5ª Vara Criminal de Santos'],
  ['contra ato de', '11ª Câmara de Direito Criminal', 'contra ato da 11ª Câmara de Direito Criminal'],
  ['contra ato de', '1º Delegado de Polícia', 'contra ato do 1º Delegado de Polícia'],
  ['contra ato de', 'TJSP', 'contra ato do TJSP'],
  ['em face de', '3R Petróleo S.A.', 'em face de 3R Petróleo S.A.'],
  ['em face de', 'MPD Engenharia', 'em face de MPD Engenharia'],
  ['promovida por', 'Justiça Pública', 'promovida pela Justiça Pública'],
  ['em face de', 'Presidente Prudente Alimentos Ltda.', 'em face de Presidente Prudente Alimentos Ltda.'],
  ['em face de', 'União Química S/A, CNPJ 1', 'em face de União Química S/A, CNPJ 1'],
  ['em face de', 'União Federal', 'em face da União Federal'],
  ['em face de', 'INSS e Banco Exemplo S.A.', 'em face do INSS e Banco Exemplo S.A.'],
  ['promovida por', 'Massa Falida de Acme Ltda.', 'promovida pela Massa Falida de Acme Ltda.'],
])('"%s" goes on to "%s"', (palavras, nome, juntos) => expect(ligar(palavras, nome)).toBe(juntos));

/**
 * The lawsuit as the office has it on record, apart from what is typed into a form.
 */
const PROCESSO = { juizo: '3ª Vara Criminal', numero: '00012347220248190001' };
/**
 * The 20 digits of the number above, grouped 7-2.4.1.2.4 as courts write them.
 */
const CNJ = '0001234-72.2024.8.19.0001';
// A court fit to receive the document becomes the addressee, with the article its name needs. For
// an appeal to a higher court, "1ª Vara" is only the court of origin and goes on a line below,
// while "5ª Câmara Cível" is addressed itself. The two cases of habeas_corpus differ in the
// lawsuit: a court equal to the recorded one is the origin, another one is the addressee. An
// authority keeps its own heading, and a traffic defence mentions the lawsuit merely as related.
test.each([
  ['apelacao_civel', '1a Vara Cível', `AO JUÍZO DA 1ª VARA CÍVEL\n\nProcesso nº ${CNJ}`],
  ['apelacao_civel', 'Segundo Juizado Especial', `AO JUÍZO DO SEGUNDO JUIZADO ESPECIAL\n\nProcesso nº ${CNJ}`],
  ['apelacao_civel', 'II Juizado Especial Cível', `AO JUÍZO DO II JUIZADO ESPECIAL CÍVEL\n\nProcesso nº ${CNJ}`],
  ['apelacao_civel', 'Comarca de Santos', `AO JUÍZO COMPETENTE\nComarca de Santos\n\nProcesso nº ${CNJ}`],
  ['apelacao_civel', 'Ao Juízo da 1ª Vara', `AO JUÍZO DA 1ª VARA\n\nProcesso nº ${CNJ}`],
  ['agravo_instrumento', '1ª Vara', `AO TRIBUNAL COMPETENTE\nJuízo de origem: 1ª Vara\n\nProcesso de origem nº ${CNJ}`],
  ['agravo_instrumento', '5ª Câmara Cível', `À 5ª CÂMARA CÍVEL\n\nProcesso de origem nº ${CNJ}`],
  ['embargos_execucao', '1ª Vara', `AO JUÍZO DA 1ª VARA\n\nDistribuição por dependência ao processo nº ${CNJ}`],
  ['defesa_previa_transito', '1ª Vara', `À AUTORIDADE DE TRÂNSITO\n\nProcesso judicial relacionado nº ${CNJ}, 1ª Vara`],
  ['requerimento_beneficio', 'Agência Centro', 'AO INSTITUTO NACIONAL DO SEGURO SOCIAL (INSS)\nAgência Centro\n\n'],
  ['habeas_corpus', PROCESSO.juizo, 'AO TRIBUNAL COMPETENTE\nJuízo de origem: 3ª Vara Criminal\n\n'],
  ['habeas_corpus', '1ª Vara Criminal', 'AO JUÍZO DA 1ª VARA CRIMINAL\n\n'],
])('%s for "%s" goes to whoever may receive it', (id, juizo, cabecalho) => {
  // The court comes from the form and from the lawsuit at once, so the cases also show that the
  // typed one is printed where the two differ.
  const texto = renderizar(id, { ...ANA, juizo, numero: PROCESSO.numero }, AGORA, { processo: PROCESSO });
  expect(texto.slice(0, cabecalho.length)).toBe(cabecalho);
});

test.each([
  ['resposta_acusacao', { parteContraria: 'Ministério Público' }, /na ação penal promovida pelo Ministério Público,/],
  ['mandado_seguranca', { parteContraria: 'o Diretor do Foro' }, /contra ato do Diretor do Foro,/],
  ['inicial_beneficio', { parteContraria: 'INSS.' }, /em face do INSS\.?,/],
  [
    'contestacao_civel',
    { fundamentos: 'a', preliminares: 'b' },
    /\nI — DAS QUESTÕES PRELIMINARES\nB\.\n\nII — DAS RAZÕES/,
  ],
  ['peticao_inicial', { procedimento: 'a' }, /\nDO CABIMENTO E DOS REQUISITOS\nA\.\n/],
  ['peticao_inicial', { valorCausa: 'R$ 12.500,00' }, /\nDá-se à causa o valor de R\$ 12\.500,00\.\n/],
  ['habeas_corpus', { tutelaUrgencia: 'a', pedidoLiminar: 'b' }, /\nDA MEDIDA LIMINAR\nA\.\nB\.\n/],
  ['embargos_declaracao', { razoesReforma: 'a' }, /\nI — DAS RAZÕES DOS EMBARGOS\nA\.\n/],
  ['recibo', { valor: '1.500,00' }, /\nVALOR\nR\$ 1\.500,00\.\n[\s\S]*quitação do valor acima\./],
  ['recibo', { valor: 'R$ 1.500,00' }, /\nVALOR\nR\$ 1\.500,00\.\n/],
  ['peticao_inicial', { valorCausa: '250000' }, /\nDá-se à causa o valor de R\$ 250\.000,00\.\n/],
  ['peticao_inicial', { valorCausa: '250000.50' }, /\nDá-se à causa o valor de R\$ 250\.000,50\.\n/],
  [
    'peticao_inicial',
    { valorCausa: '12.500 (art. 292)' },
    /\nDá-se à causa o valor de R\$ 12\.500,00 \(art\. 292\)\.\n/,
  ],
  ['peticao_inicial', { valorCausa: '12 parcelas vencidas' }, /\n12 parcelas vencidas\.\n/],
  ['peticao_inicial', { valorCausa: '2,5 salários mínimos' }, /\n2,5 salários mínimos\.\n/],
  // Of several amounts nobody knows which is the lawsuit's.
  [
    'peticao_inicial',
    { valorCausa: '10.000,00 de horas\n12.000,00 no total' },
    /\n10\.000,00 de horas\n12\.000,00 no total\.\n/,
  ],
  [
    'peticao_inicial',
    { valorCausa: 'R$ 10,00 (horas), R$ 2,00 (FGTS)' },
    /\nR\$ 10,00 \(horas\), R\$ 2,00 \(FGTS\)\.\n/,
  ],
  ['peticao_inicial', { valorCausa: '10.000 de horas; 2.000 de FGTS' }, /\n10\.000 de horas; 2\.000 de FGTS\.\n/],
  ['peticao_inicial', { valorCausa: 'R$ 50.000,00; art. 292 do CPC' }, /de R\$ 50\.000,00; art\. 292 do CPC\.\n/],
  ['peticao_inicial', { valorCausa: '12.000,00 (10.000,00 + 2.000,00)' }, /de R\$ 12\.000,00 \(10/],
  ['peticao_inicial', { valorCausa: '40 (quarenta) salários mínimos' }, /\n40 \(quarenta\) salários mínimos\.\n/],
  ['peticao_inicial', { valorCausa: '12 (doze) aluguéis' }, /\n12 \(doze\) aluguéis\.\n/],
  ['peticao_inicial', { valorCausa: '1000 (mil) reais' }, /de R\$ 1\.000,00 \(mil\) reais\.\n/],
  [
    'peticao_inicial',
    { valorCausa: '500 (quinhentos reais) para efeitos fiscais' },
    /de R\$ 500,00 \(quinhentos reais\) p/,
  ],
  ['recibo', { valor: '1.234.567,89' }, /\nR\$ 1\.234\.567,89\.\n/],
  ['recibo', { valor: '1500' }, /\nVALOR\nR\$ 1\.500,00\.\n/],
  ['peticao_inicial', { pedidos: 'citação do réu\njuros' }, /requer:\nCitação do réu\nJuros\.\n/],
  ['peticao_inicial', { fatos: 'contratou com o\nréu' }, /\nContratou com o\nréu\.\n/],
  [
    'substabelecimento_reserva',
    { cliente: 'Espólio de Rui Reis' },
    /, os poderes conferidos pelo Espólio de Rui Reis,/,
  ],
  ['recibo', {}, /^(?![\s\S]*(?:VALOR|quitação))/],
  ['recibo', { ...ACME, representante: 'Rui', representantePoderes: 'ata da Acme S.A.' }, /a ata da Acme S\.A\.\n/],
  ['hipossuficiencia', ACME, /\nA parte declarante afirma, [\s\S]*documentos contábeis anexos\./],
])('%s with %j', (id, valores, texto) => expect(renderizarEm(id, valores)).toMatch(texto));

test('the page gets a title, a text and what it lacks, or the reason why not', async () => {
  // The handler reads only the address and the e-mail of the settings. The cast spares the test
  // the other fields, and the e-mail is left undefined.
  const { criarMinuta } = atendentesDeModelos({
    escritorio: { configuracao: () => ({ enderecoPerfil: '' }) as never },
  });
  // The handler throws at once instead of returning a promise. The async wrapper turns that into a
  // rejection, which the last two expectations need.
  const pedir = async (...argumentos: unknown[]) => criarMinuta({ janela: 1 }, argumentos[0], PROCESSO, argumentos[1]);
  // The value is filled in, so only the other two blanks of the receipt are named, and they are
  // enough to mark the text as incomplete.
  expect(await pedir('recibo', { ...ANA, valor: '1' })).toEqual({
    titulo: 'Recibo de honorários',
    texto: expect.stringMatching(/^RECIBO/),
    pendencias: ['Ainda falta: a forma e a data do pagamento, a que se refere.'],
    incompleta: true,
  });
  // ANA has neither court nor number: both reach the text from the lawsuit that the wrapper passes
  // along.
  expect((await pedir('acordo_judicial', ANA)).texto).toContain(`AO JUÍZO DA 3ª VARA CRIMINAL\n\nProcesso nº ${CNJ}`);
  // The form is checked before the model is looked up, and null is no form, whereas a form without
  // entries would get past this point.
  await expect(pedir('recibo', null)).rejects.toThrow('Preencha o formulário do modelo');
  await expect(pedir('outro', ANA)).rejects.toThrow('Este modelo não existe mais');
});

// Leaving this field blank is a choice and must not show up among the reminders, even though the
// model offers it.
test('an injunction that nobody asks for is not missing', () =>
  expect(modelos.find(({ id }) => id === 'habeas_corpus')!.forma.essenciais).not.toHaveProperty('pedidoLiminar'));

// A key of essenciais without a field on the form would be reported as missing forever, as nobody
// could fill it in.
test('what is said to be missing is a field of the form', () => {
  for (const { id, forma } of modelos) {
    const oferecidos = campos(id).map((campo) => campo.id);
    // The id given as the second argument is the message of a failure, since the loop runs through
    // the whole catalogue in one test.
    expect(
      Object.keys(forma.essenciais).filter((campo) => !oferecidos.includes(campo)),
      id,
    ).toEqual([]);
  }
});
