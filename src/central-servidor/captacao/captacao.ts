/*
 * Keeps leads in `crm_leads`, moves them through five stages and turns them into clients. The
 * functions that take a token check it by `exigir`; those that work on one existing lead then read
 * it through `lerLead`, which finds only what the member may see, before they change it.
 * `cliente_id` links a lead to its client: empty means none, and it decides both who sees the lead
 * and whether `converter` may run, whatever the stage. `funil` and `origens` count the whole
 * office instead, hidden leads included.
 */
import { randomUUID } from 'node:crypto';
import { erro } from '../../http/recusa.js';
import { agoraIso } from '../../shared/datas.js';
import {
  ETAPAS_DO_LEAD,
  type EtapaDoLead,
  type FunilCaptacao,
  type LeadCaptacao,
  type ListaDeLeads,
  type OrigemCaptacao,
} from '../../shared/server/captacao.js';
import type { Acao } from '../../shared/server/permissoes.js';
import { comoTexto, cortar, mensagemDe } from '../../shared/texto.js';
import { anunciar } from '../atividade/atividade.js';
import { exigirModulo, exigirVinculo, gestor, type Membro } from '../contas/sessoes.js';
import { criarRegistro } from '../registros/registros.js';
import { quemPede, VISIVEIS } from '../registros/visibilidade.js';
import { type Banco, transacao } from '../transacao.js';

/**
 * Who may become a client, from the first conversation to the contract. Whoever may see clients sees them; who has become
 * one is as secret as that client's record.
 */

export const preparar = (db: Banco) =>
  db.exec(`
CREATE TABLE IF NOT EXISTS crm_leads (
  id TEXT PRIMARY KEY, escritorio_id TEXT NOT NULL REFERENCES escritorios(id), nome TEXT NOT NULL,
  contato TEXT NOT NULL DEFAULT '', origem TEXT NOT NULL DEFAULT 'Outro', area TEXT NOT NULL DEFAULT '',
  etapa TEXT NOT NULL DEFAULT 'novo' CHECK (etapa IN ('novo','contato','proposta','ganho','perdido')),
  valor INTEGER NOT NULL DEFAULT 0, responsavel_id TEXT NOT NULL DEFAULT '', observacoes TEXT NOT NULL DEFAULT '',
  cliente_id TEXT NOT NULL DEFAULT '', criado_por TEXT NOT NULL REFERENCES usuarios(id), criado_em TEXT NOT NULL,
  atualizado_em TEXT NOT NULL);
CREATE INDEX IF NOT EXISTS idx_crm_office ON crm_leads (escritorio_id, etapa);`);

/**
 * The CHECK of the table names the same five stages, and CREATE TABLE IF NOT EXISTS doesn't change
 * that of a table that exists: a stage added here alone would be refused on writing.
 */
const ROTULO: Readonly<Record<EtapaDoLead, string>> = {
  novo: 'Novo contato',
  contato: 'Em contato',
  proposta: 'Proposta enviada',
  ganho: 'Virou cliente',
  perdido: 'Perdido',
};
/**
 * Suggestions only: `normal` takes any origin, cut to 60 characters.
 */
const ORIGENS_SUGERIDAS = [
  'Indicação',
  'Google',
  'Instagram',
  'Site',
  'WhatsApp',
  'Retorno de cliente',
  'Evento',
  'Outro',
] as const;

type Corpo = Readonly<Record<string, unknown>>;
type Guardado = Omit<LeadCaptacao, 'etapaRotulo'>;

/**
 * The aliases give a stored row the names that a body uses, so `atualizar` can lay one over the
 * other.
 */
const COLUNAS = `id, nome, contato, origem, area, etapa, valor AS valorCentavos, responsavel_id AS responsavelId,
  observacoes, cliente_id AS clienteId, criado_em AS criadoEm, atualizado_em AS atualizadoEm`;

const formatar = (guardado: Guardado): LeadCaptacao => ({ ...guardado, etapaRotulo: ROTULO[guardado.etapa] });

