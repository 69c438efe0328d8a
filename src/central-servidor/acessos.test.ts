/*
 * Tries every route of the server over HTTP on a local port as each kind of caller: nobody, a
 * revoked member, a manager, a collaborator with and without the permissions named, and a manager
 * of another office. `ACESSOS` holds who may and a request with placeholders; `preparar` fills
 * these through `NOVOS`, which writes new rows straight into the server's database, and then sends
 * the request. The expected success status comes from `ROTAS`, and the first test keeps both lists
 * equal. All cases share one database, one office and Ana's membership row, so a case sets her
 * permissions before asking as her and puts the office back to active after suspending it.
 */
import { randomUUID } from 'node:crypto';
import { join } from 'node:path';
import { afterAll, beforeAll, expect, test } from 'vitest';
import { novaPessoa, novoEscritorio, SERVICOS } from '../../testing/escritorio-no-servidor.js';
import { novaPasta } from '../../testing/pasta-de-testes.js';
import { PERMISSOES_COLABORADOR, type Permissao } from '../shared/server/permissoes.js';
import { criar as criarTexto } from './biblioteca/biblioteca.js';
import { criar as criarLead } from './captacao/captacao.js';
import { mudarSituacao } from './contas/equipe.js';
import { criar as criarConversa } from './conversas/conversas.js';
import { criar as criarAcordo, lancar } from './financeiro/acordos.js';
import { criarLancamento } from './financeiro/livro-caixa.js';
import { criar as criarItem } from './itens/itens.js';
import { criar as criarProvidencias } from './processos/providencias.js';
import { concederAcessoRegistro } from './registros/acessos.js';
import { guardarArquivo } from './registros/arquivos.js';
import { criarRegistro } from './registros/registros.js';
import { criarServidorCentral, ROTAS } from './servidor.js';

/** Stands in every title of the office: whoever doesn't belong to it must never read it. */
const SEGREDO = 'Jabuticaba';
/**
 * Names the office and is the title of most of what is made for it, so a leak shows up as a plain
 * substring of a response.
 */
const titulo = `Caso ${SEGREDO}`;

/**
 * One fixed answer is enough here, because the tests look at the status and at the secret, not at
 * what a source reports.
 */
const fontes = { habilitado: false, modo: 'desativado', fonte: '', documentacao: '', politica: '' };
/**
 * The services that would reach outside are replaced by the few methods that the routes call in
 * these tests. `as never` turns off the type check on them, so a route that begins to use another
 * method compiles and fails only when its case runs.
 */
const servidor = criarServidorCentral({
  arquivo: join(novaPasta(), 'central.db'),
  servicos: {
    ...SERVICOS,
    pesquisa: {
      consultas: { iniciar: () => ({ id: randomUUID(), estado: 'na_fila' }), situacao: () => ({}) },
      situacaoDatajud: () => fontes,
    } as never,
    ia: { disponivel: async () => true, revisar: async () => ({}) },
    monitor: {
      ajustes: { ativo: false, tribunalAtivo: false, resumosAtivos: false, provedorIA: 'ollama' },
      consultas: {},
      datajudHabilitado: () => false,
      temRobo: () => false,
      ia: { analisar: async () => ({ texto: 'Resumo' }) },
    } as never,
  },
});
/**
 * The server's own database handle: what the tests write through it is what the routes read, with
 * no second connection in between.
 */
const { db } = servidor;
const escritorio = novoEscritorio(db, titulo);
/**
 * Has the manager's profile and an empty permission list, so her successes below show that a
 * manager needs none of the permissions listed.
 */
const helena = novaPessoa(db, escritorio, 'Helena Prado', [], 'gerente');
/**
 * Her permissions are rewritten by `permitir` in the cases, so nothing may rely on those she
 * starts with.
 */
const ana = novaPessoa(db, escritorio, 'Ana Lemos');
/**
 * Manager of a different office. With the highest role of her own, a refusal can't be put down to
 * her profile, only to the data being of another office.
 */
