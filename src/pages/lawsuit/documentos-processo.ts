import { FolderOpen, Paperclip, Trash2, X } from 'lucide';
import type { SolicitacaoDocumento } from '../../shared/store/arquivos.js';
import { mensagemDe } from '../../shared/texto.js';
import { confirmar } from '../base/dialogo.js';
import { $, btn, btnIcone, el } from '../base/elementos.js';
import { mostrarErrosNosCampos } from '../base/erros-de-campo.js';
import { icone } from '../base/icones.js';
import { toast } from '../base/mensagens.js';
import { protegerRascunho } from '../base/rascunho.js';
import { estado } from '../panel/estado.js';
import { idDaPagina, intitularProcesso, lerProcesso, voltaAoPainel, voltaAosDetalhes } from './dados-processo.js';
import { mostrarMinutasGeradas } from './minutas-do-processo.js';
import { sugestoesDe } from './sugestoes-documentos.js';

const processoId = idDaPagina ?? '';
const formulario = $<HTMLFormElement>('formSolicitacao')!;
const campoNome = formulario.elements.namedItem('nome') as HTMLInputElement;
const nova = $<HTMLButtonElement>('novaSolicitacao')!;
const lista = $('documentos')!;
let ocupado = false;

/** Runs one operation at a time; clicks during it do nothing. */
async function comBloqueio(operacao: () => Promise<unknown>): Promise<void> {
  if (ocupado) return;
  ocupado = true;
  try {
    await operacao();
  } catch (erro) {
    console.error(erro);
    toast(`Não foi possível concluir a operação: ${mensagemDe(erro)}`, true);
  } finally {
    ocupado = false;
  }
}

const acao = (rotulo: string, operacao: () => Promise<unknown>): HTMLButtonElement =>
  btn(rotulo, () => comBloqueio(operacao));

async function recarregar(mensagem: string): Promise<void> {
  await carregarDocumentos();
  toast(mensagem);
}

function acoesDe({ id, nome, status, anexo }: SolicitacaoDocumento): HTMLButtonElement[] {
  const alvo = { processoId, documentoId: id };
  const recebido = status === 'Recebido';
  const marcar = acao(recebido ? 'Voltar a pendente' : 'Marcar recebido', async () => {
    await vestorin.atualizarStatusDocumento({ ...alvo, status: recebido ? 'Pendente' : 'Recebido' });
    await recarregar('Status atualizado. Esta é apenas uma marcação manual, sem arquivo anexado.');
  });
  const anexar = acao(anexo ? 'Substituir anexo' : 'Anexar arquivo', async () => {
    if ('cancelado' in (await vestorin.anexarArquivo(alvo))) return;
    await recarregar('Arquivo anexado localmente. Confirme a validade.');
  });
  const baixar = acao('Baixar arquivo', async () => {
    if (!('cancelado' in (await vestorin.baixarAnexo(alvo)))) toast('Arquivo baixado com sucesso.');
  });
  const abrir = acao('Abrir anexo', () => vestorin.abrirAnexo(alvo));
  const excluir = btnIcone(Trash2, 'Excluir', () =>
    comBloqueio(async () => {
      const pergunta = `Excluir toda esta solicitação documental, “${nome}”?`;
      if (!(await confirmar(pergunta, 'Excluir', 'danger'))) return;
      await vestorin.excluirDocumento(alvo);
      await recarregar('Solicitação excluída.');
    }),
  );
  return anexo ? [marcar, anexar, baixar, abrir, excluir] : [marcar, anexar, excluir];
}

function seloDoAnexo(documentoId: string, arquivo: string): HTMLElement {
  const remover = btnIcone(X, `Remover anexo ${arquivo}`, () =>
    comBloqueio(async () => {
      const pergunta = 'Remover apenas o arquivo anexado, mantendo a solicitação?';
      if (!(await confirmar(pergunta, 'Remover', 'danger'))) return;
      await vestorin.removerAnexo({ processoId, documentoId });
      await recarregar('Anexo removido; solicitação preservada.');
    }),
  );
  const selo = el('span', undefined, 'selo anexo');
  selo.append(icone(Paperclip), el('span', arquivo), remover);
  return selo;
}

function linhaDe(solicitacao: SolicitacaoDocumento): HTMLElement {
  const { id, nome, status, anexo, observacao } = solicitacao;
  const recebido = status === 'Recebido';
  const texto = el('div');
  texto.append(
    el('b', nome),
    el('span', recebido ? 'Recebido (manual)' : 'Pendente', `selo ${recebido ? 'bom' : 'aviso'}`),
  );
  if (anexo) texto.append(seloDoAnexo(id, anexo.nome));
  if (observacao) texto.append(el('p', observacao, 'texto-livre'));
  const acoes = el('div', undefined, 'row-actions');
  acoes.append(...acoesDe(solicitacao));
  const linha = el('li');
  linha.append(texto, acoes);
  return linha;
}

