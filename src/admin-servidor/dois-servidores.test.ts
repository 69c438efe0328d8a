/*
 * Runs the same list of requests against both servers and compares their answers. In a step, pede
 * starts with the person who asks, or with the method where nobody is signed in, and envia is the
 * body. What guarda keeps from an answer is used by later steps, as a name in braces or as the
 * person asking, so steps depend on their order. difere holds the two expected outcomes, the
 * central server's first and the local one's second, each a status or a message. The list after
 * the steps names fields in which the answers may differ.
 */
import { test } from 'vitest';
import { compararServidores } from '../../testing/dois-servidores.js';

/**
 * The same office on the central server and on the local service. What differs is said in its step; each subject has its
 * own run here.
 */

const DORA = { email: 'dora@exemplo.com', nome: 'Dora Sales', senha: 'cartório 2027' };

// Follows one person from registration to sign-out. Helena tries to add Dora before the account
// exists and again afterwards, and the same address is registered once more in capitals with
// blanks around it. Dora signs in a second time after joining, since the central server would go
// on answering 403 to her first session. She can then list clients until her permissions are
// replaced by two that do not cover them. Near the end her membership is closed and opened again,
// and the list of clients stays shut to her on both sides.
test('accounts and the team', () =>
  compararServidores(
    [
      { pede: 'GET sessao', difere: ['Entre com a sua conta', 'Entre de novo para continuar'] },
      { pede: 'POST registrar', envia: { ...DORA, email: 'dora' } },
      {
        pede: 'POST registrar',
        envia: { ...DORA, nome: 'D' },
        difere: ['Informe o nome, com 3 a 120 caracteres', 'Informe o nome'],
      },
      { pede: 'POST registrar', envia: { ...DORA, senha: 'curta' } },
      { pede: 'helena POST equipe/adicionar', envia: DORA },
      { pede: 'POST registrar', envia: DORA },
      { pede: 'POST registrar', envia: { ...DORA, email: ' DORA@exemplo.com ' } },
      { pede: 'POST login', envia: { ...DORA, senha: 'outra senha' } },
      { pede: 'POST login', envia: { email: 'ninguem@exemplo.com', senha: 'outra senha' } },
      { pede: 'POST login', envia: DORA, guarda: 'dora' },
      { pede: 'dora GET clientes', difere: [403, 403] },
      {
        pede: 'ana POST equipe/adicionar',
        envia: DORA,
        difere: ['Só o gerente cuida da equipe', 'Só o gerente cuida da equipe'],
      },
      { pede: 'helena POST equipe/adicionar', envia: DORA, guarda: 'vinculoDaDora' },
      { pede: 'helena POST equipe/adicionar', envia: DORA, difere: [409, 409] },
      // The local service looks the membership up at each request, the central one when a session begins.
      { pede: 'dora GET clientes', difere: [403, 200] },
      { pede: 'POST login', envia: DORA, guarda: 'dora' },
      { pede: 'dora GET clientes' },
      {
        pede: 'helena POST equipe/permissoes',
        envia: { vinculoId: '{vinculoDaDora}', permissoes: ['agenda.editar', 'processos.visualizar'] },
      },
      {
        pede: 'helena POST equipe/permissoes',
        envia: { vinculoId: '{vinculoDaDora}', permissoes: ['tudo'] },
        difere: ['Permissões inválidas', 'Confira as permissões'],
      },
      {
        pede: 'helena POST equipe/permissoes',
        envia: { vinculoId: '{vinculoDe_helena}', permissoes: [] },
        difere: [404, 403],
      },
      {
        pede: 'carla POST equipe/permissoes',
        envia: { vinculoId: '{vinculoDaDora}', permissoes: [] },
        difere: [404, 403],
      },
      { pede: 'dora GET clientes', difere: [403, 403] },
      { pede: 'dora GET sessao' },
      { pede: 'helena GET equipe' },
      { pede: 'helena POST equipe/conta', envia: { email: DORA.email } },
      { pede: 'helena POST equipe/conta', envia: { email: 'ninguem@exemplo.com' } },
      { pede: 'helena POST equipe/encerrar', envia: { vinculoId: '{vinculoDe_helena}' } },
      { pede: 'carla POST equipe/encerrar', envia: { vinculoId: '{vinculoDaDora}' } },
      { pede: 'helena POST equipe/encerrar', envia: { vinculoId: '{vinculoDaDora}' } },
      { pede: 'helena POST equipe/adicionar', envia: DORA },
      { pede: 'dora GET sessao' },
      { pede: 'dora GET clientes', difere: [403, 403] },
      { pede: 'dora POST sair' },
      { pede: 'dora GET sessao', difere: [401, 401] },
      { pede: 'helena GET escritorios', difere: [200, 404] },
    ],
    // A manager holds every permission, which only the central server spells out; 1 and 0 stand there for yes and no.
    ['autenticado', 'usuario.criadoEm', 'vinculos.permissoes', 'vinculos.ativo', 'vinculo.nome'],
  ));

