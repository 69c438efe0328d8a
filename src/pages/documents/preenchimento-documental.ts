import { type ModeloComCampos, PESSOA_JURIDICA, type ValoresModelo } from '../../shared/documents/modelos.js';
import { documentoLimpo } from '../../shared/identificadores.js';
import { type Cliente, clientesPossiveis } from '../../shared/store/clientes.js';
import { advogadoDoProcesso, type ConfiguracaoEscritorio } from '../../shared/store/escritorio.js';
import type { Processo } from '../../shared/store/processos.js';
import { comoTexto } from '../../shared/texto.js';
import { fmtDocumento } from '../base/formatos.js';

interface Fontes {
  modelo: Pick<ModeloComCampos, 'campos' | 'soDoCliente'>;
  processo: Processo;
  clientes: readonly Cliente[];
  config: ConfiguracaoEscritorio;
  /** What was filled in before, where a document goes on. */
  salvo?: ValoresModelo;
}

export interface PreenchimentoModelo {
  valores: ValoresModelo;
  clienteEncontrado: boolean;
  /** Several clients have the name that the lawsuit gives. */
  ambiguidade: boolean;
}

/** Fields of a client that the documents' forms call by the same name. */
const DO_CLIENTE = [
  'nacionalidade',
  'estadoCivil',
  'profissao',
  'rg',
  'orgaoEmissor',
  'endereco',
  'bairro',
  'cidade',
  'uf',
  'cep',
  'representante',
  'representanteCargo',
  'representanteRg',
  'representantePoderes',
] as const satisfies readonly (keyof Cliente)[];

/** What a document's form begins with: the client's record and the lawsuit, under what was filled in before. */
export function preencher({ modelo, processo, clientes, config, salvo = {} }: Fontes): PreenchimentoModelo {
  const [cliente, homonimo] = clientesPossiveis(clientes, processo);
  // A namesake's papers must never end up in a document.
  const dele = homonimo ? undefined : cliente;
  // In a contract or a letter, the same field names whoever agrees or is written to.
  const judicial = modelo.campos.some(({ id }) => id === 'juizo');
  const valores = {
    ...Object.fromEntries(DO_CLIENTE.map((campo) => [campo, dele?.[campo]])),
    clienteTipo: documentoLimpo(dele?.documento).length === 14 ? PESSOA_JURIDICA : 'Pessoa física',
    cliente: dele?.nome || processo.cliente,
    documento: fmtDocumento(comoTexto(dele?.documento)),
    representanteCpf: fmtDocumento(comoTexto(dele?.representanteCpf)),
    numeroEndereco: dele?.numero,
    complementoEndereco: dele?.complemento,
    ...advogadoDoProcesso(processo, config),
    numero: processo.numero,
    juizo: processo.juizo,
    // Only older records and imported ones have it.
    parteContraria: judicial ? (processo as { parteContraria?: unknown }).parteContraria : '',
    // The office signs where it is, which nobody has told.
    local: modelo.soDoCliente ? [dele?.cidade, dele?.uf].filter(Boolean).join('/') : '',
  };
  return {
    valores: {
      ...Object.fromEntries(Object.entries(valores).map(([campo, valor]) => [campo, comoTexto(valor)])),
      ...salvo,
    },
    clienteEncontrado: Boolean(dele),
    ambiguidade: Boolean(homonimo),
  };
}
