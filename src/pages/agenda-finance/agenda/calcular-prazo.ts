import { hoje } from '../../../shared/datas.js';
import type { Dados } from '../../../shared/pedidos.js';
import type { Tarefa } from '../../../shared/store/cadastros.js';
import type { Processo } from '../../../shared/store/processos.js';
import { el } from '../../base/elementos.js';
import { fmtDate } from '../../base/formatos.js';
import { abrirFormulario } from '../../base/formulario.js';
import { toast } from '../../base/mensagens.js';
import { abrirModal } from '../../panel/dialogo-registro.js';
import { TAREFA } from '../../panel/tarefas/tipo-tarefa.js';
import { AVISO_DE_ESTIMATIVA, VestorinPrazoAproximado } from './prazo-aproximado.js';
import { DIAS_CORRIDOS, procedimentoDe } from './procedimento.js';

/** Estimates when something is due, and goes on to a new task with that date and what is known of it already. */
export function calcularPrazo(processo: Processo, nova: Dados<Tarefa>): void {
  const procedimento = procedimentoDe(processo);
  if (procedimento === 'corridos') {
    toast(DIAS_CORRIDOS, true);
    return;
  }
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
    { inicio: hoje(), dias: procedimento === 'trabalhista' ? '8' : '15' },
  );
  const { inicio, dias } = controles;
  Object.assign(dias, { type: 'number', min: '1', max: '730', step: '1' });
  const vencimento = el('strong');
  const resultado = el('p', 'Vence em ', 'largo');
  resultado.setAttribute('role', 'status');
  resultado.append(vencimento, el('br'), el('small', AVISO_DE_ESTIMATIVA, 'dica'));
  const grade = dias.closest('fieldset')!;
  grade.append(resultado);
  function calcular(): void {
    resultado.hidden = !inicio.value || !dias.value || !inicio.checkValidity() || !dias.checkValidity();
    if (!resultado.hidden) {
      vencimento.textContent = fmtDate(VestorinPrazoAproximado.calcular(inicio.value, dias.value).vencimento);
    }
  }
  grade.addEventListener('input', calcular);
  calcular();
}
