import { chmodSync, existsSync, mkdirSync } from 'node:fs';
import { dirname, join, resolve } from 'node:path';
import { gravarArquivo } from '../disk/arquivo.js';
import { escaparXml } from '../formats/escapar-xml.js';
import { erro } from '../http/recusa.js';
import { fazerCertificado } from './certificado.js';

/** How the server gets its place on a computer and in its network. */

export const CHAMADA = 'npm run servidor --';

export interface Instalacao {
  porta: number;
  /** Names of files count from here. */
  pastaDoTerminal: string;
  /** Where the server finds its own certificate and key; other computers are answered with them alone. */
  certificadoProprio: readonly [certificado: string, chave: string];
  /** What starts the server: Node.js, its script, and the settings that it was given. */
  programa: readonly string[];
  ajustes: Readonly<Record<string, string>>;
  sistema: NodeJS.Platform;
}

/** What a desktop needs to know of the server; it keeps this file under the same name. */
const ARQUIVO_DO_SERVIDOR = 'servidor-nuvem.json';

/** Makes the server's certificate, and the one file by which desktops find and trust it. */
export function atenderRede(nome: string, { certificadoProprio, pastaDoTerminal, porta }: Instalacao): string {
  const [certificado, chave] = certificadoProprio;
  const url = `https://${nome}:${porta}`;
  if (!URL.canParse(url) || new URL(url).hostname !== nome.toLowerCase()) {
    erro(`${nome} não é o nome de um computador nem um endereço. Um exemplo: ${CHAMADA} atender-rede 192.168.0.10`);
  }
  if (existsSync(certificado)) {
    erro(
      `Já há um certificado em ${certificado}. Para fazer outro, apague-o; depois disso, cada computador precisa do arquivo novo.`,
    );
  }
  const novo = fazerCertificado([nome, 'localhost', '127.0.0.1']);
  gravarArquivo(chave, novo.chave);
  const arquivo = join(pastaDoTerminal, ARQUIVO_DO_SERVIDOR);
  gravarArquivo(arquivo, `${JSON.stringify({ url, certificado: novo.certificado }, null, 2)}\n`);
  // It is for everybody who is to find the server, and holds no secret.
  chmodSync(arquivo, 0o644);
  // Last: once it is there, none is made again.
  gravarArquivo(certificado, novo.certificado);
  return [
    `O servidor vai atender em ${url}. Para ligá-lo: npm run servidor`,
    `Leve ${arquivo} a cada computador. Ele não contém nada secreto, mas diz a quem entregar as senhas: que todos o aceitem só das suas mãos. Lá, e também neste:`,
    `  npm start ${ARQUIVO_DO_SERVIDOR}`,
  ].join('\n');
}

const COPIAS_AS = 20;
const APAGUE =
  'Cada cópia é inteira e fica até que alguém a apague: de tempos em tempos, apague as antigas. Quando elas param, o Painel geral dos gerentes diz isso depois de dois dias: procure então o disco delas';

const DIARIO = `<CalendarTrigger>
      <StartBoundary>2027-01-01T${COPIAS_AS}:00:00</StartBoundary>
      <ScheduleByDay><DaysInterval>1</DaysInterval></ScheduleByDay>
    </CalendarTrigger>`;

/**
 * Made by a single line, a task would end after three days, and with a notebook's plug. What was missed while the
 * computer was off is done when it is on again.
 */
const tarefaDoWindows = (gatilho: string, [programa = '', ...argumentos]: readonly string[]): string =>
  `<?xml version="1.0" encoding="UTF-16"?>
<Task version="1.2" xmlns="http://schemas.microsoft.com/windows/2004/02/mit/task">
  <Triggers>
    ${gatilho}
  </Triggers>
  <Principals>
    <Principal id="Author"><LogonType>InteractiveToken</LogonType></Principal>
  </Principals>
  <Settings>
    <DisallowStartIfOnBatteries>false</DisallowStartIfOnBatteries>
    <StopIfGoingOnBatteries>false</StopIfGoingOnBatteries>
    <StartWhenAvailable>true</StartWhenAvailable>
    <ExecutionTimeLimit>PT0S</ExecutionTimeLimit>
  </Settings>
  <Actions Context="Author">
    <Exec>
      <Command>${escaparXml(programa)}</Command>
      <Arguments>${escaparXml(argumentos.map((argumento) => `"${argumento}"`).join(' '))}</Arguments>
    </Exec>
  </Actions>
</Task>
`;

/** The lines by which the system itself starts the server with the computer, and has everything copied once a day. */
export function comoAgendar(pasta: string, instalacao: Instalacao): string {
  const { programa, ajustes, pastaDoTerminal, certificadoProprio, sistema } = instalacao;
  const disco = resolve(pastaDoTerminal, pasta);
  if (!existsSync(disco)) erro(`A pasta ${disco} não existe`);
  // The place where a disk appears stays when the disk is missing one evening; what was made on it is gone with it.
  const copias = join(disco, 'Vestorin');
  try {
    mkdirSync(copias, { recursive: true });
  } catch {
    erro(
      `Esta conta não consegue criar a pasta ${copias}. Dê a ela permissão para gravar em ${disco} e rode o comando de novo`,
    );
  }
  // So written it is a folder or nothing: no file takes its name.
  const naPasta = `${copias}/`;
  if (sistema === 'win32') {
    const tarefa = (nome: string, gatilho: string, ...partes: readonly string[]) => {
      const arquivo = join(dirname(certificadoProprio[0]), `${nome}.xml`);
      // The byte order mark and this encoding are those of the tasks that Windows writes itself.
      gravarArquivo(arquivo, Buffer.from(`\ufeff${tarefaDoWindows(gatilho, partes)}`, 'utf16le'));
      return `schtasks /create /tn "Vestorin ${nome}" /xml "${arquivo}"`;
    };
    return [
      'Abra um terminal como administrador e rode estas linhas:',
      // A task knows what its user's account keeps, not what this terminal was told.
      ...Object.entries(ajustes).map(([nome, valor]) => `setx ${nome} "${valor}"`),
      tarefa('servidor', '<LogonTrigger />', ...programa),
      tarefa('copia', DIARIO, ...programa, 'copiar', naPasta),
      'O servidor trabalha numa janela preta, que se abre quando alguém entra no Windows. Minimize-a: fechada, ninguém do escritório entra até que o servidor seja ligado de novo.',
      `${APAGUE} e abra o Agendador de Tarefas: "Vestorin copia" mostra o último resultado.`,
    ].join('\n\n');
  }
  const registro = join(dirname(certificadoProprio[0]), 'servidor.log');
  const citar = (texto: string) => `'${texto.replaceAll("'", "'\\''")}'`;
  const definidos = Object.entries(ajustes).map(([nome, valor]) => `${nome}=${citar(valor)}`);
  // There, a line ends at a percent sign, also between quotes.
  const linha = (...partes: readonly string[]) =>
    [...definidos, ...partes.map(citar), '>>', citar(registro), '2>&1'].join(' ').replaceAll('%', '\\%');
  return [
    'Rode "crontab -e", cole estas duas linhas no fim e salve:',
    `@reboot ${linha(...programa)}`,
    `0 ${COPIAS_AS} * * * ${linha(...programa, 'copiar', naPasta)}`,
    `${APAGUE} e leia ${registro}: lá fica o que as duas linhas disserem.`,
  ].join('\n\n');
}
