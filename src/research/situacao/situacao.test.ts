/*
 * Pins what identificar reads from a lawsuit's movements and labels, and when sobrestamento sees a
 * stay in a precedent's name. The tables give one name at a time and compare its code or phase;
 * the later tests combine movements, labels, complements and the lawsuit's number, where dates and
 * rank decide. Names keep their accents and capitals, while the patterns in regras.ts are written
 * without them, so the cases also hold the text to being normalised before it is matched. Rows
 * there are read in order, and moving one or widening its pattern can change a result here.
 */
import { expect, test } from 'vitest';
import type { Movimentacao } from '../../shared/research/pesquisa.js';
import { identificar, sobrestamento } from './situacao.js';

/**
 * The date only matters where several movements meet, so cases with a single one leave it out. The
 * extra fields are spread last and may therefore replace the name or date too.
 */
const movimento = (nome: string, data = '2024-03-10', mais?: Partial<Movimentacao>): Movimentacao => ({
  nome,
  data,
  ...mais,
});
/** Movements from the newest to the oldest, a day apart. */
const emOrdem = (...nomes: string[]) => nomes.map((nome, indice) => movimento(nome, `2024-03-${20 - indice}`));

// Each name stands alone, so nothing older can supply the code, and "andamento" is what remains
// when the name ends or stays nothing. Many rows are near twins that guard one detail of a
// pattern. A class changed "para CUMPRIMENTO DE SENTENÇA" counts while one changed from it
// doesn't, because the pattern wants those words after "para". A withdrawal "da Ação" ends the
// lawsuit, but a lookahead keeps out the one "do Recurso". "Provisoramente" still matches, as the
// pattern stops at "provisor", and its row must stay before the plain "arquivad", which would
// match as well.
test.each([
  ['Distribuído por sorteio', 'andamento'],
  ['Sentença proferida', 'sentenciado'],
  ['Julgado procedente em parte o pedido', 'sentenciado'],
  ['Transitado em Julgado em 02/02/2024', 'transitado'],
  ['Arquivado Definitivamente', 'arquivado'],
  ['Remetidos os Autos ao Arquivo Provisório', 'arquivado_prov'],
  ['Desarquivamento', 'andamento'],
  ['Levantada a Suspensão', 'andamento'],
  ['Encerrado o sobrestamento', 'andamento'],
  ['Levantada a Causa Suspensiva ou de Sobrestamento dos Autos', 'andamento'],
  ['Recebidos os autos do Tribunal de Justiça', 'andamento'],
  ['Remetidos os autos ao STJ (recurso especial)', 'recurso'],
  ['Remetidos os Autos (em grau de recurso) para o Tribunal de Justiça', 'recurso'],
  ['Remetidos os Autos (em grau de recurso) para TRF5', 'recurso'],
  ['Remetidos os Autos (em grau de recurso) de 6ª Vara Federal Cível da SJDF para Vice Presidência', 'recurso'],
  ['Remetidos os autos para ao TJMA', 'recurso'],
  ['Remetidos os autos para a Contadoria do TJDFT', 'andamento'],
  ['Processo migrado para o sistema eproc', 'migrado'],
  ['Classe retificada de PROCEDIMENTO COMUM CÍVEL (7) para CUMPRIMENTO DE SENTENÇA (156)', 'cumprimento'],
  ['Classe retificada de CUMPRIMENTO DE SENTENÇA (156) para PROCEDIMENTO COMUM CÍVEL (7)', 'andamento'],
  ['Recurso Especial Repetitivo', 'sobrestado_stj'],
  ['Incidente de Resolução de Demandas Repetitivas', 'sobrestado_irdr'],
  ['Suspensão ou Sobrestamento', 'suspenso'],
  ['Migração para outro sistema', 'migrado'],
  ['Extinção da Execução ou do Cumprimento da Sentença', 'extinto'],
  ['Execução/Cumprimento de Sentença Iniciada (o)', 'cumprimento'],
  ['Remetido Recurso Eletrônico ao Tribunal de Justiça', 'recurso'],
  ['Evoluída a classe de Procedimento Comum para Cumprimento de Sentença', 'cumprimento'],
  ['Deferido o processamento da recuperação judicial', 'rj_processamento'],
  ['Decretada a falência', 'falencia'],
  ['Indeferimento da petição inicial', 'extinto'],
  // The national table's whole names of three ends, and a court's own spelling.
  ['Definitivo', 'arquivado'],
  ['Provisório', 'arquivado_prov'],
  ['Cancelamento de Distribuição', 'cancelado'],
  ['Arquivado Provisoramente', 'arquivado_prov'],
  ['Arquivados os autos provisoriamente', 'arquivado_prov'],
  ['Julgados procedentes os pedidos', 'sentenciado'],
  ['Julgado(s) improcedente(s) o(s) pedido(s) de FULANO', 'sentenciado'],
  ['Juntada de petição de recurso especial repetitivo', 'andamento'],
  // Words that look like a situation and aren't one.
  ['Concedido efeito suspensivo ao recurso', 'andamento'],
  ['Indeferido o processamento da recuperação judicial', 'andamento'],
  ['Deferido o processamento do inventário', 'andamento'],
  ['Indeferida a suspensão do processo', 'andamento'],
  ['Julgamento convertido em diligência', 'andamento'],
  ['Anulada a sentença de mérito', 'andamento'],
  ['Rejeitada a alegação de extinção da dívida', 'andamento'],
  ['Indeferida a extinção do processo', 'andamento'],
  ['Julgamento Virtual Iniciado', 'andamento'],
  ['Homologada a Desistência do Recurso', 'andamento'],
  ['Homologada a Desistência da Ação', 'extinto'],
  ['Indeferida a inicial e extinto o processo', 'extinto'],
  // A refusal voids its own act alone.
  ['Transitado em Julgado - Negado Provimento', 'transitado'],
  ['Arquivado Definitivamente - Rejeitada a denúncia', 'arquivado'],
  ['Baixa Definitiva - Negado seguimento ao recurso', 'baixado'],
  ['Rejeitados os embargos e extinta a execução', 'extinto'],
  ['Rejeitada a preliminar e julgada procedente a ação', 'sentenciado'],
  ['Julgado procedente o pedido e rejeitada a reconvenção', 'sentenciado'],
  ['Rejeitados os embargos e mantida a decisão', 'andamento'],
  ['Indeferido o pedido de extinção e arquivamento', 'andamento'],
  // So does what ends something beside the lawsuit.
  ['Arquivado o processo físico, prossegue em meio eletrônico', 'andamento'],
  ['Arquivamento do agravo de instrumento', 'andamento'],
  ['Cancelada a distribuição do recurso', 'andamento'],
  ['Arquivados os autos em apenso', 'andamento'],
  ['Arquivado Definitivamente - Processo físico, caixa 33', 'arquivado'],
  ['Arquivados os autos e apensos', 'arquivado'],
  ['Cancelada a distribuição', 'cancelado'],
  ['Término do sobrestamento', 'andamento'],
  ['Processo retirado do sobrestamento', 'andamento'],
  ['Retomada do curso do processo suspenso', 'andamento'],
  ['Processo dessobrestado', 'andamento'],
  ['Retirado de pauta. Processo suspenso', 'suspenso'],
  // The national table's whole names of ends without a decision on the merits.
  ['Sem Resolução de Mérito', 'extinto'],
  ['Desistência', 'extinto'],
  ['Abandono da causa', 'extinto'],
])('the movement "%s" means %s', (nome, codigo) =>
  expect(identificar({ movimentos: [movimento(nome)] })?.codigo).toBe(codigo),
);

