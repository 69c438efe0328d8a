import type { FiltroDeArquivo } from '../shared/sistema.js';

/**
 * A program that shows one native dialog. Texts travel as arguments, variables or input, never inside a script; every
 * user of the computer can read the arguments.
 */
export interface ComandoDeDialogo {
  programa: string;
  argumentos: readonly string[];
  variaveis?: Readonly<Record<string, string>>;
  entrada?: string;
}

export interface RespostaDoDialogo {
  codigo: number;
  saida: string;
}

interface PedidoDeArquivo {
  titulo: string;
  /** Where the dialog starts; Windows and macOS remember that themselves. */
  pasta: string;
  filtro?: FiltroDeArquivo;
}

/** A program that shows dialogs. One prints the chosen path, or nothing when the user closed it. */
export interface ProgramaDeDialogo {
  abrir(pedido: PedidoDeArquivo): ComandoDeDialogo;
  /** Asks whether to replace a file, except where `semTrocar` says that none will be; some programs ask all the same. */
  salvar(pedido: PedidoDeArquivo & { nome: string; semTrocar?: true }): ComandoDeDialogo;
  /** With `botao`, the dialog has a button that says so beside the one that closes it. */
  mostrarErro(texto: string, botao?: string): ComandoDeDialogo;
  /** Whether that button was pressed. A program without this can't offer one. */
  aceitou?(resposta: RespostaDoDialogo): boolean;
  /** The exit code of a closed dialog; any other without a path is a failure. */
  codigoAoFechar: number;
  caminho(saida: string): string;
}

const ACEITO = 'sim';
const escreveuAceito = ({ saida }: RespostaDoDialogo): boolean => saida.trim() === ACEITO;

const semQuebraFinal = (saida: string): string => saida.replace(/\n$/, '');

/** GTK compares letter by letter, but scanners and courts write "ATO.PDF". */
const emQualquerCaixa = (extensao: string): string =>
  extensao.replace(/\p{L}/gu, (letra) => `[${letra.toLowerCase()}${letra.toUpperCase()}]`);

const zenityDeArquivo = ({ titulo, filtro }: PedidoDeArquivo, inicio: string): string[] => [
  '--file-selection',
  `--title=${titulo}`,
  `--filename=${inicio}`,
  ...(filtro
    ? [`--file-filter=${filtro.nome} | ${filtro.extensoes.map((e) => `*.${emQualquerCaixa(e)}`).join(' ')}`]
    : []),
];

const zenity: ProgramaDeDialogo = {
  codigoAoFechar: 1,
  caminho: semQuebraFinal,
  abrir: (pedido) => ({ programa: 'zenity', argumentos: zenityDeArquivo(pedido, `${pedido.pasta}/`) }),
  salvar: (pedido) => ({
    programa: 'zenity',
    argumentos: [
      ...zenityDeArquivo(pedido, `${pedido.pasta}/${pedido.nome}`),
      '--save',
      ...(pedido.semTrocar ? [] : ['--confirm-overwrite']),
    ],
  }),
  mostrarErro: (texto, botao = 'Entendi') => ({
    programa: 'zenity',
    argumentos: [
      ...['--text-info', '--title=Vestorin', '--window-icon=error', '--width=520', '--height=230'],
      ...[`--ok-label=${botao}`, '--cancel-label=Fechar'],
    ],
    entrada: texto,
  }),
  aceitou: ({ codigo }) => codigo === 0,
};

const padroes = ({ extensoes }: FiltroDeArquivo, entre: string): string => extensoes.map((e) => `*.${e}`).join(entre);

const kdialogDeArquivo = (tipo: string, { titulo, filtro }: PedidoDeArquivo, inicio: string): ComandoDeDialogo => ({
  programa: 'kdialog',
  argumentos: ['--title', titulo, tipo, inicio, ...(filtro ? [`${filtro.nome} (${padroes(filtro, ' ')})`] : [])],
});

const kdialog: ProgramaDeDialogo = {
  codigoAoFechar: 1,
  caminho: semQuebraFinal,
  abrir: (pedido) => kdialogDeArquivo('--getopenfilename', pedido, `${pedido.pasta}/`),
  salvar: (pedido) => kdialogDeArquivo('--getsavefilename', pedido, `${pedido.pasta}/${pedido.nome}`),
  mostrarErro: (texto) => ({
    programa: 'kdialog',
    argumentos: ['--title', 'Vestorin', '--textbox', '/dev/stdin', '520', '230'],
    entrada: texto,
  }),
};

