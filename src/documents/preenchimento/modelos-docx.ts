import { compactar } from '../../formats/compactar.js';
import type { AnaliseModeloDocx } from '../../shared/documents/modelos-proprios.js';
import { preencher } from './marcadores.js';
import { unzipDocx } from './pacote-docx.js';
import { ALLOWED, type Valores } from './valores.js';

/** Only what is printed with the text: notes and comments stay as they are. */
const COM_TEXTO = /^word\/(document|header\d+|footer\d+)\.xml$/;

/** Reads a model and writes the known values into it; the placeholders of the others stay. */
function transformar(modelo: unknown, valores: ReadonlyMap<string, string>) {
  const partes = unzipDocx(modelo);
  const usados = new Set<string>();
  const valorDe = (campo: string): string | undefined => {
    usados.add(campo);
    return valores.get(campo);
  };
  for (const [nome, bytes] of partes) {
    if (!COM_TEXTO.test(nome)) continue;
    const xml = bytes.toString();
    const preenchido = preencher(xml, valorDe);
    if (preenchido !== xml) partes.set(nome, Buffer.from(preenchido));
  }
  // Nobody takes words with blanks for the name of a field: some offices leave themselves so what they fill in by hand.
  const [campos, aMao] = [false, true].map((livre) => [...usados].filter((nome) => nome && /\s/.test(nome) === livre));
  return { partes, campos: campos!, aMao: aMao!, desconhecidos: campos!.filter((campo) => !ALLOWED.has(campo)) };
}

/** The placeholders of a model. */
export function analisar(modelo: unknown): AnaliseModeloDocx {
  const { campos, desconhecidos } = transformar(modelo, new Map());
  return { campos, desconhecidos };
}

/** A filled copy of a model. A document with a gap in it is never made; `explicar` says more about the gaps. */
export function gerar(
  modelo: unknown,
  valores: Valores,
  explicar: (campos: readonly string[]) => readonly string[] = () => [],
): { docx: Buffer; campos: readonly string[]; aMao: readonly string[] } {
  const conhecidos = new Map(Object.entries(valores).filter(([, valor]) => valor.trim()));
  const { partes, campos, aMao, desconhecidos } = transformar(modelo, conhecidos);
  if (!campos.length) {
    throw new Error('Este arquivo não tem marcadores como {{cliente}}. Salve uma cópia dele como está');
  }
  if (desconhecidos.length) {
    const quais = `O Vestorin não conhece estes marcadores do modelo: ${desconhecidos.join(', ')}`;
    throw new Error(`${quais}. Os que ele preenche: ${[...ALLOWED].join(', ')}`);
  }
  const ausentes = campos.filter((campo) => !conhecidos.has(campo));
  if (ausentes.length) {
    const faltas = `Falta no cadastro o que o modelo pede: ${ausentes.join(', ')}.`;
    throw new Error([faltas, ...explicar(ausentes)].join(' '));
  }
  return { docx: compactar(partes), campos, aMao };
}
