import type { Processo } from '../../shared/store/processos.js';
import { comoRegistro, mensagemDe } from '../../shared/texto.js';
import { montarStatusCliente } from '../agenda-finance/financeiro/status-cliente.js';
import { vestorinTimesheet } from '../agenda-finance/horas/timesheet-ui.js';
import { $, btn, el } from '../base/elementos.js';
import { fmtDate } from '../base/formatos.js';
import { mostrarMensagemLevada, ocupar, toast } from '../base/mensagens.js';
import { porNoTopo } from '../base/moldura.js';
import { VestorinRepositorio } from '../base/repositorio-ui.js';
import { montarCompromissos } from './compromissos-processo.js';
import { idDaPagina, intitularProcesso, lerProcesso, mostrarDados, voltaAoPainel } from './dados-processo.js';

function informar(mensagem: string): void {
  $('mensagem')!.classList.remove('carregando');
  $('mensagem')!.textContent = mensagem;
}

function mostrarLinkTribunal({ id, linkTribunal }: Processo): void {
  if (!linkTribunal) return;
  const abrir = () =>
    vestorin
      .abrirLinkTribunal(id)
      .catch((erro) => toast(`Não foi possível abrir o tribunal: ${mensagemDe(erro)}`, true));
  const link = btn(linkTribunal, () => ocupar(link, abrir));
  link.className = 'como-link';
  link.title = 'Abrir página oficial do tribunal no navegador';
  $('linkTribunal')!.replaceChildren(link);
}

/** What the import brought along from the former system. */
function mostrarHistorico({ historicoMigrado }: Processo): void {
  if (!Array.isArray(historicoMigrado) || !historicoMigrado.length) return;
  const secao = $('historicoMigrado')!;
  const eventos = historicoMigrado.map((item) => comoRegistro(item) ?? {});
  secao
    .querySelector('ul')!
    .append(...eventos.map(({ data, descricao }) => el('li', `${fmtDate(data)} — ${descricao || '-'}`)));
  secao.hidden = false;
}

function montarArquivos({ id, clienteId }: Processo): void {
  const secao = $('contratoHonorarios')!;
  VestorinRepositorio.montar(secao, { escopo: 'honorarios', entidadeId: id, titulo: 'Arquivos contratuais' });
  if (!clienteId) return;
  VestorinRepositorio.montar(secao, {
    escopo: 'cliente',
    entidadeId: clienteId,
    titulo: 'Documentos do cliente — reutilizáveis neste processo',
    somenteLeitura: true,
  });
}

function ligarCaminhos({ id }: Processo): void {
  const codigo = encodeURIComponent(id);
  $<HTMLAnchorElement>('abrirDocumentos')!.href = `documentos-processo.html?id=${codigo}`;
  $<HTMLAnchorElement>('abrirPrazos')!.href = `painel.html?modulo=prazos&processoId=${codigo}`;
  $<HTMLAnchorElement>('abrirAgenda')!.href = `painel.html?modulo=agenda&processoId=${codigo}`;
  $<HTMLAnchorElement>('abrirFinanceiro')!.href = `painel.html?modulo=financeiro&processoId=${codigo}`;
  const editar = el('a', 'Editar Processo', 'btn primary');
  editar.href = `novo-processo.html?id=${codigo}&de=detalhes`;
  porNoTopo(editar);
}

async function carregarDetalhes(): Promise<void> {
  if (!idDaPagina) return informar('Nenhum processo foi selecionado.');
  const processo = await lerProcesso(idDaPagina);
  if (!processo) return informar('Processo não encontrado.');
  intitularProcesso(processo, voltaAoPainel());
  mostrarDados(processo);
  mostrarLinkTribunal(processo);
  mostrarHistorico(processo);
  montarArquivos(processo);
  montarStatusCliente($('statusClienteBox')!, processo);
  ligarCaminhos(processo);
  await montarCompromissos(processo);
  $('mensagem')!.hidden = true;
  $('conteudo')!.hidden = false;
  mostrarMensagemLevada();
  await vestorinTimesheet.initDetails(processo);
}

carregarDetalhes().catch((erro) => {
  console.error(erro);
  informar('Não foi possível carregar as informações do processo.');
});
