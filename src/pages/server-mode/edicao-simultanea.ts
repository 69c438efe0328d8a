import type { Campo } from '../base/campos.js';
import { dataEscrita } from '../base/formatos.js';

/** A text that nobody reads in a message: a draft has thousands of words. */
const LONGO = 600;

type Valores = Readonly<Record<string, string>>;

/** What a field holds, as its form shows it. */
function comoSeLe({ rotulo, opcoes }: Campo, valor = ''): string {
  if (valor.length > LONGO) return rotulo;
  return `${rotulo} “${(opcoes?.().find(([guardada]) => guardada === valor)?.[1] ?? dataEscrita(valor)) || 'em branco'}”`;
}

/** A refusal to write over what a colleague has saved, before it was read. */
export interface Disputa extends Error {
  /** The fields that both have changed. */
  disputados: readonly string[];
  /** What the colleague did, in words. */
  contado: string;
}

/**
 * Reads a record for its form, and again when the form is sent: what was typed there then goes over what colleagues have
 * saved meanwhile. Where both changed one field, the colleague's words are shown first; whoever saves again has seen them.
 * `autoria` says who that was, and when.
 */
export function acompanharColegas(
  campos: readonly Campo[],
  ler: () => Promise<Valores | undefined>,
  autoria: () => Promise<string> = async () => '',
) {
  let visto: Valores | undefined;
  return {
    async abrir(): Promise<Valores | undefined> {
      visto = await ler();
      return visto;
    },
    async juntar(escritos: Valores, mudados: Valores): Promise<Valores> {
      const agora = await ler();
      const disputados = campos.filter(
        ({ chave }) => chave in mudados && agora?.[chave] !== visto?.[chave] && agora?.[chave] !== mudados[chave],
      );
      visto = agora;
      if (disputados.length) {
        const deles = disputados.map((campo) => comoSeLe(campo, agora?.[campo.chave])).join(', ');
        const quem = await autoria();
        const contado = `Enquanto você editava, um colega gravou: ${deles}${quem && ` (${quem})`}.`;
        const quais = disputados.map(({ chave }) => chave);
        throw Object.assign(new Error(`${contado} Confira e salve de novo.`), {
          disputados: quais,
          contado,
        }) satisfies Disputa;
      }
      return { ...escritos, ...agora, ...mudados };
    },
  };
}
