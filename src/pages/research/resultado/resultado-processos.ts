import type { ProcessoConsolidado, ResumoConsulta } from '../../../shared/research/pesquisa.js';
import { btn, caixaDeMarcar, card, comDetalhe, el, vazio } from '../../base/elementos.js';
import { momento } from '../../base/formatos.js';
import { acts, addTD, tab } from '../../base/tabela.js';
import { dia, falhou, juntar } from '../textos.js';
import type { OpcoesResultado } from './pesquisa-resultado-ui.js';

const SO_O_ADVOGADO =
  'Muitas intimações citam só o advogado e não aparecem na busca por nome. Para não perder nenhuma, monitore o número do processo ou a OAB.';

function avisoDeHomonimos(cpf: string): HTMLElement {
  const aviso = el('p', undefined, 'faixa');
  const documento = cpf ? ` e, ao abrir no tribunal, se o documento da parte é o CPF ${cpf}` : '';
  const texto = el('span');
  texto.append(
    el('b', '⚠ Possíveis homônimos — confira antes de monitorar. '),
    `A busca por nome traz processos de TODAS as pessoas com esse nome. Confira partes, advogado, cidade e assunto de cada um${documento}.`,
  );
  aviso.append(texto);
  return aviso;
}

function conferencia({ conferidoNoTribunalEm, estatisticaDe, guardadoEm }: ProcessoConsolidado): string {
  if (conferidoNoTribunalEm) return `Tribunal conferido em ${momento(conferidoNoTribunalEm)}`;
  if (estatisticaDe) return `Estatística do CNJ de ${dia(estatisticaDe)}`;
  return guardadoEm ? `Dados guardados em ${momento(guardadoEm)}` : 'Sem conferência direta registrada';
}

/** What a row says after its number. A column of which no lawsuit has anything is left out. */
const COLUNAS: readonly (readonly [titulo: string, dizer: (processo: ProcessoConsolidado) => string | HTMLElement])[] =
  [
    [
      'Classe / tribunal',
      ({ classe, tribunal, orgao, graus }) => comDetalhe(classe, juntar([tribunal, orgao, graus.join(', ')])),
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
  const { aoAdicionar, aoAprofundar, aoAcompanhar, aoAbrirTribunal } = opcoes;
  const adicionar = () => {
    const escolhidos = resumo.processos.filter(({ numero }) => selecionados.has(numero));
    if (escolhidos.length) aoAdicionar?.(escolhidos);
  };
  const cartao = card(
    `Processos encontrados (${visiveis.length})`,
    ...(aoAdicionar && visiveis.length ? [btn('Adicionar selecionados à carteira', adicionar, '')] : []),
  );
  const porNome = resumo.tipo === 'nome' || resumo.tipo === 'cnpj';
  if (porNome) cartao.append(el('p', SO_O_ADVOGADO, 'dica'));
  if (!visiveis.length) {
    cartao.append(semProcessos(resumo, opcoes));
    return cartao;
  }
  if (porNome) cartao.append(avisoDeHomonimos(opcoes.cpfConferencia ?? ''));

  function celulaDoNumero(processo: ProcessoConsolidado): HTMLElement {
    const texto = el('b', processo.numeroFormatado || processo.numero, 'numero');
    if (!aoAdicionar) return texto;
    const { caixa, rotulo } = caixaDeMarcar(texto, selecionados.has(processo.numero));
    caixa.setAttribute('aria-label', `Selecionar ${processo.numero}`);
    caixa.addEventListener('change', () => selecionados[caixa.checked ? 'add' : 'delete'](processo.numero));
    return rotulo;
  }

  const acoesDe = (processo: ProcessoConsolidado) => [
    ...(aoAprofundar && resumo.tipo !== 'cnj'
      ? [['Aprofundar', () => aoAprofundar(processo.numeroFormatado || processo.numero)] as const]
      : []),
    ...(aoAcompanhar ? [['📌 Monitorar', () => aoAcompanhar(processo.numero, processo)] as const] : []),
    ...(aoAbrirTribunal ? [['Buscar no tribunal', () => aoAbrirTribunal(processo.numero, processo)] as const] : []),
  ];
  const comAcoes = Boolean(aoAprofundar || aoAcompanhar || aoAbrirTribunal);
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

/** Silence is never proof: says what the user may conclude. */
function semProcessos(resumo: ResumoConsulta, { aoAbrirTribunal }: OpcoesResultado): HTMLElement {
  const numero = resumo.identificador ?? '';
  const inteira = resumo.status && !falhou(resumo);
  const quadro = vazio(
    resumo.parcial
      ? 'Pesquisando…'
      : inteira
        ? 'Nenhum processo encontrado. Isso não comprova a inexistência de processos.'
        : 'Pesquisa incompleta: veja o aviso acima. Não é possível concluir que não existam processos.',
  );
  if (resumo.tipo !== 'cnj' || !aoAbrirTribunal) return quadro;
  quadro.append(btn('Buscar no tribunal', () => aoAbrirTribunal(numero)));
  if (numero.slice(13, 16) === '819') {
    quadro.append(btn('Buscar no PJe do TJRJ', () => aoAbrirTribunal(numero, { sistema: 'pje' })));
  }
  return quadro;
}
