/*
 * Pins down which messages `pedeAlgo` takes to ask something of their reader, by their wording
 * alone.
 */
import { expect, test } from 'vitest';
import { pedeAlgo } from './mensagens.js';

// The point of 'Dra.' ends no sentence, as fewer than three small letters precede it.
test.each([
  ['Lançamento salvo. Faltam R$ 200,00: lance-os à parte para continuar cobrando.', true],
  ['Minuta salva em PDF. O cadastro diz outra coisa: endereço.', true],
  ['Processo salvo. 2 prazos ou compromissos continuam com Helena Prado.', true],
  ['Minuta salva em PDF.', false],
  ['Lançamento salvo, já vencido: 10/01/2026.', false],
  ['Dra. Ana Sá agora faz parte do escritório.', false],
])('"%s" waits for its reader: %s', (mensagem, espera) => expect(pedeAlgo(mensagem)).toBe(espera));
