import type { AcompanhamentoDjen, PassadaDjen } from '../../shared/consultation/monitoramento.js';
import { criarRelogio, emSequencia, emVoltas, umaPorVez } from '../../shared/passadas.js';
import { ordemDeTexto } from '../../shared/texto.js';
import type { Acompanhamentos } from './acompanhamento-local.js';

interface Opcoes {
  acompanhamentos: Pick<Acompanhamentos, 'ler' | 'verificar'>;
  agora?: () => Date;
  intervaloTickMs?: number;
  intervaloAlvoMs?: number;
  lotePorTick?: number;
  espacoEntreMs?: number;
}

/** Asks the gazette for the follow-ups that are due, a few at a time, while the application is open. */
export function criarMonitorDjen(opcoes: Opcoes) {
  const { acompanhamentos, agora = () => new Date() } = opcoes;
  const { intervaloTickMs = 15 * 60_000, intervaloAlvoMs = 6 * 3_600_000 } = opcoes;
  const { lotePorTick = 4, espacoEntreMs = 8000 } = opcoes;

  const vencido = ({ primeiraConsulta, ultimaConsultaEm }: AcompanhamentoDjen): boolean => {
    const idade = agora().getTime() - Date.parse(ultimaConsultaEm ?? '');
    // The computer's clock may have been ahead: a check in the future tells nothing.
    return primeiraConsulta || !(idade >= 0 && idade < intervaloAlvoMs);
  };

  /**
   * Lawyers first, since their publications are those of many lawsuits; then whoever was asked longest ago. Those that keep
   * failing go behind the others.
   */
  function naOrdem(acompanhados: readonly AcompanhamentoDjen[]): AcompanhamentoDjen[] {
    const hoje = agora().toISOString();
    const vez = ({ tipo, tentadoEm, ultimaConsultaEm }: AcompanhamentoDjen) => {
      const em = tentadoEm ?? ultimaConsultaEm ?? '';
      return `${tipo === 'oab' ? 1 : 2} ${em <= hoje ? em : ''}`;
    };
    return acompanhados.toSorted((a, b) => ordemDeTexto(vez(a), vez(b)));
  }

  const tick = umaPorVez(async (): Promise<PassadaDjen> => {
    const passada = { verificados: 0, referencias: 0, novos: 0, falhas: 0 };
    const devidos = naOrdem(acompanhamentos.ler().filter(vencido));
    const espaco = { pausaMs: espacoEntreMs, parado: relogio.parado };
    await emSequencia(devidos.slice(0, lotePorTick), espaco, async ({ id }) => {
      try {
        const { primeiraConsulta, alertas } = await acompanhamentos.verificar(id);
        passada.verificados++;
        passada.novos += alertas;
        if (primeiraConsulta) passada.referencias++;
      } catch {
        passada.falhas++;
      }
    });
    return { ...passada, pendentes: acompanhamentos.ler().filter(vencido).length };
  });

  const relogio = criarRelogio({
    intervaloMs: intervaloTickMs,
    primeiraEmMs: 45_000,
    fazer: emVoltas(tick, {
      pausaMs: espacoEntreMs,
      parado: () => relogio.parado(),
      continua: ({ verificados, pendentes }) => verificados > 0 && pendentes > 0,
    }),
    aviso: 'Acompanhamentos do DJEN não verificados:',
  });
  return { tick, iniciar: relogio.iniciar, parar: relogio.parar };
}
