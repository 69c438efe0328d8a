/*
 * Drives the running application with the data of a large office and times how long its pages take
 * to show, next to the least the browser could do for the same result. For a page, that least is
 * parsing the loaded data from JSON and inserting the finished HTML; for a search, inserting the
 * rows found. The measurements run inside the page, by its own clock, so the traffic between the
 * test and the browser is left out. They share one page and one office, and therefore run strictly
 * one after another.
 */
import { mkdirSync, writeFileSync } from 'node:fs';
import { join } from 'node:path';
import type { Page } from 'playwright-core';
import { abrirAplicativo, entrar, novoComputador } from '../../e2e/aplicativo.js';
import { apagarPassageira } from '../../src/platform/pastas.js';
import { registroVazio } from '../../src/research/banco/registro.js';
import { somenteDigitos } from '../../src/shared/texto.js';
import { COLECOES } from '../../src/store/colecoes.js';
import { criarEscritorioGrande, numeroJudicial } from '../../testing/escritorio.js';
import { doMeio, type Medida } from './medida.js';

/**
 * An odd number, so that the median is a time really measured: the eighth of fifteen.
 */
const VEZES = 15;

/** Goes to a page through the menu and answers the time until its rows stand in their places, by the page's clock. */
const abrir = (pagina: Page, chave: string): Promise<number> =>
  pagina.evaluate(async (destino) => {
    const conteudo = document.getElementById('conteudo')!;
    // Taken before the click, so the work done inside the click handler counts as well.
    const inicio = performance.now();
    document.querySelector<HTMLElement>(`#menu [data-page="${destino}"]`)!.click();
    await new Promise<void>((cumprir) => {
      // Watches from after the click, so it relies on the page changing its content later than the
      // handler. It looks again at each batch of changes and ends at the first one with a row or a
      // dated item in place. A page that draws neither would leave the promise waiting.
      new MutationObserver((_mudancas, observador) => {
        if (!conteudo.querySelector('tbody tr, .por-data li')) return;
        observador.disconnect();
        cumprir();
      }).observe(conteudo, { childList: true, subtree: true });
    });
    // Asking for a size makes the browser lay out everything that was inserted.
    if (!conteudo.offsetHeight) throw new Error('A página não foi desenhada');
    return performance.now() - inicio;
  }, chave);

/** Keeps what the panel loads as JSON, and the page as it was drawn, for the browser to do alone. */
const prepararReferencia = (pagina: Page, chave: string): Promise<void> =>
  pagina.evaluate(async (aberta) => {
    // The bank and the drafts are added only for the pages that bear their names; the other lists
    // are taken for every page, whatever it shows.
    const dados = await Promise.all([
      ...(aberta === 'pesquisas' ? [vestorin.bancoListar()] : []),
      ...(aberta === 'minutas' ? [vestorin.listarMinutas()] : []),
      vestorin.listarProcessos(),
      vestorin.listarRegistros('prazos'),
      vestorin.listarRegistros('agenda'),
      vestorin.listarRegistros('financeiro'),
      vestorin.listarRegistros('colaboradores'),
      vestorin.listarClientes(),
      vestorin.listarTodosDocumentos(),
    ]);
    // Copies what is on the screen now, so the page must already have been opened with abrir.
    const html = document.getElementById('conteudo')!.innerHTML;
    // Put on the global object because each evaluate is a separate call and soNavegador has to
    // find it later. The lists are kept as text since parsing them is part of the time to be
    // measured.
    Object.assign(globalThis, { referencia: { textos: dados.map((lista) => JSON.stringify(lista)), html } });
  }, chave);

/**
 * Needs prepararReferencia to have run in the same document; loading the page again would lose
 * what it kept.
 */
