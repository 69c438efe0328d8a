import type { DetalheDoBanco } from '../../shared/research/banco-processos.js';
import type { Processo } from '../../shared/store/processos.js';
import { card, el, link } from '../base/elementos.js';
import { plural } from '../base/formatos.js';
import { trocar } from '../base/tabela.js';
import { celulaConferido, SEM_LEITURA } from '../research/monitorados/conferencia.js';
import { avisoDoTribunal, respostaDoTribunal, seloDaSituacao } from '../research/resultado/situacao-processo.js';
import { cartaoSemTribunal, MOVIMENTOS_EM_VISTA, ultimasMovimentacoes } from './partes-da-pagina.js';

/** Where all is shown that the courts say of a lawsuit, and where its court's page can be read at once. */
const paginaNoPainel = (numero: string, processoId: string): string =>
  `painel.html?${new URLSearchParams({ modulo: 'pesquisas', processoId, monitorado: numero })}`;

function movimentacoes(registro: DetalheDoBanco, processoId: string): HTMLElement[] {
  const { numero, movimentos, quantidadeMovimentos } = registro;
  const conferido = el('span', undefined, 'conferido');
  const quando = celulaConferido(registro);
  quando.firstElementChild!.prepend('Conferido ');
  conferido.append(quando);
  const adiante = el('div', undefined, 'caminhos');
  if (!movimentos.length) {
    adiante.append(el('span', 'Nenhuma movimentação conhecida.', 'dica'), conferido);
    return [adiante];
  }
  const lista = ultimasMovimentacoes(
    movimentos.map(({ data, nome, codigo }) => ({ data, nome: nome || `Código ${codigo ?? ''}` })),
  );
  const todas = link(
    `Todas as movimentações (${quantidadeMovimentos.toLocaleString('pt-BR')})`,
    paginaNoPainel(numero, processoId),
  );
  adiante.append(todas, conferido);
  return [lista, adiante];
}

const semLeitura = ({ movimentos, ultimaConsulta }: DetalheDoBanco): boolean => !movimentos.length && !ultimaConsulta;

function desenhar(registro: DetalheDoBanco, processoId: string): HTMLElement {
  const { numero, situacao, novidades, verificacao, tribunal } = registro;
  const marcas = [
    ...(novidades ? [el('span', plural(novidades, 'nova', 'novas'), 'selo bom')] : []),
    ...(situacao ? [seloDaSituacao(situacao)] : []),
  ];
  const quadro = card('No tribunal', ...marcas);
  const noPainel = { modulo: 'configuracoes', processoId, acesso: tribunal.toLowerCase() };
  const irAoAcesso = () => location.assign(`painel.html?${new URLSearchParams(noPainel)}`);
  const precisa = verificacao && (verificacao.tipo === 'verificacao' || respostaDoTribunal(verificacao));
  const irAtualizar = () => location.assign(paginaNoPainel(numero, processoId));
  if (precisa) quadro.append(avisoDoTribunal(verificacao, irAoAcesso, irAtualizar));
  quadro.append(...(semLeitura(registro) ? [el('p', `${SEM_LEITURA}.`, 'dica')] : movimentacoes(registro, processoId)));
  // Nobody has to do anything about it; it only says why the court's own page wasn't read.
  if (verificacao && !precisa) {
    const porque = el('div', undefined, 'caminhos');
    porque.append(
      el('span', verificacao.motivo, 'dica'),
      link('Atualizar pelo tribunal', paginaNoPainel(numero, processoId)),
    );
    quadro.append(porque);
  }
  // What is in sight here is news no longer; of more than that the list is still to be opened.
  if (novidades && novidades <= MOVIMENTOS_EM_VISTA) vestorin.bancoMarcarVisto(numero).catch(() => undefined);
  return quadro;
}

/** What tells one reading of a lawsuit from the one before. */
const leituraDe = ({ ultimaConsulta, quantidadeMovimentos }: DetalheDoBanco): string =>
  `${ultimaConsulta} ${quantidadeMovimentos}`;

const OLHAR_DE_NOVO_EM = 5000;

/** What the court has done last, as the office's own computer knows it. */
export async function cartaoDoTribunal({ id, numero }: Processo): Promise<HTMLElement[]> {
  const semTribunal = cartaoSemTribunal(numero);
  if (semTribunal) return [semTribunal];
  const ler = () => vestorin.bancoObter(numero).catch(() => null);
  const primeiro = await ler();
  if (!primeiro) return [];
  let registro = primeiro;
  let quadro = desenhar(registro, id);

  async function olhar(): Promise<void> {
    const lido = await ler();
    if (!lido || !quadro.isConnected || leituraDe(lido) === leituraDe(registro)) return;
    const novo = desenhar(lido, id);
    trocar(quadro, novo);
    registro = lido;
    quadro = novo;
    if (!semLeitura(lido)) clearInterval(relogio);
  }
  // The sources are asked within a minute after a lawsuit was registered: whoever waits here sees what they say.
  const relogio = semLeitura(registro) ? setInterval(olhar, OLHAR_DE_NOVO_EM) : undefined;
  // They are asked again every few hours, and offices leave their pages open.
  window.addEventListener('focus', olhar);
  return [quadro];
}
