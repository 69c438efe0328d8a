/*
 * Asks the public services of two courts about lawsuits and turns their differing answers into one
 * kind of record. A question passes the checks for consent, form, supported type and court in that
 * order, and only then is a request made. The answer is read as JSON, its entries are found in
 * whichever shape they came, and those without a full number are dropped. Repeated questions go
 * through one shared memory, keyed by a digest of the digits. Bad input and unreadable answers
 * throw, while a question that the court can't take comes back as a state.
 */
import { createHash } from 'node:crypto';
import { agoraIso } from '../../shared/datas.js';
import { falhaPor } from '../../shared/research/motivos.js';
import { comoTexto, semAcentos, somenteDigitos } from '../../shared/texto.js';
import { pedir } from '../rede.js';
import { comoJson, linha, membros, primeiro } from './campos.js';
import { criarRepeticao } from './repeticao.js';

type TipoDaConsulta = 'cpf' | 'cnpj' | 'cnj';

/** A court that publishes a service for programs. */
interface Piloto {
  nome: string;
  /**
   * What the court can be asked by; other types end as 'não suportada' without a request.
   */
  tipos: readonly TipoDaConsulta[];
  /**
   * Shown to the user as the notice of every answered query.
   */
  abrangencia: string;
  /** Where the court documents its service. */
  documentacao: string;
  /** Segment and court inside the numbers that it knows. */
  codigo: string;
  /**
   * Expects digits already checked by validar, since they go into the address unescaped.
   */
  endereco(tipo: TipoDaConsulta, digitos: string): string;
}

export type IdDoPiloto = 'tjmrs' | 'treap';

export const PILOTOS: Readonly<Record<IdDoPiloto, Piloto>> = {
  tjmrs: {
    nome: 'TJMRS — Justiça Militar do RS',
    tipos: ['cpf', 'cnpj', 'cnj'],
    abrangencia: 'Só o 1º grau do TJMRS; por CPF ou CNPJ, os 10 últimos processos.',
    documentacao: 'https://www.tjmrs.jus.br/',
    codigo: '921',
    // The service calls the lawsuit's number num_processo, while cpf and cnpj are parameters under
    // their own names.
    endereco: (tipo, digitos) =>
      `https://eproc1g.tjmrs.jus.br/eproc/ws/processos/api.php?${tipo === 'cnj' ? 'num_processo' : tipo}=${digitos}`,
  },
  treap: {
    nome: 'TRE-AP — Justiça Eleitoral do Amapá',
    tipos: ['cnj'],
    abrangencia: 'Processos públicos do TRE-AP.',
    documentacao: 'https://www.tre-ap.jus.br/',
    codigo: '603',
    endereco: (_tipo, digitos) => `https://apps.tre-ap.jus.br/consultar_processo/${digitos}`,
  },
};

/**
 * The types are only a promise of the caller: tipo and valor are checked by validar, and both
 * consents are compared at run time.
 */
interface ConsultaAoPiloto {
  tipo: string;
  valor: string;
  /** Both true: whoever asks states that the user agreed to an outside query. */
  consentiuConsultaExterna: boolean;
  consultarTribunaisAbertos: boolean;
}

interface RegistroDoPiloto {
  numero: string;
  classe: string;
  situacao: string;
  orgao: string;
  assunto: string;
  fonte: IdDoPiloto;
  proveniencia: string;
}

interface RespostaDoPiloto {
  fonte: IdDoPiloto;
  /**
   * The last two states mean that nothing was sent, so consultadoEm is missing from them.
   */
  estado: 'consultada' | 'não suportada' | 'fora de abrangência';
  itens: readonly RegistroDoPiloto[];
  aviso: string;
  consultadoEm?: string;
}

/** Whether a lawsuit's number belongs to the court. */
export const aceitaCNJ = (id: IdDoPiloto, numero: string): boolean =>
  somenteDigitos(numero).slice(13, 16) === PILOTOS[id].codigo;

/**
 * Digits are counted after punctuation and letters are removed. "ABC20007000120" leaves 11 and is
 * refused as a CNPJ, though 11 would be the right length for a CPF.
 */
const FORMAS: Readonly<Record<TipoDaConsulta, readonly [digitos: number, recusa: string]>> = {
  cpf: [11, 'O CPF tem 11 dígitos.'],
  cnpj: [14, 'Esta fonte só aceita CNPJ de 14 dígitos.'],
  cnj: [20, 'O número CNJ tem 20 dígitos.'],
};

/**
 * Checks form only, not check digits, and returns the type in lower case, so "CPF" and "cpf"
 * become the same question.
 */
function validar(pedido: ConsultaAoPiloto): { tipo: TipoDaConsulta; digitos: string } {
  const tipo = comoTexto(pedido.tipo).toLowerCase();
  // An own-property check, because a name that every object inherits, such as "constructor", would
  // otherwise count as a type.
  if (!Object.hasOwn(FORMAS, tipo)) throw new Error('Esta fonte não faz esta pesquisa.');
  const [tamanho, recusa] = FORMAS[tipo as TipoDaConsulta];
  const digitos = somenteDigitos(pedido.valor);
  if (digitos.length !== tamanho) throw new Error(recusa);
  return { tipo: tipo as TipoDaConsulta, digitos };
}

