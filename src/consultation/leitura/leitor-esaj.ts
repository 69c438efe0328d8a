/*
 * Reads the e-SAJ screen of one lawsuit from the ids and classes of its elements, and falls back
 * on the general reader for what they don't give. interpretar checks the number asked for, gathers
 * the data, and compares the number on the screen with the expected one before the shared code
 * puts the reading together. A screen that isn't the lawsuit's ends in an error with a reason.
 * numeroDoEsaj also serves outside, to recognise an e-SAJ screen.
 */
import { formatar } from '../../shared/cnj.js';
import { somenteDigitos } from '../../shared/texto.js';
import { type Elemento, linkDentro, temClasse } from './arvore.js';
import type { Campo, Campos } from './campos.js';
import type { Captura } from './captura.js';
import { primeiraData } from './datas.js';
import { padrao } from './frases.js';
import { grauDaTela } from './grau.js';
import { lerTela } from './leitor-generico.js';
import { DO_ESAJ } from './mensagens.js';
import { movimentoDaLinha } from './movimentos.js';
import { numeroDe, semNumeros } from './numeros.js';
import { type Parte, rotuloPolo } from './partes.js';
import { umaLinha } from './privacidade-consulta.js';
import { erro, erroDaTela } from './recusas.js';
import { type Leitura, type Lido, montarLeitura, type OpcoesDeLeitura, type Recurso } from './resposta-da-leitura.js';
import { ofereceProcessos } from './sinais.js';
import { lerLinha, linhasDe, tabelasDe } from './tabelas.js';
import { linhaDe } from './texto.js';

/** The elements that hold a lawsuit's data, in first and in second degree. */
const CAMPOS: readonly (readonly [campo: Campo, ...ids: string[]])[] = [
  ['classe', 'classeProcesso'],
  ['assunto', 'assuntoProcesso'],
  ['foro', 'foroProcesso', 'secaoProcesso'],
  ['orgao', 'varaProcesso', 'orgaoJulgadorProcesso'],
  ['juiz', 'juizProcesso', 'relatorProcesso'],
  ['distribuicao', 'dataHoraDistribuicaoProcesso'],
  ['controle', 'numeroControleProcesso'],
  ['area', 'areaProcesso'],
  ['valorAcao', 'valorAcaoProcesso'],
  ['situacao', 'labelSituacaoProcesso', 'situacaoProcesso'],
];
/**
 * Rows are cut to these limits before they are read, so a title row among the incidents uses up
 * one of the 60. Parties and movements beyond the limit are still counted, for the notice of what
 * wasn't read.
 */
const MAXIMO = { partes: 80, movimentos: 600, recursos: 60, etiquetas: 12 };

/**
 * With several ids, the first matching element of the document wins, not the first id of the list.
 */
const porId = ({ elementos }: Captura, ...ids: string[]): Elemento | undefined =>
  elementos.find(({ atributos }) => atributos.id !== undefined && ids.includes(atributos.id));

/** An incident's own page has no fields for its class and number: they stand together in its title. */
const tituloDoIncidente = ({ elementos }: Captura): string =>
  elementos
    .filter((elemento) => temClasse(elemento, 'unj-larger'))
    .map((elemento) => linhaDe(elemento, 300))
    .find(numeroDe) ?? '';

/** The number of the lawsuit that an e-SAJ screen shows; empty on any other screen. */
export const numeroDoEsaj = (captura: Captura): string =>
  numeroDe(linhaDe(porId(captura, 'numeroProcesso'), 400) || tituloDoIncidente(captura));

/** The rows of a list that stands twice in the page: whole, though folded away, and in short. */
function linhasDaLista(captura: Captura, inteira: string, curta: string) {
  // A whole list that is present but has no rows counts as absent, and the short one is tried.
  for (const id of [inteira, curta]) {
    const lista = porId(captura, id);
    const linhas = lista ? linhasDe(lista) : [];
    if (linhas.length) return linhas;
  }
  return [];
}

function lerCampos(captura: Captura): Campos {
  const campos: Campos = {};
  for (const [campo, ...ids] of CAMPOS) {
    const valor = linhaDe(porId(captura, ...ids), 400);
    if (valor) campos[campo] = valor;
  }
  // "Cumprimento de sentença (1000111-22.2024.8.26.0100)" loses its number, then the empty
  // brackets, and leaves the class. It is used only when classeProcesso gave nothing.
  const titulo = umaLinha(semNumeros(tituloDoIncidente(captura)).replace(/\(\s*\)/, ''));
  if (!campos.classe && titulo) campos.classe = titulo;
  return campos;
}

function lerParte([polo = '', texto = '']: readonly string[]): Parte[] {
  // Cuts at line breaks, and also before "Advogado:" or the like within a line. The lookahead
  // leaves that word at the start of the next piece, where the pattern below needs it to recognise
  // a lawyer; pieces with another beginning are dropped.
  const [nome = '', ...linhas] = texto.split(/\n|\s(?=advogad[oa]s?\s*:)/i);
  if (!nome) return [];
  const nomes = linhas.flatMap((linha) => /^(?:advogad|defensor|procurador)[^:]*:\s*(.+)/i.exec(linha)?.[1] ?? []);
  // The page may name one twice.
  const advogados = [...new Set(nomes)];
  return [
    {
      polo: rotuloPolo(polo),
      poloOriginal: polo,
      nome: nome.slice(0, 200),
      advogados: advogados.slice(0, 15).map((advogado) => advogado.slice(0, 160)),
    },
  ];
}

const SEM_RECURSOS = padrao('não há (?:incidentes|[^\\n]{0,40}recursos)');
const TITULO_RECURSOS = padrao('incidentes|ações incidentais|recursos');

