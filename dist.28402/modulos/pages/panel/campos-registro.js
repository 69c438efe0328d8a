/*
 * Describes the fields of each record form as data and builds the matching controls. CAMPOS lists
 * the fields per category, and criarCampo turns one entry plus a value into a labelled control.
 * That value can come from valorGuardado for an existing record or from valorDeNovo for a new one.
 * Option lists are functions over the shared estado, so they reflect its data at the moment a
 * field is built.
 */
import { comoTexto } from '../../shared/texto.js';
import { el, selectOptions } from '../base/elementos.js';
import { money, norm, rotulo } from '../base/formatos.js';
import { mascaraMoeda } from '../base/mascara-moeda.js';
import { AREAS } from './areas-juridicas.js';
import { estado } from './estado.js';
import { criarAreaInput } from './sugestoes-area.js';

/**
 * Gives each word as both value and label, wrapped in a function because criarCampo calls opcoes.
 */
const palavras =
  (...todas) =>
  () =>
    todas.map((palavra) => [palavra, palavra]);
const opcaoDeProcesso = (processo) => [processo.id, `${rotulo(processo)} · ${processo.cliente}`];
/**
 * The empty value comes first, so a record with no process selects that entry.
 */
const processos = () => [['', 'Administrativo / sem processo'], ...estado.dados.processos.map(opcaoDeProcesso)];
const pessoas = () => [['', 'Nenhum / não definido'], ...estado.dados.colaboradores.map(({ id, nome }) => [id, nome])];
const departamentos = () => [['', 'Selecione'], ...estado.dados.departamentos.map(({ id, nome }) => [id, nome])];
/**
 * Index 0 gives 2x and index 22 gives 24x, so with the single payment the choices run from 1 to
 * 24.
 */
const parcelas = () => [
  [1, 'À vista (1x)'],
  ...Array.from({ length: 23 }, (_, indice) => [indice + 2, `Parcelado em ${indice + 2}x`]),
];
/**
 * Order within a list is the order of its entries. The types paragrafo, moeda and area have their
 * own handling in criarEntrada or criarCampo, while other types become the input's type. When
 * opcoes is present the control is a select and tipo does not shape it. The key vencimento appears
 * twice, told apart by so; drawing both in one form would give two controls the id c-vencimento.
 */
