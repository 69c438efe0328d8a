import { erro } from '../http/recusa.js';
import { type ClasseDePermissao, MODULOS, type TipoDeItem } from '../shared/server/itens-modulares.js';
import { comoRegistro, comoTexto } from '../shared/texto.js';

/** What both office servers ask of an item. */

export const conferirTipo = (tipo: string): ClasseDePermissao =>
  Object.hasOwn(MODULOS, tipo) ? MODULOS[tipo as TipoDeItem] : erro('Módulo não suportado', 404);

export interface ItemLimpo {
  titulo: string;
  descricao: string;
  dados: Record<string, string>;
  situacao: string;
}

const CAMPOS = 30;
const LIMITES = { campo: 2_000, total: 12_000 };
/** A draft carries its whole text. */
const LIMITES_DA_MINUTA = { campo: 180_000, total: 185_000 };

/** Checks an item as it was sent, of a module or of one of the three kinds of records. */
export function limpar(entrada: unknown, tipo = ''): ItemLimpo {
  const corpo = comoRegistro(entrada) ?? erro('Dados inválidos');
  const titulo = comoTexto(corpo.titulo).trim();
  const descricao = comoTexto(corpo.descricao).trim();
  if (titulo.length < 2 || titulo.length > 180 || descricao.length > 8_000) erro('Título ou descrição inválidos');
  const dados = corpo.dados === undefined ? {} : comoRegistro(corpo.dados);
  if (!dados || !camposAceitos(dados, tipo)) erro('Campos complementares inválidos');
  const situacao = comoTexto(corpo.situacao || 'ativo').trim();
  if (!situacao || situacao.length > 60) erro('Situação inválida');
  return { titulo, descricao, dados: dados as Record<string, string>, situacao };
}

/** Lists leave the text of a long draft out: a desktop that sends back what it found in one has never seen it. */
export function protegerTexto(antes: Readonly<Record<string, string>>, depois: Readonly<Record<string, string>>): void {
  if (!antes.texto?.trim() || depois.texto?.trim() || JSON.stringify(antes).length <= LIMITES.total) return;
  erro(
    'O texto desta minuta ficaria vazio. Se é o que você quer, deixe nele uma palavra; se não, abra-a de novo.',
    409,
  );
}

function camposAceitos(dados: Record<string, unknown>, tipo: string): boolean {
  const campos = Object.entries(dados);
  const { total } = tipo === 'minutas' ? LIMITES_DA_MINUTA : LIMITES;
  const limiteDe = (nome: string) => (tipo === 'minutas' && nome === 'texto' ? LIMITES_DA_MINUTA : LIMITES).campo;
  return (
    campos.length <= CAMPOS &&
    campos.every(([nome, valor]) => typeof valor === 'string' && valor.length <= limiteDe(nome)) &&
    JSON.stringify(dados).length <= total
  );
}
