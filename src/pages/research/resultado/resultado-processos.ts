/*
 * Draws the table of lawsuits that a search found, or says why it is empty. The columns are chosen
 * from what the visible lawsuits have to say, and the actions from the callbacks that the caller
 * passes in `opcoes`. Ticks live in the caller's `selecionados`, which the boxes change in place
 * and the register button reads.
 */
import { nomeDaInstancia } from '../../../shared/research/instancia.js';
import type { ProcessoConsolidado, ResumoConsulta } from '../../../shared/research/pesquisa.js';
import { comparavel } from '../../base/busca.js';
import { btn, caixaDeMarcar, card, comDetalhe, el, vazio } from '../../base/elementos.js';
import { momento } from '../../base/formatos.js';
import { tentar } from '../../base/mensagens.js';
import { acts, addTD, tab } from '../../base/tabela.js';
import { dia, faixa, juntar } from '../textos.js';
import { semAchados } from './alcance.js';
import type { OpcoesResultado } from './pesquisa-resultado-ui.js';

/** A team's server follows the lawsuits that were entered there, and no registration: its members search for that one. */
const soOAdvogado = (monitora: boolean): string =>
  `Intimações que citam só o advogado não aparecem na busca por nome: ${monitora ? 'monitore' : 'pesquise'} também a OAB.`;

function avisoDeHomonimos(cpf: string, monitora: boolean): HTMLElement {
  // An empty CPF makes this an empty text, so the sentence closes without the clause.
  const documento = cpf && `, e se o CPF é ${cpf},`;
  return faixa(`Pode haver homônimos: confira as partes${documento} antes de ${monitora ? 'monitorar' : 'cadastrar'}.`);
}

function conferencia({ conferidoNoTribunalEm, estatisticaDe, guardadoEm }: ProcessoConsolidado): string {
  // The strongest evidence wins: a check at the court, then the date of the statistics, then the
  // date of the kept data. Only one of them is told.
  if (conferidoNoTribunalEm) return `Tribunal conferido em ${momento(conferidoNoTribunalEm)}`;
  if (estatisticaDe) return `Estatística do CNJ de ${dia(estatisticaDe)}`;
  return guardadoEm ? `Dados guardados em ${momento(guardadoEm)}` : '';
}

const PARTES_A_VISTA = 3;

/** The parties, those first who bear the name that was looked for: they tell a namesake. */
export function partesEmOrdem(partes: readonly string[], procurado: string): string {
  // Each party scores the words of the searched name that it contains as whole words. For "Maria
  // da Silva", a party of that name scores 3, "João da Silva" 2 and "Banco Central" 0.
  const nomes = comparavel(procurado).split(' ');
  const iguais = (parte: string) => {
    const palavras = comparavel(parte).split(' ');
    return nomes.filter((nome) => palavras.includes(nome)).length;
  };
  // The sort is stable, so parties with equal scores keep the order of the source.
  const naOrdem = partes.toSorted((a, b) => iguais(b) - iguais(a));
  // Five parties give three names "e mais 2"; with three or fewer nothing is added.
  const resto = naOrdem.length - PARTES_A_VISTA;
  const aVista = naOrdem.slice(0, PARTES_A_VISTA).join('; ');
  return resto > 0 ? `${aVista} e mais ${resto}` : aVista;
}

/** What a row says after its number. A column of which no lawsuit has anything is left out. */
const COLUNAS: readonly (readonly [titulo: string, dizer: (processo: ProcessoConsolidado) => string | HTMLElement])[] =
  [
    [
      'Classe',
      ({ classe, tribunal, orgao, graus }) =>
        comDetalhe(classe, juntar([tribunal, orgao, graus.map(nomeDaInstancia).join(', ')])),
    ],
    ['Última movimentação', ({ ultimaMovimentacao: ultima }) => juntar([dia(ultima?.data), ultima?.nome], ' — ')],
    [
      'Publicações',
      ({ publicacoes, ultimaPublicacao }) => (publicacoes ? `${publicacoes} (última ${dia(ultimaPublicacao)})` : ''),
    ],
    ['Atualização', conferencia],
  ];

