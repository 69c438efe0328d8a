import { randomBytes } from 'node:crypto';
import { existsSync, readdirSync, rmSync, statSync } from 'node:fs';
import { basename, join, resolve, sep } from 'node:path';
import { criarPasta, gravarArquivo } from '../../disk/arquivo.js';
import { agoraIso } from '../../shared/datas.js';
import { ordemDeTexto, somenteDigitos } from '../../shared/texto.js';
import { limpar } from '../leitura/privacidade-consulta.js';

// Copies of courts' screens that weren't read completely, for whoever mends the readers.

const COPIA = /^esaj-(?:\d+|processo)-.+\.html$/;
const GUARDADAS = 10;
const LIMITE_DA_PAGINA = 6 * 1024 * 1024;
const LIMITE_DO_TEXTO = 400_000;

const pastaDasCopias = (pasta: string): string => resolve(pasta, 'diagnostico');

/** Looks for each end from where the last one stood: a page may hold thousands of beginnings without one. */
function semScripts(html: string): string {
  const inicio = /<script\b/gi;
  const fim = /<\/script/gi;
  let limpo = '';
  let posicao = 0;
  for (let abre = inicio.exec(html); abre; abre = inicio.exec(html)) {
    limpo += html.slice(posicao, abre.index);
    fim.lastIndex = abre.index;
    const fecha = fim.test(html) ? html.indexOf('>', fim.lastIndex) : -1;
    if (fecha < 0) return limpo;
    posicao = fecha + 1;
    inicio.lastIndex = posicao;
  }
  return limpo + html.slice(posicao);
}

const semEventos = (html: string): string => html.replace(/\son[a-z]+\s*=\s*(?:"[^"]*"|'[^']*')/gi, '');

function podar(pasta: string): void {
  const copias = readdirSync(pasta)
    .filter((nome) => COPIA.test(nome))
    .map((nome) => ({ nome, em: statSync(join(pasta, nome)).mtimeMs }))
    .sort((a, b) => b.em - a.em || ordemDeTexto(b.nome, a.nome));
  for (const { nome } of copias.slice(GUARDADAS)) {
    for (const arquivo of [nome, nome.replace(/html$/, 'txt')]) rmSync(join(pasta, arquivo), { force: true });
  }
}

/** Keeps a copy without personal documents and scripts, and answers its path. */
export function salvarDiagnostico(copia: { pasta: string; numero: string; html: string; texto: string }): string {
  const pasta = pastaDasCopias(copia.pasta);
  criarPasta(pasta, 0o700);
  const numero = somenteDigitos(copia.numero).slice(0, 20) || 'processo';
  const nome = `esaj-${numero}-${agoraIso().replace(/[:.]/g, '-')}-${randomBytes(3).toString('hex')}`;
  const arquivo = join(pasta, `${nome}.html`);
  const html = semEventos(semScripts(limpar(copia.html))).slice(0, LIMITE_DA_PAGINA);
  const aviso = '<!-- Cópia da tela do e-SAJ salva pelo Vestorin para suporte (sem scripts). -->';
  gravarArquivo(arquivo, `${aviso}\n${html}`, { modo: 0o600 });
  const texto = limpar(copia.texto).slice(0, LIMITE_DO_TEXTO);
  if (texto) gravarArquivo(join(pasta, `${nome}.txt`), texto, { modo: 0o600 });
  podar(pasta);
  return arquivo;
}

/** Whether a path is one of the copies: a page sends it back to have the file shown. */
export function diagnosticoValido(pasta: string, caminho: string): boolean {
  const arquivo = resolve(caminho);
  return arquivo.startsWith(pastaDasCopias(pasta) + sep) && COPIA.test(basename(arquivo)) && existsSync(arquivo);
}
