import { MAIOR_TEXTO } from '../../shared/documents/minutas.js';
import { type CampoModelo, PESSOA_JURIDICA, pessoaDe, type ValoresModelo } from '../../shared/documents/modelos.js';
import { documentoLimpo } from '../../shared/identificadores.js';
import { comoTexto, minusculas } from '../../shared/texto.js';
import { criarCampo, palavras } from '../base/campos.js';
import { el } from '../base/elementos.js';
import { recusar } from '../base/erros-de-campo.js';

const GRUPOS: Readonly<Record<CampoModelo['grupo'], string>> = {
  identificacao: '1. Identificação e qualificação das partes',
  juridico: '2. Dados jurídicos do documento',
  especifico: '3. Exigências específicas deste modelo',
};

/** Whatever isn't named here has a row of its own. */
const COLUNAS: Readonly<Record<string, number>> = {
  clienteTipo: 4,
  cliente: 8,
  documento: 5,
  nacionalidade: 3,
  estadoCivil: 4,
  profissao: 4,
  rg: 4,
  orgaoEmissor: 4,
  representante: 7,
  representanteCargo: 4,
  representanteCpf: 4,
  representanteRg: 4,
  endereco: 8,
  numeroEndereco: 4,
  complementoEndereco: 6,
  bairro: 6,
  cidade: 6,
  uf: 2,
  cep: 4,
  advogado: 6,
  oab: 6,
};

function desenhar({ id, rotulo, tipo, options, padrao, obrigatorio, ajuda }: CampoModelo, valor: unknown) {
  const campo = criarCampo(
    {
      chave: id,
      rotulo,
      colunas: COLUNAS[id] ?? 12,
      ...(tipo === 'textarea' && { tipo: 'paragrafo', limite: MAIOR_TEXTO }),
      ...(options && { opcoes: palavras(...options) }),
      ...(obrigatorio && { obrigatorio }),
      ...(ajuda && { ajuda }),
    },
    valor ?? padrao,
  );
  if (campo.controle instanceof HTMLSelectElement && campo.controle.selectedIndex < 0) {
    escolherOutro(campo.controle, padrao ?? comoTexto(valor).trim());
  }
  return campo;
}

/** The client's record says in any words what the form offers as a list: those that the list lacks join it. */
function escolherOutro(lista: HTMLSelectElement, texto: string): void {
  const igual = [...lista.options].find(({ value }) => minusculas(value) === minusculas(texto));
  if (!igual) lista.add(new Option(texto));
  lista.value = igual?.value ?? texto;
}

/** The fields of a model's form in their groups, of which only those of the client's kind of person are seen. */
export function criarCamposDoModelo(modelo: readonly CampoModelo[], iniciais: ValoresModelo) {
  const campos = modelo.map((campo) => ({ ...campo, ...desenhar(campo, iniciais[campo.id]) }));
  campos[0]!.controle.autofocus = true;
  const grupos = Object.entries(GRUPOS).map(([grupo, titulo]) => {
    const secao = el('details', undefined, 'recolhivel');
    const grade = el('div', undefined, 'campos');
    grade.append(...campos.filter((campo) => campo.grupo === grupo).map(({ caixa }) => caixa));
    secao.open = grupo === 'identificacao';
    secao.append(
      el('summary', titulo),
      grade.childElementCount ? grade : el('p', 'Este modelo não pede nada além dos dados acima.', 'dica'),
    );
    return secao;
  });

  /** Hidden fields keep their values, for whoever chose the wrong kind. */
  const lerValores = () => Object.fromEntries(campos.map(({ id, controle }) => [id, controle.value]));

  const documento = campos.find(({ id }) => id === 'documento')!.controle as HTMLInputElement;
  documento.maxLength = 20;
  function sincronizarQualificacao(): void {
    const pessoa = pessoaDe(lerValores());
    for (const campo of campos) campo.caixa.hidden = (campo.pessoa ?? pessoa) !== pessoa;
    documento.placeholder = pessoa === 'pj' ? 'CNPJ (14 dígitos)' : 'CPF (11 dígitos)';
  }
  const tipo = campos.find(({ id }) => id === 'clienteTipo')!.controle;
  let escolhido = tipo.value;
  tipo.addEventListener('change', () => {
    escolhido = tipo.value;
    sincronizarQualificacao();
  });
  // The record of a company that came with an import has no number: typed here, it says what its owner is.
  documento.addEventListener('change', () => {
    tipo.value = documentoLimpo(documento.value).length === 14 ? PESSOA_JURIDICA : escolhido;
    sincronizarQualificacao();
  });
  sincronizarQualificacao();

  /** Says under each field that can't stay blank that it is, and goes to the first; answers how many there are. */
  function recusarFaltantes(): number {
    const faltando = campos.filter(({ obrigatorio, caixa, controle }) => {
      return obrigatorio && !caixa.hidden && !controle.value.trim();
    });
    for (const { controle } of faltando) {
      recusar(controle, 'Preencha este campo.');
      controle.closest('details')!.open = true;
    }
    faltando[0]?.controle.focus();
    return faltando.length;
  }
  return { grupos, lerValores, recusarFaltantes };
}
