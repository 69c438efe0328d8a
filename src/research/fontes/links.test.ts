/*
 * Checks which links validarUrl returns unchanged and which it refuses.
 */
import { expect, test } from 'vitest';
import { validarUrl } from './links.js';
import { PILOTOS } from './pilotos.js';

/**
 * The identifier has 12 characters, the fewest that the pattern takes.
 */
const CERTIDAO = 'https://comunicaapi.pje.jus.br/api/v1/comunicacao/aB3dE6gH9jK2/certidao';
const TEMA =
  'https://processo.stj.jus.br/repetitivos/temas_repetitivos/pesquisa.jsp?novaConsulta=true&tipo_pesquisa=T&cod_tema_inicial=1046&cod_tema_final=1046';

test.each([
  CERTIDAO,
  TEMA,
  'https://comunica.pje.jus.br/',
  'https://www.camara.leg.br/propostas-legislativas/2300',
  'https://datajud-wiki.cnj.jus.br/api-publica/',
  PILOTOS.tjmrs.documentacao,
  PILOTOS.treap.documentacao,
])('%s may be opened', (link) => expect(validarUrl(link)).toBe(link));

// A bare ? or # leaves the parsed query or fragment empty, so only the text of the address shows
// it. The theme changed to end in 1047 fails because its first and last numbers must be equal.
test.each([
  `${CERTIDAO}?`,
  `${CERTIDAO}#`,
  CERTIDAO.replace('https', 'http'),
  CERTIDAO.replace('.br/', '.br:8443/'),
  CERTIDAO.replace('//', '//ana@'),
  CERTIDAO.replace('aB3dE6gH9jK2', '../x'),
  TEMA.replace(/6$/, '7'),
  `${TEMA}#x`,
  'https://www.tjsp.jus.br/',
  'javascript:alert(1)',
  'processo',
  undefined,
])('%s may not', (link) => expect(() => validarUrl(link)).toThrow('Este endereço não é de um site oficial.'));
