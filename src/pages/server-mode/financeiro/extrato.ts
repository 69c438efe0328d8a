import { dataReal } from '../../../shared/datas.js';
import { type LinhaDoExtrato, MAIOR_EXTRATO, type TipoProfissional } from '../../../shared/server/livro-caixa.js';
import { semAcentos } from '../../../shared/texto.js';

/** Centavos of an amount as banks write it: what follows the last sign is cents when it has one or two digits. */
function lerValor(texto: string): number {
  const [, reais = '', decimais = ''] = /^(?:R\$\s*)?([\d.]*?)(?:[.,](\d{1,2}))?$/.exec(texto) ?? [];
  return Number(reais.replaceAll('.', '')) * 100 + Number(decimais.padEnd(2, '0'));
}

/** As people and banks name the two ways of money. */
const TIPOS: Readonly<Record<string, TipoProfissional>> = {
  '': 'receita',
  receita: 'receita',
  credito: 'receita',
  c: 'receita',
  despesa: 'despesa',
  debito: 'despesa',
  d: 'despesa',
};

function lerLinha(linha: string): LinhaDoExtrato {
  const [data = '', valor = '', tipo = ''] = linha.split(';').map((campo) => campo.trim());
  const dia = data.replace(/^(\d{2})\/(\d{2})\/(\d{4})$/, '$3-$2-$1');
  if (dia && !dataReal(dia)) throw new Error('Informe uma data válida, como 05/11/2026.');
  const valorCentavos = lerValor(valor);
  if (!valorCentavos) throw new Error('Informe um valor maior que zero.');
  const lido = TIPOS[semAcentos(tipo)];
  if (!lido) throw new Error(`“${tipo}” não diz se o dinheiro entrou ou saiu. Escreva receita ou despesa.`);
  return { data: dia, valorCentavos, tipo: lido };
}

/** The lines of a pasted statement, each data;valor;tipo. The first that can't be read is named. */
export function lerExtrato(texto: string): LinhaDoExtrato[] {
  const lidas = texto.split('\n').flatMap((linha, indice) => {
    if (!linha.trim()) return [];
    try {
      return [lerLinha(linha)];
    } catch (erro) {
      throw new Error(`Linha ${indice + 1} do extrato: ${(erro as Error).message}`);
    }
  });
  if (!lidas.length) throw new Error('Cole ao menos uma linha do extrato.');
  if (lidas.length > MAIOR_EXTRATO) throw new Error(`Cole no máximo ${MAIOR_EXTRATO} linhas por vez.`);
  return lidas;
}
