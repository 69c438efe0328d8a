import type { Lido } from '../src/consultation/janela/consulta-aberta.js';
import type { AcaoDaBarra } from '../src/consultation/janela/pagina/barra.js';
import type { RespostaDoPasso } from '../src/consultation/janela/pagina/busca-na-pagina.js';
import type { Captura } from '../src/consultation/leitura/captura.js';
import {
  type Deteccao,
  SCRIPT_CONTINUACAO,
  SCRIPT_DETECCAO,
  SCRIPT_EXTRACAO,
} from '../src/consultation/leitura/scripts.js';
import type { EventosDaTela } from '../src/shared/consultation/tela-tribunal.js';

export const ORIGEM = 'https://consulta.tribunal.jus.br/';

export interface Pagina {
  vista?: Partial<Deteccao>;
  /** What a step does here, and the page to which it leads. */
  passo?: readonly [acao: RespostaDoPasso['acao'], destino?: string];
  /** What the reader makes of it, or why it can't. */
  lida?: Lido | { motivo: string };
}

/** A court without a browser: pages by name, each with what a look, a step and a reading find there. */
export function simularTribunal(paginas: Record<string, Pagina>) {
  let atual = 'inicio';
  let eventos = {} as EventosDaTela;
  const barra: string[] = [];
  const tribunal = {
    mostrada: false,
    fechada: false,
    barra,
    carregados: [] as string[],
    agir: (_acao: AcaoDaBarra) => {},
    ir,
    eventos: () => eventos,
  };
  function ir(pagina: string): void {
    atual = pagina;
    eventos.aoNavegar();
    setTimeout(() => eventos.aoCarregar(), 100);
  }
  const respostas: [RegExp | string, () => unknown][] = [
    [SCRIPT_DETECCAO, () => ({ numero: '', links: [], numeros: 0, ...paginas[atual]?.vista })],
    [SCRIPT_EXTRACAO, () => ({ url: '', titulo: '', html: `<p>${atual}</p>` })],
    [SCRIPT_CONTINUACAO, () => null],
    [
      /^\(function buscarNaPagina/,
      () => {
        const [acao, destino] = paginas[atual]?.passo ?? ['nada'];
        if (destino) setTimeout(ir, 40, destino);
        return { acao };
      },
    ],
    [
      /^\(function desenharBarra/,
      () =>
        new Promise((cumprir) => {
          tribunal.agir = cumprir;
        }),
    ],
  ];
  const executar = async (script: string) => {
    const texto = /"texto":"(.*?)","tom"/.exec(script)?.[1];
    if (texto && barra.at(-1) !== texto) barra.push(texto);
    return respostas.find(([qual]) => (typeof qual === 'string' ? qual === script : qual.test(script)))?.[1]();
  };
  const abrirTela = async (novos: EventosDaTela) => {
    eventos = novos;
    return {
      carregar(endereco: string) {
        tribunal.carregados.push(endereco);
        ir(endereco in paginas ? endereco : 'inicio');
      },
      voltar: () => undefined,
      recarregar: () => undefined,
      endereco: () => `${ORIGEM}${atual}`,
      carregando: () => false,
      executar,
      executarNoTopo: executar,
      mostrar: () => {
        tribunal.mostrada = true;
      },
      fechar: () => {
        tribunal.fechada = true;
      },
    };
  };
  const aoCapturar = ({ texto }: Captura): Lido => {
    const lida = paginas[texto.trim()]?.lida ?? { motivo: 'nao_reconhecido' };
    if ('motivo' in lida) throw Object.assign(new Error('Não reconheci a tela.'), lida);
    return lida;
  };
  return { tribunal, abrirTela, aoCapturar };
}
