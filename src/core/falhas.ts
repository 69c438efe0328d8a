import { basename } from 'node:path';
import { limparErro, mensagemDe } from '../shared/texto.js';

/** What the system says in English about files, as the user reads it; the name of the file follows. */
const DO_SISTEMA: Readonly<Record<string, string>> = {
  EACCES: 'Sem permissão para usar',
  EBUSY: 'Outro programa está usando',
  EDQUOT: 'Não há espaço no disco para gravar',
  EEXIST: 'Já existe um arquivo com este nome:',
  EIO: 'O disco falhou ao usar',
  EISDIR: 'Isto é uma pasta, não um arquivo:',
  EMFILE: 'Há arquivos demais abertos:',
  ENAMETOOLONG: 'Nome de arquivo longo demais:',
  ENFILE: 'Há arquivos demais abertos:',
  ENOENT: 'Arquivo ou pasta não encontrado:',
  ENOSPC: 'Não há espaço no disco para gravar',
  ENOTDIR: 'Isto é um arquivo, não uma pasta:',
  EPERM: 'Sem permissão para usar',
  EROFS: 'O disco não aceita gravações:',
};

/** Windows speaks of rights where a file can't be replaced because Word or Excel has it open. */
const codigoDe = ({ code = '', syscall }: NodeJS.ErrnoException, sistema: NodeJS.Platform): string =>
  sistema === 'win32' && syscall === 'rename' && code === 'EPERM' ? 'EBUSY' : code;

/** The sentence that tells a user what went wrong. */
export function comoFrase(erro: unknown, sistema: NodeJS.Platform = process.platform): string {
  const falha = (erro ?? {}) as NodeJS.ErrnoException;
  const { path = '', cause } = falha;
  const code = codigoDe(falha, sistema);
  const frase = Object.hasOwn(DO_SISTEMA, code) ? DO_SISTEMA[code] : undefined;
  // A temporary name means nothing to the user; the file that it was to become does.
  if (frase) return `${frase} ${basename(path).replace(/\.[0-9a-f-]{36}\.tmp$/, '')}`.trim();
  const mensagem = mensagemDe(erro);
  // A sentence of ours may quote what the system said.
  const citada = cause instanceof Error && cause.message;
  return (
    limparErro(citada ? mensagem.replace(citada, () => comoFrase(cause, sistema)) : mensagem) || 'Falha na operação.'
  );
}
