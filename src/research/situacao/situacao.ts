import { deRecurso } from '../../shared/research/novidades.js';
import type { Movimentacao, SituacaoProcesso } from '../../shared/research/pesquisa.js';
import { comoTexto, nomeComparavel, ordemDeTexto } from '../../shared/texto.js';
import {
  ATO_SOBRE_PRECEDENTE,
  DE_OUTRA_COISA,
  EM_GRAU_DE_RECURSO,
  ENTRE_ATOS,
  ETIQUETAS,
  FASES,
  JULGADO,
  PEDIDO,
  PRECEDENTES,
  REGRAS,
  REVERSOES,
  ROTINA,
  SEM_EFEITO,
  SUSPENDE,
} from './regras.js';
import { type CodigoDeSituacao, descrever } from './situacoes.js';

/** Where a lawsuit stands, told only by what the court shows: its labels and its movements. */

interface Andamento {
  nome: string;
  data: string;
  complementos: readonly string[];
  /** Of an appeal, in a lawsuit that began below. */
  doRecurso: boolean;
}

/** A movement, with its instance where somebody knows it. */
type ComGrau = Movimentacao & { grau?: string };

interface Decisao {
  codigo: CodigoDeSituacao;
  base: SituacaoProcesso['base'];
  motivo: string;
  andamento?: Andamento;
}

/** As the rules read it: "Julgado(s) procedente(s) o(s) pedido(s)" is how labour courts write both numbers at once. */
const normal = (texto: string): string => nomeComparavel(texto).replace(/(?<=[a-z])\([ao]?s?\)/g, '');

/** The day of an ISO or a Brazilian date, as YYYY-MM-DD; nothing for any other text. */
function dataISO(valor: unknown): string {
  const texto = comoTexto(valor).trim();
  const [iso] = /^\d{4}-\d\d-\d\d/.exec(texto) ?? [];
  return iso ?? /^(\d\d)\/(\d\d)\/(\d{4})/.exec(texto)?.slice(1).reverse().join('-') ?? '';
}

const dataBR = (valor: unknown): string => dataISO(valor).split('-').reverse().join('/');

const primeira = <C>(regras: readonly (readonly [C, RegExp])[], texto: string): C | undefined =>
  regras.find(([, padrao]) => padrao.test(texto))?.[0];

const precedenteEm = (texto: string) => PRECEDENTES.find(({ padrao }) => padrao.test(texto));

function precedenteAguardado(texto: string) {
  const precedente = precedenteEm(texto);
  const aguarda = SUSPENDE.test(texto) || (texto.length <= 70 && !ATO_SOBRE_PRECEDENTE.test(texto));
  return aguarda ? precedente : undefined;
}

/** The stay that a text in comparable form announces, if any. */
export const sobrestamento = (texto: string): CodigoDeSituacao | null => precedenteAguardado(texto)?.codigo ?? null;

/** What the lawsuit waits for while it is stayed, after "o processo aguarda"; nothing when the name announces no stay. */
export const esperaDoSobrestamento = (nome: string): string | undefined => precedenteAguardado(normal(nome))?.espera;

const maisNovosPrimeiro = (numero: string, movimentos: readonly ComGrau[]): Andamento[] =>
  movimentos
    .map(({ nome, data, complemento, complementos = [], grau }) => ({
      nome: comoTexto(nome).trim(),
      data: dataISO(data),
      complementos: [complemento ?? '', ...complementos].filter(Boolean),
      doRecurso: deRecurso(numero, { grau }),
    }))
    .filter(({ nome }) => nome)
    .sort((a, b) => ordemDeTexto(b.data, a.data));

function pelasEtiquetas(etiquetas: readonly string[]): Decisao | undefined {
  for (const etiqueta of etiquetas) {
    const texto = normal(etiqueta);
    const codigo = texto && (sobrestamento(texto) ?? primeira(ETIQUETAS, texto));
    if (codigo) return { codigo, base: 'etiqueta', motivo: `Etiqueta “${etiqueta.trim()}” exibida pelo tribunal` };
  }
  return undefined;
}

