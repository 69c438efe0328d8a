import { dataReal, hoje } from '../../../shared/datas.js';
import { diasEntre } from '../../../shared/dias.js';
import type { Dados } from '../../../shared/pedidos.js';
import type { Tarefa } from '../../../shared/store/cadastros.js';
import type { Processo } from '../../../shared/store/processos.js';
import { el } from '../../base/elementos.js';
import { fmtDate } from '../../base/formatos.js';
import { abrirFormulario } from '../../base/formulario.js';
import { toast } from '../../base/mensagens.js';
import { abrirModal } from '../../panel/dialogo-registro.js';
import { TAREFA } from '../../panel/tarefas/tipo-tarefa.js';
import { lerAlertasDe, publicadosDe } from '../../research/publicacoes/atos.js';
import { AVISO_DE_ESTIMATIVA, VestorinPrazoAproximado } from './prazo-aproximado.js';
import { DIAS_CORRIDOS, procedimentoDe, SO_DIAS_UTEIS } from './procedimento.js';

/** Thirty business days with the recess between are some eighty. */
const DIAS_DE_PRAZO = 90;

/** The day of the gazette's last publication; nothing where none is known from which a deadline may still run. */
async function ultimaPublicacao({ numero }: Processo): Promise<string> {
  if (!numero) return '';
  const [registro, alertas] = await Promise.all([vestorin.bancoObter(numero), lerAlertasDe([numero])]);
  const ultima = publicadosDe(registro ?? undefined, [...alertas.values()].flat())[0]?.data ?? '';
  return diasEntre(ultima, hoje()) > DIAS_DE_PRAZO ? '' : ultima;
}

/** What the gazette shows on one day counts as published on the next business day. The recess only stops the count. */
const publicadaEm = (disponivel: string): string =>
  dataReal(disponivel) ? VestorinPrazoAproximado.calcular(disponivel, 1, { recessoCpc: false }).vencimento : '';

/** Estimates when something is due, and goes on to a new task with that date and what is known of it already. */
export async function calcularPrazo(processo: Processo, nova: Dados<Tarefa>): Promise<void> {
  const procedimento = procedimentoDe(processo);
  if (procedimento === 'corridos') {
    toast(DIAS_CORRIDOS, true);
    return;
  }
  const disponivel = await ultimaPublicacao(processo).catch(() => '');
  const publicada = publicadaEm(disponivel);
  const controles = abrirFormulario(
    'Calcular prazo',
    [
      { chave: 'inicio', rotulo: 'Data da publicação ou intimação', tipo: 'date', obrigatorio: true },
      { chave: 'dias', rotulo: 'Prazo em dias úteis', obrigatorio: true },
    ],
    'Cadastrar este prazo',
    async ({ inicio, dias }) => {
      const { vencimento: data } = VestorinPrazoAproximado.calcular(inicio, dias);
      return () => abrirModal(TAREFA, undefined, { ...nova, data });
    },
    { inicio: publicada, dias: procedimento === 'trabalhista' ? '8' : '15' },
  );
  const { inicio, dias } = controles;
  Object.assign(dias, { type: 'number', min: '1', max: '730', step: '1' });
  if (publicada) {
    const deOnde = `A última no DJEN saiu em ${fmtDate(disponivel)} e conta como publicada em ${fmtDate(publicada)}.`;
    inicio.closest('.campo')!.append(el('small', deOnde, 'dica'));
  }
  const vencimento = el('strong');
  const resultado = el('p', 'Vence em ', 'largo');
  resultado.setAttribute('role', 'status');
  resultado.append(vencimento, el('br'), el('small', AVISO_DE_ESTIMATIVA, 'dica'));
  const grade = dias.closest('fieldset')!;
  grade.append(resultado, ...(procedimento ? [] : [el('p', SO_DIAS_UTEIS, 'dica largo')]));
  function calcular(): void {
    resultado.hidden = !inicio.value || !dias.value || !inicio.checkValidity() || !dias.checkValidity();
    if (!resultado.hidden) {
      vencimento.textContent = fmtDate(VestorinPrazoAproximado.calcular(inicio.value, dias.value).vencimento);
    }
  }
  grade.addEventListener('input', calcular);
  calcular();
}
