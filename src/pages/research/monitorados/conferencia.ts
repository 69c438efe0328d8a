import {
  type Cobertura,
  type Conferencia,
  conferidoAte,
  maisAntiga,
  PUBLICADOS_MOSTRADOS,
  respondeuNaVez,
  respondidoEm,
} from '../../../shared/consultation/conferencia.js';
import { diaDoCarimbo, hoje } from '../../../shared/datas.js';
import type { ProcessoDoBanco } from '../../../shared/research/banco-processos.js';
import { el } from '../../base/elementos.js';
import { haQuanto, momento, plural } from '../../base/formatos.js';
import { emPalavras } from '../../base/mensagens.js';
import { dia, faixa, juntar } from '../textos.js';

/** Who has answered for what the office follows, and who is silent: the words that every page has for it. */

/** Said of a lawsuit that no source has answered for. */
export const SEM_LEITURA = 'Aguardando a 1ª conferência';

/** What can't be read is told as such: it must not look like silence about nothing. */
export const lerConferencia = (): Promise<Conferencia | Error> =>
  vestorin.conferencia().catch((erro) => new Error(emPalavras(erro)));

export function quando(instante: string): string {
  const hora = new Date(instante).toLocaleTimeString('pt-BR', { timeStyle: 'short' });
  return diaDoCarimbo(instante) === hoje() ? `hoje às ${hora}` : momento(instante);
}

const processos = (quantos: number) => quantos > 0 && plural(quantos, 'processo', 'processos');
const oabs = (quantos: number) => quantos > 0 && plural(quantos, 'OAB', 'OABs');

function silencioDoDjen(inscricoes: Cobertura, doDiario: Cobertura): string {
  const mudos = [inscricoes, doDiario].filter(({ falharam }) => falharam > 0);
  if (!mudos.length) return '';
  const quem = juntar([oabs(inscricoes.falharam), processos(doDiario.falharam)], ' e ');
  const desde = maisAntiga(mudos);
  return desde ? `DJEN sem resposta desde ${quando(desde)} (${quem})` : `DJEN ainda sem resposta (${quem})`;
}

/** Nobody is to blame for a weekend: the round has only begun. */
export function conferindoODjen(...coberturas: readonly Cobertura[]): string | false {
  const aConferir = coberturas.filter(({ calados }) => calados > 0);
  if (!aConferir.length || coberturas.some(({ falharam }) => falharam > 0)) return false;
  const ate = maisAntiga(aConferir);
  return ate ? `DJEN conferido até ${quando(ate)}; conferindo agora.` : 'DJEN: primeira conferência em andamento.';
}

const silencioDasFontes = ({ falharam, desde }: Cobertura): string | false =>
  falharam > 0 && `${processos(falharam)} ${desde ? `sem conferência desde ${quando(desde)}` : 'sem a 1ª conferência'}`;

/** Those about which other sources have answered all the same. */
const semTribunal = ({ tribunais }: Conferencia): number => tribunais.calados;

/** That nothing happened is only said of the sources that have answered in their turn, and up to when. */
export function semNovidades(conferencia: Conferencia | Error, fontes = 'no DJEN e no DataJud'): string {
  if (conferencia instanceof Error) return '';
  const ate = conferidoAte(conferencia);
  if (!ate) return '';
  return `${semTribunal(conferencia) ? `Sem novidades ${fontes}` : '✓ Sem novidades'} até ${quando(ate)}`;
}

/** Told in place of "Sem novidades": of what was published before, no alert speaks. */
export function publicadosAntes(
  publicados: readonly { processo: string; data: string }[],
  total = publicados.length,
): string {
  const mostrados = publicados.slice(0, PUBLICADOS_MOSTRADOS).map(({ processo, data }) => `${processo} (${dia(data)})`);
  const quais = `${mostrados.join(', ')}${total > mostrados.length ? ` e mais ${total - mostrados.length}` : ''}`;
  const [cadastro, confira] =
    total > 1 ? ['os processos foram cadastrados', 'os prazos'] : ['o processo foi cadastrado', 'o prazo'];
  return `Já havia publicação recente no DJEN quando ${cadastro}: ${quais}. Confira ${confira}.`;
}

/** Who is silent, and since when. */
export const silencios = ({ oabs: inscricoes, djen, processos: todos }: Conferencia): string =>
  juntar([silencioDoDjen(inscricoes, djen), silencioDasFontes(todos)]);

