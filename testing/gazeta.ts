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
  ativo: true,
  data_cancelamento: null,
  destinatarios: [{ nome: 'Marta Oliveira' }, { nome: 'Banco Aurora S.A.' }],
  destinatarioadvogados: [{ advogado: { nome: 'Helena Prado', numero_oab: '13032', uf_oab: 'SP' } }],
});

type Comunicacao = Partial<ReturnType<typeof comunicacao>>;

/** It bears more than any test asks for, and says so: nobody has to wait for the next minute. */
export const SEM_LIMITE = { 'x-ratelimit-limit': '100000' };

/**
 * The national gazette's answer to a request, out of all that it has of whoever is asked for: a page, whose length it calls
 * the count, with ids that it never gave before.
 */
export function naGazeta(endereco: string, publicadas: readonly Comunicacao[]) {
  const busca = new URL(endereco).searchParams;
  const [pagina, porPagina] = [Number(busca.get('pagina')), Number(busca.get('itensPorPagina'))];
  const items = publicadas.slice((pagina - 1) * porPagina, pagina * porPagina).map((uma) => ({
    ...uma,
    id: Math.floor(Math.random() * 1e9),
    ...(busca.has('numeroOab') && {
      destinatarioadvogados: [
        { advogado: { nome: 'Helena Prado', numero_oab: busca.get('numeroOab'), uf_oab: busca.get('ufOab') } },
      ],
    }),
  }));
  return { json: { status: 'success', message: 'Sucesso', count: items.length, items }, cabecalhos: SEM_LIMITE };
}

/** The communications of one lawsuit, or of several of one person. */
export function gazetaDeExemplo(endereco: string): ReturnType<typeof naGazeta> {
  const numero = new URL(endereco).searchParams.get('numeroProcesso');
  const publicadas = Array.from({ length: 12 }, (_, ordem) => comunicacao(numero ?? numeroJudicial(ordem % 9), ordem));
  return naGazeta(endereco, publicadas);
}
