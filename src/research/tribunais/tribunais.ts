/*
 * Builds the list of courts from short tables, so that hardly any court is written out by hand. A
 * place in ESTADOS gives the `tr` of state, electoral and military courts, and a place in
 * SEDES_TRT gives both the number and the `tr` of a labour court. Moving, adding or removing an
 * entry in the middle therefore renumbers every court after it. The groups come together in
 * TRIBUNAIS, where each row gets its portal and its query pages by `sigla`.
 */
import type { Tribunal } from '../../shared/research/tribunais.js';
import { CONSULTAS } from './consultas.js';

/** In the order that gives state and electoral courts their code in a CNJ number, from 01 on. */
const ESTADOS: readonly (readonly [uf: string, nome: string])[] = [
  ['AC', 'Acre'],
  ['AL', 'Alagoas'],
  ['AP', 'Amapá'],
  ['AM', 'Amazonas'],
  ['BA', 'Bahia'],
  ['CE', 'Ceará'],
  ['DF', 'Distrito Federal e Territórios'],
  ['ES', 'Espírito Santo'],
  ['GO', 'Goiás'],
  ['MA', 'Maranhão'],
  ['MT', 'Mato Grosso'],
  ['MS', 'Mato Grosso do Sul'],
  ['MG', 'Minas Gerais'],
  ['PA', 'Pará'],
  ['PB', 'Paraíba'],
  ['PR', 'Paraná'],
  ['PE', 'Pernambuco'],
  ['PI', 'Piauí'],
  ['RJ', 'Rio de Janeiro'],
  ['RN', 'Rio Grande do Norte'],
  ['RS', 'Rio Grande do Sul'],
  ['RO', 'Rondônia'],
  ['RR', 'Roraima'],
  ['SC', 'Santa Catarina'],
  ['SE', 'Sergipe'],
  ['SP', 'São Paulo'],
  ['TO', 'Tocantins'],
];
export const UFS: readonly string[] = ESTADOS.map(([uf]) => uf);

/** The state where each labour region has its seat, from the first region on. */
const SEDES_TRT = 'RJ SP MG RS BA PE CE PA PR DF AM SC PB RO SP MA ES GO AL SE RN PI MT MS'.split(' ');

/**
 * Keeps the leading zero that a two-digit code needs: 7 gives "07", 26 stays "26".
 */
const doisDigitos = (numero: number): string => String(numero).padStart(2, '0');
const portalDe = (sigla: string): string => `https://www.${sigla.toLowerCase()}.jus.br/`;

/**
 * A row may leave out its portal, since TRIBUNAIS derives one from the `sigla`.
 */
type Linha = Omit<Tribunal, 'portal' | 'consultas'> & { portal?: string };

/**
 * DF is seventh in ESTADOS, so it gets `tr` "07" like any other entry; only its `sigla` and name
 * depart from the pattern.
 */
const estaduais = ESTADOS.map(([uf, nome], indice): Linha => {
  const doDistrito = uf === 'DF';
  return {
    sigla: doDistrito ? 'TJDFT' : `TJ${uf}`,
    nome: `Tribunal de Justiça ${doDistrito ? 'do Distrito Federal e dos Territórios' : `— ${nome}`}`,
    ramo: 'estadual',
    j: '8',
    tr: doisDigitos(indice + 1),
    uf,
  };
});

/**
 * For regions 1 to 5 the spread of `false` adds no key, so the derived portal stands; a key set to
 * undefined would overwrite it.
 */
const federais = [1, 2, 3, 4, 5, 6].map(
  (regiao): Linha => ({
    sigla: `TRF${regiao}`,
    nome: `Tribunal Regional Federal da ${regiao}ª Região`,
    ramo: 'federal',
    j: '4',
    tr: doisDigitos(regiao),
    ...(regiao === 6 && { portal: 'https://portal.trf6.jus.br/' }),
  }),
);

/**
 * SP stands twice in SEDES_TRT, at places 2 and 15, so `uf` alone doesn't identify a labour court.
 */
const doTrabalho = SEDES_TRT.map(
  (uf, indice): Linha => ({
    sigla: `TRT${indice + 1}`,
    nome: `Tribunal Regional do Trabalho da ${indice + 1}ª Região`,
    ramo: 'trabalho',
    j: '5',
    tr: doisDigitos(indice + 1),
    uf,
  }),
);

const eleitorais = ESTADOS.map(
  ([uf, nome], indice): Linha => ({
    sigla: `TRE-${uf}`,
    nome: `Tribunal Regional Eleitoral — ${nome}`,
    ramo: 'eleitoral',
    j: '6',
    tr: doisDigitos(indice + 1),
    uf,
  }),
);

/** The three states that have one. */
const militares = ESTADOS.flatMap(([uf, nome], indice): Linha[] =>
  ['MG', 'RS', 'SP'].includes(uf)
    ? [
        {
          sigla: `TJM${uf}`,
          nome: `Tribunal de Justiça Militar — ${nome}`,
          ramo: 'militar',
          j: '9',
          tr: doisDigitos(indice + 1),
          uf,
        },
      ]
    : [],
);

/**
 * TST shares `j` "5" with the regional labour courts and TSE shares "6" with the electoral ones;
 * `tr` "00" tells them apart.
 */
const superiores = (
  [
    ['STF', '1', 'Supremo Tribunal Federal'],
    ['STJ', '3', 'Superior Tribunal de Justiça'],
    ['TST', '5', 'Tribunal Superior do Trabalho'],
    ['TSE', '6', 'Tribunal Superior Eleitoral'],
    ['STM', '7', 'Superior Tribunal Militar'],
  ] as const
).map(([sigla, j, nome]): Linha => ({ sigla, nome, ramo: 'superior', j, tr: '00' }));

/**
 * The derived portal comes before the spread so that a row's own portal wins, as for TRF6. A
 * `sigla` without an entry in CONSULTAS gets an empty list, so readers must allow for a court with
 * no pages.
 */
export const TRIBUNAIS: readonly Tribunal[] = [
  ...estaduais,
  ...federais,
  ...doTrabalho,
  ...eleitorais,
  ...militares,
  ...superiores,
].map((linha) => ({ portal: portalDe(linha.sigla), ...linha, consultas: CONSULTAS[linha.sigla] ?? [] }));
