/*
 * Turns a raw search answer into flat records of one lawsuit. normalizar unwraps the hits, keeps
 * those of the number asked for and decides whether the answer makes sense; comoRegistro then
 * flattens each lawsuit and has comoMovimento shape its movements. The input is untyped, so fields
 * are read through membros, texto or comoLista, and text is cut to a length on the way.
 */
import { createHash } from 'node:crypto';
import type { RegistroDatajud } from '../../../shared/research/datajud.js';
import { falhaPor } from '../../../shared/research/motivos.js';
import { comoLista, ordemDeTexto, somenteDigitos } from '../../../shared/texto.js';
import { membros, texto } from '../campos.js';
import { DOCUMENTACAO, FONTE } from './autorizacao.js';

const MAX_LIDOS = 2000;
const MAX_MOVIMENTOS = 1000;

/** The same movement has the same identifier in every reading: monitors compare them. */
const hashMovimento = (codigo: string, data: string, nome: string): string =>
  createHash('sha256')
    .update(JSON.stringify([codigo, data, nome]))
    .digest('hex')
    .slice(0, 24);

function comoMovimento(entrada: unknown): RegistroDatajud['movimentos'][number] {
  const movimento = membros(entrada);
  const codigo = texto(movimento.codigo, 30);
  const nome = texto(movimento.nome, 220);
  const data = texto(movimento.dataHora, 50);
  const complementos = comoLista(movimento.complementosTabelados)
    .slice(0, 6)
    .map(membros)
    .map((complemento) => [texto(complemento.descricao, 160), texto(complemento.nome, 160)].filter(Boolean).join(': '))
    .map((complemento) => complemento.slice(0, 160))
    .filter(Boolean);
  // The id is taken from the values as cut above, so changing those lengths would change the id of
  // a longer movement. Complements stay out of it.
  return { codigo, nome, data, complementos, id: hashMovimento(codigo, data, nome) };
}

/** Some courts send "20170313185559". */
const comoData = (data: string): string => data.replace(/^(\d{4})(\d\d)(\d\d)\d{6}$/, '$1-$2-$3');

function comoRegistro(processo: Record<string, unknown>, numero: string, alias: string): RegistroDatajud {
  const orgao = membros(processo.orgaoJulgador);
  // The last 2000 as sent are read, then sorted by date text with the latest first, and 1000 are
  // kept: 2500 usable ones lose 500 before the sort and 1000 after it. ultimoMovimento relies on
  // this order.
  const movimentos = comoLista(processo.movimentos)
    .slice(-MAX_LIDOS)
    .map(comoMovimento)
    .filter(({ nome, codigo }) => nome || codigo)
    .sort((a, b) => ordemDeTexto(b.data, a.data))
    .slice(0, MAX_MOVIMENTOS);
  return {
    numero,
    tribunal: texto(processo.tribunal, 40) || alias.toUpperCase(),
    alias,
    grau: texto(processo.grau, 40),
    classe: texto(membros(processo.classe).nome, 180),
    orgao: texto(orgao.nome, 180),
    assuntos: comoLista(processo.assuntos)
      .slice(0, 12)
      .map((assunto) => texto(membros(assunto).nome, 150)),
    ajuizamento: comoData(texto(processo.dataAjuizamento, 40)),
    atualizadoEm: texto(processo.dataHoraUltimaAtualizacao, 50),
    sistema: texto(membros(processo.sistema).nome, 60),
    formato: texto(membros(processo.formato).nome, 40),
    orgaoCodigo: texto(orgao.codigo, 20),
    municipioIBGE: texto(orgao.codigoMunicipioIBGE, 10),
    movimentos,
    ultimoMovimento: movimentos[0] ?? null,
    quantidadeMovimentosVisiveis: movimentos.length,
    fonte: FONTE,
    documentacao: DOCUMENTACAO,
    aviso: 'Dados do processo que os tribunais enviam ao CNJ.',
  };
}

/** The lawsuit in an answer of the search; what the courts keep secret is left out. */
export function normalizar(resposta: unknown, numero: string, alias: string): RegistroDatajud[] {
  const { hits, total } = membros(membros(resposta).hits);
  const achados = comoLista(hits).map((achado) => membros(membros(achado)._source));
  const doNumero = achados.filter(({ numeroProcesso }) => somenteDigitos(numeroProcesso) === numero);
  // The total may be an object with a value or a bare number; what gives no number counts as 0.
  const informado = Number(membros(total).value ?? total) || 0;
  // No hits and a total of 0 mean that nothing was found, but hits or a total without a lawsuit of
  // this number are a failure. Secret lawsuits are dropped only afterwards, so an answer with
  // nothing else gives an empty list.
  if (!Array.isArray(hits) || (!doNumero.length && (achados.length || informado))) {
    throw falhaPor('formato', 'O DataJud respondeu de um jeito que o Vestorin não entende.');
  }
  return doNumero
    .slice(0, 10)
    .filter(({ nivelSigilo }) => Number(nivelSigilo ?? 0) === 0)
    .map((processo) => comoRegistro(processo, numero, alias));
}
