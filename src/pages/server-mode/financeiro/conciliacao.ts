import type { Conciliacao, LinhaDoExtrato } from '../../../shared/server/livro-caixa.js';
import { rotular } from '../../base/campos.js';
import { abrirDialogo, confirmar } from '../../base/dialogo.js';
import { el } from '../../base/elementos.js';
import { fmtDate, plural } from '../../base/formatos.js';
import { toast } from '../../base/mensagens.js';
import { addTD, tab } from '../../base/tabela.js';
import { lerExtrato } from './extrato.js';
import type { AoMudar } from './livro-caixa.js';
import { emMoeda } from './valores.js';

const EXPLICACAO = 'Cole uma linha por pagamento: data, valor e receita ou despesa.';

function achados({ conciliados, naoConciliadas, jaBaixadas = 0, sugestoes }: Conciliacao): HTMLElement[] {
  const partes = [
    plural(conciliados, 'lançamento encontrado', 'lançamentos encontrados'),
    ...(jaBaixadas ? [plural(jaBaixadas, 'linha já baixada', 'linhas já baixadas')] : []),
    `${plural(naoConciliadas - jaBaixadas, 'linha', 'linhas')} sem par`,
  ];
  const resumo = el('p', `${partes.join(', ')}.`);
  const tabela = tab(['Extrato', 'Lançamento', 'Vencimento', 'Valor'], sugestoes, (linha, sugestao) => {
    addTD(linha, fmtDate(sugestao.dataExtrato));
    addTD(linha, sugestao.descricao);
    addTD(linha, fmtDate(sugestao.vencimento));
    addTD(linha, el('span', emMoeda(sugestao.valorCentavos), 'numero'));
  });
  return conciliados ? [resumo, tabela] : [resumo];
}

const PROCURAR = 'Procurar lançamentos';
const BAIXAR = 'Dar baixa';

/** Settles the pending entries that a pasted bank statement shows as paid: only those that its user has seen. */
export function conciliarExtrato(aoMudar: AoMudar): void {
  const extrato = el('textarea');
  extrato.rows = 6;
  extrato.placeholder = '05/11/2026; 1.234,56; receita';
  extrato.autofocus = true;
  const resultado = el('div', undefined, 'area');
  resultado.setAttribute('role', 'status');
  const conteudo = el('div', undefined, 'area');
  conteudo.append(el('p', EXPLICACAO, 'dica'), rotular('Extrato', 'extrato', extrato), resultado);
  /** The lines whose entries stand below them. */
  let vistas: readonly LinhaDoExtrato[] | undefined;

  async function procurar(): Promise<void> {
    const texto = extrato.value;
    const linhas = lerExtrato(texto);
    const achado = await vestorin.finConciliar({ linhas });
    if (extrato.value !== texto) return;
    resultado.replaceChildren(...achados(achado));
    if (achado.conciliados) vistas = linhas;
    botao.textContent = vistas ? BAIXAR : PROCURAR;
  }
  async function baixar(linhas: readonly LinhaDoExtrato[]): Promise<void> {
    if (!(await confirmar('Dar baixa nos lançamentos encontrados?', BAIXAR))) return;
    const { conciliados, sugestoes } = await vestorin.finConciliar({ linhas, confirmar: true });
    fechar();
    aoMudar();
    const aCobrar = sugestoes.some(({ reembolsavel }) => reembolsavel);
    const lembrete = aCobrar ? ' Há despesa a reembolsar: lance a cobrança do cliente.' : '';
    toast(`${plural(conciliados, 'lançamento baixado', 'lançamentos baixados')}.${lembrete}`);
  }
  const fechar = abrirDialogo('Conciliar extrato', conteudo, {
    rotulo: PROCURAR,
    acao: () => (vistas ? baixar(vistas) : procurar()),
  });
  const botao = conteudo.closest('form')!.querySelector('[type=submit]')!;
  extrato.addEventListener('input', () => {
    vistas = undefined;
    resultado.replaceChildren();
    botao.textContent = PROCURAR;
  });
}