function exigir(db: Banco, token: string, acao: Acao): Membro {
  const membro = exigirVinculo(db, token);
  exigirModulo(membro.vinculo, 'clientes', acao, 'Peça ao gerente do escritório o acesso aos clientes');
  return membro;
}

/** Those that a member may see; takes the values of `quemPede`. */
const VISTOS = `crm_leads WHERE escritorio_id = @escritorio
  AND (cliente_id = '' OR EXISTS (SELECT 1 FROM ${VISIVEIS} v WHERE v.id = cliente_id))`;

/**
 * A lead that is gone, of another office or hidden with its client gets the same 404.
 */
const lerLead = (db: Banco, membro: Membro, id: string): Guardado =>
  db
    .prepare<object, Guardado>(`SELECT ${COLUNAS} FROM ${VISTOS} AND id = @id`)
    .get({ ...quemPede(membro, 'clientes'), id }) ?? erro('Esta pessoa não está mais na captação', 404);

/** Whole centavos that the database can add up: a number pasted by mistake must not break the page of everybody. */
function centavos(valor: unknown): number {
  // 12.5 becomes 13 and 9e18 becomes 9007199254740991; '1e999', which is infinite, -10 and what is
  // no number become 0.
  const numero = Math.round(Number(valor));
  return Number.isFinite(numero) && numero > 0 ? Math.min(numero, Number.MAX_SAFE_INTEGER) : 0;
}

function normal(corpo: Corpo) {
  const nome = comoTexto(corpo.nome).trim();
  if (nome.length < 2 || nome.length > 160) erro('Informe o nome.');
  // The stage isn't among these: `criar` takes it from the body itself, and `atualizar` thereby
  // leaves it alone.
  return {
    nome,
    contato: cortar(corpo.contato, 160),
    origem: cortar(corpo.origem, 60) || 'Outro',
    area: cortar(corpo.area, 80),
    valorCentavos: centavos(corpo.valorCentavos),
    responsavelId: cortar(corpo.responsavelId, 60),
    observacoes: cortar(corpo.observacoes, 2_000),
  };
}

/**
 * Compared with the list, not looked up in `ROTULO`, where 'constructor' would be found too.
 */
const etapaDe = (valor: unknown): EtapaDoLead | undefined => ETAPAS_DO_LEAD.find((etapa) => etapa === valor);

/** Open stages first, in each half what changed last. */
export function listar(db: Banco, token: string): ListaDeLeads {
  const membro = exigir(db, token, 'visualizar');
  // The comparison gives 0 for open and 1 for closed stages, so open ones come first; beyond 3,000
  // the closed ones that changed longest ago drop out first.
  const leads = db
    .prepare<object, Guardado>(
      `SELECT ${COLUNAS} FROM ${VISTOS}
       ORDER BY etapa IN ('ganho', 'perdido'), atualizado_em DESC, rowid DESC LIMIT 3000`,
    )
    .all(quemPede(membro, 'clientes'));
  return {
    leads: leads.map(formatar),
    etapas: ETAPAS_DO_LEAD.map((etapa) => ({ etapa, rotulo: ROTULO[etapa] })),
    origensSugeridas: ORIGENS_SUGERIDAS,
  };
}

const obter = (db: Banco, token: string, id: string): { lead: LeadCaptacao } => ({
  lead: formatar(lerLead(db, exigir(db, token, 'visualizar'), id)),
});

export const criar = (db: Banco, token: string, corpo: Corpo): { lead: LeadCaptacao } =>
  transacao(db, () => {
    const membro = exigir(db, token, 'editar');
    const lead = normal(corpo);
    const id = randomUUID();
    // An unknown stage becomes 'novo' here, where `mover` refuses it. `cliente_id` isn't given and
    // starts empty, even for a lead created as 'ganho'.
    db.prepare(
      `INSERT INTO crm_leads (id, escritorio_id, nome, contato, origem, area, etapa, valor, responsavel_id, observacoes,
       criado_por, criado_em, atualizado_em) VALUES (@id, @escritorio, @nome, @contato, @origem, @area, @etapa,
       @valorCentavos, @responsavelId, @observacoes, @autor, @agora, @agora)`,
    ).run({
      ...lead,
      id,
      escritorio: membro.vinculo.escritorio_id,
      etapa: etapaDe(corpo.etapa) ?? 'novo',
      autor: membro.usuario.id,
      agora: agoraIso(),
    });
    anunciar(db, membro, { modulo: 'captacao', acao: 'lead-criado', registroId: id, titulo: lead.nome });
    return obter(db, token, id);
  });

