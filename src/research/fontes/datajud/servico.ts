/*
 * Asks one index for a lawsuit over HTTP and turns what comes back into a result or a failure with
 * a reason. consultarIndice drives the attempts: tentar makes one request, passageira judges
 * whether its error deserves another, and legivel rewords network failures when giving up. Within
 * tentar the status is judged first, then the JSON, then whether the answer is whole, and only
 * then are records read from it.
 */
import { setTimeout as esperar } from 'node:timers/promises';
import { agoraIso } from '../../../shared/datas.js';
import type { ResultadoDatajud } from '../../../shared/research/datajud.js';
import { falhaPor, type MotivoDaFonte, motivoDe } from '../../../shared/research/motivos.js';
import { FalhaDeRede, pedir, RecusaDaFonte } from '../../rede.js';
import { comoJson, membros } from '../campos.js';
import { ENDERECOS } from '../enderecos.js';
import { DOCUMENTACAO, FONTE, ONDE_POR_A_CHAVE } from './autorizacao.js';
import { janelaDeEspera } from './espera.js';
import { normalizar } from './registros.js';

const TENTATIVAS = 2;
const LIMITE_BYTES = 8 * 1024 * 1024;

interface Consulta {
  alias: string;
  numero: string;
  chave: string;
  tempoMs: number;
}

/** The service wants to be left alone for a while. */
export class LimiteTemporario extends Error {
  readonly motivo: MotivoDaFonte = 'limite';
  /**
   * janela is in milliseconds and is rounded up for the message, so 1500 reads as 2 seconds.
   */
  constructor(readonly janela: number) {
    super(`O DataJud pediu uma pausa. Tente de novo em ${Math.ceil(janela / 1000)} segundos.`);
  }
}

function passageira(erro: unknown): boolean {
  if (erro instanceof RecusaDaFonte) return erro.passageira;
  return (
    motivoDe(erro) === 'prazo' ||
    (erro instanceof FalhaDeRede &&
      /^(EAI_AGAIN|ECONNRESET|ECONNREFUSED|EHOSTUNREACH|ENETUNREACH|EPIPE|UND_ERR_\w+)$/.test(erro.code))
  );
}

function legivel(erro: unknown): unknown {
  if (!(erro instanceof FalhaDeRede) || erro.motivo === 'certificado') return erro;
  // Address and security failures keep a message of their own but share the reason 'conexao'.
  return falhaPor(
    erro.motivo === 'prazo' ? 'prazo' : 'conexao',
    {
      prazo: 'O DataJud demorou a responder. Tente de novo.',
      endereco: 'Sem acesso ao DataJud. Confira a internet.',
      seguranca: 'Sem acesso seguro ao DataJud. Confira a internet, a data e a hora do computador.',
      conexao: 'Sem acesso ao DataJud. Confira a internet.',
    }[erro.motivo],
  );
}

function recusa(status: number): Error {
  if (status !== 401 && status !== 403) {
    return new RecusaDaFonte('O DataJud está com problemas. Tente mais tarde.', status);
  }
  return falhaPor('chave', `O DataJud recusou o acesso: o CNJ pode ter trocado a chave pública. ${ONDE_POR_A_CHAVE}`);
}

/** Half an answer: some of the service's parts didn't come in time. */
function exigirInteira(resposta: unknown): void {
  const { timed_out: cortada, _shards: partes } = membros(resposta);
  if (!cortada && !Number(membros(partes).failed)) return;
  throw falhaPor('prazo', 'O DataJud respondeu só em parte. Tente de novo.');
}

async function tentar({ alias, numero, chave, tempoMs }: Consulta): Promise<ResultadoDatajud> {
  const { status, aceita, cabecalhos, texto } = await pedir(`${ENDERECOS.datajud}/api_publica_${alias}/_search`, {
    metodo: 'POST',
    cabecalhos: { authorization: `APIKey ${chave}`, 'content-type': 'application/json', accept: 'application/json' },
    corpo: JSON.stringify({ size: 10, query: { match: { numeroProcesso: numero } } }),
    tempoMs,
    limiteBytes: LIMITE_BYTES,
    grandeDemais: () => 'O DataJud respondeu com dados demais.',
  });
  // Must come before the general refusal, which would turn a 429 into a RecusaDaFonte and lose the
  // wait that the service asked for.
  if (status === 429) throw new LimiteTemporario(janelaDeEspera(cabecalhos.get('retry-after')));
  if (!aceita) throw recusa(status);
  const resposta = comoJson(texto, 'O DataJud respondeu de um jeito que o Vestorin não entende.');
  // With parts missing, an empty list would pass for a lawsuit that isn't there. The reason
  // 'prazo' lets passageira allow another attempt.
  exigirInteira(resposta);
  return {
    estado: 'consultada',
    fonte: 'datajud',
    nome: FONTE,
    alias,
    consultadoEm: agoraIso(),
    itens: normalizar(resposta, numero, alias),
    aviso: 'Confira os prazos na fonte oficial.',
    documentacao: DOCUMENTACAO,
  };
}

/** Asks the service for a lawsuit, and once more after a failure that passes. */
export async function consultarIndice(consulta: Consulta): Promise<ResultadoDatajud> {
  // The loop ends only by return or throw: with TENTATIVAS at 2, a first passing failure waits 450
  // ms, and a second failure is thrown whatever its kind. Each attempt gets the full tempoMs anew.
  for (let tentativa = 1; ; tentativa++) {
    try {
      return await tentar(consulta);
    } catch (erro) {
      if (tentativa >= TENTATIVAS || !passageira(erro)) throw legivel(erro);
      await esperar(450 * tentativa);
    }
  }
}
