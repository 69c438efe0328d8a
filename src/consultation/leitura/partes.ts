import { ehRotulo } from './campos.js';
import { padrao } from './frases.js';
import { TITULO_MOVIMENTOS, TITULO_SEGUINTE } from './movimentos.js';
import { semDocumentos, umaLinha } from './privacidade-consulta.js';
import { type Tabela, totalNoRodape } from './tabelas.js';

export interface Parte {
  polo: string;
  /** As the screen writes it. */
  poloOriginal: string;
  nome: string;
  advogados: string[];
}

/** What courts call a side of a lawsuit, abbreviated or not, and what the lawyer reads. */
const POLOS: Readonly<Record<string, string>> = {
  reqte: 'Requerente',
  reqtes: 'Requerentes',
  reqdo: 'Requerido',
  reqda: 'Requerida',
  reqdos: 'Requeridos',
  reu: 'Réu',
  exeqte: 'Exequente',
  exeqtes: 'Exequentes',
  exectdo: 'Executado',
  exectda: 'Executada',
  exectdos: 'Executados',
  imptte: 'Impetrante',
  imptdo: 'Impetrado',
  embargte: 'Embargante',
  embargdo: 'Embargado',
  embargda: 'Embargada',
  interesdo: 'Interessado',
  interesda: 'Interessada',
  vitima: 'Vítima',
  'adm-terc': 'Administrador judicial',
  admjudicial: 'Administrador judicial',
  admjud: 'Administrador judicial',
};
const POLO_POR_EXTENSO = padrao(
  '^(?:autor(?:es|as?)?|ré(?:us?)?|(?:requerent|exequent|impetrant|reclamant|apelant|agravant|embargant|recorrent)es?|' +
    '(?:requerid|executad|impetrad|reclamad|apelad|agravad|embargad|interessad|recorrid|denunciad|terceir)[oa]s?|' +
    'litisconsorte|autoridades?|vítimas?|representante|credora?|devedora?|polo (?:ativo|passivo))$',
);

const semPonto = (rotulo: string): string => rotulo.replace(/[\s:.]+$/, '').trim();
const abreviado = (rotulo: string): string | undefined => POLOS[semPonto(rotulo).toLowerCase().replace(/\s/g, '')];

/** Whether a text is nothing but the name of a side. */
const ehPolo = (texto: string): boolean =>
  texto.length <= 40 && (abreviado(texto) !== undefined || POLO_POR_EXTENSO.test(semPonto(texto)));

/** The name of a side for a court's label. One that isn't known stays as it is, but for its capitals. */
export function rotuloPolo(rotulo: string): string {
  const limpo = rotulo.replace(/[\s:]+$/, '').trim();
  const gritado = limpo.length > 4 && limpo === limpo.toUpperCase();
  const emMinusculas = gritado || POLO_POR_EXTENSO.test(limpo);
  return abreviado(limpo) ?? (emMinusculas ? limpo.slice(0, 1).toUpperCase() + limpo.slice(1).toLowerCase() : limpo);
}

const UF = 'A[CLPM]|BA|CE|DF|ES|GO|M[ATSG]|P[ABREI]|R[JNSOR]|S[CPE]|TO';
const INSCRICAO = new RegExp(`\\s\\(?(?:OAB\\s*)?(?:${UF})\\s?\\d{3,7}[A-Z]?\\)?$`);
const ADVOGADO = padrao('^(?:advogad[oa]s?|procuradora?|defensora?)(?: públic[oa])?\\s*:|\\boab\\b');
const PAPEL_DE_ADVOGADO = padrao('^(?:advogad|procurador|defensor)');
/** Bodies that speak for a party. One that sues by itself has a role of its own. */
const REPRESENTANTE = padrao(
  '^(?:sub)?procuradoria|^defensoria|^departamento jurídico|^advocacia(?:-| )(?:geral|pública)|^núcleo de prática jurídica',
);
/** What may stand at the end of a name: the person's role. */
const PAPEL = /\s*\(([^()\d]{3,40})\)$/;
/** Where a court sets its parties off from those who speak for them. */
const TRACO = /^[-–]\s*/;
const SITUACAO = /\s(?:ativo|inativo|baixado)$/i;
/** Courts write minors, patients and victims so: two of them may well share their letters. */
const SO_INICIAIS = /^(?:\p{L}\.? ?){1,9}$/u;
const temNome = (texto: string): boolean => texto.length >= 3 && (texto.match(/\p{L}/gu)?.length ?? 0) >= 2;

/** One person as a line writes it: name, role, registration. `eParte`: the court has set it off as a party. */
function lerPessoa(linha: string, comPapel: boolean, eParte: boolean) {
  const semSituacao = umaLinha(linha).replace(SITUACAO, '');
  const papel = comPapel ? (PAPEL.exec(semSituacao)?.[1] ?? '') : '';
  const advogado = papel ? PAPEL_DE_ADVOGADO.test(papel) : ADVOGADO.test(semSituacao) || INSCRICAO.test(semSituacao);
  const inteiro = semDocumentos(papel ? semSituacao.replace(PAPEL, '') : semSituacao).replace(TRACO, '');
  // A public defender's office sues too, and the bar bears its own name.
  if (eParte) return { nome: inteiro, papel, advogado: false, representante: false };
  const nome = inteiro
    .replace(/^(?:advogad[oa]s?|procuradora?|defensora?)(?: p[úu]blic[oa])?\s*:\s*/i, '')
    .replace(/\s*[-–]\s*OAB\b.*$/i, '')
    .replace(INSCRICAO, '')
    .replace(/\s*[-–]$/, '')
    .trim();
  const representante = REPRESENTANTE.test(nome) && (!papel || /^representante/i.test(papel));
  return { nome, papel, advogado, representante };
}