/** What isn't sent stays as it is. */
export const atualizar = (db: Banco, token: string, id: string, corpo: Corpo): { lead: LeadCaptacao } =>
  transacao(db, () => {
    const membro = exigir(db, token, 'editar');
    // The stored row has every field that `normal` reads, so what the body lacks keeps its value,
    // and the merged result is checked again as a whole.
    const lead = normal({ ...lerLead(db, membro, id), ...corpo });
    db.prepare(
      `UPDATE crm_leads SET nome = @nome, contato = @contato, origem = @origem, area = @area, valor = @valorCentavos,
       responsavel_id = @responsavelId, observacoes = @observacoes, atualizado_em = @agora WHERE id = @id`,
    ).run({ ...lead, id, agora: agoraIso() });
    anunciar(db, membro, { modulo: 'captacao', acao: 'lead-editado', registroId: id, titulo: lead.nome });
    return obter(db, token, id);
  });

export const mover = (
  db: Banco,
  token: string,
  id: string,
  corpo: { readonly etapa?: unknown },
): { lead: LeadCaptacao } =>
  transacao(db, () => {
    const membro = exigir(db, token, 'editar');
    const { nome } = lerLead(db, membro, id);
    const etapa = etapaDe(corpo.etapa) ?? erro('Etapa inválida.');
    // `cliente_id` stays as it is: moving to 'ganho' makes no client, and a converted lead moved
    // back keeps its own.
    db.prepare('UPDATE crm_leads SET etapa = ?, atualizado_em = ? WHERE id = ?').run(etapa, agoraIso(), id);
    anunciar(db, membro, { modulo: 'captacao', acao: `lead-${etapa}`, registroId: id, titulo: nome });
    return obter(db, token, id);
  });

/** The lead's client record; without one the lead is won all the same, and may be converted again. */
function criarCliente(db: Banco, token: string, { nome, contato, origem, observacoes }: Guardado): string {
  // With notes this reads 'Origem: Outro · Ligar às 9h'; `filter` leaves the dot out when there
  // are none.
  const descricao = [`Origem: ${origem}`, observacoes].filter(Boolean).join(' · ').slice(0, 8_000);
  const dados = { nomeCompleto: nome, telefone: contato, email: '', origem };
  // A failure is logged and becomes '', the value that the column has for no client, so
  // `converter` can store it without a case of its own.
  try {
    return criarRegistro(db, token, 'clientes', { titulo: nome, descricao, dados }).id;
  } catch (falha) {
    console.error('Um lead ficou sem cadastro de cliente:', mensagemDe(falha));
    return '';
  }
}

export function converter(db: Banco, token: string, id: string) {
  const membro = exigir(db, token, 'editar');
  const lead = lerLead(db, membro, id);
  // A stage of 'ganho' doesn't stop the conversion, only an existing client does; so a lead whose
  // record failed can be tried again.
  if (lead.clienteId) erro('Esta pessoa já é cliente.');
  // The record is made in a transaction of its own.
  const clienteId = criarCliente(db, token, lead);
  // The stage becomes 'ganho' with or without a client; `clienteCriado` tells the caller which it
  // was.
  return transacao(db, () => {
    db.prepare("UPDATE crm_leads SET etapa = 'ganho', cliente_id = ?, atualizado_em = ? WHERE id = ?").run(
      clienteId,
      agoraIso(),
      id,
    );
    anunciar(db, membro, { modulo: 'captacao', acao: 'lead-convertido', registroId: id, titulo: lead.nome });
    return { ...obter(db, token, id), clienteCriado: clienteId !== '', clienteId };
  });
}