/**
 * Used on purpose for more than one message in the chat: Ana sends two different texts with it and
 * Beto a third, so both servers must treat a repeated key alike, within one sender and between
 * two.
 */
const CHAVE = '11111111-2222-4333-8444-555555555555';
/**
 * Has the form of an id but belongs to no record, so a step that uses it meets something that does
 * not exist.
 */
const OUTRO_ID = '00000000-0000-4000-8000-000000000000';

// Helena creates one open and one restricted client, and what Ana may do with them grows step by
// step. The restricted one answers her with 404 until the grant for reading, and creating gives
// 403 until she receives clientes.editar. That right does not help with the restricted client,
// whose grant says editar: false. Carla belongs to another office, so even the open client is 404
// to her. The unknown field telefone at the end is refused by the central server and accepted by
// the local one.
test('records, and who may see and change them', () =>
  compararServidores(
    [
      {
        pede: 'helena POST clientes',
        envia: { titulo: ' Padaria Sol ', dados: { cidade: 'Niterói' } },
        guarda: 'cliente',
      },
      {
        pede: 'helena POST clientes',
        envia: { titulo: 'Cliente sigiloso', visibilidade: 'restrito' },
        guarda: 'sigiloso',
      },
      {
        pede: 'helena POST clientes',
        envia: { titulo: 'X' },
        difere: ['Dê um título, de 2 a 180 caracteres', 'Dê um título, de 2 a 180 caracteres'],
      },
      { pede: 'helena POST clientes', envia: { titulo: 'Padaria', dados: { cidade: 1 } } },
      { pede: 'helena GET clientes' },
      { pede: 'ana GET clientes' },
      { pede: 'carla GET clientes' },
      { pede: 'beto GET clientes' },
      { pede: 'ana GET clientes/{cliente}' },
      { pede: 'ana GET clientes/{sigiloso}', difere: [404, 404] },
      { pede: 'carla GET clientes/{cliente}', difere: [404, 404] },
      { pede: 'ana POST clientes', envia: { titulo: 'Outro' }, difere: [403, 403] },

      // Without the right to change clients, a grant is for reading alone.
      {
        pede: 'helena POST permissoes-registro',
        envia: { tipo: 'clientes', registroId: '{sigiloso}', usuarioId: '{ana}', ler: true, editar: false },
      },
      { pede: 'ana GET clientes/{sigiloso}' },
      {
        pede: 'helena POST permissoes-registro',
        envia: { tipo: 'clientes', registroId: '{sigiloso}', usuarioId: '{carla}', ler: true, editar: false },
        difere: [404, 403],
      },
      {
        pede: 'helena POST permissoes-registro',
        envia: { tipo: 'usuarios', registroId: '{ana}', usuarioId: '{ana}', ler: true, editar: false },
        difere: [404, 400],
      },
      { pede: 'ana POST permissoes-registro', envia: {}, difere: [403, 403] },

      {
        pede: 'helena POST equipe/permissoes',
        envia: { vinculoId: '{vinculoDe_ana}', permissoes: ['clientes.editar'] },
      },
      { pede: 'ana POST clientes', envia: { titulo: 'Mercado Lua' }, guarda: 'daAna' },
      { pede: 'ana POST clientes/{daAna}', envia: { titulo: 'Mercado Lua Nova', dados: { cidade: 'Macaé' } } },
      {
        pede: 'ana POST clientes/{sigiloso}',
        envia: { titulo: 'Aberto' },
        difere: [
          'Peça ao gerente do escritório que deixe você alterar isto',
          'Peça ao gerente do escritório que deixe você alterar isto',
        ],
      },
      {
        pede: 'ana POST clientes/{daAna}',
        envia: { titulo: 'Outra', visibilidade: 'restrito' },
        difere: [403, 403],
      },
      { pede: 'ana GET clientes/{daAna}' },
      { pede: `ana POST clientes/${OUTRO_ID}`, envia: { titulo: 'Nada' }, difere: [404, 403] },
      // On one computer, whoever may change clients may change those of colleagues too.
      { pede: 'ana POST clientes/{cliente}', envia: { titulo: 'Padaria Lua' }, difere: [403, 200] },
      {
        pede: 'helena POST clientes/{cliente}',
        envia: { titulo: 'Padaria Sol e Lua', visibilidade: 'restrito' },
      },
      { pede: 'ana GET clientes' },
      { pede: 'helena POST clientes/{daAna}', envia: { visibilidade: 'restrito' } },
      { pede: 'helena GET clientes/{daAna}' },
      { pede: 'ana POST clientes', envia: { titulo: 'Só meu', visibilidade: 'restrito' } },
      {
        pede: 'helena POST clientes/{cliente}',
        envia: { titulo: 'Padaria', telefone: '1' },
        difere: [400, 200],
      },
    ],
    ['conteudo', 'podeEditar', 'registro.atualizadoEm'],
  ));

