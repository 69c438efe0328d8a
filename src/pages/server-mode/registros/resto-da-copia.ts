/*
 * Shows the fields of a copied record that `DA_COPIA` doesn't list for its kind, as labelled
 * elements. `restoDaCopia` drops the listed keys and hands the rest to `camposDe`, which turns
 * each field into its value, name and text. `escrever` picks the wording by type and key, and
 * calls `camposDe` again for an object inside a field, so nested data follows the same rules. A
 * field whose text comes out empty isn't shown.
 */
import type { RegistroEscritorio, TipoDeRegistro } from '../../../shared/server/registros.js';
import { comoRegistro } from '../../../shared/texto.js';
import { el, listaDeDados } from '../../base/elementos.js';
import { dataEscrita, fmtDocumento, money, rotulo as numeroInterno } from '../../base/formatos.js';
import { DA_COPIA } from './campos-do-registro.js';

/** What a copied record holds besides the fields of its kind: whatever a desktop has ever stored, as people write it. */

const ROTULOS: Readonly<Record<string, string>> = {
  numeroInterno: 'Número interno',
  percentualHonorarios: 'Honorários contratuais (%)',
  estimado: 'Honorários estimados',
  historicoMigrado: 'Histórico do sistema anterior',
  orgaoEmissor: 'Órgão emissor',
  representanteCargo: 'Cargo do representante',
  representanteCpf: 'CPF do representante',
  representanteRg: 'RG do representante',
  representantePoderes: 'Poderes do representante',
  revisaoIdentidade: 'Identificação a conferir',
  criadoEm: 'Cadastro no computador de origem',
  atualizadoEm: 'Última alteração no computador de origem',
  descricao: 'Descrição',
};

/** Links to records of the computer it came from, and how it got there. */
const SO_DO_PROGRAMA = /^(id|hash|origem.*)$|Ids?$/;

/** An unknown field goes by the words of its own name. */
const rotuloDe = (chave: string): string =>
  ROTULOS[chave] ??
  chave
    .replace(/([a-z\d])([A-Z])|_+/g, '$1 $2')
    .toLowerCase()
    .replace(/^./, (letra) => letra.toUpperCase());

/**
 * The key decides, not the text: `representanteCpf` is written as a document number. A result of
 * nothing but blanks is trimmed to an empty text, which `camposDe` leaves out.
 */
function escreverTexto(chave: string, texto: string): string {
  return /cpf|cnpj/i.test(chave) ? fmtDocumento(texto) : dataEscrita(texto).trim();
}

function escreverNumero(chave: string, numero: number): string {
  if (chave === 'numeroInterno') return numeroInterno({ numeroInterno: numero });
  // Only the start of the key counts: `valorDaCausa` would be money, `percentualHonorarios` a
  // plain number.
  if (/^(valor|estimado)/.test(chave)) return money(numero);
  // Without grouping 2024 stays "2024" instead of "2.024".
  return numero.toLocaleString('pt-BR', { useGrouping: false });
}

/** Whatever stands in a field, as one text. */
function escrever(chave: string, valor: unknown): string {
  if (typeof valor === 'string') return escreverTexto(chave, valor);
  if (typeof valor === 'number') return escreverNumero(chave, valor);
  if (typeof valor === 'boolean') return valor ? 'Sim' : 'Não';
  if (Array.isArray(valor)) {
    // Items keep the key of their list, and so its format. `[true, false]` gives "Sim; Não": the
    // filter sees texts, so a false item isn't lost.
    return valor
      .map((item) => escrever(chave, item))
      .filter(Boolean)
      .join('; ');
  }
  // What is no record counts as an empty one and ends as an empty text.
  return camposDe(comoRegistro(valor) ?? {})
    .map(([, nome, texto]) => `${nome}: ${texto}`)
    .join(' · ');
}

/**
 * The value travels along because `restoDaCopia` and `porExtenso` must still tell a list from a
 * text.
 */
const camposDe = (registro: Readonly<Record<string, unknown>>): [valor: unknown, nome: string, texto: string][] =>
  Object.entries(registro)
    .filter(([chave]) => !SO_DO_PROGRAMA.test(chave))
    .map(([chave, valor]): [unknown, string, string] => [valor, rotuloDe(chave), escrever(chave, valor)])
    .filter(([, , texto]) => texto);

/** Short texts side by side, below them the long ones and the lists, each under its name. */
export function restoDaCopia(tipo: TipoDeRegistro, { titulo, conteudo }: RegistroEscritorio): HTMLElement[] {
  const conhecidos = DA_COPIA[tipo].map(([chave]) => chave);
  const resto = Object.entries(conteudo ?? {}).filter(([chave]) => !conhecidos.includes(chave));
  // A field that reads just like the title would only repeat it.
  const campos = camposDe(Object.fromEntries(resto)).filter(([, , texto]) => texto !== titulo);
  // A text of 60 characters is still short, one of 61 is long; a list is long whatever its length.
  const longo = ([valor, , texto]: (typeof campos)[number]) => Array.isArray(valor) || texto.length > 60;
  const curtos = campos.filter((campo) => !longo(campo)).map(([, nome, texto]) => [nome, texto] as const);
  return [
    ...(curtos.length ? [listaDeDados(curtos)] : []),
    ...campos.filter(longo).flatMap(([valor, nome, texto]) => [el('h3', nome), porExtenso(valor, texto)]),
  ];
}

/**
 * A list is written again item by item, so that each gets its own line; the joined `texto` serves
 * the other values.
 */
function porExtenso(valor: unknown, texto: string): HTMLElement {
  if (!Array.isArray(valor)) return el('p', texto, 'texto-livre');
  const lista = el('ul', undefined, 'linhas');
  lista.append(
    ...valor
      .map((item) => escrever('', item))
      .filter(Boolean)
      .map((linha) => el('li', linha)),
  );
  return lista;
}
