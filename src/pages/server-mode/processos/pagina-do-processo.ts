/*
 * Draws the page of one lawsuit and keeps it current while it is open. One read, `ler`, fills
 * `atual`, from which `desenhar` makes the court card and the record card; what is to be done has
 * its own state and its own reads in `criarAfazeres`. News from the feed, a repeated check after
 * registration and the return from a sub-page each lead to `atualizar`, which reads again and
 * redraws the two cards where `retratoDe` tells a difference. The first read must end before the
 * first drawing, since `atual` is empty until then.
 */
import type { HistoricoDeFases } from '../../../shared/server/andamento-do-processo.js';
import type { AndamentosDoProcesso } from '../../../shared/server/monitor-do-servidor.js';
import type { RegistroEscritorio } from '../../../shared/server/registros.js';
import type { Afazer } from '../../agenda-finance/afazeres/afazeres.js';
import { criarOQueVem } from '../../agenda-finance/afazeres/o-que-vem.js';
import { btn, card, el } from '../../base/elementos.js';
import { fmtDate, haQuanto, momento } from '../../base/formatos.js';
import { redesenhar, redesenharJa } from '../../base/listas-em-uso.js';
import { tentar } from '../../base/mensagens.js';
import { umaPorVez } from '../../base/uma-por-vez.js';
import { aoVirarODia } from '../../base/virada-do-dia.js';
import { cartaoSemTribunal, fatos, recolhido, ultimasMovimentacoes } from '../../lawsuit/partes-da-pagina.js';
import { acompanhar } from '../atividades.js';
import { lerAutoria } from '../autoria.js';
import { podeEditar } from '../itens/detalhes-do-item.js';
import { formModulo } from '../itens/formulario-do-item.js';
import { lerAfazeresDoProcesso, veAgenda } from '../itens/ler-afazeres.js';
import { abrirFicha } from '../navegacao.js';
import { renderAcessos } from '../registros/acesso-individual.js';
import { renderArquivos } from '../registros/arquivos-do-registro.js';
import { camposDe, dadosDe, descricaoDe } from '../registros/campos-do-registro.js';
import { editarRegistro } from '../registros/formulario-do-registro.js';
import { restoDaCopia } from '../registros/resto-da-copia.js';
import { repetir } from '../relogio.js';
import { gestor, podeAlterar, sessao } from '../sessao.js';
import { type FichaDoRegistro, fichasDoProcesso } from './acoes-do-processo.js';
import { lerAndamentos } from './ler-andamentos.js';

/** A way to something else about the lawsuit, which is read anew when its user comes back. */
type Caminho = (rotulo: string, desenhar: FichaDoRegistro, classe?: string) => HTMLElement;

/** When the sources were last asked, and which of them is silent. */
function conferido({ alvos, ativo }: AndamentosDoProcesso, copia: boolean): HTMLElement {
  // Sources that were never asked drop out through the empty array; the rest are sorted with the
  // latest first, so `ultima` is undefined when none has been asked.
  const [ultima] = alvos.flatMap(({ ultimaConsulta }) => ultimaConsulta ?? []).sort((a, b) => (a < b ? 1 : -1));
  // Only an explicit false counts as switched off; an `ativo` that is missing goes on to the other
  // two texts.
  const semConferencia =
    ativo === false
      ? 'Consultas automáticas desligadas'
      : copia && !alvos.length
        ? 'Conferido no cadastro novo'
        : 'Aguardando a 1ª conferência';
  const texto = el('span', ultima ? `Conferido ${haQuanto(ultima)}` : semConferencia, 'conferido');
  const caladas = alvos.filter(({ ultimaFalha }) => ultimaFalha).map(({ fonte }) => fonte.toUpperCase());
  if (caladas.length) texto.append(el('small', ` · sem resposta: ${caladas.join(', ')}`, 'mau'));
  return texto;
}

