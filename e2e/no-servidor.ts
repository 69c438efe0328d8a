import { mkdirSync } from 'node:fs';
import { join } from 'node:path';
import type { Page } from 'playwright-core';
import type { Servicos } from '../src/central-servidor/central.js';
import { criarServidorCentral } from '../src/central-servidor/servidor.js';
import { hashSenha } from '../src/http/seguranca.js';
import { apagarPassageira } from '../src/platform/pastas.js';
import { novaPessoa, novoEscritorio, SERVICOS } from '../testing/escritorio-no-servidor.js';
import { novaPasta } from '../testing/pasta-de-testes.js';
import { type Aplicativo, abrirAplicativo, novoComputador, ouRetratar, pronta } from './aplicativo.js';

/** Everybody's. */
export const SENHA = 'cartório 2027';

/** In the page: what it looks at every few seconds it looks at twice a second, so that no test has to wait for it. */
function olharMaisVezes(): void {
  const { setInterval } = globalThis;
  globalThis.setInterval = ((acao: () => void, ms: number) => setInterval(acao, ms / 16)) as typeof setInterval;
}

/**
 * An office on a real server: Helena manages it, Ana has the usual rights, Beto none. Each of them can be given a
 * computer of their own, with the application as it was built there or at `aplicativo`.
 */
export async function iniciarEscritorioNoServidor(servicos: Partial<Servicos> = {}, aplicativo?: string) {
  const arquivo = join(novaPasta(), 'central.db');
  const criar = () => criarServidorCentral({ arquivo, servicos: { ...SERVICOS, ...servicos } });
  let servidor = criar();
  const { db } = servidor;
  const porta = await servidor.iniciar();
  const escritorioId = novoEscritorio(db, 'Prado & Lemos');
  const pessoas = {
    helena: novaPessoa(db, escritorioId, 'Helena Prado', [], 'gerente'),
    ana: novaPessoa(db, escritorioId, 'Ana Lemos'),
    beto: novaPessoa(db, escritorioId, 'Beto Reis', []),
  };
  const { salt, hash } = await hashSenha(SENHA);
  db.prepare('UPDATE usuarios SET salt = ?, hash = ?').run(salt, hash);
  const fechamentos: (() => Promise<void>)[] = [];

  /**
   * Signs somebody in at a computer of his own and answers its window, on the first page of the panel. `guardar` may put
   * data into the folder of that computer, whose way to the server may lead through another port.
   */
  async function entrar(
    quem: keyof typeof pessoas,
    guardar?: (pasta: string) => void,
    por = porta,
  ): Promise<Aplicativo & { pagina: Page }> {
    const computador = novoComputador({ VESTORIN_CENTRAL_URL: `http://127.0.0.1:${por}` });
    mkdirSync(computador.dados, { recursive: true });
    guardar?.(computador.dados);
    const aberto = await abrirAplicativo(computador, aplicativo);
    fechamentos.push(async () => {
      await aberto.fechar();
      await apagarPassageira(computador.casa);
    });
    const { pagina } = aberto;
    await pagina.addInitScript(olharMaisVezes);
    await pagina.getByLabel('E-mail').fill(pessoas[quem].email);
    await pagina.getByLabel('Senha', { exact: true }).fill(SENHA);
    await pagina.getByRole('button', { name: 'Entrar' }).click();
    await ouRetratar(pagina.locator('#tituloPagina').waitFor());
    await pronta(pagina);
    return aberto;
  }

  /** What happens while the server is down; then it is there again, at the same address. */
  async function semServidor(entretanto: () => Promise<unknown>): Promise<void> {
    await servidor.parar();
    await entretanto();
    servidor = criar();
    await servidor.iniciar({ porta });
  }

  async function encerrar(): Promise<void> {
    await Promise.all(fechamentos.map((fechar) => fechar()));
    await servidor.parar();
  }
  return { arquivo, servidor, db, porta, escritorioId, ...pessoas, entrar, semServidor, encerrar };
}
