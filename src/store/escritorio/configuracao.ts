import type { ConfiguracaoEscritorio } from '../../shared/escritorio.js';
import { comoRegistro, comoTexto } from '../../shared/texto.js';
import { COLECOES } from '../colecoes.js';

const PADRAO: ConfiguracaoEscritorio = Object.freeze({
  nome: 'Meu escritório',
  email: '',
  telefone: '',
  observacoes: '',
  nomePerfil: '',
  telefonePerfil: '',
  enderecoPerfil: '',
});

/**
 * The settings as they were saved. An older version may lack some, and a backup may have brought something else in place
 * of a text: the default then holds, for every page needs these settings, the one with the restore too.
 */
export function obterConfiguracao(pasta: string): ConfiguracaoEscritorio {
  const textos = Object.entries(COLECOES.configuracao.ler(pasta)).filter(([, valor]) => typeof valor === 'string');
  return { ...PADRAO, ...Object.fromEntries(textos) };
}

/** Unlike records, settings that aren't sent keep what is stored. */
export function salvarConfiguracao(pasta: string, entrada: unknown): ConfiguracaoEscritorio {
  const dados = comoRegistro(entrada) ?? {};
  const atual = obterConfiguracao(pasta);
  const ler = (campo: keyof ConfiguracaoEscritorio): string =>
    comoTexto(dados[campo] ?? atual[campo])
      .trim()
      .slice(0, 1000);
  const configuracao: ConfiguracaoEscritorio = {
    nome: ler('nome'),
    email: ler('email'),
    telefone: ler('telefone'),
    observacoes: ler('observacoes'),
    nomePerfil: ler('nomePerfil'),
    telefonePerfil: ler('telefonePerfil'),
    enderecoPerfil: ler('enderecoPerfil'),
  };
  if (!configuracao.nome) throw new Error('Informe o nome do escritório');
  COLECOES.configuracao.gravar(pasta, configuracao);
  return configuracao;
}
