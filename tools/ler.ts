// Prints as JSON what the readers make of saved court pages: npm run ler -- PÁGINA.html [MAIS PÁGINAS DO MESMO PROCESSO]
import { existsSync, readFileSync } from 'node:fs';
import { capturaDeHtml } from '../src/consultation/leitura/captura.js';
import { lerProcesso, numeroNaTela } from '../src/consultation/leitura/escolher-leitor.js';
import { lerLista } from '../src/consultation/leitura/leitor-lista.js';
import type { ErroDeLeitura } from '../src/consultation/leitura/recusas.js';
import { decodificar } from '../src/formats/codificacao.js';
import { identificar } from '../src/research/situacao/situacao.js';
import { doNumero } from '../src/research/tribunais/catalogo.js';

/**
 * Joins all the files into one capture, so several pages of a lawsuit are read as one. A refused
 * reading becomes part of the answer instead of ending the program.
 */
function ler(arquivos: readonly string[]): unknown {
  const captura = capturaDeHtml(arquivos.map((arquivo) => decodificar(readFileSync(arquivo))).join('\n'));
  const numero = numeroNaTela(captura);
  // Where the number leads to no court, `sigla` is undefined and the reading goes on without it.
  const opcoes = { identificar, sigla: doNumero(numero)?.sigla };
  try {
    const { itens, avisos, detalhe } = lerProcesso(numero, captura, opcoes);
    // Only the first item is shown; with none, just `avisos` and `detalhe` remain.
    return { ...itens[0], avisos, detalhe };
  } catch (erro) {
    const { motivo, message } = erro as ErroDeLeitura;
    // The cast checks nothing at run time: an error without `motivo` is no refusal and goes on to
    // the caller.
    if (!motivo) throw erro;
    // Only the refusal `lista` adds what `lerLista` finds; for others, spreading `false` adds
    // nothing.
    return { estado: motivo, mensagem: message, ...(motivo === 'lista' && lerLista(captura, opcoes)) };
  }
}

const arquivos = process.argv.slice(2);
const ausente = arquivos.find((arquivo) => !existsSync(arquivo));
// Checked before anything is read; of several absent files, the first is named.
if (!arquivos.length || ausente) {
  console.error(ausente ? `Arquivo não encontrado: ${ausente}` : 'Uso: npm run ler -- PÁGINA.html');
  process.exit(2);
}
console.log(JSON.stringify(ler(arquivos), undefined, 2));
