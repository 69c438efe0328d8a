/*
 * Draws the card of a company's registration: a fact sheet first, then a table of partners if
 * there are any. Where the caller passes `aoAprofundar`, a partner's row can start a new search by
 * that person's name.
 */
import type { ResumoConsulta } from '../../../shared/research/pesquisa.js';
import { btn, card, el } from '../../base/elementos.js';
import { money } from '../../base/formatos.js';
import { addTD, tab } from '../../base/tabela.js';
import { dia, ficha, juntar } from '../textos.js';
import type { OpcoesResultado } from './pesquisa-resultado-ui.js';

/** A company as the open registries have it, with its partners. */
export function cartaoDaEmpresa(
  empresa: NonNullable<ResumoConsulta['cadastro']>,
  { aoAprofundar }: OpcoesResultado,
): HTMLElement {
  const cartao = card(`Cadastro da empresa — ${empresa.razaoSocial}`);
  const { endereco, municipio, uf, cep, telefone, email, socios } = empresa;
  // Rows without text are dropped by `ficha`. A capital of zero is turned into an empty text for
  // that reason, so it shows no row at all.
  cartao.append(
    ficha([
      ['Nome fantasia', empresa.nomeFantasia],
      ['Situação cadastral', empresa.situacao],
      ['Abertura', dia(empresa.abertura)],
      ['Natureza jurídica', empresa.naturezaJuridica],
      ['Atividade principal', empresa.cnae],
      ['Porte', empresa.porte],
      ['Capital social', empresa.capitalSocial ? money(empresa.capitalSocial) : ''],
      ['Simples Nacional', empresa.simples],
      ['Endereço', juntar([endereco, municipio, uf, cep])],
      ['Contato', juntar([telefone, email])],
      ['Fonte', `${empresa.fonte} (dados públicos da Receita Federal)`],
    ]),
  );
  // Without partners the card ends at the fact sheet, with neither heading nor empty table.
  if (!socios.length) return cartao;
  // This column and the last cell of each row hang on the same condition; change both together, or
  // the cells no longer match the headings.
  const colunas = ['Sócio', 'Qualificação', 'Desde', ...(aoAprofundar ? ['Ações'] : [])];
  cartao.append(
    el('h3', `Quadro societário (${socios.length})`),
    tab(colunas, socios, (linha, { nome, qualificacao, desde }) => {
      addTD(linha, nome);
      addTD(linha, qualificacao);
      addTD(linha, dia(desde));
      // Registries hide part of some names, and one word alone finds everybody.
      const pesquisavel = !nome.includes('*') && nome.trim().includes(' ');
      // "Maria da Silva" gets the button; "Maria" alone or "Mar*** da Silva" gets a blank cell,
      // which keeps the row as long as the others.
      if (aoAprofundar) addTD(linha, pesquisavel ? btn('Pesquisar processos', () => aoAprofundar(nome)) : ' ');
    }),
  );
  return cartao;
}
