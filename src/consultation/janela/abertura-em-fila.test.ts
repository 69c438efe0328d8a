/*
 * Runs the queued opener against a simulated court under fake timers, and checks when the lawyer
 * is told of waiting windows, who gives way to them and what clicking the notice does.
 */
import { expect, test, vi } from 'vitest';
import { ORIGEM, simularTribunal } from '../../../testing/tela-simulada.js';
import type { AvisoDoSistema } from '../../shared/sistema.js';
import { criarAbertura } from './abertura-em-fila.js';
import { emAndamento } from './janela-consulta.js';

test('the lawyer is told once when a window that waits for him holds others back', async () => {
  vi.useFakeTimers();
  const { tribunal, abrirTela, aoCapturar } = simularTribunal({
    inicio: { vista: { captcha: true }, passo: ['verificacao'] },
  });
  const avisar = vi.fn(async (_aviso: AvisoDoSistema) => undefined);
  const nada = async () => undefined;
  const abertura = criarAbertura({ abrirTela, avisar, copiar: nada, salvarDiagnostico: () => '', aguardarVez: nada });
  // Each call may make a new opener, but all come from one `abertura` and so share its queue and
  // its memory of windows already announced.
  const consultar = (sigla: string, abrir = abertura()) =>
    abrir({
      modo: 'processo',
      numero: '08012340520268260100',
      numeroFormatado: '0801234-05.2026.8.26.0100',
      sigla,
      tipo: 'numero',
      valor: '',
      url: ORIGEM,
      rotulo: '',
      sistema: 'esaj',
      portal: ORIGEM,
      dica: '',
      preenchidoNaUrl: false,
      alternativas: [],
      aoCapturar,
    });
  const pedidas = [consultar('TJSP')];
  await vi.advanceTimersByTimeAsync(3000);
  // One window waits for the lawyer, but at another court, and places are left among the three:
  // nobody is held back, so nothing is told.
  pedidas.push(consultar('TRF3'));
  expect(avisar).not.toHaveBeenCalled();
  pedidas.push(consultar('TJSP'), consultar('TJSP'));
  // No timer has to run first, as the notice goes out before the opener's first await. The second
  // call adds none, because the waiting window was announced already.
  expect(avisar).toHaveBeenCalledOnce();
  // The watch over the office's lawsuits waits behind none, and reads the other courts.
  const daVigia = abertura({ fundo: true, cedeAVez: true });
  expect(await consultar('TJSP', daVigia)).toMatchObject({ automatico: 'falhou' });
  const outro = consultar('TJCE', daVigia);
  await vi.advanceTimersByTimeAsync(3000);
  expect(await outro).toMatchObject({ automatico: 'verificacao' });
  tribunal.mostrada = false;
  avisar.mock.calls[0]![0].aoClicar();
  expect(tribunal.mostrada).toBe(true);
  // Each cancelled window lets the next in the queue open, so cancelling goes on until none is
  // left.
  while (emAndamento.size) {
    for (const consulta of emAndamento) consulta.cancelar();
    await vi.advanceTimersByTimeAsync(0);
  }
  expect(await Promise.all(pedidas)).toEqual([null, null, null, null]);
  vi.useRealTimers();
});
