/*
 * Puts the assisted consultation through whole searches in a browser that talks to a pretend court
 * server. The server starts first, because its arguments go into the browser's environment;
 * `telas` starts the browser later, and `navegador` then holds the connection through which a test
 * reaches the window. A spy in front of each screen's `mostrar` tells a search done out of sight
 * from one that called the lawyer. Tests that need him start the search without awaiting it, play
 * his part through `aVista` and only then await the answer. They share one folder and one record
 * store.
 */
import { afterAll, expect, test, vi } from 'vitest';
import { criarTribunais } from '../src/consultation/assistida/tribunais.js';
import type { NavegadorLigado } from '../src/platform/navegador.js';
import { iniciarNavegadorDosTribunais } from '../src/platform/tribunal/navegador-tribunais.js';
import { criarTelas } from '../src/platform/tribunal/telas.js';
import { criar as criarBanco } from '../src/research/banco/banco-processos.js';
import { aguardarVez } from '../src/research/rede.js';
import { identificar } from '../src/research/situacao/situacao.js';
import * as busca from '../src/research/tribunais/busca.js';
import * as catalogo from '../src/research/tribunais/catalogo.js';
import * as destino from '../src/research/tribunais/destino.js';
import { nomeDoSistema } from '../src/research/tribunais/sistemas.js';
import { novaPasta } from '../testing/pasta-de-testes.js';
import { responderTribunais } from '../testing/tribunais-de-mentira.js';
import { abrirTribunal, ambienteComNavegador } from '../testing/tribunal.js';

const servidor = await abrirTribunal(responderTribunais);
/**
 * The two variables are taken out, so that the browser isn't told of the desktop on which the
 * tests happen to run.
 */
const { DISPLAY: _tela, WAYLAND_DISPLAY: _outra, ...ambiente } = ambienteComNavegador(servidor.argumentos);
let navegador: NavegadorLigado;
/**
 * The factory also keeps the browser that it starts, because `aVista` needs its connection and a
 * screen doesn't give it. Until the factory has run, `navegador` is unset.
 */
const telas = criarTelas(() => {
  navegador = iniciarNavegadorDosTribunais(ambiente);
  return navegador;
});
const mostrada = vi.fn();
const copiar = vi.fn(async () => undefined);
const pasta = novaPasta();
const banco = criarBanco({ base: pasta });
const tribunais = criarTribunais({
  pasta,
  banco,
  identificar,
  copiar,
  catalogo: { ...busca, ...catalogo, ...destino, nomeDoSistema },
  aguardarVez,
  avisar: async () => undefined,
  revelar: async () => undefined,
  abrirTela: async (eventos, titulo) => {
    const tela = await telas.abrir(eventos, titulo);
    return {
      ...tela,
      // Counts the call before passing it on to the screen itself, so `mostrada` is called exactly
      // when a window is asked to come forward.
      mostrar() {
        mostrada();
        tela.mostrar();
      },
    };
  },
});
const pedido = { janela: {} };
const consultar = (numero: string) => tribunais.atendentes.consultaAssistida(pedido, numero, {});
// The browser ends first, so that no page is still loading when its server closes.
afterAll(async () => {
  await telas.encerrar();
  servidor.fechar();
});

/**
 * The digits after the year name the court: 4.03 is the TRF3 and 8.21 the TJRS. That is how a
 * number alone leads to the right system.
 */
const TRF3 = '5000123-08.2026.4.03.6100';
const TJRS = '5000123-08.2026.8.21.0001';

