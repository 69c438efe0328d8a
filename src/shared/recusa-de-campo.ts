import { comoRegistro } from './texto.js';

/** The field of a form that a refusal is about. It travels beside the sentence, and the form marks it. */
export interface CampoRecusado {
  campo: string;
  /** What is said under the field, where that isn't the sentence itself. */
  noCampo?: string;
}

export const recusaDe = (campo: string, mensagem: string, noCampo?: string): Error & CampoRecusado =>
  Object.assign(new Error(mensagem), { campo, ...(noCampo && { noCampo }) });

/** The fields of the office's forms, as a sentence names them. */
const NOMES: Readonly<Record<string, string>> = {
  bairro: 'o bairro',
  cep: 'o CEP',
  cidade: 'a cidade',
  cliente: 'o cliente',
  area: 'a área jurídica',
  complemento: 'o complemento',
  data: 'o prazo',
  descricao: 'a descrição',
  email: 'o e-mail',
  endereco: 'o endereço',
  enderecoPerfil: 'o endereço',
  estadoCivil: 'o estado civil',
  fim: 'o término',
  funcao: 'o cargo',
  inicio: 'o início',
  local: 'o local',
  nacionalidade: 'a nacionalidade',
  nome: 'o nome',
  nomePerfil: 'o seu nome',
  numero: 'o número',
  oab: 'a inscrição na OAB',
  observacoes: 'o campo de observações',
  orgaoEmissor: 'o órgão emissor',
  profissao: 'a profissão',
  representante: 'o nome do representante',
  responsavel: 'o responsável',
  resultado: 'o resultado',
  rg: 'o RG',
  telefone: 'o telefone',
  telefonePerfil: 'o telefone',
  tipo: 'o tipo',
  titulo: 'o título',
  uf: 'a UF',
  valor: 'o valor',
};
const nomeDo = (campo: string): string => (Object.hasOwn(NOMES, campo) && NOMES[campo]) || 'o campo';

export const campoVazio = (campo: string): Error => recusaDe(campo, `Preencha ${nomeDo(campo)}.`);

export function campoLongo(campo: string, limite: number): Error {
  const nome = nomeDo(campo);
  const caracteres = limite.toLocaleString('pt-BR');
  return recusaDe(campo, `${nome[0]!.toUpperCase()}${nome.slice(1)} passa de ${caracteres} caracteres.`);
}

export function campoRecusado(erro: unknown): CampoRecusado | undefined {
  const { campo, noCampo } = comoRegistro(erro) ?? {};
  return typeof campo === 'string' ? { campo, ...(typeof noCampo === 'string' && { noCampo }) } : undefined;
}
