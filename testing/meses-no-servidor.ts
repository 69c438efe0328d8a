/*
 * Fills an office's database with the traces of some months of work, going through the server's
 * own modules so that the rows arise as they would in use. `viverMeses` is the way in and hands
 * the same connection to the helpers, while the constant tables hold what is to be entered, with
 * amounts in reais and many dates as distances in days. The office must already have lawsuits
 * whose titles begin with "Marta Oliveira" and "Reclamação", since the money, phases and tasks
 * hang on them. The direct updates at the end spread out in time what was written within moments,
 * so they have to follow the calls whose rows they shift.
 */
import * as biblioteca from '../src/central-servidor/biblioteca/biblioteca.js';
import * as captacao from '../src/central-servidor/captacao/captacao.js';
import * as acordos from '../src/central-servidor/financeiro/acordos.js';
import { criarLancamento } from '../src/central-servidor/financeiro/livro-caixa.js';
import { repasseAcordo } from '../src/central-servidor/financeiro/repasses.js';
import * as itens from '../src/central-servidor/itens/itens.js';
import { baseline, sincronizar } from '../src/central-servidor/monitor/alvos.js';
import type { Alvo } from '../src/central-servidor/monitor/tabelas.js';
import * as fases from '../src/central-servidor/processos/fases.js';
import * as providencias from '../src/central-servidor/processos/providencias.js';
import { guardarArquivo } from '../src/central-servidor/registros/arquivos.js';
import { importarLegado } from '../src/central-servidor/registros/legado.js';
import type { Banco } from '../src/central-servidor/transacao.js';
import type { EtapaDoLead } from '../src/shared/server/captacao.js';
import type { TipoDeItem } from '../src/shared/server/itens-modulares.js';
import type { Natureza } from '../src/shared/server/livro-caixa.js';
import { registros } from './escritorio-no-servidor.js';
import { dia } from './exemplo.js';

/** As people type it. */
const escrito = (distancia: number): string => dia(distancia).split('-').reverse().join('/');

/** What an office on a server has besides its lawsuits, clients and documents after some months. */

const LEADS: readonly [
  nome: string,
  origem: string,
  area: string,
  reais: number,
  etapa: EtapaDoLead,
  notas?: string,
][] = [
  ['Rita Campos', 'WhatsApp', 'Família', 4_500, 'novo', 'Quer saber sobre guarda. Retornar depois das 18h.'],
  ['Mercado Bom Preço Ltda.', 'Indicação', 'Trabalhista', 18_000, 'novo', 'Duas reclamações de ex-funcionários.'],
  ['Otávio Brandão', 'Google', 'Consumidor', 0, 'novo'],
  ['Sílvia Moura', 'Instagram', 'Previdenciário', 6_200, 'contato', 'Enviou o extrato do INSS.'],
  ['Transportes Guaíba S.A.', 'Evento', 'Tributário', 52_000, 'contato'],
  ['Condomínio Vila Verde', 'Indicação', 'Civil', 12_000, 'proposta', 'Proposta de assessoria mensal enviada.'],
  ['José Ramos', 'Site', 'Previdenciário', 7_800, 'ganho'],
  ['Eduardo Pires', 'Google', 'Penal', 15_000, 'perdido', 'Escolheu outro escritório.'],
];

/**
 * Keyed by the item type that is passed on to `itens.criar`; a type without examples may be left
 * out. The values in `dados` are all strings, with dates as day/month/year: those through
 * `escrito` move with the present day, the literal ones stay fixed.
 */
