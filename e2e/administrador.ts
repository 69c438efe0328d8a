import type { Page } from 'playwright-core';
import { totp } from '../src/http/seguranca.js';

const DONO = {
  email: 'dono@pradolemos.adv.br',
  nome: 'Helena Prado',
  senha: 'senha do console',
  bootstrapToken: 'uma frase que ninguém adivinha',
};

/** Makes an owner of this installation, without the screens that lead there. Answers the secret of his authenticator. */
export async function criarProprietario(pagina: Page): Promise<string> {
  const segredo = await pagina.evaluate(async (dono) => {
    await vestorin.adminIniciarLocal(dono);
    return (await vestorin.adminPrepararProprietario(dono)).secretTotp;
  }, DONO);
  await pagina.evaluate((dados) => vestorin.adminAtivarProprietario(dados), { ...DONO, codigo: totp(segredo) });
  return segredo;
}

/** Signs him in to the administration, and gives it an office where there is none. */
export async function administrar(pagina: Page, segredo: string): Promise<void> {
  await pagina.evaluate((dados) => vestorin.adminLogin(dados), { ...DONO, codigo: totp(segredo) });
  await pagina.evaluate(async () => {
    if ((await vestorin.adminEscritorios()).escritorios.length) return;
    await vestorin.adminSalvarEscritorio({
      nome: 'Prado & Lemos',
      responsavel: 'Helena Prado',
      documento: '11222333000181',
      email: 'contato@pradolemos.adv.br',
      status: 'ativo',
    });
  });
}
