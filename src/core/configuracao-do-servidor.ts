import { existsSync } from 'node:fs';
import { dirname, join } from 'node:path';
import { pastaDeAplicativos } from '../platform/pastas.js';
import { lerCertificado } from './certificado-do-servidor.js';

const SO_DESTE_COMPUTADOR = /^(localhost|127(\.\d+){3}|::1)$/;

/** Every setting of the office server, read here and nowhere else. What can't be meant is refused before it starts. */
export function lerConfiguracaoDoServidor(ambiente: NodeJS.ProcessEnv) {
  const arquivo =
    ambiente.VESTORIN_CENTRAL_DB || join(pastaDeAplicativos(ambiente), 'Vestorin Servidor', 'escritorio.db');
  const certificadoProprio = [join(dirname(arquivo), 'certificado.pem'), join(dirname(arquivo), 'chave.pem')] as const;
  const certificado =
    lerCertificado(ambiente.VESTORIN_CENTRAL_CERTIFICADO, ambiente.VESTORIN_CENTRAL_CHAVE) ??
    (existsSync(certificadoProprio[0]) ? lerCertificado(...certificadoProprio) : undefined);
  return {
    /** The database. */
    arquivo,
    /** What the server's terminal makes lies beside the database, and counts where no other is named. */
    certificadoProprio,
    certificado,
    endereco: lerEndereco(ambiente.VESTORIN_CENTRAL_ENDERECO, certificado !== undefined),
    porta: lerPorta(ambiente.VESTORIN_CENTRAL_PORTA),
    /** Whether the reverse proxy in front says who asks. Without one, anybody could say so. */
    atrasDeProxy: ambiente.VESTORIN_CENTRAL_PROXY === '1',
    /** Whose calendar says what "today" is. */
    fuso: lerFuso(ambiente.VESTORIN_CENTRAL_FUSO),
    /** Where the terminal stood when it called: npm changes to the project's folder. */
    pastaDoTerminal: ambiente.INIT_CWD || process.cwd(),
    /** For the system, which starts it without a terminal. */
    programa: [process.execPath, ...process.argv.slice(1, 2)],
    ajustes: Object.fromEntries(Object.entries(ambiente).filter(ajusteDoServidor)),
    sistema: process.platform,
  };
}

/** What a system without a terminal wouldn't know. */
const ajusteDoServidor = (ajuste: [string, string | undefined]): ajuste is [string, string] =>
  /^(VESTORIN_(?!MODO_)\w+|XDG_CONFIG_HOME)$/.test(ajuste[0]) && Boolean(ajuste[1]);

export type ConfiguracaoDoServidor = ReturnType<typeof lerConfiguracaoDoServidor>;

/** Passwords travel on every sign-in, so that other computers are only answered with a certificate. */
function lerEndereco(endereco: string | undefined, comCertificado: boolean): string {
  if (comCertificado) return endereco ?? '';
  if (!endereco || SO_DESTE_COMPUTADOR.test(endereco)) return endereco || '127.0.0.1';
  throw new Error(
    `Para atender outros computadores em ${endereco}, o servidor precisa de um certificado: ` +
      'rode uma vez npm run servidor -- atender-rede, ou indique VESTORIN_CENTRAL_CERTIFICADO e VESTORIN_CENTRAL_CHAVE',
  );
}

/** With 0, the system chooses a free one. */
function lerPorta(texto = '4680'): number {
  if (/^\d{1,5}$/.test(texto) && Number(texto) <= 65_535) return Number(texto);
  throw new Error(`VESTORIN_CENTRAL_PORTA não é uma porta: ${texto}`);
}

const CIDADES_DO_BRASIL =
  'Noronha Belem Fortaleza Recife Araguaina Maceio Bahia Sao_Paulo Campo_Grande Cuiaba Santarem Porto_Velho Boa_Vista Manaus Eirunepe Rio_Branco';

/** The computer's own where it is a Brazilian one: many servers are set to UTC. */
export function fusoDaqui({ timeZone } = new Intl.DateTimeFormat().resolvedOptions()): string {
  const doBrasil = CIDADES_DO_BRASIL.split(' ').some((cidade) => timeZone === `America/${cidade}`);
  return doBrasil ? timeZone : 'America/Sao_Paulo';
}

function lerFuso(fuso = fusoDaqui()): string {
  try {
    return new Intl.DateTimeFormat('pt-BR', { timeZone: fuso }).resolvedOptions().timeZone;
  } catch {
    throw new Error(`VESTORIN_CENTRAL_FUSO não é um fuso horário: ${fuso} (um exemplo: America/Manaus)`);
  }
}
