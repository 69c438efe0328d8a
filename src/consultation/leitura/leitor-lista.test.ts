/*
 * Checks what `lerLista` makes of the page that follows a search: a list of lawsuits, a single one
 * opened at once, an empty answer or a failure with its reason. Pages are built from numbered
 * lawsuits, so that `numero(3)` in the markup can be compared with `digitos(3)` in the result. The
 * later tests set messages, hidden markup and a bad status against each other to fix which of them
 * decides.
 */
import { expect, test } from 'vitest';
import { capturaDeHtml } from './captura.js';
import { lerLista } from './leitor-lista.js';

const ler = (html: string) => lerLista(capturaDeHtml(html), { identificar: () => null, sigla: 'tjx' });
/**
 * Padding keeps the number at 20 digits whatever `ordem` is: 1 gives 0000001-11.2024.8.26.0100.
 */
const numero = (ordem: number) => `${String(ordem).padStart(7, '0')}-11.2024.8.26.0100`;
const digitos = (ordem: number) => numero(ordem).replace(/\D/g, '');

test('each row of a list is a lawsuit, told on one line without documents', () => {
  const linhas = [1, 2].map(
    (ordem) =>
      `<tr><td><a href="/p${ordem}">${numero(ordem)}</a></td><td>Comum</td><td>Ana, CPF: 123.456.789-09</td><td>12/03/2024</td></tr>`,
  );
  // The CPF goes together with its label and comma, and the number isn't repeated in `resumo`.
  // `toEqual` ignores properties that are undefined, so this also says that `parcial` has no value
  // for two rows.
  expect(ler(`<table>${linhas.join('')}</table>`)).toEqual({
    vazio: false,
    resultados: [1, 2].map((ordem) => ({
      numero: digitos(ordem),
      resumo: 'Comum · Ana · 12/03/2024',
      data: '2024-03-12',
      codigo: '',
    })),
  });
});

test('a long summary ends before the date that it can’t hold', () => {
  // Eighteen times 13 characters make 234, and the date in brackets passes the limit of 240. The
  // cut falls inside the bracket, so the whole bracket goes and an ellipsis ends the text.
  const linha = `<li>${numero(1)} ${'Ana e outros '.repeat(18)}(29/04/2026 12:51:15)</li><li>${numero(2)}</li>`;
  const [{ resumo, data } = { resumo: '', data: '' }] = ler(linha).resultados;
  // `data` is taken from the full text, so it survives although the summary no longer shows it.
  expect([resumo.slice(-12), data]).toEqual(['Ana e outros…'.slice(-12), '2026-04-29']);
});

test('two appeals of one number are told apart by their code', () => {
  const item = (codigo: string, data: string) =>
    `<li><a class="linkProcesso" href="/show.do?processo.codigo=${codigo}&foro=9">${numero(1)}</a><div>Apelação</div><div>${data}</div></li>`;
  // The key is the number with the code from the link, so X1 and P2 both stay and the second P2 is
  // dropped as a repeat.
  const { resultados } = ler(item('X1', '31/10/2017') + item('P2', '15/12/2023') + item('P2', '15/12/2023'));
  expect(resultados.map(({ codigo, data }) => [codigo, data])).toEqual([
    ['X1', '2017-10-31'],
    ['P2', '2023-12-15'],
  ]);
});

test('what the page hides counts only when it shows nothing else; more than 200 are cut', () => {
  const itens = (quantos: number) =>
    Array.from({ length: quantos }, (_, ordem) => `<li>${numero(ordem + 1)} Comum</li>`).join('');
  expect(ler(`<ul hidden>${itens(3)}</ul><li>${numero(9)} Comum</li>`).resultados).toHaveLength(1);
  expect(ler(`<ul hidden>${itens(3)}</ul>`).resultados).toHaveLength(3);
  // No count is printed here, so the total of 250 comes from the lawsuits found before the cut to
  // 200.
  const cortada = ler(`<ul>${itens(250)}</ul>`);
  expect([cortada.resultados.length, cortada.parcial?.total]).toEqual([200, 250]);
});

