import { MAIOR_TRECHO } from '../../../shared/research/classificacao.js';
import type { ResumoConsulta } from '../../../shared/research/pesquisa.js';
import { btn, card, el } from '../../base/elementos.js';
import { emPalavras, esconderAviso, tentar, toast } from '../../base/mensagens.js';
import { processoDoNumero } from '../../panel/consultas.js';
import { carregar } from '../../panel/dados.js';
import { abrirProc, navegar } from '../../panel/navegacao.js';
import { avisarAcompanhamento } from '../monitorados/acompanhamento-mudou.js';
import { renderAcompanhamento } from '../monitorados/processos-monitorados.js';
import { oferecerLeitura } from '../publicacoes/leitura-do-teor.js';
import { type OpcoesResultado, renderizar } from '../resultado/pesquisa-resultado-ui.js';
import { faixa } from '../textos.js';
import { irAoAcesso } from '../tribunal/acessos-mni.js';
import { atenderPedidoDeConsulta } from '../tribunal/consulta-tribunal-ui.js';
import { criarLeituras, esquecerRefeitas } from '../tribunal/leituras-no-tribunal.js';
import { esperaPorVoce, mostrarRespostasGuardadas, verJanela } from '../tribunal/no-tribunal.js';
import { cartaoDeCadastro } from './adicionar-processos.js';
import { type Busca, seguirBusca } from './seguir-busca.js';
import { precisaTribunal } from './tipo-de-busca.js';
import { criarTribunaisEscolhidos } from './tribunais-escolhidos.js';

const LIMITE_MS = 6 * 60_000;
/** A court may ask the user for something. */
const COM_TRIBUNAL_MS = 20 * 60_000;
const PEDIDO = 'Informe um número CNJ, um CPF, um CNPJ, uma OAB com a UF ou um nome completo.';

/** The last search of this window, for whoever comes back to the page. */
let ultima: Busca | undefined;
/** Its number alone outlives the window's pages: what somebody searched is written nowhere. */
const CHAVE_ULTIMA = 'vestorin.ultimaBusca';

/** What another page wants looked up: it stands in the field until its user sends it, unless he asked for it there. */
let preparada = '';
let pedida = false;
export function prepararPesquisa(texto: string, jaPedida = false): Promise<void> {
  preparada = texto;
  pedida = jaPedida;
  return navegar('pesquisas');
}

/** After a reload the core still knows the search, for some minutes. */
async function reencontrar(): Promise<Busca | undefined> {
  const id = sessionStorage.getItem(CHAVE_ULTIMA);
  const conhecida = id && (await vestorin.situacaoConsultaJudicial(id).catch(() => undefined));
  if (!conhecida) return undefined;
  const leituras = criarLeituras();
  leituras.reencontrar();
  return { texto: '', id, limiteMs: COM_TRIBUNAL_MS, leituras };
}

/** Certificates of the gazette have a rule of their own; whatever else a result names must be an official site. */
const abrirEndereco = (endereco: string): Promise<void> =>
  endereco.endsWith('/certidao') ? vestorin.abrirResultadoPesquisa(endereco) : vestorin.abrirFonteAdvocacia(endereco);