// The preposition decides: files received "do" tribunal have come back, files received "pelo"
// tribunal have arrived there, yet "devolvidos pelo" is a return again. The last row names the
// tribunal only as the owner of an office, so it reverses nothing and the older remittance still
// holds.
test.each([
  ['Recebidos os autos do TRF5', 'andamento'],
  ['Devolvidos os autos pelo TRF1', 'andamento'],
  ['Recebidos os autos pelo Tribunal de Justiça', 'recurso'],
  ['Recebidos os autos pelo TRF5', 'recurso'],
  ['Recebidos os autos pela secretaria, vindos do Tribunal de Justiça', 'andamento'],
  ['Recebidos os autos da Contadoria do TJDFT', 'recurso'],
])('after a lawsuit went up on appeal, "%s" means %s', (nome, codigo) => {
  // "Remessa" alone doesn't tell where the files go. The appeal stands only in the complement, so
  // the rows that expect "recurso" need complements to be read along with the name.
  const remessa = movimento('Remessa', '2024-03-01', { complementos: ['motivo_da_remessa: em grau de recurso'] });
  expect(identificar({ movimentos: [movimento(nome), remessa] })?.codigo).toBe(codigo);
});

test('an appeal that is over is no lawsuit that is over, unless it had ended below', () => {
  const codigo = (numero: string, ...deBaixo: string[]) => {
    // Dated after everything that emOrdem makes, so this is the newest movement in each case. Were
    // its grade ignored, "baixado" would win every time.
    const baixa = { ...movimento('Baixa Definitiva', '2024-04-01'), grau: 'G2' };
    return identificar({ numero, movimentos: [baixa, ...emOrdem(...deBaixo)] })?.codigo;
  };
  const numero = '00012347220248190001';
  // With the appeal over, the remittance no longer means "recurso", and the older sentence doesn't
  // bring back "sentenciado" either.
  expect(codigo(numero, 'Remetidos os autos ao Tribunal', 'Sentença')).toBe('andamento');
  expect(codigo(numero, 'Cumprimento de sentença iniciado', 'Remetidos os autos ao Tribunal')).toBe('cumprimento');
  expect(codigo(numero, 'Arquivado definitivamente', 'Remetidos os autos ao Tribunal')).toBe('arquivado');
  // With nothing below it, the closing on appeal is all that is known, and it stands.
  expect(codigo(numero)).toBe('baixado');
  // Only the last four digits differ from the number above, 0000 in place of 0001. Here the
  // closing ends the lawsuit although an older movement lies below it.
  expect(codigo('00012347220248190000', 'Distribuído')).toBe('baixado');
});

