import type { Credenciais } from './credenciais-seguras.js';

/** The cloud model's key that the user had remembered. */
export function chaveLembrada(credenciais: Credenciais): string | undefined {
  const chave = credenciais.ler('apiOpenAI')?.segredo;
  return chave && /^sk-[\w-]{15,}$/.test(chave) ? chave : undefined;
}

/** The cloud model's key: the one that the user had remembered, or else the one that came with the environment. */
export function criarChaveDaNuvem(credenciais: Credenciais, doAmbiente: string | undefined) {
  let chave = chaveLembrada(credenciais) ?? doAmbiente;
  return {
    chaveDaNuvem: (): string | undefined => chave,

    /** Keeps a new key in the system's vault and uses it from now on; an empty text forgets the one that was there. */
    guardarChave(nova: unknown): { configurada: boolean } {
      if (typeof nova !== 'string') throw new Error('Cole a chave da OpenAI');
      if (!nova) {
        credenciais.limpar('apiOpenAI');
        chave = undefined;
        return { configurada: false };
      }
      if (!/^sk-[\w-]{15,200}$/.test(nova)) throw new Error('Esta não é uma chave da OpenAI: ela começa com sk-');
      if (!credenciais.disponivel()) {
        const sistema = process.platform === 'win32' ? 'Windows' : 'sistema';
        throw new Error(`O ${sistema} não tem onde guardar a chave com segurança. Ela não foi guardada.`);
      }
      credenciais.salvar('apiOpenAI', 'openai-api', nova);
      chave = nova;
      return { configurada: true };
    },
  };
}
