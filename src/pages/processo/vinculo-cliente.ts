/*
 * Links the client typed into a lawsuit's form to a registered one by keeping his id in a field of
 * its own. Name and document are looked up together when either has been changed, and the id is
 * emptied when nobody matches.
 */
import type { Cliente } from '../../shared/clientes.js';
import type { Processo } from '../../shared/processos.js';
import { $ } from '../base/elementos.js';
import { campo } from './campos-processo.js';
import { clienteInformado } from './cliente-informado.js';

const [nome, documento, vinculo] = [campo('cliente'), campo('cpfCnpj'), campo('clienteId')];
let clientes: readonly Cliente[] = [];

function vincular(cliente: Cliente | undefined): void {
  vinculo.value = cliente?.id ?? '';
  // A document that the user wrote is never overwritten.
  if (cliente && !documento.value.trim()) documento.value = cliente.documento;
}

const procurar = (): void => vincular(clienteInformado(clientes, nome.value, documento.value));

nome.addEventListener('input', () => {
  // Typing another name drops the link and the document, which belonged to the former client.
  vinculo.value = '';
  documento.value = '';
});
nome.addEventListener('change', procurar);
documento.addEventListener('change', procurar);

/** Offers the registered clients. A lawsuit keeps the client that it is linked to, by whatever name he now goes. */
export function carregarClientes(cadastrados: readonly Cliente[], processo?: Processo): void {
  clientes = cadastrados;
  $('clientesCadastrados')!.replaceChildren(...clientes.map((cliente) => new Option(cliente.nome)));
  const vinculado = clientes.find(({ id }) => id === processo?.clienteId);
  if (vinculado) {
    // Setting values from code fires no input event, so the link isn't cleared by this.
    nome.value = vinculado.nome;
    documento.value = vinculado.documento;
    vincular(vinculado);
  } else procurar();
}
