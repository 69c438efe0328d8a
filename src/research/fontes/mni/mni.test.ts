/*
 * Exercises the whole path of an access, from keeping it in a file to reading a court's answer,
 * with only the encryption, the file dialogs and the network replaced. A fresh folder for each
 * test holds the real file of accesses, which several tests read directly. The fake transport
 * records what is sent and answers with whatever responder gives at that moment. Tests therefore
 * set responder first, call a method, and then look at the result, at enviados or at the file.
 */
import { readdirSync, readFileSync, statSync, writeFileSync } from 'node:fs';
import { join } from 'node:path';
import { beforeEach, expect, test } from 'vitest';
import { novaPasta } from '../../../../testing/pasta-de-testes.js';
import { atendentesDeMni } from './atendentes.js';
import { criar } from './mni.js';

/**
 * Twenty digits once the signs are gone, as consultarProcesso demands. The 8.19 in it stands for
 * the state court of Rio de Janeiro, which is why accesses with the alias tjrj answer for it.
 */
const NUMERO = '0001234-00.2024.8.19.0001';
/**
 * The password holds the five characters that XML reserves, so the escaping of the message is
 * tested with it. The user is written with dots and a dash, to see that only digits are kept and
 * sent.
 */
const DADOS = {
  alias: 'tjrj',
  rotulo: '',
  endereco: 'https://mni.tjrj.jus.br/intercomunicacao',
  usuario: '529.982.247-25',
  senha: 'a<"&\'>z',
};
const pedido = { janela: undefined };

/**
 * The fakes read these when they are called, not when iniciar runs, so a test can change them
 * after making its mni.
 */
let pasta: string;
let armazenamento: string | undefined;
let enviados: { endereco: string; corpo: string; certificado?: { pfx: Buffer; senha: string } }[];
let responder: () => { status?: number; texto: string };
let escolhido: string | undefined;
// responder isn't reset here: a test that reaches the transport has to set its own first.
beforeEach(() => {
  pasta = novaPasta();
  armazenamento = 'secret-service';
  enviados = [];
  escolhido = undefined;
});

/**
 * Calling it again within a test gives a new instance over the same folder, as after a restart.
 * The handlers for the window are laid over the methods of mni, so both can be called on one
 * object.
 */
function iniciar() {
  const mni = criar({
    pasta,
    // Only movement 26 has a name here, and the class is empty, so tests can see both a code that
    // is translated and the fallbacks for what isn't known.
    conhecido: () => ({ classe: '', movimentos: new Map([['26', 'Distribuição']]) }),
    protecao: {
      // Stays true even when armazenamento says basic_text, so the refusal to keep secrets has to
      // come from the kind of storage.
      disponivel: () => true,
      armazenamento: () => armazenamento,
      // Reversing the bytes is enough to keep the password's text out of the file, and can be
      // undone.
      cifrar: (texto) => Buffer.from(texto).reverse(),
      // Buffer.from copies first, because reverse works in place and would otherwise change the
      // caller's bytes.
      decifrar: (bytes) => Buffer.from(bytes).reverse().toString(),
    },
    transporte: async (endereco, corpo, { certificado }) => {
      // Recorded before responder runs, so enviados.length already counts the current message when
      // the answer is chosen.
      enviados.push({ endereco, corpo, certificado });
      // The status is 200 unless the answer brings its own, which overrides it by coming later.
      return { status: 200, ...responder() };
    },
  });
  const dialogos = { abrir: async () => escolhido, salvar: async () => undefined };
  return { ...mni, ...atendentesDeMni({ mni, dialogos }) };
}

const resposta = (corpo: string) =>
  `<s:Envelope xmlns:s="http://schemas.xmlsoap.org/soap/envelope/"><s:Body>${corpo}</s:Body></s:Envelope>`;

