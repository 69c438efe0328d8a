import type { Banco } from '../transacao.js';
import type { Evento } from './tabelas.js';

const NAO_E_PRAZO = 'Leia o teor na fonte oficial e calcule o prazo.';

/** Everyone who sees the office's agenda reads its tasks: of a restricted lawsuit they say only that there is news. */
export function tarefaDe({ id, fonte, numero, titulo }: Evento, restrito: boolean) {
  const sobre = restrito ? 'processo de acesso restrito' : titulo.slice(0, 125);
  const onde = restrito ? 'A novidade está no Painel geral de quem vê o processo.' : `Processo CNJ ${numero}`;
  return {
    titulo: `Conferir novidade: ${sobre}`,
    descricao: `${NAO_E_PRAZO} Origem: ${fonte}. ${onde}`,
    dados: { ...(!restrito && { numeroCNJ: numero }), eventoMonitoramentoId: id, fonte },
    situacao: 'Aberto',
  };
}

/** A lawsuit that becomes restricted takes its name out of the tasks that were made while everybody could read it. */
export function esconderTarefas(db: Banco, registroId: string): void {
  const alertas = db
    .prepare<[string], Evento>('SELECT * FROM monitor006_eventos WHERE registro_id = ? AND tarefa_id IS NOT NULL')
    .all(registroId);
  // What somebody has written there himself stays his.
  const tarefa = db.prepare(
    `UPDATE itens_modulares SET titulo = iif(titulo = @titulo, @novoTitulo, titulo),
       descricao = iif(descricao = @descricao, @novaDescricao, descricao),
       dados = iif(json_valid(dados), json_remove(dados, '$.numeroCNJ'), dados) WHERE id = @id`,
  );
  const novidade = db.prepare(
    `UPDATE eventos_operacionais SET titulo = @novoTitulo
     WHERE escritorio_id = @escritorio AND registro_id = @id AND titulo = @titulo`,
  );
  for (const alerta of alertas) {
    const [aberta, restrita] = [tarefaDe(alerta, false), tarefaDe(alerta, true)];
    const { titulo, descricao } = aberta;
    const novos = { novoTitulo: restrita.titulo, novaDescricao: restrita.descricao };
    const { escritorio_id: escritorio, tarefa_id: id } = alerta;
    tarefa.run({ id, titulo, descricao, ...novos });
    novidade.run({ id, titulo, escritorio, ...novos });
  }
}
