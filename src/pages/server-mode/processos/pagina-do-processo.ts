import type { HistoricoDeFases } from '../../../shared/server/andamento-do-processo.js';
import type { AndamentosDoProcesso } from '../../../shared/server/monitor-do-servidor.js';
import type { RegistroEscritorio } from '../../../shared/server/registros.js';
import { criarOQueVem } from '../../agenda-finance/afazeres/o-que-vem.js';
import { btn, card, el } from '../../base/elementos.js';
import { fmtDate, haQuanto, momento } from '../../base/formatos.js';
import { tentar } from '../../base/mensagens.js';
import { cartaoSemTribunal, fatos, recolhido, ultimasMovimentacoes } from '../../lawsuit/partes-da-pagina.js';
import { acompanhar } from '../atividades.js';
import { lerAutoria } from '../autoria.js';
import { podeEditar } from '../itens/detalhes-do-item.js';
import { formModulo } from '../itens/formulario-do-item.js';
import { lerAfazeresDoProcesso } from '../itens/ler-afazeres.js';
import { abrirFicha } from '../navegacao.js';
import { renderAcessos } from '../registros/acesso-individual.js';
import { renderArquivos } from '../registros/arquivos-do-registro.js';
import { camposDe, dadosDe, descricaoDe } from '../registros/campos-do-registro.js';
import { editarRegistro } from '../registros/formulario-do-registro.js';
import { restoDaCopia } from '../registros/resto-da-copia.js';
import { gestor, podeAlterar, sessao } from '../sessao.js';
import { type FichaDoRegistro, fichasDoProcesso } from './acoes-do-processo.js';
import { lerAndamentos } from './ler-andamentos.js';

/** A way to something else about the lawsuit, which is read anew when its user comes back. */
type Caminho = (rotulo: string, desenhar: FichaDoRegistro, classe?: string) => HTMLElement;

/** When the sources were last asked, and which of them is silent. */
function conferido({ alvos }: AndamentosDoProcesso): HTMLElement {
  const [ultima] = alvos.flatMap(({ ultimaConsulta }) => ultimaConsulta ?? []).sort((a, b) => (a < b ? 1 : -1));
  const texto = el('span', ultima ? `Conferido ${haQuanto(ultima)}` : 'Aguardando a 1ª conferência', 'conferido');
  const caladas = alvos.filter(({ ultimaFalha }) => ultimaFalha).map(({ fonte }) => fonte.toUpperCase());
  if (caladas.length) texto.append(el('small', ` · sem resposta: ${caladas.join(', ')}`, 'mau'));
  return texto;
}

/** What its sources told last, once where two of them tell the same of a day: some know the hour as well. */
function cartaoDoTribunal(
  registro: RegistroEscritorio,
  andamentos: AndamentosDoProcesso,
  caminho: Caminho,
): HTMLElement {
  const { movimentacoes } = andamentos;
  const semTribunal = cartaoSemTribunal(dadosDe('processos', registro).numeroCNJ);
  if (semTribunal && !movimentacoes.length) return semTribunal;
  const quadro = card('No tribunal');
  const adiante = el('div', undefined, 'caminhos');
  const quantas = movimentacoes.length.toLocaleString('pt-BR');
  if (movimentacoes.length) {
    const distintas = new Map(
      movimentacoes.map(({ data, titulo }) => [`${fmtDate(data)} ${titulo}`, { data, nome: titulo }]),
    );
    quadro.append(ultimasMovimentacoes([...distintas.values()]));
    adiante.append(caminho(`Todas as movimentações (${quantas})`, fichasDoProcesso.andamentos));
  } else adiante.append(el('span', 'Nenhuma movimentação conhecida.', 'dica'));
  adiante.append(conferido(andamentos));
  quadro.append(adiante);
  return quadro;
}

/** What is known of a lawsuit, apart from what is to be done in it. */
interface Conhecido {
  registro: RegistroEscritorio;
  andamentos: AndamentosDoProcesso;
  /** The office service of a single computer keeps none. */
  fases: HistoricoDeFases | undefined;
}

async function ler(id: string): Promise<Conhecido> {
  const [{ registro }, andamentos, fases] = await Promise.all([
    vestorin.operacionalDetalhar('processos', id),
    lerAndamentos(id),
    sessao.atual.modoCentral ? vestorin.fasesHistorico(id) : undefined,
  ]);
  return { registro, andamentos, fases };
}

interface Ferramentas {
  caminho: Caminho;
  redesenhar(): Promise<void>;
}

