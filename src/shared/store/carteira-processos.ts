import { centavos, emReais } from '../dinheiro.js';
import { minusculas } from '../texto.js';
import { criarNomesDeAreas } from './areas.js';
import type { Processo } from './processos.js';

/** How likely a lawsuit is to be lost. */
export const RISCOS = ['Provável', 'Possível', 'Remota'];
const SEM_RISCO = 'Não classificado';

interface Grupo {
  quantidade: number;
  valorCausa: number;
  honorariosPrevistos: number;
}

function agrupar(processos: readonly Processo[], nomeDe: (processo: Processo) => string, nomes: string[] = []) {
  const criar = (): Grupo => ({ quantidade: 0, valorCausa: 0, honorariosPrevistos: 0 });
  const grupos = new Map(nomes.map((nome) => [nome, criar()]));
  for (const processo of processos) {
    const nome = nomeDe(processo);
    const grupo = grupos.get(nome) ?? criar();
    grupos.set(nome, grupo);
    const valor = centavos(processo.valorCausa);
    grupo.quantidade++;
    grupo.valorCausa += valor;
    grupo.honorariosPrevistos += Math.round((valor * (Number(processo.percentualHonorarios) || 0)) / 100);
  }
  return [...grupos].map(([nome, { quantidade, valorCausa, honorariosPrevistos }]) => ({
    nome,
    quantidade,
    valorCausa: emReais(valorCausa),
    honorariosPrevistos: emReais(honorariosPrevistos),
  }));
}

/** Other systems have words of their own for a lawsuit that is over. */
export const ativo = ({ status }: Processo): boolean => !/arquiv|encerr|baixad|finaliz/.test(minusculas(status));

/** What is at stake in the lawsuits of the office: by the risk of losing them, by area and by status. */
export function carteiraProcessos(processos: readonly Processo[] = []) {
  const [todos] = agrupar(processos, () => '', ['']);
  const areaDe = criarNomesDeAreas();
  const porRisco = agrupar(processos, ({ riscoPerda }) => (RISCOS.includes(riscoPerda) ? riscoPerda : SEM_RISCO), [
    ...RISCOS,
    SEM_RISCO,
  ]);
  return {
    total: processos.length,
    ativos: processos.filter(ativo).length,
    valorCausa: todos!.valorCausa,
    honorariosPrevistos: todos!.honorariosPrevistos,
    porRisco: porRisco.map(({ nome: risco, quantidade, valorCausa }) => ({ risco, quantidade, valorCausa })),
    /** The law of accounting sets aside what will probably be lost, and only mentions what may be. */
    provisaoSugerida: porRisco[0]!.valorCausa,
    passivoContingente: porRisco[1]!.valorCausa,
    porArea: agrupar(processos, ({ area }) => areaDe(area) || 'Sem área')
      .map(({ nome: area, ...grupo }) => ({ area, ...grupo }))
      .sort((a, b) => b.valorCausa - a.valorCausa),
    porStatus: agrupar(processos, ({ status }) => status || 'Sem situação')
      .map(({ nome: status, quantidade }) => ({ status, quantidade }))
      .sort((a, b) => b.quantidade - a.quantidade),
  };
}