function nenhuma(): HTMLElement {
  const bloco = el('div', undefined, 'empty');
  bloco.append(
    icone(FolderOpen),
    el('strong', 'Nenhum documento solicitado'),
    'Clique em “+ Adicionar / solicitar documento”. Você poderá digitar livremente o nome do documento.',
  );
  return bloco;
}

/** The new list takes over the keyboard's place: the same button of the request that stands there now. */
function trocarLista(conteudo: HTMLElement): void {
  const foco = lista.contains(document.activeElement) ? document.activeElement : null;
  const linha = [...lista.querySelectorAll('li')].findIndex((item) => item.contains(foco));
  const posicao = [...(foco?.parentElement?.children ?? [])].indexOf(foco as Element);
  lista.replaceChildren(conteudo);
  if (!foco) return;
  const linhas = [...lista.querySelectorAll('li')];
  const botoes = (linhas[linha] ?? linhas.at(-1))?.querySelectorAll<HTMLElement>('.row-actions .btn');
  (botoes?.[posicao] ?? botoes?.[0] ?? nova).focus();
}

function renderizarDocumentos(solicitacoes: readonly SolicitacaoDocumento[]): void {
  const quantas = (situacao: string) => String(solicitacoes.filter(({ status }) => status === situacao).length);
  $('solicitados')!.textContent = String(solicitacoes.length);
  $('recebidos')!.textContent = quantas('Recebido');
  $('pendentes')!.textContent = quantas('Pendente');
  const itens = el('ul', undefined, 'solicitacoes');
  itens.append(...solicitacoes.map(linhaDe));
  trocarLista(solicitacoes.length ? itens : nenhuma());
}

async function carregarDocumentos(): Promise<void> {
  renderizarDocumentos(await vestorin.listarDocumentos(processoId));
}

mostrarErrosNosCampos(formulario);
const guardado = protegerRascunho(formulario);

function abrirFormulario(aberto: boolean): void {
  formulario.hidden = !aberto;
  nova.setAttribute('aria-expanded', String(aberto));
}

function mostrarSugestoes(area: string): void {
  $('sugestoes')!.replaceChildren(
    ...sugestoesDe(area).map((sugestao) => {
      const ficha = btn(`+ ${sugestao}`, () => {
        campoNome.value = sugestao;
        campoNome.focus();
      });
      ficha.title = 'Preencher o nome da solicitação';
      return ficha;
    }),
  );
}

// The second click of a double click would undo what the first one did.
lista.addEventListener('click', (evento) => evento.detail > 1 && evento.stopPropagation(), { capture: true });

nova.addEventListener('click', () => {
  abrirFormulario(true);
  campoNome.focus({ preventScroll: true });
  formulario.scrollIntoView({ behavior: 'smooth', block: 'nearest' });
});

function fecharFormulario(): void {
  formulario.reset();
  guardado();
  abrirFormulario(false);
  nova.focus();
}
$('cancelarSolicitacao')!.addEventListener('click', fecharFormulario);

formulario.addEventListener('submit', (evento) => {
  evento.preventDefault();
  comBloqueio(async () => {
    const { nome = '', observacao = '' } = Object.fromEntries(new FormData(formulario)) as Record<string, string>;
    await vestorin.solicitarDocumento({ processoId, nome, observacao });
    fecharFormulario();
    await recarregar('Solicitação cadastrada neste processo. Nenhum aviso automático foi enviado ao cliente.');
  });
});

function informar(mensagem: string): void {
  const linha = $('mensagem')!;
  linha.textContent = mensagem;
  linha.hidden = false;
}

async function iniciarGestao(): Promise<void> {
  if (!processoId) return informar('Nenhum processo selecionado. Volte à listagem.');
  const processo = await lerProcesso(processoId);
  if (!processo) return informar('Processo não encontrado nesta instalação.');
  // Whoever came from the list of all documents goes back there.
  intitularProcesso(processo, estado.atual === 'documentos' ? voltaAoPainel() : voltaAosDetalhes(processoId));
  mostrarSugestoes(processo.area);
  nova.disabled = false;
  await Promise.all([carregarDocumentos(), mostrarMinutasGeradas($('minutasGeradas')!, processoId)]);
}

iniciarGestao().catch((erro) => {
  console.error(erro);
  informar('Não foi possível carregar os dados da gestão documental.');
});