test('an access is kept without its secrets in sight, and changed field by field', () => {
  const mni = iniciar();
  const { id, ...acesso } = mni.salvar(DADOS);
  // An empty label is replaced by the alias in capitals, and the user comes back masked.
  expect(acesso).toMatchObject({ rotulo: 'TJRJ', usuario: '529.***.***-25', certificado: false });
  const arquivo = join(pasta, 'mni-acessos.v1.json');
  expect(readFileSync(arquivo, 'utf8')).not.toContain(DADOS.senha);
  // The mask leaves only the permission bits: the owner reads and writes, nobody else does either.
  expect(statSync(arquivo).mode & 0o777).toBe(0o600);

  // A second access makes the change below find its row by id and not just by being alone in the
  // file.
  mni.salvar({ ...DADOS, alias: 'tjsp' });
  const [guardado] = JSON.parse(readFileSync(arquivo, 'utf8'));
  // An empty user or password means that the kept one stays; the label is trimmed.
  mni.salvar({ ...DADOS, id, rotulo: ' TJRJ — PJe ', usuario: '', senha: '' });
  // The changed access moves to the end, in the list and in the file, which is why it is looked
  // for at index 1 below. Its encrypted password must be the very same text as before the change.
  expect(mni.listar().map(({ rotulo }) => rotulo)).toEqual(['TJSP', 'TJRJ — PJe']);
  expect(JSON.parse(readFileSync(arquivo, 'utf8'))[1]).toMatchObject({
    id,
    senha: guardado.senha,
    usuario: '52998224725',
  });

  expect(mni.remover(id)).toEqual({ removido: true });
  expect(() => mni.remover(id)).toThrow('Acesso não encontrado.');
});

// Each row spoils one field of otherwise good data. The addresses cover plain http, a host that
// ends in jus.br without the dot before it, a user name before the host, the right ending placed
// in the query, and no scheme at all.
test.each([
  [{ alias: '' }, 'Selecione o tribunal.'],
  [{ endereco: 'http://mni.tjrj.jus.br/' }, 'Informe o endereço oficial'],
  [{ endereco: 'https://tribunaljus.br/' }, 'Informe o endereço oficial'],
  [{ endereco: 'https://ana@mni.tjrj.jus.br/' }, 'Informe o endereço oficial'],
  [{ endereco: 'https://x.example/?.jus.br' }, 'Informe o endereço oficial'],
  [{ endereco: 'mni.tjrj.jus.br' }, 'Informe o endereço oficial'],
  [{ usuario: '529' }, 'Informe o CPF do advogado (11 dígitos).'],
  [{ senha: '' }, 'Informe a senha do sistema do tribunal.'],
  [{ senha: 'abc' }, 'Senha inválida.'],
  [{ id: 'outro' }, 'Acesso não encontrado.'],
])('%j is refused', (mudanca, mensagem) => {
  expect(() => iniciar().salvar({ ...DADOS, ...mudanca })).toThrow(mensagem);
  // The refusal comes before anything is written, so not even an empty file is left.
  expect(readdirSync(pasta)).toEqual([]);
});

test('nothing is kept where secrets would stand in plain text', async () => {
  armazenamento = 'basic_text';
  expect(() => iniciar().salvar(DADOS)).toThrow('Este computador não tem onde guardar senhas');
  // Listing doesn't fail where saving does: it tells that there is no vault.
  expect(await iniciar().mniListar(pedido)).toEqual({ cofreDisponivel: false, acessos: [] });
});

test('a damaged file stays beside the new one; one that can’t be read is never written over', () => {
  const arquivo = join(pasta, 'mni-acessos.v1.json');
  // JSON cut in the middle, as an interrupted write would leave it.
  writeFileSync(arquivo, '[{"id":');
  // Damaged content reads as no accesses, so saving can go on; the old bytes have to survive under
  // another name.
  expect(iniciar().listar()).toEqual([]);
  iniciar().salvar(DADOS);
  expect(iniciar().listar()).toHaveLength(1);
  const guardado = readdirSync(pasta).find((nome) => nome.endsWith('.danificado'))!;
  expect(readFileSync(join(pasta, guardado), 'utf8')).toBe('[{"id":');
});

