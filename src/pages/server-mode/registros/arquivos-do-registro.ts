import type { RegistroEscritorio, TipoDeRegistro } from '../../../shared/server/registros.js';
import { btn, card, el, vazio } from '../../base/elementos.js';
import { ocupar, toast } from '../../base/mensagens.js';
import { comoAlterar, podeAlterar } from '../sessao.js';

const NOTA = 'Anexos do banco central, com permissões por registro. Formatos PDF, DOCX e TXT; até 5 MiB por arquivo.';

/** The files of a record. The core reads and writes them: this page only says which. */
export async function renderArquivos(tipo: TipoDeRegistro, registro: RegistroEscritorio, area: HTMLElement) {
  const { id } = registro;
  const lista = el('div', undefined, 'repositorio');
  const quadro = card('Arquivos');
  quadro.append(el('p', NOTA, 'dica'), lista);

  async function carregar(): Promise<void> {
    const { arquivos } = await vestorin.operacionalArquivosListar(tipo, id);
    const linhas = el('ul');
    for (const arquivo of arquivos) {
      const linha = el('li');
      const nome = el('span');
      nome.append(el('b', arquivo.nome), ` · ${(arquivo.bytes / 1024).toFixed(1)} KiB`);
      const salvar = btn('Salvar cópia', () =>
        ocupar(salvar, async () => {
          const copia = await vestorin.operacionalArquivoBaixar(tipo, id, arquivo.id);
          if ('salvo' in copia) toast(`Cópia salva: ${copia.nome}`);
        }),
      );
      linha.append(nome, salvar);
      linhas.append(linha);
    }
    lista.replaceChildren(arquivos.length ? linhas : vazio('Sem anexos.'));
  }
  await carregar();

  if (podeAlterar(tipo, registro)) {
    const adicionar = btn(
      '+ Adicionar arquivo',
      () =>
        ocupar(adicionar, async () => {
          const { cancelado } = await vestorin.operacionalArquivoEnviar(tipo, id);
          if (!cancelado) await carregar();
        }),
      '',
    );
    quadro.append(adicionar);
  } else quadro.append(el('p', comoAlterar(tipo), 'dica'));
  area.append(quadro);
}