/** Of an appeal's labels, those that hold for its lawsuit: that the appeal is over doesn't. */
export const etiquetasDoRecurso = (etiquetas: readonly string[]): readonly string[] =>
  etiquetas.filter((etiqueta) => !LARGADO.includes(pelasEtiquetas([etiqueta])?.codigo ?? 'andamento'));

/** Whether an act leaves the lawsuit where it stands, whatever its words. */
const naoMuda = (ato: string): boolean => SEM_EFEITO.test(ato) || DE_OUTRA_COISA.test(ato);

function codigoDoTexto(texto: string): CodigoDeSituacao | undefined {
  if (ROTINA.test(texto)) return JULGADO.test(texto) ? 'sentenciado' : undefined;
  const reversao = primeira(REVERSOES, texto);
  if (reversao) return reversao;
  const atos = naoMuda(texto) ? texto.split(ENTRE_ATOS).filter((ato) => !naoMuda(ato)) : [texto];
  const valido = atos.join(' - ');
  return sobrestamento(valido) ?? primeira(REGRAS, valido);
}

/** Courts write the same few names a million times over. */
const lembrados = new Map<string, CodigoDeSituacao | undefined>();
const MAX_LEMBRADOS = 5000;

function codigoDoNome(nome: string): CodigoDeSituacao | undefined {
  if (lembrados.has(nome)) return lembrados.get(nome);
  if (lembrados.size >= MAX_LEMBRADOS) lembrados.clear();
  const codigo = codigoDoTexto(normal(nome));
  lembrados.set(nome, codigo);
  return codigo;
}

/** The national table writes a bare "Remessa", and its reason beside it. */
const subiu = ({ nome, complementos }: Andamento): boolean =>
  /^reme(?:ssa|tid)/.test(normal(nome)) && complementos.some((texto) => EM_GRAU_DE_RECURSO.test(normal(texto)));

/** So an instance lets a lawsuit go. */
const LARGADO: readonly CodigoDeSituacao[] = ['baixado', 'arquivado'];

function pelosAndamentos(andamentos: readonly Andamento[]): Decisao | undefined {
  for (const andamento of andamentos) {
    const codigo = codigoDoNome(andamento.nome) ?? (subiu(andamento) ? 'recurso' : undefined);
    if (!codigo) continue;
    const quando = andamento.data ? `Movimentação de ${dataBR(andamento.data)}` : 'Movimentação';
    const motivo = `${quando}: ${andamento.nome.slice(0, 160)}`;
    if (andamento.doRecurso && LARGADO.includes(codigo)) {
      // What an appeal's court lets go has come back, to where it stands below.
      const deBaixo = andamentos.filter(({ doRecurso }) => !doRecurso);
      const abaixo = pelosAndamentos(deBaixo);
      if (abaixo && abaixo.codigo !== 'recurso') return abaixo;
      if (deBaixo.length) return { codigo: 'andamento', base: 'andamento', motivo, andamento };
    }
    // The national table names every stay alike and tells its reason in the complements.
    const precedente = codigo === 'suspenso' && precedenteEm(normal(andamento.complementos.join(' ')));
    if (!precedente) return { codigo, base: 'andamento', motivo, andamento };
    const razao = andamento.complementos.join(' · ').slice(0, 120);
    return { codigo: precedente.codigo, base: 'andamento', motivo: `${motivo} (${razao})`, andamento };
  }
  return undefined;
}

function faseAtual([ultimo]: readonly Andamento[]): SituacaoProcesso['fase'] {
  if (!ultimo) return null;
  const texto = normal(ultimo.nome);
  const precedente = ROTINA.test(texto) ? undefined : precedenteAguardado(texto);
  const semEfeito = !/\bjuntad/.test(texto) && (naoMuda(texto) || PEDIDO.test(texto));
  return {
    // What was refused or only asked for isn't where the lawsuit stands.
    texto: precedente?.fase ?? (semEfeito ? undefined : primeira(FASES, texto)) ?? ultimo.nome.slice(0, 120),
    data: ultimo.data,
    movimento: ultimo.nome.slice(0, 220),
  };
}