const ITENS: Partial<Record<TipoDeItem, [titulo: string, dados: Record<string, string>, descricao?: string][]>> = {
  minutas: [
    [
      'Réplica — Marta Oliveira',
      { processo: '0801234-67.2026.8.26.0100', tipo: 'Réplica', responsavel: 'Ana Lemos', texto: 'Excelentíssimo…' },
      'Falta juntar o laudo da oficina.',
    ],
    ['Contrato de honorários — Condomínio Vila Verde', { tipo: 'Contrato', responsavel: 'Helena Prado' }],
  ],
  assinaturas: [
    ['Procuração de José Ramos', { documento: 'Procuração', signatario: 'José Ramos', data: '12/12/2026' }],
  ],
  publicacoes: [
    [
      'Intimação para apresentar réplica',
      {
        numeroCNJ: '0801234-67.2026.8.26.0100',
        dataPublicacao: '28/12/2026',
        fonte: 'DJEN',
        responsavel: 'Helena Prado',
        texto: 'Fica a parte autora intimada a apresentar réplica no prazo de 15 dias.',
      },
    ],
    ['Pauta de audiências da 11ª Vara do Trabalho', { numeroCNJ: '0009876-27.2024.5.02.0011', fonte: 'DEJT' }],
  ],
  prazos: [
    ['Réplica', { numeroCNJ: '0801234-67.2026.8.26.0100', vencimento: escrito(4), responsavel: 'Ana Lemos' }],
    ['Recurso ordinário', { numeroCNJ: '0009876-27.2024.5.02.0011', vencimento: escrito(-2), prioridade: 'Alta' }],
  ],
  tarefas: [
    ['Pedir certidão do imóvel de Niterói', { vencimento: escrito(9), responsavel: 'Beto Reis' }],
    ['Digitalizar os cartões de ponto', { responsavel: 'Ana Lemos' }, 'São três caixas, na sala de reunião.'],
  ],
  agenda: [
    [
      'Audiência — Padaria Santa Rita',
      { inicio: `${escrito(1)} 14:00`, fim: `${escrito(1)} 15:30`, local: '11ª Vara' },
    ],
    [
      'Reunião com a Construtora Aurora',
      { inicio: `${escrito(3)} 10:00`, local: 'Escritório', responsavel: 'Helena Prado' },
    ],
  ],
  departamentos: [
    ['Trabalhista', { responsavel: 'Helena Prado', equipe: 'Ana Lemos, Beto Reis' }],
    ['Família e Sucessões', { responsavel: 'Ana Lemos' }],
  ],
  notificacoes: [['Recesso forense', { destinatarios: 'Todos', texto: 'Os prazos voltam a correr em 21 de janeiro.' }]],
  relatorios: [['Produtividade do trimestre', { periodo: 'out–dez de 2026', resultado: '14 peças, 3 audiências.' }]],
  configuracoes: [['Índice de correção', { chave: 'indice', valor: 'INPC' }]],
};

/**
 * `reais` is in whole units and becomes cents only on entry; `quando` counts days from today,
 * negative for the past. A missing `contraparte` is entered as an empty string.
 */
type Lancamento = [natureza: Natureza, descricao: string, reais: number, quando: number, contraparte?: string];
/**
 * The distances here are all negative, because `quando` serves as due date and as settlement date,
 * and a paid entry cannot have been settled in the future.
 */
const PAGOS: readonly Lancamento[] = [
  ['honorario_contratual', 'Entrada dos honorários — Marta Oliveira', 3_500, -64, 'Marta Oliveira'],
  ['mensalidade_cliente', 'Assessoria mensal de novembro', 2_800, -47, 'Construtora Aurora Ltda.'],
  ['mensalidade_cliente', 'Assessoria mensal de dezembro', 2_800, -17, 'Construtora Aurora Ltda.'],
  ['despesa_escritorio', 'Aluguel de dezembro', 4_200, -26, 'Imobiliária Central'],
  ['custa', 'Custas iniciais', 612.4, -58],
];
/**
 * One entry is five days overdue and the others fall due later, so both kinds of pending entry
 * occur.
 */
const PENDENTES: readonly Lancamento[] = [
  ['honorario_contratual', 'Segunda parcela dos honorários — Marta Oliveira', 3_500, -5, 'Marta Oliveira'],
  ['mensalidade_cliente', 'Assessoria mensal de janeiro', 2_800, 14, 'Construtora Aurora Ltda.'],
  ['honorario_sucumbencial', 'Sucumbência — Padaria Santa Rita', 9_350, 41],
  ['despesa_escritorio', 'Aluguel de janeiro', 4_200, 5, 'Imobiliária Central'],
  ['despesa_reembolsavel', 'Perícia contábil', 1_900, 12, 'Marta Oliveira'],
];

/**
 * Rounding is needed because a product such as 19.99 * 100 lands just beside the whole number in
 * floating point; 612.4 gives 61240.
 */
const centavos = (reais: number): number => Math.round(reais * 100);

/**
 * The keys of the object in the loop are themselves the `situacao` of each entry. An entry is tied
 * to the lawsuit if its counterparty is Marta Oliveira or it is a `custa`, which names no
 * counterparty: four of the ten. The others belong to the office alone. After the ledger comes one
 * agreement on the same lawsuit, with its receipts and payouts.
 */
