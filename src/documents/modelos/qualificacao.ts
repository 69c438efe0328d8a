import { pessoaDe, type ValoresModelo } from '../../shared/documents/modelos.js';
import { formatarDocumento } from '../../shared/identificadores.js';
import { municipio } from '../../shared/store/clientes.js';
import { minusculas, semAcentos, somenteDigitos } from '../../shared/texto.js';
import type { CampoBase } from './campos.js';
import { emQueLugar } from './regencia.js';
import { juntar, minusculaInicial, noMeio } from './texto.js';

/** It agrees with "nacionalidade", whoever has it. */
const nacionalidade = (valor: string): string =>
  minusculas(valor)
    .replace(/^brasil$/, 'brasileira')
    .replace(/\(a\)/g, '')
    .replace(/(?<=\p{L}{3})(?:o|ês|ol|ão)(?!\p{L})/gu, (fim) => ({ o: 'a', ês: 'esa', ol: 'ola', ão: 'ã' })[fim]!);

/** Living together is no civil status, but stands in its place. */
function estadoCivil(valor: string): string {
  const comparavel = semAcentos(valor);
  if (comparavel === 'outro') return '';
  if (comparavel.startsWith('uniao estavel')) return 'em união estável';
  // Forms of earlier versions offered both genders in one.
  return (valor.includes('(a)') ? 'estado civil: ' : '') + minusculaInicial(valor);
}

/** What is called a company is feminine whatever its name; these are no companies. */
const MASCULINOS =
  /^(?:condominio|espolio|municipio|estado|distrito|sindicato|instituto|partido|clube|conselho|consorcio|fundo)\b/;

/** An estate has the CPF of whoever died, and nothing else of a person. */
export const eEspolio = (valores: ValoresModelo): boolean =>
  pessoaDe(valores) === 'pf' && /^espolio\b/.test(semAcentos(noMeio(valores.cliente)));

/** First names that end as those of the other sex do. */
const INCERTOS = /^(?:luca|luka|nicola|joshua|ezra|consuelo|socorro|amparo|rosario)$/;

/** The ending of words that speak of the client, as far as his papers or his name tell it. */
function terminacao(valores: ValoresModelo): 'o' | 'a' | undefined {
  const [cliente, estadoCivil, nacionalidade] = [valores.cliente, valores.estadoCivil, valores.nacionalidade].map(
    (valor) => semAcentos(noMeio(valor)),
  ) as [string, string, string];
  if (pessoaDe(valores) === 'pj') return MASCULINOS.test(cliente) ? 'o' : 'a';
  if (eEspolio(valores)) return 'o';
  const civil = /^(?:solteir|casad|divorciad|viuv|separad)([oa])\b(?!\()/.exec(estadoCivil)?.[1];
  if (civil) return civil as 'o' | 'a';
  const [nome = ''] = cliente.split(' ');
  // Kauã and Rudá are men, Maitã and Iná aren't.
  const incerto = INCERTOS.test(nome) || /^\S*[ãá](?:\s|$)/i.test(noMeio(valores.cliente).normalize());
  if (/(?:a|cao)$/.test(nome) && !incerto) return 'a';
  return (nome.endsWith('o') && !INCERTOS.test(nome)) || nacionalidade.endsWith('o') ? 'o' : undefined;
}

/** That somebody else signs for the client, before that person's name. */
export function representadoPor(valores: ValoresModelo): string {
  const fim = terminacao(valores);
  return fim ? `representad${fim} por` : 'sob a representação de';
}

/** What gives the representative his powers, behind its article where one goes with it. */
function conforme(ato: string): string {
  const comparavel = semAcentos(ato);
  if (/^(?:contrato|estatuto|termo|ato|instrumento|alvara|poder|compromisso)\b/.test(comparavel))
    return `o ${minusculaInicial(ato)}`;
  if (
    /^(?:procuracao|ata|escritura|alteracao|nomeacao|certidao|sentenca|decisao|tutela|curatela|guarda)\b/.test(
      comparavel,
    )
  ) {
    return `a ${minusculaInicial(ato)}`;
  }
  return ato;
}

/** The client as a party is introduced, without a full stop: name, documents and address, as far as they are known. */
export function qualificacaoParte(valores: ValoresModelo): string {
  const ler = (campo: CampoBase) => noMeio(valores[campo]);
  /** A value after its words; nothing when it is blank. */
  const com = (palavras: string, valor: string): string => valor && palavras + valor;
  const numero = (campo: CampoBase) => formatarDocumento(ler(campo));
  const endereco = juntar(
    ', ',
    ler('endereco'),
    ler('numeroEndereco'),
    ler('complementoEndereco'),
    ler('bairro'),
    juntar('/', ...municipio({ cidade: ler('cidade'), uf: ler('uf') })),
    com('CEP ', ler('cep').replace(/^(\d{5})(\d{3})$/, '$1-$2')),
  );
  const representacao =
    ler('representante') &&
    juntar(
      ', ',
      `neste ato ${representadoPor(valores)} ${ler('representante')}`,
      minusculaInicial(ler('representanteCargo')),
      com('CPF nº ', numero('representanteCpf')),
      com('RG nº ', ler('representanteRg')),
      com('conforme ', conforme(ler('representantePoderes'))),
    );
  if (pessoaDe(valores) === 'pj') {
    return juntar(
      ', ',
      ler('cliente'),
      com('CNPJ nº ', numero('documento')),
      endereco && `com sede ${emQueLugar(endereco)}`,
      representacao,
    );
  }
  // The new identity card has the CPF's number.
  const rg = somenteDigitos(ler('rg')) === somenteDigitos(ler('documento')) ? '' : ler('rg');
  const pessoais = [
    com('de nacionalidade ', nacionalidade(ler('nacionalidade'))),
    estadoCivil(ler('estadoCivil')),
    minusculaInicial(ler('profissao')),
    com('RG nº ', rg && juntar(' ', rg, ler('orgaoEmissor'))),
  ];
  return juntar(
    ', ',
    ler('cliente'),
    ...(eEspolio(valores) ? [] : pessoais),
    com('CPF nº ', numero('documento')),
    endereco && `com endereço ${emQueLugar(endereco)}`,
    representacao,
  );
}
