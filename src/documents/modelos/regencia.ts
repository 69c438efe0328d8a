import { semAcentos } from '../../shared/texto.js';

/** The preposition that goes before a name, with the article that the name asks for. */

const NA =
  /^(?:rua|r|avenida|av|alameda|al|travessa|tv|praca|pca|estrada|estr|rodovia|rod|quadra|ladeira|vila|fazenda|praia|servidao|passagem|viela|chacara)\b/;
const NO = /^(?:largo|beco|sitio|condominio|setor|loteamento|conjunto|viaduto|boulevard)\b/;
/** A city goes without an article, whatever its name begins with: "em Vila Velha/ES". */
const SO_CIDADE = /^[a-z' ]+\/[a-z]{2}(?:,|$)/;

/** An address behind its preposition: "na Rua A", "no Largo B", "em Niterói/RJ". */
export function emQueLugar(endereco: string): string {
  const comparavel = semAcentos(endereco);
  if (SO_CIDADE.test(comparavel)) return `em ${endereco}`;
  if (NA.test(comparavel)) return `na ${endereco}`;
  return `${NO.test(comparavel) ? 'no' : 'em'} ${endereco}`;
}

/** People and companies go without an article; authorities and public bodies don't. */
const ARTIGOS = {
  o: /^(?:ministerio|inss|instituto|estado|municipio|distrito|departamento|detran|conselho|tribunal|juizo|juiz|diretor|delegado|secretario|presidente|prefeito|governador|ministro|gerente|chefe|superintendente|comandante|condominio|espolio|sindicato)\b/,
  a: /^(?:uniao|fazenda|secretaria|prefeitura|presidencia|autoridade|caixa economica|receita federal|policia|camara|turma|juiza|diretora|delegada|prefeita|governadora|ministra|massa falida)\b/,
};

const CONTRACOES: Readonly<Record<string, string>> = { 'de o': 'do', 'de a': 'da', 'por o': 'pelo', 'por a': 'pela' };

/** Joins a name to words that end in a preposition: "promovida por" to "Ministério Público" is "promovida pelo". */
export function ligar(palavras: string, nome: string): string {
  const [, digitado, resto = nome] = /^([oa]) (.+)/.exec(nome) ?? [];
  const comparavel = semAcentos(nome);
  const artigo = digitado ?? (ARTIGOS.o.test(comparavel) ? 'o' : ARTIGOS.a.test(comparavel) ? 'a' : '');
  if (!artigo) return `${palavras} ${nome}`;
  const comArtigo = `${palavras} ${artigo}`.replace(/(?:de|por) [oa]$/, (juntas) => CONTRACOES[juntas]!);
  return `${comArtigo} ${resto}`;
}