/** What its sources told last, once where two of them tell the same of a day: some know the hour as well. */
function cartaoDoTribunal({ registro, andamentos }: Conhecido, caminho: Caminho): HTMLElement {
  const { movimentacoes } = andamentos;
  const semTribunal = cartaoSemTribunal(dadosDe('processos', registro).numeroCNJ);
  // Movements that are already known win over the card for a lawsuit without a court, so they stay
  // visible whatever its number says.
  if (semTribunal && !movimentacoes.length) return semTribunal;
  const quadro = card('No tribunal');
  const adiante = el('div', undefined, 'caminhos');
  // An answer without `total` counts as complete. With 50 movements held and a total of 1200 the
  // button reads "As 50 mais recentes de 1.200 movimentações"; with 50 of 50 it reads "Todas as
  // movimentações (50)".
  const { total = movimentacoes.length } = andamentos;
  const todas =
    total > movimentacoes.length
      ? `As ${movimentacoes.length} mais recentes de ${total.toLocaleString('pt-BR')} movimentações`
      : `Todas as movimentações (${total})`;
  if (movimentacoes.length) {
    // A Map keeps the place of the first entry under a key but the value of the last. Two sources
    // telling the same title on one day thus give one line, where the list first had it, with the
    // date of the later entry.
    const distintas = new Map(
      movimentacoes.map(({ data, titulo }) => [`${fmtDate(data)} ${titulo}`, { data, nome: titulo }]),
    );
    quadro.append(ultimasMovimentacoes([...distintas.values()]));
    adiante.append(caminho(todas, fichasDoProcesso.andamentos));
  } else adiante.append(el('span', 'Nenhuma movimentação conhecida.', 'dica'));
  adiante.append(conferido(andamentos, Boolean(registro.origem)));
  quadro.append(adiante);
  for (const { falta } of andamentos.alvos) if (falta) quadro.append(el('p', falta, 'dica'));
  return quadro;
}

/** What is known of a lawsuit, apart from what is to be done in it. */
interface Conhecido {
  registro: RegistroEscritorio;
  andamentos: AndamentosDoProcesso;
  /** The office service of a single computer keeps none. */
  fases: HistoricoDeFases | undefined;
  autoria: Awaited<ReturnType<typeof lerAutoria>>;
}

async function ler(id: string): Promise<Conhecido> {
  // The four reads run side by side, and if one fails the whole read fails, so `atual` is never
  // half new. The history of phases is asked for in central mode alone; elsewhere `fases` stays
  // undefined, which also hides its buttons in `cartaoSobre`.
  const [{ registro }, andamentos, fases, autoria] = await Promise.all([
    vestorin.operacionalDetalhar('processos', id),
    lerAndamentos(id),
    sessao.atual.modoCentral ? vestorin.fasesHistorico(id) : undefined,
    lerAutoria(),
  ]);
  return { registro, andamentos, fases, autoria };
}

function cartaoSobre(
  { registro, fases, autoria }: Conhecido,
  caminho: Caminho,
  aoSalvar: () => Promise<void>,
): HTMLElement {
  const { id, visibilidade, criadoEm, criadoPor, atualizadoEm, origem } = registro;
  const podeMudar = podeAlterar('processos', registro);
  const editar = btn('Editar', () => tentar(() => editarRegistro('processos', aoSalvar, id)), '');
  // A record with an `origem` gets no edit button, even for a user who may change it.
  const quadro = card('Sobre o processo', ...(podeMudar && !origem ? [editar] : []));
  quadro.classList.add('sobre');
  const descricao = descricaoDe(registro);
  const caminhos = el('div', undefined, 'caminhos');
  if (fases) {
    const { fase, linhaDoTempo } = fichasDoProcesso;
    caminhos.append(caminho(podeMudar ? 'Mudar fase' : 'Fases', fase), caminho('Linha do tempo', linhaDoTempo));
  }
  // The sub-page uses the record this card was drawn from, not the one handed to it. A change to
  // the record redraws the card, which renews it.
  if (gestor()) caminhos.append(caminho('Acessos', (_registro, area) => renderAcessos('processos', registro, area)));
  // A value of 17 characters or more takes the wide class, one of 16 does not. Where there is no
  // history of phases, "Fase" gets undefined instead of "ainda não definida", which means a
  // history without a current phase.
  quadro.append(
    fatos([
      ...camposDe('processos', registro).map(
        ([nome, valor]) => [nome, valor, valor.length > 16 ? 'largo' : undefined] as const,
      ),
      ['Fase', fases && (fases.atual ?? 'ainda não definida')],
      ['Acesso', visibilidade === 'restrito' ? 'Restrito' : 'Comum'],
      ['Descrição', descricao && recolhido(descricao), 'largo'],
      ['Cadastro', autoria(criadoEm, criadoPor), 'largo'],
      ['Última alteração', atualizadoEm && momento(atualizadoEm), 'largo'],
    ]),
    caminhos,
  );
  const resto = origem ? restoDaCopia('processos', registro) : [];
  if (resto.length) {
    const outros = el('details');
    outros.append(el('summary', 'Outros dados da cópia'), ...resto);
    quadro.append(outros);
  }
  return quadro;
}

