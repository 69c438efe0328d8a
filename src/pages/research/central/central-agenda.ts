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
  const cartao = card('Agenda de conferência manual');
  cartao.id = 'secao-agendas';
  const processo = lista('Processo da agenda', 'Selecione processo', opcoesDeProcessos());
  const responsavel = lista('Responsável pela conferência', 'Sem responsável', opcoesDePessoas());
  const frequencia = selectOptions(el('select'), FREQUENCIAS, 7);
  frequencia.setAttribute('aria-label', 'Frequência');
  const salvar = btn(
    'Adicionar / atualizar agenda',
    () =>
      ocupar(salvar, async () => {
        if (!processo.value) throw new Error('Selecione um processo.');
        await vestorin.salvarAgendaCentral({
          processoId: processo.value,
          responsavelId: responsavel.value,
          frequenciaDias: Number(frequencia.value),
        });
        toast('Agenda manual salva.');
        await aoMudar();
      }),
    '',
  );
  const campos = el('div', undefined, 'toolbar');
  campos.append(processo, responsavel, frequencia, salvar);
  const semAgendas = 'Nenhum processo incluído na agenda de conferência.';
  cartao.append(
    el(
      'p',
      'Frequência é apenas uma meta para lembrar o advogado de consultar a fonte. Sem API ou servidor, o Vestorin não verifica processos automaticamente. Registrar conferência NÃO comprova ausência de publicações.',
      'dica',
    ),
    campos,
    alvos.length ? registros(alvos.map((agenda) => comoRegistro(agenda, aoMudar))) : vazio(semAgendas),
  );
  return cartao;
}

function comoRegistro(agenda: PainelCentral['alvos'][number], aoMudar: () => Promise<unknown>): HTMLElement {
  const { id, processoId, situacao, frequenciaDias, responsavelId, ultimaConferenciaEm, ultimaFalha } = agenda;
  const fazer = (acao: (id: AgendaConferencia['id']) => Promise<string | undefined>) => () =>
    tentar(async () => {
      const aviso = await acao(id);
      if (aviso === undefined) return;
      toast(aviso);
      await aoMudar();
    });
  const conferir = fazer(async () => {
    const pergunta =
      'Você REALMENTE consultou este processo na fonte e quer registrar somente essa ação humana? Isso não garante ausência de intimações.';
    if (!(await confirmar(pergunta, 'Registrar conferência'))) return undefined;
    await vestorin.registrarConferenciaCentral(id, { resultado: 'conferido' });
    return 'Conferência manual anotada.';
  });
  const falhar = fazer(async () => {
    const observacao = await pedirTexto(
      'Descreva a falha na consulta. A data da última conferência válida será preservada:',
      { sim: 'Registrar falha' },
    );
    if (observacao === undefined) return undefined;
    await vestorin.registrarConferenciaCentral(id, { resultado: 'falha', observacao });
    return 'Falha registrada. Não foi contabilizada como conferência.';
  });
  const remover = fazer(async () => {
    const pergunta = 'Remover somente a agenda? As novidades já registradas permanecerão na central.';
    if (!(await confirmar(pergunta, 'Remover'))) return undefined;
    await vestorin.removerAgendaCentral(id);
    return 'Agenda removida.';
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
        `Última conferência humana registrada: ${momento(ultimaConferenciaEm) || 'Nunca'}`,
        ultimaFalha && `Última falha: ${ultimaFalha}`,
      ]),
    ],
    [
      btn('Marcar conferência manual realizada', conferir),
      btn('Registrar falha', falhar),
      btn('Remover agenda', remover),
    ],
  );
}
