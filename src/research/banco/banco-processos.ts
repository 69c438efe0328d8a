import { join } from 'node:path';
import { porLista } from '../../disk/json.js';
import { imutavel } from '../../shared/listas.js';
import type {
  AnotacaoDoBanco,
  DetalheDoBanco,
  EstatisticasDoBanco,
  FiltroDoBanco,
  MudancaProcesso,
  OrigemDaEscrita,
  ProcessoDoBanco,
  Verificacao,
} from '../../shared/research/banco-processos.js';
import type { ItemPesquisa } from '../../shared/research/pesquisa.js';
import { ordemDeTexto, semAcentos, somenteDigitos } from '../../shared/texto.js';
import { abrir } from './armazem.js';
import { extrair, type ParaGuardar } from './extrair.js';
import { criarRegistro, juntar } from './juntar.js';
import { type RegistroBanco, registroVazio } from './registro.js';
import { comoItem, detalhado } from './vistas.js';

const MINUTO = 60_000;
const HORA = 60 * MINUTO;
const MAX_PROCESSOS = 20_000;

interface Opcoes {
  /** The data folder. */
  base: string;
  agora?: () => number;
  /** How long a lawsuit waits for its next query. */
  intervaloMs?: number;
  /** Told of what a write changed in lawsuits that the user follows. */
  aoMudar?: ((mudancas: readonly MudancaProcesso[], contexto: { origem: OrigemDaEscrita }) => void) | null;
}

/** A CNJ number in any punctuation, or nothing. */
const numeroInteiro = (valor: unknown): string => {
  const digitos = somenteDigitos(valor);
  return digitos.length === 20 ? digitos : '';
};

const textoDeBusca = (vista: ProcessoDoBanco): string =>
  semAcentos(
    JSON.stringify([
      vista.numeroFormatado,
      vista.tribunal,
      vista.classe,
      vista.partes,
      vista.clientes.map(({ nome }) => nome),
      vista.resumoBusca,
    ]),
  );

const listagens = porLista((_vistas: readonly ProcessoDoBanco[]) => new Map<string, readonly ProcessoDoBanco[]>());

const dataDaVista = ({ ultimoMovimento, atualizadoEm }: ProcessoDoBanco): string =>
  ultimoMovimento?.data || atualizadoEm;

function filtrar(vistas: readonly ProcessoDoBanco[], filtro: FiltroDoBanco): readonly ProcessoDoBanco[] {
  const { q = '', apenasNovidades = false, monitorados = true, numeros, limite } = filtro;
  const pedidos = numeros && new Set(numeros);
  const termo = semAcentos(q);
  return vistas
    .filter((vista) => vista.monitorado || !monitorados)
    .filter((vista) => !pedidos || pedidos.has(vista.numero))
    .filter((vista) => vista.novidades > 0 || !apenasNovidades)
    .filter((vista) => !termo || textoDeBusca(vista).includes(termo))
    .sort((a, b) => b.novidades - a.novidades || ordemDeTexto(dataDaVista(b), dataDaVista(a)))
    .slice(0, limite);
}

/**
 * One record for every lawsuit that any search or reading ever found. It answers at once what was known, tells what is
 * new at each reading, and keeps the schedule of those that the office follows. It never stands in for the court.
 */
