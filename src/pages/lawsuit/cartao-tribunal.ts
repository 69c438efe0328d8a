import { type AlertaDjen, doDiario } from '../../shared/consultation/monitoramento.js';
import type { DetalheDoBanco } from '../../shared/research/banco-processos.js';
import type { Processo } from '../../shared/store/processos.js';
import { card, el, link } from '../base/elementos.js';
import { observarVistos } from '../base/em-vista.js';
import { plural } from '../base/formatos.js';
import { redesenhar } from '../base/listas-em-uso.js';
import { emPalavras } from '../base/mensagens.js';
import { trocar } from '../base/tabela.js';
import { celulaConferido, SEM_LEITURA } from '../research/monitorados/conferencia.js';
import { marcarVistos } from '../research/monitorados/novidades-vistas.js';
import { atosDe, lerAlertasDe } from '../research/publicacoes/atos.js';
import { avisoDoTribunal, respostaDoTribunal, seloDaSituacao } from '../research/resultado/situacao-processo.js';
import { faixa } from '../research/textos.js';
import { cartaoSemTribunal, MOVIMENTOS_EM_VISTA, ultimasMovimentacoes } from './partes-da-pagina.js';

/** Where all is shown that the courts say of a lawsuit, and where its court's page can be read at once. */
const paginaNoPainel = (numero: string, processoId: string, oQue: 'monitorado' | 'ler' = 'monitorado'): string =>
  `painel.html?${new URLSearchParams({ modulo: 'pesquisas', processoId, [oQue]: numero })}`;

/** What is known of the lawsuit: by its court, and by the gazette. */
interface Lido {
  registro: DetalheDoBanco;
  alertas: readonly AlertaDjen[];
  /** Why the gazette's part couldn't be read. */
  falha: string;
}

const naoLidas = ({ alertas }: Lido): number => alertas.filter((alerta) => doDiario(alerta) && !alerta.lido).length;

function movimentacoes({ registro, alertas }: Lido, processoId: string): HTMLElement[] {
  const { numero, quantidadeMovimentos, verificacao, tribunalEm } = registro;
  const atos = atosDe(registro, { alertas });
  const conferido = el('span', undefined, 'conferido');
  // Why it was never read stands below.
  const dito = verificacao?.tipo === 'verificacao' || Boolean(verificacao && !tribunalEm);
  const quando = celulaConferido(registro, 'ultimaConsulta', dito);
  quando.firstElementChild!.prepend('Conferido ');
  conferido.append(quando);
  const adiante = el('div', undefined, 'caminhos');
  if (!atos.length) {
    adiante.append(el('span', 'Nenhuma movimentação conhecida.', 'dica'), conferido);
    return [adiante];
  }
  const lista = ultimasMovimentacoes(atos);
  const todas = `Todas as movimentações (${quantidadeMovimentos.toLocaleString('pt-BR')})`;
  if (quantidadeMovimentos) adiante.append(link(todas, paginaNoPainel(numero, processoId)));
  if (atos.some(({ de }) => de === 'DJEN')) {
    adiante.append(link('Ler as publicações', paginaNoPainel(numero, processoId, 'ler')));
  }
  adiante.append(conferido);
  return [lista, adiante];
}

const semLeitura = ({ registro: { movimentos, ultimaConsulta }, alertas }: Lido): boolean =>
  !movimentos.length && !ultimaConsulta && !alertas.length;

/** Whether what is new stands among the lines in sight: an act may be entered weeks after its day. */
function novasEmVista({ registro, alertas }: Lido): boolean {
  const atos = atosDe(registro, { alertas });
  const novas = atos.filter(({ nova }) => nova);
  // Earlier versions only counted them.
  if (!novas.length) return registro.novidades > 0 && registro.novidades <= MOVIMENTOS_EM_VISTA;
  return novas.every((nova) => atos.indexOf(nova) < MOVIMENTOS_EM_VISTA);
}

const aoVerNovas = observarVistos<DetalheDoBanco>((registros) => marcarVistos(registros).catch(() => undefined));

