import { momento } from '../base/formatos.js';
import { sessao } from './sessao.js';

/** Answers how to say when something was done, and by whom; of who has left the office the name isn't known here. */
export async function lerAutoria(): Promise<(em: string, autorId: string) => string> {
  const { colaboradores } = await vestorin.operacionalChatEquipe().catch(() => ({ colaboradores: [] }));
  const { usuario } = sessao.atual;
  const nomes = new Map([...colaboradores, ...(usuario ? [usuario] : [])].map(({ id, nome }) => [id, nome]));
  return (em, autorId) => [momento(em), nomes.get(autorId)].filter(Boolean).join(' · ');
}