const FORMATO_INESPERADO = 'O tribunal respondeu de um jeito que o Vestorin não entende.';

async function buscar(endereco: string): Promise<unknown> {
  const { status, aceita, texto } = await pedir(endereco, {
    cabecalhos: { accept: 'application/json', 'user-agent': 'Vestorin-homologacao/5.2' },
    tempoMs: 30_000,
    limiteBytes: 450_000,
    grandeDemais: () => 'O tribunal respondeu com dados demais.',
  });
  // The court doesn't know the lawsuit. An empty list makes this an answered query without items,
  // where the next check would report trouble at the court.
  if (status === 404) return [];
  if (!aceita) throw new Error('O tribunal está com problemas. Tente mais tarde.');
  const resposta = comoJson(texto, FORMATO_INESPERADO);
  // JSON may also be a bare text, number or null, none of which can hold lawsuits.
  if (typeof resposta !== 'object' || resposta === null) throw falhaPor('formato', FORMATO_INESPERADO);
  return resposta;
}

function comoRegistroDoPiloto(fonte: IdDoPiloto, entrada: unknown): RegistroDoPiloto {
  const processo = membros(entrada);
  // Takes the value found under the alternative names and hands it to linha with the field's
  // maximum length.
  const campo = (maximo: number, ...nomes: string[]) => linha(primeiro(processo, ...nomes), maximo);
  return {
    numero: somenteDigitos(primeiro(processo, 'num_processo', 'numeroProcesso', 'numero_processo', 'numero')),
    classe: campo(160, 'classe_acao', 'classeProcessual', 'classe'),
    situacao: campo(100, 'status_processo', 'situacao', 'status'),
    orgao: campo(160, 'orgao_julgador', 'orgaoJulgador', 'orgao'),
    assunto: campo(180, 'assunto_principal', 'assunto'),
    fonte,
    proveniencia: 'Registro do próprio tribunal.',
  };
}

/** "Nenhum processo encontrado", "Registro não localizado": a sentence about lawsuits, not about the court's computers. */
const NADA =
  /(?:nenhum|nao (?:ha|existem?|constam?|(?:fo(?:i|ram) )?(?:encontrad|localizad)[oa]s?)) (?:nenhum )?(?:processo|registro|resultado)|(?:processo|registro|resultado)s? (?:[\d./-]+ )?nao (?:(?:fo(?:i|ram) )?(?:encontrad|localizad)|existe|consta)/;

/** The lawsuits of an answer: a list, a list inside a record, or a record that is the one entry. */
function lerRegistros(fonte: IdDoPiloto, resposta: unknown): RegistroDoPiloto[] {
  const { items, data, processos } = membros(resposta);
  // An empty record yields no entry, so {} reads as "no lawsuits" and not as an unreadable answer.
  const unico = Object.keys(membros(resposta)).length ? [resposta] : [];
  // The first list wins, even an empty one; the answer counts as a single lawsuit only if there is
  // no list at all.
  const entradas = [resposta, items, data, processos].find(Array.isArray) ?? unico;
  // The cut comes before the filter, so entries without a 20-digit number use up places among the
  // 40.
  const registros = entradas
    .slice(0, 40)
    .map((entrada) => comoRegistroDoPiloto(fonte, entrada))
    .filter(({ numero }) => numero.length === 20);
  // An error in place of a lawsuit is no answer.
  if (entradas.length && !registros.length && !NADA.test(semAcentos(JSON.stringify(entradas))))
    throw falhaPor('formato', FORMATO_INESPERADO);
  return registros;
}

/**
 * One memory for both courts, which is why the key below begins with the court's id.
 */
const repetir = criarRepeticao();

/** Asks one of the courts. A CPF or CNPJ stays here only as a digest, for as long as the application runs. */
export async function consultarPiloto(id: IdDoPiloto, pedido: ConsultaAoPiloto): Promise<RespostaDoPiloto> {
  if (!Object.hasOwn(PILOTOS, id)) throw new Error('Fonte judicial não reconhecida.');
  // Only the boolean true counts; the text 'true' is refused.
  if (pedido.consentiuConsultaExterna !== true || pedido.consultarTribunaisAbertos !== true) {
    throw new Error('Autorize antes a consulta ao tribunal.');
  }
  const { tipo, digitos } = validar(pedido);
  const { tipos, endereco, abrangencia } = PILOTOS[id];
  // The digits have been checked by now, so an 11-digit CPF sent to treap gets this state, while a
  // shorter one has already thrown.
  if (!tipos.includes(tipo)) {
    const aviso = 'Esta fonte não faz esta pesquisa.';
    return { fonte: id, estado: 'não suportada', itens: [], aviso };
  }
  if (tipo === 'cnj' && !aceitaCNJ(id, digitos)) {
    const aviso = 'O número é de outro tribunal.';
    return { fonte: id, estado: 'fora de abrangência', itens: [], aviso };
  }
  // Hashing the digits alone, after punctuation is gone, gives "529.982.247-25" and "52998224725"
  // the same key.
  const chave = `${id}|${tipo}|${createHash('sha256').update(digitos).digest('hex')}`;
  return repetir(chave, async () => ({
    fonte: id,
    estado: 'consultada',
    itens: lerRegistros(id, await buscar(endereco(tipo, digitos))),
    aviso: abrangencia,
    consultadoEm: agoraIso(),
  }));
}
