/*
 * Runs the file dialogs against fake programs and checks both what they are asked and what is made
 * of their answers. `dubles` puts shell scripts named like the real programs in a folder, which is
 * the whole PATH, and records their arguments and environment. The exit code and output of a
 * script thus play the user's choice. The last test starts no program: it compares the commands
 * built for Windows and macOS.
 */
import { readFileSync, writeFileSync } from 'node:fs';
import { homedir } from 'node:os';
import { join } from 'node:path';
import { beforeEach, expect, test, vi } from 'vitest';
import { criarDubles } from '../../testing/dubles.js';
import type { Dialogos } from '../shared/sistema.js';
import { criarDialogos, mostrarErro } from './dialogos.js';
import { programasDeDialogo } from './programas-de-dialogo.js';

const filtro = { nome: 'Documentos Word ou PDF', extensoes: ['pdf', 'docx'] };

let dubles: ReturnType<typeof criarDubles>;
let ambiente: NodeJS.ProcessEnv;
let dialogos: Dialogos;
// The last folder and the busy windows live inside `criarDialogos`, so each test needs new
// dialogs.
beforeEach(() => {
  dubles = criarDubles();
  // The key is there only to prove that a dialog doesn't inherit it.
  ambiente = { PATH: dubles.pasta, DISPLAY: ':0', OPENAI_API_KEY: 'segredo' };
  dialogos = criarDialogos({ ambiente, sistema: 'linux' });
});

const abrir = (janela: unknown = 1) => dialogos.abrir({ janela, titulo: 'Selecionar documento', filtro });
const salvar = (nome: string) => dialogos.salvar({ janela: 1, titulo: 'Exportar', nome, filtro });

test('zenity shows the title, the filter and the folder of the last choice', async () => {
  dubles.instalar('zenity', "echo '/atas/Ação 1.PDF'");
  expect(await abrir()).toBe('/atas/Ação 1.PDF');
  expect(await abrir()).toBe('/atas/Ação 1.PDF');
  // Each letter of an extension becomes a pair such as `[pP]`, so the filter also finds "Ação
  // 1.PDF".
  const argumentos = (pasta: string) => [
    '--file-selection',
    '--title=Selecionar documento',
    `--filename=${pasta}/`,
    '--file-filter=Documentos Word ou PDF | *.[pP][dD][fF] *.[dD][oO][cC][xX]',
  ];
  // The first dialog starts in the home folder, the second in the folder of the first answer.
  expect(dubles.chamadas('zenity')).toEqual([argumentos(homedir()), argumentos('/atas')]);
  expect(dubles.ambiente('zenity')).toMatch(/^LC_ALL=C.UTF-8$/m);
  expect(dubles.ambiente('zenity')).not.toContain('segredo');
});

test('kdialog serves where zenity is missing, and without both the user learns what to install', async () => {
  // Nothing is installed yet, so every program tried is missing.
  await expect(abrir()).rejects.toThrow('Instale o zenity');
  dubles.instalar('kdialog', 'echo /atas/a.pdf');
  expect(await abrir()).toBe('/atas/a.pdf');
  expect(dubles.chamadas('kdialog')).toEqual([
    ['--title', 'Selecionar documento', '--getopenfilename', `${homedir()}/`, 'Documentos Word ou PDF (*.pdf *.docx)'],
  ]);
});

test('a closed dialog answers nothing, a failed one says so', async () => {
  dubles.instalar('zenity', 'exit 1');
  expect(await abrir()).toBeUndefined();
  // 255 is neither success nor zenity's code for a closed dialog, so it counts as a failure.
  dubles.instalar('zenity', 'exit 255');
  await expect(abrir()).rejects.toThrow('não conseguiu mostrar');
  // Without DISPLAY there is no screen, and the call fails before a program is started.
  const semTela = criarDialogos({ ambiente: { PATH: dubles.pasta }, sistema: 'linux' });
  await expect(semTela.abrir({ janela: 1, titulo: '', filtro })).rejects.toThrow('Não há uma tela');
});

test('a window has one dialog at a time', async () => {
  dubles.instalar('zenity', 'echo /atas/a.pdf');
  // The first call marks window 1 as busy before it waits for anything, so the second gets
  // undefined at once; window 2 is free.
  expect(await Promise.all([abrir(1), abrir(1), abrir(2)])).toEqual(['/atas/a.pdf', undefined, '/atas/a.pdf']);
});

test.each([
  ['Relatório 10.12', 'Relatório 10.12.pdf'],
  ['Relatório.DOCX', 'Relatório.DOCX'],
])('saves %s as %s', async (escolhido, salvo) => {
  // ".12" is not among the filter's extensions, so ".pdf" is added; ".DOCX" matches whatever its
  // case.
  dubles.instalar('zenity', `echo '/atas/${escolhido}'`);
  expect(await salvar('../Ata 1/2.pdf')).toBe(`/atas/${salvo}`);
  // Slashes become hyphens, so the proposed name can't lead to another folder.
  expect(dubles.chamadas('zenity')[0]).toContain(`--filename=${homedir()}/..-Ata 1-2.pdf`);
});

