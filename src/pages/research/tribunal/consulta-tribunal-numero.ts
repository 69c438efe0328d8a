import { formatar } from '../../../shared/cnj.js';
import type { BuscaEmTribunal, ResultadoConsultaTribunal } from '../../../shared/consultation/consulta-tribunal.js';
import type { Cliente } from '../../../shared/store/clientes.js';
import { btn, el } from '../../base/elementos.js';
import { fmtDate, plural } from '../../base/formatos.js';
import { tentar, toast } from '../../base/mensagens.js';
import { avisarAcompanhamento } from '../monitorados/acompanhamento-mudou.js';
import { irParaProcessoMonitorado } from '../monitorados/processos-monitorados.js';
import { juntar } from '../textos.js';
import { perguntarAoTribunal } from './no-tribunal.js';

const vinculoCom = (cliente: Cliente | undefined): string => (cliente ? ` e vinculado a ${cliente.nome}` : '');

/** Reads one lawsuit in its court and links it to the client for whom it was looked up. */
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
      if ('pendente' in resposta) {
        const { motivo, mensagem } = resposta;
        throw Object.assign(new Error(mensagem || 'O tribunal espera por você.'), { motivo });
      }
      if (cliente && 'atualizado' in resposta) {
        const { id, nome } = cliente;
        await vestorin.bancoAnotar(resposta.numero, { cliente: { id, nome } }).catch(() => undefined);
      }
      return resposta;
    },
    (lugar, lido) => mostrarLido(lugar, lido, cliente),
  );

function mostrarLido(lugar: HTMLElement, lido: ResultadoConsultaTribunal, cliente: Cliente | undefined): void {
  const { numero, tribunal, situacao, movimentos, ultimoMovimento: ultimo, avisos } = lido;
  const resumo = juntar([
    situacao && `Situação: ${situacao}`,
    plural(movimentos, 'movimentação', 'movimentações'),
    ultimo && `última: ${fmtDate(ultimo.data)} — ${ultimo.nome}`,
  ]);
  const monitorar = btn(
    'Monitorar este processo',
    () =>
      tentar(async () => {
        await vestorin.bancoMonitorar(numero, true);
        toast(`Processo monitorado${vinculoCom(cliente)}.`);
        avisarAcompanhamento();
        lugar.replaceChildren(el('p', 'Processo monitorado.', 'dica'));
      }),
    'primary',
  );
  const acoes = el('div', undefined, 'toolbar');
  acoes.append(
    monitorar,
    btn('Ver detalhes', () => irParaProcessoMonitorado(numero)),
  );
  const leitura = el('div');
  leitura.append(
    el('strong', `Processo ${formatar(numero)} lido no ${tribunal}`),
    el('p', resumo),
    el('p', juntar(avisos, ' '), 'dica'),
  );
  lugar.replaceChildren(leitura, acoes);
}
