/*
 * Stores which AI provider a folder's installation uses, in a small JSON file inside that folder.
 * Reading yields one of two names whatever the file holds, while writing refuses any other name
 * with an Error.
 */
import { join } from 'node:path';
import { gravarArquivo } from '../../disk/arquivo.js';
import { lerJson } from '../../disk/json.js';
import type { ProvedorIA } from '../../shared/documents/ia.js';
import { comoRegistro } from '../../shared/texto.js';

const arquivoDe = (pasta: string): string => join(pasta, 'ia-preferencias-lab.json');

/** The provider that this installation chose. Whatever can't be read keeps every text on this computer. */
export function ler(pasta: string): ProvedorIA {
  try {
    // Only the exact text 'openai' selects the cloud; a missing field or another value gives
    // 'ollama'.
    return comoRegistro(lerJson(arquivoDe(pasta)))?.provedor === 'openai' ? 'openai' : 'ollama';
  } catch {
    return 'ollama';
  }
}

export function salvar(pasta: string, provedor: unknown): { provedor: ProvedorIA } {
  // The check comes before the write, so a bad value leaves the earlier choice in place.
  if (provedor !== 'openai' && provedor !== 'ollama') throw new Error('Provedor de IA inválido');
  const arquivo = arquivoDe(pasta);
  gravarArquivo(arquivo, JSON.stringify({ provedor }), {
    criarPasta: true,
    modo: 0o600,
    modoDaPasta: 0o700,
    temporario: `${arquivo}.tmp`,
  });
  return { provedor };
}
