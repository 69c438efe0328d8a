/*
 * Builds the card that lists the offices, and the dialogs for editing an office and its managers.
 * The reload function `ler` is made inside the card and handed down to the table and the form, so
 * that a saved office redraws the same list. The managers' dialog has a `ler` of its own, which
 * works in the same way for its items. Whoever lacks `gerencia` gets the plain list without
 * buttons.
 */
import type { DadosDoEscritorio, Escritorio, GestorDoEscritorio } from '../../shared/server/administracao.js';
import { type Campo, criarCampo } from '../base/campos.js';
import { abrirDialogo, confirmar } from '../base/dialogo.js';
import { btn, card, comDetalhe, el, selo, vazio } from '../base/elementos.js';
import { mostrarErrosNosCampos } from '../base/erros-de-campo.js';
import { erroDeDocumento, fmtDocumento, momento } from '../base/formatos.js';
import { abrirFormulario } from '../base/formulario.js';
import { emPalavras, tentar, toast } from '../base/mensagens.js';
import { acts, addTD, tab } from '../base/tabela.js';

/**
 * Serves both as the labels in the table and, through `Object.entries`, as the choices in the
 * form, in this order.
 */
const SITUACOES = { ativo: 'Ativo', suspenso: 'Suspenso', encerrado: 'Encerrado' } as const;

/**
 * The keys are those of an office: the form is filled from an `Escritorio` and its values go to
 * the service under the same names. Renaming one changes what is read and sent.
 */
const CAMPOS = [
  { chave: 'nome', rotulo: 'Nome do escritório', obrigatorio: true, minimo: 3, limite: 160, colunas: 12 },
  { chave: 'responsavel', rotulo: 'Responsável', obrigatorio: true, minimo: 3, limite: 130 },
  { chave: 'documento', rotulo: 'CPF ou CNPJ', tipo: 'documento', obrigatorio: true },
  { chave: 'email', rotulo: 'E-mail de contato', tipo: 'email', obrigatorio: true },
  { chave: 'status', rotulo: 'Situação', opcoes: () => Object.entries(SITUACOES) },
] as const satisfies readonly Campo[];

type Ler = () => Promise<void>;

/** The offices that the service keeps. Their lawsuits and clients are their members' alone. */
export async function cartaoDeEscritorios(gerencia: boolean): Promise<HTMLElement> {
  const lista = el('div', undefined, 'lista');
  const novo = btn('+ Novo escritório', () => editar(ler), 'primary');
  const quadro = card('Escritórios', ...(gerencia ? [novo] : []));
  // A failed query is shown in place of the list and not thrown, so the card is still returned and
  // a later reload can fill it.
  async function ler(): Promise<void> {
    try {
      const { escritorios } = await vestorin.adminEscritorios();
      const nenhum = 'Nenhum escritório ainda.';
      lista.replaceChildren(escritorios.length ? tabelaDe(escritorios, gerencia, ler) : vazio(nenhum));
    } catch (erro) {
      lista.replaceChildren(el('p', emPalavras(erro), 'faixa'));
    }
  }
  quadro.append(lista);
  await ler();
  return quadro;
}

const tabelaDe = (escritorios: readonly Escritorio[], gerencia: boolean, ler: Ler): HTMLElement =>
  tab(['Escritório', 'Responsável', 'Situação', ...(gerencia ? ['Ações'] : [])], escritorios, (linha, escritorio) => {
    const { nome, documento, responsavel, email, status } = escritorio;
    addTD(linha, comDetalhe(el('b', nome), fmtDocumento(documento)));
    addTD(linha, comDetalhe(responsavel, email));
    addTD(linha, selo(SITUACOES[status]));
    // Stops before the buttons, to match the header, which has no “Ações” column in this case.
    if (!gerencia) return;
    // `abrirGestores` queries the service before its dialog opens, so it needs `tentar` around it;
    // `editar` just opens a form.
    acts(linha, [
      ['Gerentes', () => tentar(() => abrirGestores(escritorio))],
      ['Editar', () => editar(ler, escritorio)],
    ]);
  });

