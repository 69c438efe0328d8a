/*
 * Turns the captured screen of one lawsuit into a reading without knowing which system drew it.
 * `lerTela` gathers labels, subjects, parties and movements and judges nothing; `interpretar`
 * decides whether they belong to the number asked for, and throws an error with a reason if not.
 * Its checks run from cheap to costly and their order matters: bad input, the public list with a
 * summary, a list to choose from, then the full reading and the comparison of numbers.
 * `numeroDaTela` uses the same gathering to tell which lawsuit is open when no number is known
 * beforehand. Tables are parsed once in `interpretar` and handed on.
 */
import { formatar } from '../../shared/cnj.js';
import { somenteDigitos } from '../../shared/texto.js';
import { assuntosDaTabela, camposPorRotulo } from './campos.js';
import type { Captura } from './captura.js';
import { primeiraData } from './datas.js';
import { grauDaTela } from './grau.js';
import { DE_QUALQUER_TRIBUNAL } from './mensagens.js';
import { doMaisNovo, movimento, movimentosDeTabelas, movimentosDeTexto, TITULO_MOVIMENTOS } from './movimentos.js';
import { blocosDe, numeroDe, numerosDe } from './numeros.js';
import { partesEmOutrasPaginas, partesGenericas } from './partes.js';
import { semDocumentos } from './privacidade-consulta.js';
import { erro, erroDaTela, type Motivo } from './recusas.js';
import {
  type Leitura,
  type Lido,
  montarLeitura,
  type OpcoesDeLeitura,
  PARTES_MOSTRADAS,
} from './resposta-da-leitura.js';
import { ofereceProcessos } from './sinais.js';
import { type Tabela, tabelasDe } from './tabelas.js';

/**
 * Applied after sorting, so the oldest movements are the ones cut, while `total` still counts
 * them.
 */
const MAXIMO_DE_MOVIMENTOS = 400;

/** What any court's lawsuit screen shows: labels with their values, parties by side, dated rows or lines. */
export function lerTela(captura: Captura, tabelas: readonly Tabela[] = tabelasDe(captura)): Lido {
  const linhas = captura.texto.split('\n');
  const lista = movimentosDeTabelas(tabelas);
  // Text lines are a fallback for pages whose tables hold no movements. Using both would count
  // each dated row twice.
  const movimentos = lista.total ? lista.movimentos : movimentosDeTexto(linhas);
  const campos = camposPorRotulo(linhas);
  const partes = partesGenericas(tabelas, linhas);
  const assuntos = assuntosDaTabela(tabelas);
  if (!assuntos.length && campos.assunto) assuntos.push(campos.assunto);
  // `total` may exceed the movements returned: a list numbered up to 42 with two rows on the page
  // gives 42 and 2. `outrasPartes` likewise adds the parties above the display limit to those that
  // the court keeps on further pages.
  return {
    campos: { ...campos, ...(assuntos[0] && { assunto: assuntos[0] }) },
    assuntos,
    etiquetas: campos.situacao ? [campos.situacao] : [],
    partes: partes.slice(0, PARTES_MOSTRADAS),
    outrasPartes: Math.max(0, partes.length - PARTES_MOSTRADAS) + partesEmOutrasPaginas(tabelas),
    movimentos: doMaisNovo(movimentos).slice(0, MAXIMO_DE_MOVIMENTOS),
    total: Math.max(lista.total, movimentos.length),
    recursos: [],
    semRecursos: false,
  };
}

/** The number of the lawsuit that is open, on a screen that says which one it is and lists its movements. */
export function numeroDaTela(captura: Captura): string {
  const { campos, movimentos } = lerTela(captura);
  // A number beside a label isn't enough, since a form or a list can show one too. Without
  // movements the answer is empty and the caller treats the screen as something else.
  return movimentos.length ? numeroDe(campos.numero) : '';
}

