/*
 * Shows the departments as a searchable table, or the sheet of one with its managers and its team.
 * A department holds no list of its people: the team is found by asking `pertence` of every
 * collaborator, for the table's count as for the sheet. From the team's rows the user goes on to a
 * person's sheet or to his filtered lawsuits and tasks, by the functions that the collaborators'
 * page exports.
 */
import type { Departamento } from '../../../shared/store/cadastros.js';
import { pertence } from '../../../shared/store/equipe.js';
import { btn, card, el, listaDeDados, selo } from '../../base/elementos.js';
import { plural } from '../../base/formatos.js';
import { acts, addTD, clicavel, tab } from '../../base/tabela.js';
import { gestor, nomesDosGestores } from '../consultas.js';
import { abrirModal, excluirRegistro } from '../dialogo-registro.js';
import { estado } from '../estado.js';
import { abrirFicha, comFichaAberta, intitularFicha, quadroDe } from '../fichas.js';
import { criarLista } from '../lista.js';
import { abrirFichaColaborador, abrirVisao } from './colaboradores.js';
import { DEPARTAMENTO } from './tipo-departamento.js';

/** The departments of the office, or the sheet of one of them. */
export function renderDepartamentos(area: HTMLElement): void {
  const aberto = comFichaAberta('departamentos');
  area.append(...(aberto ? ficha(aberto) : [listaDeDepartamentos()]));
}

const listaDeDepartamentos = (): HTMLElement =>
  criarLista({
    titulo: 'Departamentos',
    pesquisar: 'Pesquisar departamento…',
    registros: estado.dados.departamentos,
    textosDe: (departamento) => [departamento.nome, gestores(departamento), departamento.descricao],
    desenhar: (achados) => tab(['Departamento', 'Gestor', 'Equipe', 'Ações'], achados, pintar),
    nenhum: 'Nenhum departamento encontrado.',
    ferramentas: [btn('+ Novo departamento', () => abrirModal(DEPARTAMENTO), 'primary')],
  }).quadro;

/**
 * Names of registered managers go first, and the name written in `responsavel` serves only when
 * that text is empty. Search, table and sheet share this, so what is read in the column can also
 * be found.
 */
const gestores = (departamento: Departamento): string => nomesDosGestores(departamento) || departamento.responsavel;

/**
 * Filtered anew at each call, so it follows the current data. `departamentoDe` asks the same
 * question from the person's side but stops at the first match.
 */
const equipeDe = (departamento: Departamento) =>
  estado.dados.colaboradores.filter((pessoa) => pertence(pessoa, departamento));

function pintar(linha: HTMLTableRowElement, departamento: Departamento): void {
  addTD(linha, el('b', departamento.nome));
  addTD(linha, gestores(departamento));
  addTD(linha, plural(equipeDe(departamento).length, 'colaborador', 'colaboradores'));
  // There is no action for viewing here: the sheet opens by pressing the row.
  acts(linha, [
    ['Editar', () => abrirModal(DEPARTAMENTO, departamento)],
    ['Excluir', () => excluirRegistro(DEPARTAMENTO, departamento)],
  ]);
  clicavel(linha, () => abrirFicha('departamentos', departamento));
}

function ficha(departamento: Departamento): HTMLElement[] {
  const editar = btn('Editar', () => abrirModal(DEPARTAMENTO, departamento), '');
  const cadastro = card('Dados do departamento', editar);
  // Decides between the details and the notice that there is no manager. Several names may stand
  // under `Gestores`, but position, e-mail and phone are those of this one alone.
  const principal = gestor(departamento);
  if (departamento.descricao) cadastro.append(el('p', departamento.descricao, 'texto-livre'));
  cadastro.append(
    principal
      ? listaDeDados([
          ['Gestores', gestores(departamento)],
          ['Cargo', principal.funcao],
          ['E-mail', principal.email],
          ['Telefone', principal.telefone],
        ])
      : el('p', 'Este departamento não tem gestor. Escolha um em Editar.'),
  );

  const quadro = quadroDe(
    'Colaboradores do departamento',
    ['Nome', 'Cargo', 'E-mail', 'Situação', 'Ações'],
    equipeDe(departamento),
    'Nenhum colaborador neste departamento.',
    (linha, pessoa) => {
      addTD(linha, el('b', pessoa.nome));
      addTD(linha, pessoa.funcao);
      addTD(linha, pessoa.email);
      addTD(linha, pessoa.status && selo(pessoa.status));
      // `abrirVisao` takes every type except `processos` to the page of the tasks, and passes the
      // type on as part of the filter.
      acts(linha, [
        ['Ver ficha', () => abrirFichaColaborador(pessoa)],
        ['Processos', () => abrirVisao(pessoa, 'processos')],
        ['Prazos', () => abrirVisao(pessoa, 'prazos')],
      ]);
      clicavel(linha, () => abrirFichaColaborador(pessoa));
    },
  );
  intitularFicha('departamentos', departamento.nome, 'Departamento');
  return [cadastro, quadro];
}
