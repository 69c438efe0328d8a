/*
 * Asks the courts' services about lawsuits and notices with the accesses kept for lawyers. A
 * question opens an access, wraps its credentials and fields in an envelope, sends it through the
 * transport, and hands the parsed answer to the readers, which make the records. A search by
 * number does this for the accesses to that number's court at the same time and joins what they
 * find. The accesses are the only thing held between calls, and they are looked up again for each
 * question.
 */
import type { ElementoXml } from '../../../formats/arvore-xml.js';
import { plural } from '../../../shared/escrita.js';
import type { AvisoMNI } from '../../../shared/research/mni.js';
import { type ItemPesquisa, partesEMovimentacoes, type RespostaDaFonte } from '../../../shared/research/pesquisa.js';
import type { ProtecaoDeSegredos } from '../../../shared/sistema.js';
import { somenteDigitos } from '../../../shared/texto.js';
import { aliasSugerido } from '../datajud/indices.js';
import { type AcessoAberto, criarAcessos } from './acessos.js';
import { envelope, lerResposta } from './envelope.js';
import { avisosMNI, type Conhecido, processoMNI } from './leitura.js';
import { type Transporte, transporteHTTPS } from './transporte.js';

/**
 * The transport can be replaced, which lets tests answer in the court's place.
 */
interface Contexto {
  pasta: string;
  protecao: ProtecaoDeSegredos;
  transporte?: Transporte;
  /** What other sources have told of a lawsuit. */
  conhecido(numero: string): Conhecido;
}

/** A lawyer without a power of attorney in the files gets the head of a lawsuit, and not a word about the rest. */
const NAO_LIBERADAS =
  'O tribunal não liberou as movimentações para este acesso. Em geral, só as recebe quem tem procuração no processo.';

/** Asks the courts' own systems with the office's lawyers' accesses. */
export function criar({ pasta, protecao, transporte = transporteHTTPS, conhecido }: Contexto) {
  const acessos = criarAcessos({ pasta, protecao });

  // The transport resolves with any status, so it is lerResposta that turns a refusal into an
  // error. The given fields come after the credentials, and would replace one of the same name.
  async function chamar(acesso: AcessoAberto, operacao: string, campos = {}): Promise<ElementoXml> {
    const { endereco, cpf, senha, certificado } = acesso;
    const corpo = envelope(operacao, { idConsultante: cpf, senhaConsultante: senha, ...campos });
    return lerResposta(await transporte(endereco, corpo, { certificado }), operacao);
  }

  async function consultarProcesso(id: unknown, valor: unknown): Promise<ItemPesquisa | null> {
    const numero = somenteDigitos(valor);
    // Checked before the access is opened, so a bad number sends nothing.
    if (numero.length !== 20) throw new Error('Número CNJ inválido.');
    const acesso = acessos.abrir(id);
    const resposta = await chamar(acesso, 'consultarProcesso', {
      numeroProcesso: numero,
      movimentos: 'true',
      incluirCabecalho: 'true',
      incluirDocumentos: 'false',
    });
    return processoMNI(resposta, numero, acesso, conhecido(numero));
  }

  /** The notices that wait for the lawyer's acknowledgement; reading them here acknowledges none. */
  const avisosPendentes = async (id: unknown): Promise<AvisoMNI[]> =>
    avisosMNI(await chamar(acessos.abrir(id), 'consultarAvisosPendentes'));

  // The test is a real question for notices: ok is true whenever it answers, and a failure comes
  // as a rejection. The count stops at the reader's cap of 500.
  async function testarConexao(id: unknown): Promise<{ ok: true; rotulo: string; pendentes: number }> {
    const { rotulo } = acessos.abrir(id);
    return { ok: true, rotulo, pendentes: (await avisosPendentes(id)).length };
  }

  /** Asks with every access to the number's court; one answer is enough. */
  async function consultarPorCNJ(numero: string): Promise<RespostaDaFonte> {
    const alias = aliasSugerido(numero);
    const doTribunal = acessos.doTribunal(alias);
    if (!doTribunal.length) {
      const tribunal = alias?.toUpperCase() ?? 'ESTE TRIBUNAL';
      throw new Error(`Nenhum acesso de advogado cadastrado para ${tribunal}.`);
    }
    // allSettled keeps one refused access from discarding what the others found.
    const respostas = await Promise.allSettled(doTribunal.map(({ id }) => consultarProcesso(id, numero)));
    const itens = respostas.flatMap((resposta) => (resposta.status === 'fulfilled' && resposta.value) || []);
    const falha = respostas.find((resposta) => resposta.status === 'rejected');
    // A failure is told only when no access found the lawsuit. One refusal and one record give the
    // record; one refusal and one answer without the lawsuit give the refusal.
    if (!itens.length && falha) throw falha.reason;
    // Sums over the records, so a party seen through two accesses counts twice.
    const somar = (quantos: (item: ItemPesquisa) => number) => itens.reduce((soma, item) => soma + quantos(item), 0);
    const partes = somar((item) => item.partes?.length ?? 0);
    const movimentacoes = somar((item) => item.movimentos?.length ?? 0);
    // Applies only when not one of the records has a movement; a single access that sees them is
    // enough for the ordinary text.
    if (itens.length && !movimentacoes) return { itens, detalhe: NAO_LIBERADAS, semMovimentos: true };
    return {
      itens,
      detalhe: itens.length
        ? `${plural(itens.length, 'registro', 'registros')} direto do tribunal, com ${partesEMovimentacoes(partes, movimentacoes)}.`
        : 'O tribunal não mostra este processo a este acesso.',
    };
  }

  // A yes-or-no question for callers: a number for which the lookup throws counts as having no
  // access.
  function temAcesso(numero: string): boolean {
    try {
      return acessos.doTribunal(aliasSugerido(numero)).length > 0;
    } catch {
      return false;
    }
  }

  const { disponivel, listar, salvar, definirCertificado, remover } = acessos;
  return {
    disponivel,
    listar,
    salvar,
    definirCertificado,
    remover,
    consultarProcesso,
    avisosPendentes,
    testarConexao,
    consultarPorCNJ,
    temAcesso,
  };
}

export type Mni = ReturnType<typeof criar>;
