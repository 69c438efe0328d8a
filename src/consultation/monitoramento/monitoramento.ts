/*
 * Wires the automatic lookups together: a lawsuit updater, a DJEN monitor and a monitor of other
 * sources, each started and stopped through the same small interface. The handlers returned as
 * `atendentes` receive the same `acompanhamentos`, `central` and monitors that the clocks use, so
 * a person's action and a timed pass work on the same objects. Nothing runs until `iniciar` is
 * called.
 */
import type { Colecao } from '../../disk/colecao.js';
import type { ConteudoCentral, ConteudoPiloto } from '../../shared/consultation/central-de-monitoramento.js';
import type { AcompanhamentoDjen } from '../../shared/consultation/monitoramento.js';
import { criarRelogio } from '../../shared/passadas.js';
import { mensagemDe } from '../../shared/texto.js';
import { criarAcompanhamentos } from './acompanhamento-local.js';
import type { Alertas } from './alertas-processos.js';
import { guardado } from './arquivo.js';
import {
  atendentesDaCentral,
  atendentesDeAcompanhamentos,
  atendentesDeAlertas,
  atendentesDeConferencia,
  atendentesDoAtualizador,
  atendentesDoPiloto,
  type Escritorio,
} from './atendentes.js';
import { criarAtualizador } from './atualizador-processos.js';
import { importarTodos } from './central/eventos.js';
import { aConferir, type BancoSeguido } from './conferencia.js';
import type { ConsultarDjen } from './leitura-djen.js';
import { criarMonitorDjen } from './monitor-djen.js';
import { criarMonitorDeFontes, type Datajud, type ServicosPiloto } from './monitoramento-fontes.js';

/**
 * `numerosCarteira` is left out because it is derived below from the office's own lawsuits.
 */
type OpcoesDoAtualizador = Omit<Parameters<typeof criarAtualizador>[0], 'numerosCarteira'>;

interface Opcoes extends OpcoesDoAtualizador {
  /**
   * One bank serves the updater, the DJEN monitor and two groups of handlers, so its type joins
   * what they need.
   */
  banco: OpcoesDoAtualizador['banco'] & BancoSeguido & { adiantarFalhos(): void };
  pasta: string;
  colecoes: {
    acompanhamentos: Colecao<readonly AcompanhamentoDjen[]>;
    central: Colecao<ConteudoCentral>;
    piloto: Colecao<ConteudoPiloto>;
  };
  /**
   * `datajudHabilitado` comes from `datajud` instead, so that callers can't pass a second,
   * differing answer.
   */
  escritorio: Omit<Escritorio, 'datajudHabilitado'>;
  alertas: Alertas;
  consultarDjen: ConsultarDjen;
  datajud: Datajud;
  servicosPiloto: ServicosPiloto;
  /** Whether the owner is signed in. */
  entrou(): boolean;
}

/** Everything that is looked up again by itself, and the desk where people handle what it finds. */
export function criarMonitoramento(opcoes: Opcoes) {
  const { pasta, colecoes, escritorio, alertas, consultarDjen, datajud, servicosPiloto, entrou } = opcoes;
  const { processos } = escritorio;

  const atualizador = criarAtualizador({
    ...opcoes,
    // Placed after the spread so that it wins, and a function so that each call reads the lawsuits
    // of that moment, not those at start-up.
    numerosCarteira: () => processos().map(({ numero }) => numero),
  });
  const acompanhamentos = criarAcompanhamentos({
    guardados: guardado(pasta, colecoes.acompanhamentos),
    consultarDjen,
    alertar: alertas.alertarPublicacoes,
  });
  const monitorDjen = criarMonitorDjen({
    acompanhamentos: {
      // Joined anew at every reading, so a change in what the bank follows counts without a
      // restart.
      ler: () => aConferir(acompanhamentos.ler(), opcoes.banco.seguidos()),
      verificar: acompanhamentos.verificar,
    },
  });

  const central = guardado(pasta, colecoes.central);
  const daCentral = { ...escritorio, datajudHabilitado: datajud.habilitado };
  const monitorDeFontes = criarMonitorDeFontes({
    guardados: guardado(pasta, colecoes.piloto),
    processos,
    // Lawsuits and the DataJud setting are read when a batch arrives, since both may change
    // between passes.
    importar: (lote) =>
      importarTodos(central, lote, { processos: processos(), datajudHabilitado: datajud.habilitado() }),
    datajud,
    servicos: servicosPiloto,
  });
  const relogioDeFontes = criarRelogio({
    intervaloMs: 30 * 60_000,
    // While the owner is signed out the pass does nothing, but the clock goes on and tries again
    // 30 minutes later.
    fazer: async () => entrou() && monitorDeFontes.verificar(),
    aviso: 'Monitoramento experimental indisponível:',
  });

  const relogios = [atualizador, monitorDjen, relogioDeFontes];
  return {
    iniciar(): void {
      // A failed count is only logged: the clocks below must start all the same.
      try {
        alertas.contarAdiados();
      } catch (erro) {
        console.warn('Alertas adiados não contados:', mensagemDe(erro));
      }
      for (const relogio of relogios) relogio.iniciar();
    },
    // Doesn't wait for the clocks: what each `parar` returns is dropped.
    parar: () => relogios.forEach((relogio) => void relogio.parar()),
    // New lawsuits are included only once `adiantar` has succeeded; if it rejects, the step is
    // skipped silently.
    incluirNovos: () => void opcoes.banco.adiantar().then(atualizador.incluirNovos, () => undefined),
    atendentes: {
      ...atendentesDeAlertas({ pasta }),
      ...atendentesDeAcompanhamentos(acompanhamentos, monitorDjen),
      ...atendentesDoAtualizador(atualizador, opcoes.banco),
      ...atendentesDeConferencia(opcoes.banco, acompanhamentos, alertas),
      ...atendentesDaCentral(central, daCentral, acompanhamentos),
      ...atendentesDoPiloto(monitorDeFontes),
    },
  };
}