// A count of 1000 is where the court stops counting, hence `ouMais`. Exactly 30 rows without a
// count are a full page, so more may follow but no total can be given. When the count equals the
// rows, the list is complete and there is no `parcial`.
test.each([
  [25, '130 Processos encontrados Mostrando de 1 até 25', { total: 130, ouMais: false }],
  [25, '1000 Processos encontrados', { total: 1000, ouMais: true }],
  [30, '', { lidos: 30 }],
  [25, '25 Processos encontrados', undefined],
])('%i lawsuits below "%s" are a part of %o', (quantos, contagem, parcial) => {
  const itens = Array.from({ length: quantos }, (_, ordem) => `<li>${numero(ordem + 1)} Comum</li>`).join('');
  const lida = ler(`<p>${contagem}</p><ul>${itens}</ul>`);
  if (parcial) expect(lida.parcial).toMatchObject(parcial);
  else expect(lida.parcial).toBeUndefined();
});

test('a lawsuit that the court opened at once comes with its reading, and without those that it only mentions', () => {
  const movimentos = '<h2>Movimentações</h2><table><tr><td>05/03/2024</td><td>Juntada</td></tr></table>';
  const doEsaj = `<b id="numeroProcesso">${numero(1)}</b><i id="classeProcesso">Comum</i>${movimentos}`;
  const outro = `<p>Nº do Processo:</p><p>${numero(1)}</p><p>Classe: Comum</p><a href="/r">${numero(2)}</a>${movimentos}`;
  // The first page is recognised by its element ids, the second by its labels, and both must give
  // the same result. The linked second number is left out because an open lawsuit is answered
  // before links are gathered.
  for (const html of [doEsaj, outro]) {
    expect(ler(html).resultados).toMatchObject([
      {
        numero: digitos(1),
        resumo: 'Comum',
        data: '2024-03-05',
        unico: true,
        leitura: { itens: [{ classe: 'Comum' }] },
      },
    ]);
  }
});

test.each([
  ['Sua pesquisa não encontrou nenhum processo disponível.', undefined],
  ['Não existem informações disponíveis para os parâmetros informados.', undefined],
  ['Processo não localizado.', undefined],
  ['Verificação de captcha não está correta.', 'captcha'],
  ['Os caracteres digitados não conferem com a imagem.', 'captcha'],
  ['Confirme que você não é um robô.', 'captcha'],
  ['Foram encontrados muitos processos. Por favor, refine sua busca.', 'muitos'],
  ['Erro inesperado, por favor tente novamente.', 'recusado'],
  ['O valor informado para o CPF é inválido.', 'recusado'],
])('a court that answers “%s” means that, whatever else its page shows', (mensagem, motivo) => {
  // The page also says "Nenhum registro." and is flagged as an empty answer, so a refusal can only
  // come from the message in its box. Both kinds of box are tried.
  for (const caixa of ['class="rich-messages-label"', 'id="mensagemRetorno"']) {
    const captura = capturaDeHtml(`<p ${caixa}>${mensagem}</p><table></table><p>Nenhum registro.</p>`, {
      respondeuVazio: true,
    });
    const ler = () => lerLista(captura, { identificar: () => null, sigla: 'tjx' });
    if (motivo) expect(ler).toThrow(expect.objectContaining({ motivo }));
    else expect(ler()).toEqual({ vazio: true, resultados: [] });
  }
});

test('a page that came with an error says so, unless it asks for a verification', () => {
  const motivo = (html: string) => {
    try {
      lerLista(capturaDeHtml(html, { status: 503 }), { identificar: () => null });
    } catch (erro) {
      return (erro as { motivo?: string }).motivo;
    }
    // Reached only when nothing was thrown, which then fails the comparison below.
    return undefined;
  };
  expect(motivo('<h1>Manutenção programada</h1>')).toBe('com_problemas');
  // A verification page often comes with an error status as well, and the user can solve it, so it
  // outranks the 503.
  expect(motivo('<div class="cf-turnstile">robô</div>')).toBe('captcha');
});

test('nothing found is an answer; any other screen without a lawsuit is a failure', () => {
  expect(ler('<p>Nenhum registro.</p>')).toEqual({ vazio: true, resultados: [] });
  const motivo = (html: string) => {
    // Without this, a page that is read without an error would leave `motivo` returning undefined.
    expect(() => ler(html)).toThrow();
    try {
      ler(html);
    } catch (erro) {
      return erro;
    }
  };
  expect(motivo('<p>Processo não encontrado</p>')).toMatchObject({
    motivo: 'nao_encontrado',
    message: expect.stringMatching(/^O TJX não/),
  });
  // A captcha and a password field both leave the user something to do on the page, so the message
  // must name the button to press afterwards.
  for (const html of ['<div class="g-recaptcha"></div>', '<input type="password">']) {
    expect(motivo(html)).toMatchObject({ message: expect.stringContaining('clique em “Ler os resultados”') });
  }
});