/** Takes the lawyer's place before the one window that stands. */
async function aVista() {
  await vi.waitFor(() => expect(mostrada).toHaveBeenCalled(), 60_000);
  // Forgets this showing, so that a later test's `not.toHaveBeenCalled` starts from zero.
  mostrada.mockClear();
  const { targetInfos } = await navegador.conexao.enviar('Target.getTargets');
  // Takes the first court page that the browser lists. A window left open by an earlier test could
  // be taken for this one, so each search has to end before the next needs the lawyer.
  const { targetId, title } = targetInfos.find(({ url }) => url.includes('.jus.br'))!;
  // With `flatten`, the page's commands travel over the browser's own connection, told apart by
  // the session's id.
  const { sessionId } = await navegador.conexao.enviar('Target.attachToTarget', { targetId, flatten: true });
  const sessao = navegador.conexao.sessao(sessionId);
  const executar = (expression: string) => sessao.enviar('Runtime.evaluate', { expression });
  /** Clicks on a button of the bar: only somebody who sees the screen finds it. */
  async function clicar(texto: string): Promise<void> {
    const achar = async () => {
      // `pierce` brings the shadow roots along; a `document.querySelector` in the page wouldn't
      // see into them.
      const { root } = await sessao.enviar('DOM.getDocument', { depth: -1, pierce: true });
      const nos = [root];
      // The list grows while it is walked, and the loop also reaches what is pushed: the whole
      // tree is searched, level by level, without recursion.
      for (const no of nos) {
        if (no.nodeName === 'BUTTON' && no.children?.[0]?.nodeValue === texto) return no.nodeId;
        nos.push(...(no.children ?? []), ...(no.shadowRoots ?? []));
      }
      // Throwing is what makes `waitFor` try again until the button is there.
      throw new Error(`Sem o botão ${texto}`);
    };
    const nodeId = await vi.waitFor(achar, 60_000);
    // The first two numbers are the box's upper left corner. Five pixels on lie inside the button:
    // a corner at (100, 20) is clicked at (105, 25).
    const [x = 0, y = 0] = (await sessao.enviar('DOM.getBoxModel', { nodeId })).model.content;
    const ponto = { x: x + 5, y: y + 5, button: 'left', clickCount: 1 } as const;
    await sessao.enviar('Input.dispatchMouseEvent', { ...ponto, type: 'mousePressed' });
    // What the click does may close the window before the browser has answered.
    await sessao.enviar('Input.dispatchMouseEvent', { ...ponto, type: 'mouseReleased' }).catch(() => undefined);
  }
  return { executar, clicar, title };
}

test('PJe: a lawsuit is found, opened and read whole, out of sight', async () => {
  const resposta = await consultar(TRF3);
  expect(resposta).toMatchObject({ atualizado: true, tribunal: 'TRF3', movimentos: 20, partes: 1, novidades: 0 });
  expect(mostrada).not.toHaveBeenCalled();
  // The answer only counts the movements; the record store has to hold the same 20.
  expect(banco.obter(TRF3)).toMatchObject({ tribunal: 'TRF3', quantidadeMovimentos: 20 });
});

test('PJe: an empty list that comes with a refusal isn’t “nothing found”', async () => {
  // The court's own words are quoted to the lawyer. The search ends as `falhou`, where “not found”
  // would be a rejection with the reason `nao_encontrado`.
  const mensagem = 'O TRF3 respondeu: “Erro inesperado, por favor tente novamente.”';
  expect(await consultar('0000500-08.2026.4.03.6100')).toMatchObject({ pendente: 'falhou', mensagem });
});

test('eproc: the lawyer types the picture’s text, and the rest goes by itself', async () => {
  // Not awaited yet: the search can't end before the text is typed further down, and awaiting it
  // here would hang the test.
  const resposta = consultar(TJRS);
  const { executar, clicar } = await aVista();
  await clicar('Copiar');
  await vi.waitFor(() => expect(copiar).toHaveBeenCalledWith(TJRS), 60_000);
  // Fills in and sends the court's form from inside the page. The bar's buttons go through
  // `clicar` instead, with a real mouse event.
  await executar('c.value = "AB12"; document.querySelector("form button").click()');
  expect(await resposta).toMatchObject({ atualizado: true, tribunal: 'TJRS', movimentos: 3 });
});

test('eproc: the form comes back without a word, and the lawyer says what that means', async () => {
  // The `catch` is attached at once, so that a rejection that comes while the test is still busy
  // with the window isn't reported as unhandled. It turns the error into a value whose `motivo`
  // can be compared.
  const resposta = Promise.resolve(consultar('0000404-08.2026.8.21.0001')).catch((erro) => erro);
  const { executar, clicar } = await aVista();
  await executar('c.value = "AB12"; document.querySelector("form button").click()');
  await clicar('Nada encontrado');
  expect(await resposta).toMatchObject({ motivo: 'nao_encontrado' });
});

