/*
 * Keeps a list of targets, each a lawsuit paired with one source, and compares what the source
 * says now with the state kept from the last good check. `registrar` and `remover` change the
 * list; `verificar` runs one pass over it, in which `comparar` queries the source and hands the
 * differences to `importar`. `anotar` then writes the outcome to the target. The list is the state
 * that lasts between passes, and it is read again before it is written, because it may change
 * while a query is waiting.
 */
import { randomUUID } from 'node:crypto';
import {
  type AlvoPiloto,
  type ConteudoPiloto,
  MAXIMO_NO_PILOTO,
  type PassadaPiloto,
  type ResumoPiloto,
} from '../../shared/consultation/central-de-monitoramento.js';
import { diaDoCarimbo } from '../../shared/datas.js';
import { umaPorVez } from '../../shared/passadas.js';
import type { Processo } from '../../shared/store/processos.js';
import { comoRegistro, comoTexto, mensagemDe, somenteDigitos } from '../../shared/texto.js';
import type { Guardado } from './arquivo.js';
import type { LoteDeEventos } from './central/eventos.js';
import { compararDatajud, compararTribunal, type EstadoPiloto, type RegistroOficial } from './comparacao-de-fontes.js';

// Compares registered lawsuits with official machine sources while the application is open.

const HORAS_ENTRE_TENTATIVAS = 6;
const INTERVALO = HORAS_ENTRE_TENTATIVAS * 3_600_000;
/**
 * Also the gate for outside input: a name that is not here finds no source in `registrar`.
 */
const FONTES: readonly AlvoPiloto['fonte'][] = ['datajud', 'tjmrs', 'treap'];
/**
 * What a caller gets while another pass is running; nothing was checked for it.
 */
const EM_EXECUCAO: PassadaPiloto = { emExecucao: true, consultados: 0, novidades: 0, falhas: 0 };

interface RespostaOficial {
  /**
   * Only "consultada" counts as an answer; another value becomes the text of the failure.
   */
  estado: string;
  itens: readonly RegistroOficial[];
  /** The answer was kept from earlier, because the source fails now. */
  doArquivo?: boolean;
  /**
   * The reason for falling back to the kept answer; without one a general message takes its place.
   */
  falhaAtual?: string;
}

/** The court statistics search, and the gate that says whether it may be used here. */
export interface Datajud {
  /**
   * Asked at each check, where "no" makes the target fail. Registering uses the next method, which
   * throws with its own message.
   */
  habilitado(): boolean;
  apenasLab(): void;
  aliasSugerido(numero: string): string | null;
  resolverAlias(numero: string, alias?: string): string;
  buscar(pedido: { tipo: 'cnj'; valor: string; alias?: string }): Promise<RespostaOficial>;
}

type Tribunal = Exclude<AlvoPiloto['fonte'], 'datajud'>;

/** The two courts that answer programs. */
export interface ServicosPiloto {
  aceitaCNJ(fonte: Tribunal, numero: string): boolean;
  consultar(
    fonte: Tribunal,
    pedido: { tipo: 'cnj'; valor: string; consentiuConsultaExterna: true; consultarTribunaisAbertos: true },
  ): Promise<RespostaOficial>;
}

interface Opcoes {
  guardados: Guardado<ConteudoPiloto>;
  /**
   * Called again whenever a number is needed, even after a query, so it must give the present
   * lawsuits and not an old copy.
   */
  processos(): readonly Processo[];
  /** Brings what is new to the monitoring central. */
  importar(lote: LoteDeEventos): { importados: number };
  datajud: Datajud;
  servicos: ServicosPiloto;
  agora?: () => Date;
}

