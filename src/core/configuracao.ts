import { existsSync } from 'node:fs';
import { join } from 'node:path';
import { lerJson } from '../disk/json.js';
import { comoRegistro, comoTexto } from '../shared/texto.js';
import { lerEnderecos } from './enderecos.js';

interface Origem {
  ambiente: NodeJS.ProcessEnv;
  /** The read-only folder of the application's own files. */
  pastaAplicativo: string;
  /** The data folder. */
  pasta: string;
  /** Installed on a user's computer, not run from its sources. */
  empacotado: boolean;
}

/**
 * Every setting of the core's services, read here and nowhere else. A new one is a line below, named like its variable;
 * where a change must count while the application runs, the line is a getter. A service declares the settings that it
 * uses (`{ configuracao: { centralUrl?: string } }`) and receives this object.
 */
export function lerConfiguracao({ ambiente, pastaAplicativo, pasta, empacotado }: Origem) {
  return Object.freeze({
    /** `centralUrl` and what belongs to it: with an office server, the core runs in server mode. `contaUrl`: where new versions are. */
    ...lerEnderecos({ ambiente, pastaAplicativo, pastaDados: pasta }),
    /** The administration service, when it isn't the one that runs inside the core. */
    adminUrl: ambiente.VESTORIN_ADMIN_URL,
    emailProprietario: ambiente.VESTORIN_EMAIL_PROPRIETARIO,
    /** The cloud model's key; one that the user had remembered takes its place. */
    openaiApiKey: ambiente.OPENAI_API_KEY,
    /** Whether texts of clients may go to the cloud model at all. */
    permitirDadosNaNuvem: ambiente.VESTORIN_IA_NUVEM_PERMITIR_DADOS === '1',
    /** Where the models answer, and which of them; the review engine checks what was written. */
    ia: {
      ollamaUrl: ambiente.VESTORIN_OLLAMA_URL,
      ollamaModelo: ambiente.VESTORIN_OLLAMA_MODEL,
      openaiModelo: ambiente.VESTORIN_OPENAI_MODEL,
    },
    /** The public legal collection. */
    acervoUrl: ambiente.VESTORIN_ACERVO_URL || campoDistribuido(pastaAplicativo, 'acervoUrl'),
    /** What the operator decided about the court statistics search. */
    datajud: {
      desativado: ambiente.VESTORIN_DATAJUD_DESATIVADO === '1',
      autorizado: ambiente.VESTORIN_DATAJUD_AUTORIZACAO_VALIDADA === '1',
      producao: ambiente.NODE_ENV === 'production',
      chave: ambiente.VESTORIN_DATAJUD_APIKEY || campoDistribuido(pastaAplicativo, 'datajudChave'),
    },
    /** How an office server follows lawsuits; read anew at every use. */
    monitorDoServidor: {
      get ativo() {
        return ambiente.VESTORIN_MONITOR006_ATIVO !== '0';
      },
      get tribunalAtivo() {
        return ambiente.VESTORIN_MONITOR_TRIBUNAL_ATIVO !== '0';
      },
      get resumosAtivos() {
        return ambiente.VESTORIN_MONITOR006_IA_ATIVA === '1';
      },
      get provedorIA() {
        return ambiente.VESTORIN_IA_PROVIDER?.trim().toLowerCase();
      },
    },
    /** Whether features that are still on trial may be used. */
    modoHomologacao: emHomologacao(ambiente.VESTORIN_MODO_HOMOLOGACAO, pastaAplicativo, empacotado),
  });
}

export type Configuracao = ReturnType<typeof lerConfiguracao>;

/**
 * What changes without the application and so comes with each distribution, like the key of the court statistics search
 * that the judiciary publishes.
 */
function campoDistribuido(pastaAplicativo: string, campo: string): string {
  try {
    return comoTexto(comoRegistro(lerJson(join(pastaAplicativo, 'configuracao-distribuicao.json')))?.[campo]);
  } catch {
    // The console has been told of the broken file where its addresses were read.
    return '';
  }
}

/** On by itself in a build that isn't installed, or that has the marker file beside it. */
function emHomologacao(pedido = '', pastaAplicativo: string, empacotado: boolean): boolean {
  if (pedido.trim() === '1') return true;
  const deTeste = !empacotado || existsSync(join(pastaAplicativo, 'HOMOLOGACAO-VESTORIN.flag'));
  return deTeste && pedido.trim() !== '0';
}
