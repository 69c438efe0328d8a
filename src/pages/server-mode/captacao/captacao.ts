/*
 * Draws the page of possible clients: figures, a searchable funnel and a table of origins.
 * `renderCaptacao` keeps the last reading in `captacao` and a search over it in `encontrar`, and
 * its inner functions share both. News from the office, changes in the funnel and a newly created
 * lead all go through `atualizar`, which reads everything again before it redraws. `mostrar`
 * renews `encontrar` with each reading, so it has to run before the columns are drawn.
 */
import type { LeadCaptacao, OrigemCaptacao } from '../../../shared/server/captacao.js';
import { criarBusca } from '../../base/busca.js';
import type { Campo } from '../../base/campos.js';
import { btn, card, cifra, el, toolbarInput, vazio } from '../../base/elementos.js';
import { abrirFormulario } from '../../base/formulario.js';
import { redesenhar } from '../../base/listas-em-uso.js';
import { aVista } from '../../base/salvo.js';
import { addTD, tab } from '../../base/tabela.js';
import { umaPorVez } from '../../base/uma-por-vez.js';
import { acompanhar } from '../atividades.js';
import { emMoeda, lerMoeda } from '../financeiro/valores.js';
import { autorizacao } from '../sessao.js';
import { type Captacao, desenharFunil } from './funil.js';

async function ler(): Promise<Captacao> {
  // The three answers are taken together or not at all: if one request fails, `captacao` keeps the
  // previous reading whole.
  const [lista, funil, { origens }] = await Promise.all([
    vestorin.capLeads(),
    vestorin.capFunil(),
    vestorin.capOrigens(),
  ]);
  return { ...lista, funil, origens };
}

/** Who may become a client: the figures, the funnel, and where those come from who do. */
export async function renderCaptacao(area: HTMLElement, saida: AbortSignal): Promise<void> {
  const editar = autorizacao('clientes.editar');
  // Has no value until the first `atualizar` has read; whatever uses it has to run after that.
  let captacao!: Captacao;
  let encontrar: (texto: string) => readonly LeadCaptacao[];
  const figuras = el('div', undefined, 'cards figuras-do-funil');
  const busca = toolbarInput('Pesquisar…');
  const quadro = card('Possíveis clientes', busca);
  const colunas = el('div', undefined, 'quadro-de-colunas funil');
  const origens = card('De onde vêm os clientes');
  const tabela = el('div', undefined, 'lista valores');

  // Without the permission to edit, the funnel gets no callback for changes, just as the button
  // for a new lead is left out below.
  const desenharColunas = () =>
    desenharFunil(colunas, captacao, encontrar(busca.value), editar ? atualizar : undefined);

  const reler = umaPorVez(async () => {
    captacao = await ler();
  });
  // Draws only once the reading has succeeded; a failed one rejects and leaves what is on the
  // page.
  const atualizar = () => reler().then(() => redesenhar(quadro, mostrar, captacao));
  const aoCriar = async (id: string) => {
    await atualizar();
    // Asked after the redraw, since the new lead can't be on the page earlier. If it is there, the
    // user's search is kept.
    if (aVista(id)) return;
    // A search that hides it gives way.
    busca.value = '';
    desenharColunas();
  };

  function mostrar(): void {
    const { funil, leads } = captacao;
    // Built anew for each reading: the old search would go on finding the leads of the reading
    // before.
    encontrar = criarBusca(leads, ({ nome, contato, origem, area }) => [nome, contato, origem, area]);
    busca.hidden = !leads.length;
    figuras.replaceChildren(
      figura('Possíveis clientes', contagem(funil.total)),
      figura('Em aberto', contagem(funil.emAberto)),
      figura('Viraram clientes', contagem(funil.ganhos)),
      figura('Conversão', `${funil.taxaConversao}%`),
      figura('Valor em aberto', emMoeda(funil.valorEmAbertoCentavos)),
    );
    desenharColunas();
    tabela.replaceChildren(captacao.origens.length ? tabelaDeOrigens(captacao.origens) : vazio('Ninguém ainda.'));
  }

  // Whatever happens while it is read is read after that.
  acompanhar(saida, ['captacao'], atualizar);
  // The parts are put into `area` only after this, so a failed first reading leaves it empty and
  // reaches the caller.
  await atualizar();
  if (editar) {
    // The suggested origins are taken at the click, hence from the latest reading and not from the
    // one the page began with.
    const novo = btn('+ Novo possível cliente', () => abrirNovo(captacao.origensSugeridas, aoCriar), 'primary');
    quadro.querySelector('header')!.append(novo);
  }
  busca.addEventListener('input', () => {
    // What is found begins at the top.
    colunas.replaceChildren();
    desenharColunas();
  });
  quadro.append(colunas);
  origens.append(tabela);
  area.append(figuras, quadro, origens);
}

const contagem = (quantos: number): string => quantos.toLocaleString('pt-BR');

function figura(nome: string, valor: string): HTMLElement {
  const cartao = el('div', undefined, 'card metric-card');
  cartao.append(el('span', nome), ' ', cifra(valor));
  return cartao;
}

/**
 * The order is that of the cells below: the origin first, then the six figures. A column added
 * here needs its figure at the same place there.
 */
const COLUNAS = ['Origem', 'Total', 'Viraram clientes', 'Perdidos', 'Em aberto', 'Conversão', 'Valor'];

const tabelaDeOrigens = (origens: readonly OrigemCaptacao[]): HTMLElement =>
  tab(COLUNAS, origens, (linha, { origem, total, ganhos, perdidos, emAberto, taxaConversao, valorGanhoCentavos }) => {
    addTD(linha, origem);
    const figuras = [total, ganhos, perdidos, emAberto, `${taxaConversao}%`, emMoeda(valorGanhoCentavos)];
    for (const figura of figuras) addTD(linha, el('span', figura, 'numero'));
  });

function abrirNovo(origens: readonly string[], aoCriar: (id: string) => Promise<void>): void {
  // `as const` keeps the keys as literal types, from which the callback below knows fields such as
  // `dados.nome`; `satisfies` checks the list without widening them.
  const campos = [
    { chave: 'nome', rotulo: 'Nome', obrigatorio: true, colunas: 12, limite: 160 },
    { chave: 'contato', rotulo: 'Telefone ou e-mail', limite: 160 },
    { chave: 'origem', rotulo: 'Origem', opcoes: () => origens.map((origem) => [origem, origem]) },
    { chave: 'area', rotulo: 'Área', limite: 80 },
    { chave: 'valor', rotulo: 'Valor estimado (R$)', tipo: 'moeda' },
  ] as const satisfies readonly Campo[];
  // `valor` is taken out of the rest because it is still text; only its amount in centavos is
  // sent.
  abrirFormulario('Novo possível cliente', campos, 'Salvar', async ({ valor, ...dados }, _mudados, chave) => {
    // Thrown before the request, so nothing is created: 'A' is refused, 'Al' passes.
    if (dados.nome.length < 2) throw new Error('Informe o nome.');
    const { lead } = await vestorin.capCriarLead({ ...dados, valorCentavos: lerMoeda(valor) }, chave);
    // Answers a function instead of calling `aoCriar` itself, which leaves it to the form when the
    // page is updated.
    return () => aoCriar(lead.id);
  });
}
