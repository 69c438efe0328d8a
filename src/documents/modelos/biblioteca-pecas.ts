/*
 * Lists the document models with their form fields, checks the values filled in, and writes the
 * final text. Each entry point looks its model up by id through the same helper, so an unknown id
 * throws instead of giving an empty result. Writing runs the check first and reaches the model's
 * own redigir only when the list of complaints is empty.
 */
import {
  type CampoModelo,
  type ModeloComCampos,
  pessoaDe,
  type ValoresModelo,
} from '../../shared/documents/modelos.js';
import { documentoLimpo } from '../../shared/identificadores.js';
import { comoTexto } from '../../shared/texto.js';
import { type Campos, camposBase, OBRIGATORIOS } from './campos.js';
import { type Modelo, modelos } from './catalogo.js';
import { documentoDe, type Origem } from './forma.js';

/**
 * Built once at load. If two models shared an id, only the later would be found here, while listar
 * would still show both.
 */
const porId = new Map(modelos.map((modelo) => [modelo.id, modelo]));

function localizar(id: string): Modelo {
  const modelo = porId.get(id);
  if (!modelo) throw new Error('Este modelo não existe mais');
  return modelo;
}

/**
 * The id alone decides obrigatorio, in whichever group the field stands. It and grupo follow the
 * spread, so a table entry can't override them.
 */
const doGrupo = (grupo: CampoModelo['grupo'], campos: Campos = {}): CampoModelo[] =>
  Object.entries(campos).map(([id, campo]) => ({ id, ...campo, obrigatorio: OBRIGATORIOS.has(id), grupo }));

/** The fields of a model's form, in its order. */
export function campos(id: string): CampoModelo[] {
  const { forma } = localizar(id);
  return [
    ...doGrupo('identificacao', camposBase),
    ...doGrupo('juridico', forma.campos),
    ...doGrupo('especifico', forma.especificos),
  ];
}

export const listar = (): ModeloComCampos[] =>
  modelos.map(({ id, nome, categoria, forma: { soDoCliente } }) => ({
    id,
    nome,
    categoria,
    soDoCliente,
    campos: campos(id),
  }));

/** What is missing or wrong, as the user reads it; nothing when the document can be written. */
export function validar(id: string, valores: ValoresModelo): string[] {
  // The kind of client selects the required fields: one without pessoa counts for both kinds, one
  // marked 'pf' is skipped for 'pj'.
  const pessoa = pessoaDe(valores);
  const faltando = campos(id)
    .filter((campo) => campo.obrigatorio && (campo.pessoa ?? pessoa) === pessoa)
    .filter((campo) => !comoTexto(valores[campo.id]).trim())
    .map(({ rotulo }) => rotulo);

  // For 'pj', a documento that cleans to 11 characters adds 'CNPJ com 14 dígitos'; for anyone else
  // 11 is the right length.
  const [digitos, frase] = pessoa === 'pj' ? [14, 'CNPJ com 14 dígitos'] : [11, 'CPF com 11 dígitos'];
  if (documentoLimpo(valores.documento).length !== digitos) faltando.push(frase);
  const cpf = comoTexto(valores.representanteCpf).trim();
  if (cpf && documentoLimpo(cpf).length !== 11) {
    faltando.push('CPF do representante com 11 dígitos');
  }
  return faltando;
}

/** The text of a document, dated on the day on which it is written. */
export function renderizar(id: string, valores: ValoresModelo, agora = new Date(), origem: Origem = {}): string {
  const modelo = localizar(id);
  const faltando = validar(id, valores);
  if (faltando.length) throw new Error(`Falta preencher: ${faltando.join('; ')}`);
  return modelo.forma.redigir(documentoDe(modelo, valores, agora, origem));
}