// Goes from shared items to copies brought from a desktop, and reads the feed last because it
// reports what the earlier steps did. A minuta sent back with dados but without its texto gets 409
// on both sides; the steps after that send the title alone, a new text and an empty one. Ana is
// later given all migrated lawsuits, shut out of one, and given all of them again, which must not
// undo the single refusal.
test('shared items, copies from a desktop, and the feed of both', () => {
  // The lawsuit points to its client through clienteId. One step sends it with an empty list of
  // clients, so that c1 leads nowhere, before the complete set is sent twice.
  const legado = {
    clientes: [{ id: 'c1', nome: 'Padaria Sol' }],
    processos: [{ id: 'p1', area: 'Cível', clienteId: 'c1', historicoMigrado: ['Juntada'] }],
  };
  // Sent once by Ana and twice by Helena: idOrigem is what a repeated copy of the same entry has
  // in common with the first.
  const pacote = { agenda: [{ idOrigem: 'a1', titulo: 'Reunião sigilosa' }], prazos: [] };
  // The same idOrigem under another title, as when an entry was changed on the desktop after it
  // was copied. It is sent once before and once after a shared entry names the copy in copiaDe.
  const adiada = (titulo: string) => ({ agenda: [{ idOrigem: 'a1', titulo }] });
  return compararServidores(
    [
      {
        pede: 'helena POST equipe/permissoes',
        envia: { vinculoId: '{vinculoDe_ana}', permissoes: ['agenda.editar', 'processos.visualizar'] },
      },
      {
        pede: 'ana POST modulos/prazos',
        envia: { titulo: 'Réplica', dados: { vencimento: '12/01' } },
        guarda: 'prazo',
      },
      { pede: 'helena POST modulos/prazos/{prazo}', envia: { titulo: 'Réplica do réu', situacao: 'feito' } },
      { pede: 'ana GET modulos/prazos/{prazo}' },
      { pede: 'ana GET modulos/prazos' },
      { pede: 'ana GET modulos/prazos/todos' },
      { pede: 'carla GET modulos/prazos' },
      { pede: 'ana GET modulos/departamentos' },
      { pede: 'beto GET modulos/prazos' },
      { pede: 'helena GET modulos/clientes' },
      {
        pede: 'helena POST modulos/minutas',
        envia: { titulo: 'Apelação', dados: { texto: 'á'.repeat(180_000) } },
        guarda: 'minuta',
      },
      { pede: 'helena GET modulos/minutas' },
      // As the list shows it.
      {
        pede: 'helena POST modulos/minutas/{minuta}',
        envia: { titulo: 'Apelação cível', dados: { tipo: 'Recurso' } },
        difere: [409, 409],
      },
      { pede: 'helena POST modulos/minutas/{minuta}', envia: { titulo: 'Apelação cível' } },
      { pede: 'helena POST modulos/minutas/{minuta}', envia: { dados: { texto: 'Refazer' } } },
      { pede: 'helena POST modulos/minutas/{minuta}', envia: { dados: { texto: '' } } },
      {
        pede: 'carla GET modulos/prazos/{prazo}',
        difere: ['Isto não existe mais', 'Isto não existe mais, ou você não tem acesso'],
      },

      { pede: 'ana POST modulos/importar-legado', envia: pacote },
      { pede: 'helena POST modulos/importar-legado', envia: pacote },
      { pede: 'helena POST modulos/importar-legado', envia: pacote },
      { pede: 'helena GET modulos/agenda', guarda: 'copia' },
      { pede: 'ana GET modulos/agenda' },
      { pede: 'helena POST modulos/importar-legado', envia: adiada('Reunião na terça') },
      { pede: 'helena GET modulos/agenda' },
      { pede: 'helena POST modulos/agenda', envia: { titulo: 'Reunião', dados: { copiaDe: '{copia}' } } },
      { pede: 'helena GET modulos/agenda' },
      { pede: 'helena POST modulos/importar-legado', envia: adiada('Reunião na quarta') },

      {
        pede: 'ana POST migracao/legado',
        envia: legado,
        difere: ['Só o gerente cuida da equipe', 'Só o gerente cuida da equipe'],
      },
      { pede: 'helena POST migracao/legado', envia: { ...legado, clientes: [] } },
      { pede: 'helena POST migracao/legado', envia: legado },
      { pede: 'helena POST migracao/legado', envia: legado },
      { pede: 'helena GET processos' },
      { pede: 'helena POST migracao/acessos', envia: { usuarioId: '{ana}', ler: true } },
      { pede: 'ana GET processos', guarda: 'copiaDoProcesso' },
      // What she was kept out of stays closed, though all copies are opened to her once more.
      {
        pede: 'helena POST permissoes-registro',
        envia: { tipo: 'processos', registroId: '{copiaDoProcesso}', usuarioId: '{ana}', ler: false, editar: false },
      },
      { pede: 'helena POST migracao/acessos', envia: { usuarioId: '{ana}', ler: true } },
      { pede: 'helena GET processos/{copiaDoProcesso}/acessos' },
      { pede: 'ana GET processos' },
      {
        pede: 'ana GET migracao/acessos',
        difere: ['Só o gerente cuida da equipe', 'Só o gerente cuida da equipe'],
      },
      { pede: 'helena POST migracao/acessos', envia: { usuarioId: '{ana}', ler: false } },
      { pede: 'ana GET processos' },

      { pede: 'helena GET atividade' },
      { pede: 'ana GET atividade' },
      { pede: 'beto GET atividade' },
    ],
    // The central server answers a change in short.
    ['modulo', 'tipo', 'podeEditar', 'dados', 'atualizadoPor', 'criadoPor', 'criadoEm', 'visibilidade', 'escritorioId'],
  );
});