function movimentarDinheiro(db: Banco, gestor: string, processoId: string): void {
  for (const [situacao, lancamentos] of Object.entries({ liquidado: PAGOS, pendente: PENDENTES })) {
    for (const [natureza, descricao, reais, quando, contraparte = ''] of lancamentos) {
      const dados = { natureza, descricao, valorCentavos: centavos(reais), contraparte, vencimento: dia(quando) };
      const doProcesso = contraparte === 'Marta Oliveira' || natureza === 'custa';
      criarLancamento(db, gestor, {
        ...dados,
        situacao,
        dataLiquidacao: dia(quando),
        ...(doProcesso && { processoId }),
      });
    }
  }
  const dados = { titulo: 'Acordo com a Oficina Central', valorCausaOriginalCentavos: centavos(240_000) };
  // 3_000 stands for 30%, as the entries below show: of 62,000 received, 18,600 stays with the
  // office and 43,400 goes to the client.
  const { acordo } = acordos.criar(db, gestor, {
    ...dados,
    processoId,
    valorAcordoCentavos: centavos(186_000),
    percentualBp: 3_000,
  });
  const lancar = (tipo: string, reais: number, descricao: string) =>
    acordos.lancar(db, gestor, acordo.id, { tipo, valorCentavos: centavos(reais), descricao });
  // A third of the 186,000 agreed. The receipt goes in first, as both payouts below are drawn from
  // it.
  lancar('recebimento', 62_000, 'Primeira de três parcelas');
  lancar('repasse_cliente', 43_400, 'Repasse a Marta Oliveira');
  // Taken out of the office's 18,600, which leaves it 15,600.
  const repasse = { beneficiario: 'advogado', nome: 'Ana Lemos', valorCentavos: centavos(3_000) };
  repasseAcordo(db, gestor, acordo.id, { ...repasse, descricao: 'Participação na primeira parcela' });
  // The percentage is given again unchanged; only the value rises, by 3,000.
  const revisao = { valorAcordoCentavos: centavos(189_000), percentualBp: 3_000 };
  acordos.revisar(db, gestor, acordo.id, { ...revisao, justificativa: 'Multa pelo atraso da segunda parcela' });
}

/** What the sources had at first, and what has come since. */
function seguir(db: Banco): void {
  const agora = new Date().toISOString();
  sincronizar(db, agora, () => false);
  // Read after `sincronizar`, so that targets it has just added are included. The fixed order
  // makes the picks by index below fall on the same targets each time.
  const alvos = db.prepare<[], Alvo>('SELECT * FROM monitor006_alvos ORDER BY numero, fonte').all();
  // The next look is set six hours ahead of this one.
  const momento = { em: agora, proxima: new Date(Date.now() + 6 * 3_600_000).toISOString() };
  const antigas = [{ chave: '1', titulo: 'Distribuição', data: dia(-90) }];
  // Every target first gets the same single movement, so that the second call below differs from
  // it by exactly one key.
  for (const alvo of alvos) baseline(db, alvo, antigas, momento);
  const novas = ['Expedição de intimação', 'Conclusos para despacho', 'Juntada de petição', 'Audiência designada'];
  for (const [vez, titulo] of novas.entries()) {
    // Picks targets 0, 2, 4 and 6, so at least seven must exist; the `!` only quiets the compiler.
    // The old movement is sent along with the new one, which is dated today for the first and a
    // day earlier for each one after.
    baseline(db, alvos[vez * 2]!, [...antigas, { chave: '2', titulo, data: dia(-vez) }], momento);
  }
}

function trabalharNosProcessos(db: Banco, gestor: string, processoId: string, outroId: string): void {
  fases.definir(db, gestor, processoId, { fase: 'Inicial' });
  // The second phase of the same lawsuit; the order of these calls is the order of its history.
  fases.definir(db, gestor, processoId, { fase: 'Instrução', observacao: 'Contestação juntada.' });
  fases.definir(db, gestor, outroId, { fase: 'Recurso' });
  const { providencias: criadas } = providencias.criar(db, gestor, processoId, {
    itens: [
      { titulo: 'Redigir a réplica', responsavel: 'Ana Lemos', prazo: dia(4) },
      { titulo: 'Reunir as notas fiscais do conserto', responsavel: 'Beto Reis', prazo: dia(-3) },
      { titulo: 'Avisar a cliente da contestação', responsavel: 'Helena Prado' },
    ],
  });
  // Finds a task by the beginning of its title among those just created, and throws if none
  // matches. Rewording a title above means changing the calls below too.
  const mudar = (titulo: string, status: string) =>
    providencias.mudarStatus(db, gestor, criadas.find((uma) => uma.titulo.startsWith(titulo))!.id, { status });
  // This task's deadline passed three days ago, so it is under way and late. "Redigir a réplica"
  // is left in the status it was created with.
  mudar('Reunir', 'fazendo');
  mudar('Avisar', 'feito');
  providencias.criar(db, gestor, outroId, { titulo: 'Conferir o cálculo das horas extras', prazo: dia(11) });
  // The file travels as base64 of its UTF-8 bytes, hence the detour through a buffer.
  const base64 = Buffer.from('Orçamento do conserto: R$ 18.400,00').toString('base64');
  guardarArquivo(db, gestor, 'processos', processoId, { nome: 'Orçamento da oficina.txt', base64 });
}

