import { existsSync, mkdirSync, readFileSync } from 'node:fs';
import { dirname, join } from 'node:path';
import { gravarArquivo } from '../disk/arquivo.js';

const ARQUIVO = 'pt-BR-3-0.bdic';
const DO_DIA_A_DIA = ['google-chrome', 'chromium', 'microsoft-edge', 'BraveSoftware/Brave-Browser'];
const DO_SISTEMA = ['/usr/share/hunspell-bdic/pt_BR.bdic'];

/**
 * On Linux a browser checks spelling by a dictionary that it fetches from the internet, out of reach for the one that
 * shows the windows. It gets the one that its user's everyday browser has, or the system.
 */
export function trazerDicionario(perfil: string, aplicativos: string): void {
  const destino = join(perfil, 'Dictionaries', ARQUIVO);
  const origem = [...DO_DIA_A_DIA.map((nome) => join(aplicativos, nome, 'Dictionaries', ARQUIVO)), ...DO_SISTEMA];
  const achado = existsSync(destino) ? undefined : origem.find(existsSync);
  if (!achado) return;
  try {
    mkdirSync(dirname(destino), { recursive: true, mode: 0o700 });
    gravarArquivo(destino, readFileSync(achado));
  } catch {
    // Words stay unmarked.
  }
}
