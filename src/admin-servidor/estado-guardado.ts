import { chaveDe, comoFeita, type Escrita, repetir, VALIDADE_MS } from '../http/uma-vez.js';
import { abrirArquivos, lerEstado } from './arquivos.js';
import type { EstadoAdministrativo } from './estado.js';

/** As many as somebody may still ask about: they are written with every change. */
const MAIS_FEITAS = 30;

/**
 * The state in memory and on the disk. What can't be written hasn't happened: the state goes back to what was last saved,
 * so that nothing of it reaches the disk with a later change. Its parts are therefore looked up anew after any wait.
 */
export function abrirEstado(diretorio: string, preparar: (estado: EstadoAdministrativo) => void) {
  const arquivos = abrirArquivos(diretorio);
  /** The text that was last written, until then what was read. */
  let salvo: unknown = lerEstado(diretorio) ?? { accounts: [], invitations: [] };

  function comoSalvo(): EstadoAdministrativo {
    const estado = typeof salvo === 'string' ? JSON.parse(salvo) : structuredClone(salvo);
    preparar(estado);
    return estado;
  }
  const estado = comoSalvo();

  function voltar(): void {
    for (const secao of Object.keys(estado)) delete estado[secao];
    Object.assign(estado, comoSalvo());
  }

  function gravar(): void {
    try {
      salvo = arquivos.gravarEstado(estado);
    } catch (falha) {
      voltar();
      throw falha;
    }
  }

  /** What a write that carries a key has asked to be saved and noted: all of it is, together with the key, or nothing. */
  let pendente: { salvar: boolean; notas: object[] } | undefined;

  /** `exigirLugar` refuses whoever has lost his place since: he gets no earlier answer again. */
  function fazerUmaVez(quem: string, escrita: Escrita, exigirLugar: () => unknown, fazer: () => unknown): unknown {
    const chave = chaveDe(quem, escrita);
    const feitas = (estado.escritasFeitas ?? []).filter(({ em }) => Date.now() - em < VALIDADE_MS);
    const feita = feitas.find((outra) => outra.chave === chave);
    if (feita) {
      exigirLugar();
      return repetir(feita, escrita);
    }
    const minha = { salvar: false, notas: [] as object[] };
    pendente = minha;
    let resposta: unknown;
    try {
      resposta = fazer();
    } catch (falha) {
      if (minha.salvar) voltar();
      throw falha;
    } finally {
      pendente = undefined;
    }
    if (minha.salvar) {
      // Whoever still waits for something has not written yet.
      const nova = resposta instanceof Promise ? [] : [comoFeita(chave, escrita, resposta)];
      estado.escritasFeitas = [...feitas, ...nova].slice(-MAIS_FEITAS);
      gravar();
    }
    for (const nota of minha.notas) arquivos.anotar(nota);
    return resposta;
  }

  return {
    estado,
    fazerUmaVez,
    salvar(): void {
      if (pendente) pendente.salvar = true;
      else gravar();
    },
    anotar(nota: object): void {
      if (pendente) pendente.notas.push(nota);
      else arquivos.anotar(nota);
    },
    ultimasNotas: arquivos.ultimasNotas,
  };
}
