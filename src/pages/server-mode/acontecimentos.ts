/*
 * Turns stored codes into Portuguese text by looking them up in three tables. `nomeDoModulo` and
 * `nomeDaAcao` use one each; `nomeDaAuditoria` splits the module off a code and combines them,
 * asking the audit's own table before that of the actions. A code without an entry doesn't fail:
 * its hyphens and underscores become spaces.
 */
import { COPIA, MODULOS } from '../../shared/server/itens-modulares.js';
import { TIPOS_DE_REGISTRO } from '../../shared/server/registros.js';

/** What the office's feed, its audit and that of the administration keep as short codes, as people say it. */

const NOMES: Readonly<Record<string, string>> = {
  captacao: 'Captação',
  configuracoes: 'Configurações',
  fin: 'Financeiro',
  migracao: 'Migração de dados',
  notificacoes: 'Notificações',
  publicacoes: 'Publicações',
  relatorios: 'Relatórios',
};

/**
 * The keys have to match the codes exactly, accents and spaces included. The texts begin in lower
 * case because they may follow a module's name and a colon.
 */
const ACOES: Readonly<Record<string, string>> = {
  'acesso-alterado': 'acesso individual alterado',
  importado: 'copiado de um computador',
  providência: 'nova providência',
  'providência a fazer': 'providência de volta ao início',
  'providência fazendo': 'providência em andamento',
  'providência feito': 'providência feita',
  'acordo-criado': 'novo acordo',
  repasse_cliente: 'repasse ao cliente',
  retirada_escritorio: 'retirada do escritório',
  'repasse-advogado': 'repasse a advogado',
  'repasse-parceiro': 'repasse a parceiro',
  'lancamento-receita': 'nova receita',
  'lancamento-despesa': 'nova despesa',
  'lancamento-liquidado': 'baixa',
  'lancamento-cancelado': 'lançamento cancelado',
  'lancamento-recebimento': 'recebimento',
  'lancamento-repasse_cliente': 'repasse ao cliente',
  'lancamento-retirada_escritorio': 'retirada do escritório',
  'lead-criado': 'novo possível cliente',
  'lead-editado': 'possível cliente alterado',
  'lead-novo': 'de volta ao início',
  'lead-contato': 'em contato',
  'lead-proposta': 'proposta enviada',
  'lead-ganho': 'virou cliente',
  'lead-perdido': 'perdido',
  'lead-convertido': 'virou cliente',
  'item-adicionado': 'novo item',
};

/**
 * A key is either a whole code, like 'migracao-juridica-004a', or what remains once the module is
 * cut off: 'processos-arquivo-incluido' is found as 'arquivo-incluido'.
 */
const AUDITADAS: Readonly<Record<string, string>> = {
  'bootstrap-criado': 'conta do proprietário criada',
  login: 'entrada na administração',
  'escritorio-criado': 'escritório cadastrado',
  'escritorio-alterado': 'escritório alterado',
  'gestor-incluido': 'gerente incluído',
  'permissoes-alteradas': 'permissões de administrador alteradas',
  'conta-revogada': 'acesso de administrador revogado',
  'delegado-ativado': 'administrador ativado',
  'proprietario-ativado': 'proprietário ativado',
  'recuperacao-senha-negada': 'recuperação de senha negada',
  'senha-proprietario-recuperada': 'senha do proprietário redefinida',
  'usuario-operacional-criado': 'conta de colaborador criada',
  'acesso-copias-concedido': 'cópias abertas a um colaborador',
  'acesso-copias-revogado': 'cópias fechadas a um colaborador',
  'acesso-registro-concedido': 'acesso individual dado',
  'acesso-registro-revogado': 'acesso individual tirado',
  'arquivo-incluido': 'arquivo incluído',
  'colaborador-cadastrado-por-gerente': 'colaborador incluído',
  'colaborador-incluido': 'colaborador incluído',
  'escritorio-reativado': 'escritório reativado',
  'escritorio-suspenso': 'escritório suspenso',
  'migracao-juridica-004a': 'clientes e processos copiados de um computador',
  'permissao-registro-alterada': 'acesso individual alterado',
  'permissoes-colaborador-alteradas': 'permissões de colaborador alteradas',
  'vinculo-revogado': 'colaborador desligado',
};

/**
 * An empty text stays empty, as `charAt(0)` then gives ''.
 */
const comMaiuscula = (texto: string): string => texto.charAt(0).toUpperCase() + texto.slice(1);
/** A code that nobody has named yet still reads as words. */
const soltar = (codigo: string): string => codigo.replace(/[-_]/g, ' ');

/**
 * Names from the table are used as they stand, so they need their own capital; only the fallback
 * gets one here.
 */
export const nomeDoModulo = (modulo: string): string => NOMES[modulo] ?? comMaiuscula(soltar(modulo));
export const nomeDaAcao = (acao: string): string => ACOES[acao] ?? soltar(acao);

/**
 * The closing hyphen makes a module match only as a complete first part: 'fin-x' does, 'final-x'
 * doesn't through `fin`. The names enter the pattern unescaped, so a new one must not contain
 * characters with a meaning in regular expressions. If one name were another plus a hyphen and
 * more, the one listed first would win.
 */
const DE_MODULO = new RegExp(
  `^(${[...TIPOS_DE_REGISTRO, ...Object.keys(MODULOS), 'captacao', 'biblioteca', 'fin', COPIA.modulo].join('|')})-`,
);

/** What was done in a module names it first. Some codes with a name of their own only begin like one of those. */
export function nomeDaAuditoria(codigo: string): string {
  // The whole code is looked up before the pattern is tried; otherwise a named code that begins
  // like a module would be cut and its name missed.
  const modulo = codigo in AUDITADAS ? undefined : DE_MODULO.exec(codigo)?.[1];
  // The extra 1 skips the hyphen: 'captacao-lead-ganho' has a module of 8 letters, `slice(9)`
  // leaves 'lead-ganho', and the result is 'Captação: virou cliente'.
  const acao = modulo ? codigo.slice(modulo.length + 1) : codigo;
  const nome = AUDITADAS[acao] ?? nomeDaAcao(acao);
  return modulo ? `${nomeDoModulo(modulo)}: ${nome}` : comMaiuscula(nome);
}
