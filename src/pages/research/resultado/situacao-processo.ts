import { comPonto } from '../../../shared/escrita.js';
import type { Verificacao } from '../../../shared/research/banco-processos.js';
import type { MotivoDaFonte } from '../../../shared/research/motivos.js';
import type { SituacaoProcesso } from '../../../shared/research/pesquisa.js';
import { btn, el } from '../../base/elementos.js';
import { momento } from '../../base/formatos.js';
import { tentar } from '../../base/mensagens.js';
import { dia, faixa, juntar } from '../textos.js';

const TONS = { ativo: 'bom', atencao: 'aviso', encerrado: '' } as const;

/** The state of a lawsuit in one word, coloured by whether it goes its way. */
export function seloDaSituacao({ rotulo, tom, resumo, motivo }: SituacaoProcesso): HTMLElement {
  const selo = el('span', rotulo, `selo ${TONS[tom] ?? 'bom'}`);
  selo.title = juntar([resumo, motivo], ' — ');
  return selo;
}

const RESPOSTAS: Readonly<Partial<Record<MotivoDaFonte, string>>> = {
  nao_encontrado: 'Não encontrado no tribunal',
  segredo: 'Segredo de justiça',
};

/** What the court itself has answered in place of the lawsuit, if it has. */
export const respostaDoTribunal = (verificacao: Verificacao | null): string | undefined =>
  verificacao?.causa && RESPOSTAS[verificacao.causa];

/**
 * Why the court's own page wasn't read, and whether the lawyer can help. The sentence sends him to the button by which
 * that page is read: where it doesn't stand anyway, `aoAtualizar` leads there.
 */
export function avisoDoTribunal(
  verificacao: Verificacao,
  aoUsarAcesso: () => unknown,
  aoAtualizar?: () => unknown,
): HTMLElement {
  const { tipo, motivo, causa } = verificacao;
  const precisa = tipo === 'verificacao' || causa === 'segredo';
  return faixa(
    motivo,
    ...(aoAtualizar && !respostaDoTribunal(verificacao) ? [btn('Atualizar pelo tribunal', aoAtualizar)] : []),
    ...(precisa ? [btn('Usar meu acesso ao tribunal', aoUsarAcesso)] : []),
  );
}

/** The precedent that a stayed lawsuit waits for. */
function temaDe({ codigo, tema, decisaoRelacionada: decisao }: SituacaoProcesso): HTMLElement | undefined {
  const linha = el('p');
  if (tema) {
    const doTribunal = tema.tribunal ? ` do ${tema.tribunal}` : '';
    linha.append(el('b', `Tema ${tema.numero}`), `${doTribunal} — segundo a movimentação de ${tema.fonte}. `);
    if (tema.url) {
      const abrir = () => tentar(() => vestorin.abrirResultadoPesquisa(tema.url));
      linha.append(btn(`Ver o tema no site do ${tema.tribunal}`, abrir));
    }
    return linha;
  }
  if (!codigo.startsWith('sobrestado_')) return undefined;
  const anterior = decisao
    ? ` — a decisão mais recente antes da suspensão é de ${dia(decisao.data)} (${decisao.nome})`
    : '';
  linha.append(`O número do tema está na decisão que suspendeu o processo${anterior}.`);
  return linha;
}

/** Where a lawsuit stands, since when, and what says so. */
export function situacaoBox(situacao: SituacaoProcesso): HTMLElement {
  const { fase, explicacao, prioridade, motivo, conferidoEm } = situacao;
  const caixa = el('section', undefined, 'situacao');
  const topo = el('div', undefined, 'botoes');
  topo.append(el('span', 'Situação', 'dica'), seloDaSituacao(situacao));
  if (prioridade) topo.append(el('span', 'Tramitação prioritária', 'selo aviso'));
  caixa.append(topo);
  if (fase) caixa.append(el('p', juntar([`Agora: ${fase.texto}`, fase.data && `desde ${dia(fase.data)}`], ' — ')));
  if (explicacao) caixa.append(el('p', explicacao));
  const tema = temaDe(situacao);
  if (tema) caixa.append(tema);
  const base = conferidoEm
    ? `Conferido na consulta do tribunal em ${momento(conferidoEm)}.`
    : 'Deduzido das movimentações; confirme no tribunal.';
  caixa.append(el('p', `Base: ${comPonto(motivo)} ${base}`, 'dica'));
  return caixa;
}
