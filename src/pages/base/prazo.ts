import { hoje } from '../../shared/datas.js';
import { diasEntre } from '../../shared/dias.js';
import { el } from './elementos.js';
import { fmtDate } from './formatos.js';

const EM_PALAVRAS = new Intl.RelativeTimeFormat('pt-BR', { numeric: 'auto' });

/** How far a day is from today, in the words of people. */
export function distancia(data: string): string {
  const dias = diasEntre(hoje(), data);
  if (Number.isNaN(dias)) return '';
  return `${dias < 0 ? 'venceu ' : ''}${EM_PALAVRAS.format(dias, 'day')}`;
}

/** The day on which something is due, and the hour until it has passed; as long as it is pending, how far away that is, too. */
export function criarPrazo(data: string, pendente: boolean, hora = ''): HTMLElement {
  const atrasado = pendente && data !== '' && data < hoje();
  const caixa = el('span', undefined, atrasado ? 'prazo mau' : 'prazo');
  caixa.append(el('span', fmtDate(data), 'numero'));
  const detalhe = [pendente && distancia(data), !atrasado && hora].filter(Boolean).join(', ');
  if (detalhe) caixa.append(' ', el('small', detalhe));
  return caixa;
}
