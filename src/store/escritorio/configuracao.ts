import { join } from 'node:path';
import { gravarJson, lerJson } from '../../disco/json.js';
import type { ConfiguracaoEscritorio } from '../../shared/escritorio.js';
import { comoRegistro, comoTexto } from '../../shared/texto.js';

const PADRAO: ConfiguracaoEscritorio = Object.freeze({
  nome: 'Meu escritório',
  email: '',
  telefone: '',
  observacoes: '',
  nomePerfil: '',
  telefonePerfil: '',
  enderecoPerfil: '',
});

const arquivoDe = (pasta: string): string => join(pasta, 'escritorio-config.json');

export const obterConfiguracao = (pasta: string): ConfiguracaoEscritorio =>
  (lerJson(arquivoDe(pasta)) as ConfiguracaoEscritorio | undefined) ?? PADRAO;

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
  gravarJson(arquivoDe(pasta), configuracao, { criarPasta: true });
  return configuracao;
}
