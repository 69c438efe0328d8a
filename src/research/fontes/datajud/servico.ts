import { setTimeout as esperar } from 'node:timers/promises';
import { agoraIso } from '../../../shared/datas.js';
import { plural } from '../../../shared/escrita.js';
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
  constructor(readonly janela: number) {
    super(
      `DataJud respondeu HTTP 429 (limite temporário de consultas). Aguarde cerca de ${Math.ceil(janela / 1000)} s; a pesquisa não foi concluída e isso não indica inexistência do processo.`,
    );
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

function legivel(erro: unknown, tempoMs: number, tentativas: number): unknown {
  if (!(erro instanceof FalhaDeRede)) return erro;
  const segundos = Math.ceil(tempoMs / 1000);
  return falhaPor(
    erro.motivo === 'prazo' ? 'prazo' : 'conexao',
    {
      prazo: `O DataJud não respondeu dentro do tempo limite (${segundos} s por tentativa; ${plural(tentativas, 'tentativa', 'tentativas')}). Confira a conexão e tente novamente. A consulta NÃO foi concluída e isso não indica ausência do processo.`,
      endereco:
        'Não foi possível resolver o endereço do DataJud (falha de DNS). Verifique conexão, rede e DNS. A consulta não foi concluída.',
      seguranca:
        'A conexão segura (TLS) com o DataJud falhou. Verifique relógio, certificados e rede do servidor. A consulta não foi concluída.',
      conexao:
        'Não foi possível estabelecer comunicação com o DataJud. Verifique conexão, proxy/firewall e disponibilidade do CNJ; tente novamente. A consulta não foi concluída.',
    }[erro.motivo],
  );
}

function recusa(status: number): Error {
  if (status !== 401 && status !== 403) {
    return new RecusaDaFonte(`DataJud respondeu HTTP ${status}. A consulta não foi concluída.`, status);
  }
  return falhaPor(
    'chave',
    `Acesso negado pelo DataJud (HTTP ${status}). Verifique se a chave pública foi atualizada pelo CNJ. ${ONDE_POR_A_CHAVE}`,
  );
}

/** Half an answer: some of the service's parts didn't come in time. */
function exigirInteira(resposta: unknown): void {
  const { timed_out: cortada, _shards: partes } = membros(resposta);
  if (!cortada && !Number(membros(partes).failed)) return;
  throw falhaPor('prazo', 'O DataJud respondeu só em parte. A consulta não foi concluída.');
}

async function tentar({ alias, numero, chave, tempoMs }: Consulta): Promise<ResultadoDatajud> {
  const { status, aceita, cabecalhos, texto } = await pedir(`${ENDERECOS.datajud}/api_publica_${alias}/_search`, {
    metodo: 'POST',
    cabecalhos: { authorization: `APIKey ${chave}`, 'content-type': 'application/json', accept: 'application/json' },
    corpo: JSON.stringify({ size: 10, query: { match: { numeroProcesso: numero } } }),
    tempoMs,
    limiteBytes: LIMITE_BYTES,
    grandeDemais: () => 'Resposta superior ao limite de segurança de 8 MB.',
  });
  if (status === 429) throw new LimiteTemporario(janelaDeEspera(cabecalhos.get('retry-after')));
  if (!aceita) throw recusa(status);
  const resposta = comoJson(texto, 'O DataJud retornou JSON inválido.');
  exigirInteira(resposta);
  return {
    estado: 'consultada',
    fonte: 'datajud',
    nome: FONTE,
    alias,
    consultadoEm: agoraIso(),
    itens: normalizar(resposta, numero, alias),
    aviso:
      'Fonte gratuita CNJ/DataJud; o Vestorin não revende os dados. Uso sujeito à autorização aplicável. Ausência de retorno não significa ausência do processo. Não confirma intimações nem prazos.',
    documentacao: DOCUMENTACAO,
  };
}

/** Asks the service for a lawsuit, and once more after a failure that passes. */
export async function consultarIndice(consulta: Consulta): Promise<ResultadoDatajud> {
  for (let tentativa = 1; ; tentativa++) {
    try {
      return await tentar(consulta);
    } catch (erro) {
      if (tentativa >= TENTATIVAS || !passageira(erro)) throw legivel(erro, consulta.tempoMs, tentativa);
      await esperar(450 * tentativa);
    }
  }
}
