/*
 * Runs the automatic backups on a temporary data folder and a fake clock that starts on 10 March
 * 2026 at 12:00 UTC, so hours pass at once. Backup names carry their time in milliseconds, and
 * many tests lay out empty files with such names to see which ones the clean-up keeps. Advancing
 * the timers sets off the regular copies, while `salvar` writes one directly. Each test ends
 * switched off, so that no timer outlives it.
 */
import { mkdirSync, readdirSync, rmSync, statSync, writeFileSync } from 'node:fs';
import { join } from 'node:path';
import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { novaPasta } from '../../../testing/pasta-de-testes.js';
import { criar } from './backup-local-automatico.js';

const SENHA = 'frase longa do escritório';
/**
 * 4 × 3,600,000 milliseconds.
 */
const QUATRO_HORAS = 14_400_000;
const UUID = '0f8fad5b-d9cb-469f-a165-70867728950e';

let pasta: string;
let destino: string;
let automatico: ReturnType<typeof criar>;
beforeEach(() => {
  vi.useFakeTimers({ now: new Date('2026-03-10T12:00:00Z') });
  pasta = novaPasta();
  destino = join(pasta, 'backups-automaticos');
  automatico = criar({ pasta });
});
// Switched off before the real timers return, so that the clock that set a timer also clears it.
afterEach(() => {
  automatico.desativar();
  vi.useRealTimers();
  vi.restoreAllMocks();
});

const arquivos = (): string[] => readdirSync(destino).sort();
/**
 * `hora` is added as milliseconds: `nomeDe(1)` lies one millisecond after midnight of 1 March, and
 * thus before the start of the fake clock. A larger number means a newer file.
 */
const nomeDe = (hora: number, prefixo = 'Vestorin', extensao = 'vestorinbackup'): string =>
  `${prefixo}-${Date.parse('2026-03-01T00:00:00Z') + hora}-${UUID}.${extensao}`;
function preencher(...nomes: string[]): void {
  mkdirSync(destino, { recursive: true });
  for (const nome of nomes) writeFileSync(join(destino, nome), '');
}

test('writes one at once and one every four hours, until it is switched off', async () => {
  // Eleven characters, one too few.
  await expect(automatico.ativar('x'.repeat(11))).rejects.toThrow('A senha do backup tem de 12 a 256 caracteres');
  expect(automatico.status()).toEqual({
    ativo: false,
    ultimo: null,
    ultimaCopia: null,
    ultimoBackup: null,
    perdidos: [],
    falha: null,
    intervaloHoras: 4,
    limite: 7,
    pasta: destino,
  });
  // Neither the refused password nor the status query creates the backup folder.
  expect(readdirSync(pasta)).toEqual([]);

  expect(await automatico.ativar(SENHA)).toMatchObject({ ativo: true, ultimo: '2026-03-10T12:00:00.000Z' });
  expect(statSync(join(destino, arquivos()[0]!)).mode & 0o777).toBe(0o600);
  await vi.advanceTimersByTimeAsync(QUATRO_HORAS);
  expect(arquivos()).toHaveLength(2);

  // Switching on again, even with a refused password, leaves exactly one timer.
  await expect(automatico.ativar('curta')).rejects.toThrow();
  await automatico.ativar(SENHA);
  await vi.advanceTimersByTimeAsync(QUATRO_HORAS);
  // Two from before, one written at once on switching on and one after four hours; a second timer
  // would have made it five.
  expect(arquivos()).toHaveLength(4);

  expect(automatico.desativar()).toEqual({ ativo: false, ultimo: '2026-03-10T20:00:00.000Z' });
  await vi.advanceTimersByTimeAsync(QUATRO_HORAS);
  expect(arquivos()).toHaveLength(4);
  await expect(automatico.salvar()).rejects.toThrow('As cópias automáticas estão desligadas');
});

test('an owner who signs out while the first backup is written leaves nothing running', async () => {
  // Deliberately not awaited, so that switching off falls into the first backup. That copy is
  // still finished, but no timer follows.
  const ativacao = automatico.ativar(SENHA);
  automatico.desativar();
  expect(await ativacao).toMatchObject({ ativo: false });
  await vi.advanceTimersByTimeAsync(QUATRO_HORAS);
  expect(arquivos()).toHaveLength(1);
});

test('the end of the application waits for the first copy of a run alone', async () => {
  // The fake clock would hold back the `setImmediate` below for ever.
  vi.useRealTimers();
  mkdirSync(join(pasta, 'comprovantes-tarefas'));
  // 100 MB keep the backup busy long enough for `encerrar` to arrive in the middle. The deadline
  // record names the file, which makes it part of the backup.
  writeFileSync(join(pasta, 'comprovantes-tarefas', `${UUID}.pdf`), Buffer.alloc(100 * 1024 * 1024));
  writeFileSync(join(pasta, 'cadastro-prazos.json'), JSON.stringify([{ comprovante: { arquivo: `${UUID}.pdf` } }]));
  const primeira = automatico.ativar(SENHA);
  automatico.encerrar();
  // No copy of this run was complete yet, so this one is carried to its end.
  await primeira;
  const copias = arquivos();
  expect(copias).toHaveLength(1);

  const ligada = automatico.ativar(SENHA);
  // One turn of the event loop lets the second copy begin. As the run already has one, closing
  // breaks it off and leaves no partial file.
  await new Promise(setImmediate);
  automatico.encerrar();
  await expect(ligada).rejects.toThrow('O Vestorin foi fechado');
  expect(arquivos()).toEqual(copias);
});