export function criar({ base, agora = Date.now, intervaloMs, aoMudar }: Opcoes) {
  const intervalo = Math.min(Math.max(intervaloMs || 6 * HORA, 10 * MINUTO), 24 * HORA);
  const armazem = abrir(join(base, 'banco-processos.json'));
  const instante = (depois = 0): string => new Date(agora() + depois).toISOString();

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

  function podar(): void {
    const excesso = armazem.quantos() - MAX_PROCESSOS;
    if (excesso <= 0) return;
    const antigos = armazem.vistas().toSorted((a, b) => ordemDeTexto(a.atualizadoEm, b.atualizadoEm));
    for (const { numero } of antigos.slice(0, excesso)) armazem.remover(numero);
  }

  function registrarResultado(
    resultado: ParaGuardar,
    { origem = 'pesquisa', monitorar = false }: { origem?: OrigemDaEscrita; monitorar?: boolean } = {},
  ) {
    const mudancas: MudancaProcesso[] = [];
    let novosProcessos = 0;
    let comNovidade = 0;
    let novasMovimentacoes = 0;
    const quando = instante();

    for (const extrato of extrair(resultado)) {
      const anterior = armazem.obter(extrato.numero);
      if (!anterior) {
        const vazio = registroVazio(extrato.numero, quando, origem);
        const base = { ...vazio, ultimaConsulta: quando, proximaConsulta: instante(intervalo), monitorado: monitorar };
        armazem.definir(criarRegistro(extrato, base, quando));
        novosProcessos++;
        continue;
      }
      const { registro, novas } = juntar(anterior, extrato, quando);
      if (monitorar) registro.monitorado = true;
      armazem.definir(registro);
      if (novas.length) comNovidade++;
      novasMovimentacoes += novas.length;
      const mudanca = mudancaDe(anterior, registro, novas);
      if (mudanca) mudancas.push(mudanca);
    }
    podar();
    // Told before it is written: after a crash in between, the next reading finds the same again, and tells nothing twice.
    if (mudancas.length) {
      try {
        aoMudar?.(mudancas, { origem });
      } catch {
        // The write stands; whoever tells the user of it looks after its own failures.
      }
    }
    armazem.gravar();
    return { novosProcessos, comNovidade, novasMovimentacoes, mudancas };
  }

  function monitorar(valor: unknown, sim = true, { tribunal = '' }: { tribunal?: string } = {}) {
    const numero = numeroInteiro(valor);
    if (!numero) throw new Error('Número CNJ inválido.');
    const registro = armazem.obter(numero) ?? (sim && { ...registroVazio(numero, instante(), 'monitorar'), tribunal });
    if (registro) {
      const proximaConsulta = registro.proximaConsulta || (sim ? instante() : '');
      armazem.definir({ ...registro, proximaConsulta, monitorado: sim });
      armazem.gravar();
    }
    return { ok: true as const, monitorado: sim };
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
      armazem.definir({ ...registro, proximaConsulta: registro.proximaConsulta || instante(), carteira: true });
    }
    armazem.gravar();
    return { carteira: carteira.size };
  }

  function registrarConsulta(
    numero: unknown,
    { sucesso = true, erro = '' }: { sucesso?: boolean; erro?: string } = {},
  ): void {
    alterar(numero, ({ falhas }) => {
      if (sucesso) {
        return { ultimaConsulta: instante(), falhas: 0, ultimaFalha: '', proximaConsulta: instante(intervalo) };
      }
      const espera = Math.min(intervalo, MINUTO * 2 ** Math.min(falhas + 1, 6));
      return { falhas: falhas + 1, ultimaFalha: erro.slice(0, 200), proximaConsulta: instante(espera) };
    });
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
        em: instante(),
      };
      const igual = verificacao?.tipo === nova?.tipo && verificacao?.motivo === nova?.motivo;
      return igual ? undefined : { verificacao: nova };
    });
  }

  /** The same answer for as long as the bank stays as it is: a page that has it already isn't sent it again. */
  function listar(filtro: FiltroDoBanco = {}): readonly ProcessoDoBanco[] {
    const vistas = armazem.vistas();
    const feitas = listagens(vistas);
    const pedido = JSON.stringify(filtro);
    const lista = feitas.get(pedido) ?? imutavel(filtrar(vistas, filtro));
    feitas.set(pedido, lista);
    return lista;
  }

  function devidas(): readonly ProcessoDoBanco[] {
    const quando = instante();
    return armazem.seguidas().filter(({ proximaConsulta }) => proximaConsulta <= quando);
  }

  /** The few lawsuits that wait longest for their next query. */
  function pendentes(limite = 10): string[] {
    const primeiras: ProcessoDoBanco[] = [];
    for (const vista of devidas()) {
      const lugar = primeiras.findLastIndex(({ proximaConsulta }) => proximaConsulta <= vista.proximaConsulta) + 1;
      if (lugar >= Math.max(1, limite)) continue;
      primeiras.splice(lugar, 0, vista);
      if (primeiras.length > Math.max(1, limite)) primeiras.pop();
    }
    return primeiras.map(({ numero }) => numero);
  }

  function estatisticas(): EstatisticasDoBanco {
    const seguidos = armazem.vistas().filter(({ monitorado }) => monitorado);
    return {
      total: seguidos.length,
      comNovidade: seguidos.filter(({ novidades }) => novidades > 0).length,
      novidades: seguidos.reduce((soma, { novidades }) => soma + novidades, 0),
      precisamDoAdvogado: seguidos.filter(({ verificacao }) => verificacao?.tipo === 'verificacao').length,
      semConferencia: seguidos.filter(({ ultimaFalha, ultimaConsulta }) => ultimaFalha || !ultimaConsulta).length,
      intervaloHoras: intervalo / HORA,
    };
  }

  return {
    adiantar: armazem.adiantar,
    registrarResultado,
    obter(numero: unknown): DetalheDoBanco | null {
      const registro = armazem.obter(numeroInteiro(numero));
      return registro ? detalhado(registro) : null;
    },
    listar,
    cache_item(numero: unknown): ItemPesquisa | null {
      const registro = armazem.obter(numeroInteiro(numero));
      return registro ? comoItem(registro) : null;
    },
    marcarVisto(numero: unknown): { ok: true } {
      alterar(numero, ({ novidades }) => (novidades ? { novidades: 0 } : undefined));
      return { ok: true };
    },
    remover(numero: unknown): { removido: boolean } {
      const removido = armazem.remover(numeroInteiro(numero));
      armazem.gravar();
      return { removido };
    },
    pendentes,
    quantosPendentes: () => devidas().length,
    registrarConsulta,
    estatisticas,
    anotar,
    monitorar,
    definirCarteira,
    definirVerificacao,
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

function mudancaDe(
  anterior: RegistroBanco,
  registro: RegistroBanco,
  novas: readonly { id: string; data: string; nome: string }[],
): MudancaProcesso | undefined {
  const situacaoAntes = anterior.situacao?.rotulo ?? '';
  const agora = registro.situacao?.rotulo ?? '';
  const mudou = Boolean(situacaoAntes && agora) && situacaoAntes !== agora;
  if (registro.monitorado === false || (!novas.length && !mudou)) return undefined;
  return {
    numero: registro.numero,
    numeroFormatado: registro.numeroFormatado,
    tribunal: registro.tribunal,
    classe: registro.classe,
    novas: novas.map(({ id, data, nome }) => ({ id, data, nome })),
    situacaoAntes,
    situacaoDepois: agora === situacaoAntes ? '' : agora,
  };
}
