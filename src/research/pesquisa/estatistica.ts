/*
 * Asks the court statistics about one lawsuit and turns the answer into the items and the detail
 * line of a search. The query comes from the options, and a pause it reports goes to the row of
 * the running source. Fresh and stored answers share one path; a stored one also marks its items
 * and the row with the time it was saved and with the reason why nothing newer came.
 */
import { formatarCNJ } from '../../shared/cnj.js';
import { comPonto, momento, plural } from '../../shared/escrita.js';
import type { RegistroDatajud, ResultadoProfundo } from '../../shared/research/datajud.js';
import { nomeDaInstancia } from '../../shared/research/instancia.js';
import { FONTE_DATAJUD, type ItemPesquisa } from '../../shared/research/pesquisa.js';
import type { Opcoes } from './opcoes.js';
import type { Quadro, Resposta } from './quadro.js';

/**
 * Empty parts vanish with their separator. Without a maximum the slice ends at undefined, which
 * keeps the whole text.
 */
const juntar = (partes: readonly string[], maximo?: number): string =>
  partes.filter(Boolean).join(' · ').slice(0, maximo);

function comoItem(registro: RegistroDatajud, copiaDe: string | undefined): ItemPesquisa {
  const { numero, tribunal, alias, grau, classe, orgao, orgaoCodigo, assuntos, movimentos } = registro;
  const { ajuizamento, sistema, formato, ultimoMovimento } = registro;
  // The instance key tells apart records of one number, such as tjsp|G1|1ª Vara when the chamber
  // has no code.
  return {
    tipo: 'processo',
    numero,
    instancia: [alias, grau, orgaoCodigo || orgao].join('|'),
    titulo: juntar([`Processo ${formatarCNJ(numero)}`, tribunal, nomeDaInstancia(grau)]),
    descricao: juntar([classe, orgao, assuntos.slice(0, 3).join(', ')], 360),
    data: registro.atualizadoEm,
    fonte: FONTE_DATAJUD,
    url: registro.documentacao,
    tribunal,
    grau,
    classe,
    orgao,
    assuntos,
    ajuizamento,
    sistema,
    formato,
    ultimoMovimento,
    movimentos,
    quantidadeMovimentos: movimentos.length,
    ...(copiaDe && { doArquivo: true, consultadoEm: copiaDe }),
  };
}

/** Why there is only a copy: somebody may have to do something about it. */
const falhaDe = ({ falhaAtual }: ResultadoProfundo): string => comPonto(falhaAtual || 'O DataJud não respondeu agora');

function detalheDe(resultado: ResultadoProfundo): string {
  const { itens, instancias, dica, doArquivo, salvoEm = '' } = resultado;
  const consultadas = instancias.map(({ alias, estado }) => `${alias.toUpperCase()} ${estado}`);
  // A single instance goes unnamed, since the list only helps when several were asked.
  return juntar([
    doArquivo
      ? `${falhaDe(resultado)} Dados guardados em ${momento(salvoEm)}`
      : plural(itens.length, 'registro', 'registros'),
    consultadas.length > 1 ? `instâncias: ${consultadas.join(', ')}` : '',
    dica,
  ]);
}

/** What the court statistics hold of one lawsuit, asked under the name of a running source. */
export async function consultarEstatistica(
  quadro: Quadro,
  { consultaDatajud }: Opcoes,
  nome: string,
  numero: string,
): Promise<Resposta> {
  // Thrown rather than returned empty, so that a source that's absent doesn't pass for one that
  // found nothing.
  if (!consultaDatajud) throw new Error('fonte indisponível');
  const aoAguardar = (milissegundos: number) => {
    // Rounded up, so that the wait isn't announced as shorter than it is: 4200 ms reads as 5 s.
    const segundos = Math.ceil(milissegundos / 1000);
    quadro.esperar(nome, `o CNJ pediu uma pausa; a pesquisa continua em ${segundos} s`);
  };
  const resultado = await consultaDatajud({ tipo: 'cnj', valor: numero }, { aoAguardar });
  // Falsy for a fresh answer, and comoItem then adds no mark of a stored copy.
  const guardadoEm = resultado.doArquivo && resultado.salvoEm;
  return {
    itens: resultado.itens.map((registro) => comoItem(registro, guardadoEm)),
    detalhe: detalheDe(resultado),
    ...(resultado.doArquivo && { deHoje: false, guardadoEm, erro: falhaDe(resultado) }),
  };
}
