import { momento } from '../base/formatos.js';
import { sessao } from './sessao.js';

/** Everybody in the office whom the user can name, himself first. */
async function lerEquipe() {
  const { colaboradores } = await vestorin.operacionalChatEquipe().catch(() => ({ colaboradores: [] }));
  const { usuario } = sessao.atual;
  return [...(usuario ? [usuario] : []), ...colaboradores];
}

export const nomesDaEquipe = async (): Promise<string[]> => (await lerEquipe()).map(({ nome }) => nome);

export const nomesPorEmail = async (): Promise<ReadonlyMap<string, string>> =>
  new Map((await lerEquipe()).map(({ email, nome }) => [email, nome]));

/** Answers how to say when something was done, and by whom; of who has left the office the name isn't known here. */
export async function lerAutoria(): Promise<(em: string, autorId: string) => string> {
  const nomes = new Map((await lerEquipe()).map(({ id, nome }) => [id, nome]));
  return (em, autorId) => [momento(em), nomes.get(autorId)].filter(Boolean).join(' · ');
}
