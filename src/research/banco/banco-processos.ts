import { join } from 'node:path';
import { porLista } from '../../disk/json.js';
import { imutavel } from '../../shared/listas.js';
import {
  type AnotacaoDoBanco,
  ARQUIVO_DO_BANCO,
  type DetalheDoBanco,
  type EstatisticasDoBanco,
  type FiltroDoBanco,
  type MovimentosVistos,
  type MudancaProcesso,
  type OrigemDaEscrita,
  type ProcessoDoBanco,
  type Verificacao,
} from '../../shared/research/banco-processos.js';
import { FONTE_DATAJUD, type ItemPesquisa } from '../../shared/research/pesquisa.js';
import { ordemDeTexto, somenteDigitos } from '../../shared/texto.js';
import { abrir } from './armazem.js';
import { extrair, type ParaGuardar } from './extrair.js';
import { filtrar } from './filtro.js';
import { criarRegistro, juntar } from './juntar.js';
import { mudancaDe, seguido } from './novidade.js';
import { type RegistroBanco, registroVazio } from './registro.js';
import { pendentes, quantosPendentes } from './vez.js';
import { comoItem, detalhado } from './vistas.js';

const MINUTO = 60_000;
const HORA = 60 * MINUTO;
const MAX_PROCESSOS = 20_000;
/** So many updates made in part have their next turn within the hour. */
const PARTES_SEGUIDAS = 6;
/** Few movements have names of their own: these lawsuits hold nearly all that occur. */
const LIDOS_PARA_NOMES = 40;

interface Opcoes {
  /** The data folder. */
  base: string;
  agora?: () => number;
  /** How long a lawsuit waits for its next query. */
  intervaloMs?: number;
  /** Tells of what a write changed in the office's lawsuits. When it fails, the write is refused. */
  aoMudar?: (mudancas: readonly MudancaProcesso[]) => void;
  /** The present names of the office's clients, by their ids: the same map for as long as none changes. */
  nomesDosClientes?: () => ReadonlyMap<string, string>;
  /** Tells that the file was damaged, and how many lawsuits could be read in it. */
  aoEstranhar?: (salvos: number) => void;
}

interface ResultadoDaConsulta {
  sucesso?: boolean;
  /** The gazette or the court gave no answer: its next turn comes soon. */
  emParte?: boolean;
  /** A source wasn't asked, for it had been silent to others. */
  poupada?: boolean;
  erro?: string;
}

/** A CNJ number in any punctuation, or nothing. */
const numeroInteiro = (valor: unknown): string => {
  const digitos = somenteDigitos(valor);
  return digitos.length === 20 ? digitos : '';
};

/** The same with the names that clients have now. */
const comNomesAtuais = porLista(
  (_vistas: readonly ProcessoDoBanco[]) => new Map<ReadonlyMap<string, string>, readonly ProcessoDoBanco[]>(),
);

function comClientes<V extends ProcessoDoBanco>(vista: V, nomes: ReadonlyMap<string, string>): V {
  if (!vista.clientes.some(({ id, nome }) => (nomes.get(id) ?? nome) !== nome)) return vista;
  return { ...vista, clientes: vista.clientes.map(({ id, nome }) => ({ id, nome: nomes.get(id) ?? nome })) };
}

const listagens = porLista((_vistas: readonly ProcessoDoBanco[]) => new Map<string, readonly ProcessoDoBanco[]>());

/**
 * One record for every lawsuit that any search or reading ever found. It answers at once what was known, tells what is
 * new at each reading, and keeps the schedule of those that the office follows. It never stands in for the court.
 */
