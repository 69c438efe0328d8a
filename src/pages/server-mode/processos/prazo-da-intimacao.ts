/*
 * Shows a form that has the server count a deadline in working days and, for those who may change
 * the lawsuit, register it. The procedure derived from area and number comes first: one counted in
 * running days ends with a notice, any other picks the suggestions offered. A chosen suggestion
 * fills days and starting event through `sugerir`; `montar` turns the entries into one request,
 * used for both calculating and registering, and `mostrar` writes the answer. Each new input
 * clears that answer.
 */
import { hoje } from '../../../shared/datas.js';
import type { DadosDoPrazo, PrazoCalculado, SugestaoDePrazo } from '../../../shared/server/andamento-do-processo.js';
import { DIAS_CORRIDOS, procedimentoDe, SO_DIAS_UTEIS } from '../../agenda-finance/agenda/procedimento.js';
import { btn, card, el } from '../../base/elementos.js';
import { fmtDate } from '../../base/formatos.js';
import { criarEnvio, criarFormulario } from '../../base/formulario.js';
import { ocupar } from '../../base/mensagens.js';
import { dadosDe } from '../registros/campos-do-registro.js';
import { comoAlterar, podeAlterar } from '../sessao.js';
import type { FichaDoRegistro } from './acoes-do-processo.js';

/**
 * The first entry is also the one `sugerir` falls back to, and the date field is first labelled to
 * match it.
 */
const MARCOS = [
  ['disponibilizacao_dje', 'Disponibilização no DJEN'],
  ['publicacao_dje', 'Publicação no DJEN'],
  ['marco_confirmado', 'Início já confirmado'],
] as const satisfies readonly (readonly [DadosDoPrazo['evento'], string])[];

/** What the date is, by where the count begins: taken for another one, the deadline would be a day off. */
const DATAS: Readonly<Record<DadosDoPrazo['evento'], string>> = {
  disponibilizacao_dje: 'Data da disponibilização',
  publicacao_dje: 'Data da publicação',
  marco_confirmado: 'Data da intimação ou do ato',
};

/**
 * Its value matches no suggestion unless one bears that very name, so choosing it withdraws the
 * suggested days. It then serves as the title, the same one `montar` gives to an empty entry.
 */
const OUTRO = ['Prazo', 'Outro prazo'] as const;

const NOTA =
  'Estimativa em dias úteis: confira o modo da intimação, os feriados locais e as suspensões do tribunal. O dia acaba à meia-noite do tribunal.';
const SEM_AREA = 'Preencha a área jurídica do processo para ver aqui os prazos mais usados.';

