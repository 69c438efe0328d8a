/*
 * Turns a court's parsed XML answer into the app's own records, either one lawsuit or a list of
 * notices. The two exported readers reach known children one level down with the small finders
 * here, and use the imported searches where the depth of an element may vary. Nothing is kept
 * between calls. Missing elements and attributes don't raise errors: they end as empty texts,
 * empty lists or null, so a sparse answer still gives a record.
 */
import { descendentes, type ElementoXml, textoXml } from '../../../formats/arvore-xml.js';
import { formatar } from '../../../shared/cnj.js';
import type { AcessoMNI, AvisoMNI } from '../../../shared/research/mni.js';
import { FONTE_MNI, type ItemPesquisa, type Movimentacao } from '../../../shared/research/pesquisa.js';
import { ordemDeTexto, somenteDigitos } from '../../../shared/texto.js';
import { primeiro } from './envelope.js';

const MAX_MOVIMENTOS = 1000;
const MAX_AVISOS = 500;

/**
 * An absent element gives an empty list, so callers can go down a path without checking each step.
 * Children are texts or elements, and the texts go first because they have no name to compare.
 */
const filhosDe = (elemento: ElementoXml | undefined, nome: string): ElementoXml[] =>
  (elemento?.filhos ?? []).filter((filho) => typeof filho !== 'string').filter((filho) => filho.nome === nome);

const filhoDe = (elemento: ElementoXml | undefined, nome: string): ElementoXml | undefined =>
  filhosDe(elemento, nome)[0];

/** 20240105093000 as 2024-01-05T09:30:00; a day alone stays one. */
function dataMNI(valor = ''): string {
  // The hour, minute and second may each be missing from the end: 202401050930 gives 09:30:00 and
  // 2024010509 gives 09:00:00. The pattern is tied to the start alone, so whatever follows the
  // seconds is dropped.
  const [, ano, mes, dia, hora, minuto = '00', segundo = '00'] =
    /^(\d{4})(\d{2})(\d{2})(?:(\d{2})(\d{2})?(\d{2})?)?/.exec(valor) ?? [];
  // Without eight leading digits there is no match, and the date is an empty text.
  if (!ano) return '';
  return `${ano}-${mes}-${dia}${hora ? `T${hora}:${minuto}:${segundo}` : ''}`;
}

const POLOS: Readonly<Record<string, string>> = {
  AT: 'Polo ativo',
  PA: 'Polo passivo',
  TC: 'Terceiro',
  FL: 'Fiscal da lei',
};

function partesDe(dados: ElementoXml | undefined): string[] {
  return filhosDe(dados, 'polo').flatMap((polo) => {
    const codigo = polo.atributos.polo ?? '';
    // A code outside the table is shown as it came, as in "LOJA (XX)"; without a code the name
    // stands alone.
    const lado = codigo && ` (${POLOS[codigo] ?? codigo})`;
    return filhosDe(polo, 'parte').flatMap((parte) => {
      const nome = primeiro(parte, 'pessoa')?.atributos.nome;
      return nome ? [nome + lado] : [];
    });
  });
}

/**
 * Read apart from the parties, so the lawyer of a party without a name is still listed. Repeated
 * names aren't merged.
 */
const advogadosDe = (dados: ElementoXml | undefined): string[] =>
  filhosDe(dados, 'polo')
    .flatMap((polo) => filhosDe(polo, 'parte'))
    .flatMap((parte) => filhosDe(parte, 'advogado'))
    .flatMap(({ atributos: { nome, numeroOAB } }) => (nome ? [nome + (numeroOAB ? ` — OAB ${numeroOAB}` : '')] : []));

/** What is already known of a lawsuit for which the court sends codes of the national tables alone. */
export interface Conhecido {
  /**
   * When empty, the description falls back to the class code in the court's answer.
   */
  classe: string;
  /** What the national table calls a movement. */
  movimentos: ReadonlyMap<string, string>;
}

/**
 * Two names are made: nome prefers the court's description, then the national table, then the
 * first complement; nomeNaFonte leaves the table out. Code 99, unknown to the table and without
 * complements, gives "código 99" marked semNome, and "Movimento nacional 99" as nomeNaFonte.
 */
