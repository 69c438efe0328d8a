/*
 * Fills a server database with the work of a small office, calling the same functions that the
 * server offers its members. Records are entered under the manager's session token, then
 * conversations are held in which each member writes through a session of their own, and at last
 * viverMeses is run on the result. The constants hold the content as tuples, which the loops take
 * apart by position. The team must already exist, because the conversations take their
 * participants from it.
 */
import { abrirSessao } from '../src/central-servidor/contas/contas.js';
import { criar, enviar, listarEquipe } from '../src/central-servidor/conversas/conversas.js';
import { criarRegistro } from '../src/central-servidor/registros/registros.js';
import type { Banco } from '../src/central-servidor/transacao.js';
import { corrigirDigitos } from './exemplo.js';
import { viverMeses } from './meses-no-servidor.js';

/**
 * The fourth place is filled just for records that the whole office may not see; when it is
 * absent, the loop that enters them uses 'escritorio'.
 */
type Registro = readonly [titulo: string, descricao: string, dados: Record<string, string>, restrito?: 'restrito'];

/**
 * The check digits written here need not be right, as they are worked out again before saving. A
 * lawsuit not yet filed simply has no numeroCNJ.
 */
const PROCESSOS: readonly Registro[] = [
  [
    'Inventário de Antônio Melo',
    'Partilha homologada; falta a certidão do imóvel de Niterói.',
    { numeroCNJ: '0001122-50.2022.8.19.0001', cliente: 'Espólio de Antônio Melo', area: 'Sucessões', tribunal: 'TJRJ' },
  ],
  [
    'Guarda e alimentos — Ferraz',
    'A mãe aceita a guarda compartilhada.',
    { numeroCNJ: '1012345-29.2023.8.26.0554', cliente: 'Lúcia Ferraz', area: 'Família', responsavel: 'Renata Dias' },
    'restrito',
  ],
  [
    'Reclamação de horas extras',
    '',
    { numeroCNJ: '0009876-91.2024.5.02.0011', cliente: 'Padaria Santa Rita ME', area: 'Trabalhista', tribunal: 'TRT2' },
  ],
  [
    'Aposentadoria por idade — Ramos',
    'Perícia marcada para março.',
    { numeroCNJ: '5004321-55.2025.4.03.6100', cliente: 'José Ramos', area: 'Previdenciário', situacao: 'Protocolado' },
  ],
  ['Construtora Aurora: contratos de empreitada', 'Ainda sem ação.', { cliente: 'Construtora Aurora Ltda.' }],
  [
    'Marta Oliveira x Oficina Central',
    'Defeito no conserto do carro.\nA cliente aceita acordo a partir de R$ 180 mil.',
    { numeroCNJ: '0801234-05.2026.8.26.0100', cliente: 'Marta Oliveira', area: 'Civil', responsavel: 'Helena Prado' },
  ],
];

const CLIENTES: readonly Registro[] = [
  ['Marta Oliveira', '', { cpfCnpj: '529.982.247-25', telefone: '(11) 97765-1020', email: 'marta@correio.com.br' }],
  ['Construtora Aurora Ltda.', 'Contrato de assessoria mensal.', { cpfCnpj: '11.222.333/0001-81' }],
  ['José Ramos', '', { cpfCnpj: '111.444.777-35', telefone: '(13) 99120-3344' }],
];

const DOCUMENTOS: readonly Registro[] = [
  ['Laudo da oficina', 'Duas páginas, assinado.', { tipo: 'Prova', responsavel: 'Helena Prado' }],
  ['Procuração de José Ramos', '', { tipo: 'Procuração' }],
];

/** Members speak in turns, the manager first. */
const CONVERSAS: readonly (readonly [titulo: string, ...falas: string[]])[] = [
  ['', 'A procuração de José Ramos chegou?', 'Chegou hoje cedo. Já está nos documentos dele.'],
  [
    'Audiência da Padaria Santa Rita',
    'A audiência ficou para as 14h, na 11ª Vara do Trabalho. Levem os cartões de ponto.',
    'Levo os cartões.\nA carteira de trabalho está com o cliente.',
    'Passo lá antes e pego com ele.',
    'Obrigada! Nos vemos no fórum às 13h30.',
  ],
];

/**
 * Moving messages to the day before works on the whole table, not just on what is written here, so
 * this expects a database without other messages and a single run. With six messages numbered 1 to
 * 6, the first three go back a day, and each is also moved on by its number modulo 7 in minutes.
 */
function conversar(db: Banco, gestor: string): void {
  const equipe = listarEquipe(db, gestor).map(({ id }) => id);
  for (const [titulo, ...falas] of CONVERSAS) {
    // An empty title marks a conversation between the manager and the first of the team; one with
    // a title takes in the whole team.
    const participantes = titulo ? equipe : equipe.slice(0, 1);
    const tipo = titulo ? 'grupo' : 'individual';
    const { conversaId } = criar(db, gestor, { tipo, titulo, participantes });
    const vozes = [gestor, ...participantes.map((id) => abrirSessao(db, id))];
    // Turns wrap round: with a team of two there are three voices, so the fourth line, index 3, is
    // the manager's again.
    for (const [vez, texto] of falas.entries()) enviar(db, vozes[vez % vozes.length]!, conversaId, { texto });
  }
  // The first half was said the day before.
  db.exec(`UPDATE chat003_mensagens SET em = strftime('%Y-%m-%dT%H:%M:%fZ', em, '-1 day', (seq % 7) || ' minutes')
    WHERE seq <= (SELECT max(seq) / 2 FROM chat003_mensagens)`);
}

/** Work of a small office, as its members would have entered it. */
export function preencherEscritorio(db: Banco, gestor: string): void {
  // The keys are passed on as the kind of record, so they must be kinds that criarRegistro knows.
  const todos = Object.entries({ clientes: CLIENTES, documentos: DOCUMENTOS, processos: PROCESSOS });
  for (const [tipo, registros] of todos) {
    for (const [titulo, descricao, dados, visibilidade = 'escritorio'] of registros) {
      const { numeroCNJ } = dados;
      // Builds a new object, so the constants stay as they are and can be entered in another
      // database. The corrected number goes in as bare digits, without dots or dashes.
      const campos = numeroCNJ ? { ...dados, numeroCNJ: corrigirDigitos(numeroCNJ) } : dados;
      criarRegistro(db, gestor, tipo, { titulo, descricao, dados: campos, visibilidade });
    }
  }
  conversar(db, gestor);
  viverMeses(db, gestor);
}
