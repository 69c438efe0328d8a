import type { DetalheDoBanco } from '../../shared/research/banco-processos.js';
import type { Processo } from '../../shared/store/processos.js';
import { card, el } from '../base/elementos.js';
import { fmtDate, plural, situacaoCNJ } from '../base/formatos.js';
import { seloDaSituacao } from '../research/resultado/situacao-processo.js';

const MOSTRADAS = 3;

function movimentacoes(registro: DetalheDoBanco, processoId: string): HTMLElement[] {
  const { numero, movimentos, quantidadeMovimentos } = registro;
  if (!movimentos.length) return [el('p', 'Aguardando a primeira conferência.', 'dica')];
  const lista = el('ul', undefined, 'movimentos');
  for (const { data, nome, codigo } of movimentos.slice(0, MOSTRADAS)) {
    const linha = el('li');
    linha.append(el('span', fmtDate(data), 'numero'), el('span', nome || `Código ${codigo ?? ''}`));
    lista.append(linha);
  }
  const todas = el('a', `Todas as movimentações (${quantidadeMovimentos.toLocaleString('pt-BR')})`, 'btn small');
  todas.href = `painel.html?${new URLSearchParams({ modulo: 'pesquisas', processoId, monitorado: numero })}`;
  return [lista, todas];
}

/** What the court has done last, as the office's own computer knows it; nothing where no court can be asked. */
export async function cartaoDoTribunal({ id, numero }: Processo): Promise<HTMLElement[]> {
  if (situacaoCNJ(numero) !== 'ok') return [];
  const registro = await vestorin.bancoObter(numero).catch(() => null);
  if (!registro) return [];
  const { situacao, novidades } = registro;
  const marcas = [
    ...(novidades ? [el('span', plural(novidades, 'nova', 'novas'), 'selo bom')] : []),
    ...(situacao ? [seloDaSituacao(situacao)] : []),
  ];
  const quadro = card('No tribunal', ...marcas);
  quadro.append(...movimentacoes(registro, id));
  return [quadro];
}
