/*
 * Builds the hours card of a lawsuit and the form through which time is recorded. The stopwatch
 * and the button for an entry by hand both lead to abrirRegistro, which saves through
 * vestorin.salvarTempo and then runs the callback it was given. Both callbacks end in listar,
 * which reads the entries again and refreshes the summary and the button, so the card shows what
 * was stored and not what was typed.
 */
import type { ApontamentoHoras } from '../../../shared/store/escritorio.js';
import type { Processo } from '../../../shared/store/processos.js';
import { type Campo, palavras } from '../../base/campos.js';
import { btn, card, el } from '../../base/elementos.js';
import { parseReais, plural } from '../../base/formatos.js';
import { abrirFormulario } from '../../base/formulario.js';
import { emPalavras, toast } from '../../base/mensagens.js';
import { nomeDe } from '../../panel/opcoes-do-escritorio.js';
import { abrirApontamentos, resumirHoras } from './apontamentos.js';
import { type CronometroProcesso, vestorinTimerCore } from './cronometro.js';
import { criarCronometro } from './cronometro-processo.js';

const { formato } = vestorinTimerCore;

type Chave = 'descricao' | 'minutos' | 'categoria' | 'valorHora' | 'faturavel';

const ATIVIDADES = palavras(
  'Análise documental',
  'Elaboração de peça',
  'Atendimento ao cliente',
  'Audiência',
  'Pesquisa jurídica',
  'Atividade jurídica',
  'Outra',
);
const DESCRICAO = { chave: 'descricao', rotulo: 'O que foi feito', colunas: 12, limite: 350 } as const;
/**
 * Shared by both forms. The texts of faturavel are also its values: abrirRegistro compares with
 * 'Faturável' on saving and writes the same words when it fills in the form, so they have to
 * change together.
 */
const COMUNS: readonly (Campo & { chave: Chave })[] = [
  { chave: 'categoria', rotulo: 'Tipo de atividade', opcoes: ATIVIDADES },
  { chave: 'faturavel', rotulo: 'Faturamento', opcoes: palavras('Faturável', 'Não faturável') },
  { chave: 'valorHora', rotulo: 'Valor por hora (opcional)', tipo: 'moeda' },
];
/** A stopwatch knows how long it was, and may leave the rest open. */
const A_MAO: readonly (Campo & { chave: Chave })[] = [
  { ...DESCRICAO, obrigatorio: true },
  { chave: 'minutos', rotulo: 'Minutos', obrigatorio: true },
  ...COMUNS,
];

/** The lawsuit, and whoever works on it. */
type Dono = Pick<Processo, 'id' | 'responsavelId'>;

/** Asks what some time was spent on: that of a stopwatch, or so many minutes. */
function abrirRegistro(
  { id: processoId, responsavelId }: Dono,
  aoSalvar: () => unknown,
  cronometro?: CronometroProcesso,
): void {
  const controles = abrirFormulario<Chave>(
    cronometro ? `Registrar ${formato(cronometro.acumulado)}` : 'Registrar horas',
    cronometro ? [DESCRICAO, ...COMUNS] : A_MAO,
    'Salvar',
    async (escritos) => {
      // A stopwatch hands over exact seconds, an entry by hand whole minutes: one that stands at
      // 2400 sends segundos 2400, the untouched form sends minutos 30.
      await vestorin.salvarTempo({
        processoId,
        // Whoever has left the office is still its lawyer by name.
        colaboradorId: nomeDe('colaboradores', responsavelId) && responsavelId,
        ...(cronometro ? { segundos: cronometro.acumulado } : { minutos: Number(escritos.minutos) }),
        descricao: escritos.descricao || 'Atividade acompanhada pelo cronômetro',
        categoria: escritos.categoria,
        valorHora: parseReais(escritos.valorHora),
        faturavel: escritos.faturavel === 'Faturável',
      });
      return async () => {
        // The list is read again before the message appears. listar handles its own failure, so a
        // list that can't be read doesn't keep the message away from hours that were saved.
        await aoSalvar();
        toast('Horas registradas.');
      };
    },
    cronometro
      ? {
          ...cronometro,
          categoria: cronometro.categoria || undefined,
          faturavel: cronometro.faturavel ? 'Faturável' : 'Não faturável',
        }
      : { minutos: '30' },
  );
  // Only the form by hand has a field for minutes; 1440 of them are one day, the same limit as the
  // stopwatch has.
  if (!cronometro) Object.assign(controles.minutos, { type: 'number', min: '1', max: '1440', step: '1' });
}

/** The hours of a lawsuit: its stopwatch, an entry by hand, and what was entered before. */
function initDetails(processo: Dono): HTMLElement {
  const { id } = processo;
  const aviso = el('p', undefined, 'sob-campo');
  aviso.setAttribute('role', 'status');
  const informar = (frase: string, erro = false): void => {
    aviso.textContent = frase;
    aviso.classList.toggle('erro', erro);
  };
  const { visor, controles } = criarCronometro({
    id,
    informar,
    registrar: (cronometro, guardado) =>
      abrirRegistro(
        processo,
        () => {
          // The stopwatch hears that its time is stored before the list is read again, and only
          // after salvarTempo has succeeded.
          guardado();
          return listar();
        },
        cronometro,
      ),
  });
  // Replaced by every successful listar. The button reads the variable when it is clicked, so it
  // opens the latest entries and not those from when the card was built.
  let apontamentos: readonly ApontamentoHoras[] = [];
  const resumo = el('p', undefined, 'numero');
  const ver = btn('', () => abrirApontamentos(apontamentos));
  const caminhos = el('div', undefined, 'caminhos');
  caminhos.append(
    btn('Registrar à mão', () => abrirRegistro(processo, listar)),
    ver,
  );

  async function listar(): Promise<void> {
    try {
      apontamentos = (await vestorin.listarTempos()).filter(({ processoId }) => processoId === id);
      resumo.textContent = apontamentos.length ? resumirHoras(apontamentos) : 'Nenhuma hora registrada.';
      ver.textContent = `Ver ${plural(apontamentos.length, 'registro', 'registros')}`;
      ver.hidden = !apontamentos.length;
    } catch (erro) {
      // The reason takes the place of the summary. If the reading itself failed, apontamentos and
      // the button stay as they were.
      resumo.textContent = emPalavras(erro);
    }
  }

  const quadro = card('Horas', controles);
  quadro.classList.add('horas');
  quadro.append(visor, aviso, resumo, caminhos);
  // Not awaited: the card is returned at once and its summary fills in when the entries arrive.
  listar();
  return quadro;
}

export const vestorinTimesheet = Object.freeze({ initDetails });