const carla = novaPessoa(db, novoEscritorio(db, 'Dias Advogados'), 'Carla Dias', [], 'gerente');
/**
 * Needed as a second colleague: the group conversation has her and Ana as participants, and the
 * individual one is opened with her.
 */
const vera = novaPessoa(db, escritorio, 'Vera Melo');
const revogada = novaPessoa(db, escritorio, 'Rita Sá');
// Only the membership is switched off. The account and its token stay, which is why she still
// passes where any account will do.
db.prepare('UPDATE vinculos SET ativa = 0 WHERE id = ?').run(revogada.vinculoId);

/**
 * Empty until the server listens, as the port is known only then. `preparar` reads it, so it must
 * be called inside a test and not while the table is being built.
 */
let base = '';
beforeAll(async () => {
  base = `http://127.0.0.1:${await servidor.iniciar()}/v1/operacional/`;
});
// Ends the listening server, which would otherwise outlive the cases.
afterAll(() => servidor.parar());

/** A record that Ana was let into: only what her profile allows decides. */
function registro(tipo: string): string {
  const { id } = criarRegistro(db, helena.token, tipo, { titulo });
  // Both rights are granted on the record itself, so that a 403 for Ana can come only from the
  // permissions of her membership.
  concederAcessoRegistro(db, helena.token, { tipo, registroId: id, usuarioId: ana.id, ler: true, editar: true });
  return id;
}
/** Only a manager or its author may remove it. */
function deAna(tabela: string, coluna: string, id: string): string {
  // SQL takes no parameters for table and column names, so these are put into the text. The
  // callers pass literals; the values stay bound.
  db.prepare(`UPDATE ${tabela} SET ${coluna} = ? WHERE id = ?`).run(ana.id, id);
  return id;
}
function alerta(): string {
  // Serves twice in the second insert, as the event's id and as its `assinatura`, so that two
  // alerts made by different cases never share either.
  const id = randomUUID();
  const processo = registro('processos');
  // The lawsuit becomes a watched target before the event that refers to the same office, record
  // and source is written.
  db.prepare(
    `INSERT INTO monitor006_alvos (escritorio_id, registro_id, fonte, numero, proxima_consulta) VALUES (?, ?, 'djen', '1', '')`,
  ).run(escritorio, processo);
  db.prepare(
    `INSERT INTO monitor006_eventos
     (id, escritorio_id, registro_id, fonte, assinatura, numero, titulo, data_evento, detalhes, detectado_em, notificavel)
     VALUES (?, ?, ?, 'djen', ?, '1', ?, '2027-01-04', '', '2027-01-04', 1)`,
  ).run(id, escritorio, processo, id, titulo);
  // What the monitoring paths take is the event's id, not that of the lawsuit.
  return id;
}

