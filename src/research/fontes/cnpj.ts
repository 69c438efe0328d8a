/*
 * Looks a company up in several public registries at the same time and returns the first usable
 * record in one common shape. The number is cleaned and checked before any request leaves. Each
 * answer then goes through the reader for its registry's layout, which separates a company from
 * "not found" and from an answer that can't be read. Every query notes its outcome in a shared
 * list before it settles, so the caller also learns what happened at the registries that had
 * finished.
 */
import type { CadastroCNPJ } from '../../shared/research/fontes.js';
import { falhaPor } from '../../shared/research/motivos.js';
import { comoLista, comoRegistro, comoTexto, mensagemDe } from '../../shared/texto.js';
import { linha, membros, primeiro } from './campos.js';
import { ENDERECOS } from './enderecos.js';
import { json } from './json-publico.js';

type Dados = Omit<CadastroCNPJ, 'fonte'>;

interface ResultadoCNPJ {
  cnpj: string;
  dados: CadastroCNPJ | null;
  /** One line for each registry that had finished by then, in the order in which they did. */
  fontes: readonly { nome: string; estado: 'consultada' | 'sem resultado' | 'falha'; detalhe?: string }[];
}

/**
 * Cleans each part before dropping the empty ones, so a missing part leaves no stray separator:
 * "Rua  A", "10", nothing and "Centro" give "Rua A, 10, Centro". The joined text is cut once more,
 * because the limit holds for the whole.
 */
const juntar = (partes: readonly unknown[], separador: string, maximo: number): string =>
  linha(
    partes
      .map((parte) => linha(parte, maximo))
      .filter(Boolean)
      .join(separador),
    maximo,
  );

/**
 * Anything but a boolean gives an empty text, so an unknown status isn't shown as "Não optante".
 */
const optante = (valor: unknown): string => (typeof valor === 'boolean' ? (valor ? 'Optante' : 'Não optante') : '');

const LIMITE_DE_SOCIOS = 30;

/** BrasilAPI and Minha Receita share one layout. */
function daReceita(empresa: Record<string, unknown>): Dados | undefined {
  // Tests the type alone. An empty name passes here and later counts as "no result", whereas a
  // missing one makes the answer unreadable.
  if (typeof empresa.razao_social !== 'string') return undefined;
  // A capital that is no number, such as "muito", turns into NaN and then into 0.
  return {
    razaoSocial: linha(empresa.razao_social, 200),
    nomeFantasia: linha(empresa.nome_fantasia, 200),
    situacao: linha(empresa.descricao_situacao_cadastral, 60),
    abertura: linha(empresa.data_inicio_atividade, 10),
    naturezaJuridica: linha(empresa.natureza_juridica, 160),
    cnae: juntar([empresa.cnae_fiscal, empresa.cnae_fiscal_descricao], ' — ', 220),
    porte: linha(primeiro(empresa, 'porte', 'descricao_porte'), 60),
    capitalSocial: Number(empresa.capital_social) || 0,
    endereco: juntar(
      ['descricao_tipo_de_logradouro', 'logradouro', 'numero', 'complemento', 'bairro'].map((campo) => empresa[campo]),
      ', ',
      260,
    ),
    municipio: linha(empresa.municipio, 80),
    uf: linha(empresa.uf, 2),
    cep: linha(empresa.cep, 9),
    telefone: linha(empresa.ddd_telefone_1, 20),
    email: linha(empresa.email, 120),
    socios: comoLista(empresa.qsa)
      .slice(0, LIMITE_DE_SOCIOS)
      .map(membros)
      .map((socio) => ({
        nome: linha(socio.nome_socio, 160),
        qualificacao: linha(socio.qualificacao_socio, 100),
        desde: linha(socio.data_entrada_sociedade, 10),
      })),
    simples: optante(empresa.opcao_pelo_simples),
  };
}

