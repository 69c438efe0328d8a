import { mkdirSync, writeFileSync } from 'node:fs';
import { join } from 'node:path';
import { afterAll, expect, test } from 'vitest';
import * as caixa from '../src/consultation/monitoramento/alertas-djen.js';
import { sha256 } from '../src/consultation/monitoramento/sha256.js';
import { registroVazio } from '../src/research/banco/registro.js';
import { diaDoCarimbo } from '../src/shared/datas.js';
import { ARQUIVO_DO_BANCO } from '../src/shared/research/banco-processos.js';
import { somenteDigitos } from '../src/shared/texto.js';
import { salvar } from '../src/store/cadastros/cadastros.js';
import { salvarProcesso } from '../src/store/processos/processos.js';
import { numeroJudicial } from '../testing/escritorio.js';
import { estatisticaDeExemplo } from '../testing/estatistica.js';
import { criarFontes } from '../testing/fontes.js';
import { comunicacao, naGazeta } from '../testing/gazeta.js';
import { abrirAplicativo, entrar, irPara, novoComputador } from './aplicativo.js';

const fontes = await criarFontes();
const computador = novoComputador({ NODE_OPTIONS: fontes.opcoesDoNode, VESTORIN_DATAJUD_APIKEY: 'a'.repeat(60) });
const { dados } = computador;
mkdirSync(dados, { recursive: true });

/** A lawsuit that somebody has followed for a year. */
const numero = somenteDigitos(numeroJudicial(9));
const ONTEM = new Date(Date.now() - 86_400_000).toISOString();
const sentenca = { id: 'a', data: diaDoCarimbo(ONTEM), nome: 'Sentença publicada', codigo: '', fonte: 'DataJud' };
const registro = {
  ...registroVazio(numero, '2026-01-01T12:00:00.000Z', 'monitorar'),
  ...{ ultimaConsulta: ONTEM, seguidoEm: '2026-01-01T12:00:00.000Z', monitorado: true },
  ...{ movimentos: [sentenca], novidades: 1, novas: ['a'] },
};
writeFileSync(join(dados, ARQUIVO_DO_BANCO), JSON.stringify({ versao: 1, processos: { [numero]: registro } }));

const { pagina, fechar } = await abrirAplicativo(computador);
afterAll(async () => {
  await fechar();
  fontes.fechar();
});
await entrar(pagina);
const processo = salvarProcesso(dados, { cliente: 'Ótica Íris', area: 'Civil', responsavel: 'Helena Prado', numero });
const novas = () => pagina.evaluate(async (um) => (await vestorin.bancoObter(um))?.novidades, numero);

test('what lies further down a page is news until somebody gets there', async () => {
  for (let n = 0; n < 7; n++) {
    salvar(dados, 'prazos', { titulo: `Tarefa ${n}`, data: '2026-12-30', processoId: processo.id, status: 'Aberto' });
  }
  await pagina.setViewportSize({ width: 1366, height: 600 });
  await irPara(pagina, `detalhes-processo.html?id=${processo.id}`);
  const ato = pagina.getByRole('listitem').filter({ hasText: 'Sentença publicada' });
  await ato.waitFor();
  await pagina.waitForTimeout(1500);
  expect(await novas()).toBe(1);
  // Nor does anybody see what stands behind another window.
  await pagina.evaluate(() => Object.assign(document, { hasFocus: () => false }));
  await ato.scrollIntoViewIfNeeded();
  await pagina.waitForTimeout(1500);
  expect(await novas()).toBe(1);
  await pagina.evaluate(() => Reflect.deleteProperty(document, 'hasFocus'));
  await expect.poll(novas).toBe(0);
});

test('who only scrolls past the texts of publications has read none', async () => {
  const publicadas = Array.from({ length: 5 }, (_, ordem) => comunicacao(numero, ordem));
  fontes.responder = ({ endereco }) => (endereco.includes('comunicaapi') ? naGazeta(endereco, publicadas) : 503);
  const novidades = publicadas.map(({ hash }) => ({
    chave: sha256(hash),
    processo: numero,
    tipo: '',
    orgao: '',
    data: '',
  }));
  caixa.registrar(dados, { acompanhamentoId: '', origem: '', novidades });
  await pagina.clock.install();
  await irPara(pagina, 'painel.html?modulo=pesquisas');
  await pagina.getByLabel('Pesquisar processos por').fill(numero);
  await pagina.keyboard.press('Enter');
  const textos = pagina.locator('.publicacoes');
  await textos.waitFor();
  await pagina.clock.pauseAt(Date.now() + 60_000);
  await pagina.mouse.move(700, 300);
  const passou = () => textos.evaluate((lista) => lista.getBoundingClientRect().bottom < 0);
  while (!(await passou())) await pagina.mouse.wheel(0, 200);
  await pagina.clock.runFor(900);
  // Nor who comes past them again a moment later.
  await pagina.mouse.wheel(0, -900);
  await pagina.waitForTimeout(300);
  await pagina.clock.runFor(600);
  await pagina.waitForTimeout(300);
  expect(caixa.contarNaoLidos(dados)).toBe(5);
  await pagina.clock.resume();
  await textos
    .getByText(/^Fica a parte autora/)
    .first()
    .scrollIntoViewIfNeeded();
  await expect.poll(() => caixa.contarNaoLidos(dados)).toBeLessThan(5);
});

test('what a court answers while its user is in another window is news', async () => {
  fontes.responder = ({ endereco, corpo }) =>
    endereco.includes('datajud') ? { json: estatisticaDeExemplo(corpo) } : 503;
  await pagina.addInitScript(() => Object.assign(document, { hasFocus: () => false }));
  await irPara(pagina, `painel.html?modulo=pesquisas&monitorado=${numero}`);
  await pagina.getByText('Não-Provimento').first().waitFor();
  await pagina.waitForTimeout(300);
  expect(await novas()).toBeGreaterThan(0);
});
