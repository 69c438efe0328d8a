/*
 * Describes how a finance entry is read, checked and protected from deletion. The fields pass
 * their readers first, conferir then judges type, situation and due date together, and liberar
 * holds back entries that have documents.
 */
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
    if (!['Receita', 'Despesa'].includes(tipo)) throw recusaDe('tipo', 'Escolha receita ou despesa');
    // An empty situation is allowed, as is an empty due date below.
    if (!['', 'Pendente', 'Recebido', 'Pago', 'Cancelado'].includes(situacao)) {
      throw recusaDe('situacao', 'Escolha a situação');
    }
    // Relies on the type check above, since whatever isn't Receita counts as an expense here. A
    // Receita marked Pago is refused, and so is a Despesa marked Recebido.
    if (situacao === (tipo === 'Receita' ? 'Pago' : 'Recebido')) {
      throw recusaDe('situacao', 'Receitas são recebidas; despesas, pagas');
    }
    if (vencimento && !(formatoDeData(vencimento) && dentroDoAlcance(vencimento))) {
      throw recusaDe('vencimento', 'Informe uma data válida');
    }
    return registro;
  },
  // Throws before excluir writes the list, so the entry stays.
  liberar(pasta, id) {
    const papeis = documentosDe(pasta, id);
    if (!papeis.length) return;
    throw new Error(
      `Este lançamento tem documentos anexados (${papeis.join(', ')}) e não pode ser excluído. Cancele-o.`,
    );
  },
};
