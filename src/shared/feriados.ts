import { key, noDia, plus } from './dias.js';

/** Easter Sunday by the Gregorian computus of Meeus, Jones and Butcher. */
export function pascoa(ano: number): Date {
  const a = ano % 19;
  const b = Math.floor(ano / 100);
  const c = ano % 100;
  const d = Math.floor((b - Math.floor((b + 8) / 25) + 1) / 3);
  const h = (19 * a + b - Math.floor(b / 4) - d + 15) % 30;
  const l = (32 + 2 * (b % 4) + 2 * Math.floor(c / 4) - h - (c % 4)) % 7;
  const m = Math.floor((a + 11 * h + 22 * l) / 451);
  const diasDeMarco = h + l - 7 * m + 22;
  return plus(noDia(`${String(ano).padStart(4, '0')}-03-01`), diasDeMarco - 1);
}

const FIXOS = ['01-01', '04-21', '05-01', '09-07', '10-12', '11-02', '11-15', '11-20', '12-25'];

const porAno = new Map<number, ReadonlySet<string>>();

/**
 * The national holidays of a year, Good Friday among them. Carnival, Maundy Thursday and Corpus Christi are none, though
 * nearly every court is closed then.
 */
export function feriadosNacionais(ano: number): ReadonlySet<string> {
  const conhecidos = porAno.get(ano);
  if (conhecidos) return conhecidos;
  const sextaFeiraSanta = key(plus(pascoa(ano), -2));
  const feriados = new Set([...FIXOS.map((data) => `${sextaFeiraSanta.slice(0, 4)}-${data}`), sextaFeiraSanta]);
  porAno.set(ano, feriados);
  return feriados;
}

const emNumeros = new Map<number, ReadonlySet<number>>();

/** The same of one day, without writing it out: a count of deadlines asks for thousands. */
export function eFeriadoNacional(dia: Date): boolean {
  const ano = dia.getUTCFullYear();
  const doAno = emNumeros.get(ano) ?? new Set(Array.from(feriadosNacionais(ano), (data) => noDia(data).getTime()));
  emNumeros.set(ano, doAno);
  return doAno.has(dia.getTime());
}
