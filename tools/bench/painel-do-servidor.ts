import { randomUUID } from 'node:crypto';
import type { Page } from 'playwright-core';
import { iniciarEscritorioNoServidor } from '../../e2e/no-servidor.js';
import { numeroJudicial } from '../../testing/escritorio.js';
import { doMeio, type Medida } from './medida.js';
import { abrirServidorNu } from './servidor-nu.js';

const VEZES = 11;

type Escritorio = Awaited<ReturnType<typeof iniciarEscritorioNoServidor>>;

function cadastrarProcessos({ db, escritorioId, helena }: Escritorio): void {
  const incluir = db.prepare(
    `INSERT INTO registros (id, escritorio_id, tipo, titulo, descricao, criado_por, criado_em, conteudo)
     VALUES (?, ?, 'processos', ?, 'Defeito no conserto do carro.', ?, ?, ?)`,
  );
  db.transaction(() => {
    for (let indice = 0; indice < 5_000; indice++) {
      const dados = { numeroCNJ: numeroJudicial(indice), cliente: `Cliente ${indice}`, area: 'Civil' };
      const titulo = `Ação ${indice} de reparação`;
      incluir.run(randomUUID(), escritorioId, titulo, helena.id, new Date().toISOString(), JSON.stringify(dados));
    }
  })();
}

/** Since the last reading something has changed: nobody on the way can answer with what was kept of it. */
function mudarAlgo({ db }: Escritorio): void {
  db.prepare("UPDATE registros SET descricao = descricao || '.' WHERE rowid = 1").run();
}

/** Goes to a page through the menu and answers the time until its rows stand in their places, by the page's clock. */
const irPeloMenu = (pagina: Page, chave: string, alvo: string): Promise<number> =>
  pagina.evaluate(
    async ([destino, seletor]) => {
      const conteudo = document.getElementById('conteudo')!;
      const inicio = performance.now();
      document.querySelector<HTMLElement>(`#menu [data-page="${destino}"]`)!.click();
      await new Promise<void>((cumprir) => {
        new MutationObserver((_mudancas, observador) => {
          if (!conteudo.querySelector(seletor!)) return;
          observador.disconnect();
          cumprir();
        }).observe(conteudo, { childList: true, subtree: true });
      });
      if (!conteudo.offsetHeight) throw new Error('A página não foi desenhada');
      return performance.now() - inicio;
    },
    [chave, alvo],
  );

/** Opens the panel at its lawsuits, as the sign-in page does, and answers the time until they are there. */
async function abrirPainel(pagina: Page): Promise<number> {
  await pagina.goto('https://vestorin.invalid/painel.html?modulo=processos');
  await pagina.locator('#conteudo tbody tr').first().waitFor();
  return pagina.evaluate(() => performance.getEntriesByName('linhas')[0]!.startTime);
}

/** Runs in every page before its own scripts. */
function marcarAsLinhas(): void {
  new MutationObserver((_mudancas, observador) => {
    if (!document.querySelector('#conteudo tbody tr')) return;
    observador.disconnect();
    performance.mark('linhas');
  }).observe(document, { childList: true, subtree: true });
}

/** What nobody can do without: the rows of the database, and the page that shows them reading and inserting them. */
async function soBuscarEInserir(servidorNu: string, pagina: Page): Promise<number> {
  const inicio = performance.now();
  await (await fetch(servidorNu)).text();
  const buscado = performance.now() - inicio;
  const inserido = await pagina.evaluate(async () => {
    const conteudo = document.getElementById('conteudo')!;
    const [texto, html] = [JSON.stringify(await vestorin.operacionalListar('processos')), conteudo.innerHTML];
    conteudo.replaceChildren();
    const antes = performance.now();
    const { registros } = JSON.parse(texto);
    conteudo.innerHTML = html;
    if (!conteudo.offsetHeight || !registros.length) throw new Error('A página não foi desenhada');
    return performance.now() - antes;
  });
  return buscado + inserido;
}

/** The window of a member of a large office, on a real server. */
export async function medidas(): Promise<Medida[]> {
  const escritorio = await iniciarEscritorioNoServidor();
  cadastrarProcessos(escritorio);
  const nu = await abrirServidorNu(escritorio.arquivo, escritorio.escritorioId, 'processos');
  const { pagina } = await escritorio.entrar('helena');
  await pagina.addInitScript(marcarAsLinhas);
  const tempos = { abrir: [] as number[], menu: [] as number[], referencia: [] as number[] };
  await abrirPainel(pagina);
  for (let vez = 0; vez < VEZES; vez++) {
    mudarAlgo(escritorio);
    tempos.abrir.push(await abrirPainel(pagina));
    await irPeloMenu(pagina, 'colaboradores', 'tbody tr');
    mudarAlgo(escritorio);
    tempos.menu.push(await irPeloMenu(pagina, 'processos', 'tbody tr'));
    mudarAlgo(escritorio);
    tempos.referencia.push(await soBuscarEInserir(nu.endereco, pagina));
  }
  nu.fechar();
  await escritorio.encerrar();
  const referencia = doMeio(tempos.referencia);
  return [
    {
      nome: 'Da entrada aos 5.000 processos do servidor (buscar e inserir as mesmas linhas)',
      nosso: doMeio(tempos.abrir),
      referencia,
      limite: 3,
    },
    {
      nome: 'Do menu aos 5.000 processos do servidor (buscar e inserir as mesmas linhas)',
      nosso: doMeio(tempos.menu),
      referencia,
      limite: 3,
    },
  ];
}