function doCnpja(estabelecimento: Record<string, unknown>): Dados | undefined {
  // Without a company record, as in a bare maintenance message, the answer is reported as a
  // failure and not as an unknown company.
  if (!comoRegistro(estabelecimento.company)) return undefined;
  const empresa = membros(estabelecimento.company);
  const endereco = membros(estabelecimento.address);
  const atividade = membros(estabelecimento.mainActivity);
  const telefones = comoLista(estabelecimento.phones).map((telefone) => {
    const { area, number } = membros(telefone);
    return juntar([area, number], ' ', 40);
  });
  return {
    razaoSocial: linha(empresa.name, 200),
    nomeFantasia: linha(estabelecimento.alias, 200),
    situacao: linha(membros(estabelecimento.status).text, 60),
    abertura: linha(estabelecimento.founded, 10),
    naturezaJuridica: linha(membros(empresa.nature).text, 160),
    cnae: juntar([atividade.id, atividade.text], ' — ', 220),
    porte: linha(membros(empresa.size).text, 60),
    capitalSocial: Number(empresa.equity) || 0,
    endereco: juntar([endereco.street, endereco.number, endereco.details, endereco.district], ', ', 260),
    municipio: linha(endereco.city, 80),
    uf: linha(endereco.state, 2),
    cep: linha(endereco.zip, 9),
    telefone: juntar(telefones, ' / ', 40),
    email: linha(membros(comoLista(estabelecimento.emails)[0]).address, 120),
    socios: comoLista(empresa.members)
      .slice(0, LIMITE_DE_SOCIOS)
      .map(membros)
      .map((socio) => ({
        nome: linha(membros(socio.person).name, 160),
        qualificacao: linha(membros(socio.role).text, 100),
        desde: linha(socio.since, 10),
      })),
    simples: optante(membros(empresa.simples).optant),
  };
}

/**
 * The order gives no priority, as they are all asked together. The number is appended directly to
 * the address, so each one has to end in a slash.
 */
const CADASTROS = [
  { nome: 'BrasilAPI', endereco: `${ENDERECOS.brasilApi}/api/cnpj/v1/`, ler: daReceita, tentativas: 2 },
  { nome: 'Minha Receita', endereco: `${ENDERECOS.minhaReceita}/`, ler: daReceita, tentativas: 2 },
  // Few calls are free here: a second attempt would cost the next search its turn.
  { nome: 'CNPJá (API aberta)', endereco: `${ENDERECOS.cnpja}/office/`, ler: doCnpja, tentativas: 1 },
];

/** The company, or null where the registry has none. */
const lerCom =
  (nome: string, ler: (resposta: Record<string, unknown>) => Dados | undefined) =>
  (resposta: unknown): Dados | null => {
    // A null answer means that the registry doesn't know the number, which is no failure.
    if (resposta === null) return null;
    const dados = ler(membros(resposta));
    if (!dados) throw falhaPor('formato', `${nome} respondeu sem o cadastro.`);
    return dados.razaoSocial ? dados : null;
  };

/** Asks all registries at once and answers with the first that knows the company. */
export async function consultarCNPJ(valor: unknown): Promise<ResultadoCNPJ> {
  // Drops the punctuation and raises small letters: "12.abc.345/01de-35" becomes "12ABC34501DE35".
  const cnpj = comoTexto(valor)
    .toUpperCase()
    .replace(/[^A-Z\d]/g, '');
  if (!/^[A-Z\d]{12}\d{2}$/.test(cnpj)) throw new Error('CNPJ inválido.');

  // Filled by the queries as they finish, so its order is that of arrival.
  const fontes: ResultadoCNPJ['fontes'][number][] = [];
  const consultas = CADASTROS.map(async ({ nome, endereco, ler, tentativas }): Promise<CadastroCNPJ> => {
    // The failure is noted and then thrown again, so that the race below passes over this
    // registry.
    const dados = await json(endereco + cnpj, { tentativas, ler: lerCom(nome, ler) }).catch((erro) => {
      fontes.push({ nome, estado: 'falha', detalhe: mensagemDe(erro) });
      throw erro;
    });
    fontes.push({ nome, estado: dados ? 'consultada' : 'sem resultado' });
    // Returning null would win the race. Throwing lets a slower registry that knows the company
    // still answer.
    if (!dados) throw new Error('sem resultado');
    return { ...dados, fonte: nome };
  });
  // Rejects only after all the queries have failed or found nothing; then the data is null and the
  // list holds a line for each registry.
  const dados = await Promise.any(consultas).catch(() => null);
  // Slower queries go on after the winner and still add their lines. The copy keeps them out of a
  // result already handed over.
  return { cnpj, dados, fontes: [...fontes] };
}