/** What `{cliente}` and the like stand for in the table: something new of the office, made by its manager. */
const NOVOS: Readonly<Record<string, () => string>> = {
  // The first three entries give what exists already; they are functions like the others so that
  // `preparar` can call whatever a placeholder names.
  escritorio: () => escritorio,
  ana: () => ana.id,
  vera: () => vera.id,
  // A new membership at each call: one request ends it and another empties its permissions, which
  // would spoil a shared colleague for the next caller.
  vinculo: () => novaPessoa(db, escritorio, `Novo ${randomUUID()}`).vinculoId,
  conta: () => {
    const { email, vinculoId } = novaPessoa(db, escritorio, `Novo ${randomUUID()}`);
    // Removing the membership leaves an account that belongs to no office, which is what adding
    // somebody to a team by e-mail starts from.
    db.prepare('DELETE FROM vinculos WHERE id = ?').run(vinculoId);
    return email;
  },
  cliente: () => registro('clientes'),
  processo: () => registro('processos'),
  arquivo: () => {
    const id = registro('clientes');
    const dados = { nome: `${SEGREDO}.txt`, base64: 'b2k=' };
    return `${id}/arquivos/${guardarArquivo(db, helena.token, 'clientes', id, dados).id}`;
  },
  item: () => criarItem(db, helena.token, 'agenda', { titulo }).id,
  conversa: () =>
    criarConversa(db, helena.token, { tipo: 'grupo', titulo, participantes: [ana.id, vera.id] }).conversaId,
  // Made by Helena and then signed over to Ana, since the case for removal expects Ana to succeed
  // with `processos.editar` alone.
  providencia: () =>
    deAna(
      'proc_providencias',
      'criado_por',
      criarProvidencias(db, helena.token, registro('processos'), { titulo }).providencias[0]!.id,
    ),
  lead: () => deAna('crm_leads', 'criado_por', criarLead(db, helena.token, { nome: titulo }).lead.id),
  texto: () => deAna('bib_itens', 'autor_id', criarTexto(db, helena.token, { titulo }).item.id),
  acordo: () => {
    // The agreement hangs on a lawsuit opened to Ana, so the permission for lawsuits is all that
    // can stand between her and it.
    const termos = { processoId: registro('processos'), valorAcordoCentavos: 10_000, percentualBp: 3_000 };
    return criarAcordo(db, helena.token, termos).acordo.id;
  },
  acordoRecebido: () => {
    // Starts from a plain agreement and enters a receipt of 10,000 cents, so the payout of 10
    // cents in the table has received money behind it.
    const id = NOVOS.acordo!();
    lancar(db, helena.token, id, { tipo: 'recebimento', valorCentavos: 10_000, descricao: 'Alvará' });
    return id;
  },
  lancamento: () =>
    criarLancamento(db, helena.token, {
      tipo: 'receita',
      natureza: 'honorario_exito',
      descricao: titulo,
      valorCentavos: 100,
    }).lancamento.id,
  alerta,
};

/**
 * `todos`: without signing in. `conta`: any account. `membro`, `gerente`: of the office. Otherwise the permissions that a
 * collaborator needs, all of them.
 */
type Quem = 'todos' | 'conta' | 'membro' | 'gerente' | readonly Permissao[];

/**
 * Shared by the two deadline routes. One only calculates and is open to any member, the other
 * writes to a lawsuit and needs `processos.editar`.
 */
const PRAZO = {
  inicio: '2027-01-11',
  dias: 15,
  regime: 'cpc_uteis',
  evento: 'publicacao_dje',
  tribunal: 'TJSP',
  unidade: '1ª Vara',
  responsavel: 'Ana',
  titulo: 'Réplica',
};
/**
 * Two permissions at once: money is tied to lawsuits here, and the test takes away each of them in
 * turn and expects a refusal both times.
 */
const VER_DINHEIRO = ['financeiro.visualizar', 'processos.visualizar'] as const;
const MUDAR_DINHEIRO = ['financeiro.editar', 'processos.visualizar'] as const;

/**
 * Without `caminho` the path is that of the route's own name, so `GET sessao` asks for `sessao`. A
 * route with a placeholder that `NOVOS` lacks, such as `{registro}` or `{id}`, must therefore give
 * its path.
 */
type Acesso = readonly [rota: string, quem: Quem, caminho?: string, corpo?: object];