/** The page of the unified search: one field for whatever names a lawsuit, a lawyer, a person or a company. */
export async function renderPesquisasSimples(area: HTMLElement, saida: AbortSignal): Promise<void> {
  const [ofertados, deAntes] = await Promise.all([vestorin.tribunaisListar().catch(() => []), ultima ?? reencontrar()]);
  if (saida.aborted) return;
  const tribunais = criarTribunaisEscolhidos(
    ofertados.filter(({ buscas }) => buscas.includes('nome') || buscas.includes('documento')),
  );
  const campo = el('input');
  campo.type = 'search';
  campo.maxLength = MAIOR_TRECHO;
  campo.placeholder = 'Número CNJ, CPF, CNPJ, OAB (12345/RJ) ou nome completo';
  campo.setAttribute('aria-label', 'Pesquisar processos por');
  const formulario = el('form', undefined, 'pesquisa');
  formulario.append(campo, el('button', 'Pesquisar', 'btn primary'));
  const cartao = card('Pesquisar processos');
  cartao.append(formulario, tribunais.caixa);
  const resultado = el('div', undefined, 'resultado');
  const noTribunal = el('div', undefined, 'area');
  const espera = el('div', undefined, 'resultado-topo');
  espera.setAttribute('role', 'status');
  /** Besides the search's own court, one that is asked again or for an update may wait. */
  const esperam = new Set<string>();
  function anotarEspera(sigla: string, aindaEspera: boolean): void {
    esperam[aindaEspera ? 'add' : 'delete'](sigla);
    espera.replaceChildren(...Array.from(esperam, (uma) => faixa(esperaPorVoce(uma), verJanela())));
  }
  const acabar = vestorin.consultaAoEsperarAdvogado((janela) => anotarEspera(janela.sigla, janela.espera));
  saida.addEventListener('abort', acabar);
  // Some wait since before this page was opened.
  vestorin.consultaQuemEspera().then(
    (siglas) => {
      for (const sigla of siglas) anotarEspera(sigla, true);
    },
    () => undefined,
  );
  area.append(noTribunal, cartao, resultado);

  /** The chosen courts that can be searched for this text; nothing when none of them can and one is needed. */
  function tribunaisPara(texto: string): string[] | undefined {
    const tipo = precisaTribunal(texto);
    if (!tipo) return [];
    const escolhidos = tribunais.escolhidos();
    const capazes = escolhidos.filter(({ buscas }) => buscas.includes(tipo)).map(({ sigla }) => sigla);
    const pulados = escolhidos.map(({ sigla }) => sigla).filter((sigla) => !capazes.includes(sigla));
    if (!capazes.length) {
      const recusa = escolhidos.length
        ? 'Nenhum dos tribunais escolhidos pesquisa por CPF ou CNPJ. Escolha outro.'
        : 'Escolha ao menos um tribunal para pesquisar por nome, CPF ou CNPJ.';
      toast(recusa, true);
      return undefined;
    }
    if (pulados.length) {
      const fim = pulados.length > 1 ? 'foram pulados' : 'foi pulado';
      toast(`${pulados.join(', ')}: sem pesquisa por CPF ou CNPJ; ${fim}.`);
    }
    return capazes;
  }

  /** Brings the marks beside the publications' texts up to date, where there are any. */
  let conferirLeituras = (): unknown => undefined;

  /** Of several searches only the last one draws. */
  let pesquisaAtual = 0;

  function abrirSaida() {
    const numero = ++pesquisaAtual;
    const linha = el('p', 'Pesquisando…', 'dica');
    const quadro = el('div', undefined, 'area');
    linha.setAttribute('role', 'status');
    resultado.replaceChildren(linha, espera, quadro);
    return { linha, quadro, atual: () => numero === pesquisaAtual && !saida.aborted };
  }

  /** `paraLer` by whoever wants the publications' texts, which stand below all else: no court's window gets in his way. */
  async function pesquisar(texto: string, paraLer = false): Promise<void> {
    esconderAviso();
    if (!texto.trim()) return toast(PEDIDO, true);
    const siglas = tribunaisPara(texto);
    if (!siglas) return;
    const lugar = abrirSaida();
    try {
      const pedido = { tipo: 'auto', valor: texto, dias: 365, forcar: !paraLer, tribunais: siglas } as const;
      const { id } = await vestorin.iniciarConsultaJudicial({ ...pedido, substitui: ultima?.id });
      if (!lugar.atual()) return;
      ultima = { texto, id, limiteMs: siglas.length ? COM_TRIBUNAL_MS : LIMITE_MS, leituras: criarLeituras() };
      sessionStorage.setItem(CHAVE_ULTIMA, id);
      esquecerRefeitas();
    } catch (erro) {
      lugar.linha.textContent = emPalavras(erro);
      return;
    }
    await seguir(ultima, lugar, paraLer);
  }

  async function seguir(busca: Busca, { linha, quadro, atual }: ReturnType<typeof abrirSaida>, paraLer = false) {
    const { texto, visto, leituras } = busca;
    const lugar = scrollY;
    let resumo: ResumoConsulta | undefined;
    const desenhar = () => resumo && renderizar(quadro, leituras.sobre(resumo), opcoes);
    leituras.desenharCom(desenhar);
    const opcoes: OpcoesResultado = {
      procurado: texto.trim(),
      // The list below tells the office's own lawsuits from others by what the panel has read.
      aoAdicionar: (processos) =>
        resultado.prepend(cartaoDeCadastro(processos, () => carregar().then(avisarAcompanhamento).then(desenhar))),
      abrirLink: (endereco) => tentar(() => abrirEndereco(endereco)),
      aoAcompanhar: (numero) => tentar(() => monitorar(numero)),
      paraLer,
      aoMostrarTextos(textos, so) {
        const conferir = oferecerLeitura(textos, so);
        conferirLeituras = () => conferir().catch(() => undefined);
        conferirLeituras();
      },
      abrirCadastrado(numero) {
        const daCasa = processoDoNumero(numero);
        return daCasa && (() => abrirProc(daCasa));
      },
      aoResolverTribunal: leituras.resolver,
      aoUsarAcesso: irAoAcesso,
      aoRefazerBusca: leituras.refazerBusca,
    };
    for await (const andamento of visto?.fim ? [visto] : seguirBusca(busca, atual)) {
      busca.visto = andamento;
      // Said once, however often it stays true: it is read aloud.
      if (linha.textContent !== andamento.texto) linha.textContent = andamento.texto;
      if (andamento.deNovo && texto) {
        linha.append(
          ' ',
          btn('Pesquisar de novo', () => pesquisar(texto)),
        );
      }
      resumo = andamento.resumo ?? resumo;
      desenhar();
      const publicacoes = paraLer && quadro.querySelector('.publicacoes');
      if (publicacoes) {
        // Whoever has gone on reading elsewhere stays there.
        if (scrollY === lugar) publicacoes.scrollIntoView();
        paraLer = false;
      }
      // What it found for the first time is told only now.
      if (andamento.fim) conferirLeituras();
    }
  }

  formulario.addEventListener('submit', (evento) => {
    evento.preventDefault();
    pesquisar(campo.value);
  });
  const endereco = new URL(location.href);
  const aLer = endereco.searchParams.get('ler');
  if (aLer) {
    // The page of a lawsuit stands outside the panel, and says in the address whose publications it wants: once.
    endereco.searchParams.delete('ler');
    history.replaceState(null, '', endereco);
    preparada = aLer;
    pedida = true;
  }
  if (preparada) {
    campo.value = preparada;
    preparada = '';
    if (pedida) pesquisar(campo.value, true);
  } else if (deAntes) {
    ultima = deAntes;
    campo.value = deAntes.texto;
    seguir(deAntes, abrirSaida());
  }
  campo.focus({ preventScroll: true });
  // Whoever comes for somebody else begins to type.
  campo.select();
  mostrarRespostasGuardadas(noTribunal);
  atenderPedidoDeConsulta(noTribunal);
  renderAcompanhamento(area, saida, {
    pesquisar(numero) {
      campo.value = numero;
      cartao.scrollIntoView();
      return pesquisar(numero, true);
    },
    aoReler: () => conferirLeituras(),
  });
}

async function monitorar(numero: string): Promise<void> {
  await vestorin.bancoMonitorar(numero, true);
  toast('Processo monitorado.');
  avisarAcompanhamento();
}
