import { dentroDoAlcance, formatoDeData } from '../../shared/datas.js';
import { recusaDe } from '../../shared/recusa-de-campo.js';
import { documentosDe } from '../arquivos/repositorio.js';
import { dinheiro, texto, textoMantido } from './campos.js';
import type { Especie } from './especie.js';

/** An entry of the office's finance. */
export const financeiro: Especie<'financeiro'> = {
  campos: {
    descricao: texto,
    tipo: texto,
    valor: dinheiro,
    vencimento: texto,
    situacao: texto,
    categoria: texto,
    processoId: texto,
    observacoes: texto,
    grupoId: texto,
    numeroParcela: texto,
    totalParcelas: texto,
    valorTotal: texto,
    dataLiquidacao: texto,
    origem: textoMantido,
    referenciaBancaria: textoMantido,
  },
  obrigatorios: ['descricao', 'tipo', 'valor'],
  conferir(_pasta, registro) {
    const { tipo, situacao, vencimento } = registro;
    if (!['Receita', 'Despesa'].includes(tipo)) throw recusaDe('tipo', 'Tipo financeiro inválido');
    if (!['', 'Pendente', 'Recebido', 'Pago', 'Cancelado'].includes(situacao)) {
      throw recusaDe('situacao', 'Situação financeira inválida');
    }
    if (situacao === (tipo === 'Receita' ? 'Pago' : 'Recebido')) {
      throw recusaDe('situacao', 'Situação incompatível com tipo de lançamento');
    }
    if (vencimento && !(formatoDeData(vencimento) && dentroDoAlcance(vencimento))) {
      throw recusaDe('vencimento', 'Data de vencimento inválida');
    }
    return registro;
  },
  liberar(pasta, id) {
    const papeis = documentosDe(pasta, id);
    if (!papeis.length) return;
    throw new Error(
      `Lançamento com documentos anexados: a exclusão não é permitida, pois ninguém mais os acharia (${papeis.join(', ')}). Em vez de excluir, cancele-o.`,
    );
  },
};