async function cartaoSobre({ registro, fases }: Conhecido, ferramentas: Ferramentas): Promise<HTMLElement> {
  const { caminho, redesenhar } = ferramentas;
  const { id, visibilidade, criadoEm, criadoPor, atualizadoEm, origem } = registro;
  const autoria = await lerAutoria();
  const podeMudar = podeAlterar('processos', registro);
  const editar = btn('Editar', () => tentar(() => editarRegistro('processos', redesenhar, id)), '');
  const quadro = card('Sobre o processo', ...(podeMudar && !origem ? [editar] : []));
  quadro.classList.add('sobre');
  const descricao = descricaoDe(registro);
  const caminhos = el('div', undefined, 'caminhos');
  if (fases) {
    const { fase, linhaDoTempo } = fichasDoProcesso;
    caminhos.append(caminho(podeMudar ? 'Mudar fase' : 'Fases', fase), caminho('Linha do tempo', linhaDoTempo));
  }
  if (gestor()) caminhos.append(caminho('Acessos', (_registro, area) => renderAcessos('processos', registro, area)));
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

function criarAfazeres(registro: RegistroEscritorio, { caminho }: Ferramentas) {
  const ler = lerAfazeresDoProcesso(registro);
  const atualizar = async () => quadro.mostrar(await ler());
  const { numeroCNJ = '' } = dadosDe('processos', registro);
  // Everybody who sees the agenda reads its items: of a restricted lawsuit they carry only the link, which says nothing.
  const restrito = registro.visibilidade === 'restrito';
  const modelo = { processoId: registro.id, numeroCNJ: restrito ? '' : numeroCNJ };
  const ajuda = restrito ? 'Quem vê a agenda lê isto, mesmo sem acesso ao processo.' : undefined;
  const novo = (rotulo: string, tipo: 'prazos' | 'agenda', classe: string) =>
    podeEditar(tipo)
      ? [btn(rotulo, () => tentar(() => formModulo(tipo, { modelo, ajuda, aoSalvar: atualizar })), classe)]
      : [];
  const { providencias, prazoDaIntimacao } = fichasDoProcesso;
  const central = sessao.atual.modoCentral;
  const quadro = criarOQueVem({
    nenhum: 'Nada marcado neste processo.',
    ferramentas: [
      ...(central ? [caminho('Calcular prazo', prazoDaIntimacao)] : []),
      ...novo('+ Prazo', 'prazos', 'primary'),
      ...novo('+ Compromisso', 'agenda', ''),
    ],
    caminhos: central ? [caminho('Providências', providencias)] : [],
    depois: atualizar,
  });
  return { quadro: quadro.quadro, atualizar };
}

/** One lawsuit of the team on one screen: what is to be done on the left, what is known on the right. */
export async function renderProcesso(
  id: string,
  area: HTMLElement,
  saida: AbortSignal,
  aoLer: (registro: RegistroEscritorio) => void,
): Promise<void> {
  const pagina = el('div', undefined, 'processo');
  area.append(pagina);

  async function redesenhar(lido?: Conhecido): Promise<void> {
    const atual = lido ?? (await ler(id));
    const { registro, andamentos } = atual;
    aoLer(registro);
    const caminho: Caminho = (rotulo, desenhar, classe) =>
      btn(
        rotulo,
        () =>
          abrirFicha({ nome: registro.titulo, subtitulo: rotulo, voltar: 'Voltar ao processo' }, (lugar, fim) =>
            desenhar(registro, lugar, fim),
          ).then(() => redesenhar()),
        classe,
      );
    const ferramentas = { caminho, redesenhar };
    const afazeres = criarAfazeres(registro, ferramentas);
    const arquivos = el('div');
    const [sobre] = await Promise.all([
      cartaoSobre(atual, ferramentas),
      afazeres.atualizar(),
      sessao.atual.modoCentral ? renderArquivos('processos', registro, arquivos) : undefined,
    ]);
    const trabalho = el('div', undefined, 'area');
    trabalho.append(afazeres.quadro, cartaoDoTribunal(registro, andamentos, caminho), ...arquivos.children);
    const conhecido = el('div', undefined, 'area');
    conhecido.append(sobre);
    // The keyboard goes on from the button that led to the change.
    const botao = pagina.contains(document.activeElement) && document.activeElement?.textContent;
    pagina.replaceChildren(trabalho, conhecido);
    [...pagina.querySelectorAll('button')].find(({ textContent }) => textContent === botao)?.focus();
    desenhado = retratoDe(atual);
    atualizarAfazeres = afazeres.atualizar;
  }
  let desenhado = '';
  let atualizarAfazeres = async (): Promise<void> => undefined;
  await redesenhar();
  acompanhar(saida, ['agenda', 'prazos', 'tarefas', 'processos'], async () => {
    const atual = await ler(id);
    return retratoDe(atual) === desenhado ? atualizarAfazeres() : redesenhar(atual);
  });
}

/** Its sources are asked more often than they have news. */
const retratoDe = ({ registro, andamentos, fases }: Conhecido): string =>
  JSON.stringify([registro, fases, andamentos.movimentacoes]);
