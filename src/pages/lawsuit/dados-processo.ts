import type { Processo } from '../../shared/store/processos.js';
import { el, selo } from '../base/elementos.js';
import { rotulo } from '../base/formatos.js';
import { intitular } from '../base/moldura.js';
import { estado } from '../panel/estado.js';
import { pagina } from '../panel/moldura.js';

/** The lawsuit that the address of the page names. */
export const idDaPagina = new URLSearchParams(location.search).get('id');

export async function lerProcesso(id: string): Promise<Processo | undefined> {
  const processos = await vestorin.listarProcessos();
  return processos.find((processo) => String(processo.id) === id);
}

/** The way back to where the user was in the panel, with this lawsuit in sight. */
export function voltaAoPainel() {
  const { atual } = estado;
  const destino = { processos: 'aos processos', documentos: 'aos documentos' }[atual as string];
  const registro = idDaPagina ? `&registro=${encodeURIComponent(idDaPagina)}` : '';
  return {
    rotulo: `Voltar ${destino ?? `para ${pagina(atual).rotulo}`}`,
    para: `painel.html?modulo=${atual}&voltar=1${registro}`,
  };
}

export const voltaAosDetalhes = (id: string) => ({
  rotulo: 'Voltar ao processo',
  para: `detalhes-processo.html?id=${encodeURIComponent(id)}`,
});

/** Names the page after the lawsuit: whose it is, its numbers and its state. */
export function intitularProcesso(processo: Processo, volta: { rotulo: string; para: string }): void {
  const identidade = el('span', undefined, 'identidade');
  identidade.append(el('b', rotulo(processo)));
  if (processo.numero) identidade.append(el('span', processo.numero));
  if (processo.status) identidade.append(selo(processo.status));
  intitular(processo.cliente, identidade, volta);
}
