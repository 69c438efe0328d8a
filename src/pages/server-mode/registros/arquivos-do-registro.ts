/*
 * Draws the card with the files of a record, each with a button that saves a copy, and a button to
 * add more for whoever may change the record. `carregar` reads the list and redraws it in place;
 * it serves the first drawing and additions, and is handed to the caller for later changes.
 */
import type { ArquivoRegistro, RegistroEscritorio, TipoDeRegistro } from '../../../shared/server/registros.js';
import { btn, card, el, vazio } from '../../base/elementos.js';
import { aPedido, redesenhar } from '../../base/listas-em-uso.js';
import { ocupar, toast } from '../../base/mensagens.js';
import { linhaDeDocumento } from '../../lawsuit/partes-da-pagina.js';
import { comoAlterar, podeAlterar } from '../sessao.js';

/**
 * Rounds up, so that a small file never reads as 0 KB: 1 byte gives 1 KB, and 1025 bytes give 2
 * KB.
 */
const emKb = (bytes: number): string => `${Math.ceil(bytes / 1024).toLocaleString('pt-BR')} KB`;

/**
 * The files of a record. The core reads and writes them: this page only says which. Answers how to bring in what colleagues
 * have added.
 */
export async function renderArquivos(
  tipo: TipoDeRegistro,
  registro: RegistroEscritorio,
  area: HTMLElement,
): Promise<() => Promise<void>> {
  const { id } = registro;
  const podeEnviar = podeAlterar(tipo, registro);
  const adicionar = btn(
    '+ Adicionar arquivo',
    () =>
      ocupar(adicionar, async () => {
        const { cancelado } = await vestorin.operacionalArquivoEnviar(tipo, id);
        // Nothing was added if the user gave up choosing, and the list is left as it is.
        if (!cancelado) await aPedido(carregar);
      }),
    '',
  );
  adicionar.title = 'PDF, Word ou texto, até 5 MB';
  const quadro = card('Arquivos', ...(podeEnviar ? [adicionar] : []));
  const lista = el('ul', undefined, 'documentos');
  lista.dataset.lista = '';
  const nenhum = vazio('Nenhum arquivo.');
  quadro.append(nenhum, lista);

  function linhaDe({ id: arquivoId, nome, bytes }: ArquivoRegistro): HTMLElement {
    const salvar = btn('Salvar cópia', () =>
      ocupar(salvar, async () => {
        const copia = await vestorin.operacionalArquivoBaixar(tipo, id, arquivoId);
        // The message comes only when the answer says that something was saved.
        if ('salvo' in copia) toast(`Cópia salva: ${copia.nome}`);
      }),
    );
    return linhaDeDocumento(arquivoId, nome, '', el('span', emKb(bytes), 'numero dica'), salvar);
  }
  async function carregar(): Promise<void> {
    const { arquivos } = await vestorin.operacionalArquivosListar(tipo, id);
    const desenhar = () => {
      lista.replaceChildren(...arquivos.map(linhaDe));
      nenhum.hidden = arquivos.length > 0;
    };
    redesenhar(quadro, desenhar, arquivos);
  }
  // The card joins the page only after the first reading, so a failure here leaves the area as it
  // was.
  await carregar();
  if (!podeEnviar) quadro.append(el('p', comoAlterar(tipo), 'dica'));
  area.append(quadro);
  return carregar;
}
