/*
 * Builds the card that shows one lawsuit whole: buttons, warnings, the record's facts,
 * publications and movements, in that order. The record and a context enter through
 * cartaoDoProcesso, which hands them on to helpers for the sections. Those helpers return arrays
 * of elements, empty where a part has nothing to show, so that they can be spread into the card.
 * No state is kept here: reading at the court, searching, following and going back are left to the
 * context's callbacks.
 */
import { formatarCNJ } from '../../../shared/cnj.js';
import { type AlertaDjen, doDiario } from '../../../shared/consultation/monitoramento.js';
import type { DetalheDoBanco } from '../../../shared/research/banco-processos.js';
import { nomeDaInstancia } from '../../../shared/research/instancia.js';
import type { Movimentacao } from '../../../shared/research/pesquisa.js';
import { comoRegistro, comoTexto } from '../../../shared/texto.js';
import { btn, card, el } from '../../base/elementos.js';
import { momento, plural } from '../../base/formatos.js';
import { ocupar, tentar } from '../../base/mensagens.js';
import { processoDoNumero } from '../../panel/consultas.js';
import { abrirProc } from '../../panel/navegacao.js';
import { noDiario } from '../publicacoes/atos.js';
import { linhaDoTempo } from '../resultado/linha-do-tempo.js';
import { avisoDoTribunal, situacaoBox } from '../resultado/situacao-processo.js';
import { complementosDe, dia, faixa, ficha, juntar } from '../textos.js';
import { irAoAcesso } from '../tribunal/acessos-mni.js';
import type { CopiaDaTela } from '../tribunal/leitura-no-tribunal.js';
import { listaDeAlertas, numeroDoProcesso } from './alertas.js';

/**
 * The first batch only: listaDeAlertas doubles it with each press of its button, so 40 become 80,
 * then 160.
 */
const ALERTAS_MOSTRADOS = 40;

/** What the detail shows besides the record, and what its buttons reach. */
interface ContextoDoDetalhe {
  alertas: readonly AlertaDjen[];
  /**
   * May belong to another lawsuit than the one shown, so cartaoDoProcesso compares the numbers
   * before it speaks of it.
   */
  copia: CopiaDaTela | undefined;
  /** Says that what is new was seen, or wasn't. */
  marcarVistas: HTMLElement;
  voltar(): unknown;
  /**
   * Without sistema the choice is left to the callee; that is the case for lawsuits to which
   * sistemasDe gives no system.
   */
  lerNoTribunal(numero: string, sistema?: string): Promise<unknown>;
  /** Searches the lawsuit: there its publications stand with their texts. */
  pesquisar(): unknown;
  monitorar(): unknown;
  parar(): unknown;
}

const SISTEMAS = { esaj: 'e-SAJ', eproc: 'eproc' } as const;
type Sistema = keyof typeof SISTEMAS;

/** São Paulo keeps its lawsuits in two systems, and moves them from the one to the other. */
function sistemasDe({ numero, situacao }: DetalheDoBanco): readonly Sistema[] {
  // Needs the 20 bare digits of a CNJ number, in which places 14 to 16 hold the branch of justice
  // and the court: 10012345620238260100 gives '826', 8 for the state courts and 26 for São Paulo.
  // With dots and dashes the cut would fall elsewhere.
  if (numero.slice(13, 16) !== '826') return [];
  // The order matters: botoesDoTribunal makes the first the main button and the second the small
  // one. Once the lawsuit has migrated, eproc comes first, and esaj stays within reach.
  return situacao?.codigo === 'migrado' ? ['eproc', 'esaj'] : ['esaj', 'eproc'];
}

function botoesDoTribunal(processo: DetalheDoBanco, { lerNoTribunal }: ContextoDoDetalhe): HTMLElement[] {
  const { numero, tribunal } = processo;
  // An empty list leaves both undefined: then there is one button, which names no system and
  // passes none on.
  const [principal, outro] = sistemasDe(processo);
  const botaoDe = (rotulo: string, sistema: Sistema | undefined, classe: string) => {
    // The handler uses botao itself, which works because it runs on a click, after the constant
    // was set.
    const botao = btn(
      rotulo,
      async () => {
        botao.textContent = 'Buscando no tribunal… (a janela só abre se ele pedir verificação ou login)';
        // Awaited, so that the waiting text stays until the reading is over and only then gives
        // way to the label.
        await ocupar(botao, () => lerNoTribunal(numero, sistema));
        botao.textContent = rotulo;
      },
      classe,
    );
    return botao;
  };
  // With the court 'TJSP' and esaj first, the label ends in “(TJSP — e-SAJ)”; where neither is
  // known, the brackets go too.
  const lugar = juntar([tribunal, principal && SISTEMAS[principal]], ' — ');
  return [
    botaoDe(`Atualizar pelo tribunal${lugar && ` (${lugar})`}`, principal, 'primary'),
    ...(outro ? [botaoDe(`Atualizar pelo ${SISTEMAS[outro]}`, outro, 'small')] : []),
  ];
}

