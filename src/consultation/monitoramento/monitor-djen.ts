import type { AcompanhamentoDjen, PassadaDjen } from '../../shared/consultation/monitoramento.js';
import { criarRelogio, emSequencia, umaPorVez } from '../../shared/passadas.js';
import type { Acompanhamentos } from './acompanhamento-local.js';
import type { LoteDeNovidades } from './alertas-djen.js';

interface Opcoes {
  acompanhamentos: Pick<Acompanhamentos, 'ler' | 'verificar'>;
  /** Stores alerts, and fails when the box can't be read or written. */
  registrar(lote: LoteDeNovidades): { criados: number };
  /** Runs before each pass: a pass whose news could not be kept asks the gazette for nothing. */
  antes(): void;
  agora?: () => Date;
  intervaloTickMs?: number;
  intervaloAlvoMs?: number;
  lotePorTick?: number;
  espacoEntreMs?: number;
}

/** Asks the gazette for the follow-ups that are due, a few at a time, while the application is open. */
export function criarMonitorDjen(opcoes: Opcoes) {
  const { acompanhamentos, registrar, antes, agora = () => new Date() } = opcoes;
  const { intervaloTickMs = 15 * 60_000, intervaloAlvoMs = 6 * 3_600_000 } = opcoes;
  const { lotePorTick = 4, espacoEntreMs = 8000 } = opcoes;

  /** When each was last tried in this run: those that keep failing must not hold up the others. */
  const tentativas = new Map<string, number>();
  let tentativa = 0;

  const vencido = ({ primeiraConsulta, ultimaConsultaEm }: AcompanhamentoDjen): boolean => {
    const idade = agora().getTime() - Date.parse(ultimaConsultaEm ?? '');
    // The computer's clock may have been ahead: a check in the future tells nothing.
    return primeiraConsulta || !(idade >= 0 && idade < intervaloAlvoMs);
  };

  const tick = umaPorVez(async (): Promise<PassadaDjen> => {
    antes();
    const passada = { verificados: 0, referencias: 0, novos: 0, falhas: 0 };
    const devidos = acompanhamentos
      .ler()
      .filter(vencido)
      .sort((a, b) => (tentativas.get(a.id) ?? 0) - (tentativas.get(b.id) ?? 0));

    await emSequencia(
      devidos.slice(0, lotePorTick),
      { pausaMs: espacoEntreMs, parado: relogio.parado },
      async (alvo) => {
        tentativas.set(alvo.id, ++tentativa);
        const origem = alvo.tipo === 'oab' ? `OAB ${alvo.valor}` : alvo.valor;
        try {
          const { primeiraConsulta } = await acompanhamentos.verificar(alvo.id, (novidades) => {
            passada.novos += registrar({ acompanhamentoId: alvo.id, origem, novidades }).criados;
          });
          passada.verificados++;
          if (primeiraConsulta) passada.referencias++;
        } catch {
          passada.falhas++;
        }
      },
    );
    return { ...passada, pendentes: acompanhamentos.ler().filter(vencido).length };
  });

  const relogio = criarRelogio({
    intervaloMs: intervaloTickMs,
    primeiraEmMs: 45_000,
    fazer: tick,
    aviso: 'Acompanhamentos do DJEN não verificados:',
  });
  return { tick, iniciar: relogio.iniciar, parar: relogio.parar };
}
