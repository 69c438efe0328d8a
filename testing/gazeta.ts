import { somenteDigitos } from '../src/shared/texto.js';
import { numeroJudicial } from './escritorio.js';

const TRIBUNAIS = ['TJSP', 'TJRJ', 'TJMG'];
const TEXTO =
  'Fica a parte autora intimada para, no prazo de 15 (quinze) dias, manifestar-se sobre a contestação e os documentos que a acompanham. ';

/** A communication as the national gazette sends it. */
export const comunicacao = (numero: string, ordem: number) => ({
  id: ordem + 1,
  hash: `aB3dE6gH9jK2${ordem}`,
  numero_processo: somenteDigitos(numero),
  data_disponibilizacao: `2026-0${1 + (ordem % 6)}-1${ordem % 9}`,
  siglaTribunal: TRIBUNAIS[ordem % 3],
  tipoComunicacao: 'Intimação',
  nomeOrgao: `${1 + (ordem % 8)}ª Vara Cível`,
  nomeClasse: ordem % 2 ? 'Procedimento Comum Cível' : 'Execução de Título Extrajudicial',
  texto: TEXTO.repeat(1 + (ordem % 7)),
  destinatarios: [{ nome: 'Marta Oliveira' }, { nome: 'Banco Aurora S.A.' }],
  destinatarioadvogados: [{ advogado: { nome: 'Helena Prado', numero_oab: '13032', uf_oab: 'SP' } }],
});

/** What the gazette has for a search: the communications of one lawsuit, or of several of one person. */
export function gazetaDeExemplo(endereco: string): { count: number; items: readonly unknown[] } {
  const numero = new URL(endereco).searchParams.get('numeroProcesso');
  const items = Array.from({ length: 12 }, (_, ordem) => comunicacao(numero ?? numeroJudicial(ordem % 9), ordem));
  return { count: items.length, items };
}
