// Saves a picture of every page and dialog of the application, showing a made-up office at work.
import { mkdirSync, rmSync, writeFileSync } from 'node:fs';
import { join } from 'node:path';
import { parseArgs } from 'node:util';
import type { Page } from 'playwright-core';
import { administrar, criarProprietario } from '../e2e/administrador.js';
import { abrirAplicativo, entrar, irPara, novoComputador, pronta, responderDialogos } from '../e2e/aplicativo.js';
import { iniciarEscritorioNoServidor } from '../e2e/no-servidor.js';
import { registrar } from '../src/consultation/monitoramento/alertas-djen.js';
import { PAGINAS, type Pagina } from '../src/pages/panel/paginas.js';
import { PAGINAS_DO_SERVIDOR, type PaginaDoServidor } from '../src/pages/server-mode/paginas.js';
import { apagarPassageira } from '../src/platform/pastas.js';
import { COLECOES } from '../src/store/colecoes.js';
import { numeroJudicial } from '../testing/escritorio.js';
import { estatisticaDeExemplo } from '../testing/estatistica.js';
import { anexarDocumentosDeExemplo, criarEscritorioDeExemplo, redigirMinutasDeExemplo } from '../testing/exemplo.js';
import { preencherEscritorio } from '../testing/exemplo-no-servidor.js';
import { exportacaoDeExemplo, pacoteDeExemplo } from '../testing/exportacao.js';
import { criarFontes } from '../testing/fontes.js';
import { gazetaDeExemplo } from '../testing/gazeta.js';
import { criarPublicacao } from '../testing/publicacao.js';
import { construir } from './construir.mjs';

/** A click in the menu, whose names appear on the pages as well. */
const noMenu = (nome: string) => (pagina: Page) =>
  pagina
    .getByRole('navigation', { name: 'Menu principal' })
    .getByRole('button', { name: new RegExp(`^${nome}`) })
    .click();

/** Waits until the list has this lawsuit with what its sources hold. */
const naLinha = (numero: string) => (pagina: Page) =>
  pagina.locator('tbody tr').filter({ hasText: numero }).filter({ hasText: 'Julgado' }).waitFor();

/**
 * The owner's secret, kept for the whole run. Whichever picture first needs the administration
 * creates the owner, and the later ones reuse the secret, so any choice of pictures works. If the
 * creation fails, this stays undefined and the second try creates the owner again.
 */
let segredo: string | undefined;
const comProprietario = async (pagina: Page) => {
  segredo ??= await criarProprietario(pagina);
  return segredo;
};
/** A page that only administrators open. */
const naAdministracao = (chave: string) => async (pagina: Page) => {
  // Signing in comes first, since the address on the next line opens an administrators' page
  // directly. The wait for a card keeps the picture from showing the frame before its content.
  await administrar(pagina, await comProprietario(pagina));
  await irPara(pagina, `painel.html?modulo=${chave}`);
  await pagina.locator('#conteudo .card').first().waitFor();
};
/** Where the keys lead that open the administration. */
const pelosAtalhos = async (pagina: Page) => {
  // The key press resolves before the page has reacted, so the dialog is what tells that the
  // shortcut worked.
  await pagina.keyboard.press('Control+Alt+Shift+KeyA');
  await pagina.locator('dialog').waitFor();
};

/** A click on the row that says this. */
const naLista = (texto: string | RegExp) => (pagina: Page) =>
  pagina.locator('tbody tr').filter({ hasText: texto }).first().click();

/**
 * Leaves the page on Marta Oliveira's lawsuit. Several paths go on from here, and the heading
 * assures them that the details have replaced the list before they look for a button.
 */
const abrirProcesso = async (pagina: Page) => {
  await noMenu('Processos')(pagina);
  await naLista('Marta Oliveira')(pagina);
  await pagina.getByRole('heading', { name: 'Sobre o processo' }).waitFor();
};
/**
 * The link is found by its ending, whatever stands before the dot. The name has to be the one that
 * the documents are attached to further down.
 */
const abrirDocumentos = async (pagina: Page) => {
  await noMenu('Documentos')(pagina);
  await pagina.getByRole('link', { name: /· Marta Oliveira$/ }).click();
  await pagina.getByText('Procuração assinada', { exact: true }).waitFor();
};