test('proposes no name that a system would refuse', async () => {
  dubles.instalar('zenity', 'exit 1');
  // These 236 characters are cut to 150: 145 of the name and the 5 of ".docx". After "Contrato —
  // Associação " 123 remain, within the range expected below.
  await salvar(`Contrato — ${'Associação '.repeat(20)}.docx`);
  const proposto = dubles.chamadas('zenity')[0]?.find((argumento) => argumento.startsWith('--filename='));
  expect(proposto).toMatch(/\/Contrato — Associação .{100,130}\.docx$/);
});

test('asks about the file that the added extension would replace', async () => {
  writeFileSync(join(dubles.pasta, 'ata.pdf'), '');
  // Answers "ata" until "ata.pdf" is proposed. The first round completes the name to a file that
  // exists, so the dialog is shown again with the full name and that answer is taken.
  dubles.instalar(
    'zenity',
    `case "$*" in */ata.pdf*) echo '${dubles.pasta}/ata.pdf';; *) echo '${dubles.pasta}/ata';; esac`,
  );
  expect(await salvar('minuta')).toBe(join(dubles.pasta, 'ata.pdf'));
  const [, segunda] = dubles.chamadas('zenity');
  expect(segunda).toEqual(expect.arrayContaining([`--filename=${dubles.pasta}/ata.pdf`, '--confirm-overwrite']));
  // Where nothing is replaced, a yes would be refused.
  await dialogos.salvar({ janela: 1, titulo: 'Salvar cópia', nome: 'ata', filtro, semTrocar: true });
  expect(dubles.chamadas('zenity').at(-1)).not.toContain('--confirm-overwrite');
});

test('an extension from an outside name never becomes a pattern', async () => {
  dubles.instalar('zenity', 'echo /atas/nota');
  // With its only extension refused the filter is dropped as a whole, so the chosen path gets no
  // extension either.
  const estranho = { nome: 'Arquivo', extensoes: ['* | *'] };
  expect(await dialogos.salvar({ janela: 1, titulo: '', nome: 'nota', filtro: estranho })).toBe('/atas/nota');
  expect(dubles.chamadas('zenity')[0]?.join()).not.toContain('--file-filter');
});

test('a failure goes to the screen unseen by other users, else to the console', async () => {
  const noConsole = vi.spyOn(console, 'error').mockImplementation(() => {});
  const lido = join(dubles.pasta, 'lido');
  dubles.instalar('zenity', `cat > '${lido}'`);
  // The script needs `cat`, which the folder of fakes doesn't have.
  ambiente.PATH += ':/bin';
  await mostrarErro('Disco <cheio>', { ambiente, sistema: 'linux' });
  expect(readFileSync(lido, 'utf8')).toBe('Disco <cheio>');
  // The text goes in through standard input because other users can read a program's arguments in
  // the process list.
  expect(dubles.chamadas('zenity').join()).not.toContain('Disco');
  expect(noConsole).not.toHaveBeenCalled();
  // No screen here, so the console is what remains.
  await mostrarErro('Disco cheio', { ambiente: { PATH: dubles.pasta }, sistema: 'linux' });
  expect(noConsole).toHaveBeenCalledWith('Disco cheio');
  noConsole.mockRestore();
});

test('Windows and macOS scripts are fixed, and the texts travel beside them', () => {
  // The quote and the `$(x)` would change a script that had the title pasted into it.
  const pedido = { titulo: "D'Ávila; $(x)", pasta: '/', nome: 'Ação.pdf', filtro };
  const [windows] = programasDeDialogo('win32');
  const { argumentos, variaveis } = windows!.salvar(pedido);
  // The script is the last argument, and it names only environment variables; the texts are in
  // `variaveis`.
  expect(argumentos.slice(0, -1)).toEqual(['-NoProfile', '-STA', '-Command']);
  expect(argumentos.at(-1)).toContain(
    '$caixa = New-Object System.Windows.Forms.SaveFileDialog; ' +
      '$caixa.Title = $env:VESTORIN_TITULO; $caixa.Filter = $env:VESTORIN_FILTRO; ' +
      '$caixa.DefaultExt = $env:VESTORIN_EXTENSAO; $caixa.FileName = $env:VESTORIN_NOME; ' +
      "if ($caixa.ShowDialog($dono) -eq 'OK') " +
      '{ [Convert]::ToBase64String([Text.Encoding]::UTF8.GetBytes($caixa.FileName)) }',
  );
  expect(variaveis).toMatchObject({
    VESTORIN_TITULO: pedido.titulo,
    VESTORIN_FILTRO: 'Documentos Word ou PDF|*.pdf;*.docx',
    VESTORIN_EXTENSAO: 'pdf',
    VESTORIN_NOME: 'Ação.pdf',
  });
  // The script prints the path as Base64 of its UTF-8 bytes, so accents don't depend on the
  // console's encoding; the line end is tolerated.
  expect(windows!.caminho(`${Buffer.from('C:\\Ação.pdf').toString('base64')}\r\n`)).toBe('C:\\Ação.pdf');

  const [macos] = programasDeDialogo('darwin');
  // What follows the script reaches it as `argv`, in the order its item numbers expect.
  const [opcao, roteiro, ...textos] = macos!.salvar(pedido).argumentos;
  expect([opcao, textos]).toEqual(['-e', [pedido.titulo, 'Ação.pdf']]);
  expect(roteiro).toContain('choose file name with prompt (item 1 of argv) default name (item 2 of argv)');
  expect(macos!.abrir(pedido).argumentos.slice(2)).toEqual([pedido.titulo, 'pdf', 'docx']);
});
