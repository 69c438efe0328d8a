import { formatarCNJ } from '../../../shared/cnj.js';
import { doDiario } from '../../../shared/consultation/monitoramento.js';
import type { DetalheDoBanco } from '../../../shared/research/banco-processos.js';
import { somenteDigitos } from '../../../shared/texto.js';
import { confirmar } from '../../base/dialogo.js';
import { btn, el, vazio } from '../../base/elementos.js';
import { redesenhar } from '../../base/listas-em-uso.js';
import { ocupar, tentar, toast } from '../../base/mensagens.js';
import { irAoRegistro } from '../../base/tabela.js';
import { aoVirarODia } from '../../base/virada-do-dia.js';
import { processoDoNumero } from '../../panel/consultas.js';
import { navegar } from '../../panel/navegacao.js';
import { faixa } from '../textos.js';
import { type CopiaDaTela, lerNoTribunal } from '../tribunal/leitura-no-tribunal.js';
import { caixaDeAlertas, numeroDoProcesso } from './alertas.js';
import { cartaoDoProcesso } from './monitorado-detalhe.js';
import { lerMonitorados } from './monitorados-leitura.js';
import type { Monitorado } from './monitorados-lista.js';
import { monitorarProcesso } from './monitorar-novo.js';
import { marcarVistos } from './novidades-vistas.js';
import { criarQuadro } from './quadro-de-monitorados.js';

const ENTRE_OLHADAS_MS = 60_000;

/** The lawsuit that the area opens when it is next drawn. */
let aAbrir = '';

/** Shows one followed lawsuit, from wherever in the panel. */
export function irParaProcessoMonitorado(numero: string): Promise<void> {
  aAbrir = somenteDigitos(numero);
  return navegar('pesquisas');
}

/** What tells one reading of a lawsuit from another for who looks at it. */
const retrato = ({ quantidadeMovimentos, situacao, verificacao }: DetalheDoBanco): string =>
  JSON.stringify([quantidadeMovimentos, situacao?.rotulo, verificacao?.motivo]);

