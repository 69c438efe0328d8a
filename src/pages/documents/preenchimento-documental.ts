import { PESSOA_JURIDICA, type ValoresModelo } from '../../shared/documents/modelos.js';
import type { Cliente } from '../../shared/store/clientes.js';
import type { ConfiguracaoEscritorio } from '../../shared/store/escritorio.js';
import type { Processo } from '../../shared/store/processos.js';
import { comoTexto, somenteDigitos } from '../../shared/texto.js';
import { fmtDocumento, norm } from '../base/formatos.js';

interface Fontes {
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

/** The linked client; for a lawsuit without a link, whoever has its client's name. */
function candidatos({ clienteId, cliente }: Processo, clientes: readonly Cliente[]): readonly Cliente[] {
  if (clienteId) return clientes.filter(({ id }) => id === clienteId);
  const nome = norm(cliente);
  return nome ? clientes.filter((um) => norm(um.nome) === nome) : [];
}

/** What a document's form begins with: the client's record and the lawsuit, under what was filled in before. */
export function preencher({ processo, clientes, config, salvo = {} }: Fontes): PreenchimentoModelo {
  const achados = candidatos(processo, clientes);
  // A namesake's papers must never end up in a document.
  const cliente = achados.length === 1 ? achados[0] : undefined;
  // Older records and imported ones may hold more than the office's forms ask for.
  const guardado = (registro: object, campo: string) => (registro as Record<string, unknown>)[campo];
  const valores = {
    ...Object.fromEntries(DO_CLIENTE.map((campo) => [campo, cliente?.[campo]])),
    clienteTipo: somenteDigitos(cliente?.documento).length === 14 ? PESSOA_JURIDICA : 'Pessoa física',
    cliente: cliente?.nome || processo.cliente,
    documento: fmtDocumento(comoTexto(cliente?.documento)),
    representanteCpf: fmtDocumento(comoTexto(cliente?.representanteCpf)),
    numeroEndereco: cliente?.numero,
    complementoEndereco: cliente?.complemento,
    advogado: processo.responsavel || config.nomePerfil,
    oab: guardado(config, 'oab'),
    numero: processo.numero,
    juizo: processo.juizo,
    parteContraria: guardado(processo, 'parteContraria'),
    local: [cliente?.cidade, cliente?.uf].filter(Boolean).join(' / '),
  };
  return {
    valores: {
      ...Object.fromEntries(Object.entries(valores).map(([campo, valor]) => [campo, comoTexto(valor)])),
      ...salvo,
    },
    clienteEncontrado: Boolean(cliente),
    ambiguidade: achados.length > 1,
  };
}
