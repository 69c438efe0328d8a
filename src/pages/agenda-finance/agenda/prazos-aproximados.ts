import { hoje } from '../../../shared/datas.js';
import { limitarData, rotular } from '../../base/campos.js';
import { btn, card, el } from '../../base/elementos.js';
import { fmtDate } from '../../base/formatos.js';
import { tentar } from '../../base/mensagens.js';
import { VestorinPrazoAproximado } from './prazo-aproximado.js';

/** An estimate in business days, for a first look; it never makes a deadline. */
export function v526Calculadora(area: HTMLElement): void {
  const quadro = card('Calculadora de prazos — estimativa');
  const inicio = el('input');
  inicio.type = 'date';
  inicio.value = hoje();
  limitarData(inicio);
  const dias = el('input');
  dias.type = 'number';
  dias.min = '1';
  dias.max = '730';
  dias.value = '15';
  const resultado = el('output');
  const aviso = el(
    'p',
    'Este cálculo é aproximado e pode variar conforme feriados estaduais ou municipais, suspensões do tribunal e o tipo de intimação. Confira o prazo antes de utilizar.',
    'dica',
  );
  const calcular = () =>
    tentar(() => {
      const estimativa = VestorinPrazoAproximado.calcular(inicio.value, dias.value);
      resultado.textContent = `Vencimento estimado: ${fmtDate(estimativa.vencimento)}`;
      aviso.textContent = estimativa.aviso;
    });

  const formulario = el('form', undefined, 'estimativa');
  formulario.noValidate = true;
  formulario.addEventListener('submit', (evento) => {
    evento.preventDefault();
    calcular();
  });
  const enviar = btn('Calcular prazo aproximado', () => undefined, '');
  enviar.type = 'submit';
  formulario.append(
    rotular('Data inicial', 'inicioDoPrazo', inicio),
    rotular('Prazo em dias úteis', 'diasDoPrazo', dias),
    enviar,
    resultado,
  );
  quadro.append(
    el(
      'p',
      'Informe a data inicial e a quantidade de dias úteis. O Vestorin considera fins de semana, feriados nacionais usuais e recesso CPC; não consulta calendários online.',
    ),
    formulario,
    aviso,
  );
  area.append(quadro);
}
