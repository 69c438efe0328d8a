import { appendFileSync, existsSync, readFileSync } from 'node:fs';
import { join } from 'node:path';
import { criar as criarRecentes } from '../src/consultation/assistida/consultas-recentes.js';
import { criarFonteDoTribunal } from '../src/consultation/assistida/fonte-do-tribunal.js';
import { criarAcompanhamentos } from '../src/consultation/monitoramento/acompanhamento-local.js';
import * as caixa from '../src/consultation/monitoramento/alertas-djen.js';
import { criarAlertasDeProcessos } from '../src/consultation/monitoramento/alertas-processos.js';
import { guardado } from '../src/consultation/monitoramento/arquivo.js';
import { criarAtualizador } from '../src/consultation/monitoramento/atualizador-processos.js';
import { criarMonitorDjen } from '../src/consultation/monitoramento/monitor-djen.js';
import { criar as criarBanco } from '../src/research/banco/banco-processos.js';
import { comOrigem, type OpcoesPesquisa } from '../src/research/pesquisa/opcoes.js';
import { pesquisar } from '../src/research/pesquisa/pesquisar.js';
import { digitosVerificadores } from '../src/shared/cnj.js';
import type { ResultadoProfundo } from '../src/shared/research/datajud.js';
import { COLECOES } from '../src/store/colecoes.js';
import { criarDiario } from './diario-simulado.js';

/**
 * For tests: a month of an office that follows 200 lawsuits with the real engine, court source, bank and monitors. Its sources tell
 * what happens in each lawsuit and when; now and then they are silent.
 */

const MINUTO = 60_000;
const DIA = 24 * 60 * MINUTO;
const INICIO = Date.parse('2027-03-01T11:00:00Z');
const HORAS_ABERTO = 1;
const PROCESSOS = 200;
const INSCRICOES = 20;
/** Until everything has been looked up once, nothing happens: what was there before is no news. */
const PRIMEIRO_ATO = INICIO + 6 * DIA;
const ULTIMO_ATO = INICIO + 24 * DIA;
/** By then everything has been looked up once more, with every source answering. */
const FIM = INICIO + 30 * DIA;

/** Always the same chances, so that a killed office finds the same world again. */
function criarSorteio(semente: number) {
  let estado = semente;
  return (ate: number): number => {
    estado = (Math.imul(estado, 1_103_515_245) + 12_345) & 0x7fffffff;
    return Math.floor((estado / 0x80000000) * ate);
  };
}

function criarMundo() {
  const sortear = criarSorteio(7);
  const momentos = (quantos: number) =>
    Array.from({ length: quantos }, () => PRIMEIRO_ATO + sortear(ULTIMO_ATO - PRIMEIRO_ATO));
  return Array.from({ length: PROCESSOS }, (_, indice) => {
    const sequencial = String(indice + 1).padStart(7, '0');
    const origem = '20248260100';
    const historico = [400, 300, 200].map((dias) => ({ quando: INICIO - dias * DIA, nome: `Antigo ${dias}` }));
    const novos = momentos(sortear(5)).map((quando, n) => ({ quando, nome: `Ato ${indice}-${n}` }));
    return {
      numero: sequencial + digitosVerificadores(sequencial, origem) + origem,
      oab: `${1000 + (indice % INSCRICOES)}/SP`,
      atos: [...historico, ...novos],
      publicacoes: momentos(sortear(4)),
    };
  });
}

const MUNDO = new Map(criarMundo().map((processo) => [processo.numero, processo]));
const iso = (momento: number): string => new Date(momento).toISOString();

/** For three hours at a time a source answers nothing, or wants no more questions. */
function exigirResposta(fonte: number, agora: number): void {
  const sorteio = criarSorteio(fonte * 7919 + Math.floor(agora / (3 * 60 * MINUTO)));
  if (agora < ULTIMO_ATO && sorteio(100) < 15) throw new Error(sorteio(2) ? 'HTTP 429' : 'A fonte não respondeu');
}

const atosAte = (numero: string, momento: number) => MUNDO.get(numero)!.atos.filter(({ quando }) => quando <= momento);

