import { MAIOR_TRECHO } from '../../shared/research/classificacao.js';
import type { ResumoConsulta } from '../../shared/research/pesquisa.js';
import type { RespostaDaPesquisa } from '../../shared/server/pesquisa-e-revisao.js';
import { card, el } from '../base/elementos.js';
import { emPalavras, ocupar, tentar, toast } from '../base/mensagens.js';
import { renderizar } from '../research/resultado/pesquisa-resultado-ui.js';
import { falhou } from '../research/textos.js';
import { conferirSessao } from './conexao.js';
import { sessao } from './sessao.js';

const INTERVALO_MS = 750;
const LIMITE_MS = 6 * 60_000;
const SEM_DATAJUD = 'O DataJud está desligado neste servidor: a busca por número não o consulta.';
const PESQUISANDO = 'Pesquisando…';

/** A search takes minutes: whoever goes to register what it found finds it again on the way back. */
interface Busca {
  valor: string;
  primeira: Promise<RespostaDaPesquisa>;
  /** What was last heard of it. */
  resumo?: RespostaDaPesquisa;
  ate: number;
}
let ultima: Busca | undefined;

const esperar = (ms: number): Promise<void> => new Promise((cumprir) => setTimeout(cumprir, ms));

const abrirLink = (endereco: string): Promise<void> => tentar(() => vestorin.operacionalAbrirFonteAdvocacia(endereco));

/** One field for whatever names a lawsuit, a lawyer, a person or a company; the server asks the sources. */
export function renderPesquisas(area: HTMLElement, saida: AbortSignal): void {
  const campo = el('input');
  campo.type = 'search';
  campo.maxLength = MAIOR_TRECHO;
  campo.placeholder = 'Número CNJ, CPF, CNPJ, OAB (12345/RJ) ou nome completo';
  campo.setAttribute('aria-label', 'O que pesquisar');
  const botao = el('button', 'Pesquisar', 'btn primary');
  const formulario = el('form', undefined, 'pesquisa');
  formulario.append(campo, botao);
  const cartao = card('Pesquisar processos');
  cartao.append(formulario);
  vestorin
    .operacionalFontesStatus()
    .then(({ datajud }) => datajud?.habilitado === false && cartao.append(el('p', SEM_DATAJUD, 'dica')))
    .catch(() => undefined);
  const resultado = el('div', undefined, 'resultado');
  area.append(cartao, resultado);

  async function mostrar(busca: Busca): Promise<void> {
    const { valor } = busca;
    const linha = el('p', PESQUISANDO, 'dica');
    const quadro = el('div', undefined, 'area');
    linha.setAttribute('role', 'status');
    resultado.replaceChildren(linha, quadro);
    // Said once, however often it stays true: it is read aloud.
    const dizer = (texto: string): void => {
      if (linha.textContent !== texto) linha.textContent = texto;
    };
    const desenhar = (parcial: boolean) =>
      busca.resumo &&
      renderizar(quadro, { ...busca.resumo, parcial } as ResumoConsulta, { abrirLink, procurado: valor });
    try {
      const primeira = await busca.primeira;
      // The office service of a single computer answers once, with everything.
      const deUmaVez = !sessao.atual.modoCentral;
      const consultaId = primeira.id;
      if (!consultaId && !deUmaVez) {
        throw new Error('O servidor do escritório não aceitou a pesquisa. Peça a quem cuida dele que o atualize.');
      }
      let falhas = 0;
      /** The search goes on at the server, whether it can be reached or not. What it refuses twice is over. */
      const esperarServidor = async (erro: unknown): Promise<void> => {
        const { semResposta } = await conferirSessao();
        if (!semResposta && falhas++) throw erro;
        dizer('Sem resposta do servidor. A pesquisa continua lá e volta a aparecer aqui sozinha.');
      };
      const inteira = () => (deUmaVez ? primeira : busca.resumo?.estado === 'concluida' && busca.resumo);
      // It may have ended while its user was away.
      let respondeu = false;
      while (!saida.aborted && (inteira() || !respondeu || Date.now() < busca.ate)) {
        const atual = inteira() || (await vestorin.operacionalPesquisarJudicial({ consultaId }).catch(esperarServidor));
        if (!atual) {
          await esperar(INTERVALO_MS);
          continue;
        }
        falhas = 0;
        respondeu = true;
        busca.resumo = atual;
        if (atual.estado === 'erro') throw new Error(atual.erro);
        const concluida = deUmaVez || atual.estado === 'concluida';
        desenhar(!concluida);
        if (concluida) {
          const fontes = atual.fontes ?? [];
          const emParte = fontes.some(({ parcial }) => parcial)
            ? 'Pesquisa concluída em parte.'
            : 'Pesquisa concluída.';
          linha.textContent = falhou({ fontes }) ? 'Pesquisa concluída. Nem todas as fontes responderam.' : emParte;
          return;
        }
        dizer(atual.processos?.length ? 'Ainda pesquisando. O que já chegou está abaixo.' : PESQUISANDO);
        await esperar(INTERVALO_MS);
      }
      linha.textContent = 'Algumas fontes não responderam a tempo.';
    } catch (erro) {
      if (ultima === busca && !busca.resumo) ultima = undefined;
      linha.textContent = emPalavras(erro);
      if (!saida.aborted && Date.now() < busca.ate) toast(erro, true);
    }
    // Nothing arrives any more.
    desenhar(false);
  }

  function pesquisar(valor: string): Promise<void> {
    const primeira = vestorin.operacionalPesquisarJudicial({ valor, assincrona: true, forcar: true });
    ultima = { valor, primeira, ate: Date.now() + LIMITE_MS };
    return mostrar(ultima);
  }

  formulario.addEventListener('submit', (evento) => {
    evento.preventDefault();
    ocupar(botao, () => pesquisar(campo.value));
  });
  campo.focus({ preventScroll: true });
  if (!ultima) return;
  campo.defaultValue = ultima.valor;
  // Whoever comes for somebody else begins to type.
  campo.select();
  mostrar(ultima);
}
