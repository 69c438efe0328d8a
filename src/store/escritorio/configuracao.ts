import { join } from 'node:path';
import { porDeLado } from '../../disk/arquivo.js';
import { campoLongo, recusaDe } from '../../shared/recusa-de-campo.js';
import { acharPessoa, nomeSemTitulo } from '../../shared/store/equipe.js';
import { type ConfiguracaoEscritorio, SEM_NOME } from '../../shared/store/escritorio.js';
import { comoRegistro, comoTexto } from '../../shared/texto.js';
import { COLECOES } from '../colecoes.js';

const LIMITE = 1000;

const PADRAO: ConfiguracaoEscritorio = Object.freeze({
  nome: SEM_NOME,
  email: '',
  telefone: '',
  observacoes: '',
  nomePerfil: '',
  oab: '',
  telefonePerfil: '',
  enderecoPerfil: '',
  colaboradorId: '',
});

/** The stored settings; undefined when the file is damaged. */
function ler(pasta: string): Record<string, unknown> | undefined {
  try {
    return comoRegistro(COLECOES.configuracao.ler(pasta));
  } catch {
    return undefined;
  }
}

/**
 * The settings as they were saved. An older version may lack some, and a backup may have brought something else in place
 * of a text: the default then holds, for every page needs these settings, the one with the restore too.
 */
export function obterConfiguracao(pasta: string): ConfiguracaoEscritorio {
  const guardada = ler(pasta);
  if (!guardada) return { ...PADRAO, danificada: true };
  const textos = Object.entries(guardada).filter(([, valor]) => typeof valor === 'string');
  const configuracao = { ...PADRAO, ...Object.fromEntries(textos) };
  return { ...configuracao, colaboradorId: acharDono(pasta, configuracao) };
}

/** Settings of an older version don't say who of the collaborators the owner is: his name does. */
function acharDono(pasta: string, { colaboradorId, nomePerfil }: ConfiguracaoEscritorio): string {
  try {
    const achar = acharPessoa(COLECOES.colaboradores.ler(pasta));
    return (achar(colaboradorId, '') ?? achar('', nomePerfil))?.id ?? '';
  } catch {
    return '';
  }
}

/** Keeps who of the collaborators the owner is, before a change among them could hide it. */
export function lembrarDono(pasta: string): void {
  const guardada = ler(pasta);
  const { colaboradorId } = obterConfiguracao(pasta);
  if (!guardada || !colaboradorId || guardada.colaboradorId === colaboradorId) return;
  COLECOES.configuracao.gravar(pasta, { ...guardada, colaboradorId });
}

/** Unlike records, settings that aren't sent keep what is stored. */
export function salvarConfiguracao(pasta: string, entrada: unknown): ConfiguracaoEscritorio {
  const dados = comoRegistro(entrada) ?? {};
  const atual = obterConfiguracao(pasta);
  function valor(campo: keyof ConfiguracaoEscritorio): string {
    const texto = comoTexto(dados[campo] ?? atual[campo]).trim();
    if (texto.length > LIMITE) throw campoLongo(campo, LIMITE);
    return texto;
  }
  const configuracao: ConfiguracaoEscritorio = {
    nome: valor('nome'),
    email: valor('email'),
    telefone: valor('telefone'),
    observacoes: valor('observacoes'),
    nomePerfil: valor('nomePerfil'),
    oab: valor('oab'),
    telefonePerfil: valor('telefonePerfil'),
    enderecoPerfil: valor('enderecoPerfil'),
    colaboradorId: atual.colaboradorId,
  };
  // Another name is another person: whoever was renamed goes by it among the collaborators too.
  if (nomeSemTitulo(configuracao.nomePerfil) !== nomeSemTitulo(atual.nomePerfil)) {
    configuracao.colaboradorId = acharDono(pasta, { ...configuracao, colaboradorId: '' });
  }
  if (!configuracao.nome) throw recusaDe('nome', 'Informe o nome do escritório');
  // Whatever is in it, its owner may still want to see.
  if (!ler(pasta)) porDeLado(join(pasta, COLECOES.configuracao.arquivo));
  COLECOES.configuracao.gravar(pasta, configuracao);
  return configuracao;
}
