import { writeFileSync } from 'node:fs';
import { join } from 'node:path';
import { afterAll, beforeAll, expect, test } from 'vitest';
import { apagarPassageira } from '../src/platform/pastas.js';
import { criarFontes } from '../testing/fontes.js';
import {
  type Aplicativo,
  abrirAplicativo,
  destrancarCofre,
  entrar,
  irPara,
  novoComputador,
  responderDialogos,
  temCofre,
  tudoQueGuarda,
} from './aplicativo.js';

/** What the user types and nobody may read again. */
const SEGREDOS = ['chave-secreta-1234', 'senha-do-tribunal', 'senha-do-certificado'] as const;
/**
 * Taken from the list, so that a value typed in a test is also one that `semSegredos` looks for.
 */
const [CHAVE, SENHA, SENHA_DO_CERTIFICADO] = SEGREDOS;
const NUMERO = '0001234-72.2024.8.19.0001';

const fontes = await criarFontes();
/**
 * The options have to be in the environment when the process starts, which is why the sources are
 * created before the computer.
 */
const computador = novoComputador({ NODE_OPTIONS: fontes.opcoesDoNode });
/**
 * Stands in for the system's file dialog, which a browser test cannot operate: the path given to
 * `escolher` is the answer to the next one.
 */
const escolher = responderDialogos(computador);
let aplicativo: Aplicativo;
let pagina: Aplicativo['pagina'];

beforeAll(async () => {
  // The key store must be open before the application starts, since the tests expect it to be
  // usable from the beginning.
  if (temCofre) destrancarCofre(computador);
  aplicativo = await abrirAplicativo(computador);
  pagina = aplicativo.pagina;
  await entrar(pagina);
});
afterAll(async () => {
  await aplicativo.fechar();
  fontes.fechar();
  await apagarPassageira(computador.casa);
});

/** No page of the panel shows this card: no search uses the paid source. The import is the page's own, in a text. */
const mostrarFontePaga = () =>
  pagina.evaluate(`(async () => {
    const area = document.createElement('div');
    area.className = 'area';
    document.getElementById('conteudo').replaceChildren(area);
    await (await import('/research/avancada/fonte-premium.js')).renderFontePremium(area);
  })()`);
const clicar = (nome: string) => pagina.getByRole('button', { name: nome, exact: true }).click();
const aparece = (texto: string) => pagina.getByText(texto).waitFor();

/** What was typed stands in no file, in no line of the log and nowhere on the page. */
async function semSegredos(): Promise<void> {
  // `content()` gives the markup and not what is typed in a field, so the test checks the emptied
  // key field separately.
  const vistos = [tudoQueGuarda(computador), aplicativo.registro(), await pagina.content()].join('\n');
  for (const segredo of SEGREDOS) expect(vistos).not.toContain(segredo);
}

test.runIf(temCofre)('the paid source is set up and tried', async () => {
  await mostrarFontePaga();
  await aparece('○ Inativa · provedor: nenhum · chave: não informada');
  // Pressed with the field still empty, to see that nothing is saved without a key.
  await clicar('Salvar chave');
  await aparece('Informe a chave.');
  await pagina.getByLabel('Chave da fonte paga').fill(CHAVE);
  await pagina.keyboard.press('Enter');
  await aparece('chave: guardada');
  expect(await pagina.getByLabel('Chave da fonte paga').inputValue()).toBe('');
  // Guarding a key doesn't turn the source on: it becomes active after a provider is chosen and
  // saved too.
  await pagina.getByLabel('Fonte paga', { exact: true }).selectOption('Escavador');
  await clicar('Salvar fonte');
  await aparece('● Ativa · provedor: escavador');

  // Dropping the first character leaves 19 of the 20 digits, so the form must refuse it.
  await pagina.getByLabel('Número CNJ de teste').fill(NUMERO.slice(1));
  await clicar('Testar');
  await aparece('Informe um número CNJ com 20 dígitos para testar.');
  await pagina.getByLabel('Número CNJ de teste').fill(NUMERO);
  // Status 402 must reach the user as the reason, credits used up, and not as a bare number.
  fontes.responder = () => 402;
  await clicar('Testar');
  await aparece('Falhou: Escavador: os créditos do plano acabaram.');
  // One answer with one party in it accounts for the message below: one lawsuit, with one party.
  fontes.responder = () => ({ json: { partes: [{ nome: 'Marta Oliveira' }] } });
  await clicar('Testar');
  await aparece('OK — 1 processo retornado pelo Escavador (API), com 1 parte');
  await semSegredos();
  // Removing the key makes the source inactive but keeps the chosen provider.
  await clicar('Remover chave');
  await aparece('○ Inativa · provedor: escavador · chave: não informada');
});