/** Counts the deadline that an intimation opens, and makes an action item of it. */
export const renderPrazoDaIntimacao: FichaDoRegistro = async (registro, area) => {
  const { id } = registro;
  const dados = dadosDe('processos', registro);
  const procedimento = procedimentoDe({ area: dados.area, numero: dados.numeroCNJ });
  const quadro = card('Calcular prazo');
  area.append(quadro);
  if (procedimento === 'corridos') return quadro.append(el('p', DIAS_CORRIDOS, 'faixa'));
  // Suggestions are a help, not a condition: if they cannot be read, the list is empty and the
  // form asks for the purpose as free text.
  const todas = await vestorin.prazoSugestoes().catch(() => ({ sugestoes: [] }));
  const sugestoes = todas.sugestoes.filter((sugestao) => sugestao.area === procedimento);
  const { formulario, controles, valores, rodape, guardado } = criarFormulario(
    [
      {
        chave: 'peca',
        rotulo: 'Para que é o prazo',
        ...(sugestoes.length
          ? {
              opcoes: () => [
                ['', 'Escolha'],
                ...sugestoes.map(({ nome, dias }) => [nome, `${nome} (${dias} dias úteis)`] as const),
                OUTRO,
              ],
              obrigatorio: true,
            }
          : { limite: 200 }),
        colunas: 6,
      },
      { chave: 'dias', rotulo: 'Dias úteis', obrigatorio: true, colunas: 2 },
      { chave: 'inicio', rotulo: DATAS.disponibilizacao_dje, tipo: 'date', obrigatorio: true, colunas: 4 },
      { chave: 'evento', rotulo: 'Contar a partir de', opcoes: () => MARCOS, colunas: 4 },
      { chave: 'tribunal', rotulo: 'Tribunal', obrigatorio: true, limite: 20, colunas: 2 },
      { chave: 'unidade', rotulo: 'Comarca', obrigatorio: true, limite: 120, colunas: 3 },
      { chave: 'responsavel', rotulo: 'Responsável (opcional)', limite: 160, colunas: 3 },
    ],
    'Calcular',
    async () => mostrar((await vestorin.prazoCalcular(montar())).calculo),
  );
  const resultado = el('div', undefined, 'area');
  resultado.setAttribute('role', 'status');
  const dias = controles.dias as HTMLInputElement;
  Object.assign(dias, { type: 'number', min: '1', max: '730' });
  // The record's data go in as default values, and the `reset` below turns them into the current
  // ones. Set after it, they would not be what a reset returns to.
  Object.assign(controles.tribunal, { placeholder: 'ex.: TJRJ', defaultValue: dados.tribunal ?? '' });
  Object.assign(controles.unidade, { defaultValue: dados.vara ?? '' });
  Object.assign(controles.responsavel, { defaultValue: dados.responsavel ?? '' });
  formulario.reset();
  const nota = el('small', procedimento ? '' : SEM_AREA, 'dica');
  controles.peca.after(nota);
  let sugerida: SugestaoDePrazo | undefined;
  const nomearData = () => {
    controles.inicio.labels![0]!.textContent = DATAS[controles.evento.value as DadosDoPrazo['evento']];
  };
  controles.evento.addEventListener('change', nomearData);
  // A chosen suggestion sets the days in any case. Without one, they are emptied only if they
  // still equal the former suggestion: 15 suggested and untouched goes, 15 changed to 10 stays.
  // Before the first suggestion the comparison is with "undefined", which a number field cannot
  // hold.
  function sugerir(sugestao?: SugestaoDePrazo): void {
    // Whatever somebody typed or chose himself stays.
    if (sugestao || dias.value === String(sugerida?.dias)) dias.value = String(sugestao?.dias ?? '');
    // The starting event follows a suggestion that names one, and returns to the first when such a
    // suggestion is left. If neither names one, the user's choice remains.
    if (sugestao?.evento || sugerida?.evento) controles.evento.value = sugestao?.evento ?? MARCOS[0][0];
    nomearData();
    nota.textContent = sugestao?.nota ?? '';
    sugerida = sugestao;
  }
  if (sugestoes.length) {
    controles.peca.addEventListener('change', () =>
      sugerir(sugestoes.find(({ nome }) => nome === controles.peca.value)),
    );
  }
  guardado();
  // A date that was counted from other entries must not be taken for theirs.
  formulario.addEventListener('input', () => resultado.replaceChildren());

  // Fields not named here pass through as typed. The days arrive as text, so "15" becomes 15, and
  // the regime is the same for each request.
  function montar(): DadosDoPrazo {
    const { peca, dias, evento, ...digitados } = valores();
    return {
      ...digitados,
      dias: Number(dias),
      regime: 'cpc_uteis',
      evento: evento as DadosDoPrazo['evento'],
      titulo: peca || 'Prazo',
    };
  }
  function mostrar({ vencimento, alertas }: PrazoCalculado): void {
    // The comparison is strict: a deadline that ends today still reads "Vence em", one of
    // yesterday "Venceu em".
    const linha = el('p', vencimento < hoje() ? 'Venceu em ' : 'Vence em ', vencimento < hoje() ? 'mau' : '');
    linha.append(el('strong', fmtDate(vencimento)));
    const lista = el('ul', undefined, 'linhas');
    lista.append(...alertas.map((alerta) => el('li', alerta)));
    resultado.replaceChildren(linha, lista);
  }

  if (!procedimento) quadro.append(el('p', SO_DIAS_UTEIS, 'faixa'));
  quadro.append(el('p', NOTA, 'dica'), formulario, resultado);
  // Whoever may not change the lawsuit can still calculate, but gets an explanation instead of the
  // button that registers.
  if (!podeAlterar('processos', registro)) return quadro.append(el('p', comoAlterar('processos'), 'dica'));
  const mandar = criarEnvio();
  const gerar = btn(
    'Cadastrar este prazo',
    () => {
      // This button does not go through the form's own calculation, so the limits are checked
      // here: 731 days, for one, sends nothing.
      if (!formulario.checkValidity()) return;
      ocupar(gerar, async () => {
        const { calculo } = await mandar((chave) => vestorin.prazoGerar(id, montar(), chave));
        // `mostrar` replaces the whole result, so the confirmation has to be appended after it.
        mostrar(calculo);
        const vencido = calculo.vencimento < hoje() ? ', já vencido: confira as datas' : '';
        resultado.append(el('p', `Prazo cadastrado${vencido}. Ele está em Prazos e tarefas.`));
        guardado();
      });
    },
    'primary',
  );
  rodape.append(gerar);
};
