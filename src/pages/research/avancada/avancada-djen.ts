/*
 * Builds two cards: a form that queries the gazette and draws the answer under itself, and a table
 * of the queries already made. Submitting reads the fields, replaces the former answer, redraws
 * the history and only then announces the end. The history is also loaded once while the cards are
 * being built, and both tables write their rows through the same helper.
 */
import { hoje } from '../../../shared/datas.js';
import { card, el, vazio } from '../../base/elementos.js';
import { fmtDate, momento } from '../../base/formatos.js';
import { emPalavras, ocupar, toast } from '../../base/mensagens.js';
import { addTD, tab } from '../../base/tabela.js';

const MAX_HISTORICO = 30;
/** The gazette may call its count what stands on the page. */
const PAGINA_CHEIA = 40;

const CAMPOS = [
  ['numeroProcesso', 'Número CNJ (20 dígitos)'],
  ['numeroOab', 'ou número da OAB'],
  ['ufOab', 'UF da OAB'],
  ['inicio', 'Data inicial'],
  ['fim', 'Data final'],
] as const;
/**
 * Derived from CAMPOS, which needs its "as const" for this: a key that is misspelled or removed
 * there stops compiling where the query is put together.
 */
type Chave = (typeof CAMPOS)[number][0];

function linhaDe(...celulas: readonly unknown[]) {
  return (linha: HTMLTableRowElement) => {
    for (const celula of celulas) addTD(linha, celula);
  };
}

/** One query of the national gazette over a chosen period, and the queries made on this computer. */
export function cartoesDoDjen(): HTMLElement[] {
  const consulta = card('DJEN por período');
  const historico = card('Consultas feitas neste computador');
  const registro = el('div');
  historico.append(registro);

  const formulario = el('form', undefined, 'campos tres');
  const entradas = new Map<Chave, HTMLInputElement>();
  for (const [chave, rotulo] of CAMPOS) {
    const campo = el('input');
    // Both dates begin at today, so a form sent without touching them asks for a single day.
    if (chave === 'inicio' || chave === 'fim') {
      campo.type = 'date';
      campo.value = hoje();
    }
    const nomeado = el('label', rotulo);
    nomeado.append(campo);
    entradas.set(chave, campo);
    formulario.append(nomeado);
  }
  const botao = el('button', 'Pesquisar no DJEN', 'btn primary largo');
  const saida = el('div', undefined, 'area');
  formulario.append(botao);
  consulta.append(el('p', 'Até 32 dias de cada vez.'), formulario, saida);

  async function consultar(): Promise<void> {
    // The lookup can't miss, because the loop above puts an input into the map for each key of
    // CAMPOS.
    const valor = (chave: Chave) => entradas.get(chave)!.value;
    const resposta = await vestorin.consultaDJEN({
      numeroProcesso: valor('numeroProcesso'),
      numeroOab: valor('numeroOab'),
      ufOab: valor('ufOab'),
      inicio: valor('inicio'),
      fim: valor('fim'),
    });
    const { fonte, consultadoEm, total, items } = resposta;
    const colunas = ['Número CNJ', 'Tipo', 'Órgão', 'Disponibilização', 'Destinatário'];
    // Replacing the children drops the former answer together with its table. With 39 items the
    // total stands as it came; from 40 on "ou mais" follows it.
    saida.replaceChildren(
      el(
        'p',
        `Fonte: ${fonte} · Consultado em: ${momento(consultadoEm)} · Resultados: ${total}${items.length < PAGINA_CHEIA ? '' : ' ou mais'}`,
        'dica',
      ),
      items.length
        ? tab(colunas, items, (linha, { processo, tipo, orgao, data, destinatario }) =>
            linhaDe(processo, tipo, orgao, fmtDate(data), destinatario)(linha),
          )
        : vazio('Nada encontrado.'),
    );
    await atualizarHistorico();
    toast('Pesquisa concluída.');
  }

  async function atualizarHistorico(): Promise<void> {
    // Failures end here in the history's own card. The first call is awaited by nobody, and the
    // one inside a search would otherwise make a search that already drew its results look failed.
    try {
      // The end of the list is kept and turned round: of 45 entries, the 45th comes first and the
      // 16th last. slice makes a new array, so reverse leaves the received one as it was.
      const ultimas = (await vestorin.historicoPesquisas()).slice(-MAX_HISTORICO).reverse();
      const colunas = ['Quando', 'Número CNJ ou OAB', 'Período', 'Resultados'];
      registro.replaceChildren(
        ultimas.length
          ? tab(colunas, ultimas, (linha, { em, identificador, uf, inicio, fim, resultados }) =>
              linhaDe(
                momento(em),
                uf ? `${identificador} / ${uf}` : identificador,
                `${fmtDate(inicio)} a ${fmtDate(fim)}`,
                resultados,
              )(linha),
            )
          : vazio('Nenhuma consulta ainda.'),
      );
    } catch (erro) {
      registro.replaceChildren(vazio(`Não foi possível ler as consultas: ${emPalavras(erro)}`));
    }
  }

  formulario.addEventListener('submit', (evento) => {
    // Without this the browser would submit the form itself and load the page anew.
    evento.preventDefault();
    ocupar(botao, consultar);
  });
  atualizarHistorico();
  return [consulta, historico];
}