function resumir(rotulo: string, fase: SituacaoProcesso['fase'], decisivo: Andamento | undefined): string {
  const desde = (data: string) => (data ? ` desde ${dataBR(data)}` : '');
  if (!fase) return rotulo;
  const ehOUltimo = decisivo?.data === fase.data && normal(decisivo.nome) === normal(fase.movimento);
  return ehOUltimo ? rotulo + desde(fase.data) : `${rotulo} · ${fase.texto}${desde(fase.data)}`;
}

const NUMERO_DO_TEMA = /\btema\s*(?:n[º°o.]*\s*|numero\s*)?(\d{1,2}\.\d{3}|\d{1,5})(?!\w)/;

const paginaDoTema = (numero: string): string =>
  `https://processo.stj.jus.br/repetitivos/temas_repetitivos/pesquisa.jsp?novaConsulta=true&tipo_pesquisa=T&cod_tema_inicial=${numero}&cod_tema_final=${numero}`;

/** The number of the precedent's theme, when the court wrote it anywhere: nothing is deduced. */
function temaDe(codigo: CodigoDeSituacao, candidatos: readonly Andamento[]): SituacaoProcesso['tema'] {
  const tribunal = PRECEDENTES.find((precedente) => precedente.codigo === codigo)?.tribunal ?? '';
  for (const { nome, data, complementos } of candidatos) {
    const escrito = NUMERO_DO_TEMA.exec(normal([nome, ...complementos].join(' · ')))?.[1];
    if (!escrito) continue;
    const numero = String(Number(escrito.replace('.', '')));
    return {
      numero,
      tribunal,
      url: tribunal === 'STJ' ? paginaDoTema(numero) : '',
      fonte: [dataBR(data), nome.slice(0, 120)].filter(Boolean).join(' — '),
    };
  }
  return null;
}

/** The theme usually stands in the decision that ordered the stay. */
function decisaoAntesDoSobrestamento(candidatos: readonly Andamento[]): SituacaoProcesso['decisaoRelacionada'] {
  const decisao = candidatos.find(({ nome }) => /^(?!juntada).*(?:decis|despacho|acordao)/.test(normal(nome)));
  return decisao ? { data: decisao.data, nome: decisao.nome.slice(0, 160) } : null;
}

/** Null when the court shows nothing that could tell. */
export function identificar(tela: {
  /** Where acts of several instances come together: its last digits tell in which one the lawsuit began. */
  numero?: string;
  etiquetas?: readonly string[] | null;
  movimentos?: readonly ComGrau[] | null;
}): SituacaoProcesso | null {
  const etiquetas = tela.etiquetas ?? [];
  const andamentos = maisNovosPrimeiro(tela.numero ?? '', tela.movimentos ?? []);
  const etiqueta = pelasEtiquetas(etiquetas);
  if (!etiqueta && !andamentos.length) return null;

  // "Em andamento" stands on many pages whatever happened; any other label is the court's own word.
  const generica = !etiqueta || etiqueta.codigo === 'andamento';
  const decisao: Decisao = (generica && pelosAndamentos(andamentos)) ||
    etiqueta || {
      codigo: 'andamento',
      base: 'padrao',
      motivo: 'Nenhuma movimentação de encerramento, suspensão, sentença ou recurso',
    };

  const { codigo, base, motivo, andamento } = decisao;
  const { rotulo, tom, explicacao = '', leigo = '' } = descrever(codigo);
  const fase = faseAtual(andamentos);
  const sobrestado = codigo.startsWith('sobrestado_');
  const candidatos = andamento ? andamentos.slice(andamentos.indexOf(andamento)) : andamentos;
  return {
    codigo,
    rotulo,
    encerrado: tom === 'encerrado',
    tom,
    base,
    motivo,
    data: andamento?.data ?? '',
    fase,
    prioridade: etiquetas.some((texto) => /prioritari|prioridade/.test(normal(texto))),
    resumo: resumir(rotulo, fase, andamento),
    explicacao,
    leigo,
    tema: sobrestado ? temaDe(codigo, candidatos) : null,
    decisaoRelacionada: sobrestado
      ? decisaoAntesDoSobrestamento(candidatos.filter((candidato) => candidato !== andamento))
      : null,
  };
}
