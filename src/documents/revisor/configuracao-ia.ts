import type { ProvedorIA } from '../../shared/documents/ia.js';
import { MODELO_DA_NUVEM } from '../assistentes/nuvem.js';

/** What was set for the models, as it was written. */
export interface AjustesIA {
  provedor?: string;
  ollamaUrl?: string;
  ollamaModelo?: string;
  openaiModelo?: string;
  chave?: string;
}

export interface ConfiguracaoIA {
  provedor: ProvedorIA;
  modelo: string;
  chave: string;
  /** Of the model server on this computer, without a slash at its end. */
  endpoint: string;
  /** Null for the local server, which isn't asked here. */
  disponivel: boolean | null;
}

/** Documents sent to the local server must not leave the computer, whatever the settings say. */
function enderecoLocal(escrito: string): string {
  const endereco = escrito.replace(/\/$/, '');
  const url = URL.canParse(endereco) ? new URL(endereco) : undefined;
  const extras = url && url.username + url.password + url.search + url.hash;
  const local = url?.protocol === 'http:' && ['127.0.0.1', 'localhost', '[::1]'].includes(url.hostname);
  if (!local || extras || url.pathname !== '/') {
    throw new Error('O endereço do Ollama tem de ser deste computador (127.0.0.1:11434).');
  }
  return url.origin;
}

/** Both providers are checked, whichever is chosen: a wrong setting shows before it is needed. */
export function configuracao(ajustes: AjustesIA): ConfiguracaoIA {
  const provedor = ajustes.provedor?.trim().toLowerCase() || 'openai';
  if (provedor !== 'ollama' && provedor !== 'openai') {
    throw new Error('VESTORIN_IA_PROVIDER deve ser ollama ou openai.');
  }
  const endpoint = enderecoLocal(ajustes.ollamaUrl || 'http://127.0.0.1:11434');
  const modeloLocal = (ajustes.ollamaModelo || 'qwen3:1.7b').trim();
  if (!/^[\w.:/-]{2,90}$/.test(modeloLocal)) throw new Error('O nome do modelo do Ollama não é válido.');
  const chave = ajustes.chave?.trim() ?? '';
  return provedor === 'ollama'
    ? { provedor, modelo: modeloLocal, chave, endpoint, disponivel: null }
    : { provedor, modelo: ajustes.openaiModelo || MODELO_DA_NUVEM, chave, endpoint, disponivel: Boolean(chave) };
}
