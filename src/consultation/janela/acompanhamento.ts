import { somenteDigitos } from '../../shared/texto.js';
import type { Deteccao } from '../leitura/scripts.js';
import {
  type ConsultaAberta,
  darPasso,
  detectar,
  eResumo,
  type FalhaDeLeitura,
  type Lido,
  ler,
} from './consulta-aberta.js';
import { type Preenchimento, scriptPreencher } from './pagina/busca-na-pagina.js';
import type { EstadoBarra } from './textos-barra.js';

const NAO_LIDA = 'Não foi possível ler esta tela. Tente de novo.';

/** Follows a court's page while the lawyer uses it, and reads the result as soon as it is there. */
export function criarAcompanhamento<L extends Lido>(
  consulta: ConsultaAberta<L>,
  aoMostrar: Deteccao | null,
  dizer: (estado: EstadoBarra) => void,
  { aoLer: terminar, aoNaoEncontrar }: { aoLer(leitura: L): void; aoNaoEncontrar(): void },
) {
  const { abertura, tela, busca } = consulta;
  const { modo, tipo, valor, numeroFormatado } = abertura;
  let lendo = false;
  let navegou = false;
  let enviou = false;
  /** eproc answers with its form as it was where nothing matches, and says nothing. */
  let deVolta = false;
  /** Where a screen gave no lawsuit, none is read by itself again. */
  let lidaEm = '';

  const eEste = ({ numero }: Deteccao) => numero !== '' && somenteDigitos(numero) === busca.esperado;

  const mudou = (vista: Deteccao) =>
    navegou ||
    (vista.numeros > 0 && vista.numeros !== (aoMostrar?.numeros ?? 0)) ||
    (vista.semResultados && !aoMostrar?.semResultados);

  function resultadoNaTela(vista: Deteccao): boolean {
    if (modo === 'processo') return eEste(vista) && (vista.processo || vista.resumoPje);
    return mudou(vista) && (vista.numeros > 0 || vista.processo || (vista.semResultados && !vista.captcha));
  }

  /** The court has answered the lawyer's search. Who looks for the lawsuit himself may go on to another page. */
  const naoEncontrou = (vista: Deteccao) =>
    modo === 'processo' && !abertura.manual && vista.semResultados && vista.numeros === 0 && mudou(vista);

  async function lerTela(sozinho: boolean): Promise<void> {
    if (lendo || consulta.terminada()) return;
    lendo = true;
    const endereco = tela.endereco();
    dizer({ tipo: 'lendo' });
    const lida = await ler(consulta).catch((): FalhaDeLeitura => ({ mensagem: NAO_LIDA }));
    lendo = false;
    if (consulta.terminada()) return;
    if (!('leitura' in lida)) {
      if (lida.motivo === 'nao_encontrado') return aoNaoEncontrar();
      if (sozinho) lidaEm = endereco;
      return dizer({ tipo: 'erro', mensagem: lida.mensagem });
    }
    if (!eResumo(lida.leitura)) return terminar(lida.leitura);
    // At once: until the lawsuit opens, this list would be read again, and taken for all there is.
    lidaEm = endereco;
    if (!(await abrirDaLista())) return terminar(lida.leitura);
    consulta.resumo = lida.leitura;
    dizer({ tipo: 'aguardando' });
  }

  /** The way from the list to the lawsuit is the search's own: the lawyer came for the verification. */
  async function abrirDaLista(): Promise<boolean> {
    if (busca.abriuProcesso) return false;
    busca.abriuProcesso = true;
    const passo = await darPasso(consulta, { numeroProcesso: numeroFormatado, soAbrir: true });
    busca.abriuProcesso = passo?.acao === 'abriu_processo';
    return busca.abriuProcesso;
  }

  function estadoDe(vista: Deteccao | null): EstadoBarra {
    if (!vista) return { tipo: 'aguardando' };
    if (deVolta) return { tipo: 'de_volta' };
    if (vista.captcha) return { tipo: 'verificacao' };
    if (modo === 'busca') {
      return vista.numeros > 0 ? { tipo: 'pronto_busca', quantos: vista.numeros } : { tipo: 'aguardando' };
    }
    if (!vista.processo) return { tipo: 'aguardando' };
    if (eEste(vista)) return { tipo: 'pronto' };
    return vista.numero && vista.numeros <= 2 ? { tipo: 'outro', numero: vista.numero } : { tipo: 'aguardando' };
  }

  /** Reads or opens what the lawyer's search brought; answers whether there was something. */
  async function aproveitar(vista: Deteccao | null): Promise<boolean> {
    if (!vista || lendo || consulta.terminada() || tela.endereco() === lidaEm) return false;
    if (resultadoNaTela(vista)) {
      await lerTela(true);
      return true;
    }
    if (naoEncontrou(vista)) {
      aoNaoEncontrar();
      return true;
    }
    return modo === 'processo' && vista.links.includes(busca.esperado) && !vista.captcha && (await abrirDaLista());
  }

  async function preencher(): Promise<void> {
    // Also where it was filled in before: a picture that nobody can read is reloaded with its page.
    if (busca.preenchidoNaUrl || !valor) return;
    const feito = await tela.executar(scriptPreencher(tipo, valor), 5000).catch(() => undefined);
    if ((feito as Preenchimento | undefined)?.preenchido) dizer({ tipo: 'preenchido' });
  }

  return {
    aoNavegar(comFormulario: boolean) {
      navegou = true;
      enviou = comFormulario;
    },
    /** A page has come. */
    async aoCarregar() {
      if (lendo) return;
      await preencher();
      const vista = await detectar(consulta, 5000);
      deVolta = enviou && abertura.sistema === 'eproc' && vista?.captcha === true && vista.numeros === 0;
      if (!(await aproveitar(vista)) && !lendo && !consulta.terminada()) dizer(estadoDe(vista));
    },
    /** Some pages change without coming anew. */
    async vigiar() {
      if (!lendo && !tela.carregando()) await aproveitar(await detectar(consulta, 4000));
    },
    capturar: () => (deVolta ? aoNaoEncontrar() : lerTela(false)),
    lendo: () => lendo,
  };
}