/**
 * Each entry goes whole to `biblioteca.criar`; `tags`, `resultado` and `referencia` are there only
 * where they apply. The decision refers to the lawsuit number that the bakery's items in `ITENS`
 * also carry.
 */
const BIBLIOTECA = [
  {
    titulo: 'Inversão do ônus da prova em conserto de veículo',
    tipo: 'tese',
    area: 'Consumidor',
    tags: 'ônus da prova, oficina',
    resultado: 'ganho',
    texto: 'A oficina detém os registros do serviço; cabe a ela demonstrar que o defeito já existia.',
  },
  {
    titulo: 'Réplica em ação de indenização',
    tipo: 'modelo',
    area: 'Civil',
    texto: 'Excelentíssimo Senhor Doutor Juiz…',
  },
  {
    titulo: 'Horas extras: cartões de ponto uniformes',
    tipo: 'decisao',
    area: 'Trabalhista',
    resultado: 'parcial',
    referencia: '0009876-27.2024.5.02.0011',
    texto: 'Cartões com horários de entrada e saída uniformes são inválidos como meio de prova.',
  },
];

/**
 * Meant to run once for a database: the updates at the end shift times relative to what is stored
 * and have no regard to which run wrote a row, so a second run would push the first one's rows
 * further back.
 */
export function viverMeses(db: Banco, gestor: string): void {
  // Read once, before the legacy import, so lawsuits that the import adds are not searched by
  // `doTitulo`.
  const processos = registros(db, gestor, 'processos');
  const doTitulo = (inicio: string) => processos.find(({ titulo }) => titulo.startsWith(inicio))!.id;
  const marta = doTitulo('Marta Oliveira');
  // `clienteId` points to the `id` of the client in the same call, so the two must stay equal.
  importarLegado(db, gestor, {
    clientes: [{ id: 'c1', nome: 'Padaria Santa Rita ME' }],
    processos: [{ id: 'p1', cliente: 'Padaria Santa Rita ME', clienteId: 'c1', numeroInterno: '000003' }],
  });
  for (const [nome, origem, area, reais, etapa, observacoes = ''] of LEADS) {
    captacao.criar(db, gestor, { nome, origem, area, etapa, observacoes, valorCentavos: centavos(reais) });
  }
  for (const item of BIBLIOTECA) biblioteca.criar(db, gestor, item);
  for (const [tipo, todos] of Object.entries(ITENS)) {
    for (const [titulo, dados, descricao = ''] of todos) itens.criar(db, gestor, tipo, { titulo, descricao, dados });
  }
  // Unlike `ITENS`, these old records carry ISO dates, and each has an `idOrigem` of its own.
  itens.importarLegado(db, gestor, {
    financeiro: [{ idOrigem: 'f1', titulo: 'Honorários de 2025', dados: { valor: '3200', vencimento: '2025-11-10' } }],
    prazos: [{ idOrigem: 't1', titulo: 'Contestação de 2025', dados: { vencimento: '2025-10-02' } }],
  });
  movimentarDinheiro(db, gestor, marta);
  trabalharNosProcessos(db, gestor, marta, doTitulo('Reclamação'));
  seguir(db);
  // The higher the id, the smaller the shift: with ids 1 to 3 the phases go back 57, 38 and 19
  // days, so their order holds. The `+ 1` moves even the latest one away from today.
  db.exec(`UPDATE proc_fases SET em = strftime('%Y-%m-%dT%H:%M:%fZ', em,
    '-' || (((SELECT max(id) FROM proc_fases) - id + 1) * 19) || ' days')`);
  // It took weeks, not a moment, and not everything was done by one.
  db.exec(`UPDATE eventos_operacionais SET (autor_id, autor_email) = (SELECT usuario_id, email FROM vinculos
    WHERE escritorio_id = eventos_operacionais.escritorio_id ORDER BY email LIMIT 1) WHERE id % 3 = 0 AND modulo IN ('processos', 'clientes', 'documentos')
      AND autor_id <> 'monitor-006'`);
  // Here the newest event keeps its time and each id below it lies 47 minutes further back: with
  // ids 1 to 200, the first moves 9,353 minutes, about six and a half days. Events written after
  // this would stand unshifted, so it comes last.
  db.exec(`UPDATE eventos_operacionais SET em = strftime('%Y-%m-%dT%H:%M:%fZ', em,
    '-' || (((SELECT max(id) FROM eventos_operacionais) - id) * 47) || ' minutes')`);
}
