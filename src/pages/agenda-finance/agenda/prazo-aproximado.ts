import { dataReal } from '../../../shared/datas.js';
import { fimDeSemana, isRecessoCpc, key, noDia, plus } from '../../../shared/dias.js';

/** Easter Sunday by the Gregorian computus of Meeus, Jones and Butcher. */
function pascoa(ano: number): Date {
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

/** The national holidays of a year, Good Friday among them. */
function feriados(ano: number): ReadonlySet<string> {
  const sextaFeiraSanta = plus(pascoa(ano), -2);
  return new Set([...FIXOS.map((data) => `${key(sextaFeiraSanta).slice(0, 4)}-${data}`), key(sextaFeiraSanta)]);
}

/** An estimate in business days that knows no court's calendar. */
function calcular(inicio: unknown, quantidade: unknown, { recessoCpc = true } = {}) {
  if (!dataReal(inicio)) throw new Error('Informe uma data válida');
  const dias = Number(quantidade);
  if (!Number.isInteger(dias) || dias < 1 || dias > 730) throw new Error('Informe de 1 a 730 dias');
  const porAno = new Map<number, ReadonlySet<string>>();
  let dia = noDia(inicio);
  for (let contados = 0; contados < dias; ) {
    dia = plus(dia);
    const ano = dia.getUTCFullYear();
    const nacionais = porAno.get(ano) ?? feriados(ano);
    porAno.set(ano, nacionais);
    if (!(fimDeSemana(dia) || nacionais.has(key(dia)) || (recessoCpc && isRecessoCpc(dia)))) contados++;
  }
  return {
    vencimento: key(dia),
    dias,
    aviso:
      'Data aproximada. Pode variar por feriados regionais, locais, suspensões de expediente, espécie de intimação e regras do tribunal. Confira a data oficial antes de cadastrar um prazo.',
  };
}

export const VestorinPrazoAproximado = Object.freeze({ calcular, feriados, pascoa });