/** Chooses an export and lets the migration wizard analyse it. */
async function analisarExportacao(pagina: Page, nome: string, conteudo: Buffer): Promise<void> {
  // `computador` and `escolher` are constants declared further down. That works because the paths
  // only run from `fotografarTodas`, after both have their values; calling one while `TELAS` is
  // being built would throw.
  const arquivo = join(computador.casa, nome);
  writeFileSync(arquivo, conteudo);
  // The answer has to be in place before the click below, which opens the file dialog that
  // receives it.
  escolher(arquivo);
  await noMenu('Migração de dados')(pagina);
  await pagina.getByRole('button', { name: 'Escolher arquivo' }).click();
  await pagina.getByRole('heading', { name: `Arquivo: ${nome}` }).waitFor();
}
/**
 * Stops with the columns chosen but not yet applied, which is the picture 'migracao-mapeamento'.
 * `revisarExportacao` goes on from the same point. Both column names have to exist in the example
 * export, or `selectOption` waits until it times out.
 */
const mapearExportacao = async (pagina: Page) => {
  await analisarExportacao(pagina, 'processos-2026.csv', exportacaoDeExemplo());
  await pagina.getByText('Escolher as colunas do arquivo').click();
  await pagina.getByLabel('Coluna para Cliente').selectOption('polo_ativo');
  await pagina.getByLabel('Coluna para Área jurídica').selectOption('materia');
};
const revisarExportacao = async (pagina: Page) => {
  await mapearExportacao(pagina);
  await pagina.getByRole('button', { name: 'Analisar com estas colunas' }).click();
  // Names match by substring unless `exact` is set, so this picks the button called just that. The
  // text awaited next tells that the new analysis is in, not the first one.
  await pagina.getByRole('button', { name: 'Analisar de novo', exact: true }).click();
  await pagina.getByText('Arquivo analisado com estas colunas.').waitFor();
};

/**
 * What a path returns is ignored, so it may simply end in a click or a wait. It has to leave the
 * page on what the picture shows.
 */
type Caminho = (pagina: Page) => Promise<unknown>;