/** Every route needs its line: who may, and a request that succeeds for them. */
const ACESSOS: readonly Acesso[] = [
  ['POST registrar', 'todos', 'registrar', { email: 'nova@conta.br', nome: 'Nova Conta', senha: 'cartório 2027' }],
  ['POST sair', 'todos'],
  ['GET sessao', 'conta'],
  ['GET escritorios', 'conta'],
  ['POST alternar', 'membro', 'alternar', { escritorioId: '{escritorio}' }],
  ['GET equipe', 'gerente'],
  ['POST equipe/adicionar', 'gerente', 'equipe/adicionar', { email: '{conta}', nome: 'Nova Colega' }],
  ['POST equipe/conta', 'gerente', 'equipe/conta', { email: '{conta}' }],
  ['POST equipe/encerrar', 'gerente', 'equipe/encerrar', { vinculoId: '{vinculo}' }],
  ['POST equipe/permissoes', 'gerente', 'equipe/permissoes', { vinculoId: '{vinculo}', permissoes: [] }],
  ['GET {registro}', ['clientes.visualizar'], 'clientes'],
  ['GET {registro}/desde/{marca}', ['clientes.visualizar'], 'clientes/desde/x'],
  ['POST {registro}', ['clientes.editar'], 'clientes', { titulo: 'Novo' }],
  ['GET {registro}/{id}', ['clientes.visualizar'], 'clientes/{cliente}'],
  ['POST {registro}/{id}', ['clientes.editar'], 'clientes/{cliente}', { descricao: 'Nova' }],
  [
    'POST permissoes-registro',
    'gerente',
    'permissoes-registro',
    { tipo: 'clientes', registroId: '{cliente}', usuarioId: '{ana}', ler: true, editar: false },
  ],
  ['GET {registro}/{id}/acessos', 'gerente', 'clientes/{cliente}/acessos'],
  ['GET migracao/acessos', 'gerente', 'migracao/acessos'],
  ['POST migracao/acessos', 'gerente', 'migracao/acessos', { usuarioId: '{ana}', ler: true }],
  ['GET {registro}/{id}/arquivos', ['clientes.visualizar'], 'clientes/{cliente}/arquivos'],
  [
    'POST {registro}/{id}/arquivos',
    ['clientes.editar'],
    'clientes/{cliente}/arquivos',
    { nome: 'a.txt', base64: 'b2k=' },
  ],
  ['GET {registro}/{id}/arquivos/{arquivoId}', ['clientes.visualizar'], 'clientes/{arquivo}'],
  ['GET auditoria', 'gerente'],

  ['GET modulos/{tipo}', ['agenda.visualizar'], 'modulos/agenda'],
  ['GET modulos/{tipo}/todos', ['agenda.visualizar'], 'modulos/agenda/todos'],
  ['POST modulos/{tipo}', ['agenda.editar'], 'modulos/agenda', { titulo: 'Novo' }],
  ['GET modulos/{tipo}/{id}', ['agenda.visualizar'], 'modulos/agenda/{item}'],
  ['POST modulos/{tipo}/{id}', ['agenda.editar'], 'modulos/agenda/{item}', { situacao: 'feito' }],
  ['GET atividade', 'membro'],
  [
    'POST modulos/importar-legado',
    'gerente',
    'modulos/importar-legado',
    { agenda: [{ idOrigem: 'a', titulo: 'Novo' }] },
  ],
  ['POST migracao/legado', 'gerente', 'migracao/legado', { clientes: [{ id: 'a', nome: 'Novo' }], processos: [] }],

  ['GET chat/equipe', 'membro'],
  ['GET chat/conversas', 'membro'],
  ['POST chat/conversas', 'membro', 'chat/conversas', { tipo: 'individual', participantes: ['{vera}'] }],
  ['GET chat/conversas/{id}', 'membro', 'chat/conversas/{conversa}'],
  ['POST chat/conversas/{id}/mensagens', 'membro', 'chat/conversas/{conversa}/mensagens', { texto: 'Oi' }],
  ['POST chat/conversas/{id}/leitura', 'membro', 'chat/conversas/{conversa}/leitura', { seq: 0 }],
  ['GET chat/eventos', 'membro'],

  ['GET processos/fases/resumo', ['processos.visualizar']],
  ['GET processos/{id}/fases', ['processos.visualizar'], 'processos/{processo}/fases'],
  ['POST processos/{id}/fase', ['processos.editar'], 'processos/{processo}/fase', { fase: 'Recurso' }],
  ['GET processos/{id}/linha-tempo', ['processos.visualizar'], 'processos/{processo}/linha-tempo'],
  ['GET processos/{id}/providencias', ['processos.visualizar'], 'processos/{processo}/providencias'],
  ['POST processos/{id}/providencias', ['processos.editar'], 'processos/{processo}/providencias', { titulo: 'Novo' }],
  ['GET providencias/kanban', ['processos.visualizar']],
  ['GET providencias/kanban/todos', ['processos.visualizar']],
  ['POST providencias/{id}/status', ['processos.editar'], 'providencias/{providencia}/status', { status: 'feito' }],
  ['POST providencias/{id}/remover', ['processos.editar'], 'providencias/{providencia}/remover'],
  ['GET prazos/sugestoes', 'membro'],
  ['POST prazos/calcular', 'membro', 'prazos/calcular', PRAZO],
  ['POST processos/{id}/prazo-intimacao', ['processos.editar'], 'processos/{processo}/prazo-intimacao', PRAZO],

  ['GET captacao/leads', ['clientes.visualizar']],
  ['POST captacao/leads', ['clientes.editar'], 'captacao/leads', { nome: 'Novo' }],
  ['POST captacao/leads/{id}', ['clientes.editar'], 'captacao/leads/{lead}', { area: 'Civil' }],
  ['POST captacao/leads/{id}/etapa', ['clientes.editar'], 'captacao/leads/{lead}/etapa', { etapa: 'ganho' }],
  ['POST captacao/leads/{id}/converter', ['clientes.editar'], 'captacao/leads/{lead}/converter'],
  ['POST captacao/leads/{id}/remover', ['clientes.editar'], 'captacao/leads/{lead}/remover'],
  ['GET captacao/funil', ['clientes.visualizar']],
  ['GET captacao/origens', ['clientes.visualizar']],
  ['GET biblioteca', ['documentos.visualizar']],
  ['POST biblioteca', ['documentos.editar'], 'biblioteca', { titulo: 'Novo' }],
  ['POST biblioteca/buscar', ['documentos.visualizar'], 'biblioteca/buscar', { q: 'caso' }],
  ['GET biblioteca/{id}', ['documentos.visualizar'], 'biblioteca/{texto}'],
  ['POST biblioteca/{id}', ['documentos.editar'], 'biblioteca/{texto}', { area: 'Civil' }],
  ['POST biblioteca/{id}/remover', ['documentos.editar'], 'biblioteca/{texto}/remover'],

  ['GET financeiro/acordos', VER_DINHEIRO],
  [
    'POST financeiro/acordos',
    MUDAR_DINHEIRO,
    'financeiro/acordos',
    { processoId: '{processo}', valorAcordoCentavos: 100, percentualBp: 3_000 },
  ],
  ['GET financeiro/acordos/{id}', VER_DINHEIRO, 'financeiro/acordos/{acordo}'],
  [
    'POST financeiro/acordos/{id}',
    'gerente',
    'financeiro/acordos/{acordo}',
    { valorAcordoCentavos: 20_000, percentualBp: 3_000, justificativa: 'Novo ajuste entre as partes' },
  ],
  [
    'POST financeiro/acordos/{id}/lancamentos',
    MUDAR_DINHEIRO,
    'financeiro/acordos/{acordo}/lancamentos',
    { tipo: 'recebimento', valorCentavos: 100, descricao: 'Alvará' },
  ],
  ['GET financeiro/acordos/{id}/repasses', VER_DINHEIRO, 'financeiro/acordos/{acordo}/repasses'],
  [
    'POST financeiro/acordos/{id}/repasses',
    'gerente',
    'financeiro/acordos/{acordoRecebido}/repasses',
    { beneficiario: 'parceiro', nome: 'Rui', valorCentavos: 10 },
  ],
  ['GET financeiro/lancamentos', VER_DINHEIRO],
  ['GET financeiro/lancamentos/todos', VER_DINHEIRO],
  [
    'POST financeiro/lancamentos',
    ['financeiro.editar'],
    'financeiro/lancamentos',
    { tipo: 'receita', natureza: 'honorario_exito', descricao: 'Novo', valorCentavos: 100 },
  ],
  ['POST financeiro/lancamentos/{id}/{acao}', ['financeiro.editar'], 'financeiro/lancamentos/{lancamento}/liquidar'],
  [
    'POST financeiro/horas',
    ['financeiro.editar'],
    'financeiro/horas',
    { minutos: 60, valorHoraCentavos: 100, descricao: 'Novo' },
  ],
  ['POST financeiro/resumo', VER_DINHEIRO],
  ['POST financeiro/conciliar', ['financeiro.visualizar'], 'financeiro/conciliar', { linhas: [] }],
  ['GET financeiro/saude', VER_DINHEIRO],

  ['GET monitoramento', ['processos.visualizar']],
  ['POST monitoramento/{id}/lido', ['processos.visualizar'], 'monitoramento/{alerta}/lido'],
  ['POST monitoramento/{id}/nao-lido', ['processos.visualizar'], 'monitoramento/{alerta}/nao-lido'],
  ['POST monitoramento/{id}/tarefa', ['processos.visualizar', 'agenda.editar'], 'monitoramento/{alerta}/tarefa'],
  ['POST monitoramento/{id}/resumo', ['processos.visualizar', 'ia.utilizar'], 'monitoramento/{alerta}/resumo'],
  ['GET processos/{id}/andamentos', ['processos.visualizar'], 'processos/{processo}/andamentos'],
  ['POST pesquisas/unificada', ['pesquisas.utilizar'], 'pesquisas/unificada', { valor: '52998224725' }],
  ['GET fontes/status', 'membro'],
  ['GET ia/status', 'membro'],
  ['POST ia/revisar', ['ia.utilizar']],
];

