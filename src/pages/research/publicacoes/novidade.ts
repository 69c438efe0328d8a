/*
 * Opens a dialog with everything known of one piece of news: its source, state, dates, text and
 * where the original can be read. It accepts partial news, so each missing field gets a fallback,
 * and the buttons lead on to the public searches or to the lawsuit where that is registered.
 */
import {
  type EventoMonitoramento,
  FONTES,
  type FonteDeEvento,
} from '../../../shared/consultation/central-de-monitoramento.js';
import { abrirDialogo } from '../../base/dialogo.js';
import { btn, el } from '../../base/elementos.js';
import { momento } from '../../base/formatos.js';
import { procNome } from '../../panel/consultas.js';
import { estado } from '../../panel/estado.js';
import { abrirProc, navegar } from '../../panel/navegacao.js';
import { dia, ficha } from '../textos.js';

/**
 * Typed over every state of an event, so a state added to the shared type doesn't compile until it
 * has a label here. The history of a lawsuit uses the same labels.
 */
export const ESTADOS: Readonly<Record<EventoMonitoramento['estado'], string>> = {
  pendente: 'Pendente',
  revisado: 'Tratada',
  ignorado: 'Descartada',
  'tarefa-criada': 'Tarefa criada',
};

/** Where its text is to be read. */
const ORIGENS: Readonly<Record<FonteDeEvento, string>> = {
  manual: 'Anotada por alguém do escritório.',
  'djen-pontual': 'Leia o teor no DJEN, pelo número do processo e pela data.',
  'datajud-laboratorio': 'Confira no site do tribunal.',
  'tjmrs-piloto': 'Confira no site do tribunal.',
  'treap-piloto': 'Confira no site do tribunal.',
};

/** News of the central, or of a source that the central hasn't taken in. */
type Novidade = Omit<Partial<EventoMonitoramento>, 'fonte'> & Pick<EventoMonitoramento, 'fonte'>;

/** Everything that is on record of one piece of news, and the ways on from it. */
export function abrirDetalhesNovidade(novidade: Novidade): void {
  const { fonte, titulo, processoId, data, orgao, referenciaExterna, detalhes, revisadoEm } = novidade;
  // News that the central hasn't taken in has no state yet and is shown as pending.
  const situacao = ESTADOS[novidade.estado ?? 'pendente'];
  const conteudo = el('div', undefined, 'area');
  const ou = (valor: string | undefined) => valor || 'Não informado';
  const botoes = el('div', undefined, 'botoes');
  // Undefined when the news belongs to no registered lawsuit; the button that opens it is then
  // left out.
  const processo = estado.dados.processos.find(({ id }) => id === processoId);
  botoes.append(
    btn(
      'Abrir Pesquisas públicas',
      () => {
        // `fechar` is set only at the end of this function, after the dialog has been opened. A
        // press can't come earlier, so it is there by then.
        fechar();
        return navegar('pesquisas');
      },
      '',
    ),
  );
  if (processo) botoes.append(btn('Abrir processo', () => abrirProc(processo), ''));
  conteudo.append(
    el('p', `Fonte: ${FONTES[fonte]} · Situação: ${situacao}`, 'dica'),
    ficha([
      ['Título', titulo],
      ['Processo', procNome(processoId)],
      ['Data', ou(dia(data))],
      ['Órgão', ou(orgao)],
      ['Referência na fonte', ou(referenciaExterna)],
      ['Tratada em', ou(momento(revisadoEm))],
    ]),
    el('p', detalhes, 'texto-livre'),
    el('p', ORIGENS[fonte], 'dica'),
    botoes,
  );
  const fechar = abrirDialogo('Novidade', conteudo);
}