/** The court shows an act at once; the statistics bring it a month later and in other words. */
function criarFontes(agora: () => number, banco: ReturnType<typeof criarBanco>): OpcoesPesquisa {
  const falhou = async (numero: string) => ({ pendente: 'falhou' as const, mensagem: '', tribunal: 'TJSP', numero });
  return {
    labHabilitado: () => true,
    consultaRobo: criarFonteDoTribunal({
      robo: {
        disponivelPara: () => true,
        async consultar(numero) {
          exigirResposta(Number(numero.slice(5, 7)), agora());
          const movimentos = atosAte(numero, agora()).map(({ quando, nome }) => ({
            data: iso(quando).slice(0, 10),
            nome,
          }));
          const consultadoEm = iso(agora());
          return { itens: [{ tipo: 'processo', fonte: 'TJSP — e-SAJ', numero, movimentos, consultadoEm }] };
        },
      },
      interativa: { consultar: falhou },
      emFundo: { consultar: falhou },
      banco,
      recentes: criarRecentes({ agora }),
    }),
    async consultaDatajud({ valor: numero }) {
      exigirResposta(100, agora());
      const movimentos = atosAte(numero, agora() - 30 * DIA)
        .map(({ quando, nome }) => ({ data: iso(quando), nome: `${nome} (TPU)`, codigo: '1' }))
        .reverse();
      const registro = { numero, tribunal: 'TJSP', alias: 'tjsp', grau: 'G1', assuntos: [], movimentos };
      return { itens: [registro], instancias: [], dica: '' } as unknown as ResultadoProfundo;
    },
    async consultaDJENImpl() {
      exigirResposta(200, agora());
      return { itens: [], total: 0, periodo: null, completo: true, estrategia: 'janela' };
    },
    consultaBanco: banco.cache_item,
  };
}

/**
 * Lives through the month in a data folder, from where the last run was killed. What the desktop showed stands in
 * `avisos.log`, a line a notice.
 */
export async function viver(pasta: string): Promise<void> {
  const relogio = join(pasta, 'relogio.log');
  // A kill may have cut a line short.
  const marcas = existsSync(relogio) ? readFileSync(relogio, 'utf8').match(/^\d{13}$/gm) : null;
  let agora = Number(marcas?.at(-1) ?? INICIO);
  const deAgora = () => new Date(agora);

  const alertas = criarAlertasDeProcessos({
    pasta,
    agora: deAgora,
    avisar: (texto) => appendFileSync(join(pasta, 'avisos.log'), `${texto}\n`),
  });
  const banco = criarBanco({ base: pasta, agora: () => agora, aoMudar: alertas.alertarMudancas });
  const fontes = criarFontes(() => agora, banco);
  const atualizador = criarAtualizador({
    banco,
    espacoEntreMs: 0,
    pesquisar: (pedido, { origem }) => pesquisar(pedido, comOrigem(fontes, origem)),
  });

  const diario = criarDiario();
  const acompanhamentos = criarAcompanhamentos({
    guardados: guardado(pasta, COLECOES.acompanhamentos),
    agora: deAgora,
    async consultarDjen(pedido, pagina) {
      exigirResposta(300, agora);
      return diario.consultar(pedido, pagina);
    },
  });
  const monitor = criarMonitorDjen({
    acompanhamentos,
    registrar: (lote) => caixa.registrar(pasta, lote),
    antes: alertas.contarAdiados,
    agora: deAgora,
    espacoEntreMs: 0,
  });

  const seguidos = new Set(banco.listar().map(({ numero }) => numero));
  for (const numero of MUNDO.keys()) if (!seguidos.has(numero)) banco.monitorar(numero);
  const vigiadas = new Set(acompanhamentos.ler().map(({ valor }) => valor));
  for (const oab of new Set(Array.from(MUNDO.values(), (processo) => processo.oab))) {
    if (!vigiadas.has(oab)) acompanhamentos.adicionar({ tipo: 'oab', valor: oab });
  }

  const porPublicar = Array.from(MUNDO.values())
    .flatMap(({ numero, oab, publicacoes }) =>
      publicacoes.map((quando, n) => ({ quando, oab, processo: numero, hash: `${numero}-${n}` })),
    )
    .sort((a, b) => b.quando - a.quando);
  // In place of the windows, which keep the real application running.
  const janela = setInterval(() => undefined, MINUTO);
  for (; agora < FIM; agora += 5 * MINUTO) {
    if ((agora - INICIO) % DIA >= HORAS_ABERTO * 60 * MINUTO) continue;
    while (porPublicar.length && porPublicar.at(-1)!.quando <= agora) {
      const { quando, ...publicacao } = porPublicar.pop()!;
      diario.publicar({ ...publicacao, data: iso(quando).slice(0, 10) });
    }
    appendFileSync(relogio, `\n${agora}\n`);
    if (agora % (10 * MINUTO) === 0) await atualizador.tick();
    if (agora % (15 * MINUTO) === 0) await monitor.tick();
  }
  clearInterval(janela);
}

/** What the office must have been told by the end, each once: movements by their names, publications by their keys. */
export function oQueAconteceu() {
  const processos = Array.from(MUNDO.values());
  return {
    movimentos: processos.flatMap(({ atos }) =>
      atos.filter(({ quando }) => quando >= INICIO).map(({ nome }) => `Nova movimentação: ${nome}`),
    ),
    publicacoes: processos.flatMap(({ numero, publicacoes }) => publicacoes.map(() => numero)),
  };
}
