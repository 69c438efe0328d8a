import { Trash2, UserPlus } from 'lucide';
import type {
  EtapaDoLead,
  FunilCaptacao,
  LeadCaptacao,
  ListaDeLeads,
  OrigemCaptacao,
} from '../../../shared/server/captacao.js';
import { desenharColunas } from '../../base/colunas.js';
import { confirmar } from '../../base/dialogo.js';
import { btn, btnIcone, el, escolhaQueGuarda } from '../../base/elementos.js';
import { ocuparLinha } from '../../base/listas-em-uso.js';
import { tentar, toast } from '../../base/mensagens.js';
import { emMoeda } from '../financeiro/valores.js';

export interface Captacao extends ListaDeLeads {
  funil: FunilCaptacao;
  origens: readonly OrigemCaptacao[];
}

/** Shows the whole page anew. */
type Atualizar = () => Promise<void>;

const SEM_CLIENTE = 'O cadastro do cliente não foi criado. Tente de novo.';

/** Draws the leads that were found in the columns of their stages; without `atualizar` nothing can be changed. */
export function desenharFunil(
  caixa: HTMLElement,
  { funil, leads, etapas }: Captacao,
  achados: readonly LeadCaptacao[],
  atualizar?: Atualizar,
): void {
  const colunas = funil.colunas.map(({ etapa, rotulo, ...todos }) => {
    const itens = achados.filter((lead) => lead.etapa === etapa);
    // A search counts what it has found.
    const valor = itens.reduce((soma, lead) => soma + lead.valorCentavos, 0);
    const { quantidade, valorCentavos } =
      achados.length < leads.length ? { quantidade: itens.length, valorCentavos: valor } : todos;
    const titulo = el('span', `${rotulo} —\u00a0${quantidade.toLocaleString('pt-BR')}`);
    if (valorCentavos) titulo.append(el('span', ' · ', 'so-leitor'), el('span', emMoeda(valorCentavos), 'numero'));
    return { nome: rotulo, titulo, itens };
  });
  desenharColunas(caixa, colunas, (lead) => cartao(lead, etapas, atualizar));
}

function cartao(lead: LeadCaptacao, etapas: Captacao['etapas'], atualizar?: Atualizar): HTMLElement {
  const { id, nome, area, origem, contato, valorCentavos } = lead;
  const novo = el('li');
  novo.dataset.id = id;
  const detalhes = [area, origem, valorCentavos && emMoeda(valorCentavos)].filter(Boolean).join(' · ');
  novo.append(el('b', nome), el('p', detalhes));
  if (contato) novo.append(el('p', contato));
  if (atualizar) novo.append(acoesDe(novo, lead, etapas, atualizar));
  return novo;
}

function acoesDe(
  cartao: HTMLElement,
  { id, nome, etapa, clienteId }: LeadCaptacao,
  etapas: Captacao['etapas'],
  atualizar: Atualizar,
): HTMLElement {
  const acoes = el('fieldset', undefined, 'botoes');
  // Whom a colleague has deleted, no news takes from the page.
  const fazer = (acao: () => Promise<unknown>) => tentar(() => ocuparLinha(cartao, () => acao().finally(atualizar)));

  const opcoes = etapas.map((uma) => [uma.etapa, uma.rotulo] as const);
  const destino = escolhaQueGuarda(`Etapa de ${nome}`, opcoes, etapa, async (nova) => {
    await fazer(() => vestorin.capMoverLead(id, { etapa: nova as EtapaDoLead }));
    // Where it was refused, the lead still stands where it stood.
    destino.value = etapa;
  });
  acoes.append(destino);

  async function converter(): Promise<void> {
    let clienteCriado = true;
    await fazer(async () => ({ clienteCriado } = await vestorin.capConverterLead(id)));
    if (!clienteCriado) toast(SEM_CLIENTE, true);
  }
  // Of whom the list says that he is a client, nobody would look for a picture that makes him one.
  if (etapa === 'ganho' && !clienteId) cartao.append(btn('Cadastrar cliente', converter));
  else if (!clienteId) acoes.append(btnIcone(UserPlus, 'Cadastrar como cliente', converter));

  async function remover(): Promise<void> {
    if (await confirmar(`Excluir ${nome} da captação?`, 'Excluir', 'danger'))
      await fazer(() => vestorin.capRemoverLead(id));
  }
  acoes.append(btnIcone(Trash2, 'Excluir', remover));
  return acoes;
}
