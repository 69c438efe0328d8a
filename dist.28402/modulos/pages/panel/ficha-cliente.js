/*
 * Shows a client's sheet: personal data with an edit button, the client's stored documents and the
 * linked lawsuits. The lawsuits come from an index by owner, built once per loaded list and also
 * available to other pages through processosDe.
 */
import { addTD, btn, card, clicavel, el, selo } from '../base/elementos.js';
import { norm, rotulo } from '../base/formatos.js';
import { abrirModal } from './dialogo-registro.js';
import { estado } from './estado.js';
import { mostrarFicha, quadroDe } from './fichas.js';
import { abrirProc } from './navegacao.js';
import { VestorinRepositorio } from './repositorio-ui.js';

/**
 * The index belongs to one processos array and is rebuilt when estado.dados receives another;
 * changing the array in place would leave it stale.
 */
const porDono = /* @__PURE__ */ new WeakMap();
function agrupar(processos) {
  const grupos = /* @__PURE__ */ new Map();
  for (const processo of processos) {
    // A lawsuit with a client id is filed under that id alone, and one without it under the
    // normalised name. The "nome:" prefix keeps names apart from ids.
    const dono = processo.clienteId || `nome:${norm(processo.cliente)}`;
    const grupo = grupos.get(dono);
    if (grupo) grupo.push(processo);
    else grupos.set(dono, [processo]);
  }
  return grupos;
}
function processosDe({ id, nome }) {
  const { processos } = estado.dados;
  const grupos = porDono.get(processos) ?? agrupar(processos);
  porDono.set(processos, grupos);
  // Both keys are read, so lawsuits linked only by name appear too. None appears twice, since each
  // sits in a single group.
  return [id, `nome:${norm(nome)}`].flatMap((dono) => grupos.get(dono) ?? []);
}
const abrirFichaCliente = (cliente) =>
  mostrarFicha('clientes', cliente, cadastro(cliente), documentos(cliente), processosVinculados(cliente));
function cadastro(cliente) {
  const { endereco, numero, complemento, bairro, cidade, uf, cep } = cliente;
  // Blank address parts are dropped before joining, so a client with just a city and a state gets
  // those two separated by one comma.
  const itens = [
    ['CPF/CNPJ', cliente.documento],
    ['E-mail', cliente.email],
    ['Telefone', cliente.telefone],
    ['Endereço', [endereco, numero, complemento, bairro, cidade, uf, cep].filter(Boolean).join(', ')],
    ['Observações', cliente.observacoes],
  ];
  const quadro = card(cliente.nome);
  for (const [nome, valor] of itens) {
    const linha = el('p', void 0, 'item-ficha');
    linha.append(el('span', `${nome}: `), valor || 'Não informado');
    quadro.append(linha);
  }
  quadro.append(btn('Editar ficha', () => abrirModal('clientes', cliente), ''));
  return quadro;
}
function documentos({ id }) {
  const quadro = card('Documentos pessoais e cadastrais do cliente');
  const titulo = 'Identidade, CPF, CNH, comprovantes e outros';
  VestorinRepositorio.montar(quadro, { escopo: 'cliente', entidadeId: id, titulo });
  return quadro;
}
const processosVinculados = (cliente) =>
  quadroDe(
    'Processos vinculados',
    ['Número interno', 'Número CNJ', 'Área', 'Situação'],
    processosDe(cliente),
    'Nenhum processo relacionado a este cliente.',
    (linha, processo) => {
      addTD(linha, el('b', rotulo(processo), 'numero'));
      // A missing number passes through as it is, which avoids wrapping an empty value in a span.
      addTD(linha, processo.numero && el('span', processo.numero, 'numero'));
      addTD(linha, processo.area);
      addTD(linha, processo.status && selo(processo.status));
      clicavel(linha, () => abrirProc(processo));
    },
  );

export { abrirFichaCliente, processosDe };
