import type { Colecao } from '../../disk/colecao.js';
import { porLista } from '../../disk/json.js';
import { documentoLimpo } from '../../shared/identificadores.js';
import type { LancamentoFinanceiro, Tarefa } from '../../shared/store/cadastros.js';
import type { Cliente } from '../../shared/store/clientes.js';
import { acharPessoa } from '../../shared/store/equipe.js';
import { ORIGEM_DA_PREVISAO } from '../../shared/store/lancamentos.js';
import type { Processo } from '../../shared/store/processos.js';
import { comoTexto } from '../../shared/texto.js';
import { COLECOES } from '../colecoes.js';

interface Pessoa {
  id: string;
  nome: string;
}

const fichas = porLista((lista: readonly Cliente[]) => new Map(lista.map((cliente) => [cliente.id, cliente])));
const pessoas = porLista(acharPessoa<Pessoa>);

type ComResponsavel = Partial<Pick<Tarefa, 'responsavelId' | 'responsavel'>>;

const NINGUEM: readonly never[] = Object.freeze([]);

/** A damaged list takes no other record out of reach: each has the names that it was stored with. */
export function lerOuNada<T>(pasta: string, { ler }: Colecao<readonly T[]>): readonly T[] {
  try {
    return ler(pasta);
  } catch {
    return NINGUEM;
  }
}

/** Of whoever is meant, the link and the present name; imported records and older ones know only a name. */
export const comResponsavel = <R extends ComResponsavel>(pasta: string, registro: R): R =>
  comPessoa(COLECOES.colaboradores.ler(pasta), registro);

function comPessoa<R extends ComResponsavel>(equipe: readonly Pessoa[], registro: R): R {
  const pessoa = pessoas(equipe)(registro.responsavelId, registro.responsavel);
  if (!pessoa || (pessoa.id === registro.responsavelId && pessoa.nome === registro.responsavel)) return registro;
  return Object.freeze({ ...registro, responsavelId: pessoa.id, responsavel: pessoa.nome });
}

/** As long as neither the records nor the people whom they name change, the answer is the same one. */
function lembrar<R>(
  citados: readonly ('clientes' | 'colaboradores' | 'processos')[],
  atualizar: (pasta: string, registros: readonly R[]) => readonly R[],
) {
  let ultima: { lidas: readonly unknown[]; registros: readonly R[] } | undefined;
  return (pasta: string, registros: readonly R[]): readonly R[] => {
    const lidas = [registros, ...citados.map((nome) => lerOuNada<object>(pasta, COLECOES[nome]))];
    if (ultima && lidas.every((lista, indice) => lista === ultima?.lidas[indice])) return ultima.registros;
    ultima = { lidas, registros: Object.freeze(atualizar(pasta, registros)) };
    return ultima.registros;
  };
}

/**
 * Lawsuits keep the names of client and lawyer beside the links to them, and the client's number. Whoever was renamed
 * since goes by the present name.
 */
export const comNomesAtuais = lembrar<Processo>(['clientes', 'colaboradores'], (pasta, processos) => {
  const clientes = fichas(lerOuNada(pasta, COLECOES.clientes));
  const equipe = lerOuNada(pasta, COLECOES.colaboradores);
  return processos.map((guardado) => {
    const processo = comPessoa(equipe, guardado);
    const cliente = clientes.get(processo.clienteId);
    if (!cliente) return processo;
    const { nome = processo.cliente, documento } = cliente;
    // The number was typed with the lawsuit, for whoever was its client then.
    const { cpfCnpj } = processo;
    const outroNumero = cpfCnpj !== undefined && documentoLimpo(cpfCnpj) !== documentoLimpo(documento);
    if (nome === processo.cliente && !outroNumero) return processo;
    return Object.freeze({
      ...processo,
      cliente: nome,
      ...(outroNumero && { cpfCnpj: comoTexto(documento) }),
    });
  });
});

export const tarefasComNomesAtuais = lembrar<Tarefa>(['colaboradores'], (pasta, tarefas) => {
  const equipe = lerOuNada(pasta, COLECOES.colaboradores);
  return tarefas.map((tarefa) => comPessoa(equipe, tarefa));
});

const HONORARIOS = /^(?:Previsão de honorários|Honorários de êxito) — /;

/**
 * The fee that a lawsuit promises goes by its client's present name, and by its own once the money is there: in the books a
 * forecast among the receipts would be asked about.
 */
export const lancamentosComNomesAtuais = lembrar<LancamentoFinanceiro>(
  ['clientes', 'processos'],
  (pasta, lancamentos) => {
    const clientes = fichas(lerOuNada(pasta, COLECOES.clientes));
    const processos = new Map(lerOuNada(pasta, COLECOES.processos).map((processo) => [processo.id, processo]));
    return lancamentos.map((lancamento) => {
      const { origem, descricao, situacao, processoId, categoria } = lancamento;
      if (origem !== ORIGEM_DA_PREVISAO || !HONORARIOS.test(descricao)) return lancamento;
      const processo = processos.get(processoId);
      const escrito = descricao.replace(HONORARIOS, '');
      // Where it isn't the name that the lawsuit was stored with, somebody has put it in his own words.
      const nome = escrito === processo?.cliente ? clientes.get(processo.clienteId)?.nome : escrito;
      const recebido = situacao === 'Recebido';
      const titulo = `${recebido ? 'Honorários de êxito' : 'Previsão de honorários'} — `;
      return Object.freeze({
        ...lancamento,
        descricao: titulo + (nome || escrito),
        categoria: recebido && categoria === 'Honorários previstos' ? 'Honorários de êxito' : categoria,
      });
    });
  },
);