function avisoDaCopia({ arquivo }: CopiaDaTela): HTMLElement {
  return faixa(
    'A página do tribunal não foi lida inteira. Envie a cópia dela ao suporte, para que a leitura seja corrigida.',
    btn('Mostrar o arquivo', () => tentar(() => vestorin.mostrarDiagnostico(arquivo))),
  );
}

/**
 * The court's details are untyped. What isn't an array counts as no entries, while an entry that
 * isn't a record becomes an empty one, so that the length still matches what was stored.
 */
const registros = (valor: unknown): readonly Record<string, unknown>[] =>
  Array.isArray(valor) ? valor.map((item) => comoRegistro(item) ?? {}) : [];

/** What the court's own page says of people and of lawsuits that hang on this one. */
function listaCom(titulo: string, itens: readonly string[]): HTMLElement[] {
  if (!itens.length) return [];
  const lista = el('ul', undefined, 'linhas');
  lista.append(...itens.map((item) => el('li', item)));
  return [el('h3', titulo), lista];
}

/**
 * Side and lawyers are optional: nome 'A', polo 'Autor' and advogados ['B'] give “A (Autor) —
 * Adv.: B”. Without lawyers the length 0 is falsy and the second half falls away.
 */
const comoParte = ({ nome, polo, advogados }: Record<string, unknown>): string => {
  const nomes = Array.isArray(advogados) ? advogados.map(comoTexto) : [];
  return juntar([polo ? `${nome} (${polo})` : nome, nomes.length && `Adv.: ${nomes.join(', ')}`], ' — ');
};

/**
 * An appeal's number is written in the CNJ form only if it has 20 digits; otherwise it stands as
 * the court gave it.
 */
const comoRecurso = ({ descricao, numero, data }: Record<string, unknown>): string =>
  `${juntar([descricao, numero && `nº ${numeroDoProcesso(comoTexto(numero))}`], ' — ')}${data ? ` (${dia(data)})` : ''}`;

/**
 * Parties come from the court's details if there are any, as a list below the facts; the plain
 * names of the record fill the row only when that list is empty, so that they aren't told twice.
 * An empty list of appeals alone proves nothing: that there are none is said only where
 * semRecursos is set as well.
 */
function dadosDe(processo: DetalheDoBanco): HTMLElement[] {
  const detalhes = processo.detalhes ?? {};
  const partes = registros(detalhes.partes);
  const recursos = registros(detalhes.recursos);
  return [
    ficha([
      ['Tribunal', processo.tribunal],
      ['Instâncias', processo.graus.map(nomeDaInstancia).join(', ')],
      ['Classe', processo.classe],
      ['Assunto', detalhes.assunto],
      ['Juízo', processo.orgao],
      ['Juiz(a)', detalhes.juiz],
      ['Distribuição', detalhes.distribuicao],
      ['Valor da ação', detalhes.valorAcao],
      ['Partes', partes.length ? '' : processo.partes.join('; ')],
      ['Fontes', processo.fontes.join(', ')],
      ['Tribunal lido em', momento(processo.tribunalEm) || 'ainda não'],
      ['DJEN lido em', momento(processo.diarioEm) || 'ainda não'],
      ['Conferido em', momento(processo.ultimaConsulta)],
    ]),
    ...listaCom('Partes', partes.map(comoParte)),
    ...(detalhes.partesNaoLidas ? [el('p', comoTexto(detalhes.partesNaoLidas), 'dica')] : []),
    ...listaCom(`Recursos e incidentes vinculados (${recursos.length})`, recursos.map(comoRecurso)),
    ...(!recursos.length && detalhes.semRecursos
      ? [el('p', 'Sem recursos ou incidentes, segundo o e-SAJ.', 'dica')]
      : []),
  ];
}