export const remover = (db: Banco, token: string, id: string): { removido: true } =>
  transacao(db, () => {
    const membro = exigir(db, token, 'editar');
    // Read only for its refusal: a lead that the member can't see ends in 404 before the creator
    // is compared.
    lerLead(db, membro, id);
    // `COLUNAS` doesn't hold the creator, so it is asked for apart; `pluck` returns the bare
    // value.
    const criador = db.prepare<[string], string>('SELECT criado_por FROM crm_leads WHERE id = ?').pluck().get(id);
    if (!gestor(membro.vinculo) && criador !== membro.usuario.id) {
      erro('Só o gerente ou quem criou pode excluir.', 403);
    }
    db.prepare('DELETE FROM crm_leads WHERE id = ?').run(id);
    return { removido: true };
  });

/** Whole percent of the closed ones; what is still open says nothing yet. */
const taxa = (ganhos: number, perdidos: number): number =>
  ganhos + perdidos ? Math.round((ganhos / (ganhos + perdidos)) * 100) : 0;

/** Sums are floating: a few absurd values must not make the whole query fail. */
export function funil(db: Banco, token: string): FunilCaptacao {
  const { vinculo } = exigir(db, token, 'visualizar');
  // `TOTAL` returns a float where `SUM` of integers would fail on overflow: 1,025 leads of one
  // stage at the cap of `centavos` are enough for that. `VISTOS` isn't applied, so the figures are
  // the same for whoever asks in an office.
  const linhas = db
    .prepare<[string], { etapa: EtapaDoLead; quantidade: number; valorCentavos: number }>(
      `SELECT etapa, COUNT(*) AS quantidade, TOTAL(valor) AS valorCentavos FROM crm_leads
       WHERE escritorio_id = ? GROUP BY etapa`,
    )
    .all(vinculo.escritorio_id);
  // GROUP BY gives no row for a stage without leads, so zeros take its place.
  const em = (etapa: EtapaDoLead) =>
    linhas.find((linha) => linha.etapa === etapa) ?? { quantidade: 0, valorCentavos: 0 };
  const colunas = ETAPAS_DO_LEAD.map((etapa) => {
    const { quantidade, valorCentavos } = em(etapa);
    return { etapa, rotulo: ROTULO[etapa], quantidade, valorCentavos };
  });
  const total = colunas.reduce((soma, { quantidade }) => soma + quantidade, 0);
  const [ganhos, perdidos] = [em('ganho').quantidade, em('perdido').quantidade];
  return {
    colunas,
    total,
    ganhos,
    perdidos,
    emAberto: total - ganhos - perdidos,
    taxaConversao: taxa(ganhos, perdidos),
    valorEmAbertoCentavos: em('novo').valorCentavos + em('contato').valorCentavos + em('proposta').valorCentavos,
    valorGanhoCentavos: em('ganho').valorCentavos,
  };
}

/** Where those come from who become clients. */
export function origens(db: Banco, token: string): { origens: OrigemCaptacao[] } {
  const { vinculo } = exigir(db, token, 'visualizar');
  // A comparison is 0 or 1 in SQLite, so its SUM counts the matches. The CASE gives NULL for leads
  // that aren't won, which TOTAL skips, returning 0.0 when there is no other.
  const linhas = db
    .prepare<[string], Omit<OrigemCaptacao, 'emAberto' | 'taxaConversao'>>(
      `SELECT origem, COUNT(*) AS total, SUM(etapa = 'ganho') AS ganhos, SUM(etapa = 'perdido') AS perdidos,
         TOTAL(CASE WHEN etapa = 'ganho' THEN valor END) AS valorGanhoCentavos
       FROM crm_leads WHERE escritorio_id = ? GROUP BY origem ORDER BY total DESC, origem`,
    )
    .all(vinculo.escritorio_id);
  // For 33 leads with 29 won and none lost, 4 are open and the rate is 29 of 29, so 100; an origin
  // with nothing closed gets 0.
  return {
    origens: linhas.map((linha) => ({
      ...linha,
      emAberto: linha.total - linha.ganhos - linha.perdidos,
      taxaConversao: taxa(linha.ganhos, linha.perdidos),
    })),
  };
}