const CAMPOS = {
  clientes: [
    { chave: 'nome', rotulo: 'Nome completo / Razão social', obrigatorio: true, largo: true },
    { chave: 'documento', rotulo: 'CPF / CNPJ' },
    { chave: 'email', rotulo: 'E-mail', tipo: 'email' },
    { chave: 'telefone', rotulo: 'Telefone', tipo: 'tel' },
    { chave: 'nacionalidade', rotulo: 'Nacionalidade' },
    { chave: 'estadoCivil', rotulo: 'Estado civil' },
    { chave: 'profissao', rotulo: 'Profissão' },
    { chave: 'rg', rotulo: 'RG / Documento de identidade' },
    { chave: 'orgaoEmissor', rotulo: 'Órgão emissor' },
    { chave: 'representante', rotulo: 'Representante legal (PJ)' },
    { chave: 'representanteCargo', rotulo: 'Cargo do representante' },
    { chave: 'representanteCpf', rotulo: 'CPF do representante' },
    { chave: 'representanteRg', rotulo: 'RG do representante' },
    { chave: 'representantePoderes', rotulo: 'Poderes do representante', tipo: 'paragrafo' },
    { chave: 'cep', rotulo: 'CEP' },
    { chave: 'endereco', rotulo: 'Endereço' },
    { chave: 'numero', rotulo: 'Número' },
    { chave: 'complemento', rotulo: 'Complemento' },
    { chave: 'bairro', rotulo: 'Bairro' },
    { chave: 'cidade', rotulo: 'Cidade' },
    { chave: 'uf', rotulo: 'UF' },
    { chave: 'observacoes', rotulo: 'Observações', tipo: 'paragrafo' },
  ],
  prazos: [
    { chave: 'titulo', rotulo: 'Título', obrigatorio: true, largo: true },
    { chave: 'processoId', rotulo: 'Processo vinculado', opcoes: processos },
    { chave: 'responsavelId', rotulo: 'Colaborador responsável', opcoes: pessoas },
    { chave: 'data', rotulo: 'Data do prazo', tipo: 'date', obrigatorio: true },
    { chave: 'hora', rotulo: 'Hora', tipo: 'time' },
    { chave: 'status', rotulo: 'Situação', opcoes: palavras('Aberto', 'Em andamento', 'Concluído', 'Cancelado') },
    { chave: 'prioridade', rotulo: 'Prioridade', opcoes: palavras('Normal', 'Alta', 'Urgente') },
    { chave: 'descricao', rotulo: 'Observações', tipo: 'paragrafo' },
  ],
  colaboradores: [
    { chave: 'nome', rotulo: 'Nome completo', obrigatorio: true, largo: true },
    { chave: 'email', rotulo: 'E-mail profissional', tipo: 'email' },
    { chave: 'funcao', rotulo: 'Cargo / função' },
    { chave: 'departamentoId', rotulo: 'Departamento', opcoes: departamentos },
    { chave: 'telefone', rotulo: 'Telefone', tipo: 'tel' },
    { chave: 'status', rotulo: 'Situação', opcoes: palavras('Ativo', 'Inativo') },
    { chave: 'observacoes', rotulo: 'Observações', tipo: 'paragrafo' },
  ],
  departamentos: [
    { chave: 'nome', rotulo: 'Área jurídica / Nome do departamento', tipo: 'area', obrigatorio: true, largo: true },
    { chave: 'gestorId', rotulo: 'Gestor / responsável', opcoes: pessoas, largo: true },
    { chave: 'descricao', rotulo: 'Descrição', tipo: 'paragrafo' },
  ],
  financeiro: [
    { chave: 'descricao', rotulo: 'Descrição do lançamento', obrigatorio: true, largo: true },
    { chave: 'tipo', rotulo: 'Tipo', opcoes: palavras('Receita', 'Despesa'), obrigatorio: true },
    { chave: 'valor', rotulo: 'Valor total (R$)', tipo: 'moeda', obrigatorio: true },
    { chave: 'parcelas', rotulo: 'Forma de pagamento / recebimento', opcoes: parcelas, so: 'novo' },
    { chave: 'vencimento', rotulo: 'Primeiro vencimento', tipo: 'date', obrigatorio: true, so: 'novo' },
    { chave: 'vencimento', rotulo: 'Vencimento', tipo: 'date', obrigatorio: true, so: 'edicao' },
    { chave: 'situacao', rotulo: 'Situação', opcoes: palavras('Pendente', 'Recebido', 'Pago', 'Cancelado') },
    { chave: 'processoId', rotulo: 'Processo vinculado', opcoes: processos },
    { chave: 'observacoes', rotulo: 'Observações', tipo: 'paragrafo' },
  ],
};
function criarCampo(campo, valor) {
  const { chave, tipo, opcoes, obrigatorio, largo } = campo;
  // A new record passes undefined, which leaves the first option selected, such as Aberto or
  // Normal.
  const controle = opcoes ? selectOptions(el('select'), opcoes(), valor) : criarEntrada(tipo, valor);
  controle.required = Boolean(obrigatorio);
  const caixa = rotular(campo.rotulo, chave, controle, largo || tipo === 'paragrafo');
  // The input stays free text; the suggestions are attached beside it.
  if (tipo === 'area') caixa.append(criarAreaInput(controle, AREAS));
  return { controle, caixa };
}
function rotular(rotulo2, chave, controle, largo = false) {
  // The id ties the label to the control and derives from the key, so a key may appear once per
  // page.
  controle.id = `c-${chave}`;
  controle.name = chave;
  const nome = el('label', rotulo2);
  nome.htmlFor = controle.id;
  const caixa = el('div', void 0, largo ? 'campo largo' : 'campo');
  caixa.append(nome, controle);
  return caixa;
}
function criarEntrada(tipo, valor) {
  if (tipo === 'paragrafo') {
    const paragrafo = el('textarea');
    paragrafo.rows = 3;
    paragrafo.value = comoTexto(valor);
    return paragrafo;
  }
  const entrada = el('input');
  if (tipo === 'moeda') {
    mascaraMoeda(entrada);
    // A stored 0 opens as an empty field, like a missing value.
    entrada.value = valor ? money(valor) : '';
    // Returns before type is set: the input stays a text field, which the mask needs to position
    // the cursor.
    return entrada;
  }
  // The type area is a marker of this module, not an HTML input type.
  if (tipo && tipo !== 'area') entrada.type = tipo;
  // Limits the year to four digits, which the date pattern in fmtDate also expects.
  if (tipo === 'date') entrada.max = '9999-12-31';
  entrada.value = comoTexto(valor);
  return entrada;
}
/**
 * Maps an id field to the list it points into and to the record field that may hold just a name.
 */
const PELO_NOME = {
  responsavelId: ['colaboradores', 'responsavel'],
  gestorId: ['colaboradores', 'responsavel'],
  departamentoId: ['departamentos', 'departamento'],
};
/**
 * Links records that carry a name but no id. With gestorId empty and responsavel set to Ana, the
 * colaborador whose normalised name equals Ana's supplies the id. If names repeat, the first in
 * the list wins. A filled id skips the lookup, and a null one comes back as undefined.
 */
function valorGuardado(chave, registro) {
  const [lista, campo] = PELO_NOME[chave] ?? [];
  const nome = lista && campo && !registro[chave] && norm(registro[campo]);
  const vinculado = nome ? estado.dados[lista].find((item) => norm(item.nome) === nome)?.id : void 0;
  return vinculado ?? registro[chave] ?? void 0;
}
/**
 * Prefills the process alone. A financial entry takes the process chosen in the financial screen;
 * when that is empty or administrativo, it falls back to the general escopo, as other categories
 * do.
 */
function valorDeNovo(categoria, chave) {
  const { financeiroEscopo, escopo } = estado;
  if (chave !== 'processoId') return void 0;
  return (categoria === 'financeiro' && financeiroEscopo !== 'administrativo' && financeiroEscopo) || escopo;
}

export { CAMPOS, criarCampo, rotular, valorDeNovo, valorGuardado };
