import { agoraIso } from '../../shared/datas.js';
import { somenteDigitos } from '../../shared/texto.js';
import type { Leitura } from '../leitura/resposta-da-leitura.js';
import type { FalhaDoRobo } from './falhas.js';
import { tjrj } from './tjrj.js';
import { type Meios, tjsp } from './tjsp.js';

const ROBOS = { tjrj, tjsp };
type TribunalComRobo = keyof typeof ROBOS;

/** Rio's court asks for a verification at every search; no robot answers one. */
const SEM_ROBO_HTTP: readonly TribunalComRobo[] = ['tjrj'];

/** The court whose robot knows a lawsuit's number: only those of the states, segment 8, have one. */
function tribunalDoNumero(numero: string): TribunalComRobo | null {
  const [, tribunal] = /^\d{13}8(\d{2})\d{4}$/.exec(somenteDigitos(numero)) ?? [];
  return tribunal === '26' ? 'tjsp' : tribunal === '19' ? 'tjrj' : null;
}

export function disponivelPara(numero: string): boolean {
  const tribunal = tribunalDoNumero(numero);
  return tribunal !== null && !SEM_ROBO_HTTP.includes(tribunal);
}

const semRobo = (tribunal: TribunalComRobo | null): FalhaDoRobo =>
  Object.assign(
    new Error(
      tribunal
        ? 'O TJRJ sempre pede verificação: o Vestorin monitora o processo pelo DJEN.'
        : 'O Vestorin não lê este tribunal sozinho.',
    ),
    { semRobo: true as const },
  );

/** Reads one lawsuit in its court's public consultation without a window; stops wherever the court asks for a person. */
export async function consultar(numero: string, meios: Meios): Promise<Leitura> {
  const tribunal = tribunalDoNumero(numero);
  if (!tribunal || SEM_ROBO_HTTP.includes(tribunal)) throw semRobo(tribunal);
  const leitura = await ROBOS[tribunal](somenteDigitos(numero), meios);
  const consultadoEm = agoraIso();
  return { ...leitura, itens: leitura.itens.map((item) => ({ ...item, oficial: true, consultadoEm })) };
}