test('a certificate is chosen, kept and removed with its password', async () => {
  const mni = iniciar();
  const { id } = mni.salvar(DADOS);
  // No file is chosen yet, so the dialog answers undefined, which counts as giving up and not as
  // an error.
  expect(await mni.mniCertificado(pedido, id, 'senha', false)).toEqual({ cancelado: true });

  escolhido = join(novaPasta(), 'a1.pfx');
  // The upper limit is tested at its edge: 50,001 bytes are refused here and 50,000 are accepted
  // below.
  for (const [tamanho, mensagem] of [
    [99, 'Certificado A1 (.pfx/.p12) inválido.'],
    [50_001, 'Arquivo de certificado grande demais.'],
  ] as const) {
    writeFileSync(escolhido, Buffer.alloc(tamanho));
    await expect(mni.mniCertificado(pedido, id, '', false)).rejects.toThrow(mensagem);
  }
  // Bytes that are no certificate at all are accepted, so only the size is judged when it is kept.
  // Whether it opens shows when a connection is made.
  writeFileSync(escolhido, Buffer.alloc(50_000, 7));
  expect(await mni.mniCertificado(pedido, id, 'senha', false)).toMatchObject({ certificado: true });

  responder = () => ({ texto: resposta('<consultarAvisosPendentesResposta/>') });
  expect(await mni.testarConexao(id)).toEqual({ ok: true, rotulo: 'TJRJ', pendentes: 0 });
  // The file and its password reach the transport as they were before being encrypted.
  expect(enviados[0]!.certificado).toEqual({ pfx: Buffer.alloc(50_000, 7), senha: 'senha' });

  expect(await mni.mniCertificado(pedido, id, null, true)).toMatchObject({ certificado: false });
  // Removal takes the fields out of the file and doesn't just empty them.
  expect(readFileSync(join(pasta, 'mni-acessos.v1.json'), 'utf8')).not.toMatch(/certificado/i);
});

test('a lawsuit as the court’s own system has it', async () => {
  // With the four written out below they make 1204, more than the 1000 that are kept. The one
  // without a date sorts last and is among those dropped.
  const movimentos = Array.from({ length: 1200 }, () => '<movimento dataHora="20230101"/>').join('');
  // Some names carry a prefix and some don't, and both have to be found. The doubly escaped sign
  // in the first name must be decoded once only, leaving &lt; in the result.
  const texto = resposta(`<ns2:consultarProcessoResposta xmlns:ns2="x"><sucesso>true</sucesso><processo>
    <ns2:dadosBasicos numero="1" classeProcessual="436" dataAjuizamento="20240105093000">
      <polo polo="AT"><parte><pessoa nome="ANA &amp;lt; SOUZA"/><advogado nome="JOÃO LIMA" numeroOAB="RJ1"/></parte></polo>
      <polo polo="XX"><parte><pessoa/><advogado nome="RUI"/></parte><parte><pessoa nome="LOJA"/></parte></polo>
      <valorCausa>1500.5</valorCausa><orgaoJulgador nomeOrgao="1ª Vara"/>
    </ns2:dadosBasicos>
    <movimento/><movimento dataHora="20240105093000"><movimentoNacional codigoNacional="26"/></movimento>
    <movimento dataHora="20240104"><movimentoNacional codigoNacional="99"/></movimento>
    <movimento dataHora="20240106"><movimentoLocal codigoMovimento="9" descricao="Conclusos"/>
      <complemento> ao juiz </complemento><complemento/></movimento>${movimentos}
  </processo></ns2:consultarProcessoResposta>`);
  // Some courts send the message as one part of several.
  responder = () => ({ texto: `--uuid:1\r\nContent-ID: <raiz@tribunal>\r\n\r\n${texto}\r\n--uuid:1--` });
  const mni = iniciar();
  const { id } = mni.salvar(DADOS);
  const item = (await mni.consultarProcesso(id, NUMERO))!;
  // The number 1 in the answer is ignored in favour of the number asked for. The party without a
  // name is left out, yet its lawyer RUI is listed.
  expect(item).toMatchObject({
    numero: '00012340020248190001',
    instancia: `mni|${id}`,
    titulo: `Processo ${NUMERO} · TJRJ (acesso do advogado)`,
    classe: '',
    orgao: '1ª Vara',
    ajuizamento: '2024-01-05T09:30:00',
    valorCausa: 1500.5,
    partes: ['ANA &lt; SOUZA (Polo ativo)', 'LOJA (XX)'],
    advogados: ['JOÃO LIMA — OAB RJ1', 'RUI'],
    quantidadeMovimentos: 1000,
    descricao: 'classe de código 436 · 1ª Vara · ANA &lt; SOUZA (Polo ativo) x LOJA (XX)',
  });
  // Newest first, though the answer has them in another order. The empty complement of the first
  // is dropped, and code 99, which has no known name, is marked semNome.
  expect(item.movimentos!.slice(0, 3)).toMatchObject([
    { data: '2024-01-06', codigo: '9', nome: 'Conclusos', complementos: ['ao juiz'] },
    { data: '2024-01-05T09:30:00', codigo: '26', nome: 'Distribuição' },
    { nome: 'código 99', semNome: true },
  ]);
  // The reserved characters arrive escaped, and the fields follow the credentials in the order in
  // which they were given.
  expect(enviados[0]!.corpo).toContain(
    '<ser:consultarProcesso><tip:idConsultante>52998224725</tip:idConsultante><tip:senhaConsultante>a&lt;&quot;&amp;&apos;&gt;z</tip:senhaConsultante><tip:numeroProcesso>00012340020248190001</tip:numeroProcesso><tip:movimentos>true</tip:movimentos>',
  );
});

