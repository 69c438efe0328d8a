import { readFileSync } from 'node:fs';
import { join } from 'node:path';
import { gravarArquivo } from '../../../disk/arquivo.js';
import { agoraIso } from '../../../shared/datas.js';
import type { ResultadoDatajud } from '../../../shared/research/datajud.js';
import { mensagemDe } from '../../../shared/texto.js';

interface Copia {
  salvoEm: string;
  valor: ResultadoDatajud;
}

/** Keeps the last answer that held something of each search, to be shown while the source fails. */
export function criarCopias(pasta: string) {
  const arquivoDe = (busca: string): string => join(pasta, 'datajud-cache', `${busca}.json`);

  /** Losing a copy fails no search. */
  function guardar(busca: string, valor: ResultadoDatajud): void {
    if (!valor.itens.length) return;
    const copia: Copia = { salvoEm: agoraIso(), valor };
    try {
      gravarArquivo(arquivoDe(busca), JSON.stringify(copia), { criarPasta: true });
    } catch {}
  }

  /** The copy that stands in for a failed search; without one the failure stays. */
  function noLugarDe(falha: unknown, busca: string): ResultadoDatajud {
    try {
      const { salvoEm, valor }: Copia = JSON.parse(readFileSync(arquivoDe(busca), 'utf8'));
      if (valor.itens.length)
        return { ...valor, doArquivo: true, salvoEm, falhaAtual: mensagemDe(falha).slice(0, 200) };
    } catch {}
    throw falha;
  }

  return { guardar, noLugarDe };
}
