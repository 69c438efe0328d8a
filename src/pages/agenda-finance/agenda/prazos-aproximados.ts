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
  formulario.id = 'estimativa';
  formulario.noValidate = true;
  formulario.addEventListener('submit', (evento) => {
    evento.preventDefault();
    calcular();
  });
  const enviar = btn('Calcular prazo aproximado', () => undefined, '');
  enviar.type = 'submit';
  formulario.append(
    rotular('Data da publicação ou intimação (não é contada)', 'inicioDoPrazo', inicio),
    rotular('Prazo em dias úteis', 'diasDoPrazo', dias),
    enviar,
    resultado,
  );
  quadro.append(
    el(
      'p',
      'Conta dias úteis, com os feriados nacionais e a suspensão de 20/12 a 20/01. Carnaval, Quinta-feira Santa, Corpus Christi e feriados locais não entram.',
    ),
    formulario,
    aviso,
  );
  area.append(quadro);
}