// Follows the number of a lawsuit into the items entered for it. The lists are read again after
// each change, because a number that was harmless in an item becomes a secret once the lawsuit is
// restricted, also one that the lawsuit had earlier.
test('what was entered for a lawsuit that gets another number, and is restricted afterwards', () => {
  // The three numbers differ only in the first group: 0000001, 0000002 and 0000003, each followed
  // by the same ending.
  const [numeroCNJ, novo, ultimo] = [1, 2, 3].map((ordem) => `000000${ordem}-45.2024.8.26.0100`);
  // Filled in from the first step, which creates the lawsuit and keeps it under this name.
  const processoId = '{processo}';
  // The ways in which an item can be tied to the lawsuit: by id and number, or by the number
  // alone. A minuta carries the number in processo instead of numeroCNJ, and the document created
  // below in processoCNJ, without any id.
  const itens = [
    ['prazos', { processoId, numeroCNJ }],
    ['prazos', { numeroCNJ }],
    ['publicacoes', { processoId, numeroCNJ }],
    ['minutas', { processoId, processo: numeroCNJ }],
  ] as const;
  const ler = [
    ...['prazos', 'publicacoes', 'minutas'].map((tipo) => ({ pede: `helena GET modulos/${tipo}` })),
    { pede: 'helena GET documentos' },
  ];
  // One change followed by the four lists, so each call adds five steps. With seven calls and the
  // six steps that create things, the run has 41.
  const mudar = (envia: object) => [{ pede: 'helena POST processos/{processo}', envia }, ...ler];
  // The lawsuit goes from the first number to the second, is restricted, takes the third and then
  // returns to the first. After that it gets an agency's number while open again, is restricted
  // once more and ends without a number. Moving one of these changes alters which numbers count as
  // secret in all that follow.
  return compararServidores(
    [
      { pede: 'helena POST processos', envia: { titulo: 'Guarda de Sofia', dados: { numeroCNJ } }, guarda: 'processo' },
      ...itens.map(([tipo, dados]) => ({ pede: `helena POST modulos/${tipo}`, envia: { titulo: 'Réplica', dados } })),
      { pede: 'helena POST documentos', envia: { titulo: 'Procuração', dados: { processoCNJ: numeroCNJ } } },
      ...mudar({ dados: { numeroCNJ: novo } }),
      ...mudar({ visibilidade: 'restrito' }),
      ...mudar({ dados: { numeroCNJ: ultimo } }),
      // The number that some of it kept is a secret by now.
      ...mudar({ dados: { numeroCNJ } }),
      // So is an agency's, which is no court's.
      ...mudar({ dados: { numeroCNJ: '44234.123456/2026-11' }, visibilidade: 'escritorio' }),
      ...mudar({ visibilidade: 'restrito' }),
      ...mudar({ dados: {} }),
    ],
    ['modulo', 'conteudo', 'podeEditar', 'atualizadoPor', 'criadoEm', 'visibilidade', 'escritorioId'],
  );
});

