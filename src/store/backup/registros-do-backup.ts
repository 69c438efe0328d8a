import { randomUUID } from 'node:crypto';
import { comoRegistro } from '../../shared/texto.js';

/** Longer texts are read in pieces: no single one may be longer than 512 MB, which the drafts of some years are. */
const MAIOR_TEXTO = 128 * 1024 * 1024;

/** A collection is a list at this depth: `{"arquivos":{"cadastro-pecas.json":[`. */
const DAS_COLECOES = 3;

/** The JSON value of a backup's records, however long its text is. */
export function lerRegistros(texto: Buffer, maiorTexto = MAIOR_TEXTO): unknown {
  if (texto.length <= maiorTexto) return JSON.parse(texto.toString());
  const marca = randomUUID();
  const listas = new Map<unknown, readonly unknown[]>();
  const resto = semListas(texto, (lista) => {
    const nome = `${marca}-${listas.size}`;
    listas.set(nome, lista);
    return `"${nome}"`;
  });
  const conteudo = JSON.parse(resto);
  for (const grupo of Object.values(conteudo).map(comoRegistro)) {
    for (const [nome, valor] of Object.entries(grupo ?? {})) {
      if (grupo && listas.has(valor)) grupo[nome] = listas.get(valor);
    }
  }
  return conteudo;
}

/** The text with the answers of `guardar` in the place of the collections, whose records are read one by one. */
function semListas(texto: Buffer, guardar: (lista: readonly unknown[]) => string): string {
  const partes: string[] = [];
  let lista: unknown[] | undefined;
  let nivel = 0;
  /** Where begins what hasn't been read yet. */
  let inicio = 0;
  const ate = (fim: number): string => {
    const trecho = texto.toString('utf8', inicio, fim);
    inicio = fim + 1;
    return trecho;
  };
  const terminarRegistro = (fim: number): void => {
    const registro = ate(fim);
    if (registro) lista?.push(JSON.parse(registro));
  };
  for (let i = 0; i < texto.length; i++) {
    switch (texto[i]) {
      case 0x22: // "
        i = fimDoTexto(texto, i);
        break;
      case 0x5b: // [
      case 0x7b: // {
        if (++nivel !== DAS_COLECOES || texto[i] === 0x7b) break;
        partes.push(ate(i));
        lista = [];
        break;
      case 0x2c: // ,
        if (lista && nivel === DAS_COLECOES) terminarRegistro(i);
        break;
      case 0x5d: // ]
      case 0x7d: // }
        if (nivel-- !== DAS_COLECOES || !lista) break;
        terminarRegistro(i);
        partes.push(guardar(lista));
        lista = undefined;
        break;
    }
  }
  return [...partes, ate(texto.length)].join('');
}

/** Where the text that begins with this quotation mark ends: the next one that no odd number of \ stands before. */
function fimDoTexto(texto: Buffer, aspas: number): number {
  for (let fim = texto.indexOf(0x22, aspas + 1); fim > 0; fim = texto.indexOf(0x22, fim + 1)) {
    let antes = fim;
    while (texto[antes - 1] === 0x5c) antes--;
    if ((fim - antes) % 2 === 0) return fim;
  }
  return texto.length;
}
