/*
 * Links the lawsuit to a registered client by name or document, keeping the client id in the form.
 */
import { $ } from '../base/elementos.js';
import { campo } from './campos-processo.js';
import { clienteInformado } from './cliente-informado.js';

const [nome, documento, vinculo] = [campo('cliente'), campo('cpfCnpj'), campo('clienteId')];
let clientes = [];
function vincular(cliente) {
  vinculo.value = cliente?.id ?? '';
  // Only a blank document is filled, so typed text survives.
  if (cliente && !documento.value.trim()) documento.value = cliente.documento;
}
const procurar = () => vincular(clienteInformado(clientes, nome.value, documento.value));
// Editing the name drops the old link and document, so the next search goes by name.
nome.addEventListener('input', () => {
  vinculo.value = '';
  documento.value = '';
});
nome.addEventListener('change', procurar);
documento.addEventListener('change', procurar);
function carregarClientes(cadastrados, processo) {
  clientes = cadastrados;
  $('clientesCadastrados').replaceChildren(...clientes.map((cliente) => new Option(cliente.nome)));
  const vinculado = clientes.find(({ id }) => id === processo?.clienteId);
  // A saved link brings in the client's current name and document.
  if (vinculado) {
    nome.value = vinculado.nome;
    documento.value = vinculado.documento;
    vincular(vinculado);
  } else procurar();
}

export { carregarClientes };
