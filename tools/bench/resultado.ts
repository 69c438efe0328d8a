/*
 * Compares two ways of putting a thousand found lawsuits on the page: the application's own
 * `renderizar`, and the browser parsing the finished markup through `innerHTML`. The rows are
 * built here in Node.js and travel into the page as the argument of `evaluate`; two lists of times
 * come back, and `doMeio` reduces each to one figure. The 25 rounds alternate both ways, since the
 * reference inserts the markup that `renderizar` has just left.
 */
import { abrirAplicativo, entrar, novoComputador } from '../../e2e/aplicativo.js';
import { apagarPassageira } from '../../src/platform/pastas.js';
import type { ResumoConsulta } from '../../src/shared/research/pesquisa.js';
import { numeroJudicial } from '../../testing/escritorio.js';
import { doMeio, type Medida } from './medida.js';

/**
 * Remainder 0 counts as false, so rows 0, 3, 6 and so on are TJRJ: 334 of the 1,000, and the other
 * 666 are TJSP.
 */
const processos = Array.from({ length: 1000 }, (_, indice) => ({
  numero: numeroJudicial(indice).replace(/\D/g, ''),
  numeroFormatado: numeroJudicial(indice),
  tribunal: indice % 3 ? 'TJSP' : 'TJRJ',
  classe: 'Procedimento Comum Cível',
  orgao: `${indice}ª Vara Cível`,
  graus: ['G1'],
  ultimaMovimentacao: { data: '2026-03-02', nome: 'Conclusos para decisão' },
  publicacoes: 2,
  ultimaPublicacao: '2026-03-01',
  partes: ['Maria da Silva', 'João de Souza'],
  fontes: ['DJEN/CNJ'],
}));
const resumo = { tipo: 'oab', identificador: '123456/SP', parcial: false, status: 'parcial_por_cobertura', processos };

/** A search that found a thousand lawsuits, drawn with its buttons, against the browser inserting the same rows. */
export async function medidas(): Promise<Medida[]> {
  const computador = novoComputador();
  const { pagina, fechar } = await abrirAplicativo(computador);
  try {
    await entrar(pagina);
    // The function runs in the browser and sees nothing of this module, so the rows have to come
    // in as `dados`.
    const tempos = await pagina.evaluate(
      async (dados) => {
        const modulo = new URL('research/resultado/pesquisa-resultado-ui.js', location.href).href;
        const { renderizar } = (await import(
          modulo
        )) as typeof import('../../src/pages/research/resultado/pesquisa-resultado-ui.js');
        const opcoes = { aoAdicionar() {}, aoAcompanhar() {} };
        const conteudo = document.getElementById('conteudo')!;
        const relogio = {
          cronometrar(desenhar: (alvo: HTMLElement) => void) {
            const alvo = document.createElement('div');
            // The previous round's rows leave before the clock starts, so their removal isn't
            // timed.
            conteudo.replaceChildren(alvo);
            const inicio = performance.now();
            desenhar(alvo);
            // Reading the height makes the browser lay the rows out within the measured time; a
            // height of zero ends the run.
            if (!alvo.offsetHeight) throw new Error('Nada foi desenhado');
            return performance.now() - inicio;
          },
        };
        const nosso: number[] = [];
        const referencia: number[] = [];
        for (let vez = 0; vez < 25; vez++) {
          nosso.push(relogio.cronometrar((alvo) => renderizar(alvo, dados as unknown as ResumoConsulta, opcoes)));
          // Has to be read before the next `cronometrar`, which empties `conteudo`.
          const html = conteudo.innerHTML;
          referencia.push(
            relogio.cronometrar((alvo) => {
              alvo.innerHTML = html;
            }),
          );
        }
        return { nosso, referencia };
      },
      { ...resumo, fontes: [], itens: [], consultasManuais: [], cobertura: '', cadastro: null },
    );
    return [
      {
        nome: 'Desenhar 1.000 processos encontrados (só inserir as mesmas linhas)',
        nosso: doMeio(tempos.nosso),
        referencia: doMeio(tempos.referencia),
        limite: 3,
      },
    ];
  } finally {
    // The application closes before its folder is deleted, also after a failure above.
    await fechar();
    await apagarPassageira(computador.casa);
  }
}
