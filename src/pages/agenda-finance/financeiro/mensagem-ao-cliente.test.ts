/*
 * Pins down what a client may be told about a lawsuit. The tables run court wording through the
 * glosses, once for names that earn a sentence and once for names that must earn none. The other
 * tests choose the recipient, build whole messages and compare their lines and warnings, so a
 * change of wording, order or blank lines in the message shows up here. Nothing touches the page
 * or the disk: the clients, lawsuits and news are small objects built in place.
 */
import { expect, test } from 'vitest';
import type { Movimentacao, SituacaoProcesso } from '../../../shared/research/pesquisa.js';
import type { Cliente } from '../../../shared/store/clientes.js';
import type { Processo } from '../../../shared/store/processos.js';
import { VestorinStatusCliente } from './mensagem-ao-cliente.js';

const { acharCliente, fmtData, gerarMensagem, glosaMovimento } = VestorinStatusCliente;

/**
 * Fragments of a gloss, as the table below looks for a part of the sentence and not for the whole.
 */
const DOCUMENTO = 'um documento foi juntado aos autos';
const CUMPRIMENTO = 'a fase agora é de cumprir o que foi decidido';

// Many rows hold the order of the patterns in place. A "Juntada" that names a repetitive appeal
// must count as a document, not as a suspension, and "Pedido de Extinção Juntada" must meet the
// document pattern before the one for things merely asked for. "Intimação eletrônica - Sentença"
// names two events, and the ruling wins.
test.each([
  ['Suspensão por Recurso Especial Repetitivo', 'aguardando um tribunal superior'],
  ['Processo Suspenso', 'temporariamente parado'],
  ['Transitado em Julgado em 02/02/2026', 'não cabe mais recurso'],
  ['Conclusos para decisão', 'com o juiz para análise'],
  ['Conclusão', 'com o juiz para análise'],
  ['Autos com Juiz para Sentença', 'com o juiz para análise'],
  ['Acórdão publicado', '(acórdão)'],
  ['Expedida/certificada a intimação eletrônica - Sentença', '(sentença)'],
  ['Execução/Cumprimento de Sentença Iniciada (o)', CUMPRIMENTO],
  ['Evoluída a classe de PROCEDIMENTO COMUM para CUMPRIMENTO DE SENTENÇA', CUMPRIMENTO],
  ['Audiência de conciliação designada', 'há uma audiência'],
  ['Audiência de instrução realizada', 'houve uma audiência'],
  ['Expedição de intimação', '(intimação)'],
  ['Confirmada a intimação eletrônica', '(intimação)'],
  ['Citado o réu', 'a parte ré foi formalmente comunicada'],
  ['Juntada de Petição de Recurso Especial Repetitivo', DOCUMENTO],
  ['Pedido de Extinção Juntada', DOCUMENTO],
  ['Redistribuição por Sorteio', 'distribuído a uma vara'],
  ['Arquivado definitivamente', 'o processo foi arquivado'],
  ['Interposto agravo', 'há um recurso em tramitação'],
  ['Remetido Recurso Eletrônico ao Tribunal de Justiça', 'há um recurso em tramitação'],
])('%s tells the client: %s', (nome, parte) => expect(glosaMovimento(nome)).toContain(parte));

// An empty gloss has two sources: a pattern that answers with nothing, or no match at all.
// "Audiência de conciliação cancelada" is stopped by the first pattern before the hearing ones see
// it, while "Inconclusivo" matches none, since "conclus" must begin a word. A new pattern has to
// leave all of these empty.
test.each([
  // Denied or undone.
  'Indeferida a petição inicial',
  'Conhecido o recurso de Maria e não-provido',
  'Negado seguimento ao recurso',
  'Homologada a desistência do recurso',
  'Audiência de conciliação cancelada',
  'Pedido de arquivamento indeferido',
  'Suspensão do processo indeferida',
  'Anulada a sentença',
  'Sentença reformada em parte',
  'Mantida a sentença. Intimação das partes',
  'Cancelada a Distribuição',
  'Certidão de não trânsito em julgado',
  'Citação não realizada',
  'Mandado de citação devolvido não cumprido',
  'Levantamento do sobrestamento',
  'Término do sobrestamento',
  'Retomada do curso do processo suspenso',
  'Processo dessobrestado',
  'Arquivamento do agravo de instrumento',
  'Desarquivamento dos autos',
  // Still to come.
  'Determinada a citação',
  'Determinada a emenda à petição inicial',
  'Expedição de mandado de citação',
  'Decorrido prazo para recurso',
  'Remessa dos autos para aguardar Repercussão Geral',
  'Processo encaminhado para sentença',
  // About something else that it names.
  'Embargos de declaração opostos contra a sentença',
  'Extinta a execução ou o cumprimento da sentença',
  'Impugnação ao cumprimento de sentença',
  'Liquidação de sentença',
  'Conclusão da perícia',
  'Processo encaminhado para a Distribuição de Recursos',
  'Inconclusivo',
  '',
])('"%s" is left to the lawyer', (nome) => expect(glosaMovimento(nome)).toBe(''));

const cliente = (id: string, nome: string) => ({ id, nome, telefone: '(21) 99999-0000' }) as Cliente;
/**
 * The lower case and the double space are deliberate: the name must still match "Maria da Silva".
 * The overrides are spread last, so a test states only the fields it cares about.
 */
const processo = (mais: Partial<Processo>) =>
  ({ numero: '', cliente: 'maria  da silva', area: '', status: '', responsavel: '', ...mais }) as Processo;