/** Each picture by its name, and the way from the signed-in panel to it. */
const TELAS: Readonly<Record<string, Caminho>> = {
  'administracao-inicio': pelosAtalhos,
  'administracao-segredo': async (pagina) => {
    // Walks through the creation of the owner but stops where the key is shown. `segredo` stays
    // undefined, so `comProprietario` still creates the owner afterwards. This entry therefore
    // stands before those that need an owner.
    await pelosAtalhos(pagina);
    await pagina.getByLabel('E-mail de quem administra').fill('dono@pradolemos.adv.br');
    await pagina.getByLabel('Crie uma frase de segurança').fill('uma frase que ninguém adivinha');
    await pagina.keyboard.press('Enter');
    await pagina.getByLabel('Seu nome').fill('Helena Prado');
    await pagina.getByLabel('Crie uma senha').fill('senha do console');
    await pagina.keyboard.press('Enter');
    await pagina.getByText('Copiar chave').waitFor();
  },
  'administracao-entrar': async (pagina) => {
    await comProprietario(pagina);
    // The shortcut has to find an owner who exists but isn't signed in. Creating one may leave the
    // session open, hence the sign-out before the keys.
    await pagina.evaluate(() => vestorin.adminLogout());
    await pelosAtalhos(pagina);
  },
  ...Object.fromEntries(
    Object.entries<Pagina>(PAGINAS).map(([chave, { rotulo, semAdministracao }]) => [
      chave,
      semAdministracao ? naAdministracao(chave) : noMenu(rotulo),
    ]),
  ),
  'gestores-do-escritorio': async (pagina) => {
    await naAdministracao('admin_global')(pagina);
    await pagina.getByRole('button', { name: 'Gerentes' }).click();
    await pagina.locator('dialog').waitFor();
  },
  'convidar-administrador': async (pagina) => {
    await naAdministracao('admin_global')(pagina);
    await pagina.getByRole('button', { name: '+ Convidar administrador' }).click();
  },
  'detalhes-processo': abrirProcesso,
  'agenda-semana': async (pagina) => {
    await noMenu('Agenda e calendário')(pagina);
    await pagina.getByLabel('Visualização').selectOption('semana');
  },
  'novo-evento': async (pagina) => {
    await noMenu('Agenda e calendário')(pagina);
    await pagina.getByRole('button', { name: '+ Novo compromisso' }).click();
  },
  'status-cliente': async (pagina) => {
    await abrirProcesso(pagina);
    await pagina.getByRole('button', { name: 'Escrever ao cliente' }).click();
  },
  'horas-trabalhadas': async (pagina) => {
    await abrirProcesso(pagina);
    await pagina.getByRole('button', { name: 'Registrar à mão' }).click();
  },
  'calcular-prazo': async (pagina) => {
    await abrirProcesso(pagina);
    await pagina.getByRole('button', { name: 'Calcular prazo' }).click();
  },
  'novo-processo': async (pagina) => {
    await noMenu('Processos')(pagina);
    await pagina.getByRole('link', { name: '+ Novo processo' }).click();
    await pagina.getByLabel('Área jurídica').click();
  },
  'editar-processo': async (pagina) => {
    await abrirProcesso(pagina);
    await pagina.getByRole('link', { name: 'Editar' }).click();
    // Pictures show the visible part of the page, not its full length, so what matters has to be
    // scrolled into view. The call also waits for the element to appear, which makes it the wait
    // for the form as well.
    await pagina.getByRole('button', { name: 'Tiago Nunes ×' }).scrollIntoViewIfNeeded();
  },
  'documentos-processo': abrirDocumentos,
  'pedir-documento': async (pagina) => {
    await abrirProcesso(pagina);
    await pagina.getByRole('button', { name: '+ Pedir documento' }).click();
  },
  'identidade-visual': async (pagina) => {
    await noMenu('Gerador de documentos')(pagina);
    await pagina.getByRole('button', { name: 'Salvar identidade visual' }).scrollIntoViewIfNeeded();
  },
  'editar-minuta': async (pagina) => {
    await noMenu('Gerador de documentos')(pagina);
    await pagina.getByRole('button', { name: 'Editar' }).last().click();
  },
  'formulario-modelo': async (pagina) => {
    await noMenu('Gerador de documentos')(pagina);
    // The index counts from zero, so this takes the second option of the list.
    await pagina.getByLabel('Processo do documento').selectOption({ index: 1 });
    await pagina.getByRole('button', { name: '+ Nova minuta' }).click();
  },
  'ficha-cliente': async (pagina) => {
    await noMenu('Clientes')(pagina);
    await naLista('Marta Oliveira')(pagina);
  },
  // Were this key among those of `PAGINAS` too, this path would replace the plain click in the
  // menu, while the picture kept the earlier place in the order. The same goes for the other keys
  // written after that spread.
  integracoes: async (pagina) => {
    await noMenu('Integrações')(pagina);
    await pagina.getByText('IA escolhida:').waitFor();
  },
  'migracao-mapeamento': mapearExportacao,
  'migracao-revisao': async (pagina) => {
    await revisarExportacao(pagina);
    await pagina.getByText('Sem número CNJ: confira').scrollIntoViewIfNeeded();
  },
  'migracao-pronta': async (pagina) => {
    await revisarExportacao(pagina);
    // Expects exactly three lines to correct. Each round discards the topmost one left and waits
    // for the counter, which goes 2, 1, 0. Without that wait, the next `first()` could catch a
    // line that is just going away. Another number of faulty lines in the example export needs
    // another list here.
    for (const restam of [2, 1, 0]) {
      await pagina.getByRole('button', { name: 'Descartar esta linha' }).first().click();
      // Without `exact`, the name would also match 'Descartar esta linha', and a click on several
      // matches is an error.
      await pagina.getByRole('button', { name: 'Descartar', exact: true }).click();
      await pagina.getByRole('button', { name: `Consultar A corrigir: ${restam}` }).waitFor();
    }
  },
  'migracao-pacote': async (pagina) => {
    await analisarExportacao(pagina, 'pacote.zip', pacoteDeExemplo());
    await pagina.getByText('Conferir um por um').click();
    await pagina.getByText('Anexos: 1 exibido').scrollIntoViewIfNeeded();
  },
  'migracao-pacote-com-falha': async (pagina) => {
    // The path counts on this hash making the wizard say what stands in the way of the import. The
    // scroll waits for that message and times out if the package is accepted.
    await analisarExportacao(pagina, 'pacote.zip', pacoteDeExemplo({ hash: '0'.repeat(64) }));
    await pagina.getByText('Para importar, resolva antes').scrollIntoViewIfNeeded();
  },
  backup: async (pagina) => {
    await noMenu('Configurações e backup')(pagina);
    await pagina.getByRole('button', { name: 'Verificar integridade dos dados' }).click();
    await pagina.getByText('Relatório completo').scrollIntoViewIfNeeded();
  },
  'tarefas-de-colaborador': async (pagina) => {
    await noMenu('Colaboradores')(pagina);
    // A plain text would match anywhere in the row, such as a colleague's row that mentions him.
    // The anchored pattern wants the row to begin with the name.
    await naLista(/^Caio Lemos/)(pagina);
    await pagina.getByRole('button', { name: 'Consultar Tarefas em aberto' }).click();
  },
  comprovante: async (pagina) => {
    await noMenu('Prazos e tarefas')(pagina);
    await pagina.getByRole('button', { name: 'Comprovante' }).first().click();
  },
  'ficha-colaborador': async (pagina) => {
    await noMenu('Colaboradores')(pagina);
    await naLista(/^Helena Prado/)(pagina);
  },
  'ficha-departamento': async (pagina) => {
    await noMenu('Departamentos')(pagina);
    await naLista('Trabalhista')(pagina);
  },
  'editar-cliente': async (pagina) => {
    await noMenu('Clientes')(pagina);
    await pagina.getByRole('button', { name: 'Editar' }).first().click();
  },
  'editar-tarefa': async (pagina) => {
    await noMenu('Prazos e tarefas')(pagina);
    await pagina.getByRole('button', { name: 'Editar' }).first().click();
  },
  'novo-colaborador': async (pagina) => {
    await noMenu('Colaboradores')(pagina);
    await pagina.getByRole('button', { name: '+ Novo colaborador' }).click();
  },
  'novo-departamento': async (pagina) => {
    await noMenu('Departamentos')(pagina);
    await pagina.getByRole('button', { name: '+ Novo departamento' }).click();
    // Typed key by key, so that whatever the field does on each key happens as it would for a
    // person; `fill` would set the text in one go.
    await pagina.getByLabel('Nome do departamento').pressSequentially('tr');
  },
  'editar-departamento': async (pagina) => {
    await noMenu('Departamentos')(pagina);
    await pagina.getByRole('button', { name: 'Editar' }).first().click();
    await pagina.getByRole('button', { name: '+ Novo gestor' }).click();
    await pagina.getByRole('button', { name: 'Salvar gestor' }).click();
  },
  'novo-lancamento': async (pagina) => {
    await noMenu('Financeiro')(pagina);
    await pagina.getByRole('button', { name: '+ Novo lançamento' }).click();
    await pagina.getByLabel('Tipo', { exact: true }).selectOption('Receita');
    await pagina.getByLabel('Descrição', { exact: true }).fill('Honorários contratuais — Construtora Aurora');
    await pagina.getByLabel('Valor total').pressSequentially('10000');
    // 10000 doesn't divide evenly by 6 (1666.66…), so the picture shows parcels that can't all be
    // equal.
    await pagina.getByLabel('Parcelas').selectOption('6');
    await pagina.getByLabel('Primeiro vencimento').fill('2027-01-31');
  },
  'lancamentos-de-processo': async (pagina) => {
    await noMenu('Financeiro')(pagina);
    await pagina.getByRole('button', { name: 'Abrir', exact: true }).first().click();
  },
  ...Object.fromEntries(
    Object.entries({
      resultado: 'Resultado mensal',
      recebiveis: 'Recebíveis',
      clientes: 'Clientes',
      processos: 'Processos',
      debito: 'Atualizar débito',
    }).map(([nome, aba]) => [
      `carteira-${nome}`,
      async (pagina: Page) => {
        // The key gives the file its name and the value picks the tab: `resultado` opens
        // 'Resultado mensal' and ends up in `carteira-resultado-larga.png` and
        // `carteira-resultado-minima.png`.
        await noMenu('Minha Carteira')(pagina);
        await pagina.getByRole('tab', { name: aba }).click();
      },
    ]),
  ),
  'pesquisa-por-oab': async (pagina) => {
    await noMenu('Pesquisas públicas')(pagina);
    await pagina.getByLabel('Pesquisar processos por').fill('13032/SP');
    await pagina.keyboard.press('Enter');
    await pagina.getByText('Pesquisa concluída').waitFor();
  },
  'pesquisa-por-numero': async (pagina) => {
    await noMenu('Pesquisas públicas')(pagina);
    await pagina.getByLabel('Pesquisar processos por').fill(numeroJudicial(1));
    await pagina.keyboard.press('Enter');
    await pagina.getByText('Pesquisa concluída').waitFor();
    await pagina.getByText('Publicações no DJEN').scrollIntoViewIfNeeded();
  },
  monitorados: async (pagina) => {
    await noMenu('Pesquisas públicas')(pagina);
    const campo = pagina.getByLabel('Número do processo ou OAB para monitorar');
    // Takes the numbers straight from the office's data, at most three. Each row has to be
    // complete before the next number goes into the same field, so that one search doesn't cut
    // into another.
    for (const { numero } of COLECOES.processos.ler(computador.dados).slice(0, 3)) {
      await campo.fill(numero);
      await campo.press('Enter');
      await naLinha(numero)(pagina);
    }
    const novidades = [
      { processo: numeroJudicial(1), tipo: 'Intimação', orgao: '3ª Vara', data: '2026-12-30', chave: '1' },
    ];
    // Puts a piece of news into the data directly, behind the page's back. The page has to be
    // reloaded to show it, and the menu clicked again after that.
    registrar(computador.dados, { acompanhamentoId: '', origem: 'OAB 13032/SP', novidades });
    await pagina.reload();
    await noMenu('Pesquisas públicas')(pagina);
    await pagina.locator('#processosMonitorados table').scrollIntoViewIfNeeded();
  },
  'processo-monitorado': async (pagina) => {
    await noMenu('Pesquisas públicas')(pagina);
    // Needs a list with at least one lawsuit; 'monitorados', which comes before it, adds them.
    await pagina.locator('#processosMonitorados tbody').getByRole('link').first().click();
    await pagina.getByRole('heading', { name: /^Movimentações/ }).waitFor();
  },
  // From then on the tasks stand on their board.
  'quadro-de-tarefas': async (pagina) => {
    await noMenu('Prazos e tarefas')(pagina);
    await pagina.getByRole('button', { name: 'Ver em quadro' }).click();
  },
  // The last one: from then on every page offers the new version.
  atualizacao: async (pagina) => {
    // Publishing only makes the version available at the address the application was started with.
    // The application learns of it when the next line makes it check.
    publicacao.publicar('7.0.0', { notas: 'Backups mais rápidos e busca de clientes pelo documento.' });
    await pagina.evaluate(() => vestorin.atualizacaoVerificar());
  },
};