const soNavegador = (pagina: Page): Promise<number> =>
  pagina.evaluate(() => {
    const { textos, html } = (globalThis as unknown as { referencia: { textos: string[]; html: string } }).referencia;
    const conteudo = document.getElementById('conteudo')!;
    // The old content goes before the clock starts, so removing it is not charged to the
    // reference.
    conteudo.replaceChildren();
    const inicio = performance.now();
    const listas = textos.map((texto) => JSON.parse(texto));
    conteudo.innerHTML = html;
    // Reading the height forces the layout into the measured time, as in abrir, and the parsed
    // lists are used here as well.
    if (!conteudo.offsetHeight || !listas.length) throw new Error('A página não foi desenhada');
    return performance.now() - inicio;
  });

/**
 * Opens the page once untimed, which gives the reference its HTML, and then takes the two times in
 * turns. In each turn the reference comes first: it leaves bare HTML with no listeners, and the
 * opening that follows puts the working page back for the next measurement.
 */
async function navegacao(pagina: Page, nome: string, chave: string): Promise<Medida> {
  const tempos = { nosso: [] as number[], referencia: [] as number[] };
  await abrir(pagina, chave);
  await prepararReferencia(pagina, chave);
  for (let vez = 0; vez < VEZES; vez++) {
    tempos.referencia.push(await soNavegador(pagina));
    tempos.nosso.push(await abrir(pagina, chave));
  }
  return { nome, nosso: doMeio(tempos.nosso), referencia: doMeio(tempos.referencia), limite: 3 };
}

/** One letter typed into the search of the page shown, against the browser inserting the rows that it leaves. */
async function digitacao(pagina: Page, nome: string): Promise<Medida> {
  await abrir(pagina, 'processos');
  // The whole loop runs in a single evaluate, and the count is passed as an argument because the
  // function cannot see the constants of this module.
  const tempos = await pagina.evaluate((vezes) => {
    const conteudo = document.getElementById('conteudo')!;
    const busca = conteudo.querySelector<HTMLInputElement>('input[type="search"]')!;
    const medidos = { nosso: [] as number[], referencia: [] as number[] };
    for (let vez = 0; vez < vezes; vez++) {
      // Grows the word one letter per turn: s, so, sou, souz, souza, then s again. Fifteen turns
      // go through it three times, from the widest result to the narrowest.
      busca.value = 'souza'.slice(0, 1 + (vez % 5));
      let inicio = performance.now();
      // Setting the value from a script fires no event, so it is sent by hand. Listeners run
      // before dispatchEvent returns, and the height read next makes the browser lay out what they
      // drew.
      busca.dispatchEvent(new Event('input'));
      if (!conteudo.offsetHeight) throw new Error('A busca não foi desenhada');
      medidos.nosso.push(performance.now() - inicio);

      const corpo = conteudo.querySelector('tbody')!;
      const html = corpo.innerHTML;
      corpo.replaceChildren();
      // Lays out the emptied table before the clock restarts, so the reference pays only for
      // inserting. Empty HTML means that the search found nothing, and there would be nothing to
      // compare.
      if (!conteudo.offsetHeight || !html) throw new Error('A busca não achou nada');
      inicio = performance.now();
      corpo.innerHTML = html;
      if (!conteudo.offsetHeight) throw new Error('As linhas não foram desenhadas');
      medidos.referencia.push(performance.now() - inicio);
    }
    return medidos;
  }, VEZES);
  return { nome, nosso: doMeio(tempos.nosso), referencia: doMeio(tempos.referencia), limite: 3 };
}

