import type { Conciliacao } from '../../../shared/server/livro-caixa.js';
import { rotular } from '../../base/campos.js';
import { abrirDialogo, confirmar } from '../../base/dialogo.js';
import { btn, el } from '../../base/elementos.js';
import { fmtDate, plural } from '../../base/formatos.js';
import { ocupar, toast } from '../../base/mensagens.js';
import { addTD, tab } from '../../base/tabela.js';
import { lerExtrato } from './extrato.js';
import type { AoMudar } from './livro-caixa.js';
import { emMoeda } from './valores.js';

const EXPLICACAO = 'Cole uma linha por pagamento: data, valor e receita ou despesa.';

function achados({ conciliados, naoConciliadas, sugestoes }: Conciliacao): HTMLElement[] {
  const resumo = el(
    'p',
    `${plural(conciliados, 'lançamento encontrado', 'lançamentos encontrados')}, ${plural(naoConciliadas, 'linha', 'linhas')} sem par.`,
  );
  const tabela = tab(['Extrato', 'Lançamento', 'Vencimento', 'Valor'], sugestoes, (linha, sugestao) => {
    addTD(linha, fmtDate(sugestao.dataExtrato));
    addTD(linha, sugestao.descricao);
    addTD(linha, fmtDate(sugestao.vencimento));
    addTD(linha, el('span', emMoeda(sugestao.valorCentavos), 'numero'));
  });
  return conciliados ? [resumo, tabela] : [resumo];
}

/** Settles the pending entries that a pasted bank statement shows as paid. */
export function conciliarExtrato(aoMudar: AoMudar): void {
  const extrato = el('textarea');
  extrato.rows = 6;
  extrato.placeholder = '05/11/2026; 1.234,56; receita';
  extrato.autofocus = true;
  const resultado = el('div', undefined, 'area');
  resultado.setAttribute('role', 'status');
  const previa = btn('Procurar lançamentos', () => ocupar(previa, visualizar), '');
  const conteudo = el('div', undefined, 'area');
  conteudo.append(el('p', EXPLICACAO, 'dica'), rotular('Extrato', 'extrato', extrato), previa, resultado);
  extrato.addEventListener('input', () => resultado.replaceChildren());

  async function visualizar(): Promise<void> {
    const linhas = lerExtrato(extrato.value);
    resultado.replaceChildren(...achados(await vestorin.finConciliar({ linhas })));
  }
  const fechar = abrirDialogo('Conciliar extrato', conteudo, {
    rotulo: 'Dar baixa',
    async acao() {
      const linhas = lerExtrato(extrato.value);
      if (!(await confirmar('Dar baixa nos lançamentos encontrados?', 'Dar baixa'))) return;
      const { conciliados } = await vestorin.finConciliar({ linhas, confirmar: true });
      fechar();
      aoMudar();
      toast(`${plural(conciliados, 'lançamento baixado', 'lançamentos baixados')}.`);
    },
  });
}