// Ana opens a conversation with Beto, and Beto then asks for the same pair from his side, naming
// himself too. Helena is in the group but not in that pair, so writing there gives her 404.
// Reading is marked at 99, beyond the last message, then back at 1 and at -1, with the list of
// conversations fetched before and after. No fields are excused here: whatever no step declares as
// different must match. Many refusals pair a bare status of the central server with the message of
// the local one.
test('the chat', () =>
  compararServidores([
    { pede: 'ana GET chat/equipe' },
    { pede: 'ana POST chat/conversas', envia: { tipo: 'individual', participantes: ['{beto}'] }, guarda: 'dupla' },
    { pede: 'beto POST chat/conversas', envia: { tipo: 'individual', participantes: ['{beto}', '{ana}'] } },
    {
      pede: 'ana POST chat/conversas',
      envia: { tipo: 'grupo', titulo: ' Júri ', participantes: ['{beto}', '{helena}'] },
      guarda: 'grupo',
    },
    { pede: 'ana POST chat/conversas', envia: { tipo: 'canal', participantes: ['{beto}'] } },
    { pede: 'ana POST chat/conversas', envia: { tipo: 'individual' }, difere: [400, 'Participantes inválidos'] },
    { pede: 'ana POST chat/conversas', envia: { tipo: 'individual', participantes: ['beto'] } },
    {
      pede: 'ana POST chat/conversas',
      envia: { tipo: 'individual', participantes: ['{carla}'] },
      difere: [403, 'Escolha só colegas do escritório'],
    },
    {
      pede: 'ana POST chat/conversas',
      envia: { tipo: 'grupo', titulo: 'Júri', participantes: ['{beto}'] },
      difere: [400, 'Escolha ao menos dois colegas para o grupo'],
    },
    {
      pede: 'ana POST chat/conversas',
      envia: { tipo: 'grupo', titulo: 'J', participantes: ['{beto}', '{helena}'] },
      difere: [400, 'Informe o nome do grupo, com 3 a 100 caracteres.'],
    },

    { pede: 'ana POST chat/conversas/{dupla}/mensagens', envia: { texto: ' Oi\n', chaveCliente: CHAVE } },
    { pede: 'ana POST chat/conversas/{dupla}/mensagens', envia: { texto: 'Outra coisa', chaveCliente: CHAVE } },
    { pede: 'beto POST chat/conversas/{dupla}/mensagens', envia: { texto: 'é'.repeat(4_000), chaveCliente: CHAVE } },
    { pede: 'beto POST chat/conversas/{dupla}/mensagens', envia: { texto: ' ' }, difere: [400, 'Mensagem inválida'] },
    {
      pede: 'beto POST chat/conversas/{dupla}/mensagens',
      envia: { texto: 'Oi', chaveCliente: null },
      difere: [400, 'Chave da mensagem inválida'],
    },
    { pede: 'helena POST chat/conversas/{dupla}/mensagens', envia: { texto: 'Oi' }, difere: [404, 404] },
    { pede: 'helena POST chat/conversas/{grupo}/mensagens', envia: { texto: 'Às 14h' } },
    { pede: 'ana GET chat/conversas' },
    { pede: 'ana POST chat/conversas/{dupla}/leitura', envia: { seq: 99 } },
    { pede: 'ana POST chat/conversas/{dupla}/leitura', envia: { seq: 1 } },
    { pede: 'ana POST chat/conversas/{dupla}/leitura', envia: { seq: -1 } },
    { pede: 'ana GET chat/conversas' },
    { pede: 'beto GET chat/conversas/{dupla}' },
    { pede: 'beto GET chat/conversas/{dupla}?antes=2' },
    { pede: 'carla GET chat/conversas/{dupla}', difere: [404, 'Esta conversa não existe mais'] },
    { pede: 'GET chat/eventos', difere: [401, 401] },
  ]));