const SEM_AGENDA = 'Você não vê a agenda do escritório. Peça a um gerente a permissão “Ver agenda”.';

/** What is to be done in the lawsuit, whose record may change meanwhile. */
function criarAfazeres(registro: () => RegistroEscritorio, caminho: Caminho) {
  let afazeres: readonly Afazer[] = [];
  let [omitidos, inteiro] = [0, false];
  // The record is fetched through its function at each read, so a lawsuit edited meanwhile is
  // searched with its present data. `inteiro` decides whether the older items come too.
  const ler = umaPorVez(async () => {
    ({ afazeres, omitidos } = await lerAfazeresDoProcesso(registro())(inteiro));
  });
  const desenhar = () => mostrar(afazeres, omitidos);
  const atualizar = () => ler().then(() => redesenhar(quadro, desenhar, afazeres));
  function formulario(tipo: 'prazos' | 'agenda'): Promise<void> {
    // A new item starts with the lawsuit's number and responsible person, empty text where the
    // record has none. They are taken when the form opens, not when the card was built.
    const { numeroCNJ = '', responsavel = '' } = dadosDe('processos', registro());
    return formModulo(tipo, { modelo: { processoId: registro().id, numeroCNJ, responsavel }, aoSalvar: atualizar });
  }
  // Gives a list of one button or none, so that spreading it leaves no gap where the user may not
  // edit that type.
  const novo = (rotulo: string, tipo: 'prazos' | 'agenda', classe: string) =>
    podeEditar(tipo) ? [btn(rotulo, () => tentar(() => formulario(tipo)), classe)] : [];
  const { providencias, prazoDaIntimacao } = fichasDoProcesso;
  const central = sessao.atual.modoCentral;
  const { quadro, mostrar } = criarOQueVem({
    nenhum: veAgenda() ? 'Nada marcado neste processo.' : 'Nada marcado no que você vê.',
    ferramentas: [
      ...(central ? [caminho('Calcular prazo', prazoDaIntimacao)] : []),
      ...novo('+ Prazo', 'prazos', 'primary'),
      ...novo('+ Compromisso', 'agenda', ''),
    ],
    caminhos: [
      ...(central ? [caminho('Providências', providencias)] : []),
      ...(veAgenda() ? [] : [el('span', SEM_AGENDA, 'dica')]),
    ],
    depois: atualizar,
    // `inteiro` is not set back, so each later refresh brings the older items as well and they do
    // not vanish again at the next news.
    lerAntigos() {
      inteiro = true;
      return ler().then(() => redesenharJa(quadro, desenhar, afazeres));
    },
  });
  return { quadro, desenhar, atualizar };
}