/** The pages of an office on a server, and what opens from them. */
const TELAS_DO_SERVIDOR: typeof TELAS = {
  ...Object.fromEntries(
    Object.entries<PaginaDoServidor>(PAGINAS_DO_SERVIDOR)
      .filter(([, { carregar }]) => carregar)
      .map(([chave, { rotulo, titulo }]) => [
        `servidor-${chave}`,
        async (pagina: Page) => {
          await noMenu(rotulo.replace(/[()]/g, '.'))(pagina);
          await pagina.getByRole('heading', { name: titulo, exact: true, level: 1 }).waitFor();
          await pagina.locator('#conteudo .card').first().waitFor();
        },
      ]),
  ),
  ...Object.fromEntries(
    Object.entries({
      'novo-lead': ['Captação', '+ Novo possível cliente'],
      'adicionar-a-biblioteca': ['Biblioteca', '+ Novo texto'],
      'nova-minuta': ['Minutas', '+ Nova minuta'],
      'novo-lancamento': ['Financeiro', '+ Novo lançamento'],
      'conciliar-extrato': ['Financeiro', 'Conciliar extrato'],
      'novo-acordo': ['Financeiro', '+ Novo acordo'],
    }).map(([nome, [pagina, botao]]) => [
      `servidor-${nome}`,
      async (janela: Page) => {
        // Here `pagina` is the label in the menu and `janela` the browser's page. The pairs are
        // typed as plain lists of strings, so the `!` states that the first one is there; each
        // entry needs both.
        await noMenu(pagina!)(janela);
        await janela.getByRole('button', { name: botao }).click();
      },
    ]),
  ),
  ...Object.fromEntries(
    Object.entries({
      andamentos: /^Todas as movimentações/,
      fase: 'Mudar fase',
      'linha-do-tempo': 'Linha do tempo',
      providencias: 'Providências',
      'prazo-da-intimacao': 'Calcular prazo',
    }).map(([nome, acao]) => [
      `servidor-${nome}`,
      async (pagina: Page) => {
        await noMenu('Processos')(pagina);
        await naLista('Marta Oliveira')(pagina);
        // `exact` applies to the plain texts only. Playwright ignores it for a pattern, so
        // 'andamentos' matches whatever follows its opening words.
        await pagina.getByRole('button', { name: acao, exact: true }).click();
        // Only the area that is open counts. Without `:not([hidden])`, `first()` could settle on a
        // card in a hidden area and wait in vain for it to become visible.
        await pagina.locator('#conteudo > .area:not([hidden]) .card').first().waitFor();
      },
    ]),
  ),
  'servidor-acordo': async (pagina) => {
    await noMenu('Financeiro')(pagina);
    await naLista('Acordo com a Oficina Central')(pagina);
    await pagina.getByRole('heading', { name: 'De quem é o dinheiro' }).waitFor();
  },
  'servidor-conversa': async (pagina) => {
    await noMenu('Chat interno')(pagina);
    await pagina.getByRole('button', { name: /^Audiência/ }).click();
    // The conversation's name is on its button already, so a message inside the log is what proves
    // that the conversation has loaded.
    await pagina.getByRole('log').getByText('Levo os cartões').waitFor();
  },
  'servidor-nova-conversa': async (pagina) => {
    await noMenu('Chat interno')(pagina);
    await pagina.getByRole('button', { name: 'Nova conversa' }).click();
    await pagina.getByLabel('Ana Lemos').check();
    await pagina.getByLabel('Beto Reis').check();
  },
  'servidor-processo': async (pagina) => {
    await noMenu('Processos')(pagina);
    await naLista('Marta Oliveira')(pagina);
    await pagina.getByRole('heading', { name: 'Sobre o processo' }).waitFor();
  },
  'servidor-editar-processo': async (pagina) => {
    await noMenu('Processos')(pagina);
    await pagina.getByRole('button', { name: 'Editar' }).first().click();
    await pagina.getByRole('dialog').waitFor();
  },
  'servidor-permissoes': async (pagina) => {
    await noMenu('Colaboradores')(pagina);
    await pagina.getByRole('button', { name: 'Editar permissões' }).first().click();
  },
};

