/*
 * Builds the card that turns lawsuits found by a search into records of the office. It loads
 * clients, lawsuits and possible responsible people together, leaves out the lawsuits already on
 * record, and offers one set of fields for all the rest. Saving checks the fields, settles who is
 * responsible, and then stores the lawsuits one by one, gathering refusals instead of stopping. A
 * set of saved numbers lives as long as the card, so pressing the button again takes up only what
 * is still left.
 */
import { hoje } from '../../../shared/datas.js';
import { daOrigem } from '../../../shared/research/instancia.js';
import type { ProcessoConsolidado } from '../../../shared/research/pesquisa.js';
import { nomeSemTitulo } from '../../../shared/store/equipe.js';
import type { Processo } from '../../../shared/store/processos.js';
import { somenteDigitos } from '../../../shared/texto.js';
import { rotular } from '../../base/campos.js';
import { btn, caixaDeMarcar, card, el, selectOptions } from '../../base/elementos.js';
import { plural } from '../../base/formatos.js';
import { emPalavras, ocupar, tentar, toast } from '../../base/mensagens.js';
import { criarAreaInput } from '../../base/sugestoes.js';
import { departamentoDo } from '../../lawsuit/departamento-do-responsavel.js';
import { cadastrarColaborador } from '../../lawsuit/novo-colaborador.js';
import { AREAS_JURIDICAS } from '../../panel/cadastros/areas-juridicas.js';
import { clientes as opcoesDeClientes } from '../../panel/opcoes-do-escritorio.js';
import { partesEmOrdem } from '../resultado/resultado-processos.js';
import { juntar } from '../textos.js';
import { nomesDasPartes } from './nomes-das-partes.js';
import { cadastrarCliente } from './novo-cliente.js';

/** Stands in the list for the owner while he isn't one of the collaborators. */
const DONO = 'dono';

/** The people who may answer for a lawsuit, the owner chosen. */
async function criarListaDeResponsaveis() {
  const [cadastrados, departamentos, { colaboradorId, nomePerfil }] = await Promise.all([
    vestorin.listarRegistros('colaboradores'),
    vestorin.listarRegistros('departamentos'),
    vestorin.obterConfiguracao(),
  ]);
  let colaboradores = cadastrados;
  const ativos = colaboradores.filter(({ status }) => status !== 'Inativo');
  // Inactive collaborators count here too: an owner who is on record under his name, with or
  // without a title, must not be offered a second time as somebody new.
  const conhecido =
    colaboradorId || colaboradores.some(({ nome }) => nomeSemTitulo(nome) === nomeSemTitulo(nomePerfil));
  const dono = conhecido ? '' : nomePerfil;
  const lista = selectOptions(el('select'), [
    ['', 'Escolha'],
    ...ativos.map(({ id, nome }) => [id, nome] as const),
    ...(dono ? [[DONO, dono] as const] : []),
  ]);
  // Chosen beforehand is the configured collaborator if he is active, otherwise the owner's own
  // entry if there is one, otherwise the empty "Escolha".
  lista.value = ativos.some(({ id }) => id === colaboradorId) ? colaboradorId : dono && DONO;

  /** An office whose owner gave no name has nobody to choose. */
  const cadastrar = btn('+ Cadastrar colaborador', () =>
    tentar(async () => {
      const novo = await cadastrarColaborador();
      if (!novo) return;
      colaboradores = [...colaboradores, novo];
      // The two true arguments make the new option both the default and the current choice.
      lista.add(new Option(novo.nome, novo.id, true, true));
      lista.focus();
    }),
  );
  // "Escolha" is always there, so a length of 1 means that the list names nobody.
  cadastrar.hidden = lista.length > 1;

  /** With his first lawsuit the owner becomes a collaborator. */
  async function ler() {
    const [escolhido] = lista.selectedOptions;
    if (escolhido?.value === DONO) {
      // The new id takes the place of DONO in the option itself. lista.value below then gives a
      // real id, and another attempt after a refused lawsuit doesn't register the owner twice.
      escolhido.value = (await vestorin.salvarRegistro('colaboradores', { nome: dono, status: 'Ativo' })).id;
    }
    const pessoa = colaboradores.find(({ id }) => id === lista.value);
    const responsavel = escolhido?.text ?? '';
    return { responsavelId: lista.value, responsavel, ...departamentoDo(pessoa, departamentos, colaboradores) };
  }
  return { lista, cadastrar, ler };
}

