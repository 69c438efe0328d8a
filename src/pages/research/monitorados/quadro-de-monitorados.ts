/*
 * Builds the card of followed lawsuits once and hands its owner the means to fill it, focus it and
 * announce news. Each drawing takes a whole reading, rebuilds the search over it and then filters
 * the table by what the search field and the checkbox hold at that moment. Since the controls
 * themselves stay in place, a typed filter survives a reload.
 */
import { criarBusca } from '../../base/busca.js';
import { btn, caixaDeMarcar, card, el, toolbarInput, vazio } from '../../base/elementos.js';
import { plural } from '../../base/formatos.js';
import { ocupar } from '../../base/mensagens.js';
import { trocar } from '../../base/tabela.js';
import { juntar } from '../textos.js';
import { lerConferencia, quadroDaConferencia } from './conferencia.js';
import { type Lidos, monitoradosDe, textosDe } from './monitorados-leitura.js';
import { type AcoesDaLista, type Monitorado, tabelaDeMonitorados } from './monitorados-lista.js';
import { fichasDeOab, formularioDeMonitorar } from './monitorar-novo.js';
import { verificarMonitorados } from './verificar-monitorados.js';

const COMO_FUNCIONA =
  'Os processos do escritório entram aqui sozinhos; monitore outros pelo número. Conferidos enquanto o Vestorin estiver aberto. Não é cálculo de prazo.';

/**
 * Counts over the whole reading, not over what the filter leaves: one lawsuit with news among
 * three followed stays "1 com movimentação nova" even while the table shows none.
 */
function resumir(monitorados: readonly Monitorado[], { processos }: Lidos): string {
  if (!monitorados.length) return '';
  const comNovidade = processos.filter(({ novidades }) => novidades > 0).length;
  const precisam = processos.filter(({ verificacao }) => verificacao?.tipo === 'verificacao').length;
  return `${juntar([
    plural(monitorados.length, 'processo monitorado', 'processos monitorados'),
    comNovidade && `${comNovidade} com movimentação nova`,
    precisam && `${plural(precisam, 'precisa', 'precisam')} de você no tribunal`,
  ])}.`;
}

/** The followed lawsuits and lawyers: how to add to them, who is silent, and the list. */
export function criarQuadro(recarregar: () => Promise<void>, acoes: AcoesDaLista) {
  const busca = toolbarInput('Pesquisar monitorados…');
  const { caixa: soNovas, rotulo: marcar } = caixaDeMarcar('Só com novidades');
  const verificar = btn('Conferir agora', () => ocupar(verificar, verificarAgora), '');
  const oabs = el('div');
  let conferencia: HTMLElement = el('div');
  const resumo = el('p', undefined, 'resumo');
  const corpo = el('div', undefined, 'lista');
  let tabela: HTMLElement = el('div');
  corpo.append(tabela);
  const quadro = card('Processos monitorados', busca, marcar, verificar);
  resumo.setAttribute('role', 'status');
  quadro.append(el('p', COMO_FUNCIONA, 'dica'), formularioDeMonitorar(aoMonitorar), oabs, conferencia, resumo, corpo);

  let monitorados: readonly Monitorado[] = [];
  // What the table shows now; after a reload it tells whether a lawsuit just added is hidden by
  // the filter.
  let achados = monitorados;
  let encontrar = criarBusca(monitorados, textosDe);

  async function verificarAgora(): Promise<void> {
    verificar.textContent = 'Conferindo…';
    // A pass that fails doesn't reject here, as both are settled and told in a toast; so the label
    // comes back and the list is read again.
    await verificarMonitorados();
    verificar.textContent = 'Conferir agora';
    await recarregar();
  }

  async function aoMonitorar(novo?: string): Promise<void> {
    await recarregar();
    if (!novo || achados.some(({ numero }) => numero === novo)) return;
    // A filter that hides it gives way.
    busca.value = '';
    // Setting the fields from code fires neither "input" nor "change", so the table has to be
    // drawn by hand.
    soNovas.checked = false;
    desenharTabela(true);
  }

  function trocarConferencia(nova: HTMLElement): void {
    conferencia.replaceWith(nova);
    // The variable must follow the element on the page: replacing one that is already detached
    // would change nothing.
    conferencia = nova;
  }

  function desenharTabela(outraProcura = false): void {
    // With the box ticked, a row needs a publication or a new movement: 0 and 2 stays, 0 and 0
    // goes.
    achados = encontrar(busca.value).filter(
      ({ processo, publicacoes }) => !soNovas.checked || publicacoes || processo?.novidades,
    );
    const nenhum = monitorados.length
      ? 'Nenhum processo corresponde ao filtro.'
      : 'Nenhum processo monitorado. Cadastre os do escritório em Processos, ou digite acima o número de outro.';
    const nova = achados.length ? tabelaDeMonitorados(achados, acoes) : vazio(nenhum);
    trocar(tabela, nova, outraProcura);
    tabela = nova;
  }
  busca.addEventListener('input', () => desenharTabela(true));
  soNovas.addEventListener('change', () => desenharTabela(true));

  return {
    quadro,
    focar: () => busca.focus(),

    desenhar(lidos: Lidos): void {
      monitorados = monitoradosDe(lidos);
      // Has to come before the table is drawn, which would otherwise search the previous reading.
      encontrar = criarBusca(monitorados, textosDe);
      oabs.replaceChildren(fichasDeOab(lidos.alvos, recarregar, acoes.pesquisar));
      trocarConferencia(quadroDaConferencia(lidos.conferencia));
      resumo.textContent = resumir(monitorados, lidos);
      desenharTabela();
    },

    /** What comes while somebody reads moves nothing under his pointer: a line says so, and he draws it. */
    async anunciar(novas: number): Promise<void> {
      const nova = quadroDaConferencia(await lerConferencia());
      // Swapped only when the number of its children is unchanged, say 2 for 2; a third would push
      // the list down, so it waits for the next full drawing.
      if (nova.childElementCount === conferencia.childElementCount) trocarConferencia(nova);
      // The caller passes unread alerts now minus those at the last reading: 5 against 3 announces
      // 2, while none or fewer leave the summary as it is.
      if (novas <= 0) return;
      resumo.replaceChildren(
        `${plural(novas, 'novidade chegou', 'novidades chegaram')} agora. `,
        btn('Mostrar', recarregar),
      );
    },
  };
}
