/*
 * Builds the dialog that creates or edits a record of any type listed in CAMPOS and saves it.
 * Controls are made from the field list, extended per type by COMPLEMENTOS, and read back on save.
 * The values then pass through preparar, which completes or rejects them, and gravar, which picks
 * the call that stores them. After a successful save the dialog closes and the matching page is
 * shown at the saved record.
 */
import { funcaoDeGestor } from '../../shared/equipe.js';
import { mensagemDe } from '../../shared/texto.js';
import { abrirDialogo } from '../base/dialogo.js';
import { el } from '../base/elementos.js';
import { esconderAviso, toast } from '../base/mensagens.js';
import { CAMPOS, criarCampo, rotular, valorDeNovo, valorGuardado } from './campos-registro.js';
import { estado } from './estado.js';
import { criarPrevia, ligarSituacao, prepararLancamento } from './formulario-financeiro.js';
import { cadastroRapido, listaDeGestores } from './gestores-departamento.js';
import { mudar } from './navegacao.js';

const TITULOS = {
  clientes: 'Clientes',
  prazos: 'Prazos e tarefas',
  colaboradores: 'Colaboradores',
  departamentos: 'Departamentos',
  financeiro: 'Financeiro',
};
function abrirModal(tipo, registro) {
  const antigo = registro;
  const grade = el('div', void 0, 'campos');
  const controles = {};
  for (const campo of CAMPOS[tipo]) {
    // Fields marked "novo" are skipped when editing and fields marked "edicao" when creating.
    if (campo.so === (registro ? 'novo' : 'edicao')) continue;
    const valor = antigo ? valorGuardado(campo.chave, antigo) : valorDeNovo(tipo, campo.chave);
    const { controle, caixa } = criarCampo(campo, valor);
    controles[campo.chave] = controle;
    grade.append(caixa);
  }
  // This runs after the loop because the additions are placed next to controls that must already
  // sit in the grid.
  COMPLEMENTOS[tipo]?.(controles, antigo);
  Object.values(controles)[0].autofocus = true;
  const gerar = tipo === 'financeiro' && !registro;
  const fechar = abrirDialogo(`${registro ? 'Editar' : 'Novo'} · ${TITULOS[tipo]}`, grade, {
    rotulo: registro ? 'Salvar alterações' : gerar ? 'Gerar lançamentos' : 'Salvar',
    async acao() {
      const origem = estado.atual;
      const preenchido = Object.entries(controles).map(([chave, controle]) => [chave, valorDe(controle)]);
      // Form values are laid over the old record, so properties without a control, such as its id,
      // survive the edit.
      const dados = preparar(tipo, { ...antigo, ...Object.fromEntries(preenchido) }, antigo);
      const salvo = await gravar(tipo, dados).catch((erro) => {
        // A repeated document is reported beside its field. The undefined result then stops the
        // save before fechar, so what was typed is kept.
        if (tipo === 'clientes' && avisarDocumentoRepetido(controles, erro)) return void 0;
        throw new Error(`Erro: ${mensagemDe(erro)}`);
      });
      if (!salvo) return;
      fechar();
      // If the user has moved to another page while the save was running, they are not pulled
      // back.
      if (estado.atual === origem) {
        // A deadline saved from the agenda or the dashboard returns there; any other save goes to
        // the page of its own type.
        await mudar(tipo === 'prazos' && ['agenda', 'dashboard'].includes(origem) ? origem : tipo, salvo.id);
      }
      toast(gerar ? 'Parcelamento criado com sucesso.' : 'Registro salvo com sucesso.');
    },
  });
}
/**
 * The value of a multiple select holds just the first chosen option, so the selected ones are
 * collected into an array.
 */
const valorDe = (controle) =>
  controle instanceof HTMLSelectElement && controle.multiple
    ? [...controle.selectedOptions].map(({ value }) => value)
    : controle.value;
const COMPLEMENTOS = {
  clientes({ documento }) {
    const aviso = el('p', void 0, 'erro-campo');
    aviso.id = 'erroClienteDocumento';
    aviso.setAttribute('role', 'alert');
    documento.setAttribute('aria-describedby', aviso.id);
    documento.addEventListener('input', () => aviso.replaceChildren());
    documento.after(aviso);
  },
  departamentos(controles, registro) {
    const departamento = registro;
    const principal = controles.gestorId;
    const adicionais = listaDeGestores(departamento);
    // Adding the list to controles is what makes the save read it along with the other fields.
    controles.gestoresIds = adicionais;
    principal.parentElement.after(
      cadastroRapido(departamento, principal, adicionais),
      rotular('Gestores adicionais (Ctrl + clique para vários)', 'gestoresIds', adicionais, true),
    );
  },
  financeiro({ tipo, situacao, valor, parcelas, vencimento, observacoes }, registro) {
    ligarSituacao(tipo, situacao);
    if (registro) return;
    const previa = criarPrevia(valor, parcelas, vencimento);
    observacoes.parentElement.after(previa);
  },
};
/**
 * An id that matches nobody gives an empty name, so clearing the choice also clears the name
 * stored beside it.
 */
const nomeDe = (lista, procurado) => estado.dados[lista].find(({ id }) => id === procurado)?.nome ?? '';
function preparar(tipo, dados, antigo) {
  switch (tipo) {
    case 'prazos':
      return { ...dados, responsavel: nomeDe('colaboradores', dados.responsavelId) };
    case 'departamentos':
      return { ...dados, responsavel: nomeDe('colaboradores', dados.gestorId) };
    case 'colaboradores':
      if (funcaoDeGestor(String(dados.funcao)) && !dados.departamentoId) {
        throw new Error('Selecione o departamento do gestor antes de salvar.');
      }
      return { ...dados, departamento: nomeDe('departamentos', dados.departamentoId) };
    case 'financeiro':
      return prepararLancamento(dados, antigo);
    default:
      return dados;
  }
}
async function gravar(tipo, dados) {
  if (tipo === 'clientes') return vestorin.salvarCliente(dados);
  if (tipo === 'financeiro' && !dados.id) {
    // A new entry may become several instalments; the first stands for them all when the page is
    // shown afterwards.
    return (await vestorin.salvarParcelamento(dados))[0];
  }
  return vestorin.salvarRegistro(tipo, dados);
}
function avisarDocumentoRepetido({ documento }, erro) {
  // The case is recognised by the wording of the error, so this text must stay equal to the one
  // raised on saving.
  if (!mensagemDe(erro).includes('CPF/CNPJ já cadastrado')) return false;
  esconderAviso();
  // The sibling is the alert paragraph that COMPLEMENTOS.clientes put right after the field.
  documento.nextElementSibling.textContent =
    'Este CPF/CNPJ já está cadastrado. Consulte o cadastro existente na aba Clientes.';
  documento.focus();
  return true;
}

export { abrirModal };
