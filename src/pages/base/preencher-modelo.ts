import type { ResumoRepositorio } from '../../shared/store/arquivos.js';
import { mensagemDe } from '../../shared/texto.js';
import { abrirDialogo } from './dialogo.js';
import { btn, el, selectOptions } from './elementos.js';
import { ocupar } from './mensagens.js';

/** Fills one of the office's own models for as many lawsuits as its user likes, one after another. */
export async function abrirPreenchimento({ id, nome }: ResumoRepositorio): Promise<void> {
  const [{ campos, desconhecidos }, processos] = await Promise.all([
    vestorin.modeloCampos(id),
    vestorin.listarProcessos(),
  ]);
  if (!processos.length) throw new Error('Cadastre um processo antes de usar os modelos próprios.');

  const processo = el('select');
  processo.setAttribute('aria-label', 'Processo para preencher modelo');
  selectOptions(
    processo,
    processos.map(({ id, cliente, numero, numeroInterno }) => [
      id,
      `${cliente || 'Cliente não informado'} · ${numero || numeroInterno || id}`,
    ]),
  );
  const situacao = el('p', 'O arquivo será gerado para revisão do advogado. Nenhum modelo original será alterado.');
  situacao.setAttribute('role', 'status');
  async function gerar(): Promise<void> {
    try {
      const resposta = await vestorin.gerarModeloEscritorio(id, processo.value);
      if ('cancelado' in resposta) return;
      situacao.textContent = `Documento gerado: ${resposta.arquivo}. Confira a peça no Word antes do uso.`;
    } catch (erro) {
      situacao.textContent = `Não foi possível gerar: ${mensagemDe(erro)}`;
    }
  }

  const detectados =
    campos.join(', ') || 'Nenhum. Para preencher, inclua marcadores como {{cliente}} ou {{numeroCNJ}} em seu Word.';
  const conteudo = el('div', undefined, 'folha');
  conteudo.append(el('p', `Modelo: ${nome}`), el('p', `Campos detectados: ${detectados}`));
  if (desconhecidos.length) {
    const quais = desconhecidos.join(', ');
    conteudo.append(el('p', `Campos não reconhecidos: ${quais}. Corrija o modelo antes de gerar.`, 'faixa mau'));
  }
  const botao = btn('Gerar DOCX preenchido', () => ocupar(botao, gerar), 'primary');
  conteudo.append(processo, situacao, botao);
  abrirDialogo('Preencher modelo do escritório', conteudo);
}