/** Signing in derives a password and has a test of its own. */
const SEM_LINHA = ['POST login'];
/** What doesn't exist for somebody has nothing in it. */
const VAZIAS = ['GET financeiro/acordos/{id}/repasses'];

test('every route says here who may use it', () => {
  expect(
    ACESSOS.map(([rota]) => rota)
      .concat(SEM_LINHA)
      .sort(),
  ).toEqual(ROTAS.map(({ linha }) => linha).sort());
});

/**
 * `texto` is empty for an event stream, so the search for the secret says nothing about what a
 * stream would carry.
 */
interface Resposta {
  status: number;
  texto: string;
}

/** Makes what the line names, so that it is there before anything else is tried. */
function preparar([rota, , caminho = rota.split(' ')[1]!, corpo = {}]: Acesso) {
  // Runs the maker once for each placeholder it meets. The pattern wants word characters right
  // inside the braces, so the braces of JSON itself, as in `{}` or `{"nome":`, are left as they
  // are.
  const nomear = (texto: string) => texto.replace(/\{(\w+)\}/g, (_, nome: string) => NOVOS[nome]!());
  const endereco = base + nomear(caminho);
  // Filling the text of the body rather than the object reaches placeholders at any depth, as in
  // `participantes: ['{vera}']`.
  const envio = nomear(JSON.stringify(corpo));
  // The path and body are fixed by now; calling the result again repeats the same request on the
  // same data. Without `quem` no authorization header is sent.
  return async (quem?: { token: string }): Promise<Resposta> => {
    const method = rota.split(' ')[0];
    // The body goes along only with a POST, as `fetch` throws when a GET has one.
    const resposta = await fetch(endereco, {
      method,
      headers: quem && { authorization: `Bearer ${quem.token}` },
      body: method === 'POST' ? envio : undefined,
    });
    // An event stream never ends by itself.
    const fluxo = resposta.headers.get('content-type')?.startsWith('text/event-stream');
    // Cancelling lets go of the connection, and reading its text instead would wait for an end
    // that doesn't come.
    if (fluxo) await resposta.body?.cancel();
    return { status: resposta.status, texto: fluxo ? '' : await resposta.text() };
  };
}

