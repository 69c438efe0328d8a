import { porLista } from '../../disk/json.js';
import { documentoLimpo } from '../../shared/identificadores.js';
import type { Tarefa } from '../../shared/store/cadastros.js';
import type { Cliente } from '../../shared/store/clientes.js';
import { acharPessoa } from '../../shared/store/equipe.js';
import type { Processo } from '../../shared/store/processos.js';
import { comoTexto } from '../../shared/texto.js';
import { COLECOES } from '../colecoes.js';

interface Pessoa {
  id: string;
  nome: string;
}

const fichas = porLista((lista: readonly Cliente[]) => new Map(lista.map((cliente) => [cliente.id, cliente])));
const pessoas = porLista(acharPessoa<Pessoa>);

/** Of whoever is meant, the link and the present name; imported records and older ones know only a name. */
export function comResponsavel<R extends Partial<Pick<Tarefa, 'responsavelId' | 'responsavel'>>>(
  pasta: string,
  registro: R,
): R {
  const pessoa = pessoas(COLECOES.colaboradores.ler(pasta))(registro.responsavelId, registro.responsavel);
  if (!pessoa || (pessoa.id === registro.responsavelId && pessoa.nome === registro.responsavel)) return registro;
  return Object.freeze({ ...registro, responsavelId: pessoa.id, responsavel: pessoa.nome });
}

/** As long as neither the records nor the people whom they name change, the answer is the same one. */
function lembrar<R>(
  citados: readonly ('clientes' | 'colaboradores')[],
  atualizar: (pasta: string, registros: readonly R[]) => readonly R[],
) {
  let ultima: { lidas: readonly unknown[]; registros: readonly R[] } | undefined;
  return (pasta: string, registros: readonly R[]): readonly R[] => {
    const lidas = [registros, ...citados.map((nome) => COLECOES[nome].ler(pasta))];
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
  const clientes = fichas(COLECOES.clientes.ler(pasta));
  return processos.map((guardado) => {
    const processo = comResponsavel(pasta, guardado);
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

export const tarefasComNomesAtuais = lembrar<Tarefa>(['colaboradores'], (pasta, tarefas) =>
  tarefas.map((tarefa) => comResponsavel(pasta, tarefa)),
);