/** What the office chose to follow, with its news; below the search that finds lawsuits. */
export async function renderAcompanhamento(
  area: HTMLElement,
  saida: AbortSignal,
  { pesquisar, aoReler }: { pesquisar(numero: string): unknown; aoReler(): unknown },
): Promise<void> {
  const caixa = el('div', undefined, 'area');
  caixa.id = 'processosMonitorados';
  // The news above the list, or the one lawsuit in place of both.
  const acima = el('div', undefined, 'area');
  acima.append(vazio('Carregando processos monitorados…'));
  caixa.append(acima);
  area.append(caixa);

  let lidos = await lerMonitorados();
  if (saida.aborted) return;
  /** The lawsuit whose detail stands in place of the list. */
  let vendo = '';
  let copia: CopiaDaTela | undefined;
  let marca: ReturnType<typeof marcaDeVisto> | undefined;
  /** What was new there when it was opened, or has come since: it stays marked until its user leaves. */
  let novasAqui: readonly string[] = [];

  const { quadro, ...lista } = criarQuadro(recarregar, {
    abrir: (numero) => tentar(() => abrir(numero)),
    lerNoTribunal: (numero) => tentar(() => lerDoTribunal(numero)),
    consultarAgora: (numero) => tentar(() => monitorarProcesso(numero, recarregar)),
    parar: (monitorado) => tentar(() => parar(monitorado)),
    pesquisar,
  });
  // The news stand above the list: drawn before them, it would jump.
  caixa.append(quadro);

  /** Reads everything again; the list is drawn unless a lawsuit stands in its place. */
  async function recarregar(): Promise<void> {
    const novos = await lerMonitorados();
    if (saida.aborted) return;
    lidos = novos;
    aoReler();
    // Its user may open one while the list still waits for him.
    if (!vendo) redesenhar(caixa, () => vendo || desenharLista());
  }

  function desenharLista(): void {
    vendo = '';
    const { naoLidos, lidos: vistos } = lidos.alertas;
    const alertas = naoLidos.length || vistos.length ? [caixaDeAlertas(lidos.alertas, acoesDosAlertas)] : [];
    acima.replaceChildren(...lidos.falhas.map((falha) => faixa(falha)), ...alertas);
    acima.hidden = !acima.childElementCount;
    quadro.hidden = false;
    lista.desenhar(lidos);
  }

  async function lerDoTribunal(numero: string, sistema?: string): Promise<void> {
    const leitura = await lerNoTribunal(numero, sistema);
    if (!leitura) return;
    copia = leitura.copia;
    await recarregar();
    if (vendo === numero) await mostrar(numero);
  }

  async function parar({ numero, alvo, processo }: Pick<Monitorado, 'numero' | 'alvo' | 'processo'>): Promise<void> {
    const daCasa = processoDoNumero(numero);
    const pergunta = daCasa
      ? `Parar de avisar das movimentações de ${daCasa.cliente}? O processo continua na lista, como todos os do escritório.`
      : `Parar de monitorar o processo ${formatarCNJ(numero)}? Ele sai da lista e não gera mais avisos.`;
    if (!(await confirmar(pergunta, daCasa ? 'Parar de avisar' : 'Parar de monitorar'))) return;
    if (processo) await vestorin.bancoMonitorar(numero, false);
    if (alvo) await vestorin.removerAcompanhamento(alvo.id);
    toast(daCasa ? 'Movimentações sem aviso.' : 'Processo fora da lista.');
    vendo = '';
    await recarregar();
  }

  /** Its user says what he has seen of what the court told, and takes it back. A publication is read where its text is. */
  function marcaDeVisto({ numero, novidades, novas }: DetalheDoBanco) {
    novasAqui = [...new Set([...novasAqui, ...novas])];
    const vistos = { numero, novas: novasAqui };
    const alertas = lidos.alertas.naoLidos
      .filter((alerta) => !doDiario(alerta) && somenteDigitos(alerta.processo) === numero)
      .map(({ id }) => id);
    let visto = !novidades;
    const rotulo = () =>
      `Marcar como ${visto ? 'não ' : ''}${Math.max(novasAqui.length, novidades) > 1 ? 'vistas' : 'vista'}`;
    const botao = btn(rotulo(), () => ocupar(botao, () => marcar(!visto)));
    async function marcar(agora: boolean): Promise<void> {
      // Somebody may just be putting it back.
      if (agora === visto && !alertas.length) return;
      await marcarVistos([vistos], agora);
      // A situation may change without a movement.
      if (agora) await vestorin.alertasMarcarTodos(alertas);
      visto = agora;
      botao.textContent = rotulo();
      await recarregar();
    }
    return { botao, marcar };
  }

  /** Whoever opens a lawsuit has seen the one thing that is new there; of several, or once put back, he says so himself. */
  const verUnica = async ({ novidades, devolvido }: DetalheDoBanco): Promise<void> =>
    novidades > 1 || devolvido ? undefined : marca?.marcar(true).catch(() => undefined);

  async function abrir(numero: string): Promise<void> {
    vendo = numero;
    novasAqui = [];
    const mostrado = await mostrar(numero);
    if (!mostrado) return;
    caixa.scrollIntoView({ block: 'start' });
    // The row that was chosen is gone: the keyboard goes on in what it opened.
    acima.querySelector('button')?.focus({ preventScroll: true });
    await verUnica(mostrado);
    const atualizado = await vestorin.bancoAtualizarUm(numero).catch(() => null);
    const publicado = atualizado?.atualizado && atualizado.publicacoes > 0;
    const depois = await vestorin.bancoObter(numero).catch(() => null);
    // Who reads isn't disturbed for nothing, and whoever has left has seen nothing.
    if (saida.aborted || vendo !== numero || !depois || (!publicado && retrato(depois) === retrato(mostrado))) return;
    await recarregar();
    const atual = await mostrar(numero);
    if (atual && document.hasFocus()) await verUnica(atual);
  }

  async function mostrar(numero: string): Promise<DetalheDoBanco | undefined> {
    const processo = await vestorin.bancoObter(numero);
    if (saida.aborted || vendo !== numero) return undefined;
    if (!processo) {
      toast('Processo não encontrado na lista.', true);
      desenharLista();
      return undefined;
    }
    const { naoLidos, lidos: vistos } = lidos.alertas;
    const alvo = lidos.alvos.find(({ tipo, valor }) => tipo === 'cnj' && valor === numero);
    marca = marcaDeVisto(processo);
    const movimentos = processo.movimentos.map((movimento) =>
      novasAqui.includes(movimento.id ?? '') ? { ...movimento, nova: true } : movimento,
    );
    quadro.hidden = true;
    acima.hidden = false;
    acima.replaceChildren(
      cartaoDoProcesso(
        { ...processo, movimentos },
        {
          alertas: [...naoLidos, ...vistos].filter((alerta) => somenteDigitos(alerta.processo) === numero),
          copia,
          marcarVistas: marca.botao,
          voltar() {
            desenharLista();
            // Above it may stand the table of a search.
            if (!irAoRegistro(numero, quadro)) lista.focar();
          },
          lerNoTribunal: lerDoTribunal,
          pesquisar: () => pesquisar(processo.numeroFormatado),
          parar: () => tentar(() => parar({ numero, alvo, processo })),
          monitorar: () =>
            tentar(async () => {
              await vestorin.bancoMonitorar(numero, true);
              toast('O Vestorin avisa quando este processo se mover.');
              await recarregar();
              await mostrar(numero);
            }),
        },
      ),
    );
    return processo;
  }

  const acoesDosAlertas = {
    aoMudar: recarregar,
    /** Whatever the bank holds opens here; the search finds the rest. */
    async verProcesso(processo: string) {
      const numero = somenteDigitos(processo);
      const guardado = await vestorin.bancoObter(numero).catch(() => null);
      return guardado ? tentar(() => abrir(numero)) : pesquisar(numeroDoProcesso(processo));
    },
  };

  async function olhar(): Promise<void> {
    const naoLidos = await vestorin.alertasContar().catch(() => 0);
    if (!vendo && !saida.aborted) await lista.anunciar(naoLidos - lidos.alertas.naoLidos.length);
  }
  const relogio = setInterval(olhar, ENTRE_OLHADAS_MS);
  saida.addEventListener('abort', () => clearInterval(relogio));
  window.addEventListener('vestorin:acompanhamento-atualizar', recarregar, { signal: saida });
  aoVirarODia(recarregar, saida);

  const pedido = aAbrir || new URLSearchParams(location.search).get('monitorado');
  aAbrir = '';
  desenharLista();
  if (pedido) await acoesDosAlertas.verProcesso(pedido);
}
