/*
 * Describes the form of a client to the record dialog, from the fields and their checks to the
 * calls that save and delete it through the core. It also ties refusals of the core to the fields
 * they concern, so that a message can stand where the user has to correct something.
 */
import type { Cliente } from '../../shared/clientes.js';
import { erroDeDocumento } from '../base/formatos.js';
import type { TipoDeRegistro } from './dialogo-registro.js';

/**
 * The order of the fields is the order of the form, and `grupo` stands on the first field of a
 * section; moving that field moves the heading with it. The widths in a row add up to 12, as in 8
 * + 4 for name and document. The two document fields have no `limite` but a rule under `regras`,
 * keyed by the same `chave`.
 */
export const CLIENTE: TipoDeRegistro<Cliente> = {
  titulos: { novo: 'Novo cliente', edicao: 'Editar cliente' },
  campos: [
    { chave: 'nome', rotulo: 'Nome completo / Razão social', obrigatorio: true, colunas: 8, limite: 200 },
    { chave: 'documento', rotulo: 'CPF / CNPJ', tipo: 'documento', colunas: 4 },
    { chave: 'email', rotulo: 'E-mail', tipo: 'email', colunas: 8, limite: 300 },
    { chave: 'telefone', rotulo: 'Telefone', tipo: 'tel', colunas: 4, limite: 300 },

    { grupo: 'Qualificação', chave: 'nacionalidade', rotulo: 'Nacionalidade', colunas: 4, limite: 300 },
    { chave: 'estadoCivil', rotulo: 'Estado civil', colunas: 4, limite: 300 },
    { chave: 'profissao', rotulo: 'Profissão', colunas: 4, limite: 300 },
    { chave: 'rg', rotulo: 'RG / Documento de identidade', colunas: 8, limite: 300 },
    { chave: 'orgaoEmissor', rotulo: 'Órgão emissor', colunas: 4, limite: 300 },

    { grupo: 'Endereço', chave: 'cep', rotulo: 'CEP', colunas: 3, limite: 300 },
    { chave: 'endereco', rotulo: 'Endereço', colunas: 7, limite: 300 },
    { chave: 'numero', rotulo: 'Número', colunas: 2, limite: 300 },
    { chave: 'complemento', rotulo: 'Complemento', colunas: 3, limite: 300 },
    { chave: 'bairro', rotulo: 'Bairro', colunas: 3, limite: 300 },
    { chave: 'cidade', rotulo: 'Cidade', colunas: 4, limite: 300 },
    { chave: 'uf', rotulo: 'UF', colunas: 2, limite: 300 },

    {
      grupo: 'Representante legal (pessoa jurídica)',
      chave: 'representante',
      rotulo: 'Representante legal (PJ)',
      colunas: 8,
      limite: 300,
    },
    { chave: 'representanteCargo', rotulo: 'Cargo do representante', colunas: 4, limite: 300 },
    { chave: 'representanteCpf', rotulo: 'CPF do representante', tipo: 'documento', colunas: 6 },
    { chave: 'representanteRg', rotulo: 'RG do representante', colunas: 6, limite: 300 },
    { chave: 'representantePoderes', rotulo: 'Poderes do representante', tipo: 'paragrafo', limite: 300 },

    { grupo: 'Anotações', chave: 'observacoes', rotulo: 'Observações', tipo: 'paragrafo', limite: 2000 },
  ],
  regras: { documento: erroDeDocumento, representanteCpf: erroDeDocumento },
  // In `recusas` below, an entry pairs a piece of a message with the key of a field, and a third
  // text replaces the message. The narrow 'já cadastrado' stands ahead of the wider 'CPF/CNPJ';
  // keep special entries before general ones when adding more.
  gravar: (dados) => vestorin.salvarCliente(dados),
  recusas: [
    ['já cadastrado', 'documento', 'Este CPF/CNPJ já está cadastrado. Consulte o cadastro existente na aba Clientes.'],
    ['CPF/CNPJ', 'documento'],
    ['E-mail', 'email'],
    ['nome', 'nome'],
  ],
  chamar: ({ nome }) => `o cliente ${nome}`,
  apagar: (id) => vestorin.excluirCliente(id),
};
