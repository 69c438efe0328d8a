/*
 * Gives the administration's dialogs a common shape. The field presets are spread into a caller's
 * list, which adds or overrides keys and labels. `abrirPasso` opens the form, puts the guidance
 * above the fields and the other ways on below them, and returns the controls by field key for
 * callers that go on working with them.
 */
import type { Campo } from '../base/campos.js';
import { btn, type Clique, el } from '../base/elementos.js';
import type { Controle } from '../base/erros-de-campo.js';
import { abrirFormulario } from '../base/formulario.js';
import { tentar } from '../base/mensagens.js';

/** The dialogs on the way into the administration: each says first what to do now. */

/** Opens the sign-in, with the e-mail that is known by then. */
export type AbrirEntrada = (email?: string) => unknown;

export const EMAIL = {
  chave: 'email',
  tipo: 'email',
  guardado: 'username',
  obrigatorio: true,
  colunas: 12,
} as const satisfies Partial<Campo>;

export const SENHA_ATUAL = {
  tipo: 'password',
  guardado: 'current-password',
  obrigatorio: true,
  colunas: 12,
} as const satisfies Partial<Campo>;

export const CODIGO = {
  chave: 'codigo',
  rotulo: 'Código do aplicativo (6 dígitos)',
  tipo: 'codigo',
  obrigatorio: true,
  colunas: 12,
} as const satisfies Campo;

/** A new password is typed twice, for nobody sees it. */
export const senhaNova = (repetir: string) =>
  [
    { chave: 'novaSenha', rotulo: 'Nova senha (12 caracteres ou mais)', ...SENHA_NOVA, colunas: 6 },
    { chave: 'repetida', rotulo: repetir, ...SENHA_NOVA, colunas: 6 },
  ] as const satisfies readonly Campo[];

/**
 * `senhaNova` reads this when it is called, so it can stand above. It sets `colunas` to 6 after
 * the spread, which overrides the 12 here.
 */
export const SENHA_NOVA = {
  tipo: 'password',
  guardado: 'new-password',
  minimo: 12,
  limite: 256,
  obrigatorio: true,
  colunas: 12,
} as const satisfies Partial<Campo>;

/**
 * `C` is the union of the field keys. It ties the initial values, the submitted values and the
 * returned controls to the fields actually listed.
 */
interface Passo<C extends string> {
  titulo: string;
  /** What to do now. */
  agora?: string;
  orientacao: string;
  campos: readonly (Campo & { readonly chave: C })[];
  iniciais?: Partial<Record<C, unknown>>;
  rotulo: string;
  enviar(valores: Readonly<Record<C, string>>): Promise<unknown>;
  /** Other ways on from here. */
  saidas?: readonly (readonly [rotulo: string, ir: Clique] | false)[];
}

export function abrirPasso<C extends string>(passo: Passo<C>): Readonly<Record<C, Controle>> {
  const { titulo, agora, orientacao, campos, iniciais, rotulo, enviar, saidas = [] } = passo;
  const controles = abrirFormulario(titulo, campos, rotulo, enviar, iniciais);
  const todos = Object.values<Controle>(controles);
  // The dialog is found through its first control, so `campos` must hold at least one field.
  const dialogo = todos[0]!.closest('dialog')!;
  const corpo = dialogo.querySelector('.corpo')!;
  corpo.prepend(...(agora ? [el('b', agora)] : []), el('p', orientacao, 'dica'));
  // `false` entries are dropped here, which lets callers write `condition && [...]` for a way that
  // isn't always offered.
  const botoes = saidas
    .filter((saida) => saida !== false)
    .map(([nome, ir]) =>
      btn(nome, () => {
        // This dialog closes before the next way is taken, so the two don't lie on top of each
        // other.
        dialogo.close();
        return tentar(ir);
      }),
    );
  if (botoes.length) {
    const linha = el('div', undefined, 'saidas');
    linha.append(...botoes);
    corpo.append(linha);
  }
  // Skips what is filled in already: with a known e-mail the cursor starts in the next empty
  // required field.
  todos.find(({ required, value }) => required && !value)?.focus();
  return controles;
}
