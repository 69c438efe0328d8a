import type { Cliente } from '../../shared/store/clientes.js';
import type { Processo } from '../../shared/store/processos.js';
import { criarBusca } from '../base/busca.js';
import { escolher } from '../base/dialogo.js';
import { $ } from '../base/elementos.js';
import { limpar } from '../base/erros-de-campo.js';
import { erroDeDocumento, fmtDocumento, norm } from '../base/formatos.js';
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
/** Whoever was last found or chosen under the name that stands there. */
let atual: Cliente | undefined;
/** Whether somebody typed the document: one that came with a client goes with him. */
let documentoDigitado = false;

function vincular(cliente: Cliente | undefined): void {
  vinculo.value = cliente?.id ?? '';
  atual = cliente ?? atual;
  if (cliente && !documento.value.trim()) {
    documento.value = fmtDocumento(cliente.documento);
    documentoDigitado = false;
  }
  $('situacaoCliente')!.textContent = situacao(cliente);
}

const comONome = () => clientes.filter((cliente) => norm(cliente.nome) === norm(nome.value));

/** Says what saving will do, before it does it. */
function situacao(cliente: Cliente | undefined): string {
  const informado = documento.value.trim();
  if (cliente && !cliente.documento && informado && !erroDeDocumento(informado)) {
    const quem = [cliente.nome, cliente.telefone || cliente.email].filter(Boolean).join(' · ');
    return `Este número vai para a ficha de ${quem}, que está sem CPF e CNPJ. Se for outra pessoa, cadastre-a antes em Clientes.`;
  }
  if (cliente) return `Cliente cadastrado · ${detalheDoCliente(cliente)}`;
  if (!norm(nome.value)) return '';
  const homonimos = comONome();
  if (homonimos.length > 1 && !informado) {
    return `Há ${homonimos.length} clientes com este nome: escolha na lista ou informe o CPF ou CNPJ.`;
  }
  // Of a stored lawsuit, whoever saves it is asked what the name is.
  const outraPessoa = informado && homonimos.every((outro) => outro.documento);
  return original || (homonimos.length && !outraPessoa) ? '' : 'Cliente novo: será cadastrado com o processo.';
}

/** Who has no document yet gets the one that is nobody's: whoever was chosen, or else the only one of the name. */
function semDocumento(): Cliente | undefined {
  const homonimos = comONome();
  const dele = homonimos.find((cliente) => cliente === atual) ?? (homonimos[1] ? undefined : homonimos[0]);
  return dele?.documento ? undefined : dele;
}

function procurar(): void {
  // The name as it was is no other client, whoever else is called so.
  const comoEra = original && norm(nome.value) === norm(original.nome) && !documento.value.trim();
  const achado = comoEra ? original : clienteInformado(clientes, nome.value, documento.value);
  const deOutroNome = achado && norm(achado.nome) !== norm(nome.value);
  vincular(deOutroNome ? undefined : (achado ?? semDocumento()));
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
    // What was typed may be the number that his record still lacks.
    const digitado = documento.value;
    if (cliente.documento || erroDeDocumento(digitado) || clienteInformado(clientes, '', digitado)) {
      documento.value = '';
      limpar(documento);
    }
    vincular(cliente);
  },
);
document.querySelector(`label[for="${nome.id}"]`)!.after(sugestoes);
nome.addEventListener('input', () => {
  vinculo.value = '';
  atual = undefined;
  if (!documentoDigitado) {
    documento.value = '';
    limpar(documento);
  }
  $('situacaoCliente')!.textContent = '';
});
// Whoever was chosen from the list stays, whatever his namesakes are called. A name that is mended until it is what it
// was makes no `change`.
nome.addEventListener('blur', () => vinculo.value || procurar());
documento.addEventListener('input', () => {
  documentoDigitado = true;
});
documento.addEventListener('change', procurar);

/** Offers the registered clients. A lawsuit keeps the client that it is linked to, by whatever name he now goes. */
export function carregarClientes(cadastrados: readonly Cliente[], processo?: Processo): void {
  clientes = cadastrados;
  encontrar = criarBusca(clientes, (cliente) => [cliente.nome, cliente.documento, cliente.telefone]);
  // Whoever is typing there already is offered them.
  if (document.activeElement === nome && nome.value) nome.dispatchEvent(new Event('input'));
  original = clientes.find(({ id }) => id === processo?.clienteId);
  if (original) {
    nome.value = original.nome;
    documento.value = fmtDocumento(original.documento);
    vincular(original);
  } else procurar();
}

/** A document that the client didn't have yet is his. */
async function guardarDocumento(): Promise<true> {
  const cliente = clientes.find(({ id }) => id === vinculo.value);
  if (cliente && !cliente.documento && documento.value.trim()) {
    const salvo = await vestorin.salvarCliente({ ...cliente, documento: documento.value });
    clientes = clientes.map((um) => (um === cliente ? salvo : um));
    if (original === cliente) original = salvo;
    vincular(salvo);
  }
  return true;
}

/**
 * A name or a document that was changed in a stored lawsuit may be a typing error mended, or another client: only its
 * user knows. Answers false when the user wants to look again.
 */
export async function esclarecerCliente(): Promise<boolean> {
  // The Enter key sends a form without leaving its field.
  if (!vinculo.value) procurar();
  if (vinculo.value) return guardarDocumento();
  if (!original) return true;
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
  const caminhos = [
    ['novo', 'Um cliente novo'],
    ['corrigir', `Correção de “${original.nome}”`],
  ] as const;
  // The Enter key takes the last one: it must not give a client the name of somebody else, also of his own family.
  const [antes, agora] = [original.nome, novoNome].map((um) => norm(um).split(' ')) as [string[], string[]];
  const [menor, maior] = antes.length < agora.length ? [antes, agora] : [agora, antes];
  const parecidos =
    antes[0] === agora[0] && menor.every((parte) => maior.some((outra) => outra.startsWith(parte.slice(0, 3))));
  const caminho = await escolher(pergunta, ...(parecidos ? caminhos : caminhos.toReversed()));
  if (caminho === 'corrigir') {
    const corrigido = { nome: novoNome, documento: novoDocumento || original.documento };
    original = await vestorin.salvarCliente({ ...original, ...corrigido });
    vincular(original);
  }
  return Boolean(caminho);
}