export function criar({ base, agora = Date.now, intervaloMs, aoMudar, aoEstranhar, ...opcoes }: Opcoes) {
  const semNomes: ReadonlyMap<string, string> = new Map();
  const { nomesDosClientes = () => semNomes } = opcoes;
  const intervalo = Math.min(Math.max(intervaloMs || 6 * HORA, 10 * MINUTO), 24 * HORA);
  const armazem = abrir(join(base, ARQUIVO_DO_BANCO), aoEstranhar);
  const instante = (depois = 0): string => new Date(agora() + depois).toISOString();

  /** Whoever is followed from now on is asked for at once: a search that found it hasn't asked the gazette for it. */
  const vezDe = ({ diarioEm, proximaConsulta, ultimaConsulta }: RegistroBanco) => ({
    publicadoSemAviso: undefined,
    ...(diarioEm && proximaConsulta
      ? { proximaConsulta, ultimaConsulta }
      : { proximaConsulta: instante(), ultimaConsulta: '' }),
  });

  /** Changes one known lawsuit and writes. Nothing for one that the bank doesn't hold, or when nothing changes. */
  function alterar(numero: unknown, mudar: (registro: RegistroBanco) => Partial<RegistroBanco> | undefined): boolean {
    const registro = armazem.obter(numeroInteiro(numero));
    if (!registro) return false;
    const mudanca = mudar(registro);
    if (mudanca) {
      armazem.definir({ ...registro, ...mudanca });
      armazem.gravar();
    }
    return true;
  }

  /** Lets go what searches found longest ago, and nothing that the office follows or has registered. */
  function podar(): void {
    const excesso = armazem.quantos() - MAX_PROCESSOS;
    if (excesso <= 0) return;
    const antigos = armazem
      .vistas()
      .filter(({ monitorado, carteira }) => !monitorado && !carteira)
      .sort((a, b) => ordemDeTexto(a.atualizadoEm, b.atualizadoEm));
    for (const { numero } of antigos.slice(0, excesso)) armazem.remover(numero);
  }

  function registrarResultado(
    resultado: ParaGuardar,
    { origem = 'pesquisa', monitorar = false }: { origem?: OrigemDaEscrita; monitorar?: boolean } = {},
  ) {
    const mudancas: MudancaProcesso[] = [];
    const registros: RegistroBanco[] = [];
    let novosProcessos = 0;
    let comNovidade = 0;
    let novasMovimentacoes = 0;
    const quando = instante();
    const seguir = monitorar && { monitorado: true, seguidoEm: quando };
    const daAtualizacao = origem === 'atualizacao' || origem === 'refresh';

    for (const extrato of extrair(resultado, quando)) {
      const anterior = armazem.obter(extrato.numero);
      if (!anterior) {
        if (!extrato.fontes.length) continue;
        const vazio = registroVazio(extrato.numero, quando, origem);
        const base = { ...vazio, ultimaConsulta: quando, proximaConsulta: instante(intervalo), monitorado: false };
        const novo = criarRegistro(extrato, { ...base, ...seguir }, quando);
        registros.push(monitorar ? { ...novo, ...vezDe(novo) } : novo);
        novosProcessos++;
        continue;
      }
      const deAntes = anterior.numeroAntigo ? armazem.obter(anterior.numeroAntigo)?.movimentos : undefined;
      // What a search had left unseen is how things stood, and so is what the first update finds, source by source.
      const comeca = seguir && !seguido(anterior) && seguir;
      const primeiraVolta = daAtualizacao && !anterior.ultimaConsulta;
      const lido = juntar({ ...anterior, ...comeca }, extrato, quando, { deAntes, primeiraVolta });
      const { novas, publicacoes } = lido;
      const registro = comeca ? { ...lido.registro, ...vezDe(lido.registro) } : lido.registro;
      registros.push(registro);
      if (novas.length) comNovidade++;
      novasMovimentacoes += novas.length;
      const semMudanca = (comeca || primeiraVolta) && !novas.length;
      const mudanca = mudancaDe(semMudanca ? registro : anterior, registro, novas, publicacoes);
      if (mudanca) mudancas.push(mudanca);
    }
    // Told before it counts as known: what the alert box can't take, or what a crash cuts short, the next reading finds again.
    if (mudancas.length) aoMudar?.(mudancas);
    registros.forEach(armazem.definir);
    podar();
    armazem.gravar();
    return { novosProcessos, comNovidade, novasMovimentacoes, mudancas };
  }

  function monitorar(valor: unknown, sim = true, { tribunal = '' }: { tribunal?: string } = {}) {
    const numero = numeroInteiro(valor);
    if (!numero) throw new Error('Número CNJ inválido.');
    const conhecido = armazem.obter(numero);
    const registro = conhecido ?? (sim && { ...registroVazio(numero, instante(), 'monitorar'), tribunal });
    if (registro) {
      const jaSeguido = conhecido && seguido(conhecido);
      const seguidoEm = jaSeguido ? conhecido.seguidoEm : instante();
      armazem.definir({ ...registro, ...(sim && !jaSeguido && vezDe(registro)), seguidoEm, monitorado: sim });
      armazem.gravar();
    }
    return { ok: true as const, monitorado: sim };
  }

  /**
   * A lawsuit goes by another number now: who was told of its movements still is, since when he was. The old number may be
   * another lawsuit of the office; else it is a stranger's.
   */
  function renumerar({ de, para }: { de: string; para: string }): void {
    const antigo = armazem.obter(numeroInteiro(de));
    const numero = numeroInteiro(para);
    if (!antigo || !numero) return;
    if (antigo.monitorado !== false) {
      monitorar(numero);
      if (!antigo.carteira) monitorar(antigo.numero, false);
    }
    const { seguidoEm = antigo.primeiraVez } = antigo;
    alterar(numero, (novo) =>
      seguidoEm < (novo.seguidoEm ?? '9') ? { seguidoEm, numeroAntigo: antigo.numero } : undefined,
    );
  }

  /** Tells the bank which lawsuits are the office's own: they are queried like the followed ones, without alerts. */
  function definirCarteira(numeros: readonly unknown[]): { carteira: number } {
    const carteira = new Set(numeros.map(numeroInteiro).filter(Boolean));
    const marcados = new Set<string>();
    for (const vista of armazem.vistas()) {
      if (!vista.carteira) continue;
      marcados.add(vista.numero);
      if (!carteira.has(vista.numero)) armazem.definir({ ...armazem.obter(vista.numero)!, carteira: false });
    }
    for (const numero of carteira) {
      if (marcados.has(numero)) continue;
      const registro = armazem.obter(numero) ?? {
        ...registroVazio(numero, instante(), 'carteira'),
        monitorado: false,
      };
      const seguidoEm = seguido(registro) ? registro.seguidoEm : instante();
      armazem.definir({ ...registro, ...(!seguido(registro) && vezDe(registro)), seguidoEm, carteira: true });
    }
    armazem.gravar();
    return { carteira: carteira.size };
  }

  /**
   * The lawsuit's class, and what the court statistics call the movements of the national table: in this lawsuit and in
   * those that were read last. Some sources know only the codes.
   */
  function nomesDe(numero: string): { classe: string; movimentos: ReadonlyMap<string, string> } {
    const ultimos = armazem
      .vistas()
      .toSorted((a, b) => ordemDeTexto(b.atualizadoEm, a.atualizadoEm))
      .slice(0, LIDOS_PARA_NOMES);
    const movimentos = [numero, ...ultimos.map((vista) => vista.numero)]
      .flatMap((lido) => armazem.obter(lido)?.movimentos ?? [])
      .filter(({ fonte, codigo, nome }) => fonte === FONTE_DATAJUD && codigo && nome);
    return {
      classe: armazem.obter(numero)?.classe ?? '',
      movimentos: new Map(movimentos.map(({ codigo, nome }) => [codigo, nome])),
    };
  }

  function registrarConsulta(
    numero: unknown,
    { sucesso = true, emParte = false, poupada = false, erro = '' }: ResultadoDaConsulta = {},
  ): void {
    alterar(numero, ({ falhas, ultimaFalha }) => {
      if (sucesso) {
        const partes = ultimaFalha ? 0 : falhas;
        // The gazette was silent: a summons may have come that day. Where it stays so, the courts aren't asked every hour.
        const espera = emParte && partes < PARTES_SEGUIDAS ? Math.min(intervalo, HORA) : intervalo;
        // Before those that were asked in vain, or these would have the source rest each time that its turn comes.
        const proximaConsulta = instante(poupada ? espera / 2 : espera);
        return {
          ultimaConsulta: instante(),
          falhas: emParte ? partes + Number(!poupada) : 0,
          ultimaFalha: '',
          proximaConsulta,
        };
      }
      const espera = Math.min(intervalo, MINUTO * 2 ** Math.min(falhas + 1, 6));
      return { falhas: falhas + 1, ultimaFalha: erro.slice(0, 200), proximaConsulta: instante(espera) };
    });
  }

  /** Whoever presses for it doesn't wait until those that failed have their turn again. */
  function adiantarFalhos(): void {
    const falhos = Array.from(armazem.seguidas(), ({ vista }) => vista).filter(({ ultimaFalha }) => ultimaFalha);
    for (const { numero } of falhos) armazem.definir({ ...armazem.obter(numero)!, proximaConsulta: instante() });
    armazem.gravar();
  }

  function anotar(numero: unknown, { resumo = '', cliente }: AnotacaoDoBanco = {}): { ok: boolean } {
    const ok = alterar(numero, ({ classe, resumoBusca, clientes = [] }) => ({
      resumoBusca: resumo && !classe ? resumo.slice(0, 240) : resumoBusca,
      clientes: comCliente(clientes, cliente),
    }));
    return { ok };
  }

  /** Why the lawyer is needed at the court, or null once nobody is. */
  function definirVerificacao(numero: unknown, info: Partial<Omit<Verificacao, 'em'>> | null): void {
    alterar(numero, ({ verificacao }) => {
      const nova = info && {
        tipo: info.tipo || 'verificacao',
        motivo: (info.motivo ?? '').slice(0, 240),
        causa: info.causa,
        // Who gives no answer now hasn't shown the rest either.
        emParte: info.emParte ?? verificacao?.emParte,
        em: instante(),
      };
      const igual = (['tipo', 'motivo', 'causa', 'emParte'] as const).every(
        (campo) => verificacao?.[campo] === nova?.[campo],
      );
      return igual ? undefined : { verificacao: nova };
    });
  }

  /** The same answer for as long as the bank stays as it is: a page that has it already isn't sent it again. */
  function listar(filtro: FiltroDoBanco = {}): readonly ProcessoDoBanco[] {
    const guardadas = armazem.vistas();
    const nomes = nomesDosClientes();
    const atuais = comNomesAtuais(guardadas);
    const vistas = atuais.get(nomes) ?? guardadas.map((vista) => comClientes(vista, nomes));
    atuais.set(nomes, vistas);
    const feitas = listagens(vistas);
    const pedido = JSON.stringify(filtro);
    const lista = feitas.get(pedido) ?? imutavel(filtrar(vistas, filtro));
    feitas.set(pedido, lista);
    return lista;
  }

  function estatisticas(daCasa = false): EstatisticasDoBanco {
    const seguidos = armazem.vistas().filter(({ monitorado, carteira }) => monitorado || (daCasa && carteira));
    return {
      total: seguidos.length,
      comNovidade: seguidos.filter(({ novidades }) => novidades > 0).length,
      novidades: seguidos.reduce((soma, { novidades }) => soma + novidades, 0),
      precisamDoAdvogado: seguidos.filter(({ verificacao }) => verificacao?.tipo === 'verificacao').length,
      intervaloHoras: intervalo / HORA,
    };
  }

  return {
    adiantar: armazem.adiantar,
    deUmaVez: armazem.deUmaVez,
    reler: armazem.reler,
    registrarResultado,
    obter(numero: unknown): DetalheDoBanco | null {
      const registro = armazem.obter(numeroInteiro(numero));
      return registro ? comClientes(detalhado(registro), nomesDosClientes()) : null;
    },
    listar,
    seguidos: () => Array.from(armazem.seguidas(), ({ vista }) => vista),
    /** Nothing for a lawsuit that is followed and of which no source has told anything yet. */
    cache_item(numero: unknown): ItemPesquisa | null {
      const registro = armazem.obter(numeroInteiro(numero));
      return registro?.fontes.length ? comoItem(registro) : null;
    },
    marcarVisto(numero: unknown): { ok: true } {
      alterar(numero, ({ novidades }) => (novidades ? { novidades: 0, novas: [], devolvido: undefined } : undefined));
      return { ok: true };
    },
    marcarTodosVistos(vistos?: readonly MovimentosVistos[]): { ok: true } {
      const todos = () => Array.from(armazem.seguidas(), ({ vista }) => vista).filter(({ novidades }) => novidades);
      for (const { numero, novas } of vistos ?? todos()) {
        const registro = armazem.obter(numeroInteiro(numero));
        if (!registro?.novidades) continue;
        const restantes = registro.novas?.filter((id) => !novas.includes(id)) ?? [];
        if (restantes.length !== registro.novidades) {
          const devolvido = restantes.length ? registro.devolvido : undefined;
          armazem.definir({ ...registro, novidades: restantes.length, novas: restantes, devolvido });
        }
      }
      armazem.gravar();
      return { ok: true };
    },
    /** Somebody hasn't dealt with them after all. */
    marcarNovos(vistos: readonly MovimentosVistos[]): { ok: true } {
      armazem.deUmaVez(() => {
        for (const { numero, novas: voltam } of vistos) {
          alterar(numero, ({ movimentos, novidades, novas = [] }) => {
            const conhecidas = new Set(movimentos.flatMap(({ id, idAntes = '' }) => [id, idAntes]));
            const todas = [...new Set([...novas, ...voltam.filter((id) => conhecidas.has(id))])];
            return { novas: todas, novidades: Math.max(novidades, todas.length), devolvido: true as const };
          });
        }
      });
      return { ok: true };
    },
    remover(numero: unknown): { removido: boolean } {
      const removido = armazem.remover(numeroInteiro(numero));
      armazem.gravar();
      return { removido };
    },
    pendentes: (limite = 10) => pendentes(armazem.seguidas(), limite, { quando: agora(), intervalo }),
    quantosPendentes: () => quantosPendentes(armazem.seguidas(), { quando: agora(), intervalo }),
    registrarConsulta,
    adiantarFalhos,
    estatisticas,
    anotar,
    monitorar,
    renumerar,
    definirCarteira,
    definirVerificacao,
    nomesDe,
    sistemaDe: (numero: string): string => armazem.obter(numero)?.sistema ?? '',
  };
}

export type BancoDeProcessos = ReturnType<typeof criar>;

type Cliente = NonNullable<RegistroBanco['clientes']>[number];

function comCliente(clientes: readonly Cliente[], cliente: Partial<Cliente> = {}): readonly Cliente[] {
  const novo = { id: (cliente.id ?? '').slice(0, 80), nome: (cliente.nome ?? '').slice(0, 160) };
  if (!novo.id && !novo.nome) return clientes;
  const conhecido = clientes.some(({ id, nome }) => (novo.id ? id === novo.id : nome === novo.nome));
  return conhecido ? clientes : [...clientes, novo].slice(0, 10);
}