/**
 * Each picture is taken once per size, and the key becomes the end of the file's name. `larga` is
 * also the size in which the paths are walked after the first picture.
 */
const TAMANHOS = { larga: { width: 1300, height: 850 }, minima: { width: 940, height: 600 } };
const raiz = join(import.meta.dirname, '..');
/** `--em=pasta` saves them elsewhere, so that two people can look at once; names after it choose some pictures. */
const { values: opcoes, positionals: pedidas } = parseArgs({
  allowPositionals: true,
  options: { em: { type: 'string' } },
});
const destino = opcoes.em ?? join(raiz, 'telas');

// Only an installed build offers new versions.
const construido = await construir({ destino: join(raiz, 'node_modules', `.telas-${process.pid}`), empacotado: true });
// A folder that somebody names may hold more than pictures of ours.
if (!opcoes.em) rmSync(destino, { recursive: true, force: true });
// With `recursive`, a folder that already exists is no error, which a folder given by `--em` may
// well be.
mkdirSync(destino, { recursive: true });
const publicacao = await criarPublicacao();
const fontes = await criarFontes();
// Stands in for the public services. The address decides: 'comunicacao' gets the example gazette,
// 'datajud' the statistics that fit the request's body, and anything else a 404. A path that needs
// another source needs a case here.
fontes.responder = ({ endereco, corpo }) => {
  if (endereco.includes('comunicacao')) return gazetaDeExemplo(endereco);
  return endereco.includes('datajud') ? { json: estatisticaDeExemplo(corpo) } : 404;
};
/**
 * The publication and the sources have to be running by now, since their address and options go
 * into the environment that the application is started with. Node reads `NODE_OPTIONS` only when a
 * process starts.
 */
