/*
 * Builds two cards that bring news into the desk: a form for what somebody typed, and a list of
 * follow-ups whose gazette news can be imported. Both hand the work to `vestorin`, show how many
 * items were really added, and then await `aoMudar`. The first card is built at once, while the
 * second must first read the follow-ups.
 */
import { criarCampo, rotular } from '../../base/campos.js';
import { btn, card, el, selectOptions, vazio } from '../../base/elementos.js';
import { plural } from '../../base/formatos.js';
import { ocupar, toast } from '../../base/mensagens.js';
import { protegerRascunho } from '../../base/rascunho.js';
import { navegar } from '../../panel/navegacao.js';
import { numeroDoProcesso } from '../monitorados/alertas.js';
import { opcoesDeProcessos, registro, registros } from './central-opcoes.js';

/** News that somebody heard and types in. */
export function cartaoDeEntradaManual(aoMudar: () => Promise<unknown>): HTMLElement {
  const cartao = card('Anotar novidade');
  const processo = selectOptions(el('select'), [['', 'Escolha o processo'], ...opcoesDeProcessos()]);
  const campos = [
    criarCampo({ chave: 'titulo', rotulo: 'Título', limite: 180 }, ''),
    criarCampo({ chave: 'data', rotulo: 'Data (opcional)', tipo: 'date' }, ''),
    criarCampo({ chave: 'orgao', rotulo: 'Órgão (opcional)', limite: 160 }, ''),
    criarCampo({ chave: 'detalhes', rotulo: 'Detalhes (opcional)', tipo: 'paragrafo', limite: 900 }, ''),
  ];
  const formulario = el('form', undefined, 'campos');
  // By it, what is being typed outlives a change in the page's other cards.
  formulario.id = 'anotar-novidade';
  const enviar = el('button', 'Salvar', 'btn');
  const rodape = el('footer');
  rodape.append(enviar);
  formulario.append(rotular('Processo', 'processo', processo, 6), ...campos.map(({ caixa }) => caixa), rodape);
  const guardado = protegerRascunho(formulario);
  // Listening to the form's submit, not to a click, also covers the Enter key. Without
  // preventDefault the browser would send the form and reload the page.
  formulario.addEventListener('submit', (evento) => {
    evento.preventDefault();
    ocupar(enviar, async () => {
      // Gathers the fields into one object keyed by each control's name, so the names must match
      // what the event expects. A title "Sentença" with the rest left blank gives `titulo:
      // 'Sentença'` and empty strings for the others.
      const novidade = Object.fromEntries(campos.map(({ controle }) => [controle.name, controle.value]));
      // A title of spaces alone is refused as well, though the title that is sent keeps its spaces
      // untrimmed.
      if (!processo.value || !novidade.titulo?.trim()) throw new Error('Escolha o processo e escreva o título.');
      const { importados } = await vestorin.registrarMovimentacaoManual({
        processoId: processo.value,
        eventos: [{ ...novidade, titulo: novidade.titulo }],
      });
      // The form is cleared only after the call succeeded, so a failed save leaves the typed text
      // there for another try. It comes before `aoMudar`, so the redraw meets an empty form.
      formulario.reset();
      guardado();
      // Zero imported means that the entry was already known. That is not treated as an error, and
      // the form is cleared all the same.
      toast(importados ? 'Novidade salva.' : 'Esta novidade já está na lista.');
      await aoMudar();
    });
  });
  cartao.append(el('p', 'Para anotar o que se soube de outro modo.', 'dica'), formulario);
  return cartao;
}

/** News of the gazette that a follow-up found at its last check. */
export async function cartaoDeImportacao(aoMudar: () => Promise<unknown>): Promise<HTMLElement> {
  const cartao = card(
    'Trazer publicações do DJEN',
    btn('Abrir Pesquisas públicas', () => navegar('pesquisas')),
  );
  // Follow-ups without news are left out, so the card is empty when none has any, even if many
  // exist.
  const comNovidades = (await vestorin.listarAcompanhamentos()).filter(({ novidades }) => novidades.length);
  const itens = comNovidades.map(({ id, tipo, valor, novidades }) => {
    // Each follow-up has its own button, which imports all of its news in one call. The four
    // counts in the answer tell what became of them.
    const importar = btn('Trazer', () =>
      ocupar(importar, async () => {
        const { importados, duplicados, semVinculo, ambiguos } = await vestorin.importarNovidadesDJEN(id);
        toast(
          `Novas: ${importados}; repetidas: ${duplicados}; de outros processos: ${semVinculo}; em dúvida: ${ambiguos}.`,
        );
        await aoMudar();
      }),
    );
    const disponiveis = plural(novidades.length, 'novidade disponível', 'novidades disponíveis');
    // A follow-up watches either a lawyer's registration, shown as it is, or a lawsuit number,
    // which is formatted first.
    return registro(tipo === 'oab' ? `OAB ${valor}` : numeroDoProcesso(valor), [disponiveis], [importar]);
  });
  cartao.append(
    el('p', 'As que saíram para os números e as OABs monitorados em Pesquisas públicas.', 'dica'),
    itens.length ? registros(itens) : vazio('Nenhuma publicação nova.'),
  );
  return cartao;
}