/**
 * One form for both cases: without `escritorio` the fields start empty and the id sent is
 * undefined, which stands for a new office.
 */
function editar(ler: Ler, escritorio?: Escritorio): void {
  abrirFormulario(
    escritorio ? 'Editar escritório' : 'Novo escritório',
    CAMPOS,
    'Salvar',
    async (dados) => {
      const { escritorio: salvo } = await vestorin.adminSalvarEscritorio(dados as DadosDoEscritorio, escritorio?.id);
      // What follows a save is handed back as a function. A new office goes on to its managers
      // with `salvo`, the service's answer, because the id isn't among the form's values.
      return async () => {
        await ler();
        if (escritorio) return toast('Escritório salvo.');
        // Without a first manager nobody could ever get in.
        await abrirGestores(salvo);
      };
    },
    escritorio,
    { documento: erroDeDocumento },
  );
}

const COMO_ENTRAR =
  'Antes, a pessoa cria a conta dela no Vestorin, em “Criar minha conta”, com este e-mail. O da conta deste computador não serve. Depois ela inclui os colegas.';

async function abrirGestores({ id, nome }: Escritorio): Promise<void> {
  const lista = el('ul', undefined, 'linhas');
  // Unlike the card's reload, this one lets errors through to its caller. When the first load
  // fails, the dialog therefore never opens.
  async function ler(): Promise<void> {
    const { gestores } = await vestorin.adminGestores(id);
    lista.replaceChildren(...gestores.map((gestor) => comoItem(gestor, ler)));
    if (!gestores.length) lista.append(el('li', 'Nenhum gerente ainda: ninguém consegue entrar neste escritório.'));
  }
  await ler();
  const campos = el('div', undefined, 'campos');
  const [pessoa, email] = [
    criarCampo({ chave: 'nome', rotulo: 'Nome', obrigatorio: true, minimo: 3, limite: 120 }, ''),
    criarCampo({ chave: 'email', rotulo: 'E-mail da conta', tipo: 'email', obrigatorio: true }, ''),
  ];
  pessoa.controle.autofocus = true;
  campos.append(pessoa.caixa, email.caixa);
  const conteudo = el('div', undefined, 'area');
  conteudo.append(lista, el('p', COMO_ENTRAR, 'dica'), campos);
  abrirDialogo(`Gerentes de ${nome}`, conteudo, {
    rotulo: 'Incluir',
    async acao() {
      const { gestor } = await vestorin.adminIncluirGestor(id, {
        nome: pessoa.controle.value,
        email: email.controle.value.trim(),
      });
      // The order matters: the name comes last and keeps the focus, so the next person can be
      // typed at once. This runs after the service has accepted the manager; a refusal leaves both
      // fields as they were.
      for (const { controle } of [email, pessoa]) {
        controle.value = '';
        controle.focus();
      }
      await ler();
      toast(
        `${gestor.nome} já pode entrar. Pergunte a essa pessoa se a conta, criada em ${momento(gestor.contaCriadaEm)}, é mesmo dela.`,
      );
    },
  });
  // A control has no `form` until it stands inside one, so this must follow `abrirDialogo`.
  mostrarErrosNosCampos(pessoa.controle.form!);
}

/**
 * Managers who were switched off stay in the list, with a mark in place of the button. The `ler`
 * passed in rebuilds all items after a change, so an item never updates itself.
 */
function comoItem({ id, escritorioId, nome, email, ativo }: GestorDoEscritorio, ler: Ler): HTMLElement {
  const item = el('li', undefined, 'gestor');
  async function desativar(): Promise<void> {
    const pergunta = `Desligar ${nome}?`;
    if (!(await confirmar(pergunta, 'Desligar', 'danger'))) return;
    await vestorin.adminDesativarGestor(escritorioId, id);
    await ler();
  }
  item.append(comDetalhe(el('b', nome), email));
  item.append(ativo ? btn('Desligar', () => tentar(desativar), 'small danger') : selo('Desligado'));
  return item;
}