function comoMovimento(movimento: ElementoXml, nomes: Conhecido['movimentos']): Movimentacao {
  const nacional = filhoDe(movimento, 'movimentoNacional')?.atributos.codigoNacional;
  const local = filhoDe(movimento, 'movimentoLocal')?.atributos;
  const complementos = filhosDe(movimento, 'complemento').map((complemento) => textoXml(complemento).trim());
  const codigo = nacional || local?.codigoMovimento || '';
  const naFonte = local?.descricao || complementos[0] || (nacional && `Movimento nacional ${codigo}`);
  const nomeNaFonte = (naFonte || 'Movimentação').slice(0, 220);
  const nome = local?.descricao || (nacional && nomes.get(nacional)) || complementos[0];
  return {
    data: dataMNI(movimento.atributos.dataHora),
    codigo,
    nome: nome || (codigo ? `código ${codigo}` : nomeNaFonte),
    nomeNaFonte,
    ...(!nome && { semNome: true }),
    complementos: complementos.filter(Boolean).slice(0, 6),
  };
}

/** The lawsuit in a court's answer, or null when it holds none. */
export function processoMNI(
  resposta: ElementoXml,
  numero: string,
  { id, alias, rotulo }: Pick<AcessoMNI, 'id' | 'alias' | 'rotulo'>,
  conhecido: Conhecido,
): ItemPesquisa | null {
  const processo = primeiro(resposta, 'processo');
  if (!processo) return null;
  const dados = filhoDe(processo, 'dadosBasicos') ?? primeiro(processo, 'dadosBasicos');
  const valorCausa = filhoDe(dados, 'valorCausa');
  const orgao = filhoDe(dados, 'orgaoJulgador')?.atributos.nomeOrgao ?? '';
  const classe = dados?.atributos.classeProcessual;
  const partes = partesDe(dados);
  // Sorted newest first before the cut, so the oldest fall off. Of 1204 movements 1000 stay, and
  // quantidadeMovimentos then says 1000.
  const movimentos = filhosDe(processo, 'movimento')
    .map((movimento) => comoMovimento(movimento, conhecido.movimentos))
    .sort((a, b) => ordemDeTexto(b.data, a.data))
    .slice(0, MAX_MOVIMENTOS);
  // The number is the one asked for, not the one in the answer. A value of the cause that is
  // empty, zero or not a number becomes null.
  return {
    tipo: 'processo',
    numero,
    // The accesses of two lawyers may have one name, and the court show its movements to one of them.
    instancia: `mni|${id}`,
    fonte: FONTE_MNI,
    titulo: `Processo ${formatar(numero)} · ${rotulo} (acesso do advogado)`,
    tribunal: alias.toUpperCase(),
    classe: conhecido.classe,
    orgao,
    ajuizamento: dataMNI(dados?.atributos.dataAjuizamento),
    valorCausa: (valorCausa && Number(textoXml(valorCausa))) || null,
    partes,
    advogados: advogadosDe(dados),
    movimentos,
    ultimoMovimento: movimentos[0] ?? null,
    quantidadeMovimentos: movimentos.length,
    descricao: [!conhecido.classe && classe && `classe de código ${classe}`, orgao, partes.slice(0, 2).join(' x ')]
      .filter(Boolean)
      .join(' · ')
      .slice(0, 360),
    data: movimentos[0]?.data ?? '',
    url: '',
  };
}

/** Courts send it beside the notice's own number, or as an element inside. */
const disponibilizacao = (aviso: ElementoXml): string => {
  const elemento = filhoDe(aviso, 'dataDisponibilizacao');
  return aviso.atributos.dataDisponibilizacao ?? (elemento ? textoXml(elemento).trim() : '');
};

/**
 * The cap keeps the first 500 in the order of the answer.
 */
export const avisosMNI = (resposta: ElementoXml): AvisoMNI[] =>
  [...descendentes(resposta, 'aviso')].slice(0, MAX_AVISOS).map((aviso) => ({
    id: aviso.atributos.idAviso ?? '',
    tipo: aviso.atributos.tipoComunicacao || 'Comunicação',
    disponibilizadoEm: dataMNI(disponibilizacao(aviso)),
    numero: somenteDigitos(
      primeiro(aviso, 'dadosBasicos')?.atributos.numero || primeiro(aviso, 'processo')?.atributos.numero,
    ),
    destinatario: primeiro(aviso, 'pessoa')?.atributos.nome ?? '',
  }));
