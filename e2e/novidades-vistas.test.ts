import { mkdirSync, writeFileSync } from 'node:fs';
import { join } from 'node:path';
import { afterAll, expect, test } from 'vitest';
import { registroVazio } from '../src/research/banco/registro.js';
import { diaDoCarimbo } from '../src/shared/datas.js';
import { ARQUIVO_DO_BANCO } from '../src/shared/research/banco-processos.js';
import { somenteDigitos } from '../src/shared/texto.js';
import { salvar } from '../src/store/cadastros/cadastros.js';
import { salvarProcesso } from '../src/store/processos/processos.js';
import { numeroJudicial } from '../testing/escritorio.js';
import { estatisticaDeExemplo } from '../testing/estatistica.js';
import { criarFontes } from '../testing/fontes.js';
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
  await pagina.waitForTimeout(300);
  expect(await novas()).toBe(1);
  await ato.scrollIntoViewIfNeeded();
  await expect.poll(novas).toBe(0);
});

test('what a court answers while its page is out of sight is news', async () => {
  fontes.responder = ({ endereco, corpo }) =>
    endereco.includes('datajud') ? { json: estatisticaDeExemplo(corpo) } : 503;
  await pagina.addInitScript(() => Object.defineProperty(document, 'hidden', { value: true }));
  await irPara(pagina, `painel.html?modulo=pesquisas&monitorado=${numero}`);
  await pagina.getByText('Não-Provimento').first().waitFor();
  await pagina.waitForTimeout(300);
  expect(await novas()).toBeGreaterThan(0);
});
