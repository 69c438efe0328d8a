import type { Minuta } from '../../shared/documents/minutas.js';
import { type ModeloComCampos, PESSOA_JURIDICA, type ValoresModelo } from '../../shared/documents/modelos.js';
import { documentoLimpo } from '../../shared/identificadores.js';
import type { Colaborador } from '../../shared/store/cadastros.js';
import { acharCliente, type Cliente, clientesPossiveis, municipio } from '../../shared/store/clientes.js';
import { acharPessoa, participa } from '../../shared/store/equipe.js';
import { advogadoDoProcesso, type ConfiguracaoEscritorio } from '../../shared/store/escritorio.js';
import type { Processo } from '../../shared/store/processos.js';
import { comoTexto, nomeComparavel, somenteDigitos } from '../../shared/texto.js';
import { fmtDocumento } from '../base/formatos.js';

interface Fontes {
  modelo: Pick<ModeloComCampos, 'campos' | 'soDoCliente'>;
  processo: Processo;
  clientes: readonly Cliente[];
  config: ConfiguracaoEscritorio;
  /** What was filled in before, where a document goes on. */
  salvo?: ValoresModelo;
  /** The office's lawsuits and documents, the newest first: a client's latest one knows what nobody wrote into his record. */
  papeis?: { processos: readonly Processo[]; minutas: readonly Minuta[] };
}

type Papel = Pick<Minuta, 'formulario' | 'texto'>;

interface FontesAtuais {
  processo: Processo;
  clientes: readonly Cliente[];
  colaboradores: readonly Colaborador[];
}

