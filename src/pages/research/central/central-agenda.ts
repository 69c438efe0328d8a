/*
 * Builds the card where reminders to check lawsuits by hand are created, listed and settled. The
 * upper row saves a new reminder, and each existing one becomes a record with buttons to note a
 * check, note a failed attempt or remove it. Nothing is changed in place: after each successful
 * call to `vestorin` the code awaits `aoMudar`, which is left to bring the page up to date.
 */
import type { AgendaConferencia, PainelCentral } from '../../../shared/consultation/central-de-monitoramento.js';
import { confirmar, pedirTexto } from '../../base/dialogo.js';
import { btn, card, el, selectOptions, vazio } from '../../base/elementos.js';
import { momento, plural } from '../../base/formatos.js';
import { ocupar, tentar, toast } from '../../base/mensagens.js';
import { procNome } from '../../panel/consultas.js';
import { juntar } from '../textos.js';
import { lista, nomeDaPessoa, opcoesDePessoas, opcoesDeProcessos, registro, registros } from './central-opcoes.js';

const FREQUENCIAS = [
  [1, 'Diária'],
  [3, 'A cada 3 dias'],
  [7, 'Semanal'],
  [15, 'A cada 15 dias'],
  [30, 'Mensal'],
] as const;

/** Reminders to look lawsuits up at their source, and what people declare to have done. */
export function cartaoDaAgenda({ alvos }: PainelCentral, aoMudar: () => Promise<unknown>): HTMLElement {
  const cartao = card('Lembretes de conferência');
  // The figures at the top of the page scroll to this id, so it must stay the same as the one used
  // in central-monitoramento.ts.
  cartao.id = 'secao-agendas';
  const processo = lista('Processo do lembrete', 'Escolha o processo', opcoesDeProcessos());
  const responsavel = lista('Responsável pela conferência', 'Sem responsável', opcoesDePessoas());
  // Weekly is chosen beforehand. The value of a select is always text, so "7" is turned back into
  // the number 7 when the reminder is saved.
  const frequencia = selectOptions(el('select'), FREQUENCIAS, 7);
  frequencia.setAttribute('aria-label', 'Frequência');
  const salvar = btn(
    'Salvar lembrete',
    () =>
      ocupar(salvar, async () => {
        // Throwing here stops the save before anything is sent. A person in charge is optional,
        // and an empty value is sent when nobody was chosen.
        if (!processo.value) throw new Error('Escolha um processo.');
        await vestorin.salvarAgendaCentral({
          processoId: processo.value,
          responsavelId: responsavel.value,
          frequenciaDias: Number(frequencia.value),
        });
        toast('Lembrete salvo.');
        await aoMudar();
      }),
    '',
  );
  const campos = el('div', undefined, 'toolbar');
  campos.append(processo, responsavel, frequencia, salvar);
  const semAgendas = 'Nenhum lembrete.';
  cartao.append(
    el('p', 'Para lembrar de conferir você mesmo o processo.', 'dica'),
    campos,
    alvos.length ? registros(alvos.map((agenda) => comoRegistro(agenda, aoMudar))) : vazio(semAgendas),
  );
  return cartao;
}

function comoRegistro(agenda: PainelCentral['alvos'][number], aoMudar: () => Promise<unknown>): HTMLElement {
  const { id, processoId, situacao, frequenciaDias, responsavelId, ultimaConferenciaEm, ultimaFalha } = agenda;
  // Wraps the three actions of a record in the same steps. An action returns the words to show
  // once it is done, or undefined when the user gave up, and then there is neither a message nor a
  // redraw. An error skips both too, since it leaves before them.
  const fazer = (acao: (id: AgendaConferencia['id']) => Promise<string | undefined>) => () =>
    tentar(async () => {
      const aviso = await acao(id);
      if (aviso === undefined) return;
      toast(aviso);
      await aoMudar();
    });
  const conferir = fazer(async () => {
    const pergunta = 'Você conferiu o processo no site do tribunal?';
    if (!(await confirmar(pergunta, 'Conferi'))) return undefined;
    await vestorin.registrarConferenciaCentral(id, { resultado: 'conferido' });
    return 'Conferência anotada.';
  });
  const falhar = fazer(async () => {
    const observacao = await pedirTexto('O que impediu a conferência?', { sim: 'Não consegui conferir' });
    // Only undefined counts as giving up. An empty text would still go on and record the failure
    // without a reason.
    if (observacao === undefined) return undefined;
    await vestorin.registrarConferenciaCentral(id, { resultado: 'falha', observacao });
    return 'Anotado. O processo continua por conferir.';
  });
  const remover = fazer(async () => {
    // The question names the lawsuit because several reminders may stand in the list, and it tells
    // the user that removing one leaves the news in place.
    const pergunta = `Remover o lembrete de ${procNome(processoId)}? As novidades ficam.`;
    if (!(await confirmar(pergunta, 'Remover'))) return undefined;
    await vestorin.removerAgendaCentral(id);
    return 'Lembrete removido.';
  });
  return registro(
    procNome(processoId),
    [
      juntar([
        `Situação: ${situacao}`,
        `Frequência: ${plural(frequenciaDias, 'dia', 'dias')}`,
        `Responsável: ${nomeDaPessoa(responsavelId)}`,
      ]),
      juntar([
        `Última conferência: ${momento(ultimaConferenciaEm) || 'nunca'}`,
        ultimaFalha && `Última falha: ${ultimaFalha}`,
      ]),
    ],
    [btn('Conferi agora', conferir), btn('Não consegui conferir', falhar), btn('Remover', remover)],
  );
}