/** The owner brings the dialog to the front. The path comes back in Base64: the console has a code page of its own. */
const powershell = (linhas: readonly string[], variaveis: Record<string, string>): ComandoDeDialogo => ({
  programa: 'powershell.exe',
  argumentos: [
    '-NoProfile',
    '-STA',
    '-Command',
    [
      'Add-Type -AssemblyName System.Windows.Forms',
      '$dono = New-Object System.Windows.Forms.Form -Property @{ TopMost = $true }',
      // A dialog without its application would answer nobody.
      '$vigia = New-Object System.Windows.Forms.Timer -Property @{ Interval = 1000 }',
      '$vigia.Add_Tick({ if (-not (Get-Process -Id $env:VESTORIN_PROCESSO -ErrorAction Ignore)) { [Environment]::Exit(1) } })',
      '$vigia.Start()',
      ...linhas,
    ].join('; '),
  ],
  variaveis: { ...variaveis, VESTORIN_PROCESSO: String(process.pid) },
});

const powershellDeArquivo = (
  tipo: string,
  { titulo, filtro }: PedidoDeArquivo,
  nome = '',
  ...mais: readonly string[]
): ComandoDeDialogo =>
  powershell(
    [
      `$caixa = New-Object System.Windows.Forms.${tipo}`,
      '$caixa.Title = $env:VESTORIN_TITULO',
      '$caixa.Filter = $env:VESTORIN_FILTRO',
      '$caixa.DefaultExt = $env:VESTORIN_EXTENSAO',
      '$caixa.FileName = $env:VESTORIN_NOME',
      ...mais,
      "if ($caixa.ShowDialog($dono) -eq 'OK') " +
        '{ [Convert]::ToBase64String([Text.Encoding]::UTF8.GetBytes($caixa.FileName)) }',
    ],
    {
      VESTORIN_TITULO: titulo,
      VESTORIN_FILTRO: filtro ? `${filtro.nome}|${padroes(filtro, ';')}` : '',
      VESTORIN_EXTENSAO: filtro?.extensoes[0] ?? '',
      VESTORIN_NOME: nome,
    },
  );

const windows: ProgramaDeDialogo = {
  codigoAoFechar: 0,
  caminho: (saida) => Buffer.from(saida, 'base64').toString(),
  abrir: (pedido) => powershellDeArquivo('OpenFileDialog', pedido),
  salvar: (pedido) =>
    powershellDeArquivo(
      'SaveFileDialog',
      pedido,
      pedido.nome,
      ...(pedido.semTrocar ? ['$caixa.OverwritePrompt = $false'] : []),
    ),
  mostrarErro: (texto, botao) =>
    powershell(
      [
        `$resposta = [System.Windows.Forms.MessageBox]::Show($dono, $env:VESTORIN_TEXTO, 'Vestorin', '${botao ? 'YesNo' : 'OK'}', 'Error')`,
        `if ($resposta -eq 'Yes') { '${ACEITO}' }`,
      ],
      { VESTORIN_TEXTO: botao ? `${texto}\n\n${botao}?` : texto },
    ),
  aceitou: escreveuAceito,
};

const osascript = (linha: string, argumentos: readonly string[]): ComandoDeDialogo => ({
  programa: 'osascript',
  argumentos: [
    '-e',
    `on run argv
  try
    activate
  end try
  try
    return ${linha}
  on error number -128
  end try
end run`,
    ...argumentos,
  ],
});

const macos: ProgramaDeDialogo = {
  codigoAoFechar: 0,
  caminho: semQuebraFinal,
  abrir: ({ titulo, filtro }) =>
    osascript('POSIX path of (choose file with prompt (item 1 of argv) of type (rest of argv))', [
      titulo,
      ...(filtro?.extensoes ?? ['public.item']),
    ]),
  salvar: ({ titulo, nome }) =>
    osascript('POSIX path of (choose file name with prompt (item 1 of argv) default name (item 2 of argv))', [
      titulo,
      nome,
    ]),
  mostrarErro: (texto, botao) => {
    // What the script reads of its variables itself would lose the accents.
    const aviso = 'display alert "Vestorin" message (do shell script "printenv VESTORIN_TEXTO") as critical';
    // The button named as the cancel button ends the script without an answer.
    const comBotao = `item 1 of {"${ACEITO}", ${aviso} buttons {"Fechar", item 1 of argv} default button 2 cancel button 1}`;
    return { ...osascript(botao ? comBotao : aviso, botao ? [botao] : []), variaveis: { VESTORIN_TEXTO: texto } };
  },
  aceitou: escreveuAceito,
};

/** The programs to try on each system, in this order. */
export const programasDeDialogo = (sistema: NodeJS.Platform): readonly ProgramaDeDialogo[] =>
  sistema === 'win32' ? [windows] : sistema === 'darwin' ? [macos] : [zenity, kdialog];
