import { randomUUID } from 'node:crypto';
import { erro } from '../../http/recusa.js';
import { lerEmail } from '../../http/seguranca.js';
import { agoraIso } from '../../shared/datas.js';
import type { MembroDaEquipe } from '../../shared/server/membros.js';
import { type Perfil, permissoesValidas } from '../../shared/server/permissoes.js';
import { comoTexto } from '../../shared/texto.js';
import { auditar } from '../atividade/atividade.js';
import { type Banco, transacao } from '../transacao.js';
import { contaDoEmail, lerNome } from './contas.js';
import { exigirVinculo, gestor, type Membro, permissaoLista } from './sessoes.js';

/** The members of an office. */

interface LinhaDeVinculo {
  id: string;
  nome: string;
  email: string;
  perfil: Perfil;
  ativa: 0 | 1;
  usuario_id: string | null;
  permissoes: string;
}

export function exigirGestor(db: Banco, token: string): Membro {
  const membro = exigirVinculo(db, token);
  return gestor(membro.vinculo) ? membro : erro('Somente gerente autorizado', 403);
}

export function equipe(db: Banco, token: string): { escritorio: string; vinculos: MembroDaEquipe[] } {
  const { vinculo } = exigirGestor(db, token);
  const linhas = db
    .prepare<[string], LinhaDeVinculo & { nome_da_conta: string | null }>(
      `SELECT v.*, u.nome AS nome_da_conta FROM vinculos v LEFT JOIN usuarios u ON u.id = v.usuario_id
       WHERE v.escritorio_id = ? ORDER BY v.email`,
    )
    .all(vinculo.escritorio_id);
  return {
    escritorio: vinculo.escritorio_nome,
    vinculos: linhas.map((linha) => ({
      id: linha.id,
      // A first manager is let in by his address alone.
      nome: (linha.nome !== linha.email && linha.nome) || linha.nome_da_conta || linha.email,
      email: linha.email,
      perfil: linha.perfil,
      ativo: linha.ativa,
      usuarioId: linha.usuario_id,
      permissoes: permissaoLista(linha),
    })),
  };
}

/** Binds the account of an e-mail to an office; it must exist, so that nobody else can take the place. */
function vincular(
  db: Banco,
  vinculo: { escritorioId: string; email: string; nome: string; perfil: Perfil },
  recusas: { jaVinculado: string; semConta: string },
): string {
  const { escritorioId, email, nome, perfil } = vinculo;
  const existente = db.prepare('SELECT 1 FROM vinculos WHERE escritorio_id = ? AND email = ?').get(escritorioId, email);
  if (existente) erro(recusas.jaVinculado, 409);
  const conta = contaDoEmail(db, email) ?? erro(recusas.semConta, 409);
  const id = randomUUID();
  db.prepare(
    'INSERT INTO vinculos (id, escritorio_id, email, nome, perfil, usuario_id, criado_em) VALUES (?, ?, ?, ?, ?, ?, ?)',
  ).run(id, escritorioId, email, nome, perfil, conta.id, agoraIso());
  return id;
}

export const adicionarColaborador = (db: Banco, token: string, corpo: Readonly<Record<string, unknown>>) =>
  transacao(db, () => {
    const { usuario, vinculo } = exigirGestor(db, token);
    const email = lerEmail(corpo.email);
    const nome = lerNome(corpo.nome);
    const id = vincular(
      db,
      { escritorioId: vinculo.escritorio_id, email, nome, perfil: 'colaborador' },
      {
        jaVinculado: 'Colaborador já vinculado ao escritório',
        semConta: 'O colaborador precisa criar a conta com este e-mail antes de ser cadastrado.',
      },
    );
    auditar(db, 'colaborador-incluido', usuario.id, vinculo.escritorio_id, { vinculoId: id });
    return { vinculo: { id, email, perfil: 'colaborador' as const } };
  });

export const salvarPermissoesEquipe = (db: Banco, token: string, vinculoId: unknown, lista: unknown) =>
  transacao(db, () => {
    const { usuario, vinculo } = exigirGestor(db, token);
    const membro = db
      .prepare<[string, string], { id: string; email: string }>(
        "SELECT id, email FROM vinculos WHERE id = ? AND escritorio_id = ? AND perfil = 'colaborador'",
      )
      .get(comoTexto(vinculoId), vinculo.escritorio_id);
    if (!membro) erro('Colaborador não encontrado neste escritório', 404);
    const permissoes = permissoesValidas(lista) ?? erro('Permissões inválidas');
    db.prepare('UPDATE vinculos SET permissoes = ? WHERE id = ?').run(JSON.stringify(permissoes), membro.id);
    auditar(db, 'permissoes-colaborador-alteradas', usuario.id, vinculo.escritorio_id, {
      vinculoId: membro.id,
      permissoes,
    });
    return { vinculo: { ...membro, permissoes } };
  });

/** What only the server's own terminal does. */

export const criarEscritorio = (db: Banco, corpo: { nome: unknown }): { id: string; nome: string } =>
  transacao(db, () => {
    const escritorio = { id: randomUUID(), nome: lerNome(corpo.nome) };
    db.prepare("INSERT INTO escritorios (id, nome, status, criado_em) VALUES (?, ?, 'ativo', ?)").run(
      escritorio.id,
      escritorio.nome,
      agoraIso(),
    );
    return escritorio;
  });

export const incluirGerente = (db: Banco, escritorioId: string, endereco: unknown): string =>
  transacao(db, () => {
    const ativo = db.prepare("SELECT 1 FROM escritorios WHERE id = ? AND status = 'ativo'").get(escritorioId);
    if (!ativo) erro('Escritório inválido');
    const email = lerEmail(endereco);
    return vincular(
      db,
      { escritorioId, email, nome: email, perfil: 'gerente' },
      {
        jaVinculado: 'E-mail já vinculado',
        semConta: 'O gerente precisa criar a conta com este e-mail antes de vinculá-la.',
      },
    );
  });

export const revogar = (db: Banco, vinculoId: string): true =>
  transacao(db, () => {
    const vinculo = db
      .prepare<[string], { escritorio_id: string }>('SELECT escritorio_id FROM vinculos WHERE id = ?')
      .get(vinculoId);
    if (!vinculo) erro('Vínculo não encontrado', 404);
    db.prepare('UPDATE vinculos SET ativa = 0 WHERE id = ?').run(vinculoId);
    auditar(db, 'vinculo-revogado', null, vinculo.escritorio_id, { vinculoId });
    return true;
  });

/** A suspended office is closed to all its members, from their next request on. */
export const mudarSituacao = (db: Banco, escritorioId: string, situacao: 'ativo' | 'suspenso'): void =>
  transacao(db, () => {
    db.prepare('UPDATE escritorios SET status = ? WHERE id = ?').run(situacao, escritorioId);
    auditar(db, situacao === 'ativo' ? 'escritorio-reativado' : 'escritorio-suspenso', null, escritorioId);
  });