const computador = novoComputador({
  VESTORIN_CONTA_URL: publicacao.origem,
  VESTORIN_MODO_HOMOLOGACAO: '1',
  VESTORIN_DATAJUD_APIKEY: 'a'.repeat(60),
  NODE_OPTIONS: fontes.opcoesDoNode,
});
const escolher = responderDialogos(computador);
const aplicativo = await abrirAplicativo(computador, construido);
const { pagina } = aplicativo;

/** A picture of the page once nothing on it moves; some have a clock that always does. */
async function retrato(pagina: Page): Promise<Buffer> {
  await pronta(pagina);
  let atual = await pagina.screenshot();
  // Compares each picture with the one before, 150 ms apart, and stops at the first equal pair:
  // shots A, B, B end in the second round. After ten rounds, some 1.5 s of waiting, the latest is
  // taken although something still moves.
  for (let vez = 0; vez < 10; vez++) {
    const antes = atual;
    await pagina.waitForTimeout(150);
    atual = await pagina.screenshot();
    if (atual.equals(antes)) break;
  }
  return atual;
}

async function fotografar(nome: string, pagina: Page): Promise<void> {
  for (const [tamanho, medidas] of Object.entries(TAMANHOS)) {
    await pagina.setViewportSize(medidas);
    writeFileSync(join(destino, `${nome}-${tamanho}.png`), await retrato(pagina));
  }
  // Back to the wide size, so that the next path finds the layout it was written for and not the
  // narrow one.
  await pagina.setViewportSize(TAMANHOS.larga);
  console.log(nome);
}

