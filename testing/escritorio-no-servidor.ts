import { randomUUID } from 'node:crypto';
import { join } from 'node:path';
import { calcularJudicial } from '../src/agenda-finance/prazos/prazo-judicial.js';
import { abrirBanco } from '../src/central-servidor/banco.js';
import { abrirSessao } from '../src/central-servidor/contas/contas.js';
import { listar } from '../src/central-servidor/registros/listas.js';
import type { Banco } from '../src/central-servidor/transacao.js';
import { SENHA_DE_NINGUEM } from '../src/http/seguranca.js';
import type { ContaDoServidor } from '../src/shared/acesso.js';
import { PADRAO_COLABORADOR, type Perfil, type Permissao } from '../src/shared/server/permissoes.js';
import type { RegistroEscritorio, TipoDeRegistro } from '../src/shared/server/registros.js';
import { novaPasta } from './pasta-de-testes.js';

/** What the server is handed from outside its own folder. */
export const SERVICOS = { calcularPrazo: (entrada: unknown) => calcularJudicial(entrada) };

export interface Pessoa extends ContaDoServidor {
  /** Of an open session. */
  token: string;
  vinculoId: string;
}

export const novoEscritorio = (db: Banco, nome: string): string => {
  const id = randomUUID();
  db.prepare("INSERT INTO escritorios (id, nome, status, criado_em) VALUES (?, ?, 'ativo', ?)").run(
    id,
    nome,
    new Date().toISOString(),
  );
  return id;
};

/** A member with an open session; no password is derived, which would take most of a test's time. */
export function novaPessoa(
  db: Banco,
  escritorioId: string,
  nome: string,
  permissoes: readonly Permissao[] = PADRAO_COLABORADOR,
  perfil: Perfil = 'colaborador',
): Pessoa {
  const conta = { id: randomUUID(), email: `${nome.toLowerCase().replace(/\W+/g, '.')}@pradolemos.adv.br`, nome };
  const vinculoId = randomUUID();
  const agora = new Date().toISOString();
  db.prepare('INSERT INTO usuarios (id, email, nome, salt, hash, criado_em) VALUES (?, ?, ?, ?, ?, ?)').run(
    conta.id,
    conta.email,
    nome,
    SENHA_DE_NINGUEM.salt,
    SENHA_DE_NINGUEM.hash,
    agora,
  );
  db.prepare(
    `INSERT INTO vinculos (id, escritorio_id, email, nome, perfil, usuario_id, criado_em, permissoes)
     VALUES (?, ?, ?, ?, ?, ?, ?, ?)`,
  ).run(vinculoId, escritorioId, conta.email, nome, perfil, conta.id, agora, JSON.stringify(permissoes));
  return { ...conta, vinculoId, token: abrirSessao(db, conta.id) };
}

/** An office on a new database: its manager, a collaborator with the usual rights, one without any, and a stranger. */
export function escritorioNoServidor() {
  const db = abrirBanco(join(novaPasta(), 'central.db'));
  const escritorioId = novoEscritorio(db, 'Prado & Lemos');
  return {
    db,
    escritorioId,
    helena: novaPessoa(db, escritorioId, 'Helena Prado', [], 'gerente'),
    ana: novaPessoa(db, escritorioId, 'Ana Lemos'),
    beto: novaPessoa(db, escritorioId, 'Beto Reis', []),
    /** Manages another office. */
    carla: novaPessoa(db, novoEscritorio(db, 'Dias Advogados'), 'Carla Dias', [], 'gerente'),
  };
}

/** The list of a kind as its reader gets it. */
export const registros = (db: Banco, token: string, tipo: TipoDeRegistro): readonly RegistroEscritorio[] =>
  JSON.parse(Buffer.concat([...listar(db, token, tipo)]).toString()).registros;