function lerRecursos(captura: Captura): Recurso[] {
  const [tabela] = tabelasDe(captura, TITULO_RECURSOS);
  return (tabela?.linhas ?? []).slice(0, MAXIMO.recursos).flatMap(({ elemento, celulas, cabecalho }) => {
    const texto = umaLinha(celulas.join(' '));
    if (cabecalho || /^n[ãa]o h[áa]/i.test(texto)) return [];
    const data = primeiraData(texto);
    // The date goes first, then the number and the brackets it leaves empty. Dashes and commas
    // left at either end are trimmed afterwards, and a row with nothing else gets a general name.
    const descricao = umaLinha(semNumeros(texto.replace(/\d{2}\/\d{2}\/\d{4}/, '')).replace(/\(\s*\)/g, ''));
    // The row's link is searched only when its text shows no number.
    const numero = numeroDe(texto) || numeroDe(linkDentro(captura.elementos, elemento));
    return [
      { data, descricao: descricao.replace(/^[-–,]\s*|\s*[-–,]$/g, '').slice(0, 200) || 'Incidente/recurso', numero },
    ];
  });
}

function lerEtiquetas({ elementos }: Captura, situacao: string | undefined): string[] {
  const marcas = elementos
    .filter((elemento) => temClasse(elemento, 'unj-tag'))
    .map((elemento) => linhaDe(elemento, 61));
  // The 61 characters asked for above are one more than allowed, so an overlong mark is dropped
  // instead of appearing cut short. The situation is added after the limit of 12, and the outer
  // Set removes it when a mark already says the same.
  const curtas = [...new Set(marcas)].filter((marca) => marca && marca.length <= 60);
  return [...new Set([...curtas.slice(0, MAXIMO.etiquetas), ...(situacao ? [situacao] : [])])];
}

/** What an e-SAJ lawsuit's screen shows; what its elements don't give is read as on any other court's screen. */
function ler(captura: Captura): Lido & { porTexto: boolean } {
  const linhasDePartes = linhasDaLista(captura, 'tableTodasPartes', 'tablePartesPrincipais');
  const linhas = linhasDaLista(captura, 'tabelaTodasMovimentacoes', 'tabelaUltimasMovimentacoes');
  const campos = lerCampos(captura);
  const recursos = lerRecursos(captura);
  const lido: Lido = {
    campos,
    assuntos: campos.assunto ? [campos.assunto] : [],
    etiquetas: lerEtiquetas(captura, campos.situacao),
    partes: linhasDePartes.slice(0, MAXIMO.partes).flatMap((linha) => lerParte(lerLinha(linha).celulas)),
    outrasPartes: Math.max(0, linhasDePartes.length - MAXIMO.partes),
    movimentos: linhas.slice(0, MAXIMO.movimentos).flatMap((linha) => movimentoDaLinha(lerLinha(linha))),
    total: linhas.length,
    recursos,
    semRecursos: !recursos.length && SEM_RECURSOS.test(captura.texto),
  };
  // The general reader runs only if the class, the parties or the movements are missing; gaps in
  // other fields alone don't call for it.
  if (campos.classe && lido.partes.length && lido.movimentos.length) return { ...lido, porTexto: false };

  // The elements' own fields override the general ones, while parties and movements are replaced
  // only when none were read. Movements bring their total along, because the count of unread ones
  // compares the two.
  const geral = lerTela(captura);
  const preenchido = {
    campos: { ...geral.campos, ...campos },
    partes: lido.partes.length ? lido.partes : geral.partes,
    ...(lido.movimentos.length ? {} : { movimentos: geral.movimentos, total: geral.total }),
  };
  // True only when the general reader really added something. The merged fields include those
  // already read, so a larger count means a new one.
  const porTexto =
    Object.keys(preenchido.campos).length > Object.keys(campos).length ||
    preenchido.partes.length > lido.partes.length ||
    (preenchido.movimentos?.length ?? 0) > 0;
  return { ...lido, ...preenchido, porTexto };
}

/** Reads the e-SAJ screen of one lawsuit, or fails with the reason why it isn't one. */
export function interpretar(numeroEsperado: string, captura: Captura, opcoes: OpcoesDeLeitura): Leitura {
  const numero = somenteDigitos(numeroEsperado);
  if (numero.length !== 20) throw erro(DO_ESAJ, 'numero');
  if (!captura.html.trim()) throw erro(DO_ESAJ, 'vazia');
  const sigla = opcoes.sigla?.toUpperCase() || 'TJSP';
  const pedido = formatar(numero);
  const lido = ler(captura);
  // The number in the first 6000 characters of text is a last resort, and isn't used where the
  // screen offers lawsuits to choose from: a list of results prints the same number without being
  // the lawsuit.
  const aberto = numeroDoEsaj(captura) || (ofereceProcessos(captura) ? '' : numeroDe(captura.texto.slice(0, 6000)));
  // A number alone doesn't make a lawsuit's screen; a class, a party or a movement must stand with
  // it.
  if (!aberto || !(lido.campos.classe || lido.partes.length || lido.movimentos.length)) {
    throw erroDaTela(DO_ESAJ, captura, { sigla, pedido });
  }
  if (aberto !== numero) throw erro(DO_ESAJ, 'outro_processo', { pedido, aberto: formatar(aberto) });

  const origem = {
    numero,
    sigla,
    fonte: `${sigla} — e-SAJ (consulta assistida)`,
    marca: { leituraPorTexto: lido.porTexto, ...grauDaTela(captura) },
    avisos: [],
    tela: 'Tela do processo lida no e-SAJ',
  };
  return montarLeitura(lido, origem, opcoes.identificar);
}
