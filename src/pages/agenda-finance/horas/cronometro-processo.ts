import { mensagemDe } from '../../../shared/texto.js';
import { confirmar } from '../../base/dialogo.js';
import { btn, el } from '../../base/elementos.js';
import { type CronometroProcesso, vestorinTimerCore } from './cronometro.js';
import { darSinal, gravarCronometros, lerCronometros, pausarInterrompidos } from './cronometros.js';

const { formato, iniciar, LIMITE, pausar, pausarOutros, segundos } = vestorinTimerCore;

/** Longer without a look at the clock, and the computer has slept: covered pages still look once a minute. */
const SONO = 3 * 60_000;
const HORA = new Intl.DateTimeFormat('pt-BR', { hour: '2-digit', minute: '2-digit' });

const DESCRICAO_PADRAO = 'Atividade acompanhada pelo cronômetro';

interface Opcoes {
  /** The lawsuit. */
  id: string;
  /** What the form beside it says of the work. */
  ler(): Pick<CronometroProcesso, 'categoria' | 'valorHora' | 'faturavel' | 'descricao'>;
  informar(frase: string, erro?: boolean): void;
  aoRegistrar(): Promise<void>;
}

/** The stopwatch of a lawsuit. Starting it pauses every other one, and leaving its page pauses it. */
export function criarCronometro({ id, ler, informar, aoRegistrar }: Opcoes): HTMLElement {
  let salvando = false;
  const meu = (): CronometroProcesso | undefined => lerCronometros()[id];
  const guardar = (cronometro: CronometroProcesso) => gravarCronometros({ ...lerCronometros(), [id]: cronometro });
  function remover(): void {
    const { [id]: _meu, ...outros } = lerCronometros();
    gravarCronometros(outros);
  }

  let vistoEm = Date.now();
  /** While the computer sleeps the clock goes on, and nobody works: the time until then counts. */
  function descontarSono(): void {
    const dormiuEm = vistoEm;
    vistoEm = Date.now();
    const cronometro = meu();
    if (!cronometro?.ativo || vistoEm - dormiuEm < SONO) return;
    guardar(pausar(cronometro, dormiuEm));
    informar(`Pausado às ${HORA.format(dormiuEm)}, quando o computador entrou em repouso.`);
  }

  function comecar(): void {
    const todos = pausarOutros(lerCronometros(), id);
    const cronometro = todos[id] ?? { id, acumulado: 0, ativo: false, inicio: null, ...ler() };
    if (segundos(cronometro) >= LIMITE) {
      informar('Limite de 24 horas atingido. Finalize a sessão antes de continuar.', true);
      return;
    }
    gravarCronometros({ ...todos, [id]: iniciar(cronometro) });
    informar('Cronômetro iniciado. Os demais processos foram pausados.');
  }

  function parar(): void {
    const cronometro = meu();
    if (!cronometro?.ativo) return;
    guardar(pausar(cronometro));
    informar('Cronômetro pausado.');
  }

  async function finalizar(): Promise<void> {
    // The time is fixed now, even if saving it fails.
    const cronometro = pausar(meu()!);
    const { acumulado, categoria, faturavel, valorHora } = cronometro;
    guardar(cronometro);
    salvando = true;
    atualizar();
    informar('Salvando o tempo deste processo...');
    try {
      const descricao = ler().descricao || cronometro.descricao || DESCRICAO_PADRAO;
      await vestorin.salvarTempo({
        processoId: id,
        colaboradorId: '',
        segundos: acumulado,
        descricao: descricao.slice(0, 350),
        categoria,
        faturavel,
        valorHora,
      });
      remover();
      informar(`Sessão registrada com sucesso: ${formato(acumulado)}.`);
      await aoRegistrar();
    } catch (erro) {
      informar(`Falha ao salvar. A sessão continua pausada para tentar novamente: ${mensagemDe(erro)}`, true);
    }
    salvando = false;
  }

  async function descartar(): Promise<void> {
    const pergunta = `Descartar ${formato(segundos(meu()))} sem registrar?`;
    if (!(await confirmar(pergunta, 'Descartar', 'danger'))) return;
    remover();
    informar('Cronômetro descartado.');
  }

  const visor = el('strong', undefined, 'numero');
  const estado = el('span', undefined, 'dica');
  const botao = (rotulo: string, acao: () => unknown, classe = '') =>
    btn(
      rotulo,
      async () => {
        descontarSono();
        await acao();
        atualizar();
        // What was pressed may rest now.
        if (document.activeElement === document.body)
          (botoes.iniciar.disabled ? botoes.pausar : botoes.iniciar).focus();
      },
      classe,
    );
  const botoes = {
    iniciar: botao('▶ Iniciar cronômetro', comecar, 'primary'),
    pausar: botao('Pausar', parar),
    finalizar: botao('Finalizar e registrar', finalizar),
    descartar: botao('Descartar', descartar, 'small danger'),
  };

  function atualizar(): void {
    descontarSono();
    const cronometro = meu();
    const total = segundos(cronometro);
    const ativo = Boolean(cronometro?.ativo);
    const pausado = Boolean(cronometro) && !ativo;
    if (ativo) darSinal();
    visor.textContent = `⏱ ${formato(total)}`;
    estado.textContent = ativo
      ? 'Em execução neste processo'
      : pausado
        ? 'Pausado — pronto para retomar ou finalizar'
        : 'Nenhum cronômetro iniciado neste processo';
    botoes.iniciar.textContent = pausado ? '▶ Retomar cronômetro' : '▶ Iniciar cronômetro';
    botoes.iniciar.disabled = ativo || salvando;
    botoes.pausar.disabled = !ativo || salvando;
    botoes.finalizar.disabled = total < 1 || salvando;
    botoes.descartar.hidden = !pausado || salvando;
  }

  function aoSair(): void {
    descontarSono();
    const cronometro = meu();
    if (!cronometro?.ativo) return;
    guardar(pausar(cronometro));
    informar(`Pausado às ${HORA.format(Date.now())}, quando a janela foi minimizada.`);
  }
  document.addEventListener('visibilitychange', () => {
    if (document.hidden) aoSair();
    atualizar();
  });
  window.addEventListener('pagehide', aoSair);

  if (pausarInterrompidos().includes(id)) {
    informar('O aplicativo foi encerrado com este cronômetro ligado. O tempo até o encerramento foi mantido.');
  }
  setInterval(atualizar, 1000);
  atualizar();
  const caixa = el('div', undefined, 'cronometro');
  const leitura = el('div');
  leitura.append(visor, estado);
  caixa.append(leitura, ...Object.values(botoes));
  return caixa;
}
