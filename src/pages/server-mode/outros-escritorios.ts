import { $, btn } from '../base/elementos.js';
import { tentar } from '../base/mensagens.js';
import { sessao } from './sessao.js';

/** Who belongs to several offices goes from one to the other through the menu of his account. */
export async function oferecerOutrosEscritorios(): Promise<void> {
  // The service of a single computer has one office only.
  const todos = await vestorin.operacionalEscritorios().catch(() => []);
  const outros = todos.filter(({ id }) => id !== sessao.atual.escritorio?.id);
  const irPara = (id: string) =>
    tentar(async () => {
      await vestorin.operacionalAlternar(id);
      location.assign('painel.html');
    });
  $('sairDaConta')!.before(...outros.map(({ id, nome }) => btn(`Ir para ${nome}`, () => irPara(id), 'small')));
}
