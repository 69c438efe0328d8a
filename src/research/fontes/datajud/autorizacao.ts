import type { ModoDatajud, SituacaoDatajud } from '../../../shared/research/datajud.js';
import { falhaPor } from '../../../shared/research/motivos.js';

/** What the operator decided for this installation. */
export interface ConfiguracaoDatajud {
  desativado: boolean;
  /** The operator declares the authorisation that commercial use needs. */
  autorizado: boolean;
  /** Installed for commercial use. */
  producao: boolean;
  /** The public key that the judiciary publishes for this search. */
  chave: string;
}

export const FONTE = 'Conselho Nacional de Justiça (CNJ) — DataJud, API Pública';
export const DOCUMENTACAO = 'https://datajud-wiki.cnj.jus.br/api-publica/';

function modoDe({ desativado, autorizado, producao }: ConfiguracaoDatajud): ModoDatajud {
  if (desativado) return 'desativado_pelo_operador';
  if (autorizado) return 'autorizacao_declarada_pelo_operador';
  return producao ? 'autorizacao_administrativa_pendente' : 'homologacao_automatica_nao_comercial';
}

export function situacaoDe(configuracao: ConfiguracaoDatajud): SituacaoDatajud {
  const modo = modoDe(configuracao);
  return {
    habilitado: modo === 'autorizacao_declarada_pelo_operador' || modo === 'homologacao_automatica_nao_comercial',
    modo,
    fonte: FONTE,
    documentacao: DOCUMENTACAO,
    politica: 'O uso comercial do DataJud precisa de autorização do CNJ.',
  };
}

export const ONDE_POR_A_CHAVE =
  'Quem cuida do Vestorin encontra a chave em vigor no site do CNJ e a põe em VESTORIN_DATAJUD_APIKEY.';

/** The key as the request carries it: operators copy it together with the word that stands before it. */
export function chaveDeAcesso({ chave }: ConfiguracaoDatajud): string {
  const limpa = chave.trim().replace(/^APIKey\s+/i, '');
  if (!limpa) throw falhaPor('sem_chave', `Falta a chave pública do CNJ. ${ONDE_POR_A_CHAVE}`);
  if (!/^[A-Za-z\d+/=]{20,200}$/.test(limpa)) {
    throw falhaPor('chave', 'A chave pública do CNJ não é válida.');
  }
  return limpa;
}
