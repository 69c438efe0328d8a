/*
 * Builds the card with a lawsuit's recorded facts, drawn once from the record it is given and from
 * the clients and staff already loaded in the panel's state. Below the facts stand the ways
 * onward: the court's site, if an address is recorded, and the analysis by AI.
 */
import { nomeDaArea } from '../../shared/store/areas.js';
import { acharCliente } from '../../shared/store/clientes.js';
import type { Processo } from '../../shared/store/processos.js';
import { btn, card, el, link } from '../base/elementos.js';
import { fmtDate } from '../base/formatos.js';
import { ocupar } from '../base/mensagens.js';
import { enderecoDaIa } from '../documents/enderecos.js';
import { estado, recortar } from '../panel/estado.js';
import { nomeDe } from '../panel/opcoes-do-escritorio.js';
import { fatos, recolhido, valor } from './partes-da-pagina.js';

/** The court whose site an address belongs to, by the name that lawyers have for it. */
function tribunalDe(endereco: string): string {
  // The label right before .jus.br is taken, whatever subdomain precedes it: tjsp gives "do TJSP"
  // and trt2 "do TRT2". The match needs https and the host's end after .jus.br, so a longer host
  // that merely contains it gets the general wording.
  const [, sigla] = /^https:\/\/(?:[^/]*\.)?([a-z]+\d*)\.jus\.br(?:[/:]|$)/i.exec(endereco) ?? [];
  return sigla ? `do ${sigla.toUpperCase()}` : 'do tribunal';
}

function botaoDoTribunal({ id, linkTribunal }: Processo): HTMLElement {
  const abrir = btn(`Abrir no site ${tribunalDe(linkTribunal)} ↗`, () =>
    ocupar(abrir, () => vestorin.abrirLinkTribunal(id)),
  );
  // Only the id goes to vestorin, so the tooltip is where the recorded address can be seen.
  abrir.title = linkTribunal;
  return abrir;
}

/** The client's phone, and the way to all that is known of him. */
function cliente(processo: Processo): HTMLElement | undefined {
  const registrado = acharCliente(estado.dados.clientes, processo);
  if (!registrado) return undefined;
  const caixa = el('span', undefined, 'botoes');
  const ficha = btn('Ver ficha', () => {
    // The chosen client isn't part of the address, so it has to be set before the page is left.
    Object.assign(recortar({ ficha: registrado.id }), { atual: 'clientes' });
    location.assign('painel.html?modulo=clientes&voltar=1');
  });
  caixa.append(el('span', registrado.telefone || 'Sem telefone'), ficha);
  return caixa;
}

/** What is on record about a lawsuit. */
export function cartaoSobre(processo: Processo): HTMLElement {
  const { area, juizo, responsavel, abertura, supervisor, departamento, valorCausa, observacoes } = processo;
  // Ids for which no name is found are dropped, which keeps stray commas out of the joined list.
  const participam = processo.advogadosIds?.map((id) => nomeDe('colaboradores', id)).filter(Boolean) ?? [];
  const analisar = link('Analisar com IA', enderecoDaIa('roteiro', processo.id));
  const caminhos = el('div', undefined, 'caminhos');
  caminhos.append(...(processo.linkTribunal ? [botaoDoTribunal(processo)] : []), analisar);
  const quadro = card('Sobre o processo');
  quadro.classList.add('sobre');
  // Empty dates, amounts and notes are handed on as they are, so the formatters run only on values
  // that exist.
  quadro.append(
    fatos([
      ['Área', nomeDaArea(area)],
      ['Aberto em', abertura && fmtDate(abertura)],
      ['Responsável', responsavel],
      ['Supervisor', supervisor],
      ['Departamento', nomeDaArea(departamento)],
      ['Valor da causa', valorCausa && valor(valorCausa)],
      ['Juízo', juizo, 'largo'],
      ['Outros advogados', participam.join(', '), 'largo'],
      ['Cliente', cliente(processo), 'largo'],
      ['Observações internas', observacoes && recolhido(observacoes), 'largo'],
    ]),
    caminhos,
  );
  return quadro;
}
