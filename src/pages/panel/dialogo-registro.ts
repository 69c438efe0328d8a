import type { Cadastros, Departamento, LancamentoFinanceiro } from '../../shared/cadastros.js';
import type { Cliente } from '../../shared/clientes.js';
import { funcaoDeGestor } from '../../shared/equipe.js';
import type { Dados } from '../../shared/pedidos.js';
import { mensagemDe } from '../../shared/texto.js';
import { abrirDialogo } from '../base/dialogo.js';
import { el } from '../base/elementos.js';
import { esconderAviso, toast } from '../base/mensagens.js';
import {
  CAMPOS,
  type Controle,
  criarCampo,
  type Registros,
  rotular,
  valorDeNovo,
  valorGuardado,
} from './campos-registro.js';
import { estado } from './estado.js';
import { criarPrevia, ligarSituacao, prepararLancamento } from './formulario-financeiro.js';
import { cadastroRapido, listaDeGestores } from './gestores-departamento.js';
import { mudar } from './navegacao.js';

type Tipo = keyof Registros;
/** The fields of a record by their names, as the form gives them: the core checks each. */
type Valores = Readonly<Record<string, unknown>>;
type Controles = Record<string, Controle>;

const TITULOS: Readonly<Record<Tipo, string>> = {
  clientes: 'Clientes',
  prazos: 'Prazos e tarefas',
  colaboradores: 'Colaboradores',
  departamentos: 'Departamentos',
  financeiro: 'Financeiro',
};

/** Opens the dialog for a new record, or for `registro`: the stored one, or a copy with some fields changed. */
export function abrirModal<T extends Tipo>(tipo: T, registro?: Registros[T]): void {
  const antigo = registro as Valores | undefined;
  const grade = el('div', undefined, 'campos');
  const controles: Controles = {};
  for (const campo of CAMPOS[tipo]) {
    if (campo.so === (registro ? 'novo' : 'edicao')) continue;
    const valor = antigo ? valorGuardado(campo.chave, antigo) : valorDeNovo(tipo, campo.chave);
    const { controle, caixa } = criarCampo(campo, valor);
    controles[campo.chave] = controle;
    grade.append(caixa);
  }
  COMPLEMENTOS[tipo]?.(controles, antigo);
  Object.values(controles)[0]!.autofocus = true;

  const gerar = tipo === 'financeiro' && !registro;
  const fechar = abrirDialogo(`${registro ? 'Editar' : 'Novo'} · ${TITULOS[tipo]}`, grade, {
    rotulo: registro ? 'Salvar alterações' : gerar ? 'Gerar lançamentos' : 'Salvar',
    async acao() {
      const origem = estado.atual;
      const preenchido = Object.entries(controles).map(([chave, controle]) => [chave, valorDe(controle)]);
      // Fields that the form doesn't show go along as they are: the core takes an update as the whole record.
      const dados = preparar(tipo, { ...antigo, ...Object.fromEntries(preenchido) }, antigo);
      const salvo = await gravar(tipo, dados).catch((erro) => {
        if (tipo === 'clientes' && avisarDocumentoRepetido(controles, erro)) return undefined;
        throw new Error(`Erro: ${mensagemDe(erro)}`);
      });
      if (!salvo) return;
      fechar();
      // Whoever went on to another page meanwhile stays there.
      if (estado.atual === origem) {
        await mudar(tipo === 'prazos' && ['agenda', 'dashboard'].includes(origem) ? origem : tipo, salvo.id);
      }
      toast(gerar ? 'Parcelamento criado com sucesso.' : 'Registro salvo com sucesso.');
    },
  });
}

/** A list whose stored value is none of its options has no choice, and so gives empty text. */
const valorDe = (controle: Controle): string | string[] =>
  controle instanceof HTMLSelectElement && controle.multiple
    ? [...controle.selectedOptions].map(({ value }) => value)
    : controle.value;

/** What some kinds add to their fields. */
const COMPLEMENTOS: Partial<Record<Tipo, (controles: Controles, registro: Valores | undefined) => void>> = {
  clientes({ documento }) {
    const aviso = el('p', undefined, 'erro-campo');
    aviso.id = 'erroClienteDocumento';
    aviso.setAttribute('role', 'alert');
    documento!.setAttribute('aria-describedby', aviso.id);
    documento!.addEventListener('input', () => aviso.replaceChildren());
    documento!.after(aviso);
  },
  departamentos(controles, registro) {
    const departamento = registro as Departamento | undefined;
    const principal = controles.gestorId as HTMLSelectElement;
    const adicionais = listaDeGestores(departamento);
    controles.gestoresIds = adicionais;
    principal.parentElement!.after(
      cadastroRapido(departamento, principal, adicionais),
      rotular('Gestores adicionais (Ctrl + clique para vários)', 'gestoresIds', adicionais, true),
    );
  },
  financeiro({ tipo, situacao, valor, parcelas, vencimento, observacoes }, registro) {
    ligarSituacao(tipo as HTMLSelectElement, situacao as HTMLSelectElement);
    if (registro) return;
    const previa = criarPrevia(
      valor as HTMLInputElement,
      parcelas as HTMLSelectElement,
      vencimento as HTMLInputElement,
    );
    observacoes!.parentElement!.after(previa);
  },
};

const nomeDe = (lista: 'colaboradores' | 'departamentos', procurado: unknown): string =>
  estado.dados[lista].find(({ id }) => id === procurado)?.nome ?? '';

/** Makes the record of what the form holds, or refuses it with the sentence that the user reads. */
function preparar(tipo: Tipo, dados: Valores, antigo: Valores | undefined): Valores {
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
      return prepararLancamento(dados, antigo as LancamentoFinanceiro | undefined);
    default:
      return dados;
  }
}

/** Stores a record and answers it; of several instalments the first one. */
async function gravar(tipo: Tipo, dados: Valores): Promise<{ id: string } | undefined> {
  if (tipo === 'clientes') return vestorin.salvarCliente(dados as Dados<Cliente>);
  if (tipo === 'financeiro' && !dados.id) {
    return (await vestorin.salvarParcelamento(dados as Dados<LancamentoFinanceiro>))[0];
  }
  return vestorin.salvarRegistro(tipo, dados as Dados<Cadastros[typeof tipo]>);
}

/** Says beside the field that somebody else has this document; any other failure isn't its matter. */
function avisarDocumentoRepetido({ documento }: Controles, erro: unknown): boolean {
  if (!mensagemDe(erro).includes('CPF/CNPJ já cadastrado')) return false;
  esconderAviso();
  documento!.nextElementSibling!.textContent =
    'Este CPF/CNPJ já está cadastrado. Consulte o cadastro existente na aba Clientes.';
  documento!.focus();
  return true;
}
