import { describe, expect, test } from 'vitest';
import { atendentesDeModelos } from './atendentes.js';
import { campos, listar, renderizar, validar } from './biblioteca-pecas.js';
import { qualificacaoParte } from './qualificacao.js';
import { SECOES_PROPRIAS } from './redacao-profissional.js';

const AGORA = new Date(2027, 2, 5, 22);
const ANA = { cliente: 'Ana Souza', documento: '123.456.789-09' };
const ACME = { clienteTipo: 'Pessoa jurídica', cliente: 'Acme Ltda.', documento: '11.222.333/0001-81' };
const renderizarEm = (id: string, valores: object) => renderizar(id, { ...ANA, ...valores }, AGORA);

const MODELOS = listar();

test('the catalogue', () => {
  expect(MODELOS).toHaveLength(59);
  expect(new Set(MODELOS.map(({ id }) => id)).size).toBe(59);
  const obrigatorios = MODELOS.map((modelo) => modelo.campos.filter((campo) => campo.obrigatorio).map(({ id }) => id));
  expect(new Set(obrigatorios.map(String))).toEqual(new Set(['cliente,documento']));
  for (const modelo of MODELOS) expect(new Set(modelo.campos.map(({ id }) => id)).size).toBe(modelo.campos.length);
  expect(() => campos('toString')).toThrow('Modelo desconhecido');
  expect(() => renderizar('petição', ANA)).toThrow('Modelo desconhecido');
});

/** Fields that a form offers though the document has no place for them. */
function semLugar(id: string): string[] {
  // A declaration is the client's own word.
  if (id === 'declaracao' || id === 'hipossuficiencia') return ['advogado', 'oab'];
  const eInicial = campos(id).some((campo) => campo.id === 'tutelaUrgencia');
  return eInicial ? ['procedimento'] : [];
}

describe.each(MODELOS)('$id', ({ id, nome, campos }) => {
  test.each([
    ['pf', 'Pessoa física', '11122233344'],
    ['pj', 'Pessoa jurídica', '11222333000181'],
  ])('has a place for whatever is filled in (%s)', (pessoa, clienteTipo, documento) => {
    const pedidos = campos.filter((campo) => campo.id !== 'clienteTipo' && (campo.pessoa ?? pessoa) === pessoa);
    const preenchidos = pedidos.map((campo, indice) => [campo.id, `Valor${indice}x`]);
    const valores = { ...Object.fromEntries(preenchidos), clienteTipo, documento, representanteCpf: '55566677788' };
    const texto = renderizar(id, valores, AGORA);
    const perdidos = pedidos.filter((campo) => !texto.includes(valores[campo.id]));
    expect(perdidos.map((campo) => campo.id)).toEqual(semLugar(id));
    expect(texto).toContain(nome.toUpperCase());
  });

  test('asks for nothing that its form lacks', () => {
    const lidos = new Set<string>();
    const valores = new Proxy(ANA as Record<string, string>, {
      get(alvo, campo: string) {
        lidos.add(campo);
        return alvo[campo];
      },
    });
    const texto = renderizar(id, valores, AGORA);
    expect(texto).not.toMatch(/undefined|null|\n{3}|^\n|, ,| \n/);
    const oferecidos = new Set(campos.map((campo) => campo.id));
    // Petitions share their list of sections: each tells those that its own form fills.
    if (!oferecidos.has('juizo')) expect([...lidos].filter((campo) => !oferecidos.has(campo))).toEqual([]);
  });
});

test('what a petition can tell is asked for by some model', () => {
  const pedidos = new Set(MODELOS.flatMap((modelo) => modelo.campos.map(({ id }) => id)));
  expect(Object.keys(SECOES_PROPRIAS).filter((campo) => !pedidos.has(campo))).toEqual([]);
});

test.each([
  ['nothing', {}, ['Nome completo / razão social', 'CPF ou CNPJ do constituinte', 'CPF com 11 dígitos']],
  ['a short CPF', { ...ANA, documento: '123' }, ['CPF com 11 dígitos']],
  ['a CNPJ as it is written', ACME, []],
  ['a CNPJ with letters', { ...ACME, documento: '12.ABC.345/01DE-35' }, ['CNPJ com 14 dígitos']],
  [
    'a short CPF of who signs',
    { ...ACME, representanteCpf: '123' },
    ['CPF do representante informado deve ter 11 dígitos'],
  ],
  ['the same for a natural person, who has none', { ...ANA, representanteCpf: '123' }, []],
])('checks %s', (_caso, valores, faltando) => {
  expect(validar('procuracao', valores)).toEqual(faltando);
  if (faltando.length)
    expect(() => renderizar('procuracao', valores)).toThrow(`Campos obrigatórios pendentes: ${faltando.join('; ')}`);
});

