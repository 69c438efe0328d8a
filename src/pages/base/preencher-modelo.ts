/*
 * Loads a model's fields and the lawsuits together, then opens a dialog that generates a document
 * for the chosen lawsuit. Nothing here closes it after a run, so another lawsuit can follow. Each
 * outcome replaces the last in the dialog's own status line.
 */
import type { ResumoRepositorio } from '../../shared/store/arquivos.js';
import { abrirDialogo } from './dialogo.js';
import { btn, el, selectOptions } from './elementos.js';
import { criarFiltroDe } from './filtro-da-lista.js';
import { emPalavras, ocupar } from './mensagens.js';

/** Fills one of the office's own models for as many lawsuits as its user likes, one after another. */
export async function abrirPreenchimento({ id, nome }: ResumoRepositorio): Promise<void> {
  const [{ campos, desconhecidos }, processos] = await Promise.all([
    vestorin.modeloCampos(id),
    vestorin.listarProcessos(),
  ]);
  // Thrown before any dialog exists, so it rejects the promise and the caller has to show it.
  if (!processos.length) throw new Error('Cadastre antes um processo.');

  const processo = el('select');
  processo.setAttribute('aria-label', 'Processo para preencher modelo');
  selectOptions(processo, [
    ['', 'Escolha o processo'],
    ...processos.map(
      ({ id, cliente, numero, numeroInterno }) =>
        [id, `${cliente || 'Cliente não informado'} · ${numero || numeroInterno || id}`] as const,
    ),
  ]);
  const situacao = el('p', 'O Vestorin cria um documento novo; o modelo não muda.');
  situacao.setAttribute('role', 'status');
  async function gerar(): Promise<void> {
    // Caught here so that a failure lands in the status line; let through, `ocupar` would show it
    // as a toast.
    try {
      if (!processo.value) throw new Error('Escolha o processo.');
      const resposta = await vestorin.gerarModeloEscritorio(id, processo.value);
      // A cancelled run leaves the earlier text standing.
      if ('cancelado' in resposta) return;
      situacao.textContent = [`Documento gerado: ${resposta.arquivo}. Confira-o no Word.`, ...resposta.conferir].join(
        ' ',
      );
    } catch (erro) {
      situacao.textContent = `Não foi possível gerar: ${emPalavras(erro)}`;
    }
  }

  const detectados =
    campos.join(', ') || 'nenhum. No Word, escreva {{cliente}} ou {{numeroCNJ}} onde o dado deve entrar.';
  const conteudo = el('div', undefined, 'folha');
  conteudo.append(el('p', `Modelo: ${nome}`), el('p', `Campos do modelo: ${detectados}`));
  // Unknown fields are only reported; the button still works.
  if (desconhecidos.length) {
    const quais = desconhecidos.join(', ');
    conteudo.append(el('p', `Campos não reconhecidos: ${quais}. Corrija-os no modelo.`, 'faixa mau'));
  }
  // `ocupar` disables the button until the answer is in, so a second click can't start another run
  // meanwhile.
  const botao = btn('Gerar documento', () => ocupar(botao, gerar), 'primary');
  const procurar = criarFiltroDe(processo);
  conteudo.append(...(procurar ? [procurar] : []), processo, situacao, botao);
  abrirDialogo('Preencher modelo', conteudo);
}