/** PJe's public list already tells a lawsuit's last movement; nothing else is known of it then. */
function lerResumoDoPje(
  captura: Captura,
  tabelas: readonly Tabela[],
  numero: string,
  sigla: string,
): Leitura | undefined {
  // Both headings are needed, and they are looked for in all cells because the row of titles isn't
  // known to be the first.
  const lista = tabelas.find(({ linhas }) => {
    const titulos = linhas.flatMap(({ celulas }) => celulas);
    return (
      titulos.some((titulo) => /última movimentação/i.test(titulo)) &&
      titulos.some((titulo) => /^processo$/i.test(titulo))
    );
  });
  const celulas = lista?.linhas
    .map((linha) => linha.celulas)
    .find((linha) => linha.some((texto) => numerosDe(texto).includes(numero)));
  // A list without this number isn't an error yet; the caller goes on with its other checks.
  if (!celulas) return undefined;
  const coluna = celulas.findIndex((texto) => numerosDe(texto).includes(numero));
  const resumo = semDocumentos(celulas[coluna]!);
  const ultima = semDocumentos(celulas[coluna + 1] ?? '');
  // The date is read before it is cut from the name: "Arquivado (09/07/2025 10:24:53)" gives
  // 2025-07-09 and "Arquivado". An absent cell arrives here as empty text.
  const movimentos = movimento(primeiraData(ultima), ultima.replace(/\s*\(\d{2}\/\d{2}\/\d{4}[^()]*\)$/, ''), '');
  const ultimoMovimento = movimentos[0] ?? null;
  const fonte = `${sigla} — PJe (resumo da consulta pública)`;
  const numeroFormatado = formatar(numero);
  return {
    itens: [
      {
        tipo: 'processo',
        numero,
        tribunal: sigla,
        fonte,
        instancia: `assistida|${sigla.toLowerCase()}`,
        oficial: true,
        leituraResumo: true,
        ...grauDaTela(captura),
        titulo: `Processo ${numeroFormatado}`,
        descricao: resumo,
        classe: '',
        partes: [],
        movimentos,
        ultimoMovimento,
        quantidadeMovimentos: movimentos.length,
        data: ultimoMovimento?.data ?? '',
      },
    ],
    processos: [
      { numero, numeroFormatado, tribunal: sigla, fontes: [fonte], resumo, ultimaMovimentacao: ultimoMovimento },
    ],
    avisos: ['O tribunal só mostrou o resumo e a última movimentação.'],
    detalhe: 'O PJe só mostrou o resumo e a última movimentação.',
  };
}

/** Dated lines alone may belong to a list of lawsuits. */
const listaMovimentos = ({ texto }: Captura, tabelas: readonly Tabela[]): boolean =>
  movimentosDeTabelas(tabelas).total > 0 || texto.split('\n').some((linha) => TITULO_MOVIMENTOS.test(linha));

/** Reads the screen of one lawsuit in any court's system, or fails with the reason why it isn't one. */
export function interpretar(numeroEsperado: string, captura: Captura, opcoes: OpcoesDeLeitura): Leitura {
  const numero = somenteDigitos(numeroEsperado);
  if (numero.length !== 20) throw erro(DE_QUALQUER_TRIBUNAL, 'numero');
  if (!captura.html.trim()) throw erro(DE_QUALQUER_TRIBUNAL, 'vazia');
  const sigla = opcoes.sigla?.toUpperCase() || 'Tribunal';
  const pedido = formatar(numero);
  const recusar = (motivo: Motivo, aberto = '') => erro(DE_QUALQUER_TRIBUNAL, motivo, { sigla, pedido, aberto });
  const semProcesso = () => erroDaTela(DE_QUALQUER_TRIBUNAL, captura, { sigla, pedido });
  const tabelas = tabelasDe(captura);
  // Comes before the refusals, because this page is itself a list and could be turned away as one.
  const resumo = lerResumoDoPje(captura, tabelas, numero, sigla);
  if (resumo) return resumo;
  if (ofereceProcessos(captura)) throw recusar('lista');

  const lido = lerTela(captura, tabelas);
  // Counts different numbers, not links, so a lawsuit linked twice is one.
  const ligados = new Set(blocosDe(captura).flatMap((bloco) => (bloco.href ? bloco.numero : []))).size;
  if (!numerosDe(captura.texto).includes(numero)) {
    const aberto = numeroDe(captura.texto.slice(0, 3000));
    // Another lawsuit is reported only if movements were read and fewer than three numbers are
    // linked. Otherwise the page may be a list or a message, and `semProcesso` finds the reason in
    // what it says.
    const deOutro = aberto && lido.movimentos.length > 0 && ligados < 3;
    throw deOutro ? recusar('outro_processo', formatar(aberto)) : semProcesso();
  }
  // An open lawsuit may link to many related ones, so three links alone don't make a list; a table
  // or a title of movements rules that out.
  if (ligados >= 3 && !listaMovimentos(captura, tabelas)) throw recusar('lista');
  // The page of a related lawsuit names this one too.
  const daTela = numeroDe(lido.campos.numero);
  if (lido.movimentos.length && daTela && daTela !== numero && numeroDe(captura.texto) !== numero) {
    throw recusar('outro_processo', formatar(daTela));
  }
  // Any one of the three is enough to go on. A page that merely repeats the number, such as a
  // notice of secrecy, has none.
  if (!lido.movimentos.length && !lido.campos.classe && !lido.partes.length) throw semProcesso();

  const origem = {
    numero,
    sigla,
    fonte: `${sigla} — ${opcoes.sistemaNome ?? 'consulta do tribunal'} (consulta assistida)`,
    marca: { leituraGenerica: true, ...grauDaTela(captura) },
    avisos: ['Confira os dados na página do tribunal.'],
    tela: `Tela do processo lida (${sigla})`,
  };
  return montarLeitura(lido, origem, opcoes.identificar);
}