const ENDERECO = {
  endereco: 'Rua  A',
  numeroEndereco: '10',
  bairro: 'Centro',
  cidade: 'Santos',
  uf: 'SP',
  cep: '11000-000',
};
test.each([
  [ANA, 'Ana Souza, inscrito(a) no CPF sob o nº 123.456.789-09'],
  [
    { ...ANA, nacionalidade: 'brasileira', estadoCivil: 'Casado(a)', rg: '1', orgaoEmissor: 'SSP/SP', ...ENDERECO },
    'Ana Souza, de nacionalidade brasileira, estado civil Casado(a), RG nº 1, expedido por SSP/SP, inscrito(a) no CPF sob o nº 123.456.789-09, com endereço em Rua A, 10, Centro, Santos/SP, CEP 11000-000',
  ],
  [
    { ...ACME, representanteCargo: 'sócio', uf: 'SP' },
    'Acme Ltda., inscrita no CNPJ sob o nº 11.222.333/0001-81, com sede em SP',
  ],
  [
    { ...ACME, representante: 'Rui', representanteCargo: 'sócio', representantePoderes: 'contrato social' },
    'Acme Ltda., inscrita no CNPJ sob o nº 11.222.333/0001-81, representada por Rui, na qualidade de sócio, conforme contrato social',
  ],
])('introduces the client %#', (valores, frase) => expect(qualificacaoParte(valores)).toBe(frase));

test('a power of attorney', () => {
  const valores = { poderes: 'foro em geral,\n  receber', local: 'Santos / SP' };
  expect(renderizarEm('procuracao', valores)).toBe(`PROCURAÇÃO JUDICIAL E EXTRAJUDICIAL

OUTORGANTE
Ana Souza, inscrito(a) no CPF sob o nº 123.456.789-09.

DO MANDATO E DOS PODERES
foro em geral, receber

Minuta sujeita à conferência e à definição expressa dos poderes antes de sua utilização.

Santos / SP, 05/03/2027

______________________________________
Ana Souza`);
});

test('an appeal', () => {
  const valores = {
    juizo: '2ª Vara Cível',
    numero: '1',
    advogado: 'Rui',
    oab: 'SP 1',
    parteContraria: 'Banco',
    procedimento: 'é tempestivo',
    fundamentos: 'art. 1º\nart. 2º',
    pedidos: 'o provimento',
  };
  expect(renderizarEm('apelacao_civel', valores)).toBe(`EXCELENTÍSSIMO(A) SENHOR(A) DOUTOR(A) JUIZ(A) DE DIREITO
2ª Vara Cível

Processo nº 1

Ana Souza, inscrito(a) no CPF sob o nº 123.456.789-09, por seu(sua) advogado(a) Rui (SP 1), vem, respeitosamente, à presença de Vossa Excelência, interpor o(a) presente APELAÇÃO CÍVEL em face de Banco, pelos fatos e fundamentos a seguir expostos.

III — DO CABIMENTO, DA TEMPESTIVIDADE E DOS REQUISITOS
É tempestivo.

DO DIREITO
Art. 1º
art. 2º.

DOS PEDIDOS
Ante o exposto, requer:
O provimento.

Nestes termos,
Pede deferimento.

05/03/2027

______________________________________
Rui — SP 1`);
});

test('a termination numbers only the clauses that it has, in its own order', () => {
  const texto = renderizarEm('distrato', { honorarios: 'R$ 100,00', prazo: 'imediato!', parteContraria: 'Banco' });
  expect(texto).toContain('SEGUNDA PARTE\nBanco.\n\n');
  expect(texto).toContain('CLÁUSULA 1 — DOS EFEITOS E DA DATA DE ENCERRAMENTO\nImediato!\n\nCLÁUSULA 2 — DA APURAÇÃO');
  expect(texto).toMatch(/05\/03\/2027\n\n_{38}\n\n_{38}\nAna Souza$/);
});

test.each([
  ['defesa_previa_transito', {}, /^À AUTORIDADE DE TRÂNSITO COMPETENTE DA VARA COMPETENTE\n\n/],
  ['habeas_corpus', { oab: 'SP 1' }, /09, vem, .* propor a presente HABEAS CORPUS, pelos[\s\S]*\nSP 1$/],
  ['contrarrazoes_apelacao', { razoesReforma: 'x' }, /\nIV — DAS RAZÕES PELA MANUTENÇÃO DA DECISÃO\nX\.\n/],
  ['manifestacao', { fundamentos: 'a?', procedimento: 'b' }, /DO DIREITO\nA\?\n\nDOS REQUISITOS PROCESSUAIS\nB\.\n/],
  ['contestacao_civel', { fundamentos: 'a', procedimento: 'b' }, /III — DAS RAZÕES JURÍDICAS\nA\.\n\nDOS REQUISITOS/],
  ['substabelecimento_sem_reserva', {}, /\nModalidade: sem reserva de poderes\./],
  ['recibo', { valor: '1.500,00' }, /RECEBIDO\nR\$ 1\.500,00\n/],
  ['recibo', { valor: 'R$ 1.500,00' }, /RECEBIDO\nR\$ 1\.500,00\n/],
  ['recibo', {}, /^(?![\s\S]*RECEBIDO\n)/],
])('%s with %j', (id, valores, texto) => expect(renderizarEm(id, valores)).toMatch(texto));

test('the page gets a title and a text, or the reason why not', async () => {
  const { criarMinuta } = atendentesDeModelos();
  const pedir = async (...argumentos: unknown[]) => criarMinuta({ janela: 1 }, argumentos[0], {}, argumentos[1]);
  expect(await pedir('recibo', ANA)).toEqual({
    titulo: 'Recibo de honorários',
    texto: expect.stringMatching(/^RECIBO/),
  });
  await expect(pedir('recibo', null)).rejects.toThrow('Preencha o formulário guiado antes de preparar esta peça');
  await expect(pedir('outro', ANA)).rejects.toThrow('Modelo de documento não encontrado');
});