/** How far today's round has come, once it isn't at its end. */
function volta(todos: Cobertura, inscricoes: Cobertura): string | false {
  if (todos.hoje === todos.total && inscricoes.hoje === inscricoes.total) return false;
  const feitos = ({ hoje: quantos, total }: Cobertura, nome: [um: string, varios: string]) =>
    total > 0 && `${quantos.toLocaleString('pt-BR')} de ${plural(total, ...nome)}`;
  const conferidos = juntar([feitos(todos, ['processo', 'processos']), feitos(inscricoes, ['OAB', 'OABs'])], ' e ');
  return `Conferidos hoje: ${conferidos}. O Vestorin continua enquanto estiver aberto.`;
}

/**
 * Who is silent and since when, and how far today's round has come. On the page of the publications that is about the
 * office's own lawsuits, everywhere else about those that it follows. Empty where there is nothing to ask for.
 */
export function quadroDaConferencia(lida: Conferencia | Error, publicacoes = false): HTMLElement {
  const quadro = el('div', undefined, 'conferencia');
  if (lida instanceof Error) {
    quadro.append(faixa(`O que é monitorado não pôde ser lido: ${lida.message}`));
    return quadro;
  }
  const { falha, oabs: inscricoes } = lida;
  const noDiario = publicacoes ? lida.publicacoes : lida.djen;
  const calados = publicacoes ? silencioDoDjen(inscricoes, noDiario) : silencios(lida);
  const semLeitura = publicacoes ? 0 : semTribunal(lida);
  const notas = [
    semLeitura > 0 &&
      `Em ${processos(semLeitura)} o tribunal não foi lido, ou só em parte. Abra o processo para ver por quê.`,
    conferindoODjen(inscricoes, noDiario),
    volta(publicacoes ? lida.publicacoes : lida.processos, inscricoes),
  ];
  if (falha) quadro.append(faixa(`Há novidades que não puderam ser guardadas: ${falha}`));
  if (calados) quadro.append(faixa(`${calados}.`));
  for (const nota of notas) if (nota) quadro.append(el('p', nota, 'dica'));
  return quadro;
}

/**
 * Which of a lawsuit's sources its reading passes over: the court only where nothing else on the page says that it wasn't
 * read.
 */
export function lacunasDe(
  { ultimaFalha, tribunalEm, diarioEm, verificacao }: ProcessoDoBanco,
  ultima: string,
  tribunalDito: boolean,
): string[] {
  const atrasada = (fonte: string, lidaEm: string) => {
    if (!respondeuNaVez(ultima) || respondeuNaVez(lidaEm)) return '';
    const antes = respondidoEm(lidaEm);
    return antes ? `${fonte} só até ${dia(diaDoCarimbo(antes))}` : `${fonte} não lido`;
  };
  return [
    ultimaFalha && 'sem resposta na última tentativa',
    tribunalDito ? '' : atrasada('tribunal', tribunalEm) || (verificacao?.emParte ? 'tribunal só em parte' : ''),
    atrasada('DJEN', diarioEm),
  ].filter(Boolean);
}

/** The sources that a search of one lawsuit asked in vain, or for a part alone. */
export const caladas = (antes: ProcessoDoBanco | undefined, depois: ProcessoDoBanco | undefined): string =>
  juntar(
    [
      (antes?.diarioEm ?? '') === depois?.diarioEm && 'o DJEN não respondeu',
      (antes?.tribunalEm ?? '') === depois?.tribunalEm
        ? 'o tribunal não foi lido'
        : depois?.verificacao?.emParte && 'o tribunal só foi lido em parte',
    ],
    ' e ',
  );

/** How old a lawsuit's reading is, and what it passes over. */
export function celulaConferido(
  processo: ProcessoDoBanco,
  em: 'ultimaConsulta' | 'diarioEm' = 'ultimaConsulta',
  tribunalDito = processo.verificacao?.tipo === 'verificacao',
): HTMLElement {
  const ultima = respondidoEm(processo[em]);
  const caixa = el('span', undefined, 'com-detalhe');
  caixa.append(el('span', ultima ? haQuanto(ultima) : 'ainda não', respondeuNaVez(ultima) ? '' : 'mau'));
  caixa.title = juntar([momento(ultima), processo.ultimaFalha]);
  for (const lacuna of lacunasDe(processo, ultima, tribunalDito)) caixa.append(el('small', lacuna, 'mau'));
  return caixa;
}
