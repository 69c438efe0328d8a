import { KeyRound } from 'lucide';
import { formatarCNJ } from '../../../shared/cnj.js';
import type { AcompanhamentoDjen } from '../../../shared/consultation/monitoramento.js';
import type { ProcessoDoBanco } from '../../../shared/research/banco-processos.js';
import { btn, comDetalhe, el } from '../../base/elementos.js';
import { plural } from '../../base/formatos.js';
import { icone } from '../../base/icones.js';
import { ocupar } from '../../base/mensagens.js';
import { type Acao, acts, addTD, clicavel, tab } from '../../base/tabela.js';
import { processoDoNumero } from '../../panel/consultas.js';
import { abrirProc } from '../../panel/navegacao.js';
import type { Ato } from '../publicacoes/atos.js';
import { respostaDoTribunal, seloDaSituacao } from '../resultado/situacao-processo.js';
import { dia, juntar } from '../textos.js';
import { celulaConferido, SEM_LEITURA } from './conferencia.js';

/** A lawsuit that is followed: as the bank knows it, or only in the gazette until it is consulted for the first time. */
export interface Monitorado {
  /** Its number, by which the list finds it again. */
  id: string;
  numero: string;
  processo?: ProcessoDoBanco;
  alvo?: AcompanhamentoDjen;
  /** What happened in it last, by its court or the gazette. */
  ultimo?: Ato;
  /** Communications of the gazette that nobody has read. */
  publicacoes: number;
}

export interface AcoesDaLista {
  abrir(numero: string): unknown;
  lerNoTribunal(numero: string): unknown;
  consultarAgora(numero: string): unknown;
  parar(monitorado: Monitorado): unknown;
  /** Shows a lawyer's publications with their texts. */
  pesquisar(oab: string): unknown;
}

/** Of a lawsuit without a client: enough to recognise it. */
const PARTES_MOSTRADAS = 2;

const COLUNAS = ['Número', 'Cliente ou partes', 'Situação', 'Última movimentação', 'Conferido', 'Ações'];

function celulaDoNumero({ numero, processo, publicacoes }: Monitorado): HTMLElement {
  const caixa = el('span', undefined, 'numero-monitorado');
  caixa.append(el('b', formatarCNJ(numero), 'numero com-traco'));
  const novas = (processo?.novidades ?? 0) + publicacoes;
  if (novas) {
    const selo = el('span', plural(novas, 'nova', 'novas'), 'selo bom');
    selo.title = juntar([
      processo?.novidades && plural(processo.novidades, 'movimentação nova', 'movimentações novas'),
      publicacoes && `${plural(publicacoes, 'publicação nova', 'publicações novas')} no DJEN`,
    ]);
    caixa.append(selo);
  }
  return caixa;
}

function situacao({ numero, situacao: atual, verificacao }: ProcessoDoBanco, acoes: AcoesDaLista): HTMLElement {
  const caixa = el('span', undefined, 'botoes');
  if (atual) caixa.append(seloDaSituacao(atual));
  const precisa = verificacao?.tipo === 'verificacao';
  const resposta = respostaDoTribunal(verificacao);
  if (resposta) {
    const selo = el('span', resposta, 'selo aviso');
    selo.title = verificacao?.motivo ?? '';
    caixa.append(selo);
  } else if (precisa || !atual) {
    // It takes up to a minute: pressed once more, it would ask the court again.
    const botao = btn(precisa ? 'Precisa de você' : 'Ler no tribunal', () =>
      ocupar(botao, () => acoes.lerNoTribunal(numero)),
    );
    if (precisa) botao.prepend(icone(KeyRound));
    botao.title =
      verificacao?.motivo ?? 'O Vestorin lê a página do tribunal; a janela só abre se ele pedir verificação ou login.';
    // Nor does a click on it open the row, also while it rests and hears none.
    caixa.addEventListener('click', (evento) => botao.contains(evento.target as Node) && evento.stopPropagation());
    caixa.append(botao);
  }
  return caixa;
}

export const tabelaDeMonitorados = (monitorados: readonly Monitorado[], acoes: AcoesDaLista): HTMLElement =>
  tab(COLUNAS, monitorados, (linha, monitorado) => {
    const { numero, processo } = monitorado;
    const daCasa = processoDoNumero(numero);
    // The office's own are followed for as long as they are registered.
    const acao: Acao = daCasa
      ? ['Abrir processo', () => abrirProc(daCasa)]
      : ['Parar de monitorar', () => acoes.parar(monitorado)];
    addTD(linha, celulaDoNumero(monitorado));
    if (!processo) {
      addTD(linha, SEM_LEITURA).colSpan = 4;
      acts(linha, [['Conferir agora', () => acoes.consultarAgora(numero)], acao]);
      return;
    }
    const { tribunal, classe, resumoBusca, clientes, partes, ultimaConsulta } = processo;
    const cliente = daCasa?.cliente || clientes.map(({ nome }) => nome).join(', ');
    const nomes = cliente || partes.slice(0, PARTES_MOSTRADAS).join('; ');
    const oQueE = juntar([tribunal, classe || resumoBusca]);
    addTD(linha, nomes ? comDetalhe(nomes, oQueE) : oQueE || '—');
    addTD(linha, situacao(processo, acoes));
    const ultima = juntar([dia(monitorado.ultimo?.data), monitorado.ultimo?.nome], ' — ');
    addTD(linha, ultima || (ultimaConsulta ? '—' : SEM_LEITURA));
    addTD(linha, celulaConferido(processo));
    acts(linha, [acao]);
    clicavel(linha, () => acoes.abrir(numero));
  });
