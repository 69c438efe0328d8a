import type { Credenciais } from './credenciais-seguras.js';

/** The cloud model's key that the user had remembered. */
export function chaveLembrada(credenciais: Credenciais): string | undefined {
  const chave = credenciais.ler('apiOpenAI')?.segredo;
  return chave && /^sk-[\w-]{15,}$/.test(chave) ? chave : undefined;
}

/** Keeps a new key in the system's vault and uses it from now on; an empty text forgets the one that was there. */
export const criarGuardaDaChave =
  (credenciais: Credenciais, configuracao: { openaiApiKey?: string }) =>
  (chave: unknown): { configurada: boolean } => {
    if (typeof chave !== 'string') throw new Error('Chave inválida');
    if (!chave) {
      credenciais.limpar('apiOpenAI');
      configuracao.openaiApiKey = undefined;
      return { configurada: false };
    }
    if (!/^sk-[\w-]{15,200}$/.test(chave)) throw new Error('Formato de chave OpenAI inválido');
    if (!credenciais.disponivel()) {
      const sistema = process.platform === 'win32' ? 'Windows' : 'sistema';
      throw new Error(`Cofre seguro do ${sistema} não está disponível. Nenhuma chave foi armazenada.`);
    }
    credenciais.salvar('apiOpenAI', 'openai-api', chave);
    configuracao.openaiApiKey = chave;
    return { configurada: true };
  };
