/*
 * Walks through the application with the keyboard alone, from the first screen to a saved lawsuit,
 * deadline and document request, and then reads the stored data to see that they belong together.
 * The helpers build on one another: one presses Tab until the wanted name has the focus, the other
 * two then type or press Enter there. Focus carries over from step to step, so the steps can't be
 * reordered freely.
 */
import { expect, test } from 'vitest';
import { apagarPassageira } from '../src/platform/pastas.js';
import { listar } from '../src/store/cadastros/cadastros.js';
import { COLECOES } from '../src/store/colecoes.js';
import { abrirAplicativo, irPara, novoComputador } from './aplicativo.js';

test('a new office gets to its first lawsuit, deadline and document without touching the mouse', async () => {
  const computador = novoComputador();
  const { pagina, fechar } = await abrirAplicativo(computador);
  const { keyboard } = pagina;
  const titulo = (nome: string) => pagina.getByRole('heading', { name: nome, exact: true, level: 1 }).waitFor();

  /** Goes on with the Tab key to whatever has this name, as somebody who doesn't know the way would. */
  async function ate(nome: string): Promise<void> {
    // More than once around the page, which may still be loading.
    for (const fim = Date.now() + 60_000; Date.now() < fim; ) {
      const foco = await pagina.evaluate(() => {
        // A field is known by the text of its first label, a button or link by its own text.
        const { labels, textContent } = document.activeElement as HTMLInputElement;
        return labels?.[0]?.textContent ?? textContent ?? '';
      });
      // The start of the text is enough, and the focus is looked at before Tab is pressed, so a
      // control that already has it is not skipped.
      if (foco.trim().startsWith(nome)) return;
      await keyboard.press('Tab');
    }
    throw new Error(`Sem caminho até ${nome}`);
  }
  const escrever = async (nome: string, texto: string) => {
    // Text goes in at the cursor and clears nothing, which is why corrections further down press
    // Control+A first.
    await ate(nome);
    await keyboard.type(texto);
  };
  const acionar = async (nome: string) => {
    await ate(nome);
    await keyboard.press('Enter');
  };

  try {
    await titulo('Boas-vindas ao Vestorin');
    // Typing goes to whatever has the focus, so the field must have it before the first key.
    await pagina.getByLabel('E-mail').and(pagina.locator(':focus')).waitFor();
    await keyboard.type('helena@pradolemso.adv.br');
    await keyboard.press('Enter');
    await titulo('Crie sua conta');
    await acionar('Corrigir o e-mail');
    await titulo('Boas-vindas ao Vestorin');
    await expect.poll(() => pagina.getByLabel('E-mail').inputValue()).toBe('helena@pradolemso.adv.br');
    await keyboard.press('Control+A');
    await keyboard.type('helena@pradolemos.adv.br');
    await keyboard.press('Enter');
    await titulo('Crie sua conta');
    await escrever('Nome completo', 'Helena Prado');
    await escrever('Senha', 'cartório 2027');
    await escrever('Confirme a senha', 'cartório 2027');
    await keyboard.press('Enter');

    await titulo('Painel geral');
    await pagina.getByText('Olá, Helena').waitFor();
    await acionar('+ Novo processo');
    await titulo('Novo processo');
    // Who has typed nothing goes back without a question.
    await expect.poll(() => pagina.getByLabel('Advogado responsável').inputValue()).toBe('Helena Prado');
    await acionar('Cancelar');
    await titulo('Painel geral');
    await acionar('+ Novo processo');
    await titulo('Novo processo');
    await escrever('Nome do cliente', 'Marta Oliveira');
    await escrever('Número CNJ', '0000001-40.2024.8.26.0100');
    // Leaving the number field brings out its error. The number refused here and the one accepted
    // below differ only in the check digits, 40 against 39.
    await ate('Juízo');
    await pagina.getByText('Número CNJ inválido.').waitFor();
    await keyboard.press('Shift+Tab');
    await keyboard.press('Control+A');
    await keyboard.type('00000013920248260100');
    await escrever('Área jurídica', 'Civil');
    // Nobody else is there yet.
    await expect.poll(() => pagina.getByLabel('Advogado responsável').inputValue()).toBe('Helena Prado');
    await acionar('Salvar');

    await titulo('Gestão de processos');
    await pagina.getByText('Processo salvo.').waitFor();
    // The new lawsuit is in sight, and Enter opens it.
    await expect.poll(() => pagina.locator('tr:has(:focus)').textContent()).toContain('Marta Oliveira');
    await keyboard.press('Enter');
    await titulo('Marta Oliveira');
    await acionar('+ Prazo');
    await escrever('Título', 'Protocolar réplica');
    // Typed as bare digits. With 05 for both day and month, the date stored is 2097-05-05
    // whichever of them the field takes first.
    await escrever('Prazo', '05052097');
    await acionar('Salvar');
    await pagina.getByText('Tarefa salva.').waitFor();
    await acionar('+ Pedir documento');
    await escrever('Documento', 'Procuração');
    await keyboard.press('Enter');
    await pagina.getByText('Documento incluído.').waitFor();
    // Who works alone answers for the next lawsuit too.
    await irPara(pagina, 'novo-processo.html');
    await expect.poll(() => pagina.getByLabel('Advogado responsável').inputValue()).toBe('Helena Prado');

    const { dados } = computador;
    // The check goes past the page to the stored data: deadline and document must bear the id of
    // the lawsuit, and the lawsuit that of the only person registered.
    const [processo] = COLECOES.processos.ler(dados);
    const [helena] = listar(dados, 'colaboradores');
    expect(helena?.nome).toBe('Helena Prado');
    expect(processo).toMatchObject({ cliente: 'Marta Oliveira', responsavelId: helena?.id });
    expect(listar(dados, 'prazos')).toMatchObject([{ data: '2097-05-05', processoId: processo?.id }]);
    expect(COLECOES.solicitacoes.ler(dados)).toMatchObject([{ nome: 'Procuração', processoId: processo?.id }]);
  } finally {
    // The application is closed before its folder is deleted, also when a step above has failed.
    await fechar();
    await apagarPassageira(computador.casa);
  }
});