test('keeps the seven newest, the former product’s going first, and never touches other files', async () => {
  // With the new copy there are ten backups for seven places. The three that go are the oldest of
  // the former product's, 6, 7 and 8, although the current product's five are older still.
  const atuais = [1, 2, 3, 4, 5].map((hora) => nomeDe(hora));
  const anteriores = [6, 7, 8, 9].map((hora) => nomeDe(hora, 'Morvane', 'morvanebackup'));
  const doUsuario = ['Vestorin-copia.vestorinbackup', `Outro-1-${UUID}.vestorinbackup`];
  preencher(...atuais, ...anteriores, ...doUsuario);
  await automatico.ativar(SENHA);
  expect(arquivos()).toEqual(expect.arrayContaining([...atuais, anteriores[3], ...doUsuario]));
  expect(arquivos()).toHaveLength(5 + 1 + 1 + 2);
});

test('the last copy that has a lost document stays until nothing is missing any more', async () => {
  const prazos = join(pasta, 'cadastro-prazos.json');
  await automatico.ativar(SENHA);
  // Written before any record names the file, so this copy lacks nothing; the later ones do, since
  // the file doesn't exist.
  const [completa = ''] = arquivos();
  writeFileSync(prazos, JSON.stringify([{ comprovante: { arquivo: `${UUID}.pdf`, nome: 'Guia.pdf' } }]));
  for (let vez = 0; vez < 9; vez++) {
    // Moves the clock without firing the timer, so each round writes exactly one copy, with a
    // later name.
    vi.setSystemTime(Date.now() + QUATRO_HORAS);
    await automatico.salvar();
  }
  // The seven newest and, beyond the limit, the complete one.
  expect(arquivos()).toHaveLength(8);
  expect(arquivos()[0]).toBe(completa);
  // Without the reference nothing is missing, and the old copy falls under the usual limit again.
  writeFileSync(prazos, '[]');
  vi.setSystemTime(Date.now() + QUATRO_HORAS);
  await automatico.salvar();
  expect(arquivos()).toHaveLength(7);
  expect(arquivos()).not.toContain(completa);
});

test('a copy counts though an old one can’t be deleted', async () => {
  const [presa = '', ...outras] = [1, 2, 3, 4, 5, 6, 7, 8].map((hora) => nomeDe(hora));
  preencher(...outras);
  // A folder under the name of the oldest backup can't be deleted like a file. Of nine entries the
  // two oldest should go; only one does, which leaves eight.
  mkdirSync(join(destino, presa));
  expect(await automatico.ativar(SENHA)).toMatchObject({ ativo: true, falha: null });
  expect(arquivos()).toHaveLength(8);
});

test('keeps the new files when a clock that was ahead left later names', async () => {
  // Steps of 30 days: the first name is dated 31 March, three weeks ahead of the clock. By name
  // alone the new copies would be the oldest and go first.
  const futuros = [1, 2, 3, 4, 5, 6, 7].map((dia) => nomeDe(dia * 30 * 24 * 3_600_000));
  preencher(...futuros);
  await automatico.ativar(SENHA);
  await vi.advanceTimersByTimeAsync(QUATRO_HORAS);
  expect(arquivos()).toHaveLength(7);
  expect(arquivos().filter((nome) => !futuros.includes(nome))).toHaveLength(2);
});

test('the next run knows how old the newest copy is, and the password that opens it', async () => {
  expect(await automatico.abreCom(SENHA)).toBe(false);
  await automatico.ativar(SENHA);
  // A second instance on the same folder acts as the next start: `ultimo` is empty, and the age of
  // the newest copy comes from the folder.
  const seguinte = criar({ pasta });
  // The backup recorded here is from February, so `ultimoBackup` must give the later, automatic
  // one.
  writeFileSync(join(pasta, 'backup-salvo.json'), '{"em":"2026-02-01T12:00:00.000Z"}');
  const em = '2026-03-10T12:00:00.000Z';
  expect(seguinte.status()).toMatchObject({ ativo: false, ultimo: null, ultimaCopia: em, ultimoBackup: em });
  expect(await seguinte.abreCom(SENHA)).toBe(true);
  expect(await seguinte.abreCom(`${SENHA}.`)).toBe(false);
});

test('a failed backup leaves no file and pushes out none; the next one follows', async () => {
  const aviso = vi.spyOn(console, 'warn').mockReturnValue();
  // Six old files and the first copy fill the seven places, so a clean-up after a failed backup
  // would show.
  preencher(...[1, 2, 3, 4, 5, 6].map((hora) => nomeDe(hora)));
  await automatico.ativar(SENHA);
  const antes = arquivos();
  const clientes = join(pasta, 'cadastro-clientes.json');
  // JSON that breaks off, as after an incomplete write.
  writeFileSync(clientes, '[{');
  await vi.advanceTimersByTimeAsync(QUATRO_HORAS);
  expect(arquivos()).toEqual(antes);
  expect(aviso).toHaveBeenCalledWith(
    'Backup automático não efetuado:',
    'O arquivo cadastro-clientes.json está danificado.',
  );
  expect(automatico.status()).toMatchObject({
    ativo: true,
    ultimo: '2026-03-10T12:00:00.000Z',
    falha: { em: '2026-03-10T16:00:00.000Z', motivo: 'O arquivo cadastro-clientes.json está danificado.' },
  });

  // Once the file can be read, the same timer succeeds without a new activation, and the recorded
  // failure is cleared.
  rmSync(clientes);
  await vi.advanceTimersByTimeAsync(QUATRO_HORAS);
  expect(arquivos()).not.toEqual(antes);
  expect(automatico.status().falha).toBeNull();

  // Valid JSON but no list. A failure while switching on is passed to the caller and leaves the
  // backups off, even though they were on before.
  writeFileSync(clientes, '{}');
  await expect(automatico.ativar(SENHA)).rejects.toThrow('O arquivo cadastro-clientes.json está danificado.');
  expect(automatico.status().ativo).toBe(false);
});
