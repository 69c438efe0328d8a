/*
 * Keeps the office's task templates in one collection and turns a template into dated tasks. Input
 * of unknown shape is first checked and rebuilt from known fields; then the whole list is read,
 * changed in a copy and written back. Changing, removing and applying all look the template up by
 * its id and throw when there is none. Applying only computes dates and order, and leaves the
 * creation of the tasks to `criarTarefasFluxo`.
 */
import { randomUUID } from 'node:crypto';
import { agoraIso, dataReal } from '../../shared/datas.js';
import type { Tarefa } from '../../shared/store/cadastros.js';
import { type EtapaFluxo, MAXIMO_DE_FLUXOS, type ModeloFluxo } from '../../shared/store/escritorio.js';
import { comoRegistro, comoTexto } from '../../shared/texto.js';
import { criarTarefasFluxo } from '../cadastros/tarefas.js';
import { COLECOES } from '../colecoes.js';

const PRIORIDADES = ['Normal', 'Alta', 'Urgente'];

function validarEtapa(entrada: unknown, indice: number): EtapaFluxo {
  const etapa = comoRegistro(entrada) ?? {};
  const titulo = comoTexto(etapa.titulo).trim();
  // Missing, null and empty days count as 0, and "3" becomes 3. Text that is no number gives NaN,
  // which the integer check below refuses.
  const dias = Number(etapa.dias || 0);
  const prioridade = comoTexto(etapa.prioridade || 'Normal');
  const diasValidos = Number.isInteger(dias) && dias >= 0 && dias <= 365;
  if (!titulo || titulo.length > 180 || !diasValidos || !PRIORIDADES.includes(prioridade)) {
    throw new Error(`Confira a tarefa ${indice + 1}: título e dias`);
  }
  // Building a new object drops whatever else the input carried, such as an `id` on the step.
  return { titulo, dias, prioridade };
}

function validar(entrada: unknown): Pick<ModeloFluxo, 'nome' | 'descricao' | 'etapas'> {
  const modelo = comoRegistro(entrada);
  if (!modelo) throw new Error('Modelo inválido');
  const nome = comoTexto(modelo.nome).trim();
  const descricao = comoTexto(modelo.descricao).trim();
  if (!nome || nome.length > 100 || descricao.length > 600)
    throw new Error('Dê um nome ao fluxo, de até 100 caracteres');
  const { etapas } = modelo;
  if (!Array.isArray(etapas) || etapas.length < 1 || etapas.length > 20) {
    throw new Error('Um fluxo tem de 1 a 20 tarefas');
  }
  return { nome, descricao, etapas: etapas.map(validarEtapa) };
}

/**
 * Returns the very object in the list, not a copy: `salvar` and `excluir` then find it again by
 * identity. The id is compared strictly, so a number never matches an id stored as text.
 */
function obter(modelos: readonly ModeloFluxo[], id: unknown): ModeloFluxo {
  const modelo = modelos.find((item) => item.id === id);
  if (!modelo) throw new Error('Modelo não encontrado');
  return modelo;
}

export function salvar(pasta: string, entrada: unknown): ModeloFluxo {
  // Checked before the collection is read, so refused input never gets as far as a write.
  const dados = validar(entrada);
  const id = comoRegistro(entrada)?.id;
  const modelos = COLECOES.fluxos.ler(pasta);
  if (id) {
    const antigo = obter(modelos, id);
    // The order of the spreads matters: the old template supplies `id` and `criadoEm`, the checked
    // fields replace its content. `dados` carries no id, so the input can't change it.
    const salvo = { ...antigo, ...dados, atualizadoEm: agoraIso() };
    COLECOES.fluxos.gravar(
      pasta,
      modelos.map((item) => (item === antigo ? salvo : item)),
    );
    return salvo;
  }
  // Only a new template meets this limit; with 100 stored, one of them can still be updated.
  if (modelos.length >= MAXIMO_DE_FLUXOS) throw new Error('Já há 100 fluxos. Exclua um que não use mais');
  const novo = { id: randomUUID(), ...dados, criadoEm: agoraIso() };
  COLECOES.fluxos.gravar(pasta, [...modelos, novo]);
  return novo;
}

/** Tasks already made from the template stay. */
export function excluir(pasta: string, id: unknown): { removido: true } {
  const modelos = COLECOES.fluxos.ler(pasta);
  const modelo = obter(modelos, id);
  COLECOES.fluxos.gravar(
    pasta,
    modelos.filter((item) => item !== modelo),
  );
  return { removido: true };
}

export function adicionarDias(data: unknown, dias: number): string {
  if (!dataReal(data)) throw new Error('Informe uma data válida');
  // Noon UTC is the same day in every step, whatever the computer's time zone.
  const instante = new Date(`${data}T12:00:00Z`);
  // A day beyond the end of the month rolls over: 27 + 3 asks for 30 February 2024, which becomes
  // 1 March.
  instante.setUTCDate(instante.getUTCDate() + dias);
  return instante.toISOString().slice(0, 10);
}

/** Turns a template into dated tasks of one lawsuit. They are goals of the office, never court deadlines. */
export function aplicar(pasta: string, pedido: unknown): readonly Tarefa[] {
  const { modeloId, processoId, responsavelId, inicio } = comoRegistro(pedido) ?? {};
  // Looked up before the date is checked, so an unknown template is reported first when both are
  // wrong.
  const modelo = obter(COLECOES.fluxos.ler(pasta), modeloId);
  if (!dataReal(inicio)) throw new Error('Informe uma data válida');
  return criarTarefasFluxo(pasta, {
    processoId,
    responsavelId,
    modeloId: modelo.id,
    modeloNome: modelo.nome,
    etapas: modelo.etapas.map(({ titulo, dias, prioridade }, indice) => ({
      titulo,
      data: adicionarDias(inicio, dias),
      prioridade,
      ordem: indice + 1,
    })),
  });
}