test('eproc: what it doesn’t find after the verification ends the lawyer’s part', async () => {
  const resposta = Promise.resolve(consultar('0000405-08.2026.8.21.0001')).catch((erro) => erro);
  // No click on the bar follows this time: the court's page says enough for the search to end by
  // itself.
  const { executar } = await aVista();
  await executar('c.value = "AB12"; document.querySelector("form button").click()');
  expect(await resposta).toMatchObject({ motivo: 'nao_encontrado' });
});

test('eproc: the lawyer gives up', async () => {
  const resposta = consultar(TJRS);
  const { clicar, title } = await aVista();
  expect(title).toBe(`Consulta no tribunal — TJRS · ${TJRS} · eproc — consulta pública`);
  await clicar('Cancelar');
  // Giving up resolves the search; it isn't an error. `toEqual` also makes sure that nothing else
  // comes with it.
  expect(await resposta).toEqual({ cancelado: true });
});

test('Rio: what stands in a frame is searched and read there, or in the system to which it leads', async () => {
  // Both numbers belong to the same court and differ in their first digits, 0001234 and 0801234.
  // One is read with 4 movements, the other with 20.
  expect(await consultar('0001234-72.2026.8.19.0001')).toMatchObject({ tribunal: 'TJRJ', movimentos: 4 });
  expect(await consultar('0801234-72.2026.8.19.0001')).toMatchObject({ tribunal: 'TJRJ', movimentos: 20 });
  expect(mostrada).not.toHaveBeenCalled();
});

const buscar = (tipo: string, valor: string) =>
  tribunais.atendentes.consultaTribunalBuscar(pedido, { sigla: 'TJAL', tipo, valor });

test('e-SAJ: a list is read to its end, at the pace that the court bears', async () => {
  const achados = await buscar('nome', 'Maria da Silva');
  expect(achados).toMatchObject({ vazio: false, parcial: undefined });
  // The `in` check narrows the type. Without a list the value is `false`, and the length check
  // fails.
  expect('resultados' in achados && achados.resultados).toHaveLength(130);
  expect(await buscar('oab', '123456/AL')).toMatchObject({ semUf: true, valor: '123456/AL' });
});

test.each([
  ['0000404', { message: expect.stringMatching(/^O TJAL não encontrou o processo/) }],
  [
    '0000500',
    { pendente: 'falhou', motivo: 'indisponivel', mensagem: 'O TJAL respondeu: “Tente novamente mais tarde.”' },
  ],
  ['0000007', { pendente: 'falhou', motivo: 'segredo', mensagem: expect.stringContaining('segredo de justiça') }],
])('e-SAJ says of %s what it is, without a window', async (inicio, esperado) => {
  // 0000404 becomes 0000404-72.2026.8.02.0001. The first case rejects and the other two resolve;
  // the `catch` makes one value of both, so that a single comparison serves the table.
  const resposta = await Promise.resolve(consultar(`${inicio}-72.2026.8.02.0001`)).catch((erro) => erro);
  expect(resposta).toMatchObject(esperado);
  expect(mostrada).not.toHaveBeenCalled();
});

test('in the background a login is told, and no window comes', async () => {
  // The entrance for updates, not the one that answers the lawyer's requests: it reports the login
  // as pending and leaves the window alone.
  const { consultarPelaTela } = tribunais.paraAtualizacao;
  const resposta = await consultarPelaTela('0000123-08.2026.8.06.0001', { origem: 'atualizacao' });
  expect(resposta).toMatchObject({ pendente: 'login', tribunal: 'TJCE' });
  expect(mostrada).not.toHaveBeenCalled();
});

test('a hostile page gets nothing, and holds nobody', async () => {
  // Left running on purpose: the next search has to be answered without this one having been
  // awaited.
  const hostil = consultar('5000123-08.2026.8.09.0001');
  const outra = await consultar(TRF3);
  expect(outra).toMatchObject({ atualizado: true });
  expect(await hostil).toMatchObject({ pendente: 'falhou', tribunal: 'TJGO' });
  expect(mostrada).not.toHaveBeenCalled();
});
