import type { Campo } from '../base/campos.js';
import { dataEscrita } from '../base/formatos.js';

type Valores = Readonly<Record<string, string>>;

/** What a field holds, as its form shows it. */
const comoSeLe = ({ opcoes }: Campo, valor = ''): string =>
  opcoes?.().find(([guardada]) => guardada === valor)?.[1] ?? dataEscrita(valor);

/**
 * Reads a record for its form, and again when the form is sent: what was typed there then goes over what colleagues have
 * saved meanwhile. Where both changed one field, the colleague's words are shown first; whoever saves again has seen them.
 */
export function acompanharColegas(campos: readonly Campo[], ler: () => Promise<Valores | undefined>) {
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
        const deles = disputados.map(
          (campo) => `${campo.rotulo} “${comoSeLe(campo, agora?.[campo.chave]) || 'em branco'}”`,
        );
        throw new Error(`Enquanto você editava, um colega gravou: ${deles.join(', ')}. Confira e salve de novo.`);
      }
      return { ...escritos, ...agora, ...mudados };
    },
  };
}