/** A card that makes lawsuits of the office out of those that a search found. */
export function cartaoDeCadastro(selecionados: readonly ProcessoConsolidado[], aoSalvar: () => void): HTMLElement {
  // The button's callback may name cartao before it is assigned, since it runs only on a click.
  const cartao = card(
    'Cadastrar processos',
    btn('Fechar', () => cartao.remove()),
  );
  const estado = el('p', 'Carregando…', 'dica');
  estado.setAttribute('role', 'status');
  cartao.append(estado);

  async function preparar(): Promise<void> {
    const [cadastrados, processos, responsavel] = await Promise.all([
      vestorin.listarClientes(),
      vestorin.listarProcessos(),
      criarListaDeResponsaveis(),
    ]);
    // Stored numbers are reduced to digits because they may carry punctuation; the comparison
    // relies on the search giving its numero as bare digits. Of 5 chosen with 2 on record, novos
    // keeps 3 and existentes is 2.
    const conhecidos = new Set(processos.map(({ numero }) => somenteDigitos(numero)));
    const novos = selecionados.filter(({ numero }) => !conhecidos.has(numero));
    const existentes = selecionados.length - novos.length;
    const quantos = [
      ...(novos.length ? [plural(novos.length, 'novo', 'novos')] : []),
      ...(existentes ? [plural(existentes, 'já cadastrado', 'já cadastrados')] : []),
    ];
    estado.textContent = `${quantos.join('; ')}.`;
    // With nothing new the card ends here, as a status line and its close button.
    if (!novos.length) return;

    let clientes = cadastrados;
    const cliente = el('select');
    // Rebuilds the whole list, so a choice survives only if its id is passed in; without one the
    // selection returns to "Escolha".
    const oferecerClientes = (escolhido = '') => {
      cliente.replaceChildren();
      selectOptions(cliente, opcoesDeClientes(clientes, 'Escolha'), escolhido);
    };
    oferecerClientes();
    const partes = nomesDasPartes(novos);
    const novoCliente = btn('+ Novo cliente', () =>
      cadastrarCliente(partes, (salvo) => {
        // Any entry with the same id is taken out first, so a client that was already in the list
        // is replaced and not doubled.
        clientes = [...clientes.filter(({ id }) => id !== salvo.id), salvo];
        oferecerClientes(salvo.id);
        cliente.focus();
      }),
    );
    const area = el('input');
    area.placeholder = 'Escolha ou digite';
    const { caixa: monitorar, rotulo: marcar } = caixaDeMarcar('Avisar das movimentações destes processos');
    const campos = el('div', undefined, 'campos');
    campos.append(
      rotular('Cliente', 'cliente', cliente, 4),
      rotular('Área jurídica', 'area', area, 4),
      rotular('Responsável', 'responsavel', responsavel.lista, 4),
    );
    // after() does nothing to an element without a parent, so these buttons can be placed only
    // once rotular has wrapped the controls. The same holds for parentElement below.
    cliente.after(novoCliente);
    responsavel.lista.after(responsavel.cadastrar);
    area.parentElement!.append(criarAreaInput(area, AREAS_JURIDICAS));
    const lista = el('ul', undefined, 'linhas');
    lista.append(
      ...novos.map((processo) =>
        el('li', juntar([processo.numeroFormatado, partesDe(processo), processo.classe, juizoDe(processo)])),
      ),
    );

    // Kept outside salvar so that it outlasts one click. If 1 of 3 is refused, it holds 2, the
    // fields stay open, and the next click sends only the third.
    const salvos = new Set<string>();
    const confirmar = btn('Salvar', () => ocupar(confirmar, salvar), 'primary');
    async function salvar(): Promise<void> {
      const escolhido = clientes.find(({ id }) => id === cliente.value);
      if (responsavel.lista.length === 1) return toast('Cadastre quem responde pelo processo.', true);
      if (!escolhido || !area.value.trim() || !responsavel.lista.value) {
        return toast('Escolha o cliente, a área e o responsável.', true);
      }
      // The checks come before this point because ler may register the owner as a collaborator,
      // which an incomplete form must not cause.
      const dados = {
        ...(await responsavel.ler()),
        area: area.value.trim(),
        clienteId: escolhido.id,
        cliente: escolhido.nome,
        status: 'Em acompanhamento',
        abertura: hoje(),
      };
      const { monitorados, falhas } = await cadastrar(novos, dados, salvos, monitorar.checked);
      // All of the office's lawsuits are followed; only alerts have to be asked for.
      const comAviso = monitorar.checked ? `, ${plural(monitorados, 'monitorado', 'monitorados')}` : '';
      const resultado = `${plural(salvos.size, 'processo cadastrado', 'processos cadastrados')}${comAviso}.`;
      estado.textContent = [resultado, falhas.join(' · ')].join(' ').trim();
      // What is done needs no fields any more.
      for (const parte of [campos, marcar, confirmar]) parte.hidden = salvos.size === novos.length;
      // Called even when some or all were refused; whoever passes it can't take it as a sign that
      // everything was saved.
      aoSalvar();
    }
    cartao.append(campos, marcar, lista, confirmar);
    cliente.focus();
  }
  // The card is already on its way to the caller, so a failed load is told in the status line in
  // place of "Carregando…".
  preparar().catch((erro) => {
    estado.textContent = emPalavras(erro);
  });
  return cartao;
}

/** Whoever registers several for one client sees whose they are. */
const partesDe = (processo: ProcessoConsolidado): string => partesEmOrdem(nomesDasPartes([processo]), '');

/** Where petitions go: nothing where only the court of an appeal is known. */
const juizoDe = (processo: ProcessoConsolidado): string =>
  daOrigem(processo.numero, { classe: processo.classe, orgao: processo.orgao }) ? processo.orgao : '';

/** Saves one after another, so that one that is refused doesn't keep the others out. */
async function cadastrar(
  novos: readonly ProcessoConsolidado[],
  dados: Partial<Processo>,
  salvos: Set<string>,
  monitorar: boolean,
): Promise<{ monitorados: number; falhas: string[] }> {
  const falhas: string[] = [];
  let monitorados = 0;
  for (const processo of novos.filter((um) => !salvos.has(um.numero))) {
    const { numero, numeroFormatado } = processo;
    // Tells the catch how far this lawsuit got. Empty means that saving itself failed, and the
    // message starts with the number; filled, it says that the record exists and only the
    // monitoring is missing.
    let antes = '';
    try {
      await vestorin.salvarProcesso({ ...dados, numero, juizo: juizoDe(processo) });
      // Noted before monitoring is tried, so that a failure there can't lead to the same lawsuit
      // being saved again on the next click.
      salvos.add(numero);
      if (!monitorar) continue;
      antes = 'Cadastrado, mas não monitorado: ';
      await vestorin.bancoMonitorar(numero, true);
      monitorados++;
    } catch (erro) {
      falhas.push(`${antes}${numeroFormatado}${antes ? ' —' : ':'} ${emPalavras(erro)}`);
    }
  }
  return { monitorados, falhas };
}
