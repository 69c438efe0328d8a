import { porLista } from '../../disk/json.js';
import type { Processo } from '../../shared/store/processos.js';
import { COLECOES } from '../colecoes.js';

interface Pessoa {
  id: string;
  nome: string;
}

const nomes = porLista((lista: readonly Pessoa[]) => new Map(lista.map(({ id, nome }) => [id, nome])));

let ultima: { lidas: readonly unknown[]; processos: readonly Processo[] } | undefined;

/**
 * Lawsuits keep the names of client and lawyer beside the links to them. Whoever was renamed since goes by the present
 * name. As long as no list changes, the answer is the same one.
 */
export function comNomesAtuais(pasta: string, processos: readonly Processo[]): readonly Processo[] {
  const clientes = COLECOES.clientes.ler(pasta);
  const colaboradores = COLECOES.colaboradores.ler(pasta);
  const lidas = [processos, clientes, colaboradores];
  if (ultima && lidas.every((lista, indice) => lista === ultima?.lidas[indice])) return ultima.processos;
  const atuais = processos.map((processo) => {
    const cliente = nomes(clientes).get(processo.clienteId) ?? processo.cliente;
    const responsavel = nomes(colaboradores).get(processo.responsavelId) ?? processo.responsavel;
    const mudou = cliente !== processo.cliente || responsavel !== processo.responsavel;
    return mudou ? Object.freeze({ ...processo, cliente, responsavel }) : processo;
  });
  ultima = { lidas, processos: Object.freeze(atuais) };
  return atuais;
}
