import type { ProcessoConsolidado } from '../../../shared/research/pesquisa.js';
import type { Processo } from '../../../shared/store/processos.js';
import { somenteDigitos } from '../../../shared/texto.js';
import { btn, caixaDeMarcar, card, el, selectOptions } from '../../base/elementos.js';
import { plural } from '../../base/formatos.js';
import { emPalavras, ocupar, toast } from '../../base/mensagens.js';
import { clientes as opcoesDeClientes } from '../../panel/opcoes-do-escritorio.js';

function campoDeTexto(rotulo: string): HTMLInputElement {
  const campo = el('input');
  campo.placeholder = rotulo;
  campo.setAttribute('aria-label', rotulo);
  return campo;
}

/** A card that makes lawsuits of the office out of those that a search found. */
export function cartaoDeCadastro(selecionados: readonly ProcessoConsolidado[], aoSalvar: () => void): HTMLElement {
  const cartao = card(
    'Cadastrar processos',
    btn('Fechar', () => cartao.remove()),
  );
  const estado = el('p', 'Carregando…', 'dica');
  estado.setAttribute('role', 'status');
  cartao.append(estado);

  async function preparar(): Promise<void> {
    const [clientes, processos] = await Promise.all([vestorin.listarClientes(), vestorin.listarProcessos()]);
    const cadastrados = new Set(processos.map(({ numero }) => somenteDigitos(numero)));
    const novos = selecionados.filter(({ numero }) => !cadastrados.has(numero));
    const existentes = selecionados.length - novos.length;
    estado.textContent = `${plural(novos.length, 'novo', 'novos')}; ${plural(existentes, 'já cadastrado', 'já cadastrados')}.`;
    if (!novos.length) return;

    const cliente = selectOptions(el('select'), opcoesDeClientes(clientes, 'Selecione o cliente'));
    cliente.setAttribute('aria-label', 'Cliente dos processos');
    const area = campoDeTexto('Área jurídica');
    const responsavel = campoDeTexto('Responsável');
    const { caixa: monitorar, rotulo: marcar } = caixaDeMarcar('Avisar das movimentações destes processos');
    const campos = el('div', undefined, 'toolbar');
    campos.append(cliente, area, responsavel);
    const lista = el('ul', undefined, 'linhas');
    lista.append(
      ...novos.map(({ numeroFormatado, classe, orgao }) =>
        el('li', [numeroFormatado, classe, orgao].filter(Boolean).join(' · ')),
      ),
    );

    const salvos = new Set<string>();
    const confirmar = btn('Salvar', () => ocupar(confirmar, salvar), 'primary');
    async function salvar(): Promise<void> {
      const escolhido = clientes.find(({ id }) => id === cliente.value);
      const comuns = { area: area.value.trim(), responsavel: responsavel.value.trim() };
      if (!escolhido || !comuns.area || !comuns.responsavel) {
        return toast('Escolha o cliente, a área e o responsável.', true);
      }
      const dados = { ...comuns, clienteId: escolhido.id, cliente: escolhido.nome };
      const { monitorados, falhas } = await cadastrar(novos, dados, salvos, monitorar.checked);
      const resultado = `${plural(salvos.size, 'processo cadastrado', 'processos cadastrados')}, ${plural(monitorados, 'monitorado', 'monitorados')}.`;
      estado.textContent = [resultado, falhas.join(' · ')].join(' ').trim();
      confirmar.hidden = salvos.size === novos.length;
      aoSalvar();
    }
    cartao.append(campos, marcar, lista, confirmar);
    cliente.focus();
  }
  preparar().catch((erro) => {
    estado.textContent = emPalavras(erro);
  });
  return cartao;
}

/** Saves one after another, so that one that is refused doesn't keep the others out. */
async function cadastrar(
  novos: readonly ProcessoConsolidado[],
  dados: Partial<Processo>,
  salvos: Set<string>,
  monitorar: boolean,
): Promise<{ monitorados: number; falhas: string[] }> {
  const falhas: string[] = [];
  let monitorados = 0;
  for (const { numero, numeroFormatado, orgao } of novos.filter((um) => !salvos.has(um.numero))) {
    let antes = '';
    try {
      await vestorin.salvarProcesso({ ...dados, numero, juizo: orgao });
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