/** More than any page is read for. */
const MAXIMO_DE_PARTES = 1000;
/** Nobody's name, role and registration take more. */
const LIMITE_DA_LINHA = 800;

/** Collects parties line by line; a lawyer belongs to the party above. */
function criarLista() {
  const partes: Parte[] = [];
  let aberta: Parte | undefined;
  return {
    partes,
    fechar: () => {
      aberta = undefined;
    },
    /**
     * `inicio`: a person begins with this line, and `eParte`: surely a party. `dependente`: it is somebody who speaks for
     * the party above.
     */
    ler: (
      linha: string,
      polo: string,
      { comPapel = true, dependente = false, inicio = false, eParte = false } = {},
    ) => {
      if (linha.length > LIMITE_DA_LINHA) return;
      const { nome, papel, advogado, representante } = lerPessoa(linha, comPapel, eParte);
      const outra = inicio && SO_INICIAIS.test(nome);
      if (!(outra || temNome(nome)) || representante || (nome === aberta?.nome && !outra)) return;
      if (advogado) {
        const advogados = aberta?.advogados ?? [];
        if (advogados.length < 15 && !advogados.includes(nome.slice(0, 160))) advogados.push(nome.slice(0, 160));
        return;
      }
      if (dependente) return;
      const lado = papel ? rotuloPolo(papel) : polo;
      aberta = { polo: lado, poloOriginal: lado, nome: nome.slice(0, 200), advogados: [] };
      const repetida = !outra && partes.some((parte) => parte.nome === aberta?.nome && parte.polo === lado);
      if (!repetida && partes.length < MAXIMO_DE_PARTES) partes.push(aberta);
    },
  };
}

const SECAO = padrao(
  '^(?:polo (?:ativo|passivo)|partes(?: do processo| e representantes)?|(?:outros|terceiros) interessados)$',
);

/** Tables whose columns are sides; a further row of titles names the sides of the rows below it. */
function partesPorColuna({ linhas }: Tabela): Parte[] {
  const nomeia = (celulas: readonly string[]) =>
    celulas.some(Boolean) && celulas.every((celula) => !celula || ehPolo(celula));
  if (!linhas.some(({ celulas }) => nomeia(celulas))) return [];
  const lista = criarLista();
  let polos: readonly string[] = [];
  for (const { celulas, cabecalho } of linhas) {
    if (cabecalho || nomeia(celulas)) {
      polos = celulas;
      continue;
    }
    celulas.forEach((celula, coluna) => {
      lista.fechar();
      const linhas = celula.split('\n');
      const comTraco = linhas.some((linha) => TRACO.test(linha));
      for (const [ordem, linha] of linhas.entries()) {
        const inicio = comTraco ? TRACO.test(linha) : ordem === 0;
        const opcoes = { comPapel: false, inicio, eParte: comTraco && inicio, dependente: comTraco && !inicio };
        lista.ler(linha, rotuloPolo(polos[coluna] ?? ''), opcoes);
      }
    });
  }
  return lista.partes;
}

/** Tables that stand under the name of a side, a person a row. */
function partesPorSecao(tabelas: readonly Tabela[]): Parte[] {
  const lista = criarLista();
  for (const { titulo, linhas } of tabelas) {
    if (!SECAO.test(titulo)) continue;
    lista.fechar();
    for (const { celulas, cabecalho } of linhas) {
      if (cabecalho) continue;
      celulas[0]?.split('\n').forEach((linha, ordem) => {
        lista.ler(linha, rotuloPolo(titulo), { inicio: ordem === 0 });
      });
    }
  }
  return lista.partes;
}

/** How many people the court names on further pages of its lists, a list for each side. */
export const partesEmOutrasPaginas = (tabelas: readonly Tabela[]): number =>
  tabelas
    .filter(({ titulo }) => SECAO.test(titulo))
    .map((tabela) => totalNoRodape(tabela) - tabela.linhas.filter(({ cabecalho }) => !cabecalho).length)
    .reduce((soma, faltam) => soma + Math.max(0, faltam), 0);

const CABECALHO = padrao(
  '^(?:nome|participantes?|partes?|tipo|situação|representantes?)(?: (?:situação|tipo|polo))*$|' +
    '^(?:ativo|inativ[oa]|baixad[oa]|suspens[oa])$|^\\d* ?resultados? encontrados?$',
);

/** Sections of text, as systems without tables show them. */
function partesDeTexto(linhas: readonly string[]): Parte[] {
  const lista = criarLista();
  let secao = '';
  let polo = '';
  for (const linha of linhas) {
    const texto = linha.replaceAll('\t', ' ');
    if (SECAO.test(texto)) {
      secao = /^polo/i.test(texto) ? rotuloPolo(texto) : 'Parte';
      polo = '';
      lista.fechar();
      continue;
    }
    if (!secao || CABECALHO.test(texto)) continue;
    if (TITULO_MOVIMENTOS.test(texto) || TITULO_SEGUINTE.test(texto) || ehRotulo(texto)) {
      secao = '';
      continue;
    }
    const [primeira = '', ...demais] = linha.split('\t');
    if (ehPolo(primeira)) {
      polo = rotuloPolo(primeira);
      if (demais.length) lista.ler(demais.join(' '), polo);
    } else lista.ler(texto, polo || secao);
  }
  return lista.partes;
}

/** The parties of a screen, from whichever of the three ways shows them. */
export function partesGenericas(tabelas: readonly Tabela[], linhas: readonly string[]): Parte[] {
  const porColuna = tabelas.map(partesPorColuna).find((partes) => partes.length);
  if (porColuna) return porColuna;
  const porSecao = partesPorSecao(tabelas);
  return porSecao.length ? porSecao : partesDeTexto(linhas);
}
