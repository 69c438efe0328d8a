/*
 * Words the warnings about what goes and what stays when a record is deleted. `vaoComProcesso`
 * gathers the hours worked and the fee forecast of a lawsuit, then adds what `ficamGuardados` says
 * of its archived papers. Both only read and return a text, which is empty where there is nothing
 * to tell.
 */
import type { EscopoRepositorio } from '../../../shared/store/arquivos.js';
import { ePrevisao } from '../../../shared/store/lancamentos.js';
import { segundosDe } from '../../agenda-finance/horas/apontamentos.js';
import { money, plural } from '../../base/formatos.js';
import { estado } from '../estado.js';

const lista = new Intl.ListFormat('pt-BR');

/** What a deleted record leaves behind: its archived papers are out of reach then, and still there. */
export async function ficamGuardados(escopo: EscopoRepositorio, id: string): Promise<string> {
  const arquivados = (await vestorin.repositorioListar(escopo, id)).filter(({ ativo }) => !ativo).length;
  if (!arquivados) return '';
  const documentos = plural(arquivados, 'documento arquivado', 'documentos arquivados');
  return `${documentos} ${arquivados === 1 ? 'continua' : 'continuam'} na pasta de dados e nos backups.`;
}

function tempo(segundos: number): string {
  // Rounded to whole minutes: 29 seconds are still told as seconds, 90 become 2 minutes, and 5400
  // give 1 hour and 30 minutes. A part that is zero is left out.
  const minutos = Math.round(segundos / 60);
  if (minutos < 1) return plural(segundos, 'segundo', 'segundos');
  const [horas, resto] = [Math.floor(minutos / 60), minutos % 60];
  return [
    ...(horas ? [plural(horas, 'hora', 'horas')] : []),
    ...(resto ? [plural(resto, 'minuto', 'minutos')] : []),
  ].join(' e ');
}

/** What is deleted with a lawsuit, and what stays of it. */
export async function vaoComProcesso(id: string): Promise<string> {
  const daqui = ({ processoId }: { processoId: string }): boolean => processoId === id;
  const apontamentos = (await vestorin.listarTempos()).filter(daqui);
  const segundos = apontamentos.reduce((soma, apontamento) => soma + segundosDe(apontamento), 0);
  // `find` stops at the first forecast, so one amount at most is named.
  const previsao = estado.dados.financeiro.filter(daqui).find(ePrevisao);
  const juntos = [
    ...(segundos ? [`${tempo(segundos)} de trabalho`] : []),
    ...(previsao ? [`a previsão de honorários de ${money(previsao.valor)}`] : []),
  ];
  const frases = [
    juntos.length && `Também será excluído o que é só dele: ${lista.format(juntos)}.`,
    await ficamGuardados('honorarios', id),
  ];
  // Drops the 0 of an empty `juntos` as well as an empty text.
  return frases.filter(Boolean).join(' ');
}
