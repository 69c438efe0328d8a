import { erro } from '../../http/recusa.js';
import { comoRegistro, ordemDeTexto } from '../../shared/texto.js';
import type { ContaOperacional } from '../estado.js';
import type { Local } from '../local.js';
import { eventosDe } from './atividade.js';
import { gerente, membroAtivo } from './membros.js';

const LINHAS_LIDAS = 500;
const EVENTOS_LIDOS = 60;
const MOSTRADOS = 100;

/** What happened in an office, newest first, for its managers: its lines of the log and what its members did. */
export function auditoriaDoEscritorio({ estado, auditoria }: Local, conta: ContaOperacional) {
  const membro = membroAtivo(estado, conta);
  if (!membro || !gerente(membro)) erro('Só o gerente vê quem fez o quê', 403);
  const escritorioId = membro.escritorio.id;
  const emailDe = new Map(estado.operacional.usuarios.map(({ id, email }) => [id, email]));

  const linhas = auditoria(LINHAS_LIDAS)
    .filter(({ detalhe }) => comoRegistro(detalhe)?.escritorioId === escritorioId)
    // Lawsuits and clients of a desktop come in many packages, each with its line: the last one speaks for all.
    .filter(({ acao, ator }, i, doEscritorio) => {
      const seguinte = doEscritorio[i + 1];
      return acao !== 'migracao-juridica-004a' || seguinte?.acao !== acao || seguinte.ator !== ator;
    })
    .map(({ em = '', acao = '', ator = '', autorEmail }) => ({
      id: 0,
      em,
      acao,
      autorEmail: emailDe.get(ator) ?? autorEmail ?? 'Sistema Vestorin',
      detalhes: {},
    }));
  const eventos = eventosDe(estado)
    // Who was let into what has a line of its own in the log.
    .filter((evento) => evento.escritorioId === escritorioId && evento.acao !== 'acesso-alterado')
    .slice(-EVENTOS_LIDOS)
    .map(({ id, em, modulo, acao, autorEmail, registroId }) => ({
      id,
      em,
      acao: `${modulo}-${acao}`,
      autorEmail,
      detalhes: { registroId },
    }));
  const todos = [...linhas, ...eventos].sort((a, b) => ordemDeTexto(b.em, a.em));
  return { escritorioId, eventos: todos.slice(0, MOSTRADOS) };
}