export interface PreenchimentoModelo {
  valores: ValoresModelo;
  clienteEncontrado: boolean;
  /** Something comes from the client's latest document. */
  comPapel: boolean;
  /** Who signs for the client by that document alone: a child may have come of age since. */
  representanteDoPapel: string;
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

/** What belongs together, as a sentence names it: half of an old address beside half of the new one is nobody's. */
const CONJUNTOS: Readonly<Record<string, readonly string[]>> = {
  nome: ['cliente'],
  'CPF ou CNPJ': ['documento'],
  nacionalidade: ['nacionalidade'],
  'estado civil': ['estadoCivil'],
  profissão: ['profissao'],
  RG: ['rg', 'orgaoEmissor'],
  endereço: ['endereco', 'numeroEndereco', 'complementoEndereco', 'bairro', 'cidade', 'uf', 'cep'],
  representante: ['representante', 'representanteCargo', 'representanteCpf', 'representanteRg', 'representantePoderes'],
};

type Textos = Readonly<Record<string, string>>;
const emTextos = (valores: ValoresModelo): Textos =>
  Object.fromEntries(Object.entries(valores).map(([campo, valor]) => [campo, comoTexto(valor)]));

/** A town in its two fields, also where a list from elsewhere had written both into one. */
function comMunicipio(valores: ValoresModelo): ValoresModelo {
  if (!('cidade' in valores)) return valores;
  const [cidade, uf] = municipio({ cidade: comoTexto(valores.cidade), uf: comoTexto(valores.uf) });
  return { ...valores, cidade, uf };
}

/** A client's record, by the names of the documents' fields. */
const cadastroDe = (cliente: Cliente | undefined): Textos =>
  emTextos(
    comMunicipio({
      ...Object.fromEntries(DO_CLIENTE.map((campo) => [campo, cliente?.[campo]])),
      cliente: cliente?.nome,
      documento: fmtDocumento(comoTexto(cliente?.documento)),
      representanteCpf: fmtDocumento(comoTexto(cliente?.representanteCpf)),
      numeroEndereco: cliente?.numero,
      complementoEndereco: cliente?.complemento,
    }),
  );

const comparavel = (valor: unknown): string => nomeComparavel(valor).replace(/\W/g, '');

/** What the client's latest document says of him, where his record says nothing. */
function doUltimoPapel(cadastro: Textos, cliente: Cliente, { clientes, papeis }: Fontes): Textos {
  // A lawsuit may have been a namesake's when its document was written.
  if (clientes.some(({ id, nome }) => id !== cliente.id && nomeComparavel(nome) === nomeComparavel(cliente.nome))) {
    return {};
  }
  const eDele = ({ processoId, formulario }: Minuta): boolean => {
    if (nomeComparavel(formulario?.cliente) !== nomeComparavel(cliente.nome)) return false;
    const processo = papeis?.processos.find(({ id }) => id === processoId);
    return processo !== undefined && acharCliente(clientes, processo)?.id === cliente.id;
  };
  const papel = papeis?.minutas.find(eDele)?.formulario;
  if (!papel) return {};
  const formulario = comMunicipio(papel);
  // Lists from elsewhere bring a town without its street: what is there has to be the same on paper.
  const cabem = Object.values(CONJUNTOS).filter(
    ([principal = '', ...outros]) =>
      !cadastro[principal] &&
      outros.every((campo) => !cadastro[campo] || comparavel(cadastro[campo]) === comparavel(formulario[campo])),
  );
  const vazios = cabem.flat().filter((campo) => !cadastro[campo]);
  return Object.fromEntries(vazios.map((campo) => [campo, comoTexto(formulario[campo])]));
}

/** A record that says nothing contradicts nobody. */
const diferencasEntre = (cadastro: Textos, salvo: ValoresModelo): string[] =>
  Object.entries(CONJUNTOS)
    .filter(([, campos]) =>
      campos.some((campo) => {
        const [antes, agora] = [salvo[campo], cadastro[campo]].map(comparavel);
        return campo in salvo && agora && antes !== agora;
      }),
    )
    .map(([nome]) => nome);

/** Whether a colleague signs who isn't one of the lawsuit's lawyers: it was handed over since. */
function advogadoSaiu({ texto, formulario }: Papel, { processo, colaboradores }: FontesAtuais): boolean {
  const advogado = comoTexto(formulario?.advogado).trim();
  const pessoa = advogado && texto.includes(advogado) && acharPessoa(colaboradores)(undefined, advogado);
  // A lawsuit that names no lawyer, as imported ones do, was handed to nobody.
  const temAdvogado = processo.responsavelId || processo.responsavel;
  return Boolean(temAdvogado && pessoa && !participa(pessoa, processo));
}

/** What the records of the client and of the lawsuit say otherwise than a document that was written before. */
export function diferencasDe(papel: Papel, fontes: FontesAtuais): string[] {
  const { formulario, texto } = papel;
  if (!formulario) return [];
  const { processo, clientes } = fontes;
  const cliente = acharCliente(clientes, processo);
  const [antes, agora] = [
    // An agreement takes the number from the lawsuit, not from its form.
    formulario.numero || /^Processo nº (.+)$/m.exec(texto)?.[1],
    processo.numero,
  ].map(somenteDigitos);
  return [
    ...(cliente ? diferencasEntre(cadastroDe(cliente), comMunicipio(formulario)) : []),
    ...(agora && antes && !antes.includes(agora) ? ['número do processo'] : []),
    ...(advogadoSaiu(papel, fontes) ? ['advogado'] : []),
  ];
}

/** What a document's form begins with: the client's record and the lawsuit, under what was filled in before. */
export function preencher(fontes: Fontes): PreenchimentoModelo {
  const { modelo, processo, clientes, config, salvo } = fontes;
  const [cliente, homonimo] = clientesPossiveis(clientes, processo);
  // A namesake's papers must never end up in a document.
  const dele = homonimo ? undefined : cliente;
  // In a contract or a letter, the same field names whoever agrees or is written to.
  const judicial = modelo.campos.some(({ id }) => id === 'juizo');
  const cadastro: Textos = { ...cadastroDe(dele), cliente: dele?.nome || processo.cliente };
  const doPapel: Textos = dele && !salvo ? doUltimoPapel(cadastro, dele, fontes) : {};
  const sabido = { ...cadastro, ...doPapel };
  const valores = {
    ...sabido,
    clienteTipo: documentoLimpo(sabido.documento).length === 14 ? PESSOA_JURIDICA : 'Pessoa física',
    ...advogadoDoProcesso(processo, config),
    numero: processo.numero,
    juizo: processo.juizo,
    // Only older records and imported ones have it.
    parteContraria: judicial ? (processo as { parteContraria?: unknown }).parteContraria : '',
    // The office signs where it is, which nobody has told.
    local: modelo.soDoCliente ? [sabido.cidade, sabido.uf].filter(Boolean).join('/') : '',
  };
  return {
    valores: { ...emTextos(valores), ...salvo },
    clienteEncontrado: Boolean(dele),
    comPapel: Object.values(doPapel).some(Boolean),
    representanteDoPapel: doPapel.representante ?? '',
    ambiguidade: Boolean(homonimo),
  };
}
