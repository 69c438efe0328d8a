import { formatarCNJ } from '../../../shared/cnj.js';
import { dataPorExtenso, MESES } from '../../../shared/datas.js';
import { MARCADOR } from '../../../shared/documents/modelos-proprios.js';
import { comoTexto } from '../../../shared/texto.js';

/** Fills {{placeholders}} in a text with what is known of a lawsuit and its client. What isn't known is never made up. */

/** A record of the office server, as far as it is known. */
interface Fonte {
  titulo?: unknown;
  dados?: Readonly<Record<string, unknown>>;
}
type Contexto = Readonly<Record<string, string>>;

export interface ResultadoPreenchimento {
  texto: string;
  /** Placeholders that nothing was found for, each once. */
  faltando: readonly string[];
  usadas: readonly string[];
}

export const VARIAVEIS = [
  { chave: 'numero_cnj', rotulo: 'Número CNJ' },
  { chave: 'titulo_processo', rotulo: 'Título do processo' },
  { chave: 'area', rotulo: 'Área jurídica' },
  { chave: 'tribunal', rotulo: 'Tribunal' },
  { chave: 'vara', rotulo: 'Juízo' },
  { chave: 'situacao', rotulo: 'Situação' },
  { chave: 'advogado', rotulo: 'Advogado responsável' },
  { chave: 'cliente_nome', rotulo: 'Nome do cliente' },
  { chave: 'cliente_cpfcnpj', rotulo: 'CPF ou CNPJ do cliente' },
  { chave: 'cliente_email', rotulo: 'E-mail do cliente' },
  { chave: 'cliente_telefone', rotulo: 'Telefone do cliente' },
  { chave: 'cliente_endereco', rotulo: 'Endereço do cliente' },
  { chave: 'parte_contraria', rotulo: 'Parte contrária' },
  { chave: 'data_hoje', rotulo: 'Data de hoje' },
  { chave: 'data_extenso', rotulo: 'Data por extenso' },
  { chave: 'cidade', rotulo: 'Cidade' },
] as const;

/** The text of the first of several sources that holds anything. */
const primeiro = (...fontes: readonly unknown[]): string =>
  comoTexto(fontes.find((fonte) => fonte !== undefined && fonte !== null && fonte !== '')).trim();

const doisDigitos = (numero: number): string => String(numero).padStart(2, '0');

/** What each placeholder stands for; `extra` adds to it and overrides it. */
export function contexto(
  processo?: Fonte | null,
  cliente?: Fonte | null,
  extra?: Readonly<Record<string, unknown>> | null,
  agora?: Date,
): Contexto {
  const p = processo?.dados ?? {};
  const c = cliente?.dados ?? {};
  const dia = agora instanceof Date ? agora : new Date();
  const [data, mes, ano] = [dia.getDate(), dia.getMonth(), dia.getFullYear()];
  const conhecidas = {
    numero_cnj: formatarCNJ(primeiro(p.numeroCNJ, p.numero)),
    titulo_processo: primeiro(processo?.titulo),
    area: primeiro(p.area),
    tribunal: primeiro(p.tribunal),
    vara: primeiro(p.vara, p.orgao, p.varaProcesso),
    situacao: primeiro(p.situacao),
    advogado: primeiro(p.responsavel, p.advogado),
    cliente_nome: primeiro(c.nomeCompleto, cliente?.titulo, p.cliente),
    cliente_cpfcnpj: primeiro(c.cpfCnpj, c.cpf, c.cnpj),
    cliente_email: primeiro(c.email),
    cliente_telefone: primeiro(c.telefone),
    cliente_endereco: primeiro(c.endereco),
    parte_contraria: primeiro(p.parteContraria, p.parte_contraria, p.reu),
    data_hoje: `${doisDigitos(data)}/${doisDigitos(mes + 1)}/${ano}`,
    data_extenso: dataPorExtenso(dia),
    cidade: '',
  } satisfies Record<(typeof VARIAVEIS)[number]['chave'], string>;
  const adicionais = Object.entries(extra ?? {})
    .map(([chave, valor]) => [chave, comoTexto(valor).trim()] as const)
    .filter(([, texto]) => texto);
  return { ...conhecidas, ...Object.fromEntries(adicionais) };
}

/** Fills a template in one pass: a value that looks like a placeholder itself stays as it is. */
export function preencher(modelo: unknown, valores: Contexto = {}): ResultadoPreenchimento {
  const faltando = new Set<string>();
  const usadas = new Set<string>();
  const texto = comoTexto(modelo).replace(MARCADOR, (marcador, nome: string) => {
    const chave = nome.trim().toLowerCase();
    if (!chave) return marcador;
    const valor = Object.hasOwn(valores, chave) ? comoTexto(valores[chave]) : '';
    (valor.trim() ? usadas : faltando).add(chave);
    return valor.trim() ? valor : `{{${chave}}}`;
  });
  return { texto, faltando: [...faltando], usadas: [...usadas] };
}

export const VestorinModelos = { VARIAVEIS, MESES, contexto, preencher } as const;