/** Takes the pictures that were asked for, each from the panel on. One that fails has a second try, and keeps no other. */
async function fotografarTodas(telas: readonly (readonly [string, Caminho])[], pagina: Page): Promise<void> {
  // Starting from the panel drops whatever dialog or half-filled form the previous picture left,
  // and gives a second try the same start as the first. What a path saved in the office's data
  // remains, though.
  const tentar = async ([nome, chegar]: readonly [string, Caminho]) => {
    await irPara(pagina, 'painel.html');
    await chegar(pagina);
    await fotografar(nome, pagina);
  };
  // One after another, since all share a single page and some rely on what earlier ones left in
  // the data.
  for (const tela of telas) {
    // The first `catch` tries once more; the second only sees the failure of that second try. It
    // sets the exit code instead of leaving, so the other pictures are still taken and the
    // cleaning up at the end still runs.
    await tentar(tela)
      .catch(() => tentar(tela))
      .catch((erro) => {
        process.exitCode = 1;
        console.error(`✗ ${tela[0]}: ${erro.message}`);
      });
  }
}
/**
 * Without names, everything is chosen. With names, the order remains that of the table: asking for
 * `atualizacao backup` still takes `backup` first, which the entries that change later pages
 * depend on. A name that the table doesn't have is passed over silently.
 */
const escolhidas = (telas: typeof TELAS) =>
  Object.entries(telas).filter(([nome]) => !pedidas.length || pedidas.includes(nome));

await pagina.getByLabel('E-mail do responsável').waitFor();
// This picture, 'criar-conta' and 'servidor-colaboradora' aren't in the tables, so they are only
// taken when no names are given.
if (!pedidas.length) await fotografar('primeiro-acesso', pagina);
// `entrar` gets a step to run on its way, at the form for a new account. If names were given,
// their count is truthy and the picture is skipped; `void` makes the result undefined either way.
await entrar(pagina, async () => void (pedidas.length || (await fotografar('criar-conta', pagina))));
// The example goes into the data of an application that is already running. The pages pick it up
// because each picture begins by opening the panel anew.
criarEscritorioDeExemplo(computador.dados);
redigirMinutasDeExemplo(computador.dados);
// The paths look for this client by name, so a change here has to be made there as well.
await anexarDocumentosDeExemplo(computador.dados, 'Marta Oliveira');
await fotografarTodas(escolhidas(TELAS), pagina);
await aplicativo.fechar();

// The same panel as the window of an office on a server.
const escritorio = await iniciarEscritorioNoServidor({}, construido);
preencherEscritorio(escritorio.db, escritorio.helena.token);
const doServidor = escolhidas(TELAS_DO_SERVIDOR);
// Helena's window is only opened if some picture of the server was chosen. The office itself is
// started and filled in any case.
if (doServidor.length) await fotografarTodas(doServidor, (await escritorio.entrar('helena')).pagina);
// The panel as Ana sees it, for comparison with Helena's, whose token filled the office.
if (!pedidas.length) await fotografar('servidor-colaboradora', (await escritorio.entrar('ana')).pagina);
await escritorio.encerrar();
publicacao.fechar();
fontes.fechar();
// Comes after both the application and the server's office have ended, since both run from this
// build.
rmSync(construido, { recursive: true });
await apagarPassageira(computador.casa);
