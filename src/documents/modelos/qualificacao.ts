import { pessoaDe, type ValoresModelo } from '../../shared/documents/modelos.js';
import type { CampoBase } from './campos.js';
import { emUmaLinha, juntar } from './texto.js';

/** The client as a party is introduced, without a full stop: name, documents and address, as far as they are known. */
export function qualificacaoParte(valores: ValoresModelo): string {
  /** A value after its words; nothing when it is blank. */
  const com = (palavras: string, campo: CampoBase, depois = ''): string => {
    const valor = emUmaLinha(valores[campo]);
    return valor && palavras + valor + depois;
  };
  const endereco = juntar(
    ', ',
    com('', 'endereco'),
    com('', 'numeroEndereco'),
    com('', 'complementoEndereco'),
    com('', 'bairro'),
    juntar('/', com('', 'cidade'), com('', 'uf')),
    com('CEP ', 'cep'),
  );
  if (pessoaDe(valores) === 'pj') {
    const representacao = juntar(
      ', ',
      com('na qualidade de ', 'representanteCargo'),
      com('CPF nº ', 'representanteCpf'),
      com('RG nº ', 'representanteRg'),
      com('conforme ', 'representantePoderes'),
    );
    return juntar(
      ', ',
      com('', 'cliente'),
      com('inscrita no CNPJ sob o nº ', 'documento'),
      endereco && `com sede em ${endereco}`,
      com('representada por ', 'representante', representacao && `, ${representacao}`),
    );
  }
  return juntar(
    ', ',
    com('', 'cliente'),
    com('de nacionalidade ', 'nacionalidade'),
    com('estado civil ', 'estadoCivil'),
    com('profissão ', 'profissao'),
    com('RG nº ', 'rg', com(', expedido por ', 'orgaoEmissor')),
    com('inscrito(a) no CPF sob o nº ', 'documento'),
    endereco && `com endereço em ${endereco}`,
  );
}