/** The note of a stay stands among what the movement says itself. */
const comNota = ({ nota, ...movimento }: Movimentacao & { nota?: string }): Movimentacao =>
  nota ? { ...movimento, complementos: [...complementosDe(movimento), nota] } : movimento;

function movimentacoes({ movimentos, detalhes, novidades }: DetalheDoBanco, marcarVistas: HTMLElement): HTMLElement[] {
  const titulo = el('h3', `Movimentações (${movimentos.length})`);
  // The court's count less what is stored: 120 against 100 leaves 20 to tell of. If the court gave
  // no count, 0 less 100 is negative, and the note stays away.
  const faltam = Number(detalhes?.movimentosNoTribunal ?? 0) - movimentos.length;
  const lacuna = `${plural(faltam, 'movimentação não foi lida', 'movimentações não foram lidas')}. Use “Atualizar pelo tribunal” ou veja no site dele.`;
  if (movimentos.length) {
    return [
      titulo,
      ...(novidades || movimentos.some(({ nova }) => nova) ? [marcarVistas] : []),
      ...(faltam > 0 ? [el('p', lacuna, 'dica')] : []),
      linhaDoTempo(movimentos.map(comNota)),
    ];
  }
  // Reached only without movements; neither the gap nor marcarVistas is shown then.
  const vazio = 'Nenhuma movimentação ainda. O DataJud atrasa algumas semanas: use “Atualizar pelo tribunal”.';
  return [titulo, el('p', vazio, 'dica')];
}

function publicacoes(processo: DetalheDoBanco, { alertas, pesquisar }: ContextoDoDetalhe): HTMLElement[] {
  // Those that were there before somebody followed the lawsuit make no alert.
  const noDjen = noDiario(processo);
  // Either is enough for the section: alerts, or the note on the gazette that noDiario draws from
  // the record.
  if (!alertas.length && !noDjen) return [];
  const titulo = alertas.length ? `Publicações e novidades (${alertas.length})` : 'Publicações';
  // No actions are passed, so these rows carry no buttons and can't be marked as read one by one.
  const lista = alertas.length ? [listaDeAlertas(alertas, ALERTAS_MOSTRADOS)] : [];
  // An alert from elsewhere than the gazette doesn't bring this button by itself.
  const lerTeor = noDjen || alertas.some(doDiario) ? [btn('Ler o teor das publicações', pesquisar)] : [];
  return [el('h3', titulo), ...lista, ...(noDjen ? [el('p', noDjen, 'dica')] : []), ...lerTeor];
}

/**
 * The office's own register goes before the bank's clients; an empty name there falls through to
 * them as well.
 */
const clienteDe = ({ numero, clientes }: DetalheDoBanco): string | undefined =>
  processoDoNumero(numero)?.cliente || clientes.map(({ nome }) => nome).join(', ');

/** One lawsuit of the process bank, whole. */
export function cartaoDoProcesso(processo: DetalheDoBanco, contexto: ContextoDoDetalhe): HTMLElement {
  const { numero, tribunal, monitorado, verificacao, situacao } = processo;
  const { copia } = contexto;
  // Being registered at the office adds the button that opens the lawsuit and changes the wording
  // of the follow button, but not what that button calls.
  const daCasa = processoDoNumero(numero);
  const cartao = card(juntar([clienteDe(processo), formatarCNJ(numero)]), btn('← Voltar à lista', contexto.voltar, ''));
  const botoes = el('div', undefined, 'botoes');
  botoes.append(
    ...botoesDoTribunal(processo, contexto),
    ...(daCasa ? [btn('Abrir processo', () => abrirProc(daCasa), '')] : []),
    monitorado
      ? btn(daCasa ? 'Não avisar das movimentações' : 'Parar de monitorar', contexto.parar, '')
      : btn(daCasa ? 'Avisar das movimentações' : 'Monitorar este processo', contexto.monitorar, ''),
  );
  cartao.append(botoes);
  if (verificacao) cartao.append(avisoDoTribunal(verificacao, () => irAoAcesso(tribunal)));
  // The copy outlives a change of lawsuit, so without this check its warning could stand on the
  // wrong card.
  if (copia?.numero === numero) cartao.append(avisoDaCopia(copia));
  if (situacao) cartao.append(situacaoBox(situacao));
  cartao.append(
    ...dadosDe(processo),
    ...publicacoes(processo, contexto),
    ...movimentacoes(processo, contexto.marcarVistas),
  );
  return cartao;
}
