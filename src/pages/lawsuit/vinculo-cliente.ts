import type { Cliente } from '../../shared/store/clientes.js';
import type { Processo } from '../../shared/store/processos.js';
import { criarBusca } from '../base/busca.js';
import { escolher } from '../base/dialogo.js';
import { $ } from '../base/elementos.js';
import { limpar } from '../base/erros-de-campo.js';
import { fmtDocumento, norm } from '../base/formatos.js';
import { criarSugestoes } from '../base/sugestoes.js';
import { detalheDoCliente } from '../panel/opcoes-do-escritorio.js';
import { campo } from './campos-processo.js';
import { clienteInformado } from './cliente-informado.js';

const [nome, documento, vinculo] = [campo('cliente'), campo('cpfCnpj'), campo('clienteId')];
const MAXIMO_DE_SUGESTOES = 30;
let clientes: readonly Cliente[] = [];
let encontrar = (_texto: string): readonly Cliente[] => [];
/** Whose lawsuit it is as it stands on record. */
let original: Cliente | undefined;

function vincular(cliente: Cliente | undefined): void {
  vinculo.value = cliente?.id ?? '';
  if (cliente && !documento.value.trim()) documento.value = fmtDocumento(cliente.documento);
  $('situacaoCliente')!.textContent = situacao(cliente);
}

/** Says what saving will do, before it does it. */
function situacao(cliente: Cliente | undefined): string {
  if (cliente) return `Cliente cadastrado · ${detalheDoCliente(cliente)}`;
  const digitado = norm(nome.value);
  if (!digitado) return '';
  const homonimos = clientes.filter((outro) => norm(outro.nome) === digitado).length;
  if (homonimos > 1 && !documento.value.trim()) {
    return `Há ${homonimos} clientes com este nome: escolha na lista ou informe o CPF ou CNPJ.`;
  }
  // Of a stored lawsuit, whoever saves it is asked what the name is.
  return homonimos || original ? '' : 'Cliente novo: será cadastrado com o processo.';
}

function procurar(): void {
  const achado = clienteInformado(clientes, nome.value, documento.value);
  const deOutroNome = achado && norm(achado.nome) !== norm(nome.value);
  vincular(deOutroNome ? undefined : achado);
  if (!deOutroNome || achado === original) return;
  $('situacaoCliente')!.textContent = `Este CPF ou CNPJ é de ${achado.nome}. Confira o nome ou o número.`;
}

// The field is moved into its place here: whoever typed in it later, while the clients come, would lose the rest.
const sugestoes = criarSugestoes(
  nome,
  () =>
    encontrar(nome.value)
      .slice(0, MAXIMO_DE_SUGESTOES)
      .map((cliente) => ({ nome: cliente.nome, detalhe: detalheDoCliente(cliente), cliente })),
  ({ cliente }) => {
    documento.value = '';
    vincular(cliente);
  },
);
document.querySelector(`label[for="${nome.id}"]`)!.after(sugestoes);
nome.addEventListener('input', () => {
  vinculo.value = '';
  documento.value = '';
  limpar(documento);
  $('situacaoCliente')!.textContent = '';
});
// Whoever was chosen from the list stays, whatever his namesakes are called.
nome.addEventListener('change', () => vinculo.value || procurar());
documento.addEventListener('change', procurar);

/** Offers the registered clients. A lawsuit keeps the client that it is linked to, by whatever name he now goes. */
export function carregarClientes(cadastrados: readonly Cliente[], processo?: Processo): void {
  clientes = cadastrados;
  encontrar = criarBusca(clientes, (cliente) => [cliente.nome, cliente.documento, cliente.telefone]);
  // Whoever stands there already is offered them as if he had just come.
  if (document.activeElement === nome) nome.dispatchEvent(new FocusEvent('focus'));
  original = clientes.find(({ id }) => id === processo?.clienteId);
  if (original) {
    nome.value = original.nome;
    documento.value = fmtDocumento(original.documento);
    vincular(original);
  } else procurar();
}

/**
 * A name or a document that was changed in a stored lawsuit may be a typing error mended, or another client: only its
 * user knows. A document that its client didn't have yet is his. Answers false when the user wants to look again.
 */
export async function esclarecerCliente(): Promise<boolean> {
  if (!original || vinculo.value) return true;
  const novoNome = nome.value.trim();
  const novoDocumento = documento.value.trim();
  const achado = clienteInformado(clientes, novoNome, novoDocumento);
  const deOutro = clientes.some((cliente) => cliente !== original && norm(cliente.nome) === norm(novoNome));
  // Another's document and a name that several have are refused, with the reason.
  if ((deOutro && !novoDocumento) || (achado && achado !== original)) return true;
  const soDocumento = novoDocumento !== '' && novoNome === original.nome;
  const pergunta = soDocumento
    ? 'Nenhum cliente tem este CPF ou CNPJ. O que ele é?'
    : `“${novoNome}” não está entre os clientes. O que este nome é?`;
  const caminho =
    soDocumento && !original.documento
      ? 'corrigir'
      : await escolher(pergunta, ['novo', 'Um cliente novo'], ['corrigir', `Correção de “${original.nome}”`]);
  if (caminho === 'corrigir') {
    const corrigido = { nome: novoNome, documento: novoDocumento || original.documento };
    original = await vestorin.salvarCliente({ ...original, ...corrigido });
    vincular(original);
  }
  return Boolean(caminho);
}