// The lawsuit is restricted, so Ana is told that it may not exist, while Beto is turned away from
// monitoring for want of access to lawsuits at all. Ana's search for its exact number comes last,
// where both servers have to give her the same answer. The steps with OUTRO_ID ask for news that
// does not exist; for tarefa the local service is expected to answer with the message about an
// older server.
test('lawsuits that are followed, and searches', () =>
  compararServidores(
    [
      {
        pede: 'helena POST processos',
        envia: { titulo: 'Silva x Banco', dados: { numeroCNJ: '5000002-62.2026.8.13.0024' }, visibilidade: 'restrito' },
        guarda: 'processo',
      },
      { pede: 'helena GET monitoramento' },
      {
        pede: 'beto GET monitoramento',
        difere: [
          'Peça ao gerente do escritório o acesso aos processos',
          'Peça ao gerente do escritório o acesso aos processos',
        ],
      },
      { pede: 'helena GET processos/{processo}/andamentos' },
      {
        pede: 'ana GET processos/{processo}/andamentos',
        difere: [
          'Este processo não existe mais, ou você não tem acesso',
          'Isto não existe mais, ou você não tem acesso',
        ],
      },
      {
        pede: `helena POST monitoramento/${OUTRO_ID}/lido`,
        difere: ['Esta novidade não existe mais', 'Evento não encontrado'],
      },
      {
        pede: `helena POST monitoramento/${OUTRO_ID}/tarefa`,
        difere: [
          'Esta novidade não existe mais',
          'O servidor do escritório é mais antigo que este Vestorin. Peça a quem cuida dele que o atualize',
        ],
      },
      { pede: 'ana POST pesquisas/unificada', envia: { valor: '5000002-62.2026.8.13.0024' } },
    ],
    ['conteudo', 'podeEditar', 'modo', 'fonte', 'acompanhados', 'comFalha'],
  ));