/** The process bank of an office that follows 5,000 of the 20,000 lawsuits it ever found. */
function criarBancoGrande(pasta: string): void {
  const agora = new Date().toISOString();
  // The same ten movements serve every lawsuit. Their months go down in pairs: indexes 0 and 1
  // fall in September, 8 and 9 in May.
  const movimentos = Array.from({ length: 10 }, (_, indice) => ({
    id: String(indice),
    data: `2026-0${9 - Math.floor(indice / 2)}-10`,
    nome: 'Juntada de petição intermediária',
    codigo: '',
    fonte: 'TJRJ',
  }));
  const partes = Array.from({ length: 20_000 }, (_, indice) => {
    const numero = somenteDigitos(numeroJudicial(indice));
    const lido = { tribunal: 'TJRJ', classe: 'Procedimento Comum Cível', ultimaConsulta: agora, movimentos };
    // The later spread wins: the fields in lido replace those of the empty record. Only the first
    // 5,000 indexes are marked as monitored.
    const registro = { ...registroVazio(numero, agora, 'pesquisa'), ...lido, monitorado: indice < 5000 };
    return `"${numero}":${JSON.stringify(registro)}`;
  });
  // The file is joined from records already turned into text, so the 20,000 of them never need to
  // sit together in one object.
  writeFileSync(join(pasta, 'banco-processos.json'), `{"versao":1,"processos":{${partes.join(',')}}}`);
}

/** Documents of four pages each. */
function redigirMinutas(pasta: string, quantas: number): void {
  // The sentence has 60 characters with its line break, so each text has 9,600.
  const texto = 'A ré não entregou a obra no prazo, apesar das notificações.\n'.repeat(160);
  // Reads the lawsuits from disk, so they must have been written before. The drafts go round them
  // by remainder; with no lawsuits the id would be undefined.
  const processos = COLECOES.processos.ler(pasta);
  const minutas = Array.from({ length: quantas }, (_, indice) => ({
    id: `minuta-${indice}`,
    titulo: `Petição ${indice}`,
    texto,
    processoId: processos[indice % processos.length]?.id,
    criadoEm: new Date(indice * 1e9).toISOString(),
  }));
  COLECOES.minutas.gravar(pasta, minutas as never);
}

/** The panel of a large office, driven in the running application. */
export async function medidas(): Promise<Medida[]> {
  const computador = novoComputador();
  mkdirSync(computador.dados, { recursive: true });
  // The bank is on disk before the application starts, while the office and its drafts are written
  // after signing in.
  criarBancoGrande(computador.dados);
  const { pagina, fechar } = await abrirAplicativo(computador);
  try {
    await entrar(pagina);
    criarEscritorioGrande(computador.dados);
    redigirMinutas(computador.dados, 1000);
    await pagina.getByRole('button', { name: 'Minha Carteira' }).click();
    await pagina.getByRole('tab', { name: 'Clientes' }).click();
    // The awaits in the list run in the order written, so no two measurements use the page at
    // once.
    return [
      await navegacao(pagina, 'Do menu aos 5.000 processos (JSON.parse e as mesmas linhas)', 'processos'),
      await digitacao(pagina, 'Uma letra na busca de 5.000 processos (inserir as linhas achadas)'),
      await navegacao(pagina, 'Do menu às 10.000 tarefas (JSON.parse e as mesmas linhas)', 'prazos'),
      await navegacao(pagina, 'Do menu à agenda de 10.000 eventos (JSON.parse e a mesma página)', 'agenda'),
      await navegacao(pagina, 'Do menu ao painel geral (JSON.parse e a mesma página)', 'dashboard'),
      await navegacao(pagina, 'Do menu aos 5.000 documentos (JSON.parse e as mesmas linhas)', 'documentos'),
      await navegacao(pagina, 'Do menu às 1.000 minutas (JSON.parse e a mesma página)', 'minutas'),
      await navegacao(pagina, 'Do menu a 50.000 lançamentos (JSON.parse e a mesma página)', 'financeiro'),
      await navegacao(pagina, 'Do menu às análises deles por cliente (JSON.parse e a mesma página)', 'carteira'),
      await navegacao(pagina, 'Do menu aos relatórios (JSON.parse e a mesma página)', 'relatorios'),
      await navegacao(pagina, 'Do menu aos 5.000 processos monitorados (JSON.parse e as mesmas linhas)', 'pesquisas'),
    ];
  } finally {
    // The application closes before its folder is deleted, since it may still hold files there.
    // Both happen even when a measurement throws.
    await fechar();
    await apagarPassageira(computador.casa);
  }
}