/** One lawsuit of the team on one screen: what is to be done on the left, what is known on the right. */
export async function renderProcesso(
  id: string,
  area: HTMLElement,
  saida: AbortSignal,
  aoLer: (registro: RegistroEscritorio) => void,
): Promise<void> {
  // Assigned by `reler` alone. The repeated check may run before the first answer and therefore
  // tests it first, whatever its type says.
  let atual!: Conhecido;
  const reler = umaPorVez(async () => {
    atual = await ler(id);
  });
  // `atual` is looked up at the click and again when the sub-page draws, so a button made long ago
  // still opens the latest record. Closing the sub-page leads to `atualizar`, as something may
  // have been changed there.
  const caminho: Caminho = (rotulo, desenhar, classe) =>
    btn(
      rotulo,
      () =>
        abrirFicha({ nome: atual.registro.titulo, subtitulo: rotulo, voltar: 'Voltar ao processo' }, (lugar, fim) =>
          desenhar(atual.registro, lugar, fim),
        ).then(atualizar),
      classe,
    );
  const afazeres = criarAfazeres(() => atual.registro, caminho);
  // Empty sections hold the places of both cards until the first `desenhar` replaces them.
  let tribunal = el('section');
  let sobre = el('section');
  const trabalho = el('div', undefined, 'area');
  const conhecido = el('div', undefined, 'area');
  const pagina = el('div', undefined, 'processo');
  trabalho.append(afazeres.quadro, tribunal);
  conhecido.append(sobre);
  pagina.append(trabalho, conhecido);

  // Stays undefined until the files are drawn, and for good outside central mode; `atualizar` then
  // skips that step.
  let lerArquivos: (() => Promise<void>) | undefined;
  let desenhado = '';
  function desenhar(): void {
    // The old elements must be kept before the variables are overwritten, because `replaceWith`
    // needs the ones that are still in the page. Both arrays have the same order: court first,
    // record second.
    const antes = [tribunal, sobre];
    tribunal = cartaoDoTribunal(atual, caminho);
    sobre = cartaoSobre(atual, caminho, atualizar);
    for (const [vez, novo] of [tribunal, sobre].entries()) antes[vez]!.replaceWith(novo);
    desenhado = retratoDe(atual);
    aoLer(atual.registro);
  }
  async function atualizar(): Promise<void> {
    await reler();
    // The comparison comes after the read and spares the page a redraw when nothing in it changed.
    // Items and files are not part of that snapshot, so they are refreshed either way.
    if (retratoDe(atual) !== desenhado) redesenhar(pagina, desenhar);
    await Promise.all([afazeres.atualizar(), lerArquivos?.()]);
  }

  // Whatever happens while it is read is read after that.
  acompanhar(saida, ['agenda', 'prazos', 'tarefas', 'processos'], atualizar);
  // A first answer is no news, of which the feed would tell: whoever waits here sees what each source says.
  repetir(saida, async () => {
    if (atual && esperaFontes(atual)) await atualizar();
  });
  // Texts that depend on today are drawn again from what is already held, without asking the
  // server.
  aoVirarODia(() => {
    redesenharJa(pagina, desenhar);
    redesenharJa(afazeres.quadro, afazeres.desenhar);
  }, saida);
  // Read, draw, then load files and items: the later steps need the record. The page enters `area`
  // last, so the user does not see it half filled, and a failure before that adds nothing.
  await reler();
  desenhar();
  [lerArquivos] = await Promise.all([
    sessao.atual.modoCentral ? renderArquivos('processos', atual.registro, trabalho) : undefined,
    afazeres.atualizar(),
  ]);
  area.append(pagina);
}

/**
 * The age at which a lawsuit stops counting as just registered. At 59 minutes a source not yet
 * asked still causes reads, at 60 no longer; a `criadoEm` that cannot be parsed gives NaN, and the
 * comparison is false.
 */
const HORA_MS = 3_600_000;

/** A lawsuit that was just registered, until each of its sources was asked once. */
const esperaFontes = ({ registro, andamentos: { ativo, alvos } }: Conhecido): boolean =>
  ativo !== false &&
  Date.now() - Date.parse(registro.criadoEm) < HORA_MS &&
  alvos.some(({ ultimaConsulta, ultimaFalha }) => !ultimaConsulta && !ultimaFalha);

/** Its sources are asked more often than they have news. */
const retratoDe = ({ registro, andamentos, fases }: Conhecido): string => {
  // Times are reduced to yes or no. A source asked at 10:00 and again at 11:00 without failure
  // gives [false, true] both times and causes no redraw, while its first check or a new failure
  // does.
  const fontes = andamentos.alvos.map(({ ultimaConsulta, ultimaFalha }) => [!ultimaConsulta, !ultimaFalha]);
  return JSON.stringify([registro, fases, andamentos.movimentacoes, fontes]);
};
