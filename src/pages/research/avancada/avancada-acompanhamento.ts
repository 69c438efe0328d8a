/*
 * Builds the card that lists what is watched in the DJEN and lets the user add, check or remove an
 * entry. The core holds the entries; the card keeps no copy, and after a change renderWatch reads
 * them again and rebuilds the rows. A piece of news becomes a button that looks for the matching
 * lawsuit and passes both to the callback, which is where the caller takes over.
 */
import type { EventoMonitoramento } from '../../../shared/consultation/central-de-monitoramento.js';
import type { AcompanhamentoDjen, NovidadeDjen } from '../../../shared/consultation/monitoramento.js';
import { somenteDigitos } from '../../../shared/texto.js';
import { confirmar } from '../../base/dialogo.js';
import { btn, card, el, selectOptions, vazio } from '../../base/elementos.js';
import { fmtDate, momento, plural } from '../../base/formatos.js';
import { emPalavras, ocupar, tentar, toast } from '../../base/mensagens.js';
import { faixa } from '../textos.js';

/** Opens a piece of news for a person to confirm. */
export type AbrirNovidade = (
  novidade: Pick<
    EventoMonitoramento,
    'processoId' | 'fonte' | 'titulo' | 'data' | 'orgao' | 'referenciaExterna' | 'detalhes'
  >,
) => unknown;

const EXEMPLOS: Readonly<Record<AcompanhamentoDjen['tipo'], string>> = {
  cnj: 'CNJ (20 dígitos)',
  oab: 'OAB/UF (ex.: 123456/RJ)',
};

/**
 * The stored value may carry the state behind a slash, which would then appear twice: '123456/RJ'
 * with uf 'RJ' reads 'OAB/RJ 123456'.
 */
const nomeDe = ({ tipo, valor, uf }: AcompanhamentoDjen): string =>
  tipo === 'oab' ? `OAB/${uf} ${valor.split('/')[0]}` : valor;

