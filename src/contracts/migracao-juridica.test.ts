/*
 * Checks what the validator of client and lawsuit packages accepts and refuses. Small builders
 * make a valid package, and a case changes the part it is about. Checking stops at the first
 * failure, so a refused package must pass the checks that come before its own.
 */
import { expect, test } from 'vitest';
import { bytesDe, MAX_BYTES, preparar } from './migracao-juridica.js';

const cliente = (campos: object = {}) => ({ id: 'c1', nome: 'Padaria Sol', ...campos });
const lote = (clientes: unknown, processos: unknown = []) => ({ clientes, processos });
const muitos = (quantos: number) => Array.from({ length: quantos }, (_, i) => cliente({ id: `c${i}` }));
/**
 * The record is level 0 and its field level 1, so the text in `aninhado(8)` lands on level 9, past
 * the limit of 8.
 */
const aninhado = (niveis: number): unknown => (niveis ? [aninhado(niveis - 1)] : 'fim');
/** A package of exactly so many bytes. */
function comBytes(bytes: number) {
  // Twenty times 22,400 two-byte letters are 896,000 bytes: just under the package limit, with no
  // record over its own 50,000.
  const clientes = muitos(20).map((registro) => ({ ...registro, observacoes: 'á'.repeat(22_400) }));
  // One-byte letters fill the rest, so the size is hit exactly; fewer `bytes` than the records
  // already take would make `repeat` throw.
  clientes[0]!.observacoes += 'x'.repeat(bytes - bytesDe(lote(clientes)));
  return lote(clientes);
}

test('a package keeps each record whole, its title and its link', () => {
  const processo = { id: 7, cliente: '', numero: '', numeroInterno: 12, clienteId: 'c1' };
  // A title of 190 passes the check for 200 and is cut to 180, while the content keeps it whole.
  // Both lists may use `c1`: ids are compared within a list.
  expect(preparar(lote([cliente({ nome: 'N'.repeat(190) })], [processo, { id: 'c1', area: 'Cível' }]))).toEqual({
    clientes: [
      { idOrigem: 'c1', titulo: 'N'.repeat(180), referencia: null, conteudo: cliente({ nome: 'N'.repeat(190) }) },
    ],
    processos: [
      { idOrigem: '7', titulo: '12', referencia: 'c1', conteudo: processo },
      { idOrigem: 'c1', titulo: 'Cível', referencia: null, conteudo: { id: 'c1', area: 'Cível' } },
    ],
  });
  expect(
    preparar(
      lote(
        muitos(150),
        muitos(150).map(({ id }) => ({ id, area: 'Cível', clienteId: null })),
      ),
    ),
  ).toBeTruthy();
  expect(preparar(comBytes(MAX_BYTES)).clientes).toHaveLength(20);
});

// JSON.parse makes `__proto__` a field of its own, where an object literal would set the
// prototype. The bottomless value fails already when the package is measured, before levels are
// counted.
test.each<[string, unknown, string]>([
  ['a list', [], 'Pacote de migração inválido'],
  ['a third list', { ...lote([cliente()]), agenda: [] }, 'Pacote contém categorias não autorizadas nesta etapa'],
  ['a missing list', { clientes: [cliente()] }, 'Informe as listas de clientes e processos'],
  ['nothing', lote([]), 'Lote vazio ou superior ao limite de 150 registros por tipo'],
  ['too many', lote(muitos(151)), 'Lote vazio ou superior ao limite de 150 registros por tipo'],
  ['a byte too many', comBytes(MAX_BYTES + 1), 'Lote excede 900 KB; reduza a quantidade de registros'],
  ['no record', lote([null]), 'Registro inválido: clientes'],
  ['a deep value', lote([cliente({ a: aninhado(8) })]), 'Estrutura de registro muito profunda'],
  ['a bottomless value', lote([JSON.parse(`{"a":${'['.repeat(9e4)}${']'.repeat(9e4)}}`)]), 'muito profunda'],
  ['a long list', lote([cliente({ a: Array(301).fill(1) })]), 'Lista do registro muito extensa'],
  ['a prototype', lote([JSON.parse('{"id":"c1","nome":"X","__proto__":{}}')]), 'Campo de registro inválido'],
  ['no number', lote([cliente({ a: Number.NaN })]), 'Tipo de dado inválido no registro'],
  ['a dotted id', lote([cliente({ id: 'c.1' })]), 'Identificador local inválido'],
  ['a repeated id', lote([cliente(), cliente()]), 'Identificador duplicado no pacote: clientes'],
  ['a large record', lote([cliente({ a: 'x'.repeat(50_000) })]), 'Registro individual excede 50 KB'],
  ['no name', lote([cliente({ nome: ' ' })]), 'Nome ou identificação não informada em clientes'],
  ['a bad link', lote([], [{ id: 'p', area: 'Cível', clienteId: '../c' }]), 'Identificador local inválido'],
])('%s is refused', (_caso, pacote, mensagem) => expect(() => preparar(pacote)).toThrow(mensagem));
