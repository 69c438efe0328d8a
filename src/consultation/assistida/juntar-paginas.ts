import type { ConsultaPendente } from '../../shared/consultation/consulta-tribunal.js';
import { type Leitura, SEM_MOVIMENTOS } from '../leitura/resposta-da-leitura.js';

// A lawsuit keeps its number when it moves to another system or goes up on appeal: its acts stand on two pages then.

/** Two pages of one lawsuit as one reading. Whoever takes it in has court, class and parties of the last item. */
export function juntarPaginas<L extends Leitura>(uma: L, outra: L): L {
  const [principal, demais] = outra.itens[0]?.grau ? [uma, outra] : [outra, uma];
  // Beside an appeal's page the first degree's says which one it is.
  const grau = demais.itens[0]?.grau && 'G1';
  // What the second page doesn't have is still missing, unless it is the first one, and was read whole.
  const [lida] = uma.itens;
  const { continua, falta } = outra.continua === '2g' && lida?.grau && !lida.leituraResumo ? {} : outra;
  const semMovimentos = uma.semMovimentos ?? outra.semMovimentos;
  const aindaFalta = falta ?? (semMovimentos && SEM_MOVIMENTOS.falta);
  return {
    ...principal,
    itens: [...demais.itens, ...principal.itens.map((item) => (grau ? { ...item, grau } : item))],
    processos: [...principal.processos, ...demais.processos],
    avisos: [...new Set([...uma.avisos, ...outra.avisos])],
    detalhe: `${uma.detalhe} ${outra.detalhe}`,
    continua,
    falta: aindaFalta && { ...aindaFalta, emParte: true },
    // One of them has shown what happened.
    semMovimentos: uma.semMovimentos && outra.semMovimentos,
  };
}

/** A reading whose other page asks for the lawyer, and says so. */
export function comPendencia<L extends Leitura>(leitura: L, pendente: ConsultaPendente['pendente']): L {
  if (!leitura.falta || pendente === 'falhou') return leitura;
  const pedido = pendente === 'login' ? 'login' : 'verificação';
  const motivo = `${leitura.falta.motivo} O site pediu ${pedido}: use “Atualizar pelo tribunal”.`;
  return { ...leitura, falta: { ...leitura.falta, tipo: 'verificacao', motivo } };
}
