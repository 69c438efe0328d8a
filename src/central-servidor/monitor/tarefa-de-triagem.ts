import { formatarCNJ } from '../../shared/cnj.js';
import type { Banco } from '../transacao.js';
import type { Evento } from './tabelas.js';

const NAO_E_PRAZO = 'Leia o teor na fonte oficial e calcule o prazo.';

const RESTRITO = 'processo de acesso restrito';
const nomeDe = ({ titulo }: Evento): string => titulo.slice(0, 125).trimEnd();

/**
 * Everyone who sees the office's agenda reads its tasks: of a restricted lawsuit they say only that there is news. Whoever
 * may see the lawsuit finds it by the link. Its lawyer finds it among what is his.
 */
export function tarefaDe(alerta: Evento, { restrito, responsavel }: { restrito: boolean; responsavel: string }) {
  const { id, fonte, numero, registro_id: processoId } = alerta;
  const sobre = restrito ? RESTRITO : nomeDe(alerta);
  const onde = restrito
    ? 'A novidade está no Painel geral de quem vê o processo.'
    : `Processo CNJ ${formatarCNJ(numero)}`;
  return {
    titulo: `Conferir novidade: ${sobre}`,
    descricao: `${NAO_E_PRAZO} Origem: ${fonte.toUpperCase()}. ${onde}`,
    dados: { ...(!restrito && { numeroCNJ: numero }), processoId, responsavel, eventoMonitoramentoId: id, fonte },
    situacao: 'Aberto',
  };
}

/** Where a lawsuit's number stands in what is entered for it; what is in the agenda is found by its link as well. */
const AGENDA = "modulo IN ('prazos', 'tarefas', 'agenda')";
const COM_NUMERO = [
  ['itens_modulares', 'dados', AGENDA, 'numeroCNJ'],
  ['itens_modulares', 'dados', "modulo = 'publicacoes'", 'numeroCNJ'],
  ['itens_modulares', 'dados', "modulo = 'minutas'", 'processo'],
  ['registros', 'conteudo', "tipo = 'documentos'", 'processoCNJ'],
] as const;

const DO_ESCRITORIO = 'escritorio_id = (SELECT escritorio_id FROM registros WHERE id = @registroId)';

/**
 * A lawsuit gets another number. What is linked to it goes along; where the lawsuit is restricted, the agenda loses the
 * number, for others read it too. What has the old number alone, or was entered for its copy, may belong to another
 * lawsuit, so it keeps that, and the link holds it on the page where it stood.
 */
export function renumerarItens(db: Banco, registroId: string, antes: string, numero: string, restrito: boolean): void {
  for (const [tabela, dados, quais, campo] of COM_NUMERO) {
    const escondido = quais === AGENDA ? `json_remove(${dados}, '$.${campo}')` : dados;
    const novo = restrito || !numero ? escondido : `json_set(${dados}, '$.${campo}', @numero)`;
    const vinculo = `coalesce(${dados} ->> '$.processoId', '')`;
    db.prepare(
      `UPDATE ${tabela} SET ${dados} = iif(${vinculo} = @registroId, ${novo}, json_set(${dados}, '$.processoId', @registroId))
       WHERE ${DO_ESCRITORIO} AND ${quais} AND origem IS NULL AND iif(json_valid(${dados}),
         digitos(${dados} ->> '$.${campo}') = @antes AND (${vinculo} IN ('', @registroId)
           OR ${vinculo} IN (SELECT id FROM registros WHERE origem IS NOT NULL)), 0)`,
    ).run({ registroId, antes, numero: formatarCNJ(numero) });
  }
}

/**
 * A lawsuit that becomes restricted takes its name out of the tasks that were made while everybody could read it, and its
 * number out of the agenda, where whoever still sees it finds it by the link. A number that it gets later goes the same way.
 */
export function esconderTarefas(db: Banco, registroId: string, numero: string): void {
  db.prepare(
    `UPDATE itens_modulares SET dados = json_remove(dados, '$.numeroCNJ')
     WHERE ${DO_ESCRITORIO} AND ${AGENDA} AND iif(json_valid(dados),
       dados ->> '$.processoId' = @registroId AND digitos(dados ->> '$.numeroCNJ') = @numero, 0)`,
  ).run({ registroId, numero });
  const alertas = db
    .prepare<object, Evento>(
      `SELECT * FROM monitor006_eventos WHERE ${DO_ESCRITORIO} AND registro_id = @registroId AND tarefa_id IS NOT NULL`,
    )
    .all({ registroId });
  // The words around what they name were others in earlier versions, and may be their reader's own. Whoever looked into
  // it may have given the task an appeal's number, or another lawsuit.
  const semNome = "titulo = replace(titulo, ': ' || @nome, ': ' || @restrito)";
  const tarefa = db.prepare(
    `UPDATE itens_modulares SET ${semNome}, descricao = replace(replace(descricao, @numero, 'de acesso restrito'),
         @escrito, 'de acesso restrito'),
       dados = iif(json_valid(dados) AND digitos(dados ->> '$.numeroCNJ') = @numero,
         json_set(json_remove(dados, '$.numeroCNJ'), '$.processoId', @registroId), dados)
     WHERE id = @id`,
  );
  const novidade = db.prepare(
    `UPDATE eventos_operacionais SET ${semNome} WHERE escritorio_id = @escritorio AND registro_id = @id`,
  );
  for (const alerta of alertas) {
    const { escritorio_id: escritorio, tarefa_id: id, numero } = alerta;
    const oculto = { id, nome: nomeDe(alerta), restrito: RESTRITO };
    tarefa.run({ ...oculto, numero, escrito: formatarCNJ(numero), registroId });
    novidade.run({ ...oculto, escritorio });
  }
}
