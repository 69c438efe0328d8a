/*
 * Fills the area of the clients with either the searchable table or one open sheet, as
 * `comFichaAberta` decides at each drawing. Records are read from the shared `estado.dados`, and
 * the dialogs for adding, editing and excluding all work from the one description `CLIENTE`. The
 * table also starts a WhatsApp conversation with a greeting made from the office's settings.
 */
import { comPonto } from '../../../shared/escrita.js';
import type { Cliente } from '../../../shared/store/clientes.js';
import { nomeDoEscritorio } from '../../../shared/store/escritorio.js';
import { ola } from '../../agenda-finance/financeiro/mensagem-ao-cliente.js';
import { btn, el } from '../../base/elementos.js';
import { fmtDocumento, plural } from '../../base/formatos.js';
import { tentar } from '../../base/mensagens.js';
import { acts, addTD, clicavel, tab } from '../../base/tabela.js';
import { abrirModal, excluirRegistro } from '../dialogo-registro.js';
import { estado } from '../estado.js';
import { abrirFicha, comFichaAberta } from '../fichas.js';
import { criarLista } from '../lista.js';
import { fichaDoCliente, processosDe } from './ficha-cliente.js';
import { CLIENTE } from './tipo-cliente.js';

/** The clients of the office, or the sheet of one of them. */
export function renderClientes(area: HTMLElement): void {
  const aberto = comFichaAberta('clientes');
  area.append(...(aberto ? fichaDoCliente(aberto) : [listaDeClientes()]));
}

const listaDeClientes = (): HTMLElement =>
  criarLista({
    titulo: 'Cadastro de clientes',
    pesquisar: 'Pesquisar nome, CPF, CNPJ, telefone ou e-mail…',
    registros: estado.dados.clientes,
    textosDe: ({ nome, documento, telefone, email }) => [nome, documento, telefone, email],
    desenhar: (achados) => tab(['Nome', 'CPF ou CNPJ', 'Contato', 'Processos', 'Ações'], achados, pintar),
    nenhum: 'Nenhum cliente encontrado.',
    ferramentas: [btn('+ Novo cliente', () => abrirModal(CLIENTE), 'primary')],
  }).quadro;

function pintar(linha: HTMLTableRowElement, cliente: Cliente): void {
  addTD(linha, el('b', cliente.nome));
  addTD(linha, cliente.documento ? el('span', fmtDocumento(cliente.documento), 'numero com-traco') : 'Não informado');
  // One contact is enough for the cell: the phone shows only where there is no e-mail. The search
  // still looks through both.
  addTD(linha, cliente.email ? endereco(cliente.email) : cliente.telefone);
  addTD(linha, el('span', plural(processosDe(cliente).length, 'processo', 'processos'), 'numero'));
  acts(linha, [
    ['Visualizar', () => abrirFicha('clientes', cliente)],
    ['Editar', () => abrirModal(CLIENTE, cliente)],
    ['WhatsApp', () => conversar(cliente)],
    ['Excluir', () => excluirRegistro(CLIENTE, cliente)],
  ]);
  clicavel(linha, () => abrirFicha('clientes', cliente));
}

/** Where there is little room, an address breaks before its domain. */
function endereco(email: string): HTMLElement {
  // Whatever follows the first `@` is joined again, so no text is lost: `a@b@c` becomes `a@`, a
  // possible break, and `b@c`.
  const [conta, ...dominio] = email.split('@');
  const texto = el('span', `${conta}@`);
  texto.append(el('wbr'), dominio.join('@'));
  return texto;
}

/** The client knows the office by its name; without one, he is greeted by whoever writes. */
function saudacao(cliente: Cliente): string {
  const { config } = estado.dados;
  const nome = nomeDoEscritorio(config);
  // The sentence already says `escritório`, so that word is cut from the start of the name in any
  // case: `Escritório Central` gives `Aqui é do escritório Central`, not the word twice.
  if (nome) return comPonto(`${ola(cliente)} Aqui é do escritório ${nome.replace(/^escritório /i, '')}`);
  return config.nomePerfil ? comPonto(`${ola(cliente)} Aqui fala ${config.nomePerfil}`) : ola(cliente);
}

/**
 * The greeting is put together at the press, inside `tentar`, so it uses the settings of that
 * moment and not those of when the row was drawn.
 */
const conversar = (cliente: Cliente): Promise<void> =>
  tentar(() => vestorin.abrirWhatsApp(cliente.telefone, saudacao(cliente)));
