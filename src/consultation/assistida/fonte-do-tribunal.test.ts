/*
 * Checks how a lawsuit is read for a search: first by the robot, then on the court's page if the
 * robot has nothing or only a part. The robot, the three page services and the bank are stubs,
 * while the memory of recent answers is the real one, new for each start. Each service notes its
 * name when it is consulted, so the list of names shows which one was chosen, and the fonte of an
 * item shows who read it.
 */
import { expect, test, vi } from 'vitest';
import { falhaPor } from '../../shared/research/motivos.js';
import type { RespostaDaFonte } from '../../shared/research/pesquisa.js';
import { criar as criarRecentes } from './consultas-recentes.js';
import { criarFonteDoTribunal } from './fonte-do-tribunal.js';
import type { RespostaPorNumero } from './por-numero.js';

const NUMERO = '08012340520268260100';
const lida = (fonte: string): RespostaDaFonte => ({ itens: [{ tipo: 'processo', numero: NUMERO, fonte }] });
const daPagina = { atualizado: true, resultado: lida('página') } as unknown as RespostaPorNumero;
const pendente = (mensagem = '') =>
  ({ pendente: 'verificacao', mensagem, tribunal: 'TJSP', numero: NUMERO }) satisfies RespostaPorNumero;

/**
 * With undefined there is no robot for the number, an Error is thrown by it, and anything else is
 * its answer. The three services answer the same page, so only the noted name tells them apart.
 */
function comecar(robo: RespostaDaFonte | Error | undefined, pagina: RespostaPorNumero = daPagina, sistema = '') {
  const aberta = vi.fn();
  const servico = (nome: string) => ({
    consultar: async () => {
      aberta(nome);
      return pagina;
    },
  });
  const banco = {
    registrarResultado: vi.fn(() => ({ novasMovimentacoes: 0 })),
    definirVerificacao: vi.fn(),
    sistemaDe: () => sistema,
  };
  const consultaRobo = criarFonteDoTribunal({
    robo: {
      disponivelPara: () => robo !== undefined,
      consultar: async () => {
        if (robo instanceof Error) throw robo;
        return robo!;
      },
    },
    interativa: servico('à vista'),
    emFundo: servico('em fundo'),
    daVigia: servico('da vigia'),
    banco,
    recentes: criarRecentes(),
  });
  return { consultaRobo, aberta, banco };
}

test('a lawsuit that has moved to eproc is read on there, and what the robot read is stored before', async () => {
  // The stub answers both parts because joining them is the service's work: the source passes on
  // what it gets.
  const inteira = {
    ...daPagina,
    resultado: { itens: [...lida('robô').itens, ...lida('eproc').itens] },
  } as typeof daPagina;
  // Two ways to learn of the move: the robot says so itself, or the bank names the system, in
  // whatever case, while the robot's reading looks whole.
  for (const [robo, sistema] of [
    [{ ...lida('robô'), continua: 'eproc' }, ''],
    [lida('robô'), 'Eproc'],
  ] as const) {
    const { consultaRobo, aberta, banco } = comecar(robo, inteira, sistema);
    expect((await consultaRobo(NUMERO)).itens.map(({ fonte }) => fonte)).toEqual(['robô', 'eproc']);
    expect(aberta.mock.calls.flat()).toEqual(['em fundo']);
    // Once for the robot's part, before the page is opened, and once for the whole.
    expect(banco.registrarResultado).toHaveBeenCalledTimes(2);
  }
});

/**
 * Secrecy ends the search whether or not the lawyer is there; a verification ends it only when he
 * isn't.
 */
const SEGREDO = falhaPor('segredo', 'O processo corre em segredo.');
const CAPTCHA = falhaPor('verificacao', 'O e-SAJ quer ver uma pessoa.');

// The columns are the robot's answer, whether the lawyer is there, the source expected and the
// services consulted. All cases run as an update, so without him the page is read by 'da vigia'
// and not 'em fundo'.
test.each<[string, RespostaDaFonte | Error | undefined, boolean, string, string[]]>([
  ['the robot reads it', lida('robô'), false, 'robô', []],
  ['the robot doesn’t find it', { itens: [] }, false, 'página', ['da vigia']],
  ['the robot fails', new Error('Sem resposta.'), false, 'página', ['da vigia']],
  ['the court asks the robot for a person, who is there', CAPTCHA, true, 'página', ['à vista']],
  ['there is no robot', undefined, true, 'página', ['à vista']],
])('%s', async (_caso, robo, interativo, fonte, janelas) => {
  const { consultaRobo, aberta, banco } = comecar(robo);
  const leitura = await consultaRobo(NUMERO, { interativo, origem: 'atualizacao' });
  // The stubs give neither oficial nor consultadoEm: both are added to the robot's items and to
  // the page's alike.
  expect(leitura.itens).toEqual([{ ...lida(fonte).itens[0], oficial: true, consultadoEm: expect.any(String) }]);
  expect(aberta.mock.calls.flat()).toEqual(janelas);
  expect(banco.registrarResultado).toHaveBeenCalledExactlyOnceWith(leitura, { origem: 'atualizacao' });
  // What an update had noted while the lawyer was awaited holds no longer.
  expect(banco.definirVerificacao).toHaveBeenCalledExactlyOnceWith(NUMERO, null);
});

// In the first two cases the page could be read, so the failure shows that it wasn't tried. An
// empty message falls back on the text for its kind of pending matter.
test.each<[string, Error | undefined, RespostaPorNumero, boolean, string]>([
  ['secrecy', SEGREDO, daPagina, true, SEGREDO.message],
  ['a verification with nobody there', CAPTCHA, daPagina, false, CAPTCHA.message],
  ['the page asks for the lawyer', undefined, pendente('O TJSP pediu…'), false, 'O TJSP pediu…'],
  ['the page doesn’t say why', undefined, pendente(), false, 'O site pediu verificação.'],
  ['the lawyer closed the window', undefined, { cancelado: true }, true, 'A janela do tribunal foi fechada'],
])('no reading: %s', async (_caso, robo, pagina, interativo, mensagem) => {
  const { consultaRobo, banco } = comecar(robo, pagina);
  // Given a string, toThrow looks for it inside the message, so the beginning is enough for the
  // closed window.
  await expect(consultaRobo(NUMERO, { interativo })).rejects.toThrow(mensagem);
  expect(banco.registrarResultado).not.toHaveBeenCalled();
});

test('a second search within a minute takes the first one’s reading', async () => {
  const { consultaRobo, aberta, banco } = comecar(undefined);
  // A bank that fails must not cost the reader his answer: the error is swallowed and the reading
  // is returned and remembered.
  banco.registrarResultado.mockImplementation(() => {
    throw new Error('disco cheio');
  });
  // The second is forced and so may show a window, but it joins the first, which is still on its
  // way in the background. That is why only 'em fundo' is noted.
  const [uma, outra] = await Promise.all([consultaRobo(NUMERO), consultaRobo(NUMERO, { forcar: true })]);
  expect(await consultaRobo(NUMERO)).toEqual(uma);
  expect(outra).toEqual(uma);
  expect(aberta).toHaveBeenCalledExactlyOnceWith('em fundo');
  // With no call left to join, forcar skips the remembered reading, and since interativo follows
  // it, the visible service is used.
  await consultaRobo(NUMERO, { forcar: true });
  expect(aberta).toHaveBeenLastCalledWith('à vista');
});