test.runIf(temCofre)('a lawyer’s access to a court is registered, tried and removed', async () => {
  await pagina.getByRole('navigation').getByRole('button', { name: 'Configurações e backup' }).click();
  await aparece('Nenhum acesso cadastrado.');
  await clicar('+ Novo acesso');
  const tribunais = pagina.getByLabel('Tribunal', { exact: true }).locator('option');
  // Polled because the list of courts is filled in after the form opens; the first and last names
  // are read only when it is complete.
  await expect.poll(() => tribunais.count()).toBe(59);
  expect([await tribunais.first().textContent(), await tribunais.last().textContent()]).toEqual(['TJAC', 'TST']);
  await pagina.getByLabel('CPF do advogado').fill('529.982.247-25');
  await pagina.getByLabel('Senha do sistema do tribunal').fill(SENHA);
  await clicar('Salvar');
  await aparece('Informe o endereço oficial');
  // Saving without the address was refused just above. The other fields keep what was typed, so
  // only this one is added.
  await pagina.getByLabel('Endereço do serviço do tribunal').fill('https://mni.tjrj.jus.br/intercomunicacao');
  await pagina.keyboard.press('Enter');
  const cartao = pagina.locator('.acessos-mni');
  const linha = cartao.locator('tbody tr').first();
  // The table shows the first three and the last two digits of the CPF and masks the rest.
  await linha.getByText('529.***.***-25').waitFor();
  expect(await linha.locator('td').allTextContents()).toMatchObject([
    'TJRJ',
    '529.***.***-25',
    '—',
    expect.any(String),
  ]);

  // A refusal by the court must be explained in words that tell the lawyer what to check.
  fontes.responder = () => 403;
  await clicar('Testar conexão');
  await aparece(
    'Não conectou: O tribunal recusou o acesso. Confira o CPF, a senha e se ele exige credenciamento ou certificado.',
  );
  const aviso = `<aviso tipoComunicacao="Intimação" dataDisponibilizacao="20260302"><processo numero="${NUMERO}"/></aviso>`;
  // Here the answer is a function that writes the XML itself, in place of a status or a JSON
  // value. The date 20260302 in it must appear as 02/03/2026 in the list.
  fontes.responder = () => (resposta) => void resposta.end(`<Envelope><sucesso>true</sucesso>${aviso}</Envelope>`);
  await clicar('Testar conexão');
  await aparece('O TJRJ aceitou o acesso. 1 intimação pendente.');
  await clicar('Intimações pendentes');
  await pagina.getByRole('row', { name: `02/03/2026 Intimação ${NUMERO}` }).waitFor();

  const certificado = join(computador.casa, 'a1.pfx');
  // The content is mere filler: the test sees that the file is registered, not that a court
  // accepts it.
  writeFileSync(certificado, Buffer.alloc(2000, 1));
  // The path is set before the button that opens the file dialog, or there would be nothing to
  // answer it with.
  escolher(certificado);
  await clicar('Certificado A1');
  await pagina.getByLabel('Senha do certificado').fill(SENHA_DO_CERTIFICADO);
  await clicar('Escolher arquivo .pfx/.p12');
  await linha.getByText('A1 cadastrado').waitFor();
  await semSegredos();
  await clicar('Certificado A1');
  await clicar('Remover certificado');
  // The dash in the line comes back when the certificate is gone, while the access itself remains.
  await linha.getByText('—').waitFor();

  await cartao.getByRole('button', { name: 'Remover' }).click();
  // The first button only asks; the access goes away after the same word is pressed in the
  // confirmation.
  await pagina.getByRole('alertdialog').getByRole('button', { name: 'Remover' }).click();
  await aparece('Nenhum acesso cadastrado.');

  // From a lawsuit that its court shows to lawyers alone, the form opens for that court.
  const tribunal = () => pagina.getByLabel('Tribunal', { exact: true }).inputValue();
  // The import is given as text so that the page resolves it at its own address and not the test
  // runner.
  await pagina.evaluate("import('/research/tribunal/acessos-mni.js').then(({ irAoAcesso }) => irAoAcesso('TJSP'))");
  await expect.poll(tribunal).toBe('tjsp');
  // The same form can also be reached by address, with the court in the query.
  await irPara(pagina, 'painel.html?modulo=configuracoes&acesso=tjrj');
  await expect.poll(tribunal).toBe('tjrj');
});
