import { chmodSync, existsSync } from 'node:fs';
import { dirname, join, resolve } from 'node:path';
import { gravarArquivo } from '../disk/arquivo.js';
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
    `Leve ${arquivo} a cada computador; ele não contém nada secreto. Lá, e também neste:`,
    `  npm start ${ARQUIVO_DO_SERVIDOR}`,
  ].join('\n');
}

const COPIAS_AS = 20;

/** The lines by which the system itself starts the server with the computer, and has everything copied once a day. */
export function comoAgendar(pasta: string, instalacao: Instalacao): string {
  const { programa, ajustes, pastaDoTerminal, certificadoProprio, sistema } = instalacao;
  const copias = resolve(pastaDoTerminal, pasta);
  if (!existsSync(copias)) erro(`A pasta ${copias} não existe`);
  if (sistema === 'win32') {
    const tarefa = (nome: string, quando: string, ...partes: readonly string[]) =>
      `schtasks /create /tn "${nome}" ${quando} /tr "${partes.map((parte) => `'${parte}'`).join(' ')}"`;
    return [
      'Abra um terminal como administrador e rode estas linhas:',
      // A task knows what its user's account keeps, not what this terminal was told.
      ...Object.entries(ajustes).map(([nome, valor]) => `setx ${nome} "${valor}"`),
      tarefa('Vestorin servidor', '/sc onlogon', ...programa),
      tarefa('Vestorin copia', `/sc daily /st ${COPIAS_AS}:00`, ...programa, 'copiar', copias),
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
    `0 ${COPIAS_AS} * * * ${linha(...programa, 'copiar', copias)}`,
    `O que elas disserem fica em ${registro}`,
  ].join('\n\n');
}
