import { pessoaDe, type ValoresModelo } from '../../shared/documents/modelos.js';
import { formatarDocumento } from '../../shared/identificadores.js';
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

/** What gives the representative his powers, behind its article where one goes with it. */
function conforme(ato: string): string {
  const comparavel = semAcentos(ato);
  if (/^(?:contrato|estatuto|termo|ato|instrumento|alvara)\b/.test(comparavel)) return `o ${minusculaInicial(ato)}`;
  if (/^(?:procuracao|ata|escritura|alteracao|nomeacao|certidao)\b/.test(comparavel)) {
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
    juntar('/', ler('cidade'), ler('uf')),
    com('CEP ', ler('cep').replace(/^(\d{5})(\d{3})$/, '$1-$2')),
  );
  if (pessoaDe(valores) === 'pj') {
    const masculino = MASCULINOS.test(semAcentos(ler('cliente')));
    return juntar(
      ', ',
      ler('cliente'),
      com('CNPJ nº ', numero('documento')),
      endereco && `com sede ${emQueLugar(endereco)}`,
      ler('representante') &&
        juntar(
          ', ',
          `neste ato ${masculino ? 'representado' : 'representada'} por ${ler('representante')}`,
          minusculaInicial(ler('representanteCargo')),
          com('CPF nº ', numero('representanteCpf')),
          com('RG nº ', ler('representanteRg')),
          com('conforme ', conforme(ler('representantePoderes'))),
        ),
    );
  }
  // The new identity card has the CPF's number.
  const rg = somenteDigitos(ler('rg')) === somenteDigitos(ler('documento')) ? '' : ler('rg');
  return juntar(
    ', ',
    ler('cliente'),
    com('de nacionalidade ', nacionalidade(ler('nacionalidade'))),
    estadoCivil(ler('estadoCivil')),
    minusculaInicial(ler('profissao')),
    com('RG nº ', rg && juntar(' ', rg, ler('orgaoEmissor'))),
    com('CPF nº ', numero('documento')),
    endereco && `com endereço ${emQueLugar(endereco)}`,
  );
}
