/*
 * Draws the client list with its search box and row actions. Typing filters the clients held in
 * estado and rebuilds the table; the search box sits outside the replaced part, so it keeps its
 * text and focus.
 */
import { acts, addTD, btn, card, clicavel, el, tab, toolbarInput, vazio } from '../base/elementos.js';
import { tentar } from '../base/mensagens.js';
import { criarBusca } from './consultas.js';
import { abrirModal } from './dialogo-registro.js';
import { estado } from './estado.js';
import { abrirFichaCliente, processosDe } from './ficha-cliente.js';
import { excluirDaLista } from './navegacao.js';

function renderClientes(area) {
  const busca = toolbarInput('Pesquisar nome, CPF/CNPJ, telefone ou e-mail...');
  const novo = btn('+ Novo cliente', () => abrirModal('clientes'), 'primary');
  const lista = el('div');
  // Missing fields join as empty text. Punctuation is stripped here and from the query alike, so
  // 12345678900 finds 123.456.789-00.
  const encontrar = criarBusca(estado.dados.clientes, ({ nome, documento, telefone, email }) =>
    semPontos([nome, documento, telefone, email].join(' ')),
  );
  const desenhar = () => lista.replaceChildren(tabela(encontrar(semPontos(busca.value))));
  busca.addEventListener('input', desenhar);
  const quadro = card('Cadastro de clientes', busca, novo);
  quadro.append(lista);
  area.append(quadro);
  desenhar();
}
const semPontos = (texto) => texto.replace(/[./-]/g, '');
function tabela(clientes) {
  if (!clientes.length) return vazio('Nenhum cliente encontrado.');
  return tab(['Nome / Razão social', 'CPF / CNPJ', 'Contato', 'Processos', 'Ações'], clientes, (linha, cliente) => {
    addTD(linha, el('b', cliente.nome));
    addTD(linha, cliente.documento ? el('span', cliente.documento, 'numero') : 'Não informado');
    // Shows the e-mail, or the phone when there is none. The class goes on the cell that addTD
    // returns.
    addTD(linha, cliente.email || cliente.telefone).className = 'contato';
    // The button does nothing itself: its click bubbles to the row, which opens the client's
    // record.
    addTD(
      linha,
      btn(`${processosDe(cliente).length} processo(s)`, () => void 0),
    );
    acts(linha, [
      ['Visualizar', () => abrirFichaCliente(cliente)],
      ['Editar', () => abrirModal('clientes', cliente)],
      ['WhatsApp', () => conversar(cliente)],
      ['Excluir', () => excluir(cliente), 'small danger'],
    ]);
    clicavel(linha, () => abrirFichaCliente(cliente));
  });
}
/**
 * Goes through tentar so that a failure appears as a message.
 */
const conversar = ({ nome, telefone }) =>
  tentar(() => vestorin.abrirWhatsApp(telefone, `Olá, ${nome}. Entramos em contato sobre seu atendimento jurídico.`));
/**
 * Supplies the question, the delete call and the success message; excluirDaLista runs the steps.
 */
const excluir = (cliente) =>
  excluirDaLista('clientes', cliente, {
    pergunta: 'Excluir cliente sem vínculos?',
    apagar: vestorin.excluirCliente,
    aviso: 'Cliente excluído.',
  });

export { renderClientes };
