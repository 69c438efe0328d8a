/** Another way to know the days: counted one after the other by the lengths of the months, without the clock's help. */
interface DiaContado {
  data: string;
  /** 0 is Sunday. */
  semana: number;
}

const MESES = [31, 28, 31, 30, 31, 30, 31, 31, 30, 31, 30, 31];

const bissexto = (ano: number): boolean => (ano % 4 === 0 && ano % 100 !== 0) || ano % 400 === 0;

/** All days of the years from 2023 on, whose first day was a Sunday. */
export function contarDias(ultimoAno: number): DiaContado[] {
  const dias: DiaContado[] = [];
  for (let ano = 2023; ano <= ultimoAno; ano++) {
    for (const [mes, duracao] of MESES.entries()) {
      const ate = duracao + Number(mes === 1 && bissexto(ano));
      for (let dia = 1; dia <= ate; dia++) {
        const data = [ano, mes + 1, dia].map((parte) => String(parte).padStart(2, '0')).join('-');
        dias.push({ data, semana: dias.length % 7 });
      }
    }
  }
  return dias;
}