function desenhar(lido: Lido, processoId: string): HTMLElement {
  const { numero, situacao, novidades, verificacao, tribunal } = lido.registro;
  const publicacoes = naoLidas(lido);
  const marcas = [
    ...(publicacoes
      ? [el('span', plural(publicacoes, 'publicação não lida', 'publicações não lidas'), 'selo aviso')]
      : []),
    ...(novidades ? [el('span', plural(novidades, 'nova', 'novas'), 'selo bom')] : []),
    ...(situacao ? [seloDaSituacao(situacao)] : []),
  ];
  const quadro = card('No tribunal', ...marcas);
  const noPainel = { modulo: 'configuracoes', processoId, acesso: tribunal.toLowerCase() };
  const irAoAcesso = () => location.assign(`painel.html?${new URLSearchParams(noPainel)}`);
  const precisa = verificacao && (verificacao.tipo === 'verificacao' || respostaDoTribunal(verificacao));
  if (lido.falha) quadro.append(faixa(`As publicações não puderam ser lidas: ${lido.falha}`));
  const irAtualizar = () => location.assign(paginaNoPainel(numero, processoId));
  if (precisa) quadro.append(avisoDoTribunal(verificacao, irAoAcesso, irAtualizar));
  quadro.append(...(semLeitura(lido) ? [el('p', `${SEM_LEITURA}.`, 'dica')] : movimentacoes(lido, processoId)));
  // Nobody has to do anything about it; it only says why the court's own page wasn't read.
  if (verificacao && !precisa) {
    const porque = el('div', undefined, 'caminhos');
    porque.append(
      el('span', verificacao.motivo, 'dica'),
      link('Atualizar pelo tribunal', paginaNoPainel(numero, processoId)),
    );
    quadro.append(porque);
  }
  // What was in sight here is news no longer; of more than that the list is still to be opened.
  const ultima = quadro.querySelector('.movimentos')?.lastElementChild;
  if (ultima && novasEmVista(lido)) aoVerNovas(ultima, lido.registro);
  return quadro;
}

/** What tells one reading of a lawsuit from the one before. */
const leituraDe = ({ registro: { ultimaConsulta, quantidadeMovimentos }, alertas }: Lido): string =>
  [ultimaConsulta, quantidadeMovimentos, ...alertas.map(({ id, lido }) => `${id} ${lido}`)].join();

const OLHAR_DE_NOVO_EM = 5000;

/** What the court has done last, as the office's own computer knows it. */
export async function cartaoDoTribunal({ id, numero }: Processo): Promise<HTMLElement[]> {
  const semTribunal = cartaoSemTribunal(numero);
  if (semTribunal) return [semTribunal];
  const ler = async (): Promise<Lido | undefined> => {
    const [registro, alertas] = await Promise.all([
      vestorin.bancoObter(numero),
      lerAlertasDe([numero]).catch((erro) => emPalavras(erro)),
    ]);
    if (!registro) return undefined;
    const falhou = typeof alertas === 'string';
    return { registro, alertas: falhou ? [] : [...alertas.values()].flat(), falha: falhou ? alertas : '' };
  };
  let lido: Lido | undefined;
  try {
    lido = await ler();
  } catch (erro) {
    const semNada = card('No tribunal');
    semNada.append(faixa(`O que se sabe deste processo não pôde ser lido: ${emPalavras(erro)}`));
    return [semNada];
  }
  if (!lido) return [];
  let quadro = desenhar(lido, id);

  async function olhar(): Promise<void> {
    const agora = await ler().catch(() => undefined);
    if (!agora || !quadro.isConnected || leituraDe(agora) === leituraDe(lido!)) return;
    lido = agora;
    if (!semLeitura(agora)) clearInterval(relogio);
    redesenhar(quadro, () => {
      const novo = desenhar(agora, id);
      trocar(quadro, novo);
      quadro = novo;
    });
  }
  // The sources are asked within a minute after a lawsuit was registered: whoever waits here sees what they say.
  const relogio = semLeitura(lido) ? setInterval(olhar, OLHAR_DE_NOVO_EM) : undefined;
  // They are asked again every few hours, and offices leave their pages open.
  window.addEventListener('focus', olhar);
  return [quadro];
}