test('a strong label wins over movements, a generic one yields to them, an attribute says nothing', () => {
  // The second value tells which evidence decided: a label, a movement ("andamento", not to be
  // confused with the code of the same name) or the default. A null result passes through, so that
  // a case can expect none.
  const codigo = (etiqueta: string, ...nomes: string[]) => {
    const situacao = identificar({ etiquetas: [etiqueta], movimentos: emOrdem(...nomes) });
    return situacao && [situacao.codigo, situacao.base];
  };
  expect(codigo('EXTINTO', 'Desarquivamento')).toEqual(['extinto', 'etiqueta']);
  // Label and movement lead to the same code here, so only the base shows that the movement won.
  expect(codigo('Em andamento', 'Desarquivamento')).toEqual(['andamento', 'andamento']);
  expect(codigo('MOVIMENTO', 'Sentença proferida')).toEqual(['sentenciado', 'andamento']);
  // A filed petition is routine and says nothing of the situation, which leaves the generic label
  // as the only evidence.
  expect(codigo('MOVIMENTO', 'Juntada de Petição')).toEqual(['andamento', 'etiqueta']);
  expect(codigo('Sobrestado - Recurso Especial Repetitivo')).toEqual(['sobrestado_stj', 'etiqueta']);
  // The label patterns ask for a word boundary before "arquivad", so "Desarquivado" isn't taken
  // for an archived lawsuit. No row fits it, and the default remains.
  expect(codigo('Desarquivado', 'Despacho')).toEqual(['andamento', 'padrao']);
  expect(codigo('Tramitação prioritária')).toBeNull();
  // The same label without movements gave null above. One movement is enough for the default
  // situation, and the label then shows up as priority.
  expect(identificar({ etiquetas: ['Tramitação prioritária'], movimentos: emOrdem('Despacho') })).toMatchObject({
    prioridade: true,
    base: 'padrao',
  });
  // Blank names count as no movement at all; otherwise the default situation would appear here.
  expect(identificar({ movimentos: emOrdem(' ', '') })).toBeNull();
});

