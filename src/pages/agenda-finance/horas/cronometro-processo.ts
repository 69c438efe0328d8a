import { Trash2 } from 'lucide';
import { confirmar } from '../../base/dialogo.js';
import { btn, btnIcone, el } from '../../base/elementos.js';
import { type CronometroProcesso, vestorinTimerCore } from './cronometro.js';
import { darSinal, gravarCronometros, lerCronometros, pausarInterrompidos } from './cronometros.js';

const { formato, iniciar, LIMITE, pausar, pausarOutros, segundos } = vestorinTimerCore;

/** Longer without a look at the clock, and the computer has slept: covered pages still look once a minute. */
const SONO = 3 * 60_000;
/** Less than that, and the two clocks only differ in their pace. */
const SALTO = 2_000;
/** Which stopwatch a page has paused by going, and when: whoever comes back reads it there. */
const SAIDA = 'vestorin-cronometro-pausado';
const HORA = new Intl.DateTimeFormat('pt-BR', { hour: '2-digit', minute: '2-digit' });

/** What the work was is asked once it is done. */
const NOVO = { acumulado: 0, ativo: false, inicio: null, categoria: '', valorHora: 0, faturavel: true, descricao: '' };

interface Opcoes {
  /** The lawsuit. */
  id: string;
  informar(frase: string, erro?: boolean): void;
  /** Asks what the time was spent on; the stopwatch is gone once that is kept. */
  registrar(cronometro: CronometroProcesso, guardado: () => void): void;
}

/** The stopwatch of a lawsuit. Starting it pauses every other one, and leaving its page pauses it. */
export function criarCronometro({ id, informar, registrar }: Opcoes): { visor: HTMLElement; controles: HTMLElement } {
  const meu = (): CronometroProcesso | undefined => lerCronometros()[id];
  const guardar = (cronometro: CronometroProcesso) => gravarCronometros({ ...lerCronometros(), [id]: cronometro });
  function remover(): void {
    const { [id]: _meu, ...outros } = lerCronometros();
    gravarCronometros(outros);
  }

  let vistoEm = Date.now();
  /** By the clock that nobody sets. */
  let corridoAte = performance.now();
  /**
   * While the computer sleeps the clock goes on, and nobody works: the time until then counts. A clock that was put right
   * takes the start of the run along. Put forward by long, it looks like sleep, during which many computers stop the other.
   */
  function descontarSaltos(): void {
    const antes = vistoEm;
    const corrido = performance.now() - corridoAte;
    vistoEm = Date.now();
    corridoAte += corrido;
    const salto = vistoEm - antes - corrido;
    const cronometro = meu();
    if (!cronometro?.ativo) return;
    if (vistoEm - antes >= SONO) {
      guardar(pausar(cronometro, antes));
      const acertado = salto >= SONO ? ' ou o relógio foi adiantado' : '';
      informar(`Pausado às ${HORA.format(antes)}, quando o computador entrou em repouso${acertado}.`);
    } else if (Math.abs(salto) >= SALTO) guardar({ ...cronometro, inicio: cronometro.inicio! + salto });
  }

  function comecar(): void {
    const antes = lerCronometros();
    const todos = pausarOutros(antes, id);
    const cronometro = todos[id] ?? { id, ...NOVO };
    if (segundos(cronometro) >= LIMITE) {
      informar('O cronômetro chegou a 24 horas. Registre-as antes de continuar.', true);
      return;
    }
    gravarCronometros({ ...todos, [id]: iniciar(cronometro) });
    const outro = Object.values(antes).some((um) => um.ativo && um.id !== id);
    informar(outro ? 'O cronômetro do outro processo foi pausado.' : '');
  }

  function parar(): void {
    const cronometro = meu();
    if (cronometro?.ativo) guardar(pausar(cronometro));
  }

  function finalizar(): void {
    // The time is fixed now, whatever becomes of the entry.
    const cronometro = pausar(meu()!);
    guardar(cronometro);
    registrar(cronometro, () => {
      remover();
      atualizar();
    });
  }

  async function descartar(): Promise<void> {
    const pergunta = `Descartar ${formato(segundos(meu()))} sem registrar?`;
    if (await confirmar(pergunta, 'Descartar', 'danger')) remover();
  }

  const visor = el('p', undefined, 'cronometro');
  const tempo = el('strong', undefined, 'numero');
  const estado = el('span', undefined, 'dica');
  visor.append(tempo, estado);
  const aoClicar = (acao: () => unknown) => async () => {
    descontarSaltos();
    informar('');
    await acao();
    atualizar();
    // What was pressed may be gone now.
    const foco = document.activeElement as HTMLElement;
    if (foco === document.body || foco.hidden) (botoes.iniciar.hidden ? botoes.pausar : botoes.iniciar).focus();
  };
  const botoes = {
    iniciar: btn('', aoClicar(comecar), ''),
    pausar: btn('Pausar', aoClicar(parar), ''),
    finalizar: btn('Registrar', aoClicar(finalizar), ''),
    descartar: btnIcone(Trash2, 'Descartar', aoClicar(descartar)),
  };

  function atualizar(): void {
    descontarSaltos();
    const cronometro = meu();
    const total = segundos(cronometro);
    const ativo = Boolean(cronometro?.ativo);
    if (ativo) darSinal();
    visor.hidden = !cronometro;
    tempo.textContent = formato(total);
    estado.textContent = ativo ? 'contando' : 'pausado';
    botoes.iniciar.textContent = cronometro ? 'Retomar' : 'Iniciar';
    botoes.iniciar.hidden = ativo;
    botoes.pausar.hidden = !ativo;
    botoes.finalizar.hidden = total < 1;
    botoes.descartar.hidden = !cronometro || ativo;
  }

  let pausadoEm = 0;
  function aoSair(): void {
    descontarSaltos();
    const cronometro = meu();
    if (!cronometro?.ativo) return;
    guardar(pausar(cronometro));
    pausadoEm = Date.now();
    informar(`Pausado às ${HORA.format(pausadoEm)}, quando a janela foi minimizada.`);
  }
  document.addEventListener('visibilitychange', () => {
    if (document.hidden) aoSair();
    atualizar();
  });
  const saiu = (em: number) => informar(`Pausado às ${HORA.format(em)}, quando você saiu desta página.`);
  window.addEventListener('pagehide', () => {
    aoSair();
    // A page that goes is hidden too, some before and some after this.
    if (Date.now() - pausadoEm > 1_000) return;
    saiu(pausadoEm);
    sessionStorage.setItem(SAIDA, JSON.stringify([id, pausadoEm]));
  });
  const [qual, em] = JSON.parse(sessionStorage.getItem(SAIDA) ?? '[]');
  if (qual === id) {
    sessionStorage.removeItem(SAIDA);
    if (meu()) saiu(em);
  }

  if (pausarInterrompidos().includes(id)) {
    informar('O Vestorin foi encerrado com este cronômetro ligado. O tempo até o encerramento foi mantido.');
  }
  setInterval(atualizar, 1000);
  atualizar();
  const controles = el('div', undefined, 'botoes');
  controles.append(...Object.values(botoes));
  return { visor, controles };
}
