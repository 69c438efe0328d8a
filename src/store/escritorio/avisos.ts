import { randomUUID } from 'node:crypto';
import { agoraIso } from '../../shared/datas.js';
import type { Aviso } from '../../shared/store/escritorio.js';
import { comoRegistro, comoTexto, ordemDeTexto } from '../../shared/texto.js';
import { COLECOES } from '../colecoes.js';

// Notices to collaborators. They stay on this computer: nothing is sent.

const LIMITE_DO_TITULO = 200;
export const LIMITE_DA_MENSAGEM = 2000;

/** `lida` is one that tells its reader what he did himself. */
export function criar(pasta: string, entrada: unknown, lida = false): Aviso {
  const dados = comoRegistro(entrada) ?? {};
  const aviso: Aviso = {
    id: randomUUID(),
    destinatarioId: comoTexto(dados.destinatarioId),
    titulo: comoTexto(dados.titulo),
    mensagem: comoTexto(dados.mensagem),
    tipo: comoTexto(dados.tipo ?? 'manual'),
    processoId: comoTexto(dados.processoId),
    tarefaId: comoTexto(dados.tarefaId),
    documentoId: comoTexto(dados.documentoId),
    autorId: comoTexto(dados.autorId),
    lida,
    criadoEm: agoraIso(),
  };
  const { destinatarioId, titulo, mensagem } = aviso;
  if (!destinatarioId || !titulo || titulo.length > LIMITE_DO_TITULO || mensagem.length > LIMITE_DA_MENSAGEM) {
    throw new Error('Escolha o destinatário e escreva o assunto');
  }
  COLECOES.avisos.gravar(pasta, [...COLECOES.avisos.ler(pasta), aviso]);
  return aviso;
}

/** The notices of one collaborator, newest first: they are only ever appended, so that is the file backwards. */
export const listar = (pasta: string, destinatarioId: unknown): readonly Aviso[] =>
  COLECOES.avisos
    .ler(pasta)
    .filter((aviso) => aviso.destinatarioId === destinatarioId)
    .reverse()
    .sort((a, b) => ordemDeTexto(b.criadoEm, a.criadoEm));

export function marcarLida(pasta: string, id: unknown, destinatarioId: unknown): Aviso {
  const avisos = COLECOES.avisos.ler(pasta);
  const aviso = avisos.find((item) => item.id === id && item.destinatarioId === destinatarioId);
  if (!aviso) throw new Error('Este aviso não existe mais');
  const lido = { ...aviso, lida: true, lidaEm: agoraIso() };
  COLECOES.avisos.gravar(
    pasta,
    avisos.map((item) => (item === aviso ? lido : item)),
  );
  return lido;
}
