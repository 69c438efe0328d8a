import { chownSync } from 'node:fs';
import { join } from 'node:path';
import { localizarNavegador } from '../localizar-navegador.js';
import { ligar, type NavegadorLigado, prepararPerfil } from '../navegador.js';
import { apagarPassageira, novaPastaPassageira } from '../pastas.js';
import { ambienteDosFilhos, temTela } from '../sistema.js';

/** The largest page that is read takes a third of it. A page that makes the browser say more can't be trusted. */
const MAIOR_MENSAGEM = 64 * 1024 * 1024;

/** The system's account without any rights. */
const NINGUEM = 65_534;

/**
 * Starts the browser that shows the courts' pages: apart from the panel's, so that nothing that an outside page does
 * reaches the application, and with a profile that goes with it. What the user's browser does to protect against
 * outside pages stays on.
 */
export function iniciarNavegadorDosTribunais(ambiente: NodeJS.ProcessEnv): NavegadorLigado {
  const programa = localizarNavegador(ambiente);
  const perfil = novaPastaPassageira('tribunais');
  prepararPerfil(perfil);
  // The browser has no sandbox for the administrator, so there it runs as nobody.
  const administrador = process.getuid?.() === 0;
  if (administrador) for (const pasta of [perfil, join(perfil, 'Default')]) chownSync(pasta, NINGUEM, NINGUEM);
  const navegador = ligar(
    programa,
    [
      `--user-data-dir=${perfil}`,
      ...(temTela(ambiente) ? ['--no-startup-window'] : ['--headless=new']),
      '--lang=pt-BR',
      '--accept-lang=pt-BR,pt',
      '--no-first-run',
      '--no-default-browser-check',
      '--disable-sync',
      '--disable-breakpad',
      '--password-store=basic',
      '--mute-audio',
      // Pages work at full speed though nobody sees them.
      '--disable-background-timer-throttling',
      '--disable-backgrounding-occluded-windows',
      '--disable-renderer-backgrounding',
      // A page that comes back from there tells nobody that it is ready.
      '--disable-features=BackForwardCache,Translate',
    ],
    {
      env: {
        ...ambienteDosFilhos(ambiente),
        LANGUAGE: 'pt_BR',
        // What it keeps of a crash goes with the profile, not to the user's everyday browser.
        BREAKPAD_DUMP_LOCATION: join(perfil, 'Crash Reports'),
        ...(administrador && { HOME: perfil, TMPDIR: perfil }),
      },
      ...(administrador && { uid: NINGUEM, gid: NINGUEM }),
    },
    MAIOR_MENSAGEM,
  );
  return {
    conexao: navegador.conexao,
    async encerrar() {
      await navegador.encerrar();
      await apagarPassageira(perfil);
    },
  };
}
