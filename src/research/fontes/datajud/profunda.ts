import { agoraIso } from '../../../shared/datas.js';
import { plural } from '../../../shared/escrita.js';
import type { RegistroDatajud, ResultadoDatajud, ResultadoProfundo } from '../../../shared/research/datajud.js';
import { falhaPor, motivoDe } from '../../../shared/research/motivos.js';
import { mensagemDe } from '../../../shared/texto.js';
import type { AoAguardar } from './espera.js';
import { aliasSuperior, cnj } from './indices.js';

export interface Busca {
  valor: string;
  /** The index to search, when it isn't that of the number's court. */
  alias?: string;
}

export interface OpcoesDaBusca {
  /** The longest wait for a limit of the service; without one, none. */
  esperarLimiteMs?: number;
  aoAguardar?: AoAguardar;
}

const MAIOR_ESPERA = 35_000;

type Instancia = ResultadoProfundo['instancias'][number];

/** Indices overlap: each instance of the lawsuit counts once. */
function semRepetir(itens: readonly RegistroDatajud[]): RegistroDatajud[] {
  const porInstancia = new Map<string, RegistroDatajud>();
  for (const item of itens) {
    const instancia = [item.alias, item.grau, item.orgaoCodigo || item.orgao].join('|');
    if (!porInstancia.has(instancia)) porInstancia.set(instancia, item);
  }
  return [...porInstancia.values()];
}

/** Courts send their lawsuits some weeks late. */
function dicaPara(numero: string): string {
  const recente = Number(numero.slice(9, 13)) >= new Date().getFullYear() - 1;
  return recente ? 'Processo recente: o DataJud atrasa algumas semanas. Veja o site do tribunal.' : '';
}

/** Searches the number's court and, when that has nothing, the superior court where its appeals end up. */
export async function buscarComSuperior(
  buscar: (busca: Busca, opcoes: OpcoesDaBusca) => Promise<ResultadoDatajud>,
  { valor, alias }: Busca,
  opcoes: Pick<OpcoesDaBusca, 'aoAguardar'> = {},
): Promise<ResultadoProfundo> {
  const numero = cnj(valor);
  if (numero[13] === '1') {
    throw falhaPor('nao_aceita', 'O DataJud não tem os processos do STF. Consulte o site do STF.');
  }
  const comEspera = { ...opcoes, esperarLimiteMs: MAIOR_ESPERA };
  const principal = await buscar({ valor: numero, alias }, comEspera);
  const lida = ({ alias, doArquivo, itens }: ResultadoDatajud): Instancia => ({
    alias,
    estado: doArquivo ? 'dados salvos' : 'consultada',
    detalhe: plural(itens.length, 'registro', 'registros'),
  });
  const lidas = [principal];

  const superior = aliasSuperior(numero);
  if (!alias && !principal.itens.length && superior && superior !== principal.alias) {
    const outra = await buscar({ valor: numero, alias: superior }, comEspera).catch((erro) => {
      // A part that wasn't read may be the one that has it.
      const mensagem = `${superior.toUpperCase()} não respondeu: ${mensagemDe(erro)}`;
      throw Object.assign(new Error(mensagem, { cause: erro }), { motivo: motivoDe(erro) });
    });
    lidas.push(outra);
  }
  const achada = lidas.find(({ itens }) => itens.length) ?? principal;
  const { itens } = achada;
  return {
    ...achada,
    itens: semRepetir(itens),
    instancias: lidas.map(lida),
    consultadoEm: agoraIso(),
    dica: itens.length ? '' : dicaPara(numero),
    aviso: 'Confira os prazos na fonte oficial.',
  };
}