test('the notices that wait', async () => {
  responder = () => ({
    texto: resposta(`<sucesso>true</sucesso><aviso idAviso="7" tipoComunicacao="INT" dataDisponibilizacao="20240105">
      <destinatario><pessoa nome="ANA"/></destinatario><processo numero="${NUMERO}"/></aviso><aviso><dataDisponibilizacao>20240106101500</dataDisponibilizacao></aviso>`),
  });
  const mni = iniciar();
  // The first notice has its date as an attribute and the second as an element. What the second
  // lacks becomes an empty text, or "Comunicação" for its type.
  expect(await mni.avisosPendentes(mni.salvar(DADOS).id)).toEqual([
    { id: '7', tipo: 'INT', disponibilizadoEm: '2024-01-05', numero: '00012340020248190001', destinatario: 'ANA' },
    { id: '', tipo: 'Comunicação', disponibilizadoEm: '2024-01-06T10:15:00', numero: '', destinatario: '' },
  ]);
});

test('a stray sign in a text takes nothing else of the answer away', async () => {
  const texto =
    resposta(`<sucesso>true</sucesso><processo><dadosBasicos><polo polo="AT"><parte><pessoa nome="SOUZA & FILHOS"/></parte>
    <parte><pessoa nome="ANA&#x1F; LIMA"/></parte></polo></dadosBasicos><movimento dataHora="20240105"><complemento>valor < 10 &nbsp;\x07fim</complemento></i></movimento>
    <movimento dataHora="20240104"><complemento><![CDATA[A & B <c>]]></complemento></movimento></processo>`);
  responder = () => ({ texto });
  const mni = iniciar();
  // A bare ampersand or less-than sign and an unknown entity stay as text, control characters
  // vanish, and a closing tag that nothing opened is passed over. The movements have no codes, so
  // their first complement serves as the name.
  expect(await mni.consultarProcesso(mni.salvar(DADOS).id, NUMERO)).toMatchObject({
    partes: ['SOUZA & FILHOS (Polo ativo)', 'ANA LIMA (Polo ativo)'],
    movimentos: [{ nome: 'valor < 10 &nbsp;fim' }, { nome: 'A & B <c>' }],
  });
});

const FALTA = '<s:Fault><faultstring>CPF sem cadastro</faultstring></s:Fault>';

