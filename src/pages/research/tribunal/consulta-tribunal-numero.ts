/*
 * Reads one lawsuit by its number at a court and shows a short summary with what can be done next.
 * consultarNumero gives perguntarAoTribunal two steps: one asks for the reading, the other draws
 * it with mostrarLido. Reading links nothing to the client; that happens only when the button to
 * monitor is pressed.
 */
import { formatar } from '../../../shared/cnj.js';
import type { BuscaEmTribunal, ResultadoConsultaTribunal } from '../../../shared/consultation/consulta-tribunal.js';
import type { Cliente } from '../../../shared/store/clientes.js';
import { btn, el } from '../../base/elementos.js';
import { fmtDate, plural } from '../../base/formatos.js';
import { tentar, toast } from '../../base/mensagens.js';
import { avisarAcompanhamento } from '../monitorados/acompanhamento-mudou.js';
import { irParaProcessoMonitorado } from '../monitorados/processos-monitorados.js';
import { juntar } from '../textos.js';
import { largarResposta, limpar, perguntarAoTribunal } from './no-tribunal.js';

/** Reads one lawsuit in its court. It may be anybody's: only who follows it for the client links the two. */
export const consultarNumero = (
  saida: HTMLElement,
  { sigla, valor }: BuscaEmTribunal,
  cliente: Cliente | undefined,
): Promise<void> =>
  perguntarAoTribunal(
    saida,
    sigla,
    async (manual) => {
      const resposta = await vestorin.consultaAssistida(valor, { manual });
      // A court that is still waiting comes back as a normal answer, not as a rejection. It is
      // thrown here so that mostrarLido isn't given an answer without a reading; the reason
      // travels on the error as motivo.
      if ('pendente' in resposta) {
        const { motivo, mensagem } = resposta;
        throw Object.assign(new Error(mensagem || 'O tribunal espera por você.'), { motivo });
      }
      return resposta;
    },
    (lugar, lido) => mostrarLido(lugar, lido, cliente),
  );

function mostrarLido(lugar: HTMLElement, lido: ResultadoConsultaTribunal, cliente: Cliente | undefined): void {
  const { numero, tribunal, situacao, movimentos, ultimoMovimento: ultimo, avisos } = lido;
  // The situation and the last movement may be missing, and then their entries are falsy. The
  // count of movements is there even when it is zero.
  const resumo = juntar([
    situacao && `Situação: ${situacao}`,
    plural(movimentos, 'movimentação', 'movimentações'),
    ultimo && `última: ${fmtDate(ultimo.data)} — ${ultimo.nome}`,
  ]);
  const paraQuem = cliente ? ` para ${cliente.nome}` : '';
  const monitorar = btn(
    `Monitorar este processo${paraQuem}`,
    () =>
      tentar(async () => {
        // The lawsuit is followed first and linked to the client after that. If either call fails,
        // the steps below are skipped, so the reading and its button stay on screen for another
        // try.
        await vestorin.bancoMonitorar(numero, true);
        if (cliente) await vestorin.bancoAnotar(numero, { cliente: { id: cliente.id, nome: cliente.nome } });
        toast(`Processo monitorado${paraQuem}.`);
        avisarAcompanhamento();
        largarResposta(lugar);
        // The confirmation takes the place of the reading and its buttons, so the same answer
        // can't be submitted twice.
        lugar.replaceChildren(el('p', 'Processo monitorado.', 'dica'));
      }),
    'primary',
  );
  const acoes = el('div', undefined, 'toolbar');
  acoes.append(
    monitorar,
    btn('Ver detalhes', () => irParaProcessoMonitorado(numero)),
    limpar(lugar),
  );
  const leitura = el('div');
  // The notices of the reading are joined into one line below the summary.
  leitura.append(
    el('strong', `Processo ${formatar(numero)} lido no ${tribunal}`),
    el('p', resumo),
    el('p', juntar(avisos, ' '), 'dica'),
  );
  lugar.replaceChildren(leitura, acoes);
}