test('a message goes to the linked client, or to the only one of that name', () => {
  const marias = [cliente('1', 'Maria da Silva'), cliente('2', 'Maria da Silva'), cliente('3', 'João')];
  // Two clients share the name, so neither is chosen; without the first of them, the next line
  // finds number 2. A link by id settles it even among namesakes, and two empty names don't count
  // as a match.
  expect(acharCliente(marias, processo({}))).toBeUndefined();
  expect(acharCliente(marias.slice(1), processo({}))?.id).toBe('2');
  expect(acharCliente(marias, processo({ clienteId: '1' }))?.id).toBe('1');
  expect(acharCliente([cliente('4', '')], processo({ cliente: '' }))).toBeUndefined();
});

test('what is missing stays out of the message and is told to the lawyer', () => {
  // No client at all: the greeting falls back to the name in the lawsuit, and the internal number
  // 42 is padded to six digits. The empty area leaves no line behind.
  const { mensagem, avisos } = gerarMensagem(processo({ numeroInterno: 42 }), undefined);
  expect(mensagem.split('\n')).toEqual([
    'Olá, maria! Passando para atualizar você sobre o seu processo.',
    '',
    'Processo: nº interno 000042',
    '',
    'No momento não há novidades neste processo.',
    '',
    'Assim que houver uma novidade importante, aviso você por aqui. Qualquer dúvida, pode me chamar.',
    '',
    '— (assine aqui)',
  ]);
  // Three words are enough to tell the warnings apart and to fix their order: telephone, news,
  // signature.
  expect(avisos.map((aviso) => aviso.split(' ').slice(0, 3).join(' '))).toEqual([
    'O cliente está',
    'Nada se sabe',
    'O processo está',
  ]);
});

// "Maria de Sá" ends like a company's "S.A.", and only the 11 digits of her document make her a
// person. With 14 digits "Aurora Engenharia" is a company without any suffix. "Espólio" keeps the
// whole name in spite of its 11 digits, and the final stop of "Ltda." goes before the exclamation
// mark.
test.each([
  [{ nome: 'Construtora Aurora Ltda.' }, 'Construtora Aurora Ltda'],
  [{ nome: 'Aurora Engenharia', documento: '11.222.333/0001-81' }, 'Aurora Engenharia'],
  [{ nome: 'Tiago Costa', documento: '529.982.247-25' }, 'Tiago'],
  [{ nome: 'Maria de Sá', documento: '529.982.247-25' }, 'Maria'],
  [{ nome: 'Espólio de Rui Costa', documento: '529.982.247-25' }, 'Espólio de Rui Costa'],
])('a message to %j greets %s', (quem, nome) =>
  expect(gerarMensagem(processo({}), quem).mensagem).toMatch(`Olá, ${nome}! Passando`),
);

test("the office's own label isn't taken for news of the court", () => {
  // The client has a telephone, so the warning about missing news comes first in the list.
  const { mensagem, avisos } = gerarMensagem(processo({ status: 'Inicial' }), cliente('1', 'Maria'));
  expect([mensagem.includes('Situação atual: Inicial'), avisos[0]]).toEqual([
    true,
    expect.stringContaining('Nada se sabe'),
  ]);
});

/**
 * The date's default replaces only a missing argument: an empty string stays empty, which the last
 * row below uses to get a movement without a date.
 */
const noticias = (codigo: string, rotulo: string, leigo: string, nome: string, data = '2025-03-12T10:00:00Z') => ({
  situacao: { codigo, rotulo, leigo } as SituacaoProcesso,
  ultimoMovimento: { nome, data } as Movimentacao,
});

// In the first row the situation explains the suspension, so the movement's own gloss is dropped.
// In the second the filing away gets no gloss, because the situation says the lawsuit continues.
// In the third the situation has no plain words, and the movement supplies them after its own
// line.
test.each([
  [
    noticias('suspenso', 'Suspenso', 'o processo está parado', 'Processo Suspenso'),
    [
      'Situação do processo: Suspenso.',
      'Em termos simples: o processo está parado.',
      'Andamento mais recente: 12/03/2025 — Processo Suspenso',
    ],
  ],
  // What was put away is its appeal: below it goes on.
  [
    noticias('cumprimento', 'Em cumprimento de sentença', 'a fase agora é de cumprir', 'Arquivado definitivamente'),
    [
      'Situação do processo: Em cumprimento de sentença.',
      'Em termos simples: a fase agora é de cumprir.',
      'Andamento mais recente: 12/03/2025 — Arquivado definitivamente',
    ],
  ],
  [
    noticias('andamento', 'Em andamento', '', 'Conclusos para decisão', ''),
    [
      'Situação do processo: Em andamento.',
      'Andamento mais recente: Conclusos para decisão',
      'Em termos simples: o processo está com o juiz para análise.',
    ],
  ],
])('what happened is explained once, and never against the lawsuit’s situation: %j', (novas, linhas) => {
  const dados = processo({ numero: '0801234-05.2026.8.26.0100', area: 'Civil', responsavel: 'Helena Prado' });
  const { mensagem, avisos, telefone } = gerarMensagem(dados, cliente('1', 'Maria da Silva'), novas);
  // Cuts the greeting with its blank line, and the last four lines: blank, closing sentence,
  // blank, signature.
  expect(mensagem.split('\n').slice(2, -4)).toEqual([
    'Processo: nº 0801234-05.2026.8.26.0100',
    'Área: Civil',
    '',
    ...linhas,
  ]);
  expect([avisos, telefone, mensagem.split('\n').at(-1)]).toEqual([[], '(21) 99999-0000', '— Helena Prado']);
});

// A date already written with slashes loses what follows it, and text that is no date is only
// trimmed.
test.each([
  ['12/03/2025 às 10h', '12/03/2025'],
  [' ontem ', 'ontem'],
  [undefined, ''],
])('the date %j reads %j', (data, texto) => expect(fmtData(data)).toBe(texto));