// The status counts before the content: a page of HTML is the court's trouble with 500, but an
// answer not understood with 200. A document that declares entities is turned down. The two
// endless repetitions must end in the ordinary message, not in an exhausted stack or a long wait.
test.each([
  [{ status: 403, texto: '<' }, /^O tribunal recusou o acesso\./],
  [{ status: 400, texto: '<title>SSL certificate error</title>' }, /se ele exige credenciamento ou certificado/],
  [{ status: 500, texto: resposta(FALTA) }, /^O tribunal recusou o pedido: CPF sem cadastro$/],
  [{ status: 500, texto: '<!DOCTYPE html><html>' }, /^O tribunal está com problemas/],
  [{ texto: resposta('<r><sucesso>false</sucesso><mensagem>Não há</mensagem></r>') }, /não atendeu o pedido: Não há$/],
  [{ texto: '<html>Em manutenção</html>' }, /^O tribunal respondeu de um jeito que o Vestorin não entende\./],
  [{ texto: resposta('') }, /^O tribunal respondeu de um jeito que o Vestorin não entende\./],
  [{ texto: `<!DOCTYPE a [<!ENTITY b "c">]>${resposta('&b;')}` }, /de um jeito que o Vestorin não aceita\.$/],
  [{ texto: resposta('<a>'.repeat(2_000_000)) }, /^O tribunal respondeu de um jeito que o Vestorin não entende\./],
  [{ texto: resposta('<!--'.repeat(2_000_000)) }, /^O tribunal respondeu de um jeito que o Vestorin não entende\./],
])('an answer that is none fails with its reason, without the password', async (dada, mensagem) => {
  responder = () => dada;
  const mni = iniciar();
  // Catching turns the failure into a value, so that its message, stack and own fields can be
  // examined.
  const falha = await mni.consultarProcesso(mni.salvar(DADOS).id, NUMERO).catch((erro) => erro);
  expect(falha.message).toMatch(mensagem);
  // The user's digits and the escaped ampersand of the password would show that the sent message
  // had leaked into the error.
  expect(`${falha.stack} ${JSON.stringify(falha)}`).not.toMatch(/52998224725|&amp;/);
});

test('a search by number asks with every access to the court; one answer is enough', async () => {
  const mni = iniciar();
  await expect(mni.consultarPorCNJ(NUMERO)).rejects.toThrow('Nenhum acesso de advogado cadastrado para TJRJ.');
  // Without accesses, and for a text that is no lawsuit number, the answer is false and not an
  // error.
  expect([mni.temAcesso(NUMERO), mni.temAcesso('1')]).toEqual([false, false]);
  mni.salvar(DADOS);
  mni.salvar({ ...DADOS, rotulo: 'segundo' });
  expect(mni.temAcesso(NUMERO)).toBe(true);

  const respostas = [
    { status: 403, texto: '' },
    { texto: resposta('<sucesso>true</sucesso><processo><movimento/></processo>') },
  ];
  // The first message gets index 0 and is refused, the second gets index 1 and the lawsuit. So
  // "segundo" answers, and the refusal of the other isn't told.
  responder = () => respostas[(enviados.length - 1) % 2]!;
  expect(await mni.consultarPorCNJ(NUMERO)).toMatchObject({
    itens: [{ tribunal: 'TJRJ', titulo: expect.stringContaining('segundo') }],
    detalhe: '1 registro direto do tribunal, com 0 partes e 1 movimentação.',
  });
  // Whoever isn't a lawyer of the lawsuit gets its head alone.
  responder = () => ({ texto: resposta('<sucesso>true</sucesso><processo><dadosBasicos/></processo>') });
  expect(await mni.consultarPorCNJ(NUMERO)).toMatchObject({
    semMovimentos: true,
    detalhe: expect.stringMatching(/^O tribunal não liberou as movimentações para este acesso/),
  });
  // A search drops what looks like the same finding.
  mni.salvar(DADOS);
  // Three accesses, two of them with the same label, must give three different values of
  // instancia.
  const { itens } = await mni.consultarPorCNJ(NUMERO);
  expect(new Set(itens.map(({ instancia }) => instancia)).size).toBe(3);
  responder = () => ({ texto: resposta('<sucesso>true</sucesso>') });
  expect((await mni.consultarPorCNJ(NUMERO)).detalhe).toBe('O tribunal não mostra este processo a este acesso.');
  // One access gets 501 and the next 500, so whichever failure is told has the same message.
  responder = () => ({ status: 500 + (enviados.length % 2), texto: '' });
  await expect(mni.consultarPorCNJ(NUMERO)).rejects.toThrow('O tribunal está com problemas.');
});