/** The lawsuits of a result. `selecionados` holds the numbers that the user ticked. */
export function cartaoDeProcessos(
  resumo: ResumoConsulta,
  visiveis: readonly ProcessoConsolidado[],
  selecionados: Set<string>,
  opcoes: OpcoesResultado,
): HTMLElement {
  const { aoAdicionar, aoAprofundar, aoAcompanhar, aoAbrirTribunal, abrirCadastrado } = opcoes;
  const adicionar = () => {
    // Chosen from the whole result, not from `visiveis`: a lawsuit ticked before a filter hid it
    // is still registered.
    const escolhidos = resumo.processos.filter(({ numero }) => selecionados.has(numero));
    // Throwing stops before `aoAdicionar`; the click runs this through `tentar`, which takes the
    // error.
    if (!escolhidos.length) throw new Error('Marque ao menos um processo.');
    aoAdicionar?.(escolhidos);
  };
  const cartao = card(
    `Processos encontrados (${visiveis.length})`,
    ...(aoAdicionar && visiveis.length ? [btn('Cadastrar selecionados', () => tentar(adicionar), '')] : []),
  );
  // A search by company number counts as one by name, so both notices apply to it as well.
  const porNome = resumo.tipo === 'nome' || resumo.tipo === 'cnpj';
  if (porNome) cartao.append(el('p', soOAdvogado(Boolean(aoAcompanhar)), 'dica'));
  if (!visiveis.length) {
    cartao.append(semProcessos(resumo, opcoes));
    return cartao;
  }
  // Comes after the return for an empty list, since without rows there are no parties to check.
  if (porNome) cartao.append(avisoDeHomonimos(opcoes.cpfConferencia ?? '', Boolean(aoAcompanhar)));

  function celulaDoNumero(processo: ProcessoConsolidado): HTMLElement {
    const numero = el('b', processo.numeroFormatado || processo.numero, 'numero com-traco');
    // The company's registered name, where there is one, goes before what was typed: after a
    // search by CNPJ it is the name that the parties can bear.
    const texto = comDetalhe(
      numero,
      partesEmOrdem(processo.partes, resumo.cadastro?.razaoSocial ?? opcoes.procurado ?? ''),
    );
    // Only registering uses the ticks, so without `aoAdicionar` the number stands without a box.
    if (!aoAdicionar) return texto;
    const { caixa, rotulo } = caixaDeMarcar(texto, selecionados.has(processo.numero));
    caixa.setAttribute('aria-label', `Selecionar ${processo.numero}`);
    // The set belongs to the caller and outlives this card, so when the table is drawn again each
    // box starts from it with its tick.
    caixa.addEventListener('change', () => selecionados[caixa.checked ? 'add' : 'delete'](processo.numero));
    return rotulo;
  }

  /** The office's own are followed already: whoever has read their publications goes on in the lawsuit. */
  function seguir(processo: ProcessoConsolidado) {
    const { numero } = processo;
    // A lawsuit already registered offers opening in place of monitoring, never both.
    const abrir = abrirCadastrado?.(numero);
    if (abrir) return [['Abrir processo', abrir] as const];
    return aoAcompanhar ? [['Monitorar', () => aoAcompanhar(numero, processo)] as const] : [];
  }
  // A search by `cnj` leaves out "Aprofundar", which would only search for the same number again.
  const acoesDe = (processo: ProcessoConsolidado) => [
    ...(aoAprofundar && resumo.tipo !== 'cnj'
      ? [['Aprofundar', () => aoAprofundar(processo.numeroFormatado || processo.numero)] as const]
      : []),
    ...seguir(processo),
    ...(aoAbrirTribunal ? [['Buscar no tribunal', () => aoAbrirTribunal(processo.numero, processo)] as const] : []),
  ];
  const comAcoes = Boolean(aoAprofundar || aoAcompanhar || aoAbrirTribunal || abrirCadastrado);
  // A column stays if at least one visible lawsuit gives it something. Headings and cells both
  // follow this filtered list, so they keep in step.
  const colunas = COLUNAS.filter(([, dizer]) => visiveis.some(dizer));
  const titulos = ['Número', ...colunas.map(([titulo]) => titulo), ...(comAcoes ? ['Ações'] : [])];
  cartao.append(
    tab(titulos, visiveis, (linha, processo) => {
      addTD(linha, celulaDoNumero(processo));
      for (const [, dizer] of colunas) addTD(linha, dizer(processo));
      if (comAcoes) acts(linha, acoesDe(processo));
    }),
  );
  return cartao;
}

function semProcessos(resumo: ResumoConsulta, { aoAbrirTribunal }: OpcoesResultado): HTMLElement {
  // Lawsuits exist but none is visible, so the filter is the cause and not the search.
  if (resumo.processos.length) return vazio('Nenhum processo corresponde ao filtro.');
  const numero = resumo.identificador ?? '';
  const quadro = vazio(semAchados(resumo));
  // Only a search by `cnj` has a lawsuit number to hand to the court.
  if (resumo.tipo !== 'cnj' || !aoAbrirTribunal) return quadro;
  quadro.append(btn('Buscar no tribunal', () => aoAbrirTribunal(numero)));
  // In the 20 digits of a CNJ number, positions 13 to 15 hold the branch of justice and the court:
  // 00012347220248190001 gives 819, state justice in Rio de Janeiro. The slice counts on bare
  // digits; dots and dashes would shift it.
  if (numero.slice(13, 16) === '819') {
    quadro.append(btn('Buscar no PJe do TJRJ', () => aoAbrirTribunal(numero, { sistema: 'pje' })));
  }
  return quadro;
}