/**
 * Replaces the whole list and doesn't add to it. The row outlives the case, so whatever is set
 * here holds until the next call.
 */
const permitir = (permissoes: readonly Permissao[]) =>
  db.prepare('UPDATE vinculos SET permissoes = ? WHERE id = ?').run(JSON.stringify(permissoes), ana.vinculoId);

/** All that a collaborator may have but this; who may change something may see it too. */
const todasMenos = (permissao: Permissao) =>
  PERMISSOES_COLABORADOR.filter(
    (outra) => outra !== permissao && outra !== permissao.replace('.visualizar', '.editar'),
  );

// Each line is wrapped in a pair, as `test.each` spreads an array into arguments: the name fills
// the title and the line arrives whole.
test.each(ACESSOS.map((linha) => [linha[0], linha] as const))('%s', async (nome, linha) => {
  // The empty default for the path is used only in the search for placeholders further down.
  // `preparar` gets the line itself and applies its own default.
  const [, quem, caminho = '', corpo = {}] = linha;
  const sucesso = ROTAS.find((rota) => rota.linha === nome)!.status;
  // Prepares anew for every request, because many of them use up what they act on: a second
  // removal of the same lead would fail for a reason other than access.
  const status = async (pessoa?: { token: string }) => (await preparar(linha)(pessoa)).status;
  // Open routes are tried once without a token; the refusals below have no meaning for them.
  if (quem === 'todos') return expect(await status()).toBe(sucesso);

  expect(await status()).toBe(401);
  // Her token is still good, so this is 403 and not 401: she is known, but no longer a member.
  expect(await status(revogada)).toBe(quem === 'conta' ? sucesso : 403);
  expect(await status(helena)).toBe(sucesso);
  // Of the kinds of `quem` only the permission list is an object; the others are strings.
  if (typeof quem === 'object') {
    // What was made for him while he might see it is not given again once he may not.
    permitir(quem);
    expect(await status(ana)).toBe(sucesso);
    for (const permissao of quem) {
      // Everything else stays granted, which shows that this one permission is required. For
      // `processos.visualizar`, `processos.editar` goes too, as it would let her see all the same.
      permitir(todasMenos(permissao));
      // The permission is compared along with the status so that a failure tells which one was not
      // asked for.
      expect([permissao, await status(ana)]).toEqual([permissao, 403]);
    }
    // The loop ends with one permission missing; without this the request after the branches would
    // be refused.
    permitir(quem);
  } else permitir(quem === 'gerente' ? PERMISSOES_COLABORADOR : []);
  // On a manager's route she holds every permission a collaborator can have and is still refused.
  // On the routes for members and accounts she holds none and succeeds.
  expect(await status(ana)).toBe(quem === 'gerente' ? 403 : sucesso);

  // Helena's office makes the data and Carla asks for it with a valid token of her own.
  const deFora = await preparar(linha)(carla);
  // Whether the request names something of Helena's office. `{conta}` doesn't count, since that
  // account belongs to no office: `clientes/{cliente}` is foreign, `equipe/adicionar` with
  // `{conta}` is not.
  const alheio = /\{(?!conta)\w+\}/.test(caminho + JSON.stringify(corpo)) && !VAZIAS.includes(nome);
  // A request that names nothing foreign acts on Carla's own office and has to succeed. Otherwise
  // any of the three refusals will do, as routes differ in how they turn a stranger away.
  expect(alheio ? [400, 403, 404] : [sucesso]).toContain(deFora.status);
  // Checked for successes and refusals alike, so an error message that quotes a title fails too.
  expect(deFora.texto).not.toContain(SEGREDO);

  // Prepared while the office is active, because the makers work with Helena's token, and her
  // membership is about to be refused.
  const pedir = preparar(linha);
  mudarSituacao(db, escritorio, 'suspenso');
  const suspenso = await pedir(helena);
  // Set back before the status is checked, so that a failed expectation doesn't leave the office
  // suspended for the cases that follow.
  mudarSituacao(db, escritorio, 'ativo');
  // Even the manager is shut out of a suspended office, while routes that need only an account go
  // on working.
  expect(suspenso.status).toBe(quem === 'conta' ? sucesso : 403);
});
