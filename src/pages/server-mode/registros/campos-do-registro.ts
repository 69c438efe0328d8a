import { formatarCNJ } from '../../../shared/cnj.js';
import type { RegistroEscritorio, TipoDeRegistro } from '../../../shared/server/registros.js';
import { enderecoEmLinha } from '../../../shared/store/clientes.js';
import { comoTexto } from '../../../shared/texto.js';
import { fmtDate, fmtDocumento, money } from '../../base/formatos.js';

/** What an office's records hold, by the names that people know. */

type Campos = readonly (readonly [chave: string, rotulo: string])[];

/** The fields of the form. */
export const CAMPOS_CORE: Readonly<Record<TipoDeRegistro, Campos>> = {
  processos: [
    ['numeroCNJ', 'Número CNJ'],
    ['cliente', 'Cliente'],
    ['area', 'Área jurídica'],
    ['tribunal', 'Tribunal'],
    ['responsavel', 'Responsável'],
    ['situacao', 'Situação'],
  ],
  clientes: [
    ['nomeCompleto', 'Nome ou razão social'],
    ['cpfCnpj', 'CPF ou CNPJ'],
    ['email', 'E-mail'],
    ['telefone', 'Telefone'],
    ['endereco', 'Endereço'],
  ],
  documentos: [
    ['processoCNJ', 'Número do processo'],
    ['tipo', 'Tipo do documento'],
    ['responsavel', 'Responsável'],
    ['observacoes', 'Observações'],
  ],
};

/** The fields of a record that came from somebody's own computer. */
export const DA_COPIA: Readonly<Record<TipoDeRegistro, Campos>> = {
  processos: [
    ['numero', 'Número CNJ'],
    ['cliente', 'Cliente'],
    ['cpfCnpj', 'CPF ou CNPJ'],
    ['area', 'Área jurídica'],
    ['juizo', 'Juízo'],
    ['responsavel', 'Responsável'],
    ['supervisor', 'Supervisor'],
    ['departamento', 'Departamento'],
    ['status', 'Situação'],
    ['abertura', 'Abertura'],
    ['valorCausa', 'Valor da causa'],
    ['riscoPerda', 'Risco de perda'],
    ['linkTribunal', 'Página no tribunal'],
    ['observacoes', 'Observações'],
  ],
  clientes: [
    ['documento', 'CPF ou CNPJ'],
    ['email', 'E-mail'],
    ['telefone', 'Telefone'],
    ['endereco', 'Endereço'],
    ['numero', 'Número'],
    ['complemento', 'Complemento'],
    ['bairro', 'Bairro'],
    ['cidade', 'Cidade'],
    ['uf', 'UF'],
    ['cep', 'CEP'],
    ['nacionalidade', 'Nacionalidade'],
    ['estadoCivil', 'Estado civil'],
    ['profissao', 'Profissão'],
    ['rg', 'RG'],
    ['representante', 'Representante legal'],
    ['observacoes', 'Observações'],
  ],
  documentos: [],
};

/** What the server's own form calls by another name than a desktop does. */
const NOMES_NA_COPIA: Readonly<Record<TipoDeRegistro, Readonly<Record<string, string>>>> = {
  processos: { numeroCNJ: 'numero', vara: 'juizo', situacao: 'status' },
  clientes: { nomeCompleto: 'nome', cpfCnpj: 'documento' },
  documentos: {},
};
const ENDERECO = ['endereco', 'numero', 'complemento', 'bairro', 'cidade', 'uf', 'cep'];

/** What a record says, by the names of the server's own form, also where it is a copy from a desktop. */
export function dadosDe(
  tipo: TipoDeRegistro,
  { origem, conteudo, dados }: RegistroEscritorio,
): Readonly<Record<string, string>> {
  if (!origem) return dados ?? {};
  const da = (chave: string) => (typeof conteudo?.[chave] === 'object' ? '' : comoTexto(conteudo?.[chave]));
  const copiados = Object.fromEntries(Object.keys(conteudo ?? {}).map((chave) => [chave, da(chave)]));
  for (const [nosso, deles] of Object.entries(NOMES_NA_COPIA[tipo])) copiados[nosso] = da(deles);
  if (tipo === 'clientes')
    copiados.endereco = enderecoEmLinha(Object.fromEntries(ENDERECO.map((chave) => [chave, da(chave)])));
  return copiados;
}

const ESCRITAS: Readonly<Record<string, (valor: unknown) => string>> = {
  numeroCNJ: (valor) => formatarCNJ(String(valor)),
  processoCNJ: (valor) => formatarCNJ(String(valor)),
  abertura: fmtDate,
  valorCausa: money,
  cpfCnpj: (valor) => fmtDocumento(String(valor)),
  documento: (valor) => fmtDocumento(String(valor)),
};

/** What is known of a record: the name of each field that holds something, and what it says. */
export function camposDe(tipo: TipoDeRegistro, { origem, conteudo, dados }: RegistroEscritorio): [string, string][] {
  const [campos, valores] = origem ? [DA_COPIA[tipo], conteudo ?? {}] : [CAMPOS_CORE[tipo], dados ?? {}];
  return campos
    .filter(([chave]) => valores[chave])
    .map(([chave, rotulo]) => [rotulo, (ESCRITAS[chave] ?? String)(valores[chave])]);
}

export const descricaoDe = ({ origem, descricao }: RegistroEscritorio): string =>
  origem ? 'Copiado de um computador' : descricao;