/** What is watched in the national gazette, compared whenever the user asks for it. */
export function cartaoDeAcompanhamentos(abrirNovidade: AbrirNovidade): HTMLElement {
  const cartao = card('Monitorados no DJEN');
  const tipo = selectOptions(el('select'), [
    ['cnj', 'Número CNJ'],
    ['oab', 'OAB/UF'],
  ]);
  const termo = el('input');
  const ferramentas = el('form', undefined, 'toolbar');
  const adicionar = el('button', 'Monitorar', 'btn');
  const lista = el('ul', undefined, 'linhas publicacoes');
  tipo.setAttribute('aria-label', 'O que monitorar');
  termo.maxLength = 28;
  termo.setAttribute('aria-label', 'Número CNJ ou OAB com a UF');
  ferramentas.append(tipo, termo, adicionar);
  cartao.append(faixa('Conferido a cada 6 horas, com o Vestorin aberto.'), ferramentas, lista);

  const tipoEscolhido = () => tipo.value as AcompanhamentoDjen['tipo'];
  // Also runs when the kind changes, as a lawsuit's number makes no sense as an OAB and the
  // example has to match the kind.
  const esvaziar = () => {
    termo.value = '';
    termo.placeholder = EXEMPLOS[tipoEscolhido()];
  };

  async function renderWatch(): Promise<void> {
    // Handles its own failure by writing it in place of the list, so callers needn't catch
    // anything and the form above stays usable.
    try {
      const acompanhados = await vestorin.listarAcompanhamentos();
      lista.replaceChildren(...(acompanhados.length ? acompanhados.map(comoLinha) : [vazio('Nada é monitorado.')]));
    } catch (erro) {
      lista.replaceChildren(vazio(`Não foi possível ler o que é monitorado: ${emPalavras(erro)}`));
    }
  }

  function comoLinha(acompanhado: AcompanhamentoDjen): HTMLElement {
    const { estado, ultimaConsultaEm, ultimoResultado, cobertura, erro, novidades } = acompanhado;
    const quando = momento(ultimaConsultaEm) || 'nunca';
    const linha = el('li');
    linha.append(
      el('b', nomeDe(acompanhado)),
      el('p', `${estado} · Conferido em: ${quando} · Publicações: ${ultimoResultado}`),
      el('p', cobertura, 'dica'),
    );
    // The failure of the last check is added to the row and doesn't replace it: earlier news
    // remain within reach.
    if (erro) linha.append(faixa(`Falha: ${erro}`));
    if (novidades.length) {
      linha.append(el('h3', `Novidades (${novidades.length})`), ...novidades.map(comoBotao));
    }
    // The button names itself inside its own handler, which is fine because that runs on a click,
    // when the constant is already set.
    const verificar = btn('Conferir agora', () => ocupar(verificar, () => conferir(acompanhado)));
    const botoes = el('div', undefined, 'botoes');
    botoes.append(
      verificar,
      btn('Remover', () => tentar(() => remover(acompanhado)), 'small danger'),
    );
    linha.append(botoes);
    return linha;
  }

  function comoBotao({ processo, tipo: titulo, orgao, data, chave }: NovidadeDjen): HTMLElement {
    // Gaps get a wording of their own for the label alone; the callback below receives the values
    // as they came.
    const partes = [data ? fmtDate(data) : 'Sem data', processo || 'Sem número CNJ', titulo || 'Publicação'];
    return btn([...partes, orgao || 'Juízo não informado'].join(' · '), () =>
      tentar(async () => {
        const digitos = somenteDigitos(processo);
        // Compares digits, so punctuation doesn't matter. Without the test for empty digits, news
        // without a number would match the first lawsuit that has none either.
        const doEscritorio = (await vestorin.listarProcessos()).find(
          ({ numero }) => digitos && somenteDigitos(numero) === digitos,
        );
        // An empty id tells the callback that no lawsuit of the office has this number.
        const processoId = doEscritorio?.id ?? '';
        abrirNovidade({
          processoId,
          fonte: 'djen-pontual',
          titulo,
          data,
          orgao,
          referenciaExterna: chave,
          detalhes: '',
        });
      }),
    );
  }

  // The first check is told apart before news are counted, since there is nothing earlier to
  // compare with. A failure still reaches the caller after the list has been redrawn.
  async function conferir({ id }: AcompanhamentoDjen): Promise<void> {
    try {
      const { primeiraConsulta, novidades } = await vestorin.verificarAcompanhamento(id);
      toast(
        primeiraConsulta
          ? 'A partir de agora você será avisado do que for novo.'
          : novidades.length
            ? `${plural(novidades.length, 'nova publicação', 'novas publicações')}.`
            : 'Nenhuma publicação nova.',
      );
    } finally {
      // A failure stands in the list as well.
      await renderWatch();
    }
  }

  async function remover(acompanhado: AcompanhamentoDjen): Promise<void> {
    // Nothing is sent to the core unless the user agrees.
    if (!(await confirmar(`Parar de monitorar ${nomeDe(acompanhado)}?`, 'Remover', 'danger'))) return;
    await vestorin.removerAcompanhamento(acompanhado.id);
    await renderWatch();
  }

  tipo.addEventListener('change', esvaziar);
  ferramentas.addEventListener('submit', (evento) => {
    evento.preventDefault();
    // The order matters: a refusal by the core skips the steps below, so the typed term stays
    // there to be corrected and no success is announced.
    ocupar(adicionar, async () => {
      await vestorin.adicionarAcompanhamento({ tipo: tipoEscolhido(), valor: termo.value });
      esvaziar();
      await renderWatch();
      toast('Monitorado.');
    });
  });
  // Gives the field its first placeholder, as no change event has happened yet.
  esvaziar();
  // Not awaited: the card is returned at once and its list fills in when the core answers.
  renderWatch();
  return cartao;
}
