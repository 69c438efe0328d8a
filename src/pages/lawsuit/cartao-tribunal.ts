import { formatarCNJ } from '../../shared/cnj.js';
import { type AlertaDjen, doDiario } from '../../shared/consultation/monitoramento.js';
import type { DetalheDoBanco } from '../../shared/research/banco-processos.js';
import type { Processo } from '../../shared/store/processos.js';
import { btn, card, el, link } from '../base/elementos.js';
import { plural } from '../base/formatos.js';
import { redesenhar, semEsperar } from '../base/listas-em-uso.js';
import { emPalavras, tentar, toast } from '../base/mensagens.js';
import { trocar } from '../base/tabela.js';
import { celulaConferido, SEM_LEITURA } from '../research/monitorados/conferencia.js';
import { marcarVistos } from '../research/monitorados/novidades-vistas.js';
import { atosDe, lerAlertasDe } from '../research/publicacoes/atos.js';
import { avisoDoTribunal, respostaDoTribunal, seloDaSituacao } from '../research/resultado/situacao-processo.js';
import { faixa } from '../research/textos.js';
import { cartaoSemTribunal, emVista, ultimasMovimentacoes } from './partes-da-pagina.js';

/** Where all is shown that the courts say of a lawsuit, and where its court's page can be read at once. */
const paginaNoPainel = (numero: string, processoId: string, oQue: 'monitorado' | 'ler' = 'monitorado'): string =>
  `painel.html?${new URLSearchParams({ modulo: 'pesquisas', processoId, [oQue]: numero })}`;

/** What is known of the lawsuit: by its court, and by the gazette. */
interface Lido {
  registro: DetalheDoBanco;
  alertas: readonly AlertaDjen[];
  /** What nobody has read of its earlier number. */
  deAntes: readonly AlertaDjen[];
  /** Why the gazette's part couldn't be read. */
  falha: string;
}

const naoLida = (alerta: AlertaDjen): boolean => doDiario(alerta) && !alerta.lido;

/**
 * The earlier number may have been a slip, and its publications a stranger's: they stay there, and the lawsuit leads to
 * them. Where the office has registered it as well, they are told there.
 */
async function lerDoNumeroAntigo({ numeroAntigo }: DetalheDoBanco): Promise<readonly AlertaDjen[]> {
  const antigo = numeroAntigo && (await vestorin.bancoObter(numeroAntigo));
  if (!antigo || antigo.carteira) return [];
  return [...(await lerAlertasDe([numeroAntigo])).values()].flat().filter(naoLida);
}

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

/** Whether all movements that are new stand among the lines in sight. */
function novasEmVista({ registro, alertas }: Lido): boolean {
  const atos = atosDe(registro, { alertas });
  const novas = atos.filter(({ nova, de }) => nova && de === 'tribunal');
  return novas.length > 0 && novas.every((nova) => emVista(atos).includes(nova));
}

/** Whoever opens the page for something else has dealt with nothing: a movement is new until he says so. */
function marcarVistas({ registro }: Lido, aoMudar: () => unknown): HTMLElement {
  const varias = registro.novidades > 1;
  const marcar = (vistas: boolean) => marcarVistos([registro], vistas).then(aoMudar);
  const desfazer = btn('Desfazer', () => tentar(() => semEsperar(() => marcar(false))));
  return btn(varias ? 'Marcar como vistas' : 'Marcar como vista', () =>
    tentar(async () => {
      await marcar(true);
      toast(varias ? 'Movimentações marcadas como vistas.' : 'Movimentação marcada como vista.', false, desfazer);
    }),
  );
}

function desenhar(lido: Lido, processoId: string, aoMudar: () => unknown): HTMLElement {
  const { numero, situacao, novidades, verificacao, tribunal } = lido.registro;
  const publicacoes = lido.alertas.filter(naoLida).length;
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
  if (lido.deAntes.length) {
    const { numeroAntigo } = lido.registro;
    const quantas = plural(lido.deAntes.length, 'publicação não lida saiu', 'publicações não lidas saíram');
    const aviso = `${quantas} sob o número anterior, ${formatarCNJ(numeroAntigo)}.`;
    quadro.append(faixa(aviso, link('Ler', paginaNoPainel(numeroAntigo, processoId, 'ler'))));
  }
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
  // Of more than stand here the list is still to be opened.
  if (novasEmVista(lido)) quadro.querySelector('.caminhos')?.prepend(marcarVistas(lido, aoMudar));
  return quadro;
}

/** What tells one reading of a lawsuit from the one before. */
const leituraDe = ({ registro: { ultimaConsulta, quantidadeMovimentos, novidades }, alertas, deAntes }: Lido): string =>
  [
    ultimaConsulta,
    quantidadeMovimentos,
    novidades,
    deAntes.length,
    ...alertas.map(({ id, lido }) => `${id} ${lido}`),
  ].join();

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
    const deAntes = await lerDoNumeroAntigo(registro).catch(() => []);
    const falhou = typeof alertas === 'string';
    return { registro, alertas: falhou ? [] : [...alertas.values()].flat(), deAntes, falha: falhou ? alertas : '' };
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
  let quadro = desenhar(lido, id, olhar);

  async function olhar(): Promise<void> {
    const agora = await ler().catch(() => undefined);
    if (!agora || !quadro.isConnected || leituraDe(agora) === leituraDe(lido!)) return;
    lido = agora;
    if (agora.registro.ultimaConsulta) clearInterval(relogio);
    redesenhar(quadro, () => {
      const novo = desenhar(agora, id, olhar);
      trocar(quadro, novo);
      quadro = novo;
    });
  }
  // The sources are asked within a minute after a lawsuit was registered: whoever waits here sees what each of them says.
  const relogio = !lido.registro.ultimaConsulta ? setInterval(olhar, OLHAR_DE_NOVO_EM) : undefined;
  // They are asked again every few hours, and offices leave their pages open.
  window.addEventListener('focus', olhar);
  return [quadro];
}
