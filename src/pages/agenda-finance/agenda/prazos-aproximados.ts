/*
 * Puts a small calculator on the page that estimates a deadline from a date and a number of
 * business days. Submitting the form runs the calculation and writes a sentence into the output;
 * nothing is stored.
 */
import { limitarData, rotular } from '../../base/campos.js';
import { btn, card, el } from '../../base/elementos.js';
import { fmtDate, plural } from '../../base/formatos.js';
import { tentar } from '../../base/mensagens.js';
import { AVISO_DE_ESTIMATIVA, VestorinPrazoAproximado } from './prazo-aproximado.js';
import { SO_DIAS_UTEIS } from './procedimento.js';

/** An estimate in business days, for a first look; it never makes a deadline. */
export function v526Calculadora(area: HTMLElement): void {
  const quadro = card('Calcular prazo');
  const inicio = el('input');
  inicio.type = 'date';
  limitarData(inicio);
  const dias = el('input');
  dias.type = 'number';
  dias.min = '1';
  dias.max = '730';
  dias.value = '15';
  const resultado = el('output');
  const calcular = () =>
    tentar(() => {
      // Invalid input throws here, before the output is touched, so an earlier result stays as it
      // was.
      const { vencimento, dias: contados } = VestorinPrazoAproximado.calcular(inicio.value, dias.value);
      // It stays while the fields are changed, so it says what it was counted from.
      const doQue = `${plural(contados, 'dia útil', 'dias úteis')} depois de ${fmtDate(inicio.value)}`;
      resultado.textContent = `Vence em ${fmtDate(vencimento)}, ${doQue}`;
    });

  const formulario = el('form', undefined, 'estimativa');
  formulario.id = 'estimativa';
  // The browser's own checks would stop the submission of, say, 731 days before the handler runs;
  // without them the refusal comes from the calculation with its own words.
  formulario.noValidate = true;
  formulario.addEventListener('submit', (evento) => {
    // Without this the browser would send the form and load the page anew.
    evento.preventDefault();
    calcular();
  });
  // The click itself does nothing: the work hangs on the form's submit event, so Enter in a field
  // calculates too.
  const enviar = btn('Calcular', () => undefined, '');
  enviar.type = 'submit';
  formulario.append(
    rotular('Data da publicação ou intimação', 'inicioDoPrazo', inicio),
    rotular('Prazo em dias úteis', 'diasDoPrazo', dias),
    enviar,
    resultado,
  );
  quadro.append(formulario, el('p', `${SO_DIAS_UTEIS} ${AVISO_DE_ESTIMATIVA}`, 'dica'));
  area.append(quadro);
}