export function criarMonitorDeFontes({
  guardados,
  processos,
  importar,
  datajud,
  servicos,
  agora = () => new Date(),
}: Opcoes) {
  // Each change to the list passes through here first, so damaged data stops it with an error
  // before it could be written over. A list of exactly the maximum is still valid.
  function ler(): readonly AlvoPiloto[] {
    const { versao, alvos } = guardados.ler();
    if (versao !== 1 || !Array.isArray(alvos) || alvos.length > MAXIMO_NO_PILOTO) {
      throw new Error('Os dados do monitoramento estão danificados. Restaure um backup.');
    }
    return alvos;
  }

  // Takes over the other fields of the stored content, among them the version that `ler` demands.
  const guardar = (alvos: readonly AlvoPiloto[]): void => guardados.gravar({ ...guardados.ler(), alvos });

  /** Others may have changed the list during a query: only this target is touched, and a removed one stays away. */
  const anotar = (id: string, mudanca: Partial<AlvoPiloto>): void =>
    guardar(ler().map((alvo) => (alvo.id === id ? { ...alvo, ...mudanca } : alvo)));

  // Null when the lawsuit is gone or its number does not have 20 digits; `comparar` makes a
  // failure of that.
  const numeroDe = ({ processoId }: AlvoPiloto): string | null =>
    cnjValido(processos().find(({ id }) => id === processoId));

  function compativel({ fonte, aliasDatajud }: AlvoPiloto, numero: string): boolean {
    if (fonte !== 'datajud') return servicos.aceitaCNJ(fonte, numero);
    // An alias chosen at registration is enough; otherwise one must be suggested for the number.
    return datajud.habilitado() && Boolean(aliasDatajud || datajud.aliasSugerido(numero));
  }

  async function consultar({ fonte, aliasDatajud }: AlvoPiloto, valor: string): Promise<readonly RegistroOficial[]> {
    const resposta =
      fonte === 'datajud'
        ? await datajud.buscar({ tipo: 'cnj', valor, ...(aliasDatajud && { alias: aliasDatajud }) })
        : await servicos.consultar(fonte, {
            tipo: 'cnj',
            valor,
            consentiuConsultaExterna: true,
            consultarTribunaisAbertos: true,
          });
    // Comes before the look at the state, since a kept answer may still say "consultada". Taken
    // for a present one, it would mark the lawsuit as checked today.
    if (resposta.doArquivo) throw new Error(resposta.falhaAtual || 'A fonte não respondeu agora.');
    if (resposta.estado !== 'consultada') throw new Error(`Nada foi conferido: ${resposta.estado}`);
    // A source may return other lawsuits too. The numbers must be equal as text, so digits without
    // punctuation are needed on both sides.
    const registros = resposta.itens.filter((item) => item.numero === valor);
    if (!registros.length) {
      throw new Error('A fonte respondeu sem os dados do processo.');
    }
    return registros;
  }

  /** Imports every difference, then answers what the next comparison starts from. */
  async function comparar(
    guardado: AlvoPiloto,
  ): Promise<{ numero: string; ultimoEstado: EstadoPiloto; novidades: number }> {
    // A target without a good check has no number yet and does not count as changed. The old state
    // is dropped just in this copy: if the check fails, the stored one remains.
    const numero = numeroDe(guardado);
    // Another number begins anew: all that it ever had would pass for news.
    const mudou = guardado.numero !== undefined && guardado.numero !== numero;
    const alvo = mudou ? { ...guardado, ultimoEstado: null } : guardado;
    if (!numero || !compativel(alvo, numero)) {
      throw new Error('Esta fonte não tem o processo. Confira o número CNJ.');
    }
    const registros = await consultar(alvo, numero);
    // The query takes time, and the lawsuit may have been edited meanwhile. Without this, the
    // state of the old number would be kept under a lawsuit that has another.
    if (numeroDe(alvo) !== numero) throw new Error('O número do processo mudou durante a consulta.');
    const caso = { alvo, numero, registros, dia: diaDoCarimbo(agora().toISOString()) };
    const { ultimoEstado, eventos } = alvo.fonte === 'datajud' ? compararDatajud(caso) : compararTribunal(caso);
    const fonte = alvo.fonte === 'datajud' ? 'datajud-laboratorio' : (`${alvo.fonte}-piloto` as const);
    // Imports before the caller saves the new state. If the import throws, the old state stays and
    // the next check finds the same differences again. The count is what the central took in, not
    // what was found.
    return { numero, ultimoEstado, novidades: importar({ processoId: alvo.processoId, fonte, eventos }).importados };
  }

  /** The clock may have been ahead: nothing waits longer than one interval. */
  function espera({ proximaTentativaEm }: AlvoPiloto): boolean {
    // A new target has an empty time, which gives NaN; both comparisons are then false and it is
    // due at once. With the next attempt at 18:00 it waits at 12:00 and is due at 18:00 sharp; a
    // time seven hours away is not believed.
    const falta = Date.parse(proximaTentativaEm) - agora().getTime();
    return falta > 0 && falta <= INTERVALO;
  }

  async function passar(forcar: boolean): Promise<PassadaPiloto> {
    const passada = { emExecucao: false, consultados: 0, novidades: 0, falhas: 0, ignorados: 0 };
    // Goes over the list as it was at the start, one target after the other; one added meanwhile
    // waits for the next pass.
    for (const alvo of ler()) {
      if (!alvo.ativo) continue;
      // Forcing skips the wait, but not the test above: an inactive target stays out.
      if (!forcar && espera(alvo)) {
        passada.ignorados++;
        continue;
      }
      const em = agora();
      // Before anything else: a failure waits as long as a success.
      anotar(alvo.id, {
        ultimaTentativaEm: em.toISOString(),
        proximaTentativaEm: new Date(em.getTime() + INTERVALO).toISOString(),
      });
      try {
        const { numero, ultimoEstado, novidades } = await comparar(alvo);
        // The state moves on here and nowhere else, together with the number it belongs to. The
        // old failure is cleared, so an empty text means that the last finished check was good.
        anotar(alvo.id, { numero, ultimoEstado, ultimaVerificacaoEm: agora().toISOString(), ultimaFalha: '' });
        passada.consultados++;
        passada.novidades += novidades;
      } catch (erro) {
        // Leaves the state and the time of the last good check as they were, and goes on with the
        // next target.
        anotar(alvo.id, { ultimaFalha: mensagemDe(erro).slice(0, 200) });
        passada.falhas++;
      }
    }
    return passada;
  }

  const passada = umaPorVez(passar);

  return {
    estadoResumo: (): ResumoPiloto => ({
      modo: 'piloto_local_com_app_aberto',
      intervaloMinimoHoras: HORAS_ENTRE_TENTATIVAS,
      alvos: ler(),
    }),

    registrar(entrada: unknown): AlvoPiloto {
      const dados = comoRegistro(entrada) ?? {};
      const fonte = FONTES.find((nome) => nome === dados.fonte);
      // Consent is asked for before the source name is judged, so an unknown name without consent
      // gets this message too. Just the value true counts, not "true" or 1.
      if (fonte !== 'datajud' && dados.aceitouConsulta !== true) {
        throw new Error('Autorize antes a consulta automática.');
      }
      const processo = processos().find(({ id }) => id === comoTexto(dados.processoId));
      if (!processo) throw new Error('Processo não encontrado.');
      if (!fonte) throw new Error('Esta fonte está desligada.');
      if (fonte === 'datajud') datajud.apenasLab();
      const numero = cnjValido(processo);
      if (!numero) throw new Error('Este processo está sem número CNJ válido.');
      if (fonte !== 'datajud' && !servicos.aceitaCNJ(fonte, numero)) {
        throw new Error('Esta fonte não tem processos deste tribunal.');
      }
      // Empty for the two courts. In a query an empty alias is left out of the request.
      const aliasDatajud = fonte === 'datajud' ? datajud.resolverAlias(numero, comoTexto(dados.aliasDatajud)) : '';

      const alvos = ler();
      const existente = alvos.find((alvo) => alvo.processoId === processo.id && alvo.fonte === fonte);
      // Registering twice gives back the first target with its state. This comes before the limit,
      // so it also works when the list is full.
      if (existente) return existente;
      if (alvos.length >= MAXIMO_NO_PILOTO) {
        throw new Error('Já há processos demais nesta lista. Remova um antes.');
      }
      // The null state makes the first good answer a reference, and the empty next attempt makes
      // the target due in the next pass.
      const alvo: AlvoPiloto = {
        id: randomUUID(),
        processoId: processo.id,
        fonte,
        aliasDatajud,
        ativo: true,
        criadoEm: agora().toISOString(),
        ultimaTentativaEm: '',
        ultimaVerificacaoEm: '',
        ultimaFalha: '',
        ultimoEstado: null,
        proximaTentativaEm: '',
      };
      guardar([...alvos, alvo]);
      return alvo;
    },

    /** What was found already stays in the central. */
    remover(id: unknown): true {
      const alvos = ler();
      const restantes = alvos.filter((alvo) => alvo.id !== id);
      // An id that matches nothing is an error, and the list is not written.
      if (restantes.length === alvos.length) throw new Error('Monitoramento não encontrado.');
      guardar(restantes);
      return true;
    },

    async verificar({ forcar = false } = {}): Promise<PassadaPiloto> {
      const resultado = await passada(forcar);
      // `umaPorVez` marks a refused call with `ocupado`; callers get the same shape as for a
      // finished pass.
      return 'ocupado' in resultado ? EM_EXECUCAO : resultado;
    },
  };
}

function cnjValido(processo: Processo | undefined): string | null {
  // Punctuation does not matter: 1000001-22.2024.8.26.0100 leaves 20 digits and passes, while an
  // empty number or a missing lawsuit gives null. The length is the whole test.
  const numero = somenteDigitos(processo?.numero);
  return numero.length === 20 ? numero : null;
}
