/*
 * Stands in for the outside services where none are given: questions of whether something is on
 * get false, and calls that would need an outside answer end in a 503.
 */
import { erro } from '../http/recusa.js';
import type { Servicos } from './central.js';

/**
 * Returning `never`, it fits every signature below.
 */
const indisponivel = (): never => erro('Este servidor não tem isto', 503);

/** A server that keeps the office's data and asks nobody for anything. */
export const SEM_SERVICOS: Servicos = {
  monitor: {
    ajustes: { ativo: false, tribunalAtivo: false, resumosAtivos: false },
    consultas: { datajud: indisponivel, djen: indisponivel, tribunal: indisponivel },
    datajudHabilitado: () => false,
    temRobo: () => false,
  },
  pesquisa: { consultas: { iniciar: indisponivel, situacao: indisponivel }, situacaoDatajud: indisponivel },
  ia: { disponivel: async () => false, revisar: indisponivel },
};
