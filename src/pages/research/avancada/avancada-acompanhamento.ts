import type { EventoMonitoramento } from '../../../shared/consultation/central-de-monitoramento.js';
import type { AcompanhamentoDjen, NovidadeDjen } from '../../../shared/consultation/monitoramento.js';
import { mensagemDe, somenteDigitos } from '../../../shared/texto.js';
import { confirmar } from '../../base/dialogo.js';
import { btn, card, el, selectOptions, vazio } from '../../base/elementos.js';
import { fmtDate, plural } from '../../base/formatos.js';
import { ocupar, tentar, toast } from '../../base/mensagens.js';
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

const nomeDe = ({ tipo, valor, uf }: AcompanhamentoDjen): string =>
  tipo === 'oab' ? `OAB/${uf} ${valor.split('/')[0]}` : valor;

/** What is watched in the national gazette, compared whenever the user asks for it. */
export function cartaoDeAcompanhamentos(abrirNovidade: AbrirNovidade): HTMLElement {
  const cartao = card('Acompanhamento local — verificações manuais');
  const tipo = selectOptions(el('select'), [
    ['cnj', 'Processo CNJ'],
    ['oab', 'OAB/UF'],
  ]);
  const termo = el('input');
  const ferramentas = el('form', undefined, 'toolbar');
  const adicionar = el('button', 'Adicionar para conferência', 'btn');
  const lista = el('ul', undefined, 'linhas publicacoes');
  tipo.setAttribute('aria-label', 'O que acompanhar');
  termo.maxLength = 28;
  termo.setAttribute('aria-label', 'CNJ ou número OAB/UF a acompanhar');
  ferramentas.append(tipo, termo, adicionar);
  cartao.append(
    faixa(
      'Cadastre números CNJ ou inscrições OAB para comparar publicações do DJEN entre verificações. A primeira verificação cria a referência inicial. As novidades viram alertas, de tempos em tempos com o Vestorin aberto ou quando você clicar em Verificar agora, desde que a fonte responda. NÃO monitora com o aplicativo fechado, não garante intimações ou movimentações de tribunais.',
    ),
    ferramentas,
    lista,
  );

  const tipoEscolhido = () => tipo.value as AcompanhamentoDjen['tipo'];
  const esvaziar = () => {
    termo.value = '';
    termo.placeholder = EXEMPLOS[tipoEscolhido()];
  };

  async function renderWatch(): Promise<void> {
    try {
      const acompanhados = await vestorin.listarAcompanhamentos();
      lista.replaceChildren(
        ...(acompanhados.length ? acompanhados.map(comoLinha) : [vazio('Nenhuma verificação cadastrada.')]),
      );
    } catch (erro) {
      lista.replaceChildren(vazio(`Não foi possível carregar os acompanhamentos: ${mensagemDe(erro)}`));
    }
  }

  function comoLinha(acompanhado: AcompanhamentoDjen): HTMLElement {
    const { estado, ultimaConsultaEm, ultimoResultado, cobertura, erro, novidades } = acompanhado;
    const quando = ultimaConsultaEm ? new Date(ultimaConsultaEm).toLocaleString('pt-BR') : 'nunca';
    const linha = el('li');
    linha.append(
      el('b', nomeDe(acompanhado)),
      el('p', `Situação: ${estado} · Última verificação: ${quando} · Total retornado: ${ultimoResultado}`),
      el('p', cobertura || 'Cobertura indisponível.', 'dica'),
    );
    if (erro) linha.append(faixa(`Falha: ${erro}`));
    if (novidades.length) {
      linha.append(el('h3', `Novidades que precisam de conferência: ${novidades.length}`), ...novidades.map(comoBotao));
    }
    const verificar = btn('Verificar agora', () => ocupar(verificar, () => conferir(acompanhado)));
    const botoes = el('div', undefined, 'botoes');
    botoes.append(
      verificar,
      btn('Remover', () => tentar(() => remover(acompanhado)), 'small danger'),
    );
    linha.append(botoes);
    return linha;
  }

  function comoBotao({ processo, tipo: titulo, orgao, data, chave }: NovidadeDjen): HTMLElement {
    const partes = [data ? fmtDate(data) : 'Sem data', processo || 'Sem CNJ', titulo || 'Comunicação'];
    return btn([...partes, orgao || 'Órgão não informado'].join(' · '), () =>
      tentar(async () => {
        const digitos = somenteDigitos(processo);
        const doEscritorio = (await vestorin.listarProcessos()).find(
          ({ numero }) => digitos && somenteDigitos(numero) === digitos,
        );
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

  async function conferir({ id }: AcompanhamentoDjen): Promise<void> {
    try {
      const { primeiraConsulta, novidades } = await vestorin.verificarAcompanhamento(id);
      toast(
        primeiraConsulta
          ? 'Referência inicial criada. Novidades serão detectadas nas próximas verificações.'
          : novidades.length
            ? `${plural(novidades.length, 'nova publicação', 'novas publicações')} para conferência.`
            : 'Verificação concluída. Confira cobertura e status.',
      );
    } finally {
      // A failure stands in the list as well.
      await renderWatch();
    }
  }

  async function remover({ id }: AcompanhamentoDjen): Promise<void> {
    const pergunta = 'Remover este acompanhamento local? O histórico de comparação será excluído.';
    if (!(await confirmar(pergunta, 'Remover', 'danger'))) return;
    await vestorin.removerAcompanhamento(id);
    await renderWatch();
  }

  tipo.addEventListener('change', esvaziar);
  ferramentas.addEventListener('submit', (evento) => {
    evento.preventDefault();
    ocupar(adicionar, async () => {
      await vestorin.adicionarAcompanhamento({ tipo: tipoEscolhido(), valor: termo.value });
      esvaziar();
      await renderWatch();
      toast('Consulta cadastrada para verificação manual.');
    });
  });
  esvaziar();
  renderWatch();
  return cartao;
}
