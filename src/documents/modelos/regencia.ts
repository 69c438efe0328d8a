import { semAcentos } from '../../shared/texto.js';
import { ORDINAL } from './enderecamento.js';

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

/** Offices that end in "-or", and for a woman in "-ora". */
const CARGOS =
  'administrador|auditor|coordenador|corregedor|defensor|desembargador|diretor|gestor|governador|inspetor|ouvidor|procurador|promotor|reitor|relator|supervisor|vereador';

const comecaPor = (palavras: string): RegExp => RegExp(`^(?:vice-|pro-|sub-?)?(?:${palavras})\\b`);

/** People go without an article; authorities and public bodies don't. */
const ARTIGOS = {
  o: comecaPor(
    `${CARGOS}|(?:superior|supremo) tribunal|ministerio|inss|instituto|estado|municipio|distrito|departamento|detran|conselho|tribunal|juizo|juiz|delegado|secretario|presidente|prefeito|ministro|gerente|chefe|superintendente|comandante|condominio|espolio|sindicato|pregoeiro|conselheiro|comissario|encarregado|responsavel|titular|agente|fiscal|oficial|tabeliao|analista|perito|juizado|colegio recursal|orgao especial|plantao judiciario|presidio|centro de detencao|magistrado|banco central|mp(?:[eftm]|dft|[a-z]{2})?|tj(?:dft|m?[a-z]{2})?|t(?:rf|rt|re|cu|ce)\\d*|st[fjm]|ts[te]`,
  ),
  a: comecaPor(
    `(?:${CARGOS})a|justica publica|uniao|fazenda|secretaria|prefeitura|presidencia|autoridade|caixa economica|receita federal|policia|camara|turma|juiza|delegada|prefeita|ministra|massa falida|pregoeira|conselheira|comissaria|encarregada|comissao|diretoria|reitoria|superintendencia|gerencia|procuradoria|defensoria|delegacia|universidade|banca examinadora|junta comercial|vara|secao|relatoria|corregedoria|promotoria|penitenciaria|magistrada|oab`,
  ),
};

/** "MM. Juiz", "Exma. Sra. Reitora", "5ª Vara": the article is that of the office behind it. */
const TRATAMENTOS = /^(?:(?:mm|exm[oa]|ilm[oa]|sra?|dra?|des|min)\b\.? *)+/;

/** A company goes without, too, whatever its name begins with; an act is that of the authority in it. */
const EMPRESA = /\b(?:Ltda|LTDA|S\. ?A|S\/A|SA|ME|EPP|Eireli|EIRELI)\b\.?(?= *(?:$|[,;(–-]))/;

/** These are none, though a company may be named behind them: "INSS e Banco Exemplo S.A.", "Massa Falida de Acme Ltda.". */
const NUNCA_EMPRESA =
  /^(?:inss|instituto nacional|municipio|estado d[eo]|distrito federal|uniao (?:federal|e)|fazenda (?:publica|nacional)|caixa economica|massa falida|espolio|condominio)\b/;

function artigoDe(nome: string, palavras: string): string {
  const comparavel = semAcentos(nome).replace(TRATAMENTOS, '').replace(ORDINAL, '');
  if (EMPRESA.test(nome) && !palavras.endsWith('ato de') && !NUNCA_EMPRESA.test(comparavel)) return '';
  return ARTIGOS.a.test(comparavel) ? 'a' : ARTIGOS.o.test(comparavel) ? 'o' : '';
}

const CONTRACOES: Readonly<Record<string, string>> = { 'de o': 'do', 'de a': 'da', 'por o': 'pelo', 'por a': 'pela' };

/** Joins a name to words that end in a preposition: "promovida por" to "Ministério Público" is "promovida pelo". */
export function ligar(palavras: string, nome: string): string {
  const [, digitado, resto = nome] = /^([oa]) (.+)/.exec(nome) ?? [];
  const artigo = digitado ?? artigoDe(nome, palavras);
  if (!artigo) return `${palavras} ${nome}`;
  const comArtigo = `${palavras} ${artigo}`.replace(/(?:de|por) [oa]$/, (juntas) => CONTRACOES[juntas]!);
  return `${comArtigo} ${resto}`;
}
