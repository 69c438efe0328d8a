/*
 * Takes the whole application through an office's first day, by the labels and buttons that a user
 * sees, then closes it and opens it again on the same made-up computer. The order of the steps
 * matters: the department is needed by the colleague, and client and colleague by the lawsuit,
 * which the task and the document then point to. The second half only reads, so what it finds must
 * have come from the disk.
 */
import { writeFileSync } from 'node:fs';
import { join } from 'node:path';
import { expect, test } from 'vitest';
import { apagarPassageira } from '../src/platform/pastas.js';
import { abrirAplicativo, entrar, novoComputador, PROPRIETARIO, responderDialogos } from './aplicativo.js';

test('a day at an empty office: everything written down is there the next morning', async () => {
  const computador = novoComputador();
  // The returned function sets the file with which the dialogs answer. It is chosen once and
  // serves both attachments below.
  const escolher = responderDialogos(computador);
  const papel = join(computador.casa, 'procuração assinada.pdf');
  writeFileSync(papel, '%PDF-1.4');
  escolher(papel);

  // `let`, because the second opening replaces both. The helpers below read `pagina` when they are
  // called, and so follow it to the new window.
  let { pagina, fechar } = await abrirAplicativo(computador);
  const campo = (nome: string) => pagina.getByLabel(nome);
  const clicar = (nome: string) => pagina.getByRole('button', { name: nome }).click();
  const irPara = async (entrada: string) => {
    await pagina.getByRole('navigation').getByText(entrada, { exact: true }).click();
    // Waits for a card of the page, so that the next step doesn't look for its button too early.
    await pagina.locator('#conteudo .card, main .card').first().waitFor();
  };
  // Polls, because the notice may still show the message of the step before.
  const lerAviso = (texto: string) => expect.poll(() => pagina.locator('#aviso span').textContent()).toBe(texto);
  const linha = (texto: string) => pagina.locator('tbody tr').filter({ hasText: texto });

  try {
    await entrar(pagina);
    await irPara('Departamentos');
    await clicar('+ Novo departamento');
    await campo('Nome do departamento').fill('Civil');
    await clicar('Salvar');
    await lerAviso('Departamento salvo.');

    await irPara('Colaboradores');
    await clicar('+ Novo colaborador');
    await campo('Nome completo').fill('Tiago Nunes');
    await campo('Departamento').selectOption('Civil');
    await clicar('Salvar');
    await lerAviso('Colaborador salvo.');

    await irPara('Clientes');
    await clicar('+ Novo cliente');
    await campo('Nome ou razão social').fill('Marta Oliveira');
    await campo('CPF ou CNPJ').fill('529.982.247-25');
    await clicar('Salvar');
    await lerAviso('Cliente salvo.');

    await irPara('Processos');
    await pagina.getByRole('link', { name: '+ Novo processo' }).click();
    await campo('Nome do cliente').fill('Marta Oliveira');
    // Typed key by key, so that the field's formatting sees each digit. 250000 means whole reais,
    // and is read back the next morning as R$ 250.000,00.
    await campo('Valor da causa').pressSequentially('250000');
    await campo('Honorários contratuais').fill('20');
    await campo('Área jurídica').fill('Civil');
    await campo('Advogado responsável').selectOption('Tiago Nunes');
    await clicar('Salvar');
    await lerAviso('Processo salvo.');

    await irPara('Prazos e tarefas');
    await clicar('+ Nova tarefa');
    await campo('Título').fill('Protocolar réplica');
    // Without `exact`, the label would also match any longer one that contains the word. The
    // option shows 000001, the number that the program gave to the first lawsuit.
    await pagina.getByLabel('Processo', { exact: true }).selectOption('000001 · Marta Oliveira');
    await campo('Responsável').selectOption('Tiago Nunes');
    await pagina.getByLabel('Prazo', { exact: true }).fill('2027-03-15');
    await clicar('Salvar');
    await linha('Protocolar réplica').getByRole('button', { name: 'Comprovante' }).click();
    await clicar('Anexar comprovante');
    // Attaching the proof doesn't finish the task, and the notice has to say so.
    await lerAviso('Comprovante anexado. A tarefa continua em aberto.');

    await irPara('Documentos');
    await pagina.getByRole('link', { name: '000001 · Marta Oliveira' }).click();
    await clicar('+ Pedir documento');
    await pagina.getByLabel('Documento', { exact: true }).fill('Procuração');
    await clicar('Salvar');
    await clicar('Anexar');
    await pagina.getByText('procuração assinada.pdf', { exact: true }).waitFor();
    await fechar();

    // The parentheses are needed: a statement that begins with a brace would be read as a block.
    ({ pagina, fechar } = await abrirAplicativo(computador));
    // The account exists by now, so the sign-in form is filled in here instead of going through
    // `entrar`.
    await campo('E-mail').fill(PROPRIETARIO.email);
    await pagina.getByLabel('Senha', { exact: true }).fill(PROPRIETARIO.senha);
    await clicar('Entrar');
    await irPara('Colaboradores');
    expect(await linha('Tiago Nunes').textContent()).toContain('Civil');
    await irPara('Clientes');
    expect(await linha('Marta Oliveira').textContent()).toContain('1 processo');
    await irPara('Prazos e tarefas');
    await linha('Protocolar réplica').getByRole('button', { name: 'Comprovante' }).click();
    await pagina.getByText('Anexo atual: procuração assinada.pdf').waitFor();
    await clicar('Fechar');
    await irPara('Documentos');
    expect(await linha('Procuração').textContent()).toContain('Recebido');
    await irPara('Processos');
    await linha('Marta Oliveira').getByRole('button', { name: 'Editar' }).click();
    // `\s` accepts whatever space the currency format puts after R$, a non-breaking one included.
    await expect.poll(() => campo('Valor da causa').inputValue()).toMatch(/^R\$\s250\.000,00$/);
    expect(await campo('Honorários contratuais').inputValue()).toBe('20');
    await expect.poll(() => campo('Advogado responsável').locator(':checked').textContent()).toBe('Tiago Nunes');
  } finally {
    await fechar();
    await apagarPassageira(computador.casa);
  }
});