test('the newest movement that changes anything decides the situation, the newest of all the phase', () => {
  // The older one comes first and the dates are written in two ways. Compared as plain text,
  // "2024-03-14" would rank after "15/03/2024", so the order has to come from the dates
  // themselves.
  const movimentos = [
    movimento('Arquivado definitivamente', '2024-03-14'),
    movimento('Juntada de Petição', '15/03/2024'),
  ];
  expect(identificar({ movimentos })).toMatchObject({
    codigo: 'arquivado',
    encerrado: true,
    data: '2024-03-14',
    motivo: 'Movimentação de 14/03/2024: Arquivado definitivamente',
    fase: { texto: 'Petição ou documento juntado', data: '2024-03-15', movimento: 'Juntada de Petição' },
    resumo: 'Arquivado · Petição ou documento juntado desde 15/03/2024',
  });
  expect(identificar({ movimentos: emOrdem('Desarquivamento', 'Arquivamento') })?.codigo).toBe('andamento');
  // emOrdem gives its first name 20 March. Situation and phase are both "Arquivado" here, so the
  // summary says it once, where the case above joins two different texts.
  expect(identificar({ movimentos: emOrdem('Arquivamento', 'Desarquivamento') })?.resumo).toBe(
    'Arquivado desde 20/03/2024',
  );
});

// Where the expected phase repeats the name, no phase applies and the movement's own words are
// shown. These rows hold near misses, such as "efeito suspensivo" or a term that has already run
// out. The filed petition about a suspension depends on order: the row for "juntada" comes before
// the one for a suspended lawsuit.
test.each([
  ['Conclusos para decisão', 'Concluso para decisão (com o juiz)'],
  ['Autos com Juiz para Sentença', 'Concluso para sentença (com o juiz)'],
  ['Encerrada a conclusão', 'Encerrada a conclusão'],
  ['Fim da suspensão', 'Suspensão encerrada'],
  ['Recebido o recurso com efeito suspensivo', 'Recebido o recurso com efeito suspensivo'],
  ['Decorrido prazo de FULANO em 14/04/2025', 'Decorrido prazo de FULANO em 14/04/2025'],
  ['Cancelamento da Distribuição', 'Cancelamento da Distribuição'],
  ['Indeferido o pedido de sobrestamento', 'Indeferido o pedido de sobrestamento'],
  ['Decisão indeferindo arquivamento', 'Decisão indeferindo arquivamento'],
  ['Reformada a sentença', 'Reformada a sentença'],
  ['Pedido de arquivamento', 'Pedido de arquivamento'],
  ['Arquivamento do agravo de instrumento', 'Arquivamento do agravo de instrumento'],
  ['Juntada de petição de suspensão do processo', 'Petição ou documento juntado'],
  ['Repercussão geral', 'Sobrestado: aguardando tema de repercussão geral do STF'],
])('after "%s" the phase is "%s"', (nome, fase) =>
  expect(identificar({ movimentos: [movimento(nome)] })?.fase?.texto).toBe(fase),
);

test('a stay tells its precedent, the theme that the court wrote, and the decision that ordered it', () => {
  const stay = movimento('Suspensão ou Sobrestamento', '2024-03-14', { complementos: ['Recurso especial repetitivo'] });
  // The dot in "1.234" only separates thousands, and must be gone from both the number and the
  // search address. No court is named here, so "STJ" has to come from the precedent in the stay's
  // complement.
  const decisao = movimento('Decisão: aguarde-se o julgamento do Tema nº 1.234', '2024-03-12');
  expect(identificar({ movimentos: [movimento('Despacho', '2024-03-01'), decisao, stay] })).toMatchObject({
    codigo: 'sobrestado_stj',
    motivo: 'Movimentação de 14/03/2024: Suspensão ou Sobrestamento (Recurso especial repetitivo)',
    tema: {
      numero: '1234',
      tribunal: 'STJ',
      url: expect.stringContaining('cod_tema_inicial=1234&cod_tema_final=1234'),
      fonte: '12/03/2024 — Decisão: aguarde-se o julgamento do Tema nº 1.234',
    },
    decisaoRelacionada: { data: '2024-03-12', nome: decisao.nome },
  });
  const semTema = identificar({ movimentos: [stay] });
  // Both must be null: an undefined value, as from a missing situation, would fail the comparison.
  expect([semTema?.tema, semTema?.decisaoRelacionada]).toEqual([null, null]);
});

test('a long name that names a precedent without speaking of suspension is no stay', () => {
  expect(sobrestamento('repercussao geral')).toBe('sobrestado_stf');
  // The added words name neither a suspension nor an act about the precedent. What sets this text
  // apart from the short one is its length, 108 characters against 17.
  expect(sobrestamento(`repercussao geral ${'reconhecida em outro processo '.repeat(3)}`)).toBeNull();
});
