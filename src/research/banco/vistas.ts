/*
 * Turns a stored `RegistroBanco` into three shapes, each built on the one before. `publico` gives
 * the flat summary and fills absent optional fields, `detalhado` adds the movements with their
 * marks and notes, and `comoItem` reshapes that result into a search finding. Nothing here writes
 * to the record. A default changed in `publico` therefore reaches the other two as well.
 */
import { momento } from '../../shared/escrita.js';
import type { DetalheDoBanco, ProcessoDoBanco } from '../../shared/research/banco-processos.js';
import { INSTANCIA_SUPERIOR } from '../../shared/research/instancia.js';
import { FONTE_DO_BANCO, type ItemPesquisa } from '../../shared/research/pesquisa.js';
import { corrigirCaixa } from '../fontes/campos.js';
import { esperaDoSobrestamento } from '../situacao/situacao.js';
import { resumoDoMovimento } from './extrair.js';
import { calcularSituacao, eNova, movimentosVisiveis, tribunalEm } from './juntar.js';
import type { MovimentoGuardado, RegistroBanco } from './registro.js';

/** A record as the screens and the engine see it. */

export function publico(registro: RegistroBanco): ProcessoDoBanco {
  // The count, the latest movement and the newest unseen one come from this filtered list, not
  // from `registro.movimentos`. When nothing is visible, the stored `ultimoMovimento` stands in.
  // For `situacao`, only undefined leads to a calculation: a stored null is passed on as null. A
  // missing `monitorado` reads as true, a missing `carteira` as false.
  const visiveis = movimentosVisiveis(registro);
  return {
    numero: registro.numero,
    numeroFormatado: registro.numeroFormatado,
    tribunal: registro.tribunal,
    classe: corrigirCaixa(registro.classe),
    orgao: corrigirCaixa(registro.orgao),
    graus: registro.graus,
    partes: registro.partes.map(corrigirCaixa),
    ultimoMovimento: resumoDoMovimento(visiveis[0]) ?? registro.ultimoMovimento,
    movimentoNovo: resumoDoMovimento(visiveis.find((movimento) => eNova(registro, movimento))),
    quantidadeMovimentos: visiveis.length,
    publicacoes: registro.publicacoes,
    ultimaPublicacao: registro.ultimaPublicacao,
    publicadoSemAviso: registro.publicadoSemAviso ?? registro.ultimaPublicacao,
    fontes: registro.fontes,
    atualizadoEm: registro.atualizadoEm,
    ultimaConsulta: registro.ultimaConsulta,
    proximaConsulta: registro.proximaConsulta,
    tribunalEm: tribunalEm(registro),
    diarioEm: registro.diarioEm ?? '',
    novidades: registro.novidades,
    novas: registro.novas ?? [],
    ultimaFalha: registro.ultimaFalha,
    situacao: registro.situacao === undefined ? calcularSituacao(registro) : registro.situacao,
    etiquetas: registro.etiquetas ?? [],
    conferidoNoTribunalEm: registro.oficial?.em ?? '',
    clientes: registro.clientes ?? [],
    resumoBusca: registro.resumoBusca ?? '',
    monitorado: registro.monitorado !== false,
    carteira: registro.carteira === true,
    seguidoEm: registro.seguidoEm ?? '',
    numeroAntigo: registro.numeroAntigo ?? '',
    verificacao: registro.verificacao ?? null,
  };
}

/** A stay reads like an appeal of this very lawsuit: the note says what it is. */
function comNota<M extends MovimentoGuardado>(movimento: M): M & { nota?: string } {
  // An empty result means the name is no stay, and the movement goes back without a `nota` key.
  const espera = esperaDoSobrestamento(movimento.nome);
  if (!espera) return movimento;
  return {
    ...movimento,
    nota: `Sobrestamento: o processo aguarda ${espera} (não é um recurso deste processo).`,
  };
}

/**
 * `nova` is set before `comNota` copies the movement, so a stay keeps its mark beside its note.
 */
export const detalhado = (registro: RegistroBanco): DetalheDoBanco => ({
  ...publico(registro),
  movimentos: movimentosVisiveis(registro).map((movimento) =>
    comNota({ ...movimento, nova: eNova(registro, movimento) }),
  ),
  detalhes: registro.detalhes ?? null,
  devolvido: registro.devolvido === true,
});

/** The bank's copy as a finding of a search, dated so that nobody takes it for a new reading. */
export function comoItem(registro: RegistroBanco): ItemPesquisa {
  // Going through `detalhado` gives the finding corrected capitals and annotated movements.
  // `conferidoNoTribunalEm` is taken from `tribunalEm` here, whereas `publico` fills the field of
  // that name from `oficial.em`. With no last movement, `data` is an empty string.
  const { tribunal, classe, orgao, partes, ultimoMovimento, movimentos, ...processo } = detalhado(registro);
  return {
    tipo: 'processo',
    numero: processo.numero,
    fonte: FONTE_DO_BANCO,
    titulo: `Processo ${processo.numeroFormatado} · ${tribunal}`.trim(),
    descricao: [classe, orgao].filter(Boolean).join(' · ').slice(0, 360),
    tribunal,
    classe,
    orgao,
    // Class and court are those of the instance in which it began.
    grau: processo.graus.find((grau) => !INSTANCIA_SUPERIOR.test(grau)) ?? processo.graus[0] ?? '',
    data: ultimoMovimento?.data ?? '',
    ultimoMovimento,
    movimentos,
    partes,
    doBanco: true,
    consultadoEm: processo.atualizadoEm,
    conferidoNoTribunalEm: processo.tribunalEm,
    atualizadoEm: processo.atualizadoEm,
    aviso: `Dados guardados em ${momento(processo.atualizadoEm)}.`,
  };
}
