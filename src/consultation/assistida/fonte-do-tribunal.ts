import { agoraIso } from '../../shared/datas.js';
import type { OrigemDaEscrita } from '../../shared/research/banco-processos.js';
import { falhaPor, motivoDe } from '../../shared/research/motivos.js';
import type { RespostaDaFonte } from '../../shared/research/pesquisa.js';
import { type Leitura, soEmParte } from '../leitura/resposta-da-leitura.js';
import type { ServicoDeConsulta } from './consulta-assistida.js';
import type { criar as criarRecentes } from './consultas-recentes.js';
import { type Banco, semLeitura } from './dependencias.js';

interface OpcoesDaFonte {
  /** Doesn't take a reading of the last minute. */
  forcar?: boolean;
  /** Whether a window may come before the lawyer; where it isn't said, only a forced search may. */
  interativo?: boolean;
  aoParcial?(leitura: RespostaDaFonte): void;
  /** On whose behalf: only what an update finds becomes an alert. */
  origem?: OrigemDaEscrita;
}

interface Dependencias {
  robo: {
    disponivelPara(numero: string): boolean;
    consultar(numero: string): Promise<RespostaDaFonte>;
  };
  /** Shows its window when the court asks for the lawyer. */
  interativa: Pick<ServicoDeConsulta, 'consultar'>;
  /** Never shows it. */
  emFundo: Pick<ServicoDeConsulta, 'consultar'>;
  /** The same for the updates that run by themselves: it waits behind no window. */
  daVigia: Pick<ServicoDeConsulta, 'consultar'>;
  banco: Pick<Banco, 'registrarResultado' | 'sistemaDe' | 'definirVerificacao'>;
  recentes: ReturnType<typeof criarRecentes>;
}

const SEM_MENSAGEM: Readonly<Record<string, string>> = {
  verificacao: 'O site pediu verificação.',
  login: 'O site pediu login.',
};
const INCOMPLETA = 'O tribunal não respondeu desta vez.';

const conferida = (leitura: RespostaDaFonte): RespostaDaFonte => ({
  ...leitura,
  itens: leitura.itens.map((item) => ({
    ...item,
    oficial: true,
    consultadoEm: item.consultadoEm ?? agoraIso(),
  })),
});

/** Reads a lawsuit in its own court for a search: by robot where there is one, else on the court's page. */
export function criarFonteDoTribunal({ robo, interativa, emFundo, daVigia, banco, recentes }: Dependencias) {
  /** Nothing when the court's page may know more than the robot did. */
  async function lerPorRobo(numero: string, interativo: boolean): Promise<RespostaDaFonte | undefined> {
    if (!robo.disponivelPara(numero)) return undefined;
    try {
      const leitura = await robo.consultar(numero);
      if (!leitura.itens.length) return undefined;
      // Robots read the old systems. The court statistics may know of the new one before the old page tells.
      const mudou = !leitura.continua && /eproc/i.test(banco.sistemaDe(numero));
      return conferida(mudou ? soEmParte(leitura, 'eproc') : leitura);
    } catch (erro) {
      const motivo = motivoDe(erro);
      if (motivo === 'segredo' || (!interativo && (motivo === 'verificacao' || motivo === 'login'))) throw erro;
      return undefined;
    }
  }

  /** The whole lawsuit, or what the court has elsewhere of one that the robot has read. */
  async function daPagina(
    numero: string,
    interativo: boolean,
    { aoParcial, origem }: OpcoesDaFonte,
    jaLida?: Leitura,
  ): Promise<RespostaDaFonte> {
    const servico = interativo ? interativa : origem === 'atualizacao' ? daVigia : emFundo;
    const resposta = await servico.consultar(numero, { origem: 'pesquisa', aoParcial, jaLida });
    if ('atualizado' in resposta) {
      const { resultado } = resposta;
      const detalhe = resultado.detalhe || 'Página do tribunal lida.';
      return conferida({ ...resultado, detalhe });
    }
    if ('cancelado' in resposta) throw falhaPor('fechada', 'A janela do tribunal foi fechada antes do fim.');
    const { pendente, motivo = pendente, mensagem } = resposta;
    throw semLeitura(motivo, mensagem || SEM_MENSAGEM[pendente] || INCOMPLETA);
  }

  async function ler(numero: string, interativo: boolean, opcoes: OpcoesDaFonte): Promise<RespostaDaFonte> {
    const guardar = (leitura: RespostaDaFonte): RespostaDaFonte => {
      try {
        // At once: whoever asked may have stopped waiting.
        banco.registrarResultado(leitura, { origem: opcoes.origem ?? 'pesquisa' });
        // While its window waited, an update may have noted that the court wasn't read.
        banco.definirVerificacao(numero, leitura.falta ?? null);
      } catch {
        // The reading counts all the same.
      }
      return leitura;
    };
    const doRobo = await lerPorRobo(numero, interativo);
    if (doRobo) guardar(doRobo);
    if (doRobo && !doRobo.continua) return doRobo;
    return guardar(await daPagina(numero, interativo, opcoes, doRobo as Leitura | undefined));
  }

  return (numero: string, opcoes: OpcoesDaFonte = {}): Promise<RespostaDaFonte> => {
    const { forcar = false, interativo = forcar, origem } = opcoes;
    return recentes.consultar(`tribunal:${numero}`, () => ler(numero, interativo, opcoes), {
      forcar,
      comAdvogado: interativo,
      cedeAVez: !interativo && origem === 'atualizacao',
    });
  };
}
