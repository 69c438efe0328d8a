import type { DetalheDoBanco } from '../../shared/research/banco-processos.js';
import type { Processo } from '../../shared/store/processos.js';
import { card, el } from '../base/elementos.js';
import { plural, situacaoCNJ } from '../base/formatos.js';
import { celulaConferido, SEM_LEITURA } from '../research/monitorados/conferencia.js';
import { seloDaSituacao } from '../research/resultado/situacao-processo.js';
import { MOVIMENTOS_EM_VISTA, ultimasMovimentacoes } from './partes-da-pagina.js';

function movimentacoes(registro: DetalheDoBanco, processoId: string): HTMLElement[] {
  const { numero, movimentos, quantidadeMovimentos } = registro;
  if (!movimentos.length) return [el('p', SEM_LEITURA, 'dica')];
  const lista = ultimasMovimentacoes(
    movimentos.map(({ data, nome, codigo }) => ({ data, nome: nome || `Código ${codigo ?? ''}` })),
  );
  const todas = el('a', `Todas as movimentações (${quantidadeMovimentos.toLocaleString('pt-BR')})`, 'btn small');
  todas.href = `painel.html?${new URLSearchParams({ modulo: 'pesquisas', processoId, monitorado: numero })}`;
  const conferido = el('span', 'Conferido ', 'conferido');
  conferido.append(celulaConferido(registro));
  const adiante = el('div', undefined, 'caminhos');
  adiante.append(todas, conferido);
  return [lista, adiante];
}

/** What the court has done last, as the office's own computer knows it; nothing where no court can be asked. */
export async function cartaoDoTribunal({ id, numero }: Processo): Promise<HTMLElement[]> {
  if (situacaoCNJ(numero) !== 'ok') return [];
  const registro = await vestorin.bancoObter(numero).catch(() => null);
  if (!registro) return [];
  const { situacao, novidades, verificacao } = registro;
  const marcas = [
    ...(novidades ? [el('span', plural(novidades, 'nova', 'novas'), 'selo bom')] : []),
    ...(situacao ? [seloDaSituacao(situacao)] : []),
  ];
  const quadro = card('No tribunal', ...marcas);
  if (verificacao?.tipo === 'verificacao') quadro.append(el('p', verificacao.motivo, 'faixa'));
  quadro.append(...movimentacoes(registro, id));
  // What is in sight here is news no longer; of more than that the list is still to be opened.
  if (novidades && novidades <= MOVIMENTOS_EM_VISTA) vestorin.bancoMarcarVisto(numero).catch(() => undefined);
  return [quadro];
}
